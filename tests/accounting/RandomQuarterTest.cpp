// Quarters of trade that nobody has thought of, beside a ledger that knows only the law and arithmetic.
// `TARVOS_STORIES=200` tells 200 of them instead of ten.

#include "accounting/transfer/Transfer.h"
#include "business/company/DefaultRows.h"
#include "documents/trade/CreditPayments.h"
#include "documents/trade/StoredDocuments.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/Remittance.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/accounting/SalesLedger.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

#include <QRandomGenerator>
#include <QRegularExpression>

#include <list>

using namespace DocType;
using namespace sales_ledger;

namespace {

const QDate Opening(2010, 1, 1), LastDay(2010, 4, 12);
constexpr int TransferDay = 8;

QVariant money(Cents amount)
{
    return toValue(Currency::fromRaw(amount * 100));
}

Cents centsIn(Currency amount)
{
    if (amount != amount.rounded(2))
        throw Error("This isn't in whole cents: " + amount.toString());
    return amount.raw() / 100;
}

Cents centsIn(const QVariant &amount)
{
    return centsIn(valueAs<Currency>(amount));
}

QString euros(Cents amount)
{
    return Currency::fromRaw(amount * 100).toString();
}

/// A document as the shop knows it.
struct Paper : Document {
    Doc stored = {};
    QString number = {};
    bool replaced = false;      ///< by a corrective invoice, or cancelled
    Paper *cancelled = nullptr; ///< by this credit note
    bool settled = false;       ///< with what was paid for it
    bool mayHaveMore = false;   ///< of what the customer had paid ahead
    Cents paid = 0;
    Cents deducted = 0; ///< by deposits
    bool inAccounts = false;
    bool changedSince = false;

    bool isInvoice() const { return !isCredit && !depositWithVat; }
    Cents toPay() const { return total() - deducted; }
};

/// Somebody who sells, corrects, collects and hands over each month to the accountant, and both their books.
class Quarter {
public:
    explicit Quarter(int seed) : random_(seed)
    {
        shop.db().execute("PRAGMA synchronous=OFF"); // no story outlives a crash
        for (const auto &[code, rate] : VatRates.asKeyValueRange()) {
            shop.setParameter("tvTaux" + QString::number(code), rate.vat / 100.0);
            shop.setParameter("tvTauxRE" + QString::number(code), rate.surcharge / 100.0);
        }
        shop.setParameter("cpUnLockDocTransfCpta", true);
        shop.remittingBank("3");
        for (const auto &[terms, days] : {std::pair("D1", QList{30}), {"D2", {0, 30}}})
            AddPaymentTerm(shop.db(),
                           {.id = terms, .label = terms, .means = "RCB", .days = days, .rule = "NET"});
        Shop::save(*Shop::open<TVyClient>(shop.debtor("DORA")), {{"clmrID", "D1"}});
        Shop::save(*Shop::open<TVyClient>(shop.debtor("EVA")), {{"clmrID", "D2"}});
        shop.customer("GIL");
        for (const QString &customer : WithSurcharge)
            Shop::save(*Shop::open<TVyClient>(customer), {{"clRE", true}});
    }

    BookkeepingShop shop;

    /// What went wrong; the steps that led to it are printed.
    QStringList tell()
    {
        begin(Opening);
        run({"open", &Quarter::open, 1});
        for (QDate day = Opening.addDays(1); day <= LastDay && wrong_.isEmpty(); day = day.addDays(1)) {
            begin(day);
            if (day.day() == TransferDay && day.month() > 1)
                run({"transfer", &Quarter::transfer, 1});
            else if (below(4) > 0)
                run(next());
        }
        if (wrong_.isEmpty()) {
            begin(LastDay.addMonths(1));
            run({"transfer the rest", &Quarter::transfer, 1});
            for (Paper &paper : papers_)
                compareFigures(paper);
            compareAccounts();
        }
        if (!wrong_.isEmpty())
            qInfo().noquote() << steps_.join('\n');
        return wrong_;
    }

private:
    struct Operation {
        const char *name;
        void (Quarter::*run)();
        int weight;
    };
    using Document = TradeShop::Document;

    // Chance

