#include "maintenance/purge/ProductPurge.h"

#include "business/RecordTypes.h"
#include "business/company/QuoteStates.h"
#include "business/objects/BusinessObject.h"
#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/company/ProductRepairs.h"
#include "pictures/Pictures.h"
#include "settlements/third_parties/Balances.h"

namespace {

constexpr TextId SalesDocuments{10896};
constexpr TextId TransferredOrNot{10898};
constexpr TextId SummaryOfDocuments{10899};
constexpr TextId SummaryOfQuotes{10900};
constexpr TextId CreditNotes{10902};
constexpr TextId DepositCreditNotes{10903};
constexpr TextId Quotes{10904};
constexpr TextId Invoices{10905};
constexpr TextId DepositInvoices{10906};
constexpr TextId CorrectiveInvoices{10907};
constexpr TextId Settlements{10908};
constexpr TextId CustomerPayments{10909};
constexpr TextId RestoringBalances{10910};
constexpr TextId ReadingBalances{10911};

constexpr int CustomersBetweenReports = 10;

QMap<QString, Currency> customerBalances()
{
    QMap<QString, Currency> balances;
    for (Rows row = GetAppDatabase().query("SELECT clID, clSolde FROM Client"); row.next();)
        balances.insert(row.text(0), row.money(1));
    return balances;
}

/// Not through the customer's object: an old record that today's rules would refuse keeps its balance too.
void restoreBalance(const QString &customer, Currency kept)
{
    TAppDatabase &database = GetAppDatabase();
    if (const Currency lost = kept - storedBalance(database, salesSide(), customer); !lost.isZero())
        database.execute("UPDATE Client SET clSolde=?, clSoldeInit=" + SQLRound("COALESCE(clSoldeInit,0)+?") +
                             " WHERE clID=?",
                         {toValue(kept), toValue(lost), customer});
}

QString transferredIf(bool only, const QString &column)
{
    return only ? " AND (" + column + " <> " + SQLBoolToStr(false) + ')' : QString();
}

} // namespace

void CustomerRecordsPlugin::BeforeDeleteObject(TAppObjData &record)
{
    customer_ = valueAs<QString>(GetAppDatabase().value(selectOfCustomer(), {record.GetKeyValue()}));
    balance_ = storedBalance(GetAppDatabase(), salesSide(), customer_);
}

void CustomerRecordsPlugin::AfterDeleteObject(TAppObjData &)
{
    restoreBalance(customer_, balance_);
}

// Sales documents

TEpurationPluginDocVen::TEpurationPluginDocVen(TEpuration &engine, int objectType, TextId caption)
    : TEpurationPluginDocMvtStock(engine)
{
    GroupCaption = LoadText(SalesDocuments);
    ImageIndex = Picture::PceVte;
    Caption = LoadText(caption);
    ObjectType = objectType;
}

bool TEpurationPluginDocVen::Execute()
{
    // The newest first, since a document stays while one that was made from it exists.
    return DeleteByQuery(ObjectType, "SELECT veID FROM PceVenEnt WHERE " + upToLimit("veDate") +
                                         " AND (veType = " + SQLIntToStr(ObjectType) + ')' +
                                         furtherCondition() + " ORDER BY veDate DESC, veID DESC");
}

QString TEpurationPluginDocVen::selectOfCustomer() const
{
    return "SELECT veTiersID FROM PceVenEnt WHERE veID=?";
}

TEpurationPluginDocVenDev::TEpurationPluginDocVenDev(TEpuration &engine)
    : TEpurationPluginDocVen(engine, DocType::SalesQuote, Quotes)
{
}

QString TEpurationPluginDocVenDev::GetSummaryText() const
{
    QStringList names;
    for (const int state : States)
        names << nameOfQuoteState(state);
    return FormatText(SummaryOfQuotes, GroupCaption, Caption, names.join(", "));
}

QString TEpurationPluginDocVenDev::furtherCondition() const
{
    QStringList states;
    for (const int state : States)
        states << SQLIntToStr(state);
    return " AND (veEtat IN (" + (states.isEmpty() ? "NULL" : states.join(',')) + "))";
}

