#include "documents/FactPerioHelper.h"

#include "foundation/AppDB.h"
#include "foundation/AppDictionary.h"
#include "foundation/ValueCaption.h"

QString TFactPerioHelper::GetColumnValueText(const QString &column, int value)
{
    return valueCaption(GetAppDatabase().GetDictionary().FindColumn("FactPerio", column), QString::number(value));
}
