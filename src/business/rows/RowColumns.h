#pragma once

// The columns of a list of rows. A column says what its cells hold, how a value becomes a cell and which text
// is made from it; drawing and editing are left to the widget that shows the list.
//
// An empty cell is an Empty `QVariant` in every kind of column.

#include "business/ControlBinding.h"
#include "foundation/dictionary/DictionaryTypes.h"
#include "platform/values/DateSense.h"

#include <QColor>
#include <QKeySequence>
#include <QStringList>

#include <memory>
#include <optional>

class RowList;
class TreeColumn;

enum class ColumnKind { Text, Memo, Rtf, Button, Pick, Image, Check, Date, Spin, Money, Double, Integer };

enum class ColumnSort { None, Ascending, Descending };

/// A class of column as a value, for tables of columns: `columnClass<TECurrencyColumn>()`.
struct ColumnClass {
    std::unique_ptr<TreeColumn> (*make)();
    std::unique_ptr<TreeColumn> (*copy)(const TreeColumn &);
};

template <class Column>
constexpr ColumnClass columnClass()
{
    return {[]() -> std::unique_ptr<TreeColumn> { return std::make_unique<Column>(); },
            [](const TreeColumn &column) -> std::unique_ptr<TreeColumn> {
                return std::make_unique<Column>(static_cast<const Column &>(column));
            }};
}

/// A column of texts, and the base of the others. Columns are made by `RowList::AddColumn`.
///
/// The widget reads the public members whenever it needs them; call `changed()` when one that is on the
/// screen has been altered.
class TreeColumn {
public:
    TreeColumn() = default;
    TreeColumn(const TreeColumn &) = default;
    virtual ~TreeColumn() = default;

    const QString &Name() const { return name_; }
    /// The position among all columns of the list, hidden ones included.
    int Index() const;
    void SetIndex(int index);
    bool Visible() const { return visible_; }
    void SetVisible(bool visible);
    /// In pixels at 96 dots per inch; 0 lets the widget choose. Long texts may get more or less, by the room.
    int Width() const { return width_; }
    void SetWidth(int width);
    /// A width that the user has chosen is kept in any room.
    bool HasUserWidth() const { return hasUserWidth_; }
    void SetUserWidth(int width);
    void changed() const;

    QString Caption;
    TAlignment Alignment = taLeftJustify;
    QColor Color; ///< of the background; invalid for the usual one
    ColumnSort Sorted = ColumnSort::None;
    int MaxLength = 0; ///< restrains typing only; 0 is unlimited
    TEditCharCase CharCase = ecNormal;
    bool DisableEditor = false;
    bool DisableCustomizing = false; ///< the user can neither show, hide nor search it
    bool DisableDragging = false;
    bool Sizing = true;

    virtual ColumnKind kind() const { return ColumnKind::Text; }
    /// The cell that holds `value`; no result when it doesn't convert. Null gives the empty cell.
    virtual std::optional<QVariant> toCell(const QVariant &value) const;
    /// The cell for what a person typed; a number that can't be read gives the empty cell.
    virtual QVariant parse(const QString &text) const;
    /// The cell as the type of the column: an empty one is "", 0 or false, and Null for a date.
    virtual QVariant value(const QVariant &cell) const { return text(cell); }
    /// The cell as an unformatted text.
    virtual QString text(const QVariant &cell) const;
    virtual QString displayText(const QVariant &cell) const { return text(cell); }

private:
    friend class RowList;
    friend class RowNode;

    RowList *list_ = nullptr;
    ColumnClass class_{};
    QString name_;
    size_t slot_ = 0; ///< where the rows keep their cell of this column
    bool visible_ = true;
    int width_ = 0;
    bool hasUserWidth_ = false;
};

class TEdxTreeListMemoColumn : public TreeColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Memo; }

    bool WantReturns = true;
};

/// Its cells hold RTF.
class TEdxTreeListRTFColumn : public TreeColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Rtf; }
    /// The plain text.
    QString displayText(const QVariant &cell) const override;
};

struct ColumnButton {
    QString Glyph; ///< name in the picture library; empty shows three dots
    bool Visible = true;
    bool Default = false; ///< pressed by the column's `ClickKey`
};

class TEdxTreeListButtonColumn : public TreeColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Button; }

    QList<ColumnButton> Buttons{{.Default = true}};
    QKeySequence ClickKey{Qt::CTRL | Qt::Key_Return};
    /// For the focused row.
    std::function<void(int buttonIndex)> OnButtonClick;
};

