#include "main_window/home/ProductHomePage.h"

#include "business/company/ProductParameters.h"
#include "document_screens/payments/SettlementScreens.h"
#include "documents/home/HomeFigures.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/tools/ValueTools.h"
#include "main_window/home/BlockList.h"
#include "main_window/home/Blocks.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "reports/page/Chart.h"
#include "screens/windows/RelatedScreens.h"
#include "settlements/TradeSide.h"

namespace {

constexpr TextId QuotesToFollowUp{11232};
constexpr TextId DueDatesToCollect{11233};
constexpr TextId Turnover{11234};
constexpr TextId Margin{11235};
constexpr TextId Trend{11236};
constexpr TextId LastDocumentsOf{11237};
constexpr TextId FiguresOf{11238};
constexpr TextId LastTwelveMonths{11239};
constexpr TextId SalesQuotes{11240};
constexpr TextId PendingQuotes{11241};
constexpr TextId Invoices{11242};
constexpr TextId CreditNotes{11243};
constexpr TextId AmountDue{11244};
constexpr TextId AmountReceived{11245};
constexpr TextId AmountUnpaid{11246};
constexpr TextId Purchases{11251};
constexpr TextId PurchaseQuotes{11252};
constexpr TextId AmountPaid{11254};
constexpr TextId Sales{11255};
constexpr TextId DocumentIsGone{23700};

using SideOfTrade = const TradeSide &();

QString captionFor(TextId pattern, const TradeSide &side)
{
    return FormatText(pattern, LoadText(side.isPurchases ? Purchases : Sales));
}

/// Each row opens in the form of its own kind of document.
class DocumentsBlock : public THPBlockDBList {
public:
    using THPBlockDBList::THPBlockDBList;

protected:
    void OpenRow(int, const QString &table, const QVariant &key) override
    {
        if (const int type = typeOfDocument(table, key))
            THPBlockDBList::OpenRow(type, table, key);
        else
            showInformation(LoadText(DocumentIsGone));
    }
};

template <SideOfTrade &side, int picture>
class LastDocumentsBlock : public DocumentsBlock {
public:
    using DocumentsBlock::DocumentsBlock;

protected:
    QString Caption() const override { return captionFor(LastDocumentsOf, side()); }
    int ImageIndex() const override { return picture; }
    TDBLists DefineLists() const override { return lastDocuments(side()); }
};
using THPBlockLastDocVte = LastDocumentsBlock<salesSide, Picture::PceVte>;
using THPBlockLastDocAch = LastDocumentsBlock<purchaseSide, Picture::PceAch>;

class THPBlockDevis : public DocumentsBlock {
public:
    using DocumentsBlock::DocumentsBlock;

protected:
    QString Caption() const override { return LoadText(QuotesToFollowUp); }
    int ImageIndex() const override { return Picture::PceVteDev; }
    TDBLists DefineLists() const override { return quotesToFollowUp(); }
};

class THPBlockEcheance : public DocumentsBlock {
public:
    using DocumentsBlock::DocumentsBlock;

protected:
    QString Caption() const override { return LoadText(DueDatesToCollect); }
    int ImageIndex() const override { return Picture::Echeancier; }
    TDBLists DefineLists() const override { return dueDatesToCollect(); }
};

template <SideOfTrade &side>
class FiguresBlock : public THPBlockList {
public:
    using THPBlockList::THPBlockList;

