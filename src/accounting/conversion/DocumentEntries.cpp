#include "accounting/conversion/DocumentEntries.h"

#include "accounting/SharedTexts.h"
#include "accounting/conversion/ArticleAmounts.h"
#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "platform/values/Format.h"
#include "settlements/SharedTexts.h"
#include "settlements/TradeSide.h"

#include <map>

namespace accounting {

namespace {

using Line = TEcritureLigne;

constexpr TextId Discount{11043};
constexpr TextId EarlyPayment{11044};
constexpr TextId Carriage{11053};
constexpr TextId CarriageVat{11054};
constexpr TextId CarriageSurcharge{11055};
constexpr TextId Goods{11056};
constexpr TextId Deposit{11066};
constexpr TextId DepositsDeducted{11490};

/// The label of a tax at the rate 0, and at any other.
struct TaxLabel {
    TextId exempt, rated;
};
constexpr TaxLabel VatLabel{TextId{11047}, TextId{11048}};
constexpr TaxLabel SurchargeLabel{TextId{11049}, TextId{11050}};
constexpr TaxLabel PendingVatLabel{TextId{11064}, TextId{11065}};

constexpr qsizetype DocumentsPerRead = 500;

/// What the documents of one run share, each looked up or worded once.
class Vocabulary {
public:
    explicit Vocabulary(const TradeSide &side) : side_(side) {}

    QString text(TextId id)
    {
        return once(texts_, {id, 0}, [&] { return LoadText(id); });
    }

    QString label(TaxLabel tax, double rate)
    {
        if (rate == 0)
            return text(tax.exempt);
        return once(texts_, {tax.rated, rate},
                    [&] { return FormatText(tax.rated, formatNumber(rate, "#,0.00", spanishRegional())); });
    }

    QString nameOf(const DocumentKind &kind)
    {
        return once(kinds_, kind.type, [&] { return kind.name(); });
    }

    /// Empty when the article has none, or is gone.
    QString accountOf(const ArticleLine &line, VatRegime regime)
    {
        const QString column = accountColumn(regime, line.vatCode);
        if (column.isEmpty() || line.article.isEmpty())
            return {};
        return once(articles_, {line.article, column}, [&] {
            return valueAs<QString>(
                GetAppDatabase().value("SELECT " + column + " FROM Article WHERE arID=?", {line.article}));
        });
    }

private:
    template <class Map>
    static QString once(Map &known, const typename Map::key_type &key, const auto &find)
    {
        const auto found = known.find(key);
        return found != known.end() ? found->second : known.emplace(key, find()).first->second;
    }

    QString accountColumn(VatRegime regime, int vatCode) const
    {
        const QString column = side_.isPurchases ? "arCpteAch" : "arCpteVte";
        switch (regime) {
        case VatRegime::IntraCommunity: return column + "CEE";
        case VatRegime::Abroad: return column + "Exp";
        case VatRegime::Exempt: return column + "Exo";
        case VatRegime::Domestic:
            if (side_.isPurchases)
                return column;
            return TAppParamsVy::isVatCode(vatCode) ? column + QString::number(vatCode) : QString();
        case VatRegime::Unknown: break;
        }
        return {};
    }

    const TradeSide &side_;
    std::map<std::pair<TextId, double>, QString> texts_;
    std::map<int, QString> kinds_;
    std::map<std::pair<QString, QString>, QString> articles_;
};

/// The entry of one document, while it is made.
class Booking {
public:
    Booking(const DocumentFigures &document, const TradeSide &side, TComptaInfo &ledger, Vocabulary &words)
        : document_(document), side_(side), ledger_(ledger), words_(words), rules_(ledger.Rules),
          accounts_(rules_.of(side)), party_(ledger.AddTiersAccount(document.party, side)),
          partySense_(side.isPurchases == document.kind->flags.testFlag(kfCredit) ? Sense::Debit
                                                                                  : Sense::Credit),
          otherSense_(OppositeSense(partySense_)), label_(documentLabel())
    {
    }

    void TransferToCpta()
    {
        addThirdParty();
        deductDeposits();
        if (document_.kind->isDeposit()) {
            addDepositReceived();
        } else {
            addLine(accounts_.withholding, document_.withholding, partySense_);
            addGoods();
        }
        addDiscounts();
        addCarriage();
        for (const VatSlot &slot : document_.vatSlots)
            addTaxes(slot);
        addCarriageTaxes();
        describeDocument();
        ledger_.AddEntry(std::move(entry_), words_.nameOf(*document_.kind));
    }

private:
    bool isSale() const { return !side_.isPurchases; }
    bool hasDeposits() const { return !document_.deposits.empty(); }

    QString documentLabel() const
    {
        return QString(rules_.documentLabel)
            .replace(u"{0}"_qs, words_.nameOf(*document_.namedKind))
            .replace(u"{1}"_qs, document_.number)
            .replace(u"{3}"_qs, words_.text(isSale() ? Text::Customer : Text::Supplier))
            .replace(u"{4}"_qs, document_.title)
            .replace(u"{5}"_qs, document_.name.isEmpty() ? document_.party : document_.name);
    }

