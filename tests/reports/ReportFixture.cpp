#include "tests/reports/ReportFixture.h"

#include "tests/support/Test.h"

#include <QProcess>

QString PrintedPages::texts(const QString &component) const
{
    QStringList all;
    for (const ReportPage &page : pages) {
        QStringList ofPage;
        for (const DrawCommand &command : page.commands) {
            if (!component.isEmpty() && command.component != component)
                continue;
            if (const auto *text = command.as<DrawText>())
                ofPage << text->text;
            else if (const auto *rich = command.as<DrawRichText>())
                ofPage << rich->text.toPlainText();
        }
        all << ofPage.join(' ');
    }
    return all.join('|');
}

QList<DrawCommand> PrintedPages::commands(int page, const QString &component) const
{
    QList<DrawCommand> found;
    std::ranges::copy_if(pages.at(page).commands, std::back_inserter(found),
                         [&](const DrawCommand &command) { return command.component == component; });
    return found;
}

QString outputOf(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.start(program, arguments);
    if (!process.waitForFinished(-1) || process.exitCode() != 0)
        throw Error(program + " failed: " + process.readAllStandardError());
    return QString::fromUtf8(process.readAllStandardOutput());
}

InvoiceReport::InvoiceReport()
{
    database.db.execute(
        "CREATE TABLE Invoice (inID INTEGER PRIMARY KEY, inCustomer VARCHAR(40) COLLATE NOCASE, "
        "inDate DATETIME, inPaid BIT, inState VARCHAR(1), inPassword VARCHAR(9))");
    database.db.execute(
        "CREATE TABLE Line (liID INTEGER PRIMARY KEY, liInvoice INTEGER, liAmount CURRENCY, liText TEXT)");
    database.db.execute("CREATE INDEX LinesOfInvoice ON Line (liInvoice)");

    TroDicoTable *table = dictionary->Tables().Add("Invoice");
    table->SetDescription("Facturas de ventá");
    table->Columns().AddColumn("inID", "Número", dtInteger);
    table->Columns().AddColumn("inCustomer", "Cliente", dtVarChar, 40);
    table->Columns().AddColumn("inDate", "Fecha", dtDate);
    table->Columns().AddColumn("inPaid", "Estado", dtBoolean);
    TroDicoColumn *state = table->Columns().AddColumn("inState", "Estado", dtVarChar, 1);
    state->SetValues("N;T;");
    state->SetDisplayValues("Pendiente;Entregada;");
    table->Columns().AddColumn("inPassword", "", dtVarChar, 9)->SetSecret(true);
    table = dictionary->Tables().Add("Line");
    table->Columns().AddColumn("liID", "", dtInteger);
    table->Columns().AddColumn("liInvoice", "", dtInteger);
    table->Columns().AddColumn("liAmount", "Importe", dtCurrency);
    table->Columns().AddColumn("liText", "", dtLongVarChar);

    invoices = &report.add<ReportDataView>("Invoices");
    invoices->Tables = {{"Invoice"}};
    invoices->Fields = {{"inID"}, {"inCustomer"}, {"inDate"}, {"inPaid"}, {"inState"}};
    invoices->Order = {{"inID"}};
    lines = &report.add<ReportDataView>("Lines");
    lines->Tables = {{"Line"}};
    lines->Fields = {{"liInvoice"}, {"liAmount"}, {"liText"}};
    lines->Order = {{"liID"}};
    lines->Master = "Invoices";
    lines->Links = {{"liInvoice", "inID"}};

    report.setObjectName("Prueba");
    report.DataPipeline = "Invoices";
    report.PaperHeight = 120'000;
    report.MarginTop = report.MarginBottom = report.MarginLeft = report.MarginRight = 10'000;
}

void InvoiceReport::invoice(const QString &customer, const QList<Currency> &amounts, const QString &text)
{
    Transaction transaction(database.db);
    const int id = ++lastInvoice_;
    database.db.execute(
        "INSERT INTO Invoice VALUES (?, ?, ?, ?, 't', 'secreto')",
        {id, customer, wallTime(QDate(2026, 1, 1).addDays(id - 1), QTime(10, 30)), id % 2 == 0});
    for (Currency amount : amounts)
        database.db.execute("INSERT INTO Line (liInvoice, liAmount, liText) VALUES (?, ?, ?)",
                            {id, toValue(amount), text});
    transaction.commit();
}

PrintedPages InvoiceReport::print()
{
    PrintedPages pages;
    report.print(pages, environment);
    return pages;
}

QString InvoiceReport::failure()
{
    return errorOf([this] { print(); });
}
