/*
 * Declares a main frame and its child frames, which together show several documents in one window.
 * The children are windows inside a client window of the main frame, and both sides find each
 * other through handles and parents instead of stored pointers.
 */
#pragma once

#include "platform/doc/frame.h"

class CMDIChildWnd;

// A main frame whose middle holds the child frames: without captions, always as large as the middle, one of them in
// front.
class CMDIFrameWnd : public CFrameWnd {
public:
    DECLARE_DYNCREATE(CMDIFrameWnd)

    void MDIActivate(CWnd* child);
    CMDIChildWnd* MDIGetActive(BOOL* maximized = nullptr) const;
    CWnd* GetClientWindow() const { return CWnd::FromHandle(m_hWndMDIClient); }

    CFrameWnd* GetActiveFrame() override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

    // Null until CreateClient has succeeded.
    HWND m_hWndMDIClient = nullptr;

protected:
    BOOL OnCreateClient(CREATESTRUCT* create, CCreateContext* context) override;
    virtual BOOL CreateClient(CREATESTRUCT* create, CMenu* windowMenu);

private:
    friend class CMDIChildWnd;
    void Step(int by);
    void ForgetChild(CMDIChildWnd* child);

    // Null while no child is active. Only MDIActivate and ForgetChild change it, so that messages,
    // order and title stay in step with it.
    HWND m_activeChild = nullptr;
};

class CMDIChildWnd : public CFrameWnd {
public:
    DECLARE_DYNCREATE(CMDIChildWnd)

    BOOL Create(const char* className, const char* title, DWORD style, const RECT& rect, CMDIFrameWnd* parent,
        CCreateContext* context);
    BOOL LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context = nullptr) override;
    CMDIFrameWnd* GetMDIFrame() const;
    // Call it only while the child stands in a CMDIFrameWnd, as GetMDIFrame returns null
    // otherwise.
    void MDIActivate() { GetMDIFrame()->MDIActivate(this); }
    void ActivateFrame(int showCommand = -1) override;
    void OnUpdateFrameTitle(BOOL addToTitle) override;

protected:
    void OnDestroy();
    void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated);
    void OnSysCommand(UINT id, LPARAM param);

    DECLARE_MESSAGE_MAP()
};
