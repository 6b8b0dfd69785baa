#pragma once

#include "controls/commands/Actions.h"

class QBoxLayout;
class QTreeWidget;

/// Rows of texts with a column of buttons to their right or below them. It only shows: the commands change
/// what the rows stand for, and the owner then gives the rows again. Unless it is empty, one row is current.
class ItemList : public QWidget {
public:
    using RowCommand = std::function<void(int row)>;

    /// The tree gets the name, and each action its own followed by "_" and this.
    ItemList(const QString &name, const QStringList &headings, Qt::Edge buttons = Qt::RightEdge);

    /// The user made another row current.
    std::function<void()> OnSelect;

    /// Without `current`, the same position stays current.
    void setRows(const QList<QStringList> &rows, std::optional<qsizetype> current = {});
    /// -1 when there is none.
    int currentRow() const;
    void setCurrentRow(qsizetype row);

    void addAppend(const QString &name, const QString &caption, std::function<void()> execute);
    /// A double click and Enter run it too.
    void addChange(const QString &caption, RowCommand execute);
    /// Delete runs it too.
    void addRemove(RowCommand execute);
    void addMoves(const std::function<void(int from, int to)> &move);

private:
    TEAction &addCommand(const QString &name, const QString &caption, int picture, RowCommand execute,
                         std::function<bool(int row)> offered);

    QTreeWidget *tree_;
    QBoxLayout *buttons_;
    TEActionList *actions_;
    QList<QStringList> rows_;
};