    int below(qsizetype limit) { return random_.bounded(int(limit)); }
    bool oneIn(int n) { return below(n) == 0; }
    template <class T>
    T oneOf(const QList<T> &choices)
    {
        return choices[below(choices.size())];
    }
    QString anyCustomer() { return oneOf(Customers); }
    /// What comes late belongs to a month that may have been transferred.
    QDate anyDate() { return oneIn(5) ? Opening.addDays(below(Opening.daysTo(today()) + 1)) : today(); }
    sales_ledger::Line anyLine()
    {
        sales_ledger::Line line{.vatCode = 1 + below(3),
                                .quantity = oneIn(3) ? 1 + below(30000) : 100 * (1 + below(200)),
                                .price = oneIn(4) ? 15 + below(100) : 100 + below(9000)};
        if (oneIn(2))
            line.discount = oneOf<int>({500, 1000, 750, 3333, 225});
        else if (oneIn(3))
            line.netPrice = line.price - below(line.price / 2);
        else if (oneIn(8))
            line.typedAmount = 100 + below(100000);
        return line;
    }
    Paper *anyPaper(const std::function<bool(const Paper &)> &suits)
    {
        QList<Paper *> found;
        for (Paper &paper : papers_) {
            if (!paper.replaced && suits(paper))
                found << &paper;
        }
        return found.isEmpty() ? nullptr : oneOf(found.last(std::min<qsizetype>(found.size(), 8)));
    }

    const Operation &next()
    {
        static constexpr Operation All[] = {
            {"sell", &Quarter::sell, 8},
            {"credit", &Quarter::credit, 1},
            {"deposit", &Quarter::deposit, 2},
            {"change", &Quarter::change, 4},
            {"correct", &Quarter::correct, 3},
            {"pay", &Quarter::pay, 6},
            {"pay ahead", &Quarter::payAhead, 1},
            {"name the bank", &Quarter::nameBank, 1},
            {"remit", &Quarter::remit, 2},
            {"cancel", &Quarter::cancel, 2},
            {"sell after all", &Quarter::sellAfterAll, 1},
        };
        QList<const Operation *> urn;
        for (const Operation &operation : All)
            urn.insert(urn.size(), operation.weight, &operation);
        return *oneOf(urn);
    }

    void begin(QDate day)
    {
        setClock(wallTime(day, {10, 0}));
        scriptedPrompts().reset();
        scriptedPrompts().answerTo = [](const QString &question) {
            return question.contains("¿Quiere generar el fichero de todos modos?") ? Answer::No : Answer::Yes;
        };
    }

    void run(const Operation &operation)
    {
        steps_ << today().toString("dd/MM ") + operation.name;
        if (const QString refusal = errorOf([&] { (this->*operation.run)(); }); !refusal.isEmpty())
            wrong_ << refusal;
        for (const QString &customer : Customers) {
            const Cents owed = owedBy(customer), booked = centsIn(shop.owedBy(customer));
            if (booked != owed)
                wrong_ << customer + " owes " + euros(owed) + ", not " + euros(booked);
            const Cents debit = nextDebit(customer) - (waits_.contains(customer) ? waitingOf(customer) : 0);
            if (debit > std::max<Cents>(owed, 0))
                wrong_ << customer + " owes " + euros(owed) + " and would be debited " + euros(debit);
        }
        compareCorrections();
    }

    /// What a credit note has left of a corrected invoice pays the corrective one. Nor is anything owed of
    /// what it cancels.
    void compareCorrections()
    {
        const auto open = [](const char *document) {
            return QString("(SELECT TOTAL(ehSoldeDu) FROM Echeance WHERE ehIDDoc=%1.veID AND ehType=0)")
                .arg(document);
        };
        const QString unused = shop.select("SELECT C.veNumero,R.veNumero FROM PceVenEnt C,PceVenEnt R WHERE "
                                           "C.veType=12 AND R.veID IN (C.veIDFactRect,C.veIDPrec) AND "
                                           "R.veTiersID=C.veTiersID AND " +
                                           open("C") + "<0 AND " + open("R") + ">0");
        if (!unused.isEmpty())
            wrong_ << "credit is left beside a debt: " + unused;
    }

    void note(const QString &what) { steps_.last() += ' ' + what; }

    // Documents

