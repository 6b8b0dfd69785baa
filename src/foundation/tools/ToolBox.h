#pragma once

// The tool box: functions without state. This header brings all of it.

#include "foundation/tools/Passwords.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
