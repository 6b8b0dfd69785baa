#pragma once

// Messages between windows. A message is a struct; it is delivered synchronously, and a receiver answers by
// filling one of its members. A broadcast reaches the windows in order of creation, skips those that closed
// meanwhile, and goes on when one of them throws.

#include <QString>

#include <functional>
#include <typeindex>
#include <vector>

/// A window's own number. It is never given twice.
enum class WindowId { None = 0 };

/// The member through which a window has its number and receives messages.
class Mailbox {
public:
    Mailbox();
    ~Mailbox();
    Q_DISABLE_COPY_MOVE(Mailbox)

    WindowId id() const { return id_; }
    /// The one that `SendMessageToMainForm` reaches.
    void becomeMain();
    /// Receives nothing from now on. For a window that has begun to close.
    void close();

    /// A second handler for the same message runs after the first.
    template <class M>
    void on(std::function<void(M &)> handler)
    {
        handlers_.push_back({typeid(M), [handler](void *message) { handler(*static_cast<M *>(message)); }});
    }

    static bool isOpen(WindowId window);
    static WindowId mainWindow();
    static std::vector<WindowId> openWindows();
    static void deliver(WindowId window, std::type_index type, void *message);

private:
    struct Handler {
        std::type_index type;
        std::function<void(void *)> run;
    };

    WindowId id_;
    std::vector<Handler> handlers_;
};

/// These return the message as the receivers left it.
template <class M>
M sendMessage(WindowId window, M message)
{
    Mailbox::deliver(window, typeid(M), &message);
    return message;
}

template <class M>
M SendMessageToMainForm(M message)
{
    return sendMessage(Mailbox::mainWindow(), std::move(message));
}

template <class M>
M SendMessageToAllForms(M message)
{
    for (const WindowId window : Mailbox::openWindows())
        Mailbox::deliver(window, typeid(M), &message);
    return message;
}

// The messages that rooms without windows send too. Others are declared where they are used.

struct WM_OPTIONSCHANGED {
    bool rebuildFrame = false;
};

struct WM_DATACHANGED {
    WindowId sender = WindowId::None;
    int dataType = 0; ///< the screen id of what was saved or deleted
};

struct WM_SHOWSTATUS {
    QString text; ///< empty: the idle text
};

/// -1 stands for "not known".
struct WM_SHOWPOSITION {
    int position = -1;
    int count = -1;
};
