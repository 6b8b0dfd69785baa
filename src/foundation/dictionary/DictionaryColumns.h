#pragma once

#include "foundation/dictionary/DictionaryItems.h"
#include "foundation/dictionary/DictionaryTypes.h"
#include "platform/values/Value.h"

class TroDicoColumnCategories;
class TroDicoColumns;
class TroDicoTable;
class TroDicoValidSet;

/// The kind of value that a column of `type` holds; `varUnknown` when it has no fixed one.
VarType DataTypeToVarType(TroDicoDataType type);

/// The attributes that table columns and column categories share.
///
/// An attribute that a column's category imposes always reads as the category's present value,
/// whatever is written into the column. The column is linked to its category, so reading costs no
/// search.
class TroBaseDicoColumn : public TroDicoNamedItem {
public:
    using TroDicoNamedItem::TroDicoNamedItem;

    TAlignment Alignment() const { return source(coAlignment).alignment; }
    void SetAlignment(TAlignment value) { write(own_.alignment, Alignment(), value); }
    /// The value comes from the table's counter.
    bool AutoUnique() const { return source(coAutoUnique).autoUnique; }
    void SetAutoUnique(bool value) { write(own_.autoUnique, AutoUnique(), value); }
    TroDicoCharCase CharCase() const { return source(coCharCase).charCase; }
    void SetCharCase(TroDicoCharCase value) { store(own_.charCase, value); }
    /// The value is an amount of money.
    bool Currency() const { return source(coCurrency).currency; }
    void SetCurrency(bool value) { write(own_.currency, Currency(), value); }
    const QString &CustomConstraint() const { return source(coCustomConstraint).customConstraint; }
    void SetCustomConstraint(const QString &value)
    {
        write(own_.customConstraint, CustomConstraint(), value);
    }
    /// Always the category's, whatever its options.
    TroDicoDataType DataType() const { return (category_ ? category_->own_ : own_).dataType; }
    void SetDataType(TroDicoDataType value) { write(own_.dataType, DataType(), value); }
    /// The default value as plain text, without quotes.
    const QString &DefaultExpression() const { return source(coDefaultExpression).defaultExpression; }
    void SetDefaultExpression(const QString &value)
    {
        write(own_.defaultExpression, DefaultExpression(), value);
    }
    /// The caption. That of a category counts only when it isn't empty.
    const QString &Description() const;
    void SetDescription(const QString &value) { write(own_.description, Description(), value); }
    const QString &DisplayFormat() const { return source(coDisplayFormat).displayFormat; }
    void SetDisplayFormat(const QString &value) { write(own_.displayFormat, DisplayFormat(), value); }
    const QString &DisplayLabel() const { return source(coDisplayLabel).displayLabel; }
    void SetDisplayLabel(const QString &value) { write(own_.displayLabel, DisplayLabel(), value); }
    /// What is shown for each of `Values`, as a ";"-list.
    const QString &DisplayValues() const { return source(coDisplayValues).displayValues; }
    void SetDisplayValues(const QString &value) { write(own_.displayValues, DisplayValues(), value); }
    /// In characters; 0 when none is given.
    int DisplayWidth() const { return source(coDisplayWidth).displayWidth; }
    void SetDisplayWidth(int value) { write(own_.displayWidth, DisplayWidth(), value); }
    const QString &EditFormat() const { return source(coEditFormat).editFormat; }
    void SetEditFormat(const QString &value) { write(own_.editFormat, EditFormat(), value); }
    const QString &EditMask() const { return source(coEditMask).editMask; }
    void SetEditMask(const QString &value) { write(own_.editMask, EditMask(), value); }
    /// The column that holds the plain text of this rich text.
    const QString &FieldNameRtfAsClear() const { return source(coFieldNameRtfAsClear).fieldNameRtfAsClear; }
    void SetFieldNameRtfAsClear(const QString &value)
    {
        write(own_.fieldNameRtfAsClear, FieldNameRtfAsClear(), value);
    }
    /// The position in the small image list for each of `Values`, as a ";"-list.
    const QString &Images() const { return source(coImages).images; }
    void SetImages(const QString &value) { write(own_.images, Images(), value); }
    const QString &MaxValue() const { return source(coMaxValue).maxValue; }
    void SetMaxValue(const QString &value) { write(own_.maxValue, MaxValue(), value); }
    const QString &MinValue() const { return source(coMinValue).minValue; }
    void SetMinValue(const QString &value) { write(own_.minValue, MinValue(), value); }
    bool Nullable() const { return source(coNullable).nullable; }
    void SetNullable(bool value) { write(own_.nullable, Nullable(), value); }
    /// Digits after the decimal point.
    int Precision() const { return source(coPrecision).precision; }
    void SetPrecision(int value) { write(own_.precision, Precision(), value); }
    /// Setting it clears `Unique`. The key of a table is its primary index, not this mark.
    bool Primary() const { return source(coPrimary).primary; }
    void SetPrimary(bool value);
    bool ReadOnly() const { return source(coReadOnly).readOnly; }
    void SetReadOnly(bool value) { write(own_.readOnly, ReadOnly(), value); }
    /// Never inherited.
    bool Required() const { return own_.required; }
    void SetRequired(bool value) { store(own_.required, value); }
    /// Holds a password: lists, searches, exports and reports leave it out. True when the column
    /// or its category says so.
    bool Secret() const { return own_.secret || (category_ && category_->own_.secret); }
    void SetSecret(bool value) { store(own_.secret, value); }
    /// The length of a text, or the digits of a decimal number.
    int Size() const { return source(coSize).size; }
    void SetSize(int value) { write(own_.size, Size(), value); }
    bool TypeRtf() const { return source(coTypeRtf).typeRtf; }
    void SetTypeRtf(bool value) { write(own_.typeRtf, TypeRtf(), value); }
    /// Setting it clears `Primary`.
    bool Unique() const { return source(coUnique).unique; }
    void SetUnique(bool value);
    /// Empty when any character may be typed.
    const QString &ValidChars() const { return source(coValidChars).validChars; }
    void SetValidChars(const QString &value) { write(own_.validChars, ValidChars(), value); }
    const QString &ValidSetName() const { return source(coValidSetName).validSetName; }
    void SetValidSetName(const QString &value) { write(own_.validSetName, ValidSetName(), value); }
    /// The stored values of a closed list, as a ";"-list.
    const QString &Values() const { return source(coValues).values; }
    void SetValues(const QString &value) { write(own_.values, Values(), value); }
    bool Visible() const { return source(coVisible).visible; }
    void SetVisible(bool value) { write(own_.visible, Visible(), value); }

