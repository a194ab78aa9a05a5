#pragma once

#include "platform/base/types.h"

// Inflates gzip; non-zero on success. `out` comes from new[], with a zero byte behind its end.
int Dari2A(int sourceLength, const BYTE* source, BYTE*& out, int& outLength);
