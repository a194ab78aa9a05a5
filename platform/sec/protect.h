#pragma once

#include "platform/text/string.h"

#include <string>

// Secrets that only this user may read: stored passwords, trade logs.

// 32 bytes, made at the first use and kept in a file that only the user can read.
const std::string& GetUserKey();

// Text that holds the enciphered bytes; different each time.
CString ProtectText(std::string_view plain);
// Also reads the plain Base64 of older files; `wasPlain` then asks the caller to store it anew. Empty when it isn't
// ours.
CString UnprotectText(std::string_view stored, bool* wasPlain = nullptr);
