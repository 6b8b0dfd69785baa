#pragma once

#include "business/company/Parameters.h"

#include <array>

/// One of the company's VAT codes.
struct VatCode {
    double rate = 0;
    double surchargeRate = 0;
    QString collectedAccount;
    QString deductibleAccount;
    QString salesAccount;
    QString salesCarriageAccount;
    QString purchaseCarriageAccount;
    QString surchargeAccount;
    QString collectedWithSurchargeAccount;
};

/// The product's parameters (business/company/ParameterTable.h), one row of Societe each.
///
/// Reading runs no statement; decimals and VAT rates don't even search a name. Editing takes the application
/// lock, and a save brings the formats of the dictionary in line. Margin and mark-up follow each other, and a
/// value that would divide by zero is refused: the old one stays.
class TAppParamsVy : public TAppParams {
public:
    static constexpr int MostDecimals = 5;

    using TAppParams::TAppParams;

    QString GetCompanyName() const override { return text("soNom"); }
    QString GetProductCode() const override { return "###VIRIRERAD"; }
    QString countryCode() const { return text("sopaID"); }

    /// Up to `MostDecimals`, though an amount never holds more than four.
    int GetMoneyDecimals() const;
    int GetUnitPriceDecimals() const;
    int GetQuantityDecimals() const;
    int GetExchangeDecimals() const { return integer("soCurrDecimal"); }
    double GetDefaultMargin() const { return number("soMarge"); }

    QString GetCurrencyName() const { return text("soCurrency"); }
    QString GetCurrencySymbol() const { return text("soCurrSht"); }
    QString GetExchangeCurrencyName() const { return text("soCurrExch"); }
    double GetExchangeRate() const { return number("soCurrRate"); }
    Currency ToExchangeCurrency(Currency amount) const;
    Currency FromExchangeCurrency(int decimals, Currency amount) const;

    static bool isVatCode(int code) { return code >= 0 && code < VatCodeCount; }
    /// All three give zeros and empty texts for a number that is no code.
    double vatRate(int code) const;
    double surchargeRate(int code) const;
    VatCode vatCode(int code) const;
    int GetDefaultVatCode() const { return integer("soTVAIdDef"); }
    /// Ignores a number that is no code.
    void SetDefaultVatCode(int code);
    /// "0;1;…;10;"
    static QString GetVatCodeList();

    /// The codes whose rate differs from the loaded one, as "2;3". Both outlast the save, so that prices can
    /// follow, and are cleared by the next load or cancel.
    bool VatRatesChanged = false;
    QString ChangedVatCodes;

    /// A blank for state 0, then the names of the others, each followed by ";".
    QString GetQuoteStates() const;
    /// The newest year's folder of the accounting program on this workstation; empty when there is none.
    QString GetAccountingFolder() const;
    QString GetSiteAddress() const;

protected:
    void BindTable() override;
    void DeclareFields() override;
    bool DoLoad() override;
    void DoFieldChange(TAppObjField *changed) override;
    void DoCalcFields() override;
    bool DoValidate() override;
    bool DoWrite() override;
    bool RestoreValues() override;

private:
    void matchMarginAndMarkUp(TAppObjField &changed);
    void refuse(TAppObjField &changed);
    void noteChangedVatRates();

    const TAppObjField *moneyDecimals_ = nullptr;
    const TAppObjField *unitPriceDecimals_ = nullptr;
    const TAppObjField *quantityDecimals_ = nullptr;
    std::array<const TAppObjField *, VatCodeCount> vatRates_{};
    std::array<const TAppObjField *, VatCodeCount> surchargeRates_{};
};

TAppParamsVy &GetAppParamsVy();
