#pragma once

#include "documents/base/DocumentLines.h"

/// The stored line from which a cut or dragged one comes. What has been delivered of it goes along with the
/// first line that stands in its place; any further one is a copy, of which nothing has been delivered.
///
/// There is one for each such line, which the copies that wait to be pasted, the pasted line and the record
/// of the deletion share.
struct LineOrigin {
    QStringList key; ///< company, table and id
    int lineId;
    int documentType;
    LineState line;            ///< as stored
    QPointer<TVyPce> document; ///< that showed it last; null once that object has ended
    QPointer<TVyTreeListPce> pastedInto = {};
    bool billed = false; ///< a saved line has its goods

    /// Null for a line that stands for no stored one.
    static std::shared_ptr<LineOrigin> of(const TVyNodePce &line);
    /// The same, but null also for a line that has never been cut or dragged.
    static std::shared_ptr<LineOrigin> find(const TVyNodePce &line);
    /// Puts `pasted` in the place of the line that `copy` was made of, if that is still to be had.
    static void handOn(const TVyNodePce &copy, TVyNodePce &pasted);

    /// Whether an unsaved line stands in its place.
    bool isTaken() const;
    /// Whether `from` shows its document without the line, and has yet to be saved.
    bool isLeaving(const TVyPce &from) const;

private:
    bool mayGoTo(const TVyPce &target) const;
};
