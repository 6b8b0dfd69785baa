#include "widgets/grid/DataSetModel.h"

void DataSetModel::setDataSet(TEADODataSet *dataSet)
{
    beginResetModel();
    if (dataSet_)
        dataSet_->disconnect(this);
    dataSet_ = dataSet;
    if (dataSet) {
        connect(dataSet, &TEADODataSet::aboutToReset, this, [this] { beginResetModel(); });
        connect(dataSet, &TEADODataSet::reset, this, [this] { endResetModel(); });
        connect(dataSet, &QObject::destroyed, this, [this] { setDataSet(nullptr); });
    }
    endResetModel();
}

int DataSetModel::rowCount(const QModelIndex &parent) const
{
    return dataSet_ && !parent.isValid() ? dataSet_->rowCount() : 0;
}

int DataSetModel::columnCount(const QModelIndex &parent) const
{
    return dataSet_ && !parent.isValid() ? int(dataSet_->fields().size()) : 0;
}

QVariant DataSetModel::data(const QModelIndex &index, int role) const
{
    return dataSet_ && role == Qt::DisplayRole ? dataSet_->value(index.row(), index.column()) : QVariant();
}
