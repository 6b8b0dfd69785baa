// The pages of the installation's options, and how their controls reach those.

#include "screens/options/OptionsDialog.h"

#include "business/company/Parameters.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/PictureView.h"
#include "controls/rich_text/Speller.h"
#include "foundation/installation/Language.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/installation/SystemProxy.h"
#include "foundation/options/Options.h"
#include "platform/Translation.h"

#include <QRegularExpressionValidator>

using namespace Form;

namespace {

constexpr TextId GeneralCaption{62};
constexpr TextId BackupCaption{63};
constexpr TextId OnlineBackupCaption{64};
constexpr TextId BackupDaysCaption{65};
constexpr TextId FtpProxyCaption{67};
constexpr TextId HttpProxyCaption{68};
constexpr TextId LanguagesCaption{70};
constexpr TextId FoldersCaption{71};
constexpr TextId WallPaperCaption{302};
constexpr TextId NoSideBar{303};
constexpr TextId SideBarOnTheLeft{304};
constexpr TextId SideBarOnTheRight{305};
constexpr TextId StyleSizeCaption{311};
constexpr TextId DefaultLanguage{318};
constexpr TextId NoLanguages{319};
constexpr TextId NativeLanguage{320};
constexpr TextId SideBarCaption{322};
constexpr TextId RichTextCaption{330};
constexpr TextId FontNameCaption{331};
constexpr TextId FontSizeCaption{332};

struct NamedOption {
    const char *property;
    TextId caption;
};

constexpr NamedOption SwitchesAboveSideBar[] = {
    {"OpenLastFile", TextId{290}}, {"ShowMDIBar", TextId{291}}, {"ShowStatusBar", TextId{292}}};
constexpr NamedOption SwitchesBelowSideBar[] = {
    {"ShowTitle", TextId{293}}, {"Flat", TextId{294}},        {"AutoSaveDesktop", TextId{295}},
    {"ShowHint", TextId{296}},  {"ShowWelcome", TextId{297}}, {"ShowSplashScreen", TextId{298}},
    {"ShowTips", TextId{299}},  {"MultiSelect", TextId{300}}, {"AlwaysMaximized", TextId{301}}};
constexpr NamedOption Folders[] = {{"PathHelp", TextId{306}},     {"PathData", TextId{307}},
                                   {"PathReport", TextId{308}},   {"PathBackup", TextId{309}},
                                   {"PathTemplate", TextId{310}}, {"PathLinkedFile", TextId{321}}};
constexpr NamedOption StyleSwitches[] = {{"FontBold", TextId{312}},
                                         {"FontItalic", TextId{313}},
                                         {"FontUnderline", TextId{314}},
                                         {"FontStrikeout", TextId{315}}};
constexpr NamedOption StyleColors[] = {{"FontColor", TextId{316}}, {"BackColor", TextId{317}}};

/// In the order of their values.
constexpr TextId ProxyTypes[] = {TextId{324}, TextId{325}, TextId{326},
                                 TextId{327}, TextId{328}, TextId{329}};

constexpr std::pair<ToptBackupDay, const char *> Weekdays[] = {
    {abdMonday, QT_TR_NOOP("Lundi")},       {abdTuesday, QT_TR_NOOP("Mardi")},
    {abdWednesday, QT_TR_NOOP("Mercredi")}, {abdThursday, QT_TR_NOOP("Jeudi")},
    {abdFriday, QT_TR_NOOP("Vendredi")},    {abdSaturday, QT_TR_NOOP("Samedi")},
    {abdSunday, QT_TR_NOOP("Dimanche")}};

template <class Control>
Item unbound(const QString &caption)
{
    return Item({.kind = Item::Kind::Control}).as<Control>().caption(caption);
}

/// For a group of radio buttons, its manager.
IEDataControl &dataControlOf(QWidget &widget)
{
    auto *control = dynamic_cast<IEDataControl *>(&widget);
    if (!control)
        control = widget.findChild<TERadioManager *>();
    CHECK_INVARIANT(control);
    return *control;
}

void show(InspectorRow &row, const QVariant &value)
{
    if (auto *color = dynamic_cast<TInspectorColorRow *>(&row))
        color->SetColor(value.value<AppColor>().toColor());
    else
        row.SetText(value.typeId() == QMetaType::QString ? value.toString() : QString::number(value.toInt()));
}

/// What the row makes of `stored`, which stays when the row holds no number where one is due.
QVariant valueOf(const InspectorRow &row, const QVariant &stored)
{
    // A colour of the desktop goes on following it until another is chosen.
    if (const auto *color = dynamic_cast<const TInspectorColorRow *>(&row))
        return color->Color().rgb() == stored.value<AppColor>().toColor().rgb()
                   ? stored
                   : QVariant::fromValue(AppColor(color->Color()));
    if (stored.typeId() == QMetaType::QString)
        return row.Text();
    bool isNumber = false;
    const int number = row.Text().toInt(&isNumber);
    return isNumber ? number : stored;
}

Item dictionaryPicker(const TAppParams &params, const QString &name)
{
    return field(name).as<TEImageEdit>().width(24).with<TEImageEdit>(
        [stored = params.text(name)](auto &list) {
            list.AddItem({}, {});
            for (const QString &dictionary : availableDictionaries())
                list.AddItem(dictionary + ".dic", describeDictionary(dictionary));
            if (!stored.isEmpty() && !list.Values().contains(stored))
                list.AddItem(stored, describeDictionary(stored));
        });
}

} // namespace

