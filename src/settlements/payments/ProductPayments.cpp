#include "settlements/payments/ProductPayments.h"

#include "business/SharedTexts.h"
#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "settlements/due_dates/PaymentTerms.h"

namespace {

constexpr TextId AskDeletePayments{12272};
constexpr TextId AskTransmitted{12273};
constexpr TextId AskOpen{12274};
constexpr TextId AskReturned{12275};

constexpr int UsualAccountLength = 15;
constexpr int DaysToRefuse = 7; ///< after the charge, for a bank that refuses or returns a whole remittance

/// What a command of the due-date list does with a due date in one state.
struct Transition {
    QLatin1String command;
    QLatin1String from;
    TextId question;
    const char *to;
};

const QLatin1String Open(DueState::Open), Transmitted(DueState::Transmitted), Returned(DueState::Returned);

// clang-format off
const Transition Transitions[] = {
    {Returned,    Transmitted, AskReturned,    DueState::Returned},
    {Returned,    Open,        AskReturned,    DueState::Returned},
    {Returned,    Returned,    AskOpen,        DueState::Open},
    {Transmitted, Transmitted, AskOpen,        DueState::Open},
    {Transmitted, Open,        AskTransmitted, DueState::Transmitted},
    {Transmitted, Returned,    AskOpen,        DueState::Open},
};
// clang-format on

bool agrees(TextId question)
{
    return ask({.text = LoadText(question),
                .kind = MessageKind::Warning,
                .buttons = Answer::Yes | Answer::No,
                .title = LoadText(Text::InformationTitle)}) == Answer::Yes;
}

QList<int> paymentsOf(const QList<int> &dueDates)
{
    if (dueDates.isEmpty())
        return {};
    QList<int> payments;
    const QString sql = "SELECT rgID FROM Reglement WHERE rgID IN (SELECT egrgID FROM EchReg WHERE " +
                        SQLKeyIn("egehID", dueDates) + ')';
    for (Rows row = GetAppDatabase().query(sql); row.next();)
        payments << int(row.integer(0));
    return payments;
}

/// Joins to a due date what its customer has paid that is allocated to nothing.
constexpr char UnallocatedPayments[] =
    "PceVenEnt ON veID=ehIDDoc INNER JOIN Reglement ON rgType='C' AND rgTiersID=veTiersID AND "
    "NOT EXISTS (SELECT 1 FROM EchReg WHERE egrgID=rgID)";

/// The payment of the last debit of each due date, if it is still there: mostly the file of its remittance
/// has entered it. Its means, bank, date and amount can't be changed, and it came after what the customer had
/// paid otherwise. A correction of the invoice takes its allocation away. `ofFile`: none that was typed
/// since.
QList<int> paymentsOfDebits(const QList<int> &dueDates, bool ofFile)
{
    const QString asOldAsFile = " AND rgCreaDate<=ecModiDate";
    QList<int> payments;
    for (const int dueDate : dueDates) {
        const auto find = [&](const QString &joined, const QString &condition) {
            return GetAppDatabase().value(
                "SELECT MAX(rgID) FROM EchCSB INNER JOIN CSB19 ON csID=eccsID INNER JOIN Echeance ON "
                "ehID=ecehID INNER JOIN " +
                    joined +
                    " WHERE ecID=(SELECT MAX(ecID) FROM EchCSB WHERE ecehID=?) AND rgTypeReg=? AND "
                    "rgbqID=csbqID AND rgDate>=csDate AND rgMontant=COALESCE(ecMontant,ehMontant)" +
                    condition,
                {dueDate, QString(Means::Receipt)});
        };
        QVariant payment =
            find("EchReg ON egehID=ecehID INNER JOIN Reglement ON rgID=egrgID", ofFile ? asOldAsFile : "");
        if (isNothing(payment)) {
            const QString others = payments.isEmpty() ? "" : " AND NOT " + SQLKeyIn("rgID", payments);
            payment = find(UnallocatedPayments, asOldAsFile + others);
        }
        if (!isNothing(payment))
            payments << valueAs<int>(payment);
    }
    return payments;
}

QDate lastDateOf(const QList<int> &payments)
{
    return valueAs<QDate>(
        GetAppDatabase().value("SELECT MAX(rgDate) FROM Reglement WHERE " + SQLKeyIn("rgID", payments)));
}

/// Names each payment with its date and amount. False without asking when there is none.
bool agreesToDelete(const QList<int> &payments, const QString &question, Answer proposed)
{
    if (payments.isEmpty())
        return false;
    const QString sql = "SELECT rgDate,rgTiersID,rgMontant,rgTrans FROM Reglement WHERE " +
                        SQLKeyIn("rgID", payments) + " ORDER BY rgDate,rgID";
    QStringList lines;
    for (Rows row = GetAppDatabase().query(sql); row.next();) {
        lines << Format("%s  %s  %n %s", formatDate(row.dateTime(0).date()), row.text(1), row.money(2),
                        GetAppParamsVy().GetCurrencySymbol());
        if (row.boolean(3))
            lines.last() += ' ' + ::tr("(transféré en comptabilité)");
    }
    return confirm(question + "\n\n" + lines.join('\n'), proposed);
}

} // namespace

// Schedules

int TVyEcheancier::GetMontantDecimals() const
{
    return GetAppParamsVy().GetMoneyDecimals();
}

QString TVyEcheancier::GetCurrencySymbol() const
{
    return GetAppParamsVy().GetCurrencySymbol();
}

std::unique_ptr<TModeReg> TVyEcheancierClient::createModeReg() const
{
    return create<TVyModeReg>();
}

