#include "printing/output/PrinterDevice.h"

#include "platform/Error.h"
#include "platform/Translation.h"

#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>

namespace {

QPageLayout layoutOf(const ReportPage &page)
{
    const bool lies = page.paper.width() > page.paper.height();
    const QSizeF upright = QSizeF(lies ? page.paper.transposed() : page.paper) / 1000;
    return {
        QPageSize(upright, QPageSize::Millimeter), lies ? QPageLayout::Landscape : QPageLayout::Portrait, {}};
}

} // namespace

bool PrinterDevice::isUsable() const
{
    return printer_.isValid();
}

QList<int> PrinterDevice::pagesInOrder() const
{
    const bool all = printer_.printRange() != QPrinter::PageRange || printer_.pageRanges().isEmpty();
    const int copies = printer_.supportsMultipleCopies() ? 1 : printer_.copyCount();
    QList<int> set;
    for (int index = 0; index < pages_.pageCount(); ++index)
        if (all || printer_.pageRanges().contains(index + 1))
            set += QList<int>(printer_.collateCopies() ? 1 : copies, index);
    if (printer_.pageOrder() == QPrinter::LastPageFirst)
        std::ranges::reverse(set);
    QList<int> order;
    for (int copy = 0; copy < (printer_.collateCopies() ? copies : 1); ++copy)
        order += set;
    return order;
}

void PrinterDevice::finish()
{
    const auto require = [](bool done) {
        if (!done)
            throw Error(tr("L'imprimante n'a pas accepté le document."));
    };
    const QList<int> order = pagesInOrder();
    if (order.isEmpty())
        throw Error(tr("Le document n'a aucune des pages demandées."));

    printer_.setFullPage(true);
    QPainter painter;
    for (int index : order) {
        const ReportPage page = pages_.page(index);
        printer_.setPageSize(layoutOf(page).pageSize());
        printer_.setPageOrientation(layoutOf(page).orientation());
        require(painter.isActive() ? printer_.newPage() : painter.begin(&printer_));
        paintPage(painter, page, {QPointF(), QSizeF(page.paper) * printer_.resolution() / 25'400});
    }
    require(painter.end() && printer_.printerState() != QPrinter::Error);
}

std::function<bool(QPrinter &, QWidget *)> &printerChooser()
{
    static std::function<bool(QPrinter &, QWidget *)> chooser = [](QPrinter &printer, QWidget *parent) {
        return QPrintDialog(&printer, parent).exec() == QDialog::Accepted;
    };
    return chooser;
}
