#pragma once

#include "reports/letters/XmlTree.h"

#include <span>

/// The texts of each letter, by column.
using MergeRecords = QList<QStringList>;

enum class LetterFormat { Docx, Odt };

/// XML that is written once for each letter: ready-made bytes, with gaps for the fields and for the numbers
/// that keep one letter's names apart from another's. No value can spoil the XML, whatever characters it
/// holds.
class Stencil {
public:
    Stencil() = default;
    Stencil(std::span<const XmlNode> nodes, LetterFormat format);

    /// `letter` counts from 0. Columns that the record lacks are blank.
    QByteArray fill(const QStringList &record = {}, int letter = 0) const;

    /// For the value of an attribute: stands for `first` in the first letter, and for one more in each next.
    static QString counter(int first = 1);
    static bool allBlank(const QList<int> &columns, const QStringList &record);

    /// A whole file, with its fields blank.
    static QByteArray file(const XmlNode &root);
    /// The same, cut at each `gap()` in it.
    static QByteArrayList fileAroundGaps(const XmlNode &root);
    static XmlNode gap();

private:
    /// Bytes, and then at most one of the other three.
    struct Step {
        QByteArray bytes;
        std::optional<MergeField> field;
        std::optional<int> counter;
        QList<int> skipsWhenBlank;
        size_t skipsTo = 0;
    };

    void add(const XmlNode &node);
    void addElement(const XmlNode &element);
    void addAttribute(const XmlNode::Attribute &attribute);

    LetterFormat format_ = LetterFormat::Docx;
    std::vector<Step> steps_{1};
};
