/*
 * Shows either an order book or a grid of statistics, chosen by the symbol's type. LoadRows makes
 * the matching BookView and subscribes its sets; a null m_book means statistics. Arrange then
 * divides up m_area, and DrawContent relies on the rectangles it leaves. For a market index,
 * header buttons choose the segment and whether limit orders count; the choices are kept in the
 * mode data, and a change reloads the window.
 */
#include "panes/tick/tables/TickBATableWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/DealMgr.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/TickModeData.h"
#include "services/HongKongPage.h"
#include "shell/IMainFrame.h"
#include "ui/table/StripControls.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickBATableWnd, CTickRowsWnd)
IMPLEMENT_DYNCREATE(CTickMatchStatisticsWnd, CTickBATableWnd)

BEGIN_MESSAGE_MAP(CTickBATableWnd, CTickRowsWnd)
ON_COMMAND_RANGE(WithoutLimitsId, WithLimitsId, OnLimitOption)
ON_COMMAND_RANGE(FirstSegmentId, LastSegmentId, OnSegmentCommand)
END_MESSAGE_MAP()

namespace {

constexpr UINT OrdersScrollBarId = 7609;
constexpr UINT WithoutLimitsTextId = 63561, WithLimitsTextId = 63562, NoStatisticsTextId = 63563;
constexpr COLORREF TitleBandColor = RGB(145, 145, 145);
constexpr int OrdersGap = 2;

// The entries follow the order of the segments, so segment - 1 is the index here, as it is among
// the buttons. Bitmap ids lie six apart in places, so a color style of 6 or more would run into
// the pictures of another button.
struct SegmentButton {
    UINT bitmap; // + color style
    int width;
};
constexpr SegmentButton SegmentButtons[]
    = { { 7620, 32 }, { 7632, 32 }, { 7626, 32 }, { 7638, 32 }, { 7701, 64 }, { 7707, 44 } };

bool HasStatistics(int type)
{
    return IsTypeAmong(
        type, TypeMarketIndex, TypeFutures, TypeOtherIndex, TypeOption, TypeEmergingIndex, TypeBondMarket);
}

// Each exchange has one board of its own, or none.
int GetBoardSegment(const CStockKey& key)
{
    return key.GetExChar() == 'T' ? SegmentInnovationBoard
        : key.GetExChar() == 'O'  ? SegmentStrategicBoard
                                  : SegmentWhole;
}

}

CTickBATableWnd::CTickBATableWnd()
    : CTickRowsWnd(OrdersScrollBarId, RowView::Fixed)
{
}

bool CTickBATableWnd::IsSymbolSupported()
{
    constexpr int DepthAttribute = 8;
    auto* key = GetStockKey();
    // Depth attributes of 0 and 1 rule a symbol out. A TypeStock symbol also needs an account that
    // supports overseas trading.
    if (!key || IsTypeAmong(GetSymbolAttrV1(DepthAttribute, key), 0, 1))
        return false;
    return key->GetSymbolType() != TypeStock
        || (DealMgr()->GetAccountSupportTrade(DealMgr()->GetActServiceTSID()) & GX_SUPPORT_OVERSEAS) != 0;
}

CTickRowsWnd::Notice CTickBATableWnd::GetNotice(CStockKey& key)
{
    int type = key.GetSymbolType();
    if (HasStatistics(type) || IsTypeAmong(type, TypeStock, TypeEmergingStock, TypeGeneralStock, TypeBond))
        return {};
    // Types that have neither statistics nor a book get a heading instead of content. A type added
    // to MakeBookView has to be added to this test as well.
    return { GetString(texts::SymbolHasNo) + GetTickChildTitle(ChildBidAskTable), Notice::Heading };
}

CTickRowsWnd::Notice CTickMatchStatisticsWnd::GetNotice(CStockKey& key)
{
    return key.GetSymbolType() == TypeMarketIndex ? Notice() : Notice { GetString(NoStatisticsTextId), Notice::AtTop };
}

// ---- Data ---------------------------------------------------------------------------------------------------------

bool CTickBATableWnd::IsAlone() const
{
    // Relies on the order of the layout values: those up to LayoutChartLeft count as alone.
    return GetModeData()->GetCurLayout() <= LayoutChartLeft;
}

std::unique_ptr<BookView> CTickBATableWnd::MakeBookView(CStockKey& key) const
{
    switch (key.GetSymbolType()) {
    case TypeStock:
        return MakeStockBookView(key, IsAlone());
    case TypeEmergingStock:
        return MakeMarketMakerView(IsAlone());
    case TypeBond:
        return MakeDealerView();
    case TypeGeneralStock:
        return HasHongKongPage(key) ? MakeBrokerQueueView() : MakeStockBookView(key, true);
    default:
        // Null sends LoadRows, TakeChange and DrawContent to the statistics.
        return nullptr;
    }
}

