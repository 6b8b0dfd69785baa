#include "widgets/grid/DataSetModel.h"

void DataSetModel::setDataSet(TEADODataSet *dataSet)
{
    beginResetModel();
    if (dataSet_)
        dataSet_->disconnect(this);
    dataSet_ = dataSet;
    if (dataSet) {
        connect(dataSet, &TEADODataSet::aboutToReset, this, [this] { beginResetModel(); });
        connect(dataSet, &TEADODataSet::reset, this, [this] { showReset(); });
        connect(dataSet, &TEADODataSet::counted, this, [this] { showCount(); });
        connect(dataSet, &QObject::destroyed, this, [this] { setDataSet(nullptr); });
    }
    showReset();
}

void DataSetModel::showReset()
{
    rows_ = dataSet_ ? dataSet_->rowsFound() : 0;
    endResetModel();
}

void DataSetModel::showCount()
{
    const int rows = dataSet_->rowsFound();
    if (rows <= rows_)
        return;
    beginInsertRows({}, rows_, rows - 1);
    rows_ = rows;
    endInsertRows();
}

int DataSetModel::rowCount(const QModelIndex &parent) const
{
    return dataSet_ && !parent.isValid() ? rows_ : 0;
}

int DataSetModel::columnCount(const QModelIndex &parent) const
{
    return dataSet_ && !parent.isValid() ? int(dataSet_->fields().size()) : 0;
}

QVariant DataSetModel::data(const QModelIndex &index, int role) const
{
    return dataSet_ && role == Qt::DisplayRole ? dataSet_->value(index.row(), index.column()) : QVariant();
}
