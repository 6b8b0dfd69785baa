#include "platform/messages/Doubts.h"

#include "platform/messages/Prompts.h"

bool Doubts::add(const QString &text, std::function<void()> onYes)
{
    if (accepted_.contains(text))
        return false;
    if (std::ranges::find(pending_, text, &Doubt::text) == pending_.end())
        pending_ << Doubt{text, std::move(onYes)};
    return true;
}

bool Doubts::accept(const QString &question)
{
    const QList<Doubt> asked = std::exchange(pending_, {});
    if (asked.isEmpty())
        return true;
    QString text;
    for (const Doubt &doubt : asked)
        text += doubt.text + "\n\n";
    if (!confirm(text + question, Answer::No))
        return false;
    for (const Doubt &doubt : asked) {
        if (doubt.onYes)
            doubt.onYes();
        accepted_ << doubt.text;
    }
    return true;
}

void Doubts::forget()
{
    pending_.clear();
    accepted_.clear();
}
