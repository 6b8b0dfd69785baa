#include "record_screens/third_parties/ContactsGrid.h"

#include "foundation/company/Database.h"
#include "platform/messages/Prompts.h"
#include "record_screens/third_parties/ContactForm.h"
#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/ThirdParty.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

namespace {

constexpr TextId Attach{10407};
constexpr TextId Detach{10408};
constexpr TextId Modify{10409};
constexpr TextId Add{10410};
constexpr TextId MakeMain{10411};
constexpr TextId Reload{10412};
constexpr TextId MakeOrdinary{10413};
constexpr TextId Delete{10414};
constexpr TextId ConfirmDelete{10415};

struct ContactColumn {
    const char *name;
    int selected; ///< its place in `GetContactsSQL`
    TextId caption;
    int width; ///< 0 hides it
};
constexpr ContactColumn Columns[] = {
    {"coID", 0, TextId{10416}, 0},         {"coNom", 1, TextId{10417}, 220},
    {"coFonction", 2, TextId{10418}, 160}, {"coMail", 6, TextId{10421}, 220},
    {"coTel", 4, TextId{10420}, 110},      {"coFax", 5, TextId{10419}, 110},
};

class ContactRows : public RowList {
public:
    using RowList::RowList;
    const TVyTiersCom *party = nullptr;

protected:
    void DoCustomDrawCell(const RowNode &node, const TreeColumn &, bool, CellLook &look) const override
    {
        look.bold = party->IsMainContact(node.GetAsString(ColumnByName("coID")));
    }
};

} // namespace

TDBGContacts::TDBGContacts(ScreenWindow &window, TVyTiersCom &party)
    : window_(window), party_(party), ppmContacts(new TEPopupMenu(this))
{
    ContactRows *list = ::create<ContactRows>(this).release();
    list->party = &party;
    setRows(list);
    addColumns();
    addCommands();
    SetPopupMenu(ppmContacts);

    OnDblClick = [this](RowNode &, TreeColumn *) { openContact(current()); };
    OnKeyDown = [this](const QKeyEvent &key) {
        const bool opens =
            (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) && !current().isEmpty();
        if (opens)
            openContact(current());
        return opens;
    };
}

void TDBGContacts::addColumns()
{
    rows().SetOptions(
        {.rowSelect = true, .autoSort = true, .showLines = false, .showButtons = false, .showRoot = false});
    for (const ContactColumn &wanted : Columns) {
        TreeColumn *column = rows().AddColumn(wanted.name, LoadText(wanted.caption));
        column->SetWidth(wanted.width);
        column->SetVisible(wanted.width > 0);
    }
    rows().ColumnByName("coNom")->Sorted = ColumnSort::Ascending;
}

void TDBGContacts::addCommands()
{
    auto *actions = new TEActionList(this);
    const auto add = [&](const char *name, TextId caption, int picture, const char *key,
                         const std::function<bool()> &enabled, const std::function<void()> &run) {
        const auto update = [enabled](TEAction &action) {
            action.setEnabled(IsActionActive(action) && enabled());
        };
        AddActionMenuItem(*ppmContacts,
                          *InitAction(*actions, {name, LoadText(caption), picture, run, update}), {},
                          QKeySequence(key));
    };
    const auto onRow = [this] { return !current().isEmpty(); };
    const auto isStored = [this] { return party_.State() != osInsert; };
    const auto writable = [this](const std::function<bool()> &suits) {
        return [this, suits] { return !party_.IsReadOnly() && suits(); };
    };
    const auto pick = [this] {
        window_.OpenForSelection(RecordType::Contact, picker_, {.filterId = party_.GetTiersKind()});
    };

    add("actModify", Modify, Picture::EditBtnForm, "Ctrl+M", onRow, [this] { openContact(current()); });
    add("actAdd", Add, Picture::Append, "Ctrl+Shift+N", writable(isStored), [this] { addContact(); });
    ppmContacts->addSeparator();
    add("actAttach", Attach, Picture::EditBtnList, "Ctrl+F", writable(isStored), pick);
    add("actDetach", Detach, Picture::EditUndo, "Ctrl+D", writable(onRow),
        [this] { change([this] { party_.RemoveContact(current()); }); });
    ppmContacts->addSeparator();
    add("actMain", MakeMain, Picture::Principal, "Ctrl+P",
        writable([this, onRow] { return onRow() && !isOnMainContact(); }),
        [this] { change([this] { party_.SetMainContact(current()); }); });
    add("actSimple", MakeOrdinary, Picture::Client, "Ctrl+Shift+P",
        writable([this] { return rows().Count() > 1 && isOnMainContact(); }),
        [this] { change([this] { party_.SetMainContact({}); }); });
    ppmContacts->addSeparator();
    add("actDelete", Delete, Picture::Delete, "Ctrl+X", writable(onRow), [this] { deleteContact(); });
    ppmContacts->addSeparator();
    add(
        "actRefresh", Reload, Picture::Refresh, "Ctrl+A", [] { return true; }, [this] { LoadContacts(); });
}

