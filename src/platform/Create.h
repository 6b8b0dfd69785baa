#pragma once

// Objects with hooks at birth and death, and descriptors of their classes.
//
// Constructors and destructors don't dispatch virtual calls, so a class whose subclasses take part in its
// creation derives from `Creatable` and is made by `create<T>(…)`.

#include "platform/Error.h"

#include <QObject>
#include <QPointer>
#include <QString>

#include <functional>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <vector>

template <class T>
using Type = std::type_identity<T>;

/// What is known of a class without an instance. There is one for each class, so addresses can be compared.
///
/// A family of classes that has facts and a factory derives its own descriptor and names it `Class`.
/// Its subclasses only hide the static members:
///
///     struct ShapeClass : ClassInfo {
///         template <class T>
///         explicit ShapeClass(Type<T> type) : ClassInfo(type), corners(T::Corners), create(type) {}
///         int corners;
///         Factory<Shape, QColor> create;
///     };
///     class Shape : public Creatable { public: using Class = ShapeClass; static constexpr int Corners = 0;
///     }; class Square : public Shape { public: static constexpr int Corners = 4; };
///
///     classOf<Square>().create(Qt::red);
///     classOf(*shape).corners;
struct ClassInfo {
    template <class T>
    explicit ClassInfo(Type<T>) : name(nameOf(typeid(T)))
    {
    }
    Q_DISABLE_COPY_MOVE(ClassInfo)

    const QString name; ///< without namespace

private:
    static QString nameOf(const std::type_info &type);
};

/// The base of everything that `create<T>` makes. With `QObject`, it comes second among the bases.
class Creatable {
public:
    using Class = ClassInfo;

    Creatable() = default;
    Q_DISABLE_COPY_MOVE(Creatable)
    virtual ~Creatable() = default;

    /// Only `Complete<T>` implements this, so a plain `new T` doesn't compile.
    virtual const ClassInfo &classInfo() const = 0;
    QString ClassName() const { return classInfo().name; }

    /// Keeps `part` until this object ends: it goes after `closing()`, newest first, while this object is
    /// still whole. A `QObject` may be deleted earlier by somebody else.
    template <class T>
    T *own(std::unique_ptr<T> part)
    {
        using Pointer = std::conditional_t<std::is_base_of_v<QObject, T>, QPointer<T>, T *>;
        owned_.push_back([pointer = Pointer(part.get())] { delete static_cast<T *>(pointer); });
        return part.release();
    }

protected:
    /// Runs when all constructors have. An override calls its base's first.
    virtual void opening() {}
    /// Runs before any destructor, also when `opening()` threw. An override calls its base's last.
    virtual void closing() {}

private:
    template <class T>
    friend class Complete;

    void open();
    /// Closes, then ends what `own` was given, then the `QObject` children that are `Creatable`.
    void end() noexcept;

    std::vector<std::function<void()>> owned_;
};

template <class T>
const typename T::Class &classOf()
{
    static const typename T::Class descriptor{Type<T>()};
    return descriptor;
}

/// The descriptor of the real class of `object`, as its family's.
template <class T>
const typename T::Class &classOf(const T &object)
{
    return static_cast<const typename T::Class &>(object.classInfo());
}

/// The final class over `T`: it alone runs the hooks.
template <class T>
class Complete final : public T {
public:
    template <class... Arguments>
    explicit Complete(Arguments &&...arguments) : T(std::forward<Arguments>(arguments)...)
    {
        Creatable::open();
    }
    ~Complete() override { Creatable::end(); }

    const ClassInfo &classInfo() const override { return classOf<T>(); }
};

/// For a `QObject` that belongs to its parent, call `release()` on the result.
template <class T, class... Arguments>
std::unique_ptr<T> create(Arguments &&...arguments)
{
    return std::make_unique<Complete<T>>(std::forward<Arguments>(arguments)...);
}

/// Makes objects of one subclass of `Base`. It is false for an abstract class.
template <class Base, class... Arguments>
class Factory {
public:
    template <class T>
    explicit Factory(Type<T>)
    {
        if constexpr (!std::is_abstract_v<Complete<T>> && hasConstructor<T>)
            make_ = [](Arguments... arguments) -> std::unique_ptr<Base> {
                return ::create<T>(std::forward<Arguments>(arguments)...);
            };
    }

    explicit operator bool() const { return make_ != nullptr; }

    std::unique_ptr<Base> operator()(Arguments... arguments) const
    {
        CHECK_INVARIANT(make_);
        return make_(std::forward<Arguments>(arguments)...);
    }

private:
    template <class T>
    struct Probe : T {
        using T::T;
        const ClassInfo &classInfo() const override { return classOf<T>(); }
    };
    // A subclass with a constructor of its own is made by hand, never through its descriptor.
    template <class T>
    static constexpr bool hasConstructor = std::is_constructible_v<Probe<T>, Arguments...>;

    std::unique_ptr<Base> (*make_)(Arguments...) = nullptr;
};
