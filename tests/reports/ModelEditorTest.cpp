#include "reports/designer/ModelEditor.h"
#include "reports/components/ChartComponents.h"
#include "reports/designer/Handlers.h"
#include "reports/designer/LayoutEdits.h"
#include "reports/designer/Palette.h"
#include "reports/designer/Properties.h"
#include "reports/designer/References.h"
#include "reports/designer/ReportDictionary.h"
#include "reports/designer/ViewEdits.h"
#include "tests/reports/ReportFixture.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>
#include <sys/resource.h>
#include <unistd.h>

using Printed::BandKind;

namespace {

/// The fixture's report, open in an editor: a group of invoices with their total, and a script that reads
/// both views and touches a band.
struct Designed : InvoiceReport {
    Designed()
    {
        invoice("Ana", {"2.50"_eur, "4.00"_eur});
        report.DataPipeline = invoices->objectName();
        auto &group = report.add<ReportGroup>("ByCustomer");
        group.BreakField = "inCustomer";
        ReportBand &detail = report.addBand(BandKind::Detail, 20'000, "Row");
        putField(detail, "inCustomer");
        auto &total = put<TEpDBCalc>(detail, "Total", {50, 0, 30, 5});
        total.DataPipeline = lines->objectName();
        total.DataField = "liAmount";
        total.ResetGroup = "ByCustomer";
        put<TEpVariable>(detail, "Note", {0, 10, 90, 5}).OnCalc =
            "const field = 'liAmount'; // Row\nreturn 'Row ' + Row.Height + ' ' + Lines[field] + "
            "Lines['liAmount'];";
        report.SaveToFile("model.rtu");
        editor.open("model.rtu");
    }

    template <class T = ReportObject>
    T &named(const QString &name) const
    {
        return *editor.report().findChild<T *>(name);
    }

    QString printed()
    {
        PrintedPages pages;
        editor.report().print(pages, environment);
        return pages.texts();
    }

    ReportDictionary offered{*dictionary};
    ModelEditor editor{offered, {}};
};

/// As if the disk were full after so many bytes of any file.
auto limitFiles(rlim_t bytes)
{
    rlimit former{};
    getrlimit(RLIMIT_FSIZE, &former);
    const rlimit limit{bytes, former.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
    return qScopeGuard([former] { setrlimit(RLIMIT_FSIZE, &former); });
}

} // namespace

class ModelEditorTest : public QObject {
    Q_OBJECT

public:
    /// Is killed by the system in the middle of the file that it saves.
    static int child(const QStringList &arguments)
    {
        const auto dictionary = create<TroDictionary>();
        const ReportDictionary offered(*dictionary);
        ModelEditor editor(offered, {});
        const rlimit noCore{0, 0};
        setrlimit(RLIMIT_CORE, &noCore);
        std::signal(SIGXFSZ, SIG_DFL);
        const auto limit = limitFiles(100);
        editor.save(arguments.first());
        return 0;
    }

private slots:
    void renamingTakesBindingsAndScriptsAlong()
    {
        Designed f;
        const QString printed = "Ana 6,50 Row 20000 2.52.5";
        QCOMPARE(f.printed(), printed);
        renameObject(f.editor, *f.editor.report().dataViews()[0], "Ventas");
        renameObject(f.editor, *f.editor.report().dataViews()[1], "Detalle");
        renameObject(f.editor, f.named("Row"), "Fila");
        renameObject(f.editor, f.named("ByCustomer"), "PorCliente");
        auto &lines = f.named<ReportDataView>("Detalle");
        editView(f.editor, lines, [&] { lines.Fields[1].FieldAlias = "Neto"; });
        QCOMPARE(f.printed(), printed);

        f.editor.save("model.rtu");
        f.editor.open("model.rtu");
        QCOMPARE(f.named<TEpVariable>("Note").OnCalc,
                 "const field = 'liAmount'; // Row\nreturn 'Row ' + Fila.Height + ' ' + Detalle[field] + "
                 "Detalle['Neto'];");
        for (const char *refused :
             {"total", "Ventas", "dos palabras", "", "return", "Math", "Report", "VarAsInt"})
            QVERIFY2(!errorOf([&] { renameObject(f.editor, f.named("Fila"), refused); }).isEmpty(), refused);
        QVERIFY(!f.editor.isModified());
    }

