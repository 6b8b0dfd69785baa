#include "platform/files/ObjectTree.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QScopedValueRollback>

namespace {

constexpr int LineLength = 64;
constexpr int DeepestNesting = 100;

bool isWordCharacter(QChar c)
{
    return c.isLetterOrNumber() || QStringView(u"_.-+$").contains(c);
}

class Parser {
public:
    explicit Parser(QStringView text) : text_(text) {}

    ObjectNode wholeObject()
    {
        if (!takeWord(u"object"))
            damaged();
        ObjectNode root = object();
        skipBlanks();
        if (position_ < text_.size())
            damaged();
        return root;
    }

    ValueNode value()
    {
        const auto level = deeper();
        if (take('['))
            return set();
        if (take('('))
            return list();
        if (take('<'))
            return items();
        if (take('{'))
            return binary();
        if (current() == '\'' || current() == '#')
            return {ValueNode::Text, text()};
        return {ValueNode::Word, word()};
    }

private:
    [[noreturn]] void damaged() const { throwAtLine(line_, tr("le texte est endommagé ou incomplet.")); }

    QScopedValueRollback<int> deeper()
    {
        if (depth_ >= DeepestNesting)
            damaged();
        return QScopedValueRollback(depth_, depth_ + 1);
    }

    QChar current() const { return position_ < text_.size() ? text_[position_] : QChar(); }

    void skipBlanks()
    {
        for (; current().isSpace(); ++position_)
            line_ += current() == '\n';
    }

    bool take(char sign)
    {
        skipBlanks();
        if (current() != sign)
            return false;
        ++position_;
        return true;
    }

    template <class Test>
    QStringView takeWhile(Test test)
    {
        const qsizetype first = position_;
        while (position_ < text_.size() && test(current()))
            ++position_;
        return text_.mid(first, position_ - first);
    }

    QString word()
    {
        skipBlanks();
        const QStringView found = takeWhile(isWordCharacter);
        if (found.isEmpty())
            damaged();
        return found.toString();
    }

    /// A keyword followed by "=" is the name of a property.
    bool takeWord(QStringView keyword)
    {
        skipBlanks();
        const Parser before = *this;
        if (sameText(takeWhile(isWordCharacter), keyword) && !Parser(*this).take('='))
            return true;
        *this = before;
        return false;
    }

    ObjectNode object()
    {
        ObjectNode node{.className = name(), .line = line_};
        if (take(':'))
            node.name = std::exchange(node.className, word());
        body(node);
        return node;
    }

    QString name()
    {
        skipBlanks();
        return current() == '\'' || current() == '#' ? text() : word();
    }

    void body(ObjectNode &node)
    {
        const auto level = deeper();
        while (!takeWord(u"end")) {
            if (takeWord(u"object")) {
                node.nested.push_back(object());
                continue;
            }
            PropertyNode property{.name = word(), .line = line_};
            if (!take('='))
                damaged();
            property.value = value();
            node.properties.push_back(std::move(property));
        }
    }

    QString text()
    {
        QString result;
        do {
            skipBlanks();
            for (QChar sign = current(); sign == '\'' || sign == '#'; sign = current()) {
                ++position_;
                result += sign == '#' ? QString(characterCode()) : quoted();
            }
        } while (take('+'));
        return result;
    }

    QChar characterCode()
    {
        bool valid = false;
        const ushort code = takeWhile([](QChar c) { return c.isDigit(); }).toUShort(&valid);
        if (!valid)
            damaged();
        return QChar(code);
    }

    QString quoted()
    {
        const QString run = takeWhile([](QChar c) { return c != '\'' && c != '\n'; }).toString();
        if (current() != '\'')
            damaged();
        ++position_;
        // A quote may also be written doubled: the second one opens the next run.
        return current() == '\'' ? run + '\'' : run;
    }

    ValueNode set()
    {
        ValueNode node{ValueNode::Set};
        while (!take(']')) {
            if (!node.elements.empty() && !take(','))
                damaged();
            node.elements.push_back({ValueNode::Word, word()});
        }
        return node;
    }

    ValueNode list()
    {
        ValueNode node{ValueNode::List};
        while (!take(')'))
            node.elements.push_back(value());
        return node;
    }

    ValueNode items()
    {
        ValueNode node{ValueNode::Items};
        while (!take('>')) {
            if (!takeWord(u"item"))
                damaged();
            body(node.items.emplace_back(ObjectNode{.line = line_}));
        }
        return node;
    }

