#include "settlements/Discounts.h"

#include "business/objects/ObjectFields.h"
#include "platform/Translation.h"
#include "platform/messages/ErrorList.h"
#include "platform/values/Format.h"

QString refusalOfDiscount(const QString &where)
{
    return Format(tr("%s : une remise ne peut pas dépasser 100 %%, car le montant deviendrait négatif."),
                  where);
}

void checkDiscount(const TAppObjField &rate, TAppErrors &errors)
{
    if (rate.GetAsFloat() > 100 && rate.differsFromLoaded())
        errors.AddError(refusalOfDiscount(rate.Caption), ekError, rate.GetFieldName());
}
