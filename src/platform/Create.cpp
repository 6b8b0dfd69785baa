#include "platform/Create.h"

#include <cxxabi.h>

QString ClassInfo::nameOf(const std::type_info &type)
{
    const std::unique_ptr<char, void (*)(void *)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return QString(name.get()).section('<', 0, 0).section("::", -1);
}

void Creatable::open()
{
    try {
        opening();
    } catch (...) {
        end();
        throw;
    }
}

void Creatable::end() noexcept
{
    guarded([this] { closing(); });
    while (!owned_.empty()) {
        const auto endPart = std::move(owned_.back());
        owned_.pop_back();
        endPart();
    }
    if (const auto *object = dynamic_cast<QObject *>(this)) {
        // One child may take others with it.
        const QList<QPointer<QObject>> children(object->children().crbegin(), object->children().crend());
        for (const auto &child : children)
            delete dynamic_cast<Creatable *>(child.data());
    }
}
