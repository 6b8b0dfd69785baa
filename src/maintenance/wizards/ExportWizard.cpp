#include "maintenance/wizards/ExportWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "foundation/SharedTexts.h"
#include "foundation/options/Options.h"
#include "maintenance/wizards/SampleGrid.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QPushButton>
#include <QTimer>

using namespace Form;

namespace {

constexpr TextId FileNameMissing{275};
constexpr TextId NoFieldChosen{277};
constexpr TextId NoRows{278};
constexpr TextId PreviewCaption{279};
constexpr TextId FieldsNotLoaded{280};
constexpr TextId LoadingTitle{281};
constexpr TextId ExportDone{283};
constexpr TextId SeparatorMissing{24627};

constexpr int LongestPreview = 600;

bool warnsUnless(bool condition, TextId warning)
{
    if (!condition)
        showWarning(LoadText(warning));
    return !condition;
}

QString asMarkup(QString line)
{
    return line.left(LongestPreview).replace('\t', " → ").replace('\n', "¶").toHtmlEscaped();
}

} // namespace

TfrmWeExport::TfrmWeExport()
    : TfrmExchangeWizard(Exchange::Export, {.caption = TextId{273},
                                            .fieldsOfTable = TextId{274},
                                            .noQuote = TextId{272},
                                            .loadAgain = TextId{276},
                                            .formatSaved = TextId{282}})
{
}

QString TfrmWeExport::GetCaption() const
{
    return tr("Assistant d'exportation");
}

