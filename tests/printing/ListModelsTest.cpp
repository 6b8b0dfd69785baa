// Walks the print screens of lists, cards, letters and labels with all their shipped models.

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/values/Format.h"
#include "printing/catalogue/CriterionKinds.h"
#include "printing/window/PagePreview.h"
#include "reports/export/FileDevices.h"
#include "reports/export/PageGrid.h"
#include "reports/script/ProductAdditions.h"
#include "tests/platform/StatementProbe.h"
#include "tests/printing/FullShop.h"
#include "tests/support/Test.h"

#include <QRegularExpression>
#include <QtEndian>

namespace {

constexpr char Password[] = "SECRETO";

/// Where the period selects details and leaves their masters: a figure of those details.
const QMap<int, QString> InDetailsOnly{{RecordType::Representative, "330,00"},
                                       {print_screens::CustomerStatements, "399,30"},
                                       {print_screens::SupplierStatements, "399,30"}};

bool isList(const PrintScreenRow &row)
{
    return !findDocumentKind(row.number);
}

/// `check` gets the screen with each of its models chosen in turn.
void forEachModel(const std::function<void(const PrintScreenRow &, TfrmNPrint &)> &check,
                  bool listsOnly = true)
{
    for (const PrintScreenRow &row : PrintScreenTable) {
        if (listsOnly && !isList(row))
            continue;
        const auto screen = PrintShop::screen(row.number);
        const QStringList models = reportModelsIn(row.category());
        QVERIFY2(!models.isEmpty(), row.name);
        for (const QString &model : models) {
            screen->SelectModel(model);
            check(row, *screen);
            if (QTest::currentTestFailed())
                QFAIL(qPrintable(QString(row.name) + ": " + model));
        }
    }
}

/// Values for a criterion that no record of the full shop meets.
FieldValues excluding(int kind)
{
    using namespace criterion_kinds;
    const QDate longAgo(1990, 1, 1);
    if (const auto *lookup = std::ranges::find(LookupKinds, kind, &LookupKind::kind);
        lookup != std::end(LookupKinds))
        return {{lookup->property + QString("Du"), "9999"}, {lookup->property + QString("Au"), "9999"}};
    switch (kind) {
    case Criterion::Period: return {{"DateAu", longAgo}};
    case Criterion::CustomerLanguage:
    case Criterion::SupplierLanguage: return {{"LangueTiers", "2"}};
    case Criterion::QuoteState: return {{"EtatDevis", "9"}};
    case Criterion::DueState: return {{"CheckEchForcees", true}};
    case Criterion::DueLimit:
    case Criterion::ValidityLimit: return {{"DateEchu", longAgo}};
    case Criterion::DormantArticles: return {{"CheckArSommeil", false}};
    default: {
        FieldValues onlyReturns;
        for (const KindBox &box : SalesBoxes)
            onlyReturns.append({box.property, box.type == DocType::SalesReturnNote});
        return onlyReturns;
    }
    }
}

/// How often each value stands under each heading: "HEADING: value".
using Headed = QMap<QString, int>;

/// Not every worksheet has capitals with accents.
QString withoutAccents(const QString &text)
{
    static const QRegularExpression marks("\\p{Mn}");
    return text.normalized(QString::NormalizationForm_D).remove(marks);
}

/// By the places on the paper: a value has the left edge and the width of its heading.
Headed headedOnPaper(PageStore &pages)
{
    Headed found;
    std::map<std::pair<int, int>, QString> headings;
    for (int i = 0; i < pages.pageCount(); ++i) {
        for (const DrawCommand &command : pages.page(i).commands) {
            const auto *line = command.as<DrawText>();
            const QString text = withoutAccents(writtenText(command).toPlainText());
            QString &heading = headings[{command.area.left, command.area.width}];
            if (command.band != Printed::BandKind::Detail && command.component.startsWith("Titulo") &&
                !text.isEmpty() && text == text.toUpper())
                heading = text;
            else if (const bool isFigure = line && line->number; !heading.isEmpty())
                for (const QString &part :
                     (isFigure ? QString::number(*line->number) : text).split('\n', Qt::SkipEmptyParts))
                    ++found[heading + ": " + part];
        }
    }
    return found;
}

/// By the columns of a worksheet, whose `headings` are known.
Headed headedInSheet(const QByteArray &wk1, const QSet<QString> &headings)
{
    Headed found;
    QMap<int, QString> columns;
    for (qsizetype at = 0; at < wk1.size();) {
        const auto word = [&](qsizetype offset) {
            return qFromLittleEndian<quint16>(wk1.data() + at + offset);
        };
        constexpr int Number = 0x0E, Label = 0x0F, DayMonthYear = 0x72;
        const int column = word(5);
        QString text;
        if (word(0) == Label) {
            text = withoutAccents(decode(wk1.mid(at + 10, word(2) - 7), CodePage::Dos850));
        } else if (word(0) == Number) {
            const auto number = qFromLittleEndian<double>(wk1.data() + at + 9);
            text = wk1[at + 4] == DayMonthYear ? formatDate(QDate(1899, 12, 30).addDays(qint64(number)))
                                               : QString::number(number);
        }
        if (headings.contains(text))
            columns[column] = text;
        else if (!text.isEmpty())
            ++found[columns[column] + ": " + text];
        at += 4 + word(2);
    }
    return found;
}

/// The pages as a worksheet, after somebody has placed a field in the middle of the first figure of each row.
QByteArray sheetWithAddedFields(PageStore &pages)
{
    SpreadsheetDevice sheet("added.wk1", SpreadsheetDevice::Wk1);
    for (int i = 0; i < pages.pageCount(); ++i) {
        ReportPage page = pages.page(i);
        std::vector<DrawCommand> added;
        QSet<int> rows;
        for (DrawCommand command : page.commands) {
            const auto *line = command.as<DrawText>();
            if (!line || !line->number || command.mainBand != Printed::BandKind::Detail ||
                command.band != command.mainBand || rows.contains(command.area.top))
                continue;
            rows << command.area.top;
            command.area.left += command.area.width / 2;
            command.area.width /= 2;
            command.drawing = DrawText{.text = "added"};
            added.push_back(command);
        }
        page.commands.insert(page.commands.end(), added.begin(), added.end());
        sheet.addPage(page);
    }
    sheet.finish();
    return readFile("added.wk1");
}

QStringList sortedWords(const QString &text)
{
    QStringList words = text.split(' ');
    words.sort();
    return words;
}

} // namespace

