#pragma once

#include <QStringList>

#include <functional>

/// What a save, a delete or a run may do only with the user's consent. Its steps add their doubts while
/// somebody can be asked; then one box names them all, with No as its default.
class Doubts {
public:
    /// Nothing, and false, when the user has already agreed to just that. `onYes` runs after the consent;
    /// what it throws stops the work.
    bool add(const QString &text, std::function<void()> onYes = {});
    /// Asks `question` about what has been added, if anything has. After a No it can be added again.
    bool accept(const QString &question);
    /// Another record, or another edit, begins.
    void forget();

private:
    struct Doubt {
        QString text;
        std::function<void()> onYes;
    };
    QList<Doubt> pending_;
    QStringList accepted_;
};
