#include "reports/letters/MailMerge.h"
#include "foundation/installation/Paths.h"
#include "tests/platform/Office.h"
#include "tests/reports/Letters.h"
#include "tests/support/Test.h"

#include <QTemporaryDir>

#include <csignal>
#include <sys/resource.h>

using namespace std::chrono_literals;

namespace {

const QString Munoz = "Muñoz & Hijos <S.L.>";

QString run(const QString &content)
{
    return "<w:r>" + content + "</w:r>";
}

QString words(const QString &text)
{
    return run("<w:t xml:space='preserve'>" + text + "</w:t>");
}

QString simple(const QString &code)
{
    return "<w:fldSimple w:instr='" + code + "'>" + words("?") + "</w:fldSimple>";
}

QString paragraph(const QString &content, const QString &properties = {})
{
    return "<w:p><w:pPr>" + properties + "</w:pPr>" + content + "</w:p>";
}

QString shown(const QString &column)
{
    return "<text:database-display text:column-name='" + column + "'>?</text:database-display>";
}

/// Three customers; the second has a title and a second line of address.
struct Merge : TMailMerge {
    QTemporaryDir folder;

    explicit Merge(const QString &letter)
    {
        SetColumns("Civilite;Nom;Adresse1;Adresse2;CodePost;Ville;Pays;Tel;Fax;Mobile;Mail;SiteWeb;ID;");
        add({{"ID", "A"},
             {"nom", "A\x01n\x1b"
                     "a"},
             {"Adresse1", "Sol 1"},
             {"Ville", "Soria"},
             {"Tel", "975"}});
        add({{"ID", "B"}, {"Nom", "Bea"}, {"Civilite", "Sra."}, {"Adresse2", "Bajo\r\nB"}});
        add({{"ID", "M"}, {"Nom", Munoz}, {"Adresse1", "Luna 3"}, {"Ville", "Lugo"}, {"Tel", "982"}});
        SetDocumentFile(letter);
    }

    void add(const QMap<QString, QString> &values)
    {
        AppendRecord();
        for (const auto &[column, value] : values.asKeyValueRange())
            SetValue(column, value);
    }

    QString result()
    {
        Execute(folder.path());
        return ResultFile();
    }

    /// Why it failed, if that left nothing behind.
    QString failure()
    {
        const QString reason = errorOf([this] { result(); });
        return QDir(folder.path()).isEmpty() && ResultFile().isEmpty() ? reason : "a file was left";
    }
};

QString file(const QString &name, const QByteArray &bytes)
{
    writeFile(name, bytes);
    return QDir::current().absoluteFilePath(name);
}

} // namespace

#define VERIFY_TELLS(text, part)                                                                             \
    do {                                                                                                     \
        const QString told = (text);                                                                         \
        QVERIFY2(told.contains(part), qPrintable(told));                                                     \
    } while (false)

class MailMergeTest : public QObject {
    Q_OBJECT

private slots:
    void refusesWhatItsCallerGetsWrong()
    {
        TMailMerge merge;
        merge.SetColumns("Nom; Ville ;");
        merge.SetColumns("Nom");
        QCOMPARE(merge.Columns(), "Nom;Ville;Nom");
        QCOMPARE(errorOf([&] { merge.SetValue("Nom", "Ana"); }), "No current record");
        merge.AppendRecord();
        QCOMPARE(errorOf([&] { merge.SetValue("Tel", "1"); }), "Column name does not exist: Tel");
        VERIFY_TELLS(errorOf([&] { merge.SetDocumentFile("a.odt"); }), "must be a full path");
        QCOMPARE(errorOf([&] { merge.SetDocumentFile("/none/a.odt"); }),
                 "Document file not found: /none/a.odt");
        QCOMPARE(errorOf([&] { merge.Execute("."); }), "Document filename not set.");
    }

    void mergesEachFormat_data()
    {
        QTest::addColumn<QString>("extension");
        for (const char *extension : {"docx", "odt", "doc", "rtf"})
            QTest::newRow(extension) << extension;
    }