std::unique_ptr<TModeReg> TVyEcheancierFournisseur::createModeReg() const
{
    return create<TVyModeRegFrn>();
}

// Payments

bool TVyReglement::CanUnlockTransferred() const
{
    return GetAppParamsVy().isOn("cpUnlockDocTransfCpta");
}

QString TVyReglement::GetCurrencySymbol() const
{
    return GetAppParamsVy().GetCurrencySymbol();
}

TVyReglement::BanqueInfo TVyReglement::GetBanqueInfo() const
{
    Rows row = GetDatabase().query("SELECT bqCompte,bqJournal,bqNom FROM Banque WHERE bqID=?",
                                   {field("rgbqID").Value()});
    return row.next() ? BanqueInfo{row.text(0), row.text(1), row.text(2)} : BanqueInfo();
}

QString TVyReglement::GetDocJournal(int documentKind)
{
    return documentKind == DocType::SalesInvoice ? GetAppParamsVy().text("cpJrlVte") : QString();
}

int TVyReglement::GetAccountLength()
{
    return GetAppParamsVy().integer("cpLenCpTiers", UsualAccountLength);
}

bool TVyReglement::AccountsLocked()
{
    return !GetAppParamsVy().isOn("soModifCpte");
}

bool TVyReglementClient::IsInRemise() const
{
    const QString sql = "SELECT COUNT(*) FROM EchReg INNER JOIN EchCSB ON ecehID=egehID WHERE egrgID=?";
    return valueAs<int>(GetDatabase().value(sql, {GetKeyValue()})) > 0;
}

std::unique_ptr<TEcheancier> TVyReglementClient::createEcheancier(const QString &tiersID) const
{
    return std::make_unique<TVyEcheancierClient>(tiersID);
}

std::unique_ptr<TEcheancier> TVyReglementFournisseur::createEcheancier(const QString &tiersID) const
{
    return std::make_unique<TVyEcheancierFournisseur>(tiersID);
}

// The states of a customer's due date

bool TObjEcheanceVyClient::HasAllocations() const
{
    return valueAs<int>(GetDatabase().value("SELECT COUNT(*) FROM EchReg WHERE egehID=?", {GetKeyValue()})) >
           0;
}

bool TObjEcheanceVyClient::DeleteReglements(const QList<int> &among)
{
    QList<int> payments = paymentsOf({valueAs<int>(GetKeyValue())});
    const QString sql =
        QString("SELECT rgID FROM Echeance INNER JOIN ") + UnallocatedPayments + " WHERE ehID=?";
    for (const QVariantList &row : GetDatabase().rows(sql, {GetKeyValue()}))
        payments << valueAs<int>(row.first());
    payments.removeIf([&](int key) { return !among.contains(key); });
    return deletePayments(payments);
}

bool TObjEcheanceVyClient::deletePayments(const QList<int> &payments)
{
    return transact([&] {
        for (const int key : payments) {
            const auto payment = create<TVyReglementClient>();
            payment->NoTiersLock = payment->NoEcheanceLock = true;
            payment->SetKeyValue(key);
            if (!payment->Delete()) {
                GetErrors().append(payment->GetErrors());
                return false;
            }
        }
        return true;
    });
}

QList<int> TObjEcheanceVyClient::paymentsToDelete(const QList<int> &dueDates, const QString &questionOfAll,
                                                  bool returned, bool silent)
{
    QList<int> payments = paymentsOfDebits(dueDates, !returned);
    QString question = questionOfAll;
    Answer proposed = Answer::No;
    if (payments.isEmpty()) {
        payments = paymentsOf(dueDates);
    } else {
        question =
            dueDates.size() == 1
                ? ::tr("Ce règlement est celui du prélèvement. Voulez-vous le supprimer, pour que son "
                       "montant soit de nouveau dû ? Les autres règlements restent.")
                : ::tr("Ces règlements sont ceux des prélèvements. Voulez-vous les supprimer, pour que "
                       "leurs montants soient de nouveau dus ? Les autres règlements restent.");
        // Whoever deletes a remittance still later only tidies up, and has been paid.
        if (returned || lastDateOf(payments).addDays(DaysToRefuse) >= today())
            proposed = Answer::Yes;
    }
    return silent || agreesToDelete(payments, question, proposed) ? payments : QList<int>();
}

bool TObjEcheanceVyClient::SwitchToR(int ehID)
{
    return switchState(ehID, DueState::Returned);
}

bool TObjEcheanceVyClient::SwitchToT(int ehID)
{
    return switchState(ehID, DueState::Transmitted);
}

bool TObjEcheanceVyClient::switchState(int ehID, const char *command)
{
    const auto due = create<TObjEcheanceVyClient>();
    due->SetKeyValue(ehID);
    // Locked first, so that the user's answers still hold when they are acted on.
    if (!due->Refresh() || !due->Edit())
        return false;
    TAppObjField &state = due->field("ehEtat");
    const auto transition = std::ranges::find_if(Transitions, [&](const Transition &each) {
        return each.command == QLatin1String(command) && each.from == state.GetAsString();
    });
    if (transition == std::end(Transitions) || !agrees(transition->question))
        return true;
    const QList<int> payments = transition->from == Transmitted
                                    ? paymentsToDelete({ehID}, LoadText(AskDeletePayments), true)
                                    : QList<int>();

    state.SetAsString(transition->to);
    if (due->transact([&] { return due->deletePayments(payments) && due->Post(); }))
        return true;
    if (due->GetErrorCount() > 0)
        due->ShowErrors();
    return false;
}
