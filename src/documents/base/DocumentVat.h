#pragma once

#include "documents/arithmetic/PricesAndRates.h"
#include "documents/arithmetic/VatRecap.h"

#include <array>

class TVyPce;

/// What an article line or carriage takes in place of no code.
inline constexpr int ExemptVatCode = 0;

/// The rates that one document computes with: the company's, and for the codes of a stored document those
/// that it was saved with.
class TTvaPce : public TTva {
public:
    static constexpr int CodeCount = 11;

    explicit TTvaPce(const TVyPce &document);

    double GetRate(int code) const override { return rates(code).vat; }
    double GetRateRE(int code) const override { return rates(code).surcharge; }
    /// With the surcharge in brackets where the document applies one.
    QString GetLabel(int code, bool hideZero) const override;
    /// Zeros for `NoVatCode`; throws for any other number that is no code.
    TaxRates rates(int code) const;

    void takeCompanyRates();
    void RefreshFromRecap();

private:
    struct Code {
        TaxRates rates;
        mutable QString label = {}, surchargeLabel = {}; ///< made when first asked for
    };

    void take(int code, TaxRates rates);

    const TVyPce &document_;
    std::array<Code, CodeCount> codes_;
};
