#include "accounting/formats/ExportFormats.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/TextTools.h"
#include "platform/Error.h"

namespace accounting {

namespace {

using Line = TEcritureLigne;

constexpr TextId FormatName{3546};
constexpr TextId TooWide{24404};

constexpr int AccountWidth = 12;
constexpr int AmountWidth = 16;
constexpr int RateWidth = 5;
constexpr int DigitsWidth = 8;
constexpr int DateWidth = 8;
constexpr int CorrectionWidth = 50;

/// At 166.386 to the euro, in whole pesetas; a half goes to the even one.
Currency pesetas(Currency euros)
{
    __extension__ using Wide = __int128;
    constexpr qint64 ThousandthsPerEuro = 166'386, Divisor = 1000 * Currency::Scale;
    const Wide product = Wide(euros.abs().raw()) * ThousandthsPerEuro;
    qint64 whole = qint64(product / Divisor);
    if (const Wide twiceRest = product % Divisor * 2;
        twiceRest > Divisor || (twiceRest == Divisor && whole % 2 == 1))
        ++whole;
    return whole * euros.sign();
}

/// The records of one entry in the journal.
class JournalEntry {
public:
    JournalEntry(const TEcritureCpta &entry, qint64 position, RecordWriter &out)
        : entry_(entry), out_(out), position_(QByteArray::number(position))
    {
    }

    void write()
    {
        Currency excessCredit;
        for (const Line &line : entry_.lines) {
            const Currency debit = pesetas(line.debit()), credit = pesetas(line.credit());
            record(line, debit, credit);
            excessCredit += credit - debit;
        }
        // Each line is rounded by itself, so the pesetas may not balance where the euros do.
        const int length = entry_.lines.empty() ? 0 : int(entry_.lines.front().account.size());
        if (excessCredit > 0)
            record({.account = QString("669").leftJustified(length, '0')}, excessCredit, 0);
        else if (excessCredit < 0)
            record({.account = QString("769").leftJustified(length, '0')}, 0, -excessCredit);
    }

private:
    void text(const QString &value, int width) { out_.leftAligned(fieldText(value, width), width); }
    void blanks(int width) { out_.leftAligned({}, width); }
    void amount(Currency value) { number(FormatAmount(value, '.'), AmountWidth); }
    void rate(double value) { number(formatRate(value, '.'), RateWidth); }

    void number(const QByteArray &digits, int width)
    {
        if (digits.size() > width)
            throw Error(FormatText(TooWide, QString::fromLatin1(digits), entry_.number));
        out_.rightAligned(digits, width);
    }

    /// The last ones tell two documents apart.
    static QByteArray digitsOf(const QString &document)
    {
        return TrailingDigits(document).right(DigitsWidth).toLatin1();
    }

    /// Of a tax that is given back, the side of the line tells it, as in a credit note.
    static Currency baseOf(const Line &line, const TRecapTVALigne &item)
    {
        const Currency base = line.role == Line::CarriageVat
                                  ? item.carriageBase
                                  : item.base - item.depositBase - item.carriageBase;
        return line.amount.isZero() ? base : base.abs();
    }

    void record(const Line &line, Currency pesetaDebit, Currency pesetaCredit)
    {
        static const TRecapTVALigne noTax;
        const TRecapTVALigne *found = line.isTax() ? entry_.recap.FindByCode(line.vatCode) : nullptr;
        const TRecapTVALigne &tax = found ? *found : noTax;
        const Currency base = baseOf(line, tax);

        number(position_, 6);
        out_.leftAligned(date_, DateWidth);
        text(line.account, AccountWidth);
        text(line.isTax() ? entry_.partyNumber : QString(), AccountWidth);
        amount(pesetaDebit);
        text(line.label, 25);
        amount(pesetaCredit);
        out_.rightAligned(documentDigits_, DigitsWidth);
        amount(pesetas(base));
        rate(line.isSurcharge ? 0 : tax.rate);
        rate(line.isSurcharge || tax.surcharge <= 0 ? 0 : tax.surchargeRate);
        text(entry_.number, 10);
        blanks(10);
        out_ << "     0"
             << "0"
             << "     0" << NoAmount << NoAmount << NoAmount << " ";
        out_ << (isCorrection() ? "R" : "A");
        blanks(9);
        out_ << NoAmount << "2";
        amount(line.debit());
        amount(line.credit());
        amount(base);
        out_ << "F"
             << "         0";
        if (line.role == Line::Vat && isCorrection())
            correction(line.vatCode, tax);
        else
            blanks(CorrectionWidth);
        out_.endRecord();
    }

    bool isCorrection() const { return !entry_.correctedNumber.isEmpty(); }

    void correction(int vatCode, const TRecapTVALigne &now)
    {
        const TRecapTVALigne *before = entry_.correctedRecap.FindByCode(vatCode);
        out_ << "A";
        out_.rightAligned(digitsOf(entry_.correctedNumber), DigitsWidth);
        amount(before ? pesetas(before->base - before->depositBase) : Currency());
        amount(pesetas(now.base - now.depositBase));
        out_ << "T";
        out_.leftAligned(FormatDate(entry_.correctedDate, DatePattern::Compact), DateWidth);
    }

    static constexpr char NoAmount[] = "            0.00";

    const TEcritureCpta &entry_;
    RecordWriter &out_;
    const QByteArray position_;
    const QByteArray date_ = FormatDate(entry_.date, DatePattern::Compact);
    const QByteArray documentDigits_ = digitsOf(entry_.number);
};

void writeJournal(const TComptaInfo &ledger, RecordWriter &out)
{
    qint64 position = 0;
    for (const TEcritureCpta &entry : ledger.Entries())
        JournalEntry(entry, ++position, out).write();
}

char typeLetter(const TCompte &account)
{
    // By `LineSide`, then by `VatRegime`.
    constexpr const char *Letters[] = {"     ", " GNEX", " OCIJ"};
    return Letters[int(account.lineSide)][int(account.regime)];
}

void writeAccounts(const TComptaInfo &ledger, RecordWriter &out)
{
    const auto text = [&](const QString &value, int width) {
        out.leftAligned(fieldText(value, width), width);
    };
    for (const TCompte *account : ledger.Accounts.listed()) {
        text(account->number, AccountWidth);
        text(account->name, 40);
        text(account->taxId, 15);
        text(account->address, 35);
        text(account->city, 25);
        text(account->province, 20);
        text(account->postCode, 5);
        out << "      "
            << "FF" << QByteArray(1, typeLetter(*account));
        out.endRecord();
    }
}

} // namespace

QString TComptaFileFormatSP::GetName() const
{
    return LoadText(FormatName);
}

QList<TComptaFileFormat::File> TComptaFileFormatSP::files() const
{
    return {{nullptr, writeJournal}, {"XSubCta.txt", writeAccounts}};
}

} // namespace accounting
