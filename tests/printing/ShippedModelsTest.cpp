#include "printing/window/ShippedModels.h"
#include "business/company/Parameters.h"
#include "documents/kinds/StockDocuments.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "platform/values/Format.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "reports/components/Memos.h"
#include "tests/printing/PrintShop.h"
#include "tests/support/Test.h"

#include <QRandomGenerator>

namespace {

Items manyItems(int count)
{
    Items items;
    for (int i = 0; i < count; ++i)
        items << Item{i % 7 == 3 ? "BOOK" : "NAIL", 1.0 + i % 5, "12.35"_eur + Currency(i),
                      i % 4 == 2 ? 5.0 : 0, i % 7 == 3 ? 2 : 3};
    return items;
}

/// Gives its number.
QString store(const PrintShop &shop, int type, const Items &items)
{
    const DocumentKind &kind = *findDocumentKind(type);
    if (kind.isDeposit())
        return shop.numberOf(shop.deposit("ANA", "121.00"_eur, type));
    if (kind.family != DocFamily::Stock) {
        // A corrective invoice is born of another invoice, but prints like it.
        const bool corrects = kind.is(DocRole::Corrective);
        const int entered = corrects ? findDocumentKind(kind.family, DocRole::Invoice)->type : type;
        const Doc document = shop.enter(entered, kind.family == DocFamily::Sales ? "ANA" : "ACME", items);
        shop.db().execute(onSide(kind.family, "UPDATE PceVenEnt SET veType=? WHERE veID=?"),
                          {type, document.key});
        return shop.numberOf(document);
    }
    const std::unique_ptr<TVyPce> document = type == DocType::StockEntry
                                                 ? std::unique_ptr<TVyPce>(create<TVyPceStockEnt>())
                                                 : create<TVyPceStockSor>();
    document->Append();
    for (const Item &item : items) {
        TVyNodePce &line = *document->appendLine();
        line.SetValue(document->pl().arID, item.article);
        line.SetValue(document->pl().Qte, item.quantity);
        line.SetValue(document->pl().PA, *item.price);
    }
    Shop::save(*document);
    return document->field("seNumero").GetAsString();
}

} // namespace

class ShippedModelsTest : public QObject {
    Q_OBJECT

private slots:
    void everyModelPrintsOneLineAndThreePages_data()
    {
        QTest::addColumn<int>("number");
        for (const PrintScreenRow &row : PrintScreenTable)
            if (findDocumentKind(row.number) || row.number == print_screens::SalesPlanning ||
                row.number == print_screens::PurchasePlanning)
                QTest::newRow(row.name) << row.number;
    }
    void everyModelPrintsOneLineAndThreePages()
    {
        QFETCH(int, number);
        const PrintShop shop;
        VERIFY_HOLDS(shop.printed(number), "No hay datos");

        const int type = number == print_screens::SalesPlanning      ? DocType::SalesOrder
                         : number == print_screens::PurchasePlanning ? DocType::PurchaseOrder
                                                                     : number;
        for (int lines : {1, type == number ? 55 : 85}) {
            const QString stored = store(shop, type, manyItems(lines));
            scriptedPrompts().reset();
            const auto screen = shop.screen(number, {{"DocDu", stored}, {"DocAu", stored}});
            for (const QString &model : reportModelsIn(findPrintScreen(number)->category())) {
                screen->SelectModel(model);
                const int pages = picturePreview(
                    *screen, QString("%1-%2-%3").arg(number).arg(QFileInfo(model).baseName()).arg(lines));
                QCOMPARE(scriptedPrompts().takeShown(), QStringList());
                const QString text = shop.printed(*screen);
                VERIFY_HOLDS(text, stored);
                VERIFY_HOLDS(text, QString("Página %1 de %1").arg(pages));
                if (!findDocumentKind(type)->isDeposit())
                    QCOMPARE(text.count("Clavo") + text.count("Manual"), lines);
            }
        }
    }

