#include "business/company/ProductParameters.h"
#include "controls/pickers/PictureView.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/Options.h"
#include "maintenance/Registration.h"
#include "maintenance/company/ReferenceData.h"
#include "maintenance/wizards/ProductNewCompanyWizard.h"
#include "platform/files/Files.h"
#include "screens/windows/RecordForm.h"
#include "tests/business/ProductCompany.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QDir>
#include <QProcess>
#include <QPushButton>
#include <QRadioButton>

namespace {

using enum WizardButton;

class StubbornWindow : public TfrmNavigator {
public:
    static constexpr int FormId = 900;
    bool CanClose() const override { return false; }
};

/// A user who has one company open, and makes another in the folder "Nuevas".
struct Founder : ProductCompany {
    Founder()
    {
        registerMaintenance();
        declareReferenceData(adds);
        GetAppOptions().SetPathData(path("Nuevas"));
        GetAppOptions().SetPathLinkedFile(path("Enlazados"));
    }

    /// `steps` begin on the page of the name.
    bool runWizard(const std::function<void()> &steps)
    {
        desk.inDialog([&] {
            desk.picture("new-PageStart");
            click(Next);
            click(Next);
            steps();
            click(wizard().Closing() ? Finish : Cancel);
        });
        return ShowNewFileWizard(adds);
    }
    TEWizard &wizard() const { return desk.front<TfrmWizard>().wizard(); }
    QString page() const { return wizard().ActivePage()->objectName(); }
    void click(WizardButton kind)
    {
        QPushButton &button = wizard().button(kind);
        CHECK_INVARIANT(button.isEnabled());
        const bool closes = kind == Cancel || wizard().Closing();
        if (!closes)
            desk.picture("new-" + page());
        QTest::keyClick(&button, Qt::Key_Space);
        if (!closes)
            desk.settle();
    }
    QStringList files() const { return QDir(path("Nuevas")).entryList(QDir::Files); }
    QString setting(const QString &name) const
    {
        return select("SELECT soValue FROM Societe WHERE soField='" + name + "'");
    }

    TDatabaseAdds adds;
    Desk desk;
};

} // namespace

class NewCompanyTest : public QObject {
    Q_OBJECT
public:
    /// Makes the company "Sol" in that folder, and waits to be killed when it has its tables.
    static int child(const QStringList &arguments)
    {
        Founder user;
        GetAppOptions().SetPathData(arguments[0]);
        const auto hang = [](auto &, auto, auto &) {
            QTextStream(stdout) << "half" << Qt::endl;
            return QTextStream(stdin).readLine().isEmpty();
        };
        user.adds.Items = {{"Lento", "Esperando", true, hang}};
        return user.runWizard([&] {
            user.desk.type("Sol");
            user.click(Finish);
        });
    }

private slots:
    void init() { scriptedPrompts().reset(); }

    void aNameIsEnough()
    {
        Founder user;
        QVERIFY(user.runWizard([&] {
            user.desk.type(" Café Niño & Cía ");
            user.click(Finish);
            QVERIFY(user.desk.control("pnlRates").isVisible());
            user.desk.picture("new-done");
        }));
        QCOMPARE(scriptedPrompts().takeShown(), {});
        QCOMPARE(user.db().FileName(), user.path("Nuevas/CafeNinoCia.egd"));
        QCOMPARE(user.select("SELECT soField,soValue FROM Societe WHERE soField LIKE 'so%' ORDER BY soField"),
                 "soCapital,0|soIRPF,0|soNom,Café Niño & Cía|sopaID,ES|soPays,España");
        QCOMPARE(GetAppParamsVy().text("soNom"), "Café Niño & Cía");
        QCOMPARE(user.select("SELECT COUNT(*) FROM Banque"), "0");
        QCOMPARE(user.select("SELECT COUNT(*) FROM Pays"), "249");
        QCOMPARE(user.select("SELECT COUNT(DISTINCT dpID) FROM CodePost JOIN Departement ON cpdpID=dpID"),
                 "52");
        QCOMPARE(
            user.select(
                "SELECT cpVille,dpDep FROM CodePost JOIN Departement ON cpdpID=dpID WHERE cpCode='26001'"),
            "Logroño,La Rioja");
    }

