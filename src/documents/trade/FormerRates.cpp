#include "documents/trade/FormerRates.h"

#include "documents/arithmetic/PricesAndRates.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TradeDocument.h"
#include "platform/values/Clock.h"

FormerRates formerRatesOf(const TVyPceAchVte &document)
{
    FormerRates former;
    for (const TRecapTVAItem &item : document.Recap()) {
        const TaxRates present{TTva().GetRate(item.code), TTva().GetRateRE(item.code)};
        if (item.rates.vat != present.vat || (document.UseRE() && item.rates.surcharge != present.surcharge))
            (present.vat == 0 ? former.emptiedCodes : former.codes) << item.code;
    }
    return former;
}

bool needsPresentRates(const TVyPceAchVte &document)
{
    using enum DocRole;
    const QDate now = today();
    if (document.kind().is(ReturnNote, Corrective, CreditNote, DepositCreditNote) ||
        document.pe().Date.date() < QDate(now.year(), now.month(), 1))
        return false;
    const QVariant source =
        StoredDocuments(document.side()).value("veType", document.pe().IDPrec.integer(NoDocument));
    return !TVyPceAchVte::isOfRole(valueAs<int>(source), DeliveryNote);
}
