#include "foundation/options/ScreenSettings.h"

#include "foundation/SharedTexts.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/values/Collation.h"

#include <QDir>

TFormProperties::TFormProperties(QObject *owner) : QObject(owner)
{
    setObjectName("FormProperties");
}

void TFormProperties::Assign(const TFormProperties &source)
{
    assignProperties(*this, source);
    ID = source.ID;
    Modified = source.Modified;
}

QString TFormProperties::GetFileName() const
{
    return JoinPath(GetAppOptions().GetPathForm(), QString::number(ID) + "." + GetAppVars().DataFileExt);
}

void TFormProperties::LoadFromFile(const QString &fileName)
{
    const QString name = findIgnoringCase(fileName.isEmpty() ? GetFileName() : fileName);
    if (!FileExistsQuiet(name))
        throw Error(FormatText(Text::FileMissing, "LoadFromFile", QDir::toNativeSeparators(name)));
    Clear();
    loadObjectFile(name, *this);
    Modified = false;
}

void TFormProperties::SaveToFile(const QString &fileName)
{
    const QString name = findIgnoringCase(fileName.isEmpty() ? GetFileName() : fileName);
    ForceFolders(folderOf(name));
    saveObjectFile(name, *this);
    Modified = false;
}

void TListProperties::SetCategoriesWidth(int width)
{
    if (width > 10 && width < 500 && std::exchange(categoriesWidth_, width) != width)
        changed();
}

void TListProperties::setName(QString &member, const QString &name)
{
    if (sameText(member, name))
        return;
    member = name;
    changed();
}

void TListProperties::setNames(QStringList &member, QStringList names)
{
    std::ranges::stable_sort(names,
                             [](const QString &a, const QString &b) { return compareForPeople(a, b) < 0; });
    names.erase(std::unique(names.begin(), names.end(), sameText), names.end());
    if (std::exchange(member, names) != names)
        changed();
}

void TListProperties::Clear()
{
    assignProperties(*this, TListProperties());
}
