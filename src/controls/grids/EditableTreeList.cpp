#include "controls/grids/EditableTreeList.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckList.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/rich_text/RichEdit.h"
#include "foundation/tools/ValueTools.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/IniFile.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "widgets/tree_list/TreeLayout.h"

#include <QDialog>
#include <QVBoxLayout>

namespace {

constexpr double LargestAmount = 11'111'111'111;

/// The editor of a control whose value, when it differs from the one that it has now, is the cell's.
template <class Control>
CellEditor editorOf(Control *control)
{
    return {control, [control, start = control->GetValue()]() -> std::optional<QVariant> {
                if (auto *entry = dynamic_cast<JudgedEntry *>(control))
                    entry->refusesEntry();
                const QVariant value = control->GetValue();
                return value == start ? std::nullopt : std::optional(value);
            }};
}

template <class Edit>
Edit *textEdit(const QString &text, const TreeColumn &column)
{
    auto *edit = new Edit;
    edit->SetEditFormat(column.CharCase, column.MaxLength);
    edit->SetValue(text);
    return edit;
}

CellEditor lineEditor(const QString &text, const TreeColumn &column)
{
    auto *edit = textEdit<TEEdit>(text, column);
    edit->setAlignment(toAlignment(column.Alignment) | Qt::AlignVCenter);
    return editorOf(edit);
}

QVariant withinLimits(TECurrencyEdit &edit, const TECurrencyColumn &column)
{
    if (column.MinValue >= column.MaxValue)
        return edit.text().isEmpty() ? nullValue() : edit.GetValue();
    const QVariant typed = edit.text().isEmpty() ? QVariant(column.MinValue) : edit.GetValue();
    const double number = valueAs<double>(typed);
    const double kept = std::clamp(number, column.MinValue, column.MaxValue);
    if (kept == number)
        return typed;
    constexpr char Plain[] = "#,##0.####";
    tellRefusal(edit, edit.text(),
                Format(tr("La valeur doit être comprise entre %s et %s."),
                       FormatVariant(column.MinValue, Plain), FormatVariant(column.MaxValue, Plain)));
    return kept;
}

CellEditor numberEditor(const QVariant &cell, const TECurrencyColumn &column)
{
    auto *edit = new TECurrencyEdit;
    NumberFormat format;
    format.decimals = column.kind() == ColumnKind::Integer ? 0 : column.DecimalPlaces;
    format.money = column.kind() == ColumnKind::Money;
    edit->SetNumberFormat(format);
    if (column.MinValue >= column.MaxValue)
        edit->setLargest(LargestAmount);
    edit->SetValue(cell);
    return {edit, [edit, &column]() -> std::optional<QVariant> {
                // The cell may hold more decimals than are shown, so only typing counts as a change.
                if (edit->refusesEntry() || !edit->holdsEntry())
                    return std::nullopt;
                return withinLimits(*edit, column);
            }};
}

CellEditor spinEditor(const QVariant &cell, const TreeSpinColumn &column)
{
    auto *edit = new TESpinEdit;
    if (column.MinValue < column.MaxValue)
        edit->setRange(column.MinValue, column.MaxValue);
    edit->setSingleStep(column.Increment);
    edit->SetValue(cell);
    return editorOf(edit);
}

CellEditor dateEditor(const QVariant &cell, const TreeDateColumn &column)
{
    auto *edit = new TEDateEdit;
    edit->Completion = column.Completion;
    edit->SetValue(column.value(cell));
    CellEditor editor = editorOf(edit);
    if (column.OfferToday && isEmpty(cell))
        edit->SetDate(today());
    return editor;
}

CellEditor memoEditor(const QString &text, const TEdxTreeListMemoColumn &column)
{
    const bool oneLine = !column.WantReturns && !text.contains(u'\n');
    return oneLine ? lineEditor(text, column) : editorOf(textEdit<TEMemo>(text, column));
}

} // namespace

TEdxTreeList::TEdxTreeList(QWidget *parent) : TreeListView(parent) {}

CellEditor TEdxTreeList::createEditor(const RowNode &node, TreeColumn &column)
{
    CellEditor editor = editorFor(node, column);
    if (auto *edit = qobject_cast<TEEdit *>(editor.widget))
        edit->Objection = [this, &node, &column](const QString &typed) {
            return rows().objectionTo(node, column, typed);
        };
    return editor;
}

