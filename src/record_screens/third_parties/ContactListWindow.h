#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "record_screens/third_parties/KindList.h"

/// The contacts of customers, prospects and suppliers. A deletion is also told to the forms of the third
/// parties of its kind.
class TfrmNDLCntT : public KindList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Contact);
    static constexpr int RightsType = Right::Contacts;
    static constexpr TextId CaptionText{11156};
    static constexpr int WindowImage = Picture::Contact;

protected:
    const Kinds &kinds() const override;
    DefaultColumns defaultColumns() const override;
    void BuildActions() override;
    const ObjDataClass *DataObjectClassFor(const QVariant &key) override;
    QString GetDeleteConfirmText() const override;
    bool DeleteRecord(const QVariant &key) override;
    bool DoDelete() override;

private:
    QSet<int> partyFormsToTell_;
};
