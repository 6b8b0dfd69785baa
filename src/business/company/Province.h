#pragma once

#include <QString>

/// The province whose code is the first two characters of `postCode`; empty when there is none.
QString GetProvinceFromCP(const QString &postCode);
