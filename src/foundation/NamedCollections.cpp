#include "foundation/NamedCollections.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/values/Collation.h"

#include <QMetaProperty>

namespace {

constexpr TextId NameIsEmpty{548};
constexpr TextId NameIsTaken{549};

QString classNameOf(const QObject &object)
{
    return QString(object.metaObject()->className()).section("::", -1);
}

QString defaultName(const QObject &item, int id)
{
    return classNameOf(item).mid(1) + QString::number(id + 1);
}

} // namespace

void assignProperties(QObject &target, const QObject &source)
{
    const QMetaObject *meta = target.metaObject();
    for (int i = QObject::staticMetaObject.propertyCount(); i < meta->propertyCount(); ++i) {
        const QMetaProperty property = meta->property(i);
        if (property.isWritable() && source.metaObject()->inherits(property.enclosingMetaObject()))
            property.write(&target, property.read(&source));
    }
}

namespace AppObj {

void TNamedItem::SetDisplayName(const QString &name)
{
    if (!collection_) {
        if (name.isEmpty())
            throw Error(FormatText(NameIsEmpty, classNameOf(*this)));
        name_ = name;
        return;
    }
    collection_->checkName(name, this);
    name_ = name;
    KeepSorted();
    collection_->Changed();
}

void TNamedItem::KeepSorted()
{
    if (!collection_->sorted_)
        return;
    QList<TNamedItem *> &items = collection_->items_;
    items.removeOne(this);
    items.insert(std::ranges::upper_bound(std::as_const(items), name_, {}, &TNamedItem::Name), this);
}

void TNamedItem::Assign(const TNamedItem &source)
{
    assignProperties(*this, source);
}

int TNamedItem::Index() const
{
    return collection_ ? static_cast<int>(collection_->items_.indexOf(this)) : -1;
}

void TNamedItem::SetIndex(int index)
{
    CHECK_INVARIANT(collection_ && index >= 0 && index < collection_->Count());
    collection_->items_.move(Index(), index);
    collection_->Changed();
}

TNamedCollection::~TNamedCollection()
{
    qDeleteAll(items_);
}

void TNamedCollection::SetSorted(bool sorted)
{
    sorted_ = sorted;
    if (sorted)
        std::ranges::sort(items_, {}, &TNamedItem::Name);
}

int TNamedCollection::IndexOf(const QString &name) const
{
    const auto found =
        std::ranges::find_if(items_, [&](const TNamedItem *item) { return sameText(item->Name(), name); });
    return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
}

QStringList TNamedCollection::GetNames() const
{
    QStringList names;
    for (const TNamedItem *item : items_)
        names << item->Name();
    return names;
}

void TNamedCollection::Delete(int index)
{
    CHECK_INVARIANT(index >= 0 && index < Count());
    delete items_.takeAt(index);
    Changed();
}

void TNamedCollection::Clear()
{
    nextId_ = 0;
    if (items_.isEmpty())
        return;
    qDeleteAll(std::exchange(items_, {}));
    Changed();
}

void TNamedCollection::Assign(const TNamedCollection &source)
{
    if (&source == this)
        return;
    Clear();
    for (const TNamedItem *item : source.items_)
        add(item->Name())->Assign(*item);
}

TNamedItem *TNamedCollection::itemAt(int index) const
{
    CHECK_INVARIANT(index >= 0 && index < Count());
    return items_[index];
}

TNamedItem *TNamedCollection::addItem()
{
    // The stored name follows at once; until then the item must not clash with one that was read before.
    const auto sample = makeItem();
    while (Exists(defaultName(*sample, nextId_)))
        ++nextId_;
    return add(std::nullopt);
}

TNamedItem *TNamedCollection::add(const std::optional<QString> &name)
{
    auto item = makeItem();
    item->collection_ = this;
    item->id_ = nextId_++;
    TNamedItem *added = items_.emplaceBack(item.get());
    try {
        added->SetDisplayName(name ? *name : defaultName(*added, added->id_));
    } catch (...) {
        items_.removeOne(added);
        throw;
    }
    return item.release();
}

void TNamedCollection::checkName(const QString &name, const TNamedItem *bearer) const
{
    if (name.isEmpty())
        throw Error(FormatText(NameIsEmpty, classNameOf(*this)));
    if (const TNamedItem *other = items_.value(IndexOf(name)); other && other != bearer)
        throw Error(FormatText(NameIsTaken, name, classNameOf(*this)));
}

} // namespace AppObj
