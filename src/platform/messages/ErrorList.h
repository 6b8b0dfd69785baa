#pragma once

#include <QList>
#include <QString>

#include <algorithm>

enum TAppErrorKind { ekError, ekInformation, ekWarning };

struct TAppError {
    QString Description;
    TAppErrorKind Kind = ekError;
    /// The name of the field concerned, if any: a name stays valid when the list outlives the record.
    QString Field;
};

/// The messages that a validation or a batch collects, to be shown together.
class TAppErrors : public QList<TAppError> {
public:
    using QList::QList;

    TAppError &Add() { return emplaceBack(); }
    TAppError &AddError(const QString &description, TAppErrorKind kind = ekError, const QString &field = {})
    {
        return emplaceBack(TAppError{description, kind, field});
    }
    const TAppError &GetItem(qsizetype index) const { return at(index); }

    int CountKinds(std::initializer_list<TAppErrorKind> kinds) const
    {
        return int(std::count_if(begin(), end(), [&](const TAppError &error) {
            return std::find(kinds.begin(), kinds.end(), error.Kind) != kinds.end();
        }));
    }
    bool HasErrors() const { return CountKinds({ekError}) > 0; }

    /// All descriptions, one a line.
    QString text() const
    {
        QStringList lines;
        for (const TAppError &error : *this)
            lines << error.Description;
        return lines.join('\n');
    }
};
