#include "tests/support/Test.h"

#include "platform/Translation.h"
#include "platform/values/Regional.h"

#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QTemporaryFile>

namespace {
constexpr char ChildMark[] = "TARVOS_TEST_CHILD";

QtMessageHandler handlerOfQtTest = nullptr;

void failOnInvalidExpression(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    handlerOfQtTest(type, context, message);
    if (message.contains("invalid QRegularExpression"))
        QTest::qFail(message.toUtf8(), context.file, context.line);
}

/// Written down here, so that a test doesn't take them from the code that it tests.
struct RegionalForm {
    const char *region;
    char16_t inDates;
    char16_t decimal;
    char16_t thousands;
};
constexpr RegionalForm RegionalForms[] = {
    {"es_ES", u'/', u',', u'.'},      {"en_US", u'/', u'.', u','},      {"eu_ES", u'/', u',', u'.'},
    {"fr_FR", u'/', u',', u'\u202F'}, {"de_CH", u'.', u'.', u'\u2019'},
};

QString regionOfTests()
{
    return qEnvironmentVariable("TARVOS_REGION", "es_ES");
}

bool isPlanned(const QString &question, const auto &answers, bool mustBePlanned)
{
    if (answers.isEmpty() && mustBePlanned)
        QTest::qFail(qPrintable("No answer was planned to: " + question), __FILE__, __LINE__);
    return !answers.isEmpty();
}
} // namespace

void ScriptedPrompts::reset()
{
    const bool mustBePlanned = unplannedFails;
    if (mustBePlanned && !(answers.isEmpty() && typed.isEmpty()))
        QTest::qFail("Nobody asked for the last answer that was planned", __FILE__, __LINE__);
    *this = ScriptedPrompts();
    unplannedFails = mustBePlanned;
}

Answer ScriptedPrompts::show(const Message &message)
{
    shown << message.text;
    const bool isQuestion = message.buttons != Answers(Answer::Ok);
    if (isQuestion && answerTo)
        return answerTo(message.text);
    return isQuestion && isPlanned(message.text, answers, unplannedFails) ? answers.takeFirst()
                                                                          : message.answerByDefault();
}

ErrorListAnswer ScriptedPrompts::showErrors(const TAppErrors &errors, const ErrorListOptions &options)
{
    for (const TAppError &error : errors)
        shown << error.Description;
    if (options.okOnly || errors.HasErrors())
        return {.accepted = options.okOnly};
    return {.accepted =
                !isPlanned(errors.text(), answers, unplannedFails) || answers.takeFirst() == Answer::Yes};
}

QString ScriptedPrompts::chooseFile(const FileChoice &choice)
{
    return isPlanned(choice.title, typed, unplannedFails) ? typed.takeFirst() : QString();
}

std::optional<QString> ScriptedPrompts::askText(const TextRequest &request)
{
    shown << request.label;
    return isPlanned(request.label, typed, unplannedFails) ? std::optional(typed.takeFirst()) : std::nullopt;
}

ScriptedPrompts &scriptedPrompts()
{
    static ScriptedPrompts prompts;
    return prompts;
}

QString sourcePath(const QString &relativePath)
{
    return QDir::cleanPath(QCoreApplication::applicationDirPath() + "/../../../" + relativePath);
}

std::shared_ptr<QProcess> startChild(const QStringList &arguments)
{
    const std::shared_ptr<QProcess> child(new QProcess, [](QProcess *process) {
        process->kill();
        process->waitForFinished();
        delete process;
    });
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert(ChildMark, "1");
    child->setProcessEnvironment(environment);
    child->setProcessChannelMode(QProcess::ForwardedErrorChannel);
    child->start(QCoreApplication::applicationFilePath(), arguments);
    CHECK_INVARIANT(child->waitForStarted());
    return child;
}

QString asHere(const QString &spanish)
{
    static const QRegularExpression figure(R"(\d+/\d+(?:/\d+)?|\d{1,3}(?:\.\d{3})+(?:,\d+)?|\d+,\d+)");
    const auto *form = std::ranges::find(RegionalForms, regionOfTests(), &RegionalForm::region);
    CHECK_INVARIANT(form != std::end(RegionalForms));
    QString text;
    qsizetype copied = 0;
    for (const auto &match : figure.globalMatch(spanish)) {
        text += QStringView(spanish).mid(copied, match.capturedStart() - copied);
        copied = match.capturedEnd();
        for (const QChar c : match.captured())
            text += c == u'/'   ? QChar(form->inDates)
                    : c == u',' ? QChar(form->decimal)
                    : c == u'.' ? QChar(form->thousands)
                                : c;
    }
    return text += QStringView(spanish).mid(copied);
}

QString errorOf(const std::function<void()> &work)
{
    try {
        work();
    } catch (const Error &error) {
        return error.message();
    }
    return {};
}

void addStories(int usual)
{
    QTest::addColumn<int>("seed");
    for (int seed = 1; seed <= std::max(usual, qEnvironmentVariableIntValue("TARVOS_STORIES")); ++seed)
        QTest::addRow("%d", seed) << seed;
}

TestHome::TestHome()
{
    if (isChild())
        return;
    QTemporaryDir folder(QDir::tempPath() + "/tarvos-test-XXXXXX");
    folder.setAutoRemove(false);
    owned_ = folder.path();
    qputenv("HOME", owned_.toUtf8());
    qputenv("XDG_RUNTIME_DIR", owned_.toUtf8());
    for (const char *name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME"})
        qunsetenv(name);
    // The smallest screen on which everything must be within reach. Qt reads the path as Latin-1, so the file
    // can't lie in a home whose name has accents.
    static QTemporaryFile screen("/tmp/tarvos-screen-XXXXXX");
    CHECK_INVARIANT(screen.open());
    screen.write(R"({"screens": [{"width": 1024, "height": 600}]})");
    screen.close();
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screen.fileName().toUtf8());
    qputenv("LC_ALL", "C.UTF-8");
    // CTest watches over the time. Qt Test would give all rows of a function together five minutes.
    qputenv("QTEST_FUNCTION_TIMEOUT", QByteArray::number(std::numeric_limits<int>::max()));
}

TestHome::~TestHome()
{
    if (!owned_.isEmpty())
        QDir(owned_).removeRecursively();
}

bool TestHome::isChild()
{
    return qEnvironmentVariableIsSet(ChildMark);
}

int TestHome::run(const std::function<int()> &work)
{
    QDir::setCurrent(QDir::homePath());
    setRegional(QLocale(regionOfTests()));
    installTranslations();
    installPrompts(&scriptedPrompts());
    return work();
}

int runTest(QObject &test, int argc, char **argv)
{
    // In these three parts, since the first installs a handler of its own.
    QTest::qInit(&test, argc, argv);
    handlerOfQtTest = qInstallMessageHandler(failOnInvalidExpression);
    const int failures = QTest::qRun();
    QTest::qCleanup();
    return failures;
}
