#include "business/company/ProductParameters.h"
#include "business/company/Province.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "tests/business/ProductCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QDir>

class ProductParametersTest : public QObject {
    Q_OBJECT

    std::optional<ProductCompany> company;

    static TAppParamsVy &params() { return GetAppParamsVy(); }
    static void set(const QString &name, const QVariant &value) { params().field(name).SetValue(value); }
    QString formatsOf(const QString &category) const
    {
        const auto *found = company->db().GetDictionary().ColumnCategories().Find(category);
        return found->DisplayFormat() + ' ' + found->EditFormat();
    }
    void reopen() const
    {
        company->db().Close();
        TestCompany::open(company->db(), company->fileName());
    }

private slots:
    void init() { company.emplace(); }
    void cleanup() { company.reset(); }

    void everyParameterHasItsTextsAndKeepsItsDefault()
    {
        const QList<Parameter> all = languageParameters() + productParameters();
        QCOMPARE(all.size(), 255);
        QCOMPARE(params().GetFieldCount(), 255);
        for (const Parameter &parameter : all) {
            QVERIFY2(parameter.name.startsWith("ac") || parameter.caption.size() > 2,
                     qPrintable(parameter.name));
            if (!isNothing(parameter.byDefault))
                QCOMPARE(comparableText(params().value(parameter.name)), comparableText(parameter.byDefault));
        }
    }

    void typedReaders()
    {
        QCOMPARE(params().text("CPCLIENT"), "430");
        QCOMPARE(params().text("soNoSuchThing"), "");
        QCOMPARE(params().vatCode(3).surchargeRate, 4.0);
        QCOMPARE(params().vatCode(10).collectedAccount, "477010");
        QCOMPARE(params().vatRate(11), 0.0);
        QCOMPARE(params().ToExchangeCurrency("10.00"_eur), "1664"_eur);
        QCOMPARE(params().FromExchangeCurrency(2, "1000"_eur), "6.01"_eur);
        QCOMPARE(params().GetSiteAddress(), "https://www.tienda.example");
        QCOMPARE(GetProvinceFromCP("2"), "");
    }

    void aChangeBringsOthers_data()
    {
        QTest::addColumn<QString>("changed");
        QTest::addColumn<QVariant>("value");
        QTest::addColumn<QString>("read");
        QTest::addColumn<QString>("expected");
        const auto row = [](const char *changed, const QVariant &value, const char *read,
                            const char *expected) {
            QTest::addRow("%s=%s, %s", changed, qPrintable(comparableText(value)), read)
                << changed << value << read << expected;
        };
        // clang-format off
        row("soMarge",    25,        "soMarque",   "20");
        row("soMarque",   50,        "soMarge",    "100");
        row("soMarge",    0,         "soMarque",   "0");
        row("soMarge",    -100,      "soMarge",    "20");
        row("soMarque",   99.999999, "soMarque",   "16.67");
        row("soMarque",   100,       "soMarge",    "20");
        row("soCurrRate", 0,         "soCurrRate", "166.386");
        row("soCurrRate", "",        "soCurrRate", "166.386");
        row("soDecMon",   7,         "soDecMon",   "5");
        row("soDecMon",   -1,        "soDecMon",   "0");
        row("soCP",       "08001",   "soProvince", "Barcelona");
        row("sopaID",     "fr",      "soPays",     "Francia");
        // clang-format on
    }

    void aChangeBringsOthers()
    {
        QFETCH(QString, changed);
        QFETCH(QVariant, value);
        QFETCH(QString, read);
        QFETCH(QString, expected);
        set(changed, value);
        QCOMPARE(comparableText(params().value(read)), expected);
        QVERIFY(params().Post());
        FreeAppParams();
        QCOMPARE(comparableText(params().value(read)), expected);
        QCOMPARE(company->select("SELECT soValue FROM Societe WHERE soField='soProvince'"), "");
    }

    void changedVatRatesAreReported()
    {
        set("tvTaux3", 21);
        QCOMPARE(params().ChangedVatCodes, "3");
        set("tvTaux3", 18);
        QVERIFY(!params().VatRatesChanged);
        set("tvTaux1", 5);
        params().Cancel();
        QVERIFY(!params().VatRatesChanged);

        set("tvTaux3", 21);
        set("tvTaux2", 10);
        QVERIFY(params().Post());
        QCOMPARE(params().ChangedVatCodes, "2;3");
        params().Refresh();
        QVERIFY(!params().VatRatesChanged);
    }

