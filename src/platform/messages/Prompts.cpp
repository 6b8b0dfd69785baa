#include "platform/messages/Prompts.h"

#include "platform/Error.h"
#include "platform/messages/MessageCollector.h"

#include <QPointer>
#include <QTimer>

namespace {

struct WaitingWork {
    QPointer<QObject> context;
    std::function<void()> work;
};

Prompts *installed = nullptr;
int progressDepth = 0;
int busyDepth = 0;
thread_local MessageCollector *collector = nullptr;
thread_local int uninterruptedDepth = 0;
thread_local QList<std::function<void()>> waitingMessages;
thread_local QList<WaitingWork> waitingWork;

void tell(std::function<void()> show)
{
    if (Uninterrupted::isActive())
        waitingMessages << std::move(show);
    else
        show();
}

void tell(const Message &message)
{
    if (collector)
        collector->texts << message.text;
    else
        tell([message] { prompts().show(message); });
}

Prompts &promptsForQuestion()
{
    CHECK_INVARIANT(!Uninterrupted::isActive());
    return prompts();
}

} // namespace

Answer Message::answerByDefault() const
{
    const int all = buttons.toInt();
    return defaultAnswer != Answer::None ? defaultAnswer : Answer(all & -all);
}

Answer Prompts::show(const Message &message)
{
    qWarning("%s", qUtf8Printable(message.text));
    for (const Answer refusal : {Answer::Cancel, Answer::No}) {
        if (message.buttons.testFlag(refusal))
            return refusal;
    }
    return message.answerByDefault();
}

ErrorListAnswer Prompts::showErrors(const TAppErrors &errors, const ErrorListOptions &options)
{
    qWarning("%s", qUtf8Printable(errors.text()));
    return {.accepted = options.okOnly};
}

Prompts *installPrompts(Prompts *prompts)
{
    return std::exchange(installed, prompts);
}

Prompts &prompts()
{
    static Prompts base;
    return installed ? *installed : base;
}

void showInformation(const QString &text, const QString &title)
{
    tell(Message{.text = text, .kind = MessageKind::Information, .title = title});
}

void showWarning(const QString &text, const QString &title)
{
    tell(Message{.text = text, .kind = MessageKind::Warning, .title = title});
}

void showError(const QString &text, const QString &title)
{
    tell(Message{.text = text, .kind = MessageKind::Error, .title = title});
}

Answer ask(const Message &message)
{
    return promptsForQuestion().show(message);
}

bool confirm(const QString &text, Answer defaultAnswer)
{
    return ask({.text = text, .buttons = Answer::Yes | Answer::No, .defaultAnswer = defaultAnswer}) ==
           Answer::Yes;
}

QString chooseFile(const FileChoice &choice)
{
    return promptsForQuestion().chooseFile(choice);
}

std::optional<QString> askText(const TextRequest &request)
{
    return promptsForQuestion().askText(request);
}

ErrorListAnswer showErrorList(const TAppErrors &errors, const ErrorListOptions &options)
{
    if (Uninterrupted::isActive() && (options.okOnly || errors.HasErrors())) {
        tell([errors, options] { prompts().showErrors(errors, options); });
        return {.accepted = options.okOnly};
    }
    return promptsForQuestion().showErrors(errors, options);
}

MessageCollector::MessageCollector() : outer_(std::exchange(collector, this)) {}

MessageCollector::~MessageCollector()
{
    collector = outer_;
}

ProgressScope::ProgressScope()
{
    ++progressDepth;
}

ProgressScope::~ProgressScope()
{
    if (--progressDepth == 0)
        prompts().hideProgress();
}

BusyCursor::BusyCursor()
{
    if (busyDepth++ == 0)
        prompts().setBusy(true);
}

BusyCursor::~BusyCursor()
{
    if (--busyDepth == 0)
        prompts().setBusy(false);
}

Uninterrupted::Uninterrupted()
{
    ++uninterruptedDepth;
}

Uninterrupted::~Uninterrupted()
{
    if (--uninterruptedDepth > 0)
        return;
    for (const auto &show : std::exchange(waitingMessages, {}))
        guarded(show);
    for (const WaitingWork &waiting : std::exchange(waitingWork, {})) {
        if (waiting.context)
            QTimer::singleShot(0, waiting.context, [waiting] { whenFree(waiting.context, waiting.work); });
    }
}

bool Uninterrupted::isActive()
{
    return uninterruptedDepth > 0;
}

void whenFree(QObject *context, std::function<void()> work)
{
    if (Uninterrupted::isActive())
        waitingWork << WaitingWork{context, std::move(work)};
    else
        guarded(work);
}
