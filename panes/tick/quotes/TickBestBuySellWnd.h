#pragma once

#include "panes/tick/BestQuoteChanges.h"
#include "panes/tick/quotes/QuoteSheetWnd.h"
#include "ui/table/DepthLadder.h"

// The five best bids and asks side by side.
class CTickBestBuySellWnd : public CQuoteSheetWnd {
public:
    DECLARE_DYNCREATE(CTickBestBuySellWnd)

protected:
    bool NeedsLiveData() const override { return true; }
    void LoadRows(CStockKey& key, Start start) override;
    void LayOut(CellSheet& sheet, CStockKey& key) override;

private:
    DepthLadder m_ladder;
};

// Ten levels where the user has the right to them, in one column or in two; a button turns the one into the other.
class CTickBestBuySellExWnd : public CTickBestBuySellWnd {
public:
    DECLARE_DYNCREATE(CTickBestBuySellExWnd)

protected:
    virtual int GetRowCount(CStockKey& key) const; // 0: it can be neither turned nor scrolled
    virtual void PlaceRows(CellSheet& sheet, CStockKey& key, int top);

    bool IsVertical() const;
    bool CreateControls() override;
    CRect GetSheetRect() const override;
    void Arrange(CStockKey& key) override;
    void LayOut(CellSheet& sheet, CStockKey& key) override;

private:
    CRect GetBodyRect() const;
    void OnTurn();

    CQOTwoStateBtn m_turnButton;

    DECLARE_MESSAGE_MAP()
};

// The tab of the best bids and asks: five levels with their changes, as a ladder or as a table.
class CTickBestBuySellExWnd2 : public CTickBestBuySellExWnd {
public:
    DECLARE_DYNCREATE(CTickBestBuySellExWnd2)

protected:
    int GetRowCount(CStockKey& key) const override;
    void PlaceRows(CellSheet& sheet, CStockKey& key, int top) override;
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;

private:
    BestQuoteChanges m_changes;
    DepthLadder m_table;
    int m_volumeWidth = 0; // of the ladder; it only grows
};