QString TDBGContacts::current() const
{
    const RowNode *node = rows().FocusedNode();
    return node ? node->GetAsString(rows().ColumnByName("coID")) : QString();
}

bool TDBGContacts::isOnMainContact() const
{
    return !current().isEmpty() && party_.IsMainContact(current());
}

void TDBGContacts::LoadContacts()
{
    if (changing_)
        return;
    const QScopedValueRollback guard(changing_, true);
    const QString former = current();
    const auto contacts = party_.GetDatabase().rows(party_.GetContactsSQL());

    RowList &list = rows();
    RowNode *focus = nullptr;
    list.updating([&] {
        list.Clear();
        for (const QVariantList &contact : contacts) {
            RowNode *node = list.Add();
            for (const ContactColumn &column : Columns)
                node->SetValue(list.ColumnByName(column.name), contact[column.selected]);
            if (sameKey(contact.first(), former))
                focus = node;
        }
    });
    if (list.Count() > 0)
        list.SetFocusedNode(focus ? focus : list.Item(0));

    const bool atRest = !party_.isBusy(bfEditing | bfLoading | bfCancelling | bfPosting);
    if (list.Count() == 1 && party_.IsModified() && atRest)
        party_.SetMainContact(current());
    viewport()->update();
}

void TDBGContacts::change(const std::function<void()> &work)
{
    {
        const QScopedValueRollback guard(changing_, true);
        work();
    }
    LoadContacts();
}

bool TDBGContacts::receivePick(WindowId picker, const QString &id)
{
    const auto *list = dynamic_cast<TfrmNavigator *>(FindFormByHandle(picker));
    if (picker != picker_ || !list || list->CallerHandle != window_.Handle())
        return false;
    change([&] { party_.AddContact(id); });
    return true;
}

void TDBGContacts::addContact()
{
    openContact({});
}

void TDBGContacts::openContact(const QString &id)
{
    const bool isNew = id.isEmpty();
    const auto prepare = [&](TfrmNavigator &form) {
        TVyContactTiers &contact = dynamic_cast<TfrmNDFCntT &>(form).GetContact();
        // A third party that is being edited is locked, and takes the change in by itself.
        contact.MaintainTiers = party_.State() == osBrowse;
        if (isNew)
            contact.field("coTiersID").SetAsString(party_.code());
    };
    window_.openScreen(party_.GetContactNavigatorType(),
                       {.key = isNew ? nullValue() : QVariant(id), .append = isNew, .prepare = prepare});
}

void TDBGContacts::deleteContact()
{
    if (!CheckUserRight(Right::Contacts, RightBit::Delete, false))
        return;
    const QString id = current();
    const std::unique_ptr<TAppObjData> contact = party_.GetContactClass()->create(nullptr);
    contact->setOption(ooSilent, false);
    contact->SetKeyValue(id);
    if (!contact->Refresh())
        return LoadContacts();
    if (ask({.text = FormatText(ConfirmDelete, contact->field("coNom").GetAsString()),
             .kind = MessageKind::Warning,
             .buttons = Answer::Yes | Answer::No}) != Answer::Yes)
        return;
    if (!party_.Edit() || !contact->Delete())
        return;

    change([&] { party_.RemoveContact(id); });
    const int formId = party_.GetContactNavigatorType();
    SendMessageToAllForms(RecordsDeleted{window_.Handle(), formId, {id}});
    SendMessageToAllForms(WM_DATACHANGED{window_.Handle(), formId});
}
