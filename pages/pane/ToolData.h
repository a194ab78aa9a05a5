#pragma once

#include "platform/afx.h"

#include <array>

struct ToolPoint {
    int Date = 0;
    int Time = 0;
    double Value = 0;
    int BarIndex = 0; // -1: to be found by date and time
    bool operator==(const ToolPoint&) const = default;
};

// One figure that the user has placed on a chart.
struct ToolData {
    static constexpr COLORREF NoColor = 0xFFFFFFFF;
    static constexpr int LongestText = 512; // in characters

    int Type = 0;
    CString Key; // of its area
    int Frequency = 0;
    bool AllAreas = false; // it depends on time alone
    std::array<ToolPoint, 3> Points;
    int Restoration = -1; // of the prices that it was drawn on, in millionths; -1: of plain ones, or not known

    // Of a comment
    int TextFlags = -1; // 1 bold, 2 italic, 4 underlined
    int TextAlign = -1; // 1 centred, 2 right
    COLORREF TextColor = 255;
    CString Text;
    int FontSize = 12;

    // Of all other figures
    int PenStyle = 0;
    int PenWidth = 1;
    COLORREF FillColor = NoColor;
    COLORREF LineColor = NoColor;

    bool operator==(const ToolData&) const = default;
};

// The text that a page stores. What is missing or malformed keeps its default.
ToolData ParseToolRecord(const CString& text);
CString FormatToolRecord(const ToolData& record);
