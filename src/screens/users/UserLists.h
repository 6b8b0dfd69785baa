#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/lists/ListWindow.h"

/// Offers to delete neither the administrator nor a user who is connected.
class TfrmNDLUser : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::User);
    static constexpr int RightsType = Right::Users;
    static constexpr TextId CaptionText{240};
    static constexpr int WindowImage = Picture::Contact;

    bool CanDelete() const override;
    int GetPrintFormId() const override { return RecordType::ProductUser; }

protected:
    DefaultColumns defaultColumns() const override;
};

/// Doesn't offer to delete a group that has members.
class TfrmNDLUserGroup : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::UserGroup);
    static constexpr int RightsType = Right::Users;
    static constexpr TextId CaptionText{816};
    static constexpr int WindowImage = Picture::Contact;

    bool CanDelete() const override;
    int GetPrintFormId() const override { return Screen::None; }

protected:
    DefaultColumns defaultColumns() const override;
    void OpenList() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;

private:
    void readGroupsInUse();

    QStringList groupsInUse_;
};
