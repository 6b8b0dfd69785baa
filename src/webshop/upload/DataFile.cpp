#include "webshop/upload/DataFile.h"

#include "maintenance/zip/Zip.h"
#include "platform/database/Connection.h"

#include <QFile>

namespace {

const QString Command = "command", Update = "0", Delete = "3";

SentRecord writeRecord(QXmlStreamWriter &xml, const DataSection &section, const Rows &row)
{
    static const QString deletion = WebLogDelete;
    const bool deleted = row.text(RecordSelection::Action).compare(deletion, Qt::CaseInsensitive) == 0;
    SentRecord record{row.text(RecordSelection::Code),
                      deleted ? row.text(RecordSelection::Info) : section.info(row), deleted};
    xml.writeStartElement(section.recordName);
    xml.writeAttribute(Command, deleted ? Delete : Update);
    section.identify(xml, record);
    if (!deleted)
        section.describe(xml, row);
    xml.writeEndElement();
    return record;
}

} // namespace

QMap<WebLogKind, SentRecords> writeDataFile(const QString &fileName, const QList<DataSection> &sections,
                                            int site, const UploadChoices &choices,
                                            const StepProgress &progress)
{
    QFile file(fileName);
    const auto require = [&file](bool done) {
        if (!done)
            throw writeFailure(file.fileName(), file.errorString());
    };
    require(file.open(QIODevice::WriteOnly));

    // The writer leaves out the characters that XML forbids; its own sign of failure also stands for that.
    QXmlStreamWriter xml(&file);
    xml.writeStartDocument();
    xml.writeStartElement("data");
    QMap<WebLogKind, SentRecords> written;
    for (const DataSection &section : sections) {
        const RecordSelection selection(section.kind, site, choices);
        if (!selection.isChosen())
            continue;
        claimPendingChanges(section.kind, site);
        const int total = selection.count();
        SentRecords &records = written[section.kind];
        xml.writeStartElement(section.name);
        for (const auto &[name, value] : section.attributes)
            xml.writeAttribute(name, value);
        selection.forEach(
            section.columns, [&](const Rows &row) { records << writeRecord(xml, section, row); },
            [&] {
                require(file.error() == QFile::NoError);
                progress(records.size(), total);
            });
        xml.writeEndElement();
    }
    xml.writeEndDocument();
    require(file.error() == QFile::NoError && file.flush());
    return written;
}
