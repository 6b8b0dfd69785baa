#pragma once

#include "foundation/NamedCollections.h"
#include "foundation/data_sets/ListTypes.h"
#include "foundation/lists/FieldPath.h"

class TListTemplate;

/// A field by which a list is sorted; its name is the field's path.
class TOrderColumn : public AppObj::TNamedItem {
    Q_OBJECT
    Q_PROPERTY(ListTypes::TOrderSortOrder SortOrder READ SortOrder WRITE SetSortOrder)
    Q_CLASSINFO("default:SortOrder", "soAscending")

public:
    /// Anything but `soAscending` sorts downwards.
    TOrderSortOrder SortOrder() const { return sortOrder_; }
    void SetSortOrder(TOrderSortOrder order) { sortOrder_ = order; }

    int Level() const { return PathLevel(Name()); }
    QString TableName() const { return PathTableName(Name()); }
    QString FieldName() const { return PathFieldName(Name()); }

    // The rest of the interface, which nothing in the program calls.

    QString SortText() const { return sortOrder_ == soAscending ? "ASC" : "DESC"; }

private:
    TOrderSortOrder sortOrder_ = soAscending;
};

/// The leading column comes first.
class TOrderColumns : public AppObj::NamedCollectionOf<TOrderColumn> {
public:
    TOrderColumn *AddColumn(const QString &path, TOrderSortOrder order = soAscending);
};

/// The sort order of a list. It lives in a list template or stands alone, and has a file of its own.
class TOrderTemplate {
public:
    explicit TOrderTemplate(QString masterTable = {}) : masterTable_(std::move(masterTable)) {}
    explicit TOrderTemplate(const TListTemplate *owner) : owner_(owner) {}

    TOrderColumns &Columns() { return columns_; }
    const TOrderColumns &Columns() const { return columns_; }
    TOrderColumn *FindColumn(const QString &path) const { return columns_.Find(path); }

    /// Its own, else that of the list template that owns it.
    QString MasterTable() const;
    void SetMasterTable(const QString &table);
    bool System() const { return system_; }
    void SetSystem(bool system) { system_ = system; }
    int ListType() const { return listType_; }
    void SetListType(int type) { listType_ = type; }
    const QString &UserID() const { return userID_; }
    void SetUserID(const QString &user) { userID_ = user; }

    void Assign(const TOrderTemplate &source);
    void Clear() { columns_.Clear(); }
    /// Drops the columns that the dictionary no longer has.
    void RemoveInvalidColumns(bool warn);

    /// Both throw. A file that can't be read leaves no column.
    void LoadFromFile(const QString &fileName);
    void SaveToFile(const QString &fileName) const;

private:
    const TListTemplate *owner_ = nullptr;
    TOrderColumns columns_;
    bool system_ = true;
    int listType_ = -1;
    QString userID_;
    QString masterTable_;
};
