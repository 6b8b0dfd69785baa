#pragma once

// The lists of the home page, as of the clock's today and the open company's parameters.

#include "foundation/lists/ListTemplate.h"

struct TradeSide;

/// Where the condition's cell is one of `Values`, the target shows the source's cell. The source itself isn't
/// shown. All three are columns of the list's template.
struct TMergedCol {
    const TListColumn *TargetColumn;
    const TListColumn *SourceColumn;
    const TListColumn *ConditionColumn;
    QStringList Values;
};

/// A few rows of the company, and what stands above them or in their place.
struct TDBList {
    QString Caption = {}; ///< of the row above them; empty for none
    int ImageIndex = -1;
    QString EmptyText = {};
    int EmptyImageIndex = -1;
    std::unique_ptr<TListTemplate> ListTemplate;
    int NavigatorType = -1;   ///< unless -1, the first column is the key on which a row opens that screen
    QString OpenCaption = {}; ///< goes to whoever opens a row
    QList<TMergedCol> MergedCols = {};

    bool shows(const TListColumn &column) const;
    /// One statement, which throws; a cell for each column of the template.
    QList<QVariantList> read() const;
};
using TDBLists = std::vector<TDBList>;

// Ten rows each. The key is that of a document, and `OpenCaption` names its table.

/// Those saved last.
TDBLists lastDocuments(const TradeSide &side);
/// Open quotes: the expired ones, then those that expire soon.
TDBLists quotesToFollowUp();
/// What customers still owe: overdue, then due soon.
TDBLists dueDatesToCollect();

/// The `DocType` of a document in the table of either side; 0 when it is gone. Throws.
int typeOfDocument(const QString &table, const QVariant &key);
