#include "document_screens/transfer/DeliveryForm.h"

#include "business/SharedTexts.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "document_screens/transfer/DeliveryLines.h"
#include "document_screens/transfer/DocumentFlows.h"
#include "documents/kinds/OrderDeliveries.h"
#include "foundation/options/Options.h"
#include "pictures/Pictures.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "widgets/Look.h"

namespace {

constexpr TextId KindToCreate{11525};
constexpr TextId MergeLines{11526};
constexpr TextId SelectNone{11528};
constexpr TextId CloseOrder{11530};
constexpr TextId ConfirmClosing{11532};

struct Wording {
    TextId order, description, date, selectAll;
};
constexpr Wording Delivering{TextId{11524}, TextId{11531}, TextId{11431}, TextId{11529}};
constexpr Wording Receiving{TextId{12145}, TextId{12149}, TextId{12146}, TextId{12150}};

const Wording &wordingOf(bool sale)
{
    return sale ? Delivering : Receiving;
}

} // namespace

TfrmNDFPceAchVteCommLivr::TfrmNDFPceAchVteCommLivr() = default;
TfrmNDFPceAchVteCommLivr::~TfrmNDFPceAchVteCommLivr() = default;

TVyPceAchVteCommLivr &TfrmNDFPceAchVteCommLivr::order() const
{
    return objectAs<TVyPceAchVteCommLivr>();
}

// The window

void TfrmNDFPceAchVteCommLivr::BuildActions()
{
    TfrmNDForm::BuildActions();
    actPost->setVisible(false);
    actPrint->OnUpdate = {};
    actPrint->setVisible(false);
    const auto whileDeliverable = enabledWhen([this] { return isDeliverable(); });
    actSelectAll = AddAction({"actSelectAll", LoadText(wordingOf(isSale()).selectAll), Picture::Select,
                              [this] { deliverAll(true); }, whileDeliverable});
    actSelectNone = AddAction({"actSelectNone", LoadText(SelectNone), Picture::Cancel,
                               [this] { deliverAll(false); }, whileDeliverable});
    actSolder = AddAction({"actSolder", LoadText(CloseOrder), Picture::ExclusiveOn, [this] { closeOrder(); },
                           whileDeliverable});
}

void TfrmNDFPceAchVteCommLivr::ApplyOptions()
{
    TfrmNDForm::ApplyOptions();
    if (commandButtons_)
        commandButtons_->setHidden(GetAppOptions().SideBarIsVisible());
}

void TfrmNDFPceAchVteCommLivr::CreateControls()
{
    using namespace Form;
    TfrmNDForm::CreateControls();
    SetCreateFlags(CreationFlags() & ~cfStandardPages);
    pacForm->hide();
    order().WarnsWhenPartlyDelivered = false;

    rows_ = ::create<TVyTreeListLivr>();
    rows_->setOrder(order());
    auto *grid = new TEdxTreeList;
    grid->setRows(rows_.get());
    rows_->OnRowNotice = [grid](const RowNode &row, const QString &text) { grid->showNotice(row, text); };
    merge_ = new TECheckBox(LoadText(MergeLines));
    merge_->setChecked(true);

    const Wording &wording = wordingOf(isSale());
    addAbovePages(Stack{make(LoadText(wording.order), lblComm).named("lblComm").bold().stretch(),
                        Row{make(LoadText(wording.date), date_).named("daeDate").dateSense(DateSense::Own),
                            make(LoadText(KindToCreate), kind_).named("imeType"),
                            control(merge_).named("chkRegroup"), spacer()},
                        control(grid).named("treeLivr").into(grid_).grow(),
                        Row{control(makeButton(*actSelectAll)).wide(), control(makeButton(*actSelectNone)),
                            control(makeButton(*actSolder)), spacer()}
                            .into(commandButtons_)});
    commandButtons_->setHidden(GetAppOptions().SideBarIsVisible());

    date_->DateOnError = deToday;
    date_->SetDate(today());
    for (const DocRole role : {DocRole::DeliveryNote, DocRole::Invoice}) {
        const DocumentKind &kind = *findDocumentKind(order().GetFamily(), role);
        kind_->AddIntItem(kind.type, kind.name());
    }
    kind_->SetItemIndex(0);
}

void TfrmNDFPceAchVteCommLivr::focusFirst()
{
    focusControl(*grid_);
}

void TfrmNDFPceAchVteCommLivr::DestroyControls()
{
    TfrmNDForm::DestroyControls();
    rows_.reset();
}

QSize TfrmNDFPceAchVteCommLivr::sizeHint() const
{
    constexpr int Characters = 110, Lines = 28;
    return TfrmNDForm::sizeHint().expandedTo(
        {editSize(*this, Characters).width(), Lines * fontMetrics().height()});
}

// The order

void TfrmNDFPceAchVteCommLivr::DataChanged()
{
    TfrmNDForm::DataChanged();
    if (order().OperationEnded(bfLoading) || order().OperationEnded(bfPosting))
        UpdateHeader();
}

QString TfrmNDFPceAchVteCommLivr::titleOfRecord() const
{
    return HasDataObject() ? order().pe().Numero.text() : QString();
}

void TfrmNDFPceAchVteCommLivr::UpdateHeader()
{
    const TpeFields &header = order().pe();
    lblComm->setText(FormatText(wordingOf(isSale()).description, header.Numero.text(),
                                formatDate(header.Date.date()), header.Nom.text().toUpper()));
    rows_->synchronize();
}

bool TfrmNDFPceAchVteCommLivr::isDeliverable() const
{
    return state() != osNone && !order().IsReadOnly() && order().IsStockActive();
}

void TfrmNDFPceAchVteCommLivr::deliverAll(bool all)
{
    rows_->cancelEditor();
    order().InitQteALivrer(all);
    rows_->synchronize();
}

void TfrmNDFPceAchVteCommLivr::closeOrder()
{
    const Answer answer = ask({.text = LoadText(ConfirmClosing),
                               .kind = MessageKind::Warning,
                               .buttons = Answer::Yes | Answer::No,
                               .defaultAnswer = Answer::No});
    if (answer != Answer::Yes || !order().EnsureEditing(false))
        return;
    deliverAll(false);
    order().SetSolder(true);
    const QScopedValueRollback closes(closingOrder_, true);
    if (Post())
        close();
    else
        order().SetSolder(false);
}

bool TfrmNDFPceAchVteCommLivr::PostData()
{
    if (closingOrder_)
        return TfrmNDForm::PostData();

    rows_->commitEditor();
    order().DeliveryType = kind_->ValueInt();
    order().DeliveryDate = date_->Date();
    order().MergeLines = merge_->Checked();
    if (!order().DeliveryDate.isValid()) {
        showError(FormatText(Text::ValueRequired, LoadText(wordingOf(isSale()).date)));
        focusControl(*date_);
        return false;
    }
    if (!mayCreateDocument(order().DeliveryType) || !TfrmNDForm::PostData())
        return false;
    if (const std::optional<TListPce> made = order().createdDocument())
        AskOpenNewDocument(*this, made->type, made->key);
    return true;
}

void TfrmNDFPceAchVteCommLivr::NotifyDataChanged()
{
    TfrmNDForm::NotifyDataChanged();
    for (const int dataType :
         QList<int>{order().GetStoredType(), DocType::SalesQuote, DocType::PurchaseQuote})
        SendMessageToAllForms(WM_DATACHANGED{Handle(), dataType});
}
