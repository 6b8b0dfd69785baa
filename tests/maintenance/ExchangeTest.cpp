#include "foundation/company/UserFieldChanges.h"
#include "foundation/installation/NumberedTexts.h"
#include "maintenance/exchange/Export.h"
#include "maintenance/exchange/Import.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/office_formats/Rtf.h"
#include "settlements/third_parties/Contact.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>
#include <sys/resource.h>

namespace {

ImportFormat formatOf(const QStringList &fields, const TextLayout &layout = {.separator = ";"})
{
    ImportFormat format{layout, {}};
    for (int column = 0; column < fields.size(); ++column)
        format.fields.insert(column, fields[column]);
    return format;
}

ImportResult importText(const QString &tableName, const ImportFormat &format, const QByteArray &text,
                        const RowProgress &progress = {})
{
    writeFile("in.txt", text);
    TTablesIO tables;
    ImportFile file("in.txt");
    return runImport(file, format, *tables.FindByTable(tableName), progress);
}

/// "C1;Cliente 1" and so on.
QByteArray customers(int count)
{
    QByteArray text;
    for (int row = 1; row <= count; ++row)
        text += QString("C%1;Cliente %1\r\n").arg(row).toUtf8();
    return text;
}

QByteArray exported(ExportFormat format, const QString &tableName = "Client")
{
    format.fileName = "out.csv";
    TTablesIO tables;
    runExport(format, *tables.FindByTable(tableName));
    return readFile(format.fileName);
}

const QByteArray Mark = "\xEF\xBB\xBF";
const QString CountImported = "SELECT COUNT(*) FROM Client WHERE clID LIKE 'C%'";

} // namespace

class ExchangeTest : public QObject {
    Q_OBJECT

public:
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        TestCompany::open(GetAppDatabase(), arguments[1], "BEA");
        const bool dies = arguments[0] == "die";
        int inserts = 0;
        GetAppDatabase().GetConnection().onStatement = [&](const QString &sql) {
            inserts += sql.startsWith("INSERT INTO Client");
            if (dies && inserts == 250)
                raise(SIGKILL);
        };
        importText("Client", formatOf({"clID", "clNom"}), customers(dies ? 10'000 : 100'000),
                   [](int row, int) { return row > 100 || (puts("begun") >= 0 && fflush(stdout) == 0); });
        return 0;
    }

