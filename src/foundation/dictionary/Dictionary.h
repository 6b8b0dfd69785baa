#pragma once

#include "foundation/dictionary/DictionaryTables.h"

class IniFile;

/// A whole schema as objects: tables, views, procedures, column categories and valid sets.
///
/// Made with `create<T>()`, which runs the hooks in which a subclass declares its schema. Look-ups
/// ignore case and give null for what is missing; names keep their declared spelling. Tables,
/// columns and indexes that users add are told from the declared ones by their names.
class TroCustomDictionary : public TroComponent {
public:
    using TroComponent::TroComponent;

    TroDicoTables &Tables() { return tables_; }
    const TroDicoTables &Tables() const { return tables_; }
    TroDicoColumnCategories &ColumnCategories() { return categories_; }
    const TroDicoColumnCategories &ColumnCategories() const { return categories_; }
    TroDicoViews &Views() { return views_; }
    const TroDicoViews &Views() const { return views_; }
    TroDicoProcedures &Procedures() { return procedures_; }
    const TroDicoProcedures &Procedures() const { return procedures_; }
    TroDicoValidSets &ValidSets() { return validSets_; }
    const TroDicoValidSets &ValidSets() const { return validSets_; }

    TroDicoTable *FindTable(const QString &name) const { return tables_.Find(name); }
    TroDicoColumn *FindColumn(const QString &tableName, const QString &columnName) const;
    /// Empty for an unknown table.
    QString GetTablePrefix(const QString &tableName) const;
    bool IsMultiBasesTable(const QString &tableName) const;

    /// A decimal number such as "1.0191"; anything else throws and changes nothing.
    const QString &Version() const { return version_; }
    void SetVersion(const QString &version);
    /// Rises when the structure changes within one version.
    int Level() const { return level_; }
    void SetLevel(int level) { store(level_, level); }
    TroDicoOptions Options() const { return options_; }
    void SetOptions(TroDicoOptions options) { store(options_, options); }
    const QString &VersionTable() const { return versionTable_; }
    void SetVersionTable(const QString &name) { store(versionTable_, name); }
    const QString &FileName() const { return fileName_; }
    void SetFileName(const QString &name) { fileName_ = name; }
    const QString &KeyPrefix() const { return keyPrefix_; }
    void SetKeyPrefix(const QString &prefix) { keyPrefix_ = prefix; }

    /// Set by every change to the dictionary or to anything in it.
    bool IsDirty() const { return dirty_; }
    void SetIsDirty(bool dirty) { dirty_ = dirty; }

    /// No table, view or procedure; categories and valid sets don't count.
    bool IsEmpty() const;
    virtual bool IsValid() const { return true; }
    /// Removes all but the valid sets.
    void Clear();
    /// Copies the options, user prefixes, version and version table, and the categories, tables
    /// (without their keys), procedures and views.
    void Assign(const TroCustomDictionary &source);
    virtual void BeginUpdate();
    virtual void EndUpdate();

    // A user's object is one whose name begins with the prefix or ends with the suffix.
    const QString &UserTablePrefix() const { return userTables_.prefix; }
    void SetUserTablePrefix(const QString &prefix) { store(userTables_.prefix, prefix); }
    const QString &UserTableSuffix() const { return userTables_.suffix; }
    void SetUserTableSuffix(const QString &suffix) { store(userTables_.suffix, suffix); }
    bool IsUserTableName(const QString &name) const { return userTables_.matches(name); }
    const QString &UserColumnPrefix() const { return userColumns_.prefix; }
    void SetUserColumnPrefix(const QString &prefix) { store(userColumns_.prefix, prefix); }
    const QString &UserColumnSuffix() const { return userColumns_.suffix; }
    void SetUserColumnSuffix(const QString &suffix) { store(userColumns_.suffix, suffix); }
    bool IsUserColumnName(const QString &name) const { return userColumns_.matches(name); }
    const QString &UserIndexPrefix() const { return userIndexes_.prefix; }
    void SetUserIndexPrefix(const QString &prefix) { store(userIndexes_.prefix, prefix); }
    const QString &UserIndexSuffix() const { return userIndexes_.suffix; }
    void SetUserIndexSuffix(const QString &suffix) { store(userIndexes_.suffix, suffix); }
    bool IsUserIndexName(const QString &name) const { return userIndexes_.matches(name); }

    /// Writes each user column as a section "OBJ1", "OBJ2"…
    void SaveUserColumns(IniFile &ini) const;
    QString GetUserColumnsText() const;
    /// Adds or overwrites the columns of the sections, up to the first missing number. It never
    /// fails: a bad value takes its default, and a section is skipped when its table is unknown or
    /// its name is anything but a user-column name of letters, digits and "_".
    void LoadUserColumns(const IniFile &ini);
    void LoadUserColumnsText(const QString &text);
    /// Copies the user tables, columns and indexes of `source` that this dictionary lacks.
    void MergeUserObjects(const TroCustomDictionary &source);
    void RemoveUserObjects();

    QString GetAboutName() const override { return "Dictionary"; }
    QString GetAboutVersion() const override { return "1.0"; }

    // The rest of the interface, which nothing in the program calls.

    /// Says that the content has just been read and is therefore unchanged.
    void Loaded() { dirty_ = false; }

protected:
    void opening() override;

    // The declaration hooks, in the order in which they run.
    virtual void BuildSettings() {}
    virtual void DeclareColumnCategories() {}
    virtual void DeclareTables() {}
    virtual void AfterDeclareTables() {}
    virtual void AfterDeclareAll() {}

private:
    struct UserNames {
        QString prefix;
        QString suffix;
        bool matches(const QString &name) const;
    };

    template <class T>
    void store(T &field, const T &value)
    {
        dirty_ = dirty_ || field != value;
        field = value;
    }

    QString version_;
    int level_ = 0;
    TroDicoOptions options_ = doDataTypeConversion;
    QString versionTable_;
    QString fileName_;
    QString keyPrefix_;
    UserNames userTables_;
    UserNames userColumns_;
    UserNames userIndexes_;
    bool dirty_ = false;

    // Columns point to categories, so the tables come later and end first.
    TroDicoValidSets validSets_{this};
    TroDicoColumnCategories categories_{this};
    TroDicoTables tables_{this};
    TroDicoViews views_{this};
    TroDicoProcedures procedures_{this};
};

/// A dictionary that declares nothing itself, such as the image of a live database.
class TroDictionary : public TroCustomDictionary {
public:
    using TroCustomDictionary::TroCustomDictionary;
};
