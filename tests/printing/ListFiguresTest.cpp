// What the lists, letters and labels say, against the books.

#include "platform/values/Format.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "printing/window/PagePreview.h"
#include "settlements/third_parties/Contact.h"
#include "tests/documents/RandomTrader.h"
#include "tests/printing/PrintShop.h"

#include <QProcess>
#include <QRegularExpression>
#include <QSpinBox>

using namespace print_screens;

namespace {

Items nails(Currency price)
{
    return {{"NAIL", 1, price}};
}

void moveDueDate(const PrintShop &shop, int key, QDate date)
{
    shop.db().execute("UPDATE Echeance SET ehDate=? WHERE ehID=?", {toValue(date), key});
}

QString printedCard(int number, const FieldValues &criteria)
{
    const auto screen = PrintShop::screen(number, criteria);
    screen->SelectModel("Ficha.rtm");
    return PrintShop::printed(*screen);
}

} // namespace

class ListFiguresTest : public QObject {
    Q_OBJECT

private slots:
    void theOutstandingAmountsAddUpToTheBalance()
    {
        const PrintShop shop;
        shop.customer("BEA", {{"clSoldeInit", toValue("50.00"_eur)}, {"clEncoursM", toValue("900.00"_eur)}});
        shop.pay(shop.invoice("BEA", nails(100)), 100);
        shop.invoice("BEA", nails(200));
        shop.payment("BEA", 30);
        // The other side has the same code, and the same keys.
        shop.supplier("BEA");
        shop.purchase("BEA", nails(1000));
        shop.payment("BEA", 7, {}, purchaseSide());

        const QString text = shop.printed(CustomerOutstanding);
        VERIFY_HOLDS(text, "BEA BEA 263,00 263,00 50,00 -30,00 283,00 900,00 Total");
        VERIFY_LACKS(text, "ANA");
        VERIFY_HOLDS(shop.printed(SupplierOutstanding), "BEA BEA 1.210,00 1.210,00 -7,00 1.203,00 Total");
        VERIFY_HOLDS(shop.printed(CustomerStatements, {{"ClientDu", "BEA"}}),
                     "Total 363,00 100,00 0,00 263,00 Saldo a día de hoy 283,00 €");
    }

    void theAgesAreCalendarMonths()
    {
        const PrintShop shop; // on 15 March
        const QList<int> keys = shop.bill("ANA", {1, 2, 4, 8, 16, 32});
        const QDate dates[] = {{2010, 3, 15}, {2010, 3, 14}, {2010, 2, 15},
                               {2010, 2, 14}, {2010, 1, 15}, {2010, 1, 14}};
        for (int i = 0; i < keys.size(); ++i)
            moveDueDate(shop, keys[i], dates[i]);
        shop.bill("ANA", {-64});
        VERIFY_HOLDS(shop.printed(CustomerOutstanding),
                     "Total 1,00 6,00 24,00 32,00 -64,00 -1,00 0,00 0,00 -1,00");
    }

    void anInvoiceCountsLessItsDeposits()
    {
        const PrintShop shop;
        const Doc deposit = shop.deposit("ANA", 121);
        setClock(now().addMonths(1));
        const auto draft = shop.draft(DocType::SalesInvoice, "ANA", nails(1000));
        draft->AddAcompte(deposit.key);
        shop.post(*draft);

        const QString text = shop.printed(SalesJournal);
        for (const char *part :
             {"12345678Z 100,00 21,00 121,00", "12345678Z 900,00 189,00 1.089,00",
              "Total 1.000,00 210,00 0,00 0,00 1.210,00", "General 21 % 1.000,00 210,00 Total"})
            VERIFY_HOLDS(text, part);
        const QString april = shop.printed(SalesJournal, {{"DateDu", QDate(2010, 4, 1)}});
        VERIFY_HOLDS(april, "Total 900,00 189,00 0,00 0,00 1.089,00");
        VERIFY_HOLDS(april, "General 21 % 900,00 189,00 Total");
    }

    void whatBearsNoVatIsNotCalledGeneral()
    {
        const PrintShop shop;
        shop.invoice("ANA", {{"NAIL", 1, 100}, {"BOOK", 1, 30, 0, 0}});
        const auto screen = shop.screen(SalesJournal);
        picturePreview(*screen, "journal-without-vat");
        VERIFY_HOLDS(shop.printed(*screen), "General 21 % 100,00 21,00 Sin IVA 0");
    }

