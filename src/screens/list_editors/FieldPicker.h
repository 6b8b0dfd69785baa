#pragma once

#include "screens/list_editors/DefinitionEditor.h"

class CellView;
class RowNode;
class TEdxTreeList;
namespace AppObj {
class TNamedCollection;
}

/// An editor in which fields are picked from the tree of the dictionary into an ordered list: with buttons,
/// Space, Delete, a double click or a drag. It keeps the list, the marks in the tree and the order of the
/// definition's fields in step; what a picked field is, and its properties, are the subclass's.
class FieldPicker : public DefinitionEditor {
protected:
    using DefinitionEditor::DefinitionEditor;

    /// The two lists with the buttons between them; those of `moreCommands` come last.
    Form::Item declarePicker(const QList<QAction *> &moreCommands = {});
    /// Shows what the definition holds now.
    void refill();
    /// Of the list's focused row; empty without one.
    QString currentPath() const;

    /// Named by their paths. It may hold some that are not `pickedPaths`.
    virtual AppObj::TNamedCollection &fields() = 0;
    virtual QStringList pickedPaths() = 0;
    virtual void addField(const QString &path) = 0;
    virtual void removeField(const QString &path) = 0;
    virtual void removeAllFields() = 0;
    /// The focused row has changed.
    virtual void showProperties() = 0;
    virtual bool takesMemos() const { return true; }
    virtual bool isGreyed(const QString & /*path*/) const { return false; }

private:
    class PickedRows;

    void setUpTree();
    void setUpList();
    bool mayPickFocusedField() const;
    RowNode &addRow(const QString &path, RowNode *before);
    /// At the end when `before` is null.
    void pickFocusedField(RowNode *before = nullptr);
    void pickAndMoveOn();
    void toggleFocusedField();
    void removeRow(RowNode *row);
    void dropOn(const CellView &source, RowNode *target);
    void renumber();

    TEdxTreeListDico *tree_ = nullptr;
    TEdxTreeList *list_ = nullptr;
};