class ListModelsTest : public QObject {
    Q_OBJECT

private slots:
    void anEmptyCompanySaysSo()
    {
        const PrintShop shop;
        const Transaction undone(shop.db().GetConnection());
        for (const char *table : {"Client", "Fournisseur", "Article", "Banque", "ModeReg", "Pays",
                                  "Departement", "CodePost", "Civilite", "Unite", "Utilisat", "Log"})
            shop.db().execute(QString("DELETE FROM ") + table);
        forEachModel([&](const PrintScreenRow &, TfrmNPrint &screen) {
            const QString text = shop.printed(screen);
            VERIFY_HOLDS(text, "No hay datos");
        });
    }

    void everyCriterionAndFixedFilterActs()
    {
        const FullShop shop;
        const Transaction undone(shop.db().GetConnection());
        shop.db().execute("UPDATE Article SET arSommeil=-1");
        forEachModel([&](const PrintScreenRow &row, TfrmNPrint &screen) {
            const auto printedWith = [&](const FieldValues &values) {
                screen.SetProperties({"CheckArSommeil"}, {true});
                for (const auto &[name, value] : values)
                    screen.SetProperty(name, value);
                return shop.printed(screen);
            };
            const QString all = printedWith({});
            QVERIFY2(!all.contains("No hay datos") && !all.contains("…"), qPrintable(all));

            for (const PrintScreenRow::Selection &criterion : row.criteria) {
                const QString text = printedWith(excluding(criterion.kind));
                const QString figure =
                    criterion.kind == Criterion::Period ? InDetailsOnly.value(row.number) : QString();
                QVERIFY2(!figure.isEmpty() ? all.contains(figure) && !text.contains(figure)
                                           : text.contains("No hay datos"),
                         qPrintable(criterion.field + (": " + text)));
            }

            const auto printsNothingOf = [&](const QString &table, const QString &column, const char *other) {
                const Transaction alsoUndone(shop.db().GetConnection());
                shop.db().execute(QString("UPDATE %1 SET %2=%3").arg(table, column, other));
                const QString text = printedWith({});
                VERIFY_HOLDS(text, "No hay datos");
            };
            if (const PrintScreenRow::Filter &filter = row.filter; *filter.table && *filter.value)
                printsNothingOf(filter.table, filter.field,
                                filter.test == ViewCriterion::NotEqual ? "0" : "9");
            if (const DocFamily family = row.documents.family; row.documents.areOfKind)
                printsNothingOf(onSide(family, "PceVenEnt"), onSide(family, "veType"), "9");
        });
    }

    /// A group that was torn apart would print its title and its subtotal again.
    void everySortChoiceActsAndTearsNoGroup()
    {
        const FullShop shop;
        shop.pay(shop.invoice("KA", {{"KB", 1, "5.00"_eur}, {"KA", 1, "7.00"_eur}}), 3);
        scriptedPrompts().reset();
        forEachModel([&](const PrintScreenRow &row, TfrmNPrint &screen) {
            std::optional<QStringList> words;
            for (int choice = 0; std::cmp_less(choice, row.sortOrders.size()); ++choice) {
                screen.findChild<TEImageEdit *>("sortChoice")->SetItemIndex(choice);
                QStringList texts;
                for (bool descending : {false, true}) {
                    screen.findChild<TECheckBox *>("sortDescending")->setChecked(descending);
                    texts << shop.printed(screen);
                    QCOMPARE(sortedWords(texts.last()), words.value_or(sortedWords(texts.last())));
                    words = sortedWords(texts.last());
                }
                QVERIFY2(texts[0] != texts[1], qPrintable(texts[0]));
            }
        });
    }

