#pragma once

// The application's own collections. (The process-wide objects are in Options.h, ProgramFacts.h,
// ResellerTuning.h and UserRights.h; the dictionary has named collections of its own in
// DictionaryCollections.h.)

#include "platform/files/ObjectText.h"

#include <QStringList>

#include <algorithm>

namespace AppObj {

class TNamedCollection;

/// An item whose name is never empty and, whatever its case, borne by no other item of its collection.
/// Subclasses need no constructor; their stored properties follow `Name` in the object text.
class TNamedItem : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString Name READ Name WRITE SetName)

public:
    const QString &Name() const { return name_; }
    void SetName(const QString &name) { SetDisplayName(name); }
    QString GetDisplayName() const { return name_; }
    /// Throws for an empty name or that of another item; the former name then stays.
    virtual void SetDisplayName(const QString &name);
    /// Copies the name and all properties that can be written.
    virtual void Assign(const TNamedItem &source);

    TNamedCollection *Collection() const { return collection_; }
    /// Counts from 0 in order of creation.
    int ID() const { return id_; }
    int Index() const;
    void SetIndex(int index);

private:
    friend class TNamedCollection;
    void KeepSorted();

    TNamedCollection *collection_ = nullptr;
    QString name_;
    int id_ = 0;
};

/// Owns its items, which keep their addresses. Derive from `NamedCollectionOf<Item>`; as the value of a
/// property, a pointer to the collection is stored as a list of items.
class TNamedCollection : public QObject, public ObjectCollection {
    Q_OBJECT

public:
    /// The owner is only remembered: a collection is a member of what owns it.
    explicit TNamedCollection(QObject *owner = nullptr) : owner_(owner) {}
    ~TNamedCollection() override;

    QObject *Owner() const { return owner_; }
    /// While set, an item that is added or renamed moves to its place; capitals come before small letters.
    bool Sorted() const { return sorted_; }
    void SetSorted(bool sorted);

    int Count() const { return static_cast<int>(items_.size()); }
    /// These ignore case. -1 when there is none.
    int IndexOf(const QString &name) const;
    bool Exists(const QString &name) const { return IndexOf(name) >= 0; }
    virtual QStringList GetNames() const;

    void Delete(int index);
    virtual void Clear();
    /// Replaces the items by copies of those of `source`.
    virtual void Assign(const TNamedCollection &source);

    int itemCount() const override { return Count(); }
    TNamedItem *itemAt(int index) const override;
    TNamedItem *addItem() override;
    void clearItems() override { Clear(); }

protected:
    /// Without a name, the item is called after its class and its ID: "AppStyle1".
    TNamedItem *add(const std::optional<QString> &name);
    const QList<TNamedItem *> &items() const { return items_; }

    virtual std::unique_ptr<TNamedItem> makeItem() = 0;
    /// Items were added, renamed, moved or removed.
    virtual void Changed() {}

private:
    friend class TNamedItem;
    void checkName(const QString &name, const TNamedItem *bearer) const;

    QObject *owner_;
    QList<TNamedItem *> items_;
    int nextId_ = 0;
    bool sorted_ = false;
};

/// The typed face of a named collection: `for (Item *item : collection)`.
template <class Item>
class NamedCollectionOf : public TNamedCollection {
public:
    using TNamedCollection::TNamedCollection;

    /// Both throw, and add nothing, when the name is empty or taken.
    Item *Add() { return static_cast<Item *>(add(std::nullopt)); }
    Item *Add(const QString &name) { return static_cast<Item *>(add(name)); }
    Item *GetItem(int index) const { return static_cast<Item *>(itemAt(index)); }
    Item *Find(const QString &name) const { return static_cast<Item *>(items().value(IndexOf(name))); }

    struct Iterator {
        using difference_type = std::ptrdiff_t;
        using value_type = Item *;

        Item *operator*() const { return static_cast<Item *>(*position); }
        Iterator &operator++() { return *this = {position + 1}; }
        Iterator operator++(int) { return {position++}; }
        bool operator==(const Iterator &) const = default;

        TNamedItem *const *position = nullptr;
    };
    Iterator begin() const { return {items().constData()}; }
    Iterator end() const { return {items().constData() + Count()}; }

protected:
    std::unique_ptr<TNamedItem> makeItem() override { return std::make_unique<Item>(); }
};

/// A list that its subclass knows how to sort.
template <class Item>
class TSortedCollection : public QList<Item> {
public:
    virtual ~TSortedCollection() = default;

    /// Negative when `first` must not stand before `second`.
    virtual int Compare(const Item & /*first*/, const Item & /*second*/) const { return 1; }

    /// Items that may stand either way keep their order.
    void Sort()
    {
        std::stable_sort(this->begin(), this->end(),
                         [this](const Item &a, const Item &b) { return Compare(b, a) < 0; });
    }
};

} // namespace AppObj

/// Gives every property of `target` that can be written the value it has in `source`, in declared order.
void assignProperties(QObject &target, const QObject &source);
