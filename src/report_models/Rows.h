#pragma once

// The data of lists, cards and letters. A description names a column where it prints it, and the view gets
// the fields that were named.

#include "report_models/Stationery.h"

namespace Stationery {

/// Sales or purchases, so that one description serves both.
struct Side {
    bool isSales;

    template <class T>
    T either(T sales, T purchases) const
    {
        return isSales ? sales : purchases;
    }
    QString word(const QString &sales, const QString &purchases) const { return either(sales, purchases); }

    /// Gives a text that is written for sales the tables and columns of this side, and fills in the codes
    /// that are listed in Rows.cpp: "{owed}".
    QString named(const QString &text) const;
};
inline constexpr Side Sales{true};
inline constexpr Side Purchases{false};

ViewTable from(const QString &table);
/// Its `column` equals `link` of an earlier table. With `with`, a row without a match is left out.
ViewTable maybe(const QString &table, const QString &column, const QString &link,
                const QString &condition = {});
ViewTable with(const QString &table, const QString &column, const QString &link,
               const QString &condition = {});

/// A data view that is being described. Every text that it is given goes through its side's `named`.
class Rows {
public:
    /// `order` lists columns between blanks. A sort choice goes before it, so a view with groups that no
    /// choice respects needs `inFixedOrder`.
    Rows(TEpReport &report, const QString &name, Side side, QList<ViewTable> tables,
         const QString &order = {});

    Rows &where(const QString &column, ViewCriterion::Test test, const QString &value);
    /// A condition that needs an expression, which may test sums; `name` is that of its field.
    Rows &whereHolds(const QString &name, const QString &condition);
    /// Where it sums or counts, each value of this column keeps a row of its own.
    Rows &per(const QString &column);
    Rows &inFixedOrder();
    Rows &detailOf(const Rows &master, const QString &column, const QString &masterColumn);

    /// The name of the field for a column or an expression; an expression is called after `caption`.
    QString field(const QString &source, const QString &caption = {},
                  ViewField::Kind kind = ViewField::Text) const;
    QString fieldInWords(const QString &column) const;
    /// In `expression`, "@clNom" reads that column.
    QString script(const QString &expression) const;
    /// An expression for scripts that is true while the view is on a row.
    QString hasRow() const;

    ReportDataView &view() const { return *view_; }
    QString name() const { return view_->objectName(); }

private:
    QString add(const ViewField &field) const;

    ReportDataView *view_;
    Side side_;
};

/// The text of an expression that joins these texts by blanks, whichever of them are empty.
QString spaced(const QStringList &texts);

} // namespace Stationery
