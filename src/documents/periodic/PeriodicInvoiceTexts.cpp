#include "documents/periodic/PeriodicInvoiceTexts.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/ValueCaption.h"

QString TFactPerioHelper::GetColumnValueText(const QString &column, int value)
{
    return valueCaption(GetAppDatabase().GetDictionary().FindColumn("FactPerio", column),
                        QString::number(value));
}
