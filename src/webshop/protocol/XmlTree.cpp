#include "webshop/protocol/XmlTree.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/Error.h"
#include "platform/Translation.h"

#include <QRegularExpression>
#include <QStringDecoder>
#include <QXmlStreamReader>

namespace {

constexpr TextId UnreadableAnswer{24900};
constexpr TextId NotAWholeNumber{24901};

/// The tree is walked and freed by recursion.
constexpr size_t DeepestNesting = 100;
constexpr int TokensBetweenQuestions = 10'000;
/// Each takes a few hundred bytes, however short it is written.
constexpr int MostElements = 1'000'000;
constexpr int MostAttributes = 1000;

void collect(const XmlElement &element, QStringView wanted, std::vector<const XmlElement *> &found)
{
    if (element.is(wanted))
        return found.push_back(&element);
    for (const XmlElement &child : element.children)
        collect(child, wanted, found);
}

/// The reader compares the attributes of an element each with all the others, and nobody can stop it
/// meanwhile. So it does with those that a document declares, which no shop has to.
bool hasEndlessTag(const QByteArray &document)
{
    // Elsewhere than in UTF-8, the byte of a sign may be half a letter.
    const auto encoding = QStringConverter::encodingForData(document, u'<').value_or(QStringConverter::Utf8);
    const QString text = QStringDecoder(encoding).decode(document);
    static const QRegularExpression declaration("<!(ATTLIST|ENTITY\\s+%)");
    if (text.contains(declaration))
        return true;

    int values = 0;
    QChar quote;
    bool inTag = false;
    for (auto letter = text.begin(); letter != text.end() && values <= MostAttributes; ++letter) {
        if (*letter == u'<') {
            // No value may hold one, so a quote that is still open was none.
            quote = {};
            values = 0;
            inTag = letter[1] != u'!'; // neither a comment nor a text; the last letter is followed by a 0
        } else if (!quote.isNull()) {
            quote = *letter == quote ? QChar() : quote;
        } else if (*letter == u'>') {
            inTag = false;
        } else if (inTag && (*letter == u'"' || *letter == u'\'')) {
            quote = *letter;
            ++values;
        }
    }
    return values > MostAttributes;
}

void readStart(const QXmlStreamReader &reader, XmlElement &element)
{
    element.name = reader.name().toString();
    const QXmlStreamAttributes attributes = reader.attributes();
    element.attributes.reserve(attributes.size());
    for (const QXmlStreamAttribute &attribute : attributes)
        element.attributes.emplace_back(attribute.name().toString(), attribute.value().toString());
}

} // namespace

const XmlElement *XmlElement::child(QStringView wanted) const
{
    const auto found = std::ranges::find_if(children, [&](const XmlElement &one) { return one.is(wanted); });
    return found == children.end() ? nullptr : &*found;
}

QString XmlElement::attribute(QStringView wanted) const
{
    for (const auto &[key, content] : attributes) {
        if (key.compare(wanted, Qt::CaseInsensitive) == 0)
            return content;
    }
    return {};
}

QString XmlElement::value(QStringView wanted) const
{
    if (QString content = attribute(wanted); !content.isEmpty())
        return content;
    const XmlElement *leaf = child(wanted);
    return leaf && leaf->children.empty() ? leaf->text : QString();
}

std::vector<const XmlElement *> XmlElement::all(QStringView wanted) const
{
    std::vector<const XmlElement *> found;
    collect(*this, wanted, found);
    return found;
}

XmlElement parseXml(const QByteArray &document, const std::function<bool()> &keepGoing)
{
    XmlElement root;
    std::vector<XmlElement *> open;
    const Error tooLong(tr("La réponse du serveur est trop longue."));
    if (hasEndlessTag(document))
        throw tooLong;
    int elements = 0;
    QXmlStreamReader reader(document);
    for (int tokens = 1; !reader.atEnd() && open.size() <= DeepestNesting; ++tokens) {
        if (tokens % TokensBetweenQuestions == 0 && keepGoing && !keepGoing())
            throw EAbort();
        switch (reader.readNext()) {
        case QXmlStreamReader::StartElement:
            if (++elements > MostElements)
                throw tooLong;
            open.push_back(open.empty() ? &root : &open.back()->children.emplace_back());
            readStart(reader, *open.back());
            break;
        case QXmlStreamReader::EndElement: open.pop_back(); break;
        case QXmlStreamReader::Characters:
            if (!open.empty())
                open.back()->text += reader.text();
            break;
        default: break;
        }
    }
    if (reader.hasError() || !open.empty())
        throw Error(FormatText(UnreadableAnswer, reader.lineNumber()));
    return root;
}

QString FindXmlAttribute(const XmlElement &root, QStringView element, QStringView attribute, XmlFilter filter)
{
    for (const XmlElement *found : root.all(element)) {
        const bool passes =
            found->attribute(filter.attribute).compare(filter.value, Qt::CaseInsensitive) == 0;
        if (QString content = found->attribute(attribute); passes && !content.isEmpty())
            return content;
    }
    return {};
}

int FindXmlIntAttribute(const XmlElement &root, QStringView element, QStringView attribute, int fallback,
                        XmlFilter filter)
{
    const QString text = FindXmlAttribute(root, element, attribute, filter);
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (!isNumber && !text.isEmpty())
        throw Error(FormatText(NotAWholeNumber, attribute.toString(), element.toString()));
    return isNumber ? number : fallback;
}
