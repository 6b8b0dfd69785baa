#include "controls/grids/ControlSetup.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/grids/ListGrid.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/dictionary/Dictionary.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/tools/TextTools.h"
#include "platform/Error.h"

namespace {

constexpr int NarrowestMemo = 250;
constexpr int WidestText = 500;
constexpr int ItalicOverhang = 4;

void showValueList(GridColumn &column, const TroDicoColumn &declared, const QFontMetrics &metrics)
{
    column.Kind = GridColumnKind::Image;
    column.LongText = false;
    column.Alignment = taLeftJustify;
    column.Values = ListToStrings(declared.Values());
    column.Descriptions = ListToStrings(declared.DisplayValues());
    for (const QString &index : ListToStrings(declared.Images()))
        column.ImageIndexes << convertValue<int>(index).value_or(-1);
    if (!column.ImageIndexes.isEmpty())
        column.Images = pictureIcon;
    const int around = 2 * CellMargin + 2 + (column.Images ? PictureRoom : 0);
    for (const QString &description : std::as_const(column.Descriptions))
        column.Width = std::max(column.Width, metrics.horizontalAdvance(description) + around);
}

GridColumn columnFor(const TListTemplate &list, const TListColumn &source, const DataField &field,
                     const QFontMetrics &metrics)
{
    GridColumn column = GridColumn::forField(field, metrics);
    if (const TroDicoColumn *declared = list.GetDictionaryColumn(field.name)) {
        if (!declared->Values().isEmpty() && !declared->DisplayValues().isEmpty())
            showValueList(column, *declared, metrics);
        else if (declared->TypeRtf())
            column.Kind = GridColumnKind::Rtf;
    }
    column.Fixed = source.Fixed() == lftLeft    ? Band::Left
                   : source.Fixed() == lftRight ? Band::Right
                                                : Band::Middle;
    column.Bold = source.Bold();
    column.Italic = source.Italic();

    if (column.Italic)
        column.Width =
            std::max(column.Width, metrics.horizontalAdvance(u'0') * field.displayWidth + ItalicOverhang);
    if (column.Kind == GridColumnKind::Memo || column.Kind == GridColumnKind::Rtf)
        column.Width = std::clamp(column.Width, NarrowestMemo, WidestText);
    else if (column.Kind == GridColumnKind::Text)
        column.Width = std::min(column.Width, WidestText);
    if (source.Width() > 0) {
        column.Width = source.Width();
        column.UserWidth = true;
    }
    return column;
}

} // namespace

void SetupGridFromTemplate(const TListTemplate &list, TEdxDBGrid &grid, const FooterText &footerText)
{
    const TEADODataSet *rows = grid.DataSet();
    CHECK_INVARIANT(rows);

    GridOptions options = grid.Options();
    options.PreviewFieldName.clear();
    options.PreviewLines = list.PreviewLines();
    if (list.DefaultRowHeight() > 0)
        options.DefaultRowHeight = list.DefaultRowHeight();
    options.ShowSummaryFooter = list.Columns().HasSummary() && list.ShowSummaryFooter();
    options.ShowRowFooter = list.Columns().HasSummary() && list.ShowRowFooter();

    QList<GridColumn> columns;
    QMultiMap<int, QString> grouping;
    for (const TListColumn *source : list.Columns()) {
        const DataField &field = rows->fields()[rows->requireField(source->FieldAlias())];
        if (!source->Visible())
            continue;
        if (source->Preview()) {
            options.PreviewFieldName = field.name;
            continue;
        }
        columns << columnFor(list, *source, field, grid.fontMetrics());
        if (source->SummaryType() != lstNone)
            columns.last().OnFooterText = footerText;
        if (source->GroupIndex() > 0)
            grouping.insert(source->GroupIndex(), field.name);
    }
    grid.SetOptions(options);
    grid.SetColumns(columns);
    grid.SetGrouping(grouping.values());
}

void ApplyTemplateOrder(const TListTemplate &list, TEdxDBGrid &grid)
{
    QList<GridColumn> columns = grid.Columns();
    for (GridColumn &column : columns) {
        const TListColumn *source = list.FindColumnByFieldName(column.FieldName);
        if (!source)
            continue;
        const TOrderColumn *order = list.Order().FindColumn(source->Name());
        column.Sorted = !order                              ? ColumnSort::None
                        : order->SortOrder() == soAscending ? ColumnSort::Ascending
                                                            : ColumnSort::Descending;
    }
    grid.SetColumns(columns);
}

bool SetLookupButtons(QObject *control, bool listOnly)
{
    auto *edit = dynamic_cast<IEButtonControl *>(control);
    if (!edit || edit->GetButtons().count() == 0)
        return control != nullptr;

    EditButtons &buttons = edit->GetButtons();
    if (listOnly) {
        if (buttons.count() > 1)
            buttons.remove(edit->HasListButton() ? 0 : 1);
        if (!edit->HasListButton())
            SetButtonGlyphs(control, {Picture::EditBtnList});
    } else if (edit->HasListButton()) {
        if (buttons.count() == 1)
            buttons.insert(0, EditButtons::Glyph);
        SetButtonGlyphs(control, {Picture::EditBtnForm});
    } else {
        SetButtonGlyphs(control, {Picture::EditBtnForm, Picture::EditBtnList});
    }
    buttons.setDefault(listOnly ? 0 : 1);
    return true;
}

void HideLookupButtons(QObject *control)
{
    auto *edit = dynamic_cast<IEButtonControl *>(control);
    for (int index = 0; edit && index < edit->GetButtons().count(); ++index)
        edit->GetButtons().setVisible(index, false);
}
