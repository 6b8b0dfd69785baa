#include "documents/trade/RemittedDebits.h"

#include "business/company/ProductParameters.h"
#include "documents/trade/CreditPayments.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/payments/ProductPayments.h"

namespace {

bool hasOpenDueDate(int document, const char *state)
{
    return valueAs<int>(GetAppDatabase().value(
               "SELECT COUNT(*) FROM Echeance WHERE ehIDDoc=? AND ehType=? AND ehEtat=? AND ehSoldee=?",
               {document, false, QString(state), false})) > 0;
}

/// What is still open of it though its receipt has been paid. Without that payment the bank may bring it yet.
Currency openBesideReceipt(int document)
{
    if (document == NoDocument)
        return {};
    const QString sql = "SELECT " + SQLSum("ehSoldeDu") +
                        " FROM Echeance WHERE ehIDDoc=? AND ehType=? AND ehEtat=? AND ehSoldee=? AND EXISTS "
                        "(SELECT egID FROM EchReg INNER JOIN Reglement ON rgID=egrgID WHERE egehID=ehID AND "
                        "rgTypeReg=?)";
    return valueAs<Currency>(GetAppDatabase().value(
        sql, {document, false, QString(DueState::Transmitted), false, QString(Means::Receipt)}));
}

} // namespace

QString secondDebitWarning(QDate date, Currency amount)
{
    return Format(tr("L'échéance du %s, de %n %s, a déjà été transmise à la banque. Celle "
                     "qui la remplace pourrait être prélevée une seconde fois."),
                  formatDate(date), amount, GetAppParamsVy().GetCurrencySymbol());
}

QStringList secondDebitWarnings(int document)
{
    QStringList warnings;
    for (const QVariantList &due :
         GetAppDatabase().rows("SELECT ehDate,ehMontant FROM Echeance WHERE ehIDDoc=? AND ehType=? AND "
                               "ehEtat=? ORDER BY ehDate,ehID",
                               {document, false, QString(DueState::Transmitted)}))
        warnings << secondDebitWarning(valueAs<QDate>(due[0]), valueAs<Currency>(due[1]));
    return warnings;
}

bool awaitsDebit(int document)
{
    return hasOpenDueDate(document, DueState::InRemittance);
}

bool isAtBank(int document)
{
    return hasOpenDueDate(document, DueState::Transmitted);
}

OpenedBesideReceipt::OpenedBesideReceipt(const TVyPceAchVte &creditNote)
    : invoice_(creditNote.IsVente() ? cancelledBy(creditNote) : NoDocument),
      before_(openBesideReceipt(invoice_))
{
}

void OpenedBesideReceipt::tell() const
{
    const Currency opened = openBesideReceipt(invoice_) - before_;
    if (opened <= 0)
        return;
    const QVariant number = GetAppDatabase().value("SELECT veNumero FROM PceVenEnt WHERE veID=?", {invoice_});
    const QString text = Format(tr("%n %s de la facture %s sont de nouveau dus. Son échéance a déjà été "
                                   "transmise à la banque : ils ne seront ni dans une autre remise ni dans "
                                   "une relance, et sont à régler à part."),
                                opened, GetAppParamsVy().GetCurrencySymbol(), valueAs<QString>(number));
    GetAppDatabase().GetConnection().afterCommit([text] { showWarning(text); });
}

bool acceptsSecondDebit(const QStringList &warnings, const QString &question, bool silent)
{
    if (warnings.isEmpty())
        return true;
    if (silent || Uninterrupted::isActive())
        throw Error(warnings.join('\n'));
    return confirm(warnings.join('\n') + "\n\n" + question, Answer::No);
}
