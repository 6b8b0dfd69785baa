// The side of a third party that keeps its contacts.

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/messages/Prompts.h"
#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/ThirdParty.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId NoSuchContact{10938};
constexpr TextId BelongsToAnother{10939};
constexpr TextId MakeDeliveryContact{10956};
constexpr TextId MakeListedContact{10957};

/// Inside a transaction nobody can be asked, and the answer is No.
bool userAgrees(const QString &question)
{
    return !Uninterrupted::isActive() &&
           ask({.text = question, .kind = MessageKind::Warning, .buttons = Answer::Yes | Answer::No}) ==
               Answer::Yes;
}

QString amongIds(QStringList ids)
{
    for (QString &id : ids)
        id = SQLTextLiteral(id);
    return "coID IN (" + ids.join(',') + ')';
}

/// Inside a transaction a record that was just loaded is fresh, and nobody looks at it.
bool loadForWriting(TAppObjData &object)
{
    object.setOption(ooCheckEditCount, false);
    object.setOption(ooAutoLookups, false);
    return object.Refresh();
}

} // namespace

QString TVyTiersCom::GetContactType() const
{
    const TAppObjField *type = FieldByName(ColumnName("Type"));
    return type && !type->IsNull() ? type->GetAsString() : GetTypeCode();
}

QString TVyTiersCom::storedContactType() const
{
    const QString stored = IsKindChanged() ? storedText(column("Type")) : QString();
    return stored.isEmpty() ? GetContactType() : stored;
}

bool TVyTiersCom::contactExists(const QString &id) const
{
    return !isNothing(
        GetDatabase().value("SELECT coID FROM Contact WHERE coID=? AND coType=?", {id, storedContactType()}));
}

// The list

void TVyTiersCom::LoadContacts(bool onLoad)
{
    if (!HasContacts() || isNew())
        return;
    const QString key = code();
    QStringList stored;
    for (const QVariantList &row : GetDatabase().rows(
             "SELECT coID FROM Contact WHERE coTiersID=? AND coType=?", {key, storedContactType()}))
        stored << valueAs<QString>(row.first());

    // What has left since it was listed is no longer ours to write.
    contacts_.removeIf([&](const TContactList &contact) {
        return onLoad || (sameCode(contact.owner, key) && !stored.contains(contact.id, Qt::CaseInsensitive));
    });
    for (const QString &id : std::as_const(stored)) {
        if (!contacts_.FindContact(id))
            contacts_.append(
                {key, id, sameCode(id, deliveryContact()) ? ContactState::SetAside : ContactState::Attached});
    }
    if (onLoad)
        storedContacts_ = contacts_;
}

QString TVyTiersCom::GetContactsSQL()
{
    LoadContacts();
    const QStringList listed = contacts_.ids(ContactState::Attached);
    return "SELECT coID, coNom, coFonction, coTiersID, coTel, coFax, coMail FROM Contact WHERE " +
           (listed.isEmpty() ? "1=0" : amongIds(listed));
}

bool TVyTiersCom::AddContact(const QString &id, bool silent)
{
    if (!HasContacts() || !contactExists(id)) {
        if (!silent)
            showError(FormatText(NoSuchContact, tiersCaptionOfType(GetTypeCode())));
        return false;
    }
    if (!EnsureEditing(false))
        return false;
    if (const std::optional<QString> owner = CheckContactChoice(id, ContactRole::Listed)) {
        contacts_.SetContact({*owner, id, ContactState::Attached});
        if (GetMainContact().isEmpty())
            SetMainContact(contacts_.GetSingleContact());
    }
    return true;
}

void TVyTiersCom::RemoveContact(const QString &id, bool checkStored)
{
    if (!HasContacts() || !EnsureEditing(false))
        return;
    if (IsMainContact(id))
        SetMainContact({});

    const QString isOurs = "SELECT coID FROM Contact WHERE coID=? AND coType=? AND coTiersID=?";
    if (checkStored && !isNothing(GetDatabase().value(isOurs, {id, storedContactType(), code()})))
        contacts_.SetContact({code(), id, ContactState::Removed});
    else
        contacts_.drop(id);
}

// Choosing a contact

void TVyTiersCom::contactColumnChanged(TAppObjField &field)
{
    const QString id = field.GetAsString();
    if (undoingContactChoice_ || id.isEmpty())
        return;
    const auto undo = [&] {
        const QScopedValueRollback guard(undoingContactChoice_, true);
        field.SetAsString(storedText(field));
    };

    if (!contactExists(id)) {
        undo();
        showError(FormatText(NoSuchContact, tiersCaptionOfType(GetTypeCode())));
    } else if (&field == &column("coID", AddressBlock::Delivery)) {
        if (CheckContactChoice(id, ContactRole::Delivery))
            contacts_.setState(id, ContactState::SetAside);
        else
            undo();
    }
}

std::optional<QString> TVyTiersCom::CheckContactChoice(const QString &id, ContactRole role)
{
    enum { Code, Name };
    const QString select = kind().side->sql("SELECT coTiersID, clNom FROM Contact INNER JOIN Client ON "
                                            "coTiersID=clID WHERE coID=? AND coType=?");
    const QVariantList row = GetDatabase().rows(select, {id, storedContactType()}).value(0);
    if (row.isEmpty())
        return QString();

    const auto owner = valueAs<QString>(row[Code]);
    const QString caption = tiersCaptionOfType(GetTypeCode());
    const bool accepted =
        sameCode(owner, code())
            ? confirmChangeOfRole(id, role)
            : userAgrees(FormatText(BelongsToAnother, caption, valueAs<QString>(row[Name], owner), caption,
                                    column("Nom").GetAsString()));
    return accepted ? std::optional(owner) : std::nullopt;
}

