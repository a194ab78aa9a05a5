/*
 * Joins a scrolling marquee with the interface through which the pane drives its views. The pane
 * creates it, lays it out and hides it through that interface, while the marquee base asks back
 * for items and fonts and reports clicks. The destructor destroys the window itself, while the
 * members and overrides of this class still exist.
 */
#pragma once

#include "alerts/monitor/MonitorView.h"
#include "alerts/monitor/trades/MatchSource.h"
#include "ui/ticker/Marquee.h"

// The latest trade of each symbol as a ticker. A click on a name leads to the symbol.
class CMarqueeMatch : public CMarquee, public IWVRTMonitortUI {
public:
    DECLARE_DYNAMIC(CMarqueeMatch)

    ~CMarqueeMatch() override { DestroyWindow(); }

    bool Create(RIRPaneWnd& pane) override;
    void Layout(const CRect& client, const CRect& title) override;
    void ApplyFieldSettings() override;
    void OnColorChange() override { Invalidate(); }
    void DrawTitle(CDC& dc, const CRect& title, CFontRef& font) override { }
    void SetSpeed(int level) override { CMarquee::SetSpeed(level); }
    void SetHold(bool isHeld) override { CMarquee::SetHold(isHeld); }
    void SetShown(bool isShown) override { Suspend(!isShown); }
    std::vector<CString> GetSymbols() const override { return m_trades.GetSymbols(); }
    // Copies the trades, oldest first, and leaves the buffer as it is. That is the order
    // ShowTrades expects, so the trades can be handed from one view to another.
    std::vector<MatchGridItem> TakeTrades() override { return m_trades.GetTrades(); }
    void ShowTrades(const std::vector<MatchGridItem>& trades) override;

private:
    std::unique_ptr<CMarqueeItem> TakeNextItem() override;
    MarqueeFonts GetFonts() const override;
    void OnBackgroundMenu(CPoint screen) override;
    bool OnItemPressed(const CMarqueeItem& item, int part, bool isDoubleClick) override;
    bool OnItemMenu(const CMarqueeItem& item, int part, CPoint screen) override;

    RIRPaneWnd* m_pane = nullptr;
    CMarqMatchNoiftyBuffer2 m_trades;
    std::optional<MatchSource> m_source; // ends before the buffer that it fills
};
