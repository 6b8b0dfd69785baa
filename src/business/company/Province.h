#pragma once

#include <QString>

/// The province whose code is the first two characters of `postCode`; empty when there is none. The codes of
/// two countries may begin alike, so a province of another country than `country` doesn't count.
QString GetProvinceFromCP(const QString &postCode, const QString &country = {});
