#pragma once

#include "platform/net/http.h"

class CAccountMgr;
struct AccInfo;

// Which ways to trade the broker allows for each account. Its permit server decides on those that the configuration
// names; the others are granted.
class ChannelPermits {
public:
    explicit ChannelPermits(const CString& configuration); // the service's "KVPermitCheck"

    // For the user ids of the store, which takes the answer. The windows stay alive meanwhile. Without an answer the
    // permissions stay unknown.
    void Query(CAccountMgr& store);
    void Cancel() { m_session.Cancel(); }

    CString GetAddress(const std::vector<AccInfo>& accounts) const; // empty: there is nobody to ask
    void Record(const std::vector<AccInfo>& accounts, const CString& answer, CAccountMgr& store) const;

private:
    CString Fetch(const CString& address);

    bool m_isUsable = true;
    std::vector<CString> m_decided;
    CString m_server;
    HttpSession m_session;
};