    void onlyWhatIsOpenAndOverdueIsReminded()
    {
        const PrintShop shop;
        const QList<int> keys = shop.bill("ANA", {11, 22, 44});
        for (int i = 0; i < keys.size(); ++i)
            moveDueDate(shop, keys[i], {2010, 3, i == 1 ? 2 : 1});
        shop.payment("ANA", 44, {keys[2]});
        moveDueDate(shop, shop.bill(shop.customer("BEA"), {88}).first(), {2010, 3, 15});
        moveDueDate(shop, shop.bill(shop.customer("CREDITOR"), {-5}).first(), {2010, 1, 1});
        moveDueDate(shop, shop.bill("ACME", {99}, purchaseSide()).first(), {2010, 1, 1});

        // Two that are at the bank, or soon will be.
        const QList<int> debited = shop.bill("ANA", {100, 200});
        for (const int key : debited)
            moveDueDate(shop, key, {2010, 3, 1});
        shop.db().execute("UPDATE Echeance SET ehEtat='S' WHERE ehID=?", {debited[0]});
        shop.db().execute("UPDATE Echeance SET ehEtat='T' WHERE ehID=?", {debited[1]});

        // The clock stands at 15 March, and nobody is asked for what falls due on that day.
        const QString proposed = shop.printed(PaymentReminders);
        VERIFY_HOLDS(proposed, "Total pendiente 33,00");
        VERIFY_LACKS(proposed, "88,00");
        const auto screen = shop.screen(PaymentReminders, {{"DateEchu", QDate(2010, 3, 31)}});
        screen->findChild<QSpinBox *>("NbJoursDepassement")->setValue(30);
        const QString text = shop.printed(*screen);
        VERIFY_HOLDS(text, "01/03/2010 11,00 11,00 Total pendiente 11,00");
        VERIFY_HOLDS(text, "ES91 2100 0418 4502 0005 1332");
        VERIFY_HOLDS(text, "08221 Terrassa");
        QCOMPARE(text.count("Estimados"), 1);
        VERIFY_LACKS(text, "Pagos suyos");

        shop.payment("ANA", 5);
        shop.payment("ANA", 3);
        shop.payment("BEA", 7);
        shop.payment("ACME", 9, {}, purchaseSide());
        picturePreview(*screen, "reminder");
        VERIFY_HOLDS(shop.printed(*screen), "Total pendiente 11,00 Pagos suyos aún sin asignar a una "
                                            "factura, no descontados de este total 8,00 ");
    }

    void theAccountantGetsBothSidesOfThePeriod()
    {
        const PrintShop shop;
        shop.quote("ANA", nails(7));
        for (int month = 1; month <= 2; ++month) {
            shop.invoice("ANA", nails(100 * month));
            shop.purchase("ACME", nails(10 * month));
            setClock(now().addMonths(1));
        }
        const auto screen = shop.screen(AccountantsDocuments,
                                        {{"DateDu", QDate(2010, 3, 1)}, {"DateAu", QDate(2010, 3, 31)}});
        QCOMPARE(screen->GetCaption(), "Documentación para la asesoría: facturas");
        const QString text = shop.printed(*screen);
        for (const char *part : {"Total 100,00 21,00 0,00 0,00 121,00", "21 % 100,00 21,00",
                                 "Total 10,00 2,10 0,00 12,10", "21 % 10,00 2,10"})
            VERIFY_HOLDS(text, part);
    }

    void aCodeOfBothSidesNamesTheRightThirdParty()
    {
        const PrintShop shop;
        shop.supplier("ANA", {{"foNom", "Aceros Ana"}});
        shop.contact("Luis", "ANA");
        const QString eva = shop.contact<TVyContactFournisseur>("Eva", "ANA");
        shop.contact("Suelto");
        shop.payment("ANA", 5);
        shop.payment("ANA", 7, {}, purchaseSide());

        const QString contacts = shop.printed(RecordType::Contact);
        for (const char *part :
             {"Luis Reformas Ana Muñoz, S. L. Cliente", "Eva Aceros Ana Proveedor", "Suelto", "Registros: 3"})
            VERIFY_HOLDS(contacts, part);
        VERIFY_HOLDS(shop.printed(RecordType::Contact, {{"", eva}}), "Registros: 1");
        const QString card = printedCard(RecordType::Supplier, {{"", "ANA"}});
        QVERIFY2(card.contains("Eva") && !card.contains("Luis"), qPrintable(card));
        const QString paid = shop.printed(RecordType::SupplierPayment);
        QVERIFY2(paid.contains("Aceros Ana") && paid.contains("Sin banco 1 7,00") &&
                     !paid.contains("Reformas"),
                 qPrintable(paid));
    }

