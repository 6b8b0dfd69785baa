#include "business/company/ProductParameters.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "foundation/options/ProductOptions.h"
#include "main_window/Program.h"
#include "main_window/frame/MainWindow.h"
#include "screens/options/OptionsDialog.h"
#include "tests/foundation/OtherUser.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "tests/webshop/OnlineShop.h"
#include "webshop/wizard/ShopWizard.h"

#include <QDesktopServices>
#include <QPushButton>

namespace {

/// The program, with the shop's company open in its main window.
struct Office {
    Office()
    {
        registerProgram();
        GetAppOptionsVy().SetShowHomePage(false);
        GetAppOptions().SetBackupDays({});
        FreeAppParams();
        FreeAppDatabase();
        MainWindow().show();
        desk.emplace(navigatorArea());
        MainWindow().OpenFile(shop.fileName());
    }
    ~Office()
    {
        desk.reset();
        FreeMainWindow();
        TestCompany::open(GetAppDatabase(), shop.fileName());
    }

    void run(const QString &action, std::function<void()> steps)
    {
        desk->inDialog(std::move(steps));
        desk->settle();
        MainWindow().action(action).Execute();
        desk->settle();
    }
    Wizard &wizard() const { return desk->front<TfrmWizard>().wizard(); }
    /// Gives the page that it leads to.
    QString press(WizardButton button)
    {
        wizard().button(button).click();
        desk->settle();
        const QString page = wizard().ActivePage()->objectName();
        desk->picture("shop-" + page);
        return page;
    }
    void choose(const QString &group, int index)
    {
        desk->control(group).findChild<TERadioManager *>()->Buttons()[index]->click();
    }
    QStringList log() const
    {
        const auto &list = desk->control<WorkList>("lvwWorking");
        QStringList lines;
        for (int index = 0; index < list.topLevelItemCount(); ++index)
            lines << list.topLevelItem(index)->text(0);
        return lines;
    }

    OnlineShop shop;
    std::optional<Desk> desk;
};

} // namespace

class WebShopScreensTest : public QObject {
    Q_OBJECT

    QStringList opened_;

public slots:
    void noteLink(const QUrl &link) { opened_ << link.toString(); }

private slots:
    void aSelectionIsSent()
    {
        using enum WizardButton;
        Office office;
        Desk &desk = *office.desk;
        office.shop.article("ROPE", {{"arDispoWeb", true}});
        office.shop.customer("ANA", {{"clMail", "ana@sol.example"}});
        office.shop.customer("BEA", {{"clMail", "bea@sol.example"}});
        office.shop.prospect("ALBA");
        office.run("actWebSendData", [&] {
            QCOMPARE(office.press(Next), "PageDefault");
            desk.click("cbArticle");
            desk.click("cbClient");
            QCOMPARE(office.press(Next), "PageArticle");
            office.choose("rbArticle", 0);
            QVERIFY(wasShown(3804));
            office.choose("rbArticle", 2);
            QCOMPARE(office.press(Next), "PageArticle");
            for (const char *box : {"cbCodeArticle", "cbFamilleArticle", "cbFournisseurArticle"})
                desk.click(box);
            QCOMPARE(office.press(Next), "PageArticleCodeArticle");
            desk.fill({{"edtCodeArticleDu", "p"}});
            QCOMPARE(office.press(Next), "PageArticleCodeFamille");
            QCOMPARE(office.press(Next), "PageArticleCodeFournisseur");
            QCOMPARE(office.press(Next), "PageClient");
            office.choose("rbClient", 2);
            desk.click("cbCodeClient");
            QCOMPARE(office.press(Next), "PageClientCodeClient");
            desk.fill({{"edtCodeClientDu", "BEA"}});
            desk.focus("edtCodeClientDu");
            for (const bool isProspect : {false, true}) {
                desk.inDialog([&] {
                    desk.press(Qt::Key_Up);
                    desk.press(Qt::Key_Return);
                });
                desk.press(Qt::Key_F4);
                QCOMPARE(wasShown(12546), isProspect);
                QCOMPARE(desk.text("edtCodeClientDu"), "ANA");
            }
            desk.fill({{"edtCodeClientAu", "ANA"}});
            QCOMPARE(office.press(Next), "PagePrepareData");
            QCOMPARE(office.press(Back), "PageClientCodeClient");
            office.press(Next);
            QCOMPARE(office.press(Next), "PageRecapitulationData");
            office.wizard().button(Finish).click();
            desk.picture("shop-sent");
            QCOMPARE(office.log().size(), 6);
            QCOMPARE(office.log().last(), LoadText(TextId{3803}));
        });
        QCOMPARE(office.shop.pending(), "NAIL,UPDATE|BEA,UPDATE");

        office.shop.db().execute("UPDATE Article SET arDispoWeb=0");
        office.run("actWebSendData", [&] {
            office.press(Next);
            desk.click("cbArticle");
            office.press(Next);
            office.choose("rbArticle", 0);
            office.press(Next);
            office.press(Next);
            QVERIFY(wasShown(24910));
            office.wizard().button(Cancel).click();
        });
    }

