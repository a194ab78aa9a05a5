#pragma once

#include "ui/ticker/Marquee.h"

class CSignalPaneWnd;
class CSignalUIDataManager;

// The newest signals of all alerts as a ticker. A click on a name leads to the symbol.
class CMarqSignal : public CMarquee {
public:
    DECLARE_DYNAMIC(CMarqSignal)

    CMarqSignal(CSignalPaneWnd& pane, CSignalUIDataManager& data)
        : m_pane(pane)
        , m_data(data)
    {
    }

    void ReadNewSignals(); // the first ones take the place of the word that there are none

private:
    std::unique_ptr<CMarqueeItem> TakeNextItem() override;
    MarqueeFonts GetFonts() const override;
    void OnBackgroundMenu(CPoint screen) override;
    bool OnItemPressed(const CMarqueeItem& item, int part, bool isDoubleClick) override;
    bool OnItemMenu(const CMarqueeItem& item, int part, CPoint screen) override;

    CSignalPaneWnd& m_pane;
    CSignalUIDataManager& m_data;
    bool m_isWaiting = false;
};
