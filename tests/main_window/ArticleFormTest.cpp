#include "record_screens/articles/ArticleForm.h"
#include "business/company/ProductParameters.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/pickers/PictureView.h"
#include "documents/articles/Article.h"
#include "documents/articles/SupplierTariffs.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/rights/ProductRights.h"
#include "foundation/rights/UserRights.h"
#include "main_window/Program.h"
#include "tests/documents/StockShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QClipboard>
#include <QTabWidget>

class ArticleFormTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        qputenv("SANE_CONFIG_DIR", QDir::homePath().toUtf8());
        registerProgram();
    }

    void pricesFollowWhatIsTyped()
    {
        StockShop shop;
        shop.setParameter("soModifCpte", true);
        shop.setParameter("acUseArticle", false);
        for (const auto &[code, rate] :
             {std::pair("2", 10.0), {"3", 21.0}, {"4", 5.2}, {"5", 2.0}, {"7", 0.0}})
            shop.setParameter(QString("tvTaux") + code, rate);
        GetAppOptionsVy().SetShowContreValeurs(true);
        Desk desk;
        auto &form = desk.open(RecordType::Article, {.append = true});
        QCOMPARE(desk.focused(), "arID");
        desk.fill({{"arID", "CLAVO"}, {"arLib", "Clavo de acero"}, {"arPR", "10"}, {"arMarge", "25"}});
        QCOMPARE(desk.text("arPV"), "12,50");
        QCOMPARE(desk.text("arMarque"), "20,00");
        QCOMPARE(desk.text("artvID"), "3 - 21,00");
        // A number is a rate or a code that has one, whichever stands first.
        for (const auto &[typed, vat] : {std::pair("10", "2 - 10,00"),
                                         {"5,2", "4 - 5,20"},
                                         {"0", "0 - 0,00"},
                                         {"21,00", "3 - 21,00"},
                                         {"2", "2 - 10,00"},
                                         {"2 %", "5 - 2,00"},
                                         {"7", "5 - 2,00"},
                                         {"3", "3 - 21,00"}}) {
            desk.focus("artvID");
            desk.type(typed);
            desk.focus("arLib");
            QCOMPARE(desk.text("artvID"), vat);
        }
        desk.fill({{"arPVTTC", "121"}});
        desk.click("actPost");
        QCOMPARE(shop.select("SELECT arPR, arPV, arPVTTC FROM Article"), "10,100,121");
        QVERIFY(!desk.control("arID").isEnabled());

        auto *pages = form.findChild<QTabWidget *>();
        for (int page = 0; page < pages->count(); ++page) {
            pages->setCurrentIndex(page);
            desk.picture(QString("article-%1").arg(page));
        }
        GetAppOptionsVy().SetShowContreValeurs(false);
    }

    void lookingAtAnImportedArticleChangesNothing()
    {
        StockShop shop;
        shop.setParameter("soModifCpte", true);
        shop.insert("Article", {{"arID", "CLAVO"}, {"arMarge", 33.333333}});
        Desk desk;
        auto &form = desk.open<TfrmNDForm>(RecordType::Article, {.key = "CLAVO"});
        for (const QWidget *control : form.findChildren<QWidget *>(QRegularExpression("^(ar|sd)[A-Za-z]"))) {
            if (control->isEnabled() && control->focusPolicy() != Qt::NoFocus &&
                !control->inherits("TEListEdit")) {
                desk.focus(control->objectName());
                desk.focus("arLib");
                QVERIFY2(!form.IsModified(), qPrintable(control->objectName()));
            }
        }
    }

    void aCopyTakesTheNextCode()
    {
        StockShop shop;
        shop.article("CLAVO", {{"arLib", "Clavo"}, {"arPV", 3}});
        Desk desk;
        QVERIFY(desk.open(RecordType::Article, {.key = "CLAVO"}).Duplicate());
        desk.settle();
        QVERIFY(!desk.control("arID").isEnabled());
        desk.click("actPost");
        QCOMPARE(shop.select("SELECT arLib, arPV FROM Article WHERE arID<>'CLAVO'"), "Clavo,3");
    }

    void eachLanguageKeepsItsDescriptions()
    {
        StockShop shop;
        shop.setParameter("soLangue2", "Català");
        shop.article("CLAVO", {{"arLib", "Clavo"}});
        Desk desk;
        auto &form = desk.open<TfrmNDForm>(RecordType::Article, {.key = "CLAVO"});
        QCOMPARE(desk.focused(), "arLibCom");
        desk.focus("imeLangue");
        desk.type("C");
        QCOMPARE(desk.text("arLib"), "");
        QCOMPARE(form.state(), osBrowse);
        desk.fill({{"arLib", "Clau"}});
        desk.click("actPost");
        QCOMPARE(shop.select("SELECT arLib, arLib2 FROM Article"), "Clavo,Clau");
    }

    void anUnknownSupplierIsAskedAboutBeforeTheArticleIsSaved()
    {
        StockShop shop;
        shop.supplier("ACME");
        shop.article("NAIL", {{"arfoID", "ACME"}});
        Desk desk;
        auto &form = desk.open<TfrmNDForm>(RecordType::Article, {.key = "NAIL"});
        desk.fill({{"arLib", "Clavo"}});
        auto &tariffs = form.objectAs<TVyArticle>().Tariffs();
        form.focusControl(desk.control("tariffs"));
        tariffs.SetFocusedNode(tariffs.Item(0));
        tariffs.SetFocusedColumn(tariffs.Columns.atfoID);
        desk.type("ACMA\n");
        QCOMPARE(scriptedPrompts().takeShown(), {});
        desk.press(Qt::Key_F8);
        const QString asked = scriptedPrompts().takeShown().value(0);
        QVERIFY2(asked.contains("«ACMA» no se ha aceptado"), qPrintable(asked));
    }

    void aPickedSupplierGoesIntoTheFocusedTariff()
    {
        StockShop shop;
        shop.supplier("ACERO");
        shop.article("CLAVO");
        Desk desk;
        desk.open(RecordType::Article, {.key = "CLAVO"});
        desk.focus("tariffs");
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Right, Qt::Key_F4})
            desk.press(key);
        QCOMPARE(desk.front().GetFormId(), Screen::listOf(RecordType::Supplier));
        desk.press(Qt::Key_Return);

        desk.focus("tariffs");
        desk.type("\n\n100\n15\n");
        desk.picture("article-tariffs");
        desk.click("actPost");
        QCOMPARE(shop.select("SELECT atNumTarif, atfoID, atPaNet FROM ArticleTarifFr"), "2,ACERO,85");
        QCOMPARE(desk.text("arfoID"), shop.select("SELECT foNom FROM Fournisseur"));
        QVERIFY(!desk.control("arfoID").isEnabled());
    }

    void thePictureIsStoredByNameAndCanBeRemovedOnceItsFileHasGone()
    {
        StockShop shop;
        shop.article("CLAVO");
        Desk desk;
        desk.open(RecordType::Article, {.key = "CLAVO"});
        desk.press(Qt::Key_Insert, Qt::ControlModifier); // no editor opens from another page
        auto &view = desk.control<TEPictureView>("arImage");
        desk.front().focusControl(view);
        QGuiApplication::clipboard()->setImage(LoadResBitmap(PictureName::WNew256));
        desk.inDialog([&] {
            desk.press(Qt::Key_L, Qt::ControlModifier);
            desk.press(Qt::Key_Return);
        });
        desk.press(Qt::Key_Insert, Qt::ControlModifier);
        desk.picture("article-picture");
        desk.click("actPost");
        const QString name = shop.select("SELECT arImage FROM Article");
        QVERIFY(QFile::remove(GetAppParams().GetImagesFolder() + '/' + name));

        view.reload();
        desk.press(Qt::Key_Delete, Qt::ControlModifier);
        desk.click("actPost");
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Article WHERE arImage<>''"), "0");
    }

    void whoMayOnlyViewLeavesThePictureAlone()
    {
        StockShop shop;
        shop.article("CLAVO");
        TAppUser &user = shop.db().GetAppUser();
        user.UserCode = "EVA";
        user.Rights().FindByID(Right::Articles)->Value = RightBit::View;
        Desk desk;
        desk.open(RecordType::Article, {.key = "CLAVO"}).focusControl(desk.control("arImage"));
        QVERIFY(desk.control("arImage").isVisible() && !desk.offers("actImgModify"));
    }
};

TARVOS_TEST(ArticleFormTest)
#include "ArticleFormTest.moc"