// Links

Item TfrmDOptions::linked(const Item &item, std::function<QVariant()> read,
                          std::function<void(const QVariant &)> write)
{
    return item.with([this, read, write](QWidget &widget) {
        IEDataControl *control = &dataControlOf(widget);
        control->SetOnChange([this](QObject *) { SetChanged(true); });
        links_ << OptionLink{[control, read] { control->SetValue(read()); },
                             [control, write] { write(control->GetValue()); }};
    });
}

Item TfrmDOptions::linkedToOption(const Item &item, const QByteArray &property)
{
    CHECK_INVARIANT(GetAppOptions().property(property).isValid());
    return linked(
        item.named(property), [property] { return GetAppOptions().property(property); },
        [property](const QVariant &value) { GetAppOptions().setProperty(property, value); });
}

Item TfrmDOptions::secretOption(const QString &name, const QString &caption,
                                QString (TAppOptions::*read)() const,
                                void (TAppOptions::*write)(const QString &))
{
    return linked(
        unbound<TEEdit>(caption).width(24).named(name).with<TEEdit>(
            [](auto &edit) { edit.setEchoMode(QLineEdit::Password); }),
        [read] { return (GetAppOptions().*read)(); },
        [write](const QVariant &typed) { (GetAppOptions().*write)(typed.toString()); });
}

TEdxInspector *TfrmDOptions::newInspector(const QString &name)
{
    auto *inspector = new TEdxInspector;
    inspector->setObjectName(name);
    inspector->OnEdited = [this](InspectorRow &) { SetChanged(true); };
    return inspector;
}

template <class Row>
Row &TfrmDOptions::addRow(TEdxInspector &inspector, QObject &owner, const char *property, TextId caption,
                          InspectorRow *category)
{
    CHECK_INVARIANT(owner.property(property).isValid());
    Row &row = inspector.addRow<Row>(property, LoadText(caption), category);
    links_ << OptionLink{[&row, &owner, property] { ::show(row, owner.property(property)); },
                         [&row, &owner, property] {
                             if (row.inspector()->isEnabled())
                                 owner.setProperty(property, valueOf(row, owner.property(property)));
                         }};
    return row;
}

// Pages

