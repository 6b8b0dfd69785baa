#include "business/exchange/TableDescriptors.h"

#include "business/company/ProductParameters.h"
#include "business/objects/CounterCodes.h"
#include "business/objects/ObjectRegistry.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId TableUnknown{128};
constexpr TextId RecordNotEditable{129};
constexpr TextId DescriptionTitle{130};
constexpr TextId RecordNotSaved{24600};
constexpr TextId NoVatCodeOfRate{24609};
constexpr TextId TextCut{24614};
constexpr TextId TextLeftOut{24615};
constexpr TextId VatCodeWithoutRate{24624};

/// Imported, they would disagree with the due dates and stock moves until the next repair wiped them.
bool followsFromTheBooks(const QString &column)
{
    return TextInArray(column, {"clSolde", "foSolde", "arStkReel", "arQteComCli", "arQteComFou",
                                "arStkVirtuel", "arPump", "arValStock"});
}

bool isChanged(const TColumnIO &column, const TAppObjDB &object)
{
    return valueAs<Currency>(column.Value) != object.field(column.Name).GetAsCurrency();
}

/// Each way of telling an article's price gives the others, so the last one that is set holds: what the file
/// changes, or else what the company keeps when the VAT changes. A 0 changes nothing that another cell
/// tells: many lists have it where they tell no price. The VAT code comes before them all, since it may alter
/// a price.
int placeInArticle(const TColumnIO &column, const TAppObjDB &article)
{
    if (column.Name == u"artvID")
        return 0;
    if (!TextInArray(column.Name, {"arMarge", "arMargeHT", "arPV", "arMarque", "arPVTTC"}))
        return 1;
    if (isChanged(column, article) && !valueAs<Currency>(column.Value).isZero())
        return 3;
    const bool keepsNet = GetAppParamsVy().text("soEltMAJTVA") == u"H";
    return column.Name == (keepsNet ? u"arPV" : u"arPVTTC") ? 2 : 1;
}

/// The lowest one, or else the row is refused: another rate would be charged in silence.
int vatCodeOf(double rate)
{
    const TAppParamsVy &parameters = GetAppParamsVy();
    for (int code = 0; TAppParamsVy::isVatCode(code); ++code) {
        if (parameters.vatRate(code) == rate)
            return code;
    }
    throw Error(FormatText(NoVatCodeOfRate, formatNumber(rate, "0.##")));
}

bool isBookkeeping(const TroDicoColumn &column)
{
    const auto isNamed = [&](const char *suffix) { return column.Name().contains(QLatin1String(suffix)); };
    return std::ranges::any_of(std::array{CreaDateSuffix, CreaUserSuffix, ModiDateSuffix, ModiUserSuffix},
                               isNamed) ||
           TextInArray(column.ColumnCategoryName(), {"EditCounter", "CategoryID"});
}

void tellCaptionsApart(QList<TColumnIO> &columns)
{
    QHash<QString, int> bearers;
    for (const TColumnIO &column : std::as_const(columns))
        bearers[column.Caption.toLower()] += column.Visible;
    for (TColumnIO &column : columns) {
        if (bearers[column.Caption.toLower()] > 1)
            column.Caption += " (" + column.Name + ')';
    }
}

TAppErrors reasonsOf(const TAppObjDB &object)
{
    TAppErrors reasons = object.GetErrors();
    reasons.removeIf([](const TAppError &error) { return error.Kind != ekError; });
    if (reasons.isEmpty()) {
        const TAppDatabase &database = GetAppDatabase();
        reasons.AddError(database.lastFailed() ? database.LastErrorText() : LoadText(RecordNotSaved));
    }
    return reasons;
}

} // namespace

bool TTableIO::describe()
{
    const std::unique_ptr<TAppObjData> made = type_->create(nullptr);
    const auto *object = dynamic_cast<const TAppObjDB *>(made.get());
    Importable = made->hasOption(ooImportable);
    Exportable = made->hasOption(ooExportable);
    if (!object || object->TableName.isEmpty() || !(Importable || Exportable))
        return false;
    if (!object->table()) {
        showError(FormatText(TableUnknown, object->TableName.toUpper(), object->ClassName()),
                  LoadText(DescriptionTitle));
        return false;
    }
    Caption = object->GetObjectCaption();
    Table = object->TableName;
    KeyField = object->KeyFields;
    FillColumns(*object->table(), *object);
    return true;
}

