// The writing of a remittance's file, and what it does to the books.

#include "business/company/ProductParameters.h"
#include "business/records/ReferenceRecords.h"
#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "platform/Translation.h"
#include "platform/messages/Doubts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "settlements/SharedTexts.h"
#include "settlements/TradeSide.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/payments/UnallocatedMoney.h"
#include "settlements/remittances/DirectDebitFile.h"
#include "settlements/remittances/Remittance.h"
#include "settlements/remittances/RemittanceBooks.h"
#include "settlements/remittances/RemittanceEntries.h"

#include <QDir>

namespace {

constexpr TextId CannotLoad{12161};
constexpr TextId BankWithoutSuffix{12168};

/// One writing of a remittance that is locked. It throws what the writer doesn't show itself.
class Writing {
public:
    Writing(TVyRemiseCSB19 &remittance, bool createPayments, const QString &fileName, QDate chargeDate)
        : remittance_(remittance), createPayments_(createPayments), writer_(GetCSB19WriterClass()())
    {
        writer_->FileName = fileName;
        writer_->FileDate = remittance.field("csDate").GetAsDate();
        writer_->ChargeDate = chargeDate;
        writer_->RemiseID = remittance.id();
    }

    bool run()
    {
        TEnregTireurCSB19 &company = addCompany();
        return writer_->FillRecords(company) && writer_->Generate([&] {
            GetAppDatabase().transaction([&] { enterInBooks(company.Details); });
        });
    }

private:
    QString bankID() const { return remittance_.field("csbqID").GetAsString(); }

    TEnregTireurCSB19 &addCompany()
    {
        const auto bank = create<TVyBanque>();
        bank->SetKeyValue(bankID());
        if (!bank->Refresh())
            throw Error(bank->GetErrorCount() > 0 ? bank->GetErrors().text()
                                                  : LoadText(Text::RemittanceBankRequired));
        const auto ofBank = [&](const char *name) { return bank->field(name).GetAsString(); };
        if (ofBank("bqSuffixe").isEmpty())
            throw Error(FormatText(BankWithoutSuffix, bankID(), ofBank("bqNom")));

        TEnregTireurCSB19 &company = writer_->AddTireur();
        company.NIF = writer_->PresenterNIF = TVyRemiseCSB19::GetSocieteValue("soSIRET");
        company.Name = writer_->PresenterName = TVyRemiseCSB19::GetSocieteValue("soNom");
        company.Suffix = writer_->PresenterSuffix = ofBank("bqSuffixe");
        const BankAccount account = TRIBHelper::orFromIban({.bank = ofBank("bqAgenceRIB"),
                                                            .office = ofBank("bqGuichetRIB"),
                                                            .account = ofBank("bqCpteRIB"),
                                                            .key = ofBank("bqCleRIB")},
                                                           ofBank("bqIBAN"));
        company.Bank = writer_->PresenterBank = account.bank;
        company.Office = writer_->PresenterOffice = account.office;
        company.Account = account.account;
        company.Key = account.key;
        writer_->BankName = ofBank("bqNom");
        return company;
    }

    void enterInBooks(const QList<TEnregDetailCSB19> &inFile) const
    {
        const RemittanceEntries entries = readRemittanceEntries(remittance_.id());
        const auto same = [](const RemittanceEntry &entry, const TEnregDetailCSB19 &debit) {
            return entry.customerCode == debit.Reference && entry.amount == debit.Amount;
        };
        if (!std::ranges::equal(entries.debits(), inFile, same))
            throw Error(::tr("Les échéances de la remise ont changé entre-temps. Rien n'a été enregistré : "
                             "générez de nouveau le fichier."));

        RemittanceProgress progress(entries.all.size(), !remittance_.hasOption(ooSilent));
        for (const RemittanceEntry &entry : entries.all) {
            progress.step();
            if (entry.isDebited())
                markTransmitted(entry);
            if (entries.written)
                continue;
            if (!entry.isDebited())
                letGo(entry);
            else if (createPayments_)
                pay(entry);
        }
        storeRemittanceTotal(remittance_.id());
        if (!entries.written) // what is paid from now on isn't the file's
            GetAppDatabase().execute("UPDATE EchCSB SET ecModiDate=?,ecModiUser=? WHERE eccsID=?",
                                     {now(), GetAppDatabase().GetAppUser().UserCode, remittance_.id()});
    }

    static void markTransmitted(const RemittanceEntry &entry)
    {
        // It has been in a file before, and may have been returned since.
        if (entry.amountIsKept)
            return;
        GetAppDatabase().execute("UPDATE EchCSB SET ecMontant=? WHERE ecID=?",
                                 {toValue(entry.amount), entry.linkID});
        if (entry.belongsHere && entry.state == DueState::InRemittance)
            setDueDateState(entry.dueDateID, DueState::Transmitted);
    }

