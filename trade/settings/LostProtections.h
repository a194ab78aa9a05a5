#pragma once

#include "platform/text/string.h"

#include <vector>

// What protects the user from sending a wrong order and would be off, or weaker, with this file among his data: each by
// its name. Empty for files of other kinds.
std::vector<CString> FindLostProtections(const CString& fileName, std::string_view content);

// Asks about them, with "no" as the answer of a quick Return. Orders without a confirmation also need the user's
// signature, where he signs them. False: the file must not come in.
bool AllowLostProtections(class CWnd* parent, const CString& fileName, std::string_view content);
