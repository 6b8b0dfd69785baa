#include "documents/trade/RemittedDebits.h"

#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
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

bool acceptsSecondDebit(const QStringList &warnings, const QString &question, bool silent)
{
    if (warnings.isEmpty())
        return true;
    if (silent || Uninterrupted::isActive())
        throw Error(warnings.join('\n'));
    return confirm(warnings.join('\n') + "\n\n" + question, Answer::No);
}
