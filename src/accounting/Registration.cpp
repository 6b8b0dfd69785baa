#include "accounting/Registration.h"

#include "accounting/chart/Chart.h"
#include "accounting/formats/ExportFormats.h"

using namespace accounting;

void registerAccounting()
{
    RegisterComptaFileFormat(std::make_unique<TComptaFileFormatIslaSoft>());
    RegisterComptaFileFormat(std::make_unique<TComptaFileFormatSP>());
    RegisterComptaFileFormat(std::make_unique<TComptaFileFormatLibrato>());
    setChartOfAccounts([](const QString &account) { return GetCptDatabase().find(account); });
}
