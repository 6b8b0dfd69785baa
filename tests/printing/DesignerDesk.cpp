#include "tests/printing/DesignerDesk.h"

#include "controls/edits/ListEdits.h"
#include "printing/designer/ModelDesigner.h"
#include "printing/window/PagePreview.h"
#include "tests/support/Test.h"
#include "widgets/panels/Inspector.h"

#include <QMimeData>
#include <QTabWidget>

namespace {

void pickIn(QWidget &list, const QString &caption)
{
    auto &edit = dynamic_cast<TEImageEdit &>(list);
    const int index = edit.findText(caption, Qt::MatchStartsWith);
    if (index < 0)
        throw Error(caption + " is not among " + edit.Descriptions().join('|'));
    edit.SetItemIndex(index);
}

} // namespace

DesignerDesk::DesignerDesk()
{
    // No main window is there to do it when the last company closes.
    FreeModeleDesigner();
}

ModelEditor &DesignerDesk::editor() const
{
    for (ScreenWindow *window : openScreenWindows())
        if (auto *designer = dynamic_cast<TfrmReportDesigner *>(window))
            return designer->editor();
    throw Error("The designer isn't open");
}

void DesignerDesk::turnTo(Tab tab)
{
    QTabBar *bar = control<QTabWidget>("tabs").tabBar();
    QTest::mouseClick(bar, Qt::LeftButton, {}, bar->tabRect(tab).center());
    settle();
}

QPoint DesignerDesk::pointIn(const QString &name, QPointF offset) const
{
    return (canvas().rectOf(object<ReportObject>(name)).topLeft() + offset * canvas().pixelsPerMillimetre())
        .toPoint();
}

void DesignerDesk::clickAt(QPoint point, Qt::KeyboardModifiers modifiers)
{
    canvas().setFocus();
    QTest::mouseClick(canvas().viewport(), Qt::LeftButton, modifiers, point);
    settle();
}

void DesignerDesk::drag(QPoint from, QPointF by)
{
    QWidget *paper = canvas().viewport();
    const QPointF way = by * canvas().pixelsPerMillimetre();
    canvas().setFocus();
    QTest::mousePress(paper, Qt::LeftButton, {}, from);
    for (double share : {0.3, 0.6, 1.0}) {
        QTest::mouseMove(paper, from + (way * share).toPoint());
        settle();
    }
    QTest::mouseRelease(paper, Qt::LeftButton, {}, from + way.toPoint());
    settle();
}

QTreeWidgetItem &DesignerDesk::rowOf(const QString &tree, const QStringList &captions)
{
    auto &view = control<QTreeWidget>(tree);
    front<ScreenWindow>().focusControl(view);
    QTreeWidgetItem *row = view.invisibleRootItem();
    for (const QString &caption : captions) {
        int position = 0;
        while (position < row->childCount() && row->child(position)->text(0) != caption)
            ++position;
        if (!(row = row->child(position)))
            throw Error(tree + " has no row " + caption);
    }
    view.scrollToItem(row);
    settle();
    return *row;
}

void DesignerDesk::clickRow(const QString &tree, const QStringList &captions)
{
    const QTreeWidgetItem &row = rowOf(tree, captions);
    QTest::mouseClick(row.treeWidget()->viewport(), Qt::LeftButton, {},
                      row.treeWidget()->visualItemRect(&row).center());
    settle();
}

void DesignerDesk::drop(const QString &tree, const QStringList &captions, QPoint at)
{
    QTreeWidgetItem &row = rowOf(tree, captions);
    const QTreeWidget &view = *row.treeWidget();
    const std::unique_ptr<QMimeData> data(view.model()->mimeData({view.indexFromItem(&row)}));
    QDragEnterEvent enter(at, Qt::CopyAction, data.get(), Qt::LeftButton, {});
    QDropEvent drop(at, Qt::CopyAction, data.get(), Qt::LeftButton, {});
    for (QEvent *event : {static_cast<QEvent *>(&enter), static_cast<QEvent *>(&drop)})
        QApplication::sendEvent(canvas().viewport(), event);
    settle();
}

QWidget &DesignerDesk::goToProperty(const QString &path, const QString &inspector)
{
    auto &rows = control<Inspector>(inspector);
    rows.setCurrentItem(rows.RowByName(path));
    rows.setFocus();
    settle();
    if (!rows.editor())
        throw Error(path + " has no editor");
    return *rows.editor();
}

void DesignerDesk::typeProperty(const QString &path, const QString &text, const QString &inspector)
{
    goToProperty(path, inspector);
    press(Qt::Key_A, Qt::ControlModifier);
    type(text);
}

void DesignerDesk::pick(const QString &list, const QString &caption)
{
    pickIn(control(list), caption);
    settle();
}

void DesignerDesk::pickProperty(const QString &path, const QString &caption, const QString &inspector)
{
    pickIn(goToProperty(path, inspector), caption);
    settle();
}

QString DesignerDesk::previewed()
{
    turnTo(Preview);
    PageStore &pages = control<TEpViewer>("viewer").pages();
    QStringList texts;
    for (int page = 0; page < pages.pageCount(); ++page)
        for (const DrawCommand &command : pages.page(page).commands)
            if (const auto *text = command.as<DrawText>())
                texts << text->text;
    return texts.join(' ');
}
