#include "platform/files/ObjectValues.h"

#include "platform/files/ObjectText.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Regional.h"
#include "platform/values/Value.h"

#include <QColor>
#include <QMetaEnum>

namespace {

template <class T>
QVariant valueIf(const std::optional<T> &value)
{
    return value ? QVariant::fromValue(*value) : QVariant();
}

QVariant readInteger(const QString &word)
{
    bool valid = false;
    const qint64 number = word.startsWith('$') ? word.mid(1).toLongLong(&valid, 16) : word.toLongLong(&valid);
    return valid ? number : QVariant();
}

template <class T>
TextForm integerForm()
{
    return {[](const QVariant &value) { return QString::number(value.value<T>()); },
            [](const QString &word) {
                const QVariant number = readInteger(word);
                const bool fits = number.isValid() && std::in_range<T>(number.toLongLong());
                return fits ? QVariant::fromValue(number.value<T>()) : QVariant();
            }};
}

QVariant readBoolean(const QString &word)
{
    return sameText(word, u"True") ? true : sameText(word, u"False") ? false : QVariant();
}

/// A colour is blue × 65536 + green × 256 + red.
QString writeColour(const QVariant &value)
{
    const auto colour = value.value<QColor>();
    return colour.isValid() ? QString::number(colour.blue() << 16 | colour.green() << 8 | colour.red())
                            : "clNone";
}

QVariant readColour(const QString &word)
{
    if (sameText(word, u"clNone"))
        return QColor();
    const QVariant number = readInteger(word);
    const uint bits = number.toUInt();
    return number.isValid() ? QColor(bits & 255, bits >> 8 & 255, bits >> 16 & 255) : QVariant();
}

QHash<int, TextForm> &textForms()
{
    static QHash<int, TextForm> forms{
        {QMetaType::Bool, {[](const QVariant &value) { return valueAs<QString>(value); }, readBoolean}},
        {QMetaType::UChar, integerForm<uchar>()},
        {QMetaType::Short, integerForm<short>()},
        {QMetaType::UShort, integerForm<ushort>()},
        {QMetaType::Int, integerForm<int>()},
        {QMetaType::UInt, integerForm<uint>()},
        {QMetaType::LongLong, integerForm<qint64>()},
        {QMetaType::Double,
         {[](const QVariant &value) {
              return QString::number(value.toDouble(), 'G', QLocale::FloatingPointShortest);
          },
          [](const QString &word) { return valueIf(parseFloat(word, '.')); }}},
        {qMetaTypeId<Currency>(),
         {comparableText, [](const QString &word) { return valueIf(Currency::fromString(word)); }}},
        {QMetaType::QColor, {writeColour, readColour}},
    };
    return forms;
}

bool isSet(QMetaType type)
{
    return QByteArrayView(type.name()).startsWith("QFlags<");
}

QMetaEnum enumerationOf(QMetaType type)
{
    const QMetaObject *scope = type.metaObject();
    if (!scope || !(isSet(type) || type.flags().testFlag(QMetaType::IsEnumeration)))
        return {};
    const QString name = QString(type.name()).remove('>').section("::", -1);
    return scope->enumerator(scope->indexOfEnumerator(name.toLatin1()));
}

std::optional<int> numberOfKey(const QMetaEnum &enumeration, const QString &key)
{
    for (int i = 0; i < enumeration.keyCount(); ++i) {
        if (sameText(key, QString(enumeration.key(i))))
            return enumeration.value(i);
    }
    return convertValue<int>(readInteger(key));
}

ValueNode enumerationToNode(const QVariant &value, const QMetaEnum &enumeration)
{
    const int number = isSet(value.metaType()) ? *static_cast<const int *>(value.constData()) : value.toInt();
    if (!isSet(value.metaType())) {
        const char *key = enumeration.valueToKey(number);
        return {ValueNode::Word, key ? QString(key) : QString::number(number)};
    }
    ValueNode node{ValueNode::Set};
    for (int i = 0; i < enumeration.keyCount(); ++i) {
        if (const auto bit = uint(enumeration.value(i)); qPopulationCount(bit) == 1 && (number & bit))
            node.elements.push_back({ValueNode::Word, enumeration.key(i)});
    }
    return node;
}

std::optional<QVariant> nodeToEnumeration(const ValueNode &node, QMetaType type, const QMetaEnum &enumeration)
{
    if (node.kind != (isSet(type) ? ValueNode::Set : ValueNode::Word))
        return std::nullopt;
    int number = 0;
    for (const ValueNode &word : isSet(type) ? node.elements : std::vector{node}) {
        const auto bits = numberOfKey(enumeration, word.text);
        if (!bits)
            return std::nullopt;
        number |= *bits;
    }
    // A number without a name would reach switches and tables that don't expect it.
    if (!isSet(type) && !enumeration.valueToKey(number))
        return std::nullopt;
    QVariant value = isSet(type) ? QVariant(type, &number) : QVariant(number);
    return value.convert(type) ? std::optional(value) : std::nullopt;
}

template <class T>
ValueNode listToNode(const QVariant &value)
{
    ValueNode node{ValueNode::List};
    for (const T &element : value.value<QList<T>>())
        node.elements.push_back(*valueToNode(element));
    return node;
}

template <class T>
std::optional<QVariant> nodeToList(const ValueNode &node)
{
    QList<T> list;
    for (const ValueNode &element : node.elements) {
        const auto value = nodeToValue(element, QMetaType::fromType<T>());
        if (!value)
            return std::nullopt;
        list << value->template value<T>();
    }
    return QVariant::fromValue(list);
}

std::optional<QVariant> textToValue(const QString &text, QMetaType type)
{
    switch (type.id()) {
    case QMetaType::QString: return text;
    case QMetaType::QChar: return text.size() == 1 ? std::optional<QVariant>(text[0]) : std::nullopt;
    case QMetaType::QDate:
    case QMetaType::QDateTime: {
        const auto moment = text.isEmpty() ? QDateTime() : convertValue<QDateTime>(text);
        if (!moment)
            return std::nullopt;
        return type.id() == QMetaType::QDate ? QVariant(moment->date()) : QVariant(*moment);
    }
    default: return std::nullopt;
    }
}

/// Money is written with a "c" behind it, a date as its day number with a "d".
std::optional<QVariant> nodeToVariant(const ValueNode &node)
{
    if (node.kind != ValueNode::Word)
        return nodeToValue(
            node, QMetaType(node.kind == ValueNode::Text ? QMetaType::QString : QMetaType::QByteArray));
    if (sameText(node.text, u"Null") || sameText(node.text, u"nil"))
        return sameText(node.text, u"Null") ? nullValue() : QVariant();
    if (const auto amount = Currency::fromString(node.text.chopped(1)); amount && node.text.endsWith('c'))
        return toValue(*amount);
    if (const auto days = parseFloat(node.text.chopped(1), '.'); days && node.text.endsWith('d'))
        return toValue(fromDayNumber(*days));
    for (const auto type : {QMetaType::Bool, QMetaType::Int, QMetaType::LongLong, QMetaType::Double}) {
        if (auto value = nodeToValue(node, QMetaType(type)))
            return value;
    }
    return std::nullopt;
}

} // namespace

