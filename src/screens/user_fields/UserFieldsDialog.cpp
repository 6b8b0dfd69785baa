#include "screens/user_fields/UserFieldsDialog.h"

#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/PlainControls.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/dictionary/DictionaryTables.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/MainCommands.h"
#include "screens/builder/GridPanel.h"
#include "screens/user_fields/FieldProperties.h"
#include "widgets/Look.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId NewCaption{913};
constexpr TextId DeleteCaption{914};
constexpr TextId NotAlone{915};
constexpr TextId TreeCaption{916};
constexpr TextId TextType{926};
constexpr TextId MemoType{927};
constexpr TextId IntegerType{928};
constexpr TextId AmountType{929};
constexpr TextId DateType{930};
constexpr TextId YesNoType{931};
constexpr TextId DeleteQuestion{939};

constexpr int LongestName = 6;

constexpr struct {
    TroDicoDataType type;
    TextId caption;
    int picture;
} FieldTypes[] = {
    {dtVarChar, TextType, Picture::FieldChar},       {dtLongVarChar, MemoType, Picture::FieldLongChar},
    {dtInteger, IntegerType, Picture::FieldNumeric}, {dtCurrency, AmountType, Picture::FieldNumeric},
    {dtTimeStamp, DateType, Picture::FieldDate},     {dtBoolean, YesNoType, Picture::FieldBool},
};

int pictureOf(TroDicoDataType type)
{
    for (const auto &offered : FieldTypes) {
        if (offered.type == type)
            return offered.picture;
    }
    return -1;
}

/// The row of a table carries its name, that of a field the field.
const UserField *fieldOf(const RowNode *node)
{
    return node && node->Parent() ? node->Data.value<const UserField *>() : nullptr;
}

bool editAlone(TAppDatabase &database)
{
    const SoleUse alone(database);
    if (!alone) {
        showError(alone.refusal(NotAlone));
        return false;
    }
    return SendMessageToMainForm(WM_CLOSEWINDOWS{.noneLeft = true}).noneLeft &&
           create<TfrmDUserFields>()->ShowModal() == mrOk;
}

} // namespace

TfrmDUserFields::TfrmDUserFields() : changes_(GetAppDatabase()) {}

QSize TfrmDUserFields::sizeHint() const
{
    constexpr int Characters = 110, Lines = 22;
    const QSize line = editSize(*this, Characters);
    return TfrmDialog::sizeHint().expandedTo({line.width(), Lines * line.height()});
}

void TfrmDUserFields::CreateControls()
{
    addContent(Form::Row{declareTree().stretch(2), declareDetail().stretch(3)}.grow());
    addOkCancel();
    InitAction(ActionList(), {"actOk", ::tr("Valider"), -1, [this] { accept(); },
                              [this](TEAction &action) { updateOk(action); }});

    edtNom->SetEditFormat(ecUpperCase, LongestName);
    edtTable->setEnabled(false);
    for (const auto &[type, caption, picture] : FieldTypes)
        imeType->AddIntItem(type, LoadText(caption), picture);
    imeType->OnChange = [this](QObject *) { changeType(); };
    edtDesc->OnChange = [this](QObject *) {
        if (showing_)
            return;
        changes_.describe(*shownField(), edtDesc->text());
        dress(*shown_);
    };

    fillTree();
    showNode(tree_->rows().FocusedNode());
    tree_->rows().OnChangeNode = [this](RowList &, RowNode *, RowNode *node) { focusMoved(node); };
    ActiveControl = tree_;
}

Form::Item TfrmDUserFields::declareTree()
{
    tree_ = new TEdxTreeList(this);
    tree_->setObjectName("tree");
    auto *menu = new TEPopupMenu(this);
    AddActionMenuItem(
        *menu,
        *InitAction(ActionList(), {"actAdd", LoadText(NewCaption), Picture::Append, [this] { addField(); },
                                   enabledWhen([this] { return shown_ != nullptr; })}),
        {}, Qt::CTRL | Qt::Key_Insert);
    AddActionMenuItem(*menu,
                      *InitAction(ActionList(), {"actDelete", LoadText(DeleteCaption), Picture::Delete,
                                                 [this] { deleteField(); },
                                                 enabledWhen([this] { return shownField() != nullptr; })}),
                      {}, Qt::CTRL | Qt::Key_Delete);
    return gridWithCommands(*tree_, *menu);
}

Form::Item TfrmDUserFields::declareDetail()
{
    using namespace Form;
    constexpr int NameWidth = 14;
    return Stack{make(::tr("Nom"), edtNom).width(NameWidth).named("edtNom"),
                 make(::tr("Description"), edtDesc).named("edtDesc"),
                 make(::tr("Type"), imeType).named("imeType"),
                 make(::tr("Table"), edtTable).named("edtTable"),
                 Group{::tr("Propriétés du champ"), make({}, pnlPropertyEx).wide().grow()}};
}

