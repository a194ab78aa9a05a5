#pragma once

#include "platform/text/string.h"

#include <optional>
#include <string>

// What programs exchange through the desktop's clipboard.

constexpr UINT CF_TEXT = 1;

// The same number for a name during a run; other programs know the format by a type made from its name.
UINT RegisterClipboardFormat(const char* name);

BOOL EmptyClipboard();
// Joins what was set since EmptyClipboard: one content in several formats. A text is UTF-8.
BOOL SetClipboardData(UINT format, const std::string& bytes);
// Nothing when the clipboard does not hold that format.
std::optional<std::string> GetClipboardData(UINT format);
BOOL IsClipboardFormatAvailable(UINT format);