    void mergesEachFormat()
    {
        if (!hasOffice())
            QSKIP("LibreOffice is not installed");
        QFETCH(const QString, extension);
        Merge merge(sampleLetter(extension));
        const QString result = merge.result();
        if (const QString pictures = qEnvironmentVariable("TARVOS_PICTURES"); !pictures.isEmpty())
            writeFile(JoinPath(pictures, "from-" + extension + extensionOf(result)), readFile(result));

        QCOMPARE(extensionOf(result), extension == "docx" ? ".docx" : ".odt");
        const QStringList pages = printedPages(result);
        QCOMPARE(pages.size(), 3);
        VERIFY_TELLS(pages[0], "Ana|Sol 1|Soria|Estimado");
        VERIFY_TELLS(pages[0], "Cliente A · Página 1");
        VERIFY_TELLS(pages[1], "Bea|Bajo|B|Estimado");
        VERIFY_TELLS(pages[2], Munoz + "|Luna 3|Lugo|Estimado");
        VERIFY_TELLS(pages[2], "Teléfono 982");
        VERIFY_TELLS(pages[2], "Cliente M · Página 1");
        QCOMPARE(partOf(result, "*.png").count("IHDR"), extension == "docx" ? 1 : 2); // and the thumbnail
    }

    void eachLetterBeginsAnew_data()
    {
        QTest::addColumn<QString>("letter");
        const QString mark = "<w:fldChar w:fldCharType='%1'/>";
        const QString split = run(mark.arg("begin") + "<w:instrText> MERGE</w:instrText>") +
                              run("<w:instrText>FIELD \"n</w:instrText>") + "<w:proofErr/>" +
                              run("<w:instrText>OM\" \\* MERGEFORMAT</w:instrText>" + mark.arg("separate")) +
                              words("«N") + run("<w:t>om»</w:t>" + mark.arg("end") + "<w:t>:</w:t>");
        const QString body =
            paragraph(simple("MERGEFIELD Civilite")) + paragraph(split) +
            paragraph(words("uno"), "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>") +
            paragraph(words("fin"), "<w:pageBreakBefore/>") +
            "<w:sectPr><w:headerReference w:type='default' r:id='header'/></w:sectPr>";
        QTest::newRow("docx") << packLetter(
            "two.docx",
            docxParts(body, {{"header", paragraph(simple("MERGEFIELD ID \\f \"-\"") + simple("PAGE"))},
                             {"numbering",
                              "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/>"
                              "<w:numFmt w:val='decimal'/><w:lvlText w:val='%1.'/></w:lvl></w:abstractNum>"
                              "<w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>"}}));
        QTest::newRow("odt") << packLetter(
            "two.odt",
            odtParts(
                "<text:p>" + shown("Civilite") + "</text:p><text:p>" + shown("nOM") + ":</text:p>" +
                    "<text:list text:style-name='L' "
                    "text:continue-numbering='true'><text:list-item><text:p>uno"
                    "</text:p></text:list-item></text:list><text:p text:style-name='Break'>fin</text:p>",
                "<style:style style:name='Break' style:family='paragraph'><style:paragraph-properties "
                "fo:break-before='page'/></style:style><text:list-style style:name='L'>"
                "<text:list-level-style-number text:level='1' style:num-suffix='. ' style:num-format='1'/>"
                "</text:list-style>",
                "<style:master-page style:name='Standard' "
                "style:page-layout-name='A4'><style:header><text:p>" +
                    shown("ID") +
                    "-<text:page-number text:select-page='current'/></text:p></style:header>"
                    "</style:master-page>"));
    }

    void eachLetterBeginsAnew()
    {
        if (!hasOffice())
            QSKIP("LibreOffice is not installed");
        QFETCH(const QString, letter);
        QCOMPARE(printedPages(Merge(letter).result()),
                 QStringList({"A-1|Ana:|1. uno", "A-2|fin", "B-1|Sra.|Bea:|1. uno", "B-2|fin",
                              "M-1|" + Munoz + ":|1. uno", "M-2|fin"}));
    }