void TfrmDOptions::addGeneralPage()
{
    constexpr int SmallestFont = 6, LargestFont = 50, UsualFont = 10;
    TAppOptions &options = GetAppOptions();
    TEdxInspector &rows = *newInspector("insGenOptions");
    rows.setDivider(0.62);

    for (const auto &[property, caption] : SwitchesAboveSideBar)
        addRow<TEdxInspectorTextCheckRow>(rows, options, property, caption);
    addRow<InspectorPickRow>(rows, options, "ShowSideBar", SideBarCaption).Choices = {
        {QString::number(ssbNone), LoadText(NoSideBar)},
        {QString::number(ssbRight), LoadText(SideBarOnTheRight)},
        {QString::number(ssbLeft), LoadText(SideBarOnTheLeft)}};
    for (const auto &[property, caption] : SwitchesBelowSideBar)
        addRow<TEdxInspectorTextCheckRow>(rows, options, property, caption);

    auto &wallPaper = addRow<InspectorButtonRow>(rows, options, "FondEcranFileName", WallPaperCaption);
    wallPaper.ButtonImageIndex = Picture::EditBtnForm;
    wallPaper.OnGetText = [](const QString &path) { return fileNameOf(path); };
    wallPaper.OnButtonClick = [this, &wallPaper] {
        TEOpenPictureDialog dialog(this);
        dialog.FileName = wallPaper.Text();
        if (dialog.Execute())
            wallPaper.change(dialog.FileName);
    };

    InspectorRow &richText = rows.addCategory(LoadText(RichTextCaption));
    addRow<TEdxInspectorTextFontRow>(rows, options, "RTFFontName", FontNameCaption, &richText);
    auto &size = rows.addRow<TEdxInspectorTextSpinRow>("RTFFontSize", LoadText(FontSizeCaption), &richText);
    size.MinValue = SmallestFont;
    size.MaxValue = LargestFont;
    links_ << OptionLink{[&] { size.SetValue(options.RTFFontSize()); },
                         [&] { options.SetRTFFontSize(size.Value() > 0 ? size.Value() : UsualFont); }};

    AddPage({LoadText(GeneralCaption), OptionsPage::General, 102, true}, control(&rows).grow());
}

void TfrmDOptions::addBackupDaysPage(QTreeWidgetItem *group)
{
    Items boxes;
    for (const auto &[weekday, name] : Weekdays) {
        const ToptBackupDay day = weekday;
        boxes.push_back(linked(
            unbound<TECheckBox>(::tr(name)).named(QString("chkSave") + name),
            [day] { return GetAppOptions().BackupDays().testFlag(day); },
            [day](const QVariant &ticked) {
                ToptBackupDays days = GetAppOptions().BackupDays();
                GetAppOptions().SetBackupDays(days.setFlag(day, ticked.toBool()));
            }));
    }
    AddPage(
        {LoadText(group ? BackupDaysCaption : BackupCaption), OptionsPage::BackupDays, 105},
        Stack{note(::tr("Proposer une sauvegarde à la fermeture de la société les jours suivants :")), boxes},
        group);
}

void TfrmDOptions::addOnlineBackupPage(QTreeWidgetItem *group)
{
    static constexpr int Unset = -1;
    const Item number = linked(
        unbound<TEEdit>(::tr("Numéro de compte"))
            .width(12)
            .named("SaveAccountNumber")
            .with<TEEdit>([](auto &edit) {
                edit.setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]{0,9}"), &edit));
            }),
        [] {
            const int stored = GetAppOptions().SaveAccountNumber();
            return stored == Unset ? QString() : QString::number(stored);
        },
        [](const QVariant &typed) {
            GetAppOptions().SetSaveAccountNumber(convertValue<int>(typed).value_or(Unset));
        });
    AddPage({LoadText(OnlineBackupCaption), OptionsPage::OnlineBackup, 107, true},
            Stack{option<TEEdit>("SaveEmail", ::tr("e-mail de confirmation")), number,
                  secretOption("SaveAccountPassword", ::tr("Mot de passe"), &TAppOptions::SaveAccountPassword,
                               &TAppOptions::SetSaveAccountPassword),
                  secretOption("SaveAccountKey1", ::tr("Première clé"), &TAppOptions::SaveAccountKey1,
                               &TAppOptions::SetSaveAccountKey1),
                  secretOption("SaveAccountKey2", ::tr("Seconde clé"), &TAppOptions::SaveAccountKey2,
                               &TAppOptions::SetSaveAccountKey2)},
            group);
}

struct TfrmDOptions::Proxy {
    QByteArray protocol; ///< begins the names of its options
    QString caption;
    int usualPort;
    QString (TAppOptions::*password)() const;
    void (TAppOptions::*setPassword)(const QString &);
};

