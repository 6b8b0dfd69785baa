#pragma once

#include "webshop/upload/Marking.h"
#include "webshop/upload/Selection.h"

#include <QXmlStreamWriter>

/// How the records of one kind stand in the data file.
struct DataSection {
    WebLogKind kind;
    QString name;
    QList<std::pair<QString, QString>> attributes;
    QString recordName;
    SelectedColumns columns;
    /// Of a record that isn't deleted, from its row: what the shop would need in order to delete it.
    std::function<QString(const Rows &)> info;
    /// The attributes that follow the command.
    std::function<void(QXmlStreamWriter &, const SentRecord &)> identify;
    /// The elements of a record that isn't deleted.
    std::function<void(QXmlStreamWriter &, const Rows &)> describe;
};

/// Streams the chosen records into the file, section by section, and gives them by kind. It claims their
/// pending changes first (Marking.h). Throws on failure.
QMap<WebLogKind, SentRecords> writeDataFile(const QString &fileName, const QList<DataSection> &sections,
                                            int site, const UploadChoices &choices,
                                            const StepProgress &progress);
