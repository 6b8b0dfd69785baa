#pragma once

#include "foundation/AppFiles.h"
#include "foundation/AppVars.h"
#include "foundation/AppVerInfo.h"

/// The demo's company file as it comes with the program. Users work on a copy.
inline QString shippedDemoFile()
{
    return JoinPath(programFolder(),
                    "Demo/DovozirevUdadovodariz" + GetVersionCode() + '.' + GetAppVars().DataFileExt);
}
