#pragma once

#include "business/schema/DeliveryStates.h"
#include "business/schema/ProductSchema.h"
#include "foundation/dictionary/SchemaDeclarations.h"

// The value lists and column groups that the product's tables are written with.
namespace schema {

// clang-format off
inline constexpr Choices SalesKinds{"10;39;41;42;11;63;12;37;38;", 12255};
inline constexpr Choices PurchaseKinds{"52;53;54;55;56;64;57;", 12480};
inline constexpr Choices StockKinds{"43;44;", 11798};
inline constexpr Choices DocumentSides{"V;S;A;", 11718};
inline constexpr Choices DeliveryStates{DeliveryState::All, 11596};
inline constexpr Choices PaidStates{"NN;NP;PP;PA;", 12991};
inline constexpr Choices CostOrigins{"M;P;", 11985};
inline constexpr Choices EventKinds{";1;2;", 12686};

inline constexpr Choices CustomerKinds{"C;P;", 10149, "131;134;"};
inline constexpr Choices ContactKinds{"C;P;F;", 10152, "131;134;132;"};
inline constexpr Choices PayerKinds{"C;F;", 10151, "131;132;"};
inline constexpr Choices TaxIdKinds{";1;2;3;4;5;6;", 12989};
inline constexpr Choices VatRegimes{.captions = 12360, .images = "145;136;137;67;", .valuesText = 12358};

inline constexpr int PaymentMeansTexts[] = {3127, 3128, 3129, 3130, 3131, 3134, 3135, 3136, 3132, 3133, 3138, 3139, 3140, 3141};
inline constexpr Choices PaymentMeans{.values = "CB;CHQ;ESP;PVT;VRT;CRB;TRT;AVO;LCR;LAP;RCB;PGR;VAL;OTR;", .captionEach = PaymentMeansTexts};
inline constexpr int DueDateRuleTexts[] = {3120, 3121, 3122, 3123, 3124, 3125, 3488};
inline constexpr Choices DueDateRules{.values = "CPT;NET;NL;FD;FM;FML;FMJ;", .captionEach = DueDateRuleTexts};
inline constexpr int DueDateStateTexts[] = {12011, 12485, 12010, 12012};
inline constexpr Choices DueDateStates{.values = "N;S;T;R;", .captionEach = DueDateStateTexts};

inline constexpr Choices Frequencies{"0;1;2;3;6;12;", 11996};
inline constexpr Choices WeekRanks{"1;2;3;4;5;", 12073};
inline constexpr Choices Weekdays{"2;3;4;5;6;7;1;", 12075};
inline constexpr Choices MonthsOfPeriod{"0;1;2;3;4;5;6;7;8;9;10;11;12;", 12077};
// clang-format on

inline constexpr Step NotesColumns{
    [](TroDicoTable &table) { AddRtfColumn(table, table.Prefix() + "Notes"); }};
inline constexpr Step TiersColumns{AddTiersColumns};

} // namespace schema
