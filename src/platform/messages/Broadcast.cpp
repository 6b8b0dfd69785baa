#include "platform/messages/Broadcast.h"

#include "platform/Error.h"

#include <map>

namespace {

WindowId mainId = WindowId::None;
int lastNumber = 0;

std::map<WindowId, Mailbox *> &mailboxes()
{
    static std::map<WindowId, Mailbox *> open;
    return open;
}

} // namespace

Mailbox::Mailbox() : id_(WindowId(++lastNumber))
{
    mailboxes()[id_] = this;
}

Mailbox::~Mailbox()
{
    close();
}

void Mailbox::becomeMain()
{
    mainId = id_;
}

void Mailbox::close()
{
    mailboxes().erase(id_);
}

bool Mailbox::isOpen(WindowId window)
{
    return mailboxes().contains(window);
}

WindowId Mailbox::mainWindow()
{
    return isOpen(mainId) ? mainId : WindowId::None;
}

std::vector<WindowId> Mailbox::openWindows()
{
    std::vector<WindowId> windows;
    for (const auto &[id, mailbox] : mailboxes())
        windows.push_back(id);
    return windows;
}

void Mailbox::deliver(WindowId window, std::type_index type, void *message)
{
    // A handler may close its window, so the mailbox is looked up anew and the handler runs from a copy.
    for (std::size_t i = 0; isOpen(window) && i < mailboxes()[window]->handlers_.size(); ++i) {
        if (const Handler &handler = mailboxes()[window]->handlers_[i]; handler.type == type)
            guarded([run = handler.run, message] { run(message); });
    }
}
