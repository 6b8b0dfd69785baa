#include "documents/base/PriceCalculators.h"

#include "business/company/ProductParameters.h"
#include "documents/articles/SupplierTariffs.h"
#include "documents/base/Document.h"
#include "foundation/options/ProductOptions.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId RaiseQuantity{11837};

constexpr int AttemptsAtTotal = 3;

bool isGivenAsRate(const QString &origin)
{
    return origin.compare(CostOrigin::Percentage, Qt::CaseInsensitive) == 0;
}

} // namespace

// Lines

LineTerms TVyPrixPce::lineTerms() const
{
    const TAppParamsVy &company = GetAppParamsVy();
    const TpeFields &pe = document_.pe();
    return {.priceDecimals = company.GetUnitPriceDecimals(),
            .moneyDecimals = company.GetMoneyDecimals(),
            .defaultMargin = company.GetDefaultMargin(),
            .discountRate = pe.Remise.number(),
            .earlyPaymentRate = pe.DPP.number(),
            .gross = pe.MontHT.money(),
            .carriage = pe.PortHT.money(),
            .isReturn = document_.kind().isReturn()};
}

void TVyPrixPce::LineChanged(LineChange change, TVyNodePce &line, LineCalc what)
{
    const CalcState before = document_.calcState();
    if (before == CalcState::Filling || !document_.EnsureEditing(true))
        return;

    inOneCalculation([&] {
        const auto updating = document_.enter(CalcState::Updating);
        if (what.line && line.isArticle()) {
            calcLine(line, change, what);
            if (change == LineChange::Quantity || change == LineChange::Tariff)
                document_.AfterLineCalc(line);
        }
        pending_.subtotals = true;
        if (what.totals && before != CalcState::HoldingTotals && line.Type() != LineType::Subtotal)
            pending_.totals = true;
    });
}

void TVyPrixPce::CalcNetNet(TVyNodePce &line)
{
    if (line.isArticle() && document_.EnsureEditing(true))
        applyTerms(line, lineTerms());
}

void TVyPrixPce::RecalcSubtotals()
{
    pending_.subtotals = false;
    QList<TVyNodePce *> block;
    for (TVyNodePce *line : document_.Lines().lines()) {
        if (line->isArticle())
            block << line;
        else if (line->Type() == LineType::Subtotal)
            CalcSubtotal(*line, std::exchange(block, {}));
    }
}

void TVyPrixPce::WriteLineCurrency(TVyNodePce &line)
{
    const LineColumns &pl = document_.pl();
    for (const TreeColumn *column : {pl.PVFrf, pl.PVNetFrf, pl.PAFrf, pl.PANetFrf, pl.MontHTFrf}) {
        if (column)
            line.store(column,
                       GetAppParamsVy().ToExchangeCurrency(line.GetAsCurrency(pl.convertedBy(*column))));
    }
}

// Many changes, one calculation

void TVyPrixPce::inOneCalculation(const std::function<void()> &work)
{
    document_.Lines().updating([&] {
        try {
            const QScopedValueRollback held(held_, held_ + 1);
            work();
        } catch (...) {
            // What was changed before the failure stays, and the totals must say so.
            finishCalculation();
            throw;
        }
        finishCalculation();
    });
}

void TVyPrixPce::finishCalculation()
{
    if (held_ > 0)
        return;
    settleVatCodes();
    if (std::exchange(pending_.totals, false))
        RecalcAll(false);
    if (pending_.subtotals)
        RecalcSubtotals();
}

void TVyPrixPce::vatCodesChanged()
{
    pending_.vatCodes = true;
    if (held_ == 0)
        settleVatCodes();
}

void TVyPrixPce::settleVatCodes()
{
    if (std::exchange(pending_.vatCodes, false))
        document_.RebuildRecapCodes();
}

void TVyPrixPce::linesChanged()
{
    inOneCalculation([this] { pending_ = {.vatCodes = true, .subtotals = true, .totals = true}; });
}

