#pragma once

// The history of customers or of suppliers: their documents, or the lines of those, the latest first.

#include "documents/statistics/Periods.h"

class TEADODataSet;
struct TradeSide;

/// An empty text doesn't restrict.
struct HistoryFilter {
    QString thirdParty;
    QString thirdPartyFamily;
    QString article;
    QString articleFamily;
};

struct HistoryCriteria {
    HistoryFilter filter = {};
    DatePeriod period = {};
    QList<int> types = {}; ///< of documents; without any, no row qualifies
    /// A row for each line that has an article. Otherwise one for each document that has a wanted line, with
    /// its whole amount.
    bool detailed = false;
};

/// Opens `rows`, a data set of the open company, so that it reads by pages; a failure throws.
///
/// The fields are TypeDoc, IDDoc, NumDoc, DateDoc, TiersID, TiersNom, MontantHT and, in sales, MargeHT. The
/// detail adds CodeArt, LibArt and Qte, and for each family that is asked for IDFamTiers and LibFamTiers, or
/// IDFamArt and LibFamArt. Amounts have their sum as summary, and so has the quantity of a single article.
void openHistory(TEADODataSet &rows, const TradeSide &side, const HistoryCriteria &criteria);

/// The name or label of the record that a member of the filter names; empty when there is none.
QString nameInHistory(const TradeSide &side, QString HistoryFilter::*member, const QString &code);
