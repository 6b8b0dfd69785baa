// The copy of a sales or purchase document, and the target of a transformation, which starts as one.

#include "business/company/ProductParameters.h"
#include "business/company/QuoteStates.h"
#include "documents/kinds/OrderDeliveries.h"
#include "documents/trade/CancelledDeposits.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/transfer/TargetLines.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/RichText.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QRegularExpression>

namespace {

constexpr TextId MasculineCitation{11612};
constexpr TextId FeminineCitation{11613};
constexpr TextId NothingToInvoice{11622};

/// Whether the target takes over the carriage and the deposits of an order: its first delivery does, and an
/// invoice of the whole.
bool takesOrderCharges(const TVyPceAchVteCommLivr &order, const DocumentKind &target, TransferOptions options)
{
    // A first note that was emptied has kept them.
    const bool first = valueAs<QString>(order.pe().Livree.loaded()) == DeliveryState::Nothing &&
                       isNothing(StoredDocuments(order.side()).first("veID", "veIDPrec=?", {order.key()}));
    if (order.createsDelivery())
        return first;
    return !options.testFlag(toOnlyRemaining) && (first || !target.is(DocRole::DeliveryNote));
}

/// What the source has had as its own deposit, the target has had earlier.
void carryDepositAmounts(const TVyPceAchVte &source, TVyPceAchVte &target, bool deducted)
{
    const Currency deposits = target.pe().Acompte.money() + target.pe().AcomptePr.money();
    if (!deducted)
        target.setDepositAmounts(0, 0);
    else if (!source.kind().is(DocRole::Quote))
        target.setDepositAmounts(0, deposits);
}

/// A remark beside the goods, so it is written small and grey.
RichText citationOf(const QString &text)
{
    constexpr int SmallestSize = 7;
    constexpr quint32 Grey = 0x707070;
    return RichText::fromPlainText(text,
                                   {.font = GetAppOptions().RTFFontName(),
                                    .size = double(std::max(GetAppOptions().RTFFontSize() - 2, SmallestSize)),
                                    .colour = Grey});
}

/// Matches a line of text that begins as `AddSourceRefLine` has it for a document of one of these kinds,
/// whatever the user has added.
template <class Condition>
QRegularExpression citationsOf(Condition isOfKind)
{
    QStringList kinds;
    for (const DocumentKind &kind : documentKinds()) {
        if (isOfKind(kind))
            kinds << QRegularExpression::escape(kind.name());
    }
    QStringList patterns;
    for (const TextId wording : {MasculineCitation, FeminineCitation})
        patterns << FormatText(wording, "(" + kinds.join('|') + ")", "\\S.*", "\\d+/\\d+/\\d+");
    return QRegularExpression("^(" + patterns.join('|') + ")");
}

void dropCitations(TVyPceAchVte &copy, const QRegularExpression &citations)
{
    const TreeColumn *label = copy.pl().LibCom;
    for (TVyNodePce *line : copy.Lines().lines()) {
        RichText text = readRtf(line->GetAsString(label));
        const auto cited = [&](const RichParagraph &paragraph) {
            return citations.match(RichText{{paragraph}}.toPlainText()).hasMatch();
        };
        if (text.paragraphs.removeIf(cited) == 0)
            continue;
        if (line->Type() == LineType::Text && text.toPlainText().trimmed().isEmpty())
            copy.Lines().Delete(line);
        else
            line->store(label, writeRtf(text));
    }
}

/// What a copy invoices leaves the stock anew: no note has delivered it, and no invoice has had it before.
/// The quote or order may be agreed for more than once.
void dropFormerDeliveries(TVyPceAchVte &copy)
{
    using enum DocRole;
    if (copy.kind().is(Invoice))
        dropCitations(copy, citationsOf([](const DocumentKind &kind) {
                          return kind.is(DeliveryNote, ReturnNote, Invoice);
                      }));
}

/// What was agreed with the third party of the source, or came from him, is nobody else's to read.
void forgetFormerParty(TVyPceAchVte &copy)
{
    const TroCustomDictionary &dictionary = GetAppDatabase().GetDictionary();
    copy.updating([&] {
        for (const char *name : {"veReference", "veNotes", "veFichier", "veWebNumero"})
            copy.header(name).set(nullValue());
        for (TAppObjField *field : copy.GetFields())
            if (dictionary.IsUserColumnName(field->GetFieldName()))
                field->SetValue(field->DefaultValue);
    });
    dropCitations(copy, citationsOf([](const DocumentKind &) { return true; }));
}

} // namespace

// The copy

std::unique_ptr<TVyPceAchVte> TVyPceAchVte::startCopy(const TradeCopyRequest &request)
{
    DocumentCopy made =
        CreateFromPce({.sourceType = request.sourceType,
                       .targetType = request.targetType < 0 ? request.sourceType : request.targetType,
                       .sourceKey = request.sourceKey,
                       .source = request.source,
                       .withLines = request.withLines,
                       .keepAmounts = request.keepPrices,
                       .number = request.number,
                       .silent = request.silent});
    if (!dynamic_cast<TVyPceAchVte *>(made.target))
        return nullptr;
    std::unique_ptr<TVyPceAchVte> copy(static_cast<TVyPceAchVte *>(made.ownedTarget.release()));

    const auto held = copy->holdSchedule();
    copy->DocFlags.setFlag(dfBlankLines, false);
    if (!request.party.isEmpty()) {
        if (!sameText(request.party, copy->pe().TiersID.text()))
            forgetFormerParty(*copy);
        if (!copy->takeParty(request.party, request.rereadParty))
            return nullptr;
    }
    if (request.date.isValid())
        copy->pe().Date.set(request.date);
    copy->forgetHistory();
    if (request.clearDeposits || made.source->GetStoredType() == DocType::SalesQuote)
        copy->setDepositAmounts(0, 0);
    copy->ApplyCurrentRate();
    return copy;
}

