#pragma once

#include <QHash>
#include <QString>

class TVyPceAchVte;

// Goods that have been delivered move once, whatever becomes of the lines that order or bill them:
//
// - What had been delivered of the lines that a save removes, or that now have another article, passes to the
//   lines of the same article that are new or have grown, as if these had been typed over the former ones.
// - A line that was cut or dragged into another bill of its kind brings it along
// (documents/base/LineOrigin.h),
//   but only once that other document has been saved without the line.
// - What no line takes stays delivered. An order refuses such a save; a bill whose notes have delivered more
//   than its lines hold asks whether lines that are added later mean these goods.

/// Passes on what the lines have lost, and gives what nobody takes, by article in upper case. It can run any
/// number of times before the save.
QHash<QString, double> passOnDelivered(TVyPceAchVte &document);

/// The same for a bill that is about to be saved, with all that has to be asked. False when the save must
/// wait; the user knows why.
bool settleDeliveredGoods(TVyPceAchVte &bill);
/// After its save: no further copy of a moved line brings the same goods.
void keepDeliveredGoods(TVyPceAchVte &bill);
