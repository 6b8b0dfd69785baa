#include "platform/files/CodePage.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

using namespace DocType;

namespace {

/// A file of those records, in which "¦" stands for `bar`.
QByteArray fileOf(const QStringList &records, const QString &bar = {})
{
    return encode(QString(records.join("\r\n") + "\r\n").replace("¦", bar), CodePage::Windows1252);
}

/// Some fields of each record that has them all, counted from 1.
QStringList fieldsOf(const QByteArray &file, char separator, const QList<int> &wanted)
{
    QStringList records;
    for (const QString &record : decode(file, CodePage::Windows1252).split("\r\n")) {
        const QStringList fields = record.split(separator);
        if (fields.size() < wanted.last())
            continue;
        QStringList chosen;
        for (const int field : wanted)
            chosen << fields[field - 1];
        records << chosen.join(' ').trimmed();
    }
    return records;
}

/// The same for the journal of SP, by the positions at which its fields begin.
QStringList spFieldsOf(const QByteArray &file, const QList<int> &wanted)
{
    constexpr int Starts[] = {0,   6,   14,  26,  38,  54,  79,  95,  103, 119, 124, 129, 139, 149, 155, 156,
                              162, 178, 194, 210, 211, 212, 221, 237, 238, 254, 270, 286, 287, 297, 347};
    QStringList records;
    for (const QString &record : decode(file.chopped(2), CodePage::Windows1252).split("\r\n")) {
        CHECK_INVARIANT(record.size() == 347);
        QStringList chosen;
        for (const int field : wanted)
            chosen << record.mid(Starts[field - 1], Starts[field] - Starts[field - 1]);
        records << chosen.join(' ').simplified();
    }
    return records;
}

/// A sale with surcharge in two instalments, a purchase, and a payment of each side.
void tradeALittle(const BookkeepingShop &shop)
{
    shop.customer("NUNEZ", {{"clNom", "Núñez, S.L."},
                            {"clAdr1", "Mayor, 1"},
                            {"clAdr2", "2º"},
                            {"clCP", "28001"},
                            {"clVille", "Madrid"},
                            {"clTel", "911"},
                            {"clFax", "912"},
                            {"clTypeCIF", "1"},
                            {"clCIF", "87654321X"},
                            {"clRE", true},
                            {"clCompte", "4300001"}});
    shop.db().execute("UPDATE Client SET clcoID=?,clPays='España'", {shop.contact("Eva", "NUNEZ")});
    shop.db().execute("UPDATE Fournisseur SET foPays='España'");
    shop.enter(SalesInvoice, "NUNEZ", {goods(250)}, {{"vemrID", shop.terms("2P", {30, 60})}});
    shop.enter(PurchaseInvoice, "ACME", {goods(50)},
               {{"vemrID", shop.terms("1P", {0})}, {"veDateLivr", toValue(QDate(2010, 3, 9))}});
    shop.db().execute("UPDATE PceVenEnt SET veNumero='FA0012'");
    shop.db().execute("UPDATE PceAchEnt SET aeNumero='FC7'");
    shop.banked("NUNEZ", 100);
    shop.banked("ACME", 10, "B1", purchaseSide());
}

} // namespace

