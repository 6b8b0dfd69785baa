#include "documents/arithmetic/LineArithmetic.h"
#include "documents/arithmetic/TotalsArithmetic.h"
#include "tests/support/Test.h"

namespace {

QString text(std::initializer_list<Currency> figures)
{
    QStringList texts;
    for (const Currency figure : figures)
        texts << figure.toString();
    return texts.join(' ');
}

/// Code 1 is at 10 % and code 3 at 21 %, with their surcharges.
DocumentTotals totals(const QList<LineShare> &lines, DocumentTerms terms,
                      TotalChange change = TotalChange::Refresh)
{
    TRecapTVA codes;
    codes.FindOrAddItem(3, {21, 5.2});
    codes.FindOrAddItem(1, {10, 1.4});
    terms.carriageVatCode = 3;
    terms.carriageRates = {21, 5.2};
    return totalsOf(lines, codes, terms, change);
}

} // namespace

class DocumentArithmeticTest : public QObject {
    Q_OBJECT

private slots:
    void aSalesLineFollowsWhatWasTyped()
    {
        using enum LineChange;
        const auto costing = [](Currency price, SalesLine line) {
            line.cost = 5;
            line.price = price;
            line.margin = price - line.cost;
            line.rates.vat = 21;
            return line;
        };
        const struct {
            LineChange change;
            SalesLine line;
            const char *figures; // price, discount, net price, amount, with tax
        } rows[] = {
            {DiscountRate, costing(10, {.quantity = 3, .discountRate = 10}), "10 1 9 27 32.67"},
            {DiscountRate, costing(10, {.quantity = -3, .discountRate = 10}), "10 1 9 -27 -32.67"},
            {DiscountAmount, costing(10, {.quantity = 2, .discount = 4}), "10 4 6 12 14.52"},
            {DiscountAmount, costing(0, {.quantity = 2, .discount = 4}), "0 0 0 0 0"},
            {NetPrice, costing(10, {.quantity = 2, .netPrice = 8}), "10 2 8 16 19.36"},
            {Amount, costing(10, {.quantity = 3, .amount = 20}), "10 3.33 6.67 20 24.2"},
            {Amount, costing(10, {.quantity = 0, .netPrice = 10, .amount = 20}), "10 0 10 0 0"},
            {AmountWithTax, costing(30, {.quantity = 4, .amountWithTax = 121}), "30 5 25 100 121"},
            {MarginRate, costing(10, {.quantity = 1, .marginRate = 25}), "6.25 0 6.25 6.25 7.56"},
            // The rounded net price isn't multiplied, once by rate, once by the number of pieces.
            {DiscountRate, costing("12.35"_eur, {.quantity = 200, .discountRate = 5}),
             "12.35 0.62 11.73 2346.5 2839.27"},
            {Quantity, costing("0.15"_eur, {.quantity = 1000, .discountRate = 10, .netPrice = "0.14"_eur}),
             "0.15 0 0.14 135 163.35"},
            {NetPrice, costing("12.35"_eur, {.quantity = 200, .netPrice = "11.73"_eur}),
             "12.35 0.62 11.73 2346 2838.66"},
            {VatCode, costing("33.33"_eur, {.quantity = 3, .netPrice = "33.33"_eur, .amount = 100}),
             "33.33 0 33.33 100 121"},
            {Quantity, costing("0.35"_eur, {.quantity = 0.1, .netPrice = "0.35"_eur}),
             "0.35 0 0.35 0.04 0.05"},
            {Refresh, costing(100, {.quantity = 1, .rates = {.surcharge = 5.2}}), "100 0 100 100 126.2"},
        };
        for (const auto &row : rows) {
            const SalesLine line = recalculated(row.line, row.change, {});
            QCOMPARE(text({line.price, line.discount, line.netPrice, line.amount, line.amountWithTax}),
                     row.figures);
            QCOMPARE(line.finalAmount, line.amount);
        }
    }

