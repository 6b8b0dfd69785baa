#pragma once

#include <QString>

#include <functional>

class TAppDatabase;

/// Brings the prices of the articles with these VAT codes ("2;3"; empty for all) in line with the company's
/// rates, keeping the price with or without VAT as its parameter says.
///
/// The articles are locked first. `saveRates` then runs in the same transaction as their prices, so both
/// change or neither does. After false the user has been told why; a failure of the database may also throw.
bool UpdateArticlePricesAfterVATChange(TAppDatabase &database, const QString &vatCodes,
                                       const std::function<bool()> &saveRates = {});