    void theTotalsAreTheStoredOnes_data()
    {
        QTest::addColumn<int>("lines");
        QTest::newRow("3 lines") << 3;
        QTest::newRow("300 lines") << 300;
    }
    void theTotalsAreTheStoredOnes()
    {
        QFETCH(int, lines);
        const PrintShop shop;
        const Doc invoice = shop.invoice("ANA", manyItems(lines));
        const auto stored = [&](const char *column) {
            return formatNumber(
                valueAs<Currency>(shop.db().value(
                    QString("SELECT %1 FROM PceVenEnt WHERE veID=?").arg(column), {invoice.key})),
                "#,##0.00", spanishRegional());
        };
        const QString text = shop.printed(DocType::SalesInvoice);
        VERIFY_HOLDS(text, "Base imponible " + stored("veMontHTNet"));
        VERIFY_HOLDS(text, "IVA " + stored("veTVA"));
        VERIFY_HOLDS(text, "TOTAL " + stored("veMontTTC") + " €");
    }

    void anInvoiceShowsWhatTheLawAsks()
    {
        const PrintShop shop;
        QImage logo(360, 120, QImage::Format_RGB32);
        logo.fill(QColor(0xE8, 0x9A, 0x1C));
        const QDir images(GetAppParams().GetImagesFolder());
        QVERIFY(images.mkpath(".") && logo.save(images.filePath("logo.png")));
        shop.setParameter("soLogo", QVariant("logo.png"));
        const Doc deposit = shop.deposit("ANA", "121.00"_eur);
        const auto draft = shop.draft(
            DocType::SalesInvoice, "ANA", {{"NAIL", 10, "100.00"_eur}, {"BOOK", 2, "250.00"_eur, 20, 2}},
            {{"veTiersRE", true}, {"veIRPF", 15}, {"veReference", "Obra Gran Vía 12"}});
        shop.set(*draft, {{"veRemise", 10}});
        draft->AddAcompte(deposit.key);
        const Doc invoice = shop.post(*draft);

        // The period leaves out the deposit's own day, which must not hide it.
        shop.db().execute("UPDATE PceVenEnt SET veDate=? WHERE veID=?",
                          {toValue(QDate(2010, 2, 1)), deposit.key});
        const auto screen = shop.screen(DocType::SalesInvoice, {{"DateDu", QDate(2010, 3, 1)}});
        picturePreview(*screen, "complete");
        const QString text = shop.printed(*screen);
        for (const QString &part :
             QStringList{shop.numberOf(invoice), "15/03/2010", "Ferretería Sol", "B12345674",
                         "Calle de Toledo, 42", "Reformas Ana Muñoz", "12345678Z", "08221 Terrassa",
                         "900,00 21 189,00 5,2 46,80", "360,00 10 36,00 1 3,60", "Descuento (10 %) -140,00",
                         "Recargo de equivalencia 50,40", "IRPF (15 %) -189,00", "Total 1.346,40",
                         shop.numberOf(deposit) + ", de 01/02/2010", "Anticipos -121,00",
                         "A PAGAR 1.225,40 €", "14/04/2010 612,70 €", "ES91 2100 0418 4502 0005 1332"})
            VERIFY_HOLDS(text, part);
    }

    void whatDoesNotApplyIsLeftOut()
    {
        const PrintShop shop;
        shop.invoice("ANA", {{"NAIL", 3, "20.00"_eur}});
        const QString text = shop.printed(DocType::SalesInvoice);
        for (const char *part : {"DTO.", "UD.", "RECARGO", "IRPF", "Portes", "Anticipos", "A PAGAR",
                                 "REFERENCIA", "Suma", " 0,00"})
            QVERIFY2(!text.contains(part), part);
    }

