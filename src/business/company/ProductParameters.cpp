#include "business/company/ProductParameters.h"

#include "business/SharedTexts.h"
#include "business/company/ProductDatabase.h"
#include "business/company/Province.h"
#include "business/company/QuoteStates.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/tools/ValueTools.h"
#include "platform/files/Files.h"

#include <QDir>

namespace {

constexpr TextId OthersAreConnected{10776};
constexpr TextId SiteAddress{12530};

constexpr int MarginDecimals = 4;

int decimalsIn(const TAppObjField &parameter)
{
    constexpr int Usual = 2;
    return std::clamp(valueAs<int>(parameter.Value(), Usual), 0, TAppParamsVy::MostDecimals);
}

/// The margin is a percentage of the cost, the mark-up one of the price.
std::optional<double> markUpOf(double margin)
{
    return margin == -100 ? std::nullopt : std::optional(margin / (margin + 100) * 100);
}

std::optional<double> marginOf(double markUp)
{
    return markUp == 100 ? std::nullopt : std::optional(100 / (1 - markUp / 100) - 100);
}

} // namespace

void TAppParamsVy::BindTable()
{
    TAppParams::BindTable();
    TableName = "Societe";
    SetKeyColumn("soField");
    ValueColumn = "soValue";
    UserColumn = "soUser";
    WorkstationColumn = "soWks";
    SetOptions(Options() & ~(ooExportable | ooImportable | ooSilent));
    LockSettings = true;
    LockedMessage = LoadText(OthersAreConnected);
}

void TAppParamsVy::DeclareFields()
{
    TAppParams::DeclareFields();
    declare(productParameters());

    moneyDecimals_ = &field("soDecMon");
    unitPriceDecimals_ = &field("soDecPU");
    quantityDecimals_ = &field("soDecQte");
    for (int code = 0; code < VatCodeCount; ++code) {
        vatRates_[code] = &field("tvTaux" + QString::number(code));
        surchargeRates_[code] = &field("tvTauxRE" + QString::number(code));
    }
}

// Reading

int TAppParamsVy::GetMoneyDecimals() const
{
    return decimalsIn(*moneyDecimals_);
}

int TAppParamsVy::GetUnitPriceDecimals() const
{
    return decimalsIn(*unitPriceDecimals_);
}

int TAppParamsVy::GetQuantityDecimals() const
{
    return decimalsIn(*quantityDecimals_);
}

Currency TAppParamsVy::ToExchangeCurrency(Currency amount) const
{
    return amount.times(GetExchangeRate(), std::max(GetExchangeDecimals(), 0));
}

Currency TAppParamsVy::FromExchangeCurrency(int decimals, Currency amount) const
{
    return amount.dividedBy(GetExchangeRate(), decimals);
}

double TAppParamsVy::vatRate(int code) const
{
    return isVatCode(code) ? vatRates_[code]->GetAsFloat() : 0;
}

double TAppParamsVy::surchargeRate(int code) const
{
    return isVatCode(code) ? surchargeRates_[code]->GetAsFloat() : 0;
}

VatCode TAppParamsVy::vatCode(int code) const
{
    const auto account = [this, code](const char *name) { return text(name + QString::number(code)); };
    return {.rate = vatRate(code),
            .surchargeRate = surchargeRate(code),
            .collectedAccount = account("tvCpteCol"),
            .deductibleAccount = account("tvCpteDed"),
            .salesAccount = account("tvCpteVeAr"),
            .salesCarriageAccount = account("tvCpteVePort"),
            .purchaseCarriageAccount = account("tvCpteAcPort"),
            .surchargeAccount = account("tvCpteColRE"),
            .collectedWithSurchargeAccount = account("tvCpteColTVASiRE")};
}

void TAppParamsVy::SetDefaultVatCode(int code)
{
    if (isVatCode(code) && code != GetDefaultVatCode())
        field("soTVAIdDef").SetAsInteger(code);
}

QString TAppParamsVy::GetVatCodeList()
{
    QString codes;
    for (int code = 0; code < VatCodeCount; ++code)
        codes += QString::number(code) + ';';
    return codes;
}

QString TAppParamsVy::GetQuoteStates() const
{
    QString states = " ;";
    // A ";" inside a name would give every later state the name of its neighbour.
    for (int state = 1; state <= QuoteStateCount; ++state)
        states += text(parameterOfQuoteState(state)).replace(';', ',') + ';';
    return states;
}

