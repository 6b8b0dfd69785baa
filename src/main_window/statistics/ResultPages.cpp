#include "main_window/statistics/ResultPages.h"

#include "controls/commands/Actions.h"
#include "controls/commands/BarLists.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PlainControls.h"
#include "documents/statistics/StatisticExport.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/Options.h"
#include "main_window/statistics/ChartDialogs.h"
#include "main_window/statistics/ChartPalette.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/ExportNotice.h"
#include "platform/values/Format.h"
#include "widgets/charts/ChartWidget.h"

#include <QApplication>
#include <QBoxLayout>
#include <QBuffer>
#include <QClipboard>
#include <QDir>
#include <QMimeData>

namespace {

constexpr TextId AllFiles{3049};
constexpr TextId ExportFailed{3054};
constexpr TextId PageOfPages{23604};

struct ExportCommand {
    const char *name;
    TextId caption;
    int picture;
    Qt::Key key; ///< with Ctrl
    StatFormat format;
    const char *extension;
    TextId filter;
};

constexpr ExportCommand Exports[] = {
    {"actExportXLS", TextId{3046}, Picture::Table, Qt::Key_L, StatFormat::Spreadsheet, "xls", TextId{3052}},
    {"actExportHTML", TextId{3045}, Picture::GotoWeb, Qt::Key_H, StatFormat::Html, "htm", TextId{3053}},
    {"actExportXML", TextId{3047}, Picture::Xml, Qt::Key_X, StatFormat::Xml, "xml", TextId{3050}},
    {"actExportTXT", TextId{3048}, Picture::EditPaste, Qt::Key_T, StatFormat::Text, "txt", TextId{3051}},
};

struct ViewCommand {
    const char *name;
    TextId caption;
    int picture;
    int ChartView::*measure;
    int step;
};

constexpr ViewCommand ViewCommands[] = {
    {"actChartLeanUp", TextId{3057}, Picture::RotateUp, &ChartView::elevation, +5},
    {"actChartLeanDown", TextId{3058}, Picture::RotateDown, &ChartView::elevation, -5},
    {"actChartRotateRight", TextId{3056}, Picture::RotateRight, &ChartView::rotation, +5},
    {"actChartRotateLeft", TextId{3055}, Picture::RotateLeft, &ChartView::rotation, -5},
    {"actChartDepthUp", TextId{3059}, Picture::PerspectiveUp, &ChartView::depth, +5},
    {"actChartDepthDown", TextId{3060}, Picture::PerspectiveDown, &ChartView::depth, -5},
    {"actChartZoomIn", TextId{3061}, Picture::ZoomIn, &ChartView::zoom, +5},
    {"actChartZoomOut", TextId{3062}, Picture::ZoomOut, &ChartView::zoom, -5},
};

void apply(const ViewCommand &command, ChartView &view)
{
    view.*command.measure += command.step;
    if (command.measure == &ChartView::elevation || command.measure == &ChartView::rotation)
        view.orthogonal = false;
    if (command.measure != &ChartView::zoom)
        view.solid = true;
    view.rotation %= 360;
    view.elevation = std::clamp(view.elevation, -90, 90);
    view.depth = std::clamp(view.depth, 1, 100);
    view.zoom = std::clamp(view.zoom, 5, 500);
}

QStringList marksOf(const QList<double> &values, const QString &format, const Regional &settings = regional())
{
    QStringList marks;
    for (const double value : values)
        marks << formatNumber(value, format, settings);
    return marks;
}

Chart chartOf(const TStatItem &item, const QList<StatPoint> &points)
{
    constexpr int BarsPerPage = 5;
    TVelColorsList &palette = TVelColorsList::shared();
    ChartSeries series{.title = LoadText(item.SeriesTitle),
                       .kind = item.isPie() ? ChartSeries::Pie : ChartSeries::Bars,
                       .colour = palette.NextColor()};
    Chart chart{.title = captionOf(item.Category), .subtitle = item.name(), .showMarks = false};
    for (const StatPoint &point : points) {
        chart.labels << point.label;
        series.values << point.value.toDouble();
        series.pointColours << palette.NextColor();
    }
    series.marks = marksOf(series.values, item.numberFormat());
    chart.series = {series};
    chart.view = item.isPie() ? ChartView{.solid = true, .orthogonal = false, .rotation = 0, .elevation = 45}
                              : ChartView{.solid = true};
    chart.pointsPerPage = item.isPie() ? 0 : BarsPerPage;
    return chart;
}

QByteArray asBitmapFile(const QImage &image)
{
    QBuffer file;
    CHECK_INVARIANT(image.save(&file, "BMP"));
    return file.data();
}

} // namespace

