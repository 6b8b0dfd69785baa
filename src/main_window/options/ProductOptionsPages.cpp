// The pages of the product's options. Editors, sizes and most captions come from
// business/company/ParameterTable.cpp.

#include "main_window/options/ProductOptionsDialog.h"

#include "accounting/SharedTexts.h"
#include "business/company/ProductParameters.h"
#include "business/company/QuoteStates.h"
#include "business/objects/ControlLinks.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/PictureView.h"
#include "documents/DocumentKinds.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/ProductOptions.h"
#include "maintenance/SharedTexts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "record_screens/FormParts.h"
#include "screens/picture/PictureEditor.h"

#include <QApplication>

using namespace Form;

namespace {

constexpr TextId SalesAndPurchases{11101};
constexpr TextId AccountFromCode{11110};
constexpr TextId AccountFromName{11111};
constexpr TextId AccountTyped{11112};
constexpr TextId ChangePictureCaption{11114};
constexpr TextId RemovePictureCaption{11115};
constexpr TextId ProvinceCaption{11116};
constexpr TextId RegisterCaption{11121};
constexpr TextId TaxNumberCaption{11123};
constexpr TextId Payments{11135};
constexpr TextId AboutAccountLength{12371};
constexpr TextId AboutUnlocking{12372};

constexpr std::pair<const char *, TextId> OrderFetchPeriods[] = {
    {"N", TextId{12487}}, {"H", TextId{12488}}, {"D", TextId{12489}}, {"J", TextId{12490}}};

constexpr int AllRows = -1;

// Widths, in digits
constexpr int Short = 8, Code = 14;

/// Those that the company doesn't declare are left out.
Item counters(DocFamily family)
{
    Items edits;
    for (const auto &[caption, type] : GetListNomDoc(family)) {
        const QString name = "acPiece_" + QString::number(type);
        edits.push_back(field(name).caption(caption).when(GetAppParams().FieldByName(name)));
    }
    return Stack{note(tr("Numéro que recevra le prochain document de chaque type :")), edits,
                 note(tr("Ce sont les derniers chiffres qui avancent : mettez la série ou l'année devant."))};
}

Item codeCounter(const QString &name, const QString &switchName, const QString &caption)
{
    return Row{field(name).caption(caption).width(Code),
               field(switchName).caption(tr("Utiliser le compteur"))};
}

/// What is typed is kept between 0 and `most`.
Item upTo(const QString &name, double most)
{
    return field(name).with<TECurrencyEdit>([most, name](TECurrencyEdit &edit) {
        edit.OnExit = [&edit, most, name, commit = edit.OnExit](QObject *sender) {
            const double typed = edit.AsFloat();
            if (typed != GetAppParams().number(name) && (typed < 0 || typed > most))
                edit.SetValue(std::clamp(typed, 0.0, most));
            commit(sender);
        };
    });
}

Item link(const QString &name, int picture)
{
    return field(name).as<TEHyperLinkEdit>().with(
        [picture](QWidget &edit) { SetButtonGlyphs(&edit, {picture}); });
}

Item account(const QString &name)
{
    return accountingLookup(name, Screen::Account, AllRows).width(Code);
}

Item journal(const QString &name)
{
    return accountingLookup(name, Screen::Journal, AllRows).width(Code);
}

Item journalsPage()
{
    return Stack{
        journal("cpJrlVte"), journal("cpJrlAch"), journal("cpJrlBqe"),
        field("cpRepDossier").as<TEFolderEdit>(),
        note(tr("Les comptes et les journaux se choisissent dans le fichier Cpta.dic de ce dossier."))};
}

Item identifiersPage()
{
    constexpr int TaxNumberLength = 9;
    return Stack{
        field("soSIRET").caption(LoadText(TaxNumberCaption)).width(Code).with<TEEdit>([](TEEdit &edit) {
            edit.SetEditFormat(edit.CharCase(), TaxNumberLength);
        }),
        field("soRC").caption(LoadText(RegisterCaption)),
        field("soNII"),
        field("soCapital"),
        field("soIRPF").caption(tr("IRPF (Ventes)")).unit("%"),
        field("soNACE").caption(LoadText(Text::ActivityCode)).width(Code),
        field("soLIBNACE").caption(LoadText(Text::Activity))};
}

Item quoteStatesPage()
{
    Items states;
    for (int state = 1; state <= QuoteStateCount; ++state)
        states.push_back(field(parameterOfQuoteState(state)));
    return Stack{
        states,
        note(tr("L'état %1 est celui que prend un devis lorsqu'il est transféré.").arg(TransformedQuote))};
}

Item tradeAccountsPage()
{
    const auto accounts = [](const QString &prefix, const Item &global) {
        const auto named = [&](const char *suffix, const QString &caption) {
            return account(prefix + suffix).caption(caption);
        };
        return Stack{named("", tr("Article")),
                     named("CEE", tr("Article UE")),
                     named("Exp", tr("Article hors UE")),
                     named("Exo", tr("Article exonéré")),
                     global,
                     named("Por", tr("Frais de port")),
                     named("Rem", tr("Remise accordée")),
                     named("DPP", tr("Escompte")),
                     named("IRPF", "IRPF")};
    };
    return Stack{
        Row{Group{tr("Ventes"), accounts("cpCpteVe", account("cpCpteVeGlo").caption(tr("Global")))},
            Group{tr("Achats"), accounts("cpCpteAch", {})}},
        field("cpTransRemVte").caption(tr("Comptabiliser la Remise")).wide(),
        field("cpFillVteAchWithZeros").caption(tr("Compléter les comptes à droite par des zéros")).wide()};
}

Item thirdPartyAccountsPage()
{
    const QString exampleRoot = "430";
    return Stack{account("cpClient"), account("cpFournisseur"), field("cpFillTiersWithZeros").wide(),
                 Group{GetAppParams().field("cpTypeNoCpteTiers").Caption,
                       choices("cpTypeNoCpteTiers", {{"0", FormatText(AccountFromCode, exampleRoot)},
                                                     {"1", FormatText(AccountFromName, exampleRoot)},
                                                     {"2", LoadText(AccountTyped)}})
                           .noCaption()
                           .wide()},
                 Group{tr("Acomptes"), account("cpCpteAcRecu").caption(LoadText(Text::DepositsAccount))}.when(
                     GetAppOptionsVy().DepositsEnabled())};
}

} // namespace