int CTickBATableWnd::GetSegment(CStockKey& key) const
{
    int stored = GetModeData()->GetBAMarket();
    // The stored choice is shared between symbols, so a board chosen on one exchange may not exist
    // on another. Any value above SegmentWarrants therefore becomes the board of the symbol at
    // hand: a stored SegmentInnovationBoard reads as SegmentStrategicBoard for exchange 'O', and
    // as SegmentWhole where there is no board. Values below SegmentWhole are raised to it.
    return stored > SegmentWarrants ? GetBoardSegment(key) : std::max<int>(stored, SegmentWhole);
}

CellGrid CTickBATableWnd::BuildStatistics(CStockKey& key) const
{
    if (key.GetSymbolType() != TypeMarketIndex)
        return BuildContractStatistics(key);
    return BuildSegmentStatistics(key, GetSegment(key), GetModeData()->GetNoUpDown() != 0);
}

void CTickBATableWnd::LoadRows(CStockKey& key, Start start)
{
    // Kept for Arrange, which compares it with the current layout, because the book made on the
    // next line depends on it.
    m_wasAlone = IsAlone();
    m_book = MakeBookView(key);
    for (int set : m_book ? m_book->GetSets() : GetStatisticsSets(key.GetSymbolType()))
        Subscribe(set);
    if (m_book)
        m_book->Read(key, true);
    m_statistics = m_book ? CellGrid() : BuildStatistics(key);
    // A correction keeps the scroll position, so the reader's place isn't lost.
    if (start != Start::Corrected)
        m_view.ScrollTo(0);
}

void CTickBATableWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    if (!notify.IsQuote() && !notify.GetInfoTable())
        return;
    // A book is arranged again after each read, since its number of rows may have changed.
    // Statistics keep their size, so they are repainted only when the new grid differs.
    if (m_book) {
        m_book->Read(key, notify.AsTickListChange() != nullptr);
        Rearrange();
    } else if (auto statistics = BuildStatistics(key); statistics != m_statistics) {
        m_statistics = std::move(statistics);
        Repaint(&m_area);
    }
}

// ---- Layout and drawing -------------------------------------------------------------------------------------------

void CTickBATableWnd::Arrange(CStockKey& key)
{
    if (m_wasAlone != IsAlone()) // a new layout only moves the window
        LoadRows(key, Start::Shown);
    // The order matters: LayoutHeaderControls lowers the top of m_area, and ArrangeBook measures
    // its page from what is left. The title band is emptied first, so none remains from an earlier
    // symbol.
    m_area = GetInnerRect();
    m_titleBand.SetRectEmpty();
    LayoutHeaderControls(key);
    m_view.SetRowCount(m_book ? m_book->GetRowCount() : 0);
    if (m_book)
        ArrangeBook();
    else
        PlaceControl(m_scrollBar, {});
}

void CTickBATableWnd::ArrangeBook()
{
    auto metrics = GetMetrics();
    // The strip begins below the head of the book, because just the rows under it scroll.
    CRect strip(m_area.right - ControlSize, m_area.top + m_book->GetHeadHeight(metrics), m_area.right, m_area.bottom);
    // The page size has to be set before NeedScrollBar is asked, which compares it with the row
    // count.
    m_view.SetPageRows(strip.Height() / m_book->GetRowHeight(metrics));
    bool hasScrollBar = (m_view.NeedScrollBar() || m_book->KeepsScrollBar()) && !IsMainFrameDispMode2(this);
    PlaceStrip(strip, {}, hasScrollBar);
    // Narrows the area so that the book isn't drawn under the scroll bar.
    if (hasScrollBar)
        m_area.right = strip.left - OrdersGap;
}

void CTickBATableWnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto painter = GetPainter(dc);
    if (m_book)
        return m_book->Draw(painter, key, m_area, m_view);
    // The band is empty unless the segment controls are shown, so CTickMatchStatisticsWnd draws no
    // title here.
    if (!m_titleBand.IsRectEmpty()) {
        dc->FillSolidRect(m_titleBand, TitleBandColor);
        painter.Draw(LabelCell(GetSegmentName(GetSegment(key)), ColorPlain, DT_CENTER), m_titleBand);
    }
    DrawCellGrid(painter, m_statistics, m_area);
}

// ---- The controls of a market index -------------------------------------------------------------------------------

bool CTickBATableWnd::HasSegmentControls(CStockKey& key) const
{
    return key.GetSymbolType() == TypeMarketIndex;
}

