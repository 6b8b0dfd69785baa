#pragma once

#include "webshop/upload/Pictures.h"

inline constexpr char DataFileName[] = "data.xml";

/// "demo202403051430150007.zip". Whatever the site is called, it is the name of a file and no path.
QString uploadArchiveName(const QString &siteName, const QDateTime &moment);

/// Packs the data file and the pictures that exist, as version 2.0 of the format. Of pictures that the shop
/// knows by one name, the last goes. Throws on failure.
void writeUploadArchive(const QString &archive, const QString &dataFile, const QList<ShopPicture> &pictures,
                        const StepProgress &progress);
