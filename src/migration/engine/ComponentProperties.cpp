#include "migration/engine/ComponentProperties.h"

#include "platform/files/ObjectTree.h"

#include <QRegularExpression>

std::optional<ComponentProperty> FindComponentProperty(const QString &name, const QString &text)
{
    // After blanks, "+" and "=": quoted runs and character codes, on any line; or a word, on the same line.
    static const QRegularExpression piece(
        R"(\G(?:[\x00-\x20+=]*((?:'[^'\n]*'?|#\d*)+)|[\t +=]*([^\x00-\x20+='#]+)))");
    const QRegularExpression firstWord(R"((?mi)^[\t ]*()" + QRegularExpression::escape(name) + R"()[\t =]+)");

    const auto line = firstWord.match(text);
    if (!line.hasMatch())
        return std::nullopt;
    ComponentProperty property{.position = line.capturedStart(1), .end = line.capturedEnd()};
    for (auto next = piece.match(text, property.end); next.hasMatch();
         next = piece.match(text, property.end)) {
        property.value += next.hasCaptured(1) ? parseValueNode(next.capturedView(1)).text : next.captured(2);
        property.end = next.capturedEnd();
    }
    return property;
}

QString GetComponentProperty(const QString &name, const QString &text)
{
    return FindComponentProperty(name, text).value_or(ComponentProperty()).value;
}

void SetComponentProperty(const QString &name, const QString &valueText, QString &text)
{
    if (const auto old = FindComponentProperty(name, text))
        text.replace(old->position, old->end - old->position, name + '=' + valueText);
}
