#pragma once

#include "panes/tick/TickChildWnd.h"

struct CreditRating {
    int date = 0;
    std::vector<CString> texts;
};

// The indexes of those with the latest date, in order.
std::vector<std::size_t> FindLatestRatings(const std::vector<CreditRating>& ratings);

// One line with a symbol's latest credit rating; several of the same day take turns.
class CTickCreditRateWnd : public CTickNoToolChildWnd {
public:
    DECLARE_DYNCREATE(CTickCreditRateWnd)

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override { LoadRatings(); }
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override;
    void OnCycleTimer() override;
    void OnDraw(CDC* dc) override;

private:
    void LoadRatings();

    std::vector<CreditRating> m_ratings;
    std::vector<std::size_t> m_latest;
    std::size_t m_turn = 0;
};
