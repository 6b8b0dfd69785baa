#include "business/categories/Categories.h"

#include "business/objects/TableObject.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/DictionaryTables.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId NoIdLeft{475};
constexpr TextId HasSubCategories{478};
constexpr TextId CategoryHasGone{23903};

constexpr int IdStep = 2;
constexpr int IdBase = 36;
constexpr int LongestId = 10;
constexpr int RecordsPerProgress = 50;

/// The condition for the categories of one list, in the current base.
QString ofList(int listId)
{
    const TAppDatabase &database = GetAppDatabase();
    return "acNavigato=" + SQLIntToStr(listId) +
           (database.MultiBase ? " AND acBaseID=" + SQLIntToStr(database.CurrentBaseID) : QString());
}

QVariant idOrNull(const QString &id)
{
    return id.isEmpty() ? nullValue() : QVariant(id);
}

bool anyCategory(int listId, const QString &column, const QString &id)
{
    return valueAs<int>(GetAppDatabase().value(
               "SELECT COUNT(*) FROM AppCategor WHERE " + ofList(listId) + " AND " + column + "=?", {id})) >
           0;
}

/// A colleague may have deleted it since the tree was read.
void checkExists(int listId, const QString &id)
{
    if (!id.isEmpty() && !anyCategory(listId, "acID", id))
        throw Error(LoadText(CategoryHasGone));
}

QString insertUnderNewId(int listId, const RecordCategory &category)
{
    TAppDatabase &database = GetAppDatabase();
    checkExists(listId, category.parentId);
    const QString id = NewCategoryId(listId, category.parentId);
    if (id.isEmpty())
        throw Error(LoadText(NoIdLeft));
    database.execute("INSERT INTO AppCategor (acNavigato, acID, acParentID, acNom, acDesc, acBaseID) "
                     "VALUES (?, ?, ?, ?, ?, ?)",
                     {listId, id, idOrNull(category.parentId), SQLBoundValue(category.name),
                      SQLBoundValue(category.description), database.CurrentBaseID});
    return id;
}

/// Moves records of one table to one category, each under its lock. It lives inside a transaction.
class RecordMover {
public:
    RecordMover(const TAppObjDB &sample, const QString &categoryId)
        : table_(sample.TableName), values_{idOrNull(categoryId)}
    {
        CHECK_INVARIANT(!sample.CategoryField.isEmpty());
        QString changes = sample.CategoryField + "=?";
        // By its counter, a form that shows the record learns that it must read it again before an edit.
        if (const TroDicoColumn *counter =
                sample.table()->ColumnByName(sample.table()->Prefix() + EditCounterSuffix)) {
            // Bound, since a statement with literals is translated anew for each record.
            changes += QString(", %1=COALESCE(%1, ?)+?").arg(counter->Name());
            values_ << 0 << 1;
        }
        update_ = QString("UPDATE %1 SET %2 WHERE %3=?").arg(table_, changes, sample.KeyFields);
    }
    ~RecordMover()
    {
        if (!finished_)
            database_.UnlockGroup(locks_.group);
    }
    Q_DISABLE_COPY_MOVE(RecordMover)

    /// False when somebody holds it; the database's `LockInfo` tells who.
    bool move(const QVariant &key)
    {
        if (database_.Lock(TAppDatabase::BuildLockID(table_, {key}), locks_)) {
            database_.execute(update_, values_ + QVariantList{key});
            return true;
        }
        if (database_.lastFailed())
            throw Error(database_.LastErrorText());
        return false;
    }

    void finish()
    {
        finished_ = true;
        if (!database_.UnlockGroup(locks_.group))
            throw Error(database_.LastErrorText());
    }

private:
    TAppDatabase &database_ = GetAppDatabase();
    const LockRequest locks_{.group = TAppDatabase::newLockGroup()};
    const QString table_;
    QString update_;
    QVariantList values_; ///< of `update_`, up to the key
    bool finished_ = false;
};

} // namespace

