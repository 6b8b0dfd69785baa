#pragma once

#include <QFlags>

// The enumerations of the data dictionary. Their numbers are stored in company databases and in
// settings files, and never change.

enum TAlignment { taLeftJustify, taRightJustify, taCenter };

enum TroDicoCharCase { ccNormal, ccUpperCase, ccLowerCase };

enum TroDicoDataType {
    dtAutoInc,
    dtBigInt,
    dtBinary,
    dtBoolean,
    dtBSTR,
    dtChapter,
    dtChar,
    dtCurrency,
    dtDate,
    dtDecimal,
    dtDouble,
    dtError,
    dtEmpty,
    dtFileTime,
    dtFloat,
    dtGUID,
    dtIDispatch,
    dtInteger,
    dtIUnknown,
    dtLargeInt,
    dtLongVarBinary,
    dtLongVarChar,
    dtLongVarWChar,
    dtNumeric,
    dtPropVariant,
    dtSingle,
    dtSmallInt,
    dtTime,
    dtTimeStamp,
    dtTinyInt,
    dtUnknownType,
    dtUnsignedBigInt,
    dtUnsignedInt,
    dtUnsignedSmallInt,
    dtUnsignedTinyInt,
    dtUserDefined,
    dtVarChar,
    dtVarWChar,
    dtVarBinary,
    dtVariant,
    dtVarNumeric,
    dtWChar
};

enum class TroDicoSortOrder { soAscending, soDescending };

enum TroDicoKeyType { ktPrimary, ktForeign, ktUnique };

enum TroDicoValidSetKind { vskChars, vskRegExpr };

/// Each option makes a category impose the attribute of the same name on its columns.
enum TroDicoCategoryOption {
    coAlignment = 1 << 0,
    coAutoUnique = 1 << 1,
    coCharCase = 1 << 2,
    coCurrency = 1 << 3,
    coCustomConstraint = 1 << 4,
    coDataType = 1 << 5,
    coDefaultExpression = 1 << 6,
    coDescription = 1 << 7,
    coDisplayFormat = 1 << 8,
    coDisplayLabel = 1 << 9,
    coDisplayValues = 1 << 10,
    coDisplayWidth = 1 << 11,
    coEditFormat = 1 << 12,
    coEditMask = 1 << 13,
    coFieldNameRtfAsClear = 1 << 14,
    coImages = 1 << 15,
    coMaxValue = 1 << 16,
    coMinValue = 1 << 17,
    coNullable = 1 << 18,
    coPrecision = 1 << 19,
    coPrimary = 1 << 20,
    coReadOnly = 1 << 21,
    coSize = 1 << 22,
    coTypeRtf = 1 << 23,
    coUnique = 1 << 24,
    coValidChars = 1 << 25,
    coValues = 1 << 26,
    coVisible = 1 << 27,
    coValidSetName = 1 << 28,
};
using TroDicoCategoryOptions = QFlags<TroDicoCategoryOption>;
Q_DECLARE_OPERATORS_FOR_FLAGS(TroDicoCategoryOptions)

enum TroDicoTableOption {
    toSupportUserColumn = 1 << 0, ///< users may add columns of their own
    toSupportMultiBases = 1 << 1, ///< each row names the company base it belongs to
    toArchivable = 1 << 2,
};
using TroDicoTableOptions = QFlags<TroDicoTableOption>;
Q_DECLARE_OPERATORS_FOR_FLAGS(TroDicoTableOptions)

enum TroDicoOption {
    doDataTypeConversion = 1 << 0,
    doMultiBases = 1 << 1, ///< the database holds several company bases
};
using TroDicoOptions = QFlags<TroDicoOption>;
Q_DECLARE_OPERATORS_FOR_FLAGS(TroDicoOptions)
