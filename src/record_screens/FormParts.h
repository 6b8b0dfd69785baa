#pragma once

// Controls that several of the product's record forms declare alike.

#include "screens/builder/FormBuilder.h"

namespace Screen {
inline constexpr int Account = 4000;
inline constexpr int Journal = 4001;
} // namespace Screen

namespace Form {

/// A plain edit while there is no list to pick from.
Item accountingLookup(const QString &name, int screenId, int filterId);
/// Holds the wording of a title, which may also be typed freely.
Item titleLookup(const QString &name);
Item mailField(const QString &name);

/// The post code with its town, then the province. The prefixes are those of a `PostalAddress`.
Items townLines(const QString &columnPrefix, const QString &fieldPrefix = "fld");
/// From the street to the e-mail address.
Items addressLines(const QString &columnPrefix, const QString &fieldPrefix = "fld");

} // namespace Form
