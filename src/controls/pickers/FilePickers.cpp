#include "controls/pickers/FilePickers.h"

#include "controls/pickers/SystemLists.h"
#include "foundation/installation/Paths.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QDir>
#include <QKeyEvent>

namespace {

TFileType attributesOf(const QFileInfo &file)
{
    TFileType attributes = file.isDir() ? ftDirectory : file.isFile() ? ftArchive : ftSystem;
    return attributes.setFlag(ftReadOnly, !file.isWritable()).setFlag(ftHidden, file.isHidden());
}

QFileInfoList filesOf(const QDir &folder, const QString &masks, TFileType type)
{
    QDir::Filters filters = QDir::Files | QDir::NoDotAndDotDot;
    filters.setFlag(QDir::Dirs, type.testFlag(ftDirectory));
    filters.setFlag(QDir::Hidden, type.testFlag(ftHidden));
    filters.setFlag(QDir::System, type.testFlag(ftSystem));

    QFileInfoList files;
    QSet<QString> seen;
    for (const QString &mask : masks.split(';', Qt::SkipEmptyParts)) {
        const QString pattern = mask.trimmed() == "*.*" ? "*" : mask.trimmed();
        for (const QFileInfo &file :
             folder.entryInfoList({pattern}, filters, QDir::Name | QDir::IgnoreCase)) {
            if ((type.testFlag(ftNormal) || (attributesOf(file) & type)) && !seen.contains(file.fileName()))
                files << file;
            seen << file.fileName();
        }
    }
    return files;
}

} // namespace

TEComboBoxFile::TEComboBoxFile(QWidget *parent) : TEImageEdit(parent)
{
    SetImages([](int position) { return TESysImageList::shared().icon(position); });
}

void TEComboBoxFile::listFiles()
{
    constexpr int ManyFiles = 50;

    built_ = true;
    ClearItems();
    if (emptyLineFirst_)
        AddItem({}, " ");
    const QFileInfoList files = filesOf(QDir(findIgnoringCase(directory_)), mask_, fileType_);
    std::optional<BusyCursor> busy;
    if (files.size() > ManyFiles)
        busy.emplace();
    for (const QFileInfo &file : files) {
        const QString path = file.absoluteFilePath();
        AddItem(path, captionOf(file), pictureOf(path));
    }
}

QString TEComboBoxFile::listed(const QString &path) const
{
    const int exact = findData(path);
    return itemData(exact >= 0 ? exact : findData(path, Qt::UserRole, Qt::MatchFixedString)).toString();
}

void TEComboBoxFile::BuildList()
{
    listFiles();
    TEImageEdit::SetValue(listed(Value()));
}

void TEComboBoxFile::SetValue(const QVariant &value)
{
    const QString path = shownText(value).replace('\\', '/');
    if (path.isEmpty() || findData(path) >= 0)
        return TEImageEdit::SetValue(path);

    const qsizetype nameStart = path.lastIndexOf('/') + 1;
    const QString name = path.mid(nameStart);
    const bool isMask = name.contains('*') || name.contains('?');
    if (nameStart > 0)
        directory_ = QDir::cleanPath(path.left(nameStart));
    if (isMask)
        mask_ = name;
    listFiles();
    const QDir folder(findIgnoringCase(directory_));
    TEImageEdit::SetValue(listed(isMask || name.isEmpty() ? Value() : folder.absoluteFilePath(name)));
}

int TEComboBoxFile::pictureOf(const QString &path) const
{
    return GetSysImageIndex(TESysImageList::shared(), path);
}

QString TEComboBoxFile::captionOf(const QFileInfo &file) const
{
    return showExtension_ ? file.fileName() : file.completeBaseName();
}

void TEComboBoxFile::showEvent(QShowEvent *event)
{
    TEImageEdit::showEvent(event);
    BuildList();
}

void TEComboBoxFile::keyPressEvent(QKeyEvent *event)
{
    if (AllowClearKey && (event->key() == Qt::Key_Delete || event->key() == Qt::Key_Backspace))
        SetValue({});
    else
        TEImageEdit::keyPressEvent(event);
}

TEComboBoxReport::TEComboBoxReport(QWidget *parent) : TEComboBoxFile(parent)
{
    SetImages(documentPicture);
}

void TEComboBoxReport::SetExtensionStd(const QString &extension)
{
    extensionStd_ = extension;
    updateMask();
}

void TEComboBoxReport::SetExtensionSys(const QString &extension)
{
    extensionSys_ = extension;
    updateMask();
}

void TEComboBoxReport::updateMask()
{
    QStringList masks;
    for (const QString &extension : {extensionStd_, extensionSys_}) {
        if (!extension.isEmpty())
            masks << "*." + extension;
    }
    SetMask(masks.isEmpty() ? "*.*" : masks.join(';'));
}

void TEComboBoxReport::SetReportPath(const QString &path)
{
    reportPath_ = path;
    SetDirectory(JoinPath(reportPath_, category_));
}

void TEComboBoxReport::SetCategory(const QString &category)
{
    category_ = category;
    SetDirectory(JoinPath(reportPath_, category_));
}

bool TEComboBoxReport::IsSystemReport(const QString &path) const
{
    return (path.isEmpty() ? Value() : path).endsWith('.' + extensionSys_, Qt::CaseInsensitive);
}

int TEComboBoxReport::pictureOf(const QString &path) const
{
    return IsSystemReport(path) ? DocumentPicture::DocSys : DocumentPicture::DocStd;
}

QString TEComboBoxReport::captionOf(const QFileInfo &file) const
{
    const QString name = TEComboBoxFile::captionOf(file);
    const bool hasNamesake =
        IsSystemReport(file.filePath()) && file.dir().exists(file.completeBaseName() + '.' + extensionStd_);
    return hasNamesake ? Format(tr("%s (modèle d'origine)"), name) : name;
}
