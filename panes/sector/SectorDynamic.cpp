/*
 * Plots symbols as bubbles by their share of the market's turnover and their price change, for the
 * members of an industry or the industries of a market, with tabs to switch the view. ReloadItems
 * finds the symbols and subscribes to their quotes in m_pool; a quote notification then marks the
 * figures stale, and the next Draw reads them into m_bubbles. DrawBubbles records what it drew in
 * m_drawn, which the mouse and tooltip code searches. Its entries point into m_bubbles, so m_drawn
 * must be emptied before m_bubbles changes. CreatePart comes first, as it sets the pane, and Start
 * next.
 */
#include "panes/sector/SectorDynamic.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Quote.h"
#include "libs/quotes/Frequency.h"
#include "libs/text/Texts.h"
#include "pages/pane/PrintChild.h"
#include "panes/sector/SectorMembers.h"
#include "panes/sector/SectorModeData.h"
#include "panes/sector/SectorPaneWnd.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "services/QocMgr.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/TextLists.h"

using enum market::ExchangeId;

IMPLEMENT_DYNCREATE(CSectorDynamic, CWnd)

namespace {

constexpr UINT TabsId = 8526;
constexpr UINT ViewTitles[] = { 40312, 40313, 40316, 40317 };
constexpr UINT ShareText = 40314, DifferenceText = 40315, ChangeText = 62696;
constexpr int TabsHeight = 18;
constexpr UINT_PTR RotationTimer = 1001;
constexpr UINT RotationMs = 3000;

constexpr COLORREF TrailColor = RGB(255, 0, 0);
// COLORREF holds its bytes as 0xBBGGRR, so 0x0000FF is red. Colours go by turnover rank and start
// over after the last one.
constexpr COLORREF BubbleColors[] = { 0x1B75BC, 0x98712F, 0xFD9A23, 0xFF01FF, 0xB20443, 0x588528, 0x50CBFD, 0x37CEC7,
    0x0000FF, 0xF287B6, 0x008379, 0xEE105A, 0xCDE5A5, 0x8787FB, 0xC69C6D, 0x6DCFF6, 0xFAA61A, 0x8FC63D, 0xFFF200,
    0xEE105A, 0xA77C50, 0x87FAFA, 0xFDC7CA, 0xFE6AFE, 0x4E4EFF, 0xABA000, 0xA527A3, 0x00AEEF, 0xCEB1B1, 0x008379 };

constexpr char ShenzhenIndex[] = "399001.SZ"; // counts with Shanghai's

// The industries of the whole market that an index belongs to.
const char* GetMarketGroup(int exchange)
{
    switch (exchange) {
    case ExchangeTaiwan:
    case ExchangeEmerging:
        return "G00010,G10010050";
    case ExchangeHongKong:
        return "G02040,G12M20050";
    case ExchangeShanghai:
    case ExchangeShenzhen:
        return "G02040,G12M10050";
    default:
        return nullptr;
    }
}

bool IsTaiwan(const CStockAttr& market)
{
    // ExchangeEmerging is left out, although GetMarketGroup gives it the same industries; its
    // index counts as a market alone.
    return market.GetExchID() == ExchangeTaiwan;
}

}

BEGIN_MESSAGE_MAP(CSectorDynamic, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_CONTROL(QOTCN_SELCHANGE, TabsId, OnTabSelected)
ON_CONTROL(QOTCN_ROTATE, TabsId, OnTabRotation)
END_MESSAGE_MAP()

CSectorDynamic::~CSectorDynamic()
{
    // The tabs are a child window and a member of this object; destroying the window here does it
    // while both still live.
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL CSectorDynamic::CreatePart(CWnd* pane, UINT id)
{
    m_pane = dynamic_cast<CSectorPaneWnd*>(pane);
    // m_pane is set ahead, since creating the window already sends it messages; another kind of
    // pane makes the call fail.
    return m_pane && Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), pane, id)
        && m_tabs.Create(WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, TabsId) && EnableToolTips();
}

