#pragma once

#include "platform/Create.h"

#include <functional>
#include <memory>

/// Ends all process-wide objects, newest first; the next use of one makes it anew. The end of the application
/// calls it; a test calls it to start afresh. The registered classes stay.
void endProcessWideObjects();

/// Has `end` called by the next `endProcessWideObjects()`.
void atProcessEnd(std::function<void()> end);

/// The one object of class `Base` in this process, or of the subclass that the product puts in its place.
/// It is made on first use and lives until `endProcessWideObjects()`. Main thread only.
///
///     ProcessWide<TAppVars>::setClass<TAppVarsVy>();    // in the room's registration
///     TAppVars &vars = ProcessWide<TAppVars>::get();
template <class Base>
class ProcessWide {
public:
    /// Holds for objects made from now on.
    template <class T>
    static void setClass()
    {
        factory_ = [] { return make<T>(); };
    }

    /// A further object of the registered class, which belongs to the caller.
    template <class Default = Base>
    static std::unique_ptr<Base> makeAnother()
    {
        if (factory_)
            return factory_();
        if constexpr (std::is_void_v<Default>)
            invariantBroken("a class is registered");
        else
            return make<Default>();
    }

    /// `Default` is the class to use while none is registered; `void` when there is none.
    template <class Default = Base>
    static Base &get()
    {
        if (!instance_) {
            instance_ = makeAnother<Default>().release();
            atProcessEnd(end);
        }
        return *instance_;
    }

    /// Null before the first use.
    static Base *existing() { return instance_; }

    /// Ends the object now. It can still be reached while it closes.
    static void end()
    {
        delete instance_;
        instance_ = nullptr;
    }

private:
    template <class T>
    static std::unique_ptr<Base> make()
    {
        if constexpr (std::is_base_of_v<Creatable, T>)
            return create<T>();
        else
            return std::make_unique<T>();
    }

    static inline std::unique_ptr<Base> (*factory_)() = nullptr;
    static inline Base *instance_ = nullptr;
};
