#include "documents/trade/Chronology.h"

#include "business/records/ReferenceRecords.h"
#include "documents/DocumentKinds.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"

namespace {

constexpr TextId DateOutOfOrder{11017};
constexpr TextId NumberOutOfOrder{11018};

TAppErrors *gatheredWarnings = nullptr;

struct SplitNumber {
    explicit SplitNumber(const QString &number) : digits(TrailingDigits(number))
    {
        series = number.chopped(digits.size());
        while (digits.startsWith('0'))
            digits.remove(0, 1);
    }

    bool isOfSeries(const SplitNumber &other) const { return sameText(series, other.series); }
    /// In one series.
    bool isAbove(const SplitNumber &other) const
    {
        return digits.size() == other.digits.size() ? digits > other.digits
                                                    : digits.size() > other.digits.size();
    }

    QString series;
    QString digits; ///< without leading zeros
};

/// The latest date of those that the document of `place` should follow, when that is later than its own.
QDate laterDate(const StoredDocuments &documents, const PlaceInSeries &place)
{
    const SplitNumber own(place.number);
    for (const QVariantList &row : documents.rows(SQLTop(place.isNew ? 0 : 1) + "veDate,veNumero",
                                                  "veType=? AND veDate>=? AND veID<>? ORDER BY veDate DESC",
                                                  {place.type, toValue(place.date.addDays(1)), place.key})) {
        if (!place.isNew || own.isOfSeries(SplitNumber(valueAs<QString>(row[1]))))
            return valueAs<QDate>(row[0]);
    }
    return {};
}

/// The highest number of the series, when that is above the document's own.
QString higherNumber(const StoredDocuments &documents, const PlaceInSeries &place)
{
    constexpr QChar BehindDigits = 'A';
    const SplitNumber own(place.number);
    const qsizetype length = own.series.size() + own.digits.size();
    // The index is in the order of texts. Zeros in front make that the order of the numbers too, and only
    // what follows is read. Without them 1000 stands before 999, and the engine passes over all that is
    // shorter.
    const QString from = length < place.number.size() ? place.number : own.series;
    QString highest = place.number;
    for (const QVariantList &row :
         documents.rows("veNumero",
                        "veType=? AND veNumero>=? AND veNumero<? AND SUBSTRING(veNumero,?,1)<>'' AND "
                        "(veNumero>? OR SUBSTRING(veNumero,?,1)<>'')",
                        {place.type, from, own.series + BehindDigits, length, place.number, length + 1})) {
        const auto number = valueAs<QString>(row.first());
        if (const SplitNumber other(number); other.isOfSeries(own) && other.isAbove(SplitNumber(highest)))
            highest = number;
    }
    return highest == place.number ? QString() : highest;
}

} // namespace

QString chronologyWarning(const TradeSide &side, const PlaceInSeries &place)
{
    const StoredDocuments documents(side);
    if (const QDate latest = laterDate(documents, place); latest.isValid())
        return FormatText(DateOutOfOrder, place.number, formatDate(place.date), formatDate(latest));

    const QString higher = place.isNew ? higherNumber(documents, place) : QString();
    return higher.isEmpty() ? QString()
                            : FormatText(NumberOutOfOrder, place.number, formatDate(place.date), higher);
}

QString warningOfLeftQuarter(QDate former, const PlaceInSeries &place)
{
    const auto quarterOf = [](QDate date) { return QDate(date.year(), (date.month() - 1) / 3 * 3 + 1, 1); };
    const bool wasDeclared =
        quarterOf(former) < quarterOf(today()) && quarterOf(former) != quarterOf(place.date);
    return !wasDeclared ? QString()
                        : Format(::tr("La pièce %s quitte le trimestre de son ancienne date, le %s, qui est "
                                      "peut-être déjà déclaré."),
                                 place.number, formatDate(former));
}

QStringList possiblyDeclared(const TradeSide &side, const QList<int> &documents)
{
    QStringList declared;
    if (documents.isEmpty() || !GetAppVars().HasArchiving())
        return declared;
    const StoredDocuments stored(side);
    QHash<int, QDate> latest;
    for (const QVariantList &row : stored.rows(
             "veType,veDate,veNumero", SQLKeyIn("veID", documents) + " ORDER BY veDate,veNumero", {})) {
        const auto type = valueAs<int>(row[0]);
        const auto date = valueAs<QDate>(row[1]);
        const DocumentKind *kind = findDocumentKind(type);
        if (!kind || !kind->isOwed())
            continue;
        if (!latest.contains(type))
            latest[type] = valueAs<QDate>(stored.first("MAX(veDate)", "veType=?", {type}));
        if (date < latest[type] || date < QDate(today().year(), today().month(), 1))
            declared << valueAs<QString>(row[2]) + " (" + formatDate(date) + ')';
    }
    return declared;
}

void logChronologyWarning(const TradeSide &side, const QString &warning)
{
    const auto event = create<TVyEvenement>();
    event->setOption(ooSilent);
    bool logged = event->Append();
    if (logged) {
        event->field("leType").SetValue(side.isPurchases ? 2 : 1);
        event->field("leDescription").SetAsString(warning);
        event->field("leDate").SetValue(now());
        logged = event->Post();
    }
    if (!logged)
        throw Error(event->GetErrors().text());
}

void showChronologyWarningLater(const QString &warning)
{
    if (gatheredWarnings)
        gatheredWarnings->AddError(warning, ekWarning);
    else
        showWarning(warning);
}

ChronologyWarnings::ChronologyWarnings() : gathering_(gatheredWarnings, &warnings_) {}

void ChronologyWarnings::show() const
{
    if (!warnings_.isEmpty())
        showErrorList(warnings_, {.okOnly = true});
}
