#include "document_screens/transfer/CopyDialogs.h"

#include "business/company/ProductParameters.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/transfer/DocumentFlows.h"
#include "documents/kinds/Orders.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "settlements/TradeSide.h"

using namespace Form;

namespace {

constexpr TextId NoSuchCustomer{10567};
constexpr TextId NumberSign{10568};
constexpr TextId OfCustomer{10569};
constexpr TextId DateCaption{10570};
constexpr TextId RereadCustomer{10575};
constexpr TextId MergeLines{11626};
constexpr TextId CloseOrder{11628};
constexpr TextId BillExcess{11629};
constexpr TextId BillUndelivered{11630};
constexpr TextId LinesToBill{11631};
constexpr TextId AllLines{11632};
constexpr TextId LinesToDeliver{11633};
constexpr TextId NoSuchSupplier{11645};
constexpr TextId OfSupplier{11647};
constexpr TextId RereadSupplier{11651};
constexpr TextId LinesToReceive{11652};
constexpr TextId NumberCaption{11657};

enum LinesChoice { All, Remaining };

Item checkBox(TextId caption, TECheckBox *&member, const QString &name)
{
    return make({}, member).named(name).wide().with<TECheckBox>([caption](TECheckBox &box) {
        box.setText(LoadText(caption));
    });
}

void allow(TECheckBox &box, bool allowed)
{
    box.setEnabled(allowed);
    if (!allowed)
        box.setChecked(false);
}

} // namespace

std::optional<SourceDocument> SourceDocument::read(int type, int key)
{
    const DocumentKind *kind = findDocumentKind(type);
    if (!kind)
        return std::nullopt;
    const QVariantList row =
        StoredDocuments(kind->family)
            .row(kind->family == DocFamily::Stock ? "veType,veNumero"
                                                  : "veType,veNumero,veTiersID,veNom,veLivree,veTrans",
                 key);
    if (valueAs<int>(row.value(0)) != type)
        return std::nullopt;
    const auto text = [&](int column) { return valueAs<QString>(row.value(column)); };
    return SourceDocument{kind, key, text(1), text(2), text(3), text(4), valueAs<bool>(row.value(5))};
}

// What copy and transformation share

Item NewDocumentDialog::heading() const
{
    const QString title = source_.kind->name() + ' ' + LoadText(NumberSign) + ' ' + source_.number;
    return Stack{note(title).bold().named("lblSource"),
                 note(FormatText(source_.isSale() ? OfCustomer : OfSupplier, source_.partyName))
                     .when(!source_.party.isEmpty())};
}

Item NewDocumentDialog::dateItem()
{
    return make(LoadText(DateCaption), date_)
        .named("daeDate")
        .dateSense(DateSense::Own)
        .with<TEDateEdit>([](TEDateEdit &edit) { edit.SetDate(today()); });
}

Item NewDocumentDialog::numberItem()
{
    const DocFamily family = source_.kind->family;
    const int length = GetAppDatabase()
                           .GetDictionary()
                           .FindColumn(onSide(family, "PceVenEnt"), onSide(family, "veNumero"))
                           ->Size();
    const auto prepare = [length](TEEdit &edit) {
        edit.SetEditFormat(ecNormal, length);
        edit.setPlaceholderText(::tr("Automatique"));
    };
    return make(LoadText(NumberCaption), number_)
        .named("edtNumero")
        .width(length)
        .with<TEEdit>(prepare)
        .when(GetAppParamsVy().isOn("soEdtNumDoc"));
}

QDate NewDocumentDialog::date() const
{
    return date_->Date();
}

QString NewDocumentDialog::number() const
{
    return number_ ? number_->text().trimmed() : QString();
}

bool NewDocumentDialog::CanAccept()
{
    if (!date().isValid()) {
        showError(LoadText(Text::DocumentDateRequired));
        focusControl(*date_);
        return false;
    }
    if (!number_ || TVyPce::CreatePceByType(chosenType())->CheckNumeroOfType(number(), chosenType()))
        return true;
    focusControl(*number_);
    return false;
}

// The copy

void TfrmNCopie::CreateControls()
{
    addContent(Stack{
        heading(), party_.item(party_.kindName(), "bteTiers").when(hasParty()), dateItem(), numberItem(),
        checkBox(source_.isSale() ? RereadCustomer : RereadSupplier, reread_, "chkRelire").when(hasParty())});
    addOkCancel();
    if (hasParty()) {
        party_.edit().SetText(source_.party);
        reread_->setChecked(true);
    }
}

bool TfrmNCopie::rereadsParty() const
{
    return reread_->Checked();
}