    void aLineWithoutArticleCountsAlsoWithoutDormantArticles()
    {
        const PrintShop shop;
        shop.invoice("ANA", {{"NAIL", 1, "10.00"_eur}, {"BOOK", 2, "3.00"_eur}});
        shop.db().execute("UPDATE PceVenLig SET vlarID=NULL WHERE vlarID='BOOK'");
        const QString text = shop.printed(ArticleStatistics, {{"CheckArSommeil", false}});
        VERIFY_HOLDS(text, "Líneas sin artículo 2 6,00");
        VERIFY_HOLDS(text, "Sin familia 3 16,00");
    }

    void whatIsMissingReachesTheMinimum()
    {
        const PrintShop shop;
        const auto some = [](double quantity) { return Items{{"ROPE", quantity, "1.00"_eur}}; };
        shop.article("ROPE");
        shop.purchase("ACME", some(10));
        shop.order("ANA", some(8));
        shop.enter(DocType::PurchaseOrder, "ACME", some(3));
        shop.db().execute("UPDATE StockDepots SET sdStkMini=12");
        VERIFY_HOLDS(shop.printed(ArticleRequirements), "ROPE ROPE 10 8 3 5 12 7 Registros: 1");
    }

    void twentyFourLabelsFillASheet()
    {
        const PrintShop shop;
        for (int i = 1; i < 25; ++i)
            shop.customer(QString("C%1").arg(i),
                          {{"clNom", "Nombre muy largo de una sociedad que no cabe en una línea"}});
        const auto screen = shop.screen(CustomerLabels);
        QCOMPARE(picturePreview(*screen, "labels"), 2);
        QCOMPARE(screen->Viewer().pages().page(1).commands.size(), 1);
        const ReportPage sheet = screen->Viewer().pages().page(0);
        QCOMPARE(sheet.commands.size(), 24);
        for (int i = 0; const DrawCommand &label : sheet.commands) {
            QCOMPARE(label.area.left, 5'000 + i % 3 * 70'000);
            QCOMPARE(label.area.top, 5'000 + i++ / 3 * 37'000);
        }
    }

    void aScannerReadsTheArticlesLabels()
    {
        const PrintShop shop;
        const QStringList codes{"8412345678905", "96385074", "8412345678900"}; // the last is no EAN
        for (const QString &code : codes)
            shop.article('A' + code, {{"arCodeBarre", code}, {"arPV", toValue("10.00"_eur)}});
        const auto screen = shop.screen(ArticleLabels);
        VERIFY_HOLDS(shop.printed(*screen), "12,10 €");
        screen->Preview();
        QVERIFY(pageImage(screen->Viewer().pages().page(0), 200).save("labels.png"));
        QProcess scanner;
        scanner.start("zbarimg", {"-q", "--nodbus", "labels.png"});
        QVERIFY(scanner.waitForFinished(-1));
        QStringList read = QString(scanner.readAllStandardOutput()).split('\n', Qt::SkipEmptyParts);
        read.sort();
        QCOMPARE(read, (QStringList{"CODE-128:8412345678900", "CODE-128:BOOK", "CODE-128:NAIL",
                                    "EAN-13:8412345678905", "EAN-8:96385074"}));
    }