void TfrmDOptionsVy::BuildPages()
{
    addGeneralPage();
    if (params()) {
        addCompanyPages();
        addInternetPages();
        addNumberingPages();
        addTradePages();
        addAccountingPages();
        addVatPages();
    }
    addFoldersPage();
    addHomePage();
    addLanguagesPage();
}

// The company

void TfrmDOptionsVy::addCompanyPages()
{
    AddPage({LoadText(TextId{11092}), 100, 301}, addressPage({}));
    AddPage({LoadText(TextId{11088}), 101, 302}, identifiersPage());
    AddPage({LoadText(TextId{11125}), 102, 317}, addressPage("Expert"));
    AddPage({LoadText(TextId{11089}), 119, 313}, logoPage());
    AddPage({LoadText(TextId{11091}), 114, 303}, currenciesPage());
}

Item TfrmDOptionsVy::addressPage(const QString &suffix) const
{
    const auto caption = [this](const QString &name) { return company().field(name).Caption; };
    const auto part = [&](const QString &name) { return field(name + suffix).caption(caption(name)); };
    const Item countryCode =
        lookup("sopaID", {.listId = RecordType::Country, .targetField = "sopaID", .refreshAfterPick = true});
    return Stack{part("soNom"),
                 part("soAdresse1"),
                 part("soAdresse2").noCaption(),
                 Row{part("soCP").width(Short), part("soVille").stretch()},
                 part("soProvince").caption(LoadText(ProvinceCaption)).stretch(),
                 suffix.isEmpty()
                     ? Row{countryCode.caption(caption("soPays")), part("soPays").noCaption().stretch()}
                     : part("soPays").stretch(),
                 part("soTel"),
                 part("soMobile"),
                 part("soFax"),
                 link("soMail" + suffix, Picture::MailTo).caption(caption("soMail")),
                 link("soWeb" + suffix, Picture::GotoWeb).caption(caption("soWeb"))};
}

