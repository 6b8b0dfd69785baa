#include "business/company/ProductParameters.h"
#include "business/records/WebShopLog.h"
#include "documents/articles/CodeChange.h"
#include "documents/stock/ProductStock.h"
#include "foundation/rights/ProductRights.h"
#include "foundation/rights/UserRights.h"
#include "platform/files/Files.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

#include <QDir>

namespace {

/// The fields of those names; blanks separate both names and values.
QString figures(const TAppObjData &object, const QString &names)
{
    QStringList values;
    for (const QString &name : names.split(' '))
        values << comparableText(object.field(name).Value());
    return values.join(' ');
}

/// Types into the tariff of that number, from 1.
void type(TVyArticle &article, int number, const FieldValues &cells)
{
    for (const auto &[name, value] : cells)
        article.Tariffs().Item(number - 1)->SetValue(article.Tariffs().ColumnByName(name), value);
}

QString cells(const TVyArticle &article, int number, const QString &names)
{
    QStringList values;
    for (const QString &name : names.split(' '))
        values << comparableText(
            article.Tariffs().Item(number - 1)->GetValue(article.Tariffs().ColumnByName(name)));
    return values.join(' ');
}

void buy(const QString &article, double quantity, Currency price)
{
    TVyStock stock;
    stock.Depots.Add({.ArticleId = article,
                      .DocumentKind = "A",
                      .Date = today(),
                      .Quantity = quantity,
                      .UnitPrice = price});
    CHECK_INVARIANT(stock.UpdateStock(spPurchaseInvoice));
}

AskNewCode answering(const QString &code)
{
    return [code](const QString &) { return code; };
}

QStringList shown()
{
    return scriptedPrompts().takeShown();
}

} // namespace

class ArticleTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void pricesFollowEachOther_data()
    {
        QTest::addColumn<FieldValues>("typed");
        QTest::addColumn<QString>("prices"); // cost, margin rate, margin, price, mark rate, with VAT
        const auto row = [](const char *name, const FieldValues &typed, const char *prices) {
            QTest::newRow(name) << typed << prices;
        };
        row("cost, at the default margin", {{"arPR", 10}}, "10 20 2 12 16.6667 14.52");
        row("margin rate", {{"arPR", 10}, {"arMarge", 25}}, "10 25 2.5 12.5 20 15.13");
        row("margin", {{"arPR", 8}, {"arMargeHT", 2}}, "8 25 2 10 20 12.1");
        row("mark rate", {{"arPR", 10}, {"arMarque", 50}}, "10 100 10 20 50 24.2");
        row("price", {{"arPR", 10}, {"arPV", 9}}, "10 -10 -1 9 -11.1111 10.89");
        row("price without a cost", {{"arMarge", 50}, {"arPV", 15}}, "10 50 5 15 33.3333 18.15");
        row("price at a margin of -100", {{"arMarge", -100}, {"arPV", 15}}, "0 -100 15 15 100 18.15");
        row("price with VAT", {{"arPR", 80}, {"arPVTTC", 121}}, "80 25 20 100 20 121");
        row("a price with VAT that no price gives", {{"arPR", 1}, {"arPVTTC", 10}},
            "1 726 7.26 8.26 87.8935 10");
        row("cost taken away", {{"arPR", 10}, {"arPR", 0}}, "0 100 12 12 100 14.52");
        row("margin rate too high", {{"arPR", 1}, {"arMarge", 1500}}, "1 999 9.99 10.99 90.9008 13.3");
        row("margin too high", {{"arPR", 1}, {"arMargeHT", 50}}, "1 999 9.99 10.99 90.9008 13.3");
        row("mark rate too high", {{"arPR", 1}, {"arMarque", 95}}, "1 998.99771408 9.99 10.99 90.9008 13.3");
        row("cost in pesetas", {{"arPRF", 1664}}, "10 20 2 12 16.6667 14.52");
    }
    void pricesFollowEachOther()
    {
        QFETCH(FieldValues, typed);
        StockShop shop;
        shop.setParameter("tvTaux3", 21);
        shop.article("NAIL", typed);
        QTEST(figures(*Shop::open<TVyArticle>("NAIL"), "arPR arMarge arMargeHT arPV arMarque arPVTTC"),
              "prices");
    }

    void aVatCodeKeepsOneOfTheTwoPrices()
    {
        StockShop shop;
        shop.setParameter("tvTaux3", 21);
        shop.setParameter("tvTaux2", 10);
        shop.setParameter("soELtMajTva", QString("H"));
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL", {{"arPV", 100}}));
        Shop::save(*nail, {{"artvID", 2}});
        QCOMPARE(figures(*nail, "arPV arTVA arPVTTC"), "100 10 110");
        QCOMPARE(nail->field("arPVF").GetAsCurrency(), GetAppParamsVy().ToExchangeCurrency(100));
        shop.setParameter("soELtMajTva", QString("T"));
        Shop::save(*nail, {{"artvID", 3}});
        QCOMPARE(figures(*nail, "arPV arTVA arPVTTC"), "90.91 21 110");

        QCOMPARE(TTva().labels().at(3), "3 - 21,00");
        QCOMPARE(TTva().GetRate(TTva::NoCode), 0);
        QCOMPARE(errorOf([] { TTva().GetRate(11); }), "El código de IVA 11 no existe.");
        QCOMPARE(CombineRates(2, -10, -5), 14.5);
        QCOMPARE(ApplyRate(2, 0, "1.2345"_eur), "1.2345"_eur);
    }

    void fieldsFollowAndAreChecked()
    {
        StockShop shop;
        shop.setParameter("cpFillVteAchWithZeros", true);
        shop.insert("FamArt", {{"faID", "SERV"}, {"faLib", "Servicios"}, {"faSuiviStk", false}});
        shop.article("AR00001", {{"arCodeBarre", "8412345"}, {"arfaID", "SERV"}});
        QCOMPARE(shop.db().ReleaseCounter("acnArticle", "AR00001"), "AR00001"); // as after an import

        const auto article = Shop::open<TVyArticle>("AR00001");
        QVERIFY(article->Append());
        QCOMPARE(article->code(), "AR00002");
        Shop::fill(*article, {{"arfaID", "NONE"}, {"arUniteVe", "KG"}});
        QCOMPARE(shown(), QStringList({"Esta familia de artículos no existe.", "Esta unidad no existe."}));
        QVERIFY(article->field("arfaID").IsNull() && !article->field("sdStkMini").GetReadOnly());

        Shop::fill(*article,
                   {{"arDispoWeb", true}, {"arImage", "../Empresa.egd"}, {"arCodeBarre", "8412345"}});
        QVERIFY(!article->Post());
        QCOMPARE(article->GetErrors().CountKinds({ekError}), 2);
        QCOMPARE(article->GetErrors().CountKinds({ekWarning}), 1);

        Shop::save(*article, {{"arImage", ""},
                              {"arLibCom", "Montaje\r\na domicilio"},
                              {"arLib2", "Muntatge"},
                              {"arfaID", "SERV"},
                              {"arCpteVte3", "705"}});
        QCOMPARE(figures(*article, "arLib arLibCom2 arCpteVte3"), "Montaje Muntatge 7050000000");
        QVERIFY(article->field("sdStkMini").GetReadOnly() && article->field("sdloID").GetReadOnly());
        QCOMPARE(shop.select("SELECT sdarID FROM StockDepots"), "");
    }

    void aDescriptionFollowsTheNameThatItRepeats_data()
    {
        QTest::addColumn<FieldValues>("stored");
        QTest::addColumn<FieldValues>("typed");
        QTest::addColumn<QString>("labels");
        const FieldValues nail{{"arLib", "Clavo"}}, renamed{{"arLib", "Alcayata"}, {"arLib", "Punta"}};
        const FieldValues steel{{"arLibCom", "Clavo de acero"}}, shortened{{"arLib", "Clavo"}};
        QTest::newRow("renamed") << nail << renamed << "Punta Punta";
        QTest::newRow("another description") << nail + steel << renamed << "Punta Clavo de acero";
        QTest::newRow("shortened at once")
            << nail << FieldValues{{"arLib", ""}} + steel + shortened << "Clavo Clavo de acero";
        QTest::newRow("typed alike") << nail + steel << FieldValues{{"arLibCom", "Clavo"}} + renamed
                                     << "Punta Clavo";
    }
    void aDescriptionFollowsTheNameThatItRepeats()
    {
        QFETCH(FieldValues, stored);
        QFETCH(FieldValues, typed);
        const StockShop shop;
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL", stored));
        const auto copy = create<TVyArticle>();
        nail->AssignTo(*copy);
        for (TVyArticle *article : {nail.get(), copy.get()}) {
            Shop::save(*article, typed);
            QTEST(figures(*Shop::open<TVyArticle>(article->code()), "arLib arLibCom"), "labels");
        }
    }

    void aNewCodeInheritsNoStock()
    {
        StockShop shop;
        const auto article = Shop::open<TVyArticle>(Shop::add<TVyArticle>({{"arLib", "Clavo"}}));
        buy(article->code(), 10, 5);
        QVERIFY(article->Delete());
        QCOMPARE(shop.db().ReleaseCounter("acnArticle", "AR00001"), "AR00001"); // as the repair leaves it
        QVERIFY(article->Append());
        QCOMPARE(article->code(), "AR00002");
    }

    void tariffRules_data()
    {
        QTest::addColumn<FieldValues>("typed");
        QTest::addColumn<QString>("columns");
        QTest::addColumn<QString>("expected");
        const auto row = [](const char *name, const FieldValues &typed, const char *columns,
                            const char *expected) { QTest::newRow(name) << typed << columns << expected; };
        const char *prices = "atPaPublic atRemise atPaNet", *costs = "atFraisUn atFraisUnPo";
        row("discount", {{"atPaPublic", 100}, {"atRemise", 15}}, prices, "100 15 85");
        row("net price", {{"atPaPublic", 100}, {"atRemise", 15}, {"atPaNet", 90}}, prices, "100 10 90");
        row("net price alone", {{"atPaNet", 90}}, prices, "90 0 90");
        row("costs as an amount", {{"atPaNet", 85}, {"atFraisUn", 8.5}}, costs, "8.5 10");
        row("costs as a share", {{"atPaNet", 50}, {"atFraisUnPo", 20}, {"atPaNet", 85}}, costs, "17 20");
        row("minimum between lots", {{"atMultipReap", 5}, {"atQteMini", 7}}, "atQteMini", "10");
        row("minimum below a lot", {{"atQteMini", 3}, {"atMultipReap", 5}}, "atQteMini", "5");
        row("minimum of whole lots", {{"atMultipReap", 0.1}, {"atQteMini", 0.3}}, "atQteMini", "0.3");
        row("the supplier's lead time", {}, "foNom atDelaislivr", "ACME 3");
    }
    void tariffRules()
    {
        QFETCH(FieldValues, typed);
        QFETCH(QString, columns);
        StockShop shop;
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL"));
        type(*nail, 4, FieldValues{{"atfoID", shop.supplier("ACME", {{"foDelais", 3}})}} + typed);
        Shop::save(*nail);
        QTEST(cells(*Shop::open<TVyArticle>("NAIL"), 4, columns), "expected");
    }

    void tariffsKeepOneDefaultAndEachSupplierOnce()
    {
        StockShop shop;
        shop.supplier("ACME", {{"foDelais", 3}});
        shop.supplier("BETA", {{"foDelais", 4}});
        shop.supplier("GONE");
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL"));
        nail->setOption(ooSilent, false);
        TVyTreeListFrn &tariffs = nail->Tariffs();
        const QString stored =
            "SELECT atNumTarif, atfoID, atDelaislivr FROM ArticleTarifFr ORDER BY atNumTarif";

        type(*nail, 2, {{"atfoID", "acme"}, {"atRefFrn", "A-1"}, {"atPaNet", 9}, {"atDelaislivr", 5}});
        type(*nail, 5, {{"atfoID", "ACME"}, {"atfoID", "NOBODY"}, {"atfoID", "BETA"}, {"atPaNet", 9}});
        QCOMPARE(shown(), QStringList({LoadText(TextId{11290}), LoadText(TextId{11289})}));
        QCOMPARE(figures(*nail, "arfoID arRefFrn"), "ACME A-1");
        QVERIFY(nail->field("arfoID").GetReadOnly());
        QCOMPARE(tariffs.look(*tariffs.Item(1), *tariffs.Columns.atDelaislivr).text, "5(3)");
        QVERIFY(tariffs.look(*tariffs.Item(1), *tariffs.Columns.atFraisUn).bold);
        QVERIFY(!tariffs.CanShowEditor(*tariffs.Item(0), *tariffs.Columns.atPaNet));
        QCOMPARE(nail->GetSupplierRow(SupplierChoice::Cheapest)->Supplier, "ACME");
        QCOMPARE(nail->GetSupplierRow(SupplierChoice::Fastest)->Supplier, "BETA");
        type(*nail, 5, {{"atDefTarif", true}});
        QCOMPARE(nail->GetSupplierRow(SupplierChoice::Cheapest)->Supplier, "BETA");

        type(*nail, 1, {{"atfoID", "GONE"}});
        shop.db().execute("DELETE FROM Fournisseur WHERE foID='GONE'");
        QVERIFY(!nail->Post());
        QCOMPARE(shown(), QStringList{FormatText(TextId{11292}, "GONE", "GONE")});
        Shop::save(*nail);
        QCOMPARE(shop.select(stored), "2,ACME,5|5,BETA,-1");

        type(*nail, 5, {{"atfoID", ""}});
        QCOMPARE(figures(*nail, "arfoID arRefFrn"), "ACME A-1");
        QVERIFY(nail->Cancel());
        QCOMPARE(nail->GetSupplierRow(SupplierChoice::Default)->Supplier, "BETA");
        type(*nail, 5, {{"atfoID", ""}});
        type(*nail, 2, {{"atDelaislivr", 3}});
        Shop::save(*nail);
        QCOMPARE(shop.select(stored), "2,ACME,-1");

        shop.db().execute("UPDATE ArticleTarifFr SET atNumTarif=-1");
        QVERIFY(nail->Refresh());
        Shop::save(*nail, {{"arLib", "Clavo"}});
        QCOMPARE(shop.select(stored), "1,ACME,-1");
        QVERIFY(nail->Append() && tariffs.Count() == 10 && tariffs.filledRows().isEmpty());
        QVERIFY(!nail->field("arfoID").GetReadOnly());
    }

    void aSaveIsWholeAndLeavesTheStockAlone()
    {
        StockShop shop;
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL"));
        shop.db().execute("UPDATE StockDepots SET sdStkAlerte=7");
        Shop::fill(*nail, {{"sdStkMini", 5}, {"sdloID", "A1"}, {"arDispoWeb", true}});
        type(*nail, 1, {{"atfoID", shop.supplier("ACME")}});
        buy("NAIL", 10, 5);

        const auto colleague = shop.colleague();
        QVERIFY(colleague->LockRecord("StockDepots", {}));
        QVERIFY(!nail->Post());
        QCOMPARE(nail->GetErrors().text(), LoadText(TextId{11287}));
        QVERIFY(colleague->UnlockRecord("StockDepots", {}));

        QCOMPARE(failEachStatement(shop.db(), [&] { return nail->Post(); }), "");
        QCOMPARE(shop.select("SELECT sdStkMini, sdStkAlerte, sdloID FROM StockDepots"), "5,7,A1");
        QCOMPARE(shop.select("SELECT atfoID FROM ArticleTarifFr"), "ACME");
        QCOMPARE(shop.stockOf("NAIL"), "10 worth 50 at 5");

        const auto copy = create<TVyArticle>();
        Shop::open<TVyArticle>("NAIL")->AssignTo(*copy);
        Shop::save(*copy);
        QCOMPARE(shop.stockOf(copy->code()), "0 worth 0 at 0");
        QCOMPARE(figures(*Shop::open<TVyArticle>(copy->code()), "sdStkMini arfoID"), "5 ACME");
        QCOMPARE(shop.select("SELECT COUNT(*) FROM ArticleTarifFr"), "2");
    }

    /// The folder of pictures bears the company's name, and stays behind when its two files are moved.
    void aPictureThatWasLeftBehindIsKeptByItsName()
    {
        StockShop shop;
        shop.article("NAIL", {{"arPV", 1}});
        shop.db().execute("UPDATE Article SET arImage='nail.jpg'");
        const auto nail = Shop::open<TVyArticle>("NAIL");
        Shop::save(*nail, {{"arPV", 2}});
        const auto copy = create<TVyArticle>();
        QVERIFY(copy->Append());
        nail->AssignTo(*copy);
        QVERIFY2(copy->Post(), qPrintable(copy->GetErrors().text()));
        QCOMPARE(shop.select("SELECT arPV, arImage FROM Article"), "2,nail.jpg|2,nail.jpg");
        QCOMPARE(shown(), QStringList());

        Shop::fill(*nail, {{"arImage", "hammer.jpg"}});
        QVERIFY(!nail->Post());
        nail->Cancel();

        shop.db().execute(
            "INSERT INTO Societe (soField,soValue,soUser,soWks) VALUES ('soLogo','sun.png','','')");
        QVERIFY(GetAppParamsVy().Refresh());
        shop.setParameter("soTel", QString("952 000 000"));
        QCOMPARE(GetAppParamsVy().text("soLogo"), "sun.png");
        QCOMPARE(shown(), QStringList());
    }

    void theWebShopHearsOfOfferedArticles()
    {
        StockShop shop;
        const QString pending = "SELECT wlID, wlAction FROM WebLog WHERE wlTsf=0 ORDER BY wlType";
        const auto send = [] {
            return TWebLog{.LogType = wlArticle, .ID = "NAIL"}.SetTransferred(0) &&
                   TWebLog{.LogType = wlPicture, .ID = "nail.jpg"}.SetTransferred(0);
        };
        QVERIFY(QDir().mkpath(GetAppParams().GetImagesFolder()));
        writeFile(GetAppParams().GetImagesFolder() + "/nail.jpg", "picture");
        shop.article("ROPE");
        const auto nail =
            Shop::open<TVyArticle>(shop.article("NAIL", {{"arDispoWeb", true}, {"arImage", "nail.jpg"}}));
        QCOMPARE(shop.select(pending), "NAIL,UPDATE|nail.jpg,UPDATE");

        QVERIFY(send());
        buy("NAIL", 1, 1);
        buy("ROPE", 1, 1);
        QCOMPARE(shop.select(pending), "NAIL,UPDATE");
        Shop::save(*nail, {{"arDispoWeb", false}});
        QCOMPARE(shop.select(pending), "NAIL,DELETE");
        Shop::save(*nail, {{"arDispoWeb", true}});
        QCOMPARE(shop.select(pending), "NAIL,UPDATE");
        QCOMPARE(failEachStatement(shop.db(), [&] { return nail->Delete(); }), "");
        QCOMPARE(shop.select(pending), "NAIL,DELETE");
    }

    void onlyPurchasesLetAnArticleGo()
    {
        StockShop shop;
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL"));
        buy("NAIL", 10, 5);
        {
            const Transaction undone(shop.db().GetConnection());
            for (int id = 1; id <= 6; ++id) {
                shop.insert("PceStkEnt", {{"seID", id},
                                          {"seOrdre", id},
                                          {"seDate", toValue(today())},
                                          {"seType", 43},
                                          {"seNumero", QString("EN%1").arg(id)}});
                shop.insert(
                    "PceStkLig",
                    {{"slID", id}, {"slseID", id}, {"slOrdre", 0}, {"slarID", "NAIL"}, {"slNavigator", 19}});
            }
            QVERIFY(!nail->Delete());
            QCOMPARE(nail->GetErrors().size(), 8);
            QVERIFY(nail->GetErrors().text().endsWith("Documento n.º EN5\n..."));
        }
        QVERIFY(nail->Delete());
        buy("NAIL", 10, 7);
        QCOMPARE(shop.select("SELECT COUNT(*) FROM StockDepots"), "0");
        QCOMPARE(shop.stockOf(shop.article("NAIL")), "20 worth 120 at 6");
    }

    void anExpectedArticleStays()
    {
        TradeShop shop;
        shop.supplier("ACME");
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL"));
        const Doc order = shop.enter(DocType::PurchaseOrder, "ACME", {{"NAIL", 5, 10}});
        QVERIFY(!nail->Delete());
        QVERIFY(nail->GetErrors().text().endsWith(shop.headerOf(order, "veNumero")));
        turn(order, DocType::PurchaseDeliveryNote);
        QVERIFY(nail->Delete());
        shop.article("NAIL");
        QCOMPARE(shop.ordersOf("NAIL"), "0 for customers, 0 from suppliers, 5 virtual");
    }

    void articlesAreMadeFromLines()
    {
        StockShop shop;
        shop.setParameter("acUseArticle", false);
        shop.article("NAIL", {{"arCodeBarre", "8412345"}, {"arPR", 10}});
        TVyTreeArticle list;
        QVERIFY(!TVyArticle::LoadTreeItem(list, "ROPE") && TVyArticle::LoadTreeItem(list, "8412345"));
        QCOMPARE(list[0].arID + ' ' + list[0].arPV.toString(), "NAIL 12");
        list << TVyTreeArticleItem{.arID = "rope",
                                   .arLibCom = "Cuerda",
                                   .arPR = 4,
                                   .arMargeHT = 1,
                                   .artvID = 3}
             << TVyTreeArticleItem{.arLibCom = "Cola"};

        const auto createAll = [&] {
            shown();
            const bool created = TVyArticle::CreateFromTree(list);
            const QString report = scriptedPrompts().shown.join('\n');
            return created || report.contains("Se ha creado") || !list[2].arID.isEmpty();
        };
        QCOMPARE(failEachStatement(shop.db(), createAll), "");
        QCOMPARE(shown(),
                 QStringList({"El artículo NAIL ya existe.", "Se ha creado el artículo ROPE (Cuerda).",
                              "Se ha creado el artículo AR00001 (Cola)."}));
        QCOMPARE(figures(*Shop::open<TVyArticle>(list[1].arID), "arPV arPVTTC"), "5 5.9");
        QVERIFY(list[1].arSuiviStk);
    }

    void aCodeChangesEverywhereButAtTheSuppliers()
    {
        StockShop shop;
        shop.article("ROPE");
        const auto nail = Shop::open<TVyArticle>(shop.article("NAIL"));
        type(*nail, 1, {{"atfoID", shop.supplier("ACME")}, {"atRefFrn", "NAIL"}});
        Shop::save(*nail);
        buy("NAIL", 10, 5);
        buy("CLAVO", 10, 7); // as a deleted article leaves it

        const auto whileOthersComeAndGo = [&](const QString &) {
            shop.colleague();
            return "rope";
        };
        QCOMPARE(changeArticleCode("NAIL", whileOthersComeAndGo), "");
        QCOMPARE(changeArticleCode("NAIL", answering("  ")), "");
        {
            const auto colleague = shop.colleague();
            QCOMPARE(changeArticleCode("NAIL", answering("CLAVO")), "");
        }
        const QStringList refusals = shown();
        QCOMPARE(refusals.size(), 2);
        QCOMPARE(refusals[0], LoadText(TextId{12624}));
        QVERIFY(refusals[1].startsWith(LoadText(TextId{12626})));

        TAppUser &user = shop.db().GetAppUser();
        user.UserCode = "BEA";
        user.SetRightsText(QString("%1=%2").arg(Right::Articles).arg(RightBit::View));
        QCOMPARE(changeArticleCode("NAIL", answering("CLAVO")), "");
        user.UserCode = TAppUser::AdministratorCode;

        QCOMPARE(failEachStatement(shop.db(),
                                   [] { return changeArticleCode("NAIL", answering(" clavo ")) == "CLAVO"; }),
                 "");
        QCOMPARE(shop.stockOf("CLAVO"), "20 worth 120 at 6");
        QCOMPARE(shop.select("SELECT arRefFrn, atRefFrn FROM Article JOIN ArticleTarifFr ON atarID=arID"),
                 "NAIL,NAIL");
        QCOMPARE(changeArticleCode("ROPE", answering("cuerda")), "CUERDA");
        QVERIFY(shop.colleague()); // The company is open to others again.
    }

    void addressesAreCompleted()
    {
        StockShop shop;
        shop.insert("CodePost", {{"cpID", 1}, {"cpCode", "28001"}, {"cpVille", "Zarza"}, {"cppaID", "FR"}});
        shop.insert("CodePost", {{"cpID", 2}, {"cpCode", "28001"}, {"cpVille", "Ávila"}, {"cppaID", "ES"}});
        const auto object = create<TAppObjData>();
        for (const char *name : {"code", "town", "id", "country"})
            object->GetFields().AddField(name, varString);
        const AddressFields block{"code", "town", "id", "country"};

        FillAddressFromPostCodeId(*object, 1, block);
        QCOMPARE(figures(*object, "code town id"), "28001 Zarza FR");
        FillCityFromPostCode(*object, "28001", block);
        FillCityFromPostCode(*object, "99999", block);
        QCOMPARE(figures(*object, "town id"), "Ávila ES");
        FillCountry(*object, "fr", block);
        QCOMPARE(figures(*object, "id country"), "FR Francia");
    }
};

TARVOS_TEST(ArticleTest)
#include "ArticleTest.moc"
