#pragma once

#include "widgets/grid/DataGrid.h"
#include "widgets/grid/GridExport.h"

/// The grid of every list window. `SetupGridFromTemplate` (controls/grids/ControlSetup.h) gives it its
/// columns.
class TEdxDBGrid : public DataGrid {
    Q_OBJECT
public:
    explicit TEdxDBGrid(QWidget *parent = nullptr);

    // See widgets/grid/GridExport.h; all throw.

    void SaveToExcel(const QString &fileName, ExportedRows rows = ExportedRows::All) const;
    void SaveToHTML(const QString &fileName, ExportedRows rows = ExportedRows::All) const;
    void SaveToXML(const QString &fileName, ExportedRows rows = ExportedRows::All) const;
    void SaveToText(const QString &fileName, ExportedRows rows = ExportedRows::All,
                    const TextExportFormat &format = {}) const;
};
