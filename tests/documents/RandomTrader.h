#pragma once

#include "business/company/DefaultRows.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/StoredDocuments.h"
#include "platform/values/Clock.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/Remittance.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

#include <QRandomGenerator>

#include <span>

namespace random_trade {

using namespace DocType;

inline const QMultiMap<int, int> Successors{
    {SalesQuote, SalesOrder},
    {SalesQuote, SalesInvoice},
    {SalesOrder, SalesDeliveryNote},
    {SalesOrder, SalesInvoice},
    {SalesDeliveryNote, SalesInvoice},
    {SalesDeliveryNote, SalesReturnNote},
    {SalesDeliveryNote, SalesCreditNote},
    {SalesReturnNote, SalesCreditNote},
    {SalesInvoice, SalesCreditNote},
    {DepositInvoice, DepositCreditNote},
    {PurchaseQuote, PurchaseOrder},
    {PurchaseOrder, PurchaseDeliveryNote},
    {PurchaseOrder, PurchaseInvoice},
    {PurchaseDeliveryNote, PurchaseInvoice},
    {PurchaseDeliveryNote, PurchaseReturnNote},
    {PurchaseReturnNote, PurchaseCreditNote},
    {PurchaseInvoice, PurchaseCreditNote},
};

inline const QList<int> Bills{SalesInvoice, SalesCreditNote, PurchaseInvoice, PurchaseCreditNote};
inline const QList<int> Goods = Bills + QList<int>{SalesOrder, PurchaseOrder};

/// A user who does whatever the screens offer. He answers Yes, but what he adds to a bill are further goods.
/// Each operation tells whether it was done: the program may refuse it.
class Trader {
public:
    explicit Trader(int seed) : random_(seed)
    {
        AddPaymentTerm(shop.db(),
                       {.id = "DEBIT", .label = "Recibos", .means = "RCB", .days = {0, 30}, .rule = "NET"});
        shop.terms("THIRDS", {30, 60, 90});
        shop.remittingBank("3");
        Shop::save(*Shop::open<TVyClient>(shop.debtor("ANA")), {{"clmrID", "DEBIT"}});
        Shop::save(*Shop::open<TVyClient>(shop.debtor("BEA")), {{"clRE", true}, {"clRemise", 3}});
        shop.prospect("PEP");
        shop.supplier("ACME", {{"fomrID", "THIRDS"}});
        shop.supplier("ANA");
        shop.article("NAIL");
        shop.article("ROPE");
    }

    TradeShop shop;

    int below(qsizetype limit) { return random_.bounded(int(limit)); }

    bool enter()
    {
        const int type = oneOf(Successors.keys() << SalesInvoice << SalesInvoice << SalesCreditNote
                                                 << DepositInvoice << PurchaseInvoice << PurchaseCreditNote);
        const auto document = shop.draft(type, partyOf(Doc{type}.side()));
        document->setOption(ooSilent, false);
        if (type == DepositInvoice)
            shop.set(*document, {{"vlAcTTC", toValue(amountUpTo(100))}});
        for (int lines = type == DepositInvoice ? 0 : 1 + below(3); lines > 0; --lines)
            shop.addLine(*document, item());
        if (below(3) == 0)
            alter(*document);
        return document->Post();
    }

    bool change()
    {
        return withDocument({}, [&](TVyPceAchVte &document) { return alterAndSave(document); });
    }

    /// In a window that has been open for a while, and knows nothing of what has happened since.
    bool changeInOldWindow()
    {
        const bool done = window_ && window_->State() == osBrowse && alterAndSave(*window_);
        if (window_)
            window_->Cancel();
        if (const auto next = anyDocument({}); next && below(2) == 0) {
            window_ = shop.reopen(*next);
            window_->setOption(ooSilent, false);
        }
        return done;
    }

    bool remove()
    {
        return withDocument({}, [](TVyPceAchVte &document) { return document.Delete(); });
    }

    bool moveLine()
    {
        const QList<int> withDeliveries{SalesOrder, SalesInvoice, PurchaseOrder, PurchaseInvoice};
        return withDocument(withDeliveries, [&](TVyPceAchVte &document) {
            TVyTreeListPce &lines = document.Lines();
            TVyNodePce *last = document.GetLastLine();
            if (lines.ReadOnly || !last || last->Index() == 0)
                return false;
            lines.ClearSelection();
            last->SetSelected(true);
            document.PasteLines(lines.CopySelectionTo(true).get(), lines.Item(below(last->Index())),
                                PasteMode::Move);
            return document.Post();
        });
    }