ResultPage::ResultPage(QWidget *parent)
    : QWidget(parent), actions(new TEActionList(this)), menu(new TEPopupMenu(this))
{
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
}

void ResultPage::place(QWidget *content, bool barShowsCaptions)
{
    CreateBarDockFromMenu(*this, *menu, {.showCaptions = barShowsCaptions});
    static_cast<QBoxLayout *>(layout())->addWidget(content, 1);
    content->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(content, &QWidget::customContextMenuRequested, this,
            [this, content](QPoint position) { menu->popup(content->mapToGlobal(position)); });
}

void ResultPage::saveAs(const FileDialog &dialog, const std::function<QByteArray()> &content,
                        const std::function<QString(const QString &)> &failureText)
{
    FileDialog inExportFolder = dialog;
    inExportFolder.Open = false;
    inExportFolder.InitialDir = GetAppOptions().GetPathExport();
    QDir().mkpath(inExportFolder.InitialDir);
    const std::optional<QString> name = ExecuteFileDialog(inExportFolder);
    try {
        if (!name)
            return;
        writeFile(*name, content());
        tellFileExported(*name);
    } catch (const Error &error) {
        throw Error(failureText(QDir::toNativeSeparators(*name)) + "\n\n" + error.message());
    }
}

// The figures

FiguresPage::FiguresPage(QWidget *parent)
    : ResultPage(parent), rows_(new TEADODataSet({}, this)), grid_(new TEdxDBGrid)
{
    for (const ExportCommand &command : Exports) {
        const auto save = [this, &command] {
            // The figures of this moment: the statistic may run again while the user chooses the file.
            saveAs({.DefaultExt = command.extension,
                    .Filter = FormatText(command.filter, LoadText(AllFiles)),
                    .FileName = QString("Export") + command.extension},
                   std::bind_front(exportStatistic, command.format, seriesTitle_, points_),
                   [](const QString &name) { return FormatText(ExportFailed, name); });
        };
        const auto update = [this](TEAction &action) {
            action.setEnabled(IsActionActive(action) && !points_.isEmpty());
        };
        AddActionMenuItem(
            *menu,
            *InitAction(*actions, {command.name, LoadText(command.caption), command.picture, save, update}),
            {}, Qt::CTRL | command.key);
    }
    grid_->setObjectName("grdData");
    grid_->SetDataSet(rows_);
    place(grid_, true);
}

void FiguresPage::showFigures(const TStatItem &item, const QList<StatPoint> &points)
{
    constexpr int LabelWidth = 45;
    seriesTitle_ = LoadText(item.SeriesTitle);
    points_ = points;
    QList<QVariantList> rows;
    for (const StatPoint &point : points)
        rows << QVariantList{int(rows.size()) + 1, point.label, toValue(point.value)};
    rows_->open({{.name = "N", .type = ColumnType::Integer, .displayLabel = ::tr("N° ")},
                 {.name = "LABELS",
                  .type = ColumnType::Text,
                  .displayLabel = statLabelHeading(),
                  .displayWidth = LabelWidth},
                 {.name = "VALEURS",
                  .type = ColumnType::Money,
                  .displayLabel = seriesTitle_,
                  .displayFormat = item.numberFormat()}},
                rows);
    grid_->CreateDefaultColumns();
}

void FiguresPage::clear()
{
    points_.clear();
    rows_->close();
    grid_->SetColumns({});
}

// The chart

ChartPage::ChartPage(QWidget *parent) : ResultPage(parent), chart_(new ChartWidget)
{
    addPictureCommands();
    menu->addSeparator();
    addViewCommands();
    chart_->setObjectName("chart");
    chart_->setFocusPolicy(Qt::StrongFocus);
    layout()->addWidget(createNavigator());
    place(chart_, false);
}

void ChartPage::showFigures(const TStatItem &item, const QList<StatPoint> &points)
{
    original_ = chartOf(item, points);
    markFormat_ = item.numberFormat();
    chart_->setChart(original_);
}

void ChartPage::clear(const QString &note)
{
    original_ = {};
    chart_->setChart(original_);
    chart_->setEmptyText(note);
}

void ChartPage::focusChart()
{
    chart_->setFocus();
}

bool ChartPage::print()
{
    if (chart_->chart().series.isEmpty())
        return false;
    Chart printed = chart_->chart();
    ChartSeries &figures = printed.series.first();
    figures.marks = marksOf(figures.values, markFormat_, spanishRegional());
    previewChart(printed);
    return true;
}