Item TfrmDOptions::proxyPage(const Proxy &proxy, const Item &more)
{
    constexpr int PasswordLength = 10, LastPort = 65535;
    const auto named = [protocol = proxy.protocol](const char *name) -> QByteArray {
        return protocol + name;
    };
    const auto own = [&](const Item &item, const char *name) { return linkedToOption(item, named(name)); };

    const Item port = linked(
        unbound<TEEdit>(::tr("Port du serveur")).width(8).named(named("ProxyPort")),
        [named] { return GetAppOptions().property(named("ProxyPort")).toString(); },
        [named, usual = proxy.usualPort](const QVariant &typed) {
            const int number = typed.toString().toInt();
            GetAppOptions().setProperty(named("ProxyPort"),
                                        number > 0 && number <= LastPort ? number : usual);
        });
    const Item password =
        secretOption(named("ProxyPassword"), ::tr("Mot de passe"), proxy.password, proxy.setPassword)
            .with<TEEdit>([](auto &edit) { edit.SetEditFormat(ecNormal, PasswordLength); });

    return Stack{own(unbound<TECheckBox>(proxy.caption).wide(), "UseProxy"),
                 own(unbound<TEEdit>(::tr("Adresse")), "ProxyAddress"),
                 port,
                 more,
                 own(unbound<TECheckBox>(::tr("Identification nécessaire")), "UseProxyID"),
                 own(unbound<TEEdit>(::tr("Utilisateur")).width(24), "ProxyUsername"),
                 password};
}

namespace {

/// Makes the controls of a proxy's page follow its two boxes, and proposes the system's proxy.
void watchProxyBoxes(const QWidget &dialog, const QString &protocol)
{
    const auto edit = [&dialog, protocol](const char *name) {
        return dialog.findChild<TEEdit *>(protocol + name);
    };
    auto *used = dialog.findChild<TECheckBox *>(protocol + "UseProxy");
    auto *identified = dialog.findChild<TECheckBox *>(protocol + "UseProxyID");

    const auto enable = [=, &dialog] {
        for (const char *name : {"ProxyAddress", "ProxyPort", "ProxyType", "PassiveMode", "UseProxyID"}) {
            if (auto *control = dialog.findChild<QWidget *>(protocol + name))
                control->setEnabled(used->Checked());
        }
        for (const char *name : {"ProxyUsername", "ProxyPassword"})
            edit(name)->setEnabled(used->Checked() && identified->Checked());
    };
    enable();
    QObject::connect(used, &QCheckBox::toggled, used, enable);
    QObject::connect(identified, &QCheckBox::toggled, used, enable);

    QObject::connect(used, &QCheckBox::clicked, used, [=] {
        TObxProxySettingsObject system;
        if (!used->Checked() || !system.ReadSystemSettings())
            return;
        const bool isFtp = protocol == "FTP";
        if (edit("ProxyAddress")->text().isEmpty())
            edit("ProxyAddress")->SetValue(isFtp ? system.FtpHost : system.HttpHost);
        if (edit("ProxyPort")->text().isEmpty())
            edit("ProxyPort")->SetValue(QString::number(isFtp ? system.FtpPort : system.HttpPort));
    });
}

} // namespace

void TfrmDOptions::addProxyPages(QTreeWidgetItem *group)
{
    const Proxy ftp{"FTP", ::tr("Utiliser un proxy FTP"), 21, &TAppOptions::FTPProxyPassword,
                    &TAppOptions::SetFTPProxyPassword};
    const Proxy http{"HTTP", ::tr("Utiliser un proxy HTTP"), 80, &TAppOptions::HTTPProxyPassword,
                     &TAppOptions::SetHTTPProxyPassword};
    const Item type =
        option<TEImageEdit>("FTPProxyType", ::tr("Type de proxy")).with<TEImageEdit>([](auto &list) {
            for (const TextId description : ProxyTypes)
                list.AddIntItem(list.count(), LoadText(description));
        });

    AddPage({LoadText(FtpProxyCaption), OptionsPage::FtpProxy, 108, true},
            proxyPage(ftp, Stack{type, option<TECheckBox>("FTPPassiveMode", ::tr("Mode passif"))}), group);
    AddPage({LoadText(HttpProxyCaption), OptionsPage::HttpProxy, 108, true}, proxyPage(http, {}), group);
    watchProxyBoxes(*this, ftp.protocol);
    watchProxyBoxes(*this, http.protocol);
}