    /// A line takes another way to the same place: no goods move.
    bool rearrange()
    {
        return withDocument(Goods, [&](TVyPceAchVte &document) {
            TVyNodePce *line = anyArticleLine(document);
            if (!line)
                return false;
            const LineColumns &pl = document.pl();
            const Item same{line->GetAsString(pl.arID), line->GetAsFloat(pl.Qte)};
            switch (below(5)) {
            case 0: {
                const auto lines = cut(document, *line);
                if (below(2) == 0 && !document.Post())
                    return false;
                QCoreApplication::sendPostedEvents(); // a window shows by now what else the save has changed
                paste(document, *lines);
                break;
            }
            case 1:
                document.DeleteLine(line);
                shop.addLine(document, same);
                break;
            case 2:
                paste(document, *copy(document, *line, false));
                document.DeleteLine(line);
                break;
            case 3:
                line->SetValue(pl.arID, same.article == "NAIL" ? "ROPE" : "NAIL");
                line->SetValue(pl.arID, same.article);
                line->SetValue(pl.Qte, same.quantity);
                break;
            default:
                for (TVyNodePce *other : document.Lines().articleLines()) {
                    if (other == line || other->GetAsString(pl.arID) != same.article || !pl.QteBL)
                        continue;
                    other->SetValue(pl.Qte, other->GetAsFloat(pl.Qte) + same.quantity);
                    document.DeleteLine(line);
                    break;
                }
            }
            return document.Post();
        });
    }

    /// A line goes to another bill of the same third party, with the mouse or the keyboard, and either of the
    /// two windows may be saved first, or given up.
    bool split()
    {
        return withDocument(Bills, [&](TVyPceAchVte &source) {
            TVyNodePce *line = anyArticleLine(source);
            if (!line)
                return false;
            const auto begin = [&] {
                auto target = shop.draft(source.GetStoredType(), source.pe().TiersID.text());
                target->setOption(ooSilent, false);
                return target;
            };
            TradeShop::Document target = begin();
            const bool dragged = below(3) == 0;
            const auto lines = dragged ? copy(source, *line, true) : cut(source, *line);
            paste(*target, *lines);
            if (below(6) == 0)
                paste(*target, *lines);

            bool saved = below(2) == 0 && post(source);
            if (below(6) == 0)
                source.Cancel();
            if (below(6) == 0) {
                target = begin();
                paste(*target, *lines);
            }
            saved = post(*target) || saved;
            return (source.inEditOrInsert() && post(source)) || saved;
        });
    }

    /// The note or invoice by which an order was delivered.
    bool correctDelivery()
    {
        const TradeSide &side = anySide();
        const auto deliveries = StoredDocuments(side).rows(
            "veType,veID", "veIDPrec IN (SELECT veID FROM PceVenEnt WHERE veType=?)",
            {side.isPurchases ? PurchaseOrder : SalesOrder});
        if (deliveries.isEmpty())
            return false;
        const QVariantList chosen = oneOf(deliveries);
        const auto delivery = shop.reopen({valueAs<int>(chosen[0]), valueAs<int>(chosen[1])});
        delivery->setOption(ooSilent, false);
        if (delivery->Lines().ReadOnly || !delivery->Edit())
            return false;
        for (int changes = 1 + below(3); changes > 0; --changes)
            alterLines(*delivery);
        return post(*delivery);
    }

    /// What has come of an order or a note.
    bool removeSuccessor()
    {
        return withDocument({SalesDeliveryNote, SalesReturnNote, SalesInvoice, SalesCreditNote,
                             SalesCorrective, PurchaseDeliveryNote, PurchaseInvoice, PurchaseCreditNote,
                             PurchaseCorrective},
                            [](TVyPceAchVte &document) { return document.HasIDPrec() && document.Delete(); });
    }

    bool attachDeposit()
    {
        return withDocument({SalesOrder, SalesDeliveryNote, SalesInvoice}, [&](TVyPceAchVte &document) {
            const auto deposit =
                anyKey("veID FROM PceVenEnt WHERE veType=37 AND veTiersID=?", {document.pe().TiersID.text()});
            if (!deposit || document.isClosedToChanges() || !document.Edit())
                return false;
            const bool attached = std::ranges::count(document.Acomptes().deposits(), *deposit, &Deposit::key);
            return (attached ? document.RemoveAcompte(*deposit) : document.AddAcompte(*deposit)) &&
                   document.Post();
        });
    }

