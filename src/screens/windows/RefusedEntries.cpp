#include "screens/windows/RefusedEntries.h"

#include "controls/grids/EditableTreeList.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "screens/windows/ScreenWindow.h"
#include "widgets/editing/Refusals.h"

#include <QLabel>

namespace {

/// An entry's place as the user finds it.
struct Spot {
    const RefusedEntry *entry;
    QString name;
    QString text; ///< what it shows now
    std::function<QWidget *()> edit;
};

/// As its label calls it, or else as a screen reader does.
QString nameOf(const QWidget &edit, const QWidget &window)
{
    for (const QLabel *label : window.findChildren<QLabel *>()) {
        if (label->buddy() == &edit)
            return withoutAccelerator(label->text());
    }
    return edit.accessibleName();
}

/// Nothing once the row has been deleted.
std::optional<Spot> spotInGrid(const RefusedEntry &entry, TEdxTreeList &grid, ScreenWindow &window)
{
    RowList &rows = grid.rows();
    TreeColumn *column = rows.ColumnByName(entry.place.column);
    RowNode *row = rows.Item(0);
    while (row && row->number() != entry.place.row)
        row = row->GetNext();
    if (!row || !column)
        return std::nullopt;
    const auto edit = [&grid, &rows, &window, row, column] {
        window.focusControl(grid);
        rows.SetFocusedNode(row);
        rows.SetFocusedColumn(column);
        grid.ShowEditor();
        return grid.InplaceEditor();
    };
    return Spot{&entry, Format(tr("%s (ligne %d)"), column->Caption, grid.lineOf(row) + 1),
                rows.look(*row, *column).text, edit};
}

/// A password shows no letter.
QString textIn(const QWidget &control)
{
    for (const char *property : {"displayText", "currentText", "text"}) {
        if (const QVariant text = control.property(property); text.isValid())
            return text.toString();
    }
    return {};
}

std::optional<Spot> spotOf(const RefusedEntry &entry, ScreenWindow &window)
{
    QWidget &control = *entry.place.control;
    if (auto *grid = dynamic_cast<TEdxTreeList *>(&control))
        return spotInGrid(entry, *grid, window);
    const auto edit = [&control, &window] {
        window.focusControl(control);
        if (control.metaObject()->indexOfSlot("selectAll()") >= 0)
            QMetaObject::invokeMethod(&control, "selectAll");
        return &control;
    };
    return Spot{&entry, nameOf(control, window), textIn(control), edit};
}

} // namespace

bool confirmRefusals(ScreenWindow &window, const QString &question, const QWidget *page)
{
    const QWidget &kept = page ? *page : window;
    const QList<RefusedEntry> entries = refusedEntries(kept);
    QList<Spot> spots;
    QString text;
    for (const RefusedEntry &entry : entries) {
        const std::optional<Spot> spot = spotOf(entry, window);
        if (!spot)
            continue;
        spots << *spot;
        const QString held = spot->text.isEmpty() ? tr("un vide") : spot->text;
        text += entry.typed.isEmpty() ? Format(tr("%s n'a pas été vidé ; il y reste %s."), spot->name, held)
                                      : Format(tr("« %s » n'a pas été accepté dans %s ; il y reste %s."),
                                               entry.typed, spot->name, held);
        text += '\n';
    }
    if (spots.isEmpty() || confirm(text + question, Answer::No)) {
        forgetRefusals(kept);
        return true;
    }
    const Spot &first = spots.first();
    if (QWidget *edit = first.edit())
        tellRefusal(*edit, first.entry->typed, first.entry->reason);
    return false;
}
