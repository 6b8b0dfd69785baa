#include "reports/letters/MailingSelection.h"

#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/dictionary/DictionaryColumns.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/tools/SqlText.h"

namespace {

constexpr TextId NobodySelected{12467};

QStringList within(const QString &column, const MailingCriteria::Range &range)
{
    QStringList bounds;
    if (!range.from.isEmpty())
        bounds << column + ">=" + SQLQuotedStr(range.from);
    if (!range.to.isEmpty())
        bounds << column + "<=" + SQLQuotedStr(range.to);
    return bounds;
}

QString clause(const QString &keyword, const QStringList &conditions)
{
    return conditions.isEmpty() ? QString() : ' ' + keyword + ' ' + conditions.join(" AND ");
}

/// The query for the codes of those whose documents qualify; empty when documents don't matter.
QString buyers(const MailingCriteria &criteria)
{
    QStringList documents;
    QStringList sums;
    if (criteria.turnover && criteria.onlyCustomers()) {
        const auto &[atLeast, atMost, period] = *criteria.turnover;
        documents << "veType IN (" + typeList(DocFamily::Sales, &DocumentKind::isTurnover) + ')'
                  << period.conditionOn("veDate");
        if (atLeast != Currency())
            sums << SQLSum("veMontHTNet") + ">=" + SQLCurrToStr(atLeast);
        if (atMost != Currency())
            sums << SQLSum("veMontHTNet") + "<=" + SQLCurrToStr(atMost);
    }
    // A join would add a document up once for each of its lines.
    if (const QStringList lines = within("vlarID", criteria.articles); !lines.isEmpty())
        documents << "EXISTS (SELECT 1 FROM PceVenLig WHERE vlveID=veID" + clause("AND", lines) + ')';
    if (documents.isEmpty())
        return {};
    return "SELECT veTiersID FROM PceVenEnt" + clause("WHERE", documents) + " GROUP BY veTiersID" +
           clause("HAVING", sums);
}

} // namespace

TMailMergeManager::TMailMergeManager() : dataSet_(GetAppDatabase().CreateDataSet()) {}

TMailMergeManager::~TMailMergeManager() = default;

QString TMailMergeManager::BuildQuery(const MailingCriteria &criteria) const
{
    QStringList selected;
    for (const Column &column : GetSelectColumns())
        selected << column.name + " AS " + column.mergeField;
    return "SELECT " + selected.join(", ") + " FROM " + GetTableName() +
           clause("WHERE", conditionsFor(criteria)) + " ORDER BY " + GetOrderBy();
}

void TMailMergeManager::Run(const MailingCriteria &criteria)
{
    dataSet_->open(BuildQuery(criteria));
    if (dataSet_->isEmpty())
        throw Error(LoadText(NobodySelected));
    for (const Column &column : GetSelectColumns()) {
        const TroDicoColumn *declared =
            GetAppDatabase().GetDictionary().FindColumn(GetTableName(), column.name);
        dataSet_->field(column.mergeField).displayLabel = declared ? declared->Description() : QString();
    }
}

void TMailMergeManager::prepareMerge(const QString &letter)
{
    const QList<Column> columns = GetSelectColumns();
    mailMerge_.Clear();
    mailMerge_.SetDocumentFile(letter);
    for (const Column &column : columns)
        mailMerge_.SetColumns(column.mergeField);
    for (int row = 0; row < dataSet_->rowCount(); ++row) {
        const QVariantList values = dataSet_->values(row);
        mailMerge_.AppendRecord();
        for (int field = 0; field < columns.size(); ++field)
            mailMerge_.SetValue(columns[field].mergeField, values[field].toString());
    }
}

QList<TMailMergeManager::Column> TMailMergeManagerClt::GetSelectColumns() const
{
    return {{"Civilite", "clCivilite"},
            {"Nom", "clNom"},
            {"Adresse1", "clAdr1"},
            {"Adresse2", "clAdr2"},
            {"CodePost", "clCP"},
            {"Ville", "clVille"},
            {"Pays", "clPays"},
            {"Tel", "clTel"},
            {"Fax", "clFax"},
            {"Mobile", "clMob"},
            {"Mail", "clMail"},
            {"SiteWeb", "clWeb"},
            {"ID", "clID"}};
}

QStringList TMailMergeManagerClt::conditionsFor(const MailingCriteria &criteria) const
{
    QStringList conditions{criteria.customers == criteria.prospects ? "clType IS NOT NULL"
                           : criteria.customers                     ? "clType='C'"
                                                                    : "clType='P'"};
    conditions << within("clID", criteria.codes) << within("clfcID", criteria.families)
               << within("clCP", criteria.postCodes);
    if (const QString query = buyers(criteria); !query.isEmpty())
        conditions << "clID IN (" + query + ')';
    return conditions;
}

QString TMailMergeManagerClt::GetOrderBy() const
{
    return SQLCollated("clNom") + ", clID";
}
