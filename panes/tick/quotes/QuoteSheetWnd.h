#pragma once

#include "panes/tick/tables/TickRowsWnd.h"
#include "ui/table/CellSheet.h"

// A tick child that shows fields of the quote. Its kind lays them out; it repaints the cells that a change has touched,
// and hands a price that is double-clicked to the order ticket.
class CQuoteSheetWnd : public CTickRowsWnd {
public:
    DECLARE_DYNAMIC(CQuoteSheetWnd)

    void OnFontChange() override { Restart(Start::Corrected); }
    void OnColorChange() override;
    int HitTestCell(CPoint point) const; // its field; 0: none

protected:
    CQuoteSheetWnd();

    // Reads the quote, and changes nothing but widths that it keeps.
    virtual void LayOut(CellSheet& sheet, CStockKey& key) = 0;
    bool CutsText() const { return m_sheet && m_sheet->HasCutText(); }
    virtual CRect GetSheetRect() const { return GetInnerRect(); }
    virtual bool CanFillTradePane(int field, bool onlyAsks) const { return true; }
    virtual bool PassesSymbolOn() const { return false; } // to the panes that follow its own, with the price

    void LoadRows(CStockKey& key, Start start) override { }
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;

    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

private:
    std::unique_ptr<CellSheet> MakeSheet(CStockKey& key);
    bool FillOrder(int field, bool onlyAsks);
    bool OnPriceClick(CPoint point, bool onlyAsks);
    std::pair<CString, int> NameCellAt(CPoint point) const; // its symbol and field

    std::unique_ptr<CellSheet> m_sheet;
    std::pair<CString, int> m_pressed; // a double click is for it alone: the page may have turned to another symbol

    DECLARE_MESSAGE_MAP()
};

// Writes a line into the program's log when its scope lasts too long and the performance is being logged.
class SlowStep {
public:
    SlowStep(const CStockKey& key, const char* format); // takes the symbol and the milliseconds
    ~SlowStep();
    SlowStep(const SlowStep&) = delete;
    SlowStep& operator=(const SlowStep&) = delete;

private:
    const CStockKey& m_key;
    const char* m_format;
    std::optional<std::int64_t> m_start;
};
