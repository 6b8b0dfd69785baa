#include "platform/files/MisnamedFiles.h"

#include "platform/files/CodePage.h"

#include <QDir>

namespace fs = std::filesystem;

QList<MisnamedFile> misnamedIn(const QString &folder)
{
    QList<MisnamedFile> files;
    std::error_code failure;
    for (fs::directory_iterator entry(folder.toStdU16String(), failure), end; !failure && entry != end;
         entry.increment(failure)) {
        const std::string name = entry->path().filename();
        if (!isUtf8(name))
            files << MisnamedFile{entry->path(), QDir(folder).filePath(decodeText(name))};
    }
    return files;
}
