#pragma once

#include "trade/customers/ItemStore.h"
#include "ui/ticker/Marquee.h"

class IFillReportOwner;

// The newest orders and fills of the followed customers as a ticker.
class CMarqMatchReport : public CMarquee {
public:
    explicit CMarqMatchReport(const IFillReportOwner& owner)
        : m_owner(owner)
    {
    }

    void AddTradeMessages(const CMsgSymbol& message);
    void ClearReports();

private:
    std::unique_ptr<CMarqueeItem> TakeNextItem() override;
    MarqueeFonts GetFonts() const override;
    void OnBackgroundMenu(CPoint screen) override;

    const IFillReportOwner& m_owner;
    CMatchReportTickerLists m_reports;
};
