#pragma once

#include "platform/ctl/common.h"

constexpr DWORD TTS_ALWAYSTIP = 1;
constexpr DWORD TTS_NOPREFIX = 2;
constexpr DWORD TTS_BALLOON = 0x40;

constexpr UINT TTF_IDISHWND = 1;
constexpr UINT TTF_CENTERTIP = 2;
constexpr UINT TTF_SUBCLASS = 0x10;
constexpr UINT TTF_TRACK = 0x20;
constexpr UINT TTF_ABSOLUTE = 0x80;
constexpr UINT TTF_ALWAYSTIP = 0x40000000;

constexpr UINT TTM_ACTIVATE = WM_USER + 1;
constexpr UINT TTM_SETDELAYTIME = WM_USER + 3;
constexpr UINT TTM_ADDTOOL = WM_USER + 4;
constexpr UINT TTM_DELTOOL = WM_USER + 5;
constexpr UINT TTM_NEWTOOLRECT = WM_USER + 6;
constexpr UINT TTM_RELAYEVENT = WM_USER + 7;
constexpr UINT TTM_GETTOOLINFO = WM_USER + 8;
constexpr UINT TTM_SETTOOLINFO = WM_USER + 9;
constexpr UINT TTM_UPDATETIPTEXT = WM_USER + 12;
constexpr UINT TTM_GETTOOLCOUNT = WM_USER + 13;
constexpr UINT TTM_TRACKACTIVATE = WM_USER + 17;
constexpr UINT TTM_TRACKPOSITION = WM_USER + 18;
constexpr UINT TTM_GETDELAYTIME = WM_USER + 21;
constexpr UINT TTM_SETMAXTIPWIDTH = WM_USER + 24;
constexpr UINT TTM_GETMAXTIPWIDTH = WM_USER + 25;
constexpr UINT TTM_POP = WM_USER + 28;
constexpr UINT TTM_UPDATE = WM_USER + 29;

constexpr UINT TTDT_AUTOMATIC = 0;
constexpr UINT TTDT_RESHOW = 1;
constexpr UINT TTDT_AUTOPOP = 2;
constexpr UINT TTDT_INITIAL = 3;

constexpr UINT TTN_NEEDTEXTA = -520;
constexpr UINT TTN_NEEDTEXTW = -530; // defined for message maps; never sent
constexpr UINT TTN_NEEDTEXT = TTN_NEEDTEXTA;
constexpr UINT TTN_SHOW = -521;
constexpr UINT TTN_POP = -522;

// Asks for a tip's text: fill szText, or point lpszText to a text that outlives the call.
struct TOOLTIPTEXT {
    NMHDR hdr; // idFrom: the tool
    const char* lpszText = nullptr;
    char szText[256] = {};
    HINSTANCE hinst = nullptr;
    UINT uFlags = 0;
    LPARAM lParam = 0;
};

class CToolTipCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CToolTipCtrl)

    using CWnd::Create;
    BOOL Create(CWnd* owner, DWORD style = 0);

    // Without a rectangle the whole window is the tool.
    BOOL AddTool(CWnd* window, const char* text = LPSTR_TEXTCALLBACK, const RECT* rect = nullptr, UINT_PTR id = 0);
    void DelTool(CWnd* window, UINT_PTR id = 0);
    void UpdateTipText(const char* text, CWnd* window, UINT_PTR id = 0);
    int GetToolCount() const { return static_cast<int>(::SendMessage(m_hWnd, TTM_GETTOOLCOUNT)); }
    void RelayEvent(MSG* message) { SendMessage(TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(message)); }
    void Activate(BOOL active) { SendMessage(TTM_ACTIVATE, static_cast<WPARAM>(active)); }
    void Pop() { SendMessage(TTM_POP); }
    void Update() { SendMessage(TTM_UPDATE); }
    void SetDelayTime(UINT milliseconds) { SetDelayTime(TTDT_AUTOMATIC, static_cast<int>(milliseconds)); }
    void SetDelayTime(DWORD which, int milliseconds) { SendMessage(TTM_SETDELAYTIME, which, milliseconds); }
    // Allows line breaks; -1: one line.
    int SetMaxTipWidth(int width) { return static_cast<int>(SendMessage(TTM_SETMAXTIPWIDTH, 0, width)); }
};

// The tip of all windows that asked for it with EnableToolTips; it asks their OnToolHitTest. There, or when its text is
// wanted, a window may set a width for its own tips.
CToolTipCtrl* GetThreadToolTip();
