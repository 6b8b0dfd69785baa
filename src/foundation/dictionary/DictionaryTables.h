#pragma once

#include "foundation/dictionary/DictionaryColumns.h"

#include <QVariant>

// The standard columns of a table are named by its prefix and one of these.
inline constexpr char CreaDateSuffix[] = "CreaDate";
inline constexpr char ModiDateSuffix[] = "ModiDate";
inline constexpr char CreaUserSuffix[] = "CreaUser";
inline constexpr char ModiUserSuffix[] = "ModiUser";
inline constexpr char BaseIDSuffix[] = "BaseID";
inline constexpr char EditCounterSuffix[] = "EditCntr";

/// Begins the name of an index that only serves speed. The schema update creates such an index
/// where it is missing, and leaves alone those that it finds, unless a declared one begins like them.
inline constexpr char SpeedIndexPrefix[] = "ix_";

/// Its name is that of a column of the table.
class TroDicoIndexColumn : public TroDicoNamedItem {
public:
    using TroDicoNamedItem::TroDicoNamedItem;

    TroDicoSortOrder SortOrder() const { return sortOrder_; }
    void SetSortOrder(TroDicoSortOrder order) { store(sortOrder_, order); }
    void Assign(const TNamedItem &source) override;

private:
    TroDicoSortOrder sortOrder_ = TroDicoSortOrder::soAscending;
};

class TroDicoIndexColumns : public DicoCollectionOf<TroDicoIndexColumn> {
public:
    explicit TroDicoIndexColumns(TroCustomDictionary *dictionary);
};

/// An index of a table. A primary index is always unique.
class TroDicoIndex : public TroDicoNamedItem {
public:
    using TroDicoNamedItem::TroDicoNamedItem;

    bool Primary() const { return primary_; }
    void SetPrimary(bool primary);
    bool Unique() const { return unique_; }
    void SetUnique(bool unique) { store(unique_, unique || primary_); }
    const QString &Expression() const { return expression_; }
    void SetExpression(const QString &expression) { store(expression_, expression); }
    const QString &Filter() const { return filter_; }
    void SetFilter(const QString &filter) { store(filter_, filter); }
    const QString &Description() const { return description_; }
    void SetDescription(const QString &description) { store(description_, description); }

    TroDicoIndexColumns &Columns() { return columns_; }
    const TroDicoIndexColumns &Columns() const { return columns_; }
    TroDicoIndexColumn *ColumnByName(const QString &name) const { return columns_.Find(name); }

    bool IsUserIndex() const;
    bool isSpeedIndex() const;
    /// Copies all but `Filter` and `CaseSensitive`.
    void Assign(const TNamedItem &source) override;

    // The rest of the interface, which nothing in the program calls.

    bool CaseSensitive() const { return caseSensitive_; }
    void SetCaseSensitive(bool caseSensitive) { caseSensitive_ = caseSensitive; }

private:
    bool primary_ = false;
    bool unique_ = false;
    bool caseSensitive_ = false;
    QString expression_;
    QString filter_;
    QString description_;
    TroDicoIndexColumns columns_{GetDictionary()};
};

class TroDicoIndexes : public DicoCollectionOf<TroDicoIndex> {
public:
    explicit TroDicoIndexes(TroCustomDictionary *dictionary);
};

class TroDicoKeyColumns;

/// Pairs the column of this name with a column of the related table.
class TroDicoKeyColumn : public TroDicoNamedItem {
public:
    explicit TroDicoKeyColumn(TroDicoNamedCollection &collection);

    const QString &RelatedColumnName() const { return relatedColumnName_; }
    void SetRelatedColumnName(const QString &name) { store(relatedColumnName_, name); }
    /// A fixed value of the relation; Null when there is none.
    const QVariant &RelatedValue() const { return relatedValue_; }
    void SetRelatedValue(const QVariant &value) { store(relatedValue_, value); }

    void Assign(const TNamedItem &source) override;

    // The rest of the interface, which nothing in the program calls.

    TroDicoKeyColumns &GetOwnerKeyColumns() const;

private:
    QString relatedColumnName_;
    QVariant relatedValue_;
};

class TroDicoKeyColumns : public DicoCollectionOf<TroDicoKeyColumn> {
public:
    explicit TroDicoKeyColumns(TroCustomDictionary *dictionary);
};

/// How a table joins another. Lists and reports follow keys; the database knows nothing of them.
class TroDicoKey : public TroDicoNamedItem {
public:
    using TroDicoNamedItem::TroDicoNamedItem;

