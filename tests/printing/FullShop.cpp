#include "tests/printing/FullShop.h"

#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/ThirdParty.h"
#include "tests/support/Test.h"

FullShop::FullShop()
{
    setParameter("soLangue2", QVariant("English"));
    remittingBank("3");
    addOneOfEach("A");
    addOneOfEach("B");
}

void FullShop::addOneOfEach(const QString &letter) const
{
    setClock(now().addDays(1));
    const QString code = "K" + letter;
    const int number = 100 + letter[0].unicode();
    for (const auto &[table, prefix] : {std::pair<QString, QString>{"FamArt", "fa"},
                                        {"FamCli", "fc"},
                                        {"FamFour", "ff"},
                                        {"Localisation", "lo"},
                                        {"Unite", "un"}})
        insert(table, {{prefix + "ID", code}, {prefix + "Lib", "Nombre " + letter}});
    insert("Pays", {{"paID", 'Z' + code}, {"paPays", code}});
    insert("Departement", {{"dpID", code}, {"dpDep", code}});
    insert("CodePost", {{"cpID", 9000 + number}, {"cpCode", code}, {"cpVille", code}});
    insert("Civilite", {{"ciID", number}, {"ciLibelle", code}});
    insert("Log", {{"leID", number}, {"leType", 1}, {"leDate", now()}, {"leDescription", code}});
    addUser(code);
    terms(code, {30, 60});
    representative(code);
    save(*open<TVyClient>(debtor(code)), {{"clrpID", code}, {"clfcID", code}});
    prospect('P' + code);
    supplier(code, {{"foffID", code}});
    contact("Ana " + letter, code);
    contact<TVyContactProspect>("Pau " + letter, 'P' + code);
    contact<TVyContactFournisseur>("Eva " + letter, code);
    article(code, {{"arfaID", code}, {"arSuiviStk", true}});

    const Items items{{code, 2, Currency(number)}};
    pay(purchase(code, items), 10);
    const Doc sale = invoice(code, items);
    pay(sale, 20);
    quote(code, items);
    order(code, items);
    enter(DocType::PurchaseOrder, code, items);
    db().execute("UPDATE StockDepots SET sdStkMini=50");
    insert("FactPerio", {{"fpID", number}, {"fpveID", sale.key}, {"fpDateDebut", toValue(today())}});
    remit(directDebits(code, {30}));
    scriptedPrompts().reset();
}
