// The commands of a sales or purchase document: on the whole, on its due dates and on its deposits.

#include "document_screens/forms/TradeForm.h"

#include "document_screens/DocumentCommands.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/ThirdPartyFilter.h"
#include "document_screens/forms/MoreFieldsDialog.h"
#include "document_screens/forms/VatDialogs.h"
#include "document_screens/payments/DocumentPayments.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "screens/windows/RelatedScreens.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/UnallocatedMoney.h"
#include "settlements/remittances/Remittance.h"

namespace {

constexpr TextId SaveFirst{10538};
constexpr TextId CustomerFirst{11520};

struct SideCommands {
    TextId settle, open, history;
    int settlePicture, picture, historyPicture, historyScreen;
};
constexpr SideCommands Sales{TextId{3186},           TextId{3206},    TextId{3208},
                             Picture::ReglementN,    Picture::Client, Picture::HistoriqueClients,
                             Screen::CustomerHistory};
constexpr SideCommands Purchases{TextId{3213},           TextId{3209},         TextId{3210},
                                 Picture::PaiementN,     Picture::Fournisseur, Picture::HistoriqueFournisseur,
                                 Screen::SupplierHistory};

/// The field of the header whose amount is paid in advance.
HeaderField advanceOf(const TVyPceAchVte &document)
{
    return document.IsPceAcompte() ? document.pe().NetPayer : document.pe().Acompte;
}

bool asksForPayment(const TVyPceAchVte &document)
{
    const DocumentKind &kind = document.kind();
    if (kind.isDeposit())
        return kind.is(DocRole::DepositInvoice);
    if (kind.is(DocRole::Quote) || kind.isReturn())
        return false;
    return !document.IsVente() || (document.AcompteEnEcheance() && !document.HasIDPrec());
}

} // namespace

// The whole document

void TfrmNDFPceAchVte::BuildActions()
{
    TfrmNDFPce::BuildActions();
    const DocumentKind &kind = *findDocumentKind(GetFormId());
    const bool sale = kind.family == DocFamily::Sales;
    const SideCommands &side = sale ? Sales : Purchases;
    const auto canBeSaved = [this] { return IsModified() || state() == osBrowse; };
    const auto hasThirdParty = [this] { return HasDataObject() && !thirdParty().isEmpty(); };

    const auto mail = [this] {
        MailPrintScreen(GetPrintFormId(), GetPrintParamNames(), GetPrintParamValues(),
                        document().header("veMail").text());
    };
    AddAction({"actMail", LoadText(Text::SendByMail), Picture::MailTo, onceSaved(mail),
               enabledWhen([=, this] { return CanPrint() && canBeSaved(); })},
              {.group = TNavigatorFormAction::Secondary});

    const auto transform = [this] {
        documentCommands().transform(*this, document());
        if (isOpen())
            Refresh();
    };
    const auto mayTransform = [=, this, &kind] {
        return canBeSaved() && !document().pe().Trans.isOn() && !kind.is(DocRole::Corrective);
    };
    if (!kind.is(DocRole::CreditNote, DocRole::DepositCreditNote))
        AddAction({"actTransfert", LoadText(Text::Transform), Picture::TransfertDoc, onceSaved(transform),
                   enabledWhen(mayTransform)},
                  {.group = TNavigatorFormAction::SideBarOnly});

    if (kind.isInvoice())
        AddAction({"actRegler", LoadText(side.settle), side.settlePicture,
                   onceSaved([this, sale] { SettleDocument(*this, document().key(), sale); }),
                   enabledWhen(hasThirdParty)},
                  {.group = TNavigatorFormAction::SideBarOnly});

    AddAction({"actTiers", LoadText(side.open), side.picture,
               [this] { openScreen(thirdPartyScreen(), {.key = thirdParty()}); }, enabledWhen(hasThirdParty)},
              {.group = TNavigatorFormAction::SideBarOnly});
    AddAction({"actHistoTiers", LoadText(side.history), side.historyPicture,
               [this, &side] { showHistory(*this, side.historyScreen, {.thirdParty = thirdParty()}); },
               enabledWhen(hasThirdParty)},
              {.group = TNavigatorFormAction::SideBarOnly});
}

