#pragma once

// The product purges sales documents and customers' payments. Each customer keeps his balance: what a record
// takes away from it goes into his opening balance, in the savepoint of that record's delete.

#include "foundation/installation/NumberedTexts.h"
#include "maintenance/purge/Purge.h"
#include "platform/values/Currency.h"

#include <QMap>

#include <set>

/// Says that only what has gone to accounting is purged.
inline constexpr TextId OnlyTransferredText{10897};

/// A plug-in whose records count in a customer's balance.
class CustomerRecordsPlugin : public TEpurationPlugin {
public:
    using TEpurationPlugin::TEpurationPlugin;

protected:
    /// Gives the customer's code for the key of a record.
    virtual QString selectOfCustomer() const = 0;
    void BeforeDeleteObject(TAppObjData &record) override;
    void AfterDeleteObject(TAppObjData &record) override;

private:
    QString customer_;
    Currency balance_;
};

class TEpurationPluginDocMvtStock : public CustomerRecordsPlugin {
public:
    using CustomerRecordsPlugin::CustomerRecordsPlugin;

    int ObjectType = -1;
};

class TEpurationPluginDocVen : public TEpurationPluginDocMvtStock {
public:
    TEpurationPluginDocVen(TEpuration &engine, int objectType, TextId caption);

    bool Execute() override;

protected:
    /// Empty, or " AND …".
    virtual QString furtherCondition() const { return {}; }
    QString selectOfCustomer() const override;
};

class TEpurationPluginDocVenDev : public TEpurationPluginDocVen {
public:
    explicit TEpurationPluginDocVenDev(TEpuration &engine);

    std::set<int> States; ///< from 1; quotes in any other stay
    QString GetSummaryText() const override;

protected:
    QString furtherCondition() const override;
};

class TEpurationPluginDocVenCompta : public TEpurationPluginDocVen {
public:
    using TEpurationPluginDocVen::TEpurationPluginDocVen;

    bool OnlyTransferred = true;
    QString GetSummaryText() const override;

protected:
    QString furtherCondition() const override;
};

// clang-format off
struct TEpurationPluginDocVenFac    : TEpurationPluginDocVenCompta { explicit TEpurationPluginDocVenFac(TEpuration &); };
struct TEpurationPluginDocVenAvo    : TEpurationPluginDocVenCompta { explicit TEpurationPluginDocVenAvo(TEpuration &); };
struct TEpurationPluginDocVenFacRec : TEpurationPluginDocVenCompta { explicit TEpurationPluginDocVenFacRec(TEpuration &); };
struct TEpurationPluginDocVenFacAc  : TEpurationPluginDocVenCompta { explicit TEpurationPluginDocVenFacAc(TEpuration &); };
struct TEpurationPluginDocVenAvoAc  : TEpurationPluginDocVenCompta { explicit TEpurationPluginDocVenAvoAc(TEpuration &); };
// clang-format on

class TEpurationPluginFinReglement : public CustomerRecordsPlugin {
public:
    explicit TEpurationPluginFinReglement(TEpuration &engine);

    bool OnlyTransferred = true;
    bool Execute() override;

protected:
    QString selectOfCustomer() const override;
};

class TEpurationVy : public TEpuration {
public:
    explicit TEpurationVy(Steps &steps);

    TEpurationPluginDocVenDev &quotes() const { return *quotes_; }

protected:
    /// Notes all balances before, and makes sure of each afterwards.
    void RunPlugins() override;

private:
    void RegisterPlugins();
    void restoreBalances(const QMap<QString, Currency> &kept);

    TEpurationPluginDocVenDev *quotes_ = nullptr;
};