void TfrmWeExport::CreateControls()
{
    addPage({"PageStart", TextId{285}, TEWizard::NoText, 480},
            Stack{note(tr("Bienvenue dans l'assistant d'exportation")).bold(),
                  note(tr("Il écrit les fiches d'une table dans un fichier texte, qu'un tableur ou un autre "
                          "logiciel pourra lire.")),
                  spacer()});
    PageTable = &addPage({"PageTable", TextId{286}, TextId{287}, 481}, tableList());
    PageFichier = &addPage({"PageFichier", TextId{1168}, TextId{1169}, 482}, Stack{formatList(), spacer()});
    addFieldsPage();
    addLayoutPage();
    PageFileName =
        &addPage({"PageFileName", TextId{1174}, TextId{1175}, 486},
                 Stack{make(tr("Fichier à &créer"), edtFileName).named("edtFileName").stretch(),
                       note(tr("S'il existe déjà, il sera remplacé.")), formatSaveControls(), spacer()});
    addPage({"PageTerminer", TextId{1176}, TextId{1177}, 485},
            runControls(tr("Cliquez sur Terminer pour commencer l'exportation.")));

    wizard().SetHeaderImage(loadResIcon(PictureName::WExport256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnFinish = [this] { DoExport(); };
}

void TfrmWeExport::addFieldsPage()
{
    const auto add = [this] {
        if (!fields_.contains(cboFields->Value()))
            setFields(fields_ + QStringList{cboFields->Value()}, int(fields_.size()));
    };
    const auto remove = [this] {
        if (const int column = TreelistFields->chosenColumn(); column >= 0)
            setFields(fields_.mid(0, column) + fields_.mid(column + 1), column - 1);
    };
    PageListField = &addPage(
        {"PageListField", TextId{1170}, TextId{1171}, 483},
        Stack{tableLabel(),
              Row{fieldList(), button(tr("A&jouter"), add).named("btnAjouter"),
                  button(tr("T&out Ajouter"), [this] { setFields(cboFields->Values(), 0); })
                      .named("btnToutAjouter")},
              make({}, TreelistFields).named("TreelistFields").grow(),
              Row{spacer(), button(tr("R&etirer"), remove).named("btnRetirer"),
                  button(tr("&Recommencer"), [this] { setFields({}, 0); }).named("btnRecommencer")}});
    TreelistFields->OnChooseColumn = [this] {
        cboFields->SetValue(fields_.value(TreelistFields->chosenColumn()));
    };
    TreelistFields->OnMoveColumn = [this](int from, int to) {
        QStringList moved = fields_;
        moved.move(from, to);
        setFields(moved, to);
    };
}

void TfrmWeExport::addLayoutPage()
{
    const auto redraw = [this] { RedrawPreview(); };
    PageTypeFichier = &addPage(
        {"PageTypeFichier", TextId{1172}, TextId{1173}, 484},
        Stack{delimiterControls(redraw),
              make(tr("Fin de lig&ne"), cboRecordSeparator).named("cboRecordSeparator"),
              tick("chkListFields", tr("Exporter en première ligne la liste des champs"), chkListFields),
              make({}, TreeListPreview).named("TreeListPreview").grow()});
    for (const QString &entry : recordSeparators())
        cboRecordSeparator->AddItem(entry, entry);
    cboRecordSeparator->SetItemIndex(0);
    TreeListPreview->OnLook = [](int, int, CellLook &look) { look.markup = true; };
    connect(cboRecordSeparator, &TEImageEdit::valueChanged, this, guardedSlot(redraw));
    connect(chkListFields, &QCheckBox::toggled, this, guardedSlot(redraw));
    PageTypeFichier->OnEnter = redraw;
}

void TfrmWeExport::tableChanged()
{
    edtFileName->setText(
        QDir::toNativeSeparators(JoinPath(GetAppOptions().GetPathExport(), tableFileName() + ".Txt")));
    loadedFormat_.clear();
    sample_ = {};
    setFields({}, 0);
    addOfferedFields();
    setDelimiters(";", "\"");
    sample_ = ExportSample(table());
}

ExportFormat TfrmWeExport::format() const
{
    return {.fileName = withForwardSlashes(edtFileName->text().trimmed()),
            .separator = separator(),
            .quote = quote(),
            .recordSeparator = cboRecordSeparator->Value(),
            .namesLine = chkListFields->Checked(),
            .fields = fields_};
}

WizardPage *TfrmWeExport::nextPage(WizardPage *proposed)
{
    const WizardPage *page = wizard().ActivePage();
    if (page == PageTable)
        return takeSelectedTable() ? proposed : nullptr;
    if (page == PageFichier)
        return leaveFormatPage();
    // A format leads past the page of the fields, and may have brought none.
    if ((page == PageListField || page == PageTypeFichier) && !hasFieldsAndRows())
        return PageListField;
    if (page == PageTypeFichier) {
        if (warnsUnless(!separator().isEmpty(), SeparatorMissing))
            return nullptr;
        proposeExtension();
    }
    if (page == PageFileName && warnsUnless(!format().fileName.isEmpty(), FileNameMissing))
        return nullptr;
    return proposed;
}

WizardPage *TfrmWeExport::leaveFormatPage()
{
    if (chosenFormat().isEmpty()) {
        if (!std::exchange(loadedFormat_, {}).isEmpty())
            proposeFormatName();
    } else if (chosenFormat() != loadedFormat_ || userWantsFormatAgain()) {
        LoadFormat();
        return PageTypeFichier;
    }
    return PageListField;
}

bool TfrmWeExport::hasFieldsAndRows() const
{
    return !warnsUnless(!fields_.isEmpty(), NoFieldChosen) && !warnsUnless(!sample_.isEmpty(), NoRows);
}

void TfrmWeExport::proposeExtension()
{
    const ExportFormat chosen = format();
    const bool isCsv = chosen.separator == ";" && chosen.quote != "'" && chosen.recordSeparator == "CR LF";
    if (!chosen.fileName.isEmpty())
        edtFileName->setText(
            QDir::toNativeSeparators(withExtension(chosen.fileName, isCsv ? ".csv" : ".txt")));
}

void TfrmWeExport::LoadFormat()
{
    const Loaded<ExportFormat> loaded = loadExportFormat(chosenFormat(), table());
    const ExportFormat &saved = loaded.format;
    loadedFormat_ = chosenFormat();
    proposeFormatName(loadedFormat_);
    if (!saved.fileName.isEmpty())
        edtFileName->setText(QDir::toNativeSeparators(saved.fileName));
    setDelimiters(saved.separator, saved.quote);
    cboRecordSeparator->SetValue(saved.recordSeparator);
    chkListFields->setChecked(saved.namesLine);
    setFields(saved.fields, 0);
    wizard().SetActivePage(PageTypeFichier);
    if (!loaded.allFields)
        showError(LoadText(FieldsNotLoaded), LoadText(LoadingTitle));
}

void TfrmWeExport::setFields(const QStringList &fields, int chosen)
{
    fields_ = fields;
    QStringList captions;
    for (const QString &field : fields)
        captions << captionOf(field);
    TreelistFields->fill(captions, sample_.cells(fields));
    TreelistFields->chooseColumn(chosen);
}

void TfrmWeExport::RedrawPreview()
{
    const ExportFormat chosen = format();
    QList<QStringList> rows;
    for (const QString &line : sample_.lines(chosen))
        rows << QStringList{asMarkup(line) + "<I>{" + chosen.recordSeparator + "}</I>"};
    TreeListPreview->clear();
    TreeListPreview->fill({LoadText(PreviewCaption)}, rows);
}

void TfrmWeExport::DoExport()
{
    showRunning(true);
    SaveFormat([this](const QString &path) { saveFormat(path, table(), format()); });
    try {
        const BusyCursor busy;
        if (!wizard().keepGoing() ||
            !runExport(format(), table(), [this](int row, int total) { return showProgress(row, total); }))
            return;
    } catch (const Error &) {
        // The user may choose another file and try again.
        showRunning(false);
        throw;
    }
    showProgress(1, 1);
    showInformation(LoadText(ExportDone), LoadText(Text::WarningTitle));
    wizard().ShowFinishOnly();
    QTimer::singleShot(0, &wizard().button(WizardButton::Finish), &QPushButton::click);
}

bool ShowExportWizard()
{
    create<TfrmWeExport>()->ShowModal();
    return true;
}
