#include "maintenance/wizards/ProductNewCompanyWizard.h"

#include "business/company/Parameters.h"
#include "business/records/BankAndTaxNumbers.h"
#include "business/records/StoredReferences.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/pickers/PictureView.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/Countries.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/ValueTools.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/company/ReferenceData.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "screens/options/OptionsDialog.h"
#include "screens/picture/PictureEditor.h"

#include <QApplication>
#include <QPushButton>
#include <QTimer>

using namespace Form;

namespace {

constexpr TextId ChangePictureCaption{11072};
constexpr TextId RemovePictureCaption{11073};
constexpr TextId TaxNumberCaption{11080};
constexpr TextId AddressTitle{11083};
constexpr TextId AddressSubtitle{11084};
constexpr TextId LegalTitle{11085};
constexpr TextId LegalSubtitle{11086};
constexpr TextId LogoTitle{11087};
constexpr TextId LogoSubtitle{11392};
constexpr TextId BankTitle{11394};
constexpr TextId BankSubtitle{11395};
constexpr TextId CountryMissing{11396};
constexpr int AddressHelp = 360, LegalHelp = 361, LogoHelp = 362;

constexpr int TaxNumberLength = 9;
constexpr int DefaultDecimals = 10;
// Widths, in digits
constexpr int Short = 6, Code = 14, Iban = 32;

} // namespace

// The pages

Item TfrmWdFileNewADOVy::edit(const QString &name, const QString &caption, const QString &category) const
{
    const TroDicoColumnCategory *kind = database().GetDictionary().ColumnCategories().Find(category);
    const int size = kind ? kind->Size() : 0;
    return Item({.kind = Item::Kind::Control, .caption = caption})
        .as<TEEdit>()
        .named("edt" + name)
        .with<TEEdit>([size](TEEdit &control) { control.SetEditFormat(ecNormal, size); });
}

Item TfrmWdFileNewADOVy::link(const QString &name, const QString &caption, const QString &category,
                              int picture) const
{
    return edit(name, caption, category).as<TEHyperLinkEdit>().stretch().with([picture](QWidget &control) {
        SetButtonGlyphs(&control, {picture});
    });
}

Item TfrmWdFileNewADOVy::amount(const QString &name, const QString &caption, const QString &category) const
{
    auto *control = new TECurrencyEdit;
    if (const TroDicoColumnCategory *kind = database().GetDictionary().ColumnCategories().Find(category)) {
        control->SetDisplayFormat(kind->DisplayFormat());
        control->SetDecimalPlaces(DecimalsOfFormat(kind->DisplayFormat(), DefaultDecimals));
    }
    return Form::control(caption, control).named("cue" + name).width(Code);
}

QString TfrmWdFileNewADOVy::text(const QString &name) const
{
    const auto *control = findChild<TEEdit *>("edt" + name);
    CHECK_INVARIANT(control);
    return control->text().trimmed();
}

QString TfrmWdFileNewADOVy::storedAmount(const QString &name) const
{
    const auto *control = findChild<TECurrencyEdit *>("cue" + name);
    CHECK_INVARIANT(control);
    return FloatToStorageText(control->AsFloat());
}

void TfrmWdFileNewADOVy::CreateControls()
{
    TfrmWdFileNewADO::CreateControls();
    addAddressPage();
    addLegalPage();
    addBankPage();
    addLogoPage();
    addRatesAdvice();
    wizard().SetHeaderImage(PageStart->picture);
}

void TfrmWdFileNewADOVy::addRatesAdvice()
{
    // It stays below the steps: many press Finish long before they reach the last page.
    const Item rates = button(::tr("Vérifier les taux de TVA"), [this] {
        leadsToRates_ = true;
        wizard().button(WizardButton::Finish).click();
    });
    QWidget *advice =
        build(Row{note(::tr("Avant la première facture, vérifiez les taux de TVA dans Outils > "
                            "Options > TVA : ceux d'une nouvelle société ont peut-être changé."))
                      .bold()
                      .stretch(),
                  rates.named("btnRates").into(btnRates)});
    btnRates->setEnabled(false);
    advice->setObjectName("pnlRates");
    advice->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    PageTerminer->layout()->addWidget(advice);
    PageTerminer->OnEnter = [this, advice] { advice->setVisible(isNewCompany()); };
}

void TfrmWdFileNewADOVy::FinishClick()
{
    TfrmWdFileNewADO::FinishClick();
    btnRates->setEnabled(!createdFile().isEmpty());
}