    TroDicoKeyType KeyType() const { return keyType_; }
    void SetKeyType(TroDicoKeyType type) { store(keyType_, type); }
    const QString &RelatedTableName() const { return relatedTableName_; }
    void SetRelatedTableName(const QString &name) { store(relatedTableName_, name); }

    TroDicoKeyColumns &Columns() { return columns_; }
    const TroDicoKeyColumns &Columns() const { return columns_; }
    TroDicoKeyColumn *ColumnByName(const QString &name) const { return columns_.Find(name); }

    void Assign(const TNamedItem &source) override;

private:
    TroDicoKeyType keyType_ = ktForeign;
    QString relatedTableName_;
    TroDicoKeyColumns columns_{GetDictionary()};
};

class TroDicoKeys : public DicoCollectionOf<TroDicoKey> {
public:
    explicit TroDicoKeys(TroCustomDictionary *dictionary);
};

class TroDicoTable : public TroDicoNamedItem {
public:
    using TroDicoNamedItem::TroDicoNamedItem;

    const QString &Description() const { return description_; }
    void SetDescription(const QString &description) { store(description_, description); }
    /// The two letters that begin the names of its columns.
    const QString &Prefix() const { return prefix_; }
    void SetPrefix(const QString &prefix) { prefix_ = prefix; }
    TroDicoTableOptions Options() const { return options_; }
    void SetOptions(TroDicoTableOptions options) { store(options_, options); }
    bool System() const { return system_; }
    void SetSystem(bool system) { system_ = system; }
    /// A disabled table exists in the database but is offered nowhere.
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled) { store(enabled_, enabled); }

    TroDicoColumns &Columns() { return columns_; }
    const TroDicoColumns &Columns() const { return columns_; }
    TroDicoIndexes &Indexes() { return indexes_; }
    const TroDicoIndexes &Indexes() const { return indexes_; }
    TroDicoKeys &Keys() { return keys_; }
    const TroDicoKeys &Keys() const { return keys_; }

    TroDicoColumn *ColumnByName(const QString &name) const { return columns_.Find(name); }
    TroDicoIndex *IndexByName(const QString &name) const { return indexes_.Find(name); }
    TroDicoKey *KeyByName(const QString &name) const { return keys_.Find(name); }
    /// Null when the table has none.
    TroDicoIndex *primaryIndex() const;

    /// The description, or the name when there is none.
    QString GetCaption() const;
    bool IsUserTable() const;
    /// Copies all but the keys and `Enabled`.
    void Assign(const TNamedItem &source) override;

    // The rest of the interface, which nothing in the program calls.

    bool GetEnabled() const { return enabled_; }

private:
    QString description_;
    QString prefix_;
    TroDicoTableOptions options_;
    bool system_ = false;
    bool enabled_ = true;
    TroDicoColumns columns_{this};
    TroDicoIndexes indexes_{GetDictionary()};
    TroDicoKeys keys_{GetDictionary()};
};

/// The tables of a dictionary, in the order of their declaration.
class TroDicoTables : public DicoCollectionOf<TroDicoTable> {
public:
    explicit TroDicoTables(TroCustomDictionary *dictionary);

    /// An update of the tables covers their columns, indexes and keys.
    void BeginUpdate() override;
    void EndUpdate() override;
};

/// What views and procedures have in common: a named SQL text.
class DicoDefinition : public TroDicoNamedItem {
public:
    using TroDicoNamedItem::TroDicoNamedItem;

    const QString &Description() const { return description_; }
    void SetDescription(const QString &description) { store(description_, description); }
    bool System() const { return system_; }
    void SetSystem(bool system) { store(system_, system); }
    const QStringList &Definition() const { return definition_; }
    void SetDefinition(const QStringList &lines) { definition_ = lines; }

    /// Copies all but the description.
    void Assign(const TNamedItem &source) override;

private:
    QString description_;
    bool system_ = false;
    QStringList definition_;
};

class TroDicoView : public DicoDefinition {
public:
    using DicoDefinition::DicoDefinition;
};

class TroDicoViews : public DicoCollectionOf<TroDicoView> {
public:
    explicit TroDicoViews(TroCustomDictionary *dictionary);
};

class TroDicoProcedure : public DicoDefinition {
public:
    using DicoDefinition::DicoDefinition;
};

class TroDicoProcedures : public DicoCollectionOf<TroDicoProcedure> {
public:
    explicit TroDicoProcedures(TroCustomDictionary *dictionary);
};
