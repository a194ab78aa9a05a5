#pragma once

#include "charts/engine/TABar.h"
#include "platform/afx.h"

#include <optional>
#include <vector>

class BarSeries;
class CColorSet;
class CFontRef;
class CStockKey;

// The line above a chart: state badge, symbol, frequency and the prices of one bar. What finds no room is left out, the
// least important first.
class TAInfoLine {
public:
    struct Content {
        CStockKey* key = nullptr;
        CString symbol;
        bool showsId = true;
        int frequency = 0;
        std::optional<TABar> bar;
        int previousClose = 0; // 0: none
        bool isNewest = false;
        CString volume; // with its unit
        bool hasAlertMark = false;
        std::optional<COLORREF> nameColor; // none: the symbol's own
        int roomBehindName = 0;

        void TellOf(const BarSeries& series, int bar); // -1: of none
    };
    struct Look {
        const CColorSet& colors;
        CFontRef& text;
        CFontRef& digits;
    };

    void Draw(CDC& dc, const CRect& line, const Content& content, const Look& look, bool isNameHot);
    void OnColorsChanged() { m_title = {}; }

    // As last drawn; empty where there was none.
    const CRect& GetNameRect() const { return m_name; }
    const CRect& GetBadgeRect() const { return m_badge; }
    const CRect& GetAlertRect() const { return m_alert; }

private:
    int DrawSymbol(CDC& dc, const CRect& line, const Content& content, const Look& look, bool isNameHot);

    CRect m_name;
    CRect m_badge;
    CRect m_alert;
    // Looking up a symbol's title and color takes longer than drawing the whole line.
    struct {
        CString symbol;
        bool showsId = false;
        int style = -1;
        CString text;
        COLORREF color = 0;
    } m_title;
};
