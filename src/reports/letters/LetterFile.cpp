#include "reports/letters/LetterFile.h"

#include "platform/files/Files.h"
#include "reports/letters/MergeError.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUrl>

#ifdef Q_OS_UNIX
#include <csignal>
#include <unistd.h>
#endif

namespace {

constexpr TextId NoConverter{24206};
constexpr TextId ConverterHangs{24207};
constexpr TextId NotConverted{24208};

constexpr qint64 LargestLetter = 128 << 20;

/// The suite starts further processes; they end with it.
class Suite : public QProcess {
public:
    Suite()
    {
        setStandardInputFile(nullDevice());
        setStandardOutputFile(nullDevice());
        setStandardErrorFile(nullDevice());
#ifdef Q_OS_UNIX
        setChildProcessModifier([] { setpgid(0, 0); });
#endif
    }

    ~Suite() override
    {
#ifdef Q_OS_UNIX
        if (processId() > 0)
            ::kill(-pid_t(processId()), SIGKILL);
#endif
        kill();
        waitForFinished();
    }
};

/// The filter is named because the suite takes what it can't recognise for plain text.
QByteArray convert(const QByteArray &letter, const QString &filter, const LetterConverter &converter,
                   const MergeProgress &progress)
{
    const QString program = QStandardPaths::findExecutable(converter.program);
    if (program.isEmpty())
        throw EMailMergeError(LoadText(NoConverter));
    const QTemporaryDir folder;
    if (!folder.isValid())
        throw EMailMergeError(folder.errorString());
    writeFile(folder.filePath("letter.doc"), letter);

    // With the user's own profile, a suite that he has open would be handed the work and ignore it.
    const QString profile = QUrl::fromLocalFile(folder.filePath("profile")).toString(QUrl::FullyEncoded);
    Suite suite;
    suite.start(program, {"-env:UserInstallation=" + profile, "--headless", "--infilter=" + filter,
                          "--convert-to", "odt", "--outdir", folder.path(), folder.filePath("letter.doc")});
    const QDeadlineTimer limit(converter.timeLimit);
    while (!suite.waitForFinished(50) && suite.state() != QProcess::NotRunning) {
        if (progress && !progress(0, 0))
            throw EAbort();
        if (limit.hasExpired())
            throw EMailMergeError(LoadText(ConverterHangs));
    }
    // It also ends with 0 when it has converted nothing.
    const QString result = folder.filePath("letter.odt");
    if (suite.exitStatus() != QProcess::NormalExit || suite.exitCode() != 0 || !QFileInfo::exists(result))
        throw EMailMergeError(LoadText(NotConverted));
    return readFile(result);
}

bool hasStream(const QByteArray &compoundFile, QByteArrayView name)
{
    QByteArray wide;
    for (const char letter : name)
        wide.append(letter).append('\0');
    return compoundFile.contains(wide);
}

} // namespace

Package readLetter(const QString &path, const LetterConverter &converter, const MergeProgress &progress)
{
    if (QFileInfo(path).size() > LargestLetter)
        throw EMailMergeError::tooLarge();
    const QByteArray letter = readFile(path);
    if (letter.startsWith("{\\rtf"))
        return Package(convert(letter, "Rich Text Format", converter, progress));
    if (!letter.startsWith("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"))
        return Package(letter);
    if (hasStream(letter, "EncryptedPackage"))
        throw EMailMergeError::encrypted();
    if (!hasStream(letter, "WordDocument"))
        throw EMailMergeError::damaged();
    return Package(convert(letter, "MS Word 97", converter, progress));
}
