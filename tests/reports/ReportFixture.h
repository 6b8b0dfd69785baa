#pragma once

#include "foundation/dictionary/Dictionary.h"
#include "reports/Report.h"
#include "reports/components/Containers.h"
#include "reports/components/Memos.h"
#include "reports/page/Devices.h"
#include "tests/platform/DatabaseFixture.h"

/// The pages of a job, to be read by a test.
struct PrintedPages : ReportDevice {
    QList<ReportPage> pages;

    void addPage(const ReportPage &page) override { pages << page; }

    /// The texts of all components, or of one: a blank between two of a page, "|" between two pages.
    QString texts(const QString &component = {}) const;
    /// What the component drew on a page, counted from 0.
    QList<DrawCommand> commands(int page, const QString &component) const;
};

/// Runs a program and gives what it printed. Throws when it fails.
QString outputOf(const QString &program, const QStringList &arguments);

/// Adds a component at a place given in millimetres.
template <class Component>
Component &put(ReportObject &holder, const QString &name, QRect millimetres = {0, 0, 40, 5})
{
    Component &component = holder.add<Component>(name);
    component.setArea({millimetres.x() * 1000, millimetres.y() * 1000, millimetres.width() * 1000,
                       millimetres.height() * 1000});
    return component;
}

/// Adds a component that shows a field and has its name.
template <class Component = TEpDBText>
Component &putField(ReportObject &holder, const QString &field, QRect millimetres = {0, 0, 40, 5})
{
    Component &component = put<Component>(holder, field, millimetres);
    component.DataField = field;
    return component;
}

/// A tiny database of invoices and their lines, and a report without bands that has a view of each.
/// Its paper leaves 100 mm between the margins.
struct InvoiceReport {
    InvoiceReport();

    /// Adds the next invoice, with lines of these amounts.
    void invoice(const QString &customer, const QList<Currency> &amounts, const QString &text = {});
    PrintedPages print();
    /// The message with which printing fails; empty when it doesn't.
    QString failure();

    ScratchDatabase database;
    std::unique_ptr<TroDictionary> dictionary = create<TroDictionary>();
    ReportEnvironment environment{.connection = &database.db, .dictionary = dictionary.get()};
    TEpReport report;
    ReportDataView *invoices; ///< inID, inCustomer, inDate, inPaid, inState
    ReportDataView *lines;    ///< liInvoice, liAmount, liText; a detail of `invoices`

private:
    int lastInvoice_ = 0;
};
