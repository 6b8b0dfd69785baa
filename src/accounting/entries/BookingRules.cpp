#include "accounting/entries/BookingRules.h"

#include "business/company/ProductParameters.h"
#include "foundation/tools/TextTools.h"
#include "settlements/payments/ProductPayments.h"

namespace accounting {

namespace {

const QString FillGeneralAccounts = "cpFillVteAchWithZeros";

/// The first of those parameters that isn't empty.
QString account(const QStringList &parameters, const QString &fallback,
                const QString &fillParameter = FillGeneralAccounts)
{
    for (const QString &name : parameters) {
        if (const QString number = GetAppParams().text(name); !number.isEmpty())
            return FillAccountWithZeros(number, fillParameter);
    }
    return FillAccountWithZeros(fallback, fillParameter);
}

QString thirdPartyDefault(const TVyReglement &payment)
{
    return account({payment.GetTiersAccountKey()}, payment.GetTiersAccountDefault(),
                   TVyReglement::GetFillTiersKey());
}

// clang-format off
SideRules salesRules(LineMode mode)
{
    SideRules rules{.journal      = GetAppParams().text("cpJrlVte"),
                    .thirdParty   = thirdPartyDefault(*create<TVyReglementClient>()),
                    .discount     = account({"cpCpteVeRem"}, "709"),
                    .earlyPayment = account({"cpCpteVeDPP"}, "665"),
                    .withholding  = account({"cpCpteVeIRPF"}, "473"),
                    .byCode       = {}};
    const QString domestic = mode == LineMode::ByVatCode ? "cpCpteVeGlo" : "cpCpteVe";
    for (int code = 0; code <= VatCodeCount; ++code) {
        const QString n = QString::number(code);
        rules.byCode << VatAccounts{
            .vat                      = account({"tvCpteCol" + n}, "4770"),
            .vatWithSurcharge         = account({"tvCpteColTVASiRE" + n}, "4770"),
            .carriageVatWithSurcharge = account({"tvCpteColTVASiRE" + n}, ""),
            .surcharge                = account({"tvCpteColRE" + n}, "4771"),
            .carriage                 = account({"tvCpteVePort" + n, "cpCpteVePor"}, "705"),
            .goods                    = {account({}, "700"),
                                         account({"tvCpteVeAr" + n, domestic}, "700"),
                                         account({"cpCpteVeCEE"}, "700"),
                                         account({"cpCpteVeExp"}, "700"),
                                         account({"cpCpteVeExo"}, "700")}};
    }
    return rules;
}

SideRules purchaseRules()
{
    SideRules rules{.journal      = GetAppParams().text("cpJrlAch"),
                    .thirdParty   = thirdPartyDefault(*create<TVyReglementFournisseur>()),
                    .discount     = account({"cpCpteAchRem"}, "609"),
                    .earlyPayment = account({"cpCpteAchDPP"}, "765"),
                    .withholding  = account({"cpCpteAchIRPF"}, "475"),
                    .byCode       = {}};
    for (int code = 0; code <= VatCodeCount; ++code) {
        const QString n = QString::number(code);
        rules.byCode << VatAccounts{
            .vat      = account({"tvCpteDed" + n}, "4720"),
            .carriage = account({"tvCpteAcPort" + n, "cpCpteAchPor"}, "624"),
            .goods    = {account({}, "600"),
                         account({"cpCpteAch"}, "600"),
                         account({"cpCpteAchCEE"}, "600"),
                         account({"cpCpteAchExp"}, "600"),
                         account({"cpCpteAchExo"}, "600")}};
    }
    return rules;
}
// clang-format on

LineMode lineModeOf(const QString &letter)
{
    return letter == u"D" ? LineMode::ByArticle : letter == u"G" ? LineMode::ByVatCode : LineMode::OneLine;
}

} // namespace

QString FillAccountWithZeros(const QString &account, const QString &fillParameter)
{
    const bool fills = !account.isEmpty() && GetAppParams().isOn(fillParameter);
    return fills ? PadRight(account, TVyReglement::GetAccountLength(), '0') : account;
}

BookingRules BookingRules::ofCompany()
{
    const TAppParamsVy &params = GetAppParamsVy();
    const LineMode mode = lineModeOf(params.text("cpTransLigne"));
    const QString fillThirdParties = TVyReglement::GetFillTiersKey();
    return {.sales = salesRules(mode),
            .purchases = purchaseRules(),
            .allSales = account({"cpCpteVeGlo"}, "700"),
            .deposits = account({"cpCpteAcRecu"}, "437", fillThirdParties),
            .pendingVatPrefix = params.text("cpTVAAttente"),
            .bank = account({TVyReglement::GetCpteBqKey()}, TVyReglement::GetCpteBqDefault(),
                            TVyReglement::GetFillBqKey()),
            .bankJournal = params.text(TVyReglement::GetJrlBqKey()),
            .lineMode = mode,
            .discountsApart = params.isOn("cpTransRemVte"),
            .decimals = params.GetMoneyDecimals(),
            .thirdPartyLength = params.isOn(fillThirdParties)
                                    ? std::optional(TVyReglement::GetAccountLength())
                                    : std::nullopt,
            .currencyCode = params.isOn("cpTransDevEuro") ? "EUR" : "",
            .documentLabel = params.text("soLibTransDoc"),
            .depositLabel = params.text("soLibTransDocAcpte"),
            .payerLabel = params.text("soLibTransTiers"),
            .bankLabel = params.text("soLibTransBanque")};
}

const SideRules &BookingRules::of(const TradeSide &side) const
{
    return side.isPurchases ? purchases : sales;
}

QString BookingRules::thirdPartyAccount(const TradeSide &side, const QString &own) const
{
    if (own.isEmpty())
        return of(side).thirdParty;
    return thirdPartyLength ? PadRight(own, *thirdPartyLength, '0') : own;
}

} // namespace accounting