    void goodsMovedWithoutPricesHaveNoTotal()
    {
        const PrintShop shop;
        Items items = manyItems(55);
        store(shop, DocType::StockExit, items);
        const QString priced = shop.printed(DocType::StockExit);
        QVERIFY(priced.contains("Suma y sigue") && priced.contains("TOTAL"));

        for (Item &item : items)
            item.price = 0;
        const QString free = store(shop, DocType::StockExit, items);
        const auto screen = shop.screen(DocType::StockExit, {{"DocDu", free}, {"DocAu", free}});
        picturePreview(*screen, "free");
        const QString text = shop.printed(*screen);
        VERIFY_HOLDS(text, free);
        for (const char *part : {"TOTAL", "Suma y sigue", "PRECIO", "0,00"})
            VERIFY_LACKS(text, part);
    }

    void textsSubtotalsAndPageBreaks()
    {
        const PrintShop shop;
        const Doc quote =
            shop.quote("ANA", Items(2, {"NAIL", 1, "10.00"_eur}) + Items(2, {"BOOK", 1, "7.00"_eur}));
        shop.db().execute("UPDATE PceVenLig SET vlOrdre=vlOrdre*10+10");
        const int first = valueAs<int>(shop.db().value("SELECT MIN(vlOrdre) FROM PceVenLig"));
        const auto add = [&](int after, const char *type, const char *text, Currency amount) {
            shop.insert("PceVenLig", {{"vlID", 1000 + after},
                                      {"vlveID", quote.key},
                                      {"vlOrdre", first + after},
                                      {"vlType", type},
                                      {"vlLibCom", text},
                                      {"vlMontHT", toValue(amount)}});
        };
        add(-1, "T", "Planta baja", {});
        add(11, "S", "Subtotal", "20.00"_eur);
        add(12, "P", "Salto", {});
        const auto screen = shop.screen(DocType::SalesQuote);
        QCOMPARE(picturePreview(*screen, "kinds"), 2);
        const QString text = shop.printed(*screen);
        VERIFY_HOLDS(text, "Planta baja NAIL");
        VERIFY_HOLDS(text, "Subtotal 20,00");
        QVERIFY(!text.contains("Salto"));
        shop.db().execute("DELETE FROM PceVenLig WHERE vlType<>'A'");
    }

    void theCarriedSumIsThatOfItsOwnDocument()
    {
        const PrintShop shop;
        for (int i = 0; i < 2; ++i)
            shop.invoice("ANA", Items(30, {"NAIL", 1, "1.00"_eur}));
        const QStringList parts = shop.printed(DocType::SalesInvoice).split("Página 2 de 2");
        QCOMPARE(parts.size(), 3);
        const QString page = parts[1].section("Página 1", 0, 0);
        VERIFY_HOLDS(page, QString("Suma y sigue %1,00").arg(page.count("Clavo")));
    }

    void theTotalsNeverStandAloneOnAPage()
    {
        const PrintShop shop;
        for (int lines : {12, 15, 18, 21})
            shop.invoice("ANA", Items(lines, {"NAIL", 1, "1.00"_eur}));
        const QStringList pages = shop.printed(DocType::SalesInvoice).split("Página ").filter("TOTAL");
        QCOMPARE(pages.size(), 4);
        for (const QString &page : pages)
            VERIFY_HOLDS(page, "IMPORTE NAIL");
        QCOMPARE(pages.first().count("Clavo"), 12);
        QCOMPARE(pages.last().count("Clavo"), 1);
    }

