#pragma once

#include "platform/net/http.h"

#include <optional>

// Which proxy leads to an address: "http://user:password@host:port", or empty for none. It is the one that the user has
// set in the program, else the desktop's. To this machine itself there leads none.

// The desktop may fetch a script before it answers for a server the first time, and keeps the caller waiting, but not
// for long. Later its last answer holds while it is asked anew.
CString FindProxy(const HttpAddress& address);
std::optional<CString> FindKnownProxy(const HttpAddress& address); // the same without waiting: none as yet

void SetOwnProxy(const CString& proxy); // "user:password@host:port"; empty: the desktop's

CString AskDesktopForProxy(const CString& address); // may take long; implemented in qt/

bool IsThisMachine(const CString& host);
