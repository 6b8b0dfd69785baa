#pragma once

#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/PagedKeys.h"

class Grouper;

/// Where a data set's rows are kept or fetched from.
class RowSource {
public:
    virtual ~RowSource() = default;

    /// Puts the rows in the list's order, behind that of the grouper's fields, and shows it each of them.
    virtual void arrange(Grouper &grouper) = 0;

    virtual int count() = 0;
    /// Less than `count` for rows that haven't been counted yet.
    virtual int found() const = 0;
    bool hasRow(int index) { return index >= 0 && (index < found() || index < count()); }
    virtual int held() const = 0;
    /// Valid until the next call.
    virtual const QVariantList &row(int index) = 0;
    virtual QVariant key(int index) = 0;
    /// The first row with that key, or -1.
    virtual int rowOfKey(const QVariant &key);
    /// One value for each field.
    virtual QVariantList totals(const QList<DataField> &fields) = 0;
    /// Null when all keys were read at once.
    virtual const PagedKeys *pagedKeys() const { return nullptr; }

protected:
    void forgetPlaces() { places_.clear(); }

private:
    /// The hash of each key with its row, sorted: a tenth of the memory that a hash table would take.
    std::vector<std::pair<uint, int>> places_;
};

/// All rows, in memory.
class CopiedRows : public RowSource {
public:
    CopiedRows(QList<QVariantList> rows, int keyField) : rows_(std::move(rows)), keyField_(keyField) {}

    void arrange(Grouper &grouper) override;
    int count() override { return found(); }
    int found() const override { return int(rows_.size()); }
    int held() const override { return found(); }
    const QVariantList &row(int index) override { return rows_.at(order_[index]); }
    QVariant key(int index) override { return rows_.at(order_[index]).at(keyField_); }
    QVariantList totals(const QList<DataField> &fields) override;

private:
    QList<QVariantList> rows_;
    std::vector<int> order_;
    int keyField_;
};

/// The keys, and the pages of rows that were asked for last. Only grouping needs all keys.
class KeyedRows : public RowSource {
public:
    /// `onRead` is told whenever keys may have been read.
    KeyedRows(TEADODataSet::Reader reader, ListQuery query, std::function<void()> onRead);

    /// The same list as it is now, without groups. Reading all keys shows its progress; Cancel throws
    /// `EAbort`.
    std::unique_ptr<KeyedRows> readAgain(bool allKeys) const;
    /// A read with the list's columns and no row.
    Rows readNothing() const;

    void arrange(Grouper &grouper) override;
    int count() override;
    int found() const override { return paged_ ? paged_->found() : int(keys_.size()); }
    int held() const override;
    const QVariantList &row(int index) override;
    QVariant key(int index) override;
    int rowOfKey(const QVariant &key) override;
    QVariantList totals(const QList<DataField> &fields) override;
    const PagedKeys *pagedKeys() const override { return paged_ ? &*paged_ : nullptr; }

private:
    struct Page {
        int number;
        QList<QVariantList> rows;
    };

    const QString &expression(int field) const { return query_.columns.at(field).expression; }
    void readAllKeys(Grouper &grouper);
    Page fetch(int number);

    TEADODataSet::Reader reader_;
    ListQuery query_;
    QString pageStatement_;
    std::function<void()> onRead_;
    std::optional<PagedKeys> paged_;
    QVariantList keys_; ///< all of them, unless they are paged
    QList<Page> pages_; ///< the one used last comes first
};
