#pragma once

#include "foundation/data_sets/ListQuery.h"
#include "foundation/lists/ListAliases.h"

class TListColumn;
class TListTemplate;
class TroDicoKey;

/// Writes the SQL of a list template as it is now. The same template always gives the same text.
class ListStatement {
public:
    explicit ListStatement(const TListTemplate &list);

    /// Empty when there is nothing to select.
    QString text() const;
    /// For showing the list, hence without the values of secret columns.
    ListQuery query() const;

private:
    struct Selection {
        bool distinct = false;
        bool hideSecrets = false;
    };

    QString text(Selection selection) const;
    QString BuildSelectList(Selection selection) const;
    QString BuildFromClause() const;
    ListQuery tables() const;
    QString BaseRestriction() const;
    QString condition() const;
    QString groupList() const;
    QList<ListQuery::Order> BuildOrderBy() const;

    QString qualified(const QString &name) const;
    QString expressionOf(const TListColumn &column, bool hideSecrets) const;
    const TroDicoKey &keyTo(const TListAlias &alias) const;
    bool joinsRepeatRows() const;

    const TListTemplate &list_;
    TListAliases aliases_;
};