bool TfrmNCopie::CanAccept()
{
    if (!hasParty() || party_.partyName())
        return NewDocumentDialog::CanAccept();
    showError(LoadText(source_.isSale() ? NoSuchCustomer : NoSuchSupplier));
    focusControl(party_.edit());
    return false;
}

// The transformation

void TfrmNTransferer::CreateControls()
{
    const QString inParts = source_.isSale() ? ::tr("Pour n'en livrer qu'une partie : « Livrer la commande "
                                                    "», dans la liste des documents de vente.")
                                             : ::tr("Pour n'en recevoir qu'une partie : « Réceptionner », "
                                                    "dans la liste des documents d'achat.");
    addContent(Stack{heading(), make(LoadText(Text::KindOfDocument), kind_).named("imeType").stretch(),
                     dateItem(), numberItem(), checkBox(MergeLines, merge_, "chkRegroup"),
                     note(inParts).when(source_.kind->isOrder() &&
                                        !TVyPceAchVteComm::IsEtatLivre(source_.deliveryState))});
    addOkCancel();
    for (const int type : std::as_const(targets_))
        kind_->AddIntItem(type, findDocumentKind(type)->name());
    kind_->OnChange = [this](QObject *) { followKind(); };
    // What a delivery note becomes is an invoice; its return is the exception, though the list begins with
    // it.
    const int invoice = findDocumentKind(source_.kind->family, DocRole::Invoice)->type;
    const bool isNote = source_.kind->role == DocRole::DeliveryNote && targets_.contains(invoice);
    kind_->SetValueInt(isNote ? invoice : targets_.first());
}

void TfrmNTransferer::followKind()
{
    allow(*merge_, TVyPceAchVte::isOfRole(chosenType(), DocRole::DeliveryNote));
    if (!number_)
        return;
    number_->setEnabled(!TVyPceAchVte::IsTypeFactRectif(chosenType()));
    if (!number_->isEnabled())
        number_->clear();
}

int TfrmNTransferer::chosenType() const
{
    return kind_->ValueInt();
}

bool TfrmNTransferer::mergesLines() const
{
    return merge_->Checked();
}

bool TfrmNTransferer::CanAccept()
{
    return mayCreateDocument(chosenType()) && NewDocumentDialog::CanAccept();
}

// The invoice of an order

void TfrmTransfertCommToFact::CreateControls()
{
    addContent(Stack{make(LoadText(LinesToBill), imeLignes).named("imeLignes").stretch(),
                     checkBox(CloseOrder, ChkSolder, "ChkSolder"),
                     checkBox(BillExcess, ChkLignesSuppl, "ChkLignesSuppl"),
                     checkBox(BillUndelivered, ChkLignesNonLivr, "ChkLignesNonLivr")});
    addOkCancel();
    imeLignes->AddIntItem(All, LoadText(AllLines));
    imeLignes->AddIntItem(Remaining, LoadText(order_.isSale() ? LinesToDeliver : LinesToReceive));

    ChkSolder->OnChange = [this](QObject *) { followChoices(); };
    // Whatever isn't billed goes back into the stock.
    const TradeSide &side = order_.isSale() ? salesSide() : purchaseSide();
    const bool hasExcess = TVyPceAchVteComm::isDeliveredInExcess(side, order_.key);
    imeLignes->OnChange = [this, hasExcess](QObject *) {
        for (TECheckBox *box : {ChkSolder, ChkLignesNonLivr})
            box->setChecked(false);
        ChkLignesSuppl->setChecked(hasExcess && !onlyRemaining());
        followChoices();
    };
    imeLignes->SetValueInt(All);
}

bool TfrmTransfertCommToFact::onlyRemaining() const
{
    return imeLignes->ValueInt() == Remaining;
}

void TfrmTransfertCommToFact::followChoices()
{
    const bool closed = order_.deliveryState == DeliveryState::Closed || ChkSolder->Checked();
    ChkSolder->setEnabled(order_.deliveryState == DeliveryState::Partly);
    allow(*ChkLignesSuppl, !onlyRemaining());
    allow(*ChkLignesNonLivr, !onlyRemaining() && closed);
    // To close an order and invoice only its rest is to invoice what will never be delivered.
    if (onlyRemaining())
        ChkLignesNonLivr->setChecked(ChkSolder->Checked());
}

TransferOptions TfrmTransfertCommToFact::options() const
{
    return TransferOptions()
        .setFlag(toCloseOrder, ChkSolder->Checked())
        .setFlag(toOnlyRemaining, onlyRemaining())
        .setFlag(toBillExcess, ChkLignesSuppl->Checked())
        .setFlag(toBillUndelivered, ChkLignesNonLivr->Checked());
}
