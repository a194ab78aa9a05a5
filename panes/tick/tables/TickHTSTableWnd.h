/*
 * Declares a block trade list that can give way to a quote view. It names the sets of trades and
 * orders whichever view is on, so the choice of view does not change what GetSets returns.
 */
#pragma once

#include "panes/tick/tables/TickTSWnd.h"

// The block trades of one symbol, or their quotes.
class CTickHTSTableWnd : public CTickTSWnd {
public:
    DECLARE_DYNCREATE(CTickHTSTableWnd)

    void OnColorChange() override;

protected:
    int GetTickKind(CStockKey&) const override { return market::SetBlockTrades; }
    std::vector<int> GetSets(CStockKey&) override { return { market::SetBlockTrades, market::SetBlockOrders }; }
    Looks GetLooks(CStockKey&) override { return { .hasOrderButton = true }; }
    int FindRowOfTick(CStockKey& key, int tickIndex) override;
    CRect GetTableRect() const override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void ArrangeAround(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    Notice GetNotice(CStockKey& key) override;
    bool CreateControls() override;

private:
    // The area below the buttons, for both views; GetTableRect returns the same while the list is
    // shown and is empty otherwise.
    CRect GetViewRect() const;
    void DrawQuoteView(CDC* dc, CStockKey& key, CRect area) const;
    void LoadButtonPictures();
    void OnSelectView(UINT id);

    // The window opens with the quotes.
    bool m_showsList = false;
    CQOTwoStateBtn m_quoteButton, m_listButton;

    DECLARE_MESSAGE_MAP()
};
