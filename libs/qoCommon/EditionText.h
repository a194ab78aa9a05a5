#pragma once

#include "platform/text/string.h"

// A text that comes from outside, in the characters of this edition.
CString ToEditionText(const CString& text);
