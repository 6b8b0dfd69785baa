#pragma once

#include <QStringList>

#include <functional>

class TFilterTemplate;
class TListProperties;
class TListTemplate;
class TOrderTemplate;

enum class DefinitionKind { Columns, Filter, Order };

/// The folder in which one list keeps its column sets, its filters or its sort orders, a file for each.
///
/// A definition is known by its file's name, with the extension and whatever its case. Failures throw, and
/// leave the files as they were.
class DefinitionFolder {
public:
    DefinitionFolder(DefinitionKind kind, int listId) : kind_(kind), listId_(listId) {}

    DefinitionKind kind() const { return kind_; }
    /// It may not exist yet.
    QString path() const;
    /// The shipped ones and the user's, in alphabetical order.
    QStringList names() const;
    /// Empty when there is no such file. No name leads out of the folder.
    QString find(const QString &name) const;
    /// The path of a user's file that doesn't exist yet, called `title` or something like it.
    QString freeFile(const QString &title) const;

    /// Makes the folder, keeps what the file held as its ".bak", and lets `write` replace it.
    void save(const QString &name, const std::function<void(const QString &path)> &write) const;
    void remove(const QString &name) const;
    /// Takes the place of a definition that has the new name.
    void rename(const QString &name, const QString &newName) const;

private:
    DefinitionKind kind_;
    int listId_;
};

/// Those that came with the program are neither changed, renamed nor deleted.
bool isShippedDefinition(const QString &fileName);

/// What the settings of a list say of its definitions of one kind. At most one is the default, and a filter
/// can only be that while it is offered as a tab.
class DefinitionMarks {
public:
    DefinitionMarks(DefinitionKind kind, TListProperties &settings) : kind_(kind), settings_(settings) {}

    bool isDefault(const QString &name) const;
    void setDefault(const QString &name, bool isDefault);
    /// Only filters are.
    bool isOffered(const QString &name) const;
    void setOffered(const QString &name, bool offered);

    void followRenaming(const QString &name, const QString &newName);
    /// Forgets the marks of all other definitions.
    void keepOnly(const QStringList &names);

private:
    QString defaultName() const;
    void setDefaultName(const QString &name);

    DefinitionKind kind_;
    TListProperties &settings_;
};

// Each reads a file for the master table that the template has, and drops with a warning what names a field
// that has gone. A damaged file throws, and so does one of another table; the template is then as it was.

void loadDefinition(TListTemplate &columnSet, const QString &fileName);
void loadDefinition(TFilterTemplate &filter, const QString &fileName);
void loadDefinition(TOrderTemplate &order, const QString &fileName);
