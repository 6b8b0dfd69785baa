#pragma once

#include "controls/grids/EditableTreeList.h"
#include "platform/messages/Broadcast.h"

class ScreenWindow;
class TVyTiersCom;

/// The contacts of a third party as its next save would leave them, the main one in bold, with the commands
/// that change them. Their keys work while the grid shows.
class TDBGContacts : public TEdxTreeList {
public:
    TDBGContacts(ScreenWindow &window, TVyTiersCom &party);

    QMenu &menu() const { return *ppmContacts; }
    /// While the third party is being changed, a sole contact becomes its main one.
    void LoadContacts();
    void addContact();
    /// Attaches what the user has picked, if `picker` is the list that this grid opened.
    bool receivePick(WindowId picker, const QString &id);

private:
    void addColumns();
    void addCommands();
    /// Empty without a current row.
    QString current() const;
    bool isOnMainContact() const;
    /// Runs `work` on the third party, and shows the contacts only once it is complete.
    void change(const std::function<void()> &work);
    void openContact(const QString &id);
    void deleteContact();

    ScreenWindow &window_;
    TVyTiersCom &party_;
    QMenu *const ppmContacts;
    WindowId picker_ = WindowId::None;
    bool changing_ = false;
};