    void anAmountIsWholeCentsWhateverThePriceDecimals()
    {
        const SalesLine line =
            recalculated({.quantity = 1, .margin = 2, .price = 2, .rates = {21}, .amountWithTax = "1.49"_eur},
                         LineChange::AmountWithTax, {.priceDecimals = 4});
        QCOMPARE(text({line.netPrice, line.amount}), "1.2314 1.23");
    }

    void theDocumentsDiscountsCombineWithTheLines()
    {
        const LineTerms terms{.discountRate = 5, .earlyPaymentRate = 2};
        const SalesLine sale = recalculated(
            {.quantity = 1, .cost = 50, .margin = 50, .price = 100, .discountRate = 10, .rates = {21}},
            LineChange::DiscountRate, terms);
        QCOMPARE(sale.combinedDiscountRate, 16.21);
        QCOMPARE(
            text({sale.amount, sale.finalPrice, sale.finalAmount, sale.finalAmountWithTax, sale.finalMargin}),
            "90 83.79 83.79 101.39 33.79");

        const PurchaseLine purchase = recalculated(
            PurchaseLine{.quantity = 1, .price = 100, .discountRate = 10}, LineChange::Refresh, terms);
        QCOMPARE(text({purchase.netPrice, purchase.finalAmount, purchase.cost}), "90 83.79 83.79");
    }

    void aPurchaseCostsItsChargesAndItsShareOfTheCarriage()
    {
        PurchaseLine line{.quantity = 2,
                          .price = 100,
                          .discountRate = 10,
                          .amount = 180,
                          .unitCharge = {.rate = 3},
                          .lineCharge = {.amount = 10}};
        LineTerms terms{.gross = 720, .carriage = 40};
        line = recalculated(line, LineChange::UnitChargeRate, terms);
        // 90 + 2.70 + 10 / 2 + a quarter of 40 / 2
        QCOMPARE(text({line.unitCharge.amount, line.cost, line.totalCost}), "2.7 102.7 205.4");

        line.unitCharge.amount = 5;
        QCOMPARE(recalculated(line, LineChange::UnitCharge, terms).unitCharge.rate, 5.55555556);
        line.amount = 150;
        QCOMPARE(recalculated(line, LineChange::Amount, terms).discountRate, 25.0);

        terms.isReturn = true;
        QCOMPARE(recalculated(line, LineChange::Refresh, terms).cost, Currency(90));
        line.cost = 77;
        QCOMPARE(recalculated(line, LineChange::Cost, terms).cost, Currency(77));
    }

    void aTypedPurchasePriceIsReachedToTheCent()
    {
        using enum LineChange;
        const struct {
            PurchaseLine line;
            LineChange change;
            const char *figures; // price, net price, amount
        } rows[] = {
            {{.quantity = 1, .price = 50000, .netPrice = "33333.33"_eur},
             PurchaseNetPrice,
             "50000 33333.33 33333.33"},
            {{.quantity = 2, .price = "1234.56"_eur, .amount = 2000}, Amount, "1234.56 1000 2000"},
            // Without a list price, it is the price itself.
            {{.quantity = 2, .netPrice = 50}, PurchaseNetPrice, "50 50 100"},
            {{.quantity = 2, .discountRate = 10, .amount = 100}, Amount, "50 50 100"},
            // Three for 100 stay three for 100 whatever they are charged with.
            {{.quantity = 3, .price = 50, .amount = 100}, Amount, "50 33.33 100"},
            {{.quantity = 3, .price = "33.33"_eur, .amount = 100}, UnitCharge, "33.33 33.33 100"},
            {{.quantity = 4, .price = "33.33"_eur, .amount = 100}, Quantity, "33.33 33.33 133.32"},
            {{.quantity = 200, .price = "12.35"_eur, .discountRate = 5}, DiscountRate, "12.35 11.73 2346.5"},
        };
        for (const auto &row : rows) {
            const PurchaseLine line = recalculated(row.line, row.change, {});
            QCOMPARE(text({line.price, line.netPrice, line.amount}), row.figures);
            QCOMPARE(line.finalAmount, line.amount);
        }
    }

