#pragma once

#include "screens/list_editors/DefinitionEditor.h"

class RowNode;
class TEdxTreeList;
class TreeColumn;

/// The page of a list's properties that shows its column sets, its filters or its sort orders, with their
/// marks and the commands that make, change and delete them.
///
/// Files change at once. Marks go into the given settings as they are set, and follow what happens to a file.
class DefinitionsPage : public QObject {
public:
    /// `onChange` hears of each change of a file or a mark. The page belongs to `dialog`.
    DefinitionsPage(ScreenWindow &dialog, DefinitionKind kind, DefinitionRequest list,
                    TListProperties &settings, std::function<void()> onChange);

    /// Once, for the dialog's tabs.
    Form::Item declare();

private:
    class MarkedRows;

    void setUpList();
    /// The focus goes to that definition if it is there, and else stays at its place.
    void refill(const QString &focusedName = {});
    void showMarks();
    void markEdited(const RowNode &row, const TreeColumn &column);
    /// Empty without a focused row.
    QString currentName() const;

    void openEditor(const QString &name, bool isNew);
    void deleteCurrent();
    void renameCurrent();

    ScreenWindow &dialog_;
    const DefinitionRequest request_;
    const DefinitionFolder folder_;
    DefinitionMarks marks_;
    const std::function<void()> onChange_;

    TEdxTreeList *list_ = nullptr;
    TreeColumn *name_ = nullptr;
    TreeColumn *offered_ = nullptr;
    TreeColumn *default_ = nullptr;
};
