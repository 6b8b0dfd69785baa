#include "documents/trade/CancelledDeposits.h"

#include "documents/trade/Deposits.h"
#include "documents/trade/Purging.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TradeDocument.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

void warnOfCancelledDeposit(const TVyPceAchVte &document, int deposit)
{
    const TVyTreeListAcomptes &attached = document.Acomptes();
    const StoredDocuments documents(document.side());
    for (const QVariantList &credit : documents.rows("veID,veNumero", "veIDPrec=? AND veType=?",
                                                     {deposit, int(DocType::DepositCreditNote)})) {
        if (!attached.FindNode(valueAs<int>(credit[0])))
            showWarning(Format(tr("L'acompte %s a été annulé par l'avoir %s, mais cette pièce le déduit. "
                                  "Affectez-lui aussi cet avoir, ou retirez l'acompte."),
                               attached.FindNode(deposit)->deposit.number, valueAs<QString>(credit[1])));
    }
    if (valueAs<int>(documents.value("veIDNext", deposit)) == PurgedDocument)
        showWarning(Format(tr("L'acompte %s a été annulé par un avoir, épuré depuis, mais cette pièce le "
                              "déduit. Retirez l'acompte."),
                           attached.FindNode(deposit)->deposit.number));
}

void warnOfCancelledDeposits(const TVyPceAchVte &document)
{
    for (const Deposit &deposit : document.Acomptes().deposits())
        warnOfCancelledDeposit(document, deposit.key);
}

void warnOfCreditedDeposit(const TVyPceAchVte &deposit, const TVyPceAchVte &creditNote)
{
    if (const QString deducting = deposit.header("veDocLink").text(); !deducting.isEmpty())
        showWarning(
            Format(tr("L'acompte %s reste déduit des pièces suivantes. Affectez-leur aussi l'avoir %s, ou "
                      "retirez l'acompte."),
                   deposit.pe().Numero.text(), creditNote.pe().Numero.text()) +
            "\n\n" + deducting);
}