Item TfrmDOptionsVy::logoPage()
{
    auto *view = TEPictureView::CreateInFolder(nullptr, company().GetImagesFolder());
    company().GetCtrlLinks().AddLink(view, "soLogo");
    return pictureWithCommands(*view, LoadText(ChangePictureCaption), LoadText(RemovePictureCaption));
}

Item TfrmDOptionsVy::currenciesPage()
{
    const auto currency = [](const QString &name, const QString &symbol) {
        return Row{field(name).caption(::tr("Nom")).width(Code), field(symbol).caption(::tr("Abréviation"))};
    };
    return Stack{Group{::tr("Devise du dossier"), currency("soCurrency", "soCurrSht")},
                 Group{::tr("Contre-valeur"), currency("soCurrExch", "soCurrExchSht"),
                       field("soCurrDecimal").caption(::tr("Décimales")),
                       Row{control(company().field("soCurrRate").Caption, new TELabel("1")).stretch(0),
                           shown("soCurrSht").noCaption().named("lblCurrSht").stretch(0),
                           control(new TELabel("=")).stretch(0), field("soCurrRate").noCaption(),
                           shown("soCurrExchSht").noCaption().named("lblCurrExchSht")},
                       option<TECheckBox>("ShowContreValeurs", ::tr("Afficher les contre-valeurs"))}};
}

void TfrmDOptionsVy::addInternetPages()
{
    QTreeWidgetItem *backup = AddGroupNode(LoadText(TextId{63}));
    addBackupDaysPage(backup);
    addOnlineBackupPage(backup);

    QTreeWidgetItem *internet = AddGroupNode(LoadText(TextId{74}));
    addProxyPages(internet);
    if (GetAppVars().Features.testFlag(Feature::WebShop))
        AddPage({LoadText(TextId{12369}), OptionsPage::WebShop, 316},
                Stack{field("soSiteName").caption(::tr("&Identifiant de connexion")),
                      field("soSitePassword").caption(::tr("&Mot de passe")),
                      link("soSiteMail", Picture::MailTo).caption(::tr("e-Mail de confirmation"))},
                internet);
}

// Trade

void TfrmDOptionsVy::addNumberingPages()
{
    QTreeWidgetItem *group = AddGroupNode(LoadText(TextId{11093}));
    AddPage({LoadText(TextId{11128}), 124, 304}, counters(DocFamily::Sales), group);
    AddPage({LoadText(TextId{11134}), 128, 304}, counters(DocFamily::Purchases), group);
    AddPage({LoadText(TextId{11129}), 125, 304}, counters(DocFamily::Stock), group);
    AddPage({LoadText(TextId{11130}), 126, 304},
            Stack{note(::tr("Code que recevra la prochaine fiche :")),
                  codeCounter("acnClient", "acUseClient", ::tr("Client")),
                  codeCounter("acnArticle", "acUseArticle", ::tr("Article")),
                  codeCounter("acnFournisseur", "acUseFourn", ::tr("Fournisseur")),
                  codeCounter("acnRepresentant", "acUseRepr", ::tr("Représentant"))},
            group);
}

void TfrmDOptionsVy::addTradePages()
{
    constexpr double MostMargin = 999, MostMarkUp = 90.9008, MostDecimals = 4;
    AddPage({LoadText(TextId{11098}), 118, 312},
            Stack{upTo("soMarge", MostMargin).unit("%"), upTo("soMarque", MostMarkUp).unit("%"),
                  field("soNAffSommeil").caption(::tr("Ne pas afficher les articles en sommeil")).wide(),
                  Group{::tr("Lorsqu'un taux de TVA change"),
                        choices("soEltMAJTVA",
                                {{"T", ::tr("Garder le TTC fixe")}, {"H", ::tr("Garder le HT fixe")}})
                            .noCaption()
                            .wide()}});

    QTreeWidgetItem *documents = AddGroupNode(LoadText(TextId{11094}));
    AddPage({LoadText(TextId{11096}), 108, 319}, quoteStatesPage(), documents);
    AddPage({LoadText(TextId{11095}), 107, 305}, documentOptionsPage(), documents);

    AddPage(
        {LoadText(TextId{11097}), 105, 306},
        Stack{upTo("soDecPU", MostDecimals), upTo("soDecQte", MostDecimals), upTo("soDecMon", MostDecimals)});
}

