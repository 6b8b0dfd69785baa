#include "foundation/ProcessWide.h"
#include "foundation/company/Database.h"
#include "main_window/Program.h"
#include "main_window/frame/MainMenus.h"
#include "screens/frame/MainFrame.h"
#include "screens/windows/WizardDialog.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QPushButton>
#include <QScopeGuard>

class FirstCompanyTest : public QObject {
    Q_OBJECT
private slots:
    void aFreshInstallationGetsItsCompany()
    {
        registerProgram();
        const auto end = qScopeGuard([] {
            FreeMainWindow();
            endProcessWideObjects();
        });
        MainWindow().show();
        Desk desk(navigatorArea());
        desk.inDialog([&] {
            const TEWizard &wizard = desk.front<TfrmWizard>().wizard();
            wizard.button(WizardButton::Next).click();
            wizard.button(WizardButton::Next).click();
            desk.type("Mi tienda");
            wizard.button(WizardButton::Finish).click();
            desk.picture("first-done");
            desk.click("btnRates");
        });
        QVERIFY(MainWindow().action("actFileNew").Execute());
        QCOMPARE(desk.front().GetFormId(), Screen::Home);
        desk.inDialog([&] {
            QVERIFY2(desk.text("lblPage").startsWith("IVA"), qPrintable(desk.text("lblPage")));
            desk.press(Qt::Key_Escape);
        });
        desk.settle();

        QCOMPARE(scriptedPrompts().takeShown(), {});
        QCOMPARE(GetAppDatabase().GetAppUser().UserCode, "ADM");
        QVERIFY2(MainWindow().windowTitle().contains("tienda"), qPrintable(MainWindow().windowTitle()));
        QCOMPARE(desk.front().GetFormId(), Screen::Home);
        desk.open(Screen::listOf(RecordType::PostCode));
        desk.picture("first-post-codes");
        QVERIFY(desk.rows().startsWith("01001,Vitoria-Gasteiz,Álava,España|"));
        desk.open(Screen::listOf(RecordType::Article));
        desk.picture("first-articles");
    }
};

TARVOS_TEST(FirstCompanyTest)
#include "FirstCompanyTest.moc"
