#include "tests/settlements/Shop.h"

#include "platform/values/Clock.h"
#include "settlements/Registration.h"
#include "settlements/third_parties/Balances.h"
#include "tests/support/Test.h"

namespace {

FieldValues namedInSpain(const QString &prefix, const QString &code)
{
    return {{prefix + "ID", code}, {prefix + "Nom", code}, {prefix + "paID", "ES"}};
}

/// Adds the rows up one by one, apart from the program's own recomputation.
QStringList wrongBalances(TAppDatabase &database, const TradeSide &side)
{
    const auto money = [](const QVariant &value) { return valueAs<Currency>(value); };
    const auto code = [](const QVariantList &row) { return valueAs<QString>(row.first()).toUpper(); };

    QHash<QString, Currency> moved;
    const QString dueDates = side.sql("SELECT veTiersID, ehMontant, ehSoldee, ehSoldeDu FROM PceVenEnt, "
                                      "Echeance WHERE ehIDDoc=veID AND ehType=?");
    for (const QVariantList &row : database.rows(dueDates, {side.isPurchases}))
        moved[code(row)] += money(row[1]) - (valueAs<bool>(row[2]) ? money(row[3]) : Currency());
    for (const QVariantList &row :
         database.rows("SELECT rgTiersID, rgMontant FROM Reglement WHERE rgType=?", {side.paymentType}))
        moved[code(row)] -= money(row[1]);

    QStringList wrong;
    for (const QVariantList &row : database.rows(side.sql("SELECT clID, clSoldeInit, clSolde FROM Client"))) {
        const Currency expected = money(row[1]) + moved.value(code(row));
        if (money(row[2]) != expected)
            wrong << QString("%1 has %2 instead of %3")
                         .arg(code(row), money(row[2]).toString(), expected.toString());
    }
    return wrong;
}

void require(bool done, const TAppObjData &object, const QString &what)
{
    if (!done)
        throw Error(QString("%1 %2 was not %3: %4")
                        .arg(object.ClassName(), object.keyText(), what, object.GetErrors().text()));
}

} // namespace

ShopOpening::ShopOpening()
{
    const ProductClasses product;
    registerSettlements();
    setClock(wallTime({2010, 3, 15}, {10, 0}));
    scriptedPrompts().reset();
}

ShopOpening::~ShopOpening()
{
    setClock({});
    // An answer that nobody has asked for fails this test, not the next one.
    scriptedPrompts().reset();
}

Shop::Shop()
{
    addBooksCheck("customer's balance",
                  [](TAppDatabase &books) { return wrongBalances(books, salesSide()); });
    addBooksCheck("supplier's balance",
                  [](TAppDatabase &books) { return wrongBalances(books, purchaseSide()); });
    addPaymentChecks();
}

Shop::~Shop()
{
    if (const QStringList found = disagreements(); !found.isEmpty())
        QTest::qFail(qPrintable("The books don't agree:\n" + found.join('\n')), __FILE__, __LINE__);
}

QString Shop::customer(const QString &code, const FieldValues &values) const
{
    return add<TVyClient>(namedInSpain("cl", code) + values);
}

QString Shop::prospect(const QString &code, const FieldValues &values) const
{
    return add<TVyProspect>(namedInSpain("cl", code) + values);
}

QString Shop::supplier(const QString &code, const FieldValues &values) const
{
    return add<TVyFournisseur>(namedInSpain("fo", code) + values);
}

QString Shop::representative(const QString &code, const FieldValues &values) const
{
    return add<TVyRepresentant>(FieldValues{{"rpID", code}, {"rpNom", code}} + values);
}

Currency Shop::owedBy(const QString &customer) const
{
    return storedBalance(db(), salesSide(), customer);
}

Currency Shop::owedTo(const QString &supplier) const
{
    return storedBalance(db(), purchaseSide(), supplier);
}

void Shop::load(TAppObjData &object, const QVariant &key)
{
    object.SetKeyValue(key);
    require(object.Refresh(), object, "loaded");
}

QString Shop::append(TAppObjData &object, const FieldValues &values)
{
    require(object.Append(), object, "started");
    save(object, values);
    return object.keyText();
}

void Shop::fill(TAppObjData &object, const FieldValues &values)
{
    for (const auto &[name, value] : values)
        object.field(name).SetValue(value);
}

void Shop::save(TAppObjData &object, const FieldValues &values)
{
    fill(object, values);
    require(object.Post(), object, "saved");
}

void Shop::addBooksCheck(const QString &name, BooksCheck check)
{
    checks_.emplaceBack(name, std::move(check));
}

QStringList Shop::disagreements() const
{
    QStringList found;
    for (const auto &[name, check] : checks_) {
        try {
            for (const QString &line : check(db()))
                found << name + ": " + line;
        } catch (const Error &error) {
            found << name + " can't be checked: " + error.message();
        }
    }
    return found;
}
