#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class TEEdit;
class TUserComTreeLists;

/// What the forms of a user and of a group share: the trees of rights follow the record.
class TfrmNDFUserCom : public TfrmNDForm {
public:
    static constexpr int RightsType = Right::Users;

protected:
    /// A record was loaded, started, copied, saved or put back.
    virtual void showRights();

    void DataChanged() override;
    void InitNewRecord() override;
    bool AfterCopyRecord(const QVariant &key) override;

    TUserComTreeLists *trees = nullptr;
};

class TfrmNDFUser : public TfrmNDFUserCom {
public:
    static constexpr int FormId = RecordType::User;
    static constexpr TextId CaptionText{23};
    static constexpr int HelpContext = 198;
    static constexpr int WindowImage = Picture::Contact;

protected:
    virtual bool offersGroups() const { return true; }

    void CreateControls() override;
    void showRights() override;
    int GetPrintFormId() const override { return RecordType::ProductUser; }

private:
    TEEdit *password_ = nullptr;
    TEEdit *edtConfirmation = nullptr;
};

class TfrmNDFUserGroup : public TfrmNDFUserCom {
public:
    static constexpr int FormId = RecordType::UserGroup;
    static constexpr TextId CaptionText{1155};
    static constexpr int HelpContext = 199;
    static constexpr int WindowImage = Picture::Contact;

protected:
    void CreateControls() override;
    int GetPrintFormId() const override { return Screen::None; }
};
