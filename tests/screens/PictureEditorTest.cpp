#include "screens/picture/PictureEditor.h"
#include "controls/edits/ListEdits.h"
#include "controls/pickers/PictureView.h"
#include "platform/files/Files.h"
#include "screens/picture/PictureCanvas.h"
#include "screens/picture/PictureTools.h"
#include "screens/picture/Scanner.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QClipboard>
#include <QPainter>
#include <QTemporaryDir>
#include <QThreadPool>

#ifdef __SANITIZE_ADDRESS__
#include <dlfcn.h>

// SANE's make-believe scanner draws its page in a thread of its own, which it cancels after a jam without
// freeing the page. The sanitizer can name that driver only if it is still loaded at the end.
static void *const keptDriver = dlopen("/usr/$LIB/sane/libsane-test.so.1", RTLD_LAZY);
extern "C" const char *__lsan_default_suppressions()
{
    return "leak:libsane-test.so";
}
#endif

// SANE's make-believe scanner lets its thread be cancelled at any instruction. Stopped right after its start,
// as here, the thread may end holding the allocator's lock, and the driver waits for it for ever. With this
// function in place of the C library's, the thread ends at its next write instead.
extern "C" int pthread_setcanceltype(int, int *former)
{
    if (former)
        *former = PTHREAD_CANCEL_DEFERRED;
    return 0;
}

namespace {

/// Red on the left, blue on the right.
QImage flag(QSize size)
{
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(Qt::blue);
    QPainter(&picture).fillRect(0, 0, size.width() / 2, size.height(), Qt::red);
    return picture;
}

/// A view on a folder of its own. It has no scanner until SANE's simulated one is plugged in.
struct Studio {
    Studio()
    {
        // SANE reads the variable only once, so the folder is the same for all.
        qputenv("SANE_CONFIG_DIR", QDir::homePath().toUtf8());
        writeFile(QDir::home().filePath("dll.conf"), "");
    }
    ~Studio() { QThreadPool::globalInstance()->waitForDone(); }

    void plugScanner(const QByteArray &settings) const
    {
        writeFile(QDir::home().filePath("dll.conf"), "test\n");
        writeFile(QDir::home().filePath("test.conf"), settings + '\n');
    }
    void show(const QString &name, QSize size) const
    {
        CHECK_INVARIANT(flag(size).save(folder.filePath(name)));
        view->SetFileName(name);
    }
    void edit(const std::function<void()> &steps)
    {
        desk.inDialog([&] {
            QThreadPool::globalInstance()->waitForDone();
            desk.settle();
            steps();
        });
        ShowPictureEditor(view.get());
    }
    PictureCanvas &canvas() const { return desk.control<PictureCanvas>("canvas"); }
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files); }

    QTemporaryDir folder;
    Desk desk;
    std::unique_ptr<TEPictureView> view{TEPictureView::CreateInFolder(nullptr, folder.path())};
};

} // namespace

class PictureEditorTest : public QObject {
    Q_OBJECT

private slots:
    void init() { scriptedPrompts().reset(); }