void ChartPage::addCommand(const char *name, TextId caption, int picture, std::function<void()> execute)
{
    const auto update = [](TEAction &action) { action.setEnabled(IsActionActive(action)); };
    AddActionMenuItem(*menu,
                      *InitAction(*actions, {name, LoadText(caption), picture, std::move(execute), update}));
}

void ChartPage::addPictureCommands()
{
    addCommand("actChartProperty", TextId{3119}, Picture::Property, [this] {
        // What was edited is dropped when the statistic has run again meanwhile.
        Chart edited = chart_->chart();
        const QList<double> values = edited.series.value(0).values;
        if (editChart(edited) && values == chart_->chart().series.value(0).values)
            chart_->setChart(edited);
    });
    addCommand("actChartPrint", TextId{3376}, Picture::FilePrint, [this] { print(); });
    addCommand("actChartCopyBMP", TextId{3377}, Picture::EditCopy,
               [this] { QApplication::clipboard()->setImage(chart_->toImage()); });
    addCommand("actChartCopyWMF", TextId{3378}, Picture::Drawing, [this] {
        auto *picture = new QMimeData;
        picture->setData("image/svg+xml", chart_->toSvg());
        picture->setImageData(chart_->toImage());
        QApplication::clipboard()->setMimeData(picture);
    });
    addCommand("actChartSaveBMP", TextId{3379}, Picture::FileSave, [this] {
        savePicture("bmp", ::tr("Fichiers BMP (*.BMP)|*.BMP|Tous les fichiers (*.*)|*.*"),
                    [this] { return asBitmapFile(chart_->toImage()); });
    });
    addCommand("actChartSaveWMF", TextId{3380}, Picture::TransfertDoc, [this] {
        savePicture("svg", ::tr("Fichiers SVG (*.SVG)|*.SVG|Tous les fichiers (*.*)|*.*"),
                    [this] { return chart_->toSvg(); });
    });
}

void ChartPage::savePicture(const QString &extension, const QString &filter,
                            const std::function<QByteArray()> &content)
{
    saveAs({.DefaultExt = extension, .Filter = filter, .FileName = ::tr("Image")}, content,
           [](const QString &name) -> QString {
               return ::tr("Impossible d'enregistrer l'image sous :") + '\n' + name;
           });
}

void ChartPage::addViewCommands()
{
    for (const ViewCommand &command : ViewCommands) {
        addCommand(command.name, command.caption, command.picture, [this, &command] {
            Chart chart = chart_->chart();
            apply(command, chart.view);
            chart_->setChart(chart);
        });
    }
    addCommand("actChartCancel", TextId{3063}, Picture::Cancel, [this] { chart_->setChart(original_); });
}

QWidget *ChartPage::createNavigator()
{
    auto *navigator = new QWidget;
    navigator->setObjectName("cpnChart");
    auto *row = new QHBoxLayout(navigator);
    row->setContentsMargins(2, 2, 2, 2);
    row->setSpacing(2);

    const auto addButton = [&](const char *name, const QString &caption, int picture,
                               std::function<int(const Chart &)> page) {
        const auto update = [this, page](TEAction &action) {
            const Chart &chart = chart_->chart();
            action.setEnabled(page(chart) != chart.page && page(chart) >= 0 &&
                              page(chart) < chart.pageCount());
        };
        TEAction *action =
            InitAction(*actions, {name, caption, picture,
                                  [this, page] { chart_->showPage(page(chart_->chart())); }, update});
        auto *button = new TESpeedButton(*action);
        button->SetShowCaption(false);
        button->SetStyle(bstUltraFlat);
        button->setToolTip(caption);
        button->setFocusPolicy(Qt::NoFocus);
        row->addWidget(button);
    };
    addButton("actChartFirst", ::tr("Premier"), Picture::DbFirst, [](const Chart &) { return 0; });
    addButton("actChartPrior", ::tr("Précédent"), Picture::DbPrior,
              [](const Chart &chart) { return chart.page - 1; });
    addButton("actChartNext", ::tr("Suivant"), Picture::DbNext,
              [](const Chart &chart) { return chart.page + 1; });
    addButton("actChartLast", ::tr("Dernier"), Picture::DbLast,
              [](const Chart &chart) { return chart.pageCount() - 1; });

    auto *position = new TELabel;
    position->setObjectName("lblChartPage");
    position->setIndent(fontMetrics().height() / 2);
    row->addWidget(position, 1);
    connect(chart_, &ChartWidget::changed, position, [this, position] {
        position->setText(FormatText(PageOfPages, chart_->chart().page + 1, chart_->chart().pageCount()));
    });
    return navigator;
}
