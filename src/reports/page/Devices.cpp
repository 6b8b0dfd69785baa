#include "reports/page/Devices.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/values/Format.h"

#include <QImageWriter>
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>

#include <filesystem>

namespace {

[[noreturn]] void throwNotWritten(const QString &path, const QString &reason)
{
    throw Error(
        Format(tr("Impossible d'écrire les pages dans « %s ». %s"), QDir::toNativeSeparators(path), reason)
            .trimmed());
}

} // namespace

void PageStore::addPage(const ReportPage &page)
{
    const QByteArray bytes = packPage(page);
    const qint64 start = ends_.isEmpty() ? 0 : ends_.last();
    check((file_.isOpen() || file_.open()) && file_.seek(start) && file_.write(bytes) == bytes.size());
    ends_ << start + bytes.size();
    if (OnPage)
        OnPage();
}

ReportPage PageStore::page(int index)
{
    CHECK_INVARIANT(index >= 0 && index < pageCount());
    const qint64 start = ends_.value(index - 1);
    check(file_.seek(start));
    return unpackPage(file_.read(ends_[index] - start));
}

void PageStore::check(bool done) const
{
    if (!done)
        throwNotWritten(QDir::tempPath(), file_.errorString());
}

PdfDevice::PdfDevice(const QString &path, const QString &title) : path_(path), title_(title) {}

PdfDevice::~PdfDevice() = default;

void PdfDevice::addPage(const ReportPage &page)
{
    if (!writer_) {
        file_ = std::make_unique<AtomicFile>(path_);
        writer_ = std::make_unique<QPdfWriter>(file_.get());
        writer_->setResolution(Printed::DotsPerInch);
        writer_->setTitle(title_);
        writer_->setCreator(QCoreApplication::applicationName());
    }
    writer_->setPageLayout(
        {QPageSize(QSizeF(page.paper) / 1000, QPageSize::Millimeter), QPageLayout::Portrait, {}});
    if (!painter_)
        painter_ = std::make_unique<QPainter>(writer_.get());
    else if (!writer_->newPage())
        throwNotWritten(path_, file_->errorString());
    if (!painter_->isActive())
        throwNotWritten(path_, file_->errorString());
    paintPage(*painter_, page, PaperArea{0, 0, page.paper.width(), page.paper.height()}.inDots());
}

void PdfDevice::finish()
{
    CHECK_INVARIANT(painter_);
    painter_.reset();
    writer_.reset();
    std::exchange(file_, {})->finish();
    files_ = {QFileInfo(path_).absoluteFilePath()};
}

void PdfDevice::abandon() noexcept
{
    painter_.reset();
    writer_.reset();
    file_.reset();
    files_.clear();
}

QStringList PictureDevice::finalNames() const
{
    const QFileInfo file(path_);
    if (pages_.pageCount() == 1)
        return {file.absoluteFilePath()};
    QStringList names;
    for (int page = 1; page <= pages_.pageCount(); ++page)
        names << file.absoluteDir().filePath(
            Format("%s-%.4d.%s", file.completeBaseName(), page, file.suffix()));
    return names;
}

void PictureDevice::finish()
{
    const QStringList names = finalNames();
    QStringList existing;
    std::ranges::copy_if(names, std::back_inserter(existing),
                         [](const QString &name) { return QFile::exists(name); });
    if (!existing.isEmpty() && OnReplace && !OnReplace(existing))
        throw EAbort();

    // No picture takes its name before all are complete.
    const QTemporaryDir drafts(QFileInfo(path_).absoluteDir().filePath(".pages-XXXXXX"));
    if (!drafts.isValid())
        throwNotWritten(path_, drafts.errorString());
    for (int i = 0; i < names.size(); ++i) {
        AtomicFile draft(drafts.filePath(QString::number(i)));
        QImageWriter writer(&draft, QFileInfo(path_).suffix().toLower().toLatin1());
        writer.setQuality(writer.format().startsWith("jp") ? 90 : -1);
        writer.setCompression(writer.format().startsWith("tif") ? 1 : -1);
        if (!writer.write(pageImage(pages_.page(i), dotsPerInch_)))
            throwNotWritten(names[i], writer.errorString());
        draft.finish();
    }
    for (int i = 0; i < names.size(); ++i) {
        std::error_code failure;
        std::filesystem::rename(drafts.filePath(QString::number(i)).toStdU16String(),
                                names[i].toStdU16String(), failure);
        if (failure)
            throwNotWritten(names[i], QString::fromStdString(failure.message()));
        files_ << names[i];
    }
    pages_.clear();
}

void PictureDevice::abandon() noexcept
{
    pages_.clear();
    for (const QString &name : std::exchange(files_, {}))
        QFile::remove(name);
}