Item TfrmDOptionsVy::documentOptionsPage()
{
    constexpr int LongestValidity = 900;
    const auto warning = [this](const char *name, const QString &caption) {
        return option<TECheckBox>(name, caption).wide();
    };
    const auto addPeriods = [](TEImageEdit &list) {
        for (const auto &[value, description] : OrderFetchPeriods)
            list.AddItem(value, LoadText(description));
    };
    return Stack{upTo("soDureeDev", LongestValidity),
                 field("soFreqRecupComm")
                     .caption(::tr("Récupérer les commandes du site web"))
                     .as<TEImageEdit>()
                     .width(18)
                     .with<TEImageEdit>(addPeriods),
                 field("soEdtNumDoc").caption(::tr("Saisie des numéros des documents")).wide(),
                 field("soTVADocArt").caption(::tr("Utiliser la TVA de l'article")).wide(),
                 Group{::tr("Avertir"),
                       warning("ShowMessArticleNotExists", ::tr("Si un article saisi n'existe pas")),
                       warning("ShowMessEncoursClt", ::tr("Si le client dépasse son encours autorisé")),
                       warning("ShowMessRuptureArt", ::tr("Si un article est en rupture de stock")),
                       warning("ShowMessageOnQteInfMini", ::tr("Si le stock passe sous le minimum")),
                       warning("ShowFactPerio", ::tr("S'il y a des factures périodiques à générer"))}};
}

// Accounting

void TfrmDOptionsVy::addAccountingPages()
{
    QTreeWidgetItem *group = AddGroupNode(LoadText(TextId{11099}));
    AddPage({LoadText(TextId{11100}), OptionsPage::Accounting, 307}, journalsPage(), group);
    AddPage({LoadText(SalesAndPurchases), 109, 308}, tradeAccountsPage(), group);
    AddPage({LoadText(TextId{11132}), 112, 321},
            Stack{account("cpCpteBanque"),
                  field("soModifCpte")
                      .caption(::tr("Afficher l'onglet Comptes sur la fiche banque et la fiche article"))
                      .wide(),
                  field("cpFillBqWithZeros").wide()},
            group);
    AddPage({LoadText(TextId{11102}), 110, 309}, thirdPartyAccountsPage(), group);
    AddPage({LoadText(TextId{11103}), 113, 310}, transferPage(), group);
    AddPage({LoadText(TextId{11127}), 103, 318}, transferLabelsPage(), group);
}

Item TfrmDOptionsVy::transferPage()
{
    const auto warnOnUnlocking = [this](TECheckBox &box) {
        connect(&box, &QCheckBox::clicked, this, [this, &box] {
            if (box.Checked() && company().IsModified())
                showWarning(LoadText(AboutUnlocking));
        });
    };
    const auto watchLength = [this](TESpinEdit &edit) {
        constexpr int Shortest = 2, Longest = 15;
        {
            const QSignalBlocker notAChange(edit);
            edit.setRange(Shortest, Longest);
        }
        // Both are queued: a message must not open in the middle of a click or a change of focus.
        connect(
            &edit, &QSpinBox::valueChanged, this,
            [this, &edit](int length) {
                if (edit.isVisible())
                    accountLengthChanged(length);
            },
            Qt::QueuedConnection);
        connect(
            qApp, &QApplication::focusChanged, this,
            [this, &edit](const QWidget *, const QWidget *entered) {
                if (entered == &edit && !std::exchange(accountLengthWasExplained_, true))
                    showInformation(LoadText(AboutAccountLength));
            },
            Qt::QueuedConnection);
    };
    return Stack{
        Group{
            ::tr("Transférer les factures de vente"),
            choices("cpTransLigne", {{"D", ::tr("Le détail")}, {"G", ::tr("Le global")}}).noCaption().wide(),
            field("cpUnLockDocTransfCpta")
                .caption(::tr("Débloquer les documents et les règlements transférés en comptabilité"))
                .wide()
                .with<TECheckBox>(warnOnUnlocking)},
        Group{::tr("Longueur des comptes"), field("cpLenCpTiers")
                                                .caption(::tr("Comptes de tiers"))
                                                .as<TESpinEdit>()
                                                .with<TESpinEdit>(watchLength)}};
}

