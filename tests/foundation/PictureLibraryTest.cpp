#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/NumberedTexts.h"
#include "tests/foundation/Installation.h"
#include "tests/support/Test.h"

#include <QCursor>

class PictureLibraryTest : public QObject {
    Q_OBJECT

private slots:
    void everyPositionHoldsItsPicture()
    {
        const Installation installation;
        QCOMPARE(GetImageNames16()[63], "IDB_EDITBTNFORM");
        QCOMPARE(GetImageNames16()[Picture::ToolClose], "%TOOLCLOSE");
        QCOMPARE(GetImageNames24()[Picture::FileNotPrint], "IDB_FILENOTPRINT24");
        QCOMPARE(GetImageNames32()[LargePicture::WelcomeConvert], "IDB_WELCOMECONVERT");

        const std::tuple<const ImageList &, QStringList, int> lists[] = {
            {GetImageList16(), GetImageNames16(), 195},
            {GetImageList24(), GetImageNames24(), 195},
            {GetImageList32(), GetImageNames32(), 18}};
        for (const auto &[list, names, count] : lists) {
            QCOMPARE(list.count(), count);
            QImage blank(list.size(), list.size(), QImage::Format_ARGB32);
            blank.fill(Qt::transparent);
            for (int position = 0; position < count; ++position) {
                const QString &name = names[position];
                const bool mayBeMissing = name.startsWith('$') || name.contains("SPARE");
                QVERIFY2(mayBeMissing || !list.isPlaceholder(position), qPrintable(name));
                QCOMPARE(list.image(position).size(), blank.size());
                QVERIFY2(list.image(position).convertToFormat(blank.format()) != blank, qPrintable(name));
            }
        }
        QVERIFY(pictureIcon(Picture::Client).availableSizes().contains(QSize(24, 24)));
        QVERIFY(pictureIcon(Picture::None).isNull());
    }

    void missingPicturesShiftNothing()
    {
        const Installation installation;
        ImageList list(16);
        FillImageList({"IDB_NONE", "$/none", "%NONE", "$" + installation.write("a.txt"), "IDB_EDITBTNFORM"},
                      list);
        QVERIFY(list.isPlaceholder(0) && list.isPlaceholder(1) && list.isPlaceholder(2) &&
                !list.isPlaceholder(3));
        QCOMPARE(list.image(4), GetImageList16().image(63));
    }

    void libraryHoldsMoreThanTheLists()
    {
        QCOMPARE(LoadResBitmap(PictureName::Splash256).size(), QSize(600, 300));
        QCOMPARE(dragCursor(DragCursor::DragAddIn).shape(), Qt::BitmapCursor);
        QVERIFY(LoadResData("FILE_ARCHIVAGEXSL").startsWith("<?xml"));
        QVERIFY(errorOf([] { LoadResData("FILE_NONE"); }).contains("FILE_NONE"));
    }

    void missingOrUnsuitableTextIsEmpty()
    {
        QCOMPARE(LoadText(static_cast<TextId>(64999)), "");
        QCOMPARE(FormatText(TextId{546}, "only one"), "");
        QCOMPARE(scriptedPrompts().takeShown().filter("546 - ").size(), 1);
    }
};

TARVOS_TEST(PictureLibraryTest)
#include "PictureLibraryTest.moc"
