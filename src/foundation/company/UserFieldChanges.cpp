#include "foundation/company/UserFieldChanges.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/SchemaConnector.h"
#include "foundation/dictionary/ValueKinds.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Collation.h"
#include "platform/values/Regional.h"

#include <QScopeGuard>

namespace {

constexpr TextId DescriptionMissing{934};
constexpr TextId CodeMissing{935};
constexpr TextId NameTaken{936};
constexpr TextId CodeRepeated{937};
constexpr TextId NameMissing{938};
constexpr TextId SeparatorInValue{23801};
constexpr TextId MinimumAboveMaximum{23802};

constexpr char FirstName[] = "FIELD1";
constexpr char Digits[] = "0123456789";

/// As a record will hold it.
QString storedCode(const UserFieldEntry &entry, int row)
{
    const QString code = entry.values[row].code.trimmed().left(entry.length).trimmed();
    return entry.charCase == ccLowerCase ? code.toLower() : code;
}

QList<ValidValue> checkedValues(const UserFieldEntry &entry)
{
    QList<ValidValue> values;
    for (int row = 0; row < entry.values.size(); ++row) {
        UserFieldChanges::checkValue(entry, row);
        if (const QString code = storedCode(entry, row); !code.isEmpty())
            values << ValidValue{code, entry.values[row].description.trimmed()};
    }
    return values;
}

void checkLimits(const UserFieldEntry &entry)
{
    if (isNumeric(entry.type) && entry.minimum != 0 && entry.maximum != 0 && entry.minimum > entry.maximum)
        throw UserFieldError(LoadText(MinimumAboveMaximum), UserFieldError::Minimum);
}

UserFieldEntry entryOf(const TroDicoColumn &column, const QString &prefix)
{
    const bool prefixed = column.Name().startsWith(prefix, Qt::CaseInsensitive);
    UserFieldEntry entry{.name = column.Name().mid(prefixed ? prefix.size() : 0),
                         .description = column.Description(),
                         .type = column.DataType(),
                         .length = column.Size(),
                         .charCase = column.CharCase(),
                         .decimals = DecimalsOfFormat(column.EditFormat()),
                         .minimum = StorageTextToInt(column.MinValue()),
                         .maximum = StorageTextToInt(column.MaxValue())};
    const QStringList codes = ListToStrings(column.Values()), shown = ListToStrings(column.DisplayValues());
    for (qsizetype i = 0; i < codes.size(); ++i) {
        if (!codes[i].isEmpty())
            entry.values << ValidValue{codes[i], shown.value(i)};
    }
    return entry;
}

void writeValues(const QList<ValidValue> &values, TroDicoColumn &column)
{
    // The empty item at their head lets a record do without a choice.
    QString codes = values.isEmpty() ? "" : ";", shown = codes;
    for (const auto &[code, description] : values) {
        codes += code + ';';
        shown += description + ';';
    }
    column.SetValues(codes);
    column.SetDisplayValues(shown);
}

void declareNumber(const UserFieldEntry &entry, int decimals, TroDicoColumn &column)
{
    const auto limit = [](int value) { return value == 0 ? QString() : IntToStorageText(value); };
    column.SetMinValue(limit(entry.minimum));
    column.SetMaxValue(limit(entry.maximum));
    if (entry.minimum > 0)
        column.SetDefaultExpression(column.MinValue());
    column.SetValidChars(QString("+-") + Digits + regional().decimalSeparator);
    column.SetDisplayFormat("#,##" + PlainNumberFormat(decimals));
    column.SetAlignment(taRightJustify);
}

void declareNew(const UserFieldEntry &entry, TroDicoColumn &column)
{
    constexpr int MoneyDigits = 19, MoneyDecimals = 4;
    column.SetDescription(entry.description);
    column.SetDataType(entry.type);
    switch (entry.type) {
    case dtVarChar:
        column.SetSize(entry.length);
        column.SetCharCase(entry.charCase);
        return writeValues(entry.values, column);
    case dtLongVarChar: return column.SetCharCase(entry.charCase);
    case dtInteger: return declareNumber(entry, 0, column);
    case dtCurrency:
        column.SetCurrency(true);
        column.SetSize(MoneyDigits);
        column.SetPrecision(MoneyDecimals);
        column.SetEditFormat(PlainNumberFormat(entry.decimals));
        return declareNumber(entry, entry.decimals, column);
    case dtTimeStamp:
        column.SetValidChars(QString(Digits) + regional().dateSeparator);
        return column.SetDisplayFormat("ddddd");
    case dtBoolean: return column.SetDefaultExpression("0");
    default: CHECK_INVARIANT(false);
    }
}

/// Gives what puts the user objects of `dictionary` back as they are now.
auto snapshotOf(TroCustomDictionary &dictionary)
{
    // It takes both: the copy lacks some attributes, and the text can't bring back every name.
    std::shared_ptr<TroDictionary> copy = create<TroDictionary>();
    copy->Assign(dictionary);
    return [&dictionary, copy, text = dictionary.GetUserColumnsText()] {
        dictionary.RemoveUserObjects();
        dictionary.MergeUserObjects(*copy);
        dictionary.LoadUserColumnsText(text);
    };
}

} // namespace

