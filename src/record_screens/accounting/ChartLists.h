#pragma once

#include "pictures/Pictures.h"
#include "record_screens/FormParts.h"
#include "screens/lists/ListWindow.h"

#include <span>

/// A list of the accounting program's chart (accounting/chart/Chart.h). It only shows and picks, and opens
/// only while there is a chart.
class TfrmNDLComptaVelCom : public TfrmNDList {
public:
    static constexpr int WindowImage = Picture::Table;

    static bool CanOpen();
    /// Offers the options, where the folder is set.
    static void ShowAccessDenied();

    QString GetCaption() const override;
    bool CanFind() const override { return false; }
    bool CanFindNext() const override { return false; }

    struct Column {
        const char *name;
        TextId caption = {}; ///< none: it is hidden
        int characters = 0;
    };

protected:
    int GetPrintFormId() const override { return Screen::None; }
    virtual TextId subject() const = 0;
    /// The key comes first.
    virtual std::span<const Column> columns() const = 0;
    /// The captions of the tabs with the tags 1, 2…
    virtual QList<TextId> DefineTabs() const = 0;
    /// Of the tab with that tag; 0 is the first tab.
    virtual QList<QVariantList> rowsOf(int tag) const = 0;

    void InitData() override;
    void OpenList() override;
    void BuildColumns() override;
};

class TfrmNDLComptaVelCpte : public TfrmNDLComptaVelCom {
public:
    static constexpr int FormId = Screen::listOf(Screen::Account);

protected:
    TextId subject() const override;
    std::span<const Column> columns() const override;
    QList<TextId> DefineTabs() const override;
    QList<QVariantList> rowsOf(int tag) const override;
    void CustomDrawCell(int row, const GridColumn &column, CellLook &look) override;
};

class TfrmNDLComptaVelJnal : public TfrmNDLComptaVelCom {
public:
    static constexpr int FormId = Screen::listOf(Screen::Journal);

protected:
    TextId subject() const override;
    std::span<const Column> columns() const override;
    QList<TextId> DefineTabs() const override;
    QList<QVariantList> rowsOf(int tag) const override;
};
