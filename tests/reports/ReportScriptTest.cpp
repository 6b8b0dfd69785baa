#include "reports/components/ChartComponents.h"
#include "tests/reports/ReportFixture.h"
#include "tests/support/Test.h"

using enum Printed::BandKind;

namespace {

struct ScriptedReport : InvoiceReport {
    ScriptedReport()
    {
        invoice("Ana", {"2.5"_eur});
        invoices->UserName = "Facturas";
        invoices->Fields[1].FieldAlias = "Nombre d'él";
        company.Name = "JITDossier";
        company.UserName = "Empresa";
        company.Fields = {{"soNom", "Razón social"}};
        company.RecordCount = 1;
        company.OnGetFieldValue = [](const QString &name, int) { return "valor de " + name; };
        report.Pipelines = {&company};
    }

    CallbackPipeline company;
    ReportBand &detail = report.addBand(Detail, 5'000, "Detalle");
    TEpVariable &variable = put<TEpVariable>(detail, "Valor");
};

} // namespace

class ReportScriptTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { qputenv("TZ", "America/Lima"); }

    void calculates_data()
    {
        QTest::addColumn<QString>("expression");
        QTest::addColumn<QString>("printed");
        const auto row = [](const char *expression, const QString &printed) {
            QTest::newRow(expression) << expression << printed;
        };
        row(R"(Facturas['Nombre d\'él'] + Facturas['INCUSTOMER'] + Lines['liText'])", "AnaAna");
        row("Lines['liAmount'] * 3", "7,5");
        row("Empresa['Razón social']", "valor de soNom");
        row("Facturas['inDate']", "01/01/2026 10:30:00");
        row("Facturas['inDate'].getHours()", "10");
        row("Detalle.Height + this.Font.Color + this.Alignment", "5000#000000Left");
        row("StringReplace('Aa-aa', 'A', 'x') + StringReplace('b', '', 'x')", "xx-xxb");
        row("GetFormatedDate('dd/mm/yyyy', '0')", "30/12/1899");
        row("GetFormatedDate('dd', '') + GetFormatedDate('dd', '1,5') + GetFormatedDate('dd', '-700000')",
            "");
        row("[VarAsInt('12'), VarAsInt('abc'), VarAsInt(null), VarAsInt()].join()", "12,-2,0,0");
        row("GetDisplayValue(Report, 'Invoice', 'inState', Facturas['inState'])", "Entregada");
        row("GetDisplayValue(Report, 'Invoice', 'inState', 'X') + GetDisplayValue(Report, 'Line', 'inState', "
            "'N')",
            "X");
        row("[typeof Qt, typeof XMLHttpRequest, typeof bridge, typeof Invoices].join('') "
            ".replace(/undefined/g, '-')",
            "----");
        row("[typeof Promise, typeof Proxy, typeof Reflect, typeof Symbol, typeof JSON, typeof eval, "
            "typeof Uint8Array, typeof isNaN.bind].join('').replace(/undefined/g, '-')",
            "--------");
        row("[10, 9, 1].sort() + ' ' + [10, 9, 1].sort((a, b) => a - b) + ' ' + [[1, 2], null, 3].join('-')",
            "1,10,9 1,9,10 1,2--3");
        row("' a  b '.trim().split(/ +/).map(x => x.padStart(2, '0')).concat(Math.max(...[1, 2]))",
            "0a,0b,2");
        row("'F-12'.match(/(\\d+)$/)[1] + (1.5).toFixed(2) + new Date(2026, 0, 32).getMonth()", "121.501");
    }
    void calculates()
    {
        QFETCH(QString, expression);
        ScriptedReport f;
        f.variable.OnCalc = "return " + expression;
        QTEST(f.print().texts(), "printed");
    }