/// Its cells hold one of the texts that it offers.
class TETreeListPickColumn : public TreeColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Pick; }

    QStringList Items;
    int DropDownRows = 7;
};

/// Its cells hold one of `Values`, and show the description and picture at the same position.
class TETreeListImageColumn : public TreeColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Image; }
    /// A value that isn't in the list shows as it is.
    QString displayText(const QVariant &cell) const override;
    /// -1 for none.
    int imageIndex(const QVariant &cell) const;

    QStringList Values;
    QStringList Descriptions;
    QList<int> ImageIndexes;
    ImageSource Images;
    bool ShowDescription = true;
    int DropDownRows = 7;

private:
    qsizetype indexOf(const QVariant &cell) const;
};

/// Its cells hold true or false; an empty one is grey.
class TECheckColumn : public TreeColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Check; }
    std::optional<QVariant> toCell(const QVariant &value) const override;
    QVariant value(const QVariant &cell) const override;
    QString text(const QVariant &cell) const override;
    QString displayText(const QVariant &) const override { return {}; }

    QString ValueChecked = "True";
    QString ValueUnchecked = "False";
    QString ValueGrayed;
    bool AllowGrayed = false; ///< grey is a state of its own, and reads as true
};

/// Its cells hold a day. A text that is no date is kept as it is, so that a save can refuse it.
class TreeDateColumn : public TreeColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Date; }
    std::optional<QVariant> toCell(const QVariant &value) const override;
    QVariant value(const QVariant &cell) const override;
    bool isReadable(const QVariant &cell) const;

    bool OfferToday = false; ///< the editor of an empty cell starts with today
    DateCompletion Completion;
};

/// Its cells hold integers that the editor steps through.
class TreeSpinColumn : public TreeColumn {
public:
    TreeSpinColumn() { Alignment = taRightJustify; }

    ColumnKind kind() const override { return ColumnKind::Spin; }
    std::optional<QVariant> toCell(const QVariant &value) const override;
    QVariant value(const QVariant &cell) const override;

    int MinValue = 0; ///< equal bounds mean no limit
    int MaxValue = 0;
    int Increment = 1;
};

/// Its cells hold `Currency`; with its two subclasses it makes the money family.
class TECurrencyColumn : public TreeColumn {
public:
    TECurrencyColumn() { Alignment = taRightJustify; }

    const QString &DisplayFormat() const { return displayFormat_; }
    /// The edit format follows as long as it is empty or the same.
    void SetDisplayFormat(const QString &format);
    const QString &EditFormat() const { return editFormat_; }
    /// Takes the decimals from the format.
    void SetEditFormat(const QString &format);
    int Decimals() const { return decimals_; }
    void SetDecimals(int decimals) { decimals_ = DecimalPlaces = decimals; }

    int DecimalPlaces = 2; ///< those of the editor, which a row may have changed for itself
    double MinValue = 0;   ///< for the editor; equal bounds mean no limit
    double MaxValue = 0;

    ColumnKind kind() const override { return ColumnKind::Money; }
    std::optional<QVariant> toCell(const QVariant &value) const override;
    QVariant parse(const QString &text) const override;
    QVariant value(const QVariant &cell) const override;
    QString displayText(const QVariant &cell) const override { return formatted(cell, displayFormat_); }
    /// An empty format stands for the edit format; an empty cell gives an empty text.
    QString formatted(const QVariant &cell, const QString &format) const;

private:
    QString displayFormat_;
    QString editFormat_;
    int decimals_ = 2;
};

class TEDoubleColumn : public TECurrencyColumn {
public:
    ColumnKind kind() const override { return ColumnKind::Double; }
};

class TEIntColumn : public TECurrencyColumn {
public:
    TEIntColumn() { SetDecimals(0); }

    ColumnKind kind() const override { return ColumnKind::Integer; }
};

class TroCustomDictionary;

inline TEditCharCase editCharCase(TroDicoCharCase charCase)
{
    return charCase == ccUpperCase ? ecUpperCase : charCase == ccLowerCase ? ecLowerCase : ecNormal;
}

struct DictionaryColumn {
    QString column;
    ColumnClass type = columnClass<TreeColumn>();
    QString table = {};
    QString name = {}; ///< in the list; empty for that of the dictionary column
    bool visible = true;
};

/// Adds a column with the caption, length, case and formats that the dictionary gives it, in place of one of
/// the same name. Null, and nothing is added, when the dictionary doesn't know it.
TreeColumn *AddDictionaryColumn(RowList &list, const DictionaryColumn &wanted,
                                const TroCustomDictionary &dictionary);
