#pragma once

#include "foundation/dictionary/DictionaryTypes.h"
#include "platform/Error.h"

#include <QStringList>

#include <list>
#include <optional>

class TAppDatabase;
class TroDicoTable;

struct ValidValue {
    QString code;
    QString description;
    bool operator==(const ValidValue &) const = default;
};

/// What a user says about a field of his own. Its type decides which of the later members count.
struct UserFieldEntry {
    QString name; ///< without the prefix of user columns
    QString description = {};
    TroDicoDataType type = dtVarChar;

    int length = 50;
    TroDicoCharCase charCase = ccNormal;
    int decimals = 2;
    int minimum = 0; ///< a limit of 0 is none
    int maximum = 0;
    QList<ValidValue> values = {}; ///< rows that are wholly empty are passed over

    bool operator==(const UserFieldEntry &) const = default;
};

/// An entry that is refused, and the place where it has to be mended.
class UserFieldError : public Error {
public:
    enum Place { Name, Minimum, ValueCode, ValueDescription };

    UserFieldError(const QString &message, Place place, int row = -1) : Error(message), place(place), row(row)
    {
    }

    Place place;
    int row; ///< of the values
};

struct UserField {
    QString table;
    QString column; ///< the whole name
    UserFieldEntry entry;
    std::optional<UserFieldEntry> stored = {}; ///< as the company has it

    bool isNew() const { return !stored; }
    QString caption() const { return entry.description.isEmpty() ? column : entry.description; }
};

/// The user fields of a company, with the changes that wait to be saved.
///
/// Nothing reaches the dictionary or the tables before `save`, which does all or nothing. A stored field
/// changes only its description and its valid values, so it never loses its data; one that is removed and
/// added again starts empty. Keeping other users out meanwhile is the caller's business.
class UserFieldChanges {
public:
    explicit UserFieldChanges(TAppDatabase &database);

    /// Those that accept fields.
    QList<const TroDicoTable *> tables() const;
    /// Each stays at its address until it is removed.
    QList<const UserField *> fieldsOf(const QString &table) const;
    bool isModified() const;

    /// A text of 50 characters, named FIELD1 or the first such name that is free.
    const UserField &add(const QString &table);
    /// Keeps the plain letters and digits of the name, and cuts the codes to the length. Throws
    /// `UserFieldError`, and then changes nothing.
    void change(const UserField &field, const UserFieldEntry &entry);
    void describe(const UserField &field, const QString &description);
    void remove(const UserField &field);

    /// Throws `UserFieldError` for a row of the values that is half filled, holds a ";" or repeats an earlier
    /// code.
    static void checkValue(const UserFieldEntry &entry, int row);
    /// Those of its stored codes that some record holds. Throws when they can't be read.
    QStringList codesInUse(const UserField &field) const;

    /// When it gives false the user knows why, the company is as it was, and the changes still wait.
    bool save();

private:
    UserField &own(const UserField &field);
    bool isTaken(const QString &table, const QString &column, const UserField *except = nullptr) const;
    QString columnNameFor(const UserField &field, const QString &name) const;
    void writeToDictionary() const;

    TAppDatabase &database_;
    std::list<UserField> fields_;
    QList<UserField> removed_; ///< of the stored ones
};
