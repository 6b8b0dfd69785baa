#include "controls/edits/ListEdits.h"
#include "controls/grids/FixedWidthMarkers.h"
#include "foundation/company/UserFieldChanges.h"
#include "foundation/options/Options.h"
#include "foundation/rights/UserRights.h"
#include "maintenance/wizards/ExportWizard.h"
#include "maintenance/wizards/ImportWizard.h"
#include "maintenance/wizards/SampleGrid.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/values/Format.h"
#include "tests/controls/Dragging.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/maintenance/WizardUser.h"
#include "tests/platform/Office.h"
#include "tests/support/Test.h"

#include <QListWidget>
#include <QProgressBar>
#include <QScrollBar>

namespace {

struct User : WizardUser {
    void goOnTo(const QString &target)
    {
        while (page() != target) {
            const QString left = page();
            CHECK_INVARIANT(next() != left);
        }
    }
    /// From the first page to the one behind the tables.
    void chooseTable(const QString &caption)
    {
        goOnTo("PageTable");
        QCOMPARE(next(), "PageTable");
        auto &list = control<QListWidget>("lvwTables");
        const QPoint place = list.visualItemRect(list.findItems(caption, Qt::MatchExactly).first()).center();
        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, place);
        QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, place);
        QCOMPARE(page(), "PageFichier");
    }
    void chooseField(const QString &name) { control<TEImageEdit>("cboFields").SetValue(name); }
    /// Gives the columns these fields from left to right, by keyboard.
    void map(const QStringList &fields)
    {
        for (const QString &field : fields) {
            chooseField(field);
            focus("TreeListFields");
            press(Qt::Key_Right);
        }
    }
    /// The captions of a grid and its first row: "A,B|1,2".
    QString grid(const QString &name) const
    {
        const RowList &list = control<SampleGrid>(name).rows();
        QStringList captions, cells;
        for (const TreeColumn *column : list.columns()) {
            captions << column->Caption;
            cells << list.Item(0)->GetAsString(column);
        }
        return captions.join(',') + '|' + cells.join(',');
    }
    /// The colour on which the caption of a column stands.
    QColor headerColor(const QString &name, int column) const
    {
        for (QHeaderView *header : control(name).findChildren<QHeaderView *>()) {
            if (header->count() > 0)
                return header->grab().toImage().pixelColor(header->sectionViewportPosition(column) + 1, 1);
        }
        return {};
    }
    QString back() { return push(WizardButton::Back); }
    void runToTheEnd()
    {
        goOnTo("PageTerminer");
        finish();
    }
};

/// What travels from one company to another. Of each table, the first two fields are codes.
const std::pair<QString, QStringList> Travelling[] = {
    {"Clientes", {"clID", "clCP", "clNom", "clNotesC", "clEncoursM", "clRemise", "XXALTA", "clBloque"}},
    {"Artículo", {"arID", "arCodeBarre", "arLibComC", "arPR", "arPV", "arNotesC", "arSuiviStk"}},
};

struct DatedShop : MaintenanceShop {
    DatedShop()
    {
        UserFieldChanges changes(db());
        changes.change(changes.add("Client"), {.name = "ALTA", .type = dtTimeStamp});
        CHECK_INVARIANT(changes.save());
        scriptedPrompts().reset();
    }
    void addTravellers() const
    {
        customer("007", {{"clCP", "08001"},
                         {"clNom", "Bar \"Sol\"; S.L."},
                         {"clNotes", "Paga: \"tarde\"; mal\r\n\r\ny nunca, 5€"},
                         {"clEncoursM", 1250.5},
                         {"clRemise", 2.125},
                         {"XXALTA", toValue(QDate(2005, 3, 12))},
                         {"clBloque", true}});
        customer(
            "EVA",
            {{"clNom", "\"El Sol\" de Eva"}, {"clEncoursM", 1250}, {"XXALTA", toValue(QDate(1975, 4, 3))}});
        article("0012", {{"arCodeBarre", "0841"},
                         {"arLibCom", "Tubo de 120 X 80\"\r\n\"MEDIDAS\": 3; 4"},
                         {"arPR", 0.125},
                         {"arPV", 107.25},
                         {"arNotes", "Uno,\r\ndos,\r\ntres,\r\ncuatro,\r\ncinco,\r\nseis"}});
        article("ZUMO", {{"arLibCom", "'Zumo' 3\""}, {"arPR", 1250}, {"arPV", 2000}});
    }