    void nothingIsCarriedOverAfterTheTotal()
    {
        const PrintShop shop;
        shop.quote("ANA", Items(40, {"NAIL", 1, "1.00"_eur}));
        const auto screen = shop.screen(DocType::SalesQuote);
        const auto removeModel =
            qScopeGuard([folder = GetAppOptions().PathReport()] { QDir(folder).removeRecursively(); });
        TEpReport model;
        model.LoadFromFile(screen->ModelFile());
        auto *foot = model.findChild<ReportBand *>("PieDelDocumento");
        QVERIFY(foot);
        auto &conditions = foot->add<TEpMemo>("Condiciones");
        conditions.setArea({0, foot->Height, 176'000, 5'000});
        conditions.Text = QString("Condiciones generales de venta.\n").repeated(100);
        foot->Height += 5'000;
        model.SaveToFile(screen->ModelFile());

        picturePreview(*screen, "conditions");
        const QStringList pages = shop.printed(*screen).split("Página ");
        const QStringList carried = pages.filter("Suma y sigue");
        QVERIFY(pages.filter("generales").size() > 2);
        QCOMPARE(carried.size(), 1);
        VERIFY_LACKS(carried.first(), "TOTAL");
    }

    void aPhotographAsLogoLeavesAnInvoiceSmall()
    {
        const PrintShop shop;
        QImage photograph(4000, 3000, QImage::Format_RGB32);
        QRandomGenerator grain(1);
        for (int y = 0; y < photograph.height(); ++y)
            for (int x = 0; x < photograph.width(); ++x)
                photograph.setPixel(x, y, QRgb(grain.generate()));
        const QDir images(GetAppParams().GetImagesFolder());
        QVERIFY(images.mkpath(".") && photograph.save(images.filePath("photo.png")));
        const auto sizeOfInvoice = [&] {
            return QFileInfo(shop.screen(DocType::SalesInvoice)->ExportTo("i.pdf", "PDF", "i.pdf").value(0))
                .size();
        };
        shop.invoice("ANA", manyItems(1));
        const qint64 withoutLogo = sizeOfInvoice();
        shop.setParameter("soLogo", QVariant("photo.png"));
        const qint64 added = sizeOfInvoice() - withoutLogo;
        QVERIFY2(added > 10'000 && added < 1'000'000, qPrintable(QString::number(added)));
    }

    void aCorrectiveInvoiceNamesTheOneItCorrects()
    {
        const PrintShop shop;
        const Doc wrong = shop.invoice("ANA", manyItems(1));
        const QString number = store(shop, DocType::SalesCorrective, manyItems(1));
        shop.db().execute("UPDATE PceVenEnt SET veDate=?, veIDFactRect=(SELECT veID FROM PceVenEnt WHERE "
                          "veNumero=?) WHERE veID=?",
                          {toValue(QDate(2010, 1, 20)), number, wrong.key});
        VERIFY_HOLDS(shop.printed(DocType::SalesCorrective, {{"DateDu", QDate(2010, 3, 1)}}),
                     "Rectifica la factura " + shop.numberOf(wrong) + ", de fecha 20/01/2010.");
    }

    void missingAndOlderModelsAreCopiedAndNoOthers()
    {
        const PrintShop shop;
        const QString category = findPrintScreen(DocType::SalesOrder)->category();
        const QDir folder(GetAppOptions().PathReport() + '/' + category);
        const QByteArray shipped = readFile(shippedModelsFolder() + '/' + category + "/Pedido.rtm");
        installShippedModels();
        writeFile(folder.filePath("Pedido.rtu"), "mine");
        writeFile(folder.filePath("Pedido.rtm"), "newer");
        installShippedModels(category);
        QCOMPARE(readFile(folder.filePath("Pedido.rtm")), "newer");

        for (const char *name : {"Pedido.rtm", "Pedido.rtu"}) {
            QFile file(folder.filePath(name));
            QVERIFY(file.open(QIODevice::Append) &&
                    file.setFileTime(QDate(2001, 1, 1).startOfDay(), QFile::FileModificationTime));
        }
        installShippedModels(category);
        QCOMPARE(readFile(folder.filePath("Pedido.rtm")), shipped);
        QCOMPARE(readFile(folder.filePath("Pedido.rtu")), "mine");
        QFile::remove(folder.filePath("Pedido.rtu"));
    }
};

TARVOS_TEST(ShippedModelsTest)
#include "ShippedModelsTest.moc"
