#pragma once

#include "platform/doc/mdi.h"

// Around the document of a workspace: without caption, always as large as the middle of the main frame.
class CChildFrame : public CMDIChildWnd {
public:
    DECLARE_DYNCREATE(CChildFrame)

    int GetWorkspace() const { return m_workspace; } // -1: none of its own

    void ActivateFrame(int = -1) override { CMDIChildWnd::ActivateFrame(SW_MAXIMIZE); }
    void OnUpdateFrameTitle(BOOL) override;
    // `isZoomed`: one cell of the page fills the view.
    void UpdateTitle(bool isZoomed);

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated);
    void OnSysCommand(UINT id, LPARAM param);
    DECLARE_MESSAGE_MAP()

private:
    int m_workspace = -1;
    bool m_isActive = false;
};