    static void typeLine(TVyPce &document, const sales_ledger::Line &line)
    {
        TVyNodePce &row =
            TradeShop::addLine(document, {"NAIL", line.quantity / 100.0, valueAs<Currency>(money(line.price)),
                                          line.discount / 100.0, line.vatCode});
        if (line.netPrice)
            row.SetValue(document.pl().PVNet, money(*line.netPrice));
        if (line.typedAmount)
            row.SetValue(document.pl().MontHT, money(*line.typedAmount));
    }

    /// Adds it to the books, once it is stored.
    void keep(Paper paper)
    {
        paper.number = shop.headerOf(paper.stored, "veNumero");
        papers_.push_back(std::move(paper));
        compareFigures(papers_.back());
        const Paper &kept = papers_.back();
        note(kept.number + ' ' + kept.customer + ' ' + kept.date.toString("dd/MM") + ' ' +
             euros(kept.total()));
    }

    Document begun(int type, Paper &paper)
    {
        paper.withSurcharge = WithSurcharge.contains(paper.customer);
        Document document =
            shop.draft(type, paper.customer, {},
                       {{"veDate", toValue(paper.date)}, {"veRemise", paper.discount / 100.0}});
        for (const sales_ledger::Line &line : std::as_const(paper.lines))
            typeLine(*document, line);
        return document;
    }

    Paper anyGoods()
    {
        Paper paper;
        paper.customer = anyCustomer();
        paper.date = anyDate();
        for (int lines = 1 + below(4); lines > 0; --lines)
            paper.lines << anyLine();
        if (oneIn(4))
            paper.discount = oneOf<int>({500, 1000, 333, 1250});
        return paper;
    }

    void sell()
    {
        Paper paper = anyGoods();
        const Document document = begun(SalesInvoice, paper);
        Paper *deposit = anyPaper([&](const Paper &candidate) {
            return candidate.depositWithVat && candidate.customer == paper.customer &&
                   candidate.date <= paper.date && !deductions_.contains(&candidate);
        });
        if (deposit && centsIn(document->pe().MontTTC.value()) > deposit->total()) {
            if (!document->AddAcompte(deposit->stored.key))
                throw Error("The deposit was refused");
            deductions_[deposit] = paper.date;
            paper.deducted = deposit->total();
        }
        paper.stored = TradeShop::post(*document);
        keep(paper);
    }

    void credit()
    {
        Paper paper = anyGoods();
        paper.isCredit = true;
        paper.stored = TradeShop::post(*begun(SalesCreditNote, paper));
        waits_ << paper.customer;
        keep(paper);
    }

    void deposit()
    {
        Paper paper;
        paper.customer = anyCustomer();
        paper.date = today();
        paper.depositWithVat = 1000 + below(20000);
        paper.stored =
            TradeShop::enter(DepositInvoice, paper.customer, {}, {{"vlAcTTC", money(*paper.depositWithVat)}});
        keep(paper);
    }

    void change()
    {
        Paper *paper = anyPaper([](const Paper &candidate) {
            return candidate.isInvoice() || (candidate.cancelled && !candidate.mayHaveMore);
        });
        if (!paper)
            return;
        const Paper before = *paper;
        const Document document = TradeShop::reopen(paper->stored);
        document->Edit();
        alter(*paper, *document);
        TradeShop::post(*document);
        compareFigures(*paper);
        paper->changedSince |= paper->inAccounts && !paper->saysTheSameAs(before);
        if (paper->cancelled
                ? leavesCredit(*paper)
                : paper->paid > 0 || paper->settled || paper->mayHaveMore || paper->total() < before.total())
            waits_ << paper->customer << before.customer;
        note(paper->number + ' ' + euros(paper->total()));
    }

