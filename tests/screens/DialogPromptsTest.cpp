#include "screens/dialogs/DialogPrompts.h"
#include "foundation/Registration.h"
#include "platform/files/Files.h"
#include "screens/dialogs/ProgressWindow.h"
#include "screens/dialogs/RecordKindDialog.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QLabel>
#include <QPushButton>

class DialogPromptsTest : public QObject {
    Q_OBJECT

    DialogPrompts dialogs;

private slots:
    void initTestCase() { registerFoundation(); }

    void answersAQuestion_data()
    {
        QTest::addColumn<Answers>("buttons");
        QTest::addColumn<Qt::Key>("key");
        QTest::addColumn<Answer>("answer");
        const Answers yesNo = Answer::Yes | Answer::No;
        QTest::newRow("enter") << yesNo << Qt::Key_Return << Answer::Yes;
        QTest::newRow("escape") << yesNo << Qt::Key_Escape << Answer::No;
        QTest::newRow("escape, with cancel") << (yesNo | Answer::Cancel) << Qt::Key_Escape << Answer::Cancel;
    }

    void answersAQuestion()
    {
        QFETCH(Answers, buttons);
        QFETCH(Qt::Key, key);
        Desk desk;
        desk.inDialog([&] {
            desk.picture("question");
            desk.press(key);
        });
        QTEST(dialogs.show({.text = "¿Desea guardar <b>los cambios</b>?", .buttons = buttons}), "answer");
    }

    void whoTypesOnDoesNotAnswerYes()
    {
        Desk desk;
        desk.inDialog([&] {
            desk.type("sesenta");
            const auto buttons = desk.front<QWidget>().findChildren<QPushButton *>();
            QVERIFY(std::ranges::none_of(buttons, &QPushButton::isDown));
            desk.press(Qt::Key_Return);
        });
        QCOMPARE(dialogs.show({.text = "¿Quiere guardar así?",
                               .buttons = Answer::Yes | Answer::No,
                               .defaultAnswer = Answer::No}),
                 Answer::No);
    }

    void aLongTextLeavesTheButtonsOnTheScreen()
    {
        const QString endless = QString("SELECT clID FROM Client WHERE clNom=1 AND ").repeated(200);
        Desk desk;
        for (const QString &text : {endless, "No se ha podido leer.\n" + endless,
                                    "No se han copiado:\n" + QString("/foto.jpg\n").repeated(500)}) {
            // The desk looks whether the box fits.
            desk.inDialog([&] { desk.press(Qt::Key_Return); });
            QCOMPARE(dialogs.show({.text = text}), Answer::Ok);
        }
    }

    void letsTheUserGoOnOnlyWithoutErrors_data()
    {
        QTest::addColumn<bool>("withError");
        QTest::addColumn<bool>("okOnly");
        QTest::addColumn<QString>("offered");
        QTest::addColumn<bool>("enterAccepts");
        QTest::newRow("warning") << false << false << "ok cancel" << true;
        QTest::newRow("error and warning") << true << false << "cancel" << false;
        QTest::newRow("only to inform") << true << true << "ok" << true;
    }

    void letsTheUserGoOnOnlyWithoutErrors()
    {
        QFETCH(bool, withError);
        QFETCH(bool, okOnly);
        TAppErrors errors{{QString("El cliente ha superado su riesgo autorizado. ").repeated(4), ekWarning}};
        if (withError)
            errors.AddError("El campo Nombre es obligatorio.");
        Desk desk;
        QStringList offered;
        desk.inDialog([&] {
            desk.picture("errors");
            for (const QString name : {"Ok", "Cancel"}) {
                if (desk.control("btn" + name).isVisible())
                    offered << name.toLower();
            }
            desk.type("\n");
        });
        QTEST(dialogs.showErrors(errors, {.okOnly = okOnly}).accepted, "enterAccepts");
        QTEST(offered.join(' '), "offered");
    }

    void asksForATextAndAKind()
    {
        Desk desk;
        desk.inDialog([&] {
            desk.picture("text");
            desk.type("Año\n");
        });
        QCOMPARE(dialogs.askText({"Filtro", "Nombre del filtro:", "Nuevo"}).value_or("-"), "Año");

        desk.inDialog([&] {
            desk.picture("kind");
            desk.press(Qt::Key_Down);
            desk.type("\n");
        });
        QCOMPARE(
            TfrmChoiceForInsert::ask("Nuevo", {{"Presupuesto", 10}, {"Pedido", 39}, {"Factura", 11}}, 39),
            11);
    }

    void opensOnlyWhatExistsAndAsksBeforeReplacing()
    {
        writeFile("there.txt", "x");
        Desk desk;
        const auto tryName = [&](const QString &name) {
            desk.inDialog([&, name] {
                desk.inDialog([&] { desk.press(Qt::Key_Escape); });
                desk.type(name + '\n');
            });
        };
        tryName("missing.txt");
        QCOMPARE(dialogs.chooseFile({.purpose = FileChoice::Open, .path = QDir::currentPath()}), "");
        const FileChoice save{
            .purpose = FileChoice::Save, .path = QDir::currentPath(), .defaultSuffix = "txt"};
        tryName("there");
        QCOMPARE(dialogs.chooseFile(save), "");
        for (const auto &[typed, chosen] : {std::pair{"new", "new.txt"},
                                            {"Cacaos, S.A.", "Cacaos, S.A.txt"},
                                            {"Facturas 26.12", "Facturas 26.12.txt"},
                                            {"new.csv", "new.csv"}}) {
            desk.inDialog([&] { desk.type(QString(typed) + '\n'); });
            QCOMPARE(dialogs.chooseFile(save), QDir::current().filePath(chosen));
        }
    }

    void progressStaysCancelledUntilItIsHidden()
    {
        Desk desk;
        const Progress progress{"Copiando artículos", 1, 3, true};
        QVERIFY(ShowProgress(progress));
        sendMessage(GetProgressHandle(), WM_SHOWSTATUS{"Copiando clientes"});
        QCOMPARE(desk.front<QWidget>().findChild<QLabel *>()->text(), "Copiando clientes");
        desk.picture("progress");
        desk.press(Qt::Key_Escape);
        QVERIFY(!ShowProgress(progress) && !ShowProgress(progress));
        HideProgress();
        QVERIFY(!QApplication::activeModalWidget() && GetProgressHandle() == WindowId::None);
        QVERIFY(ShowProgress(progress));
        HideProgress();
    }
};

TARVOS_TEST(DialogPromptsTest)
#include "DialogPromptsTest.moc"
