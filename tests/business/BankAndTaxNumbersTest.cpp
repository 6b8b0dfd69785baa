#include "business/records/BankAndTaxNumbers.h"
#include "tests/support/Test.h"

class BankAndTaxNumbersTest : public QObject {
    Q_OBJECT

private slots:
    void ibans()
    {
        const struct {
            const char *country, *iban;
            TIBANHelper::Result result;
        } rows[] = {
            {"ES", "IBAN ES91-2100-0418-4502.0005.1332", TIBANHelper::Valid},
            {"GB", "gb82 west 1234 5698 7654 32", TIBANHelper::Valid},
            {"", "anything", TIBANHelper::Valid},
            {"FR", "ES9121000418450200051332", TIBANHelper::WrongCountry},
            {"ES", "ES912100041845020005133", TIBANHelper::WrongLength},
            {"ES", "ES9121000418450200051333", TIBANHelper::WrongKey},
            {"ES", "ES91210004184502000513/2", TIBANHelper::WrongKey},
        };
        for (const auto &row : rows)
            QCOMPARE(TIBANHelper::CheckIBAN(row.country, row.iban), row.result);
        QCOMPARE(TIBANHelper::FormatIBAN("es91 21000418450200051332"), "ES91 2100 0418 4502 0005 1332");
    }

    void nationalAccounts()
    {
        const struct {
            const char *country;
            BankAccount details;
            bool valid;
        } rows[] = {
            {"ES", {"2100", "0418", "0200051332", "45"}, true},
            {"ES", {"2100", "0418", "0200051332", "54"}, false},
            {"ES", {"2100", "418", "0200051332", "45"}, false},
            {"ES", {}, true},
            {"FR", {"20041", "1005", "0500013M026", "6"}, true},
            {"FR", {"20041", "1005", "0500013N026", "6"}, false},
            {"BE", {"539", "", "0075470", "34"}, true},
            {"BE", {"539", "", "0075470", "35"}, false},
        };
        for (const auto &row : rows)
            QCOMPARE(TRIBHelper::CheckRIB(row.country, row.details) == TRIBHelper::Valid, row.valid);
    }

    void vatNumbers()
    {
        const struct {
            const char *country, *number;
            bool addPrefix;
            TTVAHelper::Result result;
        } rows[] = {
            {"ES", "B-12345678", true, TTVAHelper::Valid},
            {"ES", "B12345678", false, TTVAHelper::WrongPrefix},
            {"ES", "ESB1234567890", true, TTVAHelper::WrongLength},
            {"GR", "GR123456789", true, TTVAHelper::Valid},
            {"BE", "BE0123456749", false, TTVAHelper::Valid},
            {"BE", "BE0123456748", false, TTVAHelper::WrongKey},
        };
        for (const auto &row : rows)
            QCOMPARE(TTVAHelper::CheckNumTVA(row.country, row.number, row.addPrefix), row.result);
    }
};

TARVOS_TEST(BankAndTaxNumbersTest)
#include "BankAndTaxNumbersTest.moc"
