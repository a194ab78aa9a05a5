#pragma once

#include "panes/tick/quotes/QuoteSheetWnd.h"
#include "panes/tick/tables/BrokerData.h"

#include <array>

// A quarter of the integrated information that shows fields of the quote.
class CPaneChildWnd : public CQuoteSheetWnd {
public:
    DECLARE_DYNAMIC(CPaneChildWnd)

protected:
    bool IsSupported(CStockKey&) override { return true; } // the window around it answers for that
};

// The five best orders of one side.
class CPaneBABaseWnd : public CPaneChildWnd {
protected:
    explicit CPaneBABaseWnd(BookSide side)
        : m_side(side)
    {
    }

    void LayOut(CellSheet& sheet, CStockKey& key) override;

private:
    BookSide m_side;
};

class CPaneAskWnd : public CPaneBABaseWnd {
public:
    DECLARE_DYNCREATE(CPaneAskWnd)

    CPaneAskWnd()
        : CPaneBABaseWnd(AskSide)
    {
    }
};

class CPaneBidWnd : public CPaneBABaseWnd {
public:
    DECLARE_DYNCREATE(CPaneBidWnd)

    CPaneBidWnd()
        : CPaneBABaseWnd(BidSide)
    {
    }
};

// Six figures below one another.
class CPaneInfoWnd : public CPaneChildWnd {
protected:
    using Fields = std::array<int, 6>;

    void LoadRows(CStockKey& key, Start start) override;
    void PlaceRows(CellSheet& sheet, CStockKey& key, const Fields& fields, int left, int right) const;
};

// The last trade.
class CLeftInfoWnd : public CPaneInfoWnd {
public:
    DECLARE_DYNCREATE(CLeftInfoWnd)

protected:
    void LayOut(CellSheet& sheet, CStockKey& key) override;
};

// The day so far.
class CRightInfoWnd : public CPaneInfoWnd {
public:
    DECLARE_DYNCREATE(CRightInfoWnd)

protected:
    void LayOut(CellSheet& sheet, CStockKey& key) override;
};
