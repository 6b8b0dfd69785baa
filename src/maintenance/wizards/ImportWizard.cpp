#include "maintenance/wizards/ImportWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/FixedWidthMarkers.h"
#include "foundation/options/Options.h"
#include "maintenance/exchange/Import.h"
#include "maintenance/wizards/BackupWizard.h"
#include "maintenance/wizards/SampleGrid.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QLabel>

using namespace Form;

namespace {

constexpr TextId Ignored{944};
constexpr TextId AllFiles{1329};
constexpr TextId TextFiles{1330};
constexpr TextId NotANumber{1331};
constexpr TextId NoSuchLine{1332};
constexpr TextId FileMissing{1335};
constexpr TextId NothingMapped{1337};
constexpr TextId SampleFailed{1338};
constexpr TextId ChooseAnotherFile{1339};
constexpr TextId SeemsToBe{1341};
constexpr TextId DelimitedKind{1342};
constexpr TextId FixedKind{1343};
constexpr TextId InDosText{1344};
constexpr TextId AnalysisFailed{1345};
constexpr TextId CannotBeImported{1346};
constexpr TextId DelimitedSampleFailed{1347};
constexpr TextId FixedSampleFailed{1348};
constexpr TextId MapSampleFailed{1349};
constexpr TextId MarkersNotLoaded{1353};
constexpr TextId FieldsNotLoaded{1354};
constexpr TextId LoadingTitle{1355};
constexpr TextId RowOfTotal{1357};
constexpr TextId GuessedDelimiters{24616};
constexpr TextId GuessedHeadings{24617};
constexpr TextId Semicolon{24618};
constexpr TextId Comma{24619};
constexpr TextId Tabulator{24620};
constexpr TextId DoubleQuotes{24621};
constexpr TextId SingleQuotes{24622};
constexpr TextId OnlyNewRecords{24626};

constexpr int UsualSampleSize = 10, MappedLinesShown = 20, LongestLineShown = 250;
const QString FixedChoice = "fixed", DelimitedChoice = "delimited";

/// Adds to what `work` throws what was being done.
void explained(TextId doing, const std::function<void()> &work)
{
    try {
        work();
    } catch (const Error &error) {
        throw Error(error.message() + '\n' + LoadText(doing));
    }
}

int numberIn(const TEEdit &edit, int usual)
{
    const int number = edit.text().toInt();
    return number > 0 ? number : usual;
}

using CellText = std::function<QString(int column)>;

QList<QStringList> firstRows(ImportFile &file, int count, const CellText &text)
{
    QList<QStringList> rows;
    try {
        while (rows.size() < count && file.nextRow()) {
            QStringList &row = rows.emplaceBack();
            for (int column = 0; column < file.width(); ++column)
                row << text(column);
        }
    } catch (const Error &error) {
        // The rows before can be imported.
        if (rows.isEmpty())
            throw;
        rows << QStringList{error.message()};
    }
    return rows;
}

} // namespace

TfrmWeImport::TfrmWeImport()
    : TfrmExchangeWizard(Exchange::Import, {.caption = TextId{1333},
                                            .fieldsOfTable = TextId{1334},
                                            .noQuote = TextId{1328},
                                            .loadAgain = TextId{1336},
                                            .formatSaved = TextId{1356}})
{
}

QString TfrmWeImport::GetCaption() const
{
    return tr("Assistant d'importation");
}

// The pages

