#include "reports/letters/MailMerge.h"

#include "foundation/installation/Paths.h"
#include "reports/letters/DocxMerge.h"
#include "reports/letters/OdtMerge.h"

#include <QDir>

namespace {
constexpr TextId ResultName{24209};
}

void TMailMerge::Clear()
{
    columns_.clear();
    records_.clear();
    documentFile_.clear();
    resultFile_.clear();
    setStatus("Idle");
}

void TMailMerge::SetColumns(const QString &names)
{
    for (const QString &name : names.split(';'))
        columns_ << name.trimmed();
    if (columns_.last().isEmpty())
        columns_.removeLast();
}

void TMailMerge::AppendRecord()
{
    records_.emplaceBack(columns_.size());
}

void TMailMerge::SetValue(const QString &column, const QString &value)
{
    if (records_.isEmpty())
        throw EMailMergeError("No current record");
    const int index = FieldCatalogue(columns_).indexOf(column);
    if (index < 0)
        throw EMailMergeError("Column name does not exist: " + column);
    records_.last().resize(columns_.size());
    records_.last()[index] = value;
}

void TMailMerge::SetDocumentFile(const QString &fileName)
{
    if (!QDir::isAbsolutePath(fileName))
        throw EMailMergeError("document file \"" + fileName + "\" must be a full path and file name");
    if (!QFileInfo(fileName).isFile())
        throw EMailMergeError("Document file not found: " + fileName);
    documentFile_ = fileName;
}

void TMailMerge::Execute(const QString &folder)
{
    resultFile_.clear();
    if (documentFile_.isEmpty())
        throw EMailMergeError("Document filename not set.");
    if (records_.isEmpty())
        throw EMailMergeError("No current record");

    setStatus("Opening template");
    Package package = readLetter(documentFile_, Converter, OnProgress);
    const bool odt = package.has("mimetype");

    setStatus("Merging");
    FieldCatalogue catalogue(columns_);
    (odt ? mergeOdt : mergeDocx)(package, catalogue, records_);
    catalogue.check();
    const QString name = FormatText(ResultName, QFileInfo(documentFile_).completeBaseName());
    const QString result = UniqueFileName(JoinPath(folder, name + (odt ? ".odt" : ".docx")));
    package.write(result, OnProgress);

    resultFile_ = result;
    setStatus("Done!");
}

void TMailMerge::setStatus(const QString &status)
{
    status_ = status;
    if (OnStatusChange)
        OnStatusChange(status);
}
