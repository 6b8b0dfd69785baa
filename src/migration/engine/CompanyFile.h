#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

/// The content of a company file, once it names its database without a folder, which Tarvos reads as "beside
/// me". Its other lines stay as they are.
struct MovedCompany {
    bool isFileDatabase = false; ///< otherwise the rest is empty
    bool holdsPassword = false;
    QString databaseName;
    QByteArray content;
};

/// Nothing when a property that it needs is damaged.
std::optional<MovedCompany> moveCompany(const QByteArray &content);
