#pragma once

#include <QMap>

#include <functional>
#include <memory>

/// The number of the product's own kind of web shop, as `wlSite` stores it.
inline constexpr int ProductSite = 0;

/// Makes the subclass of `Base` that serves one kind of shop.
template <class Base>
using SiteClass = std::function<std::unique_ptr<Base>()>;

/// The registered ones, by the number of their site.
template <class Base>
QMap<int, SiteClass<Base>> &siteClasses()
{
    static QMap<int, SiteClass<Base>> classes;
    return classes;
}

/// Hears how far a long step is, and throws `EAbort` to stop it.
using StepProgress = std::function<void(qint64 done, qint64 total)>;
