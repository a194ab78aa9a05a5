#pragma once

#include "platform/win/wnd.h"

#include <vector>

// Windows whose monitor has gone move to another one, and back when it returns, but only if they still are where they
// were put: some window managers do the same, and the user may have arranged them anew.
class DisplacedWindows {
public:
    static DisplacedWindows& Get();

    void OnScreensChanged();

private:
    struct Place {
        HWND window;
        CRect rect;
        WINDOWPLACEMENT placement;
        CRect refuge; // null: the window manager has not brought it there yet

        bool WasMovedTo(const CRect& rect) const; // from its refuge
        bool WasMaximised() const { return placement.showCmd == SW_SHOWMAXIMIZED; }
    };

    static std::vector<Place> ListPlaces();
    void OnSettled();
    void ReturnHome();
    void BringIntoSight();
    void Return(const Place& place);
    static void SendHome(const Place& place);
    bool Maximise();

    std::vector<Place> m_before; // as the first of several changes found them
    std::vector<Place> m_displaced;
    std::vector<Place> m_toMaximise;
    int m_looks = 0;
    UINT_PTR m_settling = 0;
};
