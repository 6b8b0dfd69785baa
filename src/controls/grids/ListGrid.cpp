#include "controls/grids/ListGrid.h"

#include "foundation/installation/NumberedTexts.h"

namespace {
constexpr TextId GroupInvitation{5001};
}

TEdxDBGrid::TEdxDBGrid(QWidget *parent) : DataGrid(parent)
{
    setGroupInvitation(LoadText(GroupInvitation));
}

void TEdxDBGrid::SaveToExcel(const QString &fileName, ExportedRows rows) const
{
    exportToXls(*this, fileName, rows);
}

void TEdxDBGrid::SaveToHTML(const QString &fileName, ExportedRows rows) const
{
    exportToHtml(*this, fileName, rows);
}

void TEdxDBGrid::SaveToXML(const QString &fileName, ExportedRows rows) const
{
    exportToXml(*this, fileName, rows);
}

void TEdxDBGrid::SaveToText(const QString &fileName, ExportedRows rows, const TextExportFormat &format) const
{
    exportToText(*this, fileName, rows, format);
}
