#include "webshop/upload/UploadArchive.h"

#include "maintenance/zip/SpannedZip.h"
#include "maintenance/zip/Zip.h"
#include "platform/files/Files.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QtEndian>

namespace {

/// The platform wants "made by 2.0", and the library always writes its own version.
void declareVersion2(const QString &archive)
{
    // Of an entry of the directory: its fixed part, and where that tells the lengths of the rest.
    constexpr qsizetype FixedSize = 46, MadeBy = 4, Lengths[] = {28, 30, 32};
    constexpr char Version = 20;

    const std::optional<ZipEnd> end = readZipEnd(archive);
    QFile file(archive);
    if (!end || !file.open(QIODevice::ReadWrite) || !file.seek(end->directoryOffset))
        throw writeFailure(archive, file.errorString());
    QByteArray directory = file.read(end->directorySize);
    for (qsizetype entry = 0; entry + FixedSize <= directory.size();) {
        directory[entry + MadeBy] = Version;
        const char *fixed = directory.constData() + entry;
        entry += FixedSize;
        for (const qsizetype place : Lengths)
            entry += qFromLittleEndian<quint16>(fixed + place);
    }
    if (!file.seek(end->directoryOffset) || file.write(directory) != end->directorySize || !file.flush())
        throw writeFailure(archive, file.errorString());
}

} // namespace

QString uploadArchiveName(const QString &siteName, const QDateTime &moment)
{
    static const QRegularExpression ofPaths(R"([/\\:\x00-\x1f])");
    return QString(siteName).replace(ofPaths, "_") + moment.toString("yyyyMMddHHmmss'0'zzz") + ".zip";
}

void writeUploadArchive(const QString &archive, const QString &dataFile, const QList<ShopPicture> &pictures,
                        const StepProgress &progress)
{
    QMap<QString, QString> files;
    for (const ShopPicture &picture : pictures) {
        const QString name = pictureNameInShop(picture.name.toLower());
        if (!picture.file.isEmpty() && !pathInside(".", name).isEmpty())
            files[name] = picture.file;
    }
    files[DataFileName] = dataFile;

    QList<ZipItem> items;
    QList<qint64> starts{0};
    for (const auto &[name, file] : files.asKeyValueRange()) {
        items << ZipItem{file, name};
        starts << starts.last() + QFileInfo(file).size();
    }
    writeZip(archive, items, {},
             [&](qsizetype index, qint64 bytes) { progress(starts[index] + bytes, starts.last()); });
    declareVersion2(archive);
}
