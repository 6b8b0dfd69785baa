#include "record_screens/third_parties/ContactForm.h"

#include "platform/Translation.h"
#include "record_screens/FormParts.h"
#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/ThirdParty.h"

using namespace Form;

int partyFormOfContacts(int contactFormId)
{
    switch (contactFormId) {
    case RecordType::ProspectContact: return RecordType::Prospect;
    case RecordType::SupplierContact: return RecordType::Supplier;
    default: return RecordType::Customer;
    }
}

TVyContactTiers &TfrmNDFCntT::GetContact() const
{
    return objectAs<TVyContactTiers>();
}

void TfrmNDFCntT::CreateControls()
{
    TfrmNDForm::CreateControls();
    const TVyContactTiers &contact = GetContact();
    const LookupSpec parties{.listId = TiersFormId(),
                             .refreshAfterPick = true,
                             .filterId = createTradingParty(contact.GetTiersType())->GetTiersKind()};

    addAbovePages(
        Stack{Row{field("coID"), field("coNom")}, Row{titleLookup("coCivilite"), field("coFonction")}});
    addPage(Page{::tr("Détail"),
                 Group{contact.GetTiersCaption(),
                       Row{lookup("coTiersID", parties).caption(::tr("Code")),
                           shown("fldTiersNom").noCaption().stretch()},
                       field("fldIsMain").caption(::tr("Contact principal")).readOnly()},
                 Group{::tr("Coordonnées"), addressLines("co")}});
    AddNotesPage("coNotes");
}

void TfrmNDFCntT::NotifyDataChanged()
{
    TfrmNDForm::NotifyDataChanged();
    SendMessageToAllForms(WM_DATACHANGED{Handle(), TiersFormId()});
}

void TfrmNDFCntT::WMDataChanged(const WM_DATACHANGED &message)
{
    if (QList{RecordType::Customer, RecordType::Prospect, RecordType::Supplier}.contains(message.dataType))
        Refresh();
    else
        TfrmNDForm::WMDataChanged(message);
}
