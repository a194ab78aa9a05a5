#pragma once

#include "platform/doc/frame.h"

// Sides of a bar, and what it shows there.
constexpr DWORD CBRS_ALIGN_LEFT = 0x1000;
constexpr DWORD CBRS_ALIGN_TOP = 0x2000;
constexpr DWORD CBRS_ALIGN_RIGHT = 0x4000;
constexpr DWORD CBRS_ALIGN_BOTTOM = 0x8000;
constexpr DWORD CBRS_ALIGN_ANY = 0xF000;
constexpr DWORD CBRS_BORDER_ANY = 0xF00;
constexpr DWORD CBRS_TOOLTIPS = 0x10;
constexpr DWORD CBRS_FLYBY = 0x20;
constexpr DWORD CBRS_FLOAT_MULTI = 0x40;
constexpr DWORD CBRS_SIZE_DYNAMIC = 4;
constexpr DWORD CBRS_SIZE_FIXED = 8;
constexpr DWORD CBRS_FLOATING = 0x10000;
constexpr DWORD CBRS_LEFT = CBRS_ALIGN_LEFT | CBRS_BORDER_ANY;
constexpr DWORD CBRS_TOP = CBRS_ALIGN_TOP | CBRS_BORDER_ANY;
constexpr DWORD CBRS_RIGHT = CBRS_ALIGN_RIGHT | CBRS_BORDER_ANY;
constexpr DWORD CBRS_BOTTOM = CBRS_ALIGN_BOTTOM | CBRS_BORDER_ANY;

// What CalcDynamicLayout is asked for.
constexpr DWORD LM_STRETCH = 1;
constexpr DWORD LM_HORZ = 2;
constexpr DWORD LM_MRUWIDTH = 4; // the floating size that was used last
constexpr DWORD LM_HORZDOCK = 8;
constexpr DWORD LM_VERTDOCK = 0x10;
constexpr DWORD LM_LENGTHY = 0x20; // the length is a height
constexpr DWORD LM_COMMIT = 0x40; // the user has chosen it

// A bar at a side of its frame, or in a small frame of its own.
class CControlBar : public CWnd {
public:
    DECLARE_DYNAMIC(CControlBar)

    ~CControlBar() override;

    // Also true while the frame around it is hidden.
    BOOL IsVisible() const { return (GetStyle() & WS_VISIBLE) != 0; }
    BOOL IsFloating() const { return GetFloatingFrame() != nullptr; }
    CFrameWnd* GetFloatingFrame() const;
    CFrameWnd* GetDockingFrame() const { return m_pDockSite; }
    void DelayLayout();

    virtual CSize CalcFixedLayout(BOOL stretch, BOOL horizontal);
    virtual CSize CalcDynamicLayout(int length, DWORD mode);
    // At idle time: the state of what it shows.
    virtual void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) = 0;

    BOOL m_bAutoDelete = FALSE;
    CFrameWnd* m_pDockSite = nullptr; // the frame it belongs to

protected:
    void PostNcDestroy() override;
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    LRESULT OnSizeParent(WPARAM, LPARAM request);

    DWORD m_dwStyle = 0;

    DECLARE_MESSAGE_MAP()
};

// A bar made from a dialog template.
class CDialogBar : public CControlBar {
public:
    DECLARE_DYNAMIC(CDialogBar)

    using CControlBar::Create;
    BOOL Create(CWnd* parent, UINT templateId, UINT style, UINT id);

    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override
    {
        UpdateDialogControls(target, disableIfNoHandler);
    }
    BOOL PreTranslateMessage(MSG* message) override;

    CSize m_sizeDefault;
};

// Holds one floating bar. Its size is the bar's answer to the dragged one; closing it hides both.
class CMiniDockFrameWnd : public CMiniFrameWnd {
public:
    DECLARE_DYNCREATE(CMiniDockFrameWnd)

    // Takes the bar over; `screen` is the top left corner.
    bool CreateFor(CControlBar& bar, CFrameWnd& owner, CPoint screen, DWORD style);
    CControlBar* GetBar() const { return m_bar; }
    void RecalcLayout(BOOL notify = TRUE) override;

protected:
    void OnClose();
    void OnSize(UINT type, int width, int height);

private:
    CControlBar* m_bar = nullptr;

    DECLARE_MESSAGE_MAP()
};
