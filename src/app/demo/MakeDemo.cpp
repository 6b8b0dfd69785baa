// Makes the demo company from a script of records (company.txt tells its form). Every record goes through its
// business object, so the demo holds nothing that a user couldn't have typed.

#include "app/demo/Records.h"
#include "business/Registration.h"
#include "business/company/Parameters.h"
#include "business/objects/ObjectRegistry.h"
#include "documents/Registration.h"
#include "documents/articles/Article.h"
#include "foundation/Registration.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/OwnCompanies.h"
#include "maintenance/company/ReferenceData.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "settlements/Registration.h"

#include <QGuiApplication>
#include <QTemporaryDir>

namespace {

/// Logs all but what merely informs, such as the number of each document.
class BuildPrompts : public Prompts {
    Answer show(const Message &message) override
    {
        return message.kind == MessageKind::Information ? Answer::Ok : Prompts::show(message);
    }
};

QVariant valueOf(const QString &text)
{
    if (text == "yes" || text == "no")
        return text == "yes";
    return text.contains('.') && text.toDouble() != 0 ? QVariant(text.toDouble()) : text;
}

void fill(TAppObjField &field, const QString &text)
{
    const QVariant value = valueOf(text);
    field.SetValue(value);
    require(value.typeId() != QMetaType::QString || field.GetAsString().size() >= text.size(),
            text + " is too long");
}

/// "ACME A-17 2.50, BETA B/4 2.65": supplier, his reference and his price. The first is the usual one.
void addTariffs(TVyTreeListFrn &tariffs, const QString &text)
{
    int index = 0;
    for (const QString &item : text.split(", ")) {
        TVyNodeFrn &row = *tariffs.Item(index++);
        row.SetValue(tariffs.Columns.atfoID, item.section(' ', 0, 0));
        require(row.hasSupplier(), item + " names no supplier");
        row.SetValue(tariffs.Columns.atRefFrn, item.section(' ', 1, 1));
        row.SetValue(tariffs.Columns.atPaPublic, item.section(' ', 2).toDouble());
    }
}

std::unique_ptr<TAppObjData> createObject(const QString &className)
{
    for (const ObjDataClass *type : GetObjDataClassList()) {
        if (type->name == className)
            return type->create(nullptr);
    }
    throw Error("No class is called " + className);
}

void addRecord(const QString &className, const Record &record)
{
    const auto object = createObject(className);
    auto *article = dynamic_cast<TVyArticle *>(object.get());
    require(object->Append(), "No record was started");
    for (const auto &[name, text] : record) {
        if (article && name == "tariffs")
            addTariffs(article->Tariffs(), text);
        else
            fill(object->field(name), text);
    }
    post(*object);
}

void setParameters(const Record &record)
{
    TAppParams &params = GetAppParams();
    require(params.Edit(), "The parameters can't be changed");
    for (const auto &[name, text] : record)
        fill(params.field(name), text);
    post(params);
}

Record recordOf(const QStringList &names, const QStringList &cells)
{
    require(cells.size() <= names.size(), "There are more values than names");
    Record record;
    for (qsizetype n = 0; n < cells.size(); ++n) {
        if (const QString text = cells[n].trimmed(); !text.isEmpty())
            record.emplaceBack(names[n].trimmed(), text);
    }
    return record;
}

void runScript(const QString &fileName)
{
    QString className;
    QStringList names;
    int number = 0;
    for (const QString &line : QString::fromUtf8(readFile(fileName)).split('\n')) {
        ++number;
        if (line.trimmed().isEmpty() || line.startsWith('#'))
            continue;
        try {
            if (line.startsWith('[')) {
                className = line.mid(1).section(']', 0, 0);
                names.clear();
            } else if (names.isEmpty()) {
                names = line.split('|');
            } else if (className == "Parameters") {
                setParameters(recordOf(names, line.split('|')));
            } else if (className == "Diary") {
                addToDiary(recordOf(names, line.split('|')));
            } else {
                addRecord(className, recordOf(names, line.split('|')));
            }
        } catch (const Error &error) {
            throw Error(QString("%1:%2: error: %3").arg(fileName).arg(number).arg(error.message()));
        }
    }
}

void createEmptyCompany(const QString &fileName)
{
    auto &database = dynamic_cast<TAppDatabaseADO &>(GetAppDatabase());
    database.State = dbCreating;
    database.CheckVersion = false;
    database.SetFileName(fileName);
    database.SetDatabaseName(withExtension(fileName, ".mdb"));
    require(database.CreateDatabase() && database.Open() && database.UpgradeDatabase(ukNewFile),
            "The database was not made");
    database.SaveToFile();
    database.CheckDefaultData();
    for (const auto import : {ImportPays, ImportDepartements, ImportCodesPostaux})
        require(import(database, WindowId::None, {}), "The reference data were not imported");
    FreeAppDatabase();
}

void makeDemo(const QString &script, const QString &workFolder)
{
    const QString shipped = shippedDemoFile();
    const QString file = JoinPath(workFolder, fileNameOf(shipped));
    createEmptyCompany(file);

    TAppDatabase &database = GetAppDatabase();
    database.OnLogin = [](TAppDatabase &opened) { return opened.Login({"ADM"}, loTryGiven | loNoDialog); };
    require(database.Open(file), "The new company didn't open");
    database.execute("PRAGMA synchronous=OFF"); // a build that breaks off starts again anyway
    runScript(script);
    FreeAppDatabase();

    ForceFolders(folderOf(shipped));
    writeFile(withExtension(shipped, ".mdb"), readFile(withExtension(file, ".mdb")));
    writeFile(shipped, readFile(file));
}

} // namespace

void require(bool done, const QString &otherwise)
{
    if (!done)
        throw Error(otherwise);
}

void post(TAppObjData &object)
{
    const bool saved = object.Post();
    require(saved, object.ClassName() + " was not saved: " + object.GetErrors().text());
}

int main(int argc, char **argv)
{
    // Neither the developer's options nor his display have a part in it.
    const QTemporaryDir home;
    for (const char *name : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"})
        qputenv(name, home.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    BuildPrompts log;
    installPrompts(&log);

    const bool made = guarded([&] {
        installTranslations();
        registerFoundation();
        registerBusiness();
        registerSettlements();
        registerDocuments();
        makeDemo(QCoreApplication::arguments().value(1), home.path());
    });
    FreeAppDatabase();
    endProcessWideObjects();
    installPrompts(nullptr);
    return made ? EXIT_SUCCESS : EXIT_FAILURE;
}
