#pragma once

#include "reports/data/DataView.h"

class TroCustomDictionary;
class TroDicoColumn;

/// The one statement that reads a data view. Every name in it is the dictionary's and every value is bound.
/// For a detail it reads the rows of all the masters that are printed.
struct ViewQuery {
    QString sql;
    QVariantList values;
    QList<PipelineField> fields;
};

/// The values of the parameters are secrets too, since passwords are among them. The company pipeline has all
/// the others.
bool isSecret(const TroDicoColumn &column);

/// Throws `ModelError` for a view that is damaged or reads what it may not.
ViewQuery buildViewQuery(const ReportDataView &view, const TroCustomDictionary &dictionary);

struct ViewColumn {
    const ViewTable *table = nullptr;
    const TroDicoColumn *column = nullptr;
};

/// The table and column that a view means by these names; both null when there is none.
ViewColumn findViewColumn(const ReportDataView &view, const TroCustomDictionary &dictionary,
                          const QString &table, const QString &column);