/// A button leaves the focus where it is, so what is being typed hasn't reached the document yet.
void TfrmNDFPceAchVte::openDialog(void (*dialog)(TVyPceAchVte &))
{
    commitEditors();
    commitFocusedControl();
    dialog(document());
    OnRegimeChanged();
}

QList<ActionSpec> TfrmNDFPceAchVte::dialogCommands()
{
    const auto on = [this](void (*dialog)(TVyPceAchVte &)) { return [this, dialog] { openDialog(dialog); }; };
    const bool deposit = document().IsPceAcompte();
    const auto ratesMayChange = enabledWhen([this] { return !viewOnly_ && VATChangeAllowed(document()); });

    QList<ActionSpec> commands;
    if (!deposit)
        commands << ActionSpec{"actTVA", tr("T&VA"), -1, on(showVatRecap)};
    commands << ActionSpec{"actComplement", tr("Co&mplément"), -1, on(showComplement)};
    if (!deposit && document().IsVente())
        commands << ActionSpec{
            "actVerifStock", tr("Vérif. &stock"), -1,
            on([](TVyPceAchVte &sale) { sale.CheckStockShortage(true); }),
            enabledWhen([this] { return document().KindFlags.testFlag(kfPostsStock) && !isLocked(); })};
    commands << ActionSpec{"actPermutTxTVA", tr("Taux de TVA"), -1, on(exchangeVatCodes), ratesMayChange};
    if (deposit)
        commands << ActionSpec{"actMajTVA", LoadText(UpdateRatesCommand), -1, on(updateVatRates),
                               ratesMayChange};
    return commands;
}

QString TfrmNDFPceAchVte::thirdParty() const
{
    return document().pe().TiersID.text();
}

int TfrmNDFPceAchVte::thirdPartyScreen() const
{
    return ThirdPartyScreenId(document().IsVente() ? salesSide() : purchaseSide(), thirdParty());
}

std::function<void()> TfrmNDFPceAchVte::onceSaved(std::function<void()> command)
{
    return [this, command = std::move(command)] {
        // A form that was opened to answer another window closes with its save.
        if (saveFirst(LoadText(SaveFirst)) && isOpen())
            command();
    };
}

// The payment of a deposit

void TfrmNDFPceAchVte::addDoubts(Doubts &doubts)
{
    TfrmNDFPce::addDoubts(doubts);
    if (!lostPayments_.isEmpty())
        doubts.add(lostPayments_);
}

bool TfrmNDFPceAchVte::PostData()
{
    const auto before = valueAs<Currency>(advanceOf(document()).loaded());
    const bool losesPayments = !lostPayments_.isEmpty();
    if (!TfrmNDFPce::PostData())
        return false;
    lostPayments_.clear();
    if (losesPayments)
        guarded([this] { tellFreedMoney(); });
    guarded([&] { ProposeDocumentPayment(document(), this, before); });
    return true;
}

void TfrmNDFPceAchVte::tellFreedMoney()
{
    const QStringList waiting = unallocatedMoney(document().side(), thirdParty());
    freedMoney_ = waiting.isEmpty() ? QString() : Format(tr("À affecter : %s."), waiting.join("; "));
    showStanding();
}

void ProposeDocumentPayment(TVyPceAchVte &document, const TfrmNavigator *form, Currency before)
{
    if (document.State() == osBrowse && asksForPayment(document) && before.isZero() &&
        advanceOf(document).money() > Currency())
        proposeDepositPayment(document, form && (form->CallerHandle != WindowId::None || form->isModal()));
}

// Due dates

QList<TfrmNDFPce::ListCommand> TfrmNDFPceAchVte::scheduleCommands()
{
    TEcheancier &schedule = document().GetEcheancier();
    const auto writable = [this] {
        return !isReadOnly() && (!isLocked() || document().kind().is(DocRole::Corrective));
    };
    const auto insert = [this, &schedule] {
        schedule.commitEditor();
        if (document().EnsureEditing(false))
            schedule.InsertEcheance();
    };
    const auto remove = [this, &schedule] {
        schedule.commitEditor();
        const TEcheance *due = schedule.GetTreeList().CurrentEcheance();
        if (due && TVyRemiseCSB19::ConfirmRemoveEcheance(due->ehID) && document().EnsureEditing(true))
            schedule.DeleteEcheanceAt();
    };
    const auto spread = [this, &schedule] {
        schedule.commitEditor();
        if (document().EnsureEditing(true))
            schedule.Recalculate();
    };
    return {{"actEchInsert", TextId{3437}, "Ctrl+Ins", Picture::Append, insert, writable},
            {"actEchDelete", TextId{3438}, "Ctrl+Del", Picture::Delete, remove, writable},
            {"actEchSolder", TextId{3439}, "Ctrl+E", Picture::Solder, spread, [this, writable] {
                 return writable() && !HeaderField(document().FieldByName("peEchReste")).money().isZero();
             }}};
}

