/*
 * Declares a tray icon that remembers whether it is animating, and the feature that owns the two
 * icons of the program. Login states and reports come in through the feature's interfaces and are
 * passed on to the icons; a null pointer stands for an icon that isn't there.
 */
#pragma once

#include "platform/toolkit/notice/TrayIcon.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"
#include "shell/ReportTray.h"

class CQocTrayIcon : public CXTTrayIcon {
public:
    bool IsAnimating() const { return m_isAnimating; }
    // The flag is set before the base call and whatever that returns, so IsAnimating tells what
    // was last asked for, not whether it succeeded.
    BOOL StartAnimation(UINT delayMs) { return m_isAnimating = true, CXTTrayIcon::StartAnimation(delayMs); }
    BOOL StopAnimation() { return m_isAnimating = false, CXTTrayIcon::StopAnimation(); }

private:
    bool m_isAnimating = false;
};

// The program's icons in the notification area, and the menu that it has there.
class CTray : public CFrameMgrFeature, public IReportTray, public ITrayIcons, public IReportTrayHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool CreateTrayIcons();
    bool HasReportIcon() const { return m_reportTray != nullptr; }
    void ShowReportBalloon(int kind, const CString& text); // 0 nothing new

    void ShowTrayIcons(bool areShown) override;
    void EnableReportTray() override;
    void PulseReportIcon(const CString& time, const CString& symbol, UINT periodMs) override;
    void OnLoginState(int state) override;
    void DestroyWindows() override;

private:
    bool CreateReportTrayIcon();
    void AddTradeMenuItems(CMenu& menu);
    LRESULT OnTrayMouse(WPARAM, LPARAM message);
    LRESULT OnShowTrayMenu(WPARAM, LPARAM);

    std::unique_ptr<CQocTrayIcon> m_tray;
    std::unique_ptr<CQocTrayIcon> m_reportTray; // once order reports are on

    DECLARE_MESSAGE_MAP()
};