    bool transform()
    {
        const auto source = anyDocument(Successors.uniqueKeys());
        return source && turn(*source, oneOf(Successors.values(source->type)), {.date = today()}).key >= 0;
    }

    bool deliver()
    {
        const auto order = anyDocument({SalesOrder, PurchaseOrder});
        return order && QStringList{"N", "P"}.contains(shop.headerOf(*order, "veLivree")) &&
               !shop.reopen(*order)->IsReadOnly() && deliverPart(*order, {1}).key >= 0;
    }

    bool groupNotes()
    {
        return !TVyPceAchVte::RegrouperBL({.sale = below(3) > 0, .invoiceDate = today()}).isEmpty();
    }

    bool correct()
    {
        const auto invoice = anyDocument({SalesInvoice, PurchaseInvoice});
        return invoice && turn(*invoice, invoice->type == SalesInvoice ? SalesCorrective : PurchaseCorrective,
                               {.date = today()})
                                  .key >= 0;
    }

    bool pay()
    {
        const TradeSide &side = anySide();
        const auto payment = paymentOf(side);
        payment->Append();
        Shop::fill(*payment, {{"rgTiersID", partyOf(side)}, {"rgTypeReg", "VRT"}});
        if (below(2) == 0)
            payment->field("rgMontant").SetAsCurrency(amountUpTo(400));
        return allocate(*payment);
    }

    bool reallocate()
    {
        return withPayment([&](TReglement &payment) { return allocate(payment); });
    }
    bool unpay()
    {
        return withPayment([](TReglement &payment) { return payment.Delete(); });
    }

    /// As the maintenance wizards do before they begin.
    void closeWindow() { window_.reset(); }

    bool changeOpeningBalance()
    {
        const auto customer = Shop::open<TVyClient>(oneOf<QString>({"ANA", "BEA"}));
        customer->field("clSoldeInit").SetAsCurrency(amountUpTo(500));
        return post(*customer);
    }

    bool remit()
    {
        const auto remittance = create<TVyRemiseCSB19>();
        remittance->Append();
        for (const TSelectedEcheance &due : collectableDueDates({}, {})) {
            if (below(2) == 0)
                remittance->Selection().AddEcheance(due.ehID);
        }
        remittance->field("csbqID").SetAsString("3");
        return remittance->Post();
    }

    bool writeFile()
    {
        const auto key = anyKey("csID FROM CSB19");
        return key && TVyRemiseCSB19::Generate(nullptr, *key, below(3) > 0, shop.path("remesa.C19"), today());
    }

    bool returnDebit()
    {
        const auto key = anyKey("ehID FROM Echeance WHERE ehEtat IN ('T','R')");
        return key && TObjEcheanceVyClient::SwitchToR(*key);
    }

    bool removeRemittance()
    {
        const auto key = anyKey("csID FROM CSB19");
        if (!key)
            return false;
        const auto remittance = Shop::open<TVyRemiseCSB19>(*key);
        remittance->DeletePayments = below(2) == 0;
        return remittance->Delete();
    }

private:
    template <class T>
    T oneOf(const QList<T> &choices)
    {
        return choices[below(choices.size())];
    }
    Currency amountUpTo(int euros) { return Currency::fromRaw((1 + below(euros * 100)) * 100); }
    const TradeSide &anySide() { return below(3) == 0 ? purchaseSide() : salesSide(); }
    QString partyOf(const TradeSide &side)
    {
        return side.isPurchases ? oneOf<QString>({"ANA", "ACME"})
                                : oneOf<QString>({"ANA", "ANA", "BEA", "BEA", "PEP"});
    }
    Item item()
    {
        return {oneOf<QString>({"NAIL", "ROPE"}), (2 + below(20)) / 2.0, amountUpTo(40),
                oneOf<double>({0, 0, 7.5}), oneOf<int>({2, 3})};
    }

    std::optional<int> anyKey(const QString &select, const QVariantList &values = {})
    {
        const QList<QVariantList> rows = shop.db().rows("SELECT " + select + " ORDER BY 1", values);
        return rows.isEmpty() ? std::nullopt : std::optional(valueAs<int>(oneOf(rows).first()));
    }

