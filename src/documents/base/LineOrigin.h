#pragma once

#include "documents/base/DocumentLines.h"

/// The stored line that a copied, cut or dragged one was made of; all its copies share this record. Pasted in
/// the place of that line, a copy brings along what has been delivered of it. Once one of them has been saved
/// there, it is the line that the others come from (documents/trade/DeliveredGoods.h).
struct LineOrigin {
    QString company; ///< its file
    int documentType = -1;
    int documentKey = -1;
    int lineId = -1;
    LineState line = {};            ///< as stored
    QList<int> noteLines = {};      ///< of notes, whose goods its bill held until it was saved without it
    QPointer<TVyPce> document = {}; ///< that showed it last; null once that object has ended
    QList<QPointer<TVyPce>> targets = {}; ///< into which its copies have been pasted

    /// Null for a line that stands for no stored one.
    static std::shared_ptr<LineOrigin> of(const TVyNodePce &line);
    /// Tells `pasted` where `copy` comes from, if it can stand in the place of that line: one in each
    /// document.
    static void handOn(const TVyNodePce &copy, TVyNodePce &pasted);

    /// Whether the company still has it.
    bool isStored() const;
    /// Whether `from` shows its document without the line, and has yet to be saved.
    bool isLeaving(const TVyPce &from) const;
    /// Whether an unsaved line of `target` stands in its place.
    bool isTakenBy(const TVyPce &target) const;
    bool isTaken() const;
    /// Whether it is the line of an open note that its copy bills: both stay.
    bool isBilledByCopy() const { return noteLines.contains(lineId); }
};
