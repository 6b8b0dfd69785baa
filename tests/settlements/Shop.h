#pragma once

#include "settlements/TradeSide.h"
#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/ThirdParty.h"
#include "tests/business/ProductCompany.h"

/// Fields by name, set in this order as a user would type them.
using FieldValues = QList<std::pair<QString, QVariant>>;

/// Comes first among the bases, so that the company is made with this room registered and the clock stopped.
struct ShopOpening {
    ShopOpening();
    ~ShopOpening();
};

/// One small company, with helpers in the words of the trade. It is 15 March 2010, and nothing has been shown
/// to the user yet. A helper throws when the program refuses what it is asked.
///
/// At its end the books must agree, or the running test fails. A later room derives its own shop, with more
/// helpers and checks; a test that damages the books on purpose repairs them before it ends.
class Shop : private ShopOpening, public ProductCompany {
public:
    Shop();
    ~Shop();

    // Each saves a new one in Spain, named like its code unless `values` say otherwise, and gives its key.
    QString customer(const QString &code, const FieldValues &values = {}) const;
    QString prospect(const QString &code, const FieldValues &values = {}) const;
    QString supplier(const QString &code, const FieldValues &values = {}) const;
    QString representative(const QString &code, const FieldValues &values = {}) const;
    /// `contact<TVyContactFournisseur>("Eva", "ACME")`
    template <class Contact = TVyContactClient>
    QString contact(const QString &name, const QString &thirdParty = {}) const
    {
        return add<Contact>({{"coNom", name}, {"coTiersID", thirdParty}});
    }

    /// The stored balances.
    Currency owedBy(const QString &customer) const;
    Currency owedTo(const QString &supplier) const;

    // Due dates and payments (ShopPayments.cpp)

    /// A bare invoice header with due dates of these amounts, a day apart from today on; gives their keys.
    QList<int> bill(const QString &thirdParty, const QList<Currency> &amounts,
                    const TradeSide &side = salesSide()) const;
    /// Saves a payment, allocated to those due dates in turn as far as it goes, and gives its key.
    static int payment(const QString &thirdParty, Currency amount, const QList<int> &dueDates = {},
                       const TradeSide &side = salesSide());
    Currency openOf(int dueDate) const;

    // Remittances (ShopRemittances.cpp)

    /// A bank that can present remittances; the company gets its tax number too.
    void remittingBank(const QString &code) const;
    /// A customer with a valid bank account.
    QString debtor(const QString &code) const;
    /// A `bill` to be paid by direct debit.
    QList<int> directDebits(const QString &customer, const QList<Currency> &amounts) const;
    /// Saves a remittance of those due dates, and gives its key.
    int remit(const QList<int> &dueDates, const QString &bank = "3") const;

    // Any business object

    template <class Object>
    static std::unique_ptr<Object> open(const QVariant &key)
    {
        auto object = create<Object>();
        load(*object, key);
        return object;
    }
    template <class Object>
    static QString add(const FieldValues &values)
    {
        return append(*create<Object>(), values);
    }
    static void fill(TAppObjData &object, const FieldValues &values);
    static void save(TAppObjData &object, const FieldValues &values = {});

    // The books

    /// Gives a line for each figure that disagrees. It outlives a derived shop, so it may not use that.
    using BooksCheck = std::function<QStringList(TAppDatabase &)>;
    void addBooksCheck(const QString &name, BooksCheck check);
    /// Empty while the books agree.
    QStringList disagreements() const;

private:
    void addPaymentChecks();
    static void load(TAppObjData &object, const QVariant &key);
    static QString append(TAppObjData &object, const FieldValues &values);

    QList<std::pair<QString, BooksCheck>> checks_;
};
