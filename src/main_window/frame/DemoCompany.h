#pragma once

#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/installation/VersionInfo.h"

/// The demo's company file as it comes with the program. Users work on a copy.
inline QString shippedDemoFile()
{
    return JoinPath(programFolder(),
                    "Demo/DovozirevUdadovodariz" + GetVersionCode() + '.' + GetAppVars().DataFileExt);
}
