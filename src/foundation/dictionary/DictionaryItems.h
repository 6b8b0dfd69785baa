#pragma once

#include "foundation/dictionary/DictionaryCollections.h"

class TroCustomDictionary;

/// A collection inside a dictionary, which it marks as changed whenever its items change.
class TroDicoNamedCollection : public roClasses::TNamedCollection {
public:
    /// Null for a collection that stands alone.
    TroCustomDictionary *GetDictionary() const { return dictionary_; }

protected:
    TroDicoNamedCollection(TroCustomDictionary *dictionary, const char *className, const char *itemClassName)
        : TNamedCollection(className, itemClassName), dictionary_(dictionary)
    {
    }
    void Update() override;

private:
    TroCustomDictionary *dictionary_;
};

template <class Item>
using DicoCollectionOf = roClasses::CollectionOf<Item, TroDicoNamedCollection>;

/// Anything that a dictionary holds. Its setters mark the dictionary when they change a value.
class TroDicoNamedItem : public roClasses::TNamedItem {
public:
    explicit TroDicoNamedItem(TroDicoNamedCollection &collection) : TNamedItem(collection) {}

    TroCustomDictionary *GetDictionary() const;
    void SetDirty();

protected:
    template <class T>
    void store(T &field, const T &value)
    {
        if (field == value)
            return;
        field = value;
        SetDirty();
    }
};
