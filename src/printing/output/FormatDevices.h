#pragma once

#include <QList>
#include <QString>

#include <functional>
#include <memory>

class ReportDevice;

struct TFormatDevice {
    QString Key;
    QString Extension; ///< without its dot
    QString Description;
    bool forMail = false;
    std::function<std::unique_ptr<ReportDevice>(const QString &path)> makeDevice;
};

/// The formats in which a report can be saved.
class TFormatDevices : public QList<TFormatDevice> {
public:
    static constexpr auto Archive = "Archive";
    static TFormatDevices standard();

    // Both give null when there is none; case doesn't matter.
    const TFormatDevice *FindByKey(const QString &key) const;
    const TFormatDevice *FindByExtension(const QString &extension) const;
    /// "Description (*.pdf)|*.pdf|…", ending with all files.
    QString GetFilter() const;
};
