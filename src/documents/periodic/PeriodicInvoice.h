#pragma once

#include "business/RecordTypes.h"
#include "business/objects/TableObject.h"

class TAppObjPeriodicite;

/// Which periodic invoices are to be billed, and how. An empty bound is none.
struct GenerationRequest {
    QString customerFrom = {};
    QString customerTo = {};
    QDate upTo = {};
    bool datedToday = false;     ///< otherwise each invoice bears the date on which it fell due
    bool rereadCustomer = false; ///< his present data replace those of the model
};

/// A rule that bills a customer again and again, with copies of one of his invoices: the model. They have the
/// model's prices and the company's present VAT rates.
///
/// Its next date (`fpDateSuiv`) follows every change of the rule, and is empty once its end has passed. The
/// model is chosen by its key (`fpveID`) or by its number (`fldveNumero`).
///
/// `GenerateInvoices` bills no period twice and skips none: the invoices of a run and the new dates of their
/// rules are one transaction, inside which each rule is read under its lock.
class TVyFactPerio : public TAppObjDB {
public:
    static constexpr int NavigatorType = RecordType::PeriodicInvoice;
    using TAppObjDB::TAppObjDB;

    bool DateToday = false; ///< see `GenerationRequest::datedToday`
    /// The frequency or the monthly mode may have changed.
    std::function<void(TVyFactPerio &)> OnPeriodicityChanged;

    QDate nextDate() const { return field("fpDateSuiv").GetAsDate(); }
    /// The kind of the model; -1 without one.
    int modelType() const;
    /// Does nothing without a model. A monthly rule that doesn't name its day yet has no next date.
    void ComputeNextDate();

    // These two add the keys of their invoices to `keys`, and move the rule forward without saving it: the
    // caller does that, in the same transaction. A failure is told when that has ended.

    bool GenerateOne(bool rereadCustomer, QList<int> &keys);
    /// One invoice for each period that is due by `date`. False also for a rule without a next date.
    bool GenerateUpTo(bool rereadCustomer, QList<int> &keys, QDate date);

    /// All or nothing: after a failure, which is told, and after Cancel it gives false and no keys. When one
    /// of the rules is being edited it says so, and gives true and no keys. `vatNotice` names the invoices
    /// whose model has other VAT rates than the company; it is to be shown with the result.
    static bool GenerateInvoices(const GenerationRequest &request, QList<int> &keys,
                                 QString *vatNotice = nullptr);

protected:
    void BindTable() override;
    void DeclareFields() override;
    QVariant LookupValue(const QVariant &key, const Lookup &lookup) override;
    void DoFieldChange(TAppObjField *changed) override;
    void DoCalcFields() override;
    bool DoValidate() override;
    void DoAssignTo(TAppObjData &destination) override;

private:
    QDate dateOf(const QString &name) const { return field(name).GetAsDate(); }
    TAppObjPeriodicite periodicity() const;
    void modelNumberTyped();
    void modelChanged();
    void checkDates();

    bool isDueBy(QDate date) const;
    int saveInvoice(bool rereadCustomer);
    bool billStoredRule(int key, const GenerationRequest &request, QList<int> &keys);
    static bool billLockedRules(const QList<int> &rules, const GenerationRequest &request, QList<int> &keys,
                                QString *vatNotice);
    bool billingSucceeds(const std::function<void()> &step);

    std::function<bool()> keepGoing_; ///< asked before each invoice of a run
    // The numbers of a run's invoices whose VAT has changed since their model was made.
    QStringList atNewRates_;
    QStringList withoutRate_; ///< the model's was kept, since the company has none under that code
};
