#pragma once

// The platform's answers, read into a tree. Names are compared without their case. Any thread may use it.

#include <QString>

#include <functional>
#include <vector>

struct XmlElement {
    QString name;
    std::vector<std::pair<QString, QString>> attributes;
    QString text;
    std::vector<XmlElement> children;

    bool is(QStringView wanted) const { return name.compare(wanted, Qt::CaseInsensitive) == 0; }
    /// The first of that name; null when there is none.
    const XmlElement *child(QStringView wanted) const;
    /// Empty when there is none.
    QString attribute(QStringView wanted) const;
    /// The attribute, or else the text of a child without children; empty when there is neither.
    QString value(QStringView wanted) const;
    /// Itself or those below it that have this name, in the order of the document, but none inside another.
    std::vector<const XmlElement *> all(QStringView wanted) const;
};

/// Gives the root, or throws. `keepGoing` is asked now and then; false throws `EAbort`.
XmlElement parseXml(const QByteArray &document, const std::function<bool()> &keepGoing = {});

struct XmlFilter {
    QStringView attribute = {};
    QStringView value = {}; ///< whatever its case
};

/// The first value that an element of that name, which passes the filter, has for the attribute.
QString FindXmlAttribute(const XmlElement &root, QStringView element, QStringView attribute,
                         XmlFilter filter = {});
/// `fallback` when there is none; throws for one that is no number.
int FindXmlIntAttribute(const XmlElement &root, QStringView element, QStringView attribute, int fallback,
                        XmlFilter filter = {});
