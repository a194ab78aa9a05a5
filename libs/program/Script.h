#pragma once

#include "platform/text/string.h"

// A text that no resource library has, such as a name or news, in the characters of the user's edition.
CString InUsersScript(const CString& text);
// The same with the words of that edition, for what menus and captions say. Only once: it changes what it has made.
CString InUsersWords(const CString& text);