    QString depositLabel(const QString &numbers) const
    {
        return QString(rules_.depositLabel).replace("{2}", words_.text(Deposit)).replace("{1}", numbers);
    }

    Line &addLine(const QString &account, Currency amount, Sense sense)
    {
        return entry_.AddLine(
            {.account = account, .amount = amount, .sense = sense, .label = label_, .mergedLabel = label_});
    }

    /// The same on an account that the files list.
    Line &addListed(const QString &account, TextId name, AccountKind kind, Currency amount, Sense sense)
    {
        ledger_.Accounts.AddAccount({.number = account, .name = words_.text(name), .kind = kind});
        return addLine(account, amount, sense);
    }

    void addThirdParty()
    {
        Line &line =
            addLine(party_.account, hasDeposits() ? document_.netToPay : document_.total, partySense_);
        Currency due;
        for (const TCptaEcheance &dueDate : document_.dueDates)
            due += dueDate.amount;
        if (due > 0)
            line.dueDates = document_.dueDates;
    }

    static Currency basesOf(const DocumentFigures &deposit)
    {
        Currency sum;
        for (const VatSlot &slot : deposit.vatSlots)
            sum += slot.base;
        return sum;
    }

    void deductDeposits()
    {
        QStringList numbers;
        Currency bases;
        for (const DocumentFigures &deposit : document_.deposits) {
            numbers << deposit.number;
            bases += basesOf(deposit);
            entry_.depositsBase += deposit.gross;
        }
        // A deposit and its refund may cancel with tax and yet not without, when their rates differ.
        const bool deductsNothing =
            document_.ownDeposits.isZero() && document_.earlierDeposits.isZero() && bases.isZero();
        if (deductsNothing)
            return;
        for (const DocumentFigures &deposit : document_.deposits) {
            Line &line = addListed(rules_.deposits, DepositsDeducted, AccountKind::Customer, basesOf(deposit),
                                   partySense_);
            line.vatCode = deposit.vatSlots.empty() ? 0 : deposit.vatSlots.front().code;
            line.label = depositLabel(deposit.number);
            line.mergedLabel = depositLabel(numbers.join(", "));
        }
    }

    void addDepositReceived()
    {
        addListed(rules_.deposits, Text::DepositsAccount, AccountKind::Customer, document_.gross, otherSense_)
            .vatCode = document_.lines.empty() ? 0 : document_.lines.front().vatCode;
    }

    void addGoods()
    {
        if (isSale() && rules_.lineMode == LineMode::OneLine) {
            addLine(rules_.allSales, goodsAmount(document_, rules_), otherSense_);
            return;
        }
        const QString mergedLabel = words_.text(Goods);
        for (const ArticleLine &article : bookedArticleLines(document_, rules_)) {
            Line &line = addLine(goodsAccount(article), article.amount, otherSense_);
            line.role = Line::Article;
            line.vatCode = article.vatCode;
            line.mergedLabel = mergedLabel;
        }
    }

    QString goodsAccount(const ArticleLine &line) const
    {
        const QString own =
            rules_.lineMode == LineMode::ByArticle ? words_.accountOf(line, party_.regime) : QString();
        return own.isEmpty() ? accounts_.ofCode(line.vatCode).goods[size_t(party_.regime)] : own;
    }

    /// `ofSale` on a sale, the other one on a purchase.
    AccountKind kindOnThisSide(AccountKind ofSale) const
    {
        return (ofSale == AccountKind::Income) == isSale() ? AccountKind::Income : AccountKind::Expense;
    }

    void addDiscounts()
    {
        const auto add = [this](const QString &account, TextId name, AccountKind ofSale, Currency amount) {
            if (!amount.isZero())
                addListed(account, name, kindOnThisSide(ofSale), amount, partySense_).mergedLabel =
                    words_.text(name);
        };
        if (rules_.discountsApart)
            add(accounts_.discount, Discount, AccountKind::Income, document_.discount);
        add(accounts_.earlyPayment, EarlyPayment, AccountKind::Expense, document_.earlyPayment);
    }

    void addCarriage()
    {
        if (!document_.carriage.isZero())
            addListed(accounts_.ofCode(document_.carriageCode).carriage, Carriage,
                      kindOnThisSide(AccountKind::Income), document_.carriage, otherSense_)
                .vatCode = document_.carriageCode;
    }

    QString vatAccount(const DocumentFigures &document, int code) const
    {
        const VatAccounts &accounts = accounts_.ofCode(code);
        return document.withSurcharge ? accounts.vatWithSurcharge : accounts.vat;
    }

    Line &addTax(const QString &account, const QString &label, Currency amount, int code)
    {
        ledger_.Accounts.AddAccount({.number = account,
                                     .name = label,
                                     .lineSide = isSale() ? LineSide::Sales : LineSide::Purchases,
                                     .regime = party_.regime});
        Line &line = addLine(account, amount.abs(), amount < 0 ? partySense_ : otherSense_);
        line.role = Line::Vat;
        line.vatCode = code;
        line.label = label;
        return line;
    }

