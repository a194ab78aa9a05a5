#pragma once

#include "platform/text/string.h"

// A text from outside, such as the broker's, in the characters of the user's edition.
CString InUsersScript(const CString& text);
