#pragma once

// Amounts in words, for cheques, bills of exchange and invoices.

#include "foundation/ProcessWide.h"
#include "platform/values/Currency.h"

/// Spells numbers in one language.
class TNumWordsLangDriver {
public:
    struct CurrencyWords {
        QString unit;
        QString units;
        QString fraction;
        QString fractions;
        int mode = 0;
    };

    /// Takes the currency words of a telephone country code; throws `EConvertError` for an unknown one.
    explicit TNumWordsLangDriver(int countryCode);
    virtual ~TNumWordsLangDriver() = default;

    CurrencyWords Words;

    virtual bool AcceptsMode(int mode) const { return mode != 2; }
    /// Throws `EConvertError` for a number that the language's driver can't spell.
    virtual QString NumberToWords(int number) const = 0;
    virtual QString AmountToWords(int units, int hundredths, bool euro) const = 0;

protected:
    QString spellAmount(int units, int hundredths, const CurrencyWords &words,
                        const QString &conjunction) const;
};

/// From 0 to 999,999,999. Stored models rely on the blanks that stand around some words.
class TNumWordsEspanol : public TNumWordsLangDriver {
public:
    using TNumWordsLangDriver::TNumWordsLangDriver;

    QString NumberToWords(int number) const override;
    QString AmountToWords(int units, int hundredths, bool euro) const override;
};

class TNumWordsEspanolEx : public TNumWordsEspanol {
public:
    using TNumWordsEspanol::TNumWordsEspanol;

    QString AmountToWords(int units, int hundredths, bool euro) const override;
};

class TNumWordsFrancais : public TNumWordsLangDriver {
public:
    using TNumWordsLangDriver::TNumWordsLangDriver;

    QString NumberToWords(int number) const override;
    QString AmountToWords(int units, int hundredths, bool euro) const override;
};

/// Spells an amount without its sign, rounded to hundredths. Throws `EConvertError` when it is too large.
class TConvNumToWords {
public:
    enum Language { French, Spanish };

    explicit TConvNumToWords(bool euro = true, int language = Spanish) : euro_(euro), language_(language) {}
    virtual ~TConvNumToWords() = default;

    QString ToWords(Currency amount) const { return Convert(euro_, language_, amount); }
    QString ToWordsIso(const QString &isoCode, Currency amount) const
    {
        return Convert(IsEuroCode(isoCode), language_, amount);
    }

    /// Without `euro` the word for the decimal comma stands in the place of the currency. For an unknown
    /// language the result says so.
    static QString Convert(bool euro, int language, Currency amount);
    static bool IsEuroCode(const QString &isoCode);

private:
    bool euro_;
    int language_;
};

/// Spanish, in euros.
inline TConvNumToWords &GetNumToWords()
{
    return ProcessWide<TConvNumToWords>::get();
}

// The rest of the interface, which nothing in the program calls.

template <class T>
void SetNumToWordsClass()
{
    ProcessWide<TConvNumToWords>::setClass<T>();
}
