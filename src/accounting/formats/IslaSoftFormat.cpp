#include "accounting/formats/ExportFormats.h"
#include "foundation/installation/NumberedTexts.h"

namespace accounting {

namespace {

constexpr TextId FormatName{3037};

constexpr char Separator = ';';
constexpr int AccountWidth = 14;

QByteArray text(const QString &value, int width)
{
    return fieldText(value, width).replace(Separator, ' ');
}

QByteArray amount(Currency value)
{
    return FormatAmount(value, ',');
}

QByteArray date(QDate value)
{
    return FormatDate(value, DatePattern::Short);
}

void record(RecordWriter &out, std::initializer_list<QByteArrayView> fields)
{
    out.separated(fields, Separator, false);
    out.endRecord();
}

void writeEntries(const TComptaInfo &ledger, RecordWriter &out)
{
    qint64 position = 0;
    for (const TEcritureCpta &entry : ledger.Entries()) {
        const QByteArray day = date(entry.date), document = text(entry.number, 20),
                         journal = text(entry.journal, 1), number = QByteArray::number(++position);
        for (const TEcritureLigne &line : entry.lines)
            record(out, {day, text(line.account, AccountWidth), document, "", journal, number,
                         text(line.label, 50), line.sense == Sense::Debit ? "1" : "2",
                         amount(line.debit() - line.credit()), "", "", "", "", "", "1"});
    }
}

void writeDueDates(const TComptaInfo &ledger, RecordWriter &out)
{
    for (const TEcritureCpta &entry : ledger.Entries()) {
        for (const TEcritureLigne &line : entry.lines) {
            for (const TCptaEcheance &due : line.dueDates)
                record(out, {date(due.date), text(line.account, AccountWidth), "",
                             entry.type == EntryType::Sale ? "02" : "01", text(entry.number, 50),
                             amount(due.amount), "", "", "-1"});
        }
    }
}

void writeAccounts(const TComptaInfo &ledger, RecordWriter &out)
{
    for (const TCompte *account : ledger.Accounts.listed())
        record(out, {text(account->number, AccountWidth), text(account->name, 50), "0"});
}

/// What deposits have charged stands in their own records, and no field but its sign tells a credit note from
/// an invoice: so the register adds up to the accounts of VAT.
void writeVatRegister(const TComptaInfo &ledger, RecordWriter &out)
{
    const TCompte nobody;
    for (const TEcritureCpta &entry : ledger.Entries()) {
        const TCompte &party = entry.partyAccount ? *entry.partyAccount : nobody;
        const int sign = entry.isCredit ? -1 : 1;
        for (const TRecapTVALigne &item : entry.recap) {
            const Currency base = (item.base - item.depositBase) * sign;
            const Currency vat = (item.vat - item.depositVat) * sign;
            const Currency surcharge = item.surcharge * sign;
            record(out,
                   {text(entry.partyNumber, AccountWidth), text(party.exportName, 50), text(party.taxId, 15),
                    text(entry.number, 20), amount(base), "", "", "-2", text(item.account, AccountWidth),
                    entry.type == EntryType::Sale ? "R" : "S", date(entry.date), "",
                    formatRate(item.rate, ','), formatRate(surcharge.isZero() ? 0 : item.surchargeRate, ','),
                    amount(base + vat + surcharge), amount(vat), amount(surcharge)});
        }
    }
}

} // namespace

QString TComptaFileFormatIslaSoft::GetName() const
{
    return LoadText(FormatName);
}

QList<TComptaFileFormat::File> TComptaFileFormatIslaSoft::files() const
{
    return {{nullptr, writeEntries},
            {"EFECT01.CSV", writeDueDates},
            {"PLANC01.CSV", writeAccounts},
            {"IVA0101.CSV", writeVatRegister}};
}

} // namespace accounting
