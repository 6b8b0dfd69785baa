// The wizard's work. Its pages are in ShopWizardPages.cpp.

#include "webshop/wizard/ShopWizard.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/messages/Prompts.h"
#include "screens/options/OptionsDialog.h"

#include <QLabel>
#include <QPushButton>
#include <QRegularExpression>

namespace {

constexpr TextId NoShopTitle{3770};
constexpr TextId NoShopYet{3772};
constexpr TextId OrdersCreated{3782};
constexpr TextId CustomersCreated{3783};
constexpr TextId NoNewOrders{3785};
constexpr TextId OpenThem{3802};
constexpr TextId Succeeded{3803};
constexpr TextId CloseCaption{3805};
constexpr TextId DatesMissing{24909};

constexpr qsizetype MostOrdersToOpen = 14;

/// A sentence a line; the list scrolls for one that is wider still.
void listReason(WorkList &list, const QString &reason)
{
    static const QRegularExpression betweenSentences(R"((?<=\.) |\n)");
    int picture = Picture::ItemBad;
    for (const QString &line : reason.split(betweenSentences, Qt::SkipEmptyParts))
        list.AddWorking(std::exchange(picture, -1), line);
    list.resizeColumnToContents(0);
}

} // namespace

bool TfrmWdSiteWeb::mayFinish()
{
    if (ReceiveMode && !(from_->Date().isValid() && to_->Date().isValid()))
        throw Error(LoadText(DatesMissing));
    if (ReceiveMode || !nothingToSend_)
        return true;
    accept();
    return false;
}

void TfrmWdSiteWeb::run()
{
    for (QWidget *part : QWidgetList{recap_, period_, lblTerminer})
        part->hide();
    lvwWorking->show();
    link_->OnStep = [this] { lvwWorking->begin(link_->ProgressText); };
    link_->OnProgress = [this] {
        lvwWorking->setLastText(link_->ProgressText);
        wizard().keepGoing();
    };

    const bool done = ReceiveMode ? receive() : link_->Send();
    lvwWorking->end(done);
    const QMap<QString, QString> &refusals = link_->Fetcher->Refusals;
    for (const QString &refusal : refusals)
        listReason(*lvwWorking, refusal);
    if (!done)
        listReason(*lvwWorking, link_->LastError);
    else if (refusals.isEmpty())
        lvwWorking->AddWorking(Picture::ItemOk, LoadText(Succeeded));
    wizard().ShowFinishOnly();
    wizard().button(WizardButton::Finish).setText(LoadText(CloseCaption));
    if (done && ReceiveMode)
        tellResult();
}

bool TfrmWdSiteWeb::receive()
{
    link_->DateFrom = from_->Date();
    link_->DateTo = to_->Date();
    link_->Fetcher->BringsDeleted = deletedOnes_->Checked();
    return link_->RequestHostProperties() && link_->DownloadOrders(false);
}

void TfrmWdSiteWeb::tellResult()
{
    const qsizetype orders = link_->Fetcher->CreatedOrders.size();
    const qsizetype customers = link_->Fetcher->CreatedCustomers.size();
    if (orders == 0) {
        if (link_->Fetcher->Refusals.isEmpty())
            showInformation(LoadText(NoNewOrders));
        return;
    }
    QString text = FormatText(OrdersCreated, orders);
    if (customers > 0)
        text += '\n' + FormatText(CustomersCreated, customers);
    if (orders > MostOrdersToOpen)
        return showInformation(text);

    opensOrders_ = ask({.text = text + "\n\n" + LoadText(OpenThem),
                        .kind = MessageKind::Information,
                        .buttons = Answer::Yes | Answer::No}) == Answer::Yes;
    // What it says of refused orders is still to be read.
    if (opensOrders_ && link_->Fetcher->Refusals.isEmpty())
        accept();
}

TModalResult TfrmWdSiteWeb::ShowModal()
{
    const TModalResult result = TfrmWizard::ShowModal();
    // Only now, so that their windows don't open behind a modal one.
    if (opensOrders_)
        OpenCreatedOrders();
    return result;
}

void ShowWebShopWizard(bool receiveMode, int site)
{
    const std::unique_ptr<TfrmWdSiteWeb> wizard = FindWebShopWizardClass(site)();
    if (wizard->link().GetSiteName().isEmpty()) {
        showError(LoadText(NoShopYet), LoadText(NoShopTitle));
        ShowOptionsDialog(wizard->GetOptionsPage());
        return;
    }
    wizard->SetReceiveMode(receiveMode);
    wizard->ShowModal();
}