    void aSuppliersRuleRaisesTheQuantity()
    {
        const struct {
            OrderingRule rule;
            double typed, ordered;
        } rows[] = {{{6, 10}, 4, 10},     {{6, 10}, 13, 18},    {{6, 10}, 12, 12},
                    {{0.5, 0}, 1.2, 1.5}, {{0.1, 0}, 0.3, 0.3}, {{-1, -1}, 7, 7}};
        for (const auto &row : rows)
            QVERIFY2(row.rule.appliedTo(row.typed) == row.ordered, qPrintable(QString::number(row.typed)));
    }

    void totalsAddUp()
    {
        using enum TotalChange;
        const Currency cents5 = "0.05"_eur;
        const struct {
            QList<LineShare> lines;
            DocumentTerms terms;
            TotalChange change;
            const char *figures; // base at 10 %, base at 21 %, net, total, to pay
        } rows[] = {
            {{{3, 0, 1000}}, {.withholdingRate = 15}, Refresh, "0 1000 1000 1060 1060"},
            {{{1, 0, 100}, {3, 0, 200}}, {.discount = {10}}, Refresh, "90 180 270 316.8 316.8"},
            // Each code rounds its half up; the cent too much comes off the last one.
            {{{1, 0, cents5}, {3, 0, cents5}}, {.discount = {50}}, Refresh, "0.03 0.02 0.05 0.05 0.05"},
            {{{3, 0, 100}}, {.discount = {5}, .earlyPayment = {2}}, Refresh, "0 93.1 93.1 112.65 112.65"},
            // Goods that are exchanged for others leave little, and large bases.
            {{{1, 0, -"119.9"_eur}, {3, 0, 120}}, {.discount = {5}}, Refresh, "-113.91 114 0.09 12.64 12.64"},
            {{{1, 0, -50}, {3, 0, 50}}, {.discount = {5}}, Refresh, "-47.5 47.5 0 5.23 5.23"},
            {{{1, 0, -"119.9"_eur}, {3, 0, 120}},
             {.discount = {0, 5}},
             DiscountAmount,
             "-119.9 115 -4.9 7.26 7.26"},
            {{{3, 0, 200}}, {.discount = {10, 30}, .amountsWin = true}, Refresh, "0 170 170 205.7 205.7"},
            // A typed amount stands beside a rate that its own rounded amount doesn't give back.
            {{{3, 0, "1234.56"_eur}},
             {.discount = {5, "61.73"_eur}, .earlyPayment = {4.26, 50}, .grossBefore = "1234.56"_eur},
             Refresh,
             "0 1122.83 1122.83 1358.62 1358.62"},
            // It doesn't once another discount has changed its base.
            {{{3, 0, 1000}},
             {.discount = {0.03, 0}, .earlyPayment = {5, 50}, .grossBefore = 1000},
             Refresh,
             "0 949.71 949.71 1149.15 1149.15"},
            // No amount comes off lines that come to nothing.
            {{}, {.discount = {0, 5}}, DiscountAmount, "0 0 0 0 0"},
            {{}, {.earlyPayment = {0, 5}, .carriage = 10}, EarlyPaymentAmount, "0 10 10 12.1 12.1"},
            {{}, {.carriage = 10}, Carriage, "0 10 10 12.1 12.1"},
            {{{1, 0, 100}}, {.carriage = 10, .withSurcharge = true}, Refresh, "100 10 110 124.02 124.02"},
            {{{3, 0, 100}}, {.deposits = {21, 50}}, Refresh, "0 100 100 121 50"},
            {{{3, 0, "82.64"_eur}}, {.exactTotal = 100}, TotalWithTax, "0 82.64 82.64 100 100"},
        };
        for (const auto &row : rows) {
            const DocumentTotals got = totals(row.lines, row.terms, row.change);
            QCOMPARE(text({got.recap[0].base, got.recap[1].base, got.net, got.total, got.netToPay}),
                     row.figures);
        }
        QCOMPARE(totals({{3, 0, 300}}, {.discount = {0, 10}}, DiscountAmount).discount.rate, 3.3333);
    }
};

TARVOS_TEST(DocumentArithmeticTest)
#include "DocumentArithmeticTest.moc"
