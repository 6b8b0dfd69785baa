#include "maintenance/exchange/TextFile.h"
#include "maintenance/exchange/ColumnForm.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "platform/values/Value.h"
#include "tests/support/Test.h"

#include <QRegularExpression>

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

    void quotesAreReadAsSpreadsheetsWriteThem()
    {
        const struct {
            QByteArray data;
            QString content;
        } rows[] = {
            {R"("Bar ""Sol""; S.L.";7)", R"(Bar "Sol"; S.L.|7/)"},
            {R"(A;"""Sol""";"";"x")", R"(A|"Sol"||x/)"},
            {"A;\"120 \"\"\r\nX;80\";7\r\nB;2\r\n", "A|120 \"\nX;80|7/B|2/"},
            {"A;\"uno\ndos\";7\nB;2\n", "A|uno\ndos|7/B|2/"},
            // A spreadsheet's own line breaks within a value are shorter than those behind the rows.
            {"\"uno\n\ndos\";\"7\"\r\n\"B\";\"2\"\r\n", "uno\n\ndos|7/B|2/"},
            {"Tubo 3\";7\r\nTubo 4\";8\r\n", "Tubo 3\"|7/Tubo 4\"|8/"},
            // What breaks the rules
            {R"("El Sol" S.L.;7)", R"("El Sol" S.L.|7/)"},
            {"\"Tubo 3\"\";7\r\n\"Codo 4\"\"\r\nB;2\r\n", "Tubo 3\"|7/Codo 4\"/B|2/"},
            {"\"El \"Sol\" S.L.\" ;7", "El \"Sol\" S.L.|7/"},
            {"\"El Sol;7\r\nB;2\r\n", "\"El Sol|7/B|2/"},
        };
        for (const auto &row : rows) {
            const auto file = fileOf(row.data, tfoFieldsPerLine | tfoEndsWithTerminator);
            file->Detect();
            file->Separator = ";";
            file->Kind = tfkDelimited;
            QCOMPARE(contentOf(*file), row.content);
        }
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
        const QByteArray notes = "\"Uno, dos, tres\n\ncuatro\ncinco\nseis\n\"";
        const struct {
            const char *what;
            QByteArray data;
            TTextFileKind kind;
            const char *separator, *terminator, *quote;
            bool dos = false;
        } rows[] = {
            {"a comma above", "," + QByteArray("a;b;c;d;e;f;g;h;i;j\r\n").repeated(10), tfkDelimited, ";",
             "\r\n", "\""},
            {"DOS text", QByteArray("\"a\"\t\x82\n").repeated(3), tfkDelimited, "\t", "\n", "\"", true},
            {"notes of six lines", ("A1;" + notes + ";7\n").repeated(3), tfkDelimited, ";", "\n", "\""},
            {"commas in texts and numbers", QByteArray("A1;Tubo, de 3, rojo;31,50;12,5\n").repeated(9),
             tfkDelimited, ";", "\n", "\""},
            {"numbers only", QByteArray("12,5;13,2;0,5\n").repeated(9), tfkDelimited, ";", "\n", "\""},
            {"whole numbers parted by commas", QByteArray("1,2,3\n").repeated(9), tfkDelimited, ",", "\n",
             "\""},
            {"a late apostrophe", QByteArray("A1;x\n").repeated(500) + "'A;2';'d''Or'\n", tfkDelimited, ";",
             "\n", "'"},
            {"names with apostrophes", "'t Hoekje;7\n'Sol';8\nA;9\n", tfkDelimited, ";", "\n", "\""},
            {"one column", QByteArray("ÁÉÓ\n").repeated(3), tfkFixedRecords, ",", "\n", "\""},
            {"aligned by blanks", QByteArray("0001 Pérez, Ana    12,50\n").repeated(3), tfkFixedRecords, ",",
             "\n", "\""},
            {"Windows text", QByteArray("JARD\xCDN \x96 3/4\x94\x85\n").repeated(3), tfkFixedRecords, ",",
             "\n", "\""},
            {"many accents in UTF-8", QByteArray("ÁÉÓ;x\n").repeated(5000), tfkDelimited, ";", "\n", "\""},
            {"a long first line", QByteArray(3000, 'x') + ";y\nx;y\n", tfkDelimited, ";", "\n", "\""},
            {"no line break", QByteArray(2000, ';'), tfkFixedRecords, ",", "", "\""},
        };
        for (const auto &row : rows) {
            writeFile("guess.txt", row.data);
            TTextFile file;
            file.FileName = "guess.txt";
            QVERIFY2(file.Detect() == row.dos && file.Kind == row.kind, row.what);
            QCOMPARE(QStringList({row.what, file.Separator, file.Terminator, file.Quote}),
                     QStringList({row.what, row.separator, row.terminator, row.quote}));
        }
    }

    void theWholeColumnTellsWhatItsNumbersMean()
    {
        const struct {
            QString written;  ///< the values of a column, parted by "|"
            QString expected; ///< "?" is none
            QChar usualSign = ',';
        } columns[] = {
            {"1.250|12,5|7", "1250|12.5|7"},
            {"1.250|2.000.000", "1250|2000000"},
            {"1.250|0.500", "1.25|0.5"},
            {"1.250|12.5", "1.25|12.5"},
            {"1.250|7", "1.25|7", '.'},
            {"1,250|12,5", "1.25|12.5"},
            {"1,250|1,234.50", "1250|1234.5"},
            {"1,250|2,000,000", "1250|2000000"},
            {"1.234,50|1,234.50", "1234.5|1234.5"},
            {"(1.234,50)|-12,5|−7|- 7", "-1234.5|-12.5|-7|-7"},
            {"1 234,50 €|EUR 12,50|12,50 Eur.|1'250.75|21 %", "1234.5|12.5|12.5|1250.75|21"},
            {",5|-.5|12.", "0.5|-0.5|12"},
            {"12'50|1.250|1'250|1,250", "12.5|1250|1.25|1.25"},
            {"12´5 €|1.250’75|0’250|-3'5", "12.5|1250.75|0.25|-3.5"},
            {"1'250|12,50|2'000'000|'7", "1250|12.5|2000000|7"},
            {"1'250|1.250", "1250|1.25", '.'},
            {"12'50|1.250", "12.5|1250", '.'},
            {"12-|120 X 80|05/03/2026|mucho||-", "?|?|?|?|?|?"},
        };
        for (const auto &[written, expected, usualSign] : columns) {
            ColumnForm form;
            const QStringList values = written.split('|');
            std::ranges::for_each(values, [&](const QString &value) { form.learn(value); });
            QStringList numbers;
            for (const QString &value : values) {
                const auto number = form.number(value, usualSign);
                numbers << (number ? QString::number(*number, 'g', 12) : "?");
            }
            QCOMPARE(written + " = " + numbers.join('|'), written + " = " + expected);
        }
    }

    void theWholeColumnTellsWhatItsDatesMean()
    {
        setClock(wallTime({2026, 12, 27}));
        const auto today = qScopeGuard([] { setClock({}); });
        const std::pair<QString, QString> columns[] = {
            {"05/03/2026|5/3/26|05.03.2026|05-03-2026|05032026|050326",
             "5 3 2026|5 3 2026|5 3 2026|5 3 2026|5 3 2026|5 3 2026"},
            {"05/03/2026|03/25/2026|25/03/2026", "3 5 2026|25 3 2026|25 3 2026"},
            {"15/03/75|15/03/46|15/03/47", "15 3 1975|15 3 2046|15 3 1947"},
            {"31/02/2026|2026-25-03|12,50|hoy||10:30", "?|?|?|?|?|?"},
            {"2026-03-05|2026/3/25|20260305|2026.03.05|03/05/2026",
             "5 3 2026|25 3 2026|5 3 2026|5 3 2026|3 5 2026"},
            {"5/3/2026 0:00|2026-03-05T12:30:00.000+01:00|05-03-2026 10:30:15 p. m.|2026-03-05 "
             "23:59:59|20032026",
             "5 3 2026|5 3 2026|5 3 2026|5 3 2026|20 3 2026"},
            {"2026-03-05|03/25/2026 8:00 AM|03/05/2026 8:00 AM", "5 3 2026|25 3 2026|5 3 2026"},
        };
        for (const auto &[written, expected] : columns) {
            ColumnForm form;
            const QStringList values = written.split('|');
            std::ranges::for_each(values, [&](const QString &value) { form.learn(value); });
            QStringList dates;
            for (const QString &value : values)
                dates << form.date(value).value_or(QDate()).toString("d M yyyy");
            QCOMPARE(written + " = " + dates.replaceInStrings(QRegularExpression("^$"), "?").join('|'),
                     written + " = " + expected);
        }
    }

    void yesAndNo()
    {
        for (const char *no : {"", "N", "no", "Non", "FALSO", "false", "F", "0", "0,00", "0.00 €", "-"})
            QVERIFY2(!meansYes(no), no);
        for (const char *yes : {"S", "Sí", "O", "VERDADERO", "True", "x", "1", "-1", "0,5"})
            QVERIFY2(meansYes(yes), yes);
    }
};

TARVOS_TEST(TextFileTest)
#include "TextFileTest.moc"
