#pragma once

#include "platform/text/string.h"

// The value behind a key in a text of V1="2027" V2="1" tokens; false when the key is absent.
bool ParseAttribute(std::string_view text, std::string_view key, CString& value);

// The series of an option, "W2" or "F1", from its attributes; empty for a monthly one.
CString ParseOptionSeries(std::string_view attributes);
