#pragma once

// The tool box: functions without state. This header brings all of it.

#include "foundation/AppToolsPassword.h"
#include "foundation/AppToolsText.h"
#include "foundation/AppToolsValues.h"