    void aFrameOnThePageGoesWithItsLetter()
    {
        if (!hasOffice())
            QSKIP("LibreOffice is not installed");
        const QString text =
            "<draw:frame draw:name='To' text:anchor-type='page' text:anchor-page-number='1' "
            "svg:x='5cm' svg:y='9cm' svg:width='8cm' svg:height='2cm'><draw:text-box><text:p>" +
            shown("ID") + "</text:p></draw:text-box></draw:frame><text:p>Hola</text:p>";
        QCOMPARE(printedPages(Merge(packLetter("frame.odt", odtParts(text))).result()),
                 QStringList({"Hola|A", "Hola|B", "Hola|M"}));
    }

    void blankParagraphsGoUnlessTheyEndSomething()
    {
        const QString blank =
            paragraph(simple("MERGEFIELD Adresse2") + words(" ") + simple("MERGEFIELD Fax"));
        const QString cell = "<w:tbl><w:tr><w:tc>" + blank + blank + "</w:tc></w:tr></w:tbl>";
        const QString docx = packLetter("blank.docx", docxParts(blank + paragraph({}) + cell + blank));
        QCOMPARE(partOf(Merge(docx).result(), "word/document.xml").count("<w:p>"), 3 + 5 + 3);

        const QString line = "<text:p>" + shown("Adresse2") + "<text:s/>" + shown("Fax") + "</text:p>";
        const QString odt =
            packLetter("blank.odt",
                       odtParts("<text:p/>" + line +
                                "<table:table><table:table-row>"
                                "<table:table-cell>" +
                                line + line + "</table:table-cell></table:table-row></table:table>" + line));
        QCOMPARE(partOf(Merge(odt).result(), "content.xml").count("<text:p"), 3 + 5 + 3);
    }

    void aFieldKeepsItsFormatAndANoteItsLetter()
    {
        const QString body = paragraph("<w:fldSimple w:instr='MERGEFIELD Nom \\* Upper'>" +
                                       run("<w:rPr><w:b/></w:rPr><w:t>?</w:t>") + "</w:fldSimple>" +
                                       run("<w:footnoteReference w:id='2'/>"));
        const QString note =
            "<w:footnote w:id='2'>" + paragraph(simple("MERGEFIELD Ville")) + "</w:footnote>";
        Merge merge(packLetter("note.docx", docxParts(body, {{"footnotes", note}})));
        const QString result = merge.result();
        const QString document = partOf(result, "word/document.xml");
        VERIFY_TELLS(document, R"(<w:b/></w:rPr><w:t xml:space="preserve">BEA<)");
        const QString lastId = document.section("<w:footnoteReference ", -1).section('/', 0, 0);
        VERIFY_TELLS(QString(partOf(result, "word/footnotes.xml")).section(lastId, 1), "Lugo");
        QCOMPARE(document.count(lastId), 1);
    }

