#pragma once

#include "platform/text/string.h"

#include <vector>

// The sites that may see the user's session and call the program: the HTML server and the broker's own. Whole
// addresses, of which scheme, host and port count; a bare host means https.
void SetSessionHosts(std::vector<CString> hosts);
void AddSessionHost(const CString& host);
bool IsSessionHost(const CString& address);
// One more of them, as long as this lives.
class PassingSessionHost {
public:
    explicit PassingSessionHost(const CString& address);
    ~PassingSessionHost();
    PassingSessionHost(const PassingSessionHost&) = delete;
    PassingSessionHost& operator=(const PassingSessionHost&) = delete;

private:
    CString m_origin;
};
// Another scheme or port on the machine of one of them. Cookies can't tell it from the real one.
bool IsBesideSessionHost(const CString& address);
// Https, or this machine. Passwords would travel almost in the clear to any other.
bool IsSafeAddress(const CString& address);
// Of a server as settings name it: "http://host[:port]", unless it has a scheme of its own. No slash at the end.
CString GetSiteAddress(const CString& server);
// "scheme://host:port" in lower case; empty for anything but http and https.
CString GetOrigin(const CString& address);

class CURLRespStrUtil {
public:
    // The reply of a safe address, within 15 seconds; windows stay alive meanwhile. `error` is empty when it worked.
    // The key goes to session hosts only.
    static CString GetRespStr(const CString& address, CString& error, const CString& key = "");
};

class CGetHttpContent {
public:
    // Posts a form to "https://server/page"; non-zero when it went through. Cookies come from the program's store and
    // go there, unless some are given. It waits, 15 seconds at most: call it on a worker.
    static int HttpsPostData(const CString& server, const CString& page, const void* body, int length, CString& reply,
        const CString& cookies = {});
};
