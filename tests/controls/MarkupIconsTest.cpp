#include "controls/Registration.h"
#include "tests/support/Test.h"
#include "widgets/markup/Markup.h"

class MarkupIconsTest : public QObject {
    Q_OBJECT

private slots:
    void markupShowsTheIconsOfTheDesktop()
    {
        registerControls();
        const auto widthOf = [](const QString &source) {
            return markupSize("<IMG src=\"" + source + "\">", {}, 100).width();
        };
        QCOMPARE(widthOf("lsys:.") - widthOf("ssys:."), 32 - 16);
        QCOMPARE(widthOf("ssys:1"), widthOf("ssys:."));
        QCOMPARE(widthOf("ssys:999"), 0);
    }
};

TARVOS_TEST(MarkupIconsTest)
#include "MarkupIconsTest.moc"
