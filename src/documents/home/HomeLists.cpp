#include "documents/home/HomeLists.h"

#include "business/RecordTypes.h"
#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

namespace {

constexpr TextId NoDocuments{11260};
constexpr int RowsOfAList = 10;

struct Wording {
    TextId caption;
    TextId whenEmpty;
};

/// Rows that have a date by which somebody should act.
struct Deadlines {
    TDBList (*open)(); ///< all of them, whatever their date
    const char *dateColumn;
    const char *daysAheadParameter;
    Wording passed;
    Wording soon;
};

TDBList listOfDocuments(const TradeSide &side, const QString &masterTable, const QStringList &columns)
{
    auto list = std::make_unique<TListTemplate>(masterTable);
    for (const QString &column : columns)
        list->Columns().Add(column);
    list->Columns().SetTopLine(RowsOfAList);
    return {.EmptyImageIndex = Picture::MsgInformation,
            .ListTemplate = std::move(list),
            .NavigatorType = side.isPurchases ? DocType::PurchaseQuote : DocType::SalesQuote,
            .OpenCaption = side.documentTable};
}

TFilterPredicates &filterOf(const TDBList &list)
{
    return list.ListTemplate->Filter().Predicates();
}

/// `fields` end with the key, so that the order of equal dates never changes.
void orderBy(const TDBList &list, const QStringList &fields, TOrderSortOrder order = soAscending)
{
    for (const QString &field : fields)
        list.ListTemplate->Order().Columns().AddColumn(
            QualifyFieldPath(field, list.ListTemplate->MasterTable()), order);
}

TDBList openQuotes()
{
    TDBList list =
        listOfDocuments(salesSide(), "PceVenEnt", {"veID", "veNumero", "veNom", "veDate", "veValidite"});
    filterOf(list).AddPredicate("veEtat", GetAppParamsVy().text("hpEtatEnCours"));
    orderBy(list, {"veValidite", "veID"});
    return list;
}

TDBList openDueDates()
{
    const QString document = "\\Echeance.ehIDDoc\\PceVenEnt.";
    TDBList list = listOfDocuments(
        salesSide(), "Echeance",
        {document + "veID", document + "veNumero", document + "veNom", "ehDate", "ehSoldeDu"});
    filterOf(list).AddPredicate("ehType", {}, foIsFalse);
    filterOf(list).AddPredicate("ehSoldee", {}, foIsFalse);
    filterOf(list).AddPredicate("ehSoldeDu", "0", foGreater);
    orderBy(list, {"ehDate", "ehID"});
    return list;
}

TDBLists passedAndSoon(const Deadlines &deadlines)
{
    const QDate first = today();
    const QDate last = first.addDays(GetAppParamsVy().integer(deadlines.daysAheadParameter));

    TDBList passed = deadlines.open();
    passed.Caption = LoadText(deadlines.passed.caption);
    passed.ImageIndex = Picture::MsgError;
    passed.EmptyText = FormatText(deadlines.passed.whenEmpty, formatDate(first));
    passed.EmptyImageIndex = Picture::ItemOk;
    filterOf(passed).AddPredicate(deadlines.dateColumn, DateToStorageText(first), foLess);

    TDBList soon = deadlines.open();
    soon.Caption = LoadText(deadlines.soon.caption);
    soon.ImageIndex = Picture::MsgWarning;
    soon.EmptyText = FormatText(deadlines.soon.whenEmpty, formatDate(first), formatDate(last));
    soon.EmptyImageIndex = Picture::ItemOk;
    filterOf(soon).AddPredicate(deadlines.dateColumn, DateToStorageText(first), foBetween,
                                DateToStorageText(last));

    TDBLists lists;
    lists.push_back(std::move(passed));
    lists.push_back(std::move(soon));
    return lists;
}

} // namespace

bool TDBList::shows(const TListColumn &column) const
{
    return column.Visible() &&
           std::ranges::find(MergedCols, &column, &TMergedCol::SourceColumn) == MergedCols.end();
}

QList<QVariantList> TDBList::read() const
{
    QList<QVariantList> rows = GetAppDatabase().rows(ListTemplate->GetSQL());
    for (QVariantList &row : rows) {
        for (const TMergedCol &merged : MergedCols) {
            if (TextInArray(valueAs<QString>(row[merged.ConditionColumn->Index()]), merged.Values))
                row[merged.TargetColumn->Index()] = row[merged.SourceColumn->Index()];
        }
    }
    return rows;
}

TDBLists lastDocuments(const TradeSide &side)
{
    QStringList columns;
    for (const char *column : {"veID", "veNumero", "veNom", "veDate", "veMontTTC"})
        columns << side.sql(column);

    TDBLists lists;
    TDBList &list = lists.emplace_back(listOfDocuments(side, side.documentTable, columns));
    list.EmptyText = LoadText(NoDocuments);
    orderBy(list, {side.sql("veModiDate"), side.sql("veID")}, soDescending);
    return lists;
}

TDBLists quotesToFollowUp()
{
    return passedAndSoon({.open = openQuotes,
                          .dateColumn = "veValidite",
                          .daysAheadParameter = "hpNbJourDev",
                          .passed = {TextId{11247}, TextId{11256}},
                          .soon = {TextId{11248}, TextId{11257}}});
}

TDBLists dueDatesToCollect()
{
    return passedAndSoon({.open = openDueDates,
                          .dateColumn = "ehDate",
                          .daysAheadParameter = "hpNbJourEch",
                          .passed = {TextId{11249}, TextId{11258}},
                          .soon = {TextId{11250}, TextId{11259}}});
}

int typeOfDocument(const QString &table, const QVariant &key)
{
    const TradeSide &side = table == purchaseSide().documentTable ? purchaseSide() : salesSide();
    return valueAs<int>(GetAppDatabase().value(side.sql("SELECT veType FROM PceVenEnt WHERE veID=?"), {key}));
}
