#pragma once

#include "foundation/data_sets/DataSet.h"

#include <QAbstractTableModel>
#include <QPointer>

/// The rows and fields of a data set as a Qt model, which is reset with it. Values are fetched when asked
/// for.
class DataSetModel : public QAbstractTableModel {
public:
    using QAbstractTableModel::QAbstractTableModel;

    TEADODataSet *dataSet() const { return dataSet_; }
    void setDataSet(TEADODataSet *dataSet);

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    /// The field's own value, for `Qt::DisplayRole`. It throws when the row can't be fetched.
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;

private:
    void showReset();
    void showCount();

    QPointer<TEADODataSet> dataSet_;
    int rows_ = 0; ///< as they have been announced
};
