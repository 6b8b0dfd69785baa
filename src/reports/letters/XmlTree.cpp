#include "reports/letters/XmlTree.h"

#include "reports/letters/MergeError.h"

#include <QXmlStreamReader>

namespace {

constexpr qsizetype LargestXml = 16 << 20;
constexpr int DeepestNesting = 200;

struct Namespace {
    QStringView prefix;
    QStringView uri;
};

constexpr Namespace Customary[] = {
    {u"w", u"http://schemas.openxmlformats.org/wordprocessingml/2006/main"},
    {u"w", u"http://purl.oclc.org/ooxml/wordprocessingml/main"},
    {u"r", u"http://schemas.openxmlformats.org/officeDocument/2006/relationships"},
    {u"r", u"http://purl.oclc.org/ooxml/officeDocument/relationships"},
    {u"wp", u"http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing"},
    {u"", u"http://schemas.openxmlformats.org/package/2006/relationships"},
    {u"", u"http://schemas.openxmlformats.org/package/2006/content-types"},
    {u"office", u"urn:oasis:names:tc:opendocument:xmlns:office:1.0"},
    {u"style", u"urn:oasis:names:tc:opendocument:xmlns:style:1.0"},
    {u"text", u"urn:oasis:names:tc:opendocument:xmlns:text:1.0"},
    {u"table", u"urn:oasis:names:tc:opendocument:xmlns:table:1.0"},
    {u"draw", u"urn:oasis:names:tc:opendocument:xmlns:drawing:1.0"},
    {u"fo", u"urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0"},
};

std::optional<QStringView> customaryPrefix(QStringView uri)
{
    const auto found = std::ranges::find(Customary, uri, &Namespace::uri);
    return found == std::end(Customary) ? std::nullopt : std::optional(found->prefix);
}

QString declarationOf(QStringView prefix)
{
    return prefix.isEmpty() ? "xmlns" : "xmlns:" + prefix.toString();
}

/// Of an attribute, or of the element at which a reader stands.
QString nameOf(const auto &named)
{
    const auto prefix = customaryPrefix(named.namespaceUri());
    if (!prefix)
        return named.qualifiedName().toString();
    return (prefix->isEmpty() ? QString() : prefix->toString() + ':') + named.name().toString();
}

XmlNode readElement(QXmlStreamReader &reader, int depth)
{
    if (depth > DeepestNesting)
        throw EMailMergeError::damaged();
    XmlNode element{nameOf(reader)};
    for (const QXmlStreamNamespaceDeclaration &declared : reader.namespaceDeclarations()) {
        const QStringView uri = declared.namespaceUri();
        for (const QStringView prefix : {declared.prefix(), customaryPrefix(uri).value_or(declared.prefix())})
            element.set(declarationOf(prefix), uri.toString());
    }
    for (const QXmlStreamAttribute &attribute : reader.attributes())
        element.attributes.emplaceBack(nameOf(attribute), attribute.value().toString());

    while (!reader.atEnd() && reader.readNext() != QXmlStreamReader::EndElement) {
        if (reader.isStartElement())
            element.children.push_back(readElement(reader, depth + 1));
        else if (reader.isCharacters())
            element.children.push_back({.text = reader.text().toString()});
    }
    return element;
}

} // namespace

XmlNode XmlNode::parse(const QByteArray &xml)
{
    if (xml.size() > LargestXml)
        throw EMailMergeError::tooLarge();
    QXmlStreamReader reader(xml);
    XmlNode root;
    while (!reader.atEnd() && reader.readNext() != QXmlStreamReader::DTD) {
        if (reader.isStartElement())
            root = readElement(reader, 0);
    }
    if (reader.hasError() || !root.isElement())
        throw EMailMergeError::damaged();
    return root;
}

void XmlNode::declare(const QString &prefix)
{
    const auto found = std::ranges::find(Customary, QStringView(prefix), &Namespace::prefix);
    CHECK_INVARIANT(found != std::end(Customary));
    if (attribute(declarationOf(prefix)).isEmpty())
        set(declarationOf(prefix), found->uri.toString());
}

QString XmlNode::attribute(const QString &key) const
{
    const auto found = std::ranges::find(attributes, key, &Attribute::first);
    return found == attributes.end() ? QString() : found->second;
}

void XmlNode::set(const QString &key, const QString &value)
{
    unset(key);
    attributes.emplaceBack(key, value);
}

void XmlNode::unset(const QString &key)
{
    attributes.removeIf([&](const Attribute &attribute) { return attribute.first == key; });
}

XmlNode *XmlNode::child(const QString &childName)
{
    const auto found = std::ranges::find(children, childName, &XmlNode::name);
    return found == children.end() ? nullptr : &*found;
}

XmlNode &XmlNode::ensure(const QString &childName, const QStringList &followers)
{
    if (XmlNode *found = child(childName))
        return *found;
    const auto follows = [&](const XmlNode &node) { return followers.contains(node.name); };
    return *children.insert(std::ranges::find_if(children, follows), XmlNode{childName});
}

XmlNode &XmlNode::ensureFirst(const QString &childName)
{
    XmlNode *found = child(childName);
    return found ? *found : *children.insert(children.begin(), XmlNode{childName});
}

XmlNode &XmlNode::require(const QString &childName)
{
    if (XmlNode *found = child(childName))
        return *found;
    throw EMailMergeError::damaged();
}

void XmlNode::forEach(const std::function<void(XmlNode &)> &visit)
{
    if (isElement())
        visit(*this);
    for (XmlNode &node : children)
        node.forEach(visit);
}

void XmlNode::removeAll(const std::function<bool(const XmlNode &)> &unwanted)
{
    forEach([&](XmlNode &element) { std::erase_if(element.children, unwanted); });
}

QList<int> XmlNode::columns() const
{
    QList<int> found;
    if (field)
        found << field->column;
    for (const XmlNode &node : children)
        found << node.columns();
    return found;
}

QString XmlNode::allText() const
{
    QString all = text;
    for (const XmlNode &node : children)
        all += node.allText();
    return all;
}