QString TEpurationPluginDocVenCompta::GetSummaryText() const
{
    return FormatText(SummaryOfDocuments, GroupCaption, Caption,
                      LoadText(OnlyTransferred ? OnlyTransferredText : TransferredOrNot));
}

QString TEpurationPluginDocVenCompta::furtherCondition() const
{
    return transferredIf(OnlyTransferred, "veTransCpta");
}

// clang-format off
TEpurationPluginDocVenFac::TEpurationPluginDocVenFac(TEpuration &engine)
    : TEpurationPluginDocVenCompta(engine, DocType::SalesInvoice, Invoices) {}
TEpurationPluginDocVenAvo::TEpurationPluginDocVenAvo(TEpuration &engine)
    : TEpurationPluginDocVenCompta(engine, DocType::SalesCreditNote, CreditNotes) {}
TEpurationPluginDocVenFacRec::TEpurationPluginDocVenFacRec(TEpuration &engine)
    : TEpurationPluginDocVenCompta(engine, DocType::SalesCorrective, CorrectiveInvoices) {}
TEpurationPluginDocVenFacAc::TEpurationPluginDocVenFacAc(TEpuration &engine)
    : TEpurationPluginDocVenCompta(engine, DocType::DepositInvoice, DepositInvoices) {}
TEpurationPluginDocVenAvoAc::TEpurationPluginDocVenAvoAc(TEpuration &engine)
    : TEpurationPluginDocVenCompta(engine, DocType::DepositCreditNote, DepositCreditNotes) {}
// clang-format on

// Payments

TEpurationPluginFinReglement::TEpurationPluginFinReglement(TEpuration &engine) : CustomerRecordsPlugin(engine)
{
    GroupCaption = LoadText(Settlements);
    ImageIndex = Picture::Reglement;
    Caption = LoadText(CustomerPayments);
}

bool TEpurationPluginFinReglement::Execute()
{
    return DeleteByQuery(RecordType::CustomerPayment,
                         "SELECT rgID FROM Reglement WHERE " + upToLimit("rgDate") +
                             " AND (rgType = " + SQLTextLiteral(salesSide().paymentType) + ')' +
                             transferredIf(OnlyTransferred, "rgTrans"));
}

QString TEpurationPluginFinReglement::selectOfCustomer() const
{
    return "SELECT rgTiersID FROM Reglement WHERE rgID=?";
}

// The engine

TEpurationVy::TEpurationVy(Steps &steps) : TEpuration(steps)
{
    RegisterPlugins();
}

void TEpurationVy::RegisterPlugins()
{
    quotes_ = &AddPlugin<TEpurationPluginDocVenDev>(3);
    AddPlugin<TEpurationPluginDocVenFac>(2);
    AddPlugin<TEpurationPluginDocVenAvo>(1);
    AddPlugin<TEpurationPluginDocVenFacRec>(0);
    AddPlugin<TEpurationPluginDocVenFacAc>(5);
    AddPlugin<TEpurationPluginDocVenAvoAc>(4);
    AddPlugin<TEpurationPluginFinReglement>(6);
}

void TEpurationVy::RunPlugins()
{
    steps().begin(LoadText(ReadingBalances));
    const QMap<QString, Currency> kept = customerBalances();
    steps().end(true);
    noteNumbersUpTo(GetAppDatabase(), DateLimit());
    TEpuration::RunPlugins();
    steps().begin(FormatText(RestoringBalances, 0, int(kept.size())));
    steps().end(guarded([&] { restoreBalances(kept); }));
}

void TEpurationVy::restoreBalances(const QMap<QString, Currency> &kept)
{
    const QMap<QString, Currency> present = customerBalances();
    int done = 0;
    for (const auto &[customer, balance] : kept.asKeyValueRange()) {
        if (present.value(customer) != balance)
            restoreBalance(customer, balance);
        if (++done % CustomersBetweenReports == 0 || done == kept.size())
            steps().reword(FormatText(RestoringBalances, done, int(kept.size())));
    }
}
