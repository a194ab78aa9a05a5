#pragma once

#include "platform/text/string.h"

// Character by character; for texts that come from outside the resources. Those are converted when they are compiled.
std::string ToSimplified(std::string_view traditional);
