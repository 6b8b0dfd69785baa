#include "screens/file_properties/FileProperties.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/grids/InspectorRows.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/company/TableCounts.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/tools/ValueTools.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "widgets/Look.h"

#include <QBoxLayout>
#include <QDir>

namespace {

constexpr TextId GeneralTab{225};
constexpr TextId CountsTab{960};
constexpr TextId ApplicationRow{961};
constexpr TextId FileRow{962};
constexpr TextId VersionRow{963};
constexpr TextId ServerRow{964};
constexpr TextId DatabaseRow{965};
constexpr TextId NetworkRow{971};
constexpr TextId UserRow{972};
constexpr TextId PasswordRow{973};
constexpr TextId AddressRow{974};
constexpr TextId NotCounted{23803};

constexpr char PasswordMask[] = "••••••••";

TEdxInspector *addInspector(QWidget &page, const QString &name)
{
    auto *inspector = new TEdxInspector;
    inspector->setObjectName(name);
    inspector->SetReadOnly(true);
    inspector->setDivider(1.0 / 3);
    page.layout()->addWidget(inspector);
    return inspector;
}

} // namespace

void TfrmDPropFile::CreateControls()
{
    CreatePages();
    FillPages();
    pages->OnChange = [this](QObject *) { PageChanged(); };
}

void TfrmDPropFile::CreatePages()
{
    addContent(Form::make({}, pages).named("pages").wide().grow());
    addPage(GeneralTab);
    btnCancel = addButton(::tr("Fermer"), [this] { reject(); });
    btnCancel->setObjectName("btnClose");
    btnCancel->setDefault(true);
}

QWidget *TfrmDPropFile::addPage(TextId caption)
{
    auto *page = new QWidget;
    (new QVBoxLayout(page))->setContentsMargins({});
    pages->addTab(page, LoadText(caption));
    return page;
}

QSize TfrmDPropFile::sizeHint() const
{
    constexpr int Characters = 96, Lines = 16;
    const QSize line = editSize(*this, Characters);
    return TfrmDialog::sizeHint().expandedTo({line.width(), Lines * line.height()});
}

void TfrmDPropFileDB::CreatePages()
{
    TfrmDPropFile::CreatePages();
    general_ = addInspector(*pages->widget(0), "general");
    counts_ = addInspector(*addPage(CountsTab), "counts");
}

void TfrmDPropFileDB::FillPages()
{
    TAppDatabaseADO &database = GetAppDatabaseADO();
    const bool onServer = database.DatabaseType() == adtSQLServer;
    const auto ofServer = [onServer](const QString &value) { return onServer ? value : QString(); };
    const std::tuple<const char *, TextId, QString> rows[] = {
        {"Application", ApplicationRow, database.GetAppName()},
        {"File", FileRow, QDir::toNativeSeparators(database.FileName())},
        {"Version", VersionRow, database.GetDictionary().Version()},
        {"Address", AddressRow, ofServer(database.Address())},
        {"Database", DatabaseRow, QDir::toNativeSeparators(database.DatabaseName())},
        {"Network", NetworkRow, ofServer(database.Network())},
        {"Password", PasswordRow, database.Password().isEmpty() ? "" : PasswordMask},
        {"Server", ServerRow, ofServer(database.Server())},
        {"User", UserRow, ofServer(database.UserName())},
    };
    for (const auto &[name, caption, value] : rows)
        general_->addRow<InspectorTextRow>(name, LoadText(caption)).SetText(value);

    if (!hasCompaniesBeside(database.FileName()))
        return;
    auto *aside = new TECheckBox(tr("Copie mise de côté : ne pas l'&ouvrir au démarrage"));
    aside->setObjectName("chkAside");
    aside->setChecked(isPutAside(database.FileName()));
    connect(aside, &QCheckBox::toggled, this, [&database](bool on) { putAside(database.FileName(), on); });
    pages->widget(0)->layout()->addWidget(aside);
}

void TfrmDPropFileDB::PageChanged()
{
    if (pages->ActivePage() != counts_->parentWidget())
        return;
    const BusyCursor busy;
    counts_->clear();
    for (const auto &[table, caption, rows] : countTableRows(GetAppDatabase()))
        counts_->addRow<InspectorTextRow>(table, caption)
            .SetText(rows ? FormatVariant(double(*rows), "#,##0") : LoadText(NotCounted));
}

std::function<std::unique_ptr<TfrmDPropFile>()> &filePropertiesClass()
{
    static std::function<std::unique_ptr<TfrmDPropFile>()> make;
    return make;
}

bool ShowFilePropertiesDialog()
{
    if (!filePropertiesClass())
        return false;
    filePropertiesClass()()->ShowModal();
    return true;
}