    void whatIsInUseSaysWhere()
    {
        Designed f;
        const TEpReport &report = f.editor.report();
        ReportDataView *invoices = report.dataViews()[0], *lines = report.dataViews()[1];
        QCOMPARE(usesOf(report, {lines}).join('|'), "«Total»|el código de «Note»");
        QCOMPARE(usesOf(report, {invoices}).join('|'), "«Informe»|«Lines»");
        QCOMPARE(usesOf(report, {&f.named("ByCustomer")}).join('|'), "«Total»");
        QCOMPARE(usesOf(report, {&f.named("Row")}), QStringList());
        QCOMPARE(usesOfField(*lines, lines->Fields[1]).join('|'), "«Total»|el código de «Note»");
        QCOMPARE(usesOfField(*invoices, invoices->Fields[1]).join('|'), "«ByCustomer»|«inCustomer»");
        QCOMPARE(usesOfField(*invoices, invoices->Fields[0]).join('|'), "«Lines»");
        QCOMPARE(usesOfField(*invoices, invoices->Fields[2]), QStringList());
    }

    void onlyCopiedComponentsArePasted()
    {
        Designed f;
        f.editor.select({&f.named("Total")});
        const QString copied = copySelection(f.editor), before = f.editor.report().saveText();
        for (const QString &foreign : {QString("Estimado cliente:"), QString(), before, copied.chopped(20),
                                       QString(copied).replace("TEpDBCalc", "ReportDataView"),
                                       QString(copied).replace("Left = 50000", "Left = 2147483647")})
            QVERIFY(!errorOf([&] { pasteComponents(f.editor, foreign); }).isEmpty());
        QCOMPARE(f.editor.report().saveText(), before);

        pasteComponents(f.editor, copied);
        QCOMPARE(f.named<TEpDBCalc>("Total2").area(), (PaperArea{53'000, 3'000, 30'000, 5'000}));
        QCOMPARE(f.printed().count("6,50"), 2);
    }

    void theSyntaxCheckNamesTheLineAndRunsNothing()
    {
        QCOMPARE(findSyntaxFault("const a = 1;\nif (a {\n}\n").value_or(SyntaxFault{0}).line, 2);
        for (const QString refused : {"'use strict';", "class A {}"})
            QCOMPARE(findSyntaxFault("let a;\n\n" + refused + "\na = 1;").value_or(SyntaxFault{0}).line, 3);
        QVERIFY(!findSyntaxFault("return Unknown['x'];"));
        findSyntaxFault("}); while (true) {} (function () {");
    }

    void everyStoredPropertyHasItsCaption()
    {
        QList<const QMetaObject *> classes{&TEpReport::staticMetaObject, &ReportBand::staticMetaObject,
                                           &ReportGroup::staticMetaObject, &ReportSeries::staticMetaObject};
        for (const PaletteItem &item : reportPalette()) {
            QVERIFY2(!paletteEntry(item.className).picture.isEmpty(), qPrintable(item.className));
            classes << readObjectText("object " + item.className + "\nend")->metaObject();
        }
        for (const QMetaObject *meta : std::as_const(classes))
            for (const DesignProperty &property : designProperties(*meta))
                QVERIFY2(property.section != "Otras", qPrintable(property.path));
    }

    void aFailedOpenOrSaveKeepsModelAndFile()
    {
        Designed f;
        QDir().mkdir("folder");
        f.editor.save("folder/model.rtu");
        const QByteArray stored = readFile("folder/model.rtu");
        placeComponent(f.editor, "TEpLabel", f.named("Row"), {});
        const QString edited = f.editor.report().saveText();
        const auto fails = [&](const std::function<void()> &work) {
            return !errorOf(work).isEmpty() && f.editor.isModified() &&
                   f.editor.fileName() == "folder/model.rtu" && f.editor.report().saveText() == edited &&
                   readFile("folder/model.rtu") == stored;
        };
        const auto save = [&] { f.editor.save("folder/model.rtu"); };

        writeFile("damaged.rtu", stored.left(stored.size() / 2));
        QVERIFY(fails([&] { f.editor.open("damaged.rtu"); }));
        QVERIFY(fails([&] {
            std::signal(SIGXFSZ, SIG_IGN);
            const auto limit = limitFiles(100);
            save();
        }));
        const auto killed = startChild({QFileInfo("folder/model.rtu").absoluteFilePath()});
        QVERIFY(killed->waitForFinished(-1) && killed->exitStatus() == QProcess::CrashExit);
        QCOMPARE(readFile("folder/model.rtu"), stored);

        QFile::setPermissions("folder", QFile::ReadOwner | QFile::ExeOwner);
        const QScopeGuard writable(
            [] { QFile::setPermissions("folder", QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner); });
        QVERIFY(fails([&] {
            // No folder is read-only for root.
            const bool wasRoot = geteuid() == 0 && seteuid(65534) == 0;
            const QScopeGuard back([wasRoot] { QVERIFY(!wasRoot || seteuid(0) == 0); });
            save();
        }));
    }
};

TARVOS_TEST(ModelEditorTest)
#include "ModelEditorTest.moc"
