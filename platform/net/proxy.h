#pragma once

#include "platform/net/http.h"

#include <optional>

// Which proxies lead to an address, the best first: "http://user:password@host:port", or empty for the direct way. They
// are those that the user has set in the program, else the desktop's. To this machine itself there leads none.
using Proxies = std::vector<CString>; // never empty

// The desktop may fetch a script before it answers for a server the first time, and keeps the caller waiting, but not
// for long. Later its last answer holds while it is asked anew.
Proxies FindProxies(const HttpAddress& address);
std::optional<Proxies> FindKnownProxies(const HttpAddress& address); // the same without waiting: none as yet

constexpr int ProxyWantsPassword = 407; // HTTP's status

// Who meets a failure tells it, and the next one who asks waits for what the desktop says now.
void DoubtProxy(const CString& proxy, const HttpAddress& address); // it can't be reached; an empty one: only the site
void AvoidProxies(const std::vector<CString>& proxies); // another one has led where these hadn't: they come last now
CString BlameProxy(const CString& proxy, const HttpAddress& address, int status); // gives DescribeProxyFailure

// A company locks the account of whoever sends a wrong password again and again. So a refused one isn't sent any more.
bool IsProxyPasswordRefused(const CString& proxy);
void AllowProxyPasswords(); // once more, each: the user signs in himself

// In the user's words, what a proxy did in place of leading to the host. `status`: its answer; 0 for none.
CString DescribeProxyFailure(const CString& proxy, const CString& host, int status);

void SetOwnProxy(const CString& proxy); // "user:password@host:port"; empty: the desktop's

Proxies AskDesktopForProxies(const CString& address); // may take long, and is called on one thread; in qt/
void CompleteProxyVariables(); // "host:port" in the environment, as most programs take it; before any thread

bool IsThisMachine(const CString& host);
