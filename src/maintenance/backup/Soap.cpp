#include "maintenance/backup/Soap.h"

#include "foundation/tools/TextTools.h"
#include "platform/Error.h"

#include <QXmlStreamReader>

namespace {

constexpr char Envelope[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<SOAP:Envelope xmlns:SOAP="http://schemas.xmlsoap.org/soap/envelope/"><SOAP:Body>)"
                            R"(<m:%1 xmlns:m="http://www.vel.example/VelSvg/message/">%2</m:%1>)"
                            "</SOAP:Body></SOAP:Envelope>";

struct Element {
    QString name; ///< in lower case and without prefix
    QString text; ///< in which a child element is a blank
};

/// In the order in which they begin.
QList<Element> elementsOf(const QByteArray &xml)
{
    QList<Element> elements;
    QList<qsizetype> open;
    QXmlStreamReader reader(xml);
    reader.setNamespaceProcessing(false);
    while (!reader.atEnd()) {
        reader.readNext();
        if (reader.isStartElement()) {
            if (!open.isEmpty())
                elements[open.last()].text += ' ';
            open << elements.size();
            elements << Element{reader.qualifiedName().toString().section(':', -1).toLower()};
        } else if (reader.isEndElement()) {
            open.removeLast();
        } else if (reader.isCharacters() && !open.isEmpty()) {
            elements[open.last()].text += reader.text();
        }
    }
    if (reader.hasError() || elements.isEmpty())
        throw EConvertError("The answer is not XML");
    return elements;
}

} // namespace

QByteArray soapRequest(const QString &operation, const SoapValues &values)
{
    QString content;
    for (const auto &[name, value] : values)
        content += QString("<%1>%2</%1>").arg(name, EscapeXml(value));
    return QString(Envelope).arg(operation, content).toUtf8();
}

SoapAnswer::SoapAnswer(const QByteArray &xml)
{
    const QList<Element> elements = elementsOf(xml);
    isEnvelope_ = elements.first().name == "envelope";
    for (const auto &[name, text] : elements) {
        isFault_ = isFault_ || name == "fault";
        if (!text.isEmpty() && !texts_.contains(name))
            texts_.insert(name, text);
    }
}

std::optional<qint64> SoapAnswer::integer(const QString &name) const
{
    const QString digits = text(name);
    if (digits.isEmpty())
        return std::nullopt;
    bool isNumber = false;
    const qint64 number = digits.toLongLong(&isNumber);
    if (!isNumber)
        throw EConvertError(name + " is not a number");
    return number;
}
