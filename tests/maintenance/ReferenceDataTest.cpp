#include "maintenance/company/ReferenceData.h"

#include "foundation/installation/Paths.h"
#include "platform/files/Files.h"
#include "tests/business/ProductCompany.h"
#include "tests/support/Test.h"

namespace {

/// An empty company, a program folder whose files the test writes, and a window that hears the progress.
struct Import : ProductCompany {
    Import()
    {
        db().execute("DELETE FROM Departement");
        db().execute("DELETE FROM Pays");
        ForceFolders(path("New"));
        setProgramFile(path("Tarvos"));
        window.on<DatabaseAddProgress>([this](const auto &progress) { lastText = progress.text; });
    }
    ~Import() { setProgramFile({}); }

    bool run(decltype(ImportPays) *routine, const QString &name, const QByteArray &content)
    {
        writeFile(path("New/" + name), content);
        return routine(db(), window.id(), "Importando");
    }
    QString postCodes() const
    {
        return select("SELECT cpID,cpCode,cpVille,cpdpID,cppaID FROM CodePost ORDER BY cpID");
    }
    QString counter() const { return select("SELECT soValue FROM Societe WHERE soField='acCodePost'"); }

    Mailbox window;
    QString lastText;
};

} // namespace

class ReferenceDataTest : public QObject {
    Q_OBJECT
private slots:
    void eachImportBuildsOnTheEarlierOnes()
    {
        Import import;
        QVERIFY(import.run(ImportPays, "pays.txt", "ES;España\r\n\r\nFR; Francia \nES;Otra vez\nPT\n"));
        QCOMPARE(import.select("SELECT paID,paPays FROM Pays ORDER BY paID"), "ES,España|FR,Francia");
        QCOMPARE(import.lastText, "Importando 4/5 (líneas descartadas: 2)");

        QVERIFY(import.run(ImportDepartements, "departement.txt", "05;\xC1vila;920\r\n"));
        QCOMPARE(import.select("SELECT dpID,dpDep,dpIndic,dppaID FROM Departement"), "05,Ávila,920,ES");

        QVERIFY(import.run(ImportCodesPostaux, "cp.txt",
                           "\xEF\xBB\xBF"
                           "CP;Villa\n05001;Ávila\n56001;L'Isla \"Sur\""));
        QCOMPARE(import.postCodes(), "0,05001,Ávila,05,ES|1,56001,L'Isla \"Sur\",-,ES");
        QCOMPARE(import.lastText, "Importando 2/2");
        QCOMPARE(import.db().GetNextCounter("CodePost", "1"), "2");
    }

    void postCodesDoWithoutTheOthers()
    {
        Import import;
        QVERIFY(!ImportCodesPostaux(import.db(), WindowId::None, {}));
        QVERIFY(scriptedPrompts().takeShown().join("").contains("cp.txt"));
        QCOMPARE(import.counter(), "0");

        QVERIFY(import.run(ImportCodesPostaux, "cp.txt", "CP;Villa\r\n"));
        QVERIFY(import.run(ImportCodesPostaux, "cp.txt", ""));
        QCOMPARE(import.postCodes(), "");

        QVERIFY(import.run(ImportCodesPostaux, "cp.txt", "\r\nCP;Villa\r\n05001;Ávila\r\n"));
        QCOMPARE(import.postCodes(), "0,05001,Ávila,-,-");
        QCOMPARE(import.counter(), "1");
    }
};

TARVOS_TEST(ReferenceDataTest)
#include "ReferenceDataTest.moc"