    /// Both wizards keep all that they propose but the fields. Gives the file of each table.
    static QList<QByteArray> exported()
    {
        QList<QByteArray> files;
        User user;
        for (const auto &[table, fields] : Travelling) {
            user.inDialog([&, &table = table, &fields = fields] {
                user.chooseTable(table);
                user.next();
                for (const QString &field : fields) {
                    user.chooseField(field);
                    user.click("btnAjouter");
                }
                user.runToTheEnd();
            });
            ShowExportWizard();
            files << readFile(GetAppOptions().GetPathExport() + '/' + table + ".csv");
        }
        return files;
    }
    static void import(const QList<QByteArray> &files)
    {
        User user;
        for (qsizetype index = 0; index < files.size(); ++index) {
            const auto &[table, fields] = Travelling[index];
            writeFile("viaje.csv", files[index]);
            user.inDialog([&, &table = table, &fields = fields] {
                user.chooseTable(table);
                user.fill({{"edtFileName", "viaje.csv"}});
                user.goOnTo("PageMapField");
                user.map(fields);
                user.runToTheEnd();
                user.finish();
            });
            ShowImportWizard();
            const QStringList shown = scriptedPrompts().takeShown();
            QVERIFY2(shown.last().startsWith("La importación ha terminado"), qPrintable(shown.join('\n')));
        }
    }
};

/// A sheet whose prices are whole and shown with their thousands.
QByteArray priceSheet(const QByteArray &language, const QByteArray &country)
{
    const auto text = [](const QByteArray &value) {
        return R"(<table:table-cell office:value-type="string"><text:p>)" + value +
               "</text:p></table:table-cell>";
    };
    const auto price = [](const QByteArray &value) {
        return R"(<table:table-cell table:style-name="price" office:value-type="float" office:value=")" +
               value + R"("/>)";
    };
    const auto row = [](const QByteArray &cells) {
        return "<table:table-row>" + cells + "</table:table-row>";
    };
    return R"(<?xml version="1.0" encoding="UTF-8"?>
<office:document xmlns:office="urn:oasis:names:tc:opendocument:xmlns:office:1.0"
 xmlns:style="urn:oasis:names:tc:opendocument:xmlns:style:1.0"
 xmlns:text="urn:oasis:names:tc:opendocument:xmlns:text:1.0"
 xmlns:table="urn:oasis:names:tc:opendocument:xmlns:table:1.0"
 xmlns:number="urn:oasis:names:tc:opendocument:xmlns:datastyle:1.0"
 office:version="1.3" office:mimetype="application/vnd.oasis.opendocument.spreadsheet">
<office:automatic-styles><number:number-style style:name="whole" number:language=")" +
           language + R"(" number:country=")" + country +
           R"("><number:number number:decimal-places="0" number:min-integer-digits="1" number:grouping="true"/>
</number:number-style><style:style style:name="price" style:family="table-cell" style:data-style-name="whole"/>
</office:automatic-styles><office:body><office:spreadsheet><table:table table:name="Tarifa">)" +
           row(text("Ref.") + text("Texto") + text("Importe")) +
           row(text("PAN") + text("Pan") + price("1250")) +
           row(text("SAL") + text("Sal, fina") + price("12000")) + row(text("SOL") + text("Sol")) +
           "</table:table></office:spreadsheet></office:body></office:document>";
}

} // namespace

