#include "record_screens/third_parties/ContactListWindow.h"

#include "business/objects/ObjectRegistry.h"
#include "controls/grids/ListGrid.h"
#include "record_screens/third_parties/ContactForm.h"
#include "record_screens/third_parties/PartyCommands.h"
#include "settlements/third_parties/StoredParties.h"

namespace {

constexpr TextId WhichKind{11152};
constexpr TextId CustomersTab{11153};
constexpr TextId ProspectsTab{11154};
constexpr TextId SuppliersTab{11155};
constexpr TextId DeleteAttachedContact{11157};

} // namespace

const KindList::Kinds &TfrmNDLCntT::kinds() const
{
    static const Kinds kinds{"coType",
                             {{"C", RecordType::CustomerContact, CustomersTab},
                              {"P", RecordType::ProspectContact, ProspectsTab},
                              {"F", RecordType::SupplierContact, SuppliersTab}},
                             WhichKind,
                             RecordType::Contact};
    return kinds;
}

DefaultColumns TfrmNDLCntT::defaultColumns() const
{
    return {.shown = {"coID", "coNom", "coFonction", "coTiersID", "coType"},
            .hidden = {"coType", "coTiersID", "coMail"}};
}

void TfrmNDLCntT::BuildActions()
{
    KindList::BuildActions();
    AddAction(mailCommand([this] { return valueAs<QString>(currentValue("coMail")); }));
}

const ObjDataClass *TfrmNDLCntT::DataObjectClassFor(const QVariant &key)
{
    const Kind *kind = isNothing(key) ? nullptr : kindOf(storedContactType(key));
    return kind ? FindObjDataClass(kind->formId) : DataObjectClass();
}

QString TfrmNDLCntT::GetDeleteConfirmText() const
{
    const auto party = valueAs<QString>(currentValue("coTiersID"));
    if (party.isEmpty() || Grid().SelectedCount() > 1)
        return KindList::GetDeleteConfirmText();
    return FormatText(DeleteAttachedContact, party);
}

bool TfrmNDLCntT::DeleteRecord(const QVariant &key)
{
    const int contactForm = CreateDataObject(key)->navigatorType();
    if (!KindList::DeleteRecord(key))
        return false;
    partyFormsToTell_ << partyFormOfContacts(contactForm);
    return true;
}

bool TfrmNDLCntT::DoDelete()
{
    const bool deleted = KindList::DoDelete();
    CreateDataObject(nullValue());
    for (const int formId : std::exchange(partyFormsToTell_, {}))
        SendMessageToAllForms(WM_DATACHANGED{Handle(), formId});
    return deleted;
}
