#include "screens/list_editors/DefinitionsPage.h"

#include "controls/grids/EditableTreeList.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "screens/list_editors/ButtonColumn.h"
#include "screens/list_editors/ColumnSetEditor.h"
#include "screens/list_editors/FilterEditor.h"
#include "screens/list_editors/OrderEditor.h"

namespace {

constexpr TextId ShippedStays{336};
constexpr TextId NameCaption{340};
constexpr TextId OfferedCaption{341};
constexpr TextId DefaultCaption{342};

struct KindFacts {
    const char *tab;
    const char *word; ///< in the names of its list and its actions
    int help;
    TextId deleteQuestion;
    TextId renamePrompt;
    TModalResult (*edit)(const DefinitionRequest &);
};

/// By `DefinitionKind`.
constexpr KindFacts Kinds[] = {
    {QT_TR_NOOP("Colonnes"), "Column", 22, TextId{337}, TextId{343}, EditColumnSet},
    {QT_TR_NOOP("Filtres"), "Filter", 23, TextId{339}, TextId{344}, EditFilter},
    {QT_TR_NOOP("Tris"), "Order", 24, TextId{338}, TextId{345}, EditSortOrder},
};

const KindFacts &factsOf(const DefinitionFolder &folder)
{
    return Kinds[int(folder.kind())];
}

QString nameOf(const RowNode *row)
{
    return row ? row->Data.toString() : QString();
}

} // namespace

class DefinitionsPage::MarkedRows : public RowList {
public:
    explicit MarkedRows(DefinitionsPage *page) : RowList(page->list_), page_(*page) {}
    void AfterEdit(RowNode &row, TreeColumn &column) override { page_.markEdited(row, column); }

private:
    DefinitionsPage &page_;
};

DefinitionsPage::DefinitionsPage(ScreenWindow &dialog, DefinitionKind kind, DefinitionRequest list,
                                 TListProperties &settings, std::function<void()> onChange)
    : QObject(&dialog), dialog_(dialog), request_(std::move(list)), folder_(kind, request_.listId),
      marks_(kind, settings), onChange_(std::move(onChange))
{
}

Form::Item DefinitionsPage::declare()
{
    setUpList();
    refill();

    const KindFacts &facts = factsOf(folder_);
    const auto command = [&](const char *name, const QString &caption, int picture, std::function<void()> run,
                             std::function<bool()> allowed) {
        return InitAction(dialog_.ActionList(), {QString("act") + facts.word + name, caption, picture,
                                                 std::move(run), enabledWhen(std::move(allowed))});
    };
    const auto hasTable = [this] { return !request_.masterTable.isEmpty(); };
    const auto mayOpen = [=, this] { return hasTable() && !currentName().isEmpty(); };
    const auto isUsers = [this] { return !currentName().isEmpty() && !isShippedDefinition(currentName()); };

    TEAction *add = command(
        "Add", ::tr("&Ajouter"), Picture::Append, [this] { openEditor({}, true); }, hasTable);
    TEAction *edit = command(
        "Edit", ::tr("&Modifier"), Picture::Edit, [this] { openEditor(currentName(), false); }, mayOpen);
    TEAction *remove = command(
        "Delete", ::tr("&Supprimer"), Picture::Delete, [this] { deleteCurrent(); }, isUsers);
    TEAction *duplicate = command(
        "Dupplicate", ::tr("&Dupliquer"), Picture::Dupplicate, [this] { openEditor(currentName(), true); },
        mayOpen);
    TEAction *rename = command(
        "Rename", ::tr("&Renommer"), Picture::FileUser, [this] { renameCurrent(); }, isUsers);
    list_->OnDblClick = [edit](RowNode &, TreeColumn *) { edit->Execute(); };

    using namespace Form;
    return Page{::tr(facts.tab),
                Row{control(list_).wide().grow(),
                    Stack{buttonColumn({add, edit, remove, duplicate, rename}), spacer()}.stretch(0)}
                    .grow()}
        .help(facts.help);
}

