#include "record_screens/articles/ArticleList.h"

#include "business/company/ProductParameters.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "document_screens/SharedTexts.h"
#include "documents/articles/CodeChange.h"
#include "platform/messages/Prompts.h"
#include "record_screens/articles/ArticleCodeDialog.h"
#include "screens/windows/RelatedScreens.h"
#include "screens/windows/ScreenRegistry.h"

namespace {

constexpr TextId WindowsStillOpen{12627};
constexpr TextId DormantTab{12630};

constexpr int DormantFilter = 1;
constexpr char DormantColumn[] = R"(\Article.arSommeil)";

bool companySetsDormantApart()
{
    return GetAppParamsVy().isOn("soNAffSommeil");
}

} // namespace

void TfrmNDLArticle::BuildActions()
{
    TfrmNDLReference::BuildActions();
    addHistoryAction(&HistoryFilter::article);
    addRowAction({"actStockMvt", LoadText(Text::StockMoves), Picture::MouvementStock,
                  [this] { showStockMoves(*this, currentCode()); }});
    addStatisticsAction(articleStatisticsCategory(), &StatisticsSubject::code);

    // A modal list stands over a window that may hold the article, and that can't be closed.
    const auto mayChange = [this] {
        return !currentCode().isEmpty() && !isModal() && userMay(RightBit::Modify);
    };
    AddAction({"actChangeCode", LoadText(TfrmRecode::CaptionText), Picture::RecoderElement,
               [this] { changeCode(); }, enabledWhen(mayChange)});
}

void TfrmNDLArticle::InitData()
{
    TfrmNDLReference::InitData();
    declareTabs();
}

void TfrmNDLArticle::declareTabs()
{
    setsDormantApart_ = companySetsDormantApart();
    TabPredicates.Clear();
    if (setsDormantApart_)
        addFilterTab(DormantFilter, LoadText(DormantTab), DormantColumn, {}, foIsTrue);
}

void TfrmNDLArticle::ApplyFilterTab()
{
    TfrmNDLReference::ApplyFilterTab();
    if (setsDormantApart_ && tacList->currentIndex() == 0)
        ListTemplate()->Filter().Predicates().AddPredicate(DormantColumn, {}, foIsFalse)->SetSystem(true);
}

void TfrmNDLArticle::ApplyOptions()
{
    TfrmNDLReference::ApplyOptions();
    if (isCreated()) {
        declareTabs();
        reloadSettings();
    }
}

void TfrmNDLArticle::changeCode()
{
    const QString code = currentCode();
    if (!closeNavigators(Handle())) {
        showError(LoadText(WindowsStillOpen));
        return;
    }
    const QString newCode = changeArticleCode(code, askNewArticleCode);
    if (!newCode.isEmpty()) {
        Refresh();
        SetKey(newCode);
    }
}
