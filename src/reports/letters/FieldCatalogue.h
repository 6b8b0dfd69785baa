#pragma once

#include "reports/letters/XmlTree.h"

/// The instruction of a word processor's field: `MERGEFIELD "Nom" \* Upper`.
class FieldCode {
public:
    explicit FieldCode(const QString &code);

    /// In capitals.
    QString keyword() const { return words_.value(0).toUpper(); }
    const QStringList &words() const { return words_; }
    bool isMergeField() const { return keyword() == "MERGEFIELD"; }
    /// Whether it moves through the records, asks, decides, or needs a data source in another way.
    bool steersTheMerge() const;

private:
    QStringList words_;
};

/// The fields that a letter may use. It gathers those that it may not, so that all are named at once.
class FieldCatalogue {
public:
    explicit FieldCatalogue(QStringList columns) : columns_(std::move(columns)) {}

    /// Whatever the case of the name; -1 when there is none.
    int indexOf(const QString &name) const;

    /// Both note a name that is no column.
    MergeField field(const QString &name);
    MergeField field(const FieldCode &code);
    void refuse(const QString &keyword) { refused_ << keyword; }
    /// Throws `EMailMergeError` when anything has been noted or refused.
    void check() const;

private:
    QStringList columns_;
    QStringList unknown_;
    QStringList refused_;
};