bool TVyPceAchVte::takeParty(const QString &code, bool reread)
{
    if (sameText(code, pe().TiersID.text()))
        return !reread || SetTiers();
    pe().TiersID.set(code);
    return sameText(code, pe().TiersID.text());
}

/// Drops from a copied header what has happened to the source.
void TVyPceAchVte::forgetHistory()
{
    const TpeFields &fields = pe();
    const QDate date = fields.Date.date();
    updating([&] {
        for (const HeaderField link :
             {fields.IDFactRect, fields.LinkAcComm, fields.LinkAcBL, fields.LinkAcFact})
            link.set(NoDocument);
        fields.Livree.set(kind().isOrder() ? QString(DeliveryState::Nothing) : QString());
        fields.Etat.set(kind().is(DocRole::Quote) ? int(PendingQuote) : 0);
        fields.Validite.set(date.addDays(GetAppParamsVy().integer("soDureeDev")));
        if (IsCredit())
            fields.mrID.set(nullValue());
        if (IsCredit() || fields.DateEch.date() < date)
            fields.DateEch.set(date);
    });
}

std::unique_ptr<TVyPceAchVte> TVyPceAchVte::CopyPce(const TradeCopyRequest &request)
{
    std::unique_ptr<TVyPceAchVte> copy;
    {
        const BusyCursor busy;
        copy = startCopy(request);
        if (!copy)
            return nullptr;
        dropFormerDeliveries(*copy);
        copy->Prix().RecalcAll(false);
    }
    if (!request.post)
        return copy;

    copy->CheckStockShortage(false);
    if (copy->Post())
        return copy;
    if (request.silent && !copy->GetErrors().isEmpty())
        copy->ShowErrors({}, true);
    return nullptr;
}

// The target

std::unique_ptr<TVyPceAchVte> TVyPceAchVte::CreateTarget(const TransferRequest &request)
{
    auto *order = dynamic_cast<TVyPceAchVteCommLivr *>(this);
    const bool toInvoice = IsTypeFact(request.targetType);
    const bool delivers = isOfRole(request.targetType, DocRole::DeliveryNote) ||
                          (order && order->createsDelivery() && toInvoice);

    std::unique_ptr<TVyPceAchVte> target = startCopy({.targetType = request.targetType,
                                                      .source = this,
                                                      .date = request.date,
                                                      .number = request.number,
                                                      .withLines = !delivers,
                                                      .keepPrices = true,
                                                      .silent = request.silent});
    if (!target)
        throw Error(LoadText(TargetNotSaved));
    {
        const auto held = target->holdSchedule();
        // A part of the goods gets the same rate of discount, not the same amount.
        target->DocFlags.setFlag(dfRatesWin, order || !delivers);
        if (delivers)
            CopyLinesFrom(*this, *target, {.keepQuantities = order != nullptr, .merge = request.mergeLines});
        else if (order && toInvoice && !CopyLinesForInvoice(*order, *target, request.options))
            return showInformation(LoadText(NothingToInvoice)), nullptr;

        const bool charged = !order || takesOrderCharges(*order, target->kind(), request.options);
        if (!charged)
            target->updating([&] { target->pe().PortHT.set(Currency()); });
        carryDepositAmounts(*this, *target, charged && !kind().isReturn() && !target->kind().isReturn());
        target->Prix().RecalcAll(true);

        if (charged && (order || kind().is(DocRole::DeliveryNote)))
            TransferAcomptes(*target);
        warnOfCancelledDeposits(*target);
        AddSourceRefLine(*target, false);
    }
    target->updateSchedule();
    return target;
}

void TVyPceAchVte::TransferAcomptes(TVyPceAchVte &target) const
{
    if (!target.UseAcomptes())
        return;
    const auto link = std::ranges::find(DepositLink::All, target.GetLinkAcField()) - DepositLink::All.begin();
    for (const Deposit &deposit : deposits_->deposits()) {
        if (deposit.links[size_t(link)] == NoDocument)
            require(target.AddAcompte(deposit.key, true), target, LoadText(TargetNotSaved));
    }
}

void TVyPceAchVte::AddSourceRefLine(TVyPceAchVte &target, bool atEnd) const
{
    using enum DocRole;
    target.pe().IDPrec.set(key());
    const bool masculine = target.kind().is(Quote, DeliveryNote, ReturnNote, CreditNote, DepositCreditNote);
    RichText citation =
        citationOf(FormatText(masculine ? MasculineCitation : FeminineCitation, kind().name(),
                              pe().Numero.text(), formatDate(pe().Date.date(), {}, spanishRegional())));
    TVyTreeListPce &lines = target.Lines();
    if (!target.IsPceAcompte())
        return addDesignation(target, writeRtf(citation), atEnd ? nullptr : lines.Item(0));

    if (lines.Count() == 1) {
        const TreeColumn *label = target.pl().LibCom;
        const QString wording = RtfToPlainText(lines.Item(0)->GetAsString(label));
        citation.paragraphs << readRtf(designationOf('\n' + wording)).paragraphs;
        lines.Item(0)->store(label, writeRtf(citation));
    }
}
