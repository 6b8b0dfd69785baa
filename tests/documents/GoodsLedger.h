#pragma once

#include <QHash>
#include <QMap>
#include <QStringList>

#include <functional>

class TAppDatabase;

/// Counts the goods of a shop from what its notes and bills say, step by step, for a user whose added lines
/// are further goods.
///
/// What notes have moved of a bill, it works out from the notes and from how the lines have changed since the
/// last step. It compares the sums with the stock and with what the program has stored; only how a sum is
/// spread over the lines of one article is taken from there.
class GoodsLedger {
public:
    explicit GoodsLedger(TAppDatabase &books) : books_(books) {}

    /// After each step: a line for each figure that is wrong.
    QStringList follow();

private:
    struct Document {
        int type;
        int source;    ///< that it was made of
        int successor; ///< that was made of it
    };
    struct Line {
        int document;
        QString article;
        double quantity;
        double moved = 0; ///< by notes
    };
    struct Side {
        QHash<int, Document> documents;
        QMap<int, Line> lines;
        QHash<std::pair<int, QString>, double> notOrdered; ///< by order and article
    };
    using Quantities = QMap<QString, double>;

    Side read(bool purchases, const QString &moved) const;
    static Quantities quantitiesOf(const Side &side, const std::function<bool(const Document &)> &chosen);
    static Quantities movedForOrder(const Side &side, int order);
    static void noteWhatIsNotOrdered(Side &side);
    static Quantities movedForNewBill(const Side &side, int bill);
    static Quantities movedByNotesOf(const Side &side, int bill);
    static QMap<int, Quantities> movedOfBills(const Side &before, const Side &now);

    TAppDatabase &books_;
    Side sides_[2];
};
