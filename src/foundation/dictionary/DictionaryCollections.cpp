#include "foundation/dictionary/DictionaryCollections.h"

#include "platform/Error.h"
#include "platform/values/Collation.h"

#include <algorithm>

namespace roClasses {

namespace {

char16_t foldAscii(QChar character)
{
    const char16_t code = character.unicode();
    return code >= u'A' && code <= u'Z' ? code + (u'a' - u'A') : code;
}

bool sortsBefore(const QString &a, const QString &b)
{
    return compareForPeople(a, b) < 0;
}

} // namespace

bool sameName(QStringView a, QStringView b)
{
    return std::ranges::equal(a, b, {}, foldAscii, foldAscii);
}

void TNamedItem::SetName(const QString &name)
{
    collection_.rename(*this, name);
}

void TNamedItem::Assign(const TNamedItem &source)
{
    SetName(source.Name());
}

int TNamedItem::Index() const
{
    const auto &items = collection_.items_;
    return static_cast<int>(std::ranges::find(items, this, &std::unique_ptr<TNamedItem>::get) -
                            items.begin());
}

size_t TNamedCollection::NameKey::hash(size_t seed) const
{
    for (QChar character : name)
        seed = seed * 131 + foldAscii(character);
    return qHash(seed);
}

TNamedItem *TNamedCollection::Find(const QString &name) const
{
    TNamedItem *item = byName_.value({name});
    return item || !sorted_ ? item : FindSorted(name);
}

TNamedItem *TNamedCollection::FindSorted(const QString &name) const
{
    const auto found = std::ranges::lower_bound(items_, name, sortsBefore, &TNamedItem::name_);
    return found == items_.end() || sortsBefore(name, (*found)->name_) ? nullptr : found->get();
}

QStringList TNamedCollection::GetNames() const
{
    QStringList names;
    for (const auto &item : items_)
        names << item->name_;
    return names;
}

void TNamedCollection::Delete(int index)
{
    // The item lives on until those who point to it have been told.
    const auto removed = take(index);
    changed();
}

void TNamedCollection::Clear()
{
    if (items_.empty())
        return;
    const Items removed = std::exchange(items_, {});
    byName_.clear();
    changed();
}

void TNamedCollection::Assign(const TNamedCollection &source)
{
    if (&source == this)
        return;
    Clear();
    for (const auto &item : source.items_)
        add(item->name_)->Assign(*item);
}

void TNamedCollection::SetSorted(bool sorted)
{
    if (sorted && !sorted_)
        Sort();
    sorted_ = sorted;
}

void TNamedCollection::Sort()
{
    if (Count() < 2)
        return;
    std::ranges::stable_sort(items_, sortsBefore, &TNamedItem::name_);
    changed();
}

void TNamedCollection::BeginUpdate()
{
    ++updateDepth_;
}

void TNamedCollection::EndUpdate()
{
    // A collection born during its owner's update is ended without having been begun.
    if (updateDepth_ > 0 && --updateDepth_ == 0 && std::exchange(changePending_, false))
        Update();
}

TNamedItem *TNamedCollection::add(const QString &name)
{
    checkName(name, nullptr);
    auto item = makeItem();
    TNamedItem *added = item.get();
    item->name_ = name;
    item->id_ = nextId_++;
    insert(std::move(item));
    changed();
    return added;
}

QString TNamedCollection::MakeUniqueName() const
{
    const QString stem = QString(itemClassName_).mid(1);
    int number = nextId_ + 1;
    while (Exists(stem + QString::number(number)))
        ++number;
    return stem + QString::number(number);
}

TNamedItem *TNamedCollection::itemAt(int index) const
{
    CHECK_INVARIANT(index >= 0 && index < Count());
    return items_[index].get();
}

void TNamedCollection::checkName(const QString &name, const TNamedItem *bearer) const
{
    if (name.isEmpty())
        throw Error(QString("You must set a valid name for %1").arg(className_));
    if (const TNamedItem *other = Find(name); other && other != bearer)
        throw Error(QString("Dupplicate name %1 in %2").arg(name, className_));
}

void TNamedCollection::rename(TNamedItem &item, const QString &name)
{
    if (name == item.name_)
        return;
    checkName(name, &item);
    if (sorted_) {
        auto moved = take(item.Index());
        item.name_ = name;
        insert(std::move(moved));
    } else {
        byName_.remove({item.name_});
        item.name_ = name;
        byName_.insert({name}, &item);
    }
    changed();
}

void TNamedCollection::insert(std::unique_ptr<TNamedItem> item)
{
    byName_.insert({item->name_}, item.get());
    const auto place = sorted_
                           ? std::ranges::upper_bound(items_, item->name_, sortsBefore, &TNamedItem::name_)
                           : items_.end();
    items_.insert(place, std::move(item));
}

std::unique_ptr<TNamedItem> TNamedCollection::take(int index)
{
    byName_.remove({itemAt(index)->name_});
    auto item = std::move(items_[index]);
    items_.erase(items_.begin() + index);
    return item;
}

void TNamedCollection::changed()
{
    itemsChanged();
    if (updateDepth_ > 0)
        changePending_ = true;
    else
        Update();
}

} // namespace roClasses
