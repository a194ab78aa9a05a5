#pragma once

#include "platform/backend/surface.h"
#include "platform/text/string.h"

#include <functional>
#include <memory>

// An icon in the desktop's notification area. Implemented in qt/.
class TrayIconBackend {
public:
    virtual ~TrayIconBackend() = default;

    virtual void SetIcon(const Surface& icon) = 0;
    virtual void SetToolTip(const CString& text) = 0;
    virtual void SetVisible(bool visible) = 0;
    // `kind`: 0 none, 1 information, 2 warning, 3 error.
    virtual void ShowBalloon(const CString& title, const CString& text, int kind, int milliseconds) = 0;
    virtual CRect GetRect() const = 0; // on the screen; empty when the desktop doesn't tell
};

// Reports what the user does as mouse messages (WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_RBUTTONUP ...), a click on a balloon
// as TrayBalloonClicked; call back only to post. Null where the desktop has no such area.
constexpr UINT TrayBalloonClicked = 0x405;
std::unique_ptr<TrayIconBackend> CreateTrayIconBackend(std::function<void(UINT mouseMessage)> report);