UserFieldChanges::UserFieldChanges(TAppDatabase &database) : database_(database)
{
    for (const TroDicoTable *table : tables()) {
        for (const TroDicoColumn *column : table->Columns()) {
            if (!column->IsUserColumn())
                continue;
            const UserFieldEntry entry = entryOf(*column, database_.GetDictionary().UserColumnPrefix());
            fields_.push_back({table->Name(), column->Name(), entry, entry});
        }
    }
}

QList<const TroDicoTable *> UserFieldChanges::tables() const
{
    QList<const TroDicoTable *> tables;
    for (const TroDicoTable *table : database_.GetDictionary().Tables()) {
        if (table->Options().testFlag(toSupportUserColumn))
            tables << table;
    }
    return tables;
}

QList<const UserField *> UserFieldChanges::fieldsOf(const QString &table) const
{
    QList<const UserField *> fields;
    for (const UserField &field : fields_) {
        if (sameText(field.table, table))
            fields << &field;
    }
    return fields;
}

bool UserFieldChanges::isModified() const
{
    return !removed_.isEmpty() ||
           std::ranges::any_of(fields_, [](const UserField &field) { return field.stored != field.entry; });
}

UserField &UserFieldChanges::own(const UserField &field)
{
    const auto found = std::ranges::find_if(fields_, [&](const UserField &each) { return &each == &field; });
    CHECK_INVARIANT(found != fields_.end());
    return *found;
}

bool UserFieldChanges::isTaken(const QString &table, const QString &column, const UserField *except) const
{
    return std::ranges::any_of(fieldsOf(table), [&](const UserField *field) {
        return field != except && sameText(field->column, column);
    });
}

const UserField &UserFieldChanges::add(const QString &table)
{
    const TroCustomDictionary &dictionary = database_.GetDictionary();
    CHECK_INVARIANT(tables().contains(dictionary.FindTable(table)));
    QString name = FirstName;
    while (isTaken(table, dictionary.UserColumnPrefix() + name))
        IncrementNumericSuffix(name);
    return fields_.emplace_back(UserField{table, dictionary.UserColumnPrefix() + name, {.name = name}});
}

QString UserFieldChanges::columnNameFor(const UserField &field, const QString &name) const
{
    if (name.isEmpty())
        throw UserFieldError(LoadText(NameMissing), UserFieldError::Name);
    const QString column = database_.GetDictionary().UserColumnPrefix() + name;
    if (isTaken(field.table, column, &field))
        throw UserFieldError(LoadText(NameTaken), UserFieldError::Name);
    return column;
}

