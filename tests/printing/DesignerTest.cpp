#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "foundation/rights/ProductRights.h"
#include "platform/values/Clock.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/designer/ModelDesigner.h"
#include "printing/window/PagePreview.h"
#include "printing/window/ShippedModels.h"
#include "reports/components/ChartComponents.h"
#include "reports/components/RuledTable.h"
#include "reports/designer/LayoutEdits.h"
#include "reports/designer/Palette.h"
#include "reports/designer/Properties.h"
#include "reports/designer/References.h"
#include "reports/designer/ViewEdits.h"
#include "screens/MainCommands.h"
#include "tests/platform/StatementProbe.h"
#include "tests/printing/DesignerDesk.h"
#include "tests/printing/PrintShop.h"
#include "tests/reports/ReportFixture.h"
#include "tests/support/Test.h"

#include <QComboBox>
#include <QDirIterator>
#include <QRandomGenerator>
#include <QTabWidget>

using enum DesignerDesk::Tab;

namespace {

/// A shop with one invoice, and a report folder that holds nothing of the user's.
struct DesignShop : PrintShop {
    DesignShop() : number(numberOf(invoice("ANA", {{"NAIL", 3, "20.00"_eur}})))
    {
        QDir(GetAppOptions().PathReport()).removeRecursively();
        scriptedPrompts().reset();
    }

    TfrmNPrint &invoiceScreen() const
    {
        auto *opened = OpenPrintScreen(DocType::SalesInvoice, pmRecord, {"DocDu", "DocAu"}, {number, number});
        desk.settle();
        return static_cast<TfrmNPrint &>(*opened);
    }

    /// Runs `steps` in the designer, opened from the front print screen or else on an empty model.
    void design(const std::function<void()> &steps)
    {
        desk.inDialog(steps);
        if (desk.captions().isEmpty())
            mainCommands().reportDesigner();
        else
            desk.click("actDesign");
        desk.settle();
    }

    /// Runs the command, and `steps` and OK in the dialog that it opens.
    void answer(const QString &command, const QString &picture, const std::function<void()> &steps)
    {
        desk.inDialog([&] {
            steps();
            desk.picture("designer-" + picture);
            desk.click("btnOk");
        });
        if (command.isEmpty())
            desk.press(Qt::Key_Return);
        else
            desk.click(command);
    }

    void showViewPart(int tab) const
    {
        desk.control<QTabWidget>("viewParts").setCurrentIndex(tab);
        desk.settle();
    }

