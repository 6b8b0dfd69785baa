#include "accounting/transfer/LeftBehind.h"

#include "accounting/conversion/DocumentReader.h"
#include "accounting/conversion/PaymentEntries.h"
#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

namespace accounting {

namespace {

/// `from` selects the records of all days, and `wasTransferred` those that have ever been in the accounts.
std::optional<Selection> before(const Selection &selection, QDate lookedForSince, const QString &from,
                                const QString &dateColumn, const QString &wasTransferred)
{
    if (!selection.from.isValid())
        return std::nullopt;
    const auto first = valueAs<QDate>(
        GetAppDatabase().value("SELECT MIN(" + dateColumn + ')' + from + " AND " + wasTransferred));
    // Months are transferred whole, and what comes late may be dated before all that was there.
    QDate start(first.year(), first.month(), 1);
    if (lookedForSince.isValid() && (!start.isValid() || lookedForSince < start))
        start = lookedForSince;
    if (!start.isValid() || start >= selection.from)
        return std::nullopt;
    return Selection{.from = start, .to = selection.from.addDays(-1)};
}

QString amountText(Currency amount)
{
    return Format("%n %s", amount, GetAppParamsVy().GetCurrencySymbol());
}

} // namespace

std::optional<Selection> documentsLeftBehind(const TradeSide &side, const Selection &selection,
                                             QDate lookedForSince)
{
    const QString no = "<>" + SQLBoolToStr(false);
    return before(selection, lookedForSince, DocumentReader(side).from({.alsoTransferred = true}),
                  side.sql("veDate"), side.sql("(veTransCpta" + no + " OR veCptaAvant" + no + ')'));
}

std::optional<Selection> paymentsLeftBehind(const TradeSide &side, const Selection &selection,
                                            QDate lookedForSince)
{
    return before(selection, lookedForSince, paymentsFrom(side, {.alsoTransferred = true}), "rgDate",
                  "rgTrans<>" + SQLBoolToStr(false));
}

QStringList describeDocuments(const TradeSide &side, const Selection &selection)
{
    const QString sql = "SELECT veType,veNumero,veDate,veNom,veMontTTC,veCptaAvant" +
                        DocumentReader(side).from(selection) + " ORDER BY veDate,veID";
    QStringList lines;
    for (Rows row = GetAppDatabase().query(side.sql(sql)); row.next();)
        lines << Format("%s %s, %s, %s, %s", findDocumentKind(int(row.integer(0)))->name(), row.text(1),
                        formatDate(row.dateTime(2).date()), row.text(3), amountText(row.money(4))) +
                     (row.boolean(5) ? ' ' + tr("(transférée, puis modifiée)") : QString());
    return lines;
}

QStringList describePayments(const TradeSide &side, const Selection &selection)
{
    QStringList lines;
    for (Rows row = GetAppDatabase().query("SELECT rgDate,rgTiersID,rgMontant" +
                                           paymentsFrom(side, selection) + " ORDER BY rgDate,rgID");
         row.next();)
        lines << Format(side.isPurchases ? tr("Paiement du %s, %s, %s") : tr("Règlement du %s, %s, %s"),
                        formatDate(row.dateTime(0).date()), row.text(1), amountText(row.money(2)));
    return lines;
}

QString noticeOfChangedDocuments(const TradeSide &side, const Selection &selection)
{
    const QString sql = "SELECT veNumero" + DocumentReader(side).from(selection) + " AND veCptaAvant<>" +
                        SQLBoolToStr(false) + " ORDER BY veNumero";
    QStringList numbers;
    for (Rows row = GetAppDatabase().query(side.sql(sql)); row.next();)
        numbers << row.text(0);
    return numbers.isEmpty()
               ? QString()
               : Format(
                     tr("Modifiées après leur transfert : %s. Leur écriture entière est de nouveau dans le "
                        "fichier ; la précédente est à supprimer en comptabilité."),
                     numbers.join(", "));
}

QString noticeOfPaymentsWithoutBank(const TradeSide &side, const Selection &selection)
{
    const QVariantList found =
        GetAppDatabase()
            .rows("SELECT COUNT(*)," + SQLSum("rgMontant") + paymentsFrom(side, selection, false))
            .value(0);
    const int count = valueAs<int>(found.value(0));
    if (count == 0)
        return {};
    return Format(
        side.isPurchases
            ? tr("Paiements sans banque, en espèces par exemple : %d, pour %s en tout. Ils n'ont pas "
                 "d'écriture ; avec une banque, ils partent au prochain transfert.")
            : tr("Règlements sans banque, en espèces par exemple : %d, pour %s en tout. Ils n'ont pas "
                 "d'écriture ; avec une banque, ils partent au prochain transfert."),
        count, amountText(valueAs<Currency>(found.value(1))));
}

QString listed(const QStringList &lines)
{
    constexpr qsizetype Most = 12;
    QString text = lines.mid(0, Most).join('\n');
    if (lines.size() > Most)
        text += '\n' + Format(tr("et %d de plus"), int(lines.size() - Most));
    return text;
}

} // namespace accounting
