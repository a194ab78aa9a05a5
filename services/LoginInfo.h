#pragma once

#include "libs/market/rwtypes.h"
#include "platform/text/string.h"

#include <vector>

// The login servers of the installation, from Qos.cfg in the program folder.
class CLoginInfo {
public:
    virtual ~CLoginInfo() = default;

    void SetFolder(const CString& folder) { m_file = folder + "\\Qos.cfg"; }
    // Without the file: the servers of an older installation, else the built-in ones; the file is then written.
    int Load();
    const std::vector<QosServerEntry>& GetServers() const { return m_servers; }
    void Clear() { m_servers.clear(); }

    int EnableHostSel = 0; // the user may pick a server
    int EnableSSL = 1; // of the trade layer

private:
    int ReadConfig();
    int ReadRegistry();
    static void DeleteOldRegistryKey();
    int LoadDefaults();
    int WriteConfig() const;
    int AddServer(const CString& addressAndPath, int isPrimary);

    std::vector<QosServerEntry> m_servers;
    CString m_file;
};