    void afterRandomTradeTheTotalsAreThoseOfTheTables_data() { addStories(1); }
    void afterRandomTradeTheTotalsAreThoseOfTheTables()
    {
        QFETCH(int, seed);
        random_trade::Trader trader(seed);
        for (int step = 0; step < 300; ++step)
            (trader.*nextOperation(trader).run)();
        scriptedPrompts().reset();
        PrintShop::registerScreens();

        // A deposit counts only until an invoice has taken it in.
        const QString sales =
            " FROM PceVenEnt WHERE veType IN (11,12,63) OR (veType IN (37,38) AND "
            "COALESCE(veLinkAcFact,-1) NOT IN (SELECT veID FROM PceVenEnt WHERE veType IN (11,12,63)))";
        const QString purchases = " FROM PceAchEnt WHERE aeType IN (56,57,64)";
        const QString sold =
            "vlMontHTNet,vlMontHTNet-vlPR*vlQte FROM PceVenLig WHERE vlType='A' AND vlveID IN "
            "(SELECT veID FROM PceVenEnt WHERE veType IN (11,12,63))";
        const QString bought =
            "alMontHTNet FROM PceAchLig WHERE alType='A' AND alaeID IN (SELECT aeID" + purchases + ')';
        const QString dueDates =
            "ehMontant,CASE WHEN ehSoldee THEN 0 ELSE ehSoldeDu END FROM Echeance WHERE ";
        const auto outstanding = [](const QString &party, const QString &due, const QString &type) {
            return QString("ehSoldeDu,0,0,0 FROM Echeance WHERE %2 AND NOT ehSoldee UNION ALL SELECT "
                           "0,%1SoldeInit,0,%1Solde FROM %3 "
                           "UNION ALL SELECT 0,0,rgAffected-rgMontant,0 FROM Reglement WHERE rgType='%4'")
                .arg(party, due, type == "C" ? "Client" : "Fournisseur", type);
        };
        struct Total {
            int screen;
            QString rows; ///< their columns' sums stand side by side
            int times = 1;
        };
        const Total totals[] = {
            {SalesJournal, "veMontHTNet,veTVA,veRE,veIRPFMt,veMontTTC" + sales},
            {SalesJournal, "veMontHTNet,veTVA,veRE" + sales, 2},
            {PurchaseJournal, "aeMontHTNet,aeTVA,aeIRPFMt,aeMontTTC" + purchases},
            {AccountantsDocuments, "veMontHTNet,veTVA,veRE" + sales, 2},
            {AccountantsDocuments, "aeMontHTNet,aeTVA" + purchases, 2},
            {CustomerStatistics, sold},
            {ArticleStatistics, sold, 2},
            {ArticleHistory, sold},
            {ArticleHistory, bought},
            {SupplierStatistics, bought},
            {CustomerDueDates, dueDates + "NOT ehType"},
            {SupplierDueDates, dueDates + "ehType"},
            {CustomerOutstanding, outstanding("cl", "NOT ehType", "C")},
            {SupplierOutstanding, outstanding("fo", "ehType", "F")},
            {RecordType::CustomerPayment, "rgMontant FROM Reglement WHERE rgType='C'", 3},
            {RecordType::SupplierPayment, "rgMontant FROM Reglement WHERE rgType='F'", 3},
            {AccountantsPayments, "rgMontant FROM Reglement WHERE rgType='F'", 3},
            {CustomerRemittances, "rgMontant FROM Reglement WHERE rgType='C'"},
            {RecordType::Remittance, "csMontant FROM CSB19"},
            {RecordType::Customer, "clSolde FROM Client"},
        };
        for (const Total &total : totals) {
            QList<Currency> sums;
            for (const QVariantList &row : trader.shop.db().rows("SELECT " + total.rows)) {
                sums.resize(row.size());
                for (qsizetype i = 0; i < row.size(); ++i)
                    sums[i] += valueAs<Currency>(row[i]);
            }
            QString pattern = R"(Total (?:[-\d.,]+ )*?)";
            for (Currency sum : sums)
                pattern += QRegularExpression::escape(formatNumber(sum, "#,##0.00", spanishRegional())) + ' ';
            const QString text = PrintShop::printed(total.screen);
            QVERIFY2(
                sums.isEmpty() ? seed != 1 : text.count(QRegularExpression(pattern)) >= total.times,
                qPrintable(QString("%1: %2 is not in %3").arg(total.screen).arg(pattern, text.right(900))));
            if (total.screen == CustomerOutstanding || total.screen == SupplierOutstanding)
                QCOMPARE(sums[0] + sums[1] + sums[2], sums[3]);
        }
    }
};

TARVOS_TEST(ListFiguresTest)
#include "ListFiguresTest.moc"