void TTableIO::FillColumns(const TroDicoTable &table, const TAppObjDB &object)
{
    for (const TroDicoColumn *column : table.Columns()) {
        if (valueKindOf(*column) == ValueKind::Binary)
            continue;
        // A key from the file would be handed out again by the counter.
        const bool isCounterKey = object.hasOption(ooCounterKeys) && sameText(column->Name(), KeyField);
        ColumnsIO << TColumnIO{.Name = column->Name(),
                               .Caption = column->GetCaption(),
                               .Kind = valueKindOf(*column),
                               .Decimals =
                                   DecimalsOfFormat(column->EditFormat().isEmpty() ? column->DisplayFormat()
                                                                                   : column->EditFormat()),
                               .AutoUnique = column->AutoUnique() || isCounterKey,
                               .Visible = column->Visible() && !isBookkeeping(*column),
                               .Secret = column->Secret(),
                               .Derived = followsFromTheBooks(column->Name()),
                               .UselessWhenCut = sameText(column->ColumnCategoryName(), u"Mail")};
        if (column->TypeRtf() && !column->FieldNameRtfAsClear().isEmpty())
            richTextOfTwin_.insert(column->FieldNameRtfAsClear(), column->Name());
    }
    tellCaptionsApart(ColumnsIO);
}

TColumnIO *TTableIO::findOffered(const QString &name, Exchange exchange)
{
    for (TColumnIO &column : ColumnsIO) {
        if (column.Name.compare(name, Qt::CaseInsensitive) == 0)
            return column.isOffered(exchange) ? &column : nullptr;
    }
    return nullptr;
}

TAppObjDB &TTableIO::MyAppObjData()
{
    if (!object_) {
        object_.reset(static_cast<TAppObjDB *>(type_->create(nullptr).release()));
        // A record is loaded inside the transaction that writes it, so it is fresh.
        object_->SetOptions((object_->Options() & ~(ooLockRecord | ooAutoLookups | ooCheckEditCount)) |
                            ooLightChecks | ooSilent);
    }
    return *object_;
}

void TTableIO::ClearValues()
{
    for (TColumnIO &column : ColumnsIO)
        column.Value = nullValue();
}

TAppErrors TTableIO::PostRow()
{
    Transaction row(GetAppDatabase().GetConnection());
    TAppErrors reasons;
    notes_.clear();
    try {
        TAppObjDB &object = MyAppObjData();
        object.GetErrors().clear();
        if (openRecord(object)) {
            setFields(object);
            if (object.Post()) {
                row.commit();
                return {};
            }
        }
        reasons = reasonsOf(object);
    } catch (const Error &error) {
        reasons = {{error.message()}};
    }
    Finish();
    return reasons;
}

bool TTableIO::openRecord(TAppObjDB &object)
{
    const TColumnIO *keyColumn = findOffered(KeyField, Exchange::Import);
    if (!keyColumn || isNothing(keyColumn->Value))
        return object.Append();

    // Spelled as it would be stored, but not cut: two long codes must not pass for one record.
    QVariant key = keyColumn->Value;
    if (object.field(KeyField).CharCase == ecUpperCase)
        key = UpperNoAccents(valueAs<QString>(key));
    TAppDatabase &database = GetAppDatabase();
    const QVariant stored =
        database.value("SELECT " + KeyField + " FROM " + Table + " WHERE " + KeyField + "=?", {key});
    if (isNothing(stored)) {
        const WithoutAutomaticCodes theFileGivesIt;
        return object.Append();
    }

    const bool isLocked = database.ReadLockInfo(TAppDatabase::BuildLockID(Table, {stored}));
    if (database.lastFailed())
        return false;
    object.SetKeyValue(stored);
    if (!isLocked && !object.Refresh())
        return false;
    if (!isLocked && object.EnsureEditing(false))
        return true;
    object.GetErrors().AddError(LoadText(RecordNotEditable));
    return false;
}

TAppObjField *TTableIO::targetOf(const TColumnIO &column, const TAppObjDB &object)
{
    if (!column.isOffered(Exchange::Import))
        return nullptr;
    // Each save writes a plain twin anew from its rich text.
    const QString rich = richTextOfTwin_.value(column.Name);
    if (rich.isEmpty())
        return object.FieldByName(column.Name);
    const TColumnIO *richColumn = findOffered(rich, Exchange::Import);
    return richColumn && !isNothing(richColumn->Value) ? nullptr : object.FieldByName(rich);
}

