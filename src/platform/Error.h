#pragma once

// Errors are exceptions with a translated text. They end at the edge of the event loop, where `guarded`
// shows them to the user.

#include <QString>

#include <exception>
#include <functional>
#include <source_location>

/// A failure or refusal, in words for the user.
class Error : public std::exception {
public:
    explicit Error(QString message) : message_(std::move(message)), utf8_(message_.toUtf8()) {}

    const QString &message() const { return message_; }
    const char *what() const noexcept override { return utf8_.constData(); }

private:
    QString message_;
    QByteArray utf8_;
};

/// A value that can't be read as the type asked for.
class EConvertError : public Error {
public:
    using Error::Error;
};

/// Ends an operation without a message: the user cancelled, or has been told already.
class EAbort : public Error {
public:
    EAbort() : Error({}) {}
};

/// A bug: `CHECK_INVARIANT` failed.
class BrokenInvariant : public Error {
public:
    using Error::Error;
};

[[noreturn]] void invariantBroken(const char *condition,
                                  std::source_location place = std::source_location::current());

/// On in releases too: logs the place and throws, so that the running save rolls back.
#define CHECK_INVARIANT(...) ((__VA_ARGS__) ? void() : invariantBroken(#__VA_ARGS__))

/// The text of the exception being handled. Only for use inside a `catch`.
QString currentErrorText();

/// Runs `work` and shows what it throws to the user. False when it threw.
bool guarded(const std::function<void()> &work) noexcept;

/// Wraps a slot, timer or event handler so that no exception leaves it:
/// `connect(edit, &QLineEdit::textEdited, this, guardedSlot([this](const QString &text) { … }))`.
template <class Slot>
auto guardedSlot(Slot slot)
{
    const auto wrap = []<class... Arguments>(std::function<void(Arguments...)> function) {
        return [function](Arguments... arguments) { guarded([&] { function(arguments...); }); };
    };
    return wrap(std::function(std::move(slot)));
}