    /// Sometimes it stays as it is.
    void alter(Paper &paper, TVyPce &document)
    {
        const LineColumns &pl = document.pl();
        const int index = below(paper.lines.size());
        sales_ledger::Line &line = paper.lines[index];
        TVyNodePce &row = *document.Lines().articleLines()[index];
        // A deposit is never more than what it is deducted from.
        switch (paper.deducted > 0 ? 0 : below(8)) {
        case 0: paper.lines << anyLine(); return typeLine(document, paper.lines.last());
        case 1:
            if (line.typedAmount)
                return;
            line.quantity = 100 * (1 + below(300));
            row.SetValue(pl.Qte, line.quantity / 100.0);
            return;
        case 2:
            if (line.netPrice || line.typedAmount)
                return;
            line.price = 100 + below(9000);
            row.SetValue(pl.PV, money(line.price));
            return;
        case 3:
            line.vatCode = 1 + line.vatCode % 3;
            row.SetValue(pl.TVA, QString::number(line.vatCode) + " -");
            return;
        case 4:
            paper.discount = oneOf<int>({0, 200, 1500});
            return TradeShop::set(document, {{"veRemise", paper.discount / 100.0}});
        case 5:
            paper.withSurcharge = !paper.withSurcharge;
            return TradeShop::set(document, {{"veTiersRE", paper.withSurcharge}});
        case 6:
            paper.date = QDate(paper.date.year(), paper.date.month(), 1 + below(28));
            return TradeShop::set(document, {{"veDate", toValue(paper.date)}});
        default:
            paper.customer = Customers[(Customers.indexOf(paper.customer) + 1) % Customers.size()];
            paper.withSurcharge = WithSurcharge.contains(paper.customer);
            paper.discount = 0; // his own
            return TradeShop::set(document, {{"veTiersID", paper.customer}});
        }
    }

    /// Whether a credit note may be more than what is open of the invoice that it cancels.
    static bool leavesCredit(const Paper &credit)
    {
        const Paper &invoice = *credit.cancelled;
        return invoice.settled || invoice.paid > 0 || invoice.mayHaveMore ||
               credit.customer != invoice.customer || -credit.total() > invoice.toPay();
    }

    void cancel()
    {
        Paper *paper = anyPaper([](const Paper &candidate) { return candidate.stored.type == SalesInvoice; });
        if (!paper)
            return;
        Paper credit;
        static_cast<sales_ledger::Document &>(credit) = *paper;
        credit.date = today();
        credit.isCredit = true;
        credit.cancelled = paper;
        credit.stored = turn(paper->stored, SalesCreditNote, {.date = credit.date});
        if (credit.stored.key < 0)
            throw Error("It wasn't cancelled: " + scriptedPrompts().shown.join('\n'));
        note(paper->number);
        paper->replaced = true;
        keep(credit);
        if (leavesCredit(papers_.back()))
            waits_ << credit.customer;
    }

    /// The credit note is deleted again.
    void sellAfterAll()
    {
        Paper *credit = anyPaper([](const Paper &candidate) {
            return candidate.cancelled && !candidate.mayHaveMore && !candidate.inAccounts;
        });
        if (!credit)
            return;
        note(credit->number);
        if (!TradeShop::reopen(credit->stored)->Delete())
            throw Error("It wasn't deleted: " + scriptedPrompts().shown.join('\n'));
        credit->cancelled->replaced = false;
        std::erase_if(papers_, [&](const Paper &paper) { return &paper == credit; });
    }

    void correct()
    {
        Paper *paper = anyPaper([](const Paper &candidate) { return candidate.stored.type == SalesInvoice; });
        if (!paper)
            return;
        const Doc corrective = turn(paper->stored, SalesCorrective, {.date = today()});
        if (corrective.key < 0)
            throw Error("It wasn't corrected: " + scriptedPrompts().shown.join('\n'));
        note(paper->number);
        paper->replaced = true;

        Paper next = *paper, credit = *paper;
        for (Paper *made : {&next, &credit}) {
            made->date = today();
            made->inAccounts = made->changedSince = made->replaced = made->settled = false;
        }
        next.stored = corrective;
        credit.isCredit = credit.replaced = true;
        credit.stored = {SalesCreditNote, valueAs<int>(StoredDocuments(salesSide())
                                                           .first("veID", "veIDFactRect=? AND veType=?",
                                                                  {corrective.key, int(SalesCreditNote)}))};
        keep(credit);
        keep(next);
    }

