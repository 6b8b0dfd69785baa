// One window with every control in each of its states. The test leaves its pictures, at 100 % and 200 %,
// beside the test program as gallery-*.png, for people to look at.

#include "controls/commands/Actions.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/Bevel.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/PeriodPicker.h"
#include "controls/pickers/PictureView.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/values/Clock.h"
#include "platform/values/Value.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QAccessible>
#include <QGridLayout>
#include <QProcess>

namespace {

class Gallery : public QWidget {
public:
    Gallery()
    {
        auto *title = new TEOfficeHeaderBar;
        title->setTitle("Clientes & proveedores");
        title->SetImageIndex(Picture::Table);

        auto *side = new QVBoxLayout;
        side->addWidget(choices());
        side->addWidget(buttons());
        side->addWidget(shapes(), 1);
        auto *box = new TEScrollBox;
        box->content()->setLayout(edits());
        box->setMinimumSize(box->content()->sizeHint());
        auto *whole = new QGridLayout(this);
        whole->addWidget(title, 0, 0, 1, 2);
        whole->addWidget(box, 1, 0);
        whole->addLayout(side, 1, 1);
    }

private:
    /// Filled, empty and read-only.
    template <class Control>
    void addRow(
        QGridLayout &grid, const QString &caption, const QVariant &value,
        const std::function<void(Control &)> &prepare = [](Control &) {})
    {
        const int row = grid.rowCount();
        auto *label = new TELabel(caption);
        grid.addWidget(label, row, 0);
        for (int column = 1; column <= 3; ++column) {
            auto *control = new Control;
            prepare(*control);
            control->SetValue(column == 2 ? nullValue() : value);
            control->SetReadOnly(column == 3);
            grid.addWidget(control, row, column);
            if (column == 1)
                label->SetFocusControl(control);
            else
                control->setAccessibleName(caption);
        }
    }

    QLayout *edits()
    {
        auto &grid = *new QGridLayout;
        addRow<TEEdit>(grid, "&Nombre", "Ferretería Núñez");
        addRow<TECurrencyEdit>(grid, "Importe", toValue("-12345.6"_eur));
        addRow<TESpinEdit>(grid, "Copias", 3);
        addRow<TEDateEdit>(grid, "Fecha", toValue(QDate(2024, 8, 28)));
        addRow<TETimeEdit>(grid, "Hora", 0.6);
        addRow<TEPickEdit>(grid, "Tratamiento", "Sra.", [](auto &edit) {
            edit.Items = {"Sr.", "Sra.", "S.L."};
        });
        addRow<TEButtonEdit>(grid, "Cliente", "C0042", [](auto &edit) {
            SetButtonGlyphs(&edit, {Picture::EditBtnForm, Picture::EditBtnList});
        });
        addRow<TEFolderEdit>(grid, "Carpeta", "/datos/copias");
        addRow<TEFileOpenEdit>(grid, "Documento", "pedido.pdf", [](auto &edit) { edit.InitButtons({}); });
        addRow<TEFileSaveEdit>(grid, "Destino", "clientes.txt");
        addRow<TEHyperLinkEdit>(grid, "Sitio web", "www.ejemplo.es");
        addRow<TEImageEdit>(grid, "Estado", "P", [](auto &list) {
            list.SetItems("P;R;", "Pagada;Rechazada;", pictureIcon, "20;18;");
        });
        addRow<TEListEdit>(grid, "Unidad", "K", [](auto &list) {
            list.AddItem("K", "Kilogramo");
            list.GetButtons().insert(0, EditButtons::Glyph);
            SetButtonGlyphs(&list, {Picture::EditBtnForm});
        });
        addRow<TEPickDateList>(grid, "Periodo", int(Period::LastTwelveMonths));
        addRow<TEMemo>(grid, "Notas", "Entregar por la mañana.\nLlamar antes.\nPuerta 3.");
        addRow<TECheckBox>(grid, "Casilla", true, [](auto &box) { box.setText("Recargo"); });
        addRow<TELabel>(grid, "Etiqueta", "<b>Gil & Hijos</b>");
        pictureIcon(Picture::GotoWeb).pixmap(48).save("logo.png");
        addRow<TEPictureView>(grid, "Imagen", "logo.png");
        static_cast<TEPictureView *>(grid.itemAtPosition(grid.rowCount() - 1, 2)->widget())
            ->SetFileName("falta.png");
        return &grid;
    }