    void theLongestTextsCutNoFigureAndNoPasswordShows()
    {
        const FullShop shop;
        const Transaction undone(shop.db().GetConnection());
        static const QRegularExpression prose(
            "(Nom|Lib|Libelle|Adr[12]|Adresse[12]|Ville|Pays|Mail|Fonction|Reference|Tel)$");
        for (const TroDicoTable *table : shop.db().GetDictionary().Tables()) {
            for (const TroDicoColumn *column : table->Columns()) {
                QVariant value;
                if (column->Secret())
                    value = Password;
                else if (DataTypeToVarType(column->DataType()) == varCurrency &&
                         column->Name() != "rgAffected")
                    value = toValue("9876543210.99"_eur);
                else if (column->Name().contains(prose))
                    value = QString("Maderas Muñoz ").repeated(10).left(column->Size());
                if (value.isValid())
                    shop.db().execute(QString("UPDATE %1 SET %2=?").arg(table->Name(), column->Name()),
                                      {value});
            }
        }
        forEachModel([&](const PrintScreenRow &row, TfrmNPrint &screen) {
            static const QRegularExpression cutFigure(R"([\d,./]…|9\.876\.(?!\d{3}\.\d{3},\d\d))");
            const QString text = shop.printed(screen);
            picturePreview(
                screen,
                QString("longest-%1-%2").arg(row.number).arg(QFileInfo(screen.ModelFile()).baseName()));
            QVERIFY2(!text.contains(cutFigure), qPrintable(text));
            VERIFY_LACKS(text, Password);
        });
    }

    void spreadsheetsKeepEachValueUnderItsHeading()
    {
        const FullShop shop;
        qsizetype values = 0;
        forEachModel([&](const PrintScreenRow &, TfrmNPrint &screen) {
            screen.Preview();
            const Headed printed = headedOnPaper(screen.Viewer().pages());
            QSet<QString> headings;
            for (const QString &value : printed.keys())
                headings << value.section(": ", 0, 0);
            for (const QByteArray &sheet :
                 {readFile(screen.ExportTo("sheet.wk1", "Lotus", "sheet.wk1").value(0)),
                  sheetWithAddedFields(screen.Viewer().pages())}) {
                const Headed found = headedInSheet(sheet, headings);
                QStringList lost;
                for (const auto &[value, times] : printed.asKeyValueRange())
                    if (found.value(value) < times)
                        lost << value;
                QVERIFY2(lost.isEmpty(), qPrintable(lost.join("; ")));
            }
            values += printed.size();
        });
        QVERIFY(values > 500);
    }

    void moreRowsTakeNoMoreQueries()
    {
        const FullShop shop;
        const auto queries = [&] {
            QMap<QString, int> counts;
            forEachModel(
                [&](const PrintScreenRow &row, TfrmNPrint &screen) {
                    const StatementProbe probe(shop.db().GetConnection());
                    screen.Preview();
                    counts[row.name + screen.ModelFile()] = probe.count();
                },
                false);
            return counts;
        };
        const QMap<QString, int> before = queries();
        shop.addOneOfEach("C");
        const QMap<QString, int> after = queries();
        for (const QString &model : before.keys())
            QVERIFY2(after[model] == before[model], qPrintable(model));
    }

    void theHeadTellsTheCriteria()
    {
        const FullShop shop;
        const QString text = shop.printed(print_screens::CustomerDueDates, {{"DateDu", QDate(2010, 3, 1)},
                                                                            {"ClientDu", "KA"},
                                                                            {"ClientAu", "KB"},
                                                                            {"CheckEchNonReglees", true}});
        VERIFY_HOLDS(text, "Desde el 01/03/2010 · Clientes: desde KA hasta KB · Vencimientos: Pendientes");
    }

    void aLongPrintShowsOneMomentAndHoldsUpNobody()
    {
        const PrintShop shop;
        for (int i = 0; i < 30; ++i)
            shop.bill("ANA", {100});
        const auto screen = shop.screen(print_screens::CustomerStatements);
        const auto colleague = shop.colleague();
        TEpReport report;
        CallbackPipeline company, criteria;
        PrepareCompanyPipeline(company);
        PreparePeriodPipeline(criteria);
        report.Pipelines = {&company, &criteria};
        report.LoadFromFile(screen->ModelFile());
        int saves = 0;
        report.OnProgress = [&](int) {
            colleague->execute("UPDATE Client SET clNom=?", {QString("Otro %1").arg(++saves)});
        };
        PageStore pages;
        QVERIFY(report.Print(pages));
        QVERIFY(saves > 0 && pages.pageCount() > 1);
        QString last;
        for (const DrawCommand &command : pages.page(pages.pageCount() - 1).commands)
            if (const auto *text = command.as<DrawText>())
                last += text->text + ' ';
        VERIFY_HOLDS(last, "Reformas Ana Muñoz");
    }
};

TARVOS_TEST(ListModelsTest)
#include "ListModelsTest.moc"