bool TVyTiersCom::confirmChangeOfRole(const QString &id, ContactRole role)
{
    TAppObjField &delivery = column("coID", AddressBlock::Delivery);
    if (!contacts_.FindContact(id) || contacts_.isInState(id, ContactState::Removed))
        return true;

    if (role == ContactRole::Delivery)
        return sameCode(storedText(delivery), id) || userAgrees(LoadText(MakeDeliveryContact));
    if (!sameCode(delivery.GetAsString(), id))
        return true;
    if (!userAgrees(LoadText(MakeListedContact)))
        return false;
    delivery.SetValue(nullValue());
    return true;
}

// Locks

bool TVyTiersCom::LockContacts()
{
    return contacts_.isEmpty() ||
           GetDatabase().LockRecords("Contact", amongIds(contacts_.ids()), contactLockGroup_, true);
}

bool TVyTiersCom::UnlockContacts()
{
    const QString group = std::exchange(contactLockGroup_, {});
    return group.isEmpty() || !AppDatabaseExists() || GetDatabase().UnlockGroup(group);
}

// Saving

bool TVyTiersCom::WriteContactLinks()
{
    if (!HasContacts())
        return true;
    LoadContacts();

    TContactLists links = contacts_;
    const QString formerDelivery = storedText(column("coID", AddressBlock::Delivery));
    if (links.isInState(formerDelivery, ContactState::SetAside))
        links.MarkRemoved(formerDelivery);
    // A delivery contact is taken from another third party only when it has just been chosen.
    if (const QString delivery = deliveryContact();
        !delivery.isEmpty() && (links.FindContact(delivery) || !sameCode(delivery, formerDelivery)))
        links.SetContact({{}, delivery, ContactState::Attached});

    for (const TContactList &link : std::as_const(links)) {
        if (!WriteContactLink(link))
            return false;
    }
    contactsSaved(links);
    return true;
}

bool TVyTiersCom::WriteContactLink(const TContactList &link)
{
    if (sameCode(link.id, contactBeingSaved_))
        return true;
    enum { Owner, Type };
    const QVariantList row =
        GetDatabase().rows("SELECT coTiersID, coType FROM Contact WHERE coID=?", {link.id}).value(0);
    if (row.isEmpty())
        return true;

    // A contact that is already as it should be is left alone, so a colleague who edits it holds nobody up.
    const bool isOurs = sameCode(valueAs<QString>(row[Owner]), code());
    const bool joins = !isOurs && link.state == ContactState::Attached;
    const bool leaves = isOurs && link.state == ContactState::Removed;
    const bool changesType = isOurs && valueAs<QString>(row[Type]) != GetContactType();
    if (!joins && !leaves && !changesType)
        return true;

    const std::unique_ptr<TAppObjData> object = GetContactClass()->create(nullptr);
    auto &contact = static_cast<TVyContactTiers &>(*object);
    contact.SavedFromTiers = true;
    contact.MaintainTiers = joins;
    contact.SetKeyValue(link.id);
    if (loadForWriting(contact) && contact.Edit()) {
        contact.field("coType").SetAsString(GetContactType());
        contact.field("coTiersID").SetAsString(leaves ? QString() : code());
        if (contact.Post())
            return true;
    }
    GetErrors().append(contact.GetErrors());
    return false;
}

void TVyTiersCom::contactsSaved(const TContactLists &links)
{
    onRollback([this, unsaved = contacts_, stored = storedContacts_] {
        contacts_ = unsaved;
        storedContacts_ = stored;
    });
    contacts_.clear();
    for (const QString &id : links.ids(ContactState::Attached))
        contacts_.append(
            {code(), id, sameCode(id, deliveryContact()) ? ContactState::SetAside : ContactState::Attached});
    storedContacts_ = contacts_;
}

bool TVyTiersCom::detachContacts()
{
    if (!HasContacts())
        return true;
    // By what is stored: a list deletes a record without loading it.
    const QString ours = "coTiersID=" + SQLTextLiteral(code()) +
                         (kind().side->isPurchases ? " AND coType='F'" : " AND coType IN ('C','P')");
    if (!GetDatabase().LockRecords("Contact", ours, contactLockGroup_, true))
        return false;
    GetDatabase().execute("UPDATE Contact SET coTiersID=NULL WHERE " + ours);
    return true;
}

bool TVyTiersCom::contactHasLeft(const QString &id)
{
    contactBeingSaved_ = id;
    loadsFigures = false;
    // A third party that no longer exists has nothing to forget.
    if (!loadForWriting(*this))
        return GetErrors().isEmpty();
    if (!Edit())
        return false;
    RemoveContact(id, false);
    if (sameCode(deliveryContact(), id))
        column("coID", AddressBlock::Delivery).SetValue(nullValue());
    return Post();
}

bool TVyTiersCom::contactHasJoined(const QString &id)
{
    contactBeingSaved_ = id;
    loadsFigures = false;
    if (!loadForWriting(*this))
        return false;
    if (!GetMainContact().isEmpty())
        return true;
    if (!Edit())
        return false;
    SetMainContact(id);
    return Post();
}