void TfrmDOptions::addFoldersPage()
{
    static const QString standard = "standard", custom = "custom";
    TEdxInspector *rows = newInspector("insPath");
    rows->setDivider(0.3);
    for (const auto &[property, caption] : Folders)
        addRow<TInspectorFolderRow>(*rows, GetAppOptions(), property, caption)
            .SetImageIndexFolder(Picture::FolderOpen);

    const Item kind = linked(
        choices({}, {{standard, ::tr("Répertoires standards")}, {custom, ::tr("Répertoires personnalisés")}})
            .named("PathUseDefault")
            .with<TERadioManager>([rows](TERadioManager &buttons) {
                for (TERadioButton *button : buttons.Buttons())
                    connect(button, &QRadioButton::toggled, rows,
                            [rows, &buttons] { rows->setEnabled(buttons.Value() == custom); });
            }),
        [] { return GetAppOptions().PathUseDefault() ? standard : custom; },
        [](const QVariant &chosen) { GetAppOptions().SetPathUseDefault(chosen == standard); });
    AddPage({LoadText(FoldersCaption), OptionsPage::Folders, 104, true}, Stack{kind, control(rows).grow()});
}

Item TfrmDOptions::programLanguages()
{
    IIntrnlDictionary &dictionary = GetTranslationDictionary();
    auto *list = new TEListBox;
    list->setObjectName("lstLngList");
    const auto add = [list](const QString &name, int locale) {
        (new QListWidgetItem(name, list))->setData(Qt::UserRole, locale);
    };
    list->setEnabled(dictionary.GetLanguageCount() > 0);
    if (list->isEnabled())
        add(LoadText(DefaultLanguage), IIntrnlDictionary::DefaultLanguage);
    else
        add(LoadText(NoLanguages), IIntrnlDictionary::NativeLanguage);
    for (int index = 0; index < dictionary.GetLanguageCount(); ++index) {
        const QString name = dictionary.GetLanguageName(index);
        add(name == "Native" ? LoadText(NativeLanguage) : name, dictionary.LocaleOfLanguage(index));
    }

    connect(list, &QListWidget::currentRowChanged, this, [this] { guarded([this] { SetChanged(true); }); });
    const auto localeAt = [list](int row) { return list->item(row)->data(Qt::UserRole).toInt(); };
    links_ << OptionLink{[=, &dictionary] {
                             int row = list->count() - 1;
                             while (row > 0 && localeAt(row) != dictionary.GetSavedLocale())
                                 --row;
                             list->setCurrentRow(row);
                         },
                         [=, &dictionary] { dictionary.SetSavedLocale(localeAt(list->currentRow())); }};
    return Group{::tr("Langue du logiciel"), control(list),
                 note(::tr("La langue choisie sera utilisée au prochain démarrage."))};
}

void TfrmDOptions::addLanguagesPage()
{
    Item documents;
    if (params_ && GetAppVars().HasSpellLanguages()) {
        const auto language = [this](const QString &name, const QString &dictionary) {
            return Row{field(name).width(18), dictionaryPicker(*params_, dictionary)};
        };
        documents = Group{::tr("Langues des documents"), language("soDefaultLanguage", "soDicoLangue1"),
                          language("soLangue2", "soDicoLangue2"), language("soLangue3", "soDicoLangue3")};
    }
    AddPage({LoadText(LanguagesCaption), OptionsPage::Languages, 106}, Stack{documents, programLanguages()});
}

void TfrmDOptions::addStylesPage(const PageFacts &facts)
{
    constexpr int SmallestFont = 5, LargestFont = 50;
    TEdxInspector &rows = *newInspector("insStyles");
    for (TAppStyle *style : *GetAppOptions().Styles()) {
        InspectorRow *heading = &rows.addCategory(style->Description());
        auto &size = addRow<TEdxInspectorTextSpinRow>(rows, *style, "FontSize", StyleSizeCaption, heading);
        size.MinValue = SmallestFont;
        size.MaxValue = LargestFont;
        for (const auto &[property, caption] : StyleSwitches)
            addRow<TEdxInspectorTextCheckRow>(rows, *style, property, caption, heading);
        for (const auto &[property, caption] : StyleColors)
            addRow<TInspectorColorRow>(rows, *style, property, caption, heading);
    }
    AddPage(facts, control(&rows).grow());
}