void UserFieldChanges::change(const UserField &field, const UserFieldEntry &entry)
{
    UserField changed = field;
    if (field.isNew()) {
        changed.entry = entry;
        changed.entry.name = ToPlainAlphaNum(entry.name);
        changed.column = columnNameFor(field, changed.entry.name);
        checkLimits(entry);
    }
    changed.entry.description = entry.description;
    // A stored list that nobody has touched stays as it is, whatever it holds.
    if (changed.entry.type == dtVarChar && (field.isNew() || entry.values != field.entry.values)) {
        changed.entry.values = entry.values;
        changed.entry.values = checkedValues(changed.entry);
    }
    own(field) = changed;
}

void UserFieldChanges::describe(const UserField &field, const QString &description)
{
    own(field).entry.description = description;
}

void UserFieldChanges::remove(const UserField &field)
{
    if (!field.isNew())
        removed_ << field;
    fields_.remove_if([gone = &field](const UserField &each) { return &each == gone; });
}

void UserFieldChanges::checkValue(const UserFieldEntry &entry, int row)
{
    const auto refuseIf = [row](bool wrong, TextId reason, UserFieldError::Place place) {
        if (wrong)
            throw UserFieldError(LoadText(reason), place, row);
    };
    const QString code = storedCode(entry, row), description = entry.values[row].description.trimmed();
    if (code.isEmpty() && description.isEmpty())
        return;
    refuseIf(code.isEmpty(), CodeMissing, UserFieldError::ValueCode);
    refuseIf(code.contains(';'), SeparatorInValue, UserFieldError::ValueCode);
    refuseIf(description.isEmpty(), DescriptionMissing, UserFieldError::ValueDescription);
    refuseIf(description.contains(';'), SeparatorInValue, UserFieldError::ValueDescription);
    for (int earlier = 0; earlier < row; ++earlier)
        refuseIf(sameText(storedCode(entry, earlier), code), CodeRepeated, UserFieldError::ValueCode);
}

QStringList UserFieldChanges::codesInUse(const UserField &field) const
{
    if (field.isNew() || field.stored->values.isEmpty())
        return {};
    TListTemplate list(field.table);
    list.Columns().Add(field.column);
    list.Columns().SetDistinct(true);
    list.Filter().Predicates().AddPredicate(field.column, {}, foIsNotNull);
    QStringList held;
    for (const QVariantList &row : database_.rows(list.GetSQL()))
        held << valueAs<QString>(row.first());

    QStringList codes;
    for (const ValidValue &value : field.stored->values) {
        if (held.contains(value.code, Qt::CaseInsensitive))
            codes << value.code;
    }
    return codes;
}

void UserFieldChanges::writeToDictionary() const
{
    const auto columnsOf = [this](const UserField &field) -> TroDicoColumns & {
        return database_.GetDictionary().FindTable(field.table)->Columns();
    };
    for (const UserField &field : removed_)
        columnsOf(field).Delete(columnsOf(field).Find(field.column)->Index());
    for (const UserField &field : fields_) {
        if (field.isNew()) {
            declareNew(field.entry, *columnsOf(field).Add(field.column));
            continue;
        }
        TroDicoColumn &column = *columnsOf(field).Find(field.column);
        column.SetDescription(field.entry.description);
        if (field.entry.values != field.stored->values)
            writeValues(field.entry.values, column);
    }
}

bool UserFieldChanges::save()
{
    auto takeBack = qScopeGuard(snapshotOf(database_.GetDictionary()));
    QStringList &renewed = database_.GetConnector().RenewedColumns;
    const auto forget = qScopeGuard([&renewed] { renewed.clear(); });
    writeToDictionary();
    for (const UserField &field : std::as_const(removed_))
        renewed << field.table + '.' + field.column;

    // The upgrade also gives false when a step after its commit fails. The fields are saved then. The
    // stored text alone doesn't tell: a field that is removed and added again alike leaves it the same.
    const auto state = [&] { return std::pair(database_.UserDictionaryText, renewed); };
    const auto before = state();
    if (!database_.UpgradeDatabase(ukStructure) && state() == before)
        return false;
    takeBack.dismiss();
    removed_.clear();
    for (UserField &field : fields_)
        field.stored = field.entry;
    return true;
}
