#include "widgets/tree_list/TreeLayout.h"

#include "business/rows/RowList.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/IniFile.h"

namespace {

constexpr int WidestColumn = 4000;
constexpr int MostHeaderRows = 6;

QString sectionOf(const QString &section, const TreeColumn &column)
{
    return section + "\\Columns\\" + column.Name();
}

} // namespace

void saveLayout(const RowList &list, IniFile &ini, const QString &section)
{
    ini.setInteger(section, "HeaderMinRowCount", list.Options().HeaderMinRowCount);
    for (const TreeColumn *column : list.columns()) {
        const QString own = sectionOf(section, *column);
        ini.setInteger(own, "Index", column->Index());
        ini.setInteger(own, "Width", column->Width());
        ini.setBoolean(own, "UserWidth", column->HasUserWidth());
        ini.setBoolean(own, "Visible", column->Visible());
        ini.setBoolean(own, "DisableCustomizing", column->DisableCustomizing);
    }
}

void loadLayout(RowList &list, const IniFile &ini, const QString &section)
{
    if (!ini.hasSection(section))
        throw Error(tr("Le fichier ne contient pas de configuration de colonnes."));
    list.commitEditor();

    RowListOptions options = list.Options();
    options.HeaderMinRowCount =
        std::clamp(ini.integer(section, "HeaderMinRowCount", options.HeaderMinRowCount), 1, MostHeaderRows);
    list.SetOptions(options);

    QList<TreeColumn *> columns = list.columns();
    const auto placeOf = [&](const TreeColumn *column) {
        return ini.integer(sectionOf(section, *column), "Index", std::numeric_limits<int>::max());
    };
    std::stable_sort(columns.begin(), columns.end(),
                     [&](const TreeColumn *a, const TreeColumn *b) { return placeOf(a) < placeOf(b); });
    for (int index = 0; index < columns.size(); ++index) {
        TreeColumn &column = *columns[index];
        const QString own = sectionOf(section, column);
        column.SetIndex(index);
        const int width = std::clamp(ini.integer(own, "Width", column.Width()), 0, WidestColumn);
        if (ini.boolean(own, "UserWidth", false))
            column.SetUserWidth(width);
        else
            column.SetWidth(width);
        column.SetVisible(ini.boolean(own, "Visible", column.Visible()));
        column.DisableCustomizing = ini.boolean(own, "DisableCustomizing", column.DisableCustomizing);
    }
}
