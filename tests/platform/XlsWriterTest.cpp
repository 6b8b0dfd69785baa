#include "platform/office_formats/XlsWriter.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "platform/values/Value.h"
#include "tests/platform/Office.h"
#include "tests/support/Test.h"

class XlsWriterTest : public QObject {
    Q_OBJECT

private slots:
    void aSpreadsheetProgramReadsEveryRow()
    {
        if (!hasOffice())
            QSKIP("LibreOffice is not installed");
        const QString note = QString("ñ€ ").repeated(4000) + "end", filler(50, 'x');
        const QVariantList first{"=1+1", toValue("-1234.5"_eur), nullValue(), wallTime({2024, 3, 5}), true,
                                 note};
        XlsWriter book("book.xls");
        book.setColumnWidth(0, 30);
        for (int column = 0; column < first.size(); ++column)
            book.write(0, column, first[column],
                       {.numberFormat = column == 1 ? "#,##0.00" : "", .bold = true});
        // Large enough for the container to need more than its header to find its sectors.
        for (int row = 1; row < 70000; ++row) {
            book.write(row, 0, row);
            book.write(row, 1, filler);
        }
        QVERIFY(!QFile::exists("book.xls"));
        book.finish();

        QVERIFY(convertWithOffice("book.xls", AllSheetsAsCsv));
        const QStringList one = QString(readFile("book-Hoja 1.csv")).trimmed().split('\n');
        const QStringList two = QString(readFile("book-Hoja 2.csv")).trimmed().split('\n');
        QCOMPARE(one.first(), "=1+1|-1,234.50||05/03/2024|1|" + note);
        QCOMPARE(one.size(), 65536);
        QCOMPARE(two.first(), "65536|" + filler);
        QCOMPARE(two.last(), "69999|" + filler);
    }
};

TARVOS_TEST(XlsWriterTest)
#include "XlsWriterTest.moc"