    void theDictionaryFollowsASaveAndAnOpening()
    {
        TAppDictionary &dictionary = company->db().GetDictionary();
        QCOMPARE(dictionary.FindColumn("PceVenEnt", "veEtat")->Values(), "0;1;2;3;4;5;6;7;8;9;10;");
        set("soDecQte", 3);
        set("soDecMon", 0);
        set("soEtatDev1", "A;B");
        set("soDefaultLanguage", "Español;ES");
        set("soLangue3", "Català");
        QCOMPARE(failEachStatement(company->db(), [] { return params().Post(); }), "");
        QCOMPARE(formatsOf("Quantite"), "#,##0.000 .000");
        QCOMPARE(formatsOf("Montant"), "#,##0 0");
        QVERIFY(dictionary.FindColumn("PceVenEnt", "veEtat")->DisplayValues().startsWith(" ;A,B;Enviado;"));
        QCOMPARE(dictionary.ColumnCategories().Find("LangueID")->Values(), "1;3");
        QCOMPARE(dictionary.ColumnCategories().Find("LangueID")->DisplayValues(), "Español,ES;Català");

        company->db().Close();
        TestCompany::make(company->db(), company->path("Otra.vel"));
        TestCompany::open(company->db(), company->path("Otra.vel"));
        QCOMPARE(params().GetCompanyName(), "");
        QCOMPARE(formatsOf("Montant"), "#,##0.00 0.00");
        reopen();
        QCOMPARE(formatsOf("Montant"), "#,##0 0");
    }

    void aSaveLeavesTheCountersAlone()
    {
        QCOMPARE(params().text("acPiece_11"), "FA00000001");
        set("soVille", "Soria");
        company->db().GetNextCounter("acPiece_11", "FA00000001");
        QVERIFY(params().Post());
        QCOMPARE(company->db().GetNextCounter("acPiece_11", "FA00000001"), "FA00000002");
    }

    void closingDuringAnEditLeavesNoLock()
    {
        set("soNom", "Otra");
        reopen();
        QCOMPARE(params().GetCompanyName(), "Ferretería Sol");
    }

    void nobodyEditsWhileSomebodyElseIsIn()
    {
        for (const QString user : {"BEA", "ADM"}) {
            const auto other = company->colleague(user);
            set("soNom", "Otra");
            QCOMPARE(params().GetCompanyName(), "Ferretería Sol");
            const QString shown = scriptedPrompts().takeShown().join('|');
            QVERIFY2(shown.startsWith(LoadText(TextId{10776})), qPrintable(shown));
            QCOMPARE(shown.contains("Usuario BEA (BEA)"), user == u"BEA");
        }
        // The mark of a crash is nobody.
        company->db().execute("UPDATE Utilisat SET utConnecte=-1, utMachine='OTHER'");
        set("soNom", "Otra");
        QCOMPARE(params().GetCompanyName(), "Otra");
    }

    void unreadableParametersNeverPassForTheDefaults()
    {
        FreeAppParams();
        StatementProbe probe(company->db().GetConnection());
        probe.failOn("FROM Societe");
        QVERIFY(!errorOf([] { GetAppParams(); }).isEmpty());
        QCOMPARE(params().GetCompanyName(), "Ferretería Sol");
    }

    void theLogoMustExist()
    {
        GetAppOptions().SetPathLinkedFile(company->path("Linked"));
        set("soLogo", "logo.png");
        QVERIFY(!params().Post());
        QVERIFY(params().GetImagesFolder().endsWith("/Empresa/Images"));
        QVERIFY(ForceFolders(params().GetImagesFolder()));
        writeFile(JoinPath(params().GetImagesFolder(), "logo.png"), "x");
        QVERIFY(params().Post());
    }

    void theAccountingFolderIsTheNewestYearOfThisWorkstation()
    {
        const QDir books(company->path("Books"));
        company->setParameter("cpRepDossier", books.filePath("Libros.dat"));
        QCOMPARE(company->select("SELECT soWks FROM Societe WHERE soField='cpRepDossier'"),
                 GetComputerNameText());
        QCOMPARE(params().GetAccountingFolder(), "");
        books.mkpath(".");
        QCOMPARE(params().GetAccountingFolder(), books.path() + '/');
        books.mkdir("Compta.old");
        QCOMPARE(params().GetAccountingFolder(), "");
        books.mkdir("Compta.2");
        books.mkdir("Compta.12");
        QCOMPARE(params().GetAccountingFolder(), books.filePath("Compta.12"));
    }
};

TARVOS_TEST(ProductParametersTest)
#include "ProductParametersTest.moc"
