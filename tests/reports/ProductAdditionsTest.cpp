#include "reports/script/ProductAdditions.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "reports/Registration.h"
#include "tests/business/ProductCompany.h"
#include "tests/reports/ReportFixture.h"
#include "tests/support/Test.h"

#include <QImage>

class ProductAdditionsTest : public QObject {
    Q_OBJECT

    /// What a variable with that expression prints; when the job fails, what the user is told.
    QString printed(const QString &expression, const QList<ViewField> &ofParameters = {})
    {
        CallbackPipeline company;
        CallbackPipeline criteria;
        PrepareCompanyPipeline(company);
        PreparePeriodPipeline(criteria);
        criteria.OnGetFieldValue = [](const QString &name, int) { return name == "CPDu" ? "28001" : ""; };
        TEpReport report;
        report.Pipelines = {&company, &criteria};
        put<TEpVariable>(report.addBand(Printed::BandKind::Detail, 5'000), "Valor").OnCalc =
            "return " + expression;
        if (!ofParameters.isEmpty()) {
            auto &view = report.add<ReportDataView>("Parameters");
            view.Tables = {{"Societe"}};
            view.Fields = ofParameters;
        }
        report.loadText(report.saveText());
        PrintedPages pages;
        return report.Print(pages) ? pages.texts() : "failed: " + scriptedPrompts().takeShown().join('|');
    }

    std::optional<ProductCompany> company_;

private slots:
    void initTestCase()
    {
        registerReports();
        company_.emplace();
        company_->insert("ModeReg", {{"mrID", "O'N"}, {"mrLibelle", "A convenir"}});
        company_->setParameter("soSitePassword", QString("secreto"));
        company_->setParameter("soEtatDev10", QString(45, 'x'));
    }
    void cleanupTestCase() { company_.reset(); }

    void functionsAndPipelines_data()
    {
        QTest::addColumn<QString>("expression");
        QTest::addColumn<QString>("text");
        const auto row = [](const char *expression, const QString &text) {
            QTest::newRow(expression) << expression << text;
        };
        row("[63, 44, 54, 99, 'x'].map(kind => GetNomDoc(kind)).join()",
            "Factura rectificativa,Salida de almacén,Albarán de recepción,,Documento desconocido");
        row("GetModeReglement(\"O'N\") + GetModeReglement('none')", "A convenir");
        row("GetEtatDevis(0) + GetEtatDevis(10) + GetEtatDevis(11)", QString(45, 'x'));
        row("GetProvince('28001')", "Madrid");
        row("GetMontantEnLettre(1234.56)", " mil doscientos treinta y cuatro Euros con cincuenta y seis ");
        row("GetMontantEnLettreIso(2, 'eur') + GetMontantEnLettreIso(2, 'USD')", "dos Eurosdos coma");
        row("GetIBAN('ES9121000418450200051332')", "ES91 2100 0418 4502 0005 1332");
        row("GetRIB_BE('539007547034')", "539-0075470-34");
        row("[GetJourDeLaSemaine(1), GetFrequence(3), GetFrequence(5), GetFrequence(null)].join()",
            "domingo,Trimestral,,");
        row("[GetChoixJour(2), GetChoixMois(2), GetTypeCompta('c'), GetTypeCompta('?')].join()",
            "segundo,segundo mes,Intracomunitario,");
        row("[GetPaiementPar('CHQ'), GetPaiementLe('FM'), GetPaiementLe('CHQ')].join()",
            "Cheque,Fin de mes,");
        row("Empresa['soEtatDev10']", QString(45, 'x'));
        row("Criterios['Desde código postal'] + Criterios['EchToutes']", "28001");
    }
    void functionsAndPipelines()
    {
        QFETCH(QString, expression);
        QTEST(printed(expression), "text");
    }

    void anAmountTooLargeForWordsFailsTheJob()
    {
        const QString result = printed("GetMontantEnLettre(1e9)");
        QVERIFY2(result.startsWith("failed") && result.contains("Valor: OnCalc: línea 1: NumWords"),
                 qPrintable(result));
    }

    void passwordsAreOutOfReach()
    {
        QVERIFY(printed("Empresa['soSitePassword']").contains("no tiene ningún campo"));
        QVERIFY(printed("1", {{"soValue"}}).contains("confidencial"));
        QCOMPARE(GetParamText("soSitePassword"), "");
    }

    void onlyAPictureKeepsItsName()
    {
        const QString picture = company_->path("plano.png");
        QVERIFY(QImage(2, 2, QImage::Format_Mono).save(picture));
        QCOMPARE(printed("GetDocAssocieImageName('" + picture + "')"), picture);
        writeFile(picture, readFile(picture).left(20));
        QCOMPARE(printed("GetDocAssocieImageName('" + picture + "')"), "");
    }

    void theUsersModelsAreListedFirst()
    {
        const QDir folder(GetAppOptions().PathReport() + "/Ventas/Facturas");
        QVERIFY(folder.mkpath("."));
        for (const char *name : {"B.rtm", "A.RTM", "B.rtu", "Form.ini"})
            writeFile(folder.filePath(name), "");
        QCOMPARE(reportModelsIn("Ventas\\facturas"),
                 QStringList({folder.filePath("B.rtu"), folder.filePath("A.RTM"), folder.filePath("B.rtm")}));
    }
};

TARVOS_TEST(ProductAdditionsTest)
#include "ProductAdditionsTest.moc"
