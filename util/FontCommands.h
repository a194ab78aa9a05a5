#pragma once

#include "platform/base/types.h"

enum FontCommand : UINT { CmdFontLarger = 6105, CmdFontSmaller = 6106, CmdFontDefault = 6107 };