    void refusesALetterItCannotMerge_data()
    {
        QTest::addColumn<QString>("letter");
        QTest::addColumn<QString>("reason");
        const auto row = [](const char *name, const LetterParts &parts, const char *reason) {
            QTest::newRow(name) << packLetter(name + QString(".zip"), parts) << reason;
        };
        const auto bytes = [](const char *name, const QByteArray &content, const char *reason) {
            QTest::newRow(name) << file(name, content) << reason;
        };
        const auto with = [](const QString &part, const QString &xml) {
            LetterParts parts = odtParts("<text:p/>");
            parts[part] = xml + parts[part];
            return parts;
        };
        row("unknown field", docxParts(paragraph(simple("MERGEFIELD Saldo") + simple("MERGEFIELD NIF"))),
            "«Saldo», «NIF»");
        row("unknown column", odtParts("<text:p>" + shown("Saldo") + "</text:p>"), "«Saldo»");
        row("in a header", docxParts({}, {{"header", paragraph(simple("skipif 1 = 1"))}}), "«SKIPIF»");
        row("in an instruction",
            docxParts(
                paragraph(run("<w:fldChar w:fldCharType='begin'/><w:instrText>INCLUDETEXT </w:instrText>") +
                          simple("MERGEFIELD Nom") + run("<w:fldChar w:fldCharType='end'/>"))),
            "«INCLUDETEXT»");
        row("next", odtParts("<text:p><text:database-next/><text:conditional-text/></text:p>"),
            "«NEXT», «IF»");
        row("fieldmark",
            odtParts(
                "<text:p><field:fieldmark-start><field:param field:name='vnd.oasis.opendocument.field.code' "
                "field:value=' SKIPIF 1'/></field:fieldmark-start></text:p>"),
            "«SKIPIF»");
        row("entity", with("content.xml", "<!DOCTYPE d [<!ENTITY x SYSTEM 'file:///etc/passwd'>]>"),
            "dañada");
        row("broken XML", odtParts("<text:p>"), "dañada");
        row("no bottom", odtParts(QString("<text:span>").repeated(100'000)), "dañada");
        row("encrypted", with("META-INF/manifest.xml", "<manifest:encryption-data/>"), "contraseña");

        const QByteArray whole = readFile(sampleLetter("docx"));
        const QByteArray compound = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1";
        bytes("cut.docx", whole.left(4000), "dañada");
        bytes("empty.odt", {}, "dañada");
        bytes("text.doc", "Estimado cliente", "dañada");
        bytes("locked.docx", compound + QByteArray(reinterpret_cast<const char *>(u"EncryptedPackage"), 32),
              "contraseña");
        if (hasOffice()) {
            bytes(
                "steering.rtf",
                R"({\rtf1 {\field{\*\fldinst NEXT}{\fldrslt a}} {\field{\*\fldinst SKIPIF 1 = 1}{\fldrslt b}}\par})",
                "«NEXT», «SKIPIF»");
            bytes("cut.doc", compound + QByteArray(reinterpret_cast<const char *>(u"WordDocument"), 24),
                  "dañada");
        }

        // The unpacked size of the last entry, in the archive's directory.
        const qsizetype size = whole.lastIndexOf("PK\1\2") + 24;
        bytes("endless.docx", QByteArray(whole).replace(size, 4, "\xF0\xFF\xFF\x7F"), "demasiado grande");
        bytes("lying.docx", QByteArray(whole).replace(size, 4, QByteArray("\x10\0\0\0", 4)), "dañada");
    }

    void refusesALetterItCannotMerge()
    {
        QFETCH(const QString, letter);
        QFETCH(const QString, reason);
        VERIFY_TELLS(Merge(letter).failure(), reason);
    }

    void aConverterMayBeMissingIdleOrHang()
    {
        Merge merge(file("a.rtf", "{\\rtf1 Hola}"));
        merge.Converter.program = "no-such-office";
        VERIFY_TELLS(merge.failure(), "como .docx u .odt");
        merge.Converter.program = "true";
        VERIFY_TELLS(merge.failure(), "no ha podido convertir");

        merge.Converter = {file("hangs", "#!/bin/sh\nsleep 60\n"), 200ms};
        QFile::setPermissions("hangs", QFile::ReadOwner | QFile::ExeOwner);
        VERIFY_TELLS(merge.failure(), "tarda demasiado");
        merge.OnProgress = [](qint64, qint64) { return false; };
        QVERIFY_THROWS_EXCEPTION(EAbort, merge.result());
    }

    void cancelAndAFullDiskLeaveNothing()
    {
        Merge merge(sampleLetter("odt"));
        for (int more = 0; more < 20'000; ++more)
            merge.add({{"Nom", QString::number(more)}});
        merge.OnProgress = [](qint64 done, qint64) { return done == 0; };
        QCOMPARE(merge.failure(), "");
        merge.OnProgress = {};

        {
            rlimit usual{};
            getrlimit(RLIMIT_FSIZE, &usual);
            const auto restore = qScopeGuard([&] { setrlimit(RLIMIT_FSIZE, &usual); });
            std::signal(SIGXFSZ, SIG_IGN);
            const rlimit full{100'000, usual.rlim_max};
            setrlimit(RLIMIT_FSIZE, &full);
            VERIFY_TELLS(merge.failure(), "queda espacio");
        }
        QVERIFY(partOf(merge.result(), "content.xml").contains(">19999<"));
    }
};

TARVOS_TEST(MailMergeTest)
#include "MailMergeTest.moc"
