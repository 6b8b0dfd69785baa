#pragma once

#include "document_screens/ThirdPartyFilter.h"
#include "document_screens/payments/SettlementScreens.h"
#include "screens/lists/ListWindow.h"

class TEButtonEdit;
class TELabel;

/// A list of one side of the trade, which an edit in its header narrows to one third party.
class TfrmNDLSettlement : public TfrmNDList, public IThirdPartyFilter {
public:
    void SetThirdPartyFilter(const QString &code) override;

protected:
    explicit TfrmNDLSettlement(const TradeSide &side) : screens_(screensOf(side)) {}

    const SettlementScreens &screens() const { return screens_; }
    const TradeSide &side() const { return screens_.side; }
    /// The code that the rows are narrowed to; empty for all.
    const QString &thirdPartyFilter() const { return filter_; }
    /// Of the current row, as `RowChanged` noted it.
    SettlementScreens::CodeSource currentThirdParty() const
    {
        return [this] { return current_; };
    }

    /// The path from a row to the code of its third party, and to his name.
    virtual QString GetThirdPartyPath() const = 0;
    QString thirdPartyNamePath() const;
    /// What is Null in just the rows without a third party, which are left out.
    virtual QString thirdPartyProof() const { return GetThirdPartyPath(); }
    /// The edit and the name beside it, for the header.
    Form::Item thirdPartyRow(const QString &caption);
    virtual void ApplyTiersFilter() { RefreshList(); }
    /// For `InitData`: a tab whose rows meet all the predicates that the caller adds.
    TFilterPredicates &addGroupTab(int tag, const QString &caption);
    /// For `ApplyFilterTab`: a condition that no filter of the user's can widen.
    void restrictRows(const QString &column, TFilterOperator comparison, const QString &value = {});

    void ApplyFilterTab() override;
    void RowChanged() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;
    QStringList GetPrintParamNames() const override;
    QVariantList GetPrintParamValues() const override;

private:
    void takeTypedCode();

    const SettlementScreens &screens_;
    TEButtonEdit *codeEdit_ = nullptr;
    TELabel *name_ = nullptr;
    QString filter_;
    QString current_;
};