    void Load() override
    {
        const YearFigures figures = yearFiguresOf(side());
        const bool sells = !side().isPurchases;

        RowList &rows = list().rows();
        TreeColumn *names = rows.AddColumn("Name");
        TreeColumn *values = rows.AddColumn("Value");
        values->Alignment = taRightJustify;
        const auto add = [&](TextId name, const QString &value) {
            RowNode &row = *rows.Add();
            row.SetValue(names, LoadText(name));
            row.SetValue(values, value);
        };
        const auto count = [&](TextId name, int value) { add(name, formatNumber(double(value), "#,##0")); };
        const auto sum = [&](TextId name, Currency value) {
            add(name, formatNumber(value, page().MoneyFormat()));
        };

        list().addCaption(FormatText(LastTwelveMonths, formatDate(figures.since)));
        count(sells ? SalesQuotes : PurchaseQuotes, figures.quotes);
        if (sells)
            count(PendingQuotes, figures.pendingQuotes);
        count(Invoices, figures.invoices);
        count(CreditNotes, figures.creditNotes);
        rows.Add();
        sum(AmountDue, figures.due);
        sum(sells ? AmountReceived : AmountPaid, figures.paid);
        sum(AmountUnpaid, figures.unpaid);
        list().arrange(names);
    }

protected:
    QString Caption() const override { return captionFor(FiguresOf, side()); }
    int ImageIndex() const override { return Picture::Reglement; }
};
using THPBlockStatVte = FiguresBlock<salesSide>;
using THPBlockStatAch = FiguresBlock<purchaseSide>;

class THPBlockGraphCAMarge : public THPBlockGraph {
public:
    using THPBlockGraph::THPBlockGraph;

protected:
    QString Caption() const override { return LoadText(Turnover); }
    int ImageIndex() const override { return Picture::Stat; }

    void LoadChart(Chart &chart) const override
    {
        ChartSeries turnover = seriesOf(Turnover, ChartSeries::Bars, {77, 144, 205});
        ChartSeries margin = seriesOf(Margin, ChartSeries::Bars, {254, 190, 16});
        ChartSeries trend = seriesOf(Trend, ChartSeries::Line, {255, 255, 102});
        const auto add = [this](ChartSeries &series, Currency amount) {
            series.values << amount.toDouble();
            series.marks << formatNumber(amount, page().MoneyFormat());
        };
        for (const MonthOfSales &month : salesByMonth(GetAppOptionsVy().PeriodeGraphCA())) {
            chart.labels << month.label;
            add(turnover, month.turnover);
            add(margin, month.margin);
        }
        trend.values = linearTrend(turnover.values);

        chart.barsInFront = true;
        chart.series = {turnover, margin};
        if (!trend.values.isEmpty())
            chart.series << trend;
    }

private:
    static ChartSeries seriesOf(TextId title, ChartSeries::Kind kind, const QColor &colour)
    {
        ChartSeries series;
        series.title = LoadText(title);
        series.kind = kind;
        series.colour = colour;
        return series;
    }
};

} // namespace

QString TfrmNHomePageVy::MoneyFormat() const
{
    return GroupedNumberFormat({}, GetAppParamsVy().GetMoneyDecimals());
}

void TfrmNHomePageVy::RegisterBlocks()
{
    addBlock<THPBlockLastDocVte>("lastSales", {.Col = 0, .Row = 0});
    addBlock<THPBlockDevis>("quotes", {.Col = 1, .Row = 0});
    addBlock<THPBlockEcheance>("dueDates", {.Col = 0, .Row = 1});
    addBlock<THPBlockStatVte>("salesFigures", {.Col = 1, .Row = 1});
    addBlock<THPBlockLastDocAch>("lastPurchases", {.Col = 0, .Row = 2});
    addBlock<THPBlockStatAch>("purchaseFigures", {.Col = 1, .Row = 2});
    addBlock<THPBlockGraphCAMarge>("turnover", {.Row = 3, .FullWidth = true});
}

void TfrmNHomePageVy::BuildActions()
{
    const ActionPlace sideBar{TNavigatorFormAction::SideBarOnly};
    const auto offerList = [&](const char *name, const QString &caption, int picture, int listId) {
        AddAction({name, caption, picture, [this, listId] { openScreen(listId); }}, sideBar);
    };
    const auto offerReport = [&](const char *name, const QString &caption, int picture, int printId) {
        const auto open = [printId] { printScreenOpener()({.printId = printId}); };
        AddAction({name, caption, picture, open}, sideBar);
    };
    offerList("actEcheance", tr("Echéancier"), Picture::Echeancier,
              Screen::listOf(RecordType::CustomerDueDate));
    offerList("actDocumentVte", tr("Documents de vente"), Picture::PceVte, Screen::SalesDocuments);
    offerReport("actReportRelanceDevis", tr("Relances devis"), Picture::PceVteDev,
                printFormId(print_screens::QuoteReminders));
    offerReport("actReportRelance", tr("Relances"), Picture::RelanceEcheance, Screen::PaymentReminders);
}
