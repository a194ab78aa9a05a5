/*
 * Shows the best bids and asks in three windows built on one another. The first places one ladder;
 * the second adds ten levels that can be turned and scrolled; the third replaces those rows with
 * its own and marks changes. Arrange stores the row count in m_view, and the sheet's rectangle and
 * LayOut both go by that count, so it must be set before the base class builds the sheet. A count
 * of 0 falls back to the first window's layout.
 */
#include "panes/tick/quotes/TickBestBuySellWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/quotes/Ladders.h"
#include "panes/tick/quotes/QuoteCells.h"
#include "panes/tick/TickModeData.h"
#include "shell/IMainFrame.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr UINT TurnButtonId = 8987;
constexpr UINT ToHorizontalTextId = 43710, ToVerticalTextId = 43711;
constexpr int Vertical = 3, Horizontal = 4;
constexpr int TurnPicture = 0;

bool HasBook(const CStockKey& key)
{
    return IsTypeAmong(key.GetSymbolType(), TypeStock, TypeFutures, TypeOption, TypeGeneralStock);
}

}

// ---- Five levels --------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickBestBuySellWnd, CQuoteSheetWnd)

void CTickBestBuySellWnd::LoadRows(CStockKey&, Start)
{
    m_ladder = DepthLadder();
}

void CTickBestBuySellWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    // A general stock has as many levels as its key grants, and with just one the sheet stays
    // empty.
    int levels = key.GetSymbolType() == TypeGeneralStock ? GetDepthLevels(key) : DepthLevels;
    if (HasBook(key) && levels != 1)
        m_ladder.PlaceAlone(sheet, ReadDepth(key, levels), sheet.GetArea().top);
}

// ---- Ten levels ---------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickBestBuySellExWnd, CTickBestBuySellWnd)

BEGIN_MESSAGE_MAP(CTickBestBuySellExWnd, CTickBestBuySellWnd)
ON_COMMAND(TurnButtonId, OnTurn)
END_MESSAGE_MAP()

bool CTickBestBuySellExWnd::CreateControls()
{
    return CreateToolButton(m_turnButton, TurnButtonId, TurnPicture, ToHorizontalTextId);
}

bool CTickBestBuySellExWnd::IsVertical() const
{
    // Any stored value but Horizontal counts as vertical, so a setting that was never made is
    // vertical too.
    return GetModeData()->GetBestBuySellQdtType() != Horizontal;
}

int CTickBestBuySellExWnd::GetRowCount(CStockKey& key) const
{
    // Vertical puts bids and asks under one another and so needs twice the rows.
    return HasTenLevels(key) ? GetTenLevelRows(key) * (IsVertical() ? 2 : 1) : 0;
}

void CTickBestBuySellExWnd::PlaceRows(CellSheet& sheet, CStockKey& key, int top)
{
    PlaceTenLevels(sheet, key, top, IsVertical());
}

// Beside a chart, the rows start level with its plot.
CRect CTickBestBuySellExWnd::GetBodyRect() const
{
    auto body = GetInnerRect();
    if (auto* settings = GetModeData(); settings->GetCurLayout() == LayoutChartLeft) {
        CellMetrics larger(*settings->GetLargerFontRef(FontText), *settings->GetLargerFontRef(FontDigit));
        // With a line height of 21 this is 20 * 108 / 100 + 2 = 23. The top below is held at the
        // bottom edge, so a low window gives an empty body and not a negative height.
        int title = (larger.GetLineHeight() - 1) * 108 / 100 + 2;
        body.top = std::min<int>(body.top + GetMetrics(true).GetDigitHeight() / 2 + title + 4, body.bottom);
    }
    return body;
}

CRect CTickBestBuySellExWnd::GetSheetRect() const
{
    if (m_view.GetRowCount() == 0)
        return GetInnerRect();
    auto body = GetBodyRect();
    // Leaves a strip at the right for the turn button, which Arrange places there.
    body.right = std::max(body.right - ControlSize, body.left);
    return body;
}

void CTickBestBuySellExWnd::Arrange(CStockKey& key)
{
    auto body = GetBodyRect();
    // Must precede the base Arrange, which reads this count through GetSheetRect and LayOut.
    m_view.SetRowCount(GetRowCount(key));
    m_view.SetPageRows(body.Height() / GetMetrics().GetLineHeight());
    m_turnButton.SetCheck(IsVertical());
    // The tip names the form that a click would lead to, not the present one.
    m_toolTip.AddWindowTool(&m_turnButton, GetString(IsVertical() ? ToHorizontalTextId : ToVerticalTextId));
    body.left = body.right - ControlSize;
    PlaceStrip(m_view.GetRowCount() > 0 ? body : CRect(), { &m_turnButton }, !IsMainFrameDispMode2(this));
    CTickBestBuySellWnd::Arrange(key);
}

void CTickBestBuySellExWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    // Scrolling moves the first row above the sheet: at position 3 with lines of 20, the rows
    // start 60 higher.
    if (m_view.GetRowCount() > 0)
        PlaceRows(sheet, key, sheet.GetArea().top - m_view.GetPosition() * sheet.GetLineHeight());
    else
        CTickBestBuySellWnd::LayOut(sheet, key);
}

void CTickBestBuySellExWnd::OnTurn()
{
    if (!GetShownKey())
        return;
    GetModeData()->SetBestBuySellQdtType(IsVertical() ? Horizontal : Vertical);
    NotifyPageChanged();
    // Turning doubles or halves the row count, so the old position would no longer point at the
    // same rows.
    m_view.ScrollTo(0);
    Rearrange();
    ReturnFocus();
}

// ---- The tab ------------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickBestBuySellExWnd2, CTickBestBuySellExWnd)

int CTickBestBuySellExWnd2::GetRowCount(CStockKey& key) const
{
    if (!HasBook(key) && key.GetSymbolType() != TypeEmergingStock)
        return 0;
    // One row more than there are levels: five levels would take 6 rows, or 12 when vertical.
    return (DepthLevels + 1) * (IsVertical() ? 2 : 1);
}

void CTickBestBuySellExWnd2::LoadRows(CStockKey& key, Start)
{
    // The base ladder is not reset here: a count of 0 means there is no book, and then the
    // fallback layout places nothing.
    auto style = DepthLadder::BarsAndChanges;
    style.gridColor = ColorUp;
    m_table = DepthLadder(style);
    m_volumeWidth = 0;
    m_changes.ResetBestQuotes();
    m_changes.UpdateBestQuoteChanges(key);
}

void CTickBestBuySellExWnd2::TakeChange(CStockKey& key, const DataNotify& notify)
{
    // Comes before the base class, which lays out the new sheet from these changes.
    m_changes.UpdateBestQuoteChanges(key);
    CTickBestBuySellExWnd::TakeChange(key, notify);
}

void CTickBestBuySellExWnd2::PlaceRows(CellSheet& sheet, CStockKey& key, int top)
{
    auto book = ReadDepth(key, DepthLevels, &m_changes);
    if (IsVertical())
        PlaceVerticalLadder(sheet, book, top, m_volumeWidth);
    else
        m_table.PlaceAlone(sheet, book, top);
}
