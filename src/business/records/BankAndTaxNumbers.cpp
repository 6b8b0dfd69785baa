#include "business/records/BankAndTaxNumbers.h"

#include "foundation/installation/Countries.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/TextTools.h"

namespace {

constexpr TextId IbanOfOtherCountry{3562};
constexpr TextId IbanHasWrongLength{3563};
constexpr TextId IbanHasWrongKey{3564};
constexpr TextId AccountHasWrongKey{3565};
constexpr TextId NumberOfOtherCountry{3566};
constexpr TextId NumberHasWrongLength{3567};
constexpr TextId NumberHasWrongKey{3568};
constexpr TextId IntraCommunityNumberName{3570};
constexpr TextId TaxNumberName{3573};
constexpr TextId OfTheCompany{3575};
constexpr TextId OfTheThirdParty{3576};

QString subjectText(CheckSubject subject)
{
    return subject == CheckSubject::None
               ? QString()
               : LoadText(subject == CheckSubject::Company ? OfTheCompany : OfTheThirdParty);
}

QString normalised(const QString &text)
{
    return UpperNoAccents(text).remove(' ');
}

QString withoutPunctuation(const QString &text)
{
    return normalised(text).remove('.').remove('-');
}

/// As `CheckIBAN` reads it.
QString withoutPrefix(const QString &iban)
{
    const QString text = withoutPunctuation(iban);
    return text.startsWith("IBAN") ? text.mid(4).trimmed() : text;
}

TPays lengthsOf(const QString &country)
{
    const TPays *known = PaysList().FindByCode(country.toUpper());
    return known ? *known : TPays();
}

int digitOf(QChar c)
{
    return c >= '0' && c <= '9' ? c.unicode() - '0' : -1;
}

/// The remainder of a long number whose letters stand for `valueOf(0)` to `valueOf(25)`; -1 for any other
/// sign.
int modulo97(const QString &text, int (*valueOf)(int letter) = nullptr)
{
    int rest = text.isEmpty() ? -1 : 0;
    for (const QChar c : text) {
        const int value = valueOf && c >= 'A' && c <= 'Z' ? valueOf(c.unicode() - 'A') : digitOf(c);
        if (value < 0)
            return -1;
        rest = (rest * (value < 10 ? 10 : 100) + value) % 97;
    }
    return rest;
}

QChar spanishControlDigit(const QString &text)
{
    constexpr int Weights[] = {1, 2, 4, 8, 5, 10, 9, 7, 3, 6};
    const QString digits = PadLeft(text, 10);
    int sum = 0;
    for (int i = 0; i < 10; ++i)
        sum += std::max(digitOf(digits[i]), 0) * Weights[i];
    const int rest = sum % 11;
    return QChar('0' + (rest < 2 ? rest : 11 - rest));
}

bool isSpanishAccount(const BankAccount &details)
{
    const QString bank = details.bank.trimmed(), office = details.office.trimmed(),
                  account = details.account.trimmed();
    return bank.size() == 4 && office.size() == 4 && account.size() == 10 &&
           details.key.trimmed() ==
               QString(spanishControlDigit(bank + office)) + spanishControlDigit(account);
}

bool isFrenchAccount(const BankAccount &details)
{
    const QString text = PadLeft(details.bank, 5, '0') + PadLeft(details.office, 5, '0') +
                         PadLeft(details.account, 11, '0') + PadLeft(details.key, 2, '0');
    return modulo97(normalised(text),
                    [](int letter) { return "12345678912345678923456789"[letter] - '0'; }) == 0;
}

/// The number that ends `text`; -1 when it ends in no digit.
int trailingNumber(const QString &text)
{
    const QString digits = TrailingDigits(text);
    return digits.isEmpty() ? -1 : digits.toInt();
}

bool isBelgianAccount(const QString &text)
{
    const int rest = modulo97(TrailingDigits(text.left(10)));
    return text.size() == 12 && rest >= 0 && (rest == 0 ? 97 : rest) == trailingNumber(text.mid(10));
}

bool hasBelgianVatKey(const QString &digits)
{
    const int rest = modulo97(TrailingDigits(digits.left(8)));
    return rest >= 0 && 97 - rest == trailingNumber(digits.mid(8, 2));
}

} // namespace

