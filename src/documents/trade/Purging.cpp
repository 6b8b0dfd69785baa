#include "documents/trade/Purging.h"

#include "documents/trade/Deposits.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "settlements/TradeSide.h"

namespace {

int linkOf(const Deposit &deposit, QLatin1String column)
{
    return deposit.links[size_t(std::ranges::find(DepositLink::All, column) - DepositLink::All.begin())];
}

void dropDeposit(int holder, QLatin1String link, int depositKey)
{
    const auto deposits = create<TVyTreeListAcomptes>();
    deposits->DeclareColumns(link);
    deposits->LoadAcomptes(holder);
    deposits->Delete(deposits->FindNode(depositKey));

    const StoredDocuments documents(salesSide());
    const Currency own = deposits->GetTotalTTC(), earlier = deposits->GetTotalTTCPrev();
    const auto total = valueAs<Currency>(documents.value("veMontTTC", holder));
    documents.mark(holder, {{"veAcompte", toValue(own)},
                            {"veAcomptePr", toValue(earlier)},
                            {"veNetPayer", toValue(total - own - earlier)},
                            {"veHasAcompte", deposits->Count() > 0}});
}

} // namespace

void leaveStockMoves(const TVyPceAchVte &document)
{
    GetAppDatabase().execute("UPDATE StockMvmts SET smpeID=?,smplID=? WHERE smpeType=? AND smpeID=?",
                             {NoDocument, NoDocument, document.GetSideLetter(), document.key()});
}

void leaveLinks(const TVyPceAchVte &document)
{
    const StoredDocuments documents(document.side());
    const int key = document.key(), source = document.pe().IDPrec.integer(NoDocument);
    const auto replace = [&](const QString &link, const QString &among = {},
                             const QVariantList &values = {}) {
        for (const QVariantList &row :
             documents.rows("veID", link + "=?" + among, QVariantList{key} + values))
            documents.mark(valueAs<int>(row[0]), {{link, PurgedDocument}});
    };

    // No index has this link, which only the corrected invoice and its credit note hold.
    if (document.kind().is(DocRole::Corrective))
        replace("veIDFactRect", " AND (veIDNext=? OR veID=? OR veIDPrec=?)", {key, source, source});
    GetAppDatabase().execute(document.side().sql("UPDATE PceVenFact SET vfveID=? WHERE vfveID=?"),
                             {PurgedDocument, key});
    GetAppDatabase().execute(
        document.side().sql(
            "DELETE FROM PceVenFact WHERE vfvlID IN (SELECT vlID FROM PceVenLig WHERE vlveID=?)"),
        {key});
    replace("veIDNext");
    replace("veIDPrec");
    for (const Deposit &deposit : document.Acomptes().deposits())
        documents.mark(deposit.key, {{document.GetLinkAcField(), PurgedDocument}});

    // An order doesn't name the invoice of a part of it, and must still know that there was one.
    if (document.kind().is(DocRole::Invoice) && source >= 0)
        documents.mark(source, {{"veIDNext", PurgedDocument}}, "veType=? AND COALESCE(veIDNext,-1)=-1",
                       {typeOfRole(document, DocRole::Order)});
}

bool isSpentDeposit(int key)
{
    const std::optional<Deposit> deposit = Deposit::read(key);
    return deposit && linkOf(*deposit, DepositLink::Invoice) == PurgedDocument;
}

void leaveOrderAndNote(int depositKey)
{
    const std::optional<Deposit> deposit = Deposit::read(depositKey);
    for (const QLatin1String link : {DepositLink::Order, DepositLink::DeliveryNote}) {
        if (deposit && linkOf(*deposit, link) >= 0)
            dropDeposit(linkOf(*deposit, link), link, depositKey);
    }
}
