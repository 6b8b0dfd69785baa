#include "documents/trade/Chronology.h"

#include "business/records/ReferenceRecords.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

namespace {

constexpr TextId DateOutOfOrder{11017};
constexpr TextId NumberOutOfOrder{11018};

TAppErrors *gatheredWarnings = nullptr;

struct SplitNumber {
    explicit SplitNumber(const QString &number) : digits(TrailingDigits(number))
    {
        prefix = number.chopped(digits.size());
        while (digits.startsWith('0'))
            digits.remove(0, 1);
    }

    QString prefix;
    QString digits; ///< without leading zeros
};

/// The highest of the other numbers of the kind from `lowest` on, in the order of texts.
QString highestNumber(const StoredDocuments &documents, const PlaceInSeries &place, const QString &lowest)
{
    QString highest;
    for (const QVariantList &row : documents.rows("veNumero", "veType=? AND veNumero>=? AND veID<>?",
                                                  {place.type, lowest, place.key})) {
        if (const auto number = valueAs<QString>(row.first()); compareDocumentNumbers(number, highest) > 0)
            highest = number;
    }
    return highest;
}

/// Empty when there is none.
QString numberAbove(const StoredDocuments &documents, const PlaceInSeries &place)
{
    const auto isAbove = [&](const QString &number) {
        return compareDocumentNumbers(number, place.number) > 0;
    };
    // The index is in the order of texts. What a counter hands out is the last of them as a rule, so that
    // a save needn't read the whole series.
    if (!place.numberTyped && !isAbove(highestNumber(documents, place, place.number)))
        return {};
    const QString highest = highestNumber(documents, place, SplitNumber(place.number).prefix);
    return isAbove(highest) ? highest : QString();
}

} // namespace

int compareDocumentNumbers(const QString &a, const QString &b)
{
    const SplitNumber first(a), second(b);
    if (const int byPrefix = first.prefix.compare(second.prefix, Qt::CaseInsensitive))
        return byPrefix;
    if (const qsizetype byLength = first.digits.size() - second.digits.size())
        return int(byLength);
    return first.digits.compare(second.digits);
}

QString chronologyWarning(const TradeSide &side, const PlaceInSeries &place)
{
    const StoredDocuments documents(side);
    const auto latest = valueAs<QDate>(documents.first(
        SQLTop(1) + "veDate", "veType=? AND veID<>? ORDER BY veDate DESC", {place.type, place.key}));
    if (latest.isValid() && place.date < latest)
        return FormatText(DateOutOfOrder, place.number, formatDate(place.date), formatDate(latest));

    const QString higher = place.isNew ? numberAbove(documents, place) : QString();
    return higher.isEmpty() ? QString()
                            : FormatText(NumberOutOfOrder, place.number, formatDate(place.date), higher);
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
