#pragma once

#include "panes/tick/BestQuoteChanges.h"
#include "panes/tick/InOutVolumes.h"
#include "panes/tick/quotes/QuotePlan.h"
#include "panes/tick/quotes/QuoteSheetWnd.h"
#include "ui/table/DepthLadder.h"

class QuoteCells;

// The quote panel: the day's figures, the inner and outer volume, and the book or the breadth of an index.
class CTickQuoteWnd : public CQuoteSheetWnd {
public:
    DECLARE_DYNCREATE(CTickQuoteWnd)

    void OnColorChange() override;

protected:
    virtual QuoteForm GetForm(const CStockKey& key) const { return QuoteForm::Full; }

    bool IsSupported(CStockKey&) override { return true; } // it also stands beside the tabs
    bool PassesSymbolOn() const override { return true; }
    bool CreateControls() override;
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void LayOut(CellSheet& sheet, CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;

private:
    void ReadTrades(CStockKey& key);
    void ChooseForm(CStockKey& key);
    int FindAir(CStockKey& key);
    int PlaceParts(CellSheet& sheet, CStockKey& key); // their bottom
    int PlaceFields(CellSheet& sheet, const QuoteCells& cells, const std::vector<int>& fields, int top) const;
    bool ExcludesWarrants() const;
    void LoadButtonPictures();
    void OnMarketMode(UINT id);

    QuotePlan m_plan;
    MinuteBars m_minutes;
    BestQuoteChanges m_changes;
    DepthLadder m_ladder { DepthLadder::BarsAndChanges };
    int m_air = 0; // between the lines, where there is room
    bool m_hasLines = false; // one field below the other
    bool m_isCramped = false; // even so figures are cut
    CRect m_buttonRow; // empty: none
    CQOTwoStateBtn m_overallButton, m_noWarrantButton;

    DECLARE_MESSAGE_MAP()
};
