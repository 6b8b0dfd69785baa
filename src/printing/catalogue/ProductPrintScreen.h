#pragma once

#include "printing/catalogue/PrintScreenTable.h"
#include "printing/window/PrintScreen.h"

namespace criterion_kinds {
struct LookupKind;
}

/// A print screen of the product: all that it shows and selects follows from its row of the table.
///
/// The values of its criteria are known by name ("DocDu", "ClientAu", "DocTypeBL"…): see CriterionKinds.h.
class TfrmNPVy : public TfrmNPrint {
public:
    /// The limit date less the days of delay; invalid without one.
    QDate DateEcheance() const;
    QString GetCaption() const override;

protected:
    virtual const PrintScreenRow &definition() const = 0;

    void InitCategory() override;
    void FillSortOrders() override;
    void DefineCriteria() override;
    void AddCriterion(const TOptionsParam &criterion) override;
    void ApplyCriteria(ReportDataView *view) override;
    QVariant GetPeriodParamValue(const QString &name) const override;
    QString onlyRecord() const override { return text("DocDu") == text("DocAu") ? text("DocDu") : QString(); }
    int GetRightsId() const override { return Right::DesignReports; }
    void BuildActions() override;

private:
    void addLookups(const TOptionsParam &criterion, const criterion_kinds::LookupKind &kind);
    void addQuoteState(const QString &tab);
    void addLanguage(const QString &tab);
    void addDueState(const QString &tab);
    /// `proposeYesterday`: nobody is to be asked for what isn't late yet.
    void addLimit(const QString &tab, TextId heading, TextId dateCaption, TextId daysCaption,
                  bool proposeYesterday);
    void apply(const TOptionsParam &criterion, ReportDataView *view);
    /// What the criterion is set to, for the head of a list; empty while it selects everything.
    QString describe(const TOptionsParam &criterion) const;
    QString describeSelection() const;
    void execute(const PrintScreenRow::Action &action);
    QString text(const QString &property) const { return valueAs<QString>(GetProperty(property)).trimmed(); }
    bool isOn(const QString &property) const { return valueAs<bool>(GetProperty(property)); }
    int orOwnNumber(int number) const
    {
        return number == PrintScreenRow::OwnNumber ? definition().number : number;
    }

    TEImageEdit *quoteState_ = nullptr;
    TEImageEdit *language_ = nullptr;
};
