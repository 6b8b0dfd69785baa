#include "settlements/third_parties/ContactLists.h"

namespace {

auto hasId(const QString &id)
{
    return [id](const TContactList &contact) { return sameCode(contact.id, id); };
}

} // namespace

void TContactLists::SetContact(const TContactList &contact)
{
    if (const auto found = std::find_if(begin(), end(), hasId(contact.id)); found != end())
        *found = contact;
    else
        append(contact);
}

const TContactList *TContactLists::FindContact(const QString &id) const
{
    const auto found = std::find_if(begin(), end(), hasId(id));
    return found == end() ? nullptr : &*found;
}

bool TContactLists::isInState(const QString &id, ContactState state) const
{
    const TContactList *contact = FindContact(id);
    return contact && contact->state == state;
}

void TContactLists::setState(const QString &id, ContactState state)
{
    if (const TContactList *contact = FindContact(id))
        SetContact({contact->owner, contact->id, state});
}

void TContactLists::drop(const QString &id)
{
    removeIf(hasId(id));
}

QStringList TContactLists::ids() const
{
    QStringList all;
    for (const TContactList &contact : *this)
        all << contact.id;
    return all;
}

QStringList TContactLists::ids(ContactState state) const
{
    QStringList matching;
    for (const TContactList &contact : *this) {
        if (contact.state == state)
            matching << contact.id;
    }
    return matching;
}

QString TContactLists::GetSingleContact() const
{
    if (CountActive() != 1)
        return {};
    return size() == 1 ? first().id : ids(ContactState::Attached).value(0);
}
