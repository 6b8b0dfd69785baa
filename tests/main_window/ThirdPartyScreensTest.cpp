#include "controls/panels/PagesAndStatusBar.h"
#include "document_screens/payments/PaymentForm.h"
#include "foundation/company/Database.h"
#include "foundation/rights/ProductRights.h"
#include "main_window/Program.h"
#include "record_screens/third_parties/ContactsGrid.h"
#include "record_screens/third_parties/ThirdPartyForm.h"
#include "record_screens/third_parties/ThirdPartyLists.h"
#include "tests/documents/TradeShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

namespace {

struct Office : TradeShop {
    Office() { registerProgram(); }

    TfrmNDList &openList(int recordId) { return desk.open<TfrmNDList>(Screen::listOf(recordId)); }
    TDBGContacts &contactsOf(int formId, const QString &code)
    {
        desk.open(formId, {.key = code});
        desk.focus("dbgContacts");
        return desk.control<TDBGContacts>("dbgContacts");
    }
    QString shownField(const QString &name) const
    {
        return desk.front<TfrmNDForm>().objectAs().field(name).GetAsString();
    }

    Desk desk;
};

} // namespace

class ThirdPartyScreensTest : public QObject {
    Q_OBJECT
private slots:
    void init() { scriptedPrompts().reset(); }

