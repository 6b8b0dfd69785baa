#pragma once

// Single properties in the object text of option files and company files. The rest of the text is neither
// read nor changed, so it may hold what only another product understands. A damaged value throws `Error`.

#include <QString>

#include <optional>

struct ComponentProperty {
    qsizetype position = 0; ///< of its name
    QString value;
    qsizetype end = 0; ///< just behind its value
};

/// The first line whose first word is `name`, in any case. A text may go on over several lines.
std::optional<ComponentProperty> FindComponentProperty(const QString &name, const QString &text);
/// Empty when it is absent.
QString GetComponentProperty(const QString &name, const QString &text);
/// `valueText` comes with its quotes. An absent property is not added.
void SetComponentProperty(const QString &name, const QString &valueText, QString &text);
