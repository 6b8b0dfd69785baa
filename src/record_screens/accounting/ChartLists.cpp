#include "record_screens/accounting/ChartLists.h"

#include "accounting/chart/Chart.h"
#include "controls/grids/ListGrid.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "screens/options/OptionsDialog.h"

#include <QDir>

using accounting::GetCptDatabase;

namespace {

using Column = TfrmNDLComptaVelCom::Column;

constexpr TextId ListOf{3152};
constexpr TextId FileMissing{3153};
constexpr TextId AskForFolder{3154};
constexpr TextId Accounts{3155};
constexpr TextId Journals{3165};

constexpr Column AccountColumns[] = {{"Numero", TextId{3156}, 18}, {"Intitule", TextId{3157}, 60}};
constexpr Column JournalColumns[] = {
    {"Code", TextId{3171}, 12}, {"Libelle", TextId{3172}, 60}, {"Devise"}, {"Type"}};

template <class Limit>
struct Tab {
    TextId caption;
    Limit first, last;
};

// The position of a tab is its tag.
// clang-format off
constexpr Tab<const char *> AccountTabs[] = {
    {{},           "0",  "9"},
    {TextId{3158}, "30", "39"},
    {TextId{3159}, "40", "40"},
    {TextId{3160}, "41", "41"},
    {TextId{3161}, "42", "49"},
    {TextId{3162}, "5",  "5"},
    {TextId{3163}, "6",  "6"},
    {TextId{3164}, "7",  "7"},
};
constexpr Tab<int> JournalTabs[] = {
    {{},           0, 9999},
    {TextId{3166}, 0, 0},
    {TextId{3167}, 1, 1},
    {TextId{3168}, 2, 2},
    {TextId{3169}, 2, 2},
    {TextId{3170}, 2, 2},
};
// clang-format on

QList<TextId> captionsOf(const auto &tabs)
{
    QList<TextId> captions;
    for (const auto &tab : std::span(tabs).subspan(1))
        captions << tab.caption;
    return captions;
}

} // namespace

bool TfrmNDLComptaVelCom::CanOpen()
{
    return GetCptDatabase().isOpen();
}

void TfrmNDLComptaVelCom::ShowAccessDenied()
{
    const QString file = GetCptDatabase().fileName();
    const QString reason = QFile::exists(findIgnoringCase(file))
                               ? QString()
                               : FormatText(FileMissing, QDir::toNativeSeparators(file));
    if (ask({.text = FormatText(AskForFolder, reason, GetAppVars().ProductTitle),
             .kind = MessageKind::Warning,
             .buttons = Answer::Yes | Answer::No}) == Answer::Yes)
        ShowOptionsDialog(OptionsPage::Accounting);
}

QString TfrmNDLComptaVelCom::GetCaption() const
{
    return FormatText(ListOf, LoadText(subject()));
}

void TfrmNDLComptaVelCom::InitData()
{
    TfrmNDList::InitData();
    KeyFieldName = columns().front().name;
    int tag = 0;
    for (const TextId caption : DefineTabs()) {
        TFilterPredicate &tab = *TabPredicates.Add();
        tab.SetTag(++tag);
        tab.SetCaption(LoadText(caption));
    }
}

void TfrmNDLComptaVelCom::OpenList()
{
    const BusyCursor busy;
    QList<DataField> fields;
    for (const Column &column : columns())
        fields << DataField{.name = column.name, .type = ColumnType::Text};
    const bool isFirst = !GetDataSet().isOpen();
    GetDataSet().open(fields, rowsOf(std::max(GetFilterId(), 0)), 0);
    if (isFirst)
        BuildColumns();
    Grid().SelectCurrentRow();
}

void TfrmNDLComptaVelCom::BuildColumns()
{
    QList<GridColumn> shown;
    for (const Column &column : columns()) {
        if (column.caption != TextId{})
            shown << GridColumn{.FieldName = column.name,
                                .Caption = LoadText(column.caption),
                                .Width = column.characters * Grid().fontMetrics().horizontalAdvance('0')};
    }
    Grid().SetColumns(shown);
}

// Accounts

TextId TfrmNDLComptaVelCpte::subject() const
{
    return Accounts;
}

std::span<const Column> TfrmNDLComptaVelCpte::columns() const
{
    return AccountColumns;
}

QList<TextId> TfrmNDLComptaVelCpte::DefineTabs() const
{
    return captionsOf(AccountTabs);
}

QList<QVariantList> TfrmNDLComptaVelCpte::rowsOf(int tag) const
{
    return GetCptDatabase().accounts(AccountTabs[tag].first, AccountTabs[tag].last);
}

/// Groups and subgroups stand out as headings.
void TfrmNDLComptaVelCpte::CustomDrawCell(int row, const GridColumn &, CellLook &look)
{
    const qsizetype digits = valueAs<QString>(GetDataSet().key(row)).size();
    if (digits >= 3)
        return;
    look.background = digits == 2 ? Qt::blue : Qt::darkBlue;
    look.color = Qt::white;
    look.bold = true;
}

// Journals

TextId TfrmNDLComptaVelJnal::subject() const
{
    return Journals;
}

std::span<const Column> TfrmNDLComptaVelJnal::columns() const
{
    return JournalColumns;
}

QList<TextId> TfrmNDLComptaVelJnal::DefineTabs() const
{
    return captionsOf(JournalTabs);
}

QList<QVariantList> TfrmNDLComptaVelJnal::rowsOf(int tag) const
{
    return GetCptDatabase().journals(JournalTabs[tag].first, JournalTabs[tag].last);
}
