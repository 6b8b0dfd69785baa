#pragma once

#include <QString>

// Customers, suppliers, contacts, representatives and banks follow the right of their own list also where
// another list reaches them through a link. What those links lead on to, such as the name of a customer's
// family, doesn't.

/// Whether the current user may see what that table holds for the rows of other lists.
bool mayViewBehindLinks(const QString &table);
/// Whether the path's column lies behind a link, in a table that he may not view.
bool isWithheldPath(const QString &path);
