#include "accounting/Registration.h"

#include "accounting/formats/ExportFormats.h"

using namespace accounting;

void registerAccounting()
{
    RegisterComptaFileFormat(std::make_unique<TComptaFileFormatIslaSoft>());
    RegisterComptaFileFormat(std::make_unique<TComptaFileFormatSP>());
    RegisterComptaFileFormat(std::make_unique<TComptaFileFormatLibrato>());
}
