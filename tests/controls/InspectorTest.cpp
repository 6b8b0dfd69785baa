#include "controls/grids/InspectorRows.h"
#include "foundation/installation/PictureLibrary.h"
#include "tests/controls/Looking.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QColorDialog>

class InspectorTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { applyLook(); }

    void everyKindIsEditedByKeyboard()
    {
        Between<TEdxInspector> form;
        TEdxInspector &inspector = form.control;
        inspector.addRow<TEdxInspectorTextCheckRow>("Check", "Mostrar consejos").SetChecked(false);
        inspector.addRow<InspectorTextRow>("Text", "Nombre").SetText("viejo");
        auto &pick = inspector.addRow<InspectorPickRow>("Pick", "Barra lateral");
        pick.Choices = {{"0", "Ninguna"}, {"1", "Derecha"}};
        pick.SetText("0");
        auto &folder = inspector.addRow<TInspectorFolderRow>("Folder", "Datos");
        folder.SetImageIndexFolder(Picture::FolderOpen);
        auto &file = inspector.addRow<InspectorButtonRow>("File", "Fondo");
        file.OnGetText = [](const QString &path) { return path.section('/', -1); };
        file.SetText("/fotos/mar.jpg");
        InspectorRow *style = &inspector.addCategory("Estilo");
        inspector.addRow<TEdxInspectorTextFontRow>("Font", "Fuente", style).SetFontName("No instalada");
        auto &size = inspector.addRow<TEdxInspectorTextSpinRow>("Size", "Tamaño", style);
        size.MinValue = 6;
        size.MaxValue = 50; // its value, 0, is out of range and must stay so until the user types
        auto &width = inspector.addRow<InspectorNumberRow>("Width", "Ancho", style);
        width.Format = {.displayFormat = "#,0 mm", .decimals = 0, .maxValue = 300};
        auto &color = inspector.addRow<TInspectorColorRow>("Color", "Color", style);
        color.SetColor(Qt::red);
        QStringList edited;
        inspector.OnEdited = [&](InspectorRow &row) { edited << row.Name(); };
        form.window.resize(420, 380);

        press(Qt::Key_Tab);
        for (qsizetype row = 0; row < inspector.Rows().size(); ++row)
            press(Qt::Key_Return);
        QVERIFY(form.after.hasFocus());
        QCOMPARE(edited, QStringList());

        press(Qt::Key_Backtab);
        onNextDialog([](QWidget &dialog) { QTest::keyClick(&dialog, Qt::Key_Escape); });
        press(Qt::Key_F4);
        QCOMPARE(color.Text(), "255");
        activate(form.window);
        onNextDialog([](QWidget &dialog) {
            static_cast<QColorDialog &>(dialog).setCurrentColor(Qt::blue);
            static_cast<QColorDialog &>(dialog).accept();
        });
        press(Qt::Key_F4);
        activate(form.window);
        press(Qt::Key_Up);
        type("450");
        press(Qt::Key_Up);
        type("12");
        for (int step = 0; step < 3; ++step)
            press(Qt::Key_Up);
        press(Qt::Key_Delete);
        press(Qt::Key_Up);
        scriptedPrompts().typed = {"/datos/empresas"};
        press(Qt::Key_F4);
        keepPicture(form.window, "inspector");
        press(Qt::Key_Up);
        type("D");
        press(Qt::Key_Up);
        type("Año");
        press(Qt::Key_Backtab);
        QVERIFY(form.before.hasFocus());
        press(Qt::Key_Tab);
        press(Qt::Key_Up);
        int repaintedColumn = -1;
        connect(
            inspector.model(), &QAbstractItemModel::dataChanged, this,
            [&](const QModelIndex &, const QModelIndex &last) { repaintedColumn = last.column(); },
            Qt::SingleShotConnection);
        press(Qt::Key_Space);
        QCOMPARE(repaintedColumn, InspectorRow::ValueColumn);

        QStringList values;
        for (const InspectorRow *row : inspector.Rows())
            values << row->Text();
        QCOMPARE(values.join('|'), "1|Año|1|/datos/empresas|||No instalada|12|300|16711680");

        inspector.SetReadOnly(true);
        press(Qt::Key_Space);
        press(Qt::Key_Down);
        QCOMPARE(inspector.RowByName("Check")->Text(), "1");
        QVERIFY(!inspector.editor());

        inspector.SetReadOnly(false);
        type("x");
        inspector.clear();
        QVERIFY(!inspector.editor());
    }
};

TARVOS_TEST(InspectorTest)
#include "InspectorTest.moc"
