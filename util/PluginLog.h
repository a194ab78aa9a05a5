#pragma once

#include "libs/program/QOLog.h"

// What plug-ins have to say, in a file of its own. Dropped until the program has opened it.
CQOLog& PluginLog();