    /// The printed bases and total.
    void compareFigures(Paper &paper)
    {
        QString columns = "veMontTTC";
        for (int slot = 0; slot < 6; ++slot)
            columns += QString(",vetvID%1,veMontHT%1,veMontTVA%1,veMontRE%1").arg(slot);
        const QVariantList row = StoredDocuments(salesSide()).row(columns, paper.stored.key);
        const auto describe = [](int code, Cents base, Cents vat, Cents surcharge) {
            return QString("%1 at code %2 with %3 and %4")
                .arg(euros(base), QString::number(code), euros(vat), euros(surcharge));
        };
        QMap<int, Cents> bases;
        QStringList printed{euros(centsIn(row[0]))};
        for (int at = 1; at < row.size(); at += 4) {
            if (const Cents base = centsIn(row[at + 1]); base != 0) {
                const int code = valueAs<int>(row[at]);
                bases[code] = base;
                printed << describe(code, base, centsIn(row[at + 2]), centsIn(row[at + 3]));
            }
        }

        const bool accepted = paper.accepts(bases);
        paper.bases = bases;
        QStringList due{euros(paper.total())};
        for (const auto &[code, base] : bases.asKeyValueRange())
            due << describe(code, base, paper.vatOf(code), paper.surchargeOf(code));
        if (accepted && printed == due)
            return;
        wrong_ << paper.number + " says " + printed.join(", ") << "and not " + due.join(", ")
               << QString("less %1 %, of").arg(paper.discount / 100.0);
        for (const sales_ledger::Line &line : std::as_const(paper.lines))
            wrong_ << QString("%1 × %2 less %3 % at code %4 = %5")
                          .arg(line.quantity / 100.0)
                          .arg(euros(line.netPrice.value_or(line.price)))
                          .arg(line.discount / 100.0)
                          .arg(line.vatCode)
                          .arg(euros(line.amount()));
    }

    // Money

    Cents owedBy(const QString &customer) const
    {
        Cents owed = 0;
        for (const Paper &paper : papers_)
            owed += paper.customer == customer ? paper.total() : 0;
        for (const Paper *deposit : deductions_.keys())
            owed -= deposit->customer == customer ? deposit->total() : 0;
        for (const Payment &payment : payments_)
            owed -= payment.customer == customer ? payment.amount : 0;
        return owed;
    }

    Cents sumOf(const QString &column, const QString &source, const QString &customer) const
    {
        return centsIn(shop.db().value("SELECT TOTAL(" + column + ')' + source, {customer}));
    }
    Cents nextDebit(const QString &customer) const
    {
        return sumOf("ehSoldeDu", OpenDueDates + ">0 AND ehTypePaie='RCB' AND ehEtat='N'", customer);
    }
    Cents waitingOf(const QString &customer) const
    {
        return sumOf("rgMontant-rgAffected", " FROM Reglement WHERE rgTiersID=?", customer) -
               sumOf("ehSoldeDu", OpenDueDates + "<0", customer);
    }

    void receive(const QString &customer, Cents amount, const QList<int> &dueDates, bool throughBank)
    {
        const QDate date = anyDate();
        const auto payment = create<TVyReglementClient>();
        payment->Append();
        Shop::fill(*payment, {{"rgTiersID", customer},
                              {"rgDate", toValue(date)},
                              {"rgTypeReg", "VRT"},
                              {"rgMontant", money(amount)}});
        if (throughBank)
            payment->field("rgbqID").SetAsString("B1");
        for (const int dueDate : dueDates)
            payment->GetEcheancier().AutoAllocate(dueDate);
        Shop::save(*payment);
        payments_ << Payment{customer, date, amount, throughBank};
        paymentKeys_ << payment->GetKeyValue();
        note(customer + ' ' + euros(amount) + date.toString(" dd/MM") + (throughBank ? "" : " in cash"));
    }

    void payPaper(Paper &paper, bool whole, bool throughBank)
    {
        const Cents rest = paper.toPay() - paper.paid, amount = whole ? rest : 1 + below(rest);
        receive(paper.customer, amount, shop.dueDateKeysOf(paper.stored), throughBank);
        paper.paid += amount;
        if (paper.mayHaveMore)
            waits_ << paper.customer;
        paper.settled = true;
    }

    void pay()
    {
        if (Paper *paper = anyPaper([](const Paper &candidate) {
                return !candidate.isCredit && candidate.toPay() > candidate.paid;
            }))
            payPaper(*paper, !oneIn(3), !oneIn(4));
    }

    void payAhead()
    {
        const QString customer = anyCustomer();
        waits_ << customer;
        receive(customer, 100 + below(50000), {}, true);
        spread(customer);
    }

