#include "foundation/lists/SavedDefinitions.h"

#include "foundation/data_sets/ListQuery.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/options/Options.h"
#include "foundation/options/ScreenSettings.h"
#include "platform/Error.h"
#include "platform/values/Collation.h"

#include <QDir>

#include <filesystem>

namespace {

constexpr TextId FolderNotMade{812};
constexpr TextId NotDeleted{23900};
constexpr TextId NotRenamed{23901};
constexpr TextId OfAnotherList{23902};

QString userExtension()
{
    return u'.' + GetAppVars().ListSetUserExt;
}

/// Throws unless every field that the list names can be reached from its master table.
void checkPaths(TListTemplate &list, const QString &fileName)
{
    try {
        list.query();
    } catch (const Error &) {
        throw Error(FormatText(OfAnotherList, QDir::toNativeSeparators(fileName)));
    }
}

void qualifyNames(const AppObj::TNamedCollection &fields, const QString &masterTable)
{
    for (int index = 0; index < fields.Count(); ++index)
        fields.itemAt(index)->SetName(QualifyFieldPath(fields.itemAt(index)->Name(), masterTable));
}

} // namespace

QString DefinitionFolder::path() const
{
    const TAppOptions &options = GetAppOptions();
    const QString all = kind_ == DefinitionKind::Columns  ? options.GetPathColumn()
                        : kind_ == DefinitionKind::Filter ? options.GetPathFilter()
                                                          : options.GetPathOrder();
    return findIgnoringCase(JoinPath(all, QString::number(listId_)));
}

QStringList DefinitionFolder::names() const
{
    // A name that begins with a dot is as good as any other.
    QStringList names = QDir(path()).entryList(QDir::Files | QDir::Hidden);
    names.removeIf([](const QString &name) {
        return !isShippedDefinition(name) && !sameText(extensionOf(name), userExtension());
    });
    std::ranges::sort(names, [](const QString &a, const QString &b) {
        return compareForPeople(withExtension(a, {}), withExtension(b, {})) < 0;
    });
    return names;
}

QString DefinitionFolder::find(const QString &name) const
{
    if (name.isEmpty())
        return {};
    const QString file = findIgnoringCase(JoinPath(path(), fileNameOf(name)));
    return FileExistsQuiet(file) ? file : QString();
}

QString DefinitionFolder::freeFile(const QString &title) const
{
    return UniqueFileName(JoinPath(path(), title + userExtension()));
}

void DefinitionFolder::save(const QString &name, const std::function<void(const QString &)> &write) const
{
    CHECK_INVARIANT(!isShippedDefinition(name));
    if (!ForceFolders(path()))
        throw Error(FormatText(FolderNotMade, QDir::toNativeSeparators(path())));
    const QString former = find(name);
    if (!former.isEmpty())
        CopyToBak(former);
    write(former.isEmpty() ? JoinPath(path(), fileNameOf(name)) : former);
}

void DefinitionFolder::remove(const QString &name) const
{
    CHECK_INVARIANT(!isShippedDefinition(name));
    if (const QString found = find(name); !found.isEmpty()) {
        if (QFile file(found); !file.remove())
            throw Error(FormatText(NotDeleted, withExtension(name, {}), file.errorString()));
    }
}

void DefinitionFolder::rename(const QString &name, const QString &newName) const
{
    CHECK_INVARIANT(!isShippedDefinition(name));
    const QString source = find(name), replaced = find(newName);
    const QString target =
        replaced.isEmpty() || replaced == source ? JoinPath(path(), fileNameOf(newName)) : replaced;
    // Unlike Qt's, this renaming replaces in one step, and leaves a file alone that is its own target.
    std::error_code error;
    std::filesystem::rename(source.toStdU16String(), target.toStdU16String(), error);
    if (error)
        throw Error(FormatText(NotRenamed, withExtension(name, {}), qt_error_string(error.value())));
}

bool isShippedDefinition(const QString &fileName)
{
    return sameText(extensionOf(fileName), QString(u'.' + GetAppVars().ListSetStdExt));
}

// Marks

QString DefinitionMarks::defaultName() const
{
    return kind_ == DefinitionKind::Columns  ? settings_.DefaultColumns()
           : kind_ == DefinitionKind::Filter ? settings_.DefaultFilter()
                                             : settings_.DefaultOrder();
}

void DefinitionMarks::setDefaultName(const QString &name)
{
    switch (kind_) {
    case DefinitionKind::Columns: return settings_.SetDefaultColumns(name);
    case DefinitionKind::Filter: return settings_.SetDefaultFilter(name);
    case DefinitionKind::Order: return settings_.SetDefaultOrder(name);
    }
}

bool DefinitionMarks::isDefault(const QString &name) const
{
    return sameText(name, defaultName());
}

void DefinitionMarks::setDefault(const QString &name, bool wanted)
{
    if (wanted && (kind_ != DefinitionKind::Filter || isOffered(name)))
        setDefaultName(name);
    else if (isDefault(name))
        setDefaultName({});
}

bool DefinitionMarks::isOffered(const QString &name) const
{
    return kind_ == DefinitionKind::Filter && settings_.Filters().contains(name, Qt::CaseInsensitive);
}

void DefinitionMarks::setOffered(const QString &name, bool offered)
{
    if (kind_ != DefinitionKind::Filter)
        return;
    QStringList names = settings_.Filters();
    names.removeIf([&](const QString &other) { return sameText(other, name); });
    if (offered)
        names << name;
    else
        setDefault(name, false);
    settings_.SetFilters(names);
}

void DefinitionMarks::followRenaming(const QString &name, const QString &newName)
{
    const bool wasDefault = isDefault(name);
    if (isOffered(name)) {
        setOffered(name, false);
        setOffered(newName, true);
    }
    if (wasDefault)
        setDefaultName(newName);
}

void DefinitionMarks::keepOnly(const QStringList &names)
{
    for (const QString &name : QStringList(settings_.Filters())) {
        if (!names.contains(name, Qt::CaseInsensitive))
            setOffered(name, false);
    }
    if (!names.contains(defaultName(), Qt::CaseInsensitive))
        setDefaultName({});
}

// Reading

void loadDefinition(TListTemplate &columnSet, const QString &fileName)
{
    TListTemplate loaded(columnSet.MasterTable());
    loaded.LoadFromFile(fileName);
    qualifyNames(loaded.Columns(), loaded.MasterTable());
    loaded.RemoveInvalidColumns(true);
    checkPaths(loaded, fileName);
    columnSet.Assign(loaded);
}

void loadDefinition(TFilterTemplate &filter, const QString &fileName)
{
    TListTemplate trial(filter.MasterTable());
    trial.Columns().SetCountLine(true);
    trial.Filter().LoadFromFile(fileName);
    trial.Filter().RemoveInvalidPredicates(true);
    checkPaths(trial, fileName);
    filter.Assign(trial.Filter());
}

void loadDefinition(TOrderTemplate &order, const QString &fileName)
{
    TListTemplate trial(order.MasterTable());
    trial.Columns().SetCountLine(true);
    trial.Order().LoadFromFile(fileName);
    qualifyNames(trial.Order().Columns(), trial.Order().MasterTable());
    trial.Order().RemoveInvalidColumns(true);
    checkPaths(trial, fileName);
    order.Columns().Assign(trial.Order().Columns());
}