void TfrmWeImport::CreateControls()
{
    addFilePages();
    addKindPage();
    addColumnPages();
    PageSaveFormat =
        &addPage({"PageSaveFormat", TextId{1377}, TextId{1378}, 477}, Stack{formatSaveControls(), spacer()});
    addPage({"PageTerminer", TextId{1379}, TextId{1380}, 476},
            runControls(tr("Cliquez sur Terminer pour commencer l'importation.")));

    wizard().SetHeaderImage(loadResIcon(PictureName::WImport256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnSelectPriorPage = [this](WizardPage *proposed) { return priorPage(proposed); };
    wizard().OnFinish = [this] { DoImport(); };
}

void TfrmWeImport::addFilePages()
{
    addPage(
        {"PageStart", TextId{1362}, TEWizard::NoText, 470},
        Stack{note(tr("Bienvenue dans l'assistant d'importation")).bold(),
              note(tr("Il charge dans une table les lignes d'un fichier texte, délimité ou de largeur fixe. "
                      "Une fiche dont le code existe déjà est mise à jour.")),
              spacer()});
    const auto backUp = [] { ShowBackupWizard(openCompanyFile()); };
    addPage({"PageSave", TextId{1363}, TextId{1364}},
            Stack{note(tr("Une importation ne peut pas être annulée : seule une sauvegarde permet de revenir "
                          "en arrière.")),
                  Row{button(tr("&Sauvegarder mon dossier maintenant !"), backUp).named("btnSave").wide(),
                      spacer()},
                  spacer()});
    PageTable = &addPage({"PageTable", TextId{1365}, TextId{1366}, 471}, tableList());
    PageFichier = &addPage({"PageFichier", TextId{1367}, TextId{1368}, 472},
                           Stack{make(tr("Fichier à &importer"), edtFileName).named("edtFileName").stretch(),
                                 formatList(), spacer()});
    // The dialog starts with the first filter.
    edtFileName->Dialog.Filter =
        LoadText(TextFiles) + " (*.txt; *.csv)|*.txt;*.csv;*.TXT;*.CSV|" + LoadText(AllFiles) + " (*.*)|*.*";
}

void TfrmWeImport::addKindPage()
{
    const auto redraw = [this] { guarded([this] { showFirstLines(); }); };
    const auto numberEdit = [&](const QString &caption, TEEdit *&member) {
        return make(caption, member).width(4).with<TEEdit>([this, redraw](TEEdit &edit) {
            edit.SetEditFormat(ecNormal, 3);
            connect(&edit, &QLineEdit::textEdited, this, [redraw](const QString &text) {
                if (!std::ranges::all_of(text.trimmed(), [](QChar c) { return c.isDigit(); }))
                    showWarning(LoadText(NotANumber));
                redraw();
            });
        });
    };
    const QList<Choice> kinds{{DelimitedChoice, tr("Déli&mité")}, {FixedChoice, tr("&Largeur fixe")}};
    kindControls_ =
        build(Stack{choices({}, kinds).inRow().wide().named("radKind").into(radKind),
                    Row{numberEdit(tr("&Première ligne à importer"), edtFirstLine).named("edtFirstLine"),
                        numberEdit(tr("Lignes d'&exemple"), edtNbExemple).named("edtNbExemple"), spacer()},
                    tick("chkDosFile", tr("Texte &DOS"), chkDosFile)});
    connect(chkDosFile, &QCheckBox::clicked, this, redraw);

    PageTypeFichier = &addPage(
        {"PageTypeFichier", TextId{1369}, TextId{1370}, 473},
        Stack{note({}).named("lblTypeAPriori").into(lblTypeAPriori), control(kindControls_).wide().stretch(),
              make({}, TreeListExemple).named("TreeListExemple").grow(),
              Row{spacer(), button(tr("&Redétecter"), [this] { analyseFile(); }).named("btnRedetectType")}});
    TreeListExemple->OnLook = [this](int row, int, CellLook &look) {
        if (row < greyedLines_)
            TreeListExemple->greyOut(look);
    };
}

void TfrmWeImport::addColumnPages()
{
    PageFixed = &addPage(
        {"PageFixed", TextId{1371}, TextId{1372}, 474},
        Stack{note(tr("Cliquez à la fin de chaque champ pour y poser une marque. Faites-la glisser pour "
                      "la déplacer ; le bouton droit la retire. Au clavier : flèches et barre d'espace.")),
              make({}, AFixedFileImport).named("AFixedFileImport").grow()});

    const auto redetect = [this] {
        detectDelimiters();
        showDelimitedSample();
    };
    PageDelimited = &addPage({"PageDelimited", TextId{1373}, TextId{1374}, 474},
                             Stack{delimiterControls([this] { showDelimitedSample(); }),
                                   make({}, TreeListDelimited).named("TreeListDelimited").grow(),
                                   Row{spacer(), button(tr("&Redétecter"), redetect).named("btnRedetect")}});

    const auto startAgain = [this] {
        mapping_.fields.clear();
        showMapping();
    };
    PageMapField =
        &addPage({"PageMapField", TextId{1375}, TextId{1376}, 475},
                 Stack{tableLabel(), make({}, TreeListFields).named("TreeListFields").grow(),
                       Row{fieldList(), button(tr("&Recommencer"), startAgain).named("btnRecommencer")}});
    TreeListFields->OnChooseColumn = [this] {
        if (taken_.by != TreeListFields->chosenColumn())
            taken_ = {};
        cboFields->SetValue(mapping_.fields.value(TreeListFields->chosenColumn()));
    };
    TreeListFields->IsIgnored = [this](int column) { return !mapping_.fields.contains(column); };
    connect(cboFields, &TEImageEdit::valueChanged, this, guardedSlot([this] { mapChosenColumn(); }));
}

void TfrmWeImport::tableChanged()
{
    edtFileName->setText(QDir::toNativeSeparators(JoinPath(GetAppOptions().GetPathExport(), {})));
    analysedFile_.clear();
    mapping_ = {};
    cboFields->AddItem({}, LoadText(Ignored));
    addOfferedFields();
}

QString TfrmWeImport::fileName() const
{
    return withForwardSlashes(edtFileName->text().trimmed());
}

ImportFile &TfrmWeImport::file()
{
    if (!file_ || !file_->isCurrent(fileName())) {
        const BusyCursor busy;
        file_.reset();
        file_ = std::make_unique<ImportFile>(fileName());
    }
    return *file_;
}

TextLayout TfrmWeImport::textLayout() const
{
    return {.firstLine = numberIn(*edtFirstLine, 1),
            .dosText = chkDosFile->Checked(),
            .fixed = radKind->Value() == FixedChoice,
            .separator = separator(),
            .quote = quote(),
            .markers = AFixedFileImport->positions()};
}

int TfrmWeImport::sampleSize() const
{
    return numberIn(*edtNbExemple, UsualSampleSize);
}

// From page to page

WizardPage *TfrmWeImport::nextPage(WizardPage *proposed)
{
    const WizardPage *page = wizard().ActivePage();
    if (page == PageTable)
        return takeSelectedTable() ? proposed : nullptr;
    if (page == PageFichier)
        return leaveFilePage();
    if (page == PageTypeFichier)
        return leaveKindPage();
    if (page == PageFixed || page == PageDelimited)
        return enterMapPage();
    if (page == PageSaveFormat && mapping_.fields.isEmpty()) {
        showWarning(LoadText(NothingMapped));
        return nullptr;
    }
    return proposed;
}

WizardPage *TfrmWeImport::priorPage(WizardPage *proposed) const
{
    if (proposed == PageFixed)
        return PageTypeFichier;
    return proposed == PageDelimited && textLayout().fixed ? PageFixed : proposed;
}

WizardPage *TfrmWeImport::leaveFilePage()
{
    if (!QFileInfo(fileName()).isFile()) {
        showWarning(LoadText(FileMissing));
        return nullptr;
    }
    const bool isSame = fileName() == analysedFile_ && chosenFormat() == loadedFormat_;
    if (!chosenFormat().isEmpty() && (!isSame || userWantsFormatAgain()))
        return LoadFormat();
    if (isSame) {
        showFirstLines();
        return PageTypeFichier;
    }
    proposeFormatName();
    return startOnFile() ? PageTypeFichier : nullptr;
}

WizardPage *TfrmWeImport::leaveKindPage()
{
    const TextLayout layout = textLayout();
    if (!file().hasLine(layout.firstLine)) {
        showWarning(LoadText(NoSuchLine));
        return nullptr;
    }
    if (std::exchange(preparedFixed_, layout.fixed) != layout.fixed)
        layout.fixed ? AFixedFileImport->ClearMarkers() : detectDelimiters();
    if (layout.fixed) {
        showFixedSample();
        return PageFixed;
    }
    showDelimitedSample();
    return PageDelimited;
}

WizardPage *TfrmWeImport::enterMapPage()
{
    const TextLayout layout = textLayout();
    if (!layout.cutsLike(mapping_.layout)) {
        mapping_.fields.clear();
        TreeListFields->clear();
    }
    mapping_.layout = layout;
    taken_ = {};
    showMapping();
    TreeListFields->chooseColumn(0);
    return PageMapField;
}

WizardPage *TfrmWeImport::LoadFormat()
{
    const BusyCursor busy;
    Loaded<ImportFormat> loaded = loadImportFormat(chosenFormat(), table());
    if (!startOnFile())
        return nullptr;
    proposeFormatName(chosenFormat());

    const TextLayout &layout = loaded.format.layout;
    edtFirstLine->setText(QString::number(layout.firstLine));
    chkDosFile->setChecked(layout.dosText);
    radKind->SetValue(layout.fixed ? FixedChoice : DelimitedChoice);
    preparedFixed_ = layout.fixed;
    setDelimiters(layout.separator, layout.quote);
    showFirstLines();
    if (!leaveKindPage())
        return PageTypeFichier;
    for (const int marker : layout.markers)
        loaded.allMarkers &= AFixedFileImport->AddMarker(marker);
    mapping_ = {textLayout(), loaded.format.fields};
    wizard().SetActivePage(enterMapPage());

    if (!loaded.allMarkers)
        showError(LoadText(MarkersNotLoaded), LoadText(LoadingTitle));
    else if (!loaded.allFields || mapping_.fields != loaded.format.fields)
        showError(LoadText(FieldsNotLoaded), LoadText(LoadingTitle));
    return PageMapField;
}

// The samples

bool TfrmWeImport::startOnFile()
{
    edtFirstLine->setText("1");
    edtNbExemple->setText(QString::number(UsualSampleSize));
    preparedFixed_.reset();
    mapping_ = {};
    AFixedFileImport->ClearMarkers();
    TreeListFields->clear();
    const bool analysed = analyseFile();
    analysedFile_ = analysed ? fileName() : QString();
    loadedFormat_ = chosenFormat();
    return analysed;
}

bool TfrmWeImport::analyseFile()
{
    TreeListExemple->clear();
    const bool analysed = guarded([this] {
        explained(AnalysisFailed, [this] {
            file_.reset();
            const TextLayout guess = file().guessedLayout();
            const int firstLine = file().lineAfterHeadings(table());
            edtFirstLine->setText(QString::number(firstLine));
            lblTypeAPriori->setText(
                describe(guess) + (firstLine > 1 ? ' ' + FormatText(GuessedHeadings, firstLine) : QString()));
            radKind->SetValue(guess.fixed ? FixedChoice : DelimitedChoice);
            chkDosFile->setChecked(guess.dosText);
        });
        showFirstLines();
    });
    blockKindPage(!analysed);
    return analysed;
}

QString TfrmWeImport::describe(const TextLayout &guess) const
{
    const QString kind = LoadText(SeemsToBe) + ' ' + LoadText(guess.fixed ? FixedKind : DelimitedKind) +
                         (guess.dosText ? ' ' + LoadText(InDosText) : QString()) + '.';
    if (guess.fixed)
        return kind;
    const TextId separator = guess.separator == ";" ? Semicolon : guess.separator == "," ? Comma : Tabulator;
    return kind + ' ' +
           FormatText(GuessedDelimiters, LoadText(separator),
                      LoadText(guess.quote == "'" ? SingleQuotes : DoubleQuotes));
}

void TfrmWeImport::blockKindPage(bool blocked)
{
    QPalette colors = palette();
    if (blocked) {
        lblTypeAPriori->setText(LoadText(CannotBeImported));
        colors.setColor(QPalette::WindowText, Qt::red);
        analysedFile_.clear();
    }
    lblTypeAPriori->setPalette(colors);
    kindControls_->setEnabled(!blocked);
    PageTypeFichier->enabledButtons.setFlag(WizardButton::Next, !blocked);
    wizard().UpdateButtons();
}

void TfrmWeImport::showFirstLines()
{
    QList<QStringList> lines;
    try {
        ImportFile &file = this->file();
        file.cut({.dosText = chkDosFile->Checked(), .fixed = true});
        while (lines.size() < sampleSize() && file.nextLine())
            lines << QStringList{QString::number(file.lineNumber()), file.line().left(LongestLineShown)};
    } catch (const Error &error) {
        TreeListExemple->clear();
        blockKindPage(true);
        throw Error(error.message() + '\n' + LoadText(SampleFailed) + '\n' + LoadText(ChooseAnotherFile));
    }
    greyedLines_ = textLayout().firstLine - 1;
    TreeListExemple->fill({tr("Ligne"), tr("Contenu")}, lines);
}

void TfrmWeImport::detectDelimiters()
{
    const TextLayout &guess = file().guessedLayout();
    setDelimiters(guess.separator, guess.quote);
}

void TfrmWeImport::showDelimitedSample()
{
    TreeListDelimited->clear();
    try {
        ImportFile &file = this->file();
        file.cut(textLayout());
        const QList<QStringList> rows =
            firstRows(file, sampleSize(), [&](int column) { return file.shownText(column); });
        QStringList captions;
        for (const QStringList &row : rows) {
            while (captions.size() < row.size())
                captions << QString::number(captions.size() + 1);
        }
        TreeListDelimited->fill(captions, rows);
    } catch (const Error &error) {
        // Whoever tries one separator after the other needs no box for each.
        TreeListDelimited->fill({LoadText(DelimitedSampleFailed)}, {{error.message()}});
    }
}

void TfrmWeImport::showFixedSample()
{
    const BusyCursor busy;
    explained(FixedSampleFailed, [this] {
        ImportFile &file = this->file();
        const int longest = file.longestLine();
        file.cut(textLayout());
        QStringList lines;
        while (lines.size() < sampleSize() && file.nextRow())
            lines << file.line();
        AFixedFileImport->SetLines(lines);
        AFixedFileImport->SetMaxLength(std::max(longest, AFixedFileImport->MaxLength()));
    });
}

void TfrmWeImport::showMapping()
{
    explained(MapSampleFailed, [this] {
        const BusyCursor busy;
        ImportFile &file = this->file();
        file.map(mapping_, table());
        mapping_.fields.removeIf([&](const auto &field) { return field.key() >= file.columnCount(); });
        QStringList captions;
        for (int column = 0; column < file.columnCount(); ++column)
            captions << '(' + QString::number(column + 1) + ") " + captionOf(mapping_.fields.value(column));
        TreeListFields->fill(
            captions, firstRows(file, MappedLinesShown, [&](int column) { return file.shownValue(column); }));
    });
    TreeListFields->chooseColumn(TreeListFields->chosenColumn());
}

void TfrmWeImport::mapChosenColumn()
{
    const int column = TreeListFields->chosenColumn();
    const QString field = cboFields->Value();
    if (wizard().ActivePage() != PageMapField || column < 0 || field == mapping_.fields.value(column))
        return;
    // Arrow keys and typed letters pass other fields on their way, which go back to their columns.
    const QString passed = mapping_.fields.take(column);
    if (taken_.from >= 0 && !passed.isEmpty())
        mapping_.fields.insert(taken_.from, passed);
    taken_ = {};
    if (!field.isEmpty()) {
        taken_ = {.from = mapping_.fields.key(field, -1), .by = column};
        mapping_.fields.remove(taken_.from);
        mapping_.fields.insert(column, field);
    }
    showMapping();
}

// The run

bool TfrmWeImport::userWantsNewRecords(ImportFile &source)
{
    const TColumnIO *code = table().findOffered(table().KeyField, Exchange::Import);
    if (!code || mapping_.fields.values().contains(code->Name))
        return true;
    source.map(mapping_, table());
    return confirm(FormatText(OnlyNewRecords, code->Caption, source.rowCount()), Answer::No);
}

void TfrmWeImport::DoImport()
{
    ImportFile &source = file();
    if (!userWantsNewRecords(source))
        return;
    showRunning(true);
    SaveFormat([this](const QString &path) { saveFormat(path, table(), mapping_); });
    const auto progress = [this](int row, int total) {
        lblProgress->setText(FormatText(RowOfTotal, row, total));
        return showProgress(row, total);
    };
    const ImportResult result = runImport(source, mapping_, table(), progress);
    if (result.outcome == ImportResult::Complete)
        progress(result.rowsKept, result.rowsKept);
    showImportResult(result);
    wizard().ShowFinishOnly();
}

bool ShowImportWizard()
{
    create<TfrmWeImport>()->ShowModal();
    return true;
}
