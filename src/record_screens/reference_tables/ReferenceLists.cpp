#include "record_screens/reference_tables/ReferenceLists.h"

#include "record_screens/SharedTexts.h"
#include "screens/windows/RelatedScreens.h"
#include "screens/windows/ScreenRegistry.h"

namespace {

constexpr TextId CustomersCaption{3201};
constexpr TextId ArticlesCaption{10864};

} // namespace

QString TfrmNDLReference::currentCode() const
{
    return valueAs<QString>(GetKey());
}

void TfrmNDLReference::addListAction(const QString &name, TextId caption, int picture, int recordId)
{
    const int listId = Screen::listOf(recordId);
    AddAction({name, LoadText(caption), picture, [this, listId] { openScreen(listId); }});
}

void TfrmNDLReference::addRowAction(ActionSpec spec)
{
    spec.update = enabledWhen([this] { return !currentCode().isEmpty(); });
    AddAction(std::move(spec));
}

void TfrmNDLReference::addHistoryAction(QString HistoryFilter::*member)
{
    const auto show = [this, member] {
        HistoryFilter filter;
        filter.*member = currentCode();
        showHistory(*this, Screen::CustomerHistory, filter);
    };
    addRowAction({"actNavHistorique", LoadText(Text::History), Picture::HistoriqueClients, show});
}

void TfrmNDLReference::addStatisticsAction(const QString &category, QString StatisticsSubject::*member)
{
    const auto show = [this, category, member] {
        StatisticsSubject subject{.category = category};
        subject.*member = currentCode();
        showStatistics(*this, subject);
    };
    addRowAction({"actNavStats", LoadText(Text::Statistics), Picture::Stat, show});
}

void TfrmNDLFamilleArticle::BuildActions()
{
    TfrmNDLReference::BuildActions();
    addListAction("actNavArticles", ArticlesCaption, Picture::Article, RecordType::Article);
    addHistoryAction(&HistoryFilter::articleFamily);
    addStatisticsAction(articleStatisticsCategory(), &StatisticsSubject::family);
}

void TfrmNDLFamilleClient::BuildActions()
{
    TfrmNDLReference::BuildActions();
    addListAction("actNavClients", CustomersCaption, Picture::Client, RecordType::Customer);
    addHistoryAction(&HistoryFilter::thirdPartyFamily);
    addStatisticsAction(customerStatisticsCategory(), &StatisticsSubject::family);
}

void registerReferenceLists()
{
    RegisterNavigatorClass<TfrmNDLBanque, TfrmNDLCivilite, TfrmNDLCP, TfrmNDLDepartement,
                           TfrmNDLFamilleArticle, TfrmNDLFamilleClient, TfrmNDLFamilleFourn, TfrmNDLModeReg,
                           TfrmNDLPays, TfrmNDLUnite, TfrmNDLEvenement, TfrmNDLLocalisationVy>();
}
