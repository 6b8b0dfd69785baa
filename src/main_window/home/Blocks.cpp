#include "main_window/home/Blocks.h"

#include "controls/commands/SpeedButtons.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/TextTools.h"
#include "main_window/home/BlockList.h"
#include "main_window/home/HomePage.h"
#include "platform/Translation.h"
#include "widgets/charts/ChartWidget.h"

#include <QBoxLayout>

namespace {

/// What a row of a list opens.
struct RowLink {
    int navigatorType;
    QString openCaption;
    QVariant key;
};

ColumnClass classOfColumn(const TroDicoColumn &declared)
{
    if (declared.Currency())
        return columnClass<TECurrencyColumn>();
    if (!declared.Values().isEmpty())
        return columnClass<TETreeListImageColumn>();
    return DataTypeToVarType(declared.DataType()) == varDate ? columnClass<TreeDateColumn>()
                                                             : columnClass<TreeColumn>();
}

} // namespace

THPBlock::THPBlock(TfrmNHomePage *owner) : owner_(owner)
{
    if (!owner)
        throw Error("THPBlock.Create : Owner is nil");
}

QWidget &THPBlock::CreateControls(QWidget &place)
{
    const TAppVars &vars = GetAppVars();
    auto *header = new TEOfficeHeaderBar;
    header->SetBackGroundStyle(
        {.FromColor = vars.BandColorFrom, .ToColor = vars.BandColorTo, .Steps = TBackGroundStyle::Smooth});
    header->setTextColor(vars.BandTextColor);
    header->setTitle(Caption());
    header->SetImageIndex(ImageIndex());
    QFont title = place.font();
    title.setBold(true);
    header->setFont(title);

    QWidget *content = createContent();
    content->setAccessibleName(Caption());
    content->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);

    auto *layout = new QVBoxLayout(&place);
    layout->setContentsMargins({});
    layout->setSpacing(place.fontMetrics().height() / 6);
    layout->addWidget(header);
    layout->addWidget(content, 1);
    // At once, so that the first rows are placed for the size that they are seen in.
    header->show();
    content->show();
    layout->activate();
    return *content;
}

// Lists

QWidget *THPBlockList::createContent()
{
    return list_ = new TTreeListDBList;
}

void THPBlockList::Clear()
{
    list_->clear();
}

void THPBlockDBList::Load()
{
    const TDBLists sources = DefineLists();
    QList<QList<QVariantList>> records;
    for (const TDBList &source : sources)
        records << source.read();
    if (sources.empty())
        return;

    const QList<TreeColumn *> columns = addColumns(sources.front());
    for (size_t i = 0; i < sources.size(); ++i)
        addRows(sources[i], records[qsizetype(i)], columns);
    // The column that may hold the longest texts is that of the names.
    const auto longestText = [](const TreeColumn *column) {
        return column->Visible() ? column->MaxLength : -1;
    };
    list().arrange(std::ranges::max(columns, {}, longestText));
    list().OnOpenRow = [this](const RowNode &node) {
        const auto link = node.Data.value<RowLink>();
        OpenRow(link.navigatorType, link.openCaption, link.key);
    };
}

QList<TreeColumn *> THPBlockDBList::addColumns(const TDBList &source)
{
    QList<TreeColumn *> columns;
    for (const TListColumn *wanted : source.ListTemplate->Columns()) {
        const TroDicoColumn &declared = *source.ListTemplate->GetDictionaryColumn(wanted->FieldAlias());
        const bool isHiddenKey = columns.isEmpty() && source.NavigatorType >= 0 && HideKeyColumn;
        TreeColumn *column = AddDictionaryColumn(list().rows(),
                                                 {.column = wanted->GetFieldName(),
                                                  .type = classOfColumn(declared),
                                                  .table = wanted->GetTableName(),
                                                  .name = wanted->FieldAlias(),
                                                  .visible = source.shows(*wanted) && !isHiddenKey},
                                                 GetAppDatabase().GetDictionary());
        if (auto *money = dynamic_cast<TECurrencyColumn *>(column)) {
            money->SetDisplayFormat(page().MoneyFormat());
        } else if (auto *coded = dynamic_cast<TETreeListImageColumn *>(column)) {
            coded->Values = ListToStrings(declared.Values());
            coded->Descriptions = ListToStrings(declared.DisplayValues());
        }
        columns << column;
    }
    return columns;
}

void THPBlockDBList::addRows(const TDBList &source, const QList<QVariantList> &records,
                             const QList<TreeColumn *> &columns)
{
    if (records.isEmpty())
        list().addCaption(source.EmptyText, source.EmptyImageIndex);
    else if (!source.Caption.isEmpty())
        list().addCaption(source.Caption, source.ImageIndex);

    for (const QVariantList &record : records) {
        RowNode &node = *list().rows().Add();
        if (source.NavigatorType >= 0 && !isNothing(record.first()))
            node.Data =
                QVariant::fromValue(RowLink{source.NavigatorType, source.OpenCaption, record.first()});
        for (qsizetype i = 0; i < columns.size(); ++i) {
            const bool isAmount = columns[i]->kind() == ColumnKind::Money;
            node.SetValue(columns[i],
                          isAmount ? toValue(valueAs<Currency>(record.value(i))) : record.value(i));
        }
    }
}

void THPBlockDBList::OpenRow(int navigatorType, const QString &, const QVariant &key)
{
    page().openScreen(navigatorType, {.key = key});
}

// Charts

QWidget *THPBlockGraph::createContent()
{
    return chart_ = new ChartWidget;
}

void THPBlockGraph::Load()
{
    Chart chart;
    LoadChart(chart);
    chart_->setChart(std::move(chart));
    chart_->setAccessibleName(Caption());
    chart_->setEmptyText(tr("Aucune donnée à afficher"));
}

void THPBlockGraph::Clear()
{
    chart_->setChart({});
    chart_->setEmptyText({});
}
