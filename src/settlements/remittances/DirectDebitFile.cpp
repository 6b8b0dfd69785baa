#include "settlements/remittances/DirectDebitFile.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "settlements/remittances/RemittanceEntries.h"

#include <QDir>
#include <QRegularExpression>

namespace {

constexpr TextId WrongCustomerAccount{3498};
constexpr TextId WrongOwnAccount{3499};
constexpr TextId ChecksTitle{3500};
constexpr TextId FailureTitle{3501};
constexpr TextId NothingToDebit{3502};
constexpr TextId FileWritten{3503};
constexpr TextId WrongTaxNumber{3504};
constexpr TextId NothingWritten{3505};

constexpr int RecordLength = 162;

/// One line of the file. Positions count from 1, as in the banks' tables; what isn't set is blank.
class Record {
public:
    /// Every record begins with its code and whose it is.
    Record(const QString &code, const QString &taxNumber, const QString &suffix)
    {
        left(1, 4, code);
        put(5, bytesOf(taxNumber.trimmed()).rightJustified(9, ' ', true).replace(' ', '0'));
        right(14, 3, suffix);
    }

    Record &left(int position, int width, const QString &text)
    {
        return put(position, bytesOf(text).leftJustified(width, ' ', true));
    }
    Record &right(int position, int width, const QString &text)
    {
        return put(position, bytesOf(text).rightJustified(width, ' ', true));
    }
    /// Only a to z become capitals.
    Record &name(int position, const QString &text)
    {
        return put(position, bytesOf(text).toUpper().leftJustified(40, ' ', true));
    }
    Record &date(int position, QDate date) { return left(position, 6, date.toString("ddMMyy")); }
    /// A number is never cut: the bank would read another one.
    Record &number(int position, int width, qint64 value)
    {
        const QByteArray digits = QByteArray::number(value);
        if (value < 0 || digits.size() > width)
            throw Error(::tr("Un montant ou un total est négatif ou trop grand pour le fichier de remise."));
        return put(position, digits.rightJustified(width, '0'));
    }
    Record &cents(int position, Currency amount)
    {
        return number(position, 10, amount.raw() / (Currency::Scale / 100));
    }

    QByteArray line() const { return bytes_ + "\r\n"; }

private:
    /// A line break in a name would begin a record of its own.
    static QByteArray bytesOf(const QString &text)
    {
        QByteArray bytes = encode(text, CodePage::Windows1252);
        std::ranges::replace_if(
            bytes, [](uchar byte) { return byte < ' '; }, ' ');
        return bytes;
    }
    Record &put(int position, const QByteArray &field)
    {
        CHECK_INVARIANT(position - 1 + field.size() <= RecordLength);
        bytes_.replace(position - 1, field.size(), field);
        return *this;
    }

    QByteArray bytes_{RecordLength, ' '};
};

void normaliseCode(QString &code, int digits)
{
    code = QString::number(code.toULongLong()).rightJustified(digits, '0');
}

/// Bank, office, control digits and account in twenty digits; empty when they aren't a Spanish account.
template <class Holder>
QString accountOf(const Holder &holder)
{
    static const QRegularExpression complete("\\A[0-9]{4} [0-9]{4} [0-9]{2} [0-9]{10}\\z");
    const BankAccount parts{.bank = holder.Bank.trimmed(),
                            .office = holder.Office.trimmed(),
                            .account = holder.Account.trimmed(),
                            .key = holder.Key.trimmed()};
    const QStringList inOrder{parts.bank, parts.office, parts.key, parts.account};
    const bool valid = complete.match(inOrder.join(' ')).hasMatch() &&
                       TRIBHelper::CheckRIB("ES", parts) == TRIBHelper::Valid;
    return valid ? inOrder.join(QString()) : QString();
}

QByteArray partyTotal(const TEnregTireurCSB19 &party)
{
    return Record("5880", party.NIF, party.Suffix)
        .cents(89, party.Total)
        .number(105, 10, party.Details.size())
        .number(115, 10, party.Details.size() + 2)
        .line();
}

} // namespace

TAppObjCSB19::TAppObjCSB19() : FileDate(today()), ChargeDate(today()) {}

QByteArray TAppObjCSB19::presenterHeader()
{
    normaliseCode(PresenterSuffix, 3);
    normaliseCode(PresenterBank, 4);
    normaliseCode(PresenterOffice, 4);
    if (PresenterNIF.trimmed().isEmpty() ||
        TTVAHelper::CheckNumTVA("ES", PresenterNIF, true) != TTVAHelper::Valid)
        errors_.AddError(LoadText(WrongTaxNumber), ekWarning);
    return Record("5180", PresenterNIF, PresenterSuffix)
        .date(17, FileDate)
        .name(29, PresenterName)
        .right(89, 4, PresenterBank)
        .right(93, 4, PresenterOffice)
        .line();
}

