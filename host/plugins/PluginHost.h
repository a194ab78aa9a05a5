#pragma once

#include "host/plugins/PluginRegistry.h"
#include "host/plugins/WVAppImp.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"

inline constexpr const char *SmartOrderPlugin = "qoSagelot.dll", *QuickTradePlugin = "qoQuickTrade.dll";

constexpr UINT WM_PLUGIN_OPENSMARTORDER = WM_USER + 0x13b; // to the frame manager

// What the program has for its add-ons: their libraries, and itself as they see it.
class CPluginHost : public CFrameMgrFeature, public IPluginFeature, public IPluginHost {
public:
    explicit CPluginHost(IFeatureFrameMgr& manager);

    CPluginRegistry& Registry() { return m_registry; }
    void OpenQuickTrade(); // one more window, unless there are too many

    bool Init() override;
    void DestroyWindows() override;
    void Term() override;
    bool PreTranslateMessage(MSG& message) override { return m_registry.PreTranslateMessage(message); }

    IWVApp* GetWVApp() override { return &m_app; }
    void SetQuoteConnected(bool isConnected) override { m_app.NotifyConnection(!isConnected); }
    void ConnectCommandService(bool isOn) override { m_app.SetCmdConnection(isOn); }

private:
    void RunPluginCommand(const char* key);
    void CheckSmartOrderTasks();

    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnWindowGone(WPARAM window, LPARAM);
    LRESULT OnOpenSmartOrder(WPARAM, LPARAM);

    CWVAppImp m_app;
    CPluginRegistry m_registry;
    bool m_isTrading = false;

    DECLARE_MESSAGE_MAP()
};
