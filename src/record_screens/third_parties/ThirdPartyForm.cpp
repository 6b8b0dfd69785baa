// What the form of a third party does. What it shows is declared in ThirdPartyPages.cpp.

#include "record_screens/third_parties/ThirdPartyForm.h"

#include "business/company/ProductParameters.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/edits/TextEdits.h"
#include "controls/panels/PlainControls.h"
#include "document_screens/payments/SettlementScreens.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "record_screens/third_parties/ContactForm.h"
#include "record_screens/third_parties/ContactListWindow.h"
#include "record_screens/third_parties/ContactsGrid.h"
#include "record_screens/third_parties/PartyCommands.h"
#include "record_screens/third_parties/RepresentativeForm.h"
#include "record_screens/third_parties/ThirdPartyLists.h"
#include "screens/windows/LookupHandles.h"
#include "screens/windows/ScreenRegistry.h"
#include "settlements/third_parties/StoredParties.h"
#include "settlements/third_parties/ThirdParty.h"
#include "widgets/AfterPicture.h"

#include <QBoxLayout>

namespace {

constexpr TextId SaveFirst{10422};
constexpr TextId ConversionHint{10423};
constexpr TextId NewContact{12434};

void showAmount(TELabel *label, Currency amount, bool alarming)
{
    if (!label)
        return;
    label->setText(amountText(amount));
    QPalette colors;
    if (alarming)
        colors.setColor(QPalette::WindowText, Qt::red);
    label->setPalette(colors);
}

} // namespace

TVyTiersCom &TfrmNDFTiers::party() const
{
    return objectAs<TVyTiersCom>();
}

QString TfrmNDFTiers::titleOfRecord() const
{
    return HasDataObject() ? party().field(party().ColumnName("Nom")).GetAsString().simplified() : QString();
}

QString TfrmNDFTiers::saveQuestion()
{
    return LoadText(SaveFirst);
}

void TfrmNDFTiers::BuildActions()
{
    TfrmNDForm::BuildActions();
    const auto isStored = [this] { return state() == osBrowse || state() == osEdit; };
    const PartyCommands commands{.window = *this,
                                 .side = IsSupplier() ? purchaseSide() : salesSide(),
                                 .code = [this, isStored] { return isStored() ? party().code() : QString(); },
                                 .ready = [this] { return saveFirst(saveQuestion()); }};
    const auto offer = [this](const ActionSpec &spec, bool wanted = true) {
        if (wanted)
            AddAction(spec)->Update();
    };
    const bool trades = !IsProspect();
    offer(commands.newQuote());
    offer(commands.newInvoice(), trades);
    offer({"actContactN", LoadText(NewContact), Picture::Contact, [this] { contacts_->addContact(); },
           enabledWhen(isStored)});
    offer(commands.newPayment(), trades);
    offer(commands.reminder(), trades && !IsSupplier());
    offer(commands.history(), trades);
    offer(commands.statistics(), trades);
}

void TfrmNDFTiers::InitData()
{
    // They add up his whole history, and so follow the picture.
    GetDataObject();
    party().loadsFigures = false;
    TfrmNDForm::InitData();
}

void TfrmNDFTiers::CreateControls()
{
    TfrmNDForm::CreateControls();
    const PageHelp help = pageHelp();
    addAbovePages(header());
    addPage(detailsPage().help(help.details));
    addPage(managementPage().help(help.management));
    addPage(contactsPage().help(help.contacts));
    AddNotesPage(party().ColumnName("Notes"), help.notes);
    addPage(otherPage().help(help.other));
    followOptions();
    if (!ageing_.isEmpty())
        figuresWhenSeen_ = new AfterPicture(*ageing_.first().second, [this] {
            if (isOpen() && !party().hasFigures()) {
                party().LoadFigures();
                showFigures();
            }
        });

    party().OnBalanceChange = [this] { showBalance(); };
    party().OnChange = [this](TAppObjData &, TAppObjField *changed) { fieldChanged(changed); };
}

void TfrmNDFTiers::focusFirst()
{
    QWidget *code = controlOf(party().ColumnName("ID"));
    focusControl(code->isEnabled() ? *code : *controlOf(party().ColumnName("Nom")));
}

void TfrmNDFTiers::Released()
{
    if (HasDataObject())
        party().OnBalanceChange = nullptr;
    TfrmNDForm::Released();
}

void TfrmNDFTiers::ApplyOptions()
{
    TfrmNDForm::ApplyOptions();
    if (isCreated())
        followOptions();
}

void TfrmNDFTiers::followOptions()
{
    // A longer account that is already stored may be corrected.
    const auto stored = int(party().column("Compte").GetAsString().size());
    account_->SetEditFormat(account_->CharCase(), std::max(GetAppParamsVy().integer("cpLenCpTiers"), stored));
    party().column("Compte").RefreshControls();
    contacts_->SetFlat(Flat());
}

void TfrmNDFTiers::DataChanged()
{
    TfrmNDForm::DataChanged();
    const auto ended = [this](BusyFlag operation) { return party().OperationEnded(operation); };
    if (ended(bfLoading) || ended(bfCancelling) || ended(bfAppending) || ended(bfPosting)) {
        UpdateSummary();
        contacts_->LoadContacts();
    }
}

void TfrmNDFTiers::fieldChanged(const TAppObjField *changed)
{
    if (!changed || changed == &party().column("TypeCompta"))
        followVatRegime();
    if (changed == &party().column("TypeCompta") && surcharge_ && !surcharge_->isEnabled())
        party().column("RE").SetAsBoolean(false);
    if (changed && changed->GetFieldName().contains("coID"))
        contacts_->LoadContacts();
}