void TfrmDUserFields::fillTree()
{
    RowList &rows = tree_->rows();
    rows.SetOptions({.rowSelect = true});
    rows.Images = pictureIcon;
    TreeColumn *column = rows.AddColumn("caption", LoadText(TreeCaption));
    column->Sorted = ColumnSort::Ascending;
    rows.updating([&] {
        for (const TroDicoTable *table : changes_.tables()) {
            RowNode &node = *rows.Add();
            node.Data = table->Name();
            node.ImageIndex = Picture::Table;
            node.SetValue(column, table->GetCaption());
            for (const UserField *field : changes_.fieldsOf(table->Name()))
                addNode(node, *field);
        }
        rows.Sort();
        rows.SetFocusedNode(rows.Item(0));
    });
}

RowNode &TfrmDUserFields::addNode(RowNode &table, const UserField &field)
{
    RowNode &node = *tree_->rows().Add(&table);
    node.Data = QVariant::fromValue(&field);
    dress(node);
    table.SetExpanded(true);
    return node;
}

void TfrmDUserFields::dress(RowNode &node)
{
    node.ImageIndex = pictureOf(fieldOf(&node)->entry.type);
    node.SetValue(tree_->rows().columns().first(), fieldOf(&node)->caption());
    node.changed();
}

// The field that is shown

const UserField *TfrmDUserFields::shownField() const
{
    return fieldOf(shown_);
}

void TfrmDUserFields::focusMoved(RowNode *node)
{
    if (node != shown_ && storeDetail())
        showNode(node);
}

void TfrmDUserFields::showNode(RowNode *node)
{
    const QScopedValueRollback showing(showing_, true);
    shown_ = node;
    const UserField *field = shownField();
    edtNom->SetValue(field ? field->entry.name : QString());
    edtDesc->SetValue(field ? field->entry.description : QString());
    imeType->SetValue(field ? QString::number(field->entry.type) : QString());
    edtTable->SetValue(field ? node->Parent()->GetAsString(tree_->rows().columns().first()) : QString());
    edtNom->setEnabled(field && field->isNew());
    imeType->setEnabled(field && field->isNew());
    edtDesc->setEnabled(field);
    if (!field)
        return pnlPropertyEx->clear();

    // While it isn't known which codes are in use, all count as such.
    QStringList locked;
    for (const ValidValue &value : field->entry.values)
        locked << value.code;
    guarded([&] { locked = changes_.codesInUse(*field); });
    pnlPropertyEx->load(*field, locked);
}

bool TfrmDUserFields::storeDetail()
{
    const UserField *field = shownField();
    if (!field)
        return true;
    UserFieldEntry entry{.name = edtNom->text(), .description = edtDesc->text(), .type = field->entry.type};
    pnlPropertyEx->store(entry);
    try {
        changes_.change(*field, entry);
    } catch (const UserFieldError &error) {
        tree_->rows().SetFocusedNode(shown_);
        tree_->rows().MakeVisible(*shown_);
        error.place == UserFieldError::Name ? edtNom->setFocus() : pnlPropertyEx->goTo(error);
        showError(error.message());
        return false;
    }
    dress(*shown_);
    return true;
}

void TfrmDUserFields::changeType()
{
    if (showing_)
        return;
    // The name in the edit is checked when the field is left, not now.
    const UserField &field = *shownField();
    changes_.change(field, {field.entry.name, field.entry.description, TroDicoDataType(imeType->ValueInt())});
    pnlPropertyEx->load(field, {});
    dress(*shown_);
}

// Commands

void TfrmDUserFields::addField()
{
    if (!storeDetail())
        return;
    RowNode &table = shown_->Parent() ? *shown_->Parent() : *shown_;
    RowNode &node = addNode(table, changes_.add(table.Data.toString()));
    tree_->rows().SetFocusedNode(&node);
    tree_->rows().MakeVisible(node);
    edtNom->setFocus();
    edtNom->selectAll();
}

void TfrmDUserFields::deleteField()
{
    const UserField &field = *shownField();
    if (!field.isNew() && !confirm(FormatText(DeleteQuestion, field.caption()), Answer::No))
        return;
    RowNode *const node = shown_;
    RowNode *const next = node->GetNextSibling() ? node->GetNextSibling() : node->GetPrev();
    tree_->setFocus();
    showNode(next);
    tree_->rows().SetFocusedNode(next);
    tree_->rows().Delete(node);
    changes_.remove(field);
}

void TfrmDUserFields::updateOk(TEAction &action)
{
    const bool modified = changes_.isModified() || pnlPropertyEx->valuesAreTouched();
    action.setEnabled(modified);
    btnOk->setEnabled(modified);
    setWindowTitle(GetCaption() + (modified ? " *" : ""));
}

bool TfrmDUserFields::CanAccept()
{
    if (!storeDetail())
        return false;
    const BusyCursor busy;
    return changes_.save();
}

void ShowUserFieldsEditor()
{
    TAppDatabase &database = GetAppDatabase();
    // Before any window is closed for nothing.
    if (!CheckUserRight(Right::UserFields, RightBit::Access, false) || !editAlone(database))
        return;
    guarded([&] {
        database.Close();
        database.Open();
    });
    for (const MainCommands::Run &startAnew : std::as_const(mainCommands().afterUserFieldsChanged))
        guarded(startAnew);
}
