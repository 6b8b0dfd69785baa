#pragma once

#include "business/objects/BusinessObject.h"

/// A business object over a name/value table: each declared parameter is one row, kept as storage text, and
/// may be one for each user, workstation or company base. A subclass names the table and its columns in
/// `BindTable` and calls `AddParam` in `DeclareFields`.
///
/// A parameter without a row has its default. A save writes only what has changed, all or nothing; the lock
/// stays until a save succeeds or the edit is given up.
class TAppObjDBFlat : public TAppObjData {
public:
    explicit TAppObjDBFlat(QObject *owner = nullptr);

    QString TableName;
    /// The column of the names.
    const QString &GetKeyColumn() const { return KeyFields; }
    void SetKeyColumn(const QString &column) { KeyFields = column; }
    QString ValueColumn;
    /// Each is empty when the table has no such column.
    QString UserColumn;
    QString WorkstationColumn;
    QString BaseColumn;
    /// The names that are kept apart by these columns, as ";" lists.
    QString UserParams;
    QString WorkstationParams;
    QString BaseParams;
    int BaseID = -1; ///< the base that is read and written; -1 for the present one

    bool LockSettings = false; ///< an edit takes the application lock, not that of the table
    QString LockedMessage;     ///< refuses that while others are connected; empty tries the lock all the same
    QStringList ResetList;     ///< names that lose their row, and take their default, at the next save

    /// With a category, the field takes its attributes, the type among them; an unknown one throws.
    TAppObjField &AddParam(const QString &name, const QString &caption, const QString &category,
                           VarType type);
    TAppObjField &AddParamDefault(const QString &name, const QString &caption, const QString &category,
                                  VarType type, const QVariant &defaultValue);

    bool LockRecord() override;
    bool UnlockRecord() override;

protected:
    Connection *connection() const override;
    bool DoLoad() override;
    bool DoWrite() override;
    bool RestoreValues() override;

private:
    /// One of the columns that keep rows of the same name apart.
    struct Scope {
        QString column;
        QString names;
        QVariant own;     ///< this user, workstation or base
        QVariant general; ///< what the rows of all other names hold
        bool covers(const QString &name) const;
    };
    QList<Scope> scopes() const;
    bool writeParam(const TAppObjField &field, const QList<Scope> &scopes);
    bool lockApplication();

    enum class Lock { None, Table, Application } lock_ = Lock::None;
};
