#include "reports/letters/Stencil.h"

namespace {

// Neither can stand in XML, so neither comes from a letter.
constexpr char CounterMark = '\1';
constexpr char GapMark = '\2';

QByteArray escaped(const QString &text)
{
    return text.toHtmlEscaped().toUtf8();
}

QString inCase(QString text, MergeField::Case letterCase)
{
    if (letterCase == MergeField::AsItIs)
        return text;
    if (letterCase == MergeField::Upper)
        return text.toUpper();
    if (letterCase != MergeField::FirstCapital)
        text = text.toLower();
    for (qsizetype i = 0; i < text.size() && letterCase != MergeField::Lower; ++i) {
        if (i == 0 || (letterCase == MergeField::Capitals && text[i - 1].isSpace()))
            text[i] = text[i].toUpper();
    }
    return text;
}

bool isBlank(const QString &value)
{
    return std::ranges::all_of(value, [](QChar character) { return character.unicode() <= u' '; });
}

/// In a .docx the value stands inside a `w:t`.
void appendValue(QByteArray &xml, const QString &value, LetterFormat format)
{
    const bool odt = format == LetterFormat::Odt;
    QString kept = value;
    kept.replace("\r\n", "\n").removeIf([](QChar character) { return character.unicode() >= 0xFFFE; });
    char previous = ' ';
    for (const char byte : escaped(kept)) {
        if (byte == '\n' || byte == '\r')
            xml += odt ? "<text:line-break/>" : R"(</w:t><w:br/><w:t xml:space="preserve">)";
        else if (byte == '\t')
            xml += odt ? "<text:tab/>" : R"(</w:t><w:tab/><w:t xml:space="preserve">)";
        else if (odt && byte == ' ' && previous == ' ')
            xml += "<text:s/>";
        else if (uchar(byte) >= ' ')
            xml += byte;
        previous = byte;
    }
}

} // namespace

Stencil::Stencil(std::span<const XmlNode> nodes, LetterFormat format) : format_(format)
{
    for (const XmlNode &node : nodes)
        add(node);
}

void Stencil::add(const XmlNode &node)
{
    if (node.field) {
        steps_.back().field = node.field;
        steps_.emplace_back();
    } else if (!node.isElement()) {
        steps_.back().bytes += escaped(node.text);
    } else if (!node.droppedWhenBlank) {
        addElement(node);
    } else {
        const size_t test = steps_.size() - 1;
        steps_.emplace_back();
        addElement(node);
        steps_[test].skipsWhenBlank = node.columns();
        steps_[test].skipsTo = steps_.size();
        steps_.emplace_back();
    }
}

void Stencil::addElement(const XmlNode &element)
{
    steps_.back().bytes += '<' + element.name.toUtf8();
    for (const XmlNode::Attribute &attribute : element.attributes)
        addAttribute(attribute);
    steps_.back().bytes += element.children.empty() ? "/>" : ">";
    for (const XmlNode &node : element.children)
        add(node);
    if (!element.children.empty())
        steps_.back().bytes += "</" + element.name.toUtf8() + '>';
}

void Stencil::addAttribute(const XmlNode::Attribute &attribute)
{
    steps_.back().bytes += ' ' + attribute.first.toUtf8() + "=\"";
    const QByteArrayList pieces =
        escaped(attribute.second).replace('\n', "&#10;").replace('\t', "&#9;").split(CounterMark);
    for (qsizetype i = 0; i < pieces.size(); ++i) {
        if (i % 2 == 0) {
            steps_.back().bytes += pieces[i];
        } else {
            steps_.back().counter = pieces[i].toInt();
            steps_.emplace_back();
        }
    }
    steps_.back().bytes += '"';
}

QByteArray Stencil::fill(const QStringList &record, int letter) const
{
    QByteArray xml;
    for (size_t next = 0; next < steps_.size();) {
        const Step &step = steps_[next++];
        xml += step.bytes;
        if (step.counter) {
            xml += QByteArray::number(*step.counter + letter);
        } else if (const auto &field = step.field) {
            if (const QString value = record.value(field->column); !isBlank(value))
                appendValue(xml, field->before + inCase(value, field->letterCase) + field->after, format_);
        } else if (step.skipsTo > 0 && allBlank(step.skipsWhenBlank, record)) {
            next = step.skipsTo;
        }
    }
    return xml;
}

QString Stencil::counter(int first)
{
    return CounterMark + QString::number(first) + CounterMark;
}

bool Stencil::allBlank(const QList<int> &columns, const QStringList &record)
{
    return std::ranges::all_of(columns, [&](int column) { return isBlank(record.value(column)); });
}

QByteArray Stencil::file(const XmlNode &root)
{
    return "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n" + Stencil({&root, 1}, {}).fill();
}

QByteArrayList Stencil::fileAroundGaps(const XmlNode &root)
{
    return file(root).split(GapMark);
}

XmlNode Stencil::gap()
{
    return {.text = QChar(GapMark)};
}
