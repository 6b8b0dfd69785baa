#include "foundation/lists/OrderTemplate.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/lists/PathColumns.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId OrderColumnDropped{629};

} // namespace

/// What the file of a sort order holds.
class TOrderTemplateCpnt : public QObject {
    Q_OBJECT
    Q_PROPERTY(ObjectCollection *Columns READ columns)
    Q_PROPERTY(int ListType MEMBER listType_)
    Q_PROPERTY(bool System MEMBER system_)
    Q_PROPERTY(QString UserID MEMBER userID_)
    Q_PROPERTY(QString MasterTable MEMBER masterTable_)
    Q_CLASSINFO("default:ListType", "-1")
    Q_CLASSINFO("default:System", "True")

public:
    explicit TOrderTemplateCpnt(const TOrderTemplate &order)
        : listType_(order.ListType()), system_(order.System()), userID_(order.UserID()),
          masterTable_(order.MasterTable())
    {
        columns_.Assign(order.Columns());
    }

    void giveTo(TOrderTemplate &order) const
    {
        order.Columns().Assign(columns_);
        order.SetListType(listType_);
        order.SetSystem(system_);
        order.SetUserID(userID_);
        order.SetMasterTable(masterTable_);
    }

private:
    ObjectCollection *columns() { return &columns_; }

    TOrderColumns columns_;
    int listType_;
    bool system_;
    QString userID_;
    QString masterTable_;
};

TOrderColumn *TOrderColumns::AddColumn(const QString &path, TOrderSortOrder order)
{
    TOrderColumn *column = Add(path);
    column->SetSortOrder(order);
    return column;
}

QString TOrderTemplate::MasterTable() const
{
    return masterTable_.isEmpty() && owner_ ? owner_->MasterTable() : masterTable_;
}

void TOrderTemplate::SetMasterTable(const QString &table)
{
    if (table != MasterTable())
        masterTable_ = table;
}

void TOrderTemplate::Assign(const TOrderTemplate &source)
{
    if (&source != this)
        TOrderTemplateCpnt(source).giveTo(*this);
}

void TOrderTemplate::RemoveInvalidColumns(bool warn)
{
    for (int i = columns_.Count() - 1; i >= 0; --i) {
        const QString path = QualifyFieldPath(columns_.GetItem(i)->Name(), MasterTable());
        if (findPathColumn(path))
            continue;
        if (warn)
            showWarning(FormatText(OrderColumnDropped, path));
        columns_.Delete(i);
    }
}

void TOrderTemplate::LoadFromFile(const QString &fileName)
{
    Clear();
    TOrderTemplateCpnt stored(*this);
    loadObjectFile(fileName, stored);
    stored.giveTo(*this);
}

void TOrderTemplate::SaveToFile(const QString &fileName) const
{
    saveObjectFile(fileName, TOrderTemplateCpnt(*this));
}

#include "OrderTemplate.moc"
