#pragma once

// The files that other programs open, and our own archive.

#include "reports/page/Devices.h"

/// Keeps the pages aside and writes its one file when the job is complete.
class FileDevice : public ReportDevice {
public:
    explicit FileDevice(const QString &path) : path_(path) {}

    void addPage(const ReportPage &page) override { pages_.addPage(page); }
    void finish() override;
    void abandon() noexcept override { pages_.clear(); }
    QStringList files() const override { return files_; }

protected:
    /// Leaves the complete file, or throws and leaves an older one as it was.
    virtual void write(const QString &path, PageStore &pages) = 0;

private:
    QString path_;
    PageStore pages_;
    QStringList files_;
};

/// One file with a table for each page and the pictures inside it.
class HtmlDevice : public FileDevice {
public:
    using FileDevice::FileDevice;

protected:
    void write(const QString &path, PageStore &pages) override;
};

/// A table for each page, on the paper of the report.
class RtfDevice : public FileDevice {
public:
    using FileDevice::FileDevice;

protected:
    void write(const QString &path, PageStore &pages) override;
};

/// The texts of all pages in the columns of the report's details; numbers and dates stay what they are.
class SpreadsheetDevice : public FileDevice {
public:
    /// The last two hold 8,192 rows; a longer report is refused.
    enum Kind { Xls, Wk1, Wq1 };

    SpreadsheetDevice(const QString &path, Kind kind) : FileDevice(path), kind_(kind) {}

protected:
    void write(const QString &path, PageStore &pages) override;

private:
    Kind kind_;
};

/// The pages as they are, for `readArchive`.
class ArchiveDevice : public FileDevice {
public:
    using FileDevice::FileDevice;

protected:
    void write(const QString &path, PageStore &pages) override;
};

/// Adds the pages of an archive to `pages`. Throws when the file is none, or is cut short.
void readArchive(const QString &path, PageStore &pages);