void CSectorDynamic::Start()
{
    m_pool.Init(GetApplicationId());
    FillTabs();
    OnFontChange();
    OnColorChange();
    ReloadItems();
}

void CSectorDynamic::OnPaneActivate(bool isShown)
{
    if (isShown)
        return ReloadItems();
    m_pool.ClearPoolStockKey();
    // The pool has dropped its keys, and 0 makes the next ReloadItems add a list instead of
    // updating the one given up.
    m_quoteList = 0;
}

void CSectorDynamic::OnFontChange()
{
    if (auto* font = Settings().GetFontRef(FontText))
        m_tabs.SetTabFont(font->GetFont(), TRUE);
    Invalidate(FALSE);
}

void CSectorDynamic::OnColorChange()
{
    if (auto* colors = GetColorSetOf(this))
        m_tabs.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
    Invalidate(FALSE);
}

// ---- The views ----------------------------------------------------------------------------------------------------

CSectorModeData& CSectorDynamic::Settings() const
{
    return *m_pane->GetSettings();
}

int CSectorDynamic::GetView() const
{
    int view = Settings().GetDynamic();
    return view >= 0 && view < ViewCount ? view : MemberShare;
}

bool CSectorDynamic::IsDifference() const
{
    return GetView() == MemberDifference || GetView() == MarketDifference;
}

bool CSectorDynamic::ShowsMembers() const
{
    return GetView() == MemberShare || GetView() == MemberDifference;
}

CString CSectorDynamic::GetValueName() const
{
    return GetString(IsDifference() ? DifferenceText : ShareText);
}

void CSectorDynamic::FillTabs()
{
    m_tabs.RemoveAllTabs();
    for (int view = 0; auto title : ViewTitles)
        m_tabs.InsertTab(view++, GetString(title), 1);
    m_tabs.SetCurSel(GetView());
    m_tabs.SetTabRotate(FALSE);
    KillTimer(RotationTimer);
}

void CSectorDynamic::OnTabSelected()
{
    // Taken before the setting changes, since ShowsMembers reads it. A switch between members and
    // market needs other items; otherwise just the figure changes, and the selection goes because
    // its trail was made for the old one.
    bool showedMembers = ShowsMembers();
    Settings().SetDynamic(m_tabs.GetCurSel());
    m_pane->MarkDocModified(ViewChange);
    if (ShowsMembers() != showedMembers)
        return ReloadItems();
    ClearSelection();
    InvalidateData();
}

void CSectorDynamic::OnTabRotation()
{
    m_tabs.SetTabRotate(!m_tabs.GetTabRotate());
    if (m_tabs.GetTabRotate())
        SetTimer(RotationTimer, RotationMs, nullptr);
    else
        KillTimer(RotationTimer);
}

void CSectorDynamic::OnTimer(UINT_PTR id)
{
    if (id != RotationTimer)
        Default();
    else if (IsWindowVisible())
        m_tabs.SetCurSel((GetView() + 1) % ViewCount, TRUE);
}

void CSectorDynamic::OnKeyDown(UINT key, UINT, UINT)
{
    // Going back adds ViewCount - 1 instead of taking off 1, which keeps the remainder from going
    // negative: with four views, 0 leads to (0 + 3) % 4 = 3.
    if (key == VK_SPACE || key == VK_BACK)
        m_tabs.SetCurSel((GetView() + (key == VK_SPACE ? 1 : ViewCount - 1)) % ViewCount, TRUE);
}

// ---- What is shown ------------------------------------------------------------------------------------------------

