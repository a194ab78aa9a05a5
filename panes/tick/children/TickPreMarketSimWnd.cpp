/*
 * Shows a contract's trial matches before the opening as a list or as a chart, with two buttons to
 * switch between them. Both views are created once and stay alive; ArrangeViews decides which one
 * is visible and is run after changes of size, symbol, visibility or choice. When the symbol has
 * no such matches, or the user's entitlement makes them wait, both views are hidden and OnDraw
 * paints a notice instead. The choice itself lives in the page's settings, not in the window.
 */
#include "panes/tick/children/TickPreMarketSimWnd.h"

#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/TickTSWnd.h"
#include "panes/tick/TickModeData.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr int TrialHoursAttribute = 23, TailMinutes = 2;
constexpr UINT ListButtonId = 1101, ChartButtonId = 1102;
constexpr UINT ButtonPictures[] = { 7656, 7662 }; // + color style
constexpr CSize ButtonSize { 32, 16 };
constexpr int TopMargin = 2, StripHeight = 20, ButtonStep = 36;

bool HasTrialMatches(const CStockAttr& symbol)
{
    int type = symbol.GetSymbolType();
    return symbol.GetExchID() == ExchangeTaiwanFutures
        && (type == TypeOption || (type == TypeFutures && symbol.GetSubType() != SubTypeSpread));
}

// "HHMMhhmm"
std::optional<TradeSection> ParseSection(const CString& text)
{
    // The eight digits are read as one number: "08300845" becomes 8300845, which splits into 830
    // and 845 and then into 30600 and 31500 seconds after midnight. Text that yields zero, such as
    // an empty field, gives no section.
    int times = std::atoi(text), start = times / 10000, end = times % 10000;
    auto seconds = [](int hhmm) { return (hhmm / 100 * 60 + hhmm % 100) * 60; };
    return times > 0 ? std::optional(TradeSection { seconds(start), seconds(end) }) : std::nullopt;
}

}

// ---- The chart ----------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickPMSChartWnd, CTickChartWnd)

BEGIN_MESSAGE_MAP(CTickPMSChartWnd, CTickChartWnd)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
END_MESSAGE_MAP()

TickChartOptions CTickPMSChartWnd::GetChartOptions(CTickModeData& settings, CStockKey& key) const
{
    std::vector<TradeSection> sections;
    int tail = 0;
    for (auto* name : { "V1", "V2" }) {
        CString text;
        if (auto section = key.GetExtAttrField(TrialHoursAttribute, name, text) ? ParseSection(text) : std::nullopt) {
            sections.push_back(*section);
            // Only a second section brings a tail; with V1 alone, or with neither, it stays 0.
            tail = name == std::string_view("V2") ? TailMinutes : 0;
        }
    }
    auto options = TickChartOptions::ReadPricesOnly(settings, key);
    options.sessions = TimeAxis(sections, tail);
    options.tradeSet = SetPreMarketMatches;
    options.minutes = SeriesSource::OfTrades(key, 60, SetPreMarketMatches);
    // Adding the volumes up would count the same orders repeatedly: matches of 100, 120 and 110 in
    // one minute stand for 120, not 330.
    options.minutes.keepsLargestVolume = true; // each match is of all orders again
    options.hasTickAxis = options.labelsPercents = false;
    options.prefersSeconds = true;
    options.shape = PriceLine::Band;
    options.scaleMode = ScaleOfSymbol;
    options.volume = VolumeLayout::Inside;
    options.marksPrices = true;
    return options;
}

// ---- The child ----------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CTickPreMarketSimWnd, CTickChildWnd)

