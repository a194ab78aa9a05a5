/*
 * Gives each color role a value from one of three palettes, chosen by the window concerned. Frames
 * register their scheme in a map of their thread, and a lookup climbs from a window through
 * parents and owners to the nearest registered one. If there is none, the scheme last set for a
 * window that is no child applies. Painting code asks by role alone, since the color table takes
 * the window being painted as its starting point.
 */
#include "platform/win/scheme.h"

#include "platform/win/adapt.h"
#include "platform/win/painted.h"
#include "platform/win/record.h"

#include <map>

namespace {

struct Palette {
    COLORREF surface;
    COLORREF caption;
    COLORREF popup;
    COLORREF field;
    COLORREF hot;
    COLORREF pressed;
    COLORREF checked;
    COLORREF hairline;
    COLORREF border;
    COLORREF text;
    COLORREF dimText;
    COLORREF disabledText;
    COLORREF accent;
};

// Indexed by ColorScheme, so the rows must stay in the order of that enum: Dark, Blue, Light.
constexpr Palette Palettes[] = {
    { RGB(24, 26, 31), RGB(34, 37, 44), RGB(34, 37, 44), RGB(14, 16, 20), RGB(52, 57, 68), RGB(66, 72, 86),
        RGB(34, 60, 100), RGB(50, 54, 63), RGB(70, 76, 88), RGB(228, 232, 238), RGB(158, 166, 179), RGB(104, 111, 124),
        theme::AccentOnDark },
    { RGB(231, 241, 251), RGB(214, 229, 245), RGB(245, 249, 254), theme::Field, RGB(207, 224, 243), RGB(188, 211, 238),
        RGB(192, 216, 248), RGB(192, 210, 231), RGB(160, 183, 210), RGB(20, 32, 50), RGB(78, 96, 120),
        RGB(138, 154, 175), theme::Accent },
    { theme::Face, RGB(233, 236, 240), theme::Field, theme::Field, RGB(228, 232, 238), RGB(212, 218, 227),
        theme::HotFill, theme::LightBorder, theme::Border, RGB(24, 30, 40), theme::DimText, theme::DisabledText,
        theme::Accent },
};

// Of this thread's windows: the splash paints on its own while the frames are made.
thread_local std::map<HWND, ColorScheme> theFrameSchemes;
thread_local std::optional<ColorScheme> theLastScheme; // for windows without a frame, such as the sign-in

std::optional<ColorScheme> FindScheme(HWND handle)
{
    // What is kept while nothing is drawn is adapted when it is used.
    auto* window = FindRecord(handle);
    // An unknown handle gives no scheme at all, not the last one, so that each caller can apply
    // its own default.
    if (!window)
        return {};
    auto& schemes = theFrameSchemes; // each look at a variable of the thread is a call
    // The owner counts only where there is no parent. A dialog owned by a pane thus goes on to the
    // pane and from there up to its frame.
    for (; window; window = window->parent ? window->parent : FindRecord(window->owner)) {
        if (auto found = schemes.find(window->handle); found != schemes.end())
            return found->second;
    }
    return theLastScheme;
}

}

COLORREF GetSchemeColor(ColorScheme scheme, int index)
{
    auto& palette = Palettes[static_cast<std::size_t>(scheme)];
    switch (index) {
    case xtpColorWindow:
        return palette.field;
    case xtpColorBar:
        return palette.popup;
    case xtpColorCaption:
    case xtpColorListStrip:
        return palette.caption;
    case xtpColorHot:
        return palette.hot;
    case xtpColorPressed:
        return palette.pressed;
    case xtpColorCheckedFill:
        return palette.checked;
    case xtpColorAccent:
        return palette.accent;
    case xtpColorSeparator:
    case xtpColorLightFrame:
        return palette.hairline;
    case xtpColorShadow:
    case xtpColorDarkEdge:
    case xtpColorGripDot:
    case xtpColorPopupBorder:
    case xtpColorEditBorder:
    case xtpColorFloatingFrame:
        return palette.border;
    case xtpColorText:
    case xtpColorPopupText:
    case xtpColorHotText:
    case xtpColorBarText:
    case xtpColorPressedText:
        return palette.text;
    case xtpColorDimText:
        return palette.dimText;
    case xtpColorDisabledText:
    case xtpColorDisabledControlText:
        return palette.disabledText;
    // Roles without a case, such as xtpColorFace and xtpColorSite, and unknown numbers get the
    // surface color.
    default:
        return palette.surface;
    }
}

void SetWindowScheme(CWnd& frame, ColorScheme scheme)
{
    // Entries of destroyed windows are dropped here, or the map would keep them for good.
    std::erase_if(theFrameSchemes, [](auto& entry) { return !IsWindow(entry.first); });
    if (!(frame.GetStyle() & WS_CHILD))
        theLastScheme = scheme;
    // An existing entry is left as it was, so the old scheme can be compared below; setting the
    // same scheme again repaints nothing.
    auto [entry, isNew] = theFrameSchemes.try_emplace(frame.m_hWnd, scheme);
    // Windows without a frame follow the last one, and a dialog may belong to another dialog.
    if ((isNew || std::exchange(entry->second, scheme) != scheme) && !(frame.GetStyle() & WS_CHILD))
        RepaintAllWindows();
}

ColorScheme GetWindowScheme(HWND window)
{
    return FindScheme(window).value_or(ColorScheme::Light);
}

bool theme::FollowsFrame(HWND handle)
{
    auto* window = FindRecord(handle);
    while (window && window->parent && !(window->exStyle & WS_EX_FOLLOWSFRAME))
        window = window->parent;
    // The climb ends at a flagged window or at the topmost parent; owners are not followed. So a
    // dialog without a scheme of its own gives true, and an unflagged control in a registered
    // frame gives false.
    return window && (window->exStyle & WS_EX_FOLLOWSFRAME || !theFrameSchemes.contains(window->handle));
}

bool theme::HasDarkScheme(HWND window)
{
    return GetWindowScheme(window) == ColorScheme::Dark;
}

COLORREF CXTPColorTable::Get(int index) const
{
    return GetSchemeColor(FindScheme(GetPaintedWindow()).value_or(m_scheme), index);
}
