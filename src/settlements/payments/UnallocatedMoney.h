#pragma once

#include "platform/values/Currency.h"

#include <QDate>
#include <QStringList>

struct TradeSide;

/// What a third party has paid, or has been credited, and no due date has been settled with. One text each,
/// oldest first: "cobro del 01/12/2026, 1.210,00 €".
QStringList unallocatedMoney(const TradeSide &side, const QString &party);

/// What he owes by that day: his balance, without what he has to pay later. What he is credited counts at
/// once.
Currency owedBy(const TradeSide &side, const QString &party, QDate day);
