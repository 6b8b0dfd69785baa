#include "business/company/DataUpgrades.h"

#include "business/RecordTypes.h"
#include "business/company/DefaultRows.h"
#include "business/company/ParameterTable.h"
#include "business/schema/DocumentFamilies.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Clock.h"

namespace {

constexpr TextId MainBankName{12356};

/// Null when the company has no such row.
QVariant ReadCompanyValue(TAppDatabase &database, const QString &name)
{
    return database.value("SELECT soValue FROM Societe WHERE soField=?", {name});
}

void addCompanyValue(TAppDatabase &database, const QString &name, const QString &value)
{
    if (database.rows("SELECT soField FROM Societe WHERE soField=?", {name}).isEmpty())
        database.execute("INSERT INTO Societe (soField, soValue, soUser, soWks) VALUES (?, ?, '', '')",
                         {name, value});
}

void insertAudited(TAppDatabase &database, const QString &table, QStringList fields, QVariantList values)
{
    const QString prefix = database.GetDictionary().GetTablePrefix(table);
    const QString user = database.GetAppUser().UserCode;
    fields << prefix + "CreaDate" << prefix + "CreaUser" << prefix + "ModiDate" << prefix + "ModiUser";
    values << now() << user << now() << user;
    database.InsertRecord(table, fields, values, true);
}

/// A company that lived on the former default rates keeps them.
void UpgradeVatRates(TAppDatabase &database)
{
    addCompanyValue(database, "tvTaux3", "16");
    addCompanyValue(database, "tvTaux2", "7");
}

/// Before the six positions of a sales document had codes of their own, position n stood for code n.
void UpgradeVatPositions(TAppDatabase &database)
{
    constexpr int Positions = 6;
    QStringList codes, withoutCode;
    for (int n = 0; n < Positions; ++n) {
        codes << QString("vetvID%1=%1").arg(n);
        withoutCode << QString("COALESCE(vetvID%1, 0)<=0").arg(n);
    }
    database.execute("UPDATE PceVenEnt SET " + codes.join(", ") + ", veTxTva0=0 WHERE " +
                     withoutCode.join(" AND "));
}

void UpgradeAccountParameters(TAppDatabase &database)
{
    // Without a row, all three have the same default.
    const QVariant sales = ReadCompanyValue(database, "cpCpteVe");
    if (isNothing(sales))
        return;
    for (const char *name : {"cpCpteVeCEE", "cpCpteVeExp"}) {
        database.execute("DELETE FROM Societe WHERE soField=? AND COALESCE(soValue, '')=''", {name});
        addCompanyValue(database, name, valueAs<QString>(sales));
    }
}

void UpgradeDocumentOrder(TAppDatabase &database)
{
    const auto documents = database.rows("SELECT veID FROM PceVenEnt ORDER BY veDate, veID");
    if (documents.isEmpty())
        return;
    int order = takeNumbers(database, "PieceOrdre", int(documents.size()));
    for (const QVariantList &document : documents)
        database.execute("UPDATE PceVenEnt SET veOrdre=? WHERE veID=?", {order++, document.first()});
}

void UpgradeTermInstalments(TAppDatabase &database)
{
    const auto terms = database.rows("SELECT mrID, mrMoyenPmnt, mrNbrJ FROM ModeReg "
                                     "WHERE NOT EXISTS (SELECT meID FROM ModeRegEch WHERE memrID=mrID)");
    for (const QVariantList &term : terms) {
        const int days = convertValue<int>(term[2]).value_or(0);
        const QString rule = days == 0 ? "CPT" : days > 0 ? "NET" : "";
        insertAudited(
            database, "ModeRegEch",
            {"meID", "memrID", "mePercent", "meModePmnt", "meMoisCpt", "meNbrJ", "meJour", "meMoyenPmnt"},
            {takeNumbers(database, "ModeRegEch"), term[0], 100, rule, false, days, 0, term[1]});
    }
}

QString FindFreeBankID(TAppDatabase &database)
{
    constexpr int Length = 5;
    QString id = "01";
    while (!database.rows("SELECT bqID FROM Banque WHERE bqID=?", {id}).isEmpty() &&
           IncrementNumericSuffix(id, 1, false, Length)) {
    }
    return id;
}

/// The one bank account that the parameters held becomes a row of Banque.
void UpgradeCompanyBank(TAppDatabase &database)
{
    constexpr std::pair<const char *, const char *> Moves[] = {
        {"soNomBqe", "bqNom"},      {"soAgenceRIB", "bqAgenceRIB"}, {"soGuichetRIB", "bqGuichetRIB"},
        {"soCpteRIB", "bqCpteRIB"}, {"soCleRIB", "bqCleRIB"},       {"soSuffixe", "bqSuffixe"}};

    QStringList columns, texts;
    for (const auto &[parameter, column] : Moves) {
        const QVariant value = ReadCompanyValue(database, parameter);
        if (isNothing(value))
            return;
        columns << column;
        texts << valueAs<QString>(value).trimmed().left(
            database.GetDictionary().FindColumn("Banque", column)->Size());
    }
    if (texts.join("").isEmpty())
        return;
    if (texts.first().isEmpty())
        texts.first() = LoadText(MainBankName);

    const bool isMain = database.rows("SELECT bqID FROM Banque WHERE bqPrincipale<>?", {false}).isEmpty();
    insertAudited(database, "Banque",
                  columns << "bqID"
                          << "bqPrincipale",
                  QVariantList(texts.begin(), texts.end()) << FindFreeBankID(database) << isMain);
    for (const auto &[parameter, column] : Moves)
        database.execute("DELETE FROM Societe WHERE soField=?", {parameter});
}

void UpgradeArticleAccounts(TAppDatabase &database)
{
    QStringList accounts;
    for (int code = 0; code < VatCodeCount; ++code)
        accounts << QString("arCpteVte%1=COALESCE(NULLIF(arCpteVte%1, ''), arCpteVte)").arg(code);
    database.execute("UPDATE Article SET " + accounts.join(", "));
}

void UpgradeDormantArticles(TAppDatabase &database)
{
    if (database.GetDictionary().FindColumn("Article", "arSommeil"))
        database.execute("UPDATE Article SET arSommeil=? WHERE arSommeil IS NULL", {false});
}

void UpgradeTaxIdTypes(TAppDatabase &database)
{
    for (const DocFamily family : {DocFamily::Sales, DocFamily::Purchases})
        database.execute(onSide(family, "UPDATE Client SET clTypeCIF='1' WHERE clCIF IS NOT NULL AND "
                                        "COALESCE(clTypeCIF, '')=''"));
}

void UpdatePaymentStates(TAppDatabase &database, DocFamily family, const QList<int> &types)
{
    const QString no = SQLBoolToStr(false);
    const auto sumOf = [&no](const QString &amount, bool settled) {
        return SQLSum(
            QString("CASE WHEN ehSoldee%1%2 THEN %3 ELSE 0 END").arg(settled ? "<>" : "=", no, amount));
    };
    const QString dueDates = "SELECT ehIDDoc, " + sumOf("ehSoldeDu", false) + " AS openDue, " +
                             sumOf("ehMontant", false) + " AS openAmount, " + sumOf("ehMontant", true) +
                             " AS settled FROM Echeance WHERE ehType" +
                             (family == DocFamily::Purchases ? "<>" : "=") + no + " GROUP BY ehIDDoc";
    QStringList kinds;
    for (const int type : types)
        kinds << SQLIntToStr(type);
    const QString select = "SELECT veID, openDue, openAmount, settled, veNetPayer, veMontTTC FROM PceVenEnt "
                           "LEFT JOIN (" +
                           dueDates + ") dues ON ehIDDoc=veID WHERE veType IN (" + kinds.join(',') + ')';
    const auto invoices = database.rows(onSide(family, select));

    const QString update = onSide(family, "UPDATE PceVenEnt SET veDocPaye=? WHERE veID=?");
    for (const QVariantList &invoice : invoices) {
        const auto amount = [&invoice](int column) { return valueAs<Currency>(invoice[column]); };
        const Currency openDue = amount(1), openAmount = amount(2), settled = amount(3);
        const Currency toPay = amount(4), total = amount(5);
        const bool partlyPaid = openDue != openAmount || total != toPay || !settled.isZero();
        database.execute(update, {openDue.isZero() ? "PA" : partlyPaid ? "PP" : "NP", invoice.first()});
    }
}

/// Of invoices and credit notes of every sort.
void UpgradePaymentStates(TAppDatabase &database)
{
    using namespace DocType;
    UpdatePaymentStates(database, DocFamily::Sales,
                        {SalesInvoice, SalesCorrective, SalesCreditNote, DepositInvoice, DepositCreditNote});
    UpdatePaymentStates(database, DocFamily::Purchases,
                        {PurchaseInvoice, PurchaseCorrective, PurchaseCreditNote});
}

constexpr bool AlsoAtOtherLevel = true;

// clang-format off
constexpr DataUpgrade Upgrades[] = {
    {UpgradeVatRates,          1'0190},
    {UpgradeVatPositions,      1'0045},
    {UpgradeAccountParameters, 1'0065},
    {UpgradeDocumentOrder,     1'0091, AlsoAtOtherLevel},
    {UpgradeTermInstalments,   1'0092, AlsoAtOtherLevel},
    {UpgradeCompanyBank,       1'0128, AlsoAtOtherLevel},
    {UpgradeArticleAccounts,   1'0172, AlsoAtOtherLevel},
    {UpgradeDormantArticles,   1'0179},
    {UpgradeTaxIdTypes,        1'0187},
    {UpgradePaymentStates,     1'0189},
};
// clang-format on

constexpr int DepotsSince = 1'0091;

QList<DataUpgrade> &upgradesOfLaterRooms()
{
    static QList<DataUpgrade> upgrades;
    return upgrades;
}

} // namespace

void addDataUpgrade(const DataUpgrade &upgrade)
{
    if (!upgradesOfLaterRooms().contains(upgrade))
        upgradesOfLaterRooms() << upgrade;
}

void runDataUpgrades(TAppDatabase &database, StoredFormat stored)
{
    const auto runIfNeeded = [&](const DataUpgrade &upgrade) {
        if (stored.version < Currency::fromRaw(upgrade.since) || (upgrade.atOtherLevel && stored.otherLevel))
            upgrade.run(database);
    };
    std::ranges::for_each(Upgrades, runIfNeeded);
    std::ranges::for_each(upgradesOfLaterRooms(), runIfNeeded);
}

bool mayLackDepots(StoredFormat stored)
{
    return stored.version < Currency::fromRaw(DepotsSince) || stored.otherLevel;
}
