#pragma once

#include "platform/text/string.h"

#include <functional>
#include <vector>

// The one store of cookies, shared by HTTP requests and browser panes. In memory only; from any thread.

struct Cookie {
    CString domain; // "host" or ".domain"
    CString path = "/";
    CString name;
    CString value;
    bool isSecure = false; // https only
    bool isHttpOnly = false; // not for scripts
    std::int64_t expires = 0; // seconds since 1970; 0: with the program

    bool operator==(const Cookie&) const = default;
};

// "name=value; name=value" as a request to this address carries them; empty when there are none.
CString GetCookies(const CString& address);
// The value of one; empty when missing.
CString GetCookie(const CString& address, const CString& name);
// For the address' host and all its pages. One for an https address never travels over http.
void SetCookie(const CString& address, const CString& name, const CString& value);
void SetCookie(const Cookie& cookie);
std::vector<Cookie> ListCookies();
// All that requests to this host carry, whatever the page. Browser panes keep theirs until the next update.
void RemoveCookies(const CString& address);
// Those of browser panes as well: on the user-interface thread when there are any.
void ClearCookies();
// The browser engine keeps copies, which it brings up to date when it is told to.
void SetCookieCopies(std::function<void()> update);
void UpdateCookieCopies(); // on the user-interface thread
