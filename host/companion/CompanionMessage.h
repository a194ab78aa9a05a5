#pragma once

#include "platform/text/string.h"

#include <map>
#include <optional>

// The companion program for the US market and this one send each other an action with named texts. Each message carries
// the user's key for the quote service, by which they know that they serve the same user.
struct CompanionMessage {
    CString action;
    std::map<CString, CString> texts;

    CString Get(const char* name) const;
    CString Describe() const; // for the log: without the key
};

CString FormatMessage(const CompanionMessage& message, const CString& key);
// Nothing for a message of somebody else, or one that can't be read.
std::optional<CompanionMessage> ReadMessage(const CString& text, const CString& key);

// On one line, in this order.
CString FormatLaunchText(const std::vector<std::pair<const char*, CString>>& members);