QByteArray TAppObjCSB19::partyHeader(TEnregTireurCSB19 &party, int position)
{
    normaliseCode(party.Suffix, 3);
    normaliseCode(party.Bank, 4);
    normaliseCode(party.Office, 4);
    const QString account = accountOf(party);
    if (account.isEmpty())
        errors_.AddError(FormatText(WrongOwnAccount, BankName));
    return Record("5380", party.NIF, party.Suffix)
        .date(17, FileDate)
        .date(23, ChargeDate)
        .name(29, party.Name)
        .left(69, 20, account)
        .number(97, 2, position)
        .line();
}

QByteArray TAppObjCSB19::debit(const TEnregTireurCSB19 &party, const TEnregDetailCSB19 &detail)
{
    const QString account = accountOf(detail);
    if (account.isEmpty()) {
        const QString message = FormatText(WrongCustomerAccount, detail.Name, detail.Reference);
        // The debits of one customer follow each other.
        if (errors_.isEmpty() || errors_.last().Description != message)
            errors_.AddError(message);
    }
    return Record("5680", party.NIF, party.Suffix)
        .left(17, 12, detail.Reference)
        .name(29, detail.Name)
        .left(69, 20, account)
        .cents(89, detail.Amount)
        .left(115, 40, detail.Concept)
        .line();
}

QByteArray TAppObjCSB19::generalTotal() const
{
    return Record("5980", PresenterNIF, PresenterSuffix)
        .number(69, 4, qint64(Tireurs.size()))
        .cents(89, TotalAmount)
        .number(105, 10, DebitCount)
        .number(115, 10, RecordCount)
        .line();
}

QByteArray TAppObjCSB19::records()
{
    TotalAmount = 0;
    DebitCount = 0;
    QByteArray content = presenterHeader();
    int position = 0;
    for (TEnregTireurCSB19 &party : Tireurs) {
        party.Total = 0;
        content += partyHeader(party, ++position);
        for (const TEnregDetailCSB19 &detail : std::as_const(party.Details)) {
            content += debit(party, detail);
            party.Total += debitableAmount(detail.Amount);
        }
        content += partyTotal(party);
        TotalAmount += party.Total;
        DebitCount += int(party.Details.size());
    }
    RecordCount = 2 + 2 * position + DebitCount;
    return content + generalTotal();
}

void TAppObjCSB19::store(const QByteArray &content, const std::function<void()> &commitBooks) const
{
    // A folder that can't be made shows as a file that can't be written.
    ForceFolders(QFileInfo(FileName).absolutePath());
    AtomicFile file(FileName);
    // After a failed write, `finish` throws the reason.
    const bool complete = file.write(content) == content.size() && file.flush();
    if (!complete || !commitBooks)
        return file.finish();

    commitBooks();
    try {
        file.finish();
    } catch (const Error &error) {
        throw Error(
            error.message() + '\n' +
            ::tr("La remise est enregistrée comme transmise. Générez de nouveau son fichier : il aura "
                 "les mêmes montants, et aucun règlement ne sera créé une seconde fois."));
    }
}

bool TAppObjCSB19::Generate(const std::function<void()> &commitBooks)
{
    errors_.clear();
    try {
        const QByteArray content = records();
        if (errors_.HasErrors())
            errors_.AddError(LoadText(NothingWritten), ekInformation);
        if (!errors_.isEmpty())
            showErrorList(errors_, {.title = LoadText(ChecksTitle), .okOnly = true});
        if (errors_.HasErrors())
            return false;
        store(content, commitBooks);
    } catch (const Error &error) {
        errors_.AddError(error.message());
        showErrorList(errors_, {.title = LoadText(FailureTitle), .okOnly = true});
        return false;
    }
    showInformation(LoadText(FileWritten));
    return true;
}

bool TAppObjCSB19Vy::FillRecords(TEnregTireurCSB19 &party)
{
    try {
        const QList<RemittanceEntry> debits = readRemittanceEntries(RemiseID).debits();
        if (debits.isEmpty())
            throw Error(LoadText(NothingToDebit));
        for (const RemittanceEntry &entry : debits)
            party.AddDetail() = {.Reference = entry.customerCode,
                                 .Name = entry.customerName,
                                 .Bank = entry.account.bank,
                                 .Office = entry.account.office,
                                 .Account = entry.account.account,
                                 .Key = entry.account.key,
                                 .Amount = entry.amount,
                                 .Concept = entry.customerCode + ' ' + entry.documentNumber};
        return true;
    } catch (const Error &error) {
        GetErrors().AddError(error.message());
        showError(error.message());
        return false;
    }
}

CSB19WriterClass &GetCSB19WriterClass()
{
    static CSB19WriterClass writerClass = [] { return std::make_unique<TAppObjCSB19Vy>(); };
    return writerClass;
}
