#pragma once

#include "platform/dlg/dialog.h"
#include "services/LoginSetting.h"

// How the connection for real-time data is made. The settings of the proxy pass through unchanged.
class CQoNetworkSettingDlg : public CDialog {
public:
    explicit CQoNetworkSettingDlg(CWnd* parent = nullptr);

    void SetConfig(CNetConfig config);
    void GetConfig(CNetConfig& config) const; // also tells the login settings how to connect

    BOOL OnInitDialog() override;

private:
    void OnAutomatic() { m_isHttps = false; }
    void OnHttps() { m_isHttps = true; }

    CNetConfig m_config;
    bool m_isHttps = false;

    DECLARE_MESSAGE_MAP()
};

// Lets the user change the settings and stores them; they hold from the next login on. False: cancelled.
bool EditNetworkSettings(CWnd* parent);
