#include "document_screens/transfer/DocumentFlows.h"

#include "document_screens/DocumentCommands.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/forms/DocumentFormKinds.h"
#include "document_screens/forms/TradeForm.h"
#include "document_screens/lists/TradeLists.h"
#include "document_screens/transfer/CopyDialogs.h"
#include "document_screens/transfer/GroupingDialog.h"
#include "documents/kinds/Orders.h"
#include "documents/kinds/StockDocuments.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "foundation/rights/UserRights.h"
#include "platform/Translation.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/Prompts.h"
#include "screens/WindowMessages.h"
#include "settlements/TradeSide.h"

namespace {

constexpr TextId OpenNewDocument{10573};
constexpr TextId NoNotesOfKind{11635};
constexpr TextId OpenInvoices{11636};

/// What each kind can become while it hasn't been transformed.
QList<DocRole> successorsOf(DocRole role)
{
    using enum DocRole;
    switch (role) {
    case Quote: return {Order, DeliveryNote, Invoice};
    case Order: return {DeliveryNote, Invoice};
    case DeliveryNote: return {ReturnNote, Invoice, CreditNote};
    case ReturnNote: return {CreditNote};
    case Invoice: return {Corrective, CreditNote};
    case DepositInvoice: return {DepositCreditNote};
    default: return {};
    }
}

/// The user is told when it has gone.
std::optional<SourceDocument> readSource(int type, int key)
{
    const std::optional<SourceDocument> source = SourceDocument::read(type, key);
    if (!source)
        showInformation(LoadText(Text::DocumentGone));
    return source;
}

/// Without a sender, so that the caller refreshes like any other window. Lists go to the document `made`.
void announceDocuments(DocFamily family, const QVariant &made = {})
{
    const auto announce = [](int dataType) {
        SendMessageToAllForms(WM_DATACHANGED{WindowId::None, dataType});
    };
    if (family == DocFamily::Stock)
        return announce(DocType::StockEntry);
    announce(family == DocFamily::Sales ? RecordType::Customer : RecordType::Supplier);
    announce(family == DocFamily::Sales ? DocType::SalesQuote : DocType::PurchaseQuote);
    if (!isNothing(made))
        SendMessageToAllForms(RecordAdded{onSide(family, "PceVenEnt"), made});
}

/// Nothing when the user cancels.
std::optional<TransferRequest> askTransformation(const SourceDocument &source, const QList<int> &targets)
{
    const auto dialog = create<TfrmNTransferer>(source, targets);
    if (dialog->ShowModal() != mrOk)
        return std::nullopt;
    TransferRequest request{.sourceKey = source.key,
                            .sourceType = source.kind->type,
                            .targetType = dialog->chosenType(),
                            .date = dialog->date(),
                            .number = dialog->number(),
                            .mergeLines = dialog->mergesLines()};

    if (source.kind->isOrder() && TVyPceAchVte::IsTypeFact(request.targetType) &&
        source.deliveryState != DeliveryState::Nothing) {
        const auto choices = create<TfrmTransfertCommToFact>(source);
        if (choices->ShowModal() != mrOk)
            return std::nullopt;
        request.options = choices->options();
    }
    return request;
}

} // namespace

void registerDocumentFlows()
{
    documentCommands().transform = [](ScreenWindow &form, TVyPceAchVte &document) {
        TransformDocument(form, document.GetStoredType(), document.key());
    };

    DocumentListCommands &lists = documentListCommands();
    lists.copy = [](TfrmNDLPce &list) {
        return CopyDocument(list.CurrentKind(), valueAs<int>(list.GetKey()));
    };
    lists.transform = [](TfrmNDLPceAchVte &list) {
        TransformDocument(list, list.CurrentKind(), valueAs<int>(list.GetKey()));
    };
    lists.groupDeliveryNotes = [](TfrmNDLPceAchVte &list) {
        QList<int> keys;
        for (const QVariant &key : list.selectedKeys())
            keys << valueAs<int>(key);
        GroupDeliveryNotes(list, list.IsSale(), keys);
    };
}

