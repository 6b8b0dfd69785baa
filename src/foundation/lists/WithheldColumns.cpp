#include "foundation/lists/WithheldColumns.h"

#include "foundation/lists/FieldPath.h"
#include "foundation/rights/ProductRights.h"

bool mayViewBehindLinks(const QString &table)
{
    return CheckUserRight(rightBehindLinks(table), RightBit::View, true);
}

bool isWithheldPath(const QString &path)
{
    return PathLevel(path) > 0 && !mayViewBehindLinks(PathTableName(path));
}
