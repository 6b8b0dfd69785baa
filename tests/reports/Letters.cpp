#include "tests/reports/Letters.h"

#include "foundation/installation/Paths.h"
#include "tests/platform/Office.h"
#include "tests/support/Test.h"

#include <QProcess>
#include <QTemporaryDir>

namespace {

QByteArray outputOf(const QString &program, const QStringList &arguments, const QString &folder = {})
{
    QProcess process;
    process.setWorkingDirectory(folder);
    process.start(program, arguments);
    CHECK_INVARIANT(process.waitForFinished(120'000) && process.exitCode() == 0);
    return process.readAllStandardOutput();
}

QString element(const QString &name, const QString &attributes, const QString &content)
{
    return '<' + name + ' ' + attributes + '>' + content + "</" + name + '>';
}

} // namespace

QString packLetter(const QString &name, const LetterParts &parts)
{
    const QTemporaryDir folder;
    for (const auto &[part, xml] : parts.asKeyValueRange()) {
        ForceFolders(folderOf(folder.filePath(part)));
        writeFile(folder.filePath(part), xml.toUtf8());
    }
    const QString path = QDir::current().absoluteFilePath(name);
    QFile::remove(path);
    outputOf("zip", {"-qr", path, "."}, folder.path());
    return path;
}

QByteArray partOf(const QString &archive, const QString &part)
{
    return outputOf("unzip", {"-p", archive, part});
}

LetterParts docxParts(const QString &body, const LetterParts &linked)
{
    const QString schemas = "http://schemas.openxmlformats.org/";
    const QString linkTypes = schemas + "officeDocument/2006/relationships";
    const QString names =
        QString("xmlns:w='%1wordprocessingml/2006/main' xmlns:r='%2'").arg(schemas, linkTypes);
    const QString link = "<Relationship Id='%1' Type='" + linkTypes + "/%1' Target='%2.xml'/>";
    const QString type = "<Override PartName='/word/%1.xml' ContentType='application/"
                         "vnd.openxmlformats-officedocument.wordprocessingml.%2+xml'/>";
    LetterParts parts{{"word/document.xml", element("w:document", names, element("w:body", {}, body))}};
    QString links;
    QString types = "<Default Extension='rels' ContentType='application/vnd.openxmlformats-package."
                    "relationships+xml'/>" +
                    type.arg("document", "document.main");
    for (const auto &[kind, xml] : linked.asKeyValueRange()) {
        parts["word/" + kind + ".xml"] = element(kind == "header" ? "w:hdr" : "w:" + kind, names, xml);
        links += link.arg(kind, kind);
        types += type.arg(kind, kind);
    }
    const QString package = "xmlns='" + schemas + "package/2006/%1'";
    parts["[Content_Types].xml"] = element("Types", package.arg("content-types"), types);
    parts["_rels/.rels"] =
        element("Relationships", package.arg("relationships"), link.arg("officeDocument", "word/document"));
    parts["word/_rels/document.xml.rels"] = element("Relationships", package.arg("relationships"), links);
    return parts;
}

LetterParts odtParts(const QString &text, const QString &automaticStyles, const QString &masterPages)
{
    const QString oasis = "xmlns:%1='urn:oasis:names:tc:opendocument:xmlns:%2:1.0' ";
    QString names = oasis.arg("fo", "xsl-fo-compatible") + oasis.arg("svg", "svg-compatible") +
                    oasis.arg("draw", "drawing") + "xmlns:field='urn:field' ";
    for (const char *prefix : {"office", "style", "text", "table"})
        names += oasis.arg(prefix, prefix);
    const QString type = "application/vnd.oasis.opendocument.text";
    const QString entry = "<manifest:file-entry manifest:full-path='%1' manifest:media-type='%2'/>";
    return {{"mimetype", type},
            {"META-INF/manifest.xml", element("manifest:manifest", oasis.arg("manifest", "manifest"),
                                              entry.arg("/", type) + entry.arg("content.xml", "text/xml") +
                                                  entry.arg("styles.xml", "text/xml"))},
            {"styles.xml",
             element("office:document-styles", names,
                     element("office:automatic-styles", {}, "<style:page-layout style:name='A4'/>") +
                         element("office:master-styles", {}, masterPages))},
            {"content.xml", element("office:document-content", names,
                                    element("office:automatic-styles", {}, automaticStyles) +
                                        element("office:body", {}, element("office:text", {}, text)))}};
}

QString sampleLetter(const QString &extension)
{
    const QString samples = sourcePath("src/app/demo/letters/Carta.");
    if (QFile::exists(samples + extension))
        return samples + extension;
    CHECK_INVARIANT(convertWithOffice(samples + "odt", extension));
    return QDir::current().absoluteFilePath("Carta." + extension);
}

QStringList printedPages(const QString &document)
{
    const QString pdf = withExtension(fileNameOf(document), ".pdf");
    QFile::remove(pdf);
    CHECK_INVARIANT(convertWithOffice(document, "pdf"));
    QStringList pages = QString::fromUtf8(outputOf("pdftotext", {"-layout", pdf, "-"})).split('\f');
    pages.removeLast();
    for (QString &page : pages) {
        QStringList lines;
        for (const QString &line : page.split('\n'))
            lines << line.simplified();
        lines.removeAll("");
        page = lines.join('|');
    }
    return pages;
}