    /// Of those kinds, or of any. One of the latest, so that several things happen to each.
    std::optional<Doc> anyDocument(const QList<int> &types)
    {
        QList<Doc> found;
        const bool salesOnly = !types.isEmpty() && std::ranges::all_of(types, TVyPceAchVte::IsTypeVente);
        const StoredDocuments documents(salesOnly ? salesSide() : anySide());
        for (const QVariantList &row : documents.rows("veType,veID", "1=1 ORDER BY veID", {})) {
            if (const int type = valueAs<int>(row[0]); types.isEmpty() || types.contains(type))
                found << Doc{type, valueAs<int>(row[1])};
        }
        return found.isEmpty() ? std::nullopt
                               : std::optional(oneOf(found.last(std::min<qsizetype>(found.size(), 8))));
    }

    /// Null when the lines can't change.
    TVyNodePce *anyArticleLine(TVyPceAchVte &document)
    {
        const bool mayChange = !document.Lines().ReadOnly && document.Edit();
        const QList<TVyNodePce *> lines = document.Lines().articleLines();
        return mayChange && !lines.isEmpty() ? oneOf(lines) : nullptr;
    }
    static std::unique_ptr<TTreeListCom> cut(TVyPceAchVte &document, TVyNodePce &line)
    {
        document.Lines().ClearSelection();
        line.SetSelected(true);
        return document.CutSelection();
    }
    static std::unique_ptr<TTreeListCom> copy(TVyPceAchVte &document, TVyNodePce &line, bool linked)
    {
        document.Lines().ClearSelection();
        line.SetSelected(true);
        return document.Lines().CopySelectionTo(linked);
    }
    void paste(TVyPceAchVte &document, TTreeListCom &lines)
    {
        document.PasteLines(&lines, document.Lines().Item(below(document.GetLastLine() ? 2 : 1)),
                            PasteMode::Copy);
    }

    bool withDocument(const QList<int> &types, const std::function<bool(TVyPceAchVte &)> &work)
    {
        const auto stored = anyDocument(types);
        if (!stored)
            return false;
        const auto document = shop.reopen(*stored);
        document->setOption(ooSilent, false);
        return work(*document);
    }

    bool alterAndSave(TVyPceAchVte &document)
    {
        if (!document.Edit())
            return false;
        for (int changes = 1 + below(3); changes > 0; --changes)
            alter(document);
        if (below(6) > 0)
            return post(document);
        document.Cancel();
        return false;
    }

    /// Sometimes what it belongs to fails, and it is saved again.
    bool post(TAppObjData &object)
    {
        if (below(4) == 0) {
            const Transaction undone(shop.db().GetConnection());
            object.Post();
        }
        return object.Post();
    }

    void alterLines(TVyPceAchVte &document)
    {
        const LineColumns &pl = document.pl();
        TVyNodePce *line = anyArticleLine(document);
        const int way = line ? below(5) : 0;
        if (way == 0)
            shop.addLine(document, item());
        else if (way == 1)
            document.DeleteLine(line);
        else if (way == 2)
            line->SetValue(pl.arID, item().article);
        else
            line->SetValue(pl.Qte, below(4) == 0 ? 0 : item().quantity);
    }

    void alter(TVyPceAchVte &document)
    {
        TVyTreeListPce &lines = document.Lines();
        TVyNodePce *line = lines.Count() > 0 ? lines.Item(below(lines.Count())) : nullptr;
        const bool hasArticles = !document.IsPceAcompte() && !lines.ReadOnly;
        switch (below(14)) {
        case 0: return shop.set(document, {{"vemrID", oneOf<QString>({"DEBIT", "THIRDS"})}});
        case 1: return shop.set(document, {{"veTiersID", partyOf(document.side())}});
        case 2: return shop.set(document, {{"veDate", toValue(today().addDays(-below(5)))}});
        case 3:
            if (hasArticles)
                shop.set(document, {{"veRemise", oneOf<double>({0, 2.5, 100})}});
            return;
        case 4:
            if (hasArticles)
                shop.addLine(document, item());
            return;
        case 5:
            if (hasArticles && lines.Count() > 1)
                document.DeleteLine(line);
            return;
        case 6:
            if (document.CanEditAcompte() && !document.IsCredit())
                shop.set(document, {{"veAcompte", toValue(oneOf<Currency>({0, amountUpTo(20)}))}});
            return;
        case 7:
            if (hasArticles)
                shop.set(document, {{"vePortHT", toValue(amountUpTo(15))}});
            return;
        case 8:
            if (hasArticles && line && document.IsColumnEditable(*line, *document.pl().arID))
                line->SetValue(document.pl().arID, item().article);
            return;
        case 9:
            if (document.IsInvoiceKind())
                reschedule(document);
            return;
        case 10:
            if (hasArticles)
                shop.set(document, {{"veDPP", oneOf<double>({0, 3})}});
            return;
        case 11:
            if (document.UseIRPF())
                shop.set(document, {{"veIRPF", oneOf<double>({0, 15})}});
            return;
        default:
            if (hasArticles && line && document.IsColumnEditable(*line, *document.pl().Qte))
                line->SetValue(document.pl().Qte, item().quantity);
        }
    }

