#include "foundation/installation/NumberedTexts.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "tests/support/Test.h"

#include <QDirIterator>
#include <QRegularExpression>
#include <QTranslator>

/// Reads the program's sources, so that a text or caption without its Spanish is found before a user meets
/// it.
class TextsTest : public QObject {
    Q_OBJECT

    /// With a text as often as it is found.
    static QStringList captured(const QString &pattern)
    {
        const QRegularExpression expression(pattern), comment(R"((?m)^\s*//.*$)");
        QStringList found;
        for (QDirIterator file(sourcePath("src"), {"*.h", "*.cpp"}, QDir::Files,
                               QDirIterator::Subdirectories);
             file.hasNext();) {
            QString code = QString::fromUtf8(readFile(file.next()));
            for (const auto &match : expression.globalMatch(code.remove(comment)))
                found << match.captured(1);
        }
        return found;
    }

    static QStringList placesOf(const QString &text)
    {
        QStringList types;
        for (const auto &place : QRegularExpression(R"(%[-:.\d]*([sdnmfx]))").globalMatch(text))
            types << place.captured(1);
        types.sort();
        return types;
    }

private slots:
    void everyNumberedTextIsWritten()
    {
        QStringList numbers = captured(R"(\bTextId\s*\w*\s*[{(]([1-9]\d*)[})])");
        QVERIFY(!numbers.isEmpty());
        numbers.removeIf([](const QString &number) { return !LoadText(TextId(number.toInt())).isEmpty(); });
        QCOMPARE(numbers.join(' '), QString());
    }

    void aNumberedTextHasOneName()
    {
        const QStringList numbers = captured(R"(\bTextId\s+(?!CaptionText\b)\w+\{([1-9]\d*)\})");
        QStringList doubled = numbers;
        doubled.removeIf([&](const QString &number) { return numbers.count(number) == 1; });
        doubled.removeDuplicates();
        QCOMPARE(doubled.join(' '), QString());
    }

    /// Git merges these files by keeping the lines of both sides, and of two the later would show.
    void noNumberHasTwoTexts()
    {
        QSet<QByteArray> numbers;
        for (const QFileInfo &file : QDir(sourcePath("resources/texts/numbered")).entryInfoList({"*.txt"})) {
            for (const QByteArray &line : readFile(file.filePath()).trimmed().split('\n')) {
                const QByteArray number = line.left(line.indexOf('\t'));
                QVERIFY2(!numbers.contains(number), number);
                numbers << number;
            }
        }
        QVERIFY(!numbers.isEmpty());
    }

    void everyCaptionHasItsSpanish()
    {
        QTranslator library;
        QVERIFY(library.load(":/texts/captions.qm"));
        const QStringList literals =
            captured(R"(\b(?:tr|QT_TR_NOOP)\(\s*\x22((?:[^\x22\\]|\\.|\x22\s*\x22)*)\x22)");
        QVERIFY(!literals.isEmpty());
        QStringList faulty;
        for (QString caption : literals) {
            caption.remove(QRegularExpression(R"((?<!\\)\x22\s*\x22)"))
                .replace("\\n", "\n")
                .replace("\\\"", "\"");
            const QString spanish = library.translate("Tarvos", caption.toUtf8());
            if (spanish.isEmpty() || placesOf(spanish) != placesOf(caption))
                faulty << caption;
        }
        QVERIFY2(faulty.isEmpty(), qUtf8Printable(faulty.join('\n')));
    }

    /// All the files share one context: of two translations, one would show in both places.
    void noCaptionHasTwoTranslations()
    {
        const QRegularExpression message("<source>(.*)</source><translation>(.*)</translation>");
        QHash<QString, QString> spanish;
        QStringList doubled;
        for (const QFileInfo &file : QDir(sourcePath("resources/texts/captions")).entryInfoList({"*.ts"})) {
            for (const auto &match : message.globalMatch(QString::fromUtf8(readFile(file.filePath())))) {
                if (spanish.value(match.captured(1), match.captured(2)) != match.captured(2))
                    doubled << match.captured(1);
                spanish.insert(match.captured(1), match.captured(2));
            }
        }
        QVERIFY(!spanish.isEmpty());
        QVERIFY2(doubled.isEmpty(), qUtf8Printable(doubled.join('\n')));
    }
};

TARVOS_TEST(TextsTest)
#include "TextsTest.moc"
