// How periodic invoices are billed.

#include "documents/periodic/PeriodicInvoice.h"

#include "documents/trade/Chronology.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/FormerRates.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId InvoiceFailed{12129};
constexpr TextId NextDateStuck{24301};
constexpr TextId ModelUnreadable{24302};
constexpr TextId Generating{24303};

QList<int> keysOfDueRules(const GenerationRequest &request)
{
    QString from = request.customerFrom.toUpper(), to = request.customerTo.toUpper();
    if (!from.isEmpty() && !to.isEmpty() && from.compare(to, Qt::CaseInsensitive) > 0)
        from.swap(to);

    QString sql = "SELECT fpID FROM FactPerio LEFT JOIN PceVenEnt ON veID=fpveID WHERE fpDateSuiv<?";
    QVariantList values{toValue(request.upTo.addDays(1))};
    for (const auto &[comparison, code] : {std::pair(">=", from), std::pair("<=", to)}) {
        if (!code.isEmpty()) {
            sql += QString(" AND veTiersID%1?").arg(comparison);
            values << code;
        }
    }
    QList<int> keys;
    for (const QVariantList &row : GetAppDatabase().rows(sql + " ORDER BY fpID", values))
        keys << valueAs<int>(row.first());
    return keys;
}

QString vatNoticeOf(const QStringList &atNewRates, const QStringList &withoutRate)
{
    QStringList notices;
    if (!atNewRates.isEmpty())
        notices << Format(tr("Les taux de TVA ont changé depuis leur modèle. Ont les taux actuels : %s."),
                          atNewRates.join(", "));
    if (!withoutRate.isEmpty())
        notices << Format(tr("Gardent la TVA de leur modèle, car son code n'a plus de taux : %s."),
                          withoutRate.join(", "));
    return notices.join('\n');
}

} // namespace

bool TVyFactPerio::isDueBy(QDate date) const
{
    const QDate next = nextDate(), end = dateOf("fpDateFin");
    return next.isValid() && next <= date && (!end.isValid() || next <= end);
}

/// What `step` throws is told as the reason why the invoice of the present next date failed.
bool TVyFactPerio::billingSucceeds(const std::function<void()> &step)
{
    const QDate due = nextDate().isValid() ? nextDate() : dateOf("fpDatePrec");
    try {
        step();
        return true;
    } catch (const Error &error) {
        showError(FormatText(InvoiceFailed, field("fldveNumero").GetAsString(), formatDate(due)) + "\n\n" +
                  error.message());
        return false;
    }
}

int TVyFactPerio::saveInvoice(bool rereadCustomer)
{
    const auto invoice = TVyPceAchVte::CopyPce({.sourceKey = field("fpveID").Value(),
                                                .sourceType = modelType(),
                                                .targetType = DocType::SalesInvoice,
                                                .date = DateToday ? today() : nextDate(),
                                                .party = field("fldveTiersID").GetAsString(),
                                                .rereadParty = rereadCustomer,
                                                .clearDeposits = true,
                                                .silent = true});
    if (!invoice)
        throw Error(GetDatabase().lastFailed() ? GetDatabase().LastErrorText() : LoadText(ModelUnreadable));
    const FormerRates former = formerRatesOf(*invoice);
    invoice->ApplyTVARates(former.codes, false, true);
    require(invoice->Post(), *invoice);
    if (!former.codes.isEmpty())
        atNewRates_ << invoice->pe().Numero.text();
    if (!former.emptiedCodes.isEmpty())
        withoutRate_ << invoice->pe().Numero.text();
    return invoice->key();
}

bool TVyFactPerio::GenerateOne(bool rereadCustomer, QList<int> &keys)
{
    const QDate due = nextDate();
    return due.isValid() && billingSucceeds([&] {
               const int key = saveInvoice(rereadCustomer);
               field("fpDatePrec").SetAsDate(due);
               ComputeNextDate();
               if (nextDate().isValid() && nextDate() <= due)
                   throw Error(LoadText(NextDateStuck));
               keys << key;
           });
}

bool TVyFactPerio::GenerateUpTo(bool rereadCustomer, QList<int> &keys, QDate date)
{
    bool succeeded = nextDate().isValid();
    while (succeeded && isDueBy(date))
        succeeded = (!keepGoing_ || keepGoing_()) && GenerateOne(rereadCustomer, keys);
    return succeeded;
}

bool TVyFactPerio::billStoredRule(int key, const GenerationRequest &request, QList<int> &keys)
{
    SetKeyValue(key);
    const bool exists = Refresh();
    if (!exists && GetDatabase().lastFailed())
        throw Error(GetDatabase().LastErrorText());
    // Before the lock was granted, a colleague may have billed it or deleted it.
    if (!exists || !isDueBy(request.upTo) || !Edit())
        return true;
    return GenerateUpTo(request.rereadCustomer, keys, request.upTo) &&
           billingSucceeds([this] { require(Post(), *this); });
}

bool TVyFactPerio::billLockedRules(const QList<int> &rules, const GenerationRequest &request,
                                   QList<int> &keys, QString *vatNotice)
{
    const auto rule = create<TVyFactPerio>();
    rule->setOption(ooLockRecord, false);
    rule->setOption(ooCheckEditCount, false);
    rule->DateToday = request.datedToday;

    ChronologyWarnings warnings;
    const ProgressScope progress;
    Progress state{.text = LoadText(Generating), .maximum = rules.size(), .canCancel = true};
    rule->keepGoing_ = [&] { return progress.show(state); };

    QList<int> made;
    Transaction transaction(GetDatabase().GetConnection());
    for (const int key : rules) {
        if (!rule->billStoredRule(key, request, made))
            return false;
        ++state.position;
    }
    transaction.commit();
    keys = made;
    if (vatNotice)
        *vatNotice = vatNoticeOf(rule->atNewRates_, rule->withoutRate_);
    warnings.show();
    return true;
}

bool TVyFactPerio::GenerateInvoices(const GenerationRequest &request, QList<int> &keys, QString *vatNotice)
{
    keys.clear();
    // Its messages wait until the progress has gone and the locks are free.
    const Uninterrupted quiet;
    bool succeeded = false;
    guarded([&] {
        const QList<int> rules = keysOfDueRules(request);
        LockGroup locks("FactPerio", "fpID");
        if (locks.lock(rules))
            succeeded = rules.isEmpty() || billLockedRules(rules, request, keys, vatNotice);
        else
            succeeded = !GetDatabase().lastFailed();
    });
    return succeeded;
}
