#pragma once

#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/controls/ToolTip.h"
#include "ui/grid/TitleQuote.h"

class CFontRef;
class CPaneWnd;
class CTickModeData;

// The title of a tick page: a badge for halts and auctions, the name, the mark of alerts and the last trade.
class CTickInfoBar {
public:
    bool Create(CPaneWnd& page);
    void OnDestroy() { WithdrawAlertMark(); }

    static int GetLineHeight(CDC& dc, const CTickModeData& settings);
    void SetSymbol(const CTickModeData& settings, CStockKey* key);
    bool UpdateQuote(CStockKey& key); // true: it reads otherwise now
    bool NeedsLayout() const { return m_needsLayout; } // the badge has come or gone
    void Layout(CDC& dc, const CTickModeData& settings, const CRect& place);
    void DrawInfoBar(CDC& dc, const CTickModeData& settings, const CColorSet& colors) const;

    CRect GetFieldsRect() const { return { m_fieldsLeft, m_titleRect.top, m_titleRect.right, m_titleRect.bottom }; }
    const CRect& GetNameRect() const { return m_nameRect; }

    void TrackHover(std::optional<CPoint> point);
    void OnLButtonDown(CPoint point) const;

private:
    void PlaceAlertMark(CFontRef& font, const CRect& place);
    void WithdrawAlertMark();

    CPaneWnd* m_page = nullptr;
    CQOToolTip m_toolTip;
    CString m_symbol, m_title;
    std::optional<TitleQuote> m_quote; // none without a symbol
    CRect m_titleRect, m_iconRect, m_nameRect;
    SymbolAlertMark m_alert;
    int m_fieldsLeft = 0;
    bool m_isNameHot = false;
    bool m_needsLayout = false;
};