// Totals

DocumentTerms TVyPrixPce::documentTerms(TotalChange change) const
{
    const TpeFields &pe = document_.pe();
    const int carriageCode = pe.PortTvID.integer(NoVatCode);
    const bool exact = change == TotalChange::TotalWithTax && document_.DocFlags.testFlag(dfExactTotal);
    return {.moneyDecimals = GetAppParamsVy().GetMoneyDecimals(),
            .discount =
                document_.UseRemiseTiers() ? Reduction{pe.Remise.number(), pe.RemiseHT.money()} : Reduction(),
            .earlyPayment = {pe.DPP.number(), pe.DPPHT.money()},
            .amountsWin = document_.KeepCopiedAmounts && !document_.DocFlags.testFlag(dfRatesWin),
            .grossBefore = pe.MontHT.money(),
            .carriage = pe.PortHT.money(),
            .carriageVatCode = carriageCode,
            .carriageRates = document_.ratesOf(carriageCode),
            .withSurcharge = document_.UseRE(),
            .withholdingRate = document_.UseIRPF() ? pe.IRPF.number() : 0,
            .deposits = deposits(),
            .exactTotal = exact ? std::optional(pe.MontTTC.money()) : std::nullopt};
}

DocumentTotals TVyPrixPce::CalcTotals(const DocumentTerms &terms, TotalChange change) const
{
    const LineColumns &pl = document_.pl();
    QList<LineShare> shares;
    for (const TVyNodePce *line : document_.Lines().articleLines())
        shares << LineShare{.vatCode = line->TVA(),
                            .cost = line->GetAsCurrency(pl.PR).times(line->GetAsFloat(pl.Qte)),
                            .amount = line->GetAsCurrency(pl.MontHT)};
    return totalsOf(shares, document_.Recap(), terms, change);
}

void TVyPrixPce::RecalcAll(bool lineLoop, TotalChange change)
{
    if (!document_.EnsureEditing(false))
        return;
    pending_.vatCodes = pending_.totals = false;
    document_.RebuildRecapCodes();
    const DocumentTerms terms = documentTerms(change);
    DocumentTotals totals = CalcTotals(terms, change);

    if (lineLoop || sharesCarriage()) {
        LineTerms followed = lineTerms();
        followed.discountRate = totals.discount.rate;
        followed.earlyPaymentRate = totals.earlyPayment.rate;
        followed.gross = totals.gross;
        document_.Lines().updating([&] {
            for (TVyNodePce *line : document_.Lines().articleLines())
                applyTerms(*line, followed);
            RecalcSubtotals();
        });
        totals = CalcTotals(terms, change);
    }
    announceTotals(totals, terms);
}

void TVyPrixPce::announceTotals(const DocumentTotals &totals, const DocumentTerms &terms)
{
    const TpeFields &pe = document_.pe();
    const Currency depositBefore = pe.Acompte.money();
    document_.Recap() = totals.recap;
    document_.updating([&] { WriteTotals(totals, terms); });

    // An update tells of no single field, and the due dates follow these two.
    if (pe.Acompte.money() != depositBefore)
        document_.DoFieldChange(pe.Acompte.get());
    if (pe.NetPayer)
        document_.DoFieldChange(pe.NetPayer.get());
}

void TVyPrixPce::RecalcAllLines(TotalChange change)
{
    if (!document_.EnsureEditing(false))
        return;
    inOneCalculation([this] {
        const auto updating = document_.enter(CalcState::Updating);
        for (TVyNodePce *line : document_.Lines().articleLines()) {
            document_.AfterLineCalc(*line);
            LineChanged(LineChange::VatCode, *line, {.totals = false});
        }
    });
    RecalcAll(true, change);
}

