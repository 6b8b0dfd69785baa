#pragma once

#include "reports/designer/ModelEditor.h"

#include <QTreeWidget>

/// All bands, groups and components of the model, also those that are hidden or covered. Its selection is the
/// editor's. What doesn't print is grey, and what has code is bold.
class ModelTree : public QTreeWidget {
public:
    explicit ModelTree(ModelEditor &editor);

    void refresh();

private:
    struct Line {
        ObjectPath path;
        int depth = 0;
        QString caption;
        QString picture;
        bool prints = true;
        bool hasCode = false;

        bool operator==(const Line &) const = default;
    };

    static void outline(const ReportObject &object, int depth, QList<Line> &lines);
    void rebuild();
    void showSelection();
    QList<ReportObject *> selectedObjects() const;

    ModelEditor &editor_;
    QList<Line> lines_;
    QList<QTreeWidgetItem *> items_; ///< one for each line
    bool refreshing_ = false;
};