    QWidget *choices()
    {
        auto *group = new TEGroupBox("Opciones");
        auto *grid = new QGridLayout(group);
        auto *manager = new TERadioManager(group);
        for (const char *caption : {"Elegida", "Libre", "Desactivada", "A la derecha", "Como botón",
                                    "Un texto largo que ocupa más de una línea"}) {
            const int position = grid->count();
            grid->addWidget(manager->addChoice(caption, caption), position / 3, position % 3);
        }
        manager->SetValue("Elegida");
        const auto &radios = manager->Buttons();
        radios[2]->setEnabled(false);
        radios[3]->SetAlignmentButton(taRightJustify);
        radios[3]->SetAlignment(taRightJustify);
        radios[4]->SetPushLike(true);
        radios[5]->SetWordWrap(true);
        radios[5]->SetVerticalAlignment(vaTop);

        auto *wrapped = new TECheckBox("Otro texto largo que también ocupa dos líneas");
        wrapped->SetMultiLine(true);
        auto *link = new TELabel("www.ejemplo.es");
        link->SetLinkMode(true);
        grid->addWidget(new TECheckBox("Sin marcar"), 2, 0);
        grid->addWidget(link, 2, 1);
        grid->addWidget(wrapped, 2, 2);
        return group;
    }

    /// A row for each style: up, down, disabled, picture alone.
    QWidget *buttons()
    {
        auto *group = new TEGroupBox("Botones");
        auto *grid = new QGridLayout(group);
        auto &actions = *new TEActionList(this);
        TEAction *save = InitAction(actions, {.caption = "&Guardar", .imageIndex = Picture::FileSave});
        TEAction *print = InitAction(actions, {.caption = "Imprimir", .imageIndex = Picture::FilePrint});
        print->setEnabled(false);
        for (const TEButtonStyle style : {bstNormal, bstFlat, bstUltraFlat, bstNone}) {
            TESpeedButton *row[4];
            for (int column = 0; column < 4; ++column) {
                row[column] = new TESpeedButton(column == 2 ? *print : *save, group);
                row[column]->SetStyle(style);
                grid->addWidget(row[column], style, column, column == 3 ? Qt::AlignLeft : Qt::Alignment());
            }
            row[1]->SetGroupIndex(style);
            row[1]->SetDown(true);
            row[3]->SetShowCaption(false);
        }
        for (const TEButtonLayout layout : {blGlyphLeft, blGlyphRight, blGlyphTop, blGlyphBottom}) {
            auto *button = new TESpeedButton(*save);
            button->SetLayout(layout);
            button->SetMargin(5);
            grid->addWidget(button, 4, layout);
        }
        auto *gradient = new TECustomGrdSpeedButton;
        gradient->setText("Degradado");
        auto *disabled = new TEButton("Cancelar");
        disabled->setEnabled(false);
        grid->addWidget(new TEButton("&Aceptar"), 5, 0);
        grid->addWidget(disabled, 5, 1);
        grid->addWidget(gradient, 5, 2);
        return group;
    }