void TVyPrixPce::ImposeTotal(TotalChange change)
{
    const TpeFields &pe = document_.pe();
    const auto aimAt = [&](Currency net) {
        document_.updating(
            [&] { pe.RemiseHT.set(discountFor(net, pe.MontHT.money(), documentTerms(change))); });
    };
    if (change != TotalChange::TotalWithTax) {
        if (change == TotalChange::NetTotal)
            aimAt(pe.MontHTNet.money());
        return RecalcAll(true, change);
    }

    // The carriage has a VAT rate of its own, and no discount: only the rest follows.
    const DocumentTerms terms = documentTerms(change);
    const Currency carriage = terms.carriage;
    const Currency carriageTotal = carriage + pe.PortTVA.money() + pe.PortRE.money() -
                                   carriage.percent(terms.withholdingRate, terms.moneyDecimals);
    const Currency wanted = pe.MontTTC.money();
    Currency reached = valueAs<Currency>(pe.MontTTC.loaded());
    if (pe.MontHTNet.money() == carriage) {
        // No multiple of nothing leads anywhere: it starts from the total without a discount.
        aimAt(pe.MontHT.money() + carriage);
        RecalcAll(true, change);
        reached = pe.MontTTC.money();
    }
    for (int attempt = 0; attempt < AttemptsAtTotal; ++attempt) {
        const Currency goods = pe.MontHTNet.money() - carriage, goodsTotal = reached - carriageTotal;
        // Of a new document no total is known at first.
        const bool canScale = !goodsTotal.isZero() && (attempt > 0 || !reached.isZero());
        aimAt(carriage +
              (canScale ? goods.share(wanted - carriageTotal, goodsTotal, terms.moneyDecimals) : goods));
        RecalcAll(true, change);
        reached = pe.MontTTC.money();
        if (reached == wanted)
            break;
    }
}

// Sales and purchases

DepositFigures TVyPrixPceAchVte::deposits() const
{
    return {.own = GetPce().pe().Acompte.money(), .earlier = GetPce().pe().AcomptePr.money()};
}

void TVyPrixPceAchVte::WriteTotals(const DocumentTotals &totals, const DocumentTerms &terms)
{
    const TpeFields &pe = GetPce().pe();
    pe.PR.set(totals.cost);
    pe.MontHT.set(totals.gross);
    pe.Remise.set(totals.discount.rate);
    pe.RemiseHT.set(totals.discount.amount);
    pe.DPP.set(totals.earlyPayment.rate);
    pe.DPPHT.set(totals.earlyPayment.amount);
    pe.PortTVA.set(totals.carriageVat);
    pe.PortRE.set(totals.carriageSurcharge);
    pe.MontHTNet.set(totals.net);
    pe.TVA.set(totals.recap.sum(&TRecapTVAItem::vat));
    pe.RE.set(totals.recap.sum(&TRecapTVAItem::surcharge));
    pe.IRPFMt.set(totals.withholding);
    pe.MontTTC.set(totals.total);
    pe.Acompte.set(terms.deposits.own);
    pe.AcomptePr.set(terms.deposits.earlier);
    pe.NetPayer.set(totals.netToPay);
    pe.MargeHT.set(totals.margin);
    pe.Marge.set(totals.marginRate);
    GetPce().writeCounterValues();
}

// Sales

DepositFigures TVyPrixPceVte::deposits() const
{
    return GetPce().kind().is(DocRole::Quote) ? TVyPrixPceAchVte::deposits() : GetPce().attachedDeposits();
}

SalesLine TVyPrixPceVte::LoadValues(const TVyNodePce &line) const
{
    const LineColumns &pl = GetPce().pl();
    return {.quantity = line.GetAsFloat(pl.Qte),
            .cost = line.GetAsCurrency(pl.PR),
            .marginRate = line.GetAsFloat(pl.Marge),
            .margin = line.GetAsCurrency(pl.MargeHT),
            .price = line.GetAsCurrency(pl.PV),
            .discountRate = line.GetAsFloat(pl.Remise),
            .discount = line.GetAsCurrency(pl.RemiseHT),
            .netPrice = line.GetAsCurrency(pl.PVNet),
            .amount = line.GetAsCurrency(pl.MontHT),
            .rates = GetPce().ratesOf(line.TVA()),
            .amountWithTax = line.GetAsCurrency(pl.MontTTC),
            .finalPrice = line.GetAsCurrency(pl.PVNetNet),
            .finalAmount = line.GetAsCurrency(pl.MontHTNet),
            .finalAmountWithTax = line.GetAsCurrency(pl.MontTTCNet)};
}

