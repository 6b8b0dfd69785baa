#pragma once

// The kinds of block that a home page is made of.

#include "documents/home/HomeLists.h"

#include <QWidget>

class ChartWidget;
class TfrmNHomePage;
class TTreeListDBList;
class TreeColumn;
struct Chart;

/// A title bar over one control. It is blank until `Load`, and again after `Clear`.
class THPBlock {
public:
    /// Throws without an owner.
    explicit THPBlock(TfrmNHomePage *owner);
    virtual ~THPBlock() = default;
    Q_DISABLE_COPY_MOVE(THPBlock)

    /// Puts both into `place`, whose children they become, and gives the control.
    QWidget &CreateControls(QWidget &place);
    /// Reads the company, and throws when that fails. It shows nothing then, never a part.
    virtual void Load() = 0;
    virtual void Clear() = 0;

protected:
    virtual QString Caption() const = 0;
    virtual int ImageIndex() const { return -1; }
    virtual QWidget *createContent() = 0;

    TfrmNHomePage &page() const { return *owner_; }

private:
    TfrmNHomePage *owner_;
};

/// Rows that the subclass adds in `Load`.
class THPBlockList : public THPBlock {
public:
    using THPBlock::THPBlock;
    void Clear() override;

protected:
    QWidget *createContent() override;
    TTreeListDBList &list() const { return *list_; }

private:
    TTreeListDBList *list_ = nullptr;
};

/// The rows of some lists, one list under the other. All have the columns of the first.
class THPBlockDBList : public THPBlockList {
public:
    using THPBlockList::THPBlockList;
    void Load() override;

protected:
    virtual TDBLists DefineLists() const = 0;
    virtual void OpenRow(int navigatorType, const QString &openCaption, const QVariant &key);

    bool HideKeyColumn = true;

private:
    QList<TreeColumn *> addColumns(const TDBList &source);
    void addRows(const TDBList &source, const QList<QVariantList> &records,
                 const QList<TreeColumn *> &columns);
};

class THPBlockGraph : public THPBlock {
public:
    using THPBlock::THPBlock;
    void Load() override;
    void Clear() override;

protected:
    virtual void LoadChart(Chart &chart) const = 0;
    QWidget *createContent() override;

private:
    ChartWidget *chart_ = nullptr;
};
