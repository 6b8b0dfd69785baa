#include "maintenance/wizards/ExchangeWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/panels/PlainControls.h"
#include "foundation/SharedTexts.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/Options.h"
#include "foundation/tools/TextTools.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

#include <QApplication>
#include <QProgressBar>
#include <QScopedValueRollback>

using namespace Form;

namespace {

constexpr TextId AskToReplaceFormat{948};

/// The values of the radio buttons: the separator itself, or this.
const QString OtherSeparator = "other";

int FieldTypeImage(ValueKind kind)
{
    switch (kind) {
    case ValueKind::Number: return Picture::FieldNumeric;
    case ValueKind::Boolean: return Picture::FieldBool;
    case ValueKind::Date: return Picture::FieldDate;
    case ValueKind::Memo: return Picture::FieldLongChar;
    default: return Picture::FieldChar;
    }
}

} // namespace

TfrmExchangeWizard::TfrmExchangeWizard(Exchange exchange, const Texts &texts)
    : exchange_(exchange), texts_(texts)
{
    // With room for ten lines of a sample.
    resize(fontMetrics().horizontalAdvance('0') * 112, fontMetrics().height() * 37);
}

// The table and its fields

Item TfrmExchangeWizard::tableList()
{
    lvwTables = new TEListBox;
    lvwTables->setViewMode(QListView::IconMode);
    lvwTables->setMovement(QListView::Static);
    lvwTables->setResizeMode(QListView::Adjust);
    lvwTables->setWordWrap(true);
    lvwTables->setIconSize({24, 24});
    const QSize cell(fontMetrics().horizontalAdvance('0') * 20, fontMetrics().height() * 2 + 36);
    lvwTables->setGridSize(cell);

    QStringList captions;
    for (const TTableIO &offered : TablesIO) {
        if (offered.allows(exchange_))
            captions << offered.Caption;
    }
    std::ranges::sort(captions,
                      [](const QString &a, const QString &b) { return compareForPeople(a, b) < 0; });
    for (const QString &caption : std::as_const(captions))
        (new QListWidgetItem(pictureIcon(Picture::Table), caption, lvwTables))
            ->setSizeHint(cell - QSize(4, 4));
    connect(lvwTables, &QListWidget::itemDoubleClicked, this,
            [this] { wizard().button(WizardButton::Next).click(); });
    return control(lvwTables).named("lvwTables").grow();
}

bool TfrmExchangeWizard::takeSelectedTable()
{
    const QListWidgetItem *selected = lvwTables->selectedItems().value(0);
    TTableIO *chosen = selected ? TablesIO.FindByCaption(selected->text()) : nullptr;
    if (!chosen || chosen == table_)
        return chosen;
    table_ = chosen;
    setWindowTitle(LoadText(texts_.caption) + " (" + table_->Caption + ')');
    lblTable->setText(FormatText(texts_.fieldsOfTable, UpperNoAccents(table_->Caption)));
    cboFormatFile->clear();
    cboFormatFile->Items = listFormats(exchange_, *table_);
    proposeFormatName();
    cboFields->Clear();
    tableChanged();
    return true;
}

QString TfrmExchangeWizard::tableFileName() const
{
    return QString(table_->Caption).replace('/', ',');
}

Item TfrmExchangeWizard::tableLabel()
{
    return note({}).named("lblTable").into(lblTable);
}

Item TfrmExchangeWizard::fieldList()
{
    return make(tr("Cha&mp"), cboFields).named("cboFields").width(30).stretch();
}

void TfrmExchangeWizard::addOfferedFields()
{
    for (const TColumnIO &column : std::as_const(table_->ColumnsIO)) {
        if (column.isOffered(exchange_))
            cboFields->AddItem(column.Name, column.Caption, FieldTypeImage(column.Kind));
    }
    cboFields->SetItemIndex(0);
}

QString TfrmExchangeWizard::captionOf(const QString &field) const
{
    return cboFields->itemText(cboFields->findData(field));
}

// Separator and quote

Item TfrmExchangeWizard::delimiterControls(const std::function<void()> &changed)
{
    delimitersChanged_ = changed;
    const QList<Choice> separators{{"\t", tr("Ta&bulation")},
                                   {";", tr("&Point-virgule")},
                                   {",", tr("&Virgule")},
                                   {" ", tr("&Espace")},
                                   {OtherSeparator, tr("A&utre")}};
    const auto watchSeparator = [this](TERadioManager &buttons) {
        radSeparator = &buttons;
        buttons.OnChange = [this](QObject *) { delimitersEdited(); };
    };
    const auto watchOther = [this](TEEdit &edit) {
        edit.SetEditFormat(ecNormal, 1);
        connect(&edit, &QLineEdit::textEdited, this, [this] {
            radSeparator->SetValue(OtherSeparator);
            delimitersEdited();
        });
        // The focus that comes back from another window doesn't enter it.
        connect(qApp, &QApplication::focusChanged, &edit, [this](QWidget *from, QWidget *to) {
            if (to == edtAutre && isAncestorOf(from))
                radSeparator->SetValue(OtherSeparator);
        });
    };
    const auto offerQuotes = [this](TEImageEdit &list) {
        list.AddItem("\"", "\"");
        list.AddItem("'", "'");
        list.AddItem({}, LoadText(texts_.noQuote));
        connect(&list, &TEImageEdit::valueChanged, this, [this] { delimitersEdited(); });
    };
    return Group{
        tr("Séparateur de champs"),
        Row{choices({}, separators).inRow().wide().named("radSeparator").with<TERadioManager>(watchSeparator),
            make({}, edtAutre).named("edtAutre").width(2).with<TEEdit>(watchOther), spacer()},
        make(tr("Dé&limiteur de texte"), cboFieldDelimiter)
            .named("cboFieldDelimiter")
            .with<TEImageEdit>(offerQuotes)};
}

