#pragma once

#include <QStringList>

/// While it lives, what this thread would tell through `showError`, `showWarning` and `showInformation` is
/// kept here instead, at once and also inside a transaction. For a batch that says what each message is
/// about. Of nested ones, the innermost collects.
class MessageCollector {
public:
    MessageCollector();
    ~MessageCollector();
    Q_DISABLE_COPY_MOVE(MessageCollector)

    QStringList texts;

private:
    MessageCollector *outer_;
};