    void nameBank()
    {
        for (int index = 0; index < payments_.size(); ++index) {
            if (payments_[index].throughBank)
                continue;
            Shop::save(*Shop::open<TVyReglementClient>(paymentKeys_[index]), {{"rgbqID", "B1"}});
            payments_[index].throughBank = true;
            return;
        }
    }

    /// Of what he has paid, any of his papers may have got something.
    void spread(const QString &customer)
    {
        for (Paper &paper : papers_)
            paper.mayHaveMore |= paper.customer == customer;
    }

    /// Of all that is due. Who has money that waits may be asked for too much: the program must say so, and
    /// that money is allocated first.
    void remit()
    {
        QList<int> dueDates;
        for (const TSelectedEcheance &due : collectableDueDates({}, {}))
            dueDates << due.ehID;
        if (dueDates.isEmpty())
            return;
        QMap<QString, Cents> debits;
        QStringList overcharged, waiting;
        for (const QString &customer : Customers) {
            const Cents debit = nextDebit(customer);
            if (debit == 0)
                continue;
            debits[customer] = debit;
            if (debit > owedBy(customer))
                overcharged << customer;
            if (waits_.contains(customer))
                waiting << customer;
        }

        const int key = shop.remit(dueDates);
        const QString file = shop.path(QString("%1.C19").arg(key));
        if (TVyRemiseCSB19::Generate(nullptr, key, true, file, today())) {
            if (!overcharged.isEmpty())
                wrong_ << "debited too much without a question: " + overcharged.join(", ");
            for (const auto &[customer, debit] : std::as_const(debits).asKeyValueRange())
                collect(customer, debit);
            return;
        }
        if (waiting.isEmpty())
            wrong_ << scriptedPrompts().shown;
        note("refused for " + overcharged.join(", "));
        Shop::open<TVyRemiseCSB19>(key)->Delete();
        for (const QString &customer : std::as_const(waiting))
            allocateWhatWaits(customer);
    }

    void collect(const QString &customer, Cents debit)
    {
        payments_ << Payment{customer, today(), debit, true};
        paymentKeys_ << nullValue();
        for (Paper &paper : papers_) {
            if (paper.customer == customer) {
                paper.settled = true;
                paper.paid = paper.toPay();
            }
        }
        note(customer + ' ' + euros(debit));
    }

    void allocateWhatWaits(const QString &customer)
    {
        const auto openDueDates = [&](const char *sign) {
            return shop.db().rows("SELECT ehID,veID" + OpenDueDates + sign + " ORDER BY ehDate,ehID",
                                  {customer});
        };
        for (const QVariantList &row :
             shop.db().rows("SELECT rgID FROM Reglement WHERE rgAllAffected=0 AND rgTiersID=?", {customer})) {
            const auto payment = Shop::open<TVyReglementClient>(row[0]);
            payment->Edit();
            for (const QVariantList &due : openDueDates(">0"))
                payment->GetEcheancier().AutoAllocate(valueAs<int>(due[0]));
            Shop::save(*payment);
        }
        for (const QVariantList &credit : openDueDates("<0")) {
            for (const QVariantList &due : openDueDates(">0"))
                shop.db().transaction([&] {
                    netDocuments(salesSide(), customer, valueAs<int>(due[1]), valueAs<int>(credit[1]));
                });
        }
        spread(customer);
        if (owedBy(customer) >= 0)
            waits_.remove(customer);
    }

    // The accounts

    void open()
    {
        sell();
        payPaper(papers_.back(), true, true);
    }

    /// The previous month, and what earlier transfers have passed over.
    void transfer()
    {
        const QDate from = QDate(today().year(), today().month(), 1).addMonths(-1);
        const accounting::Selection month{
            .from = from, .to = from.addMonths(1).addDays(-1), .alsoLeftBehind = true};
        const QString file = shop.path(from.toString("yyyyMM"));
        if (accounting::runTransfer(month, IslaSoft, file) != accounting::Outcome::Done)
            throw Error(scriptedPrompts().shown.join('\n'));

        QStringList named;
        static const QRegularExpression changed("Se cambiaron después de traspasarlas: (.*?)\\. Su asiento");
        const QString told = scriptedPrompts().takeShown().join('\n');
        for (const QRegularExpressionMatch &match : changed.globalMatch(told))
            named << match.captured(1).split(", ");
        for (const QString &number : std::as_const(named))
            entries_.remove("V" + number);
        QStringList again;
        for (Paper &paper : papers_) {
            if (paper.date > month.to)
                continue;
            if (paper.changedSince)
                again << paper.number;
            paper.inAccounts = true;
            paper.changedSince = false;
        }
        named.sort();
        again.sort();
        if (named != again)
            wrong_ << "changed: " + again.join(", ") + "; named: " + named.join(", ");
        if (QFile::exists(file))
            enter(readFile(file));
    }

