#pragma once

#include <QHash>
#include <QStringList>

class TVyPceAchVte;

struct UnbilledGoods {
    double quantity = 0;
    QStringList notes; ///< whose bills hold less than they have moved
};

/// What the notes of a third party have moved, less what all his bills hold of it, by article in upper case.
/// It looks at those articles of which `held` tells how much `bill` itself holds now, whatever is stored.
///
/// It may lead to a question, but never decides: after a purge, or when documents have changed their third
/// party, bills rightly hold more than these notes have moved.
QHash<QString, UnbilledGoods> unbilledGoods(const TVyPceAchVte &bill, const QHash<QString, double> &held);
