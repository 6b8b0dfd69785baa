#pragma once

#include "documents/statistics/Periods.h"
#include "reports/letters/MailMerge.h"

class TEADODataSet;

/// Who gets the letter. An empty code, an invalid date and an amount of 0 are no bound.
struct MailingCriteria {
    struct Range {
        QString from = {};
        QString to = {};
    };
    /// Of the invoices, credit notes and corrective invoices of the period, without VAT. Whoever has none is
    /// outside every range.
    struct Turnover {
        Currency atLeast = {};
        Currency atMost = {};
        DatePeriod period = {};
    };

    bool customers = true;
    bool prospects = true;
    Range codes = {};
    Range families = {};
    Range postCodes = {};
    /// Only documents with such a line count, each once and whole. Without `turnover`, any kind and date
    /// does.
    Range articles = {};
    /// Ignored unless customers alone are chosen.
    std::optional<Turnover> turnover = {};

    bool onlyCustomers() const { return customers && !prospects; }
};

/// Selects the addressees of a mailing, each once and in the order of their names, and hands them to the
/// merge. A subclass says from which table they come.
class TMailMergeManager {
public:
    TMailMergeManager();
    virtual ~TMailMergeManager();

    /// Runs the selection into `DataSet`, whose fields are the merge fields with the dictionary's captions.
    /// Throws when it fails or finds nobody.
    void Run(const MailingCriteria &criteria);
    QString BuildQuery(const MailingCriteria &criteria) const;
    TEADODataSet &DataSet() const { return *dataSet_; }

    /// Gives `MailMerge` the letter and the rows that were selected last, in place of what it had.
    void prepareMerge(const QString &letter);
    TMailMerge &MailMerge() { return mailMerge_; }

protected:
    struct Column {
        QString mergeField;
        QString name;
    };

    virtual QString GetTableName() const = 0;
    virtual QList<Column> GetSelectColumns() const = 0;
    virtual QStringList conditionsFor(const MailingCriteria &criteria) const = 0;
    virtual QString GetOrderBy() const = 0;

private:
    std::unique_ptr<TEADODataSet> dataSet_;
    TMailMerge mailMerge_;
};

/// Customers and prospects.
class TMailMergeManagerClt : public TMailMergeManager {
protected:
    QString GetTableName() const override { return "Client"; }
    QList<Column> GetSelectColumns() const override;
    QStringList conditionsFor(const MailingCriteria &criteria) const override;
    QString GetOrderBy() const override;
};