void TfrmNDFTiers::followVatRegime()
{
    constexpr char DomesticVat[] = "F";
    if (surcharge_)
        surcharge_->setEnabled(party().column("TypeCompta").GetAsString() == DomesticVat);
}

void TfrmNDFTiers::showFigures()
{
    for (const auto &[age, label] : std::as_const(ageing_)) {
        const QString open = party().GetOpenBalance(age);
        label->setText(open.isEmpty() && party().hasFigures() ? amountText({}) : open);
    }
    if (figuresWhenSeen_ && !party().hasFigures())
        figuresWhenSeen_->request();
}

void TfrmNDFTiers::UpdateSummary()
{
    showFigures();
    deliveryContact_->setEnabled(state() != osInsert);
    followOptions();
    followVatRegime();
    showBalance();
}

void TfrmNDFTiers::showBalance()
{
    const Currency balance = party().column("Solde").GetAsCurrency(), overrun = party().overrun();
    showAmount(balance_, balance, balance < Currency());
    showAmount(overrun_, overrun, overrun > Currency());
}

bool TfrmNDFTiers::AfterCopyRecord(const QVariant &key)
{
    if (TVyTiersCom::GetAccountMode() == amFromCode)
        party().BuildCompte();
    party().column("SoldeInit").SetAsCurrency(0);
    party().column("Solde").SetAsCurrency(0);
    UpdateSummary();
    return TfrmNDForm::AfterCopyRecord(key);
}

void TfrmNDFTiers::Refresh()
{
    TfrmNDForm::Refresh();
    if (!CanRefresh())
        contacts_->LoadContacts();
}

void TfrmNDFTiers::WMDataChanged(const WM_DATACHANGED &message)
{
    if (message.dataType == GetFormId())
        Refresh();
    else
        TfrmNDForm::WMDataChanged(message);
}

void TfrmNDFTiers::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    // The one list of contacts also picks the delivery contact; a look-up holds it only if it asked last.
    if (FormHandles().FindByPicker(picker) ||
        !contacts_->receivePick(picker, valueAs<QString>(selection.Values.first())))
        TfrmNDForm::ReceiveSelection(picker, selection);
}

// Prospects

void TfrmNDFProspect::BuildActions()
{
    TfrmNDFClientProspect::BuildActions();
    actToggleProspect = AddAction(conversionCommand(Picture::Client, [this] { ConvertToCustomer(); }));
    actToggleProspect->OnUpdate = enabledWhen([this] { return HasDataObject() && !party().IsReadOnly(); });
    actToggleProspect->setShortcut(Qt::CTRL | Qt::Key_T);
    actToggleProspect->setToolTip(LoadText(ConversionHint));
}

void TfrmNDFProspect::CreateControls()
{
    TfrmNDFClientProspect::CreateControls();
    // In a row of its own, since a button shows whenever its action does.
    conversionButton_ = build(Form::Row{Form::control(makeButton(*actToggleProspect))}, buttonsLayout(), 0);
    const auto followSideBar = [this](auto &&...) {
        conversionButton_->setVisible(!GetAppOptions().SideBarIsVisible());
    };
    onMessage<WM_NAVBARCHANGED>(followSideBar);
    onMessage<WM_OPTIONSCHANGED>(followSideBar);
    followSideBar();
}

void TfrmNDFProspect::ConvertToCustomer()
{
    const bool hadChanges = IsModified();
    if (hadChanges && !confirm(saveQuestion()))
        return;
    // Its contacts change their type with it, so none of them may be in somebody's hands.
    const bool contactsAreFree = party().LockContacts();
    if (!party().UnlockContacts() || !contactsAreFree || !party().Edit())
        return;

    TAppObjField &type = party().column("Type");
    type.SetAsString("C");
    if (Post())
        return;
    if (hadChanges || state() == osInsert)
        type.SetAsString(party().GetTypeCode());
    else
        party().Cancel();
}

void TfrmNDFProspect::WMDataChanged(const WM_DATACHANGED &message)
{
    TfrmNDFClientProspect::WMDataChanged(message);
    if (state() == osInsert)
        return;
    const auto stored = storedParty(salesSide(), valueAs<QString>(GetKey()));
    if (!stored || stored->typeCode == party().GetTypeCode())
        return;
    // His first order has made him a customer. What is being typed here is saved with that.
    if (!IsModified() || !party().takeOverUnchanged())
        giveWayToCustomer();
}

void TfrmNDFProspect::NotifyDataChanged()
{
    TfrmNDFClientProspect::NotifyDataChanged();
    if (party().column("Type").GetAsString() != party().GetTypeCode())
        QMetaObject::invokeMethod(
            this, [this] { guarded([this] { giveWayToCustomer(); }); }, Qt::QueuedConnection);
}

void TfrmNDFProspect::giveWayToCustomer()
{
    const QVariant key = GetKey();
    // A form that was picking for another window has closed with its save.
    if (!std::exchange(hasGivenWay_, true) && isOpen() && close())
        openScreen(RecordType::Customer, {.key = key});
}

void registerThirdPartyScreens()
{
    RegisterNavigatorClass<TfrmNDFClient, TfrmNDFProspect, TfrmNDFFournisseur, TfrmNDFRepresentant,
                           TfrmNDFContactClient, TfrmNDFContactProspect, TfrmNDFContactFournisseur,
                           TfrmNDLClient, TfrmNDLProspect, TfrmNDLFournisseur, TfrmNDLRepresentant,
                           TfrmNDLCntT>();
}