std::vector<CString> CSectorDynamic::FindItems() const
{
    if (ShowsMembers()) {
        auto* industry = m_pane->GetSourceKey(CSectorPaneWnd::SourceTable);
        return industry ? ReadMembers(*industry, market::ItemSubIndustries) : std::vector<CString>();
    }
    std::vector<CString> items;
    auto* index = m_pane->GetMarketKey(0);
    auto* group = index ? GetMarketGroup(index->GetExchID()) : nullptr;
    CListID id(ListGroup, group);
    auto list = group && GetSymbolHub() ? GetSymbolHub()->CreateStockList(&id) : nullptr;
    for (int i = 0; list && i < list->GetCount(); ++i)
        list->GetSymbolCodeText(i, items.emplace_back());
    return items;
}

void CSectorDynamic::ReloadItems()
{
    ClearSelection();
    m_items = FindItems();
    // The market symbols join the subscription but not m_items: GetMarketsOf needs their turnover
    // to divide by, and they must not show up as bubbles.
    auto symbols = m_items;
    auto* index = m_pane->GetMarketKey(0);
    if (index && IsTaiwan(*index))
        symbols.insert(symbols.end(), { "TSE.TW", "OTC.TW" });
    else if (index && index->GetExchID() == ExchangeShanghai)
        symbols.push_back(ShenzhenIndex);
    if (m_quoteList)
        m_pool.UpdateQuoteListWithData(m_quoteList, JoinText(symbols), true, false);
    else
        m_quoteList = m_pool.AddQuoteListWithData(JoinText(symbols), true, false);
    m_pool.ForEach([](CStockKey& key) { key.UpdateQuote(); });
    InvalidateData();
}

void CSectorDynamic::OnSourceChanged()
{
    if (ShowsMembers())
        ReloadItems();
}

void CSectorDynamic::ReloadData()
{
    constexpr UINT QuoteAndData = 1;
    m_pool.UpdateStocksData(QuoteAndData, JoinText(m_items));
    ReloadItems();
}

void CSectorDynamic::OnDataNotify(const DataNotify& notify)
{
    auto isMarket = [&](int index) {
        auto* key = m_pane->GetMarketKey(index);
        return key && notify.GetSymbolID() && key->IsMyID(notify.GetSymbolID());
    };
    auto* item = notify.AsItemChange();
    auto* industry = m_pane->GetSourceKey(CSectorPaneWnd::SourceTable);
    if (notify.GetKind() == RWS_ExchChange || notify.AsExchSymbolChange()) {
        ReloadItems();
    } else if (item && item->item == market::ItemSubIndustries && industry && industry->IsMyID(notify.GetSymbolID())) {
        OnSourceChanged();
    } else if (notify.IsQuote()) {
        // The pool is asked first because || stops at the first true: asked later, it would miss
        // notifications that concern a market. The market keys are the pane's own, hence the two
        // extra questions.
        if (m_pool.DoRwSDataNotify(notify) || isMarket(0) || isMarket(1))
            InvalidateData();
    }
}

void CSectorDynamic::InvalidateData()
{
    // Reading waits for the paint, so several quotes between two paints cost one reading.
    m_isStale = true;
    Invalidate(FALSE);
}

void CSectorDynamic::ClearSelection()
{
    m_selected.Empty();
    m_trail.clear();
}

// ---- Figures ------------------------------------------------------------------------------------------------------

// The shares of Taiwan, and of China, count within both markets together. A usual share is one of the symbol's own
// market, and so is what differs from it.
std::vector<CStockKey*> CSectorDynamic::GetMarketsOf(CStockKey& key) const
{
    auto* first = m_pane->GetMarketKey(0);
    if (!first)
        return {};
    if (!IsTaiwan(*first)) {
        // Shenzhen's turnover joins Shanghai's when its quote is there; without it Shanghai counts
        // alone.
        auto* second = first->GetExchID() == ExchangeShanghai ? m_pool.GetPoolStockKey(ShenzhenIndex) : nullptr;
        return second && second->IsQuoteValid() ? std::vector { first, second } : std::vector { first };
    }
    auto *listed = m_pool.GetPoolStockKey("TSE.TW"), *counter = m_pool.GetPoolStockKey("OTC.TW");
    // Here both markets are needed: an empty list makes the market's turnover 0 and leaves nothing
    // to take a share of.
    if (!listed || !counter)
        return {};
    if (!IsDifference())
        return { listed, counter };
    CString board;
    key.GetSubExchange(board);
    return { board == "O" ? counter : listed };
}