void registerTextForm(QMetaType type, TextForm form)
{
    textForms()[type.id()] = std::move(form);
}

std::optional<ValueNode> valueToNode(const QVariant &value)
{
    if (const auto form = textForms().constFind(value.typeId()); form != textForms().cend())
        return ValueNode{ValueNode::Word, form->write(value)};
    if (const QMetaEnum enumeration = enumerationOf(value.metaType()); enumeration.isValid())
        return enumerationToNode(value, enumeration);
    if (value.metaType() == QMetaType::fromType<QList<int>>())
        return listToNode<int>(value);
    switch (value.typeId()) {
    case QMetaType::QChar:
    case QMetaType::QString:
    case QMetaType::QDateTime: return ValueNode{ValueNode::Text, comparableText(value)};
    case QMetaType::QDate: return ValueNode{ValueNode::Text, value.toDate().toString(Qt::ISODate)};
    case QMetaType::QByteArray: return ValueNode{ValueNode::Binary, value.toByteArray().toHex().toUpper()};
    case QMetaType::QStringList: return listToNode<QString>(value);
    default: return std::nullopt;
    }
}

std::optional<QVariant> nodeToValue(const ValueNode &node, QMetaType type)
{
    if (type.id() == QMetaType::QVariant)
        return nodeToVariant(node);
    if (const auto form = textForms().constFind(type.id()); form != textForms().cend()) {
        const QVariant value = node.kind == ValueNode::Word ? form->read(node.text) : QVariant();
        return value.isValid() ? std::optional(value) : std::nullopt;
    }
    if (const QMetaEnum enumeration = enumerationOf(type); enumeration.isValid())
        return nodeToEnumeration(node, type, enumeration);
    if (node.kind == ValueNode::Text)
        return textToValue(node.text, type);
    if (node.kind == ValueNode::Binary && type.id() == QMetaType::QByteArray)
        return QByteArray::fromHex(node.text.toLatin1());
    if (node.kind == ValueNode::List && type.id() == QMetaType::QStringList)
        return nodeToList<QString>(node);
    if (node.kind == ValueNode::List && type == QMetaType::fromType<QList<int>>())
        return nodeToList<int>(node);
    return std::nullopt;
}

ValueNode variantToNode(const QVariant &value)
{
    switch (varType(value)) {
    case varEmpty: return {ValueNode::Word, "nil"};
    case varNull: return {ValueNode::Word, "Null"};
    case varCurrency: return {ValueNode::Word, comparableText(value) + 'c'};
    case varDate: return {ValueNode::Word, variantToNode(valueAs<double>(value)).text + 'd'};
    default:
        const auto node = valueToNode(convertValue(value, varType(value)).value_or(QVariant()));
        CHECK_INVARIANT(node.has_value());
        return *node;
    }
}
