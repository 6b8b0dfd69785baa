#include "settlements/due_dates/PaymentTerms.h"
#include "settlements/payments/ProductPayments.h"
#include "tests/settlements/Shop.h"
#include "tests/support/Test.h"

namespace {

std::unique_ptr<TVyModeReg> newTerms(const QString &code, const QStringList &percentages)
{
    auto terms = create<TVyModeReg>();
    terms->Append();
    terms->field("mrID").SetAsString(code);
    terms->DeleteLine(terms->Lines().Item(0));
    for (const QString &percentage : percentages)
        terms->AddLine()->SetValue(terms->Lines().mePercent, *Currency::fromString(percentage));
    return terms;
}

QString linesOf(const Shop &shop, const QString &code)
{
    return shop.select(
        "SELECT mePercent,meModePmnt,meNbrJ,meJour,meMoyenPmnt FROM ModeRegEch WHERE memrID='" + code +
        "' ORDER BY meID");
}

} // namespace

class PaymentTermsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void rulesGiveTheirDates()
    {
        const struct {
            const char *base, *rule;
            int days, day;
            bool months;
            const char *due;
        } rows[] = {
            // clang-format off
            {"15/01", "NET", 30,  0, false, "14/02"},
            {"15/01", "net", 30,  0, true,  "15/02"},
            {"31/01", "NET", 30,  0, true,  "29/02"},
            {"15/01", "NET", 45,  0, true,  "29/02"},
            {"15/01", "FM",  30,  0, false, "29/02"},
            {"15/02", "FM",  30,  0, true,  "30/03"},
            {"31/03", "FM",  60,  0, true,  "31/05"},
            {"15/01", "FML", 30, 10, false, "10/03"},
            {"15/02", "FML", 30, 15, true,  "15/04"},
            {"10/05", "FML",  0, 31, false, "31/05"},
            {"15/01", "NL",  30, 20, false, "20/02"},
            {"15/01", "NL",  30, 10, false, "10/03"},
            {"15/01", "NL",  30, 31, false, "31/03"},
            {"15/01", "NL",   0, 40, false, "31/01"},
            {"05/01", "FD",   0,  0, false, "10/01"},
            {"15/01", "FD",   0,  0, false, "20/01"},
            {"20/01", "FD",   0,  0, false, "20/01"},
            {"25/02", "FD",   0,  0, false, "29/02"},
            {"25/03", "FD",   0,  0, false, "30/03"},
            {"31/03", "FD",   0,  0, false, "31/03"},
            {"15/01", "FMJ", 30,  0, false, "01/03"},
            {"15/01", "FMJ", 30,  0, true,  "29/02"},
            {"15/01", "CPT",  0,  0, false, "15/01"},
            {"15/01", "CPT", 30,  0, true,  "14/02"},
            {"15/01", "XYZ", 10,  0, false, "25/01"},
            // clang-format on
        };
        const auto in2024 = [](const QString &day) { return QDate::fromString(day + "/2024", "dd/MM/yyyy"); };
        for (const auto &row : rows)
            QCOMPARE(CalcDateEcheance({in2024(row.base), row.rule, row.days, row.day, row.months}),
                     in2024(row.due));
    }

    void amountsAreSplitToTheCent()
    {
        const struct {
            const char *percentages, *amount, *dueDates;
        } rows[] = {
            // clang-format off
            {"50 50",             "100",     "50 50"},
            {"50 50",             "100.01",  "50 50.01"},
            {"50 50",             "-100.01", "-50 -50.01"},
            {"33.34 33.33 33.33", "10",      "3.33 3.33 3.34"},
            {"25 25 25 25",       "0.02",    "0 0 0.01 0.01"},
            {"100",               "10.005",  "10.01"},
            {"50 49",             "100",     "50 49"},
            // clang-format on
        };
        const Shop shop;
        for (const auto &row : rows) {
            const auto terms = newTerms("T", QString(row.percentages).split(' '));
            const auto dues = terms->GenerateEcheances(*Currency::fromString(QString(row.amount)));
            QStringList amounts;
            for (const TEcheance *due : *dues)
                amounts << due->ehMontant.toString();
            QCOMPARE(amounts.join(' '), row.dueDates);
        }
    }

    void aLineStaysCoherent()
    {
        const Shop shop;
        const auto terms = create<TVyModeReg>();
        QVERIFY(terms->Append());
        TModeRegList &lines = terms->Lines();
        RowNode &line = *lines.Item(0);
        QCOMPARE(line.GetAsCurrency(lines.mePercent), 100);
        QCOMPARE(lines.look(line, *lines.meMoyenPmnt).text, "Efectivo");
        QVERIFY(!lines.CanShowEditor(line, *lines.meNbrJ));

        line.SetValue(lines.meModePmnt, "FML");
        QCOMPARE(line.GetAsInteger(lines.meJour), 1);
        QVERIFY(lines.CanShowEditor(line, *lines.meJour));
        line.SetValue(lines.meNbrJ, 45);
        line.SetValue(lines.meMoisCpt, true);
        QCOMPARE(line.GetAsInteger(lines.meNbrJ), 30);
        line.SetValue(lines.meNbrJ, 60);
        QCOMPARE(line.GetAsInteger(lines.meNbrJ), 60);
        line.SetValue(lines.meModePmnt, "CPT");
        QCOMPARE(line.GetAsInteger(lines.meNbrJ) + line.GetAsInteger(lines.meJour), 0);
        QVERIFY(!line.GetAsBoolean(lines.meMoisCpt));

        line.SetValue(lines.mePercent, "99.6"_eur);
        QVERIFY(terms->AddLine()->isEmptyCell(lines.mePercent));
        line.SetValue(lines.mePercent, 60);
        QCOMPARE(terms->AddLine()->GetAsCurrency(lines.mePercent), 40);

        terms->field("mrModePmnt").SetAsString("NL");
        QCOMPARE(terms->field("mrJour").GetAsInteger(), 1);
        terms->field("mrModePmnt").SetAsString("FM");
        QCOMPARE(terms->field("mrJour").GetAsInteger(), 0);
        QVERIFY(terms->field("mrJour").GetReadOnly());
    }

    void termsAreSavedWholeAndListedByDate()
    {
        const Shop shop;
        auto terms = newTerms("T", {"50", "49", "0"});
        QVERIFY(!terms->Post());
        QCOMPARE(terms->GetErrors().text(), "Los porcentajes de los plazos deben sumar 100.");

        RowNode *first = terms->Lines().Item(0);
        first->SetValue(terms->Lines().mePercent, 51);
        first->SetValue(terms->Lines().meModePmnt, "NET");
        first->SetValue(terms->Lines().meNbrJ, 30);
        QCOMPARE(failEachStatement(shop.db(), [&] { return terms->Post(); }), "");
        QCOMPARE(linesOf(shop, "T"), "51,NET,30,0,ESP|49,CPT,0,0,ESP");

        terms = Shop::open<TVyModeReg>("T");
        TModeRegList &lines = terms->Lines();
        QCOMPARE(lines.Item(0)->GetAsCurrency(lines.mePercent), 49);
        QCOMPARE(terms->State(), osBrowse);
        lines.Item(0)->SetValue(lines.mePercent, 0);
        lines.Item(1)->SetValue(lines.mePercent, 100);
        Shop::save(*terms);
        QCOMPARE(linesOf(shop, "T"), "100,NET,30,0,ESP");
    }

    void termsInUseStay()
    {
        const Shop shop;
        Shop::save(*newTerms("T", {"100"}));
        shop.supplier("ACME", {{"fomrID", "T"}});
        const auto terms = Shop::open<TVyModeReg>("T");
        QVERIFY(!terms->Delete());

        shop.db().execute("UPDATE Fournisseur SET fomrID=NULL");
        QCOMPARE(failEachStatement(shop.db(), [&] { return terms->Delete(); }), "");
        QCOMPARE(linesOf(shop, "T"), "");
    }

    void aPreviewFollowsUnsavedLines()
    {
        const Shop shop;
        const auto terms = newTerms("T", {"100"});
        terms->Lines().Item(0)->SetValue(terms->Lines().meModePmnt, "FM");
        TVyEcheancierClient preview;
        preview.SetDocumentID(TEcheancier::PreviewDocument);
        preview.SetBaseDate({2010, 2, 3});
        QVERIFY(preview.GenerateFromModeReg({}, terms->GenerateEcheances(80).get(), 80));
        QCOMPARE(preview.FindByIndex(0)->ehDate, QDate(2010, 2, 28));
        QVERIFY(preview.Save());
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Echeance"), "0");
    }
};

TARVOS_TEST(PaymentTermsTest)
#include "PaymentTermsTest.moc"
