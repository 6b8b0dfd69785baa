#include "reports/Report.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/files/CodePage.h"
#include "platform/values/Format.h"
#include "reports/components/BarCode.h"
#include "reports/components/ChartComponents.h"
#include "reports/components/Containers.h"
#include "reports/components/CrossTab.h"
#include "reports/components/Memos.h"
#include "reports/components/RuledTable.h"
#include "reports/layout/ReportRun.h"
#include "reports/model/ModelNames.h"
#include "reports/page/Devices.h"
#include "reports/script/ReportFunctions.h"

#include <QMetaProperty>
#include <QScopedValueRollback>

namespace {

constexpr TextId NoPrinter{1217};

QList<PaletteItem> &palette()
{
    static QList<PaletteItem> items;
    return items;
}

template <class... Components>
void offer(const QString &page, int position)
{
    (registerObjectClass<Components>(), ...);
    (palette().append({page, position++, Components::staticMetaObject.className()}), ...);
}

void copyStoredProperties(const QObject &from, QObject &to)
{
    for (int i = 0; i < from.metaObject()->propertyCount(); ++i)
        if (const QMetaProperty property = from.metaObject()->property(i); property.isStored())
            property.write(&to, property.read(&from));
}

} // namespace

void RegisterReportItems()
{
    if (!palette().isEmpty())
        return;
    offer<TEpLabel, TEpMemo, TEpRichText, TEpSystemVariable, TEpVariable, TEpImage, TEpShape, TEpLine,
          TEpBarCode, TEpChart, TEpCheckBox, TEpTableau>("Standard Components", 0);
    offer<TRotatedLabel, TSimpleGrid>("Standard Components", 11);
    offer<TEpDBText, TEpDBMemo, TEpDBRichText, TEpDBCalc, TEpDBImage, TEpDBBarCode, TEpDPChart, TEpDBChart>(
        "Data Components", 0);
    offer<TEpDBCheckBox>("Data Components", 10);
    offer<TEpRegion, TEpSubReport, TEpCrossTab>("Advanced Components", 0);
    registerObjectClass<TEpReport>();
    registerObjectClass<BandedReport>();
    registerObjectClass<ReportGroup>();
    registerObjectClass<ReportBand>();
    registerObjectClass<ReportDataView>();
    registerGeneralReportFunctions();
}

const QList<PaletteItem> &reportPalette()
{
    RegisterReportItems();
    return palette();
}

QStringList reportModelsIn(const QString &category)
{
    const QDir folder(findIgnoringCase(JoinPath(GetAppOptions().PathReport(), category)));
    QStringList models;
    for (const QString &extension : {GetAppVars().ReportExtUser, GetAppVars().ReportExtSys})
        for (const QString &name : folder.entryList({"*." + extension}, QDir::Files))
            models << folder.absoluteFilePath(name);
    return models;
}

TEpReport::TEpReport()
{
    RegisterReportItems();
}

void TEpReport::LoadFromFile(const QString &path)
{
    clear();
    FileName = path;
    loadText(decodeText(readFile(path)));
}

void TEpReport::loadText(const QString &text)
{
    clear();
    try {
        const std::unique_ptr<QObject> read = readObjectText(text);
        if (!qobject_cast<TEpReport *>(read.get()))
            throw Error(tr("ce n'est pas un modèle d'impression."));
        copyStoredProperties(*read, *this);
        for (QObject *part : QObjectList(read->children()))
            part->setParent(this);
    } catch (const Error &error) {
        throw withModelName(
            Error(tr("Il est endommagé ou vient d'un autre programme. Choisissez-en un autre.") + '\n' +
                  error.message()));
    }
    if (DesignerDictionary)
        giveAliases(*this, *DesignerDictionary);
    rewriteNames(*this, NameForm::Shown);
}

void TEpReport::SaveToFile(const QString &path)
{
    writeFile(path, saveText().toUtf8());
    FileName = path;
}

QString TEpReport::saveText()
{
    numberDataViews(*this);
    const std::unique_ptr<TEpReport> stored = copy();
    rewriteNames(*stored, NameForm::Stored);
    return writeObjectText(*stored);
}

QString TEpReport::modelName() const
{
    return FileName.isEmpty() ? objectName() : QFileInfo(FileName).completeBaseName();
}

void TEpReport::print(ReportDevice &device, ReportEnvironment environment)
{
    CHECK_INVARIANT(!printing_);
    const QScopedValueRollback printing(printing_, true);
    cancelled_ = false;
    exportedFiles_.clear();
    if (!device.isUsable())
        throw Error(LoadText(NoPrinter));
    if (environment.documentName.isEmpty())
        environment.documentName = modelName();

    QScopeGuard unfinished([&device] { device.abandon(); });
    try {
        if (children().isEmpty())
            throw ModelError(*this, tr("le modèle est vide."));
        runReport(*copy(), environment, device, [this](int pages) {
            if (OnProgress)
                OnProgress(pages);
            if (cancelled_)
                throw EAbort();
        });
    } catch (const ModelError &error) {
        throw withModelName(error);
    }
    device.finish();
    unfinished.dismiss();
    exportedFiles_ = device.files();
}

bool TEpReport::Print(ReportDevice &device)
{
    return guarded([&] { print(device, ReportEnvironment::ofOpenCompany()); });
}

void TEpReport::DeleteExportedFiles() const
{
    for (const QString &file : exportedFiles_)
        QFile::remove(file);
}

QString TEpReport::place() const
{
    return "Report";
}

bool TEpReport::canHold(const QObject &object) const
{
    return qobject_cast<const ReportDataView *>(&object) || BandedReport::canHold(object);
}

void TEpReport::clear()
{
    qDeleteAll(QObjectList(children()));
    copyStoredProperties(TEpReport(), *this);
}

std::unique_ptr<TEpReport> TEpReport::copy() const
{
    auto copy = std::make_unique<TEpReport>();
    readObjectText(writeObjectText(*this), *copy);
    copy->setObjectName(objectName());
    copy->Pipelines = Pipelines;
    const QList<ReportDataView *> views = dataViews();
    for (qsizetype i = 0; i < views.size(); ++i)
        copy->dataViews()[i]->Restrictions = views[i]->Restrictions;
    return copy;
}

Error TEpReport::withModelName(const Error &error) const
{
    return Error(Format(tr("Erreur dans le modèle « %s ».\n%s"), modelName(), error.message()));
}
