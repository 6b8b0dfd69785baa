#pragma once

#include "platform/database/Connection.h"
#include "settlements/third_parties/AccountPlan.h"

namespace accounting {

/// The accounts and journals of the accounting program: the SQLite file Cpta.dic in its folder, with the
/// tables `Compte(Numero, Intitule)` and `Codejal(Code, Libelle, Devise, Type)`.
///
/// The file is only read. One that is missing, damaged or incomplete counts as no chart: nothing here throws
/// or tells the user, and what can't be read is empty.
class TCptDatabase {
public:
    /// Does nothing while that file is open.
    void open(const QString &fileName);
    bool isOpen() const { return connection_.isOpen(); }
    const QString &fileName() const { return fileName_; }

    ChartAnswer find(const QString &account);
    /// Number and name, by number, from the accounts that begin with `first` to those that begin with `last`.
    QList<QVariantList> accounts(const QString &first, const QString &last);
    /// Code, name, currency and type, by code; both limits belong to the range.
    QList<QVariantList> journals(int firstType, int lastType);

private:
    QList<QVariantList> read(const QString &sql, const QVariantList &values);

    Connection connection_;
    QString fileName_;
};

/// That of the open company on this workstation. Each call tries to open it while it isn't open.
TCptDatabase &GetCptDatabase();
void FreeCptDatabase();

} // namespace accounting
