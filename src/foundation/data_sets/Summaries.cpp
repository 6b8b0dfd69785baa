#include "foundation/data_sets/Summaries.h"

#include "platform/values/Value.h"

bool isSummarised(const DataField &field)
{
    const bool addsUp = field.summary == lstSum || field.summary == lstAvg;
    return !field.secret && (addsUp ? field.isNumber() : field.summary != lstNone);
}

void Summary::add(const QVariant &value)
{
    if (isNothing(value))
        return;
    ++count_;
    if (kind_ == lstMin || kind_ == lstMax) {
        const int outwards = kind_ == lstMax ? 1 : -1;
        if (isNothing(extreme_) || outwards * compareValues(value, extreme_) > 0)
            extreme_ = value;
    } else if (kind_ != lstCount) {
        if (type_ == ColumnType::Money)
            money_ += valueAs<Currency>(value);
        else if (type_ == ColumnType::Integer)
            integer_ += valueAs<qint64>(value);
        else
            real_ += valueAs<double>(value);
    }
}

void Summary::set(qint64 count, const QVariant &value)
{
    add(value);
    count_ = count;
}

QVariant Summary::result() const
{
    if (kind_ == lstCount)
        return count_;
    if (kind_ != lstSum && count_ == 0)
        return nullValue();
    if (kind_ == lstMin || kind_ == lstMax)
        return extreme_;
    if (type_ == ColumnType::Money)
        return toValue(kind_ == lstSum ? money_ : money_.dividedBy(Currency(count_)));
    if (kind_ == lstAvg)
        return (real_ + double(integer_)) / double(count_);
    // Rounded like the database's sums, so that a footer agrees with its groups.
    return type_ == ColumnType::Integer ? toValue(integer_)
                                        : toValue(std::round(real_ * Currency::Scale) / Currency::Scale);
}

Grouper::Grouper(const QList<DataField> &fields, QList<Level> levels) : levels_(std::move(levels))
{
    for (int i = 0; i < fields.size() && !levels_.isEmpty(); ++i) {
        if (isSummarised(fields[i])) {
            summarised_ << i;
            blank_ << Summary(fields[i]);
        }
    }
}

void Grouper::add(const QVariantList &row)
{
    qsizetype level = 0;
    while (level < open_.size() &&
           compareValues(groups_[open_[level].index].value, row[levels_[level].field]) == 0)
        ++level;
    closeFrom(level);
    for (; level < levels_.size(); ++level) {
        open_.append({groups_.size(), blank_});
        groups_.append({int(level), row[levels_[level].field], rowCount_});
    }

    for (OpenGroup &group : open_) {
        for (qsizetype i = 0; i < summarised_.size(); ++i)
            group.summaries[i].add(row[summarised_[i]]);
    }
    ++rowCount_;
}

QList<RowGroup> Grouper::finish()
{
    closeFrom(0);
    return std::move(groups_);
}

void Grouper::closeFrom(qsizetype level)
{
    while (open_.size() > level) {
        const OpenGroup closed = open_.takeLast();
        RowGroup &group = groups_[closed.index];
        group.rowCount = rowCount_ - group.firstRow;
        for (const Summary &summary : closed.summaries)
            group.summaries << summary.result();
    }
}