QList<RecordCategory> categoriesOf(int listId)
{
    QList<RecordCategory> categories;
    for (Rows rows = GetAppDatabase().query("SELECT acID, acParentID, acNom, acDesc FROM AppCategor WHERE " +
                                            ofList(listId) + " ORDER BY " + SQLCollated("acNom") + ", acID");
         rows.next();)
        categories.append({rows.text(0), rows.text(1), rows.text(2), rows.text(3)});
    return categories;
}

bool takesSubCategories(const QString &id)
{
    return id.size() + IdStep <= LongestId;
}

QString NewCategoryId(int listId, const QString &parentId)
{
    // Of all bases, since their records lie in one table.
    const auto highest = valueAs<QString>(GetAppDatabase().value(
        "SELECT MAX(acID) FROM AppCategor WHERE acNavigato=? AND COALESCE(acParentID, '')=?",
        {listId, parentId}));
    const int next = highest.isEmpty() ? 0 : highest.right(IdStep).toInt(nullptr, IdBase) + 1;
    const QString digits = QString::number(next, IdBase).toUpper().rightJustified(IdStep, u'0');
    return digits.size() == IdStep ? parentId + digits : QString();
}

QString AppendCategory(int listId, const RecordCategory &category)
{
    // A file has one writer at a time, but on a server a colleague can take the id that was just found.
    constexpr int Attempts = 3;
    for (int attempt = 1;; ++attempt) {
        try {
            QString id;
            GetAppDatabase().transaction([&] { id = insertUnderNewId(listId, category); });
            return id;
        } catch (const DatabaseError &error) {
            if (error.kind() != DatabaseError::Duplicate || attempt == Attempts)
                throw;
        }
    }
}

void UpdateCategory(int listId, const RecordCategory &category)
{
    if (GetAppDatabase().execute(
            "UPDATE AppCategor SET acNom=?, acDesc=? WHERE " + ofList(listId) + " AND acID=?",
            {SQLBoundValue(category.name), SQLBoundValue(category.description), category.id}) == 0)
        throw Error(LoadText(CategoryHasGone));
}

QString whyCategoryStays(int listId, const QString &id)
{
    return anyCategory(listId, "acParentID", id) ? LoadText(HasSubCategories) : QString();
}

void DeleteCategory(int listId, const QString &id, const ObjDataClass &recordClass)
{
    CHECK_INVARIANT(!id.isEmpty());
    const std::unique_ptr<TAppObjData> object = recordClass.create(nullptr);
    const auto *sample = dynamic_cast<const TAppObjDB *>(object.get());
    if (!sample)
        throw Error(tr("Classe de type TAppObjDBClass obligatoire"));

    TAppDatabase &database = GetAppDatabase();
    database.transaction([&] {
        if (const QString refusal = whyCategoryStays(listId, id); !refusal.isEmpty())
            throw Error(refusal);
        RecordMover mover(*sample, id.chopped(IdStep));
        const QString members = QString("SELECT %1 FROM %2 WHERE %3=?")
                                    .arg(sample->KeyFields, sample->TableName, sample->CategoryField);
        for (const QVariantList &row : database.rows(members, {id})) {
            if (!mover.move(row.first())) {
                database.ShowLockConflict();
                throw EAbort();
            }
        }
        mover.finish();
        database.execute("DELETE FROM AppCategor WHERE " + ofList(listId) + " AND acID=?", {id});
    });
}

QList<HeldRecord> fileRecords(const TAppObjDB &sample, const QVariantList &keys, int listId,
                              const QString &categoryId)
{
    TAppDatabase &database = GetAppDatabase();
    QList<HeldRecord> held;
    const ProgressScope progress;
    database.transaction([&] {
        checkExists(listId, categoryId);
        RecordMover mover(sample, categoryId);
        for (qsizetype done = 0; done < keys.size(); ++done) {
            if (done > 0 && done % RecordsPerProgress == 0 &&
                !progress.show({tr("Classement en cours..."), done, keys.size(), true}))
                break;
            if (!mover.move(keys[done]))
                held.append({keys[done], database.LockInfo.User});
        }
        mover.finish();
    });
    return held;
}