QList<int> transformationTargets(int type, bool transformed, const QString &deliveryState)
{
    const DocumentKind *source = findDocumentKind(type);
    QList<int> types;
    if (!TVyPceAchVte::CanTransfer(type, transformed))
        return types;
    const bool delivered = source->isOrder() && TVyPceAchVteComm::IsEtatLivre(deliveryState);
    for (const DocRole role : successorsOf(source->role)) {
        const DocumentKind &target = *findDocumentKind(source->family, role);
        if ((!transformed || target.isReturn()) && (!delivered || role == DocRole::Invoice))
            types << target.type;
    }
    return types;
}

bool TransformDocument(ScreenWindow &caller, int type, int key)
{
    const std::optional<SourceDocument> source = readSource(type, key);
    if (!source)
        return false;
    const QList<int> targets = transformationTargets(type, source->transformed, source->deliveryState);
    if (targets.isEmpty())
        return showInformation(tr("Cette pièce ne peut plus être transformée.")), false;

    std::optional<TransferRequest> request = askTransformation(*source, targets);
    if (!request)
        return false;
    request->onCreated = [](TVyPceAchVte &made) { guarded([&] { ProposeDocumentPayment(made); }); };
    const QVariant made = TVyPceAchVte::Transfer(*request);

    announceDocuments(source->kind->family, made);
    if (!isNothing(made))
        AskOpenNewDocument(caller, request->targetType, made);
    return !isNothing(made);
}

bool CopyDocument(int type, int key)
{
    const std::optional<SourceDocument> source = readSource(type, key);
    if (!source || !CheckUserRight(documentFormKind(type).right, RightBit::Duplicate, false) ||
        !mayCreateDocument(type))
        return false;
    const auto dialog = create<TfrmNCopie>(*source);
    if (dialog->ShowModal() != mrOk)
        return false;

    std::unique_ptr<TVyPceAchVte> copy;
    if (source->kind->family == DocFamily::Stock)
        TVyPceStock::DuplicatePceStock(key, type, -1, dialog->date(), dialog->number());
    else
        copy = TVyPceAchVte::CopyPce({.sourceKey = key,
                                      .sourceType = type,
                                      .date = dialog->date(),
                                      .number = dialog->number(),
                                      .party = dialog->party(),
                                      .rereadParty = dialog->rereadsParty(),
                                      .post = true});
    announceDocuments(source->kind->family, copy ? copy->key() : QVariant());
    return true;
}

void GroupDeliveryNotes(ScreenWindow &caller, bool sale, const QList<int> &selection)
{
    const DocFamily family = sale ? DocFamily::Sales : DocFamily::Purchases;
    const DocumentKind &note = *findDocumentKind(family, DocRole::DeliveryNote);
    if (!mayCreateDocument(findDocumentKind(family, DocRole::Invoice)->type))
        return;
    const StoredDocuments documents(sale ? salesSide() : purchaseSide());
    if (valueAs<int>(documents.first("COUNT(*)", "veType=? AND veTrans=?", {note.type, false})) == 0)
        return showInformation(FormatText(NoNotesOfKind, note.name().toLower()));

    const auto dialog = create<TfrmNRegroupBL>(sale, selection);
    if (dialog->ShowModal() != mrOk)
        return;
    const TListPces invoices = TVyPceAchVte::RegrouperBL(dialog->request());
    announceDocuments(family);
    if (invoices.isEmpty() || !confirm(FormatText(OpenInvoices, int(invoices.size()))))
        return;
    // Each has a tag of its own, or one window would show them all in turn.
    for (const TListPce &invoice : invoices)
        caller.openScreen(invoice.type, {.key = invoice.key, .tag = invoices.size() > 1 ? invoice.key : -1});
}

bool mayCreateDocument(int type)
{
    return CheckUserRight(documentFormKind(type).right, RightBit::Create, false);
}

void AskOpenNewDocument(ScreenWindow &caller, int type, const QVariant &key)
{
    if (confirm(LoadText(OpenNewDocument)))
        caller.openScreen(type, {.key = key});
}
