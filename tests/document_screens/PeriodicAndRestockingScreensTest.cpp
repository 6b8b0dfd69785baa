#include "controls/edits/ButtonEdits.h"
#include "controls/edits/ListEdits.h"
#include "document_screens/Registration.h"
#include "document_screens/restocking/RestockingWizard.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "foundation/options/ProductOptions.h"
#include "screens/MainCommands.h"
#include "screens/lists/ListWindow.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

#include <QPushButton>

namespace {

constexpr int Rules = Screen::listOf(RecordType::PeriodicInvoice);

/// Stands in for the list of customers, which belongs to a later room.
class Customers : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Customer);

protected:
    DefaultColumns defaultColumns() const override { return {{"clID"}}; }
};

struct Office {
    Office()
    {
        registerDocumentScreens();
        RegisterNavigatorClass<Customers>();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}});
        shop.customer("BEA", {{"clNom", "Beatriz Soler"}});
        shop.article("NAIL", {{"sdStkMini", 10}});
    }

    Doc model(const QString &customer) const
    {
        return shop.enter(DocType::SalesInvoice, customer, {{"NAIL", 1, 50}},
                          {{"veDate", toValue(QDate(2009, 1, 1))}});
    }
    /// On Mondays, so that this many are due today.
    void weekly(const QString &customer, int due) const
    {
        shop.add<TVyFactPerio>({{"fpveID", model(customer).key},
                                {"fpFrequence", 0},
                                {"fpDateDebut", toValue(QDate(2010, 3, 22).addDays(-7 * due))}});
    }
    void choose(const QString &list, int value) const { desk.control<TEImageEdit>(list).SetValueInt(value); }
    /// Takes the first row of the list that the edit opens.
    void pickInto(const QString &edit)
    {
        desk.inDialog([this] { desk.front().SelectAndClose(); });
        desk.focus(edit);
        desk.press(Qt::Key_F4);
    }
    void turn(WizardButton button)
    {
        desk.front<TfrmWizard>().wizard().button(button).click();
        desk.settle();
    }

    TradeShop shop;
    Desk desk;
};

} // namespace

class PeriodicAndRestockingScreensTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        applyLook();
        scriptedPrompts().unplannedFails = true;
    }

    void theNextDateFollowsTheForm()
    {
        Office office;
        Desk &desk = office.desk;
        const auto next = [&] { return desk.text("daeProchaine"); };
        office.model("ANA");
        QVERIFY(!desk.open(RecordType::PeriodicInvoice, {.append = true}).IsModified());
        desk.fill({{"fldveNumero", "fa00000001"}});
        QCOMPARE(desk.text("fldveNom"), "Ferretería Ana Ruiz");
        QCOMPARE(next(), "05/04/2010");
        desk.picture("periodic-monthly");

        office.choose("imePeriodicite", 0);
        QCOMPARE(next(), "15/03/2010");
        office.choose("imeJourSem1", 6);
        QCOMPARE(next(), "19/03/2010");
        QVERIFY(!desk.control("radNumJour").isEnabled() && !desk.control("daeDerniere").isEnabled());
        desk.picture("periodic-weekly");

        office.choose("imePeriodicite", 3);
        QCOMPARE(next(), "02/04/2010");
        desk.click("radNumJour");
        desk.focus("spnJour");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.type("31");
        QCOMPARE(next(), "30/04/2010");
        QCOMPARE(desk.control<TEImageEdit>("imeMois2").Values().join(' '), "1 2 3");
        office.choose("imeMois2", 3);
        QCOMPARE(next(), "31/03/2010");
        desk.picture("periodic-quarterly");
        desk.click("actPost");
        const QString stored = "SELECT fpFrequence,fpTypeFreq,fpMois,fpNumJour FROM FactPerio";
        QCOMPARE(office.shop.select(stored), "3,2,3,31");

        QVERIFY(closeNavigators());
        TfrmNavigator &form = desk.open(RecordType::PeriodicInvoice, {.key = 1});
        QVERIFY(!form.IsModified());
        office.choose("imePeriodicite", 0);
        scriptedPrompts().answers = {Answer::Yes};
        form.CancelEdit();
        QVERIFY(desk.control("spnJour").isEnabled() && !form.IsModified());
        QCOMPARE(next(), "31/03/2010");
        desk.focus("spnJour");
        desk.press(Qt::Key_Down, Qt::ShiftModifier);
        QCOMPARE(next(), "30/03/2010");
        office.choose("imePeriodicite", 2);
        desk.click("actPost");
        QCOMPARE(office.shop.select(stored), "2,2,1,30");
    }

    void aPickedModelStaysTheOnePicked()
    {
        Office office;
        Desk &desk = office.desk;
        office.shop.setParameter("soEdtNumDoc", true);
        office.model("ANA");
        const Doc corrective = office.shop.enter(DocType::SalesCorrective, "BEA", {{"NAIL", 1, 5}},
                                                 {{"veNumero", "FA00000001"}});
        desk.open(RecordType::PeriodicInvoice, {.append = true});
        desk.focus("fldveNumero");
        desk.press(Qt::Key_F4);
        QCOMPARE(desk.front().GetFilterId(), DocType::SalesInvoice);
        desk.front().SetFilterId(corrective.type);
        desk.front().SelectAndClose();
        desk.settle();
        desk.click("actPost");
        QCOMPARE(office.shop.select("SELECT fpveID FROM FactPerio").toInt(), corrective.key);
    }

    void invoicesAreGeneratedFromTheList()
    {
        Office office;
        Desk &desk = office.desk;
        office.weekly("BEA", 21);
        office.weekly("ANA", 2);
        TfrmNavigator &list = desk.open(Rules);
        const QString ana = "ANA,Ferretería Ana Ruiz,FA00000002,Semanal,,08/03/2010",
                      bea = "BEA,Beatriz Soler,FA00000001,Semanal,,26/10/2009";
        QCOMPARE(desk.rows(), ana + '|' + bea);
        desk.picture("periodic-list");
        for (const auto &[from, customer, rows] : {std::tuple("0103", "", ana), std::tuple("", "bea", bea)}) {
            desk.control<QLineEdit>("from").clear();
            desk.fill({{"from", from}, {"thirdParty", customer}});
            desk.click("actApplyFilter");
            QCOMPARE(desk.rows(), rows);
        }

        const auto generate = [&](const std::function<void()> &steps) {
            desk.inDialog([&] { steps(), desk.click("btnOk"); });
            list.Show();
            desk.click("actGenerer");
        };
        generate([&] {
            desk.fill({{"bteClientAu", "nadie"}});
            desk.click("btnOk");
            QVERIFY(wasShown(12021));
            desk.control<QLineEdit>("bteClientAu").clear();
            office.pickInto("bteClientDu");
            QCOMPARE(desk.text("bteClientAu"), "ANA");
            desk.picture("periodic-dialog");
            desk.click("chkDateJour");
            scriptedPrompts().answers = {Answer::Yes}; // open both invoices
        });
        QVERIFY(wasShown(12023));
        QCOMPARE(desk.captions().size(), 3);
        QCOMPARE(office.shop.select("SELECT COUNT(*) FROM PceVenEnt WHERE veDate LIKE '2010-03-08%'"), "1");
        generate([] {});
        QCOMPARE(scriptedPrompts().takeShown(), QStringList{FormatText(TextId{12027}, 21)});
        generate([] {});
        QVERIFY(wasShown(12025));
    }

    void theWizardOrdersInBothModes()
    {
        Office office;
        Desk &desk = office.desk;
        office.shop.article("BOLT", {{"sdStkMini", 5}, {"arLib", "Tornillo de 8 mm"}});
        office.shop.insert("ArticleTarifFr", {{"atID", 1},
                                              {"atarID", "NAIL"},
                                              {"atNumTarif", 1},
                                              {"atDefTarif", true},
                                              {"atfoID", office.shop.supplier("ACME")}});
        const QString order = office.shop.headerOf(office.shop.order("ANA", {{"NAIL", 3}}), "veNumero");
        const auto finish = [&](const QString &picture) {
            scriptedPrompts().answers = {Answer::Yes}; // open the order
            office.turn(WizardButton::Next);
            office.turn(WizardButton::Finish);
            desk.picture(picture);
            office.turn(WizardButton::Finish);
        };

        desk.inDialog([&] {
            desk.picture("restocking-start");
            office.turn(WizardButton::Next);
            QVERIFY(!desk.control("documentFrom").isEnabled());
            desk.picture("restocking-stock");
            finish("restocking-stock-done");
        });
        mainCommands().restocking();
        QVERIFY(wasShown(12345));
        QCOMPARE(desk.front().GetFormId(), DocType::PurchaseOrder);

        desk.inDialog([&] {
            QVERIFY(desk.captions().isEmpty());
            office.turn(WizardButton::Next);
            QCOMPARE(desk.text("documentTo"), order);
            desk.control<QLineEdit>("documentTo").clear();
            office.turn(WizardButton::Next);
            QVERIFY(wasShown(12656));
            office.pickInto("documentFrom");
            desk.picture("restocking-documents");
            finish("restocking-documents-done");
        });
        StartRestockingWizard(order);
        QCOMPARE(office.shop.select("SELECT alQte FROM PceAchLig ORDER BY alID"), "13|3");
    }

    void theWizardWorksAlone()
    {
        Office office;
        const auto colleagueGetsIn = [&] { return errorOf([&] { office.shop.colleague(); }).isEmpty(); };
        {
            const auto colleague = office.shop.colleague();
            StartRestockingWizard();
            QVERIFY(wasShown(12320));
        }
        office.desk.inDialog([&] { QVERIFY(!colleagueGetsIn()); });
        StartRestockingWizard();

        office.desk.open(RecordType::PeriodicInvoice, {.append = true});
        office.choose("imePeriodicite", 0);
        scriptedPrompts().answers = {Answer::Cancel};
        StartRestockingWizard();
        QCOMPARE(office.desk.captions().size(), 1);
        QVERIFY(colleagueGetsIn());
    }

    void eachNeedsItsRight()
    {
        Office office;
        TAppUser &user = GetAppDatabase().GetAppUser();
        user.UserCode = "EVA";
        for (TAppUserRight *each : user.Rights().all())
            each->Value = each->ID == 210 || each->ID == 211 ? 0 : each->DefaultValue;
        QVERIFY(!OpenNavigator(Rules) && !OpenNavigator(RecordType::PeriodicInvoice, {.append = true}));
        StartRestockingWizard();
        QCOMPARE(scriptedPrompts().takeShown().size(), 3);
        user.UserCode = "ADM";
    }
};

TARVOS_TEST(PeriodicAndRestockingScreensTest)
#include "PeriodicAndRestockingScreensTest.moc"
