#include "webshop/upload/Marking.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Value.h"
#include "webshop/upload/Selection.h"

namespace {

constexpr qsizetype BatchSize = 500;

/// Some records, for whose codes one statement does each piece of the work.
class Batch {
public:
    Batch(WebLogKind kind, int site, const SentRecords &records, const QDateTime &sendTime)
        : kind_(kind), site_(site), records_(records), sendTime_(SQLDateTimeToStr(sendTime)),
          places_('(' + QString("?,").repeated(records.size()).chopped(1) + ')'),
          // "+0" leaves the planner only the index on the code.
          rows_(QString("wlID IN %1 AND wlType+0=%2 AND wlSite=%3").arg(places_).arg(int(kind)).arg(site))
    {
        for (const SentRecord &record : records)
            codes_ << record.code;
    }

    void mark()
    {
        const QString claimed = rows_ + " AND wlTsf=0 AND wlModiDate IS NULL";
        database_.execute(
            QString("DELETE FROM WebLog WHERE wlType+0=%1 AND wlSite=%2 AND wlTsf<>0 AND wlID IN "
                    "(SELECT wlID FROM WebLog WHERE %3)")
                .arg(int(kind_))
                .arg(site_)
                .arg(claimed),
            codes_);
        const qint64 marked = database_.execute(
            QString("UPDATE WebLog SET wlTsf=%1, wlDateTsf=%2, wlDateImage=%2, wlModiDate=%2, "
                    "wlTailleImage=0 WHERE %3")
                .arg(SQLBoolToStr(true), sendTime_, claimed),
            codes_);
        if (marked < records_.size())
            addMissingRows();
    }

private:
    QSet<QString> codesOf(const QString &sql) const
    {
        QSet<QString> codes;
        for (Rows rows = database_.query(sql, codes_); rows.next();)
            codes << rows.text(0).toUpper();
        return codes;
    }

    /// Without a transferred row, a record's deletion would never be sent.
    void addMissingRows()
    {
        const ShopTable table = ShopTable::of(kind_);
        const QSet<QString> logged = codesOf("SELECT wlID FROM WebLog WHERE " + rows_ + " AND wlTsf<>0");
        const QSet<QString> present =
            codesOf(QString("SELECT %1 FROM %2 WHERE %1 IN %3 AND %4")
                        .arg(table.key, table.name, places_, kind_ == wlArticle ? table.offered() : "1=1"));
        const QString row = QString("(?,?,%1,%2,%3,%4,%5,%5,%5,0)")
                                .arg(SQLTextLiteral(WebLogUpdate), SQLIntToStr(kind_), SQLIntToStr(site_),
                                     SQLBoolToStr(true), sendTime_);
        QStringList rows;
        QVariantList values;
        SentRecords gone;
        for (const SentRecord &record : records_) {
            const QString code = record.code.toUpper();
            if (record.deleted || logged.contains(code))
                continue;
            rows << row;
            values << record.code << record.info;
            if (!present.contains(code))
                gone << record;
        }
        if (!rows.isEmpty())
            database_.execute("INSERT INTO WebLog (wlID, wlInfoCompl, wlAction, wlType, wlSite, wlTsf, "
                              "wlDateTsf, wlDateImage, wlModiDate, wlTailleImage) VALUES " +
                                  rows.join(','),
                              values);
        for (const SentRecord &record : std::as_const(gone)) {
            if (!TWebLog{kind_, record.code, WebLogDelete, record.info}.Register())
                throw Error(database_.LastErrorText());
        }
    }

    TAppDatabase &database_ = GetAppDatabase();
    const WebLogKind kind_;
    const int site_;
    const SentRecords records_;
    const QString sendTime_;
    const QString places_;
    const QString rows_;
    QVariantList codes_;
};

} // namespace

void claimPendingChanges(WebLogKind kind, int site)
{
    GetAppDatabase().execute("UPDATE WebLog SET wlModiDate=NULL WHERE wlType=? AND wlSite=? AND wlTsf=0 AND "
                             "wlModiDate IS NOT NULL",
                             {int(kind), site});
}

void markTransferred(WebLogKind kind, int site, const SentRecords &records, const QDateTime &sendTime,
                     const StepProgress &progress)
{
    for (qsizetype first = 0; first < records.size(); first += BatchSize) {
        progress(first, records.size());
        Batch(kind, site, records.mid(first, BatchSize), sendTime).mark();
    }
}
