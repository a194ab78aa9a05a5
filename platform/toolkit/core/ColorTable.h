#pragma once

#include "platform/afx.h"

#include <array>

// The colours of bars, menus and panes by their role. Callers know the numbers.
enum XTPColor {
    xtpColorWindow = 5,
    xtpColorFace = 15,
    xtpColorShadow = 16,
    xtpColorDisabledText = 17,
    xtpColorText = 18,
    xtpColorLightEdge = 20,
    xtpColorDarkEdge = 21,
    xtpColorBar = 30, // also of pop-ups
    xtpColorGradientLight = 31,
    xtpColorGradientDark = 32,
    xtpColorHotTop = 33,
    xtpColorHotBottom = 34,
    xtpColorPressedTop = 35,
    xtpColorPressedBottom = 36,
    xtpColorHotBorder = 37,
    xtpColorGripDot = 38,
    xtpColorCheckedFill = 39,
    xtpColorDisabledControlText = 40,
    xtpColorIconColumn = 41,
    xtpColorSeparator = 42,
    xtpColorPopupBorder = 43,
    xtpColorPopupText = 44,
    xtpColorHotText = 45,
    xtpColorBarText = 46,
    xtpColorPressedText = 47,
    xtpColorEditBorder = 48,
    xtpColorSite = 49, // behind the bars
    xtpColorSiteDark = 50,
    xtpColorCaption = 51, // of floating bars and docking panes
    xtpColorCaptionDark = 52,
    xtpColorLightFrame = 53,
    xtpColorCaptionText = 54,
    xtpColorListStrip = 55, // under a list that can be made taller
    xtpColorFloatingFrame = 61,
    xtpColorCount = 64,
};

class CXTPColorTable {
public:
    CXTPColorTable() { LoadScheme("OFFICE2007BLUE.INI"); }

    // One of the built-in schemes; false for an unknown name.
    bool LoadScheme(std::string_view name);
    COLORREF Get(int index) const;
    void Set(int index, COLORREF colour);

private:
    std::array<COLORREF, xtpColorCount> m_colours {};
};

// A theme's colour that a program may replace.
class CXTPPaintManagerColor {
public:
    CXTPPaintManagerColor(COLORREF standard = 0)
        : m_standard(standard)
    {
    }
    operator COLORREF() const { return m_custom == CLR_DEFAULT ? m_standard : m_custom; }
    CXTPPaintManagerColor& operator=(COLORREF colour)
    {
        m_custom = colour;
        return *this;
    }
    void SetStandardValue(COLORREF colour) { m_standard = colour; }
    void SetDefaultValue() { m_custom = CLR_DEFAULT; }
    bool IsDefaultValue() const { return m_custom == CLR_DEFAULT; }

private:
    COLORREF m_standard;
    COLORREF m_custom = CLR_DEFAULT;
};