class ExportFormatsTest : public QObject {
    Q_OBJECT

private slots:
    // clang-format off
    void islaSoft()
    {
        const BookkeepingShop shop;
        tradeALittle(shop);
        const QList<QByteArray> files = shop.files(IslaSoft);
        QCOMPARE(files[0], fileOf({
            "15/03/10;4300001;FA0012;;V;1;Factura N° FA0012 Cliente  Núñez, S.L.;1;305,00;;;;;;1",
            "15/03/10;700;FA0012;;V;1;Factura N° FA0012 Cliente  Núñez, S.L.;2;-250,00;;;;;;1",
            "15/03/10;47713;FA0012;;V;1;IVA 18,00 %;2;-45,00;;;;;;1",
            "15/03/10;47713;FA0012;;V;1;Recargo equiv. 4,00 %;2;-10,00;;;;;;1",
            "15/03/10;400;FC7;;C;2;Factura N° FC7 Proveedor  ACME;2;-59,00;;;;;;1",
            "15/03/10;600;FC7;;C;2;Factura N° FC7 Proveedor  ACME;1;50,00;;;;;;1",
            "15/03/10;47203;FC7;;C;2;IVA 18,00 %;1;9,00;;;;;;1",
            "15/03/10;4300001;1;;B;3;Client  Núñez, S.L.;2;-100,00;;;;;;1",
            "15/03/10;572;1;;B;3;Banco B1;1;100,00;;;;;;1",
            "15/03/10;400;2;;B;4;Fournisseur  ACME;1;10,00;;;;;;1",
            "15/03/10;572;2;;B;4;Banco B1;2;-10,00;;;;;;1"}));
        QCOMPARE(files[1], fileOf({
            "14/04/10;4300001;;02;FA0012;152,50;;;-1",
            "14/05/10;4300001;;02;FA0012;152,50;;;-1",
            "15/03/10;400;;01;FC7;59,00;;;-1"}));
        QCOMPARE(files[2], fileOf({
            "4300001;Núñez, S.L.;0", "47713;IVA 18,00 %;0", "400;ACME;0", "47203;IVA 18,00 %;0", "572;Banco;0"}));
        QCOMPARE(files[3], fileOf({
            "4300001;Núñez, S.L.;87654321X;FA0012;250,00;;;-2;47713;R;15/03/10;;18,00;4,00;305,00;45,00;10,00",
            "400;ACME;B12345674;FC7;50,00;;;-2;47203;S;15/03/10;;18,00;0,00;59,00;9,00;0,00"}));
        QVERIFY(files[2].startsWith("4300001;N\xFA\xF1" "ez"));
    }

    void sp()
    {
        const BookkeepingShop shop;
        tradeALittle(shop);
        const QList<QByteArray> files = shop.files(Sp);
        QCOMPARE(files[0].mid(2 * 349, 349), fileOf({
            "     1¦20100315¦47713       ¦4300001     ¦            0.00¦IVA 18,00 %              ¦         7487.00¦"
            "    0012¦        41596.00¦18.00¦ 4.00¦FA0012    ¦          ¦     0¦0¦     0¦            0.00¦"
            "            0.00¦            0.00¦ ¦A¦         ¦            0.00¦2¦            0.00¦           45.00¦"
            "          250.00¦F¦         0¦                                                  "}));
        QCOMPARE(spFieldsOf(files[0], {1, 3, 4, 5, 7, 9, 10, 11, 25, 26, 27}), QStringList({
            "1 4300001 50748.00 0.00 0.00 0.00 0.00 305.00 0.00 0.00",
            "1 700 0.00 41596.00 0.00 0.00 0.00 0.00 250.00 0.00",
            "1 47713 4300001 0.00 7487.00 41596.00 18.00 4.00 0.00 45.00 250.00",
            "1 47713 4300001 0.00 1664.00 41596.00 0.00 0.00 0.00 10.00 250.00",
            "1 7690000 0.00 1.00 0.00 0.00 0.00 0.00 0.00 0.00",
            "2 400 0.00 9817.00 0.00 0.00 0.00 0.00 59.00 0.00",
            "2 600 8319.00 0.00 0.00 0.00 0.00 50.00 0.00 0.00",
            "2 47203 400 1497.00 0.00 8319.00 18.00 0.00 9.00 0.00 50.00",
            "2 669 1.00 0.00 0.00 0.00 0.00 0.00 0.00 0.00",
            "3 4300001 0.00 16639.00 0.00 0.00 0.00 0.00 100.00 0.00",
            "3 572 16639.00 0.00 0.00 0.00 0.00 100.00 0.00 0.00",
            "4 400 1664.00 0.00 0.00 0.00 0.00 10.00 0.00 0.00",
            "4 572 0.00 1664.00 0.00 0.00 0.00 0.00 10.00 0.00"}));
        QCOMPARE(files[1], fileOf({
            "4300001     ¦Núñez, S.L.                             ¦87654321X      ¦Mayor, 1 2º                        ¦Madrid                   ¦Madrid              ¦28001¦      ¦F¦F¦ ",
            "47713       ¦IVA 18,00 %                             ¦               ¦                                   ¦                         ¦                    ¦     ¦      ¦F¦F¦G",
            "400         ¦ACME                                    ¦B12345674      ¦                                   ¦                         ¦                    ¦     ¦      ¦F¦F¦ ",
            "47203       ¦IVA 18,00 %                             ¦               ¦                                   ¦                         ¦                    ¦     ¦      ¦F¦F¦O",
            "572         ¦Banco                                   ¦               ¦                                   ¦                         ¦                    ¦     ¦      ¦F¦F¦ "}));
        QCOMPARE(files[1].size(), 5 * (161 + 2));
    }

