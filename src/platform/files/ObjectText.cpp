#include "platform/files/ObjectText.h"

#include "platform/Translation.h"
#include "platform/files/CodePage.h"
#include "platform/files/ObjectValues.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QMetaProperty>
#include <QSequentialIterable>

namespace {

constexpr QStringView StringsSuffix = u".Strings";

QHash<QString, std::function<std::unique_ptr<QObject>()>> &objectClasses()
{
    static QHash<QString, std::function<std::unique_ptr<QObject>()>> classes;
    return classes;
}

/// What has properties: a `QObject` or a gadget.
struct Holder {
    explicit Holder(QObject *object) : meta(object->metaObject()), object(object) {}
    explicit Holder(QVariant &value) : meta(value.metaType().metaObject()), gadget(value.data()) {}

    int firstProperty() const { return object ? QObject::staticMetaObject.propertyCount() : 0; }
    ObjectTextHooks *hooks() const { return dynamic_cast<ObjectTextHooks *>(object); }
    QVariant read(const QMetaProperty &property) const
    {
        return object ? property.read(object) : property.readOnGadget(gadget);
    }
    bool write(const QMetaProperty &property, const QVariant &value) const
    {
        return object ? property.write(object, value) : property.writeOnGadget(gadget, value);
    }

    const QMetaObject *meta;
    QObject *object = nullptr;
    void *gadget = nullptr;
};

bool isGadget(QMetaType type)
{
    return type.flags().testFlag(QMetaType::IsGadget);
}

QObject *objectIn(const QVariant &value)
{
    return value.metaType().flags().testFlag(QMetaType::PointerToQObject) ? value.value<QObject *>()
                                                                          : nullptr;
}

ObjectCollection *collectionIn(const QVariant &value)
{
    if (value.metaType() == QMetaType::fromType<ObjectCollection *>())
        return value.value<ObjectCollection *>();
    return dynamic_cast<ObjectCollection *>(objectIn(value));
}

bool isGadgetList(const QVariant &value)
{
    return value.canConvert<QSequentialIterable>() &&
           isGadget(value.value<QSequentialIterable>().valueMetaType());
}

// Writing

ObjectNode describe(const Holder &holder);

bool hasStreamDefault(const Holder &holder, const QMetaProperty &property, const ValueNode &node)
{
    const int index = holder.meta->indexOfClassInfo(QByteArray("default:") + property.name());
    if (index >= 0)
        return printValueNode(node) == QString::fromUtf8(holder.meta->classInfo(index).value());
    if (property.typeId() == QMetaType::QVariant)
        return node.kind == ValueNode::Word && node.text == "nil";
    const bool canBeEmpty =
        node.kind == ValueNode::Text || node.kind == ValueNode::Binary || node.kind == ValueNode::List;
    return canBeEmpty && node.text.isEmpty() && node.elements.empty();
}

std::optional<ValueNode> describeItems(const QVariant &value)
{
    ValueNode node{ValueNode::Items};
    if (const ObjectCollection *collection = collectionIn(value)) {
        for (int i = 0; i < collection->itemCount(); ++i)
            node.items.push_back(describe(Holder(collection->itemAt(i))));
    } else if (isGadgetList(value)) {
        for (QVariant item : value.value<QSequentialIterable>())
            node.items.push_back(describe(Holder(item)));
    } else {
        return std::nullopt;
    }
    return node;
}

void describeProperty(const Holder &holder, const QMetaProperty &property, ObjectNode &into)
{
    QVariant value = holder.read(property);
    const QString name = property.name();
    auto node = property.typeId() == QMetaType::QVariant ? variantToNode(value) : valueToNode(value);
    if (node && !property.isWritable())
        return;
    if (node || (node = describeItems(value))) {
        const bool strings = property.typeId() == QMetaType::QStringList;
        if (!hasStreamDefault(holder, property, *node))
            into.properties.push_back({strings ? name + StringsSuffix.toString() : name, *std::move(node)});
        return;
    }
    QObject *object = objectIn(value);
    if (!object && !isGadget(value.metaType())) {
        CHECK_INVARIANT(value.metaType().flags().testFlag(QMetaType::IsPointer));
        return;
    }
    for (PropertyNode &inner : describe(object ? Holder(object) : Holder(value)).properties)
        into.properties.push_back({name + '.' + inner.name, std::move(inner.value)});
}

ObjectNode describeObject(QObject *object)
{
    ObjectNode node = describe(Holder(object));
    const auto *creatable = dynamic_cast<Creatable *>(object);
    node.name = object->objectName();
    node.className =
        creatable ? creatable->ClassName() : QString(object->metaObject()->className()).section("::", -1);
    return node;
}

ObjectNode describe(const Holder &holder)
{
    ObjectNode node;
    const ObjectTextHooks *hooks = holder.hooks();
    for (int i = holder.firstProperty(); i < holder.meta->propertyCount(); ++i) {
        const QMetaProperty property = holder.meta->property(i);
        if (property.isStored() && (!hooks || hooks->isStored(property.name())))
            describeProperty(holder, property, node);
    }
    for (QObject *nested : hooks ? hooks->nestedObjects() : QList<QObject *>())
        node.nested.push_back(describeObject(nested));
    return node;
}

// Reading

void apply(const ObjectNode &node, const Holder &holder);

QMetaProperty findProperty(const Holder &holder, QStringView name)
{
    for (int i = holder.meta->propertyCount() - 1; i >= holder.firstProperty(); --i) {
        if (const QMetaProperty property = holder.meta->property(i);
            name.compare(QLatin1String(property.name()), Qt::CaseInsensitive) == 0)
            return property;
    }
    return {};
}

bool applyItems(const ValueNode &node, const Holder &holder, const QMetaProperty &property)
{
    const QVariant current = holder.read(property);
    if (ObjectCollection *collection = collectionIn(current)) {
        collection->clearItems();
        for (const ObjectNode &item : node.items)
            apply(item, Holder(collection->addItem()));
        return true;
    }
    if (!isGadgetList(current))
        return false;
    QVariant list(current.metaType());
    auto sequence = list.view<QSequentialIterable>();
    for (const ObjectNode &item : node.items) {
        QVariant gadget(sequence.valueMetaType());
        apply(item, Holder(gadget));
        sequence.addValue(gadget);
    }
    return holder.write(property, list);
}

void applyProperty(const PropertyNode &node, QStringView path, const Holder &holder)
{
    const qsizetype dot = path.indexOf('.');
    const QMetaProperty property = findProperty(holder, dot < 0 ? path : path.left(dot));
    const bool strings =
        dot >= 0 && property.typeId() == QMetaType::QStringList && sameText(path.mid(dot), StringsSuffix);
    if (property.isValid() && (dot < 0 || strings)) {
        const auto value = nodeToValue(node.value, property.metaType());
        const bool isItems = node.value.kind == ValueNode::Items;
        if (isItems ? !applyItems(node.value, holder, property) : !value || !holder.write(property, *value))
            throwAtLine(node.line,
                        Format(tr("la valeur de la propriété « %s » n'est pas valide."), node.name));
        return;
    }
    QVariant inner = property.isValid() ? holder.read(property) : QVariant();
    if (QObject *object = objectIn(inner)) {
        applyProperty(node, path.mid(dot + 1), Holder(object));
    } else if (isGadget(inner.metaType())) {
        applyProperty(node, path.mid(dot + 1), Holder(inner));
        holder.write(property, inner);
    } else {
        throwAtLine(node.line, Format(tr("la propriété « %s » n'existe pas."), node.name));
    }
}

std::unique_ptr<QObject> makeObject(const ObjectNode &node)
{
    const auto make = objectClasses().value(node.className.toUpper());
    if (!make)
        throwAtLine(node.line, Format(tr("la classe « %s » n'existe pas."), node.className));
    auto object = make();
    object->setObjectName(node.name);
    apply(node, Holder(object.get()));
    return object;
}

void applyContent(const ObjectNode &node, const Holder &holder)
{
    for (const PropertyNode &property : node.properties)
        applyProperty(property, property.name, holder);
    for (const ObjectNode &nested : node.nested) {
        if (!holder.hooks() || !holder.hooks()->adoptNested(makeObject(nested)))
            throwAtLine(nested.line,
                        Format(tr("un objet « %s » ne peut pas se trouver ici."), nested.className));
    }
}

void apply(const ObjectNode &node, const Holder &holder)
{
    ObjectTextHooks *hooks = holder.hooks();
    if (!hooks)
        return applyContent(node, holder);
    hooks->beginReading();
    try {
        applyContent(node, holder);
    } catch (...) {
        hooks->endReading();
        throw;
    }
    hooks->endReading();
}

} // namespace

QString writeObjectText(const QObject &object)
{
    // Reading and writing share `Holder`; nothing is changed through it here.
    return printObjectTree(describeObject(const_cast<QObject *>(&object)));
}

void readObjectText(const QString &text, QObject &object)
{
    apply(parseObjectTree(text), Holder(&object));
}

std::unique_ptr<QObject> readObjectText(const QString &text)
{
    return makeObject(parseObjectTree(text));
}

void saveObjectFile(const QString &path, const QObject &object, const WriteOptions &options)
{
    writeFile(path, writeObjectText(object).toUtf8(), options);
}

void loadObjectFile(const QString &path, QObject &object)
{
    readObjectText(decodeText(readFile(path)), object);
}

void registerObjectClass(const QString &className, std::function<std::unique_ptr<QObject>()> make)
{
    objectClasses()[className.toUpper()] = std::move(make);
}
