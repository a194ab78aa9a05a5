/*
 * Keeps a laid-out sheet of quote cells for a tick child and uses it for drawing, hit tests and
 * filling orders. Arrange and TakeChange both build a new sheet through MakeSheet, which calls the
 * LayOut of the derived class; a change then repaints the cells that differ from the old sheet.
 * Drawing needs a sheet, so one of the two must come first. SlowStep times a scope for the log.
 */
#include "panes/tick/quotes/QuoteSheetWnd.h"

#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT SheetScrollBarId = 7600;
constexpr int SlowStepMs = 10;

}

IMPLEMENT_DYNAMIC(CQuoteSheetWnd, CTickRowsWnd)

BEGIN_MESSAGE_MAP(CQuoteSheetWnd, CTickRowsWnd)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

CQuoteSheetWnd::CQuoteSheetWnd()
    : CTickRowsWnd(SheetScrollBarId, RowView::Fixed)
{
}

std::unique_ptr<CellSheet> CQuoteSheetWnd::MakeSheet(CStockKey& key)
{
    auto sheet = std::make_unique<CellSheet>(GetMetrics(), GetSheetRect());
    LayOut(*sheet, key);
    return sheet;
}

void CQuoteSheetWnd::Arrange(CStockKey& key)
{
    m_sheet = MakeSheet(key);
}

void CQuoteSheetWnd::TakeChange(CStockKey& key, const DataNotify&)
{
    // The new sheet is built before the old one is replaced, so CutsText still answers for the old
    // one during LayOut.
    auto before = std::exchange(m_sheet, MakeSheet(key));
    for (auto& rect : m_sheet->FindChanges(*before))
        Repaint(&rect);
}

void CQuoteSheetWnd::OnColorChange()
{
    // Derived classes read the color set while laying out, so new colors need new cells.
    CTickRowsWnd::OnColorChange();
    Rearrange();
}

void CQuoteSheetWnd::DrawContent(CDC* dc, CStockKey&)
{
    auto painter = GetPainter(dc);
    m_sheet->Draw(painter);
}

int CQuoteSheetWnd::HitTestCell(CPoint point) const
{
    return m_sheet && GetShownKey() ? m_sheet->FindField(point) : 0;
}

bool CQuoteSheetWnd::FillOrder(CStockKey& quote, int field, bool onlyAsks)
{
    if (field == 0 || !CanFillTradePane(field, onlyAsks))
        return false;
    // A pane with its own order form has the last word: the main frame is not tried even when that
    // form refuses.
    if (auto* host = dynamic_cast<IOrderFormHost*>(GetTickPane()))
        return host->FillOrderFromQuote(quote, field, onlyAsks);
    auto* frame = GetMainFrameOf(this);
    return frame && frame->FillTradePaneFromQuote(&quote, field, onlyAsks);
}

void CQuoteSheetWnd::OnLButtonDown(UINT flags, CPoint point)
{
    m_pressed.field = HitTestCell(point);
    m_pressed.quote = m_pressed.field ? GetStockKey()->fnDupCopy() : nullptr;
    CTickRowsWnd::OnLButtonDown(flags, point);
}

void CQuoteSheetWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    WindowGuard alive(this);
    auto quote = std::move(m_pressed.quote);
    // Filling an order may destroy this window, so alive is tested before any further member is
    // used.
    if (quote && FillOrder(*quote, m_pressed.field, false) && alive && PassesSymbolOn()) {
        CString symbol;
        quote->GetID(symbol);
        GetTickHost()->LinkSymbolToPage(symbol, false, true);
    }
    if (alive)
        CTickRowsWnd::OnLButtonDblClk(flags, point);
}

BOOL CQuoteSheetWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    int field = window == this ? HitTestCell(point) : 0;
    // On success the base class is skipped, so it cannot set another cursor.
    return (field && FillOrder(*GetStockKey(), field, true)) || CTickRowsWnd::OnSetCursor(window, hitTest, message);
}

SlowStep::SlowStep(const CStockKey& key, const char* format)
    : m_key(key)
    , m_format(format)
{
    if (AppValues().IsLogPerformance())
        m_start = GetSteadyTime();
}

SlowStep::~SlowStep()
{
    // The clock counts microseconds. 10,999 of them give 10 ms and no line; 11,000 give 11 and are
    // logged. With logging off there is no start and the result is 0.
    int elapsedMs = m_start ? static_cast<int>((GetSteadyTime() - *m_start) / 1000) : 0;
    if (elapsedMs <= SlowStepMs)
        return;
    CString symbol;
    m_key.GetID(symbol);
    WriteProgramLog(LogInformation, m_format, symbol.GetString(), elapsedMs);
}