    void aCustomerIsTypedInFromTheList()
    {
        Office office;
        Desk &desk = office.desk;
        office.insert("CodePost",
                      {{"cpID", 1}, {"cpCode", "28001"}, {"cpVille", "Madrid"}, {"cppaID", "ES"}});
        office.setParameter("acUseClient", true);
        office.openList(RecordType::Customer);
        desk.inDialog([&] { desk.press(Qt::Key_Return); });
        desk.click("actAppend");
        QVERIFY(!desk.control("clID").isEnabled());
        QVERIFY(!desk.offers("actContactN") && !desk.offers("actReglement"));

        desk.type("Ana Ruiz");
        desk.fill({{"clCivilite", "Sra."},
                   {"clAdr1", "Serrano, 4"},
                   {"clCP", "28001"},
                   {"clEncoursM", "1000"},
                   {"clSoldeInit", "1250"}});
        desk.click("actExecuteFact2Livr");
        QCOMPARE(desk.text("lblDepass"), "250,00");
        desk.focus("clRE");
        desk.press(Qt::Key_Space);
        desk.picture("customer");
        desk.focus("clTypeCompta");
        desk.press(Qt::Key_F4);
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Return);
        desk.picture("customer-management");
        QVERIFY(!desk.control("clRE").isEnabled());
        desk.press(Qt::Key_F8);
        QCOMPARE(scriptedPrompts().takeShown(), {});
        QCOMPARE(office.select(
                     "SELECT clCivilite, clNom, clLivrAdr1, clLivrVille, clSolde FROM Client WHERE clRE=0"),
                 "Sra.,Ana Ruiz,Serrano, 4,Madrid,1250");
        QVERIFY(desk.rows().contains("Ana Ruiz"));
    }

    void aFormShowsWhatOthersHaveSaved()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(RecordType::Customer, {.key = office.customer("ANA")});
        office.invoice("ANA", {{"", 1, 100}});
        desk.fill({{"clNom", "Ana Ruiz"}});
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(desk.text("lblTiersEncoursInfo"), "121,00");

        // Whoever is late keeps what he has typed, until he gives it up.
        desk.fill({{"clNom", "Typed"}});
        office.db().execute("UPDATE Client SET clNom='Saved meanwhile', clEditCntr=clEditCntr+1");
        scriptedPrompts().reset();
        desk.press(Qt::Key_F8);
        QVERIFY(scriptedPrompts().takeShown().join("").contains("Anote lo que quiera conservar"));
        QCOMPARE(desk.text("clNom"), "Typed");
        desk.picture("customer-late");
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_Escape);
        QCOMPARE(desk.text("clNom"), "Saved meanwhile");
    }

    void aDuplicateOwesNothingAndHasNoContact()
    {
        Office office;
        office.contact("Eva", office.customer("ANA", {{"clSoldeInit", 100}}));
        office.openList(RecordType::Customer);
        office.desk.click("actDupplicate");
        if (office.desk.control("clID").isEnabled())
            office.desk.fill({{"clID", "BEA"}});
        office.desk.press(Qt::Key_F8);
        QCOMPARE(office.select(
                     "SELECT clNom, clSolde, clSoldeInit FROM Client WHERE clID<>'ANA' AND clcoID IS NULL"),
                 "ANA,0,0");
        QCOMPARE(office.desk.front().GetKey(), office.select("SELECT clID FROM Client WHERE clID<>'ANA'"));
    }

    void theListFollowsItsRowsWithoutQueries()
    {
        Office office;
        Desk &desk = office.desk;
        office.customer("ANA");
        office.contact<TVyContactProspect>("Eva", office.prospect("BEA"));
        TfrmNDList &list = office.openList(RecordType::Customer);
        desk.picture("customers");
        QVERIFY(desk.offers("actReglement") && !desk.offers("actToggleProspect"));
        {
            const StatementProbe probe(office.db().GetConnection());
            desk.press(Qt::Key_Down);
            QCOMPARE(probe.statements(), {});
        }
        QVERIFY(!desk.offers("actReglement") && !desk.offers("actEMail"));
        QCOMPARE(list.GetRecordFormId(), RecordType::Prospect);
        QCOMPARE(list.GetPrintFormId(), 69);

        // Its form, open meanwhile, gives way to that of a customer.
        desk.press(Qt::Key_Return);
        desk.picture("prospect");
        list.Show();
        desk.click("actToggleProspect");
        QCOMPARE(office.select("SELECT clType, coType FROM Client, Contact WHERE clID='BEA'"), "C,C");
        QCOMPARE(desk.captions(), QStringList({"Lista de clientes y potenciales", "Cliente BEA"}));

        list.SetFilterId(2);
        QCOMPARE(list.windowTitle(), "Lista de clientes potenciales");
        QCOMPARE(list.GetPrintFormId(), RecordType::Prospect);
    }

    void aProspectIsConvertedInItsForm()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(RecordType::Prospect, {.key = office.prospect("BEA")});
        desk.fill({{"clNom", "Beatriz"}});
        scriptedPrompts().answers = {Answer::No};
        desk.press(Qt::Key_T, Qt::ControlModifier);
        QCOMPARE(office.shownField("clType"), "P");
        {
            StatementProbe probe(office.db().GetConnection());
            probe.failOn("UPDATE Client");
            scriptedPrompts().answers = {Answer::Yes};
            desk.press(Qt::Key_T, Qt::ControlModifier);
            QVERIFY(probe.hasFailed());
        }
        QCOMPARE(office.shownField("clType") + office.shownField("clNom"), "PBeatriz");

        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_T, Qt::ControlModifier);
        QCOMPARE(desk.captions(), {"Cliente Beatriz"});
        QCOMPARE(office.select("SELECT clType, clNom FROM Client"), "C,Beatriz");
    }

    void whatIsTypedOfAProspectOutlivesHisFirstOrder()
    {
        Office office;
        Desk &desk = office.desk;
        office.contact<TVyContactProspect>("Eva", office.prospect("BEA"));
        desk.open(RecordType::Prospect, {.key = "BEA"});
        desk.fill({{"clNom", "Beatriz"}});
        TfrmNavigator &form = desk.front();
        desk.open(DocType::SalesOrder, {.append = true});
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes}; // to the prospect, and to an empty order
        desk.fill({{"veTiersID", "BEA"}});
        desk.press(Qt::Key_F8);
        QCOMPARE(office.select("SELECT clType, clNom FROM Client"), "C,BEA");

        form.Show();
        scriptedPrompts().reset();
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(scriptedPrompts().takeShown(), {});
        QCOMPARE(office.select("SELECT clType, clNom, coType FROM Client, Contact"), "C,Beatriz,C");
        QCOMPARE(desk.captions(), {"Cliente Beatriz"});
    }

    void contactsAreKeptWithTheKeyboard()
    {
        Office office;
        Desk &desk = office.desk;
        const QString loose = office.contact("Zoe");
        const auto stored = [&] {
            desk.click("actPost");
            return office.select("SELECT coNom FROM Contact WHERE coTiersID='ANA' ORDER BY coNom") +
                   " main:" + office.select("SELECT coNom FROM Client INNER JOIN Contact ON coID=clcoID");
        };
        TDBGContacts &grid = office.contactsOf(RecordType::Customer, office.customer("ANA"));

        // The customer is locked by his own form while the contact is saved.
        desk.fill({{"clNom", "Ana"}});
        desk.focus("dbgContacts");
        desk.press(Qt::Key_N, Qt::ControlModifier | Qt::ShiftModifier);
        desk.type("Eva\n");
        desk.picture("contact");
        desk.press(Qt::Key_F8);
        QCOMPARE(scriptedPrompts().takeShown(), {});
        QCOMPARE(stored(), "Eva main:Eva");

        desk.focus("dbgContacts");
        desk.press(Qt::Key_F, Qt::ControlModifier);
        desk.front().SetKey(loose);
        desk.picture("contacts");
        desk.press(Qt::Key_Return);
        QCOMPARE(grid.rows().Count(), 2);
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_P, Qt::ControlModifier);
        desk.picture("customer-contacts");
        // The key that saves does so on this page too.
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QVERIFY(!desk.front().IsModified());
        QCOMPARE(office.select("SELECT coNom FROM Client INNER JOIN Contact ON coID=clcoID"), "Zoe");

        desk.focus("dbgContacts");
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_X, Qt::ControlModifier);
        QCOMPARE(stored(), "Eva main:Eva");
        desk.focus("dbgContacts");
        desk.press(Qt::Key_D, Qt::ControlModifier);
        QCOMPARE(stored(), " main:");
        QCOMPARE(office.select("SELECT coNom FROM Contact"), "Eva");
    }

    void deletingAContactAndConvertingAProspectNeedTheirRights()
    {
        Office office;
        Desk &desk = office.desk;
        office.contact<TVyContactProspect>("Eva", office.prospect("BEA"));
        TAppUser &user = office.db().GetAppUser();
        user.UserCode = "EVA";
        user.Rights().FindByID(Right::Customers)->Value = RightBit::View;
        user.Rights().FindByID(Right::Contacts)->Value = RightBit::View | RightBit::Modify;
        office.openList(RecordType::Customer);
        desk.click("actToggleProspect");
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);

        user.Rights().FindByID(Right::Customers)->Value = RightBit::View | RightBit::Modify;
        office.contactsOf(RecordType::Prospect, "BEA");
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_X, Qt::ControlModifier);
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QCOMPARE(office.select("SELECT clType, coNom FROM Client, Contact"), "P,Eva");
    }

    void pagesAreTurnedWithTheKeyboard()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(RecordType::Customer, {.key = office.customer("ANA")});
        desk.press(Qt::Key_PageDown, Qt::ControlModifier);
        QCOMPARE(desk.focused(), "clCompte");
        desk.press(Qt::Key_PageUp, Qt::ControlModifier);
        desk.press(Qt::Key_PageUp, Qt::ControlModifier);
        QCOMPARE(desk.focused(), "clFichier");
    }

    void deletingAContactRefreshesTheFormsOfItsKind()
    {
        Office office;
        Desk &desk = office.desk;
        office.contact("Zoe");
        office.contact<TVyContactFournisseur>("Eva", office.supplier("ACME"));
        TDBGContacts &grid = office.contactsOf(RecordType::Supplier, "ACME");
        QCOMPARE(grid.rows().Count(), 1);
        office.openList(RecordType::Supplier);
        desk.click("actContacts");
        scriptedPrompts().answers = {Answer::Yes};
        desk.click("actDelete");
        QVERIFY(scriptedPrompts().takeShown().join("").contains("ACME"));
        QCOMPARE(grid.rows().Count(), 0);
        QCOMPARE(office.select("SELECT coNom FROM Contact"), "Zoe");
    }

    void aNewDocumentIsForThePartyAsItIsSaved()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(RecordType::Supplier, {.key = office.supplier("ACME")});
        desk.fill({{"foNom", "Aceros"}, {"foDelais", "7"}});
        desk.picture("supplier");
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        desk.click("actFactN");
        QCOMPARE(desk.front().GetFormId(), RecordType::Supplier);
        desk.click("actFactN");
        QCOMPARE(desk.front().GetFormId(), DocType::PurchaseInvoice);
        QCOMPARE(office.shownField("aeNom"), "Aceros");
        QCOMPARE(office.select("SELECT foDelais FROM Fournisseur"), "7");
    }

    void lookUpsBringWhatWasPicked()
    {
        Office office;
        Desk &desk = office.desk;
        office.insert("CodePost", {{"cpID", 1}, {"cpCode", "05001"}, {"cpVille", "Ávila"}, {"cppaID", "ES"}});
        const auto pickFirst = [&](const QString &name) {
            desk.focus(name);
            desk.press(Qt::Key_F4);
            desk.press(Qt::Key_Return);
        };
        desk.open(RecordType::Representative, {.append = true});
        desk.type("Raúl\n");
        pickFirst("rpCP");
        desk.picture("representative");
        desk.press(Qt::Key_F8);
        QCOMPARE(office.select("SELECT rpNom, rpCp, rpVille FROM Representant"), "Raúl,05001,Ávila");

        office.contact("Eva");
        desk.open(RecordType::Customer, {.key = office.customer("ANA")});
        pickFirst("clCivilite");
        pickFirst("clLivrcoID");
        QCOMPARE(desk.text("fldmrLibelle"), "Eva");
        desk.press(Qt::Key_F8);
        QCOMPARE(office.select("SELECT COUNT(*) FROM Client INNER JOIN Civilite ON ciLibelle=clCivilite"),
                 "1");
        QCOMPARE(office.select("SELECT coTiersID FROM Contact"), "ANA");
    }

    void aNewPaymentTakesTheOldestDueDateOfItsOwnSide()
    {
        Office office;
        Desk &desk = office.desk;
        office.bill(office.customer("ANA"), {"30.00"_eur, "50.00"_eur});
        office.bill(office.supplier("ANA"), {"70.00"_eur}, purchaseSide());
        office.customer("BEA");
        const auto proposal = [&](int formId, const QString &code) {
            desk.open(formId, {.key = code});
            const QString notYetDue = desk.text("lblTotEchFact") + " " + desk.text("fldBonPayeur");
            desk.picture("figures-" + code);
            desk.click("actReglement");
            return notYetDue + " " + office.shownField("rgTiersID") + " " + office.shownField("rgMontant");
        };
        QCOMPARE(proposal(RecordType::Customer, "ANA"), "80,00 Pagos al día ANA 30");
        QCOMPARE(proposal(RecordType::Supplier, "ANA"), "70,00 Pagos al día ANA 70");
        QCOMPARE(proposal(RecordType::Customer, "BEA"), "0,00 Pagos al día BEA 0");
        QCOMPARE(office.shownField("rgTypeReg"), "CHQ");
    }
};

TARVOS_TEST(ThirdPartyScreensTest)
#include "ThirdPartyScreensTest.moc"