    void librato()
    {
        const BookkeepingShop shop;
        tradeALittle(shop);
        const QList<QByteArray> files = shop.files(Librato);
        QVERIFY(files[0].startsWith("# App=VIRIRERAD;AppVersion=1.0;FileVersion=2\r\n"));
        QCOMPARE(files[0].mid(files[0].indexOf('\n') + 1), fileOf({
            "1¦2010-03-15¦VEN¦4300001¦\"Factura N° FA0012 Cliente  Núñez. S.L.\"¦\"FA0012\"¦305.00¦0¦305.00¦0.00¦EUR¦3¦1¦1¦250.00¦¦¦¦¦2010-04-14;152.50;VRT|2010-05-14;152.50;VRT|",
            "2¦2010-03-15¦VEN¦700¦\"Factura N° FA0012 Cliente  Núñez. S.L.\"¦\"FA0012\"¦250.00¦1¦0.00¦250.00¦EUR¦3¦1¦5¦¦¦¦¦¦",
            "3¦2010-03-15¦VEN¦47713¦\"IVA 18.00 %\"¦\"FA0012\"¦45.00¦1¦0.00¦45.00¦EUR¦3¦1¦2¦250.00¦18.00¦¦¦¦",
            "4¦2010-03-15¦VEN¦47713¦\"Recargo equiv. 4.00 %\"¦\"FA0012\"¦10.00¦1¦0.00¦10.00¦EUR¦3¦1¦3¦250.00¦4.00¦¦¦¦",
            "5¦2010-03-15¦COM¦400¦\"Factura N° FC7 Proveedor  ACME\"¦\"FC7\"¦59.00¦1¦0.00¦59.00¦EUR¦4¦1¦1¦50.00¦¦2010-03-09¦¦¦2010-03-15;59.00;VRT|",
            "6¦2010-03-15¦COM¦600¦\"Factura N° FC7 Proveedor  ACME\"¦\"FC7\"¦50.00¦0¦50.00¦0.00¦EUR¦4¦1¦5¦¦¦¦¦¦",
            "7¦2010-03-15¦COM¦47203¦\"IVA 18.00 %\"¦\"FC7\"¦9.00¦0¦9.00¦0.00¦EUR¦4¦1¦2¦50.00¦18.00¦¦¦¦",
            "8¦2010-03-15¦BAN¦4300001¦\"Client  Núñez. S.L.\"¦\"1\"¦100.00¦1¦0.00¦100.00¦EUR¦1¦¦5¦¦¦¦¦¦",
            "9¦2010-03-15¦BAN¦572¦\"Banco B1\"¦\"1\"¦100.00¦0¦100.00¦0.00¦EUR¦1¦¦5¦¦¦¦¦¦",
            "10¦2010-03-15¦BAN¦400¦\"Fournisseur  ACME\"¦\"2\"¦10.00¦0¦10.00¦0.00¦EUR¦2¦¦5¦¦¦¦¦¦",
            "11¦2010-03-15¦BAN¦572¦\"Banco B1\"¦\"2\"¦10.00¦1¦0.00¦10.00¦EUR¦2¦¦5¦¦¦¦¦¦"}, "\t"));
        QCOMPARE(files[1], fileOf({
            "4300001¦Núñez. S.L.¦Núñez. S.L.¦Mayor. 1 2º¦28001¦Madrid¦Madrid¦ES¦España¦Eva¦911¦912¦87654321X¦1¦1",
            "47713¦IVA 18.00 %¦¦¦¦¦¦¦¦¦¦¦¦¦0",
            "400¦ACME¦ACME¦ ¦¦¦¦ES¦España¦¦¦¦B12345674¦1¦0",
            "47203¦IVA 18.00 %¦¦¦¦¦¦¦¦¦¦¦¦¦0",
            "572¦Caja Sur¦¦¦¦¦¦¦¦¦¦¦¦¦0"}, "\t"));

        shop.setParameter("cpTransDevEuro", false);
        QCOMPARE(shop.files(Librato)[0], QByteArray(files[0]).replace("EUR\t", ""));
    }
    // clang-format on