void TTableIO::setFields(TAppObjDB &object)
{
    QList<const TColumnIO *> given;
    for (const TColumnIO &column : std::as_const(ColumnsIO)) {
        if (!isNothing(column.Value))
            given << &column;
    }
    // An article's rate follows from its VAT code, unless the file changes the rate alone.
    const TColumnIO *vatRate = findOffered("arTVA", Exchange::Import);
    const TColumnIO *vatCode = findOffered("artvID", Exchange::Import);
    TColumnIO codeOfRate;
    if (vatCode && given.contains(vatRate)) {
        const auto rate = valueAs<double>(vatRate->Value);
        const bool rateAlone = rate != 0 && isChanged(*vatRate, object) && !isChanged(*vatCode, object);
        if (!given.contains(vatCode) || rateAlone) {
            codeOfRate = *vatCode;
            codeOfRate.Value = vatCodeOf(rate);
            given.removeOne(vatCode);
            given << &codeOfRate;
        }
    }
    if (given.contains(vatCode)) {
        const int code = valueAs<int>(vatCode->Value);
        if (code > 0 && GetAppParamsVy().vatRate(code) == 0)
            notes_ << FormatText(VatCodeWithoutRate, code);
    }
    if (Table == u"Article")
        std::ranges::stable_sort(
            given, {}, [&object](const TColumnIO *column) { return placeInArticle(*column, object); });

    QList<std::pair<TAppObjField *, QVariant>> accepted;
    for (const TColumnIO *column : std::as_const(given)) {
        TAppObjField *field = targetOf(*column, object);
        if (!field)
            continue;
        setField(*field, *column);
        if (column->Kind != ValueKind::Number)
            accepted.emplaceBack(field, field->Value());
    }
    // What a later field has proposed (a supplier's name his account, a family the tracking of stock) gives
    // way to the file. Numbers are left as calculated, so that prices and margins agree with each other.
    for (const auto &[field, value] : std::as_const(accepted)) {
        if (field->Value() != value)
            field->SetValue(value);
    }
}

void TTableIO::setField(TAppObjField &field, const TColumnIO &column)
{
    if (column.Kind != ValueKind::Text && column.Kind != ValueKind::Memo)
        return field.SetValue(column.Value);
    const QString text = valueAs<QString>(column.Value), before = exportedText(field.GetAsString());
    // What comes back as it was exported keeps its bold words, its line breaks and its zeros.
    if (!text.isEmpty() &&
        (text == before || text == QString(before).replace('\n', ' ') || asNumbers(before).contains(text)))
        return;
    const bool isTooLong = field.Size > 0 && text.size() > field.Size;
    if (isTooLong)
        notes_ << FormatText(column.UselessWhenCut ? TextLeftOut : TextCut, column.Caption, field.Size);
    if (!isTooLong || !column.UselessWhenCut)
        field.SetValue(column.Value);
}

QString exportedText(const QString &stored)
{
    QString text = IsRtfText(stored) ? RtfToPlainText(stored) : stored;
    if (text.contains('\r'))
        text.replace("\r\n", "\n").replace('\r', '\n');
    return text.trimmed();
}

QStringList asNumbers(const QString &text)
{
    // Unlike Qt's Spanish, its Catalan takes "1.250" for thousands, as spreadsheets do.
    static const QLocale regions[] = {QLocale(QLocale::Catalan, QLocale::Spain), QLocale(QLocale::English)};
    QStringList numbers;
    for (const QLocale &region : regions) {
        bool isNumber = false;
        const double number = region.toDouble(text, &isNumber);
        if (isNumber)
            numbers << QString::number(number, 'f', QLocale::FloatingPointShortest)
                           .replace('.', region.decimalPoint());
    }
    numbers.removeDuplicates();
    return numbers;
}

TTablesIO::TTablesIO(int navigatorType)
{
    const QList<const ObjDataClass *> types =
        navigatorType == AllTypes ? GetObjDataClassList() : QList{FindObjDataClass(navigatorType)};
    for (const ObjDataClass *type : types) {
        if (type && !items_.emplace_back(*type).describe())
            items_.pop_back();
    }
}

TTableIO *TTablesIO::FindByCaption(const QString &caption)
{
    const auto found =
        std::ranges::find_if(items_, [&](const auto &item) { return sameText(item.Caption, caption); });
    return found == items_.end() ? nullptr : &*found;
}

TTableIO *TTablesIO::FindByTable(const QString &name)
{
    const auto found =
        std::ranges::find_if(items_, [&](const auto &item) { return sameText(item.Table, name); });
    return found == items_.end() ? nullptr : &*found;
}
