#pragma once

#include "shell/FrameMgrFeature.h"

// As much of the frame manager as its features need.
class CManagerWnd : public CWnd, public IFeatureFrameMgr {
public:
    CManagerWnd()
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        SetFrameMgr(this);
        m_features.Create(*this);
        m_features.RunStep(&CFrameMgrFeature::Init);
    }
    ~CManagerWnd() override
    {
        SetFrameMgr(nullptr);
        DestroyWindow();
    }
    void End() { m_features.TellInReverse(&CFrameMgrFeature::Term); }

    CWnd* GetWnd() override { return this; }
    int GetMainFrameCount() const override { return 0; }
    IMainFrame* GetMainFrame(int) override { return nullptr; }
    BOOL SendToAllMainFrames(UINT, WPARAM, LPARAM, bool) override { return FALSE; }
    int ShowAppMessage(const CString&, CWnd*, UINT) override { return 0; }
    BOOL ShowModelessDialog(CDialog*, UINT) override { return FALSE; }
    int RunModal(CDialog*) override { return 0; }
    const CFeatureList& GetFeatures() const override { return m_features; }
    bool IsExiting() const override { return false; }
    void ExitApplication() override { }
    void AnnounceSystemParameters() override { }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        LRESULT result = 0;
        return m_features.RouteMessage({ message, wParam, lParam }, result) ? result
                                                                            : CWnd::WindowProc(message, wParam, lParam);
    }

    CFrameMgrFeature::Features m_features;
};
