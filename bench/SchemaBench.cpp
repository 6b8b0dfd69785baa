#include "bench/Bench.h"
#include "business/schema/ProductSchema.h"
#include "foundation/dictionary/EngineConnector.h"
#include "tests/platform/DatabaseFixture.h"

namespace {

void measure()
{
    const auto declared = create<TAppDictionaryVy>();
    const auto live = create<TroDictionary>();
    ScratchDatabase scratch;
    const auto connector = create<TroDicoConnectorADO>();
    connector->SetDictionary(declared.get());
    connector->SetDatabaseDictionary(live.get());
    connector->SetConnection(&scratch.db);

    report({.name = "schema: the tables of a new company",
            .ours = millisecondsOf([&] { connector->UpdateDatabase(umKeepUserColumns); }),
            .goal = 500});
    const auto compare = [&] {
        connector->SyncDatabaseDictionary();
        CHECK_INVARIANT(connector->BuildUpdateScript(umKeepUserColumns).isEmpty());
    };
    report({.name = "schema: read and compared again", .ours = millisecondsOf(compare), .goal = 100});
}

} // namespace

TARVOS_BENCH(measure)