    void codesOnOneAccountKeepTheirOwnBases()
    {
        const BookkeepingShop shop;
        for (const char *name : {"tvCpteCol", "tvCpteColTVASiRE", "tvCpteColRE", "tvCpteDed"}) {
            for (const char *code : {"2", "3"})
                shop.setParameter(QString(name) + code, QString("477"));
        }
        const Items items{goods(100, 2), goods(100)};
        const FieldValues carriage{{"vePortTvID", 3}, {"vePortHT", toValue(Currency(10))}};
        shop.invoice("ANA", items);
        shop.enter(SalesCreditNote, "ANA", items, FieldValues{{"veTiersRE", true}} + carriage);
        shop.purchase("ACME", items);

        QCOMPARE(
            fieldsOf(shop.files(Librato)[0], '\t', {4, 7, 8, 14, 15, 16}).filter(QRegularExpression("^477")),
            QStringList({"477 8.00 1 2 100.00 8.00", "477 18.00 1 2 100.00 18.00", //
                         "477 8.00 0 2 100.00 8.00", "477 1.00 0 3 100.00 1.00",   //
                         "477 19.80 0 2 110.00 18.00", "477 4.40 0 3 110.00 4.00", //
                         "477 8.00 0 2 100.00 8.00", "477 18.00 0 2 100.00 18.00"}));
        QCOMPARE(spFieldsOf(shop.files(Sp)[0], {3, 10, 11, 25, 26, 27}).filter(QRegularExpression("^477")),
                 QStringList({"477 8.00 0.00 0.00 8.00 100.00", "477 18.00 0.00 0.00 18.00 100.00", //
                              "477 8.00 1.00 8.00 0.00 100.00", "477 0.00 0.00 1.00 0.00 100.00",   //
                              "477 18.00 4.00 18.00 0.00 100.00", "477 0.00 0.00 4.00 0.00 100.00", //
                              "477 18.00 4.00 1.80 0.00 10.00", "477 0.00 0.00 0.40 0.00 10.00",    //
                              "477 8.00 0.00 8.00 0.00 100.00", "477 18.00 0.00 18.00 0.00 100.00"}));
        QCOMPARE(fieldsOf(shop.files(IslaSoft)[0], ';', {2, 9}).filter("477"),
                 QStringList({"477 -26,00", "477 27,80", "477 5,40", "477 26,00"}));
    }

    /// 300 less deposits of 100 at 18 % and 50 at 8 %; of the first, 50 were paid back.
    void whatDepositsHaveChargedIsChargedOnce()
    {
        const BookkeepingShop shop;
        const Doc first = shop.deposit("ANA", 118), refund = shop.deposit("ANA", 59, DepositCreditNote);
        const Doc second =
            shop.enter(DepositInvoice, "ANA", {}, {{"vlAcTvID", 2}, {"vlAcTTC", toValue(Currency(54))}});
        const Doc invoice = shop.invoiceLess("ANA", {goods(300)}, {first, refund, second});
        shop.credit("ANA", {goods(10)});

        const QByteArray vatRegister = shop.files(IslaSoft)[3];
        QCOMPARE(fieldsOf(vatRegister, ';', {5, 13, 15, 16}),
                 QStringList({"100,00 18,00 118,00 18,00", "-50,00 18,00 -59,00 -9,00",
                              "50,00 8,00 54,00 4,00", "-50,00 8,00 -54,00 -4,00",
                              "250,00 18,00 295,00 45,00", "-10,00 18,00 -11,80 -1,80"}));
        QCOMPARE(fieldsOf(shop.files(Librato)[0], '\t', {4, 7, 8, 14, 15, 16}).sliced(9, 5),
                 QStringList({"430 241.00 0 1 200.00", "437 100.00 0 5", "47702 4.00 0 2 50.00 8.00",
                              "700 300.00 1 5", "47703 45.00 1 2 250.00 18.00"}));
        QCOMPARE(spFieldsOf(shop.files(Sp)[0], {3, 10, 25, 26, 27}).filter("477").sliced(3),
                 QStringList({"47702 8.00 4.00 0.00 50.00", "47703 18.00 0.00 45.00 250.00",
                              "47703 18.00 1.80 0.00 10.00"}));

        turn(invoice, SalesCorrective, {.date = {2010, 3, 20}});
        QCOMPARE(
            fieldsOf(shop.files(IslaSoft)[3], ';', {5, 16}).sliced(3),
            QStringList({"300,00 54,00", "-10,00 -1,80", "-300,00 -54,00", "-50,00 -4,00", "250,00 45,00"}));
    }

