#pragma once

#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"

class Grouper;

/// Where a data set's rows are kept or fetched from.
class RowSource {
public:
    virtual ~RowSource() = default;

    /// Puts the rows in the list's order, behind that of the grouper's fields, and shows it each of them.
    virtual void arrange(Grouper &grouper) = 0;

    virtual int count() const = 0;
    virtual int held() const = 0;
    /// Valid until the next call.
    virtual const QVariantList &row(int index) = 0;
    virtual QVariant key(int index) const = 0;
    /// One value for each field.
    virtual QVariantList totals(const QList<DataField> &fields) = 0;
};

/// All rows, in memory.
class CopiedRows : public RowSource {
public:
    CopiedRows(QList<QVariantList> rows, int keyField) : rows_(std::move(rows)), keyField_(keyField) {}

    void arrange(Grouper &grouper) override;
    int count() const override { return int(rows_.size()); }
    int held() const override { return count(); }
    const QVariantList &row(int index) override { return rows_.at(order_[index]); }
    QVariant key(int index) const override { return rows_.at(order_[index]).at(keyField_); }
    QVariantList totals(const QList<DataField> &fields) override;

private:
    QList<QVariantList> rows_;
    std::vector<int> order_;
    int keyField_;
};

/// All keys, and the pages of rows that were asked for last.
class KeyedRows : public RowSource {
public:
    KeyedRows(TEADODataSet::Reader reader, ListQuery query);

    /// A read with the list's columns and no row.
    Rows readNothing() const;

    void arrange(Grouper &grouper) override;
    int count() const override { return int(keys_.size()); }
    int held() const override;
    const QVariantList &row(int index) override;
    QVariant key(int index) const override { return keys_[index]; }
    QVariantList totals(const QList<DataField> &fields) override;

private:
    struct Page {
        int number;
        QList<QVariantList> rows;
    };

    const QString &expression(int field) const { return query_.columns.at(field).expression; }
    QString select(const QStringList &expressions) const;
    Page fetch(int number) const;

    TEADODataSet::Reader reader_;
    ListQuery query_;
    QString pageStatement_;
    QVariantList keys_;
    QList<Page> pages_; ///< the one used last comes first
};
