#pragma once

#include "panes/tick/tables/BookView.h"
#include "panes/tick/tables/OrderStatistics.h"
#include "panes/tick/tables/TickRowsWnd.h"

// The orders behind a symbol: its book, its dealers or brokers, or the day's statistics, by its kind.
class CTickBATableWnd : public CTickRowsWnd {
public:
    DECLARE_DYNCREATE(CTickBATableWnd)

    enum ButtonId : UINT {
        WithoutLimitsId = 1101,
        WithLimitsId,
        FirstSegmentId, // in the order of MarketSegment
        LastSegmentId = FirstSegmentId + 5,
    };

    CTickBATableWnd();
    bool IsSymbolSupported() override;
    void OnColorChange() override;

protected:
    virtual CellGrid BuildStatistics(CStockKey& key) const;
    virtual bool HasSegmentControls(CStockKey& key) const;

    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;
    Notice GetNotice(CStockKey& key) override;
    int GetPageStep() const override { return m_view.GetPageRows(); }
    bool CreateControls() override;

private:
    std::unique_ptr<BookView> MakeBookView(CStockKey& key) const;
    bool IsAlone() const; // no quote panel stands beside it
    int GetSegment(CStockKey& key) const;
    void ArrangeBook();
    void LayoutHeaderControls(CStockKey& key);
    void LoadButtonPictures();
    void OnLimitOption(UINT id);
    void OnSegmentCommand(UINT id);

    std::unique_ptr<BookView> m_book; // null: it shows statistics
    bool m_wasAlone = false;
    CellGrid m_statistics;
    CRect m_area, m_titleBand;
    CButton m_withoutLimitsButton, m_withLimitsButton;
    std::array<CQOTwoStateBtn, LastSegmentId - FirstSegmentId + 1> m_segmentButtons;

    DECLARE_MESSAGE_MAP()
};

// What each segment of a market has traded.
class CTickMatchStatisticsWnd : public CTickBATableWnd {
public:
    DECLARE_DYNCREATE(CTickMatchStatisticsWnd)

    bool IsSymbolSupported() override { return true; }

protected:
    CellGrid BuildStatistics(CStockKey& key) const override { return BuildTradeStatistics(key); }
    bool HasSegmentControls(CStockKey&) const override { return false; }
    Notice GetNotice(CStockKey& key) override;
};