double CSectorDynamic::GetMarketTurnover(CStockKey& key) const
{
    double sum = 0;
    for (auto* market : GetMarketsOf(key)) {
        int turnover = market->IsQuoteValid() ? market->GetField(market::FieldVolume) : 0;
        // One market without turnover makes the whole 0, because a share of the rest would come
        // out too high. With 3000 in one and nothing known of the other, the result is 0, not
        // 3000. INT_MIN, which marks a missing field, falls under this too.
        if (turnover <= 0)
            return 0;
        sum += turnover;
    }
    return sum;
}

std::optional<SectorBubble> CSectorDynamic::ReadBubble(CStockKey& key) const
{
    auto* index = m_pane->GetMarketKey(0);
    double all = GetMarketTurnover(key);
    auto turnover = index && key.IsQuoteValid() ? ReadTurnover(key, *index) : std::nullopt;
    // Also keeps the division below from a zero: when all is 0, a turnover of 0 or more ends here.
    // Otherwise 50 of 2000 gives a share of 2.5.
    if (!turnover || *turnover >= all)
        return {};
    SectorBubble bubble { .share = *turnover * 100 / all, .turnover = *turnover };
    key.GetID(bubble.symbol);
    key.GetName(bubble.name);
    // The field counts hundredths of a percent, 250 for 2.5; INT_MIN means no value and leaves
    // change as it was initialized.
    if (int change = key.GetField(market::FieldChangeRatio); change != INT_MIN)
        bubble.change = change / 100.;
    if (IsDifference()) {
        auto usual = ReadUsualShare(key);
        // A share of 2.5 against a usual 2.1 gives 0.4. Without a usual share the bubble stays, at
        // a difference of 0.
        bubble.share = usual ? bubble.share - *usual : 0;
    }
    return bubble;
}

void CSectorDynamic::ReadBubbles()
{
    m_isStale = false;
    m_drawn.clear();
    m_bubbles.clear();
    for (auto& symbol : m_items) {
        auto* key = m_pool.GetPoolStockKey(symbol);
        if (auto bubble = key ? ReadBubble(*key) : std::nullopt)
            m_bubbles.push_back(*bubble);
    }
    // Large bubbles come first and are painted first, so small ones end up on top, and FindBubble
    // counts on that order. Being stable, the sort keeps equal turnovers in item order, which
    // stops their colours from swapping.
    std::ranges::stable_sort(m_bubbles, std::greater(), &SectorBubble::turnover);
    auto* index = m_pane->GetMarketKey(0);
    // The trail is made of minute records, so it is read again when the index's clock reaches
    // another minute: 34259 / 60 is 570, 34260 / 60 is 571.
    if (int minute = index ? index->GetField(market::FieldTime) / 60 : 0; minute != m_trailMinute)
        ReadTrail();
}

std::vector<TurnoverMinute> CSectorDynamic::ReadMinutes(CStockKey& key, CStockKey& market) const
{
    CString symbol;
    key.GetID(symbol);
    CTAStockKey source;
    std::vector<QOMinTick> records;
    if (source.Setup(symbol))
        records = source.GetNewMinTickData(market::SetTrades, FreqMin1, true);

    // Minutes of companies count lots, which are worth what the day's were on average.
    double lots = 0;
    for (auto& record : records)
        lots += record.Volume;
    auto turnover = ReadTurnover(key, market);
    // A day's turnover of 500 over 1000 lots makes a lot worth 0.5, and a minute of 20 lots 10;
    // the minutes thus add up to the day. Without lots or turnover, the minutes are worth 0.
    double worth = lots > 0 && turnover ? *turnover / lots : 0;
    std::vector<TurnoverMinute> minutes;
    for (auto& record : records)
        minutes.push_back({ record.Time, record.Close, record.Volume * worth });
    return minutes;
}