    /// Without those of the carriage.
    void addTaxes(const VatSlot &slot)
    {
        if (slot.isDomestic)
            return;
        Currency vat = hasDeposits() ? slot.vatLessDeposits : slot.vat;
        Currency surcharge = slot.surcharge;
        if (slot.code == document_.carriageCode) {
            vat -= document_.carriageVat;
            surcharge -= document_.carriageSurcharge;
        }

        const QString account = vatAccount(document_, slot.code);
        addTax(account, words_.label(VatLabel, slot.rate), vat, slot.code);
        if (hasDeposits())
            addTax(rules_.pendingVatPrefix + account.mid(rules_.pendingVatPrefix.size()),
                   words_.label(PendingVatLabel, slot.rate), 0, slot.code);
        if (isSale() && !document_.kind->isDeposit())
            addTax(accounts_.ofCode(slot.code).surcharge, words_.label(SurchargeLabel, slot.surchargeRate),
                   surcharge, slot.code)
                .isSurcharge = true;
    }

    void addCarriageTaxes()
    {
        const int code = document_.carriageCode;
        const bool isDomestic = std::ranges::any_of(
            document_.vatSlots, [=](const VatSlot &slot) { return slot.code == code && slot.isDomestic; });
        if (isDomestic || (document_.carriageVat.isZero() && document_.carriageSurcharge.isZero()))
            return;
        const auto add = [&](const QString &account, TextId name, Currency amount) -> Line & {
            Line &line = addListed(account, name, AccountKind::Tax, amount, otherSense_);
            line.role = Line::CarriageVat;
            line.vatCode = code;
            line.label = words_.text(name);
            return line;
        };
        add(accounts_.ofCode(code).vat, CarriageVat, document_.carriageVat);
        if (isSale())
            add(accounts_.ofCode(code).surcharge, CarriageSurcharge, document_.carriageSurcharge)
                .isSurcharge = true;
    }

    TRecapTVA recapOf(const DocumentFigures &document) const
    {
        TRecapTVA recap;
        recap.reserve(document.vatSlots.size());
        for (const VatSlot &slot : document.vatSlots) {
            Currency depositBase;
            for (const DocumentFigures &deposit : document.deposits) {
                for (const VatSlot &deducted : deposit.vatSlots)
                    depositBase += deducted.code == slot.code ? deducted.base : Currency();
            }
            recap.push_back(
                {.code = slot.code,
                 .account = vatAccount(document, slot.code),
                 .rate = slot.rate,
                 .surchargeRate = slot.surchargeRate,
                 .base = slot.base,
                 .depositBase = depositBase,
                 .carriageBase = slot.code == document.carriageCode ? document.carriage : Currency(),
                 .vat = slot.vat,
                 .depositVat = document.deposits.empty() ? Currency() : slot.vat - slot.vatLessDeposits,
                 .surcharge = slot.surcharge});
        }
        return recap;
    }

    void describeDocument()
    {
        entry_.type = isSale() ? EntryType::Sale : EntryType::Purchase;
        entry_.date = document_.date;
        entry_.journal = accounts_.journal;
        entry_.number = document_.number;
        entry_.isCredit = document_.kind->flags.testFlag(kfCredit);
        entry_.isCorrective = document_.kind->is(DocRole::Corrective);
        entry_.regime = party_.regime;
        entry_.deliveryDate = document_.deliveryDate;
        entry_.partyNumber = party_.account;
        entry_.partyAccount = ledger_.Accounts.FindByNumber(party_.account);
        entry_.recap = recapOf(document_);
        for (const DocumentFigures &invoice : document_.corrected) {
            entry_.correctedNumber = invoice.number;
            entry_.correctedDate = invoice.date;
            entry_.correctedRecap = recapOf(invoice);
        }
    }

    const DocumentFigures &document_;
    const TradeSide &side_;
    TComptaInfo &ledger_;
    Vocabulary &words_;
    const BookingRules &rules_;
    const SideRules &accounts_;
    const Party party_;
    const Sense partySense_, otherSense_;
    const QString label_;
    TEcritureCpta entry_;
};

} // namespace

QList<int> TransferDocumentsToCpta(const TradeSide &side, const Selection &selection, TComptaInfo &ledger,
                                   const Advance &advance)
{
    DocumentReader reader(side);
    Vocabulary words(side);
    const QList<int> selected = reader.select(selection);
    QList<int> booked;
    for (qsizetype done = 0; done < selected.size(); done += DocumentsPerRead) {
        if (advance)
            advance(done, selected.size());
        for (const DocumentFigures &document : reader.read(selected.mid(done, DocumentsPerRead))) {
            Booking(document, side, ledger, words).TransferToCpta();
            booked << document.key;
        }
    }
    return booked;
}

} // namespace accounting