    /// The description, or the name when there is none.
    QString GetCaption() const;
    bool IsUserColumn() const;
    /// The valid set that `ValidSetName` names, or null.
    TroDicoValidSet *ValidSet() const;

    /// Copies the name and the attributes as `source` reads them, except `CharCase`,
    /// `FieldNameRtfAsClear`, `Images`, `Required`, `TypeRtf` and `ValidSetName`.
    void Assign(const TNamedItem &source) override;

    // The rest of the interface, which nothing in the program calls.

    QString ValidSetValue() const;

private:
    friend class TroDicoColumn;
    friend class TroDicoColumnCategory;
    friend class TroDicoColumns;

    struct Attributes {
        TAlignment alignment = taLeftJustify;
        bool autoUnique = false;
        TroDicoCharCase charCase = ccNormal;
        bool currency = false;
        QString customConstraint;
        TroDicoDataType dataType = dtUnknownType;
        QString defaultExpression;
        QString description;
        QString displayFormat;
        QString displayLabel;
        QString displayValues;
        int displayWidth = 0;
        QString editFormat;
        QString editMask;
        QString fieldNameRtfAsClear;
        QString images;
        QString maxValue;
        QString minValue;
        bool nullable = true;
        int precision = 0;
        bool primary = false;
        bool readOnly = false;
        bool required = false;
        bool secret = false;
        int size = 0;
        bool typeRtf = false;
        bool unique = false;
        QString validChars;
        QString validSetName;
        QString values;
        bool visible = true;
    };

