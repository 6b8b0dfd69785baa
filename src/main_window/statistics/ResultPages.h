#pragma once

// The two pages on which a statistic shows. Each has its commands in a pop-up menu and in a tool bar, and
// their keys work only while it is in sight.

#include "documents/statistics/Statistics.h"
#include "reports/page/Chart.h"

#include <QWidget>

class ChartWidget;
class TEActionList;
class TEADODataSet;
class TEdxDBGrid;
class TEPopupMenu;
struct FileDialog;

class ResultPage : public QWidget {
protected:
    explicit ResultPage(QWidget *parent);

    /// Once the menu is filled.
    void place(QWidget *content, bool barShowsCaptions);
    /// Asks for the name and writes the file. After a failure, told with `failureText` of that name, an
    /// earlier file is still whole.
    static void saveAs(const FileDialog &dialog, const std::function<QByteArray()> &content,
                       const std::function<QString(const QString &name)> &failureText);

    TEActionList *const actions;
    TEPopupMenu *const menu;
};

/// The figures in a grid, and their exports.
class FiguresPage : public ResultPage {
public:
    explicit FiguresPage(QWidget *parent = nullptr);

    void showFigures(const TStatItem &item, const QList<StatPoint> &points);
    void clear();

private:
    TEADODataSet *rows_;
    TEdxDBGrid *grid_;
    QString seriesTitle_;
    QList<StatPoint> points_;
};

/// The chart, with the commands that turn, edit, copy, save and print it.
class ChartPage : public ResultPage {
public:
    explicit ChartPage(QWidget *parent = nullptr);

    /// It is also what Cancel returns to.
    void showFigures(const TStatItem &item, const QList<StatPoint> &points);
    /// Shows `note` in place of a chart.
    void clear(const QString &note = {});
    void focusChart();
    /// Shows its preview. False when there is no chart.
    bool print();

private:
    void addCommand(const char *name, TextId caption, int picture, std::function<void()> execute);
    void addPictureCommands();
    void addViewCommands();
    QWidget *createNavigator();
    void savePicture(const QString &extension, const QString &filter,
                     const std::function<QByteArray()> &content);

    ChartWidget *chart_;
    Chart original_;
    QString markFormat_;
};
