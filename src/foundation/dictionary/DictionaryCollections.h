#pragma once

#include "platform/Create.h"

#include <QHash>
#include <QObject>
#include <QStringList>

#include <memory>
#include <vector>

/// The named items and collections on which the data dictionary is built.
///
/// Within a collection no name is empty and no two names differ by case alone; finding one costs
/// a hash look-up. A collection owns its items, whose addresses stay valid until they are removed.
namespace roClasses {

class TNamedCollection;

/// Whether two names are equal when the case of ASCII letters is ignored.
bool sameName(QStringView a, QStringView b);

class TNamedItem {
public:
    /// Items are made by their collection's `Add`.
    explicit TNamedItem(TNamedCollection &collection) : collection_(collection) {}
    virtual ~TNamedItem() = default;
    Q_DISABLE_COPY_MOVE(TNamedItem)

    const QString &Name() const { return name_; }
    /// Throws for an empty name or that of another item; the former name then stays.
    void SetName(const QString &name);
    /// Takes the name of `source`; subclasses add their attributes.
    virtual void Assign(const TNamedItem &source);

    TNamedCollection &Collection() const { return collection_; }
    /// Counts from 0 in order of creation and is never given twice.
    int ID() const { return id_; }
    int Index() const;

private:
    friend class TNamedCollection;
    TNamedCollection &collection_;
    QString name_;
    int id_ = 0;
};

class TNamedCollection {
public:
    virtual ~TNamedCollection() = default;
    Q_DISABLE_COPY_MOVE(TNamedCollection)

    int Count() const { return static_cast<int>(items_.size()); }
    /// Ignores the case of ASCII letters; in a sorted collection, of all letters.
    TNamedItem *Find(const QString &name) const;
    bool Exists(const QString &name) const { return Find(name) != nullptr; }
    QStringList GetNames() const;

    void Delete(int index);
    void Clear();
    /// Replaces the items by copies of those of `source`.
    void Assign(const TNamedCollection &source);

    /// A sorted collection stays in alphabetical order through every addition and rename.
    bool Sorted() const { return sorted_; }
    void SetSorted(bool sorted);
    void Sort();

    /// Changes between the outermost pair are reported once, at its end.
    virtual void BeginUpdate();
    virtual void EndUpdate();

protected:
    using Items = std::vector<std::unique_ptr<TNamedItem>>;

    /// The class names serve messages and the default names of new items.
    TNamedCollection(const char *className, const char *itemClassName)
        : className_(className), itemClassName_(itemClassName)
    {
    }

    /// Adds nothing when the name is refused.
    TNamedItem *add(const QString &name);
    QString MakeUniqueName() const;
    TNamedItem *itemAt(int index) const;
    const Items &items() const { return items_; }

    virtual std::unique_ptr<TNamedItem> makeItem() = 0;
    /// Reports that items were added, renamed, moved or removed; held back during an update.
    virtual void Update() {}
    /// Runs at once after each such change, for those who keep pointers to items.
    virtual void itemsChanged() {}

private:
    friend class TNamedItem;

    struct NameKey {
        QString name;
        bool operator==(const NameKey &other) const { return sameName(name, other.name); }
        friend size_t qHash(const NameKey &key, size_t seed = 0) { return key.hash(seed); }
        size_t hash(size_t seed) const;
    };

    void checkName(const QString &name, const TNamedItem *bearer) const;
    void rename(TNamedItem &item, const QString &name);
    TNamedItem *FindSorted(const QString &name) const;
    void insert(std::unique_ptr<TNamedItem> item);
    std::unique_ptr<TNamedItem> take(int index);
    void changed();

    const char *className_;
    const char *itemClassName_;
    Items items_;
    QHash<NameKey, TNamedItem *> byName_;
    int nextId_ = 0;
    int updateDepth_ = 0;
    bool changePending_ = false;
    bool sorted_ = false;
};

/// The typed face of a collection: `for (Item *item : collection)`.
template <class Item, class Base = TNamedCollection>
class CollectionOf : public Base {
public:
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using difference_type = std::ptrdiff_t;
        using value_type = Item *;
        using pointer = void;
        using reference = Item *;

        Iterator() = default;
        explicit Iterator(const std::unique_ptr<TNamedItem> *position) : position_(position) {}
        Item *operator*() const { return static_cast<Item *>(position_->get()); }
        Iterator &operator++()
        {
            ++position_;
            return *this;
        }
        Iterator operator++(int) { return Iterator(position_++); }
        bool operator==(const Iterator &) const = default;

    private:
        const std::unique_ptr<TNamedItem> *position_ = nullptr;
    };

    /// A new item named after its class: "roDicoColumn1", "roDicoColumn2"…
    Item *Add() { return Add(this->MakeUniqueName()); }
    /// Throws, and adds nothing, when the name is empty or taken.
    Item *Add(const QString &name) { return static_cast<Item *>(this->add(name)); }
    Item *Find(const QString &name) const { return static_cast<Item *>(Base::Find(name)); }
    Item *GetItem(int index) const { return static_cast<Item *>(this->itemAt(index)); }

    Iterator begin() const { return Iterator(this->items().data()); }
    Iterator end() const { return Iterator(this->items().data() + this->Count()); }

protected:
    using Base::Base;

private:
    std::unique_ptr<TNamedItem> makeItem() override { return std::make_unique<Item>(*this); }
};

} // namespace roClasses

/// The base of the dictionary and of its connectors, which are made with `create<T>()`.
class TroComponent : public QObject, public Creatable {
public:
    explicit TroComponent(QObject *owner = nullptr) : QObject(owner) {}

    QString About() const { return "(Click here)"; }
    virtual QString GetAboutName() const { return {}; }
    virtual QString GetAboutVersion() const { return {}; }
};
