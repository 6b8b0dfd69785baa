#include "reports/export/FileDevices.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/values/Format.h"

#include <QDataStream>
#include <QDir>

namespace {

constexpr QByteArrayView ArchiveMark = "Tarvos pages 1\n";

} // namespace

void FileDevice::finish()
{
    write(path_, pages_);
    files_ = {QFileInfo(path_).absoluteFilePath()};
    pages_.clear();
}

void ArchiveDevice::write(const QString &path, PageStore &pages)
{
    AtomicFile file(path);
    file.write(ArchiveMark.toByteArray());
    QDataStream stream(&file);
    stream << qint32(pages.pageCount());
    for (int i = 0; i < pages.pageCount(); ++i)
        stream << qCompress(packPage(pages.page(i)));
    file.finish();
}

void readArchive(const QString &path, PageStore &pages)
{
    const auto require = [&](bool sound) {
        if (!sound)
            throw Error(Format(tr("« %s » n'est pas une archive d'impression complète."),
                               QDir::toNativeSeparators(path)));
    };
    const QByteArray bytes = readFile(path);
    require(bytes.startsWith(ArchiveMark));
    QDataStream stream(bytes.mid(ArchiveMark.size()));
    qint32 count = 0;
    stream >> count;
    require(count > 0);
    for (int i = 0; i < count; ++i) {
        QByteArray packed;
        stream >> packed;
        require(stream.status() == QDataStream::Ok);
        pages.addPage(unpackPage(qUncompress(packed)));
    }
}