void CSectorDynamic::ReadTrail()
{
    m_trail.clear();
    auto* index = m_pane->GetMarketKey(0);
    auto* key = m_selected.IsEmpty() ? nullptr : m_pool.GetPoolStockKey(m_selected);
    if (!index || !key || !key->IsQuoteValid())
        return;
    m_trailMinute = index->GetField(market::FieldTime) / 60;
    std::vector<std::vector<TurnoverMinute>> markets;
    // The same markets as in the bubble's share, so that trail and bubble measure against one
    // whole.
    for (auto* market : GetMarketsOf(*key))
        markets.push_back(ReadMinutes(*market, *index));
    m_trail = MakeTrail(ReadMinutes(*key, *index), markets, key->GetField(market::FieldReference));
    if (auto usual = ReadUsualShare(*key); IsDifference()) {
        for (auto& point : m_trail)
            point.share = usual ? point.share - *usual : 0; // as its bubble
    }
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CSectorDynamic::OnSize(UINT, int width, int height)
{
    Default();
    // A size message can arrive during creation, before the tabs exist. In a window lower than 18
    // pixels the tabs stay at the top edge.
    if (m_tabs.GetSafeHwnd())
        m_tabs.MoveWindow(0, std::max(height - TabsHeight, 0), width, TabsHeight);
    Invalidate(FALSE);
}

void CSectorDynamic::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

void CSectorDynamic::PaintTo(CDC& dc, int scale)
{
    Draw(dc);
    PrintChild(dc, m_tabs, scale, [&] { m_tabs.PrintToDC(&dc); });
}

void CSectorDynamic::Draw(CDC& dc)
{
    auto* colors = GetColorSetOf(this);
    auto* digits = Settings().GetSmallerFontRef(FontDigit);
    if (!colors || !digits)
        return;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, colors->GetColor(ColorPlot));
    if (m_isStale)
        ReadBubbles();
    // Cleared ahead of the returns below, so a plot too small for bubbles has none to hit.
    m_drawn.clear();
    // Has to be selected before DrawGrid and DrawAxisLabels, which space their ticks by the extent
    // of text in this font.
    CContextObjHandler<CFont> usesFont(&dc, digits->GetFont());
    const ScatterPlot plot(
        client, ScatterRange::Of(m_bubbles, IsDifference()), digits->CalcTextSizeCached(&dc, "-00.00%-").cx);
    if (plot.GetRect().IsRectEmpty())
        return;
    CDrawFunc::DrawChartBorder(&dc, plot.GetRect(), colors->GetColor(ColorPlotBorder));
    DrawGrid(dc, plot, *colors);
    if (!plot.HasRoomForContent())
        return;
    int mode = dc.SetBkMode(TRANSPARENT);
    DrawBubbles(dc, plot, *colors);
    DrawAxisLabels(dc, plot, *colors);
    DrawTrail(dc, plot);
    dc.SetBkMode(mode);
}

void CSectorDynamic::DrawGrid(CDC& dc, const ScatterPlot& plot, const CColorSet& colors) const
{
    constexpr BYTE Dotted = 0xAA;
    auto& rect = plot.GetRect();
    for (double change : plot.GetChangeTicks(dc.GetTextExtent("9").cy)) {
        int y = plot.ToPoint(0, change).y;
        if (y > rect.top && y < rect.bottom)
            CDrawFunc::DrawArtLine(
                &dc, { rect.left, y }, { rect.right, y }, Dotted, colors.GetColor(ColorPlotGrid), CLR_NONE);
    }
}