CellEditor TEdxTreeList::editorFor(const RowNode &node, TreeColumn &column)
{
    const QVariant &cell = node.cell(&column);
    const QString text = column.text(cell);
    switch (column.kind()) {
    case ColumnKind::Text: return lineEditor(text, column);
    case ColumnKind::Memo: return memoEditor(text, static_cast<TEdxTreeListMemoColumn &>(column));
    case ColumnKind::Rtf: return richEditor(text);
    case ColumnKind::Button: return buttonEditor(text, static_cast<TEdxTreeListButtonColumn &>(column));
    case ColumnKind::Pick: return pickEditor(text, static_cast<TETreeListPickColumn &>(column));
    case ColumnKind::Image: return imageEditor(text, static_cast<TETreeListImageColumn &>(column));
    case ColumnKind::Date: return dateEditor(cell, static_cast<TreeDateColumn &>(column));
    case ColumnKind::Spin: return spinEditor(cell, static_cast<TreeSpinColumn &>(column));
    case ColumnKind::Money:
    case ColumnKind::Double:
    case ColumnKind::Integer: return numberEditor(cell, static_cast<TECurrencyColumn &>(column));
    case ColumnKind::Check: break;
    }
    return {};
}

CellEditor TEdxTreeList::buttonEditor(const QString &text, const TEdxTreeListButtonColumn &column)
{
    auto *edit = textEdit<TEButtonEdit>(text, column);
    EditButtons &buttons = edit->GetButtons();
    buttons.setVisible(0, false);
    for (int index = 0; index < column.Buttons.size(); ++index) {
        const ColumnButton &button = column.Buttons[index];
        if (index == buttons.count())
            buttons.add(EditButtons::Ellipsis);
        if (!button.Glyph.isEmpty())
            buttons.setGlyph(index, loadResIcon(button.Glyph));
        buttons.setVisible(index, button.Visible);
        if (button.Default)
            buttons.setDefault(index);
    }
    edit->OnButtonClick = [handler = column.OnButtonClick](QObject *, int index) {
        if (handler)
            handler(index);
    };
    CellEditor editor = editorOf(edit);
    editor.key = [&buttons, clickKey = column.ClickKey](const QKeyEvent &event) {
        const bool clicks = clickKey == QKeySequence(event.keyCombination());
        if (clicks)
            buttons.click(buttons.defaultIndex());
        return clicks;
    };
    return editor;
}

CellEditor TEdxTreeList::pickEditor(const QString &text, const TETreeListPickColumn &column)
{
    auto *edit = textEdit<TEPickEdit>(text, column);
    edit->Items = column.Items;
    connect(edit, &TEPickEdit::picked, this, guardedSlot([this] { acceptChoice(); }));
    return editorOf(edit);
}

CellEditor TEdxTreeList::imageEditor(const QString &value, const TETreeListImageColumn &column)
{
    auto *edit = new TEImageEdit;
    if (column.Images)
        edit->SetImages(column.Images);
    for (int item = 0; item < column.Values.size(); ++item)
        edit->AddItem(column.Values[item], column.Descriptions.value(item),
                      column.ImageIndexes.value(item, -1));
    edit->setMaxVisibleItems(column.DropDownRows);
    edit->SetValue(value);
    connect(edit, &TEImageEdit::picked, this, guardedSlot([this] { acceptChoice(); }));
    return editorOf(edit);
}

CellEditor TEdxTreeList::richEditor(const QString &rtf)
{
    auto *edit = new TERichEdit;
    edit->SetValue(rtf);
    const auto tell = [edit](const std::function<void(TERichEdit &)> &handler) {
        if (handler)
            handler(*edit);
    };
    CellEditor editor = editorOf(edit);
    editor.shown = [this, tell] { tell(OnInplaceRichEditShow); };
    editor.hidden = [this, tell] { tell(OnInplaceRichEditHide); };
    return editor;
}

void TEdxTreeList::SaveToIniFile(const QString &fileName, const QString &section) const
{
    IniFile ini;
    saveLayout(rows(), ini, section);
    ini.save(fileName);
}

void TEdxTreeList::LoadFromIniFile(const QString &fileName, const QString &section)
{
    loadLayout(rows(), IniFile::load(fileName), section);
}

void TEdxTreeList::ColumnsCustomizing()
{
    commitEditor();
    delete columnChooser_;
    auto *window = new QDialog(this, Qt::Tool);
    columnChooser_ = window;
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWindowTitle(tr("Colonnes affichées"));
    auto *box = new TECheckListBox(window);
    box->setAccessibleName(window->windowTitle());
    (new QVBoxLayout(window))->addWidget(box);

    // By name, since the columns may change while the window is open.
    QStringList names;
    for (const TreeColumn *column : rows().columns()) {
        if (column->DisableCustomizing)
            continue;
        names << column->Name();
        box->SetChecked(box->AddItem(column->Caption.isEmpty() ? column->Name() : column->Caption),
                        column->Visible());
    }
    box->OnClickCheck = [this, box, names](int index) {
        TreeColumn *column = rows().ColumnByName(names[index]);
        if (!column)
            return;
        const bool lastShown = column->Visible() && columnCount() == 1;
        column->SetVisible(box->IsChecked(index) || lastShown);
        box->SetChecked(index, column->Visible());
    };
    window->resize(fontMetrics().averageCharWidth() * 42, rowHeightFor(*this) * 16);
    box->setCurrentRow(0);
    window->show();
    window->activateWindow();
}