    void ordersAreFetchedAndOpened()
    {
        Office office;
        Desk &desk = *office.desk;
        office.shop.platform.setOrders(
            {{"1"}, {"2", "2024-03-06"}, {.id = "3-OF-A-SHOP-WITH-VERY-LONG-NUMBERS", .day = "2024-03-04"}});
        office.run("actWebReceiveData", [&] {
            desk.picture("shop-period");
            QCOMPARE(desk.text("from"), "06/03/2024");
            desk.fill({{"from", "04/03/2024"}});
            office.wizard().button(WizardButton::Finish).click();
            desk.picture("shop-failed");
            QVERIFY(office.log().join(' ').contains("NUMBERS de la tienda web. Su número tiene más de 10"));
        });
        const QString created = "Pedidos creados: 2\nClientes creados: 1\n\n¿Desea abrir los pedidos?";
        QCOMPARE(scriptedPrompts().takeShown(), QStringList(created));
        const Doc first{DocType::SalesOrder, office.shop.select("SELECT MIN(veID) FROM PceVenEnt").toInt()};
        QVERIFY(office.shop.reopen(first)->Delete());
        office.shop.platform.setOrders({{"1"}, {"4"}, {"5", "2024-03-06"}});

        office.shop.platform.http.misbehave("200", "silent");
        office.run("actWebReceiveData", [&] {
            QTimer::singleShot(0, &office.wizard().button(WizardButton::Cancel), &QPushButton::click);
            office.wizard().button(WizardButton::Finish).click();
            QCOMPARE(office.log().last(), LoadText(TextId{24908}));
        });
        QCOMPARE(scriptedPrompts().shown, QStringList());

        office.shop.platform.http.misbehave("200", "");
        office.run("actWebReceiveData", [&] {
            desk.fill({{"from", "05/03/2024"}});
            office.wizard().button(WizardButton::Finish).click();
        });
        QCOMPARE(scriptedPrompts().takeShown(),
                 QStringList("Pedidos creados: 2\n\n¿Desea abrir los pedidos?"));
        desk.picture("shop-orders");
        QCOMPARE(desk.captions().size(), 4);

        office.run("actWebReceiveData", [&] {
            desk.fill({{"from", "05/03/2024"}});
            desk.click("deletedOnes");
            office.wizard().button(WizardButton::Finish).click();
        });
        QVERIFY(scriptedPrompts().takeShown().join(' ').startsWith("Pedidos creados: 1\n"));
        QCOMPARE(office.shop.orderNumbers(), "2|4|5|1");
    }

    void aCompanyWithoutAShopIsLedToTheOptions()
    {
        Office office;
        office.shop.setParameter("soSiteName", QString());
        office.run("actWebSendData", [&] { QVERIFY(office.desk->control("soSiteName").isVisible()); });
        QVERIFY(wasShown(3772));
    }

    void onlyTheShopsLinksCarryItsPassword()
    {
        Office office;
        QDesktopServices::setUrlHandler("https", this, "noteLink");
        MainWindow().action("actWebAdminSite").Execute();
        openWebLink(GetAppVars().LinkSupport);
        {
            const OtherUser bea("802=0");
            for (const char *action : {"actWebAdminSite", "actWebCreateSite"}) {
                MainWindow().action(action).Execute();
                QVERIFY(wasShown(550));
            }
        }
        QDesktopServices::unsetUrlHandler("https");
        QCOMPARE(opened_.size(), 2);
        QVERIFY(opened_[0].contains("s3cret") && !opened_[1].contains("s3cret"));
    }

    void theCompanyClosesDuringAStalledCheck()
    {
        Office office;
        office.shop.platform.http.misbehave("200", "silent");
        office.shop.setParameter("soFreqRecupComm", QString("X")); // at every tick
        QTRY_COMPARE_WITH_TIMEOUT(office.shop.platform.http.notes().size(), 2, 30'000);
        QVERIFY(office.shop.locks().contains("GetComm"));

        const QDeadlineTimer limit(5000);
        MainWindow().CloseFile(true);
        QVERIFY(!MainWindow().IsFileOpen() && !limit.hasExpired());
        office.desk->settle();
        MainWindow().OpenFile(office.shop.fileName());
        QCOMPARE(office.shop.locks(), "");
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }
};

TARVOS_TEST(WebShopScreensTest)
#include "WebShopScreensTest.moc"