void CSectorDynamic::DrawBubbles(CDC& dc, const ScatterPlot& plot, const CColorSet& colors)
{
    CPen edge(PS_SOLID, 1, RGB(0, 0, 0));
    CContextObjHandler<CPen> usesPen(&dc, &edge);
    for (std::size_t i = 0; auto& bubble : m_bubbles) {
        // The index moves on before any skip, so a bubble keeps the colour of its rank even when
        // others aren't drawn.
        auto color = BubbleColors[i++ % std::size(BubbleColors)];
        // Compares pixels, so a bubble is left out also when its values are merely too small to
        // move it off the origin.
        if (plot.ToPoint(bubble.share, bubble.change) == plot.GetOrigin())
            continue;
        auto* key = m_pool.GetPoolStockKey(bubble.symbol);
        auto rect = plot.GetBubbleRect(bubble, key ? GetMarketTurnover(*key) : 0, ShowsMembers());
        if (rect.IsRectEmpty())
            continue;
        CBrush fill(color);
        CContextObjHandler<CBrush> usesBrush(&dc, &fill);
        dc.Ellipse(&rect);
        m_drawn.push_back({ &bubble, rect });
    }
    auto& rect = plot.GetRect();
    auto origin = plot.GetOrigin();
    dc.FillSolidRect(rect.left, origin.y, rect.Width(), 1, colors.GetColor(ColorPlotGrid));
    dc.FillSolidRect(origin.x, rect.top, 1, rect.Height(), colors.GetColor(ColorPlotGrid));
}

void CSectorDynamic::DrawAxisLabels(CDC& dc, const ScatterPlot& plot, const CColorSet& colors) const
{
    constexpr int TickLength = 5, Gap = 10;
    auto& rect = plot.GetRect();
    auto plain = colors.GetColor(ColorPlain);
    CColorText usesColor(&dc, plain);
    auto write = [&](const CString& text, int left, int top) {
        auto size = dc.GetTextExtent(text);
        // Text keeps inside the plot sideways; if it is wider than the plot, the max makes both
        // bounds rect.left, since clamp needs them in order.
        left = std::clamp<int>(left, rect.left, std::max<int>(rect.left, rect.right - size.cx));
        dc.TextOut(left, top, text);
    };
    for (double change : plot.GetChangeTicks(dc.GetTextExtent("9").cy)) {
        auto point = plot.ToPoint(0, change);
        if (!rect.PtInRect(point))
            continue;
        auto text = CString(FormatText("%.2f%%", change));
        auto size = dc.GetTextExtent(text);
        dc.FillSolidRect(point.x - TickLength, point.y, 2 * TickLength, 1, plain);
        write(text, point.x - size.cx - Gap, point.y - size.cy / 2);
    }
    for (double share : plot.GetShareTicks(dc.GetTextExtent("--00.00%").cx)) {
        auto point = plot.ToPoint(share, 0);
        if (!rect.PtInRect(point))
            continue;
        auto text = CString(FormatText("%d%%", static_cast<int>(share)));
        auto size = dc.GetTextExtent(text);
        dc.FillSolidRect(point.x, point.y - TickLength, 1, TickLength, plain);
        // The 0 keeps off the labels of the other axis.
        write(text, point.x - std::min<int>(size.cx / 2, share == 0 ? Gap / 2 : size.cx), point.y + size.cy / 2);
    }
}

