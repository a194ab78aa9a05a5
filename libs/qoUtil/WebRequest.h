#pragma once

#include "platform/text/string.h"

#include <vector>

// The hosts that may see the user's session: the HTML server and the configured token addresses. Hosts or whole
// addresses.
void SetSessionHosts(std::vector<CString> hosts);
bool IsSessionHost(const CString& address);

class CURLRespStrUtil {
public:
    // The reply to an HTTPS request, within 15 seconds; windows stay alive meanwhile. `error` is empty when it worked.
    // The key goes to session hosts only.
    static CString GetRespStr(const CString& address, CString& error, const CString& key = "");
};

class CGetHttpContent {
public:
    // Posts a form to "https://server/page"; non-zero when it went through. Cookies go to the program's store.
    static int HttpsPostData(const CString& server, const CString& page, const void* body, int length, CString& reply);
};