    static QWidget *shapes()
    {
        auto *panel = new TEPanel;
        auto *grid = new QGridLayout(panel);
        grid->setContentsMargins({});
        grid->addWidget(new TEBevel(bsSeparator, "Separador"), 0, 0, 1, 3);
        const std::pair<TEBevelShape, const char *> bevels[] = {
            {bsBox, "Caja"},
            {bsFrame, "Marco"},
            {bsSpacerCaption, "Solo un texto, que ocupa varias líneas"},
            {bsTopLine, "Arriba"},
            {bsBottomLine, "Abajo"},
            {bsSpacer, "Invisible"},
            {bsLeftLine, "Izquierda"},
            {bsRightLine, "Derecha"}};
        for (int position = 3; const auto &[shape, caption] : bevels) {
            auto *bevel = new TEBevel(shape, caption);
            bevel->SetWordWrap(shape == bsSpacerCaption);
            bevel->SetTransparent(shape != bsBox);
            grid->addWidget(bevel, position / 3, position % 3);
            ++position;
        }
        auto *raised = new TEPanel;
        raised->setFrameStyle(QFrame::Panel | QFrame::Raised);
        raised->SetCaption("Panel");
        grid->addWidget(raised, 3, 2);
        return panel;
    }
};

void savePicture(QWidget &widget, const QString &name)
{
    const QString scale = QString::number(qRound(100 * widget.devicePixelRatioF()));
    QVERIFY(widget.grab().save(QCoreApplication::applicationDirPath() + "/gallery-" + name + '-' + scale +
                               ".png"));
}

} // namespace

class GalleryTest : public QObject {
    Q_OBJECT

public:
    static int child(const QStringList &)
    {
        GalleryTest test;
        return QTest::qExec(&test, {"GalleryTest", "nothingIsCutOrNameless", "dropDownsFitOnTheScreen"});
    }

private slots:
    void initTestCase()
    {
        applyLook();
        setClock(wallTime({2024, 8, 20}));
    }

    void nothingIsCutOrNameless()
    {
        Gallery gallery;
        activate(gallery);
        gallery.findChild<TEEdit *>()->setFocus();
        savePicture(gallery, "window");

        const int editHeight = gallery.findChild<TEEdit *>()->height();
        for (QWidget *widget : gallery.findChildren<QWidget *>()) {
            const char *name = widget->metaObject()->className();
            if (!widget->isVisible() || !QByteArray(name).startsWith("TE"))
                continue;
            QVERIFY2(widget->parentWidget()->rect().contains(widget->geometry()), name);
            QVERIFY2(widget->width() >= widget->minimumSizeHint().width(), name);
            if (widget->inherits("QLineEdit") || widget->inherits("QComboBox") ||
                widget->inherits("QAbstractSpinBox"))
                QCOMPARE(widget->height(), editHeight);
            if (widget->focusPolicy() != Qt::NoFocus)
                QVERIFY2(!QAccessible::queryAccessibleInterface(widget)->text(QAccessible::Name).isEmpty(),
                         name);
        }
    }

    void dropDownsFitOnTheScreen()
    {
        Gallery gallery;
        activate(gallery);
        const std::pair<QWidget *, const char *> edits[] = {
            {gallery.findChild<TEDateEdit *>(), "calendar"},
            {gallery.findChild<TEPickEdit *>(), "suggestions"},
            {gallery.findChild<TEPickDateList *>(), "periods"}};
        for (const auto &[edit, name] : edits) {
            gallery.move(gallery.pos() - edit->mapToGlobal(QPoint()));
            edit->setFocus();
            press(Qt::Key_F4);
            QWidget *popup = QApplication::activePopupWidget();
            QVERIFY2(popup && popup->screen()->geometry().contains(popup->geometry()), name);
            savePicture(*popup, name);
            press(Qt::Key_Escape);
        }
    }

    void sameAtTwiceTheScale()
    {
        qputenv("QT_SCALE_FACTOR", "2");
        const auto dense = startChild({});
        QVERIFY(dense->waitForFinished(60'000));
        QVERIFY2(dense->exitStatus() == QProcess::NormalExit && dense->exitCode() == 0, dense->readAll());
    }
};

TARVOS_TEST(GalleryTest)
#include "GalleryTest.moc"