    const Attributes &source(TroDicoCategoryOption option) const
    {
        return category_ && category_->imposed_.testFlag(option) ? category_->own_ : own_;
    }

    /// Writing what is already read changes nothing, even when it is read from the category.
    template <class T>
    void write(T &field, const T &current, const T &value)
    {
        if (current == value)
            return;
        field = value;
        SetDirty();
    }

    void copyAttributes(const TroBaseDicoColumn &source);

    Attributes own_;
    TroBaseDicoColumn *category_ = nullptr; ///< of a table column
    TroDicoCategoryOptions imposed_;        ///< of a category
};

/// A named pattern for columns, such as "Montant". A change to an attribute that it imposes shows
/// in all its columns at once; the other attributes are copied when a column is made.
class TroDicoColumnCategory : public TroBaseDicoColumn {
public:
    explicit TroDicoColumnCategory(TroDicoNamedCollection &collection);

    /// At first everything but a column's role (nullable, key, unique, visible, read-only,
    /// constraint, rich text).
    TroDicoCategoryOptions Options() const { return imposed_; }
    void SetOptions(TroDicoCategoryOptions options) { store(imposed_, options); }

    // The rest of the interface, which nothing in the program calls.

    TroDicoColumnCategories &GetOwnerCategories() const;
};

/// Kept in alphabetical order.
class TroDicoColumnCategories : public DicoCollectionOf<TroDicoColumnCategory> {
public:
    explicit TroDicoColumnCategories(TroCustomDictionary *dictionary);

private:
    void itemsChanged() override;
};

class TroDicoColumn : public TroBaseDicoColumn {
public:
    using TroBaseDicoColumn::TroBaseDicoColumn;

    /// A name that the dictionary doesn't know is kept, and the column reads its own values.
    const QString &ColumnCategoryName() const { return categoryName_; }
    void SetColumnCategoryName(const QString &name);

    bool IsInPrimaryIndex() const;
    TroDicoColumns &GetOwnerColumns() const;
    TroDicoTable *GetTable() const;

    void Assign(const TNamedItem &source) override;

    // The rest of the interface, which nothing in the program calls.

    TroDicoColumnCategory *GetColumnCategory() const;

private:
    friend class TroDicoColumnCategories;
    void linkCategory();

    QString categoryName_;
};

/// The columns of a table, in the order of their declaration.
class TroDicoColumns : public DicoCollectionOf<TroDicoColumn> {
public:
    explicit TroDicoColumns(TroDicoTable *table);

    /// A size or precision of -1 leaves it at 0.
    TroDicoColumn *AddColumn(const QString &name, const QString &description, TroDicoDataType dataType,
                             int size = -1, int precision = -1, bool nullable = true, bool primary = false);
    /// Adds a column of a category. Throws, and adds nothing, when the category is unknown.
    TroDicoColumn *AddColCat(const QString &name, const QString &description, const QString &categoryName);
    TroDicoTable *GetTable() const { return table_; }

private:
    TroDicoTable *table_;
};

/// Accepted characters, or a regular expression, that columns refer to by name.
class TroDicoValidSet : public TroDicoNamedItem {
public:
    using TroDicoNamedItem::TroDicoNamedItem;

    TroDicoValidSetKind Kind() const { return kind_; }
    void SetKind(TroDicoValidSetKind kind) { store(kind_, kind); }
    const QString &Value() const { return value_; }
    void SetValue(const QString &value) { value_ = value; }

private:
    TroDicoValidSetKind kind_ = vskChars;
    QString value_;
};

class TroDicoValidSets : public DicoCollectionOf<TroDicoValidSet> {
public:
    explicit TroDicoValidSets(TroCustomDictionary *dictionary);
};
