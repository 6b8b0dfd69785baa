#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/WizardControl.h"
#include "foundation/installation/PictureLibrary.h"
#include "tests/controls/Looking.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/HelpContext.h"
#include "widgets/Look.h"

#include <QCheckBox>
#include <QDialog>
#include <QPushButton>

using enum WizardButton;

namespace {

struct WizardDialog : QDialog {
    explicit WizardDialog(int pages)
    {
        auto *column = new QVBoxLayout(this);
        column->setContentsMargins({});
        column->addWidget(&wizard);
        while (pages--)
            new QVBoxLayout(&wizard.addPage({}));
    }

    WizardPage *page(int index) const { return wizard.pages()[index]; }
    int position() const { return int(wizard.pages().indexOf(wizard.ActivePage())); }
    void click(WizardButton kind) { QTest::mouseClick(&wizard.button(kind), Qt::LeftButton); }

    /// The initials of those of Back, Next, Finish and Cancel that are on.
    QString enabled() const
    {
        QString initials;
        for (const auto &[kind, initial] :
             {std::pair{Back, 'B'}, {Next, 'N'}, {Finish, 'F'}, {Cancel, 'C'}}) {
            if (wizard.button(kind).isEnabled())
                initials += initial;
        }
        return initials;
    }

    TEWizard wizard;
};

} // namespace

class WizardTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { applyLook(); }

    void buttonsFollowThePosition_data()
    {
        QTest::addColumn<bool>("finishAnywhere");
        QTest::addColumn<int>("finishPage");
        QTest::addColumn<QString>("enabled");
        QTest::newRow("one page") << true << -1 << "FC";
        QTest::newRow("plain") << true << -1 << "NC BNC BFC";
        QTest::newRow("closing page") << false << -1 << "NC BFC C";
        QTest::newRow("early finish") << true << 1 << "NC BNFC BNFC BFC";
    }

    void buttonsFollowThePosition()
    {
        QFETCH(bool, finishAnywhere);
        QFETCH(int, finishPage);
        QFETCH(QString, enabled);
        WizardDialog dialog(int(enabled.count(' ')) + 1);
        dialog.wizard.FinishAnywhere = finishAnywhere;
        dialog.wizard.FinishPage = dialog.wizard.pages().value(finishPage);
        activate(dialog);
        QStringList seen;
        for (WizardPage *page : dialog.wizard.pages()) {
            dialog.wizard.SetActivePage(page);
            seen << dialog.enabled();
        }
        QCOMPARE(seen.join(' '), enabled);
    }

    void keyboardLeadsThroughIt()
    {
        WizardDialog dialog(4);
        TEWizard &wizard = dialog.wizard;
        auto *agreed = new QCheckBox("Crear los datos predeterminados");
        auto *work = new TEListView;
        work->AddColumn("Tratamiento");
        dialog.page(0)->layout()->addWidget(agreed);
        dialog.page(3)->layout()->addWidget(work);
        dialog.page(3)->title = "Creación de la empresa";
        dialog.page(3)->subtitle = "El asistente crea la base de datos y guarda en ella los datos indicados.";
        wizard.SetHeaderImage(loadResIcon(PictureName::WNew256));
        setHelpContext(dialog, 401);
        wizard.FinishAnywhere = false;
        wizard.OnSelectNextPage = [&](WizardPage *) {
            return agreed->isChecked() ? dialog.page(2) : nullptr;
        };
        bool ready = false;
        dialog.page(2)->OnFinish = [&] { return std::exchange(ready, true); };
        wizard.OnFinish = [&] {
            work->AddItem("Creación de las tablas", Picture::ItemOk);
            wizard.ShowFinishOnly();
            QCOMPARE(dialog.enabled(), "");
        };
        activate(dialog);

        press(Qt::Key_Return);
        QCOMPARE(dialog.position(), 0);
        press(Qt::Key_Tab);
        QVERIFY(wizard.button(Next).hasFocus());
        press(Qt::Key_Backtab);
        press(Qt::Key_Space);
        press(Qt::Key_Return);
        QCOMPARE(dialog.position(), 2);
        press(Qt::Key_Return);
        QCOMPARE(dialog.position(), 2);
        press(Qt::Key_Return);
        QCOMPARE(dialog.position(), 3);
        QCOMPARE(dialog.enabled(), "F");
        keepPicture(dialog, "wizard");

        int asked = 0;
        setHelpViewer([&](int context) { asked = context; });
        wizard.button(Help).click();
        setHelpViewer({});
        QCOMPARE(asked, 401);
        press(Qt::Key_Return);
        QCOMPARE(dialog.result(), QDialog::Accepted);
    }

    void forwardButtonFollowsThePage()
    {
        WizardDialog dialog(3);
        dialog.page(1)->layout()->addWidget(new QCheckBox);
        activate(dialog);
        dialog.click(Next);
        press(Qt::Key_Tab);
        press(Qt::Key_Return);
        QCOMPARE(dialog.position(), 2);
    }

    void windowOutlivesItsWork_data()
    {
        QTest::addColumn<QString>("how");
        QTest::addColumn<bool>("cancellable");
        for (const char *how : {"button", "escape", "close"}) {
            QTest::addRow("%s", how) << how << true;
            QTest::addRow("%s, not cancellable", how) << how << false;
        }
    }

    void windowOutlivesItsWork()
    {
        QFETCH(QString, how);
        QFETCH(bool, cancellable);
        WizardDialog dialog(1);
        auto *option = new QCheckBox;
        dialog.page(0)->layout()->addWidget(option);
        int runs = 0;
        dialog.wizard.OnFinish = [&] {
            ++runs;
            if (!cancellable)
                dialog.wizard.disableButtons(Cancel);
            dialog.click(Finish);
            QTest::keyClick(option, Qt::Key_Space);
            if (how == "button")
                dialog.click(Cancel);
            else if (how == "escape")
                QTest::keyClick(option, Qt::Key_Escape);
            else
                dialog.close();
            QCOMPARE(dialog.wizard.keepGoing(), !cancellable);
            QVERIFY(dialog.isVisible());
        };
        activate(dialog);
        dialog.click(Finish);
        QCOMPARE(runs, 1);
        QVERIFY(!option->isChecked());
        QCOMPARE(dialog.isVisible(), !cancellable);
    }

    void failedWorkLeavesItUsable()
    {
        WizardDialog dialog(1);
        dialog.wizard.OnFinish = [&] {
            dialog.wizard.disableButtons(Finish | Cancel);
            throw Error("Disco lleno");
        };
        activate(dialog);
        dialog.click(Finish);
        QCOMPARE(scriptedPrompts().takeShown(), {"Disco lleno"});
        QCOMPARE(dialog.enabled(), "FC");

        dialog.wizard.OnCancel = [] { return false; };
        press(Qt::Key_Escape);
        QVERIFY(dialog.isVisible());
        dialog.wizard.OnCancel = {};
        press(Qt::Key_Escape);
        QVERIFY(!dialog.isVisible());
    }
};

TARVOS_TEST(WizardTest)
#include "WizardTest.moc"
