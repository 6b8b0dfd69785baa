#pragma once

// What every test stands in: no display, a temporary home and current folder, Spanish texts, the regional
// settings of Spain or of what TARVOS_REGION names ("en_US"), and prompts that answer from a script.

#include "platform/Error.h"
#include "platform/messages/ErrorList.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Currency.h"

#include <QTest>

#include <functional>
#include <memory>

#ifdef QT_WIDGETS_LIB
#include <QApplication>
using TestApplication = QApplication;
#else
#include <QGuiApplication>
using TestApplication = QGuiApplication;
#endif

class QProcess;

/// Keeps what the user would have been shown, and answers as the test has planned.
class ScriptedPrompts : public Prompts {
public:
    QStringList shown; ///< every message, question and line of an error list, oldest first
    /// For the next questions; then each gets its default answer. A list of warnings asks whether to go on in
    /// spite of them: Yes, unless it is told otherwise.
    QList<Answer> answers;
    /// Instead of these: a user who reads what he is asked.
    std::function<Answer(const QString &question)> answerTo;
    QStringList typed; ///< for the next choices of a file and requests for a text; then they are cancelled
    /// Set it in `initTestCase` where no new question may pass unseen: one without a planned answer then
    /// fails the test, and so does an answer that no question has taken by the next reset. A reset keeps it.
    bool unplannedFails = false;
    bool cancelProgress = false;

    /// What was shown since the last call.
    QStringList takeShown() { return std::exchange(shown, {}); }
    void reset();

    Answer show(const Message &message) override;
    ErrorListAnswer showErrors(const TAppErrors &errors, const ErrorListOptions &options) override;
    QString chooseFile(const FileChoice &choice) override;
    std::optional<QString> askText(const TextRequest &request) override;
    bool showProgress(const Progress &) override { return !cancelProgress; }
};

ScriptedPrompts &scriptedPrompts();

/// A path below the root of the source tree.
QString sourcePath(const QString &relativePath);

/// Starts this test program once more, in the same home. Instead of the tests it runs the test class's
/// `static int child(const QStringList &arguments)`. Its standard output can be read; it is killed when the
/// pointer goes. Wait for it without a limit (-1), since it is slow under the sanitizers: CTest has one.
std::shared_ptr<QProcess> startChild(const QStringList &arguments);

/// The numbers and dates in `spanish` as the region of the tests writes them: where that is "en_US",
/// "1.250,50 € el 05/03/2010" is "1,250.50 € el 05/03/2010".
QString asHere(const QString &spanish);

/// The message of the error that `work` throws; empty when it throws none.
QString errorOf(const std::function<void()> &work);

/// The rows of a test that tells random stories: a `seed` for each of the `usual` ones, or of as many as
/// `TARVOS_STORIES` asks for.
void addStories(int usual);

namespace QTest {
template <>
inline char *toString(const Currency &amount)
{
    return toString(amount.toString());
}
} // namespace QTest

/// The process-wide part of a test's surroundings. It is set up before the application object.
class TestHome {
public:
    TestHome();
    ~TestHome();
    static bool isChild();
    static int run(const std::function<int()> &work);

private:
    QString owned_;
};

template <class Application>
int runInTestSurroundings(int &argc, char **argv, const std::function<int()> &work)
{
    const TestHome home;
    const Application application(argc, argv);
    return TestHome::run(work);
}

/// Like `QTest::qExec`, but a test function also fails when Qt warns of an invalid regular expression: one
/// that is put together at run time may be valid in some regions only, and matches nothing in the others.
int runTest(QObject &test, int argc, char **argv);

template <class Test>
int runTestOrChild(int argc, char **argv)
{
    if constexpr (requires { Test::child(QStringList()); }) {
        if (TestHome::isChild())
            return Test::child(QCoreApplication::arguments().mid(1));
    }
    Test test;
    return runTest(test, argc, argv);
}

/// The main function of a test file.
#define TARVOS_TEST(Test)                                                                                    \
    int main(int argc, char **argv)                                                                          \
    {                                                                                                        \
        return runInTestSurroundings<TestApplication>(argc, argv,                                            \
                                                      [&] { return runTestOrChild<Test>(argc, argv); });     \
    }