void CSectorDynamic::DrawTrail(CDC& dc, const ScatterPlot& plot) const
{
    constexpr int Marker = 8, Edge = 2;
    std::vector<POINT> points;
    auto add = [&](double share, double change) {
        // Points outside the plot are dropped, and the line joins their neighbours directly.
        if (auto point = plot.ToPoint(share, change); plot.GetRect().PtInRect(point))
            points.push_back(point);
    };
    for (auto& point : m_trail)
        add(point.share, point.change);
    if (points.empty())
        return;
    // The bubble itself ends the line. It is added after the empty check, so a selection without a
    // trail draws nothing.
    if (auto now = std::ranges::find(m_bubbles, m_selected, &SectorBubble::symbol); now != m_bubbles.end())
        add(now->share, now->change);
    CPen pen(PS_SOLID, 1, TrailColor);
    CContextObjHandler<CPen> usesPen(&dc, &pen);
    dc.Polyline(points.data(), static_cast<int>(points.size()));
    // A single point makes no line, and this start marker is then the whole trail. For a start at
    // (100, 50) the marker spans 92 to 100 and 46 to 54, left of the point.
    CRect start(points[0].x - Marker, points[0].y - Marker / 2, points[0].x, points[0].y + Marker / 2);
    CDrawFunc::DrawChartBorder(&dc, start, TrailColor, Edge);
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

// Small bubbles lie on large ones.
const CSectorDynamic::Drawn* CSectorDynamic::FindBubble(CPoint point) const
{
    // Tests the circle, not its rectangle. At a width of 20 the radius is 10: an offset of (6, 8)
    // gives 36 + 64 = 100 and hits, (8, 8) gives 128 and misses.
    auto holds = [&](const Drawn& drawn) {
        auto centre = drawn.rect.CenterPoint();
        int x = point.x - centre.x, y = point.y - centre.y, radius = drawn.rect.Width() / 2;
        return x * x + y * y <= radius * radius;
    };
    // Goes from the last drawn to the first, so the bubble on top wins. The result points into
    // m_drawn and lasts until that is next cleared.
    auto found = std::find_if(m_drawn.rbegin(), m_drawn.rend(), holds);
    return found == m_drawn.rend() ? nullptr : &*found;
}

void CSectorDynamic::OnMouseMove(UINT, CPoint point)
{
    Default();
    TRACKMOUSEEVENT track { .cbSize = sizeof track, .dwFlags = TME_LEAVE, .hwndTrack = GetSafeHwnd() };
    TrackMouseEvent(&track);
    auto* frame = m_pane->GetMainFrame();
    if (!frame)
        return;
    auto* hot = FindBubble(point);
    frame->SetStatusText(!hot ? CString()
                              : CString(FormatText("%s %s %s:%.2f%%  %s:%.2f%%", hot->bubble->name.GetString(),
                                    hot->bubble->symbol.GetString(), GetValueName().GetString(), hot->bubble->share,
                                    GetString(ChangeText).GetString(), hot->bubble->change)));
}

void CSectorDynamic::OnMouseLeave()
{
    if (auto* frame = m_pane->GetMainFrame())
        frame->SetStatusText({});
}

void CSectorDynamic::OnLButtonDown(UINT, CPoint point)
{
    m_pane->SetFocus();
    auto* hit = FindBubble(point);
    auto symbol = hit ? hit->bubble->symbol : CString();
    // A second click on the selected bubble, or one on bare plot, clears the selection. The trail
    // is read at once, because ReadBubbles would wait for another minute.
    m_selected = symbol == m_selected ? CString() : symbol;
    ReadTrail();
    Invalidate(FALSE);
    if (!symbol.IsEmpty())
        m_pane->OnScatterItemClicked(symbol);
}

INT_PTR CSectorDynamic::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* hit = FindBubble(point);
    if (!hit)
        return -1;
    auto& bubble = *hit->bubble;
    auto text = CString(FormatText("%s\r\n%s:%5.2f%%\r\n%s:%5.2f%%\r\n%s: %.0f", bubble.name.GetString(),
        GetValueName().GetString(), bubble.share, GetString(ChangeText).GetString(), bubble.change,
        GetString(texts::Turnover).GetString(), bubble.turnover));
    // The place in m_drawn plus 1 serves as the tool's id; a different id makes MFC renew the tip
    // when the mouse moves to another bubble.
    auto tool = hit - m_drawn.data() + 1;
    CXTPToolTipContext::FillInToolInfo(info, this, hit->rect, tool, text);
    return tool;
}
