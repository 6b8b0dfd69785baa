#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class TVyContactTiers;

/// The form of the third parties whose contacts have that form; the customers' for any other.
int partyFormOfContacts(int contactFormId);

/// A person at a third party. It and the open forms of third parties keep each other up to date.
class TfrmNDFCntT : public TfrmNDForm {
public:
    static constexpr int RightsType = Right::Contacts;
    static constexpr int WindowImage = Picture::Contact;
    static constexpr int HelpContext = 1008;

    TVyContactTiers &GetContact() const;
    int TiersFormId() const { return partyFormOfContacts(GetFormId()); }
    void NotifyDataChanged() override;

protected:
    void CreateControls() override;
    void InitNewRecord() override { lockGivenKey(); }
    void WMDataChanged(const WM_DATACHANGED &message) override;
};

class TfrmNDFContactClient : public TfrmNDFCntT {
public:
    static constexpr int FormId = RecordType::CustomerContact;
    static constexpr TextId CaptionText{11312};
};

class TfrmNDFContactProspect : public TfrmNDFCntT {
public:
    static constexpr int FormId = RecordType::ProspectContact;
    static constexpr TextId CaptionText{11313};
};

class TfrmNDFContactFournisseur : public TfrmNDFCntT {
public:
    static constexpr int FormId = RecordType::SupplierContact;
    static constexpr TextId CaptionText{11314};
};