class ExchangeWizardsTest : public QObject {
    Q_OBJECT

private slots:
    void whatIsExportedComesBackWithoutADifference()
    {
        QList<QByteArray> files;
        {
            const DatedShop shop;
            shop.addTravellers();
            files = DatedShop::exported();
        }
        const DatedShop second;
        DatedShop::import(files);
        QCOMPARE(DatedShop::exported(), files);
    }

    void aSpreadsheetInBetweenMakesNoDifference()
    {
        if (!hasOffice())
            QSKIP("LibreOffice isn't installed.");
        QList<QByteArray> files, saved;
        {
            const DatedShop shop;
            shop.addTravellers();
            files = DatedShop::exported();
        }
        for (const QByteArray &file : std::as_const(files)) {
            writeFile("hoja.csv", file);
            QVERIFY(saveWithSpanishOffice("hoja.csv", 2));
            saved << readFile("hoja.csv");
        }
        for (const QByteArray lineEnd : {"\n", "\r\n"}) {
            for (const QByteArray encoding : {"UTF-8", "UTF-8 with its mark", "Windows-1252"}) {
                QList<QByteArray> variants = saved;
                for (QByteArray &file : variants) {
                    file.replace("\n", lineEnd);
                    if (encoding == "Windows-1252")
                        file = encode(decodeText(file), CodePage::Windows1252);
                    else if (encoding != "UTF-8")
                        file.prepend("\xEF\xBB\xBF");
                }
                const DatedShop second;
                DatedShop::import(variants);
                QCOMPARE(encoding + DatedShop::exported().join(), encoding + files.join());
            }
        }
    }

    void aPriceListOfASpreadsheetChangesOnlyWhatItSays()
    {
        if (!hasOffice())
            QSKIP("LibreOffice isn't installed.");
        const std::tuple<QByteArray, QByteArray, QByteArray> sheets[] = {{"es", "ES", "1.250"},
                                                                         {"en", "US", "\"1,250\""}};
        for (const auto &[language, country, written] : sheets) {
            const MaintenanceShop shop;
            User user;
            shop.article("SOL", {{"arPV", 5}});
            writeFile("tarifa.fods", priceSheet(language, country));
            QVERIFY(
                convertWithOffice("tarifa.fods", "csv:Text - txt - csv (StarCalc):44,34,76,1,,0,false,true"));
            QVERIFY2(readFile("tarifa.csv").contains("PAN,Pan," + written),
                     readFile("tarifa.csv").constData());
            user.inDialog([&] {
                user.chooseTable("Artículo");
                user.fill({{"edtFileName", "tarifa.csv"}});
                user.goOnTo("PageMapField");
                user.map({"arID", "arLib", "arPV"});
                user.runToTheEnd();
                user.finish();
            });
            ShowImportWizard();
            const QStringList shown = scriptedPrompts().takeShown();
            QVERIFY2(shown.size() == 2 && shown[1].endsWith(": 3."), qPrintable(shown.join('\n')));
            QCOMPARE(shop.select(
                         "SELECT arID, arPV FROM Article WHERE arID NOT IN ('NAIL', 'BOLT') ORDER BY arID"),
                     "PAN,1250|SAL,12000|SOL,5");
        }
    }

