#include "tests/settlements/Shop.h"
#include "tests/support/Test.h"

namespace {

const QString Links = "SELECT coNom, coType, coTiersID FROM Contact ORDER BY coNom";

/// The code, main contact and delivery contact of each third party of a side.
QString roles(const Shop &shop, const TradeSide &side = salesSide())
{
    return shop.select(side.sql("SELECT clID, m.coNom, d.coNom FROM Client LEFT JOIN Contact m ON "
                                "m.coID=clcoID LEFT JOIN Contact d ON d.coID=clLivrcoID ORDER BY clID"));
}

QString listed(const Shop &shop, TVyTiersCom &party)
{
    return shop.select("SELECT coNom FROM (" + party.GetContactsSQL() + ") ORDER BY coNom");
}

} // namespace

class ContactsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void aContactMovesWithBothItsCustomersOrNotAtAll()
    {
        Shop shop;
        shop.customer("ANA");
        shop.customer("BEA");
        const QString key = shop.contact("Eva", "ANA");
        scriptedPrompts().answers = {Answer::Yes}; // for deliveries
        Shop::save(*Shop::open<TVyClient>("ANA"), {{"clLivrcoID", key}});
        QCOMPARE(roles(shop), "ANA,Eva,Eva|BEA,-,-");

        const auto eva = Shop::open<TVyContactClient>(key);
        Shop::fill(*eva, {{"coTiersID", "BEA"}});
        QVERIFY(!eva->field("fldIsMain").GetAsBoolean());
        QCOMPARE(failEachStatement(shop.db(), [&] { return eva->Post(); }), "");
        QCOMPARE(roles(shop), "ANA,-,-|BEA,Eva,-");
        QVERIFY(eva->field("fldIsMain").GetAsBoolean());

        // The contact that was shown before has no part in the next new one.
        QVERIFY(eva->Append());
        Shop::save(*eva, {{"coNom", "Luz"}, {"coTiersID", "ANA"}});
        shop.contact("Mar", "BEA");
        QCOMPARE(roles(shop), "ANA,Luz,-|BEA,Eva,-");
    }

    void aContactNeedsAThirdPartyOfItsKind()
    {
        Shop shop;
        shop.prospect("BEA");
        QVERIFY(
            errorOf([&] { shop.contact("Eva", "BEA"); }).contains("Cliente: el código indicado no existe"));

        const auto eva = Shop::open<TVyContactClient>(shop.contact("Eva", shop.customer("ANA")));
        eva->setOption(ooSilent, false);
        Shop::fill(*eva, {{"coTiersID", "BEA"}});
        QCOMPARE(eva->field("coTiersID").GetAsString(), "ANA");
        QVERIFY(!Shop::open<TVyProspect>("BEA")->AddContact(eva->keyText()));
        QCOMPARE(scriptedPrompts().shown.size(), 2);
    }

    void aSupplierTakesAnothersContactOnceTheUserAgrees()
    {
        Shop shop;
        const QString eva =
            shop.contact<TVyContactFournisseur>("Eva", shop.supplier("S", {{"foNom", "Sur"}}));
        const auto taker = Shop::open<TVyFournisseur>(shop.supplier("T"));
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QVERIFY(taker->AddContact(eva));
        QCOMPARE(listed(shop, *taker), "");
        QVERIFY(scriptedPrompts().shown.last().contains("Sur"));
        QVERIFY(taker->AddContact(eva));
        QCOMPARE(listed(shop, *taker), "Eva");

        QCOMPARE(failEachStatement(shop.db(), [&] { return taker->Post(); }), "");
        QCOMPARE(shop.select(Links), "Eva,F,T");
        QCOMPARE(roles(shop, purchaseSide()), "S,-,-|T,Eva,-");
    }

    void onlyWhatIsSavedChangesTheLinks()
    {
        Shop shop;
        const QString eva = shop.contact("Eva", shop.customer("ANA")), luz = shop.contact("Luz");
        const auto ana = Shop::open<TVyClient>("ANA");
        ana->RemoveContact(eva);
        QVERIFY(ana->AddContact(luz));
        QCOMPARE(listed(shop, *ana), "Luz");
        ana->Cancel();
        Shop::save(*ana, {{"clNom", "Ana Ruiz"}});
        QCOMPARE(shop.select(Links), "Eva,C,ANA|Luz,C,-");

        ana->RemoveContact(eva);
        QVERIFY(ana->AddContact(luz));
        Shop::save(*ana);
        QCOMPARE(roles(shop), "ANA,Luz,-");

        QVERIFY(ana->Append());
        Shop::save(*ana, {{"clID", "BEA"}});
        QCOMPARE(shop.select(Links), "Eva,C,-|Luz,C,ANA");
    }

    void theDeliveryContactStandsApartFromTheList()
    {
        Shop shop;
        const QString eva = shop.contact("Eva", shop.customer("ANA")), luz = shop.contact("Luz", "ANA");
        const auto ana = Shop::open<TVyClient>("ANA");
        scriptedPrompts().answers = {Answer::No};
        Shop::save(*ana, {{"clLivrcoID", eva}});
        QCOMPARE(roles(shop), "ANA,Eva,-");

        scriptedPrompts().answers = {Answer::Yes, Answer::Yes, Answer::Yes}; // there, back, and there again
        Shop::save(*ana, {{"clLivrcoID", luz}});
        QCOMPARE(listed(shop, *ana) + ' ' + ana->field("fldmrLibelle").GetAsString(), "Eva Luz");

        QVERIFY(ana->AddContact(luz));
        Shop::save(*ana);
        QCOMPARE(listed(shop, *ana) + ' ' + roles(shop), "Eva|Luz ANA,Eva,-");

        Shop::save(*ana, {{"clLivrcoID", luz}});
        Shop::save(*ana, {{"clLivrcoID", shop.contact("Mar")}});
        QCOMPARE(shop.select(Links), "Eva,C,ANA|Luz,C,-|Mar,C,ANA");
    }

    void aProspectBecomesACustomerWithAllItsContacts()
    {
        Shop shop;
        shop.contact<TVyContactProspect>("Eva", shop.prospect("BEA"));
        const auto bea = Shop::open<TVyProspect>("BEA");
        Shop::save(*bea, {{"clLivrcoID", shop.contact<TVyContactProspect>("Luz")}});
        shop.contact<TVyContactProspect>("Mar", "BEA");

        Shop::fill(*bea, {{"clType", "C"}, {"clType", "P"}});
        QVERIFY(!bea->IsKindChanged());
        Shop::fill(*bea, {{"clType", "C"}});
        QCOMPARE(failEachStatement(shop.db(), [&] { return bea->Post(); }), "");
        QCOMPARE(shop.select(Links), "Eva,C,BEA|Luz,C,BEA|Mar,C,BEA");

        Shop::save(*bea, {{"clType", "P"}});
        QCOMPARE(shop.select("SELECT clType FROM Client"), "C");
        QVERIFY(scriptedPrompts().shown.last().startsWith("BEA ya es cliente"));
    }

    void aDeletedCustomerOnlyLetsItsContactsGo()
    {
        Shop shop;
        const QString eva = shop.contact("Eva", shop.customer("ANA"));
        shop.contact<TVyContactFournisseur>("Luz", shop.supplier("ANA"));
        const auto ana = Shop::open<TVyClient>("ANA");
        {
            const auto colleague = shop.colleague();
            QVERIFY(colleague->LockRecord("Contact", {eva}));
            Shop::save(*ana, {{"clNom", "Ana Ruiz"}});
            QVERIFY(!ana->Delete());
        }
        QCOMPARE(failEachStatement(shop.db(), [&] { return ana->Delete(); }), "");
        QCOMPARE(shop.select(Links), "Eva,C,-|Luz,F,ANA");
        QCOMPARE(shop.select("SELECT COUNT(*) FROM AppLock"), "0");
    }

    void aDeletedContactLosesItsRoles()
    {
        Shop shop;
        const auto add = [&](const QString &name) { return shop.contact<TVyContactFournisseur>(name, "S"); };
        shop.supplier("S");
        const QString eva = add("Eva"), luz = add("Luz"), mar = add("Mar");
        scriptedPrompts().answers = {Answer::Yes}; // for deliveries
        Shop::save(*Shop::open<TVyFournisseur>("S"), {{"foLivrcoID", luz}});

        QVERIFY(Shop::open<TVyContactFournisseur>(mar)->Delete());
        QCOMPARE(roles(shop, purchaseSide()), "S,Eva,Luz");
        QVERIFY(Shop::open<TVyContactFournisseur>(eva)->Delete() &&
                Shop::open<TVyContactTiers>(luz)->Delete());
        QCOMPARE(shop.select("SELECT focoID, foLivrcoID FROM Fournisseur"), "-,-");
    }
};

TARVOS_TEST(ContactsTest)
#include "ContactsTest.moc"
