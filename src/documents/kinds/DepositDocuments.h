#pragma once

#include "documents/trade/TradeDocument.h"

/// A deposit invoice or deposit credit note: one line, one due date, no stock, no discount, surcharge or
/// withholding.
///
/// The line is edited through the fields `vlAcLib`, `vlAcTvID`, `vlAcMontHT` and `vlAcTTC`, which always show
/// what it holds. An amount typed with VAT is the total to the cent. The line no longer changes once a
/// document deducts the deposit; `veDocLink` names those that do.
class TVyPceVteFacAvoAc : public TVyPceAchVte {
public:
    using TVyPceAchVte::TVyPceAchVte;

    /// `Edit` is refused when it finds that the deposit has been attached since it was loaded.
    bool EditGuard = false;

    bool isAttached() const;
    bool UseIRPF() const override { return false; }
    bool UseRemiseTiers() const override { return false; }
    bool UseRE() const override { return false; }
    void UpdateLinesTVA() override {}

protected:
    void DeclareFields() override;
    bool InitNewRecord() override;
    void AfterLoadHeader() override;
    bool BeforeEdit() override;
    void DoFieldChange(TAppObjField *changed) override;
    void DoCalcFields() override;
    bool ReplaceTVACodes(const QMap<int, int> &newByOld, bool keepTTC) override;
    bool RefreshTVACodes(const QList<int> &codes, bool keepTTC) override;

private:
    TVyNodePce &theLine();
    void changeLine(const std::function<void(TVyNodePce &)> &change);
    void setAmount(Currency withoutVat);
    void setAmountWithVat(Currency total);
    void setVatCode(int code, bool keepTTC);
    void reachTotalOfLine();
    QString describeLinks() const;

    TAppObjField *label_ = nullptr, *vatCode_ = nullptr, *amount_ = nullptr, *amountWithVat_ = nullptr;
    CachedText links_;
    bool changingLine_ = false;
};

class TVyPceVteFacAc : public TVyPceVteFacAvoAc {
public:
    static constexpr int NavigatorType = DocType::DepositInvoice;
    using TVyPceVteFacAvoAc::TVyPceVteFacAvoAc;
};

class TVyPceVteAvoAc : public TVyPceVteFacAvoAc {
public:
    static constexpr int NavigatorType = DocType::DepositCreditNote;
    using TVyPceVteFacAvoAc::TVyPceVteFacAvoAc;
};
