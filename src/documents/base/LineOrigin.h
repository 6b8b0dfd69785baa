#pragma once

#include "documents/base/DocumentLines.h"

/// The stored line from which a cut or dragged one comes. What has been delivered of it goes along with the
/// first line that stands in its place; any further one is a copy, of which nothing has been delivered.
///
/// There is one for each such line, until the program ends.
struct LineOrigin {
    QString company; ///< its file
    int documentType;
    int lineId;
    LineState line = {};                ///< as stored
    QPointer<TVyPce> document = {};     ///< that showed it last; null once that object has ended
    QPointer<TVyPce> target = {};       ///< into which it was pasted last,
    int targetKey = -1;                 ///< which may show another record by now
    int billedBy = -1;                  ///< the document whose lines have its goods now
    std::optional<int> billedNext = {}; ///< the same after the save of `target`, which no longer has the line

    /// Null for a line that stands for no stored one.
    static std::shared_ptr<LineOrigin> of(const TVyNodePce &line);
    /// The same, but null also for a line that has never been cut or dragged.
    static std::shared_ptr<LineOrigin> find(const TVyNodePce &line);
    /// Those that were pasted into `target`, from which the pasted lines may have gone again.
    static QList<std::shared_ptr<LineOrigin>> pastedInto(const TVyPce &target);
    /// Puts `pasted` in the place of the line that `copy` was made of, if that is still to be had. A line
    /// that moves is about to go from its own document.
    static void handOn(const TVyNodePce &copy, TVyNodePce &pasted, bool moves);
    /// Once `target` shows another document, or its edit is given up, what is typed there has nothing to do
    /// with the lines that were pasted.
    static void forgetPasted(const TVyPce &target);

    /// Whether the company still has it.
    bool isStored() const;
    /// Whether an unsaved line stands in its place.
    bool isTaken() const;
    /// Whether `from` shows its document without the line, and has yet to be saved.
    bool isLeaving(const TVyPce &from) const;

private:
    bool mayGoTo(const TVyPce &to) const;
};
