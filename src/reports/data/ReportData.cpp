#include "reports/data/ReportData.h"

#include "platform/Translation.h"
#include "platform/database/Connection.h"
#include "platform/database/ReadingGuard.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "reports/Report.h"
#include "reports/data/ViewQuery.h"

#include <deque>

namespace {

/// Values one after the other, in a fraction of the memory that they would take as `QVariant`s.
class PackedValues {
public:
    void append(const QVariant &value)
    {
        switch (const VarType type = varType(value)) {
        case varString: return appendBytes(type, valueAs<QString>(value).toUtf8());
        case varBytes: return appendBytes(type, valueAs<QByteArray>(value));
        case varCurrency: return appendNumber(type, valueAs<Currency>(value).raw());
        case varDate: return appendNumber(type, valueAs<QDateTime>(value).toMSecsSinceEpoch());
        case varSingle:
        case varDouble: return appendNumber(varDouble, std::bit_cast<qint64>(valueAs<double>(value)));
        case varEmpty:
        case varNull: return appendNumber(varNull, 0);
        default: return appendNumber(type == varBoolean ? type : varInt64, valueAs<qint64>(value));
        }
    }

    QVariant at(size_t index) const
    {
        const Cell &cell = cells_[index];
        switch (cell.type) {
        case varString: return QString::fromUtf8(bytes_.constData() + cell.number, cell.length);
        case varBytes: return bytes_.mid(cell.number, cell.length);
        case varCurrency: return toValue(Currency::fromRaw(cell.number));
        case varDate: return QDateTime::fromMSecsSinceEpoch(cell.number, Qt::UTC);
        case varDouble: return std::bit_cast<double>(cell.number);
        case varBoolean: return cell.number != 0;
        case varInt64: return cell.number;
        default: return nullValue();
        }
    }

private:
    struct Cell {
        VarType type;
        int length;
        qint64 number; ///< for texts and bytes, where they begin
    };

    void appendNumber(VarType type, qint64 number) { cells_.push_back({type, 0, number}); }
    void appendBytes(VarType type, const QByteArray &bytes)
    {
        cells_.push_back({type, int(bytes.size()), bytes_.size()});
        bytes_ += bytes;
    }

    std::deque<Cell> cells_;
    QByteArray bytes_;
};

class ViewPipeline : public ReportPipeline {
public:
    ViewPipeline(const ReportDataView &view, const ViewQuery &query)
    {
        Name = view.objectName();
        UserName = view.shownName();
        Fields = query.fields;
    }

    void read(const ViewQuery &query, Connection &connection, ReadingGuard &guard)
    {
        for (Rows rows = connection.query(query.sql, query.values); rows.next();) {
            for (int i = 0; i < Fields.size(); ++i) {
                const QVariant value = rows.value(i);
                values_.append(convertValue(value, query.fields[i].Type).value_or(value));
            }
            order_.push_back(int(order_.size()));
            guard.countRow();
        }
    }

    /// Puts the rows of each master together, keeping their order.
    void link(const ReportPipeline &master, const QList<ViewLink> &links, ReadingGuard &guard)
    {
        if (links.isEmpty())
            throw Error(tr("la source de données n'est liée à sa source principale par aucun champ."));
        std::vector<BoundField> ownKey;
        for (const ViewLink &link : links) {
            ownKey.push_back(field(link.Field));
            masterKey_.push_back(master.field(link.MasterField));
        }
        QHash<QString, std::vector<int>> rowsByKey;
        for (int row : order_) {
            if (const auto key = keyOf(ownKey, row))
                rowsByKey[*key].push_back(row);
            guard.check();
        }
        order_.clear();
        for (auto rows = rowsByKey.cbegin(); rows != rowsByKey.cend(); ++rows) {
            ranges_[rows.key()] = {int(order_.size()), int(order_.size() + rows->size())};
            order_.insert(order_.end(), rows->begin(), rows->end());
        }
        master_ = &master;
    }

    QVariant valueAt(int row, int field) const override
    {
        return values_.at(size_t(order_[size_t(row)]) * size_t(Fields.size()) + size_t(field));
    }

    const ReportPipeline *master() const override { return master_; }

    RowRange rowsOf(int masterRow) const override
    {
        if (!master_)
            return {0, int(order_.size())};
        const auto key = keyOf(masterKey_, masterRow);
        return key ? ranges_.value(*key) : RowRange();
    }

private:
    /// Keys match as in the database: whatever their case, and Null never.
    static std::optional<QString> keyOf(const std::vector<BoundField> &fields, int row)
    {
        QString key;
        for (const BoundField &field : fields) {
            const QVariant value = field.valueAt(row);
            if (isNothing(value))
                return {};
            key += comparableText(value).toUpper() + QChar(0);
        }
        return key;
    }

    PackedValues values_;
    std::vector<int> order_;
    const ReportPipeline *master_ = nullptr;
    std::vector<BoundField> masterKey_;
    QHash<QString, RowRange> ranges_;
};

} // namespace

ReportData::ReportData(const TEpReport &report, const ReportEnvironment &environment)
{
    if (const QList<ReportDataView *> views = report.dataViews(); !views.isEmpty())
        readViews(views, environment);
    for (const CallbackPipeline *given : report.Pipelines)
        pipelines_ << owned_.emplace_back(std::make_unique<CallbackPipeline>(*given)).get();
}

void ReportData::readViews(const QList<ReportDataView *> &views, const ReportEnvironment &environment)
{
    CHECK_INVARIANT(environment.connection && environment.dictionary);
    QList<ViewQuery> queries;
    for (const ReportDataView *view : views)
        queries << buildViewQuery(*view, *environment.dictionary);

    ReadingGuard guard(*environment.connection, tr("Lecture des données à imprimer"),
                       environment.roomForRows);
    QHash<const ReportDataView *, ViewPipeline *> read;
    {
        std::optional<Transaction> oneMoment;
        if (views.size() > 1)
            oneMoment.emplace(*environment.connection);
        for (qsizetype i = 0; i < views.size(); ++i) {
            auto rows = std::make_unique<ViewPipeline>(*views[i], queries[i]);
            blaming(*views[i],
                    [&] { guard.watch([&] { rows->read(queries[i], *environment.connection, guard); }); });
            pipelines_ << (read[views[i]] = rows.get());
            rowCount_ += rows->rows().end;
            owned_.push_back(std::move(rows));
        }
    }
    for (const ReportDataView *view : views)
        if (const ReportDataView *master = view->master())
            blaming(*view, [&] { read[view]->link(*read[master], view->Links, guard); });
}

ReportPipeline &ReportData::pipeline(const QString &name) const
{
    for (auto spelling : {&ReportPipeline::Name, &ReportPipeline::UserName})
        for (ReportPipeline *pipeline : pipelines_)
            if (sameText(pipeline->*spelling, name))
                return *pipeline;
    throw Error(Format(tr("la source de données « %s » n'existe pas."), name));
}