    /// As the accountant does, who has removed the former entries of the documents that were named.
    void enter(const QByteArray &file)
    {
        QMap<int, QList<QByteArrayList>> entries;
        for (const QByteArray &record : file.chopped(2).split('\n')) {
            const QByteArrayList fields = record.split(';');
            entries[fields[5].toInt()] << fields;
        }
        for (const QList<QByteArrayList> &lines : std::as_const(entries)) {
            const QString name = QString::fromLatin1(lines[0][4] + lines[0][2]);
            if (entries_.contains(name))
                wrong_ << name + " is in the accounts twice";
            Cents balance = 0;
            for (const QByteArrayList &fields : lines) {
                const Cents amount =
                    Currency::fromString(QString::fromLatin1(fields[8]).replace(',', '.'))->raw() / 100;
                balance += amount;
                const QString month = QString::fromLatin1(fields[0].mid(3, 2));
                entries_[name][month + ' ' + QString::fromLatin1(fields[1].left(3))] += amount;
            }
            if (balance != 0)
                wrong_ << name + " doesn't balance";
        }
    }

    /// By month and account: debits less credits.
    void compareAccounts()
    {
        QMap<QString, Cents> missing;
        const auto book = [&](QDate date, const QString &account, Cents amount) {
            missing[date.toString("MM ") + account] += amount;
        };
        for (const Paper &paper : papers_) {
            book(paper.date, "430", paper.total());
            book(paper.date, "477", -paper.taxes());
            book(paper.date, paper.depositWithVat ? "437" : "700", -paper.net());
            if (!entries_.contains("V" + paper.number))
                wrong_ << paper.number + " isn't in the accounts";
        }
        for (const auto &[deposit, date] : deductions_.asKeyValueRange()) {
            book(date, "430", -deposit->total());
            book(date, "477", deposit->taxes());
            book(date, "437", deposit->net());
        }
        for (const Payment &payment : payments_) {
            if (payment.throughBank) {
                book(payment.date, "430", -payment.amount);
                book(payment.date, "572", payment.amount);
            }
        }
        for (const auto &entry : std::as_const(entries_)) {
            for (const auto &[account, amount] : entry.asKeyValueRange())
                missing[account] -= amount;
        }
        for (const auto &[account, amount] : std::as_const(missing).asKeyValueRange()) {
            if (amount != 0)
                wrong_ << account + " lacks " + euros(amount);
        }
    }

    static inline const QStringList Customers{"ANA", "DORA", "EVA", "GIL"}, WithSurcharge{"EVA", "GIL"};

    const QString OpenDueDates = salesSide().dueDatesOf("?") + " AND ehSoldee=0 AND ehSoldeDu";

    QRandomGenerator random_;
    QStringList steps_, wrong_;
    std::list<Paper> papers_;               ///< each stays at its address
    QMap<const Paper *, QDate> deductions_; ///< of deposits, once each
    QList<Payment> payments_;
    QVariantList paymentKeys_;
    QSet<QString> waits_; ///< customers with money that may have been allocated to nothing
    QMap<QString, QMap<QString, Cents>> entries_; ///< by journal and number: by month and account
};

} // namespace

class RandomQuarterTest : public QObject {
    Q_OBJECT

private slots:
    void theLawAgreesWithEveryPaperAndFile_data() { addStories(10); }
    void theLawAgreesWithEveryPaperAndFile()
    {
        QFETCH(int, seed);
        const QStringList wrong = Quarter(seed).tell();
        QVERIFY2(wrong.isEmpty(), qPrintable(wrong.join('\n')));
    }
};

TARVOS_TEST(RandomQuarterTest)
#include "RandomQuarterTest.moc"