QString TAppParamsVy::GetAccountingFolder() const
{
    const QString folder = folderOf(text("cpRepDossier"));
    if (folder.isEmpty() || !FolderExists(folder))
        return {};
    const QStringList years = QDir(folder).entryList({"Compta.*"}, QDir::AllEntries);
    if (years.isEmpty())
        return folder;

    QString newest;
    std::optional<int> highest;
    for (const QString &year : years) {
        bool isNumber = false;
        const int number = extensionOf(year).mid(1).toInt(&isNumber);
        if (isNumber && number > highest) {
            highest = number;
            newest = JoinPath(folder, year);
        }
    }
    return newest;
}

QString TAppParamsVy::GetSiteAddress() const
{
    const QString name = text("soSiteName");
    QString address = FormatText(SiteAddress, name);
    return name.isEmpty() ? address.replace("..", ".") : address;
}

// Changing

void TAppParamsVy::DoFieldChange(TAppObjField *changed)
{
    TAppParams::DoFieldChange(changed);
    if (!changed)
        return;

    const QString &name = changed->GetFieldName();
    if (name == "soMarge" || name == "soMarque") {
        matchMarginAndMarkUp(*changed);
    } else if (name == "soCurrRate") {
        if (changed->GetAsFloat() == 0)
            refuse(*changed);
    } else if (changed == moneyDecimals_ || changed == unitPriceDecimals_ || changed == quantityDecimals_) {
        changed->SetAsInteger(decimalsIn(*changed));
    } else if (name == "soCP" || name == "soCPExpert") {
        Recalc();
    } else if (name == "cpRepDossier") {
        // Without its closing separator a folder would be read as a file in the folder above.
        if (const QString path = changed->GetAsString(); !fileNameOf(path).isEmpty() && FolderExists(path))
            changed->SetAsString(path + QDir::separator());
    } else if (name == "sopaID") {
        if (!changed->IsNull())
            field("soPays").SetValue(
                GetAppDatabase().SelectString("SELECT paPays FROM Pays WHERE paID=?", {changed->Value()}));
    } else if (name.startsWith("tvTaux")) {
        noteChangedVatRates();
    }
}

void TAppParamsVy::refuse(TAppObjField &changed)
{
    updating([&changed] { changed.SetValue(QVariant(changed.PreviousValue())); });
}

void TAppParamsVy::matchMarginAndMarkUp(TAppObjField &changed)
{
    const bool isMargin = changed.GetFieldName() == "soMarge";
    const double given = RoundFloat(changed.GetAsFloat(), MarginDecimals);
    const std::optional<double> other = isMargin ? markUpOf(given) : marginOf(given);
    if (!other)
        return refuse(changed);
    updating([&] {
        changed.SetAsFloat(given);
        field(isMargin ? "soMarque" : "soMarge").SetAsFloat(RoundFloat(*other, MarginDecimals));
    });
}

void TAppParamsVy::noteChangedVatRates()
{
    QStringList codes;
    for (int code = 0; code < VatCodeCount; ++code) {
        if (vatRates_[code]->differsFromLoaded())
            codes << QString::number(code);
    }
    VatRatesChanged = !codes.isEmpty();
    ChangedVatCodes = codes.join(';');
}

void TAppParamsVy::DoCalcFields()
{
    TAppParams::DoCalcFields();
    field("soProvince").SetAsString(GetProvinceFromCP(text("soCP")));
    field("soProvinceExpert").SetAsString(GetProvinceFromCP(text("soCPExpert")));
}

// Loading and saving

bool TAppParamsVy::DoLoad()
{
    if (!TAppParams::DoLoad())
        return false;
    noteChangedVatRates();
    return true;
}

bool TAppParamsVy::RestoreValues()
{
    const bool restored = TAppParams::RestoreValues();
    noteChangedVatRates();
    return restored;
}

bool TAppParamsVy::DoValidate()
{
    // A company that was renamed or moved lacks its pictures.
    if (const QString logo = text("soLogo"); !logo.isEmpty() && field("soLogo").differsFromLoaded()) {
        const QString path = JoinPath(GetImagesFolder(), logo);
        if (!FileExistsQuiet(findIgnoringCase(path)))
            GetErrors().AddError(FormatText(Text::PictureMissing, QDir::toNativeSeparators(path)), ekError,
                                 "soLogo");
    }
    return GetAppDatabase().State == dbOpening || GetErrors().isEmpty();
}

bool TAppParamsVy::DoWrite()
{
    // Rates that were set inside an update have not been told one by one.
    noteChangedVatRates();
    if (!TAppParams::DoWrite())
        return false;
    if (auto *database = dynamic_cast<TAppDatabaseVy *>(&GetAppDatabase()))
        database->GetConnection().afterCommit([database] { database->applyParameters(); });
    return true;
}

TAppParamsVy &GetAppParamsVy()
{
    auto *params = dynamic_cast<TAppParamsVy *>(&GetAppParams());
    CHECK_INVARIANT(params);
    return *params;
}
