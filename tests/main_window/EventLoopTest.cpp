#include "main_window/Program.h"
#include "screens/frame/Application.h"
#include "screens/startup/SplashScreen.h"
#include "tests/support/Test.h"

#include <QDialog>

namespace {

class Thrower : public QObject {
    void customEvent(QEvent *) override { throw Error("se ha roto"); }
};

} // namespace

class EventLoopTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { registerProgram(); }

    void anExceptionIsToldAndTheUserDecides()
    {
        Thrower thrower;
        for (int n = 0; n < 2; ++n)
            QCoreApplication::postEvent(&thrower, new QEvent(QEvent::User));
        scriptedPrompts().answers = {Answer::Yes, Answer::No};
        QCOMPARE(QApplication::exec(), ExitFailed);
        QCOMPARE(scriptedPrompts().shown.filter("se ha roto").size(), 2);
    }

    void theSplashYieldsToADialog()
    {
        TfrmDSplash splash({});
        splash.show();
        QDialog dialog;
        dialog.setModal(true);
        dialog.show();
        QVERIFY(!splash.isVisible());
    }
};

int main(int argc, char **argv)
{
    return runInTestSurroundings<Application>(argc, argv,
                                              [&] { return runTestOrChild<EventLoopTest>(argc, argv); });
}

#include "EventLoopTest.moc"
