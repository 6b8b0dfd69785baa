#pragma once

#include "accounting/conversion/DocumentReader.h"
#include "accounting/entries/BookingRules.h"

namespace accounting {

/// What the goods of a document are booked for: before the prompt-payment discount, without the carriage, and
/// after the document's discount unless that has a line of its own.
Currency goodsAmount(const DocumentFigures &document, const BookingRules &rules);

/// The document's lines that have an amount, each with its share of `goodsAmount`. The shares add up to it to
/// the cent, and those of one VAT code follow that code's base.
std::vector<ArticleLine> bookedArticleLines(const DocumentFigures &document, const BookingRules &rules);

} // namespace accounting
