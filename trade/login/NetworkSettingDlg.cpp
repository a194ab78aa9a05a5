/*
 * Lets the user choose between an automatic and an HTTPS connection. EditNetworkSettings copies
 * the stored settings into the dialog, and after OK takes them back, hands them to the login
 * settings and saves them.
 */
#include "trade/login/NetworkSettingDlg.h"

#include "libs/program/Common.h"
#include "platform/ctl/button.h"
#include "services/QocMgr.h"

namespace {

constexpr UINT NetworkSettingTemplateId = 355;
constexpr int AutomaticRadio = 1180;
constexpr int HttpsRadio = 1181;
constexpr int DefaultProxyPort = 8080;

}

BEGIN_MESSAGE_MAP(CQoNetworkSettingDlg, CDialog)
ON_BN_CLICKED(AutomaticRadio, OnAutomatic)
ON_BN_CLICKED(HttpsRadio, OnHttps)
END_MESSAGE_MAP()

CQoNetworkSettingDlg::CQoNetworkSettingDlg(CWnd* parent)
    : CDialog(NetworkSettingTemplateId, parent)
{
    // Holds until SetConfig replaces the whole configuration.
    m_config.ProxyPort = DefaultProxyPort;
}

void CQoNetworkSettingDlg::SetConfig(CNetConfig config)
{
    m_config = std::move(config);
    // AutoRT of 0 stands for the HTTPS choice; GetConfig writes it back inverted, and the two must
    // stay in step.
    m_isHttps = m_config.AutoRT == 0;
}

void CQoNetworkSettingDlg::GetConfig(CNetConfig& config) const
{
    config = m_config;
    // Any nonzero value is reduced to 1.
    config.AutoProxy = m_config.AutoProxy != 0;
    config.AutoRT = !m_isHttps;
    GetLoginSetting()->ManualRT = m_isHttps;
}

BOOL CQoNetworkSettingDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CheckDlgButton(m_isHttps ? HttpsRadio : AutomaticRadio, BST_CHECKED);
    return TRUE;
}

bool EditNetworkSettings(CWnd* parent)
{
    auto config = GetLoginSetting()->GetNetConfig();
    CQoNetworkSettingDlg dialog(parent);
    dialog.SetConfig(config);
    // On cancel nothing has been written yet, as the dialog worked on a copy.
    if (qoDoModal(&dialog) != IDOK)
        return false;
    dialog.GetConfig(config);
    GetLoginSetting()->SetNetConfig(config);
    config.LoadSave(false);
    return true;
}