TIBANHelper::Result TIBANHelper::CheckIBAN(const QString &country, const QString &iban)
{
    if (country.isEmpty() || iban.isEmpty())
        return Valid;
    const QString text = withoutPrefix(iban);
    if (text.left(2) != country.toUpper())
        return WrongCountry;
    if (const int length = lengthsOf(country).IbanLength; length > 0 && text.size() != length)
        return WrongLength;
    return modulo97(text.mid(4) + text.left(4), [](int letter) { return 10 + letter; }) == 1 ? Valid
                                                                                             : WrongKey;
}

QString TIBANHelper::GetErrorText(Result result, CheckSubject subject)
{
    switch (result) {
    case WrongCountry: return FormatText(IbanOfOtherCountry, subjectText(subject));
    case WrongLength: return LoadText(IbanHasWrongLength);
    case WrongKey: return LoadText(IbanHasWrongKey);
    default: return {};
    }
}

QString TIBANHelper::FormatIBAN(const QString &iban)
{
    const QString text = normalised(iban);
    QStringList groups;
    for (qsizetype first = 0; first < text.size(); first += 4)
        groups << text.mid(first, 4);
    return groups.join(' ');
}

TRIBHelper::Result TRIBHelper::CheckRIB(const QString &country, const BankAccount &details)
{
    const QString code = country.toUpper();
    const QString joined = details.bank + details.office + details.account + details.key;
    const bool wrong = (code == "ES" && !isSpanishAccount(details)) ||
                       (code == "FR" && !isFrenchAccount(details)) ||
                       (code == "BE" && !isBelgianAccount(normalised(joined)));
    return wrong && !joined.trimmed().isEmpty() ? WrongKey : Valid;
}

BankAccount TRIBHelper::orFromIban(const BankAccount &details, const QString &iban)
{
    const QString given = details.bank + details.office + details.account + details.key;
    if (!given.trimmed().isEmpty() || iban.isEmpty() ||
        TIBANHelper::CheckIBAN("ES", iban) != TIBANHelper::Valid)
        return details;
    const QString text = withoutPrefix(iban);
    return {.bank = text.mid(4, 4),
            .office = text.mid(8, 4),
            .account = text.mid(14, 10),
            .key = text.mid(12, 2)};
}

QString TRIBHelper::GetErrorText(Result result)
{
    return result == WrongKey ? LoadText(AccountHasWrongKey) : QString();
}

QString TRIBHelper::FormatAccountBE(const QString &account)
{
    const QString digits = KeepChars(account, "0123456789");
    return digits.left(3) + '-' + digits.mid(3, 7) + '-' + digits.mid(10, 2);
}

TTVAHelper::Result TTVAHelper::CheckNumTVA(const QString &country, const QString &number, bool addPrefix)
{
    if (country.isEmpty() || number.isEmpty())
        return Valid;
    const QString prefix = country.toUpper() == "GR" ? "EL" : country.toUpper();
    QString text = withoutPunctuation(number);
    if (!text.startsWith(prefix)) {
        if (!addPrefix)
            return WrongPrefix;
        text = prefix + text.mid(PaysList().FindByCode(text.left(2)) ? 2 : 0);
    }
    const TPays lengths = lengthsOf(country);
    if (lengths.VatMaxLength > 0 &&
        (text.size() > lengths.VatMaxLength || text.size() < lengths.VatMinLength))
        return WrongLength;
    return prefix == "BE" && !hasBelgianVatKey(text.mid(2)) ? WrongKey : Valid;
}

QString TTVAHelper::GetErrorText(Result result, CheckSubject subject, NumberKind kind)
{
    const QString name = LoadText(kind == TaxNumber ? TaxNumberName : IntraCommunityNumberName);
    switch (result) {
    case WrongPrefix: return FormatText(NumberOfOtherCountry, name, subjectText(subject));
    case WrongLength: return FormatText(NumberHasWrongLength, name);
    case WrongKey: return FormatText(NumberHasWrongKey, name);
    default: return {};
    }
}
