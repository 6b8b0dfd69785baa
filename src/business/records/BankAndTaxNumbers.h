#pragma once

// Checks of bank accounts and tax numbers. A check gives `Valid` also when there is nothing to test, or no
// test is known for the country, and never throws; `GetErrorText` is empty for `Valid`.

#include <QString>

/// Whose country the number doesn't match.
enum class CheckSubject { None, Company, ThirdParty };

class TIBANHelper {
public:
    enum Result { Valid, WrongCountry, WrongLength, WrongKey };

    /// Blanks, dots, dashes and a leading "IBAN" are ignored.
    static Result CheckIBAN(const QString &country, const QString &iban);
    static QString GetErrorText(Result result, CheckSubject subject);
    /// In groups of four.
    static QString FormatIBAN(const QString &iban);
};

struct BankAccount {
    QString bank;
    QString office;
    QString account;
    QString key;
};

/// National account numbers: Spanish, French and Belgian.
class TRIBHelper {
public:
    enum Result { Valid, WrongKey };

    static Result CheckRIB(const QString &country, const BankAccount &details);
    /// Where no detail is given, those that a valid Spanish IBAN contains.
    static BankAccount orFromIban(const BankAccount &details, const QString &iban);
    static QString GetErrorText(Result result);
    /// "123-4567890-12"
    static QString FormatAccountBE(const QString &account);
};

class TTVAHelper {
public:
    enum Result { Valid, WrongPrefix, WrongLength, WrongKey };
    enum NumberKind { IntraCommunityNumber, TaxNumber };

    /// With `addPrefix` the number is tested as if it began with the country's two letters.
    static Result CheckNumTVA(const QString &country, const QString &number, bool addPrefix);
    static QString GetErrorText(Result result, CheckSubject subject, NumberKind kind);
};
