// Makes the demo company from a script of records (company.txt tells its form). Every record goes through its
// business object, so the demo holds nothing that a user couldn't have typed.

#include "business/AppObjRegistry.h"
#include "business/AppParams.h"
#include "business/Registration.h"
#include "documents/AppObjDBVyPceVte.h"
#include "documents/Registration.h"
#include "foundation/AppDBADO.h"
#include "foundation/Registration.h"
#include "main_window/DemoCompany.h"
#include "maintenance/ReferenceData.h"
#include "platform/Clock.h"
#include "platform/Files.h"
#include "platform/Prompts.h"
#include "platform/Translation.h"
#include "settlements/AppObjDBVyReglement.h"
#include "settlements/Registration.h"

#include <QDir>
#include <QGuiApplication>
#include <QTemporaryDir>

namespace {

using Record = QList<std::pair<QString, QString>>;

/// Logs all but what merely informs, such as the number of each document.
class BuildPrompts : public Prompts {
    Answer show(const Message &message) override
    {
        return message.kind == MessageKind::Information ? Answer::Ok : Prompts::show(message);
    }
};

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

QVariant valueOf(const QString &text)
{
    if (text.startsWith("today"))
        return toValue(today().addDays(text.mid(5).toInt()));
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

/// "3 NAIL, 1 SAW"
void addLines(TVyPce &document, const QString &lines)
{
    for (const QString &item : lines.split(", ")) {
        TVyNodePce &line = *document.appendLine();
        line.SetValue(document.pl().arID, item.section(' ', 1));
        line.SetValue(document.pl().Qte, item.section(' ', 0, 0).toDouble());
    }
}

void payInFull(TVyPce &document, const QVariant &date)
{
    const bool isPurchase = !document.IsVente();
    const auto dueDates = GetAppDatabase().rows(
        "SELECT ehID, ehMontant FROM Echeance WHERE ehIDDoc=? AND ehType=?", {document.key(), isPurchase});
    Currency total;
    for (const QVariantList &dueDate : dueDates)
        total += valueAs<Currency>(dueDate[1]);

    using Payment = std::unique_ptr<TReglement>;
    const Payment payment =
        isPurchase ? Payment(create<TVyReglementFournisseur>()) : create<TVyReglementClient>();
    require(payment->Append(), "No payment was started");
    payment->field("rgTiersID").SetValue(document.field(document.MapFieldEnt("veTiersID")).GetAsString());
    payment->field("rgDate").SetValue(date);
    payment->field("rgTypeReg").SetAsString("VRT");
    payment->field("rgMontant").SetAsCurrency(total);
    for (const QVariantList &dueDate : dueDates)
        require(payment->GetEcheancier().AutoAllocate(valueAs<int>(dueDate[0])), "A due date stayed open");
    post(*payment);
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
    auto *document = dynamic_cast<TVyPce *>(object.get());
    require(object->Append(), "No record was started");
    QVariant paidOn;
    for (const auto &[name, text] : record) {
        if (document && name == "lines")
            addLines(*document, text);
        else if (document && name == "paid")
            paidOn = valueOf(text);
        else
            fill(object->field(document ? document->MapFieldEnt(name) : name), text);
    }
    post(*object);
    if (paidOn.isValid())
        payInFull(*document, paidOn);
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
    database.transaction([&] { runScript(script); });
    FreeAppDatabase();

    // Without a folder in the company file, the database is found wherever the two are copied.
    ForceFolders(folderOf(shipped));
    writeFile(withExtension(shipped, ".mdb"), readFile(withExtension(file, ".mdb")));
    writeFile(shipped, readFile(file).replace(QDir::toNativeSeparators(workFolder + '/').toUtf8(), ""));
}

} // namespace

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