BEGIN_MESSAGE_MAP(CTickPreMarketSimWnd, CTickChildWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_VSCROLL()
ON_WM_KEYDOWN()
ON_COMMAND_RANGE(ListButtonId, ChartButtonId, OnViewButton)
END_MESSAGE_MAP()

int CTickPreMarketSimWnd::OnCreate(const CREATESTRUCT* create)
{
    // Returning -1 from WM_CREATE makes Windows destroy the window, so the tab does not come into
    // being without the page's settings.
    if (CTickChildWnd::OnCreate(create) == -1 || !GetModeData())
        return -1;
    constexpr int FirstViewId = 7713;
    // The order has to follow the View values, as GetView and the button IDs both derive their
    // index from them.
    m_views = { std::make_unique<CTickPMSTSWnd>(), std::make_unique<CTickPMSChartWnd>() };
    for (UINT index = 0; index < m_views.size(); ++index) {
        if (!m_buttons[index].Create("", WS_CHILD | WS_CLIPSIBLINGS | BS_CENTER, CRect(), this, ListButtonId + index))
            return -1;
        m_views[index]->SetParentPane(this);
        if (!m_views[index]->CreateChild(this, FirstViewId - 1 + static_cast<int>(index)))
            return -1;
        // Both start hidden; ArrangeViews shows the chosen one once the tab itself is shown.
        m_views[index]->ShowChild(false);
    }
    LoadButtonPictures();
    return 0;
}

void CTickPreMarketSimWnd::LoadButtonPictures()
{
    // The column is added to a resource ID, so a missing color set or a negative column falls back
    // to 0.
    auto style = GetColorSet() ? static_cast<UINT>(std::max(GetColorSet()->GetStyleColumn(), 0)) : 0;
    for (std::size_t index = 0; index < m_buttons.size(); ++index)
        m_buttons[index].InitBitmap(ButtonPictures[index] + style, ButtonSize, 0);
}

CTickPreMarketSimWnd::Cover CTickPreMarketSimWnd::FindCover() const
{
    auto* key = GetStockKey();
    if (!key || !HasTrialMatches(*key) || !IsChildTypeAvailable())
        return Cover::Unsupported;
    // Tested last, so the notice about waiting appears only for symbols that do have trial
    // matches. The result depends on the symbol's state and can change while the tab is open.
    bool waits = IsEntitlementLimited() && CExchAuthUtil::IsInTradingTime(key->GetField(FieldState));
    return waits ? Cover::AfterClose : Cover::None;
}

CTickPreMarketSimWnd::View CTickPreMarketSimWnd::GetChosenView() const
{
    // Any stored value other than ChartView counts as the list, which keeps GetView's index within
    // the two views.
    return GetModeData() && GetModeData()->GetPreMarketSim() == ChartView ? ChartView : ListView;
}

void CTickPreMarketSimWnd::ArrangeViews()
{
    if (!GetSafeHwnd() || !m_views.back())
        return;
    CRect area;
    GetClientRect(&area);
    // Refreshed only here; painting, printing and the check for incoming quotes all rely on this
    // stored value.
    m_cover = FindCover();
    bool isOpen = IsChildShown() && m_cover == Cover::None && area.Height() >= TopMargin + StripHeight;
    CPoint corner(area.left, area.top + TopMargin + (StripHeight - ButtonSize.cy) / 2);
    for (auto& button : m_buttons) {
        button.SetCheck(&button == &m_buttons[GetChosenView() - ListView]);
        button.MoveWindow(CRect(corner, ButtonSize));
        // A button that does not fit entirely is hidden: the second spans 36 to 68, so a client
        // area narrower than 68 shows just the first.
        button.ShowWindow(isOpen && corner.x + ButtonSize.cx <= area.right ? SW_SHOWNA : SW_HIDE);
        corner.x += ButtonStep;
    }
    area.top += TopMargin + StripHeight;
    for (auto view : { ListView, ChartView }) {
        bool isShown = isOpen && view == GetChosenView();
        GetView(view).MoveWindow(area);
        // A view that is already in the right state gets no ShowChild, so resizing does not show
        // it anew.
        if (GetView(view).IsChildShown() != isShown)
            GetView(view).ShowChild(isShown);
    }
    Repaint();
}

void CTickPreMarketSimWnd::OnViewButton(UINT id)
{
    auto* settings = GetModeData();
    // IDs and views run in the same order: 1102 - 1101 + 1 = 2, which is ChartView. Pressing the
    // button of the current view does not mark the page as changed.
    if (int view = static_cast<int>(id - ListButtonId) + ListView; settings && view != settings->GetPreMarketSim()) {
        settings->SetPreMarketSim(view);
        NotifyPageChanged();
    }
    ArrangeViews();
    if (auto* pane = GetTickPane())
        pane->SetFocus();
}

void CTickPreMarketSimWnd::OnSymbolChange()
{
    // The view open so far is told first. One that ArrangeViews opens for the new symbol learns of
    // it through ShowChild instead.
    for (auto& view : m_views) {
        if (view && view->IsChildShown())
            view->ChangeSymbol();
    }
    ArrangeViews();
}

void CTickPreMarketSimWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    // A quote can change the symbol's state and with it the cover; comparing first avoids a new
    // layout at every quote.
    if (isForPaneSymbol && FindCover() != m_cover)
        ArrangeViews();
    for (auto& view : m_views) {
        if (view && view->IsChildShown())
            view->OnRwDataNotify(notify, isForPaneSymbol);
    }
}

void CTickPreMarketSimWnd::OnReload()
{
    ArrangeViews();
    for (auto& view : m_views) {
        if (view && view->IsChildShown())
            view->OnReload();
    }
}

void CTickPreMarketSimWnd::OnFontChange()
{
    for (auto& view : m_views) {
        if (view && view->IsChildShown())
            view->OnFontChange();
    }
    Repaint();
}

void CTickPreMarketSimWnd::OnColorChange()
{
    LoadButtonPictures();
    // Unlike the other events passed on here, this one also reaches the hidden view.
    for (auto& view : m_views) {
        if (view)
            view->OnColorChange();
    }
    Repaint();
}

void CTickPreMarketSimWnd::OnDraw(CDC* dc)
{
    DrawBackground(dc);
    auto* key = GetStockKey();
    if (m_cover == Cover::Unsupported)
        DrawNotice(dc, FormatText(GetString(texts::PageNotSupported), GetTickChildTitle(ChildPreMarket)));
    else if (m_cover == Cover::AfterClose && key)
        DrawEntitlementNotice(dc, *key, GetTickChildTitle(ChildPreMarket));
}

void CTickPreMarketSimWnd::Print(CDC* dc, int scale)
{
    OnDraw(dc);
    // A child draws from its own corner, so the origin is moved to its place within this window:
    // at scale 2, a button at (36, 4) prints from (72, 8). OffsetViewportOrg returns the previous
    // origin, which is restored for the next child.
    auto printAt = [&](CWnd& window, auto print) {
        CRect place;
        window.GetWindowRect(&place);
        ScreenToClient(&place);
        auto origin = dc->OffsetViewportOrg(scale * place.left, scale * place.top);
        print();
        dc->SetViewportOrg(origin);
    };
    if (m_cover != Cover::None)
        return;
    for (auto& button : m_buttons)
        printAt(button, [&] { button.Printing(dc); });
    auto& view = GetView(GetChosenView());
    printAt(view, [&] { view.Print(dc, scale); });
}

void CTickPreMarketSimWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    // This window receives the scrolling and paging input, so it passes it on to the list,
    // whichever view is chosen.
    GetView(ListView).SendMessage(WM_VSCROLL, MAKELONG(code, position));
}

void CTickPreMarketSimWnd::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    GetView(ListView).SendMessage(WM_KEYDOWN, key, MAKELONG(repeats, flags));
}
