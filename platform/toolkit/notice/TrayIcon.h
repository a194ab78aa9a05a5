#pragma once

#include "platform/backend/tray.h"
#include "platform/toolkit/core/XtDefs.h"

class CXTPPopupControl;

constexpr int NIIF_NONE = 0;
constexpr int NIIF_INFO = 1;
constexpr int NIIF_WARNING = 2;
constexpr int NIIF_ERROR = 3;
constexpr UINT NIN_BALLOONUSERCLICK = TrayBalloonClicked;

// An icon in the notification area. Its owner gets WM_XTP_TRAYICON with the mouse message. Where the desktop has no
// such area everything succeeds unseen, and balloons become notices in the corner of the screen.
class CXTTrayIcon : public CWnd {
public:
    DECLARE_DYNCREATE(CXTTrayIcon)

    CXTTrayIcon();
    ~CXTTrayIcon() override;

    using CWnd::Create;
    // Right clicks show the first pop-up of the menu, double clicks send the command; 0: neither.
    BOOL Create(
        const CString& tip, CWnd* owner, HICON icon, UINT menuId = 0, UINT defaultCommand = 0, BOOL isHidden = FALSE);

    BOOL ShowIcon();
    BOOL HideIcon();
    bool IsInArea() const { return m_backend && m_isVisible; }
    BOOL SetIcon(HICON icon);
    BOOL SetTooltipText(const CString& text);
    // FALSE when the desktop doesn't tell; then it is a place in the lower right corner of the screen.
    BOOL GetIconRect(CRect& onScreen) const;

    void SetAnimateIcons(std::vector<HICON> icons) { m_frames = std::move(icons); }
    BOOL StartAnimation(UINT delayMs);
    BOOL StopAnimation(); // back to the icon
    // An empty text takes the last one away.
    BOOL ShowBalloonTip(const CString& text, const CString& title = "", int kind = NIIF_NONE, UINT seconds = 10);

protected:
    // lParam: the mouse message.
    virtual LRESULT OnTrayNotification(WPARAM wParam, LPARAM lParam);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    void Draw(HICON icon);

    std::unique_ptr<TrayIconBackend> m_backend;
    std::unique_ptr<CXTPPopupControl> m_notice;
    HWND m_ownerWindow = nullptr;
    HICON m_icon = nullptr;
    std::vector<HICON> m_frames;
    std::size_t m_frame = 0;
    UINT m_menuId = 0;
    UINT m_defaultCommand = 0;
    BOOL m_isVisible = FALSE;
};
