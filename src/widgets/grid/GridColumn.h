#pragma once

#include "foundation/data_sets/ListTypes.h"
#include "widgets/cells/BandHeader.h"

struct DataField;
struct GridColumn;

/// The text of a column's footer, from the field's total.
using FooterText = std::function<QString(const GridColumn &column, const QVariant &total)>;

enum class GridColumnKind { Text, Number, Date, Memo, Rtf, Check, Image };

/// A column of a `DataGrid`: which field it shows, and how.
struct GridColumn {
    /// With the kind, caption, alignment, format, visibility and summary that suit the field.
    static GridColumn forField(const DataField &field, const QFontMetrics &metrics);

    QString FieldName;
    QString Caption;
    GridColumnKind Kind = GridColumnKind::Text;
    bool Visible = true;
    int Width = 80;
    bool LongText = false;  ///< its width follows the room that there is
    bool UserWidth = false; ///< its width was chosen by the user, and stays
    Band Fixed = Band::Middle;
    TAlignment Alignment = taLeftJustify;
    ColumnSort Sorted = ColumnSort::None; ///< only the mark: the data set has the order
    bool Bold = false;
    bool Italic = false;
    QString DisplayFormat; ///< for numbers and dates

    // An image column shows the description and picture at the position of its value.
    QStringList Values;
    QStringList Descriptions;
    QList<int> ImageIndexes;
    ImageSource Images;

    /// Anything but `lstNone` shows the field's summary under the grid and under each group.
    TListSummaryType SummaryFooterType = lstNone;
    /// Gives the text under the grid instead, whatever the type.
    FooterText OnFooterText;

    /// What the cell reads; rich text is made plain, and a check has none.
    QString displayText(const QVariant &value) const;
    QString summaryText(const QVariant &total) const;
    QIcon picture(const QVariant &value) const;
};
