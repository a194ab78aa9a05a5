#pragma once

#include "platform/afx.h"

#include <array>

class CStockKey;

constexpr int ColorStyleCount = 6;

// Colors that code names; the others go by their number.
enum ColorId {
    ColorBackground = 0,
    ColorActiveBorder = 1,
    ColorInactiveBorder = 2,
    ColorFirstSyncBorder = 3, // + group
    ColorPaneBack = 20,
    ColorPlain = 21,
    ColorSymbolDefault = 25,
    ColorValue = 27,
    ColorUp = 28,
    ColorDown = 29,
    ColorTabSelected = 42,
    ColorTabText = 43,
    ColorHeadingBack = 50,
    ColorHeadingLight = 52,
    ColorVolume = 34,
    ColorUpperLimit = 347,
    ColorLowerLimit = 348,
    ColorHtmlStyle = 370,
    ColorPageTabSelected = 396,
    ColorPageTabText = 397,
};

// The colors of a main frame: one of six built-in styles, and the user's own for symbol names and fields.
class CColorSet {
public:
    CColorSet() { LoadBuiltInDefinitions(); }

    bool LoadColorSets(); // from the resource library
    bool LoadBuiltInDefinitions() { return LoadColorSets(); }
    // Loads style 0..5 (any other: 0) and both lists of the user.
    void ApplyStyle(int style);
    void SetStyle(int style) { m_style = style; } // only records the choice

    COLORREF GetColor(int id) const { return id >= 0 && id < ColorCount ? m_current[id] : 0; }
    COLORREF GetStyleColor(int id, int style) const; // style -1 = current; unknown id or style: 0
    int GetStyleColumn() const; // -1 = none loaded yet
    COLORREF GetLevelColor(int level) const;
    COLORREF GetSymbolPlainColor(const CString& symbol) const;
    int GetStyleBitmapId() const; // of the hand cursor
    int GetStyleIconBase() const; // of the tool cursors
    CString GetStyleName() const;
    CString GetHtmlStyle() const;

    // The report grids have a look of their own.
    void SetReportColoring(BOOL on) { m_isReport = on != 0; }
    void SetReportStyle(int style) { m_reportStyle = style; }

    // Comma-separated colors, six a row. A list that doesn't fit its rows is ignored.
    void ReloadList1(const CString& symbolColors); // one row a symbol kind
    void ReloadList2(const CString& fieldColors); // one row a quote field
    // Style -1: the current one.
    int GetSymbolRule(int row, int style = -1) const { return RuleAt(m_symbolColors, row, style); }
    int GetFieldRule(int row) const { return RuleAt(m_fieldColors, row, -1); }

    static constexpr int ColorCount = 619;

private:
    using Colors = std::array<COLORREF, ColorCount>;
    struct Style {
        CString name;
        CString shortName;
        CString html;
        Colors colors {};
    };

    int RuleAt(const std::vector<int>& list, int row, int style) const;

    std::shared_ptr<const std::vector<Style>> m_styles;
    Colors m_current {};
    int m_style = 0;
    int m_loadedStyle = -1;
    bool m_isReport = false;
    int m_reportStyle = 0;
    std::vector<int> m_symbolColors;
    std::vector<int> m_fieldColors;
};

// Rules of a field in the user's list: otherwise a color.
constexpr int ColorRuleDefault = -1;
constexpr int ColorRuleCompare = -2;
constexpr int ColorRuleCompareSwapped = -3; // up and down exchanged

// The category color of a symbol.
COLORREF GetSymbolColor(const CString& symbol, const CColorSet* set);
inline COLORREF GetSymbolColor(const CColorSet* set, const CString& symbol)
{
    return GetSymbolColor(symbol, set);
}
COLORREF GetSymbolColorOfStyle(const CString& symbol, const CColorSet* set, int style);
// By the day's change; also without a key.
COLORREF GetChangeColor(CStockKey* key, const CColorSet* set);
int GetFieldColorRule(int field, const CColorSet* set);
COLORREF GetFieldValueColor(const CColorSet* set, CStockKey* key, int field, int value, int* rule = nullptr);
// Against the reference price. Without `marksLimits` a price at a limit is only up or down.
COLORREF GetPriceColor(const CColorSet* set, CStockKey* key, int value, int field, BOOL marksLimits = TRUE);
// Up to that many colors for the pop-up that picks one.
void LoadSelectSymbolColorList(COLORREF* colors, int count);
