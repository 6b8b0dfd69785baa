#include "controls/pickers/PictureView.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QFileDialog>

class PictureViewTest : public QObject {
    Q_OBJECT

    static void savePicture(const QString &fileName, Qt::GlobalColor color)
    {
        QImage picture(900, 600, QImage::Format_RGB32);
        picture.fill(color);
        QVERIFY(picture.save(fileName, "PNG"));
    }
    static QColor middle(QWidget &widget)
    {
        return widget.grab().toImage().pixelColor(widget.rect().center() + QPoint(25, 0));
    }

private slots:
    void initTestCase() { applyLook(); }

    void showsTheFileOfItsFolder()
    {
        QWidget window;
        TEPictureView &view = *TEPictureView::CreateInFolder(&window, QDir::homePath() + "/empresa/fotos\\");
        view.resize(view.sizeHint());
        savePicture("empresa/fotos/Tuerca.PNG", Qt::green);
        savePicture("empresa/fuera.png", Qt::blue);
        int changes = 0;
        view.OnChange = [&](QObject *) { ++changes; };

        view.SetValue("C:\\Fotos\\tuerca.png");
        view.SetFileName("TUERCA.png");
        QCOMPARE(view.GetValue(), QVariant("tuerca.png"));
        QCOMPARE(middle(view), QColor(Qt::green));
        QCOMPARE(changes, 1);

        view.SetFileName("../fuera.png");
        QVERIFY(view.loadFailed());
        QCOMPARE(view.GetFileName(), "fuera.png");
        QCOMPARE(middle(view), QColor(Qt::white));

        view.SetFileName({});
        QVERIFY(!view.loadFailed());
    }

    void openDialogStartsInTheFolderProposed()
    {
        QDir().mkdir("logos");
        savePicture("logos/logo.png", Qt::darkCyan);
        TEOpenPictureDialog dialog;
        dialog.FileName = QDir::homePath() + "/logos";
        QTimer::singleShot(0, this, [] {
            QWidget *shown = QApplication::activeModalWidget();
            activate(*shown);
            shown->findChild<QLineEdit *>("fileNameEdit")->setText("logo.png");
            press(Qt::Key_Return);
            shown->close();
        });
        QVERIFY(dialog.Execute());
        QCOMPARE(dialog.FileName, QDir::homePath() + "/logos/logo.png");

        QTimer::singleShot(0, this, [] {
            QWidget *shown = QApplication::activeModalWidget();
            activate(*shown);
            const QImage look = shown->grab().toImage();
            press(Qt::Key_Escape);
            QCOMPARE(look.pixelColor(look.width() - 100, look.height() / 2), QColor(Qt::darkCyan));
        });
        QVERIFY(!dialog.Execute());
    }
};

TARVOS_TEST(PictureViewTest)
#include "PictureViewTest.moc"