    void aNumberKeepsItsLastDigitsAndANameItsAccents()
    {
        const BookkeepingShop shop;
        shop.setParameter("soLibTransDoc", QString("{5}"));
        shop.invoice("ANA", {goods(100)});
        shop.db().execute("UPDATE PceVenEnt SET veNumero='2010000123',veNom=?",
                          {QString("Pérez Ibáñez").normalized(QString::NormalizationForm_D)});
        const QByteArray journal = shop.files(Sp)[0];
        QCOMPARE(spFieldsOf(journal, {6, 8, 12})[0], "Pérez Ibáñez 10000123 2010000123");
        QCOMPARE(journal.indexOf('\r'), 347);
    }

    void spKeepsCarriageDepositsAndExemptVatApart()
    {
        const BookkeepingShop shop;
        shop.invoiceLess("ANA", {goods(300), goods(40, 0)}, {shop.deposit("ANA", 118)},
                         {{"vePortTvID", 3}, {"vePortHT", toValue(Currency(10))}});
        QCOMPARE(
            spFieldsOf(shop.files(Sp)[0], {3, 10, 26, 27}).filter("477").mid(1),
            QStringList({"47700 0.00 0.00 40.00", "47703 18.00 36.00 200.00", "47703 18.00 1.80 10.00"}));
    }

    void libratoGivesEachLineItsRoleAndBase()
    {
        const BookkeepingShop shop;
        shop.setParameter("tvCpteColRE3", QString("4775"));
        const Doc quote = shop.quote("ANA", {goods(1)});
        const Doc invoice =
            shop.invoiceLess("ANA", {goods(300)}, {shop.deposit("ANA", 118)}, {{"veIRPF", 10.0}});
        shop.db().execute("UPDATE PceVenEnt SET veNumero=? WHERE veID=?",
                          {shop.headerOf(invoice, "veNumero"), quote.key});
        // The surcharge of code 1 comes to nothing, so two records of VAT follow each other.
        shop.enter(SalesInvoice, "ANA", {goods("0.50"_eur, 1), goods(50, 2), goods(100)},
                   {{"veTiersRE", true}});

        QCOMPARE(fieldsOf(shop.files(Librato)[0], '\t', {4, 14, 15, 16}),
                 QStringList({"430 1 100.00", "437 5", "47703 2 100.00 18.00",                   //
                              "430 1 200.00", "437 5", "473 4", "700 5", "47703 2 200.00 18.00", //
                              "430 1 150.50", "700 5", "47711 2 0.50 4.00", "47712 2 50.00 8.00",
                              "47712 3 50.00 1.00", "47713 2 100.00 18.00", "4775 3 100.00 4.00"}));
    }

