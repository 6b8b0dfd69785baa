#include "main_window/statistics/ChartDialogs.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "platform/messages/Prompts.h"
#include "printing/output/PrinterDevice.h"
#include "printing/window/PagePreview.h"
#include "screens/windows/Dialog.h"

#include <QBoxLayout>
#include <QColorDialog>
#include <QPrinter>
#include <QScreen>

namespace {

class ChartEditor : public TfrmDialog {
public:
    static constexpr TextId CaptionText{3040};

    explicit ChartEditor(Chart &chart) : chart_(chart), colours_(chart.series.value(0).pointColours) {}

protected:
    void CreateControls() override
    {
        using namespace Form;
        constexpr int MostPerPage = 100;
        constexpr int TitleWidth = 45;
        const auto check = [](const QString &caption, const QString &name, bool checked, TECheckBox *&box) {
            box = new TECheckBox(caption);
            box->setChecked(checked);
            return control(box).named(name);
        };
        addContent(Stack{make(tr("Titre"), title_).named("title").width(TitleWidth).stretch(),
                         make(tr("Sous-titre"), subtitle_).named("subtitle").stretch(),
                         make(tr("Points par page"), perPage_)
                             .named("pointsPerPage")
                             .unit(tr("(0 : tous)"))
                             .readOnly(chart_.isPie()),
                         Row{check(tr("Légende"), "legend", chart_.showLegend, legend_),
                             check(tr("Valeurs sur le graphique"), "marks", chart_.showMarks, marks_),
                             check(tr("3D"), "solid", chart_.view.solid, solid_), spacer()},
                         Group{tr("Couleurs"), make({}, points_).named("colours").wide().grow(),
                               Row{button(tr("Changer la couleur..."), [this] { chooseColour(); })
                                       .named("chooseColour")
                                       .wide(),
                                   button(tr("La même pour tous"), [this] { spreadColour(); })
                                       .named("spreadColour")
                                       .when(!chart_.isPie()),
                                   spacer()}}
                             .when(!colours_.isEmpty())});
        addOkCancel();

        title_->setText(chart_.title);
        subtitle_->setText(chart_.subtitle);
        perPage_->setRange(0, MostPerPage);
        perPage_->setValue(chart_.pointsPerPage);
        if (points_)
            listPoints();
    }

    bool CanAccept() override
    {
        const qsizetype firstShown = chart_.shownPoints().first;
        chart_.title = title_->text();
        chart_.subtitle = subtitle_->text();
        chart_.showLegend = legend_->Checked();
        chart_.showMarks = marks_->Checked();
        chart_.view.solid = solid_->Checked();
        chart_.pointsPerPage = perPage_->value();
        chart_.page = chart_.pointsPerPage > 0 ? int(firstShown / chart_.pointsPerPage) : 0;
        if (!chart_.series.isEmpty())
            chart_.series.first().pointColours = colours_;
        return true;
    }

private:
    /// Those of the page that is shown.
    void listPoints()
    {
        const auto [first, end] = chart_.shownPoints();
        for (qsizetype point = first; point < end; ++point)
            new QTreeWidgetItem(points_, {chart_.labels[point]});
        points_->setCurrentItem(points_->topLevelItem(0));
        showColours();
        connect(points_, &QTreeWidget::itemDoubleClicked, this, guardedSlot([this] { chooseColour(); }));
    }

    void showColours()
    {
        QPixmap swatch(QSize(1, 1) * fontMetrics().height());
        for (int row = 0; row < points_->topLevelItemCount(); ++row) {
            swatch.fill(colourOfRow(row));
            points_->topLevelItem(row)->setIcon(0, swatch);
        }
    }

    QColor &colourOfRow(int row) { return colours_[chart_.shownPoints().first + std::max(row, 0)]; }

    void chooseColour()
    {
        QColor &colour = colourOfRow(points_->currentIndex().row());
        if (const QColor chosen = QColorDialog::getColor(colour, this); chosen.isValid())
            colour = chosen;
        showColours();
    }

    void spreadColour()
    {
        colours_.fill(QColor(colourOfRow(points_->currentIndex().row())));
        showColours();
    }

    Chart &chart_;
    QList<QColor> colours_;
    TEEdit *title_ = nullptr;
    TEEdit *subtitle_ = nullptr;
    TESpinEdit *perPage_ = nullptr;
    TECheckBox *legend_ = nullptr;
    TECheckBox *marks_ = nullptr;
    TECheckBox *solid_ = nullptr;
    TEListView *points_ = nullptr;
};

QList<ReportPage> pagesOf(Chart chart)
{
    constexpr QSize LyingA4(297'000, 210'000);
    constexpr int Margin = 20'000;
    constexpr int MonthsOfAYear = 12;
    constexpr PaperArea area{Margin, Margin, LyingA4.width() - 2 * Margin, LyingA4.height() - 2 * Margin};
    // Paper has room for more points than a window, and a year is read as a whole.
    if (chart.pointsPerPage > 0)
        chart.pointsPerPage = std::max(chart.pointsPerPage, MonthsOfAYear);
    QList<ReportPage> pages;
    for (chart.page = 0; chart.page < chart.pageCount(); ++chart.page)
        pages.append({.paper = LyingA4, .commands = {{.area = area, .drawing = DrawChart{chart, {}}}}});
    return pages;
}

class ChartPreview : public TfrmDialog {
public:
    static constexpr TextId CaptionText{23603};

    explicit ChartPreview(const Chart &chart) : name_(chart.subtitle), pages_(pagesOf(chart)) {}

    QSize sizeHint() const override { return screen()->availableSize() * 0.7; }

protected:
    void CreateControls() override
    {
        auto *viewer = new TEpViewer;
        for (const ReportPage &page : std::as_const(pages_))
            viewer->pages().addPage(page);
        bodyLayout().addWidget(viewer, 1);
        ActiveControl = viewer;
        addButton(tr("&Imprimer"), [this] { print(); })->setObjectName("print");
        addButton(tr("&Fermer"), [this] { reject(); });
    }

private:
    void print()
    {
        QPrinter printer(QPrinter::HighResolution);
        printer.setDocName(name_);
        if (!printerChooser()(printer, this))
            return;
        const BusyCursor cursor;
        PrinterDevice device(printer);
        for (const ReportPage &page : std::as_const(pages_))
            device.addPage(page);
        device.finish();
    }

    QString name_;
    QList<ReportPage> pages_;
};

} // namespace

bool editChart(Chart &chart)
{
    return create<ChartEditor>(chart)->ShowModal() == mrOk;
}

void previewChart(const Chart &chart)
{
    create<ChartPreview>(chart)->ShowModal();
}
