#include "printing/designer/DesignerPage.h"

#include "controls/commands/SpeedButtons.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "reports/designer/References.h"
#include "screens/windows/Dialog.h"
#include "widgets/Look.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPlainTextEdit>
#include <QScreen>
#include <QSplitter>

namespace {

class TfrmDesignerForm : public TfrmDialog {
public:
    TfrmDesignerForm(Form::Item form, std::function<void()> check)
        : form_(std::move(form)), check_(std::move(check))
    {
    }

protected:
    void CreateControls() override
    {
        addContent(form_);
        addOkCancel();
    }

    bool CanAccept() override
    {
        check_();
        return true;
    }

private:
    Form::Item form_;
    std::function<void()> check_;
};

} // namespace

DesignerPage::DesignerPage(ModelEditor &editor) : editor(editor)
{
    connect(&editor, &ModelEditor::changed, this, guardedSlot([this] {
        if (isVisible())
            refresh();
    }));
}

void DesignerPage::showEvent(QShowEvent *)
{
    guarded([this] { refresh(); });
}

QBoxLayout &plainColumn(QWidget &widget)
{
    auto *column = new QVBoxLayout(&widget);
    column->setContentsMargins({});
    column->setSpacing(0);
    return *column;
}

QBoxLayout &addToolRow(QBoxLayout &column)
{
    auto *row = new QHBoxLayout;
    row->setContentsMargins(QMargins() + Form::spacing(*column.parentWidget()) / 2);
    row->setSpacing(2);
    column.addLayout(row);
    return *row;
}

void addToolButtons(QBoxLayout &row, const QList<QAction *> &actions, bool withCaptions)
{
    for (QAction *action : actions) {
        auto *button = new TESpeedButton(*action);
        button->SetStyle(bstUltraFlat);
        button->SetShowCaption(withCaptions || action->icon().isNull());
        row.addWidget(button);
    }
    row.addSpacing(row.parentWidget()->fontMetrics().height());
}

QSplitter *makeSplitter(const QString &name, Qt::Orientation orientation,
                        const QList<std::pair<QWidget *, int>> &partsAndSizes, int main)
{
    auto *splitter = new QSplitter(orientation);
    splitter->setObjectName(name);
    splitter->setChildrenCollapsible(false);
    QList<int> sizes;
    for (const auto &[part, characters] : partsAndSizes) {
        splitter->addWidget(part);
        sizes << characters * splitter->fontMetrics().horizontalAdvance('0');
    }
    splitter->setStretchFactor(main, 1);
    splitter->setSizes(sizes);
    return splitter;
}

QLabel *makeFaultLabel(const QString &name)
{
    auto *label = new QLabel;
    label->setObjectName(name);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setMargin(Form::spacing(*label));
    QPalette colours = label->palette();
    colours.setColor(QPalette::WindowText, QColor(0xB0, 0x1E, 0x1E));
    label->setPalette(colours);
    return label;
}

void insertWord(QPlainTextEdit &edit, const QString &word)
{
    edit.insertPlainText(word);
    if (const qsizetype open = word.indexOf('('); open >= 0 && !word.endsWith(']')) {
        QTextCursor caret = edit.textCursor();
        caret.movePosition(QTextCursor::Left, QTextCursor::MoveAnchor, int(word.size() - open - 1));
        edit.setTextCursor(caret);
    }
    edit.setFocus();
}

bool askInForm(const QString &title, const Form::Item &form, const std::function<void()> &check,
               QSize charactersAndLines)
{
    const auto dialog = create<TfrmDesignerForm>(form, check);
    if (charactersAndLines.isValid()) {
        const QSize line = editSize(*dialog, charactersAndLines.width());
        dialog->resize(QSize(line.width(), line.height() * charactersAndLines.height())
                           .boundedTo(dialog->screen()->availableSize()));
    }
    dialog->setWindowTitle(title);
    return dialog->ShowModal() == mrOk;
}

bool mayDelete(const QString &name, QStringList uses)
{
    constexpr int MostListed = 10;
    if (uses.size() > MostListed)
        uses = uses.first(MostListed) << Format(tr("et %d autres endroits"), uses.size() - MostListed);
    return uses.isEmpty() ||
           confirm(Format(tr("« %s » est utilisé dans :"), name) + "\n\n  • " + uses.join("\n  • ") + "\n\n" +
                       tr("Sans lui, il faudra corriger ces endroits pour pouvoir imprimer. Le retirer quand "
                          "même ?"),
                   Answer::No);
}

void askToRename(ModelEditor &editor, ReportObject &object)
{
    const ObjectPath path = pathOf(object);
    std::optional<QString> name = object.objectName();
    do {
        name = askText({.title = tr("Changer le nom"), .label = tr("Nom"), .text = *name});
    } while (name && !guarded([&] { renameObject(editor, *editor.objectAt(path), name->trimmed()); }));
}
