#include "maintenance/exchange/TextFile.h"
#include "platform/files/Files.h"
#include "tests/support/Test.h"

class TextFileTest : public QObject {
    Q_OBJECT

    static std::unique_ptr<TTextFile> fileOf(const QByteArray &data, TTextFileOptions options = {})
    {
        writeFile("data.txt", data);
        auto file = std::make_unique<TTextFile>();
        file->Separator = ";";
        file->Options = options;
        file->Open("data.txt");
        return file;
    }

    /// Values separated by "|", each line followed by "/".
    static QString contentOf(TTextFile &file)
    {
        QString content;
        for (file.First(); !file.Eof(); file.Next()) {
            QStringList values;
            for (int i = 0; i < file.Fields.Count(); ++i)
                values << file.Fields.GetItem(i).RawValue();
            content += values.join('|') + '/';
        }
        return content;
    }

private slots:
    void linesAndValues()
    {
        const TTextFileOptions tidy = tfoFieldsFromFirstLine | tfoSkipEmptyLines | tfoEndsWithTerminator;
        const struct {
            QByteArray data;
            TTextFileOptions options;
            QString content;
        } rows[] = {
            {"a;b;\r\n\"a;b\";c\r\n\"\"", tfoFieldsPerLine, "a|b|/a;b|c//"},
            {"\"Bar \"\"Sol\"\"\";x;\"\"\"Sol\"\"\"", tfoFieldsPerLine, "Bar \"Sol\"|x|\"Sol\"/"},
            {"a\r\n", tfoFieldsFromFirstLine, "a//"},
            {"a\r\nb", tidy, "a/b/"},
            {"\r\nx;y\r\n\r\n1;2;3\r\n4\r\n", tidy | tfoFirstLineNames, "1|2/4|/"},
            {"x;y\r\n", tidy | tfoFirstLineNames, ""},
            {"\xEF\xBB\xBF"
             "Ávila\r\nLogro\xF1o",
             tidy, "Ávila/Logroño/"},
            {"", tidy, ""},
        };
        for (const auto &row : rows)
            QCOMPARE(contentOf(*fileOf(row.data, row.options)), row.content);
    }

    void backwardGivesTheSameLinesAcrossBlocks()
    {
        QStringList lines;
        for (int length = 0; length < 600; ++length)
            lines << QString(length, 'x');
        const auto file = fileOf(lines.join("\r\n").toUtf8());
        QCOMPARE(file->RecordCount(), 600);
        QCOMPARE(file->MaxLineLength(), 599);
        for (int i = 0; i < 600; ++i, file->NextLine())
            QCOMPARE(file->Line(), lines[i]);
        QVERIFY(file->Eof());
        file->LastLine();
        for (int i = 599; i >= 0; --i, file->PriorLine())
            QCOMPARE(file->Line(), lines[i]);
        QVERIFY(file->Bof());
    }

    void fixedRecordsAndCopies()
    {
        const auto source = fileOf("01Añil  x\r\n02Te\r\n03Cafés y\r\n");
        TTextFile copy;
        copy.InMemory = true;
        copy.Kind = tfkFixedRecords;
        copy.Options = tfoEndsWithTerminator;
        copy.AddField("Code", 1, 2);
        copy.AddField("Name", 3, 5);
        QVERIFY(copy.CopyLinesFrom(*source, 1, 2));
        QCOMPARE(contentOf(copy), "01|Añil /02|Te/");
        QVERIFY(copy.CopyLinesFrom(*source, 2, 0));
        QCOMPARE(contentOf(copy), "02|Te/03|Cafés/");
    }

    void theLayoutIsGuessed()
    {
        const struct {
            QByteArray data;
            TTextFileKind kind;
            const char *separator, *terminator, *quote;
            bool dos;
        } rows[] = {
            {"," + QByteArray("a;b;c;d;e;f;g;h;i;j\r\n").repeated(10), tfkDelimited, ";", "\r\n", "", false},
            {QByteArray("\"a\"\t\x82\n").repeated(3), tfkDelimited, "\t", "\n", "\"", true},
            {QByteArray("ÁÉÓ\n").repeated(3), tfkFixedRecords, ",", "\n", "", false},
            {QByteArray("Pe\xF1"
                        "a \x96 Oca\xF1"
                        "a\n")
                 .repeated(3),
             tfkFixedRecords, ",", "\n", "", false},
            {QByteArray(2000, ';'), tfkFixedRecords, ",", "", "\"", false},
        };
        for (const auto &row : rows) {
            writeFile("guess.txt", row.data);
            TTextFile file;
            file.FileName = "guess.txt";
            QCOMPARE(file.Detect(), row.dos);
            QCOMPARE(file.Kind, row.kind);
            QCOMPARE(QStringList({file.Separator, file.Terminator, file.Quote}),
                     QStringList({row.separator, row.terminator, row.quote}));
        }
    }

    void datesAndAmounts()
    {
        const auto file =
            fileOf("01/02/2004;1.234,50\r\n03/25/2004;1,234.50\r\n15/02/2004;-1 234,5 €\r\n;12-",
                   tfoFieldsFromFirstLine);
        file->DetectDateFormat(0);
        file->DetectDecimalSeparator(1);
        QCOMPARE(file->DateFormat, "mm/dd/yyyy");
        QCOMPARE(file->DecimalSeparator, ",");
        const std::pair<QDate, Currency> expected[] = {
            {{2004, 1, 2}, "1234.5"_eur}, {{2004, 3, 25}, "1234.5"_eur}, {{1980, 1, 1}, "-1234.5"_eur}};
        for (const auto &[date, amount] : expected) {
            QCOMPARE(file->Fields.GetItem(0).AsDate(), date);
            QCOMPARE(file->Fields.GetItem(1).AsCurrency(), amount);
            file->Next();
        }
        QVERIFY_THROWS_EXCEPTION(EConvertError, file->Fields.GetItem(1).AsCurrency());
    }

    void theDecimalSeparatorStandsAmongTheDigits()
    {
        const std::pair<QByteArray, Currency> rows[] = {
            {"-12.5", "-12.5"_eur}, {"12,50 Eur.", "12.5"_eur}, {"1.234,50 Eur.", "1234.5"_eur}, {"12.", 12}};
        for (const auto &[text, amount] : rows) {
            const auto file = fileOf(text, tfoFieldsFromFirstLine);
            file->DetectDecimalSeparator(0);
            QCOMPARE(file->Fields.GetItem(0).AsCurrency(), amount);
        }
    }
};

TARVOS_TEST(TextFileTest)
#include "TextFileTest.moc"
