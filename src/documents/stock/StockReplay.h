#pragma once

#include <QDate>

class TStock;

/// Values the moves of an article from that day on, in all depots, and writes back those whose figures have
/// changed. It reads them once. `sides` tells the kinds of document apart. Throws when a statement fails.
void replayMoves(const TStock &sides, const QString &articleId, QDate from);