void TVyPrixPceVte::StoreValues(TVyNodePce &line, const SalesLine &figures)
{
    const LineColumns &pl = GetPce().pl();
    line.store(pl.PR, figures.cost);
    line.store(pl.Marge, figures.marginRate);
    line.store(pl.MargeHT, figures.margin);
    line.store(pl.PV, figures.price);
    line.store(pl.Remise, figures.discountRate);
    line.store(pl.RemiseHT, figures.discount);
    line.store(pl.PVNet, figures.netPrice);
    line.store(pl.MontHT, figures.amount);
    line.store(pl.MontTTC, figures.amountWithTax);
    storeFinalFigures(line, figures);
    WriteLineCurrency(line);
}

void TVyPrixPceVte::storeFinalFigures(TVyNodePce &line, const SalesLine &figures)
{
    const LineColumns &pl = GetPce().pl();
    line.store(pl.RemiseC, figures.combinedDiscountRate);
    line.store(pl.PVNetNet, figures.finalPrice);
    line.store(pl.MargeHTNet, figures.finalMargin);
    line.store(pl.MargeNet, figures.finalMarginRate);
    line.store(pl.MontHTNet, figures.finalAmount);
    line.store(pl.MontTTCNet, figures.finalAmountWithTax);
}

void TVyPrixPceVte::calcLine(TVyNodePce &line, LineChange change, const LineCalc &)
{
    StoreValues(line, recalculated(LoadValues(line), change, lineTerms()));
}

void TVyPrixPceVte::applyTerms(TVyNodePce &line, const LineTerms &terms)
{
    storeFinalFigures(line, underTerms(LoadValues(line), terms));
}

void TVyPrixPceVte::CalcSubtotal(TVyNodePce &subtotal, const QList<TVyNodePce *> &articleLines)
{
    QList<SalesLine> figures;
    for (const TVyNodePce *line : articleLines)
        figures << LoadValues(*line);
    StoreValues(subtotal, subtotalOf(figures, lineTerms()));
}

// Purchases

PurchaseLine TVyPrixPceAch::LoadValues(const TVyNodePce &line) const
{
    const LineColumns &pl = GetPce().pl();
    return {.quantity = line.GetAsFloat(pl.Qte),
            .price = line.GetAsCurrency(pl.PA),
            .discountRate = line.GetAsFloat(pl.Remise),
            .netPrice = line.GetAsCurrency(pl.PANet),
            .amount = line.GetAsCurrency(pl.MontHT),
            .unitCharge = {isGivenAsRate(line.FraisUnOr()), line.GetAsFloat(pl.FraisUnPo),
                           line.GetAsCurrency(pl.FraisUn)},
            .lineCharge = {isGivenAsRate(line.FraisOr()), line.GetAsFloat(pl.FraisPo),
                           line.GetAsCurrency(pl.Frais)},
            .costForced = line.PRForce(),
            .finalAmount = line.GetAsCurrency(pl.MontHTNet),
            .cost = line.GetAsCurrency(pl.PR),
            .totalCost = line.GetAsCurrency(pl.PRTot)};
}

