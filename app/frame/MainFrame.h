#pragma once

#include "libs/qoUtil/RegConfig.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

#include <memory>

class CQOStatusBar;
enum class FrameRequest;

// A window of the terminal: its workspaces, bars and panes.
class CMainFrame : public CXTPMDIFrameWnd, public IMainFrame {
public:
    DECLARE_DYNCREATE(CMainFrame)

    static constexpr UINT ResourceId = 2;

    CMainFrame();
    ~CMainFrame() override;

    void SetFrameNumber(int number); // from 1, before the window is made
    int FrameNumber() const override { return m_number; }
    void ShowInitialLayout(FrameRequest request, CMainFrame* over);

    // For the frame manager
    void ShowClock(long long time);
    void OnLoginStateChanged(int state);
    CRegConfig* GetRegConfig() { return &m_settings; }
    bool ImportPackageFile(const CString& path) { return false; }
    bool OpenPageFile(const CString& path) { return OpenUrl("page://" + path); }
    bool ImportSymbolListFile(const CString& path) { return false; }

    // IMainFrame
    CWnd* GetWnd() override { return this; }
    CColorSet* GetColorSet() override { return &m_colors; }
    CWnd* GetStatusBarWnd() override;
    void RefreshCommandState(int flag = 0) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnUpdateFrameTitle(BOOL addToTitle) override;
    int OnCreate(CREATESTRUCT* create);
    void OnClose();
    void OnDestroy();

private:
    int m_number = 1;
    CRegConfig m_settings;
    CColorSet m_colors;
    std::unique_ptr<CQOStatusBar> m_statusBar;

    DECLARE_MESSAGE_MAP()
};