    void aCorrectiveInvoiceNamesWhatItCorrects()
    {
        const BookkeepingShop shop;
        const Doc invoice = shop.invoice("ANA", {goods(100)});
        const auto corrective = shop.reopen(turn(invoice, SalesCorrective, {.date = {2010, 4, 1}}));
        shop.addLine(*corrective, goods(50));
        shop.post(*corrective);
        shop.db().execute("UPDATE PceVenEnt SET veNumero='FA0012' WHERE veID=?", {invoice.key});

        const QByteArray journal = shop.files(Sp)[0];
        QCOMPARE(spFieldsOf(journal, {3, 21, 30}).filter(" R"),
                 QStringList({"430 R", "700 R", "47703 R A 0012 16639.00 24958.00T20100315"}));
        QVERIFY(journal.contains("A    0012        16639.00        24958.00T20100315\r\n"));
        const QByteArray entries = shop.files(Librato)[0];
        QCOMPARE(fieldsOf(entries, '\t', {4, 8, 12, 18, 19}).filter("430"),
                 QStringList({"430 0 3", "430 1 3", "430 0 5 2010-03-15 FA0012"}));
        // The credit note bears the name of the corrective invoice, and exports no due date.
        QVERIFY(fieldsOf(entries, '\t', {5})[3].startsWith("\"Factura rectificativa N°"));
        QCOMPARE(fieldsOf(entries, '\t', {20})[3], "");
    }

    void sharedAndVanishedThirdParties()
    {
        const BookkeepingShop shop;
        shop.customer("BEA");
        shop.invoice("ANA", {goods(100)});
        shop.invoice("ANA", {goods(10), {"NAIL", -1, 10}});
        shop.credit("BEA", {goods(200)});
        shop.purchase("ACME", {goods(50)});
        QVERIFY(errorOf([&] { shop.files(Librato); }).contains("BEA BEA"));

        Transaction undone(shop.db().GetConnection());
        shop.db().execute("DELETE FROM Fournisseur");
        shop.db().execute("UPDATE Client SET clTypeCIF='1'");
        const QList<QByteArray> files = shop.files(IslaSoft);
        QCOMPARE(fieldsOf(files[0], ';', {6}).join(""), "111333444");
        QCOMPARE(fieldsOf(files[2], ';', {1, 3}), QStringList({"430 0", "47703 0", "47203 0"}));
        QCOMPARE(
            fieldsOf(files[3], ';', {1, 2, 3, 5}),
            QStringList({"430 SUBCUENTA DUPLICADA 12345678Z 100,00", "430 SUBCUENTA DUPLICADA 12345678Z 0,00",
                         "430 SUBCUENTA DUPLICADA 12345678Z -200,00", "400   50,00"}));
        QVERIFY(shop.files(Librato)[1].startsWith(
            fileOf({"430¦SUBCUENTA DUPLICADA¦SUBCUENTA DUPLICADA¦¦¦¦¦¦¦¦¦¦¦¦0"}, "\t")));
    }

    void noNameShiftsAField()
    {
        const BookkeepingShop shop;
        shop.setParameter("soLibTransDoc", QString("{5}"));
        shop.invoice("ANA", {goods(100)});
        // The last but one is a Greek question mark, which the code page would write as a semicolon.
        const QString name = "a;b\tc\r\nd\nŁ\u037E\"";
        shop.db().execute("UPDATE Client SET clNom=?,clCompte='430000000000001'", {name});
        shop.db().execute("UPDATE PceVenEnt SET veNom=?", {name});

        QCOMPARE(fieldsOf(shop.files(IslaSoft)[0], ';', {2, 7, 9})[0], "43000000000000 a b c d ? \" 118,00");
        QCOMPARE(spFieldsOf(shop.files(Sp)[0], {3, 6, 25})[0], "430000000000 a;b c d ?;\" 118.00");
        QCOMPARE(shop.files(Sp)[1].indexOf('\r'), 161);
        QCOMPARE(fieldsOf(shop.files(Librato)[0], '\t', {5, 7})[0], "\"a;b c d ?;\"\" 118.00");
    }

    void anAmountThatIsTooWideIsRefused()
    {
        const BookkeepingShop shop;
        shop.invoice("ANA", {goods(100)});
        Transaction undone(shop.db().GetConnection());
        shop.db().execute("UPDATE PceVenEnt SET veMontTTC=70000000018,veMontHTNet=70000000000");
        QVERIFY(errorOf([&] { shop.files(Sp); }).contains("11647020002995.00"));
    }
};

TARVOS_TEST(ExportFormatsTest)
#include "ExportFormatsTest.moc"
