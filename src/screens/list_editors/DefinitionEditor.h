#pragma once

#include "foundation/lists/SavedDefinitions.h"
#include "screens/windows/Dialog.h"

class TEdxTreeListDico;

/// The column set, filter or sort order that an editor is to show.
struct DefinitionRequest {
    int listId = 0;
    QString masterTable;
    QString fileName = {}; ///< with its folder; empty to start from nothing
    bool isNew = false;    ///< it is saved under a name that the user is asked for
};

/// What the three editors of definitions share: the caption, the tree of fields, and reading and saving the
/// file. A shipped definition is only shown. When saving fails the user is told, and the editor stays open.
class DefinitionEditor : public TfrmDialog {
public:
    QString GetCaption() const override;
    QSize sizeHint() const override;

protected:
    struct Wording {
        QString caption;
        TextId newName;
        TextId namePrompt;
    };
    DefinitionEditor(DefinitionKind kind, DefinitionRequest request, Wording wording);

    bool isReadOnly() const;
    /// Runs `read` on the file, if there is one. A failure is told, and the editor then starts from nothing.
    void load(const std::function<void(const QString &fileName)> &read);
    /// For `CanAccept`. False when the user gives no name.
    bool save(const std::function<void(const QString &fileName)> &write);

    TEdxTreeListDico *makeFieldTree();
    static Form::Item titled(const QString &title, QWidget &list);
    /// A command that changes the definition.
    TEAction &addCommand(const QString &name, const QString &caption, int picture, std::function<void()> run,
                         std::function<bool()> allowed = {});
    void addValidateCancel(std::function<bool()> mayValidate = {});

    const DefinitionRequest request_;

private:
    const DefinitionFolder folder_;
    const Wording wording_;
};
