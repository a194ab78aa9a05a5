#pragma once

#include "platform/text/time.h"
#include "services/accounts/TradeSvcAccount.h"
#include "shell/MenuHandler.h"

#include <optional>

// The handlers that menus, addresses and trade pages name to open the broker's web pages. All open the program's
// browser.
constexpr const char* PlainHandler = "CHideMenuOpenIE";
constexpr const char* PurchaseHandler = "CMenuPurchaseHandler"; // with the login handed over
constexpr const char* TrustHandler = "CTrustIE";

// What shows the broker's site who comes.
struct WebLogin {
    CString headers;
    CString body;
};
std::optional<WebLogin> MakeWebLogin(WebProof proof, const CString& symbol = {}); // none without a trade login

// What the active service has configured for a menu item or page; empty for none.
CString GetServiceAddress(int id);
CString GetServiceHandler(int id);
// With an account of the client for whom the user orders; as it is without one.
CString ExpandAccountMacros(const CString& address);

// The four "%s" of `format` become account, date, time and a digest of them; none for an item that isn't signed.
std::optional<CString> BuildSignedUrl(const CString& format, int item, const CString& account, CTime now);