// Deposits

QList<TfrmNDFPce::ListCommand> TfrmNDFPceAchVte::depositCommands()
{
    TVyTreeListAcomptes &deposits = document().Acomptes();
    const auto focused = [&deposits] { return static_cast<TVyNodePceAcomptes *>(deposits.FocusedNode()); };
    const auto writable = [this, &deposits] { return !isReadOnly() && !deposits.ReadOnly; };
    const auto mayCreate = [this, writable] { return writable() && depositForm_ == WindowId::None; };
    const auto attach = [this] {
        if (hasCustomer())
            OpenForSelection(Screen::SalesDocuments, depositPicker_, {.filterId = DocType::DepositInvoice});
    };
    return {
        {"actCreerFacAcpte", TextId{11432}, "Ctrl+F", Picture::PceVteFacN,
         [this] { createDeposit(DocType::DepositInvoice); }, mayCreate},
        {"actCreerAvoAcpte", TextId{11433}, "Ctrl+C", Picture::PceVteAvoN,
         [this] { createDeposit(DocType::DepositCreditNote); }, mayCreate},
        {},
        {"actAffectAcpte", TextId{11434}, "Ctrl+A", Picture::EditBtnList, attach, writable},
        {"actDesaffectAcpte", TextId{11435}, "Ctrl+D", Picture::EditUndo,
         [this, focused] { document().RemoveAcompte(focused()->deposit.key); },
         [=, &deposits] { return focused() && writable() && !deposits.IsFromPrevious(*focused(), true); }},
        {},
        {"actVisuAcpte", TextId{11436}, "Ctrl+V", Picture::EditBtnForm, [this] { viewDeposit(); },
         [focused] { return focused() != nullptr; }},
    };
}

bool TfrmNDFPceAchVte::hasCustomer()
{
    if (thirdParty().isEmpty())
        showError(LoadText(CustomerFirst));
    return !thirdParty().isEmpty();
}

void TfrmNDFPceAchVte::createDeposit(int type)
{
    const auto forThisDocument = [this](TfrmNavigator &window) {
        const TpeFields &deposit = dynamic_cast<TfrmNDFPce &>(window).document().pe();
        deposit.Date.set(document().pe().Date.date());
        deposit.TiersID.set(thirdParty());
        window.CallerHandle = Handle();
        depositForm_ = window.Handle();
    };
    if (hasCustomer() && document().EnsureEditing(false))
        openScreen(type, {.append = true, .prepare = forThisDocument});
}

void TfrmNDFPceAchVte::viewDeposit()
{
    const auto toView = [](TfrmNavigator &window) {
        auto &form = dynamic_cast<TfrmNDFPceAchVte &>(window);
        // An edit that the user has begun in that window is his to finish.
        if (form.state() != osBrowse)
            return;
        form.viewOnly_ = true;
        form.document().SetReadOnly(true);
        form.updateEnabled();
    };
    if (const auto *row = static_cast<TVyNodePceAcomptes *>(document().Acomptes().FocusedNode()))
        openScreen(row->deposit.type, {.key = row->deposit.key, .prepare = toView});
}

void TfrmNDFPceAchVte::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    TfrmNDFPce::ReceiveSelection(picker, selection);
    if ((picker == depositPicker_ || picker == depositForm_) && picksForMe(picker))
        document().AddAcompte(valueAs<int>(selection.Values.first()));
}

void TfrmNDFPceAchVte::NavigatorClosed(WindowId window)
{
    TfrmNDFPce::NavigatorClosed(window);
    for (WindowId *awaited : {&depositPicker_, &depositForm_}) {
        if (*awaited == window)
            *awaited = WindowId::None;
    }
}
