#include "accounting/entries/Entry.h"

#include "documents/arithmetic/VatRecap.h"

#include <algorithm>

namespace accounting {

namespace {

using Line = TEcritureLigne;

void moveCarriageVat(std::vector<Line> &lines, const TEcritureCpta::SurchargedVatAccount &accountOf)
{
    bool surchargeSeen = false;
    for (Line &line : lines) {
        surchargeSeen |= line.isSurcharge;
        if (!surchargeSeen || line.role != Line::CarriageVat || line.isSurcharge)
            continue;
        if (const QString account = accountOf(line.vatCode); !account.isEmpty())
            line.account = account;
    }
}

void MergeLine(Line &into, const Line &other)
{
    into.amount += into.sense == other.sense ? other.amount : -other.amount;
    if (into.label != other.label)
        into.label = into.mergedLabel;
}

void mergeLines(std::vector<Line> &lines, const FormatNeeds &needs)
{
    const auto keyOf = [&](const Line &line) {
        return std::tuple(QStringView(line.account), line.isSurcharge,
                          needs.MergeByPortVat && line.role == Line::CarriageVat,
                          needs.taxesByCode && line.isTax() ? line.vatCode : NoVatCode);
    };
    auto merged = lines.begin();
    for (Line &line : lines) {
        const auto twin = std::find_if(lines.begin(), merged,
                                       [&](const Line &earlier) { return keyOf(earlier) == keyOf(line); });
        if (twin != merged)
            MergeLine(*twin, line);
        else
            std::swap(*merged++, line);
    }
    lines.erase(merged, lines.end());
}

} // namespace

QString SenseToText(Sense sense)
{
    return sense == Sense::Debit ? "D" : "H";
}

QString EntryTypeToText(EntryType type)
{
    return QChar("VARD"[int(type)]);
}

const TRecapTVALigne *TRecapTVA::FindByCode(int code) const
{
    const auto found = std::ranges::find(*this, code, &TRecapTVALigne::code);
    return found == end() ? nullptr : &*found;
}

Currency TEcritureCpta::imbalance(int decimals) const
{
    Currency difference;
    for (const Line &line : lines)
        difference += (line.debit() - line.credit()).rounded(decimals);
    return difference;
}

void TEcritureCpta::DropZeroLines(bool keepExemptVat)
{
    std::erase_if(lines, [=](const Line &line) {
        const bool isExemptVat = line.role == Line::Vat && !line.isSurcharge && line.vatCode == 0;
        return line.amount.isZero() && !(keepExemptVat && isExemptVat);
    });
}

void TEcritureCpta::Normalize(const FormatNeeds &needs, const SurchargedVatAccount &accountOf)
{
    moveCarriageVat(lines, accountOf);
    mergeLines(lines, needs);
    DropZeroLines(needs.KeepEmptyVatLines);
    for (Line &line : lines) {
        if (line.amount < 0) {
            line.amount = -line.amount;
            line.sense = OppositeSense(line.sense);
        }
    }
}

void TEcritureCpta::GroupBySense()
{
    if (!lines.empty())
        std::ranges::stable_partition(
            lines, [first = lines.front().sense](const Line &line) { return line.sense == first; });
}

} // namespace accounting