Item TfrmDOptionsVy::transferLabelsPage()
{
    const auto reset = [this] {
        for (const char *name :
             {"soLibTransDoc", "soLibTransDocAcpte", "soLibTransTiers", "soLibTransBanque"})
            company().field(name).SetValue(company().field(name).DefaultValue);
    };
    return Stack{Group{LoadText(SalesAndPurchases), field("soLibTransDoc").caption(::tr("Documents")),
                       field("soLibTransDocAcpte").caption(::tr("Acomptes"))},
                 Group{LoadText(Payments), field("soLibTransTiers").caption(::tr("Tiers")),
                       field("soLibTransBanque").caption(::tr("Banque"))},
                 note(::tr("{0} type de document, {1} numéro, {2} acompte, {3} type de tiers, {4} civilité, "
                           "{5} nom, {6} règlement, {7} code de la banque")),
                 Row{spacer(), button(::tr("&Réinitialiser"), reset)
                                   .named("btnReinitMacros")
                                   .readOnly(company().field("soLibTransDoc").GetReadOnly())}};
}

void TfrmDOptionsVy::addVatPages()
{
    protect(company().field("tvTaux0"));
    protect(company().field("tvTauxRE0"));
    QTreeWidgetItem *group = AddGroupNode(LoadText(TextId{11104}));
    for (int code = 0; code < VatCodeCount; ++code)
        vatNodes_ << AddPage({FormatText(VatCodeCaption, code), OptionsPage::Vat, 311}, vatPage(code), group);
}

Item TfrmDOptionsVy::vatPage(int code)
{
    const QString number = QString::number(code);
    auto *byDefault = new TECheckBox(::tr("Taux par défaut"));
    byDefault->setEnabled(!company().field("soTVAIdDef").GetReadOnly());
    chkDefaultTx << byDefault;
    connect(byDefault, &QCheckBox::clicked, this, [this, code](bool ticked) {
        guarded([&] {
            if (ticked)
                company().SetDefaultVatCode(code);
        });
        showVatCodes();
    });

    const auto ofCode = [&](const char *name, const QString &caption) {
        return account(name + number).caption(caption);
    };
    const auto showInTree = [this](TECurrencyEdit &rate) {
        rate.OnExit = [this, commit = rate.OnExit](QObject *sender) {
            commit(sender);
            showVatCodes();
        };
    };
    return Stack{
        note(
            code == 0
                ? ::tr("Ce code sert aux opérations sans TVA. Les taux se modifient dans les codes suivants.")
                : ::tr("Les documents déjà enregistrés gardent le taux avec lequel ils ont été faits.")),
        upTo("tvTaux" + number, 100)
            .caption(::tr("Taux de la TVA"))
            .unit("%")
            .with<TECurrencyEdit>(showInTree),
        upTo("tvTauxRE" + number, 100).caption(::tr("Taux du recargo")).unit("%"),
        control(byDefault).named("chkDefaultTx" + number),
        Group{::tr("Comptes"), ofCode("tvCpteCol", ::tr("TVA collectée")),
              ofCode("tvCpteDed", ::tr("TVA déductible")), ofCode("tvCpteColRE", ::tr("Recargo collecté")),
              ofCode("tvCpteColTVASiRE", ::tr("TVA collectée avec recargo")),
              ofCode("tvCpteVeAr", ::tr("Vente d'articles")), ofCode("tvCpteVePort", ::tr("Port sur ventes")),
              ofCode("tvCpteAcPort", ::tr("Port sur achats"))}};
}

void TfrmDOptionsVy::addHomePage()
{
    constexpr int MostDays = 30, MostMonths = 24;
    const Item alerts = Group{::tr("Alertes"), upTo("hpNbJourEch", MostDays), upTo("hpNbJourDev", MostDays),
                              field("hpEtatEnCours").as<TEImageEdit>().width(18).into(quoteStates_)};
    AddPage({LoadText(TextId{11106}), 121, 315},
            Stack{option<TECheckBox>("ShowHomePage",
                                     ::tr("Afficher le tableau de bord à l'ouverture d'un dossier"))
                      .wide(),
                  option<TESpinEdit>("PeriodeGraphCA", ::tr("Mois du graphique des ventes"))
                      .with<TESpinEdit>([](TESpinEdit &months) { months.setRange(1, MostMonths); }),
                  alerts.when(params())});
}
