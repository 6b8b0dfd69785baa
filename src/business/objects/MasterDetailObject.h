#pragma once

#include "business/objects/DetailRows.h"
#include "business/objects/TableObject.h"

class TAppObjDBMD;

/// What `AddDetail` is told.
struct DetailTable {
    const RowListClass *treeListClass = &classOf<TTreeListCom>();
    QString table;
    QString keyColumn;  ///< of a line
    QString linkColumn; ///< holds the key of the header
};

/// The lines of a record in one other table; each top-level row of `TreeList` is a line.
struct TAppObjDBMDDetail {
    std::unique_ptr<TTreeListCom> TreeList;
    QString Table;
    QString KeyColumn;
    QString LinkColumn;
    bool SkipWrite = false; ///< a save neither numbers, deletes nor writes these lines
};

class TAppObjDBMDDetails {
public:
    explicit TAppObjDBMDDetails(TAppObjDBMD &owner) : owner_(owner) {}

    /// Throws when a name is missing.
    TAppObjDBMDDetail &AddDetail(const DetailTable &detail);
    /// Both give null when there is none.
    TAppObjDBMDDetail *FindDetail(const QString &table, const QString &keyColumn,
                                  const QString &linkColumn) const;
    TAppObjDBMDDetail *FindDetail(const TTreeListCom &list) const;

    int Count() const { return int(details_.size()); }
    TAppObjDBMDDetail &GetItem(int index) const { return *details_.at(size_t(index)); }
    auto begin() const { return details_.begin(); }
    auto end() const { return details_.end(); }

private:
    friend class TAppObjDBMD;

    TAppObjDBMD &owner_;
    std::vector<std::unique_ptr<TAppObjDBMDDetail>> details_;
};

/// A table object whose record has lines in other tables.
///
/// Header and lines are saved, and deleted, in one transaction. New lines take their keys from the detail
/// table's counter in the order of the rows; a line is written when it is new, changed or no longer at its
/// stored position. After a failure or a rollback the lines have their former keys and marks again. `Cancel`
/// loads the lines again; `Delete`, and an `Append` that follows another record, empty the lists.
class TAppObjDBMD : public TAppObjDB {
public:
    using TAppObjDB::TAppObjDB;

    TAppObjDBMDDetails &Details() { return details_; }
    const TAppObjDBMDDetails &Details() const { return details_; }

    // Each first asks for the edit, and does nothing when that is refused. A null row stands for the focused
    // one.

    virtual TNodeCom *AddLine(TTreeListCom &list);
    virtual TNodeCom *InsertLine(TTreeListCom &list, RowNode *before = nullptr);
    virtual void DeleteLine(TTreeListCom &list, RowNode *node = nullptr);
    /// Puts `node` before `destination`.
    virtual void MoveLine(TTreeListCom &list, RowNode *node, RowNode *destination);

    /// Replaces the batch by the statements of a save, each ended by ";": the header, the deletions, then the
    /// new and changed lines. New lines have their keys afterwards.
    bool BuildWriteBatch();

    /// F4, a hidden button that opens the record, and one that opens its list.
    static void SetupLineButtonColumn(TreeColumn *column);

protected:
    void opening() override;
    void closing() override;

    virtual void DeclareDetails() {}
    /// Once for each detail.
    virtual void DeclareLineColumns(TTreeListCom &) {}
    /// For `DeclareLineColumns`; the table is the detail's unless another is named.
    TreeColumn *AddLineColumn(DictionaryColumn column);
    template <class Column = TreeColumn>
    Column *AddLineColumn(const QString &name, bool visible = true)
    {
        return static_cast<Column *>(AddLineColumn(
            DictionaryColumn{.column = name, .type = columnClass<Column>(), .visible = visible}));
    }

    /// Replaces the rows of each list by the stored lines, and gives them their ids.
    virtual bool LoadDetails() { return true; }
    virtual bool AfterLoadDetails() { return true; }
    virtual void DoChangeNode(TTreeListCom &, TNodeCom * /*oldNode*/, TNodeCom * /*newNode*/) {}

    // Of a save, in this order. They run inside its transaction, so they ask nobody anything.
    virtual bool CanWrite() { return true; }
    virtual bool PrepareWrite() { return true; }
    /// May clear the row's mark to keep a stored line from being written.
    virtual void PrepareLine(TTreeListCom &, TNodeCom &) {}
    /// Adds the values of a line, its key and its link included. A row that gives none is no line: it isn't
    /// written and keeps no key.
    virtual void CollectLineValues(TTreeListCom &, TNodeCom &) {}
    virtual void AfterWriteDetails() {}

    template <class T>
    void AddLineValue(const QString &name, const T &value)
    {
        line_.names << name;
        line_.values << toValue(value);
    }
    /// Under the column's name. A pick column gives the position of its text, or -1; a date that can't be
    /// read fails the save.
    void AddLineColumnValue(const RowNode &node, const TreeColumn *column);

    virtual bool CanDeleteDetails() { return true; }
    /// The batch is built, and may still be added to.
    virtual void BeforeDeleteDetails() {}

    bool DoLoad() override;
    bool SetDefaultValues() override;
    bool RestoreLoadedValues() override;
    bool DoWrite() override;
    bool DoDelete() override;
    void DoAssignTo(TAppObjData &destination) override;

private:
    friend class TAppObjDBMDDetails;

    QList<TAppObjDBMDDetail *> writtenDetails() const;
    bool loadLines();
    void dropLines();
    bool numberNewLines(const TAppObjDBMDDetail &detail);
    void addDeletions(const TAppObjDBMDDetail &detail);
    bool addLine(const TAppObjDBMDDetail &detail, TNodeCom &node);
    bool addStatements();

    TAppObjDBMDDetails details_{*this};
    const TAppObjDBMDDetail *declaring_ = nullptr;

    struct Line {
        QStringList names;
        QVariantList values;
        QStringList faults;
    } line_;
};