void DefinitionsPage::setUpList()
{
    list_ = new TEdxTreeList(&dialog_);
    RowList &rows = *create<MarkedRows>(this).release();
    rows.SetOptions({.editing = true, .showLines = false, .showRoot = false});
    rows.Images = pictureIcon;
    name_ = rows.AddColumn("Name", LoadText(NameCaption));
    name_->DisableEditor = true;
    offered_ = rows.AddColumn<TECheckColumn>("Check", LoadText(OfferedCaption));
    offered_->SetVisible(folder_.kind() == DefinitionKind::Filter);
    default_ = rows.AddColumn<TECheckColumn>("Default", LoadText(DefaultCaption));
    list_->setRows(&rows);
    list_->setObjectName(QString("tls") + factsOf(folder_).word + u's');
    list_->setAccessibleName(::tr(factsOf(folder_).tab));
    list_->SetFlat(GetAppOptions().Flat());
}

void DefinitionsPage::refill(const QString &focusedName)
{
    const QStringList names = folder_.names();
    marks_.keepOnly(names);
    RowList &rows = list_->rows();
    const int place = rows.FocusedNode() ? rows.FocusedNode()->Index() : 0;
    rows.updating([&] {
        rows.Clear();
        RowNode *focused = nullptr;
        for (const QString &name : names) {
            RowNode *row = rows.Add();
            row->Data = name;
            row->ImageIndex = isShippedDefinition(name) ? Picture::FileSystem : Picture::FileUser;
            row->SetValue(name_, withExtension(name, {}));
            if (sameText(name, focusedName))
                focused = row;
        }
        showMarks();
        rows.SetFocusedNode(focused ? focused : rows.Item(std::min(place, rows.Count() - 1)));
    });
}

void DefinitionsPage::showMarks()
{
    for (RowNode *row : list_->rows().nodes()) {
        row->SetValue(offered_, marks_.isOffered(nameOf(row)));
        row->SetValue(default_, marks_.isDefault(nameOf(row)));
    }
}

void DefinitionsPage::markEdited(const RowNode &row, const TreeColumn &column)
{
    if (&column == offered_)
        marks_.setOffered(nameOf(&row), row.GetAsBoolean(offered_));
    else
        marks_.setDefault(nameOf(&row), row.GetAsBoolean(default_));
    showMarks();
    onChange_();
}

QString DefinitionsPage::currentName() const
{
    return nameOf(list_->rows().FocusedNode());
}

void DefinitionsPage::openEditor(const QString &name, bool isNew)
{
    DefinitionRequest request = request_;
    request.fileName = name.isEmpty() ? name : JoinPath(folder_.path(), name);
    request.isNew = isNew;
    const QStringList before = folder_.names();
    if (factsOf(folder_).edit(request) != mrOk)
        return;
    QStringList added = folder_.names();
    added.removeIf([&](const QString &each) { return before.contains(each); });
    refill(added.value(0, name));
    onChange_();
}

void DefinitionsPage::deleteCurrent()
{
    const QString name = currentName();
    if (isShippedDefinition(name))
        return showInformation(LoadText(ShippedStays));
    if (ask({.text = FormatText(factsOf(folder_).deleteQuestion, withExtension(name, {})),
             .kind = MessageKind::Warning,
             .buttons = Answer::Yes | Answer::No}) != Answer::Yes)
        return;
    folder_.remove(name);
    refill();
    onChange_();
}

void DefinitionsPage::renameCurrent()
{
    const QString name = currentName();
    const auto target =
        AskNewFileName(LoadText(factsOf(folder_).renamePrompt), JoinPath(folder_.path(), name));
    if (!target)
        return;
    const QString newName = fileNameOf(*target);
    folder_.rename(name, newName);
    marks_.followRenaming(name, newName);
    refill(newName);
    onChange_();
}
