#pragma once

// The syntax of object text, apart from the objects that it describes (see ObjectText.h).

#include <QString>

#include <vector>

struct ObjectNode;

struct ValueNode {
    enum Kind {
        Word,   ///< an identifier or a number, in `text`
        Text,   ///< in `text`
        Binary, ///< hexadecimal digits in `text`
        Set,    ///< words in `elements`
        List,   ///< in `elements`
        Items,  ///< in `items`
    };
    Kind kind = Word;
    QString text;
    std::vector<ValueNode> elements;
    std::vector<ObjectNode> items;
};

struct PropertyNode {
    QString name; ///< with its prefixes: "Font.Size"
    ValueNode value;
    int line = 0;
};

/// An object, or an item of a collection, which has neither name nor class.
struct ObjectNode {
    QString name;
    QString className;
    std::vector<PropertyNode> properties;
    std::vector<ObjectNode> nested;
    int line = 0;
};

/// Throws `Error` with the line. No message quotes a value, which may be a password.
ObjectNode parseObjectTree(QStringView text);
ValueNode parseValueNode(QStringView text);

QString printObjectTree(const ObjectNode &object);
QString printValueNode(const ValueNode &value);

[[noreturn]] void throwAtLine(int line, const QString &reason);
