#pragma once

#include "printing/designer/DesignerPage.h"

class ItemList;
class QCheckBox;
class QTabWidget;
class TEImageEdit;

/// The tab of the data views: their list, and the tables, fields, criteria, order and link of the chosen one.
/// It reads no row; what is known to be wrong with the view stands below it.
class DataPage : public DesignerPage {
public:
    explicit DataPage(ModelEditor &editor);

    void showView(const ReportDataView &view);

protected:
    void refresh() override;

private:
    /// Null when the model has none.
    ReportDataView *currentView() const;
    ReportDataView &view() const;
    const ReportDictionary &dictionary() const { return editor.dictionary(); }
    void change(const std::function<void(ReportDataView &)> &work);
    /// Gives a list the commands that add, change, remove and move the items that `ask` asks about.
    template <class Item>
    void addItemCommands(ItemList &list, QList<Item> ReportDataView::*items,
                         std::function<std::optional<Item>(const Item &)> ask);
    template <class Item>
    void insertAfterCurrent(ItemList &list, QList<Item> ReportDataView::*items, const Item &item);

    QCheckBox *createSwitch(const char *name, const QString &caption, bool ReportDataView::*setting);
    void createViewList();
    QWidget *createTables();
    QWidget *createFields();
    QWidget *createCriteria();
    QWidget *createOrder();
    QWidget *createLink();
    void addColumns();
    void changeField(int row);

    void showParts(const ReportDataView &view);
    void showLink(const ReportDataView &view);

    ItemList *views_ = nullptr;
    ItemList *tables_ = nullptr;
    ItemList *fields_ = nullptr;
    ItemList *criteria_ = nullptr;
    ItemList *order_ = nullptr;
    ItemList *links_ = nullptr;
    QTabWidget *parts_ = nullptr;
    QCheckBox *grouped_ = nullptr;
    QCheckBox *fixedOrder_ = nullptr;
    TEImageEdit *master_ = nullptr;
    QLabel *fault_ = nullptr;
};
