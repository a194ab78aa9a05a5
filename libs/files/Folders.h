#pragma once

#include "platform/base/types.h"

// Creates every missing folder of the path; TRUE when it exists afterwards.
BOOL gfnBuildFolders(const char* path);
