#pragma once

#include <QStringList>

/// What the next save of a third party does with one of its contacts.
enum class ContactState {
    Attached, ///< links it to the third party
    Removed,  ///< takes the link away
    SetAside, ///< nothing: it serves as the delivery contact, and isn't listed with the others
};

struct TContactList {
    QString owner; ///< the third party under which the contact was found stored; empty for none
    QString id;
    ContactState state = ContactState::Attached;
};

/// The contacts of one third party as they are in memory. Ids are compared without case.
class TContactLists : public QList<TContactList> {
public:
    /// Replaces the item of that id, or adds one.
    void SetContact(const TContactList &contact);
    /// Null when it isn't listed.
    const TContactList *FindContact(const QString &id) const;
    bool isInState(const QString &id, ContactState state) const;
    /// Does nothing for a contact that isn't listed.
    void setState(const QString &id, ContactState state);
    void MarkRemoved(const QString &id) { setState(id, ContactState::Removed); }
    void drop(const QString &id);

    QStringList ids() const;
    QStringList ids(ContactState state) const;
    int CountActive() const { return int(size() - ids(ContactState::Removed).size()); }
    /// Empty unless exactly one contact is left.
    QString GetSingleContact() const;
};

/// Whether two codes name the same record.
inline bool sameCode(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}
