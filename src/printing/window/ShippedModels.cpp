#include "printing/window/ShippedModels.h"

#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"

#include <QDirIterator>

QString shippedModelsFolder()
{
    return JoinPath(programFolder(), "Report");
}

void installShippedModels(const QString &category)
{
    const QDir shipped(shippedModelsFolder());
    QDirIterator models(shipped.filePath(category), {"*." + GetAppVars().ReportExtSys}, QDir::Files,
                        QDirIterator::Subdirectories);
    while (models.hasNext()) {
        const QFileInfo model = models.nextFileInfo();
        const QString name = shipped.relativeFilePath(model.filePath());
        const QDir folder(findIgnoringCase(JoinPath(GetAppOptions().PathReport(), folderOf(name))));
        const QFileInfo copy(findIgnoringCase(folder.filePath(model.fileName())));
        if (copy.exists() && copy.lastModified() >= model.lastModified())
            continue;
        ForceFolders(folder.path());
        writeFile(copy.filePath(), readFile(model.filePath()));
        // The copy carries the model's time, not its own, so that an update built before today still counts
        // as newer.
        if (QFile written(copy.filePath()); written.open(QIODevice::Append))
            written.setFileTime(model.lastModified(), QFileDevice::FileModificationTime);
    }
}
