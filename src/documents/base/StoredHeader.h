#pragma once

#include "documents/DocumentKinds.h"

/// Those columns of a stored document of any family, named without their prefix: `{"Type", "Numero"}`. Empty
/// when there is no such document. Throws `DatabaseError`.
QVariantList storedHeader(DocFamily family, const QStringList &names, const QVariant &key);