    void everyPageIsWritten()
    {
        Founder user;
        Desk &desk = user.desk;
        user.adds.Items.prepend({"Roto", "Fallando", true, [](auto &, auto, auto &) { return false; }});
        QVERIFY(user.runWizard([&] {
            desk.type("Sol");
            user.click(Next);
            desk.type("\t "); // no countries
            user.click(Next);
            desk.type("Mayor, 1\n\n28001\nMadrid\n");
            user.click(Next);
            desk.type("1234\t\tTomo 3\t3005,06\t15\t");
            user.click(Next);
            QCOMPARE(user.page(), "PageInfoSoc");
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);
            desk.fill({{"edtsoSiret", "12345678Z"}});
            user.click(Next);
            desk.type("Caja\t2100\t0418\t00\t0200051332\t001\t");
            scriptedPrompts().answers = {Answer::No};
            user.click(Next);
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);
            QVERIFY(LoadResBitmap(PictureName::WNew256).save(user.path("Enlazados/sol.png")));
            desk.control<TEPictureView>("imgLogo").SetFileName("sol.png");
            qputenv("SANE_CONFIG_DIR", QDir::homePath().toUtf8());
            desk.inDialog([&] { QVERIFY(desk.offers("actImageResize")); });
            desk.press(Qt::Key_Insert, Qt::ControlModifier);
            desk.picture("new-logo");
            user.click(Next);
            user.click(Finish);
            desk.picture("new-done-with-failure");
        }));
        QCOMPARE(scriptedPrompts().takeShown(), {});
        QCOMPARE(user.select("SELECT soValue FROM Societe WHERE soField LIKE 'so%' ORDER BY soField"),
                 "Mayor, 1|3005.06|28001|15|sol.png|Sol|ES|España|Tomo 3|12345678Z|Madrid");
        QCOMPARE(
            user.select("SELECT bqID,bqNom,bqAgenceRIB,bqGuichetRIB,bqCleRIB,bqCpteRIB,bqSuffixe FROM Banque "
                        "WHERE bqPrincipale<>0"),
            "01,Caja,2100,0418,00,0200051332,001");
        QCOMPARE(user.select("SELECT paID,paPays FROM Pays"), "ES,España");
        QCOMPARE(user.select("SELECT COUNT(*) FROM Departement"), "52");
        QVERIFY(QFile::exists(GetAppParams().GetImagesFolder() + "/sol.png"));
    }

    void refusesNamesThatCannotBeUsed()
    {
        Founder user;
        ForceFolders(user.path("Nuevas"));
        writeFile(user.path("Nuevas/LUNA.mdb"), "ajena");
        writeFile(user.path("Nuevas/Mar.egd"), "ajena");
        QVERIFY(!user.runWizard([&] {
            for (const QString name : {" ", "&?!", "Luna", "Mar"}) {
                user.desk.fill({{"edtSociete", name}});
                user.click(Finish);
                QCOMPARE(scriptedPrompts().takeShown().size(), 1);
                QCOMPARE(user.page(), "PageSociete");
                QCOMPARE(user.desk.focused(), "edtSociete");
            }
        }));
        QCOMPARE(user.files(), QStringList({"LUNA.mdb", "Mar.egd"}));
        QVERIFY(user.db().GetConnected());
    }

    void aFailedCreationLeavesNothing()
    {
        Founder user;
        const auto breakIt = [](TAppDatabase &database, auto, auto &) {
            return database.ExecSQL("DROP TABLE Pays");
        };
        user.adds.Items = {{"Roto", "Rompiendo", true, breakIt}};
        QVERIFY(!user.runWizard([&] {
            user.desk.type("Sol");
            user.click(Finish);
            user.desk.picture("new-failed");
        }));
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QCOMPARE(user.files(), {});
        QCOMPARE(user.setting("soNom"), "Ferretería Sol");
    }

    void aKilledCreationIsSimplyDoneAgain()
    {
        Founder user;
        const auto child = startChild({user.path("Nuevas")});
        QVERIFY(child->waitForReadyRead(-1));
        QCOMPARE(child->readLine(), "half\n");
        child->kill();
        QVERIFY(child->waitForFinished(-1));

        QVERIFY(user.runWizard([&] {
            user.desk.type("Sol");
            user.click(Finish);
        }));
        QCOMPARE(scriptedPrompts().takeShown(), {});
        QCOMPARE(user.select("SELECT COUNT(*) FROM Pays"), "249");
        QCOMPARE(user.files().filter(".tmp"), {});
    }

    void aWindowThatStaysStopsFinish()
    {
        Founder user;
        RegisterNavigatorClass<StubbornWindow>();
        user.desk.open(StubbornWindow::FormId);
        QVERIFY(!user.runWizard([&] {
            user.desk.type("Sol");
            user.click(Finish);
            QVERIFY(user.db().GetConnected() && !user.wizard().Closing());
        }));
        QCOMPARE(user.files(), {});
    }

    void aCompanyFileIsReplacedOnlyOnceItsDatabaseOpens()
    {
        Founder user;
        const QString companyFile = user.path("Nuevas/Vieja.egd"), database = user.path("Nuevas/Vieja.mdb");
        ForceFolders(user.path("Nuevas"));
        const auto attach = [&] {
            return user.runWizard([&] {
                user.desk.control<QRadioButton>("radExisting").click();
                user.click(Next);
                user.click(Back);
                QCOMPARE(user.desk.focused(), "cboExisting");
                user.click(Finish);
            });
        };
        QVERIFY(!attach());
        QCOMPARE(scriptedPrompts().takeShown(), {"No se ha podido abrir la base de datos."});

        writeFile(companyFile, "anterior");
        writeFile(database, "This is no database, but it is somebody's file.");
        QVERIFY(!attach());
        QCOMPARE(readFile(companyFile), "anterior");
        QCOMPARE(user.db().FileName(), user.fileName());

        QVERIFY(QFile::remove(database) && QFile::copy(user.databaseFile(), database));
        QVERIFY(attach());
        QCOMPARE(user.db().DatabaseName(), database);
        QCOMPARE(user.setting("soNom"), "Ferretería Sol");
    }
};

TARVOS_TEST(NewCompanyTest)
#include "NewCompanyTest.moc"