    void reschedule(TVyPceAchVte &document)
    {
        TEcheancier &schedule = document.GetEcheancier();
        if (schedule.Echeances().Count() > 1 && below(2) == 0)
            schedule.DeleteEcheanceAt(below(schedule.Echeances().Count()));
        else
            schedule.NewEcheance(Means::Receipt, schedule.IsAvoir ? -10 : 10, today().addDays(below(50)));
        schedule.Recalculate();
    }

    static std::unique_ptr<TReglement> paymentOf(const TradeSide &side)
    {
        using Payment = std::unique_ptr<TReglement>;
        return side.isPurchases ? Payment(create<TVyReglementFournisseur>()) : create<TVyReglementClient>();
    }

    bool withPayment(const std::function<bool(TReglement &)> &work)
    {
        const TradeSide &side = anySide();
        const auto key = anyKey("rgID FROM Reglement WHERE rgType=?", {QString(side.paymentType)});
        const auto payment = paymentOf(side);
        payment->SetKeyValue(key.value_or(NoKey));
        return key && payment->Refresh() && work(*payment);
    }

    bool allocate(TReglement &payment)
    {
        TEcheancier &schedule = payment.GetEcheancier();
        for (int times = 1 + below(4); times > 0 && schedule.Echeances().Count() > 0; --times) {
            const TEcheance due = *schedule.FindByIndex(below(schedule.Echeances().Count()));
            switch (below(8)) {
            case 0: schedule.ClearAllocationByID(due.ehID); break;
            case 1: schedule.AllocateByID(due.ehID, amountUpTo(30)); break;
            case 2:
                if (!due.ehSoldeDu.isZero())
                    due.ehSoldee ? schedule.ResetSoldee(due.ehID) : schedule.SetSoldee(due.ehID);
                break;
            default:
                if (!due.ehSoldee)
                    schedule.AutoAllocate(due.ehID);
            }
        }
        return post(payment);
    }

    QRandomGenerator random_;
    TradeShop::Document window_;
};

struct Operation {
    const char *name;
    bool (Trader::*run)();
    int weight;
};

inline constexpr Operation Operations[] = {
    {"enter", &Trader::enter, 8},
    {"change", &Trader::change, 7},
    {"change in an old window", &Trader::changeInOldWindow, 4},
    {"delete", &Trader::remove, 3},
    {"delete a successor", &Trader::removeSuccessor, 3},
    {"move a line", &Trader::moveLine, 4},
    {"attach a deposit", &Trader::attachDeposit, 3},
    {"transform", &Trader::transform, 6},
    {"deliver", &Trader::deliver, 4},
    {"group notes", &Trader::groupNotes, 1},
    {"correct", &Trader::correct, 2},
    {"pay", &Trader::pay, 5},
    {"reallocate", &Trader::reallocate, 3},
    {"unpay", &Trader::unpay, 2},
    {"change an opening balance", &Trader::changeOpeningBalance, 1},
    {"remit", &Trader::remit, 2},
    {"write the file", &Trader::writeFile, 3},
    {"return a debit", &Trader::returnDebit, 2},
    {"delete a remittance", &Trader::removeRemittance, 1},
};

/// For the tests that count the goods.
inline constexpr Operation GoodsOperations[] = {
    {"rearrange a line", &Trader::rearrange, 5},
    {"change a delivery", &Trader::correctDelivery, 4},
    {"split a bill", &Trader::split, 5},
};

/// Some hours later.
inline const Operation &nextOperation(Trader &trader, std::span<const Operation> further = {})
{
    setClock(now().addSecs(4 * 3600));
    scriptedPrompts().reset();
    scriptedPrompts().answerTo = [](const QString &question) {
        return question.contains("esa misma mercancía") ? Answer::No : Answer::Yes;
    };
    QList<const Operation *> urn;
    for (const std::span<const Operation> operations : {std::span<const Operation>(Operations), further}) {
        for (const Operation &operation : operations)
            urn.insert(urn.size(), operation.weight, &operation);
    }
    return *urn[trader.below(urn.size())];
}

} // namespace random_trade