private slots:
    void cellsBecomeValues_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<QByteArray>("cell");
        QTest::addColumn<QString>("stored");
        QTest::addColumn<bool>("noted");
        const auto row = [](const char *field, const QByteArray &cell, const QString &stored,
                            bool noted = false) {
            QTest::addRow("%s %s", field, cell.toPercentEncoding().data())
                << QString(field) << cell << stored << noted;
        };
        row("clEncoursM", "1.234,50", "1234.5");
        row("clEncoursM", "", "5");
        row("clEncoursM", "0", "0");
        row("clEncoursM", "mucho", "5", true);
        row("clEncoursM", "12-", "5", true);
        row("clEncoursM", "#DIV/0!", "5", true);
        row("clEncoursM", "Err:502", "5", true);
        row("clBloque", "#N/D", "False", true);
        row("clNom", "#\xA1REF!", "JOSE", true);
        row("clNom",
            "Pe\xF1"
            "a",
            "Peña");
        row("clNom", "", "-");
        row("clfcID", "NADA", "-", true);
        row("clNotesC", "Paga tarde", "Paga tarde");
        row("clSolde", "99", "0");
        row("clBloque", "FALSO", "False");
        row("clNom", QByteArray(80, 'x'), QString(60, 'x'), true);
        row("clMail", "ana@" + QByteArray(80, 'x') + ".es", "-", true);
    }
    void cellsBecomeValues()
    {
        QFETCH(QString, field);
        QFETCH(QByteArray, cell);
        QFETCH(QString, stored);
        QFETCH(bool, noted);
        const MaintenanceShop shop;
        shop.customer("JOSE", {{"clEncoursM", 5}});
        const ImportResult result =
            importText("Client", formatOf({"clID", field}, {.firstLine = 3, .separator = ";"}),
                       "\r\nTítulo\r\n\r\njos\xE9;" + cell + "\r\n");
        QCOMPARE(result.reasons.text(), "");
        QCOMPARE(shop.select("SELECT " + field + " FROM Client WHERE clID<>'ANA'"), stored);
        QCOMPARE(result.notes.size(), int(noted));
        QVERIFY(!noted || result.notes.text().startsWith("Línea 4: "));
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());
    }

    void aLateFractionOrDateIsStillRead()
    {
        const MaintenanceShop shop;
        importText("Client", formatOf({"clID", "clEncoursM"}),
                   "A;1.250\n" + QByteArray("B;1\n").repeated(60) + "C;12.5\n");
        QCOMPARE(shop.select("SELECT clEncoursM FROM Client WHERE clID IN ('A','C') ORDER BY clID"),
                 "1.25|12.5");
        const ImportResult result =
            importText("Log", formatOf({"leDescription", "leDate"}),
                       QByteArray("a;\n").repeated(60) + "b;25/12/2004\nc;31/02/2004\n");
        QCOMPARE(shop.db().value("SELECT leDate FROM Log WHERE leDescription='b'"),
                 toValue(QDate(2004, 12, 25)));
        QCOMPARE(shop.db().value("SELECT leDate FROM Log WHERE leDescription='c'"), nullValue());
        QCOMPARE(result.notes.size(), 1);
    }

    void aDateChangesOnlyWhenItCanBeRead()
    {
        const MaintenanceShop shop;
        UserFieldChanges changes(shop.db());
        changes.change(changes.add("Client"), {.name = "ALTA", .type = dtTimeStamp});
        QVERIFY(changes.save());
        scriptedPrompts().reset();
        const auto import = [&](const QByteArray &date) {
            const ImportResult result =
                importText("Client", formatOf({"clID", "XXALTA"}), "ANA;" + date + "\n");
            return valueAs<QDate>(shop.db().value("SELECT XXALTA FROM Client")).toString("d M yyyy ") +
                   QString::number(result.notes.size());
        };
        QCOMPARE(import("2026-03-05 10:30"), "5 3 2026 0");
        QCOMPARE(import("pronto"), "5 3 2026 1");
        QCOMPARE(import(""), "5 3 2026 0");
        QCOMPARE(import("6/3/2026"), "6 3 2026 0");
    }

    void headingsAreRecognised()
    {
        const MaintenanceShop shop;
        TTablesIO tables;
        const std::pair<QByteArray, int> files[] = {
            {"clID;clNom\nana;Ana\n", 2},
            {"CODIGO;nombre;Otra cosa\nana;Ana;x\n", 2},
            {"\n\"Código\";\"Nombre\";\"Precio\nfinal\"\r\nana;Ana;1\r\n", 4},
            {"ana;Nombre;7\neva;Eva;8\n", 1},
            {"ana;Ana\nCódigo;Nombre\n", 1},
            {"Código,Precio,IVA\nA1,12,21\nA2,,10\n", 2},
            {"Item\tPrice\nA1\t1,250.50\n\"A2\t3\n", 2},
            {"\nCliente;Alta\nana;05/03/2026\n", 3},
            {"Cliente;Precio 2026\nana;5\n", 1},
            {"Ref.    Precio\nTubo     12,50\nCodo      3,00\n", 2},
            {"ana  Ana Gil\neva  Eva Ruiz  555123\n", 1},
            {"LUIS      Luis Gil  555123\nEVA       Eva Ruiz  555765\n", 1},
            {"pan;Pan;\nsal;Sal;31\n", 1},
            {"pan;Pan\nsal;Sal\n7;Siete\n", 1},
        };
        for (const auto &[text, line] : files) {
            writeFile("in.txt", text);
            QCOMPARE(text + QByteArray::number(
                                ImportFile("in.txt").lineAfterHeadings(*tables.FindByTable("Client"))),
                     text + QByteArray::number(line));
        }
    }

    void noCellIsDroppedOrMoved_data()
    {
        QTest::addColumn<int>("firstLine");
        QTest::addColumn<QByteArray>("text");
        QTest::addColumn<QString>("stored"); ///< SOL has the price 5 before
        QTest::addColumn<QString>("noted");
        const auto row = [](const char *name, int firstLine, const QByteArray &text, const QString &stored,
                            const QString &noted = {}) {
            QTest::newRow(name) << firstLine << text << stored << noted;
        };
        row("a short first row", 1, "PAN;Pan\nSAL;Sal;31\n", "PAN,Pan,0|SAL,Sal,31|SOL,Sol,5");
        row("a cell missing at the end", 1, "PAN;Pan;3\nSOL;Luz\n", "PAN,Pan,3|SOL,Luz,5");
        row("an empty cell at the end", 1, "PAN;Pan;3\nSOL;Luz;\n", "PAN,Pan,3|SOL,Luz,5");
        row("a price of 0", 1, "PAN;Pan;0\nSOL;Luz;0\n", "PAN,Pan,0|SOL,Luz,0");
        row("separators only", 1, "PAN;Pan;3\n;;\n\n\"\";;\nSAL;Sal;4\n", "PAN,Pan,3|SAL,Sal,4|SOL,Sol,5");
        row("more cells than headings", 3,
            "Artículos\nCódigo;Nombre;PVP;;\nPAN;Pan;3;;\nSAL;Sal;gorda;4\nLUZ;Luz\n",
            "LUZ,Luz,0|PAN,Pan,3|SOL,Sol,5", "Línea 4: ");
        row("a title is no heading", 2, "Artículos\nPAN;Pan\nSAL;Sal;4\n", "PAN,Pan,0|SAL,Sal,4|SOL,Sol,5");
        row("started again further down", 4, "Código;Nombre;PVP\nPAN;Pan;3\nPAN;Pan\nLUZ;Luz\nSAL;Sal;4\n",
            "LUZ,Luz,0|SAL,Sal,4|SOL,Sol,5");
    }
    void noCellIsDroppedOrMoved()
    {
        QFETCH(const int, firstLine);
        QFETCH(const QByteArray, text);
        QFETCH(const QString, stored);
        QFETCH(const QString, noted);
        const MaintenanceShop shop;
        shop.article("SOL", {{"arLib", "Sol"}, {"arPV", 5}});
        const ImportResult result = importText(
            "Article",
            formatOf({"arID", "arLib", "arPV"}, {.firstLine = firstLine, .separator = ";", .quote = "\""}),
            text);
        QCOMPARE(result.reasons.text(), "");
        QCOMPARE(
            shop.select(
                "SELECT arID, arLib, arPV FROM Article WHERE arID NOT IN ('NAIL', 'BOLT') ORDER BY arID"),
            stored);
        QCOMPARE(result.notes.size(), int(!noted.isEmpty()));
        QVERIFY2(result.notes.text().startsWith(noted), qPrintable(result.notes.text()));
    }

    void aTextThatComesBackKeepsItsFormatting()
    {
        const MaintenanceShop shop;
        const QString rich = R"({\rtf1\ansi Paga \b tarde\b0\par y "mal"})";
        for (const QString quote : {"\"", ""}) {
            shop.db().execute("UPDATE Client SET clNotes=?, clNotesC=?", {rich, RtfToPlainText(rich)});
            const QByteArray text = exported({.quote = quote, .fields = {"clID", "clNotesC"}});
            const ImportFormat format = formatOf({"clID", "clNotesC"}, {.separator = ";", .quote = quote});
            importText("Client", format, text);
            QCOMPARE(shop.select("SELECT clNotes FROM Client"), rich);
            importText("Client", format, QByteArray(text).replace("tarde", "pronto"));
            QVERIFY(shop.select("SELECT clNotesC FROM Client").startsWith("Paga pronto"));
        }
    }

    void theFileTellsWhetherAPointPartsThousands_data()
    {
        QTest::addColumn<QByteArray>("text"); ///< code, name, price and cost
        QTest::addColumn<int>("decimals");    ///< that the company's prices keep
        QTest::addColumn<QString>("prices");
        QTest::addColumn<QString>("noted");
        const auto row = [](const QByteArray &text, int decimals, const QString &prices,
                            const QString &noted = {}) {
            QTest::addRow("%s %d", text.toPercentEncoding(" ,;'").constData(), decimals)
                << text << decimals << prices << noted;
        };
        row("PAN,\"12,5\",1.250,\nSAL,x,7,\n", 2, "1250|7");
        row("PAN,x,1.250,\nSAL,x,7,\n", 3, "1.25|7", "«1.250»");
        row("PAN,x,1.250,\nSAL,x,12.5,\n", 2, "1.25|12.5");
        row("PAN,x,1.250,2.5\n", 2, "1.25");
        row("PAN,x,1.250,\"2,5\"\n", 3, "1250");
        row("PAN,x,\"1,250\",\nSAL,x,7,\n", 2, "1250|7");
        row("PAN,x,12'50,\nSAL,x,1.250,\n", 3, "12.5|1250");
        row("PAN;x;1.250;\nSAL;x;12'50;\n", 2, "1250|12.5");
        row("PAN;x;1.250;\n", 2, "1250");
        row("PAN;x;1.250;\n", 3, "1250", "«1.250»");
        row("PAN\tx\t1,250\t\n", 2, "1.25", "«1,250»");
        row("PAN\tx\t1,250\t2.5\n", 2, "1250");
        row("PAN;x;1.250;2.5\n", 2, "1250");
        row("PAN\tx\t1,250\t\nSAL\tx\t1,250.50\t\n", 2, "1250|1250.5");
        row("PANx1.250   \nSALx12'50   \n", 2, "1250|12.5");
    }
    void theFileTellsWhetherAPointPartsThousands()
    {
        QFETCH(const QByteArray, text);
        QFETCH(const int, decimals);
        QFETCH(const QString, prices);
        QFETCH(const QString, noted);
        const MaintenanceShop shop;
        shop.setParameter("soDecPU", decimals);
        const QChar separator = text[3];
        const ImportResult result = importText(
            "Article",
            formatOf(
                {"arID", "arLib", "arPV", "arPR"},
                {.fixed = separator == 'x', .separator = separator, .quote = "\"", .markers = {3, 4, 9}}),
            text);
        QCOMPARE(result.reasons.text(), "");
        QCOMPARE(shop.select("SELECT arPV FROM Article WHERE arID IN ('PAN', 'SAL') ORDER BY arID"), prices);
        QCOMPARE(result.notes.size(), int(!noted.isEmpty()));
        QVERIFY2(result.notes.text().contains(noted), qPrintable(result.notes.text()));
    }

    void aPriceOfThreeDecimalsComesBackWhenTheCompanyKeepsTwo()
    {
        const MaintenanceShop shop;
        for (const QString separator : {",", ";", "\t"}) {
            shop.db().execute("UPDATE Client SET clEncoursM=12.345");
            const QByteArray text = exported({.separator = separator, .fields = {"clID", "clEncoursM"}});
            shop.db().execute("UPDATE Client SET clEncoursM=1");
            const ImportResult result = importText(
                "Client", formatOf({"clID", "clEncoursM"}, {.separator = separator, .quote = "\""}), text);
            QCOMPARE(shop.select("SELECT clEncoursM FROM Client"), "12.345");
            QCOMPARE(result.notes.text(), "");
        }
    }

    void codesThatASpreadsheetRoundedAreLeftOut()
    {
        const MaintenanceShop shop;
        const QString codes = "SELECT arID, arCodeBarre FROM Article WHERE arID NOT IN ('NAIL', 'BOLT')";
        shop.article("SOL", {{"arCodeBarre", "8410010000017"}});
        for (const QByteArray separator : {";", "\t"}) {
            const ImportFormat format = formatOf({"arID", "arCodeBarre"}, {.separator = separator});
            const QByteArray rounded = "SOL;8,41001E+12\n8.41001E+12;7\n8.41001E+12;8\n";
            const ImportResult result =
                importText("Article", format, QByteArray(rounded).replace(";", separator));
            QCOMPARE(result.rowsKept, 1);
            QVERIFY2(result.notes.text().contains("«8,41001E+12»"), qPrintable(result.notes.text()));
            QVERIFY2(result.reasons.text().contains("«8.41001E+12»"), qPrintable(result.reasons.text()));
            QCOMPARE(shop.select(codes), "SOL,8410010000017");
        }
        const ImportResult result = importText("Client", formatOf({"clID", "clTel", "clNotesC"}),
                                               "ANA;9,1555E+08;2E+3\n2E3;+34 91;\n");
        QCOMPARE(result.notes.size(), 1);
        QCOMPARE(shop.select("SELECT clID, clTel, clNotesC FROM Client ORDER BY clID"),
                 "2E3,+34 91,-|ANA,-,2E+3");
    }

    void codesThatASpreadsheetTookForNumbersStopTheImport_data()
    {
        QTest::addColumn<QStringList>("codes"); ///< in the company, all with the post code 08001
        QTest::addColumn<QByteArray>("text");
        QTest::addColumn<QString>("reason");
        QTest::addColumn<QString>("stored");
        const auto row = [](const QStringList &codes, const QByteArray &text, const QString &reason,
                            const QString &stored) {
            QTest::addRow("%s", text.simplified().constData()) << codes << text << reason << stored;
        };
        row({"00012"}, "00012;8001\n34;8002\n12;8003\n", "«00000»", "00012,08001|34,8002");
        row({"00012", "0345"}, "12;8002\n", "«Texto»", "00012,08001|0345,08001");
        row({"2E3"}, "2000;8002\n", "«2E3»", "2E3,08001");
        row({"00012", "12"}, "12;8002\n12;8003\n", "«00012»", "00012,08001|12,08001");
        row({"00012", "12"}, "12;8002\n", {}, "00012,08001|12,8002");
    }
    void codesThatASpreadsheetTookForNumbersStopTheImport()
    {
        QFETCH(const QStringList, codes);
        QFETCH(const QByteArray, text);
        QFETCH(const QString, reason);
        QFETCH(const QString, stored);
        const MaintenanceShop shop;
        for (const QString &code : codes)
            shop.customer(code, {{"clCP", "08001"}});
        const QString reasons = importText("Client", formatOf({"clID", "clCP"}), text).reasons.text();
        QVERIFY2(reasons.isEmpty() == reason.isEmpty() && reasons.contains(reason), qPrintable(reasons));
        QCOMPARE(shop.select("SELECT clID, clCP FROM Client WHERE clID<>'ANA' ORDER BY clID"), stored);
    }

    void theSameNoteIsGivenOnce()
    {
        const MaintenanceShop shop;
        const ImportResult result =
            importText("Client", formatOf({"clID", "clfcID"}), "A;BAR\nB;BAR\nC;BAR\n");
        QVERIFY2(result.notes.size() == 1 && result.notes.text().startsWith("Línea 1 y 2 más: "),
                 qPrintable(result.notes.text()));
    }

    void aRepeatedCodeIsNoted()
    {
        const MaintenanceShop shop;
        const ImportResult result =
            importText("Client", formatOf({"clID", "clNom"}), "luis;Luis\nEva;Eva\nLUIS;Luisa\n");
        const QString notes = result.notes.text();
        QVERIFY2(notes.startsWith("Línea 3: ") && notes.contains("«LUIS»") && notes.contains("línea 1"),
                 qPrintable(notes));
    }

    void nothingCarriesOverFromRowToRow()
    {
        const MaintenanceShop shop;
        shop.customer("LUIS", {{"clTel", "555"}, {"clSoldeInit", 7}});
        shop.contact("Eva", "LUIS");
        importText("Client", formatOf({"clID", "clNom"}, {.dosText = true, .fixed = true, .markers = {5}}),
                   "LUIS Luis\nNUEVOPe\xA4"
                   "a\n");
        QCOMPARE(shop.select("SELECT clNom, clTel, clSolde, clcoID FROM Client WHERE clID='NUEVO'"),
                 "Peña,-,0,-");
        QCOMPARE(shop.select("SELECT coTiersID FROM Contact"), "LUIS");
    }

    void aPriceIsMeantWithTheVatCodeOfItsRow()
    {
        const MaintenanceShop shop;
        // The company keeps the price with tax when an article's VAT changes.
        shop.setParameter("soEltMAJTVA", QString("T"));
        shop.setParameter("tvTaux2", 10);
        importText("Article", formatOf({"arID", "arPV", "artvID"}), "PAN;100;2\n");
        QCOMPARE(shop.select("SELECT arPV, arPVTTC FROM Article WHERE arID='PAN'"), "100,110");

        // The rate alone stands for the code that has it.
        const ImportResult result =
            importText("Article", formatOf({"arID", "arPV", "arTVA"}), "SAL;100;10\nLUZ;100;33\n");
        QCOMPARE(shop.select("SELECT arID, artvID, arPVTTC FROM Article WHERE arID IN ('SAL', 'LUZ')"),
                 "SAL,2,110");
        QVERIFY2(result.reasons.text().contains("33 %"), qPrintable(result.reasons.text()));
    }

    void vatCodesWithoutARateAreNamed()
    {
        const MaintenanceShop shop;
        shop.setParameter("tvTaux2", 10);
        shop.setParameter("tvTaux5", 0);
        TTablesIO tables;
        for (const Exchange exchange : {Exchange::Import, Exchange::Export})
            QCOMPARE(tables.FindByTable("Article")->findOffered("artvID", exchange)->Caption,
                     "Código de IVA");
        const ImportResult result = importText("Article", formatOf({"arID", "artvID"}),
                                               "PAN;10\nSAL;2\nNAIL;5\nLUZ;10\nBOLT;0\nSOL;\n");
        QCOMPARE(result.reasons.text(), "");
        QCOMPARE(result.notes.size(), 2);
        const QString notes = result.notes.text();
        QVERIFY2(notes.contains("Línea 1 y 1 más: El código de IVA 10 ") &&
                     notes.contains("Línea 3: El código de IVA 5 "),
                 qPrintable(notes));
        QCOMPARE(shop.select("SELECT arID, arTVA FROM Article WHERE arID IN ('NAIL', 'SAL') ORDER BY arID"),
                 "NAIL,0|SAL,10");
    }

    /// The file is an export in which one cell was changed.
    void theChangedPriceHoldsOverTheOthers_data()
    {
        QTest::addColumn<QString>("row");
        QTest::addColumn<QString>("stored");
        QTest::newRow("cost") << "PAN;60;100;50;100;50;3;21;121"
                              << "60,66.66666667,40,100,40,3,121";
        QTest::newRow("price") << "PAN;50;100;50;200;50;3;21;121"
                               << "50,300,150,200,75,3,242";
        QTest::newRow("with tax") << "PAN;50;100;50;100;50;3;21;242"
                                  << "50,300,150,200,75,3,242";
        QTest::newRow("margin") << "PAN;50;300;50;100;50;3;21;121"
                                << "50,300,150,200,75,3,242";
        QTest::newRow("VAT code") << "PAN;50;100;50;100;50;2;21;121"
                                  << "50,100,50,100,50,2,110";
        QTest::newRow("VAT rate") << "PAN;50;100;50;100;50;3;10;121"
                                  << "50,100,50,100,50,2,110";
        QTest::newRow("blanks") << "PAN;50;;;200;;3;;"
                                << "50,300,150,200,75,3,242";
        QTest::newRow("VAT rate, without its code") << "PAN;50;100;50;100;50;;10;121"
                                                    << "50,100,50,100,50,2,110";
        QTest::newRow("blanks only") << "PAN;;;;;;;;"
                                     << "50,100,50,100,50,3,121";
        QTest::newRow("no VAT") << "PAN;50;100;50;100;50;;;121"
                                << "50,100,50,100,50,3,121";
        QTest::newRow("new, without VAT") << "SAL;50;;;200;;;;"
                                          << "50,300,150,200,75,3,242";
        QTest::newRow("new, with blanks") << "SAL;50;;;200;;3;;"
                                          << "50,300,150,200,75,3,242";
    }

    void theChangedPriceHoldsOverTheOthers()
    {
        QFETCH(const QString, row);
        QFETCH(const QString, stored);
        const MaintenanceShop shop;
        shop.setParameter("tvTaux2", 10);
        const QStringList prices{"arPR",     "arMarge", "arMargeHT", "arPV",
                                 "arMarque", "artvID",  "arTVA",     "arPVTTC"};
        shop.article("PAN", {{"arPR", 50}, {"arPV", 100}});
        importText("Article", formatOf(QStringList("arID") + prices), row.toUtf8() + "\n");
        QCOMPARE(shop.select("SELECT arPR, arMarge, arMargeHT, arPV, arMarque, artvID, arPVTTC FROM Article "
                             "WHERE arID='" +
                             row.left(3) + "'"),
                 stored);
    }

    void onlyRowsWithoutACodeUseTheCounter()
    {
        const MaintenanceShop shop;
        shop.setParameter("acUseClient", true);
        const QString counter = "SELECT soValue FROM Societe WHERE soField='acnClient'";
        importText("Client", formatOf({"clNom"}), "Luis\n");
        const QString next = shop.select(counter);
        importText("Client", formatOf({"clID", "clNom"}), "EVA;Eva\nMAR;Mar\n;Nadie\n");
        importText("Client", formatOf({"clNom"}), "Pepe\n");
        QCOMPARE(shop.select("SELECT clID FROM Client WHERE clNom IN ('Pepe', 'Mar') ORDER BY clNom"),
                 "MAR|" + next);

        // A search for a free code in each row would make the import of such a series quadratic.
        int moves = 0;
        shop.db().GetConnection().onStatement = [&](const QString &sql) {
            moves += sql.startsWith("UPDATE Societe");
        };
        importText("Client", formatOf({"clID", "clNom"}), "CL00007;Ana\nCL00008;Rosa\n");
        shop.db().GetConnection().onStatement = nullptr;
        QCOMPARE(moves, 0);
    }

    void cancelLosesTheRunningBlockAndARefusalNothing()
    {
        const MaintenanceShop shop;
        const ImportFormat format = formatOf({"clID", "clNom"});
        ImportResult result =
            importText("Client", format, customers(10'000), [](int row, int) { return row < 250; });
        QCOMPARE(result.outcome, ImportResult::Cancelled);
        QCOMPARE(result.rowsKept, 199);
        QCOMPARE(shop.select(CountImported), "199");

        result = importText("Client", format, customers(10'000).replace("C250;", ";"));
        QCOMPARE(result.rowsKept, 249);
        QCOMPARE(shop.select(CountImported), "249");
        QVERIFY(result.refusedRow.contains("'#Cliente 250#'"));
        QVERIFY2(result.reasons.size() == 1, qPrintable(result.reasons.text()));
    }

    void aRefusedRowLeavesNothingAndShowsNoPassword()
    {
        const MaintenanceShop shop;
        const auto colleague = shop.colleague();
        QVERIFY(colleague->LockRecord("Client", {"ANA"}));
        const QStringList before = shop.content();
        ImportResult result = importText("Client", formatOf({"clID", "clWebPassWord"}), "\nana;secreto\n");
        QCOMPARE(result.reasons.text(), LoadText(TextId{129}));
        QVERIFY(result.refusedRow.contains("línea 2") && !result.refusedRow.contains("secreto"));

        result = importText("Contact", formatOf({"coNom", "coTiersID"}), "Eva;NADIE\n");
        QCOMPARE(result.outcome, ImportResult::Failed);
        QCOMPARE(shop.content(), before);
    }

    void aFailingStatementLeavesWholeRows()
    {
        const MaintenanceShop shop;
        const std::tuple<QString, QStringList, QByteArray> files[] = {
            {"Client", {"clID", "clSoldeInit"}, "ANA;5\n"},
            {"Client", {"clID", "clSoldeInit"}, "LUIS;5\n"},
            {"Contact", {"coNom", "coTiersID"}, "Eva;ANA\n"},
            {"Article", {"arID", "arPV"}, "TUERCA;5\n"},
            {"Article", {"arID", "arPV"}, "NAIL;6\n"}};
        for (const auto &[name, fields, text] : files) {
            writeFile("in.txt", text);
            TTablesIO tables;
            const auto import = [&, &name = name, &fields = fields] {
                ImportFile file("in.txt");
                const ImportResult result = runImport(file, formatOf(fields), *tables.FindByTable(name));
                return result.outcome == ImportResult::Complete || result.rowsKept > 0;
            };
            QCOMPARE(failEachStatement(shop.db(), import), "");
        }
        QCOMPARE(shop.owedBy("LUIS"), Currency(5));
    }

    void aKilledImportKeepsItsCommittedBlocks()
    {
        const MaintenanceShop shop;
        shop.addUser("BEA");
        const auto victim = startChild({"die", shop.fileName()});
        QVERIFY(victim->waitForFinished(-1) && victim->exitStatus() == QProcess::CrashExit);
        QCOMPARE(shop.select(CountImported), "199");
    }

    void anotherUsersSaveGetsThrough()
    {
        const MaintenanceShop shop;
        shop.addUser("BEA");
        const auto importer = startChild({"work", shop.fileName()});
        QVERIFY(importer->waitForReadyRead(-1));
        shop.customer("LUIS");
        QVERIFY(shop.select(CountImported).toInt() < 100'000);
    }

    void whatIsNoTableEndsInAMessage()
    {
        const MaintenanceShop shop;
        for (const auto &[text, message] : {std::pair{MaintenanceShop::noise(100'000), 24601},
                                            std::pair{QByteArray(10'000'000, 'x'), 1340}}) {
            writeFile("in.txt", text);
            QCOMPARE(errorOf([] { ImportFile("in.txt"); }), LoadText(TextId{message}));
        }
        const std::tuple<QByteArray, int, int> files[] = {{"C1\nC2;\"Bar\nC3;x\n", 24612, 1},
                                                          {QByteArray(900, ';') + '\n', 24603, 0}};
        for (const auto &[text, message, kept] : files) {
            const ImportResult result =
                importText("Client", formatOf({"clID"}, {.separator = ";", .quote = "\""}), text);
            QCOMPARE(result.rowsKept, kept);
            showImportResult(result);
            QVERIFY(wasShown(message));
        }
    }

    void anEndlessLineIsRefusedBeforeItFillsTheMemory()
    {
        const MaintenanceShop shop;
        writeFile("in.txt", "C1;Uno\n" + QByteArray(10'000, 'x'));
        QVERIFY(QFile::resize("in.txt", 800'000'000));
        const auto peak = [] {
            rusage usage{};
            getrusage(RUSAGE_SELF, &usage);
            return usage.ru_maxrss;
        };
        const auto before = peak();
        TTablesIO tables;
        ImportFile file("in.txt");
        const ImportResult result =
            runImport(file, formatOf({"clID", "clNom"}), *tables.FindByTable("Client"));
        QFile::remove("in.txt");
        QCOMPARE(result.reasons.text(), FormatText(TextId{24602}, 2));
        QCOMPARE(result.rowsKept, 1);
        QVERIFY2(peak() - before < 50'000, qPrintable(QString::number(peak() - before) + " kB"));
    }

    void theExportIsWrittenAsChosen()
    {
        const MaintenanceShop shop;
        shop.db().execute("UPDATE Client SET clNom=?, clEncoursM=1234.5, clWebPassWord='secreto', clNotesC=?",
                          {"Ana Pérez", "a \"ñ\"\r\n5 €"});
        shop.prospect("PEPE");
        QCOMPARE(exported({.namesLine = true,
                           .fields = {"clID", "clNom", "clWebPassWord", "clBloque", "clEncoursM"}}),
                 Mark + "clID;clNom;clBloque;clEncoursM\r\n\"ANA\";\"Ana Pérez\";N;\"1234,5\"\r\n");
        QCOMPARE(exported({.separator = ",", .recordSeparator = "LF", .fields = {"clNotesC", "clEncoursM"}}),
                 Mark + "\"a \"\"ñ\"\"\n5 €\",1234.5\n");
        QCOMPARE(exported({.quote = {}, .fields = {"clTel"}}), Mark);
        QCOMPARE(exported({.quote = {}, .fields = {"clID", "clNotesC", "clEncoursM"}}),
                 Mark + "ANA;a \"ñ\" 5 €;1234,5\r\n");
    }

    void anUnfinishedExportLeavesTheOldFile()
    {
        const MaintenanceShop shop;
        importText("Client", formatOf({"clID", "clNom"}), customers(100));
        TTablesIO tables;
        const ExportFormat format{.fileName = shop.path("salida/clientes.csv"), .fields = {"clID", "clNom"}};
        const auto run = [&](const RowProgress &progress) {
            return runExport(format, *tables.FindByTable("Client"), progress);
        };

        const auto colleague = shop.colleague();
        QVERIFY(run([&](int, int) { return colleague->execute("UPDATE Client SET clNom='otro'") > 0; }));
        QVERIFY(readFile(format.fileName).contains("Cliente 99") &&
                !readFile(format.fileName).contains("otro"));
        const QStringList before = filesIn(shop.path("salida"));
        QVERIFY(!run([](int row, int) { return row < 50; }));

        rlimit usual{};
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit small = {100, usual.rlim_max};
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &small);
        const QString failure = errorOf([&] { run({}); });
        ImportFile file("in.txt");
        const ImportResult import =
            runImport(file, formatOf({"clID", "clNom"}), *tables.FindByTable("Client"));
        setrlimit(RLIMIT_FSIZE, &usual);
        QVERIFY(failure.contains("clientes.csv"));
        QCOMPARE(filesIn(shop.path("salida")), before);
        QVERIFY(import.outcome == ImportResult::Failed && import.rowsKept == 0 && import.reasons.HasErrors());
    }

    void everyTableArrivesInASecondCompany()
    {
        struct Moved {
            QString caption;
            ExportFormat format;
        };
        // What others refer to comes first.
        const QStringList order{"Pays",         "Departement", "CodePost",    "Civilite", "Banque",
                                "Unite",        "FamArt",      "FamCli",      "FamFour",  "Log",
                                "Representant", "Client",      "Fournisseur", "Contact",  "Article"};
        QList<Moved> moved;
        const QTemporaryDir folder;
        {
            const MaintenanceShop shop;
            fillEveryTable(shop);
            for (const QString &name : order) {
                for (TTableIO &table : TTablesIO()) {
                    QVERIFY2(order.contains(table.Table) || !table.Importable, qPrintable(table.Table));
                    if (table.Table != name)
                        continue;
                    moved << Moved{table.Caption,
                                   {.fileName = folder.filePath(table.Caption + ".txt"),
                                    .separator = "|",
                                    .quote = {},
                                    .fields = carriedBy(table)}};
                    QVERIFY(runExport(moved.last().format, table));
                    QVERIFY2(readFile(moved.last().format.fileName) != Mark, qPrintable(table.Caption));
                }
            }
        }
        const MaintenanceShop second;
        second.db().execute("DELETE FROM Civilite");
        TTablesIO tables;
        for (auto [caption, format] : moved) {
            TTableIO &table = *tables.FindByCaption(caption);
            const QString sent = std::exchange(format.fileName, "back.txt");
            ImportFile file(sent);
            const ImportResult result = runImport(file, formatOf(format.fields, {.separator = "|"}), table);
            QCOMPARE(result.reasons.text() + result.notes.text(), "");
            runExport(format, table);
            compareFiles(sent, format);
        }
    }

    void formatsAreKeptAndCheckedWhenLoaded()
    {
        const MaintenanceShop shop;
        TTablesIO tables;
        TTableIO &customers = *tables.FindByTable("Client");
        for (const QString quote : {"\"", "'", ""}) {
            const TextLayout layout{.firstLine = 3, .separator = "\t", .quote = quote};
            saveFormat("comillas", customers, formatOf({"clID"}, layout));
            QVERIFY(loadImportFormat("comillas", customers).format.layout == layout);
            saveFormat("comillas", customers, ExportFormat{.quote = quote, .fields = {"clID"}});
            QCOMPARE(loadExportFormat("comillas", customers).format.quote, quote);
        }
        saveFormat("barras", customers, formatOf({"clLangue", "clLangueID"}, {.separator = "|"}));
        const QByteArray bytes = readFile(formatFileName("barras"));
        QVERIFY(bytes.contains("[D\xE9limit\xE9]\r\nFieldSeparator=#124"));
        QCOMPARE(loadImportFormat("barras", customers).format.fields.values(),
                 QStringList({"clLangue", "clLangueID"}));
        QVERIFY(customers.findOffered("clLangue", Exchange::Import)->Caption !=
                customers.findOffered("clLangueID", Exchange::Import)->Caption);

        writeFile(formatFileName("a"), bytes);
        QFile::setPermissions(formatFileName("a"), {});
        writeFile(formatFileName("a ruido"), MaintenanceShop::noise(5000));
        QVERIFY(listFormats(Exchange::Import, customers).contains("barras.ini"));
        QCOMPARE(listFormats(Exchange::Import, *tables.FindByTable("Fournisseur")), QStringList());
        QVERIFY(errorOf([&] { loadExportFormat("barras", customers); }).contains("barras.ini"));

        writeFile(formatFileName("roto"), "[EnTete]\nType=import\nTable=client\n[Format]\nType=Fixe\n"
                                          "[Fixe]\nNbMarkers=2000000000\nMarkerFinish_1=10\n"
                                          "[FieldMap]\nNbMap=2\nMap_1=1::CLID\nMap_2=2::clSolde\n");
        const auto broken = loadImportFormat("roto", customers);
        QVERIFY(!broken.allMarkers && !broken.allFields);
        QCOMPARE(broken.format.layout.markers, QList{10});
        QCOMPARE(broken.format.fields.values(), QStringList{"clID"});

        saveFormat("claves", customers, ExportFormat{.fields = {"clWebPassWord", "clSolde"}});
        const auto secret = loadExportFormat("claves", customers);
        QVERIFY(!secret.allFields);
        QCOMPARE(secret.format.fields, QStringList{"clSolde"});
    }

private:
    /// Those that both wizards offer, but for the links to contacts, whose keys are new.
    static QStringList carriedBy(const TTableIO &table)
    {
        QStringList fields;
        for (const TColumnIO &column : table.ColumnsIO) {
            if (column.isOffered(Exchange::Import) && column.isOffered(Exchange::Export) &&
                !column.Name.endsWith("coID"))
                fields << column.Name;
        }
        return fields;
    }

    /// An empty number comes back as 0.
    static void compareFiles(const QString &sent, const ExportFormat &back)
    {
        const QStringList expected = decodeText(readFile(sent)).split("\r\n");
        const QStringList actual = decodeText(readFile(back.fileName)).split("\r\n");
        QCOMPARE(actual.size(), expected.size());
        for (qsizetype line = 0; line < expected.size(); ++line) {
            const QStringList wanted = expected[line].split('|'), got = actual[line].split('|');
            for (qsizetype index = 0; index < wanted.size(); ++index) {
                if (got.value(index) != "0" || !wanted[index].isEmpty())
                    QCOMPARE(back.fields[index] + '=' + got.value(index),
                             back.fields[index] + '=' + wanted[index]);
            }
        }
    }

    static void fillEveryTable(const MaintenanceShop &shop)
    {
        shop.insert("CodePost", {{"cpID", 1}, {"cpCode", "28001"}, {"cpVille", "Madrid"}, {"cppaID", "ES"}});
        shop.insert("Unite", {{"unID", "KG"}, {"unLib", "Kilo"}, {"unDecimal", 3}});
        shop.insert("FamArt", {{"faID", "FER"}, {"faLib", "Ferretería"}, {"faSuiviStk", true}});
        shop.insert("FamCli", {{"fcID", "VIP"}, {"fcLib", "Buenos"}});
        shop.insert("FamFour", {{"ffID", "MAY"}, {"ffLib", "Mayoristas"}});
        shop.insert("Log", {{"leID", 1},
                            {"leType", "1"},
                            {"leDescription", "Cierre"},
                            {"leDate", toValue(QDate(2009, 3, 4))}});
        shop.remittingBank("3");
        shop.representative("RITA", {{"rpTauxCom", 2.5}});
        shop.customer("LUIS", {{"clCP", "28001"},
                               {"clVille", "Chamberí"},
                               {"clfcID", "VIP"},
                               {"clrpID", "RITA"},
                               {"clSoldeInit", -12.5},
                               {"clBloque", true},
                               {"clNotes", "Paga en €"}});
        shop.prospect("PEPE");
        shop.supplier("HIERROS", {{"foffID", "MAY"}, {"foCompte", "400777"}});
        shop.contact("Eva", "LUIS");
        shop.contact<TVyContactProspect>("Pía", "PEPE");
        shop.contact<TVyContactFournisseur>("Íñigo", "HIERROS");
        shop.article("CABLE", {{"arfaID", "FER"},
                               {"arSuiviStk", false},
                               {"arUniteVe", "KG"},
                               {"arPR", 3.33},
                               {"arPVTTC", 9.99}});
        shop.article("MOTOR", {{"arPR", 12345.67}, {"arPV", 20000}});
        shop.article("CINTA", {{"arPR", 0.33}, {"arMarge", 30}});
    }
};

TARVOS_TEST(ExchangeTest)
#include "ExchangeTest.moc"
