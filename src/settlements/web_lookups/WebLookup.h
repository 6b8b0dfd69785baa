#pragma once

// What the look-ups of maps and of solvency share: the service that redirects to a provider's page.

#include <QList>
#include <QString>

#include <memory>
#include <vector>

using WebQuery = QList<std::pair<QString, QString>>;

/// A site that the look-up service knows by its code.
class WebProvider {
public:
    WebProvider(int id, QString code, QString name) : id_(id), code_(std::move(code)), name_(std::move(name))
    {
    }
    virtual ~WebProvider() = default;

    int GetProviderId() const { return id_; }
    const QString &GetCode() const { return code_; }
    const QString &GetName() const { return name_; }

protected:
    /// The address of `path` at the service: who asks, then `query`, then this provider. Empty while the
    /// option `LookupServiceURL` is.
    QString serviceUrl(const QString &path, const WebQuery &query) const;

private:
    int id_;
    QString code_;
    QString name_;
};

/// Providers in the order of their registration, one for each name.
template <class Provider>
class WebProviders {
public:
    /// Gives its position, or that of the provider that has its name already.
    template <class T>
    int Add()
    {
        auto provider = std::make_unique<const T>();
        const int index = indexOf(provider->GetName());
        if (index == Count())
            providers_.push_back(std::move(provider));
        return index;
    }

    int Count() const { return int(providers_.size()); }
    const Provider &Items(int index) const { return *providers_.at(size_t(index)); }
    /// Null when there is none.
    const Provider *FindByName(const QString &name) const
    {
        const int index = indexOf(name);
        return index < Count() ? &Items(index) : nullptr;
    }

private:
    int indexOf(const QString &name) const
    {
        return int(std::ranges::find(providers_, name, &Provider::GetName) - providers_.begin());
    }

    std::vector<std::unique_ptr<const Provider>> providers_;
};
