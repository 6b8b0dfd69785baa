#pragma once

#include "business/objects/BusinessObject.h"
#include "business/objects/DeleteChecks.h"
#include "foundation/installation/NumberedTexts.h"

#include <QSet>

class TAppDatabase;
class TAppDictionary;
class TListTemplate;
class TroBaseDicoColumn;
class TroDicoTable;

/// The business object of one table of the dictionary, in the program's database. A subclass names
/// `TableName` and `KeyFields` in `BindTable`, and gets a stored field for each column.
///
/// It loads, writes and deletes one row by its key, validates against the dictionary, fills the audit
/// columns, takes keys from the table's counter and locks the record. An update never overwrites what
/// somebody else has saved since the record was loaded (`unchangedCondition`). A statement that fails, or an
/// update that finds no row, leaves its message in the error list, shown unless `ooSilent`. With `ooSQLBatch`
/// nothing is run: the statements are added to the batch, which the caller clears and runs.
class TAppObjDB : public TAppObjData {
public:
    using TAppObjData::TAppObjData;

    QString TableName;

    static TAppDatabase &GetDatabase();
    static TAppDictionary &GetDictionary();
    /// Null when the dictionary doesn't know it.
    const TroDicoTable *table() const;
    QString GetObjectCaption() const override;

    /// Both concern the record that this object locked, whatever its key has become since.
    bool LockRecord() override;
    bool UnlockRecord() override;

    /// Names columns that other parts of the program keep up to date (balances, stock figures, session
    /// flags): unless this object has changed them, an update leaves them out, and the object takes them over
    /// as they are stored.
    void addMaintainedColumns(const QStringList &names) { maintainedColumns_ << names; }

    /// For an edit during which the program itself has saved the record: takes over what that has changed, so
    /// that the edit can be saved as well. False, and nothing is taken over, where both have changed a field.
    bool takeOverUnchanged();

    TCheckDeletes &GetDeleteChecks() { return deleteChecks_; }
    void AddDeleteCheck(const TCheckDelete &check) { deleteChecks_.AddCheck(check); }
    /// `CanDelete` for the present key, silent as the object is.
    bool passesDeleteChecks();

    // The statements of the present record as texts. Those that write run `BeforePost` first.

    QString GetSelectSQL() const;
    QString GetInsertSQL();
    QString GetUpdateSQL();
    /// The same in statements of at most 127 columns.
    QStringList GetUpdateSQLList();
    QString GetDeleteSQL() const;
    /// "(clID='ANA')"
    QString keyCondition() const;

    /// The record as messages name it: its key, or what users know it by.
    virtual QString recordName() const { return keyText(); }
    /// What an update asks of the stored row beside its key: that nobody has saved it since it was loaded.
    /// The edit counter tells, or the date of the last change where there is none. Locks don't: they can be
    /// removed while their holder sleeps. Empty without `ooCheckEditCount`.
    virtual QString unchangedCondition() const;
    /// Adds the error of an update that found no such row, with what the user is to do.
    void addOvertaken();

    QStringList &GetSQLBatch() { return batch_; }
    void clearBatch();
    /// Adds an update that `runBatch` takes for a failure when it finds no row.
    void addKeyedUpdate(const QString &statement);
    /// Runs the batch, all or nothing, and leaves it as it is. A failure goes into the error list and isn't
    /// shown. `beforeEach` is told the number of statements that have run.
    bool runBatch(const std::function<void(int done)> &beforeEach = {});

    /// Lets a class add its own conditions to a list of its table.
    virtual void PrepareListTemplate(TListTemplate &) {}

    static void CopyColumnAttributes(TAppObjField &field, const TroBaseDicoColumn &column);
    void FindCategoryField();

protected:
    void opening() override;
    void closing() override;
    Connection *connection() const override;

    void DeclareFields() override;
    bool DoLoad() override;
    /// Shows the record as it is stored now, so that whoever was late sees what the others have saved.
    bool RestoreLoadedValues() override;
    QVariant LookupValue(const QVariant &key, const Lookup &lookup) override;
    QVariant GetNewKey() override;
    void ReleaseNewKey() override;
    int GetEditCount() const override;
    /// -1 when the record has gone or can't be read.
    int GetStoredEditCount() override;
    void BeforePost() override;
    bool DoValidate() override;
    bool DoWrite() override;
    /// Runs no delete check.
    bool DoDelete() override;

    /// Whether `table` has a row of this code. Otherwise `field` gets its stored value back, and the user is
    /// told: `message` has a place for `caption`. An empty code passes, and so does the stored one.
    bool CheckReference(TAppObjField &field, const QString &table, const QString &key, TextId message,
                        TextId caption);
    /// Adds the INSERT or the UPDATEs that the state asks for, each followed by `terminator`. False, with a
    /// message, when the key of a stored record has been changed: the update would hit another one.
    bool addRecordToBatch(const QString &terminator = {});

private:
    enum class Audit { CreaDate, CreaUser, ModiDate, ModiUser, BaseID };

    /// What follows from the stored fields alone, worked out once.
    struct Prepared {
        QList<TAppObjField *> fields;
        QString select;
        QList<std::pair<TAppObjField *, Audit>> audit;
        QList<TAppObjField *> updated; ///< those of `update`
        QString update;
    };
    Prepared &prepared() const;

    QVariantList keyValues() const;
    QString boundKeyCondition() const;
    QList<TAppObjField *> fieldsToUpdate() const;
    QString updateOf(const QList<TAppObjField *> &fields, const QString &condition) const;
    bool keepsItsKey();
    QString ifUnchanged(const QString &key) const;
    /// Empty when the record has gone or can't be read.
    QVariantList storedValuesOf(const QList<TAppObjField *> &fields);
    /// What the user sees after his save is then as it is stored.
    bool takeOverMaintainedColumns();
    bool writeNow();
    bool succeeded(bool ran);
    void checkKeyIsFree();
    void checkAgainstColumn(const TAppObjField &field, const TroBaseDicoColumn &column);

    QStringList maintainedColumns_;
    TCheckDeletes deleteChecks_{*this};
    QStringList batch_;
    QSet<QString> keyedUpdates_;
    std::optional<QVariantList> lockedKey_;
    mutable Prepared prepared_;
};
