#include "accounting/conversion/ArticleAmounts.h"

namespace accounting {

namespace {

constexpr int ShareDecimals = 2;

/// What the lines of the slot's code, which come to `booked`, lack to agree with its base.
Currency shortfall(const DocumentFigures &document, const VatSlot &slot, Currency booked,
                   const BookingRules &rules)
{
    const Currency base = slot.code == document.carriageCode ? slot.base - document.carriage : slot.base;
    if (!rules.discountsApart)
        return base - booked.percent(100 - document.earlyPaymentRate, rules.decimals);
    // Where goods are exchanged, too little is left to tell a base before the discount by.
    if (booked.abs() > document.gross.abs())
        return {};
    // After a discount of 100 % the base no longer tells what it was.
    const Currency discounted = document.net - document.carriage;
    return discounted.isZero() ? Currency() : base.share(document.gross, discounted, rules.decimals) - booked;
}

void followBase(std::vector<ArticleLine> &lines, const DocumentFigures &document, const VatSlot &slot,
                const BookingRules &rules)
{
    Currency booked;
    for (const ArticleLine &line : lines) {
        if (line.vatCode == slot.code)
            booked += line.amount;
    }
    const Currency difference = shortfall(document, slot, booked, rules);
    if (difference.isZero())
        return;

    Currency left = difference;
    ArticleLine *takesRest = &lines.back();
    for (ArticleLine &line : lines) {
        if (line.vatCode != slot.code)
            continue;
        const Currency share =
            slot.base.isZero() ? Currency() : difference.share(line.amount, slot.base, ShareDecimals);
        line.amount += share;
        left -= share;
        takesRest = &line;
    }
    takesRest->amount += left;
}

} // namespace

Currency goodsAmount(const DocumentFigures &document, const BookingRules &rules)
{
    return rules.discountsApart ? document.gross : document.net - document.carriage + document.earlyPayment;
}

std::vector<ArticleLine> bookedArticleLines(const DocumentFigures &document, const BookingRules &rules)
{
    std::vector<ArticleLine> lines = document.lines;
    std::erase_if(lines, [](const ArticleLine &line) { return line.amount.isZero(); });
    if (lines.empty())
        return lines;

    if (!rules.discountsApart) {
        for (ArticleLine &line : lines)
            line.amount = line.amount.percent(100 - document.discountRate, rules.decimals);
    }
    for (const VatSlot &slot : document.vatSlots)
        followBase(lines, document, slot, rules);

    Currency left = goodsAmount(document, rules);
    for (const ArticleLine &line : lines)
        left -= line.amount;
    lines.back().amount += left;
    return lines;
}

} // namespace accounting