void TfrmWdFileNewADOVy::closing()
{
    TfrmWdFileNewADO::closing();
    // The main window first shows the new company.
    if (leadsToRates_ && GetAppDatabase().GetConnected())
        QTimer::singleShot(0, qApp, [] { whenFree(qApp, [] { ShowOptionsDialog(OptionsPage::Vat); }); });
}

void TfrmWdFileNewADOVy::addAddressPage()
{
    PageCoordonnees =
        &addPage({"PageCoordonnees", AddressTitle, AddressSubtitle, AddressHelp, PageSupplement},
                 Stack{edit("soAdresse1", ::tr("Adresse"), "Adresse").stretch(),
                       edit("soAdresse2", {}, "Adresse").stretch(),
                       Row{edit("soCP", ::tr("Code postal"), "CP").width(Code),
                           edit("soVille", ::tr("Ville"), "Ville").stretch()},
                       make(::tr("Pays"), imesoCodePays).named("imesoCodePays"),
                       Row{edit("soTel", ::tr("Téléphone"), "TelFax").width(Code),
                           edit("soMobile", ::tr("Mobile"), "TelFax").width(Code),
                           edit("soFax", ::tr("Fax"), "TelFax").width(Code)},
                       link("soMail", ::tr("E-mail"), "Mail", Picture::MailTo),
                       link("soWeb", ::tr("Site web"), "Web", Picture::GotoWeb), spacer()});
    for (const TPays &country : PaysList())
        imesoCodePays->AddItem(country.Code, country.Name);
    imesoCodePays->SetValue("ES");
}

void TfrmWdFileNewADOVy::addLegalPage()
{
    chkContreValeur = new TECheckBox(::tr("Afficher les contre-valeurs"));
    const auto limit = [](TEEdit &control) { control.SetEditFormat(ecNormal, TaxNumberLength); };
    PageInfoSoc = &addPage(
        {"PageInfoSoc", LegalTitle, LegalSubtitle, LegalHelp, PageCoordonnees},
        Stack{Row{edit("soSiret", LoadText(TaxNumberCaption), "SIRET").width(Code).with<TEEdit>(limit),
                  edit("soNII", ::tr("N° intracommunautaire"), "NII")},
              edit("soRCS", ::tr("Registre du commerce"), "RC").stretch(),
              Row{amount("soCapital", ::tr("Capital social"), "Montant"),
                  amount("SoIRPF", ::tr("Retenue IRPF"), "IRPF").width(Short).unit("%")},
              edit("soNACE", LoadText(Text::ActivityCode), "NACE").width(Code),
              edit("soLibNACE", LoadText(Text::Activity), "LIBNACE").stretch(),
              control(chkContreValeur).named("chkContreValeur"), spacer()});
}

void TfrmWdFileNewADOVy::addBankPage()
{
    PageBankEspagne = &addPage({"PageBankEspagne", BankTitle, BankSubtitle, 0, PageInfoSoc},
                               Stack{edit("soNomBqe", ::tr("Nom de la banque"), "RIBDomiciliation").stretch(),
                                     Row{edit("soAgenceRIB", ::tr("Entidad"), "RIBBanque").width(Short),
                                         edit("soGuichetRIB", ::tr("Sucursal"), "RIBguichet").width(Short)},
                                     Row{edit("soCleRIB", ::tr("DC"), "RIBCle").width(Short),
                                         edit("soCpteRIB", ::tr("N° Cuenta"), "RIBCompte").width(Code)},
                                     edit("soSuffixe", ::tr("Sufijo"), "Suffixe").width(Short),
                                     edit("soIBAN", ::tr("IBAN"), "CPTEIBAN").width(Iban),
                                     edit("soBIC", ::tr("BIC"), "BIC").width(Code), spacer()});
}

void TfrmWdFileNewADOVy::addLogoPage()
{
    logo_ = TEPictureView::CreateInFolder(nullptr, GetAppOptions().PathLinkedFile());
    logo_->setObjectName("imgLogo");
    PageLogo =
        &addPage({"PageLogo", LogoTitle, LogoSubtitle, LogoHelp, PageBankEspagne},
                 pictureWithCommands(*logo_, LoadText(ChangePictureCaption), LoadText(RemovePictureCaption)));
}

// The checks

