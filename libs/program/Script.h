#pragma once

#include "platform/text/string.h"

// A text that no resource library has, such as the broker's, in the characters of the user's edition.
CString InUsersScript(const CString& text);
