#include "accounting/formats/ExportFormats.h"
#include "business/company/Parameters.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/VersionInfo.h"

namespace accounting {

namespace {

using Line = TEcritureLigne;

constexpr TextId FormatName{3761};

constexpr int AccountWidth = 15;
constexpr int NumberWidth = 15;

enum class Role : char { ThirdParty = '1', Vat, Surcharge, Withholding, Other, WithDueDates };

QByteArray text(const QString &value, int width)
{
    return fieldText(value, width).replace(',', '.');
}

QByteArray quoted(const QString &value, int width)
{
    return '"' + text(value, width) + '"';
}

QByteArray amount(Currency value)
{
    return FormatAmount(value, '.');
}

QByteArray date(QDate value)
{
    return FormatDate(value, DatePattern::Iso);
}

void fields(RecordWriter &out, std::initializer_list<QByteArrayView> values)
{
    out.separated(values, '\t', true);
}

const char *kindOf(const TEcritureCpta &entry)
{
    switch (entry.type) {
    case EntryType::CustomerPayment: return "1";
    case EntryType::SupplierPayment: return "2";
    case EntryType::Sale: return entry.isCorrective ? "5" : "3";
    case EntryType::Purchase: break;
    }
    return entry.isCorrective ? "6" : "4";
}

const char *regimeOf(const TEcritureCpta &entry)
{
    return std::array{"", "1", "2", "3", "4"}[size_t(entry.regime)];
}

Role roleOf(const TEcritureCpta &entry, const Line &line, const BookingRules &rules)
{
    if (entry.isPayment() || line.account == rules.deposits)
        return Role::Other;
    if (&line == &entry.lines.front())
        return Role::ThirdParty;
    if (line.account == rules.sales.withholding || line.account == rules.purchases.withholding)
        return Role::Withholding;
    if (line.isTax())
        return line.isSurcharge ? Role::Surcharge : Role::Vat;
    return line.dueDates.isEmpty() ? Role::Other : Role::WithDueDates;
}

struct TaxBasis {
    Currency base = {};
    double rate = 0;
};

TaxBasis basisOf(const TEcritureCpta &entry, const Line &line)
{
    const TRecapTVALigne *item = entry.recap.FindByCode(line.vatCode);
    if (!item)
        return {};
    const double rate = line.isSurcharge ? item->surchargeRate : item->rate;
    if (line.role == Line::CarriageVat)
        return {item->carriageBase, rate};
    // The carriage may be booked apart, and then the line has only its share of the base.
    const Currency base = line.isSurcharge ? item->base : item->base - item->depositBase;
    const Currency tax = line.isSurcharge ? item->surcharge : item->vat - item->depositVat;
    return {tax.isZero() ? base : base.share(line.amount, tax, 2), rate};
}

void writeDocumentFields(const TEcritureCpta &entry, const Line &first, RecordWriter &out)
{
    Currency base = -entry.depositsBase;
    for (const TRecapTVALigne &item : entry.recap)
        base += item.base;
    const bool hasOperationDate =
        entry.type == EntryType::Purchase && first.role != Line::Vat && first.role != Line::Article;
    fields(out, {amount(base), "", date(hasOperationDate ? entry.deliveryDate : QDate()),
                 date(entry.correctedDate), text(entry.correctedNumber, NumberWidth)});
}

/// From the role to the end of the record.
void writeRole(const TEcritureCpta &entry, const Line &line, Role role, RecordWriter &out)
{
    fields(out, {QByteArray(1, char(role))});
    if (role == Role::Vat || role == Role::Surcharge) {
        const TaxBasis basis = basisOf(entry, line);
        fields(out, {amount(basis.base), formatRate(basis.rate, '.'), "", "", ""});
        return;
    }
    if (role == Role::ThirdParty)
        writeDocumentFields(entry, line, out);
    else
        fields(out, {"", "", "", "", ""});
    for (const TCptaEcheance &due : line.dueDates)
        out << date(due.date) << ";" << amount(due.amount) << ";" << text(due.means, 3) << "|";
}

void writeHeader(RecordWriter &out)
{
    const FileVersion version = TVersionInfo().GetFileVersion();
    out << QString("# App=%1;AppVersion=%2.%3;FileVersion=2")
               .arg(GetAppParams().GetProductCode().remove("###"))
               .arg(version.major)
               .arg(version.minor)
               .toLatin1();
    out.endRecord();
}

void writeEntries(const TComptaInfo &ledger, RecordWriter &out)
{
    writeHeader(out);
    const QByteArray currency = ledger.Rules.currencyCode.toLatin1();
    qint64 count = 0;
    for (const TEcritureCpta &entry : ledger.Entries()) {
        const QByteArray day = date(entry.date), journal = text(entry.journal, 4),
                         document = quoted(entry.number, NumberWidth);
        for (const Line &line : entry.lines) {
            fields(out,
                   {QByteArray::number(++count), day, journal, text(line.account, AccountWidth),
                    quoted(line.label, 60), document, amount(line.amount),
                    line.sense == Sense::Credit ? "1" : "0", amount(line.debit()), amount(line.credit())});
            if (!currency.isEmpty())
                fields(out, {currency});
            fields(out, {kindOf(entry), regimeOf(entry)});
            writeRole(entry, line, roleOf(entry, line, ledger.Rules), out);
            out.endRecord();
        }
    }
}

void writeAccounts(const TComptaInfo &ledger, RecordWriter &out)
{
    const TCompte nobody;
    for (const TCompte *account : ledger.Accounts.listed()) {
        const bool isBank = account->kind == AccountKind::Bank;
        const bool isShared = account->isOfThirdParty() && account->name == SharedAccountName;
        const TCompte &owner = isShared ? nobody : *account;
        fields(out,
               {text(account->number, AccountWidth), text(isBank ? account->ownerKey : account->name, 60),
                text(account->exportName, 40), text(owner.address, 100), text(owner.postCode, 9),
                text(owner.city, 30), text(owner.province, 50), text(owner.countryCode, 3),
                text(owner.country, 35), text(owner.contact, 35), text(owner.phone, 20), text(owner.fax, 20),
                text(owner.taxIdKind == u"1" ? owner.taxId : owner.secondTaxId, 9),
                text(isBank ? QString() : owner.taxIdKind, 1)});
        out << (account->bearsSurcharge ? "1" : "0");
        out.endRecord();
    }
}

} // namespace

QString TComptaFileFormatLibrato::GetName() const
{
    return LoadText(FormatName);
}

QList<TComptaFileFormat::File> TComptaFileFormatLibrato::files() const
{
    return {{nullptr, writeEntries}, {"Comptes.txt", writeAccounts}};
}

} // namespace accounting