    /// Left in state "S", it could never be collected again.
    static void letGo(const RemittanceEntry &entry)
    {
        deleteRemittanceLink(entry.linkID);
        if (entry.belongsHere && entry.state == DueState::InRemittance)
            setDueDateState(entry.dueDateID, DueState::Open);
    }

    void pay(const RemittanceEntry &entry) const
    {
        const auto payment = create<TVyReglementClient>();
        payment->NoTiersLock = true;
        payment->setOption(ooAutoLookups, false);
        QString reason;
        if (payment->Append()) {
            payment->field("rgTiersID").SetAsString(entry.customerCode);
            payment->field("rgDate").SetAsDate(writer_->ChargeDate);
            payment->field("rgbqID").SetAsString(bankID());
            payment->SetTypeReg(Means::Receipt);
            TEcheancier &schedule = payment->GetEcheancier();
            schedule.NoLock = schedule.Silent = true;
            const bool loaded = schedule.lastError().isEmpty();
            if (loaded && schedule.AllocateByID(entry.dueDateID, entry.amount) && payment->Post()) {
                CHECK_INVARIANT(payment->field("rgMontant").GetAsCurrency() == entry.amount);
                return;
            }
            reason = schedule.lastError();
        }
        throw Error(Format(::tr("Le règlement de la pièce %s de %s n'a pas pu être créé. Rien n'a été "
                                "enregistré."),
                           entry.documentNumber, entry.customerName) +
                    '\n' + reason + payment->GetErrors().text());
    }

    TVyRemiseCSB19 &remittance_;
    const bool createPayments_;
    const std::unique_ptr<TAppObjCSB19> writer_;
};

/// What has been paid and waits to be allocated would be debited again.
void doubtOvercharges(const RemittanceEntries &entries, QDate chargeDate, Doubts &doubts)
{
    struct Charge {
        QString name;
        Currency amount;
        QDate lastDay; ///< by which all of it is due
    };
    QMap<QString, Charge> charges;
    for (const RemittanceEntry &entry : entries.debits()) {
        Charge &charge = charges[entry.customerCode];
        charge.name = entry.customerName;
        charge.amount += entry.amount;
        charge.lastDay = std::max({charge.lastDay, entry.dueDate, chargeDate});
    }
    const QString symbol = GetAppParamsVy().GetCurrencySymbol();
    for (const auto &[code, charge] : std::as_const(charges).asKeyValueRange()) {
        const Currency owed = owedBy(salesSide(), code, charge.lastDay);
        if (charge.amount <= owed)
            continue;
        QString text = Format(::tr("%s doit %n %s, et la remise lui en prélève %n %s."), charge.name,
                              std::max(owed, Currency()), symbol, charge.amount, symbol);
        if (const QStringList waiting = unallocatedMoney(salesSide(), code); !waiting.isEmpty())
            text += '\n' + Format(::tr("À affecter d'abord : %s."), waiting.join("; "));
        doubts.add(text);
    }
}

/// In one box. A file that is written again debits nothing more.
bool confirmWriting(int remittance, const QString &fileName, QDate chargeDate)
{
    Doubts doubts;
    if (const RemittanceEntries entries = readRemittanceEntries(remittance); !entries.written)
        doubtOvercharges(entries, chargeDate, doubts);
    if (QFile::exists(fileName))
        doubts.add(Format(::tr("Le fichier « %s » existe déjà ; il contient peut-être une autre remise."),
                          QDir::toNativeSeparators(fileName)));
    return doubts.accept(::tr("Voulez-vous écrire le fichier malgré tout ?"));
}

} // namespace

bool TVyRemiseCSB19::Generate(TVyRemiseCSB19 *remittance, int remittanceID, bool createPayments,
                              const QString &fileName, QDate chargeDate, bool mustBeFirst)
{
    CHECK_INVARIANT(!GetDatabase().GetConnection().inTransaction());
    if (!chargeDate.isValid()) {
        showError(LoadText(Text::DateRequired));
        return false;
    }
    std::unique_ptr<TVyRemiseCSB19> own;
    if (!remittance) {
        own = create<TVyRemiseCSB19>();
        own->SetKeyValue(remittanceID);
        own->setOption(ooSilent, false);
        remittance = own.get();
    }
    if (remittance->State() == osInsert || !remittance->Reload()) {
        showError(LoadText(CannotLoad));
        return false;
    }
    bool written = false, confirmed = false;
    if (!guarded([&] { confirmed = confirmWriting(remittance->id(), fileName, chargeDate); }) || !confirmed)
        return false;

    remittance->SetReadOnly(false);
    guarded([&] {
        if (!remittance->Edit())
            return;
        if (mustBeFirst && readRemittanceEntries(remittance->id()).written)
            throw Error(::tr("Un autre utilisateur vient de générer le fichier de cette remise."));
        written = Writing(*remittance, createPayments, fileName, chargeDate).run();
    });
    remittance->Cancel();
    remittance->SetReadOnly(true);
    if (written && !own)
        remittance->Refresh();
    return written;
}
