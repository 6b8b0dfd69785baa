#include "screens/list_editors/DefinitionEditor.h"

#include "controls/grids/FieldTree.h"
#include "controls/panels/PlainControls.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "widgets/Look.h"

#include <QDir>

namespace {
constexpr TextId NewDefinition{42};
constexpr TextId FileHasGone{802};
constexpr TextId NotSaved{815};
} // namespace

DefinitionEditor::DefinitionEditor(DefinitionKind kind, DefinitionRequest request, Wording wording)
    : request_(std::move(request)), folder_(kind, request_.listId), wording_(std::move(wording))
{
}

QString DefinitionEditor::GetCaption() const
{
    const QString name =
        request_.isNew ? LoadText(NewDefinition) : withExtension(fileNameOf(request_.fileName), {});
    return wording_.caption + " [" + name + u']';
}

QSize DefinitionEditor::sizeHint() const
{
    constexpr int Characters = 100, Lines = 22;
    const QSize line = editSize(*this, Characters);
    return TfrmDialog::sizeHint().expandedTo({line.width(), Lines * line.height()});
}

bool DefinitionEditor::isReadOnly() const
{
    return !request_.isNew && isShippedDefinition(request_.fileName);
}

void DefinitionEditor::load(const std::function<void(const QString &)> &read)
{
    if (request_.fileName.isEmpty())
        return;
    guarded([&] {
        if (!FileExistsQuiet(request_.fileName))
            throw Error(FormatText(FileHasGone, QDir::toNativeSeparators(request_.fileName)));
        read(request_.fileName);
    });
}

bool DefinitionEditor::save(const std::function<void(const QString &)> &write)
{
    std::optional<QString> target = request_.fileName;
    if (request_.isNew) {
        const QString title = request_.fileName.isEmpty() ? LoadText(wording_.newName) + " 1"
                                                          : withExtension(fileNameOf(request_.fileName), {});
        target = AskNewFileName(LoadText(wording_.namePrompt), folder_.freeFile(title));
    }
    try {
        if (target)
            folder_.save(fileNameOf(*target), write);
    } catch (const Error &error) {
        throw Error(LoadText(NotSaved) + u'\n' + error.message());
    }
    return target.has_value();
}

TEdxTreeListDico *DefinitionEditor::makeFieldTree()
{
    auto *tree = new TEdxTreeListDico(this);
    tree->setObjectName("tldDico");
    tree->SetFlat(GetAppOptions().Flat());
    tree->SetDictionary(&GetAppDatabase().GetDictionary());
    tree->SetTable(request_.masterTable);
    return tree;
}

Form::Item DefinitionEditor::titled(const QString &title, QWidget &list)
{
    auto *label = new TELabel(title);
    label->SetFocusControl(&list);
    return Form::Stack{Form::control(label).wide(), Form::control(&list).wide().grow()};
}

TEAction &DefinitionEditor::addCommand(const QString &name, const QString &caption, int picture,
                                       std::function<void()> run, std::function<bool()> allowed)
{
    const auto enabled = [this, allowed = std::move(allowed)] {
        return !isReadOnly() && (!allowed || allowed());
    };
    return *InitAction(ActionList(), {name, caption, picture, std::move(run), enabledWhen(enabled)});
}

void DefinitionEditor::addValidateCancel(std::function<bool()> mayValidate)
{
    addOkCancel();
    TEAction &validate = addCommand(
        "actValidate", tr("Valider"), -1, [this] { accept(); }, std::move(mayValidate));
    connect(&validate, &QAction::enabledChanged, btnOk, &QWidget::setEnabled);
    validate.Update();
}
