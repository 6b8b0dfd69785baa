#pragma once

#include "foundation/ProcessWide.h"

#include <QHash>

/// The tables and columns that the stock engine works on. The engine names them by their roles, in braces:
/// "DELETE FROM {moves} WHERE {move.id}=?".
class TTablesInfo : public Creatable {
public:
    /// `statement` with the name of each role in its place. An unknown role is a bug.
    QString sql(const QString &statement) const;

protected:
    void opening() override;
    virtual QHash<QString, QString> InitNames() const = 0;

private:
    QHash<QString, QString> names_;
    mutable QHash<QString, QString> statements_;
};

/// Of the class that was registered at its first use.
const TTablesInfo &GetTablesInfo();

template <class T>
void RegisterTablesInfoClass()
{
    ProcessWide<TTablesInfo>::setClass<T>();
}

inline QString stockSQL(const QString &statement)
{
    return GetTablesInfo().sql(statement);
}
