#pragma once

#include "foundation/dictionary/Dictionary.h"

#include <QPointer>

#include <functional>

/// What an update does with user columns that the declaration lacks. Other undeclared columns go in both
/// modes.
enum UpdateMode {
    umKeepUserColumns = 0,  ///< they join the declaration
    umApplyUserColumns = 1, ///< they are dropped, and those whose type changed are made anew, empty
};

/// Links a declared dictionary to a live database, whose structure it mirrors in a second dictionary.
/// This level knows no database; it owns neither dictionary and forgets one that ends. Made with
/// `create<T>()`.
class TroDicoConnector : public TroComponent {
public:
    using TroComponent::TroComponent;

    TroCustomDictionary *Dictionary() const { return dictionary_; }
    void SetDictionary(TroCustomDictionary *dictionary) { dictionary_ = dictionary; }
    TroDictionary *DatabaseDictionary() const { return databaseDictionary_; }
    void SetDatabaseDictionary(TroDictionary *dictionary) { databaseDictionary_ = dictionary; }
    /// Throws when there is no declared dictionary.
    void CheckDictionary() const;

    /// The statement being run, from 1, of so many; -1 and 0 when idle.
    int StepPosition() const { return stepPosition_; }
    int StepCount() const { return stepCount_; }
    virtual void ResetProgress();
    /// Called before each statement, inside the transaction of the script.
    std::function<void(TroDicoConnector &)> OnStep;

    /// Replaces the content of `dictionary` by the live structure.
    virtual void ReadStructure(TroCustomDictionary &dictionary);
    virtual void RefreshDatabaseDictionary();
    /// Gives the database dictionary the prefixes and suffixes of the declared one, and reads the structure
    /// into it.
    void SyncDatabaseDictionary();

    /// Brings the database to the declaration, or throws. The database dictionary must be up to date or empty
    /// before, and needs `SyncDatabaseDictionary` afterwards.
    virtual void UpdateDatabase(UpdateMode mode);
    /// User columns, as "Table.Column", that `umApplyUserColumns` makes anew although their type is the same.
    QStringList RenewedColumns;

    /// The provider's code for a type; -1 when it has none.
    virtual int DataTypeToProviderType(TroDicoDataType) const { return -1; }
    virtual TroDicoDataType ProviderTypeToDataType(int /*providerType*/, int /*size*/) const
    {
        return dtUnknownType;
    }
    virtual QString ProviderTypeName(int /*providerType*/) const { return {}; }

    // The rest of the interface, which nothing in the program calls.

    QString DataTypeToProviderTypeName(TroDicoDataType type) const;

protected:
    virtual void DoStep();
    void setProgress(int position, int count);
    /// The two dictionaries; they throw when one is missing.
    TroCustomDictionary &declared() const;
    TroDictionary &live() const;

private:
    QPointer<TroCustomDictionary> dictionary_;
    QPointer<TroDictionary> databaseDictionary_;
    int stepPosition_ = -1;
    int stepCount_ = 0;
};

/// A connector that works through a script: statements of one or more lines, each ended by a marker line or
/// by a comment line ("--"). What follows the last of these is never run.
class TroDicoConnectorSQL : public TroDicoConnector {
public:
    using TroDicoConnector::TroDicoConnector;

    QStringList &Script() { return script_; }
    const QStringList &Script() const { return script_; }
    const QString &ExecMarker() const { return execMarker_; }
    void SetExecMarker(const QString &marker) { execMarker_ = marker; }
    int CountMarkers() const;

    /// Runs the statements in order; the first failure stops the script and is thrown.
    void ExecuteScript();

    void ResetProgress() override;
    void UpdateDatabase(UpdateMode mode) override;

protected:
    virtual void BeforeExecuteScript() {}
    virtual void ExecuteStatement(const QString &) {}
    /// Also runs after a failure, and must not throw.
    virtual void AfterExecuteScript() {}
    virtual void runStatements();

private:
    bool isMarker(const QString &line) const;

    QStringList script_;
    QString execMarker_ = "go";
};
