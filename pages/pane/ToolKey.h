#pragma once

#include "platform/afx.h"

// Whether a figure with the one key belongs to the area with the other. It stays with its indicator when the last
// parameter changes.
bool IsSameAreaKey(const CString& one, const CString& other);
