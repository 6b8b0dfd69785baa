#pragma once

#include <QStringList>

#include <functional>
#include <optional>
#include <vector>

/// What a merge field shows of a record.
struct MergeField {
    enum Case { AsItIs, Upper, Lower, FirstCapital, Capitals };

    int column = -1;
    Case letterCase = AsItIs;
    QString before = {}; ///< both only around a value that isn't blank
    QString after = {};
};

/// An element, a text or a merge field of a letter's XML. Whatever it doesn't understand stays as it was
/// read.
///
/// Names of the namespaces that the merge looks into have their customary prefix ("w:p", "text:p"), whichever
/// the file gave them. Changing `children` ends all pointers to them.
struct XmlNode {
    using Attribute = std::pair<QString, QString>;

    QString name = {}; ///< empty for a text and for a field
    QList<Attribute> attributes = {};
    std::vector<XmlNode> children = {};
    QString text = {};
    std::optional<MergeField> field = {};
    bool droppedWhenBlank = false; ///< left out of a letter in which all its fields are blank

    /// Throws `EMailMergeError` for what isn't well formed, is beyond reason in size or depth, or has a
    /// document type, through which entities would come.
    static XmlNode parse(const QByteArray &xml);

    bool isElement() const { return !name.isEmpty(); }
    /// Declares one of the customary prefixes on this element, unless it does so already.
    void declare(const QString &prefix);

    QString attribute(const QString &key) const;
    void set(const QString &key, const QString &value);
    void unset(const QString &key);

    /// The first child of that name, or null.
    XmlNode *child(const QString &childName);
    /// The same, but a missing one is added: ahead of the first of `followers`, else at the end.
    XmlNode &ensure(const QString &childName, const QStringList &followers = {});
    /// The same, but a missing one is added in front.
    XmlNode &ensureFirst(const QString &childName);
    /// The same, but without one the letter is damaged.
    XmlNode &require(const QString &childName);

    /// Visits this element and those in it, each before its children, which the visit may change.
    void forEach(const std::function<void(XmlNode &)> &visit);
    /// At any depth.
    void removeAll(const std::function<bool(const XmlNode &)> &unwanted);
    /// Of the fields in it, at any depth.
    QList<int> columns() const;
    QString allText() const;
};
