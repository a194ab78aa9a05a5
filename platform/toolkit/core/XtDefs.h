#pragma once

#include "platform/afx.h"

// Messages, records and numbers that the parts of the toolkit and their users share.

class CXTPCommandBar;
class CXTPCommandBars;
class CXTPControl;
class CXTPControlComboBox;
class CXTPControlPopup;
class CXTPDockingPane;
class CXTPImageManager;
class CXTPPaintManager;
class CXTPPopupBar;
class CXTPToolBar;

// Null for no window.
inline HWND HandleOf(const CWnd* window)
{
    return window ? window->GetSafeHwnd() : nullptr;
}

// ---- Messages ---------------------------------------------------------------------------------------------------

// To the notify window of a menu list box: item index, control id.
constexpr UINT WM_XTP_MENULISTBOX = WM_USER + 0x233B;
constexpr UINT WM_XTP_TRAYICON = WM_USER + 0x233D;
// To the owner of a notice pop-up: 1 = item clicked / item, 2 = state changed / pop-up.
constexpr UINT WM_XTP_NOTICE = WM_USER + 0x234D;
constexpr UINT WM_XTP_SHORTCUTBAR = WM_USER + 0x23E7;
constexpr UINT WM_XTP_TASKPANEL = WM_USER + 0x23EC;
// To the bars' site before a pop-up opens; both parameters are the pop-up bar.
constexpr UINT WM_XTP_POPUPOPENING = WM_USER + 0x245B;
// To the bars' site: lParam is an XTPCREATECONTROL. A control left in it is used and belongs to the bar.
constexpr UINT WM_XTP_CREATECONTROL = WM_USER + 0x245E;
constexpr UINT WM_XTP_CONTROLCREATED = WM_USER + 0x245F; // lParam: the control
// To the panes' site: 1 = about to show / pane, 4 = action / XTPDOCKINGPANEACTION. Answer 1: handled.
constexpr UINT WM_XTP_DOCKINGPANE = WM_USER + 0x26AD;

// WM_NOTIFY code: a control was executed. A non-zero answer keeps back the WM_COMMAND that follows.
constexpr UINT XTP_NOTIFY_EXECUTE = 100;

struct NMXTPCONTROL {
    NMHDR hdr; // idFrom: the control's id
    CXTPControl* control = nullptr;
};

enum XTPButtonStyle {
    xtpButtonAutomatic, // an icon on tool bars, both in menus
    xtpButtonCaption,
    xtpButtonIcon,
    xtpButtonIconAndCaption,
};

struct XTPCREATECONTROL {
    UINT id = 0;
    CString caption;
    BOOL isForToolBar = FALSE;
    CXTPCommandBar* bar = nullptr;
    XTPButtonStyle style = xtpButtonAutomatic;
    CXTPControl* control = nullptr; // out
};

struct XTPDOCKINGPANEACTION {
    int action = 0;
    BOOL isCancelled = FALSE;
    CXTPDockingPane* pane = nullptr;
    int reserved[2] = {};
};

// ---- Numbers ----------------------------------------------------------------------------------------------------

enum XTPControlType {
    xtpControlNone,
    xtpControlButton,
    xtpControlPopup,
    xtpControlSplitButton,
    xtpControlComboBox,
    xtpControlEdit,
    xtpControlStatic,
    xtpControlCustom,
    xtpControlGallery,
};

enum XTPBarType {
    xtpBarTypeNormal = 1,
    xtpBarTypePopup = 2,
    xtpBarTypeOther = 3,
};

enum XTPBarPosition {
    xtpBarTop,
    xtpBarBottom,
    xtpBarLeft,
    xtpBarRight,
    xtpBarFloating,
    xtpBarPopup,
};

// Why a control does not show.
constexpr DWORD xtpHideByUser = 1;
constexpr DWORD xtpHideNoRoom = 2; // it stands in the overflow pop-up instead
constexpr DWORD xtpHideVertical = 4;
constexpr DWORD xtpHideByProgram = 8;

// How a bar is laid out: OnCalcDynamicSize.
constexpr DWORD xtpLayoutVertical = 0x10;

constexpr DWORD xtpControlManualUpdate = 1; // no update handler is asked
constexpr DWORD xtpControlRightAlign = 2;
constexpr DWORD xtpControlStretched = 4; // takes the room that is left in its bar

constexpr DWORD xtpDockStretched = 0x20; // has its row for itself
constexpr DWORD xtpDockHideWrap = 0x40; // what does not fit goes to the overflow pop-up instead of a second row

// What a key hook did with a key.
constexpr int xtpKeyIgnored = 0;
constexpr int xtpKeyTaken = 1;
constexpr int xtpKeyForWindow = 2; // for the focused window, past all other hooks

enum XTPSpecialKey { xtpKeyUp, xtpKeyDown, xtpKeyLeft, xtpKeyRight, xtpKeyEscape, xtpKeyReturn };

// Controls that a bar has by itself.
constexpr UINT XTP_ID_OVERFLOW = 9400;
constexpr UINT XTP_ID_BAROPTIONS = 9401;

// ---- Mix-ins ----------------------------------------------------------------------------------------------------

// Takes a share of a site's client area, in the order of registration: docked bars, then docking panes, then the
// client.
class CXTPSiteLayout {
public:
    virtual ~CXTPSiteLayout() = default;
    // Places its windows along the edges of `rest` and leaves what remains.
    virtual void OnSiteLayout(CRect& rest) = 0;
};
