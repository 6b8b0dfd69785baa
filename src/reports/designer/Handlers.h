#pragma once

// The event handlers of a model while they are written. Nothing here runs one.

#include <QString>

#include <optional>

struct SyntaxFault {
    int line = 1;
    QString message;
};

std::optional<SyntaxFault> findSyntaxFault(const QString &handler);

/// Whether the identifier is a word of the language, one of its objects, or a registered function.
bool isReservedInScripts(const QString &identifier);

/// `Clientes['Teléfono']`
QString fieldInScripts(const QString &pipeline, QString field);
