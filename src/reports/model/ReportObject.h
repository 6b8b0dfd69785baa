#pragma once

#include "platform/Error.h"
#include "platform/files/ObjectText.h"

/// Anything in a report model. It owns what lies inside it as its Qt children, in the order of the file, and
/// all its settings are properties. A text property whose name begins with "On" is an event handler: the body
/// of a JavaScript function, in which `this` is the object.
class ReportObject : public QObject, public ObjectTextHooks {
    Q_OBJECT

public:
    /// Makes a `T` inside this object, after all others.
    template <class T>
    T &add(const QString &name = {})
    {
        auto object = std::make_unique<T>();
        T &added = *object;
        added.setObjectName(name);
        CHECK_INVARIANT(adoptNested(std::move(object)));
        return added;
    }

    /// The objects of that class directly inside this one.
    template <class T>
    QList<T *> parts() const
    {
        return findChildren<T *>(Qt::FindDirectChildrenOnly);
    }

    /// How messages name it: its name, or else its class and the nearest name around it.
    virtual QString place() const;

    QList<QObject *> nestedObjects() const override { return children(); }
    bool adoptNested(std::unique_ptr<QObject> object) override;

    virtual bool canHold(const QObject &) const { return false; }
};

/// An error whose message names the object of the model where it happened.
class ModelError : public Error {
public:
    ModelError(const ReportObject &where, const QString &what);
};

/// Runs `work`. An error that names no place yet gets that of `where`.
template <class Work>
decltype(auto) blaming(const ReportObject &where, Work work)
{
    try {
        return work();
    } catch (const ModelError &) {
        throw;
    } catch (const EAbort &) {
        throw;
    } catch (const Error &error) {
        throw ModelError(where, error.message());
    }
}