QStringList TfrmWdFileNewADOVy::problemsOf(const WizardPage *page) const
{
    const QString country = imesoCodePays->Value();
    QStringList problems;
    if (page == PageCoordonnees && country.isEmpty()) {
        problems << LoadText(CountryMissing);
    } else if (page == PageInfoSoc) {
        problems << TTVAHelper::GetErrorText(TTVAHelper::CheckNumTVA(country, text("soNII"), false),
                                             CheckSubject::Company, TTVAHelper::IntraCommunityNumber)
                 << TTVAHelper::GetErrorText(TTVAHelper::CheckNumTVA(country, text("soSiret"), true),
                                             CheckSubject::Company, TTVAHelper::TaxNumber);
    } else if (page == PageBankEspagne) {
        const BankAccount account{.bank = text("soAgenceRIB"),
                                  .office = text("soGuichetRIB"),
                                  .account = text("soCpteRIB"),
                                  .key = text("soCleRIB")};
        problems << TRIBHelper::GetErrorText(TRIBHelper::CheckRIB(country, account))
                 << TIBANHelper::GetErrorText(TIBANHelper::CheckIBAN(country, text("soIBAN")),
                                              CheckSubject::Company);
    }
    problems.removeAll(QString());
    return problems;
}

WizardPage *TfrmWdFileNewADOVy::SelectNextPage(WizardPage *proposed)
{
    const QStringList problems = problemsOf(wizard().ActivePage());
    if (!problems.isEmpty() &&
        confirm(FormatText(Text::AskToCorrectProblems, "\n- " + problems.join("\n- "))))
        return nullptr;
    return TfrmWdFileNewADO::SelectNextPage(proposed);
}

// The company's identity

void TfrmWdFileNewADOVy::WriteNewFileData()
{
    TfrmWdFileNewADO::WriteNewFileData();
    database().transaction([this] {
        const KeepEmptyTexts keepEmptyTexts;
        writeSettings();
        writeCountry();
        writeBank();
        writeLogo();
    });
    GetAppOptionsVy().SetShowContreValeurs(chkContreValeur->Checked());
}

void TfrmWdFileNewADOVy::writeSettings()
{
    const std::pair<const char *, QString> settings[] = {
        {"soAdresse1", text("soAdresse1")},
        {"soAdresse2", text("soAdresse2")},
        {"soCP", text("soCP")},
        {"soVille", text("soVille")},
        {"sopaID", imesoCodePays->Value()},
        {"soPays", imesoCodePays->Description()},
        {"soTel", text("soTel")},
        {"soMobile", text("soMobile")},
        {"soFax", text("soFax")},
        {"soMail", text("soMail")},
        {"soWeb", text("soWeb")},
        {"soCapital", storedAmount("soCapital")},
        {"soIRPF", storedAmount("SoIRPF")},
        {"soSIRET", text("soSiret")},
        {"soNII", text("soNII")},
        {"soRC", text("soRCS")},
        {"soNACE", text("soNACE")},
        {"soLIBNACE", text("soLibNACE")},
    };
    for (const auto &[name, value] : settings) {
        if (!value.isEmpty())
            writeCompanySetting(database(), name, value);
    }
}

void TfrmWdFileNewADOVy::writeCountry()
{
    const QString code = imesoCodePays->Value();
    if (!code.isEmpty() && !countryExists(database(), code))
        database().InsertRecord("Pays", {"paID", "paPays"}, {code, imesoCodePays->Description()}, true);
}

void TfrmWdFileNewADOVy::writeBank()
{
    static constexpr std::pair<const char *, const char *> Details[] = {
        {"bqNom", "soNomBqe"},      {"bqAgenceRIB", "soAgenceRIB"}, {"bqGuichetRIB", "soGuichetRIB"},
        {"bqCpteRIB", "soCpteRIB"}, {"bqCleRIB", "soCleRIB"},       {"bqIBAN", "soIBAN"},
        {"bqBIC", "soBIC"}};
    if (std::ranges::all_of(Details, [this](const auto &detail) { return text(detail.second).isEmpty(); }))
        return;

    QStringList columns{"bqID", "bqPrincipale", "bqSuffixe"};
    QVariantList values{"01", true, text("soSuffixe")};
    for (const auto &[column, name] : Details) {
        columns << column;
        values << text(name);
    }
    database().InsertRecord("Banque", columns, values, true);
}

void TfrmWdFileNewADOVy::writeLogo()
{
    const QString name = logo_->GetFileName();
    const QString source = findIgnoringCase(JoinPath(logo_->Folder(), name));
    const QString folder = TAppParams::imagesFolderOf(companyFile());
    if (name.isEmpty() || !FileExistsQuiet(source) || !ForceFolders(folder))
        return;

    const QString target = findIgnoringCase(JoinPath(folder, name));
    if (!FileExistsQuiet(target)) {
        if (!QFile::rename(source, target))
            return;
        database().GetConnection().onRollback([source, target] { QFile::rename(target, source); });
    }
    writeCompanySetting(database(), "soLogo", name);
}
