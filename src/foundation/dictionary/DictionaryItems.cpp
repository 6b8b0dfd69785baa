#include "foundation/dictionary/DictionaryItems.h"

#include "foundation/dictionary/Dictionary.h"

void TroDicoNamedCollection::Update()
{
    if (dictionary_)
        dictionary_->SetIsDirty(true);
}

TroCustomDictionary *TroDicoNamedItem::GetDictionary() const
{
    return static_cast<TroDicoNamedCollection &>(Collection()).GetDictionary();
}

void TroDicoNamedItem::SetDirty()
{
    if (TroCustomDictionary *dictionary = GetDictionary())
        dictionary->SetIsDirty(true);
}
