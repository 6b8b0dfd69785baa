#include "controls/grids/EditableTreeList.h"
#include "document_screens/Registration.h"
#include "document_screens/payments/DocumentPayments.h"
#include "document_screens/payments/DueDateLists.h"
#include "document_screens/payments/PaymentLists.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/options/Options.h"
#include "foundation/rights/ProductRights.h"
#include "foundation/rights/UserRights.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "screens/dialogs/DialogPrompts.h"
#include "settlements/remittances/Remittance.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include <QPlainTextEdit>

#include <QDir>

namespace {

constexpr int Payments = Screen::listOf(RecordType::CustomerPayment);
constexpr int DueDates = Screen::listOf(RecordType::CustomerDueDate);
constexpr int Remittances = Screen::listOf(RecordType::Remittance);

int rowCount(const Desk &desk)
{
    return desk.front<TfrmNDList>().GetDataSet().rowCount();
}

QString shown()
{
    return scriptedPrompts().takeShown().join('\n');
}

} // namespace

class SettlementScreensTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocumentScreens();
        scriptedPrompts().unplannedFails = true;
    }
    void init() { scriptedPrompts().reset(); }

    void aPaymentIsTypedAndAllocated()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA", {{"clNom", "Ana Muñoz"}}), {100, 50, 30});
        Desk desk;
        desk.open(RecordType::CustomerPayment, {.append = true});
        desk.fill({{"rgTiersID", "ana"}, {"rgTiersID", "nadie"}});
        QCOMPARE(shown(), "");
        QCOMPARE(desk.text("rgTiersID"), "ANA");

        desk.focus("rgMontant");
        desk.type("120");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(desk.text("lblSoldeRegs"), "Sin asignar: 20,00");
        desk.focus("dueDates");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.press(Qt::Key_L, Qt::ControlModifier);
        QCOMPARE(desk.text("lblSoldeDocs"), "Pendiente: 30,00");
        desk.picture("payment");
        desk.press(Qt::Key_U, Qt::ControlModifier);
        QCOMPARE(desk.text("lblSoldeDocs"), "Pendiente: 60,00");

        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_F8);
        QCOMPARE(shown(), "«NADIE» no se ha aceptado en Cliente; queda ANA.\n¿Quiere guardar así?");
        QCOMPARE(shop.openOf(dues[1]), 30);
        QCOMPARE(shop.owedBy("ANA"), 60);
    }

    void aPaymentInTheAccountsOrInARemittanceKeepsItsAmount()
    {
        const Shop shop;
        shop.remittingBank("3");
        const QList<int> dues = shop.directDebits(shop.debtor("ANA"), {100});
        const int free = shop.payment("ANA", 5), transferred = shop.payment("ANA", 7);
        const int remitted = shop.payment("ANA", 40, dues);
        shop.remit(dues);
        shop.db().execute("UPDATE Reglement SET rgTrans=? WHERE rgID=?", {true, transferred});
        {
            Desk desk;
            for (int key : {transferred, free, remitted}) {
                desk.open(RecordType::CustomerPayment, {.key = key});
                QCOMPARE(desk.control("rgMontant").isEnabled(), key == free);
            }
        }
        shop.setParameter("cpUnlockDocTransfCpta", true);
        Desk desk;
        desk.open(RecordType::CustomerPayment, {.key = transferred});
        desk.fill({{"rgMontant", "8"}});
        QVERIFY(desk.text("standing").contains("contabilidad"));
        QCOMPARE(shown(), "");
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_F8);
        QVERIFY(shown().contains("contabilidad"));
        QCOMPARE(shop.owedBy("ANA"), 47);
    }

    void thePaymentListComparesWhatIsDueWithWhatWasPaid()
    {
        const Shop shop;
        shop.remittingBank("3");
        const QList<int> dues = shop.bill(shop.customer("ANA", {{"clNom", "Ana Muñoz"}}), {100, 50});
        shop.payment("ANA", 120, {dues[0]});
        shop.payment(shop.customer("BEA"), 900);
        const QString supplier = shop.supplier("ANA");
        shop.payment(supplier, 7, shop.bill(supplier, {7}, purchaseSide()), purchaseSide());
        shop.db().execute("UPDATE Reglement SET rgbqID='3' WHERE rgTiersID='BEA'");

        Desk desk;
        desk.open(Payments);
        QCOMPARE(rowCount(desk), 2);
        desk.picture("payments");
        desk.press(Qt::Key_D, Qt::ControlModifier);
        QCOMPARE(rowCount(desk), 1);
        desk.press(Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(rowCount(desk), 0);

        desk.fill({{"thirdParty", "ana"}});
        QCOMPARE(rowCount(desk), 1);
        // The totals are added up after the rows have come.
        QTRY_COMPARE(desk.text("total20") + '|' + desk.text("total21") + '|' + desk.text("total22"),
                     "50,00|20,00|30,00");

        desk.click("actAppend");
        QCOMPARE(desk.text("rgTiersID"), "ANA");
        desk.fill({{"rgMontant", "50"}});
        desk.press(Qt::Key_F8);
        QTRY_COMPARE(desk.text("total20"), "0,00");

        scriptedPrompts().answers = {Answer::Yes};
        desk.click("actDelete");
        QVERIFY(shown().contains("volverán a quedar pendientes"));
        QCOMPARE(rowCount(desk), 1);
        desk.click("actNavEcheancier");
        QCOMPARE(desk.text("thirdPartyName"), "Ana Muñoz");
    }

    void dueDatesAreWrittenOffPaidAndReturnedFromTheirList()
    {
        const Shop shop;
        shop.remittingBank("3");
        const QList<int> dues = shop.directDebits(shop.debtor("ANA"), {100, 100, 30, 20});
        shop.bill(shop.supplier("ANA"), {7}, purchaseSide());
        shop.remit({dues[3]});

        Desk desk;
        auto &list = desk.open<TfrmNDList>(DueDates, {.key = dues[1]});
        QCOMPARE(rowCount(desk), 4);
        desk.click("actNavReglement");
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.openOf(dues[0]), 100);
        QCOMPARE(shop.openOf(dues[1]), 0);
        QVERIFY(!desk.offers("actNavReglement"));
        desk.click("actSolde");
        QVERIFY(shown().contains("totalmente"));

        desk.press(Qt::Key_Down);
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes}; // written off, and returned all the same
        desk.click("actSolde");
        QCOMPARE(shop.owedBy("ANA"), 120);
        desk.click("actNavRefuser");
        desk.press(Qt::Key_Down);
        QVERIFY(!desk.offers("actNavRefuser"));
        QCOMPARE(shop.select("SELECT ehEtat FROM Echeance WHERE ehType=0 ORDER BY ehID"), "N|N|R|S");
        desk.picture("due-dates");

        for (const auto &[tab, due] :
             {std::pair(TfrmNDLEcheances::Paid, dues[1]), {TfrmNDLEcheances::WrittenOff, dues[2]}}) {
            list.SetFilterId(tab);
            QCOMPARE(rowCount(desk), 1);
            QCOMPARE(list.GetKey().toInt(), due);
        }
        list.SetFilterId(-1);
        desk.fill({{"dDeb", "17/03/2010"}, {"dFin", "16/03/2010"}});
        desk.click("actApplyFilter");
        QCOMPARE(rowCount(desk), 2);

        TAppUser &user = shop.db().GetAppUser();
        user.UserCode = "BEA";
        user.Rights().FindByID(Right::CustomerPayments)->Value = RightBit::View | RightBit::Print;
        desk.settle();
        QVERIFY(!desk.offers("actSolde") && !desk.offers("actNavTransferer") &&
                !desk.offers("actNavRefuser"));
        user.UserCode = "ADM";
    }

    void lastYearsDebtsAreListedAndCollectedInJanuary()
    {
        const Shop shop;
        shop.directDebits(shop.debtor("ANA"), {100, 50});
        setClock(wallTime({today().year() + 1, 1, 4}));
        Desk desk;
        desk.open(DueDates);
        QCOMPARE(rowCount(desk), 2);
        desk.open(RecordType::Remittance, {.append = true});
        desk.focus("dueDates");
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(desk.text("csMontant"), "150,00");
        scriptedPrompts().answers = {Answer::Yes}; // drop it
        desk.front().CancelEdit();
    }

    void aPartPaymentGoesToTheDueDateThatItWasBegunFor()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {100, 80});
        Desk desk;
        desk.open(DueDates, {.key = dues[1]});
        desk.click("actNavReglement");
        desk.press(Qt::Key_D, Qt::ControlModifier);
        desk.type("30");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.press(Qt::Key_F8);
        QCOMPARE(shown(), "");
        QCOMPARE(shop.openOf(dues[1]), 50);
        QCOMPARE(shop.owedBy("ANA"), 150);
    }

    void theProposedAllocationFollowsTheAmount_data()
    {
        QTest::addColumn<QStringList>("typed");
        QTest::addColumn<int>("owed");
        QTest::addColumn<int>("open");
        QTest::newRow("a part") << QStringList{"30"} << 150 << 50;
        QTest::newRow("a part, then more") << QStringList{"30", "70"} << 110 << 10;
        QTest::newRow("more than is open") << QStringList{"30", "95"} << 85 << 0;
        QTest::newRow("from nothing") << QStringList{"0", "45"} << 135 << 35;
        QTest::newRow("the amount of another due date") << QStringList{"0", "100"} << 80 << 0;
    }

    void theProposedAllocationFollowsTheAmount()
    {
        QFETCH(QStringList, typed);
        QFETCH(int, owed);
        QFETCH(int, open);
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {100, 80})[1];
        Desk desk;
        desk.open(DueDates, {.key = due});
        desk.click("actNavReglement");
        for (const QString &amount : std::as_const(typed))
            desk.fill({{"rgMontant", amount}});
        desk.press(Qt::Key_F8);
        QCOMPARE(shown(), "");
        QCOMPARE(shop.owedBy("ANA"), owed);
        QCOMPARE(shop.openOf(due), open);
    }

    void anAmountBelowTheUsersOwnAllocationIsRefusedAndCanBeTypedAgain_data()
    {
        QTest::addColumn<Qt::Key>("key");
        QTest::newRow("leaving the field") << Qt::Key_Return;
        QTest::newRow("accepting the form") << Qt::Key_F8;
    }

    void anAmountBelowTheUsersOwnAllocationIsRefusedAndCanBeTypedAgain()
    {
        QFETCH(Qt::Key, key);
        const Shop shop;
        Desk desk;
        desk.open(DueDates, {.key = shop.bill(shop.customer("ANA"), {80}).first()});
        desk.click("actNavReglement");
        desk.press(Qt::Key_D, Qt::ControlModifier);
        desk.type("60");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.focus("rgMontant");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.type("30");
        desk.press(key);
        const auto *tip = desk.control("rgMontant").window()->findChild<QLabel *>("refusal");
        QVERIFY(tip && tip->text().contains("Antes de reducir"));
        QCOMPARE(shown(), "");
        scriptedPrompts().answers = {Answer::No};
        desk.press(Qt::Key_F8);
        QVERIFY(shown().startsWith("«30,00» no se ha aceptado en Importe; queda 60,00"));
        QCOMPARE(shop.owedBy("ANA"), 80);

        desk.press(Qt::Key_D, Qt::ControlModifier);
        desk.type("30");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.owedBy("ANA"), 50);
    }

    void anOpenPaymentListsWhatHasBeenBilledSince()
    {
        const Shop shop;
        Desk desk;
        desk.open(RecordType::CustomerPayment, {.append = true});
        desk.fill({{"rgTiersID", shop.customer("ANA")}});
        shop.bill("ANA", {100});
        screensOf(salesSide()).announceBalances({});
        QTRY_COMPARE(desk.text("lblSoldeDocs"), "Pendiente: 100,00");
        desk.fill({{"rgMontant", "100"}});
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.owedBy("ANA"), 0);
    }

    void anInvoiceIsSettledDueDateByDueDate()
    {
        TradeShop shop;
        shop.customer("ANA");
        shop.article("NAIL");
        const Doc invoice = TradeShop::enter(DocType::SalesInvoice, "ANA", {{"NAIL", 1, 100}},
                                             {{"vemrID", shop.terms("TWO", {30, 60})}});
        const QList<int> dues = shop.dueDateKeysOf(invoice);
        Desk desk;
        TfrmNavigator &list = desk.open(DueDates);
        shown();
        for (int due : dues) {
            QCOMPARE(shop.openOf(due), "60.50"_eur);
            SettleDocument(list, invoice.key, true);
            desk.settle();
            desk.press(Qt::Key_F8);
            QCOMPARE(shop.openOf(due), 0);
        }
        QCOMPARE(shown(), "");
        SettleDocument(list, invoice.key, true);
        QVERIFY(wasShown(10574));
    }

    void aDepositIsProposedAsAPayment()
    {
        TradeShop shop;
        shop.article("NAIL");
        const Doc purchase = TradeShop::enter(DocType::PurchaseInvoice, shop.supplier("ACME"),
                                              {{"NAIL", 1, 100}}, {{"veAcompte", 21}});
        Desk desk;
        proposeDepositPayment(*TradeShop::reopen(purchase), false);
        desk.settle();
        desk.picture("supplier-payment");
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.select("SELECT rgType,rgTypeReg,rgMontant,rgAffected FROM Reglement"), "F,CHQ,21,21");
        QCOMPARE(shop.owedTo("ACME"), 100);
    }

    void aQuestionThatNamesManyPaymentsFitsTheScreen()
    {
        const Shop shop;
        Desk desk;
        desk.inDialog([&] {
            desk.picture("many-payments");
            QVERIFY(desk.front<QDialog>().height() < 600);
            QCOMPARE(desk.front<QDialog>().findChild<QPlainTextEdit *>()->blockCount(), 1000);
        });
        const QString text =
            LoadText(TextId{12163}) + '\n' + QString("\n20/03/2010  ANA  60,00 €").repeated(1000);
        QCOMPARE(DialogPrompts().show({.text = text, .buttons = Answer::Yes | Answer::No}), Answer::No);
    }

    void aRemittanceIsTickedSavedWrittenAndDeleted()
    {
        const Shop shop;
        shop.remittingBank("3");
        const QList<int> dues = shop.directDebits(shop.debtor("ANA"), {100, 50, 30, 20});
        shop.payment("ANA", 40, {dues[0]});

        Desk desk;
        desk.open(Remittances);
        desk.click("actAppend");
        shop.remit({dues[3]});
        desk.fill({{"csDate", "05/03/2024"}});
        desk.focus("csbqID");
        desk.press(Qt::Key_F4);
        desk.type("Caja\n");
        desk.focus("dueDates");
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(desk.text("csMontant"), "140,00");
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Space);
        QCOMPARE(desk.text("csMontant"), "90,00");
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Space);
        QVERIFY(shown().contains("Otro usuario"));
        desk.picture("remittance");

        const QString file = QDir(GetAppOptions().GetPathExport()).filePath("305032024.C19");
        scriptedPrompts().answers = {Answer::Yes}; // write it now
        desk.inDialog([&] {
            desk.picture("remittance-file");
            desk.press(Qt::Key_Return);
            if (QApplication::activeModalWidget())
                desk.front<QDialog>().accept();
        });
        desk.click("actPost");
        QVERIFY2(QFile::exists(file), qPrintable(shown()));
        QCOMPARE(readFile(file).mid(4 * 164 + 88, 10), "0000009000");
        QCOMPARE(shop.owedBy("ANA"), 70);
        QVERIFY(!desk.offers("actSelectAll") && !desk.control("csDate").isEnabled());
        desk.picture("remittance-saved");
        desk.press(Qt::Key_Escape);

        desk.picture("remittances");
        desk.inDialog([&] {
            QVERIFY(!desk.control("createPayments").isEnabled());
            desk.picture("remittance-copy");
        });
        desk.click("actGenerer");
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes};
        desk.click("actDelete");
        QVERIFY(!shown().contains("40,00"));
        QCOMPARE(shop.owedBy("ANA"), 160);
        QCOMPARE(rowCount(desk), 1);
    }

    void ofTwoWhoGenerateOneRemittanceOnlyTheFirstGetsAFile()
    {
        TradeShop shop;
        shop.remittingBank("3");
        shop.article("NAIL");
        const Doc stored = shop.invoice(shop.debtor("ANA"), {{"NAIL", 1, 100}});
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
        const int key = shop.remit(shop.dueDateKeysOf(stored));
        QDir exports(GetAppOptions().GetPathExport());
        exports.removeRecursively();
        Desk desk;
        desk.open(Remittances);

        desk.inDialog([&] {
            TVyRemiseCSB19::Generate(nullptr, key, true, shop.path("theirs.C19"), today());
            desk.front<QDialog>().accept();
        });
        desk.click("actGenerer");
        QVERIFY(QFile::exists(shop.path("theirs.C19")));
        QCOMPARE(exports.entryList(QDir::Files), QStringList());
        QVERIFY(shown().contains("Otro usuario acaba de generar"));
    }

    void whoMayOnlyViewWritesNoFirstFile()
    {
        const Shop shop;
        shop.remittingBank("3");
        const int key = shop.remit(shop.directDebits(shop.debtor("ANA"), {100}));
        TAppUser &user = shop.db().GetAppUser();
        user.UserCode = "EVA";
        user.Rights().FindByID(Right::Remittances)->Value = RightBit::View;
        Desk desk;
        desk.open(Remittances);
        desk.click("actGenerer");
        QVERIFY(!shown().isEmpty());
        desk.open(RecordType::Remittance, {.key = key});
        QVERIFY(!desk.offers("actGenerer"));
    }

    void anInvoiceAndItsRemittanceFollowEachOther()
    {
        TradeShop shop;
        shop.remittingBank("3");
        shop.article("NAIL");
        const Doc stored = shop.invoice(shop.debtor("ANA"), {{"NAIL", 1, 100}});
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
        const int key = shop.remit(shop.dueDateKeysOf(stored));
        Desk desk;
        TfrmNavigator &invoice = desk.open(stored.type, {.key = stored.key});
        TfrmNavigator &remittance = desk.open(RecordType::Remittance, {.key = key});
        TfrmNavigator &remittances = desk.open(Remittances);
        const auto turnTo = [&](TfrmNavigator &window) -> Desk & {
            window.Show();
            desk.settle();
            return desk;
        };

        desk.open(RecordType::CustomerPayment, {.append = true});
        desk.fill({{"rgTiersID", "ANA"}, {"rgMontant", "21"}});
        desk.click("actAffectMax");
        desk.press(Qt::Key_F8);
        QVERIFY(turnTo(remittances).rows().contains("100,00"));
        QCOMPARE(turnTo(remittance).text("csMontant"), "100,00");

        desk.inDialog([&] { desk.front<QDialog>().accept(); });
        desk.click("actGenerer");
        QCOMPARE(turnTo(invoice).text("veDocPaye"), "Pagado");

        desk.open(DueDates);
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes};
        desk.click("actNavRefuser");
        QCOMPARE(turnTo(invoice).text("veDocPaye"), "Parcial");
    }

    void aReturnedDebitIsDebitedAgainLessWhatTheCustomerHasTransferred()
    {
        TradeShop shop;
        shop.remittingBank("3");
        shop.article("NAIL");
        shop.debtor("ANA");
        shop.db().execute("UPDATE Banque SET bqPrincipale=-1");
        shop.invoice("ANA", {{"NAIL", 1, 360}});
        const int returned = shop.dueDateKeysOf(shop.invoice("ANA", {{"NAIL", 1, 720}})).first();
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");

        Desk desk;
        desk.open(RecordType::CustomerPayment, {.append = true});
        desk.fill({{"rgTiersID", "ANA"}, {"rgMontant", "535,60"}});
        desk.focus("dueDates");
        for (int due = 0; due < 2; ++due) {
            desk.press(Qt::Key_A, Qt::ControlModifier);
            desk.press(Qt::Key_Down);
        }
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.openOf(returned), "771.20"_eur);

        // It comes back each month.
        for (const int month : {4, 5}) {
            setClock(wallTime({2010, month, 1}));
            desk.open(RecordType::Remittance, {.append = true});
            desk.focus("dueDates");
            desk.press(Qt::Key_S, Qt::ControlModifier);
            QCOMPARE(desk.text("csMontant"), "771,20");
            scriptedPrompts().answers = {Answer::Yes}; // write the file now
            desk.inDialog([&] { desk.front<QDialog>().accept(); });
            desk.click("actPost");
            QCOMPARE(shop.owedBy("ANA"), 0);

            desk.open(DueDates, {.key = returned});
            DialogPrompts dialogs;
            const QScopeGuard restore([before = installPrompts(&dialogs)] { installPrompts(before); });
            const auto pressEnter = [&] { desk.press(Qt::Key_Return); };
            desk.inDialog(pressEnter);
            desk.inDialog([&] {
                desk.picture("returned-debit");
                pressEnter();
            });
            desk.click("actNavRefuser");
            QCOMPARE(shop.owedBy("ANA"), "771.20"_eur);
            QCOMPARE(shop.select("SELECT rgMontant FROM Reglement"), "535.6");
            desk.inDialog(pressEnter); // to be remitted again
            desk.click("actNavRefuser");
        }
    }
};

TARVOS_TEST(SettlementScreensTest)
#include "SettlementScreensTest.moc"
