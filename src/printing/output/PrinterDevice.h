#pragma once

#include "reports/page/Devices.h"

class QPrinter;
class QWidget;

/// Sends nothing before the last page is there, so a report that fails wastes no paper. It honours the
/// printer's range of pages and its copies; each page keeps the paper of its model.
class PrinterDevice : public ReportDevice {
public:
    explicit PrinterDevice(QPrinter &printer) : printer_(printer) {}

    bool isUsable() const override;
    void addPage(const ReportPage &page) override { pages_.addPage(page); }
    void finish() override;
    void abandon() noexcept override { pages_.clear(); }

private:
    QList<int> pagesInOrder() const;

    QPrinter &printer_;
    PageStore pages_;
};

/// Lets the user set up the printer; false when he cancels. It is the desktop's dialog unless replaced.
std::function<bool(QPrinter &printer, QWidget *parent)> &printerChooser();