    void storingReducesAndConverts_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QSize>("size");
        QTest::addColumn<QString>("box");
        QTest::addColumn<QString>("storedName");
        QTest::addColumn<QSize>("storedSize");
        QTest::newRow("bitmap") << "a.bmp" << QSize(1000, 300) << "800x600"
                                << "a.JPG" << QSize(800, 240);
        QTest::newRow("photo") << "a.jpeg" << QSize(1600, 1200) << "640x480"
                               << "a.jpeg" << QSize(640, 480);
        QTest::newRow("upright") << "a.png" << QSize(900, 1300) << "800x600"
                                 << "a.JPG" << QSize(415, 600);
        QTest::newRow("hairline") << "a.png" << QSize(2000, 1) << "640x480"
                                  << "a.JPG" << QSize(640, 1);
    }
    void storingReducesAndConverts()
    {
        QFETCH(QString, name);
        QFETCH(QSize, size);
        QFETCH(QString, box);
        Studio studio;
        Desk &desk = studio.desk;
        studio.show(name, size);
        studio.edit([&] {
            desk.inDialog([&] {
                desk.click("resize");
                desk.control<TEComboBox>("box").SetValue(box);
                QCOMPARE(desk.control("toJpeg").isEnabled(), !name.endsWith("jpeg"));
                if (!name.endsWith("jpeg"))
                    desk.click("toJpeg");
                desk.picture("picture-storing");
                desk.click("btnOk");
            });
            desk.press(Qt::Key_Return);
        });
        QTEST(studio.view->GetFileName(), "storedName");
        QTEST(studio.view->picture().size(), "storedSize");
        QVERIFY(readFile(studio.folder.filePath(studio.view->GetFileName())).startsWith("\xFF\xD8"));
    }

    void theFileChangesOnlyWhenAnEditIsConfirmed()
    {
        Studio studio;
        Desk &desk = studio.desk;
        studio.show("a.jpg", {640, 480});
        const QByteArray before = readFile(studio.folder.filePath("a.jpg"));
        QGuiApplication::clipboard()->setImage(flag({20, 10}));
        const auto pasteThen = [&](Qt::Key key) {
            studio.edit([&] {
                desk.press(Qt::Key_L, Qt::ControlModifier);
                desk.press(key);
            });
        };
        pasteThen(Qt::Key_Escape);
        scriptedPrompts().answers = {Answer::No, Answer::Yes, Answer::Yes};
        pasteThen(Qt::Key_Return);
        studio.edit([&] { desk.press(Qt::Key_Return); });
        QCOMPARE(readFile(studio.folder.filePath("a.jpg")), before);
        pasteThen(Qt::Key_Return);
        QCOMPARE(studio.view->picture().size(), QSize(20, 10));
    }

    void aFailedSaveKeepsTheEditorOpenAndTheOldPicture()
    {
        Studio studio;
        Desk &desk = studio.desk;
        studio.show("a.bmp", {40, 30});
        QVERIFY(QDir(studio.folder.path()).mkdir("a.JPG"));
        studio.edit([&] {
            desk.inDialog([&] {
                desk.click("toJpeg");
                desk.click("btnOk");
            });
            desk.press(Qt::Key_Return);
            QVERIFY(scriptedPrompts().takeShown().join(' ').contains("a.JPG"));
            QVERIFY(studio.canvas().isVisible());
        });
        QCOMPARE(studio.view->GetFileName(), "a.bmp");
    }

    void pastedPicturesGetNamesOfTheirOwn()
    {
        Studio studio;
        Desk &desk = studio.desk;
        QImage clear(8, 8, QImage::Format_ARGB32);
        clear.fill(Qt::transparent);
        for (int count = 1; count <= 3; ++count) {
            studio.view->SetFileName({});
            QGuiApplication::clipboard()->setText("no picture");
            studio.edit([&] {
                QVERIFY(!desk.offers("actPaste") && !desk.offers("actTwainAcquire"));
                QGuiApplication::clipboard()->setImage(clear);
                desk.settle();
                desk.press(Qt::Key_L, Qt::ControlModifier);
                desk.press(Qt::Key_Return);
            });
            QCOMPARE(studio.files().size(), count);
            QCOMPARE(studio.view->picture().pixelColor(0, 0), Qt::white);
        }
    }

    void stepsCanBeUndone()
    {
        Studio studio;
        Desk &desk = studio.desk;
        studio.show("a.png", {400, 200});
        studio.edit([&] {
            PictureCanvas &canvas = studio.canvas();
            const auto drag = [&](QPoint from, QPoint to) {
                QTest::mousePress(canvas.viewport(), Qt::LeftButton, {}, canvas.mapFromScene(from));
                QTest::mouseMove(canvas.viewport(), canvas.mapFromScene(to));
                QTest::mouseRelease(canvas.viewport(), Qt::LeftButton, {}, canvas.mapFromScene(to));
            };
            desk.click("actMouseSelect");
            drag({300, 250}, {100, 50});
            desk.picture("picture-editor");
            desk.click("actImageResize");
            QCOMPARE(canvas.picture().size(), QSize(200, 150));

            desk.inDialog([&] {
                desk.fill({{"width", "99"}});
                desk.picture("picture-resizing");
                desk.click("btnOk");
            });
            desk.click("actImageResize");
            QCOMPARE(canvas.picture().size(), QSize(99, 74));

            desk.inDialog([&] {
                desk.fill({{"angle", "90"}});
                desk.picture("picture-rotation");
                desk.focus("grey");
                desk.click("grey");
                desk.picture("picture-colours");
                desk.click("btnOk");
            });
            desk.click("actImageRotate");
            QCOMPARE(canvas.picture().size(), QSize(74, 99));
            QCOMPARE(canvas.picture().pixelColor(0, 0), QColor(87, 87, 87));

            for (int step = 0; step < 3; ++step)
                desk.press(Qt::Key_Z, Qt::ControlModifier);
            QCOMPARE(canvas.picture(), flag({400, 200}));
            QVERIFY(!desk.offers("actUndo"));

            desk.click("actMouseSelectZoom");
            drag({10, 10}, {60, 40});
            QVERIFY(canvas.transform().m11() > 4);
        });
    }

    void everyKindOfFrameGivesTheSamePicture()
    {
        const Studio studio;
        const auto scanned = [&](const QByteArray &settings) {
            studio.plugScanner("test-picture \"Color pattern\"\n" + settings);
            return scanPicture("test:0");
        };
        const QImage plain = scanned("depth 8\nthree-pass false");
        QVERIFY(!plain.isGrayscale());
        QCOMPARE(scanned("three-pass true"), plain);
        QCOMPARE(scanned("three-pass false\ndepth 16").size(), plain.size());
        scriptedPrompts().cancelProgress = true;
        QVERIFY(scanned("depth 8").isNull());
    }

    void aScanIsStoredAndAJamIsTold()
    {
        Studio studio;
        Desk &desk = studio.desk;
        studio.plugScanner("test-picture \"Color pattern\"\nread-status-code \"SANE_STATUS_JAMMED\"");
        studio.edit([&] {
            desk.inDialog([&] {
                desk.picture("picture-scanners");
                desk.click("btnOk");
            });
            desk.press(Qt::Key_E, Qt::ControlModifier);
            desk.press(Qt::Key_T, Qt::ControlModifier);
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);
            QVERIFY(studio.canvas().picture().isNull());

            studio.plugScanner("test-picture \"Color pattern\"\nread-status-code \"Default\"");
            desk.press(Qt::Key_T, Qt::ControlModifier);
            desk.picture("picture-scanned");
            desk.press(Qt::Key_Return);
        });
        QVERIFY(!studio.view->picture().isGrayscale());
        QCOMPARE(studio.files(), QStringList{studio.view->GetFileName()});
    }
};

TARVOS_TEST(PictureEditorTest)
#include "PictureEditorTest.moc"
