#pragma once

#include "platform/text/string.h"

// Settings in text files with sections, in Big5. Names are found without regard to case, blanks and surrounding quotes
// are dropped. A file is read again only when it has changed. What Big5 lacks is kept as a numeric reference.

// The default when the section, the key or the file is missing.
CString GetPrivateProfileString(
    std::string_view section, std::string_view key, std::string_view defaultText, std::string_view path);
UINT GetPrivateProfileInt(std::string_view section, std::string_view key, int defaultValue, std::string_view path);
// A null text removes the key, a null key the whole section. Comments and the order of lines stay.
BOOL WritePrivateProfileString(std::string_view section, const char* key, const char* text, std::string_view path);

// What an installation sets for all its users, in [Site] of qo.ini: servers and addresses, which no login brings.
CString GetSiteSetting(std::string_view key, std::string_view defaultText = {});