bool CTickBATableWnd::CreateControls()
{
    if (!CreateButton(m_withoutLimitsButton, WithoutLimitsId, WS_GROUP | BS_AUTORADIOBUTTON, WithoutLimitsTextId)
        || !CreateButton(m_withLimitsButton, WithLimitsId, BS_AUTORADIOBUTTON, WithLimitsTextId))
        return false;
    for (UINT id = FirstSegmentId; id <= LastSegmentId; ++id) {
        // WS_GROUP on the first segment button ends the group of the two radio buttons before it.
        if (!CreateButton(m_segmentButtons[id - FirstSegmentId], id, id == FirstSegmentId ? WS_GROUP : 0))
            return false;
    }
    LoadButtonPictures();
    return true;
}

void CTickBATableWnd::OnColorChange()
{
    // The colors may change before the window exists, when there are no buttons to give pictures
    // to.
    if (GetSafeHwnd())
        LoadButtonPictures();
    CTickRowsWnd::OnColorChange();
}

void CTickBATableWnd::LoadButtonPictures()
{
    for (std::size_t index = 0; auto [bitmap, width] : SegmentButtons)
        m_segmentButtons[index++].InitBitmap(bitmap + GetColorStyle(), { width, ControlSize }, 0);
}

// Places the segment buttons from the left and the two limit options toward the right, then takes
// their height and the title band off the top of m_area. Without segment controls everything is
// hidden and m_area stays whole.
void CTickBATableWnd::LayoutHeaderControls(CStockKey& key)
{
    constexpr int LeastBandHeight = 32;
    bool isShown = HasSegmentControls(key);
    auto metrics = GetMetrics();
    int bottom = m_area.top + std::max(metrics.GetTextHeight(), LeastBandHeight), left = m_area.left;
    for (int segment = SegmentWhole; auto& button : m_segmentButtons) {
        CRect place(CPoint(left, (m_area.top + bottom - ControlSize) / 2),
            CSize(SegmentButtons[segment - 1].width, ControlSize));
        // Segments up to SegmentWarrants are offered for every index; of the boards, just the one
        // of its exchange. A hidden button doesn't move left, so no hole remains.
        bool isOffered = isShown && (segment <= SegmentWarrants || segment == GetBoardSegment(key));
        PlaceControl(button, isOffered ? place : CRect());
        if (isOffered) {
            button.SetCheck(segment == GetSegment(key));
            left = place.right + OrdersGap;
        }
        ++segment;
    }
    if (!isShown) {
        PlaceControl(m_withoutLimitsButton, {});
        return PlaceControl(m_withLimitsButton, {});
    }

    // Twice the width of a full-width character leaves room for the circle of a radio button.
    int circle = 2 * metrics.GetWidth(LabelCell("國"));
    int first = circle + metrics.GetWidth(LabelCell(WithoutLimitsTextId));
    int second = circle + metrics.GetWidth(LabelCell(WithLimitsTextId));
    // Aligned to the right, unless that would overlap the segment buttons; then the options follow
    // them and may run past the edge.
    left = std::max(left + OrdersGap, m_area.right - first - second);
    for (auto [button, width] : { std::pair(&m_withoutLimitsButton, first), std::pair(&m_withLimitsButton, second) }) {
        button->SetFont(GetFontRef(FontText)->GetFont());
        // The comparison checks exactly one of the two: the first when limits are excluded, the
        // second otherwise.
        button->SetCheck((button == &m_withoutLimitsButton) == (GetModeData()->GetNoUpDown() != 0));
        PlaceControl(*button, { left, m_area.top, left + width, bottom });
        left += width;
    }
    // With a text height of 20 and a gap of 2, the band runs from bottom + 2 to bottom + 44.
    m_titleBand
        = { m_area.left, bottom + OrdersGap, m_area.right, bottom + 2 * metrics.GetTextHeight() + 2 * OrdersGap };
    m_area.top = m_titleBand.bottom + 1;
}

void CTickBATableWnd::OnLimitOption(UINT id)
{
    bool excludesLimits = id == WithoutLimitsId;
    // Choosing the option already in force does nothing, which spares a reload.
    if (!GetShownKey() || excludesLimits == (GetModeData()->GetNoUpDown() != 0))
        return;
    GetModeData()->SetNoUpDown(excludesLimits);
    NotifyPageChanged();
    Restart(Start::Reloaded);
}

void CTickBATableWnd::OnSegmentCommand(UINT id)
{
    auto* key = GetShownKey();
    // Compared with the effective segment rather than the stored one, which may name a board of
    // another exchange.
    if (int segment = SegmentWhole + static_cast<int>(id - FirstSegmentId); key && segment != GetSegment(*key)) {
        GetModeData()->SetBAMarket(segment);
        NotifyPageChanged();
        Restart(Start::Reloaded);
    }
}
