#pragma once

#include <QString>

class TAppErrors;
class TAppObjField;

/// Why the discount at `where`, a field or a line, can't be above 100 %.
QString refusalOfDiscount(const QString &where);

/// Adds that error when the field has been changed to such a rate. One that is stored stands in nobody's way.
void checkDiscount(const TAppObjField &rate, TAppErrors &errors);