    ValueNode binary()
    {
        ValueNode node{ValueNode::Binary};
        while (!take('}')) {
            const QStringView digits = takeWhile([](QChar c) { return std::isxdigit(uchar(c.toLatin1())); });
            if (digits.isEmpty() || digits.size() % 2 != 0)
                damaged();
            node.text += digits;
        }
        return node;
    }

    QStringView text_;
    qsizetype position_ = 0;
    int line_ = 1;
    int depth_ = 0;
};

class Printer {
public:
    QString text;

    void object(const ObjectNode &node, int level)
    {
        text += "object ";
        if (!node.name.isEmpty()) {
            if (std::all_of(node.name.begin(), node.name.end(), isWordCharacter))
                text += node.name;
            else
                quoted(node.name);
            text += ": ";
        }
        text += node.className;
        body(node, level);
    }

    void value(const ValueNode &node, int level)
    {
        switch (node.kind) {
        case ValueNode::Word: text += node.text; break;
        case ValueNode::Text: longText(node.text, level + 1); break;
        case ValueNode::Binary: binary(node.text, level + 1); break;
        case ValueNode::Set: set(node.elements); break;
        case ValueNode::List: list(node.elements, level + 1); break;
        case ValueNode::Items: items(node.items, level + 1); break;
        }
    }

private:
    void newLine(int level) { text += "\r\n" + QString(2 * level, ' '); }

    void body(const ObjectNode &node, int level)
    {
        for (const PropertyNode &property : node.properties) {
            newLine(level + 1);
            text += property.name + " = ";
            if (property.value.kind == ValueNode::Text && property.value.text.size() > LineLength)
                newLine(level + 2);
            value(property.value, level + 1);
        }
        for (const ObjectNode &nested : node.nested) {
            newLine(level + 1);
            object(nested, level + 1);
        }
        newLine(level);
        text += "end";
    }

    void quoted(QStringView run)
    {
        bool open = false;
        for (qsizetype i = 0; i < run.size(); ++i) {
            const QChar c = run[i];
            const bool halfOfPair = c.isHighSurrogate() ? i + 1 < run.size() && run[i + 1].isLowSurrogate()
                                                        : i > 0 && run[i - 1].isHighSurrogate();
            const bool plain = c >= ' ' && c != '\'' && (!c.isSurrogate() || halfOfPair);
            if (std::exchange(open, plain) != plain)
                text += '\'';
            text += plain ? QString(c) : '#' + QString::number(c.unicode());
        }
        text += run.isEmpty() ? "''" : open ? "'" : "";
    }

    void longText(QStringView rest, int level)
    {
        for (; rest.size() > LineLength; rest = rest.mid(LineLength)) {
            quoted(rest.left(LineLength));
            text += " +";
            newLine(level);
        }
        quoted(rest);
    }

    void binary(QStringView digits, int level)
    {
        text += '{';
        for (qsizetype first = 0; first < digits.size(); first += LineLength) {
            newLine(level);
            text += digits.mid(first, LineLength);
        }
        text += '}';
    }

    void set(const std::vector<ValueNode> &elements)
    {
        QStringList words;
        for (const ValueNode &element : elements)
            words << element.text;
        text += '[' + words.join(", ") + ']';
    }

    void list(const std::vector<ValueNode> &elements, int level)
    {
        text += '(';
        for (const ValueNode &element : elements) {
            newLine(level);
            value(element, level);
        }
        text += ')';
    }

    void items(const std::vector<ObjectNode> &nodes, int level)
    {
        text += '<';
        for (const ObjectNode &item : nodes) {
            newLine(level);
            text += "item";
            body(item, level);
        }
        text += '>';
    }
};

} // namespace

ObjectNode parseObjectTree(QStringView text)
{
    return Parser(text).wholeObject();
}

ValueNode parseValueNode(QStringView text)
{
    return Parser(text).value();
}

QString printObjectTree(const ObjectNode &object)
{
    Printer printer;
    printer.object(object, 0);
    return printer.text + "\r\n";
}

QString printValueNode(const ValueNode &value)
{
    Printer printer;
    printer.value(value, 0);
    return printer.text;
}

void throwAtLine(int line, const QString &reason)
{
    throw Error(Format(tr("Ligne %d : %s"), line, reason));
}