    void changesWhatIsPrintedButNotTheModel()
    {
        ScriptedReport f;
        f.invoice("Bea", {});
        f.report.OnStart = "count = 0";
        f.detail.OnBeforePrint = "Valor.Value = ++count; Valor.Left += 1000; Valor.Font.Bold = count == 2;"
                                 "Valor.Font.Color = '#ff0000'; Valor.Alignment = 'Right'";
        const QString before = f.report.saveText();
        const PrintedPages pages = f.print();
        QCOMPARE(pages.texts(), "1 2");
        const DrawCommand second = pages.commands(0, "Valor")[1];
        QCOMPARE(second.area.left, 12'000);
        QVERIFY(second.as<DrawText>()->font == ReportFont({.Bold = true, .Color = Qt::red}));
        QCOMPARE(second.as<DrawText>()->alignment, Printed::Alignment::Right);
        QCOMPARE(f.report.saveText(), before);
    }

    void failuresNameTheirPlace_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("message");
        QTest::newRow("syntax") << "var a;\nvar = 2"
                                << "línea 2: SyntaxError";
        QTest::newRow("unknown name") << "\n\nnobody()"
                                      << "línea 3: ReferenceError";
        QTest::newRow("unknown field") << "\nFacturas['x']"
                                       << "línea 2: «Facturas» no tiene ningún campo «x».";
        QTest::newRow("a real object's method") << "this.deleteLater()"
                                                << "deleteLater";
        QTest::newRow("wrong value") << "this.Alignment = 'Up'"
                                     << "Alignment";
        QTest::newRow("thrown text") << "throw 'basta'"
                                     << "basta";
        QTest::newRow("no number") << "return 1 / 0"
                                   << "no es un número";
        QTest::newRow("recursion") << "(function f() { return f() + 1; })()"
                                   << "RangeError";
        QTest::newRow("endless") << "for (;;) {}"
                                 << "no termina";
        QTest::newRow("endless and stubborn") << "for (;;) { try { for (;;) {} } catch (e) {} }"
                                              << "no termina";
        QTest::newRow("endless when compiled") << "}); for (;;) {} (function () {"
                                               << "no termina";
        QTest::newRow("endless result") << "return { toString() { for (;;) {} } }"
                                        << "no termina";

        const auto row = [](const char *script, const char *message) {
            QTest::newRow(script) << script << message;
        };
        row("var a = []; a[0] = a; String(a)", "RangeError");
        row("var a = []; a[0] = a; this.Value = a", "RangeError");
        row("var a = []; a[0] = a; VarAsInt(a)", "RangeError");
        row("var a = []; a[0] = a; return a", "RangeError");
        row("var e = new Error; e.message = e; throw e", "RangeError");
        row("String({toString: ''.trim})", "RangeError");
        row("var f = isNaN.apply, a = [f]; a[1] = a; f.apply(f, a)", "RangeError");
        row("Promise.resolve().then(() => { for (;;) {} })", "ReferenceError");
        row("isNaN(...(function* () { for (;;) yield 1 })())", "TypeError");
        row("var a = []; a.length = 4294967295; a.includes(1)", "demasiado");
        row("var a = []; a.length = 4294967295; [].concat(a)", "demasiado");
        row("var a = []; a.length = 4294967295; isNaN(...a)", "RangeError");
        row("[].indexOf.call({length: 4294967295}, 1)", "TypeError");
        row("var a = Array(1e5).fill(1); a.concat(...Array(1e3).fill(a))", "demasiado");
        row("(function f() { 'use strict'; return f() })()", "use strict");
        row("var r = /a/g; r.exec = Array; throw 'aaa'.match(r)", "a,a,a");
        row("'x'.repeat(2e9)", "demasiado");
        row("'x'.repeat(1e5).replace(/x/g, '$`')", "demasiado");
        row("/(a+)+b/.test('a'.repeat(50))", "demasiado");
        row("'a'.repeat(5000).match('a*a*a*a*b')", "demasiado");
        row("Array(1e5).fill(1).sort(() => { for (;;) {} })", "no termina");
        row("for (var s = 'x'; ; ) s += s", "memoria");
    }
    void failuresNameTheirPlace()
    {
        QFETCH(QString, script);
        QFETCH(QString, message);
        ScriptedReport f;
        if (message == "no termina")
            f.environment.scriptTimeLimit = std::chrono::milliseconds(40);
        else if (message == "memoria") // which a busy machine fills slowly
            f.environment.scriptTimeLimit = std::chrono::minutes(1);
        f.variable.OnCalc = script;
        const QString failure = f.failure();
        QVERIFY2(failure.contains("«Prueba».\nValor: OnCalc: ") && failure.contains(message),
                 qPrintable(failure));
    }

    void filesHoldTokensAndScreensShowNames()
    {
        const QString untouched = "MisFacturas['inID']; Facturas2['inID']; Facturas.count; Facturas[name];";
        const QString shown =
            R"(Facturas [ 'Nombre d\'él'] + Empresa['Razón social'] + Lines['nada']; )" + untouched;
        ScriptedReport f;
        f.lines->Tag = 4;
        f.variable.OnCalc = shown;
        auto &subReport = put<TEpSubReport>(f.detail, "Sub").Report();
        put<TEpDPChart>(subReport.addBand(Title, 0), "Chart").Series = {{.XLabelsSource = "Nombre d'él"}};
        subReport.OnStart = "facturas['NOMBRE D\\'ÉL']";

        const QString text = f.report.saveText();
        QCOMPARE(f.variable.OnCalc, shown);
        TEpReport stored;
        readObjectText(text, stored);
        QCOMPARE(stored.findChild<TEpVariable *>()->OnCalc,
                 "§T5 [ 'inCustomer'] + §JJITDossier['soNom'] + §T4['nada']; " + untouched);
        QCOMPARE(stored.findChild<TEpSubReport *>()->Report().OnStart, "§T5['inCustomer']");
        QCOMPARE(stored.findChild<TEpDPChart *>()->Series[0].XLabelsSource, "inCustomer");

        f.report.loadText(text);
        QCOMPARE(f.report.findChild<TEpVariable *>()->OnCalc, shown);
        QCOMPARE(f.report.findChild<TEpDPChart *>()->Series[0].XLabelsSource, "Nombre d'él");
        QCOMPARE(f.report.saveText(), text);
    }

    void theDesignerSeesTheDictionarysNames()
    {
        ScriptedReport f;
        f.variable.OnCalc = "return Facturas['inState'] + Lines['liAmount']";
        f.report.DesignerDictionary = f.dictionary.get();
        f.report.loadText(f.report.saveText());
        QCOMPARE(f.report.findChild<TEpVariable *>()->OnCalc,
                 "return Facturasdeventa['Estado (2)'] + Line['Importe']");
        QCOMPARE(f.report.dataViews()[0]->Fields[1].FieldAlias, "Nombre d'él");
        QCOMPARE(f.print().texts(), "t2.5");
    }
};

TARVOS_TEST(ReportScriptTest)
#include "ReportScriptTest.moc"
