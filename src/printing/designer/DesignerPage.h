#pragma once

// What the tabs of the designer share.

#include "controls/commands/Actions.h"
#include "reports/designer/ModelEditor.h"
#include "screens/builder/FormBuilder.h"

class QBoxLayout;
class QLabel;
class QPlainTextEdit;
class QSplitter;

/// A tab. It shows the editor's model and keeps nothing of it; while it is hidden it does no work.
class DesignerPage : public QWidget {
public:
    explicit DesignerPage(ModelEditor &editor);

protected:
    /// Whenever it is shown, and after each change while it shows.
    virtual void refresh() = 0;
    void showEvent(QShowEvent *event) override;

    ModelEditor &editor;
};

/// A column without margins or spacing.
QBoxLayout &plainColumn(QWidget &widget);
/// Appends a row for buttons to `column`.
QBoxLayout &addToolRow(QBoxLayout &column);
/// Flat buttons, followed by a gap. An action without a picture shows its caption in any case.
void addToolButtons(QBoxLayout &row, const QList<QAction *> &actions, bool withCaptions = false);
/// The window remembers where its handles stand by `name`. The part at `main` takes the room that is gained.
QSplitter *makeSplitter(const QString &name, Qt::Orientation orientation,
                        const QList<std::pair<QWidget *, int>> &partsAndSizes, int main);
/// For what is wrong with the model: red, wrapped, and never taken for rich text.
QLabel *makeFaultLabel(const QString &name);

/// Inserts at the caret and takes the focus. After a call, the caret waits for its first argument.
void insertWord(QPlainTextEdit &edit, const QString &word);

/// A dialog with that form, OK and Cancel. What `check` throws is shown and keeps it open. The form's
/// controls end with the dialog, so `check` is also where they are read.
bool askInForm(const QString &title, const Form::Item &form, const std::function<void()> &check,
               QSize charactersAndLines = {});

/// True when nothing uses it, or when the user has been told what does and insists.
bool mayDelete(const QString &name, QStringList uses);
/// Asks for another name until the user gives one that can be taken, or none.
void askToRename(ModelEditor &editor, ReportObject &object);