void TVyPrixPceAch::StoreValues(TVyNodePce &line, const PurchaseLine &figures)
{
    const LineColumns &pl = GetPce().pl();
    line.store(pl.PA, figures.price);
    line.store(pl.Remise, figures.discountRate);
    line.store(pl.PANet, figures.netPrice);
    line.store(pl.MontHT, figures.amount);
    line.store(pl.FraisUnPo, figures.unitCharge.rate);
    line.store(pl.FraisUn, figures.unitCharge.amount);
    line.store(pl.FraisPo, figures.lineCharge.rate);
    line.store(pl.Frais, figures.lineCharge.amount);
    storeFinalFigures(line, figures);
    WriteLineCurrency(line);
}

void TVyPrixPceAch::storeFinalFigures(TVyNodePce &line, const PurchaseLine &figures)
{
    const LineColumns &pl = GetPce().pl();
    line.store(pl.RemiseC, figures.combinedDiscountRate);
    line.store(pl.MontHTNet, figures.finalAmount);
    line.store(pl.PR, figures.cost);
    line.store(pl.PRTot, figures.totalCost);
}

void TVyPrixPceAch::calcLine(TVyNodePce &line, LineChange change, const LineCalc &what)
{
    if (what.quantityRule && (change == LineChange::Quantity || change == LineChange::Tariff))
        applyOrderingRule(line);
    const PurchaseLine figures = recalculated(LoadValues(line), change, lineTerms());
    StoreValues(line, figures);
    line.SetFraisUnOr(figures.unitCharge.givenAsRate ? CostOrigin::Percentage : CostOrigin::Amount);
    line.SetFraisOr(figures.lineCharge.givenAsRate ? CostOrigin::Percentage : CostOrigin::Amount);
    line.SetPRForce(figures.costForced);
}

void TVyPrixPceAch::applyOrderingRule(TVyNodePce &line)
{
    const TVyPce &document = GetPce();
    const LineColumns &pl = document.pl();
    const double typed = line.GetAsFloat(pl.Qte);
    const double ruled = document.QuantityRule(
        {.multiple = line.GetAsFloat(pl.MultipReap), .minimum = line.GetAsFloat(pl.QteMini)}, typed);
    if (ruled == typed)
        return;
    const bool mayTell = GetAppOptionsVy().ShowMessageOnQteInfMini() && !document.hasOption(ooSilent) &&
                         !Uninterrupted::isActive();
    const bool asks = mayTell && !document.OnLineNotice;
    if (document.SilentQuantityRule || (asks && confirm(LoadText(RaiseQuantity))))
        line.store(pl.Qte, ruled);
    else if (mayTell && !asks)
        document.OnLineNotice(line, Format(tr("La quantité ne respecte pas le minimum ou le multiple de "
                                              "commande du fournisseur : ce serait %g."),
                                           ruled));
}

void TVyPrixPceAch::applyTerms(TVyNodePce &line, const LineTerms &terms)
{
    storeFinalFigures(line, underTerms(LoadValues(line), terms));
}

void TVyPrixPceAch::CalcSubtotal(TVyNodePce &subtotal, const QList<TVyNodePce *> &articleLines)
{
    QList<PurchaseLine> figures;
    for (const TVyNodePce *line : articleLines)
        figures << LoadValues(*line);
    StoreValues(subtotal, subtotalOf(figures, lineTerms()));
}

Currency TVyPrixPceAch::GetTotalCost() const
{
    Currency total;
    for (const TVyNodePce *line : GetPce().Lines().articleLines())
        total += line->GetAsCurrency(GetPce().pl().PRTot);
    return total;
}

void TVyPrixPceAch::WriteTotals(const DocumentTotals &totals, const DocumentTerms &terms)
{
    TVyPrixPceAchVte::WriteTotals(totals, terms);
    GetPce().pe().CoutTot.set(GetTotalCost());
}

// Stock documents

void TVyPrixPceStk::calcLine(TVyNodePce &line, LineChange, const LineCalc &)
{
    const LineColumns &pl = GetPce().pl();
    line.store(pl.MontHT, stockLineAmount(line.GetAsCurrency(pl.PA), line.GetAsFloat(pl.Qte)));
}