    QString number;
    DesignerDesk desk;
};

QByteArray pagesOf(const QString &model)
{
    TEpReport report;
    report.Pipelines = GetModeleDesigner().pipelines();
    report.LoadFromFile(model);
    PrintedPages printed;
    ReportEnvironment environment = ReportEnvironment::ofOpenCompany();
    environment.moment = wallTime({2020, 1, 1}, {});
    environment.documentName = "model";
    report.print(printed, environment);
    QByteArray bytes;
    for (const ReportPage &page : std::as_const(printed.pages))
        bytes += packPage(page);
    return bytes;
}

template <class T>
T anyOf(QRandomGenerator &dice, const QList<T> &list)
{
    return list.value(dice.bounded(std::max<qsizetype>(list.size(), 1)));
}

void editAtRandom(ModelEditor &editor, QRandomGenerator &dice)
{
    QList<ReportObject *> objects = editor.report().findChildren<ReportObject *>();
    objects.removeIf([](const ReportObject *object) { return qobject_cast<const ReportDataView *>(object); });
    if (dice.bounded(3) > 0)
        editor.select({anyOf(dice, objects), dice.bounded(3) == 0 ? anyOf(dice, objects) : nullptr});
    const QPoint way(dice.bounded(-30'000, 30'000), dice.bounded(-30'000, 30'000));
    ReportObject *holder = currentHolder(editor);
    ReportDataView *view = anyOf(dice, editor.report().dataViews());
    const auto setAnyProperty = [&] {
        editor.select({&editor.current()});
        const DesignProperty property = anyOf(dice, designProperties(*editor.current().metaObject()));
        const QHash<int, QVariantList> values{{QMetaType::Int, {0, 7, 90'000}},
                                              {QMetaType::Bool, {true, false}},
                                              {QMetaType::QString, {"", "l'été\n\"x\"", "end"}}};
        if (values.contains(property.stored.typeId()) && property.kind != DesignProperty::Name)
            setSelectionProperty(editor, property.path, anyOf(dice, values[property.stored.typeId()]));
    };
    const QList<std::function<void()>> edits{
        [&] { moveSelection(editor, way, nullptr, "move"); },
        [&] { resizeSelection(editor, Qt::LeftEdge | Qt::BottomEdge, way); },
        [&] { alignSelection(editor, Qt::AlignRight); },
        [&] { sendSelectionToBack(editor); },
        [&] { deleteSelection(editor); },
        [&] { pasteComponents(editor, copySelection(editor)); },
        [&] { addBand(editor, Printed::BandKind(dice.bounded(8))); },
        [&] { addGroup(editor, view ? view->Fields.value(0).name() : QString()); },
        [&] { renameObject(editor, editor.current(), "Nombre" + QString::number(dice.bounded(9))); },
        [&] {
            holder ? placeComponent(editor, anyOf(dice, reportPalette()).className, *holder, way) : void();
        },
        [&] {
            view ? editView(editor, *view,
                            [&] {
                                joinTable(*view, anyOf(dice, proposedJoins(*view, editor.dictionary())),
                                          editor.dictionary());
                            })
                 : void();
        },
        [&] { view &&dice.bounded(4) == 0 ? removeView(editor, *view) : void(addView(editor, "Article")); },
        setAnyProperty,
        setAnyProperty,
        [&] { editor.history().undo(); },
        [&] { editor.history().undo(); },
        [&] { editor.history().redo(); },
    };
    // Some are refused, such as a name that is taken.
    errorOf(anyOf(dice, edits));
}

} // namespace

class DesignerTest : public QObject {
    Q_OBJECT

private slots:
    void theDictionarySpeaksTheUsersLanguage()
    {
        DesignShop shop;
        const ReportDictionary &dictionary = GetModeleDesigner().dictionary();
        QCOMPARE(dictionary.aliasOf("CodePost"), "Codigopostal");
        QCOMPARE(dictionary.aliasOf("Client", "clWebPassWord"), "clWebPassWord");
        QCOMPARE(dictionary.aliasOf("Societe", "soValue"), "soValue");

        ModelEditor editor(dictionary, {});
        const QList<ViewTable> joins = proposedJoins(addView(editor, "Echeance"), dictionary);
        QCOMPARE(joins[0].TableName + ' ' + joins[1].TableName, "PceVenEnt PceAchEnt");
        QVERIFY(!joins[0].Required);

        TroDicoColumns &columns = shop.db().GetDictionary().FindTable("Client")->Columns();
        columns.AddColumn("clZona", "Zona de reparto", dtInteger);
        for (const MainCommands::Run &run : std::as_const(mainCommands().afterUserFieldsChanged))
            run();
        QCOMPARE(GetModeleDesigner().dictionary().aliasOf("Client", "clZona"), "Zona de reparto");
        columns.Delete(columns.Count() - 1);
    }

    void everyShippedModelSurvivesTheDesigner()
    {
        DesignShop shop;
        shop.pay(shop.invoice("ANA", {{"BOOK", 2, "15.00"_eur, 5, 2}, {"NAIL", 1, "3.00"_eur}}), "10.00"_eur);
        shop.enter(DocType::SalesDeliveryNote, "ANA", {{"NAIL", 1, "3.00"_eur}});
        shop.enter(DocType::PurchaseInvoice, "ACME", {{"NAIL", 1, "3.00"_eur}});
        ModelEditor editor(GetModeleDesigner().dictionary(), GetModeleDesigner().pipelines());
        int count = 0;
        for (QDirIterator model(shippedModelsFolder(), {"*.rtm"}, QDir::Files, QDirIterator::Subdirectories);
             model.hasNext(); ++count) {
            editor.open(model.next());
            editor.save("copy.rtu");
            QVERIFY2(pagesOf("copy.rtu") == pagesOf(model.filePath()), qPrintable(model.filePath()));
        }
        QVERIFY(count >= 20);
    }

    void theInvoiceGetsATelephoneNumber()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.db().execute("UPDATE Client SET clTel='937 001 122'");
        shop.invoice("ANA", {{"BOOK", 1, "5.00"_eur}});
        scriptedPrompts().reset();
        TfrmNPrint &screen = shop.invoiceScreen();
        const QString shipped = screen.ModelFile();
        const QByteArray before = readFile(shipped);
        const StatementProbe probe(shop.db().GetConnection());

        shop.design([&] {
            QCOMPARE(probe.countContaining("PceVen"), 0);
            desk.drag(desk.pointIn("Logotipo", {30, 10}), {20, 0});
            QCOMPARE(desk.object("Logotipo").area(), (PaperArea{20'000, 0, 64'000, 22'000}));
            QCOMPARE(desk.editor().history().count(), 1);
            desk.drop("fields", {"Documento", "Más de Cliente", "Teléfono"},
                      desk.pointIn("CabeceraDelDocumento", {97, 26}));
            desk.picture("designer-invoice");
            VERIFY_HOLDS(desk.previewed(), "Teléfono 937 001 122");
            QCOMPARE(desk.text("position"), "Página 1 de 1");
            desk.picture("designer-preview");
            Connection colleague;
            colleague.setBusyWait({});
            colleague.open(shop.db().GetConnection().connectionString());
            colleague.execute("UPDATE Client SET clFax='1'");
            desk.press(Qt::Key_S, Qt::ControlModifier);
            desk.click("actClose");
        });
        QCOMPARE(scriptedPrompts().shown.join('|'), "");
        QCOMPARE(desk.control<QComboBox>("cboModeles").count(), 2);
        QCOMPARE(fileNameOf(screen.ModelFile()), "Factura.rtu");
        QCOMPARE(readFile(shipped), before);
        VERIFY_HOLDS(PrintShop::printed(screen), "937 001 122");
    }

    void aDroppedFieldStaysOnThePage()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.invoiceScreen();
        shop.design([&] {
            desk.drop("fields", {"Documento", "Más de Cliente", "Teléfono"},
                      desk.pointIn("CabeceraDelDocumento", {170, 26}));
            const QList<ReportComponent *> dropped = desk.editor().selectedComponents();
            QCOMPARE(dropped.size(), 2);
            const PaperArea data = dropped[0]->area(), label = dropped[1]->area();
            QCOMPARE(data.right(), 176'000);
            QVERIFY(label.left >= 0 && label.right() < data.left);
            QVERIFY2(label.width % 100 == 0 && label.height % 100 == 0, "not in tenths of a millimetre");
            desk.drop("palette", {"Básicos", "Etiqueta"}, desk.pointIn("CabeceraDePagina", {170, 10}));
            QCOMPARE(desk.editor().selectedComponents().first()->area().right(), 176'000);
            desk.picture("designer-edge");
            desk.press(Qt::Key_Z, Qt::ControlModifier);
            desk.press(Qt::Key_Z, Qt::ControlModifier);
        });
    }

    void onlyWhoHasTheRightChangesAModel()
    {
        DesignShop shop;
        shop.invoiceScreen();
        TAppUser &user = shop.db().GetAppUser();
        user.UserCode = "EVA";
        user.Rights().FindByID(Right::SalesInvoices)->Value = RightBit::Screen;
        for (const int granted : {0, RightBit::Access}) {
            user.Rights().FindByID(Right::DesignReports)->Value = granted;
            shop.desk.press(Qt::Key_Shift);
            QVERIFY(shop.desk.offers("actPrint"));
            QCOMPARE(shop.desk.offers("actDesign"), granted != 0);
        }
    }

    void customersByFamilyFromAnEmptyModel()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.insert("FamCli", {{"fcID", "OBRA"}, {"fcLib", "Obras"}});
        shop.customer("BEA", {{"clNom", "Bea"}, {"clfcID", "OBRA"}});
        shop.customer("ZOE", {{"clNom", "Zoe"}, {"clfcID", "OBRA"}});
        shop.customer("EVA", {{"clNom", "Eva"}, {"clfcID", "OBRA"}});
        const auto setBalances = [&](double bea, double zoe, double eva) {
            shop.db().execute("UPDATE Client SET clSolde=CASE clID WHEN 'BEA' THEN ? WHEN 'ZOE' THEN ? ELSE "
                              "? END WHERE clID<>'ANA'",
                              {bea, zoe, eva});
        };
        setBalances(100.10, 200.20, 7);
        const QScopeGuard booksAgree([&] { setBalances(0, 0, 0); });

        shop.design([&] {
            desk.picture("designer-empty");
            desk.turnTo(Data);
            desk.inDialog([&] {
                desk.type("cliente");
                desk.clickRow("tables", {"Cliente"});
                desk.picture("designer-table");
                desk.click("btnOk");
            });
            shop.answer("actAdd_views", "columns", [&] {
                for (const char *column : {"Nombre", "Saldo"})
                    desk.clickRow("columns", {"Cliente", column});
            });
            shop.answer("actCalculate_viewFields", "calculated", [&] {
                desk.fill({{"name", "Doble"}, {"expression", "[Saldo] *"}});
                desk.click("btnOk");
                VERIFY_HOLDS(scriptedPrompts().takeShown().join(' '), "Doble: ");
                desk.fill({{"expression", "[Saldo] * 2"}});
            });
            shop.showViewPart(0);
            shop.answer("actAdd_viewTables", "join", [&] { desk.pick("proposal", "Familia"); });
            desk.picture("designer-tables");
            shop.showViewPart(1);
            shop.answer("actAdd_viewFields", "columns", [&] {
                desk.clickRow("columns", {"Familiadeclientes", "Nombre"});
            });
            desk.picture("designer-fields");

            shop.showViewPart(2);
            desk.click("actBegin_viewCriteria");
            VERIFY_HOLDS(desk.text("viewFault"), "paréntesis");
            shop.answer("actAdd_viewCriteria", "criterion", [&] {
                desk.pick("field", "Saldo");
                desk.pick("test", "es mayor que");
                desk.fill({{"value", "100,05"}});
            });
            desk.click("actOr_viewCriteria");
            shop.answer("actAdd_viewCriteria", "criterion", [&] {
                desk.pick("field", "Nombre");
                desk.pick("test", "se parece a");
                desk.fill({{"value", "Reformas%"}});
            });
            desk.click("actEnd_viewCriteria");
            QCOMPARE(desk.text("viewFault"), "");
            desk.picture("designer-criteria");
            shop.showViewPart(3);
            shop.answer("actAdd_viewOrder", "order", [&] {
                desk.pick("field", "Nombre");
                desk.click("descending");
            });

            desk.turnTo(Design);
            shop.answer("actAddGroup", "group", [&] { desk.pick("field", "Nombre (2)"); });
            desk.drop("fields", {"Cliente", "Nombre (2)"}, desk.pointIn("CabeceraDeGrupo", {0, 2}));
            desk.drop("fields", {"Cliente", "Nombre"}, desk.pointIn("Detalle", {5, 0.2}));
            desk.drop("fields", {"Cliente", "Doble"}, desk.pointIn("Detalle", {90, 0.2}));
            desk.clickRow("palette", {"Con datos", "Total"});
            desk.clickAt(desk.pointIn("PieDeGrupo", {80, 2}));
            desk.pickProperty("DataField", "Saldo");
            desk.drop("fields", {"Cliente", "Más de Cliente", "Notas"}, desk.pointIn("PieDePagina", {0, 1}));
            QCOMPARE(desk.editor().current().metaObject(), &TEpDBMemo::staticMetaObject);
            desk.picture("designer-families");
            VERIFY_HOLDS(desk.previewed(),
                         "72,60 Nombre Obras Nombre Zoe Doble 400,40 Nombre Bea Doble 200,20 300,30");

            scriptedPrompts().typed = {"Familias"};
            desk.click("actSave");
            QVERIFY(QFile::exists("Familias.rtm"));
        });
        QCOMPARE(scriptedPrompts().shown.join('|'), "");
    }

    void aDetailViewFindsItsLinkAndPrintsInASubReport()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.customer("BEA", {{"clNom", "Bea"}});
        shop.design([&] {
            const QString customers = addView(desk.editor(), "Client").objectName();
            const QString documents = addView(desk.editor(), "PceVenEnt").objectName();
            desk.turnTo(Data);
            desk.clickRow("views", {documents});
            shop.showViewPart(4);
            desk.pick("master", customers);
            shop.answer("actChange_viewLinks", "link", [] {});
            desk.picture("designer-links");

            desk.turnTo(Design);
            desk.drop("fields", {customers, "Código"}, desk.pointIn("Detalle", {0, 0.2}));
            desk.drop("palette", {"Avanzados", "Subinforme"}, desk.pointIn("Detalle", {55, 0.2}));
            desk.press(Qt::Key_Return);
            desk.pickProperty("DataPipeline", documents);
            desk.drop("fields", {documents, "Más de " + documents, "Número"},
                      desk.pointIn("Detalle2", {0, 0.2}));
            desk.picture("designer-subreport");
            QCOMPARE(desk.previewed(), "Código ANA Número " + shop.number + " Código BEA");
        });
    }

    void componentsObeyMouseAndKeys()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.design([&] {
            const QString began = desk.editor().report().saveText();
            const auto placeOf = [&](const char *name) {
                const ReportComponent &component = desk.object(name);
                return QString("%1 %2 %3 %4 %5")
                    .arg(component.parent()->objectName())
                    .arg(component.Left / 1000.)
                    .arg(component.Top / 1000.)
                    .arg(component.Width / 1000.)
                    .arg(component.Height / 1000.);
            };
            desk.drag(desk.pointIn("CabeceraDePagina", {50, 20}) + QPoint(0, 2), {0, 20});
            QCOMPARE(desk.object<ReportBand>("CabeceraDePagina").Height, 40'000);
            desk.clickRow("palette", {"Avanzados", "Región"});
            desk.drag(desk.pointIn("CabeceraDePagina", {100, 5}), {60, 30});
            desk.drop("palette", {"Básicos", "Etiqueta"}, desk.pointIn("Detalle", {10, 1}));
            desk.drag(desk.pointIn("Etiqueta", {30, 2.2}) + QPoint(2, 0), {10, 0});
            QCOMPARE(placeOf("Etiqueta"), "Detalle 10 1 40 4.5");
            const QPoint held = desk.pointIn("Etiqueta", {10, 2});
            desk.drag(held,
                      QPointF(desk.pointIn("Region", {15, 12}) - held) / desk.canvas().pixelsPerMillimetre());
            QCOMPARE(placeOf("Etiqueta"), "Region 5 10 40 4.5");

            desk.press(Qt::Key_Right);
            desk.press(Qt::Key_Up, Qt::ControlModifier);
            desk.press(Qt::Key_Down, Qt::ShiftModifier);
            QCOMPARE(placeOf("Etiqueta"), "Region 6 9.9 40 5.5");
            desk.press(Qt::Key_C, Qt::ControlModifier);
            desk.clickAt(desk.pointIn("PieDePagina", {100, 5}));
            desk.press(Qt::Key_V, Qt::ControlModifier);
            desk.clickAt(desk.pointIn("Etiqueta", {10, 2}));
            desk.clickAt(desk.pointIn("Etiqueta2", {10, 2}), Qt::ShiftModifier);
            desk.click("actAlignLeft");
            desk.typeProperty("Width", "12,5");
            QCOMPARE(placeOf("Etiqueta") + ", " + placeOf("Etiqueta2"),
                     "Region 6 9.9 12.5 5.5, PieDePagina 106 9.9 12.5 5.5");
            desk.press(Qt::Key_Z, Qt::ControlModifier);
            QCOMPARE(desk.object("Etiqueta2").Width, 40'000);

            desk.drag(desk.pointIn("CabeceraDePagina", {90, 2}), {30, 10});
            desk.press(Qt::Key_Delete);
            QCOMPARE(desk.editor().report().findChildren<ReportComponent *>().size(), 1);
            while (desk.offers("actUndo"))
                desk.press(Qt::Key_Z, Qt::ControlModifier);
            QCOMPARE(desk.editor().report().saveText(), began);
            QVERIFY(!desk.front<QWidget>().windowTitle().endsWith('*'));
            desk.pick("zoom", "150");
        });
        shop.design([&] {
            QCOMPARE(desk.canvas().zoom(), 150);
            desk.pick("zoom", "Ancho");
        });
        QCOMPARE(scriptedPrompts().shown.join('|'), "");
    }

    void everyComponentCanBePlacedAndEdited()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.design([&] {
            ModelEditor &editor = desk.editor();
            const QString source = addView(editor, "Client").objectName();
            for (const char *column : {"clNom", "clJour", "clRE"})
                placeField(editor, {source, "Client", column}, desk.object<ReportBand>("PieDePagina"),
                           {0, contentHeight(desk.object<ReportBand>("PieDePagina"))});
            setBandHeight(editor, desk.object<ReportBand>("Detalle"), 150'000);
            int count = 0;
            for (const PalettePage &page : palettePages()) {
                for (const PaletteEntry &entry : page.entries) {
                    desk.clickRow("palette", {page.caption, entry.caption});
                    desk.drag(desk.pointIn("Detalle", {1 + count % 5 * 36.0, 1 + (count - count % 5) * 3.2}),
                              {34, 14});
                    QCOMPARE(editor.current().metaObject()->className(), entry.className);
                    for (const auto &[property, field] :
                         {std::pair{"DataField", "clJour"}, {"RowField", "clNom"}, {"ColumnField", "clRE"}})
                        if (editor.current().property(property).isValid())
                            setSelectionProperty(editor, property, field);
                    ++count;
                }
            }
            const auto open = [&](const char *name, const std::function<void()> &steps) {
                editor.select({&desk.object(name)});
                desk.canvas().setFocus();
                shop.answer({}, name, steps);
            };
            open("TextoLargo", [&] { desk.type("Gracias\npor su compra"); });
            open("TextoConFormato", [&] { desk.type("Oferta"); });
            open("GraficoDeCampos", [&] {
                desk.click("actAdd_series");
                desk.pickProperty("YValueSource", editor.dictionary().aliasOf("Client", "clJour"),
                                  "seriesInspector");
            });
            open("MarcoDeTabla", [&] {
                desk.click("actAdd");
                desk.typeProperty("Width", "25", "columnInspector");
                desk.click("actUp");
            });
            QCOMPARE(desk.object<TEpTableau>("MarcoDeTabla").Groups[0].Columns[1].Width, 25'000);
            QCOMPARE(desk.object<TEpMemo>("TextoLargo").Text, "Gracias\npor su compra");
            QCOMPARE(desk.object<TEpChart>("GraficoDeCampos").Series.size(), 1);

            editor.select({&desk.object("Cuadricula")});
            for (const char *typed : {"4", "muchas"}) {
                emit desk.canvas().customContextMenuRequested({});
                QApplication::activePopupWidget()->close();
                scriptedPrompts().typed = {typed};
                desk.click("ColCount");
                QCOMPARE(desk.object<TSimpleGrid>("Cuadricula").ColCount(), 4);
            }
            desk.picture("designer-palette");
            desk.previewed();
            QCOMPARE(desk.text("previewFault"), "");
            desk.picture("designer-palette-preview");
        });
    }

    void aFaultNamesItsPlaceAndIsMendedThere()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.invoiceScreen();
        shop.design([&] {
            const auto goToFault = [&](const QString &message) {
                desk.previewed();
                VERIFY_HOLDS(desk.text("previewFault"), message);
                desk.picture("designer-fault");
                desk.editor().select({&desk.editor().report()});
                desk.click("actShowFault");
            };
            desk.clickRow("objects", {"Informe", "Cuerpo"});
            desk.typeProperty("Height", "400");
            goToFault("Cuerpo: la banda");
            desk.typeProperty("Height", "20");

            desk.turnTo(Code);
            desk.focus("code");
            desk.type("let n = 0;\nwhile (n < 1 {}");
            VERIFY_HOLDS(desk.text("codeFault"), "Línea 2");
            desk.picture("designer-code");
            desk.press(Qt::Key_Z, Qt::ControlModifier);
            QCOMPARE(desk.text("code"), "let n = 0;");
            desk.type("\nwhile (n < 1) {}");
            goToFault("Cuerpo: OnBeforePrint: el script no termina");
            QCOMPARE(desk.focused(), "code");
            desk.press(Qt::Key_Z, Qt::ControlModifier);

            auto &lines = desk.object<ReportDataView>("Lineas");
            editView(desk.editor(), lines,
                     [&] { storeField(lines, {.FieldAlias = "Mal", .Expression = "vlQte *"}); });
            goToFault("Lineas: ");
            shop.showViewPart(1);
            desk.clickRow("viewFields", {"Mal"});
            desk.press(Qt::Key_Delete);
            VERIFY_HOLDS(desk.previewed(), shop.number);
            QCOMPARE(desk.text("previewFault"), "");
        });
        QCOMPARE(scriptedPrompts().shown.join('|'), "");
    }

    void aPreviewCanBeCancelled()
    {
        DesignShop shop;
        for (int i = 0; i < 20; ++i)
            shop.customer(QString::number(i));
        DesignerDesk &desk = shop.desk;
        shop.design([&] {
            ModelEditor &editor = desk.editor();
            placeField(editor, {addView(editor, "Client").objectName(), "Client", "clID"},
                       desk.object<ReportBand>("Detalle"), {});
            editor.select({&desk.object<ReportBand>("Detalle")});
            setSelectionProperty(
                editor, "OnBeforePrint",
                "this.OutOfSpace = true; for (const end = Date.now() + 30; Date.now() < end;);");
            auto &viewer = desk.control<TEpViewer>("viewer");
            viewer.connect(&viewer, &TEpViewer::changed, &viewer, [&] {
                if (viewer.PageCount() == 2)
                    QTimer::singleShot(0, &viewer, [&] {
                        desk.front<QWidget>().findChild<QAction *>("actCancel")->trigger();
                    });
            });
            desk.previewed();
            VERIFY_HOLDS(desk.text("position"), "incompleta");
            QVERIFY(viewer.PageCount() < 10);
        });
    }

    void nothingIsLostOrReplacedUnasked()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        ScriptedPrompts &user = scriptedPrompts();
        const QString shipped = shop.invoiceScreen().ModelFile(), own = withExtension(shipped, ".rtu");
        const QByteArray before = readFile(shipped);
        writeFile(own, "mine");
        shop.design([&] {
            desk.editor().select({&desk.object("Logotipo")});
            desk.press(Qt::Key_Down);
            for (const char *command : {"actSave", "actNew", "actOpen", "actClose"}) {
                user.answers = {Answer::Cancel};
                desk.click(command);
                QCOMPARE(user.takeShown().size(), 1);
                QCOMPARE(desk.object("Logotipo").Top, 1000);
            }
            user.typed = {shipped};
            desk.click("actSaveAs");
            VERIFY_HOLDS(user.takeShown().join(' '), "Factura.rtu» ya existe");
            QCOMPARE(readFile(own), "mine");

            user.answers = {Answer::No};
            user.typed = {own};
            desk.click("actOpen");
            VERIFY_HOLDS(user.takeShown().value(1), "Error en el modelo");
            desk.editor().select({&desk.object("Descuento")});
            desk.click("actDelete");
            VERIFY_HOLDS(user.takeShown().join(' '), "el código de «Informe»");

            user.typed = {"Otra 2.0.RTM"};
            desk.click("actSaveAs");
            QCOMPARE(QDir().entryList({"Otra*"}), QStringList{"Otra 2.0.rtu"});
            QCOMPARE(desk.object("Logotipo").Top, 1000);
        });
        QCOMPARE(readFile(shipped), before);
    }

    void randomEditsLeaveAModelThatLoadsAndCanAllBeUndone()
    {
        DesignShop shop;
        DesignerDesk &desk = shop.desk;
        shop.invoiceScreen();
        shop.design([&] {
            ModelEditor &editor = desk.editor();
            const QString began = editor.report().saveText();
            QRandomGenerator dice(2007);
            for (int step = 0; step < 100; ++step) {
                editAtRandom(editor, dice);
                desk.settle();
                if (step % 10 == 0) {
                    desk.turnTo(DesignerDesk::Tab(dice.bounded(2) * dice.bounded(4)));
                    editor.save("random.rtu");
                    TEpReport loaded;
                    loaded.LoadFromFile("random.rtu");
                }
            }
            const QString ended = editor.report().saveText();
            const int steps = editor.history().index();
            QVERIFY(steps > 20);
            desk.turnTo(Data);
            editor.history().setIndex(0);
            QCOMPARE(editor.report().saveText(), began);
            editor.history().setIndex(steps);
            QCOMPARE(editor.report().saveText(), ended);
        });
        QCOMPARE(scriptedPrompts().shown.join('|'), "");
    }
};

TARVOS_TEST(DesignerTest)
#include "DesignerTest.moc"
