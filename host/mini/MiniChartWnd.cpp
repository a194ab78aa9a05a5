/*
 * Stacks the name of a symbol, its intraday chart and its quote rows in one window and keeps them
 * fed. SetSymbol changes the shared key and settings first and then tells both children, which
 * read them through this host. Notices come from the symbol hub, pass through the key and go on to
 * the children that are shown. The layout is worked out only while m_isReady is set, from the end
 * of OnCreate until OnDestroy.
 */
#include "host/mini/MiniChartWnd.h"

#include "libs/controls/DrawFunc.h"
#include "libs/market/Fields.h"
#include "libs/mini/MiniWV.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "panes/tick/chart/ChartChoices.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CMiniWVTickChartWnd, CTickChartWnd)
IMPLEMENT_DYNCREATE(CMiniWVQuoteWnd, CTickQuoteWnd)
IMPLEMENT_DYNCREATE(CMiniWVChartWnd, CWnd)

BEGIN_MESSAGE_MAP(CMiniWVChartWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

namespace {

constexpr int ColorBackLeft = 435, ColorBackRight = 436;

void DrawGradient(CDC* dc, const CTickChildWnd& child)
{
    CRect client;
    child.GetClientRect(&client);
    CDrawFunc::DrawGradientFill(dc, client, child.GetColor(ColorBackLeft), child.GetColor(ColorBackRight));
}

}

// ---- The pages ----------------------------------------------------------------------------------------------------

void CMiniWVTickChartWnd::DrawBackground(CDC* dc)
{
    DrawGradient(dc, *this);
}

TickChartOptions CMiniWVTickChartWnd::GetChartOptions(CTickModeData& settings, CStockKey& key) const
{
    // The base class fills in the options first, so that the lines below have the last word.
    auto options = CTickChartWnd::GetChartOptions(settings, key);
    options.isTransparent = true;
    options.showsStatus = options.showsCdp = options.marksPrices = options.marksVolume = false;
    return options;
}

void CMiniWVQuoteWnd::DrawBackground(CDC* dc)
{
    DrawGradient(dc, *this);
}

int CMiniWVQuoteWnd::GetPreferredHeight(CDC* dc) const
{
    constexpr int Margin = 5;
    auto* key = GetStockKey();
    if (!key)
        return Margin;
    int line = std::max(GetFontHeight(dc, FontText, false, true), GetFontHeight(dc, FontDigit, false, true));
    // Two entries of the plan count as one line: 8 entries at a line height of 15 give 4 * 15 + 5
    // = 65.
    return line * static_cast<int>(PlanQuotePanel(*key, QuoteForm::Rows).upper.size() / 2) + Margin;
}

// ---- The window ---------------------------------------------------------------------------------------------------

CMiniWVChartWnd::CMiniWVChartWnd()
{
    m_settings.SetLayout(LayoutChartAbove);
    m_settings.SetVolume(CTickModeData::VolumeInside);
    m_settings.m_font.ResetToDefault();
}

int CMiniWVChartWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr UINT NameId = 1002;
    if (CWnd::OnCreate(create) == -1
        || !m_name.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, CRect(), this, NameId))
        return -1;
    m_name.SetFieldIds({ market::FieldName });
    int index = 0;
    for (auto* child : GetChildren()) {
        child->SetParentPane(this);
        if (!child->CreateChild(this, index++))
            return -1;
    }
    // Set once all children have their windows, since Arrange moves them. The hub comes after it,
    // so the first notice finds the window complete.
    m_isReady = true;
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(*this);
    return 0;
}

void CMiniWVChartWnd::OnDestroy()
{
    // The hub lets go first, so no notice reaches a child that is being destroyed. The key is
    // cleared last, when no child window is left to use it.
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(*this);
    ShowChildren(false);
    m_isReady = false;
    for (auto* child : GetChildren())
        child->DestroyWindow();
    m_stockKey.Clear();
    CWnd::OnDestroy();
}

void CMiniWVChartWnd::SetSymbol(const CString& symbol)
{
    // What Change returns lives until the end of the method, so it outlasts the switch of both
    // children to the new key.
    auto previous = m_stockKey.Change(symbol);
    m_settings.SetActiveSymbol(symbol, TRUE);
    ReadBenchmarks(m_settings, m_stockKey, true);
    for (auto* child : GetChildren())
        child->ChangeSymbol();
    InvalidateName();
    Arrange();
}

void CMiniWVChartWnd::ShowChildren(bool areShown)
{
    for (auto* child : GetChildren()) {
        if (child->IsChildShown() != areShown)
            child->ShowChild(areShown);
    }
}

void CMiniWVChartWnd::OnSize(UINT, int, int)
{
    Arrange();
}

void CMiniWVChartWnd::Arrange()
{
    if (!m_isReady)
        return;
    CRect client;
    GetClientRect(client);
    CClientDC dc(this);
    int chartTop = m_name.GetWantedHeight();
    // The quotes get the height they ask for, but at most the lower half. In a height of 300, a
    // wish of 100 puts their top at 200, and a wish of 180 puts it at 150.
    int quoteTop = std::max(client.CenterPoint().y, client.bottom - m_quote.GetPreferredHeight(&dc));
    m_name.MoveWindow(0, 0, client.right, chartTop);
    m_chart.MoveWindow(0, chartTop, client.right, std::max(quoteTop - chartTop, 0));
    m_quote.MoveWindow(0, quoteTop, client.right, client.bottom - quoteTop);
}

void CMiniWVChartWnd::OnPaint()
{
    CPaintDC dc(this);
    DrawGradient(&dc, m_chart); // the children cover the rest
}

LRESULT CMiniWVChartWnd::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    if (!m_stockKey)
        return 0;
    auto notify = DataNotify::FromMessage(kind, payload);
    bool concerns = m_stockKey->OnRwSDataNotify(notify) != 0;
    // A notice that is no quote can mean that the stock goes on under another id. SetSymbol then
    // starts anew with that id, and the notice, which was for the old key, goes no further.
    if (auto id = concerns && !notify.IsQuote() ? GetMovedId(*m_stockKey) : CString(); !id.IsEmpty())
        return SetSymbol(id), 0;
    if (concerns) // its badge may be another
        InvalidateName();
    // Shown children also get notices that don't concern the symbol; the flag tells them which is
    // which.
    for (auto* child : GetChildren()) {
        if (child->IsChildShown())
            child->OnRwDataNotify(notify, concerns);
    }
    return 0;
}

LRESULT CMiniWVChartWnd::OnReload(WPARAM, LPARAM)
{
    if (!m_stockKey)
        return 1;
    m_stockKey.Reload();
    for (auto* child : GetChildren()) {
        if (child->IsChildShown())
            child->OnReload();
    }
    return 1;
}

LRESULT CMiniWVChartWnd::OnColorsChanged(WPARAM, LPARAM)
{
    for (auto* child : GetChildren())
        child->OnColorChange();
    // This reaches the name too, which is not among GetChildren.
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

void CMiniWVChartWnd::OpenSymbolPage(const CString& symbol)
{
    // SendMessage returns only when the request has been handled, so the pointer need not outlast
    // this call.
    if (auto* frame = GetMainFrameOf(nullptr))
        frame->GetWnd()->SendMessage(WM_FRAME_REQUEST, MiniOpenSymbol, reinterpret_cast<LPARAM>(symbol.GetString()));
}
