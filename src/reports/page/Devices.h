#pragma once

#include "reports/page/ReportPage.h"

#include <QTemporaryFile>

#include <functional>
#include <memory>

class AtomicFile;
class QPdfWriter;

/// Takes the pages of one job: at least one `addPage`, then `finish`; or `abandon` at any point before
/// `finish` has returned. Failures throw.
class ReportDevice {
public:
    virtual ~ReportDevice() = default;

    /// False only for a printer that isn't there.
    virtual bool isUsable() const { return true; }
    virtual void addPage(const ReportPage &page) = 0;
    virtual void finish() {}
    /// The job failed or was cancelled: no file of it is left, and older files are untouched.
    virtual void abandon() noexcept {}
    /// The full names of the files of a finished job.
    virtual QStringList files() const { return {}; }
};

/// Keeps pages in a temporary file, for the preview. Those of an abandoned job stay.
class PageStore : public ReportDevice {
public:
    void addPage(const ReportPage &page) override;
    int pageCount() const { return int(ends_.size()); }
    /// Counted from 0.
    ReportPage page(int index);
    void clear() { ends_.clear(); }

    /// Called when a page has been added.
    std::function<void()> OnPage;

private:
    void check(bool done) const;

    QTemporaryFile file_;
    QList<qint64> ends_;
};

class PdfDevice : public ReportDevice {
public:
    explicit PdfDevice(const QString &path, const QString &title = {});
    ~PdfDevice() override;

    void addPage(const ReportPage &page) override;
    void finish() override;
    void abandon() noexcept override;
    QStringList files() const override { return files_; }

private:
    QString path_;
    QString title_;
    QStringList files_;
    std::unique_ptr<AtomicFile> file_;
    std::unique_ptr<QPdfWriter> writer_;
    std::unique_ptr<QPainter> painter_;
};

/// A picture for each page, in the format that the extension of `path` names. A single page is written to
/// `path`; several get their numbers before the extension.
class PictureDevice : public ReportDevice {
public:
    explicit PictureDevice(const QString &path, int dotsPerInch = 150)
        : path_(path), dotsPerInch_(dotsPerInch)
    {
    }

    void addPage(const ReportPage &page) override { pages_.addPage(page); }
    void finish() override;
    void abandon() noexcept override;
    QStringList files() const override { return files_; }

    /// Asked before anything is written, with those of the final names that exist; false cancels the job.
    std::function<bool(const QStringList &existing)> OnReplace;

private:
    QStringList finalNames() const;

    QString path_;
    int dotsPerInch_;
    PageStore pages_;
    QStringList files_;
};
