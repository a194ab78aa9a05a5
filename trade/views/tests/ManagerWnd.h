#pragma once

#include "shell/FrameMgrFeature.h"

// As much of the frame manager as its features need.
class CBareManagerWnd : public CWnd, public IFeatureFrameMgr {
public:
    ~CBareManagerWnd() override { SetFrameMgr(nullptr); }

    CWnd* GetWnd() override { return this; }
    int GetMainFrameCount() const override { return 0; }
    IMainFrame* GetMainFrame(int) override { return nullptr; }
    BOOL SendToAllMainFrames(UINT, WPARAM, LPARAM, bool) override { return FALSE; }
    int ShowAppMessage(const CString&, CWnd*, UINT) override { return 0; }
    BOOL ShowModelessDialog(CDialog*, UINT) override { return FALSE; }
    int RunModal(CDialog*) override { return 0; }
    bool IsExiting() const override { return false; }
    void ExitApplication() override { }
    void AnnounceSystemParameters() override { }

protected:
    void Open() // once it has its features; whoever has them destroys the window
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        SetFrameMgr(this);
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        LRESULT result = 0;
        return GetFeatures().RouteMessage({ message, wParam, lParam }, result)
            ? result
            : CWnd::WindowProc(message, wParam, lParam);
    }
};

// With all features that the test program has.
class CManagerWnd : public CBareManagerWnd {
public:
    CManagerWnd()
    {
        Open();
        m_features.Create(*this);
        m_features.RunStep(&CFrameMgrFeature::Init);
    }
    ~CManagerWnd() override { DestroyWindow(); }
    void End() { m_features.TellInReverse(&CFrameMgrFeature::Term); }

    const CFeatureList& GetFeatures() const override { return m_features; }

private:
    CFrameMgrFeature::Features m_features;
};
