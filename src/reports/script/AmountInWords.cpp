#include "reports/script/AmountInWords.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/Error.h"
#include "platform/values/Collation.h"

namespace {

using CurrencyWords = TNumWordsLangDriver::CurrencyWords;

constexpr TextId LanguageNotSupported{1184};
constexpr int France = 33;

CurrencyWords wordsOfCountry(int code)
{
    const std::pair<QList<int>, CurrencyWords> countries[] = {
        {{1, 2, 61, 64}, {"Dollar", "Dollars", "Cent", "Cents"}},
        {{France}, {"Franc", "Francs", "Centime", "Centimes"}},
        {{39}, {"Lira", "Lire", "", "", 1}},
        {{41}, {"Franken", "Franken", "Rappen", "Rappen"}},
        {{43}, {"Schilling", "Schillinge", "Grosche", "Groschen"}},
        {{44, 353}, {"Pound", "Pounds", "Penny", "Pence", 2}},
        {{49}, {"Mark", "Mark", "Pfennig", "Pfennige"}},
        {{90}, {"Lira", "Lira", "Kuruş", "Kuruş"}},
    };
    for (const auto &[codes, words] : countries)
        if (codes.contains(code))
            return words;
    throw EConvertError("NumWords - Country Not Supported");
}

CurrencyWords frenchEuros()
{
    return {"Euro", "Euros", "Cent", "Cents"};
}

/// 0 to 999; `one` is the word for a final 1.
QString spanishGroup(int number, const QString &one)
{
    constexpr const char *small[] = {"",     "uno",   "dos",  "tres", "cuatro", "cinco", "seis",    "siete",
                                     "ocho", "nueve", "diez", "once", "doce",   "trece", "catorce", "quince"};
    constexpr const char *tens[] = {"",          "",        "veinte",  "treinta", "cuarenta",
                                    "cincuenta", "sesenta", "setenta", "ochenta", "noventa"};
    constexpr const char *hundreds[] = {"",
                                        "ciento ",
                                        "doscientos ",
                                        "trescientos ",
                                        "cuatrocientos ",
                                        "quinientos ",
                                        "seiscientos ",
                                        "setecientos ",
                                        "ochocientos ",
                                        "novecientos "};
    if (number == 100)
        return "cien";
    const int rest = number % 100;
    const QString last = rest % 10 == 1 ? one : small[rest % 10];
    const QString text = hundreds[number / 100];
    if (rest < 10)
        return text + last;
    if (rest < 20)
        return text + (rest <= 15 ? small[rest] : "dieci" + last);
    if (last.isEmpty())
        return text + tens[rest / 10];
    return text + (rest < 30 ? "veinti" + last : tens[rest / 10] + (" y " + last));
}

QString frenchBelowHundred(int number)
{
    constexpr const char *small[] = {
        "",    "un",   "deux",  "trois",  "quatre",   "cinq",   "six",   "sept",     "huit",     "neuf",
        "dix", "onze", "douze", "treize", "quatorze", "quinze", "seize", "dix-sept", "dix-huit", "dix-neuf"};
    constexpr const char *tens[] = {"",          "",         "vingt",    "trente",       "quarante",
                                    "cinquante", "soixante", "soixante", "quatre-vingt", "quatre-vingt"};
    if (number < 20)
        return small[number];
    const QString ten = tens[number / 10];
    const int rest = number < 60 ? number % 10 : number % 20;
    if (rest == 0)
        return number == 80 ? ten + 's' : ten;
    return ten + (number % 10 == 1 && number < 80 ? " et " : "-") + small[rest];
}

/// 0 to 999, with blanks to spare.
QString frenchGroup(int number)
{
    const int hundreds = number / 100;
    return (hundreds > 1 ? frenchBelowHundred(hundreds) : QString()) + (hundreds > 0 ? " cent " : "") +
           frenchBelowHundred(number % 100);
}

} // namespace

TNumWordsLangDriver::TNumWordsLangDriver(int countryCode) : Words(wordsOfCountry(countryCode)) {}

QString TNumWordsLangDriver::spellAmount(int units, int hundredths, const CurrencyWords &words,
                                         const QString &conjunction) const
{
    QString text = NumberToWords(units) + ' ' + (units == 1 ? words.unit : words.units);
    if (hundredths > 0)
        text += conjunction + NumberToWords(hundredths) + ' ' +
                (hundredths == 1 ? words.fraction : words.fractions);
    return text;
}

QString TNumWordsEspanol::NumberToWords(int number) const
{
    if (number < 0)
        throw EConvertError("NumWords - Debe Ser un Número Positivo!!");
    if (number > 999'999'999)
        throw EConvertError("NumWords - Lo siento, Esto es solo un entero ...");
    QString text;
    if (const int millions = number / 1'000'000; millions > 0)
        text = millions == 1 ? "un millon " : spanishGroup(millions, "uno") + " millones ";
    if (const int thousands = number / 1000 % 1000; thousands > 0)
        text += (thousands == 1 ? QString() : spanishGroup(thousands, "un")) + " mil ";
    text += spanishGroup(number % 1000, "uno");
    return text.isEmpty() ? "Cero" : text;
}

QString TNumWordsEspanol::AmountToWords(int, int, bool) const
{
    return "Currency support not yet included";
}

QString TNumWordsEspanolEx::AmountToWords(int units, int hundredths, bool) const
{
    return spellAmount(units, hundredths, Words, " con ");
}

QString TNumWordsFrancais::NumberToWords(int number) const
{
    CHECK_INVARIANT(number >= 0);
    if (number == 0)
        return "zéro";
    QString text;
    for (auto [size, name] : {std::pair{1'000'000'000, " milliard"}, {1'000'000, " million"}})
        if (const int count = number / size % 1000; count > 0)
            text += frenchGroup(count) + name + (count > 1 ? "s " : " ");
    if (const int thousands = number / 1000 % 1000; thousands > 0)
        text += (thousands == 1 ? QString() : frenchGroup(thousands)) + " mille ";
    const int rest = number % 1000;
    return (text + frenchGroup(rest)).simplified() + (rest > 100 && rest % 100 == 0 ? "s" : "");
}

QString TNumWordsFrancais::AmountToWords(int units, int hundredths, bool euro) const
{
    return spellAmount(units, hundredths, euro ? frenchEuros() : Words, " et ");
}

QString TConvNumToWords::Convert(bool euro, int language, Currency amount)
{
    std::unique_ptr<TNumWordsLangDriver> driver;
    if (language == French) {
        driver = std::make_unique<TNumWordsFrancais>(France);
        driver->Words = euro ? frenchEuros() : CurrencyWords{"virgule", "virgule"};
    } else if (language == Spanish) {
        driver = std::make_unique<TNumWordsEspanolEx>(France);
        driver->Words = euro ? CurrencyWords{"Euro", "Euros"} : CurrencyWords{"coma", "coma"};
    } else {
        return LoadText(LanguageNotSupported);
    }
    const qint64 hundredths = amount.abs().rounded(2).raw() / (Currency::Scale / 100);
    return driver->AmountToWords(valueAs<int>(hundredths / 100), int(hundredths % 100), false);
}

bool TConvNumToWords::IsEuroCode(const QString &isoCode)
{
    return sameText(isoCode, u"EUR");
}
