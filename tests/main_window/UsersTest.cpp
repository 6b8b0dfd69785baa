#include "business/records/UserRecords.h"
#include "foundation/rights/ProductRights.h"
#include "main_window/Program.h"
#include "screens/lists/ListWindow.h"
#include "tests/business/ProductCompany.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QCheckBox>
#include <QTreeWidget>

namespace {

/// Goes to the node of that right on the left.
QTreeWidgetItem &select(Desk &desk, int rightId)
{
    auto &tree = desk.control<QTreeWidget>("treeRights");
    const QString caption = createAppUser()->Rights().FindByID(rightId)->Caption;
    desk.focus("treeRights");
    tree.setCurrentItem(tree.findItems(caption, Qt::MatchExactly | Qt::MatchRecursive).last());
    return *tree.currentItem();
}

void tickOperation(Desk &desk, int bit)
{
    auto &tree = desk.control<QTreeWidget>("treeOperations");
    const QString name = createAppUser()->RightNames[size_t(TAppUser::RightBitIndex(bit))];
    desk.focus("treeOperations");
    tree.setCurrentItem(tree.findItems(name, Qt::MatchExactly).first());
    desk.press(Qt::Key_Space);
}

} // namespace

class UsersTest : public QObject {
    Q_OBJECT

private slots:
    void init()
    {
        registerProgram();
        scriptedPrompts().reset();
    }

    void aNewUserLogsInWithTheRightsThatWereTicked()
    {
        const ProductCompany company;
        Desk desk;
        desk.open(Screen::listOf(RecordType::ProductUser));
        desk.click("actAppend");
        QVERIFY(!desk.front().controlOf("utugID"));
        QCOMPARE(desk.control<QCheckBox>("utBloque").checkState(), Qt::Unchecked);
        desk.fill(
            {{"utID", "ana"}, {"utNom", "Ana"}, {"utMotDePas", "secreto"}, {"edtConfirmation", "secret"}});
        select(desk, Right::SalesInvoices);
        desk.press(Qt::Key_Space);
        const QTreeWidgetItem &customers = select(desk, Right::Customers);
        desk.press(Qt::Key_Space);
        tickOperation(desk, RightBit::Modify);
        QCOMPARE(customers.checkState(0), Qt::PartiallyChecked);
        QCOMPARE(customers.parent()->checkState(0), Qt::PartiallyChecked);
        desk.picture("user");

        desk.click("actPost");
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        desk.fill({{"edtConfirmation", "secreto"}});
        desk.click("actValidate");
        QCOMPARE(company.select("SELECT utInfos FROM Utilisat WHERE utID='ANA'"), "203=96\r\n224=0");
        desk.picture("users");

        QVERIFY(company.db().Login({"ANA", "secreto"}, loTryGiven | loNoDialog));
        QVERIFY(!OpenNavigator(DocType::SalesInvoice, {.append = true}));
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
    }

    void aPasswordTypedAfterAClickReplacesThePlaceholder()
    {
        const ProductCompany company;
        Desk desk;
        desk.open(RecordType::ProductUser, {.key = "ADM"});
        for (const char *name : {"edtConfirmation", "utMotDePas", "edtConfirmation"}) {
            QTest::mouseClick(&desk.control(name), Qt::LeftButton);
            desk.settle();
            desk.type("sol");
        }
        desk.click("actValidate");
        QVERIFY(company.db().Login({"ADM", "sol"}, loTryGiven | loNoDialog));
    }

    /// Ten characters count. He is told so, and gets in with what he has typed.
    void aLongPasswordOpensTheCompany()
    {
        for (const QString &password : QStringList{"contraseña larga", "una clave larga"}) {
            const ProductCompany company;
            Desk desk;
            desk.open(RecordType::ProductUser, {.key = "ADM"});
            desk.fill({{"utMotDePas", password}, {"edtConfirmation", password}});
            scriptedPrompts().answers = {Answer::Yes};
            desk.click("actValidate");
            const QString told = scriptedPrompts().takeShown().join('|');
            QVERIFY2(told.contains("no se ha aceptado") && !told.contains(password), qPrintable(told));
            for (const QString &typed : {password, password.left(10)})
                QVERIFY2(company.db().Login({"ADM", typed}, loTryGiven | loNoDialog), qPrintable(typed));
            QVERIFY(!company.db().Login({"ADM", password.left(9)}, loTryGiven | loNoDialog));
        }
    }

    void onlyATickOfEditableRightsChangesThem()
    {
        const ProductCompany company;
        company.insert("UtilGrou", {{"ugID", "1"}, {"ugNom", "Ventas"}, {"ugInfos", "203=0"}});
        company.insert("Utilisat", {{"utID", "ANA"}, {"utNom", "Ana"}, {"utInfos", "203=32"}});
        company.insert("Utilisat", {{"utID", "BEA"}, {"utNom", "Bea"}, {"utugID", "1"}});
        Desk desk;
        for (const auto &[code, mark] : {std::pair("ADM", Qt::Checked), {"BEA", Qt::Unchecked}}) {
            desk.open(RecordType::User, {.key = code});
            const QTreeWidgetItem &customers = select(desk, Right::Customers);
            desk.press(Qt::Key_Space);
            QCOMPARE(customers.checkState(0), mark);
            QVERIFY(!desk.front().IsModified());
        }

        desk.open(RecordType::User, {.key = "ANA"});
        const QTreeWidgetItem &customers = select(desk, Right::Customers);
        desk.focus("treeOperations");
        desk.press(Qt::Key_Down);
        QVERIFY(!desk.front().IsModified());
        desk.focus("treeRights");
        desk.press(Qt::Key_Left); // to its category
        desk.press(Qt::Key_Space);
        QCOMPARE(customers.checkState(0), Qt::Checked);
        scriptedPrompts().answers = {Answer::Yes};
        desk.front().CancelEdit();
        QCOMPARE(customers.checkState(0), Qt::PartiallyChecked);

        desk.open(RecordType::UserGroup, {.key = "1"});
        desk.click("ugAdminist");
        QCOMPARE(select(desk, Right::Customers).checkState(0), Qt::Checked);
        desk.picture("group");
        desk.click("actValidate");
    }

    void whoIsNeededCannotBeDeleted()
    {
        const ProductCompany company;
        company.insert("UtilGrou", {{"ugID", "1"}, {"ugNom", "Ventas"}});
        company.insert("UtilGrou", {{"ugID", "2"}, {"ugNom", "Nadie"}});
        company.insert("Utilisat", {{"utID", "ANA"}, {"utNom", "Ana"}, {"utugID", "1"}});
        const auto colleague = company.colleague("BEA");
        QVERIFY(company.db().clearSessionFlags("ADM"));

        const std::tuple<int, QString, bool> cases[] = {{RecordType::UserGroup, "1", false},
                                                        {RecordType::UserGroup, "2", true},
                                                        {RecordType::ProductUser, "ADM", false},
                                                        {RecordType::ProductUser, "BEA", false},
                                                        {RecordType::ProductUser, "ANA", true}};
        Desk desk;
        for (const auto &[formId, key, deletable] : cases) {
            auto &list = desk.open<TfrmNDList>(Screen::listOf(formId));
            QVERIFY(list.SetKey(key));
            QCOMPARE(desk.offers("actDelete"), deletable);
            TAppObjData &record = *list.GetDataObject();
            record.SetKeyValue(key);
            QVERIFY(record.Refresh());
            QCOMPARE(record.Delete(), deletable);
        }
    }
};

TARVOS_TEST(UsersTest)
#include "UsersTest.moc"
