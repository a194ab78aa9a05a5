#include "util/PluginLog.h"

CQOLog& PluginLog()
{
    static CQOLog log;
    return log;
}