void TfrmExchangeWizard::delimitersEdited()
{
    // Entering the box chooses it, so on its way to the next control Tab mustn't land there.
    edtAutre->setFocusPolicy(radSeparator->Value() == OtherSeparator ? Qt::StrongFocus : Qt::ClickFocus);
    if (!settingDelimiters_)
        guarded(delimitersChanged_);
}

QString TfrmExchangeWizard::separator() const
{
    return radSeparator->Value() == OtherSeparator ? edtAutre->text().left(1) : radSeparator->Value();
}

QString TfrmExchangeWizard::quote() const
{
    return cboFieldDelimiter->Value();
}

void TfrmExchangeWizard::setDelimiters(const QString &separator, const QString &quote)
{
    const QScopedValueRollback setting(settingDelimiters_, true);
    const bool hasButton = !separator.isEmpty() && QString("\t;, ").contains(separator);
    radSeparator->SetValue(hasButton ? separator : OtherSeparator);
    edtAutre->setText(hasButton ? QString() : separator);
    cboFieldDelimiter->SetValue(quote);
    delimitersEdited();
}

// Saved formats

Item TfrmExchangeWizard::formatList()
{
    return Stack{note(tr("Si vous avez déjà sauvé un format pour cette table, choisissez-le pour reprendre "
                         "ses réglages.")),
                 make(tr("F&ormat sauvé"), cboFormatFile).named("cboFormatFile").stretch()};
}

QString TfrmExchangeWizard::chosenFormat() const
{
    return cboFormatFile->text().trimmed();
}

bool TfrmExchangeWizard::userWantsFormatAgain() const
{
    return confirm(LoadText(texts_.loadAgain), Answer::No);
}

Item TfrmExchangeWizard::formatSaveControls()
{
    const Item box = tick("chkSaveFormat", tr("Sauvez le format sous le nom :"), chkSaveFormat);
    chkSaveFormat->setChecked(true);
    const auto setUp = [this](TEFileSaveEdit &edit) {
        edit.Dialog = {.DefaultExt = "ini", .InitialDir = GetAppOptions().GetPathFormat(), .Open = false};
        connect(chkSaveFormat, &QCheckBox::toggled, &edit, &QWidget::setEnabled);
    };
    return Stack{
        box,
        make({}, edtFormatFileSave).named("edtFormatFileSave").wide().stretch().with<TEFileSaveEdit>(setUp)};
}

void TfrmExchangeWizard::proposeFormatName(const QString &name)
{
    const QString kind = exchange_ == Exchange::Import ? "Import " : "Export ";
    edtFormatFileSave->setText(name.isEmpty() ? kind + tableFileName() + ".ini" : name);
}

void TfrmExchangeWizard::SaveFormat(const std::function<void(const QString &)> &save)
{
    if (!chkSaveFormat->Checked())
        return;
    guarded([&] {
        const QString path = findIgnoringCase(formatFileName(edtFormatFileSave->text())),
                      name = fileNameOf(path);
        proposeFormatName(name);
        if (FileExistsQuiet(path) && !confirm(FormatText(AskToReplaceFormat, name.toUpper())))
            return;
        save(path);
        showInformation(FormatText(texts_.formatSaved, name), LoadText(Text::WarningTitle));
    });
}

// The run

Item TfrmExchangeWizard::runControls(const QString &invitation)
{
    const auto hide = [](QWidget &widget) { widget.hide(); };
    return Stack{note(invitation).into(lblTerminer), note({}).into(lblProgress).with(hide),
                 make({}, progressBar_).wide().stretch().with(hide), spacer()};
}

void TfrmExchangeWizard::showRunning(bool running)
{
    lblTerminer->setVisible(!running);
    lblProgress->setVisible(running);
    progressBar_->setVisible(running);
    progressBar_->reset();
}

bool TfrmExchangeWizard::showProgress(int row, int total)
{
    progressBar_->setMaximum(std::max(total, 1));
    progressBar_->setValue(row);
    return wizard().keepGoing();
}
