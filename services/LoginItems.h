#pragma once

#include "libs/market/rwtypes.h"
#include "platform/text/time.h"

#include <optional>
#include <vector>

// What the services know of the user and his login, as texts and lists. Empty where they know nothing.

enum class UserItem {
    Exchanges = 0,
    NewsProviders = 1,
    DataServiceKey = 4,
    FullId = 9,
    KeyTime = 12,
    WebName = 16,
    HelpAddress = 23, // by application id
    Configuration = 24, // by name
    ProductCatalogue = 31,
};
CString GetUserItem(UserItem item, const char* key = "");

enum class LoginItem {
    EntitlementsChanged = 3,
    Number = 27,
    ServerGroupId = 29,
    ServerGroupName = 30,
    ServerGroupIds = 35,
    ServerGroupNames = 36,
};
CString GetLoginItem(LoginItem item);

CString GetExtraValue(const char* name);

enum class EntitlementKind { Exchange = 0, News = 1 };
std::vector<QosAuth> GetEntitlements(EntitlementKind kind);
// "yyyymmdd" or "yyyymmddhhmm"; nothing for a text that names no day.
std::optional<CTime> ReadEntitlementTime(const CString& text);