    void aDelimitedFileIsImportedAndItsFormatUsedAgain()
    {
        const MaintenanceShop shop;
        User user;
        writeFile("clientes.csv", "Código;Nombre;Riesgo;Clave\r\nana;Ana Pérez;1.234,50;secreto\r\n");
        writeFile("ruido.csv", MaintenanceShop::noise(9000));
        user.inDialog([&] {
            user.next();
            user.inDialog([&] { user.push(WizardButton::Cancel); });
            user.click("btnSave");
            user.chooseTable("Clientes");
            QVERIFY(user.next() == "PageFichier" && wasShown(1335));
            user.fill({{"edtFileName", "ruido.csv"}});
            QVERIFY(user.next() == "PageFichier" && !scriptedPrompts().takeShown().isEmpty());
            user.fill({{"edtFileName", "clientes.csv"}});
            QCOMPARE(user.next(), "PageTypeFichier");
            QCOMPARE(user.text("edtFirstLine"), "2");
            QVERIFY(user.text("lblTypeAPriori").contains("punto y coma"));
            user.fill({{"edtFirstLine", "3"}});
            QVERIFY(user.next() == "PageTypeFichier" && wasShown(1332));
            user.fill({{"edtFirstLine", "2"}});
            QCOMPARE(user.next(), "PageDelimited");
            QCOMPARE(user.grid("TreeListDelimited"), "1,2,3,4|ana,Ana Pérez,1.234,50,secreto");
            user.next();
            user.next();
            QVERIFY(user.next() == "PageSaveFormat" && wasShown(1337));
            user.back();
            user.map({"clNom", "clNom", "clEncoursM", "clWebPassWord"});
            const QString mapped = user.grid("TreeListFields");
            QVERIFY2(mapped.startsWith("(1) (no importar),(2) Nombre") &&
                         mapped.endsWith(formatNumber(1234.5, "0.#") + ",********"),
                     qPrintable(mapped));
            QCOMPARE(user.headerColor("TreeListFields", 3), QApplication::palette().highlight().color());
            QCOMPARE(user.headerColor("TreeListFields", 2), QApplication::palette().window().color());

            QCOMPARE(user.back(), "PageDelimited");
            QCOMPARE(user.back(), "PageTypeFichier");
            user.back();
            user.goOnTo("PageMapField");
            QCOMPARE(user.grid("TreeListFields"), mapped);
            user.map({"clID", "clNom", "clEncoursM"});
            user.chooseField("clNom"); // passed with the arrow keys
            user.chooseField("");
            user.runToTheEnd();
            QVERIFY(wasShown(1360));
            user.finish();
        });
        ShowImportWizard();
        QCOMPARE(shop.select("SELECT clID, clNom, clEncoursM FROM Client"), "ANA,Ana Pérez,1234.5");
        const QByteArray format = readFile(formatFileName("Import Clientes"));
        QVERIFY(format.contains("FirstLine=2") && format.contains("NbMap=3") &&
                format.contains("Map_3=3::clEncoursM"));

        writeFile("clientes.csv", "Código;Nombre\r\nluis;Luis\r\n");
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "clientes.csv"}, {"cboFormatFile", "Import Clientes"}});
            QVERIFY(user.next() == "PageMapField" && wasShown(1354));
            scriptedPrompts().answers = {Answer::No};
            user.runToTheEnd();
            user.finish();
        });
        ShowImportWizard();
        QCOMPARE(shop.select("SELECT clNom FROM Client WHERE clID='LUIS'"), "Luis");
        QCOMPARE(readFile(formatFileName("Import Clientes")), format);
    }

    void enteringTheBoxChoosesAnotherSeparatorButTabbingOnDoesNot()
    {
        const MaintenanceShop shop;
        User user;
        writeFile("clientes.csv", "ana;Ana\nluis;Luis\n");
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "clientes.csv"}});
            user.goOnTo("PageDelimited");
            user.focus("cboFieldDelimiter");
            user.press(Qt::Key_Backtab);
            user.press(Qt::Key_Tab);
            QCOMPARE(user.grid("TreeListDelimited"), "1,2|ana,Ana");
            user.focus("edtAutre");
            QCOMPARE(user.grid("TreeListDelimited"), "1|ana;Ana");
            user.press(Qt::Key_Backtab);
            user.press(Qt::Key_Tab);
            QCOMPARE(user.focused(), "edtAutre");
            user.push(WizardButton::Cancel);
        });
        ShowImportWizard();
    }

    void theFileIsNotReadThroughAtEachPageAndKey()
    {
        const MaintenanceShop shop;
        User user;
        const QByteArray file = QByteArray("ana;Ana;1.250;2,5\n").repeated(300'000);
        writeFile("clientes.csv", file);
        const auto bytesRead = [] { return readFile("/proc/self/io").split('\n')[0].mid(7).toLongLong(); };
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "clientes.csv"}});
            user.goOnTo("PageMapField");
            const qint64 before = bytesRead();
            user.map({"clID", "clNom", "clEncoursM", "clRemise"});
            QVERIFY(user.grid("TreeListFields").endsWith("1250,2" + formatNumber(0.5, "#.#")));
            user.back();
            user.fill({{"edtAutre", "|"}, {"edtAutre", ";"}});
            user.back();
            user.fill({{"edtNbExemple", "30"}});
            user.goOnTo("PageMapField");
            QVERIFY2(bytesRead() - before < file.size() / 2,
                     qPrintable(QString::number(bytesRead() - before)));
            user.push(WizardButton::Cancel);
        });
        ShowImportWizard();
    }

    void anUnclosedQuoteIsShownWhereTheSeparatorIsChosen()
    {
        const MaintenanceShop shop;
        User user;
        writeFile("clientes.csv", "\"Bar, S.L.\";ana\nEva;eva\n\"Sol;sol\n");
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "clientes.csv"}});
            user.goOnTo("PageDelimited");
            QCOMPARE(user.grid("TreeListDelimited"), "1,2|Bar, S.L.,ana");
            user.picture("unclosed-quote");
            user.fill({{"edtAutre", ","}});
            QVERIFY(user.grid("TreeListDelimited").endsWith("|" + FormatText(TextId{24612}, 1)));
            user.fill({{"edtAutre", ";"}});
            user.next();
            user.map({"clNom", "clID"});
            user.runToTheEnd();
            QVERIFY(wasShown(24612));
            user.finish();
        });
        ShowImportWizard();
        QCOMPARE(shop.select("SELECT clID, clNom FROM Client WHERE clID<>'ANA' ORDER BY clID"), "EVA,Eva");
        QCOMPARE(shop.select("SELECT clNom FROM Client WHERE clID='ANA'"), "Bar, S.L.");
    }

    void aSampleThatCannotBeReadBlocksItsPage()
    {
        const MaintenanceShop shop;
        User user;
        const QByteArray lines = QByteArray("ana;Ana\n").repeated(20);
        writeFile("clientes.csv", lines);
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "clientes.csv"}});
            QCOMPARE(user.next(), "PageTypeFichier");
            QFile::remove("clientes.csv");
            user.toggle("chkDosFile");
            QVERIFY(scriptedPrompts().takeShown().join(' ').endsWith(LoadText(TextId{1338}) + '\n' +
                                                                     LoadText(TextId{1339})));
            QVERIFY(!user.wizard().button(WizardButton::Next).isEnabled());

            writeFile("clientes.csv", lines);
            user.click("btnRedetectType");
            QCOMPARE(user.next(), "PageDelimited");
            user.push(WizardButton::Cancel);
        });
        ShowImportWizard();
    }

    void eachWizardAsksForItsOwnRight()
    {
        const MaintenanceShop shop;
        User user;
        TAppUser &eva = shop.db().GetAppUser();
        eva.UserCode = "EVA";
        for (const bool mayImport : {true, false}) {
            eva.Rights().FindByID(804)->Value = mayImport ? RightBit::Access : 0;
            eva.Rights().FindByID(805)->Value = mayImport ? 0 : RightBit::Access;
            scriptedPrompts().reset();
            mayImport ? ShowExportWizard() : ShowImportWizard();
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);

            bool opened = false;
            user.inDialog([&] {
                opened = true;
                user.push(WizardButton::Cancel);
            });
            mayImport ? ShowImportWizard() : ShowExportWizard();
            QVERIFY(opened);
        }
    }

    void markersCutAFixedFile()
    {
        const MaintenanceShop shop;
        User user;
        writeFile("fijo.txt", "LUIS      Luis Peña 5551234567\nEVA       Eva Ruiz  5557654321\n" +
                                  QByteArray("MAR       Mar Gil   555").leftJustified(150, '0') + '\n');
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "fijo.txt"}});
            user.next();
            QCOMPARE(user.next(), "PageFixed");
            auto &markers = user.control<TEFixedFileImport>("AFixedFileImport");
            QWidget &view = *markers.viewport();
            const auto at = [&](int column) { return QPoint(markers.edgeOf(column), view.height() / 2); };
            for (const int column : {4, 4, 7, 22})
                QTest::mouseClick(&view, Qt::LeftButton, {}, at(column));
            QCOMPARE(markers.positions(), QList({4, 7, 22}));
            dragMouse(view, at(7), view, at(10));
            QTest::mouseClick(&view, Qt::RightButton, {}, at(4));
            QTest::mouseClick(&view, Qt::RightButton, {}, at(22));
            user.press(Qt::Key_Left);
            user.press(Qt::Key_Left);
            user.press(Qt::Key_Space);
            QCOMPARE(markers.positions(), QList({10, 20}));
            QCOMPARE(markers.FindMarker(20)->Start, 11);

            markers.horizontalScrollBar()->setValue(12);
            QTest::mouseClick(&view, Qt::LeftButton, {}, at(30));
            user.picture("markers-scrolled");
            QCOMPARE(markers.positions(), QList({10, 20, 30}));
            markers.horizontalScrollBar()->setValue(0);

            QCOMPARE(user.next(), "PageMapField");
            user.map({"clID", "clNom", "clTel"});
            QCOMPARE(user.back(), "PageFixed");
            user.runToTheEnd();
            user.finish();
        });
        ShowImportWizard();
        QCOMPARE(shop.select("SELECT clNom, clTel FROM Client WHERE clID='LUIS'"), "Luis Peña,5551234567");

        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "fijo.txt"}, {"cboFormatFile", "Import Clientes.ini"}});
            QCOMPARE(user.next(), "PageMapField");
            QVERIFY(user.grid("TreeListFields").contains("(2) Nombre"));
            user.back();
            user.focus("AFixedFileImport");
            user.press(Qt::Key_Insert);
            user.next();
            QVERIFY(!user.grid("TreeListFields").contains("Nombre"));
            user.push(WizardButton::Cancel);
        });
        ShowImportWizard();
    }

    void cancelStopsTheImportAndSaysWhatStayed()
    {
        const MaintenanceShop shop;
        User user;
        writeFile("muchos.csv", QByteArray("Luis;Madrid\n").repeated(10'000));
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"edtFileName", "muchos.csv"}});
            user.goOnTo("PageMapField");
            user.map({"clNom"});
            QPushButton *cancel = &user.wizard().button(WizardButton::Cancel);
            connect(user.wizard().findChild<QProgressBar *>(), &QProgressBar::valueChanged,
                    [cancel](int row) {
                        if (row > 250)
                            QTimer::singleShot(0, cancel, &QPushButton::click);
                    });
            scriptedPrompts().answers = {Answer::Yes};
            user.runToTheEnd();
        });
        ShowImportWizard();
        QVERIFY(scriptedPrompts().takeShown().last().endsWith("importados: 199."));
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Client WHERE clNom='Luis'"), "199");
    }

    void aListWithoutOurCodesIsAskedAboutBeforeItMakesRecords()
    {
        const MaintenanceShop shop;
        User user;
        writeFile("tarifa.csv", "Ref;Coste\nT-1;12,50\nT-2;13,50\n\nT-3;14\n");
        const QString count = "SELECT COUNT(*) FROM Article";
        const int before = shop.select(count).toInt();
        user.inDialog([&] {
            user.chooseTable("Artículo");
            user.fill({{"edtFileName", "tarifa.csv"}});
            user.next();
            user.fill({{"edtFirstLine", "2"}});
            user.goOnTo("PageMapField");
            user.map({"arRefFrn", "arPR"});
            scriptedPrompts().answers = {Answer::No};
            user.runToTheEnd();
            const QStringList shown = scriptedPrompts().takeShown();
            QVERIFY2(shown.size() == 1 && shown[0].contains("«Código»") && shown[0].contains(": 3 en total"),
                     qPrintable(shown.join('\n')));
            QCOMPARE(shop.select(count).toInt(), before);
            scriptedPrompts().answers = {Answer::Yes};
            user.finish();
            QVERIFY(wasShown(1360));
            user.finish();
        });
        ShowImportWizard();
        QCOMPARE(shop.select(count).toInt(), before + 3);

        writeFile("contactos.csv", "Eva;ANA\n");
        user.inDialog([&] {
            user.chooseTable("Contactos de clientes");
            user.fill({{"edtFileName", "contactos.csv"}});
            user.goOnTo("PageMapField");
            user.map({"coNom", "coTiersID"});
            user.runToTheEnd();
            QVERIFY2(scriptedPrompts().takeShown().last().startsWith("La importación ha terminado"), "");
            user.finish();
        });
        ShowImportWizard();
    }

    void customersAreExportedInTheOrderOfTheirColumns()
    {
        const MaintenanceShop shop;
        shop.db().execute("UPDATE Client SET clNom=?", {"Ana Pérez"});
        shop.prospect("PEPE");
        User user;
        const QString file = GetAppOptions().GetPathExport() + "/Clientes.csv";
        const QByteArray expected = "\xEF\xBB\xBF"
                                    "clID;clNom;clBloque\r\n\"ANA\";\"Ana Pérez\";N\r\n";
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.next();
            QVERIFY(user.next() == "PageListField" && wasShown(277));
            user.click("btnToutAjouter");
            QVERIFY(!user.control<TEImageEdit>("cboFields").Values().contains("clWebPassWord"));
            user.picture("all-fields");
            user.click("btnRecommencer");
            for (const char *field : {"clNom", "clID", "clID", "clBloque", "clTel"}) {
                user.chooseField(field);
                user.click("btnAjouter");
            }
            user.click("btnRetirer");
            for (auto *header : user.control("TreelistFields").findChildren<QHeaderView *>()) {
                if (header->count() > 0)
                    dragMouse(*header->viewport(), {header->sectionPosition(1) + 20, 5}, *header->viewport(),
                              {8, 5});
            }
            QCOMPARE(user.next(), "PageTypeFichier");
            user.fill({{"edtAutre", "<"}});
            QVERIFY(user.grid("TreeListPreview").endsWith("&quot;Ana Pérez&quot;&lt;N<I>{CR LF}</I>"));
            user.fill({{"edtAutre", ""}});
            QVERIFY(user.next() == "PageTypeFichier" && wasShown(24627));
            user.fill({{"edtAutre", ";"}});
            user.toggle("chkListFields");
            user.runToTheEnd();
            QVERIFY(wasShown(283));
        });
        ShowExportWizard();
        QCOMPARE(readFile(file), expected);

        QFile::remove(file);
        user.inDialog([&] {
            user.chooseTable("Clientes");
            user.fill({{"cboFormatFile", "Export Clientes.ini"}});
            QCOMPARE(user.next(), "PageTypeFichier");
            user.next();
            QCOMPARE(user.text("edtFileName"), file);
            user.toggle("chkSaveFormat");
            user.fill({{"edtFileName", shop.fileName() + "/x.csv"}});
            user.runToTheEnd();
            QVERIFY(wasShown(284));
            user.back();
            user.fill({{"edtFileName", file}});
            user.runToTheEnd();
        });
        ShowExportWizard();
        QCOMPARE(readFile(file), expected);
    }
};

TARVOS_TEST(ExchangeWizardsTest)
#include "ExchangeWizardsTest.moc"
