#pragma once

#include "libs/broker/tsobj.h"
#include "modules/tsOryx/engine/RequestRecord.h"
#include "platform/net/http.h"

#include <mutex>

namespace oryx {

// Keeps what is known of hosts and certificates, never a connection. Any thread may interrupt it.
class CHttpLine {
public:
    HttpReply Send(const HttpRequest& request);
    void SetInterrupted(bool isOn);

private:
    std::mutex m_lock;
    std::shared_ptr<HttpSession> m_session = std::make_shared<HttpSession>();
};

// Enciphers requests, sends each once, and deciphers the replies.
class CReqMgr {
public:
    CReqMgr(CHttpLine& line, bool enciphers, bool enciphersSocket, const CString& method);

    void SetDefaultIds(const CString& userId, const CString& accountId) { m_userId = userId, m_accountId = accountId; }
    void SetLoginContext(const CString& proxy, const CString& bypass) { m_proxy = proxy, m_proxyBypass = bypass; }
    void SetLoginInfoText(const CString& text) { m_loginInfo = text; }
    void SetAesSeed(const CString& userId, const CString& seed);
    void SetUserKey(const CString& userId, const CString& key) { m_checkKeys[userId] = key; }

    // False with the record's error code and text set.
    bool Send(TSRequestRecord& record);
    // For requests that the caller carries: what to send, and what came back.
    bool BuildSocketRequest(TSRequestRecord& record, TSTexts& headers, std::string& body);
    bool DecodeReply(TSRequestRecord& record, const TSTexts& headers, std::string bytes);

private:
    std::string EncryptBody(const TSRequestRecord& record, TSTexts& headers, bool isSocket) const; // empty: impossible
    bool DecryptReply(const TSTexts& headers, const CString& userId, std::string& bytes) const;
    const std::string* FindAesKey(const CString& userId) const;

    CHttpLine& m_line;
    bool m_enciphers;
    bool m_enciphersSocket;
    CString m_method;
    CString m_userId;
    CString m_accountId;
    CString m_proxy;
    CString m_proxyBypass;
    CString m_loginInfo;
    std::unordered_map<CString, std::string> m_aesKeys;
    std::unordered_map<CString, CString> m_checkKeys;
};

}
