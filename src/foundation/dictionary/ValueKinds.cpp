#include "foundation/dictionary/ValueKinds.h"

ValueKind valueKindOf(TroDicoDataType type)
{
    switch (type) {
    case dtAutoInc:
    case dtBigInt:
    case dtCurrency:
    case dtDecimal:
    case dtDouble:
    case dtFloat:
    case dtInteger:
    case dtLargeInt:
    case dtNumeric:
    case dtSingle:
    case dtSmallInt:
    case dtTinyInt:
    case dtUnsignedBigInt:
    case dtUnsignedInt:
    case dtUnsignedSmallInt:
    case dtUnsignedTinyInt:
    case dtVarNumeric: return ValueKind::Number;
    case dtDate:
    case dtTime:
    case dtTimeStamp: return ValueKind::Date;
    case dtBoolean: return ValueKind::Boolean;
    case dtLongVarChar:
    case dtLongVarWChar: return ValueKind::Memo;
    case dtBinary:
    case dtLongVarBinary:
    case dtVarBinary: return ValueKind::Binary;
    default: return ValueKind::Text;
    }
}
