#pragma once

#include "printing/designer/BandCanvas.h"
#include "printing/designer/DesignerWindow.h"
#include "tests/screens/Desk.h"

class QTreeWidgetItem;

/// A desk at which the report designer is worked with the mouse and the keys. Distances are millimetres.
class DesignerDesk : public Desk {
public:
    enum Tab { Design, Data, Code, Preview };

    DesignerDesk();

    ModelEditor &editor() const;
    BandCanvas &canvas() const { return control<BandCanvas>("canvas"); }
    /// The object of the model with that name.
    template <class T = ReportComponent>
    T &object(const QString &name) const
    {
        T *found = editor().report().findChild<T *>(name);
        if (!found)
            throw Error("The model has no " + name);
        return *found;
    }

    void turnTo(Tab tab);
    /// In the viewport: so far from the top left corner of that band or component.
    QPoint pointIn(const QString &name, QPointF offset) const;
    void clickAt(QPoint point, Qt::KeyboardModifiers modifiers = {});
    void drag(QPoint from, QPointF by);
    /// Clicks the row of that tree which shows the last of the captions below the others.
    void clickRow(const QString &tree, const QStringList &captions);
    /// Drags such a row to the canvas.
    void drop(const QString &tree, const QStringList &captions, QPoint at);
    /// Goes to the row of the inspector and types over its value.
    void typeProperty(const QString &path, const QString &text, const QString &inspector = "inspector");
    /// Picks the item of a list, or of that property's, which begins with the caption.
    void pick(const QString &list, const QString &caption);
    void pickProperty(const QString &path, const QString &caption, const QString &inspector = "inspector");
    /// The texts of the pages in the preview, with blanks between them.
    QString previewed();

private:
    QTreeWidgetItem &rowOf(const QString &tree, const QStringList &captions);
    QWidget &goToProperty(const QString &path, const QString &inspector);
};
