/*
 * Shows one symbol in four tick pages under a header of fields, with a tool bar to type or search
 * for it. A change of symbol, whether typed, taken from an order or caused by a moved id, ends in
 * SetSymbol, which switches the shared key and settings before it tells the pages. Quote
 * notifications come through the symbol hub, where the window is registered from OnCreate to
 * OnDestroy. While synchronization is on, a symbol the user enters is passed to the order forms,
 * and one from the forms is shown here.
 */
#include "trade/mini/MiniTradeQuoteWnd.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/quotes/StockSource.h"
#include "libs/quotes/TradedSymbol.h"
#include "panes/tick/chart/ChartChoices.h"
#include "panes/tick/children/TickKWnd.h"
#include "panes/tick/quotes/TickQuoteWnd.h"
#include "panes/tick/tables/TickTSWnd.h"
#include "platform/toolkit/bars/Control.h"
#include "services/StockMgr.h"
#include "shell/Messages.h"
#include "trade/frame/QuoteToOrder.h"
#include "trade/mini/MiniTradeQuoteTab.h"
#include "ui/quote/QuoteFields.h"
#include "ui/SymbolSearchBox.h"
#include "util/ColorSet.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CMQTickChartWnd, CTickChartWnd)
IMPLEMENT_DYNCREATE(CMiniTradeQuoteWnd, CMiniTradeBaseWnd)

BEGIN_MESSAGE_MAP(CMiniTradeQuoteWnd, CMiniTradeBaseWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_COMMAND(SwitchSymbol, OnSwitchSymbol)
ON_COMMAND(SearchSymbol, OnSearchSymbol)
ON_COMMAND(Synchronize, OnSynchronize)
ON_COMMAND_RANGE(LargerFont, SmallerFont, OnFontCommand)
END_MESSAGE_MAP()

namespace {

constexpr UINT BarId = 25281, PagesId = 1001, HeaderId = 1002;
constexpr UINT SymbolCaption = 5012, SynchronizeText = 25277, EndSynchronizationText = 25273;
constexpr UINT ChartTitle = 39051, QuoteTitle = 39052, TradesTitle = 39053, KChartTitle = 39058;
constexpr int QuotePage = 1, TradesPage = 2;
constexpr int SymbolBoxWidth = 150, BoxRows = 20;
constexpr int SpotRelation = 3;

CString GetUnderlyingOf(const CString& option)
{
    // The listed relation is preferred and its first entry taken; otherwise GetUnderlyingId is
    // asked. With no key and no relation the result is an empty string, which SetSymbol ignores.
    PooledKey key(option);
    CStringArray related;
    CString symbol;
    if (CStockMgr2::GetRelationIDs(key.Get(), SpotRelation, related))
        return related[0];
    if (key.Get())
        GetUnderlyingId(key.Get(), symbol);
    return symbol;
}

}

TickChartOptions CMQTickChartWnd::GetChartOptions(CTickModeData& settings, CStockKey& key) const
{
    auto options = CTickChartWnd::GetChartOptions(settings, key);
    options.showsStatus = options.showsCdp = options.marksPrices = options.marksVolume = false;
    return options;
}

// ---- Life ---------------------------------------------------------------------------------------------------------

CMiniTradeQuoteWnd::CMiniTradeQuoteWnd()
{
    m_settings.SetShowInd(0);
    m_settings.SetShowTab(1);
    m_settings.SetTabAlignType(CTickModeData::TabsAtBottom);
    m_settings.SetLayout(LayoutSingle);
    m_settings.Normalize();
}

CMiniTradeQuoteWnd::~CMiniTradeQuoteWnd()
{
    DestroyWindow();
}

int CMiniTradeQuoteWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CMiniTradeBaseWnd::OnCreate(create) == -1)
        return -1;
    // Classes and titles are matched by position, and QuotePage and TradesPage index the same
    // order: 1 is the quote page, 2 the trades.
    m_pages.SetChildClasses({ RUNTIME_CLASS(CMQTickChartWnd), RUNTIME_CLASS(CTickQuoteWnd), RUNTIME_CLASS(CTickTSWnd),
        RUNTIME_CLASS(CTickKWnd) });
    m_pages.SetTabTitles({ ChartTitle, QuoteTitle, TradesTitle, KChartTitle });
    m_pages.SetActiveChild(QuotePage);
    m_header.SetFieldIds(
        { market::FieldName, market::FieldPrice, market::FieldChange, market::FieldChangeRatio, market::FieldVolume });
    if (!m_pages.CreateChild(this, PagesId - 1)
        || !m_header.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, HeaderId)
        || !CreateSymbolBar())
        return -1;
    m_pages.ShowChild(true);
    // Notifications are asked for last, once the pages and the header exist to receive them. A
    // failure above returns -1 without registering.
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    return 0;
}

void CMiniTradeQuoteWnd::OnDestroy()
{
    // The hub must stop sending before the pages and the key go, since OnQuoteNotify uses both.
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    m_pages.DestroyWindow();
    m_stockKey.Clear();
    CMiniTradeBaseWnd::OnDestroy();
}

void CMiniTradeQuoteWnd::LayOut(CRect area)
{
    area.DeflateRect(2, 1);
    // An area 100 high shrinks to 98, and a header of 30 leaves 68 for the pages. When the header
    // wants more than there is, the pages get height 0 instead of a negative one.
    int height = m_header.GetWantedHeight();
    m_header.MoveWindow(area.left, area.top, area.Width(), height);
    area.top = std::min<int>(area.bottom, area.top + height);
    m_pages.MoveWindow(area);
}

void CMiniTradeQuoteWnd::ApplyFontSize(int size)
{
    if (m_settings.GetFontSize() == size)
        return;
    m_settings.SetFontSize(size);
    Rearrange();
    m_pages.OnFontChange();
}

LRESULT CMiniTradeQuoteWnd::OnColorsChanged(WPARAM, LPARAM)
{
    m_pages.OnColorChange();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

// ---- The symbol ---------------------------------------------------------------------------------------------------

void CMiniTradeQuoteWnd::SetSymbol(const CString& symbol)
{
    // A symbol already shown is taken again only if its key has moved to another id. Otherwise it
    // stops here like an empty or unknown one, so a symbol that the order forms hand back does not
    // start another round.
    bool isShown = m_stockKey && m_stockKey->IsMyID(symbol) && GetMovedId(*m_stockKey).IsEmpty();
    if (symbol.IsEmpty() || isShown || stock_source::Find(symbol) == market::NoSymbol)
        return;
    // The variable is not read again: what Change returns lives until the end of the function,
    // past the pages' own switch to the new key.
    auto previous = m_stockKey.Change(symbol);
    m_settings.SetActiveSymbol(symbol, TRUE);
    ReadBenchmarks(m_settings, m_stockKey, true);
    if (m_symbolBox)
        m_symbolBox->SetEditText(symbol);
    // Whether the trades page is offered is decided anew for each symbol, since delayed Hong Kong
    // stocks go without it.
    m_pages.OfferChild(TradesPage, !IsDelayedHongKongStock(m_stockKey));
    m_pages.ChangeSymbol();
    m_header.Invalidate(FALSE);
}

LRESULT CMiniTradeQuoteWnd::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    if (!m_stockKey)
        return 0;
    auto notify = DataNotify::FromMessage(kind, payload);
    bool concerns = m_stockKey->OnRwSDataNotify(notify);
    // News other than a quote can show that the symbol has moved to a new id. The window then
    // hands that id to SetSymbol and returns 1, without passing this notification to the pages.
    if (auto id = concerns && !notify.IsQuote() ? GetMovedId(*m_stockKey) : CString(); !id.IsEmpty())
        return SetSymbol(id), 1;
    // The pages also get notifications about other symbols and learn from the second argument
    // whether the shown one is concerned. The header is repainted only for its own symbol.
    m_pages.OnRwDataNotify(notify, concerns);
    if (concerns)
        m_header.Invalidate(FALSE);
    return concerns;
}

LRESULT CMiniTradeQuoteWnd::OnReload(WPARAM, LPARAM)
{
    if (!m_stockKey)
        return 0;
    m_stockKey.Reload();
    m_pages.OnReload();
    m_header.Invalidate(FALSE);
    return 1;
}

// ---- The order forms ----------------------------------------------------------------------------------------------

// A combination of options has no quote of its own.
void CMiniTradeQuoteWnd::TrackTradeSymbol(const COrder& order)
{
    if (GetQuoteTab() && GetQuoteTab()->GetFile().IsSynchronized())
        SetSymbol(order.market == GX_DEAL_OPTION2 ? GetUnderlyingOf(order.symbol) : COrderUtil::GetQuoteSymbol(order));
}

bool CMiniTradeQuoteWnd::FillOrderFromQuote(CStockKey& quote, int field, bool onlyAsks)
{
    return GetQuoteTab() && TradeFromQuote(GetQuoteTab()->GetTradePane(), &quote, field, onlyAsks);
}

void CMiniTradeQuoteWnd::SetSymbolFromUser(const CString& symbol)
{
    SetSymbol(symbol);
    auto* parameters = Services().GetSysParam();
    auto* recent = Services().GetRecentSymbolMgr();
    // Symbols enter the recent list only from here and only if the system parameter asks for it,
    // so those that merely follow an order do not fill it.
    if (recent && parameters && parameters->RemRecentSymbol)
        recent->Add(symbol);
    if (GetQuoteTab() && GetQuoteTab()->GetFile().IsSynchronized())
        GetQuoteTab()->GiveSymbolToTrade(symbol);
}

// ---- The tool bar -------------------------------------------------------------------------------------------------

bool CMiniTradeQuoteWnd::CreateSymbolBar()
{
    if (!LoadBar(BarId))
        return false;
    auto& controls = *GetBar().GetControls();
    // The control that the loaded bar has under this id makes way for the combo box. The bar owns
    // the new one, and m_symbolBox only borrows it.
    controls.Remove(controls.FindControl(UINT { SymbolBox }));
    m_symbolBox = static_cast<CFAPSymbolComboBox*>(controls.Add(new CFAPSymbolComboBox, SymbolBox, 0));
    m_symbolBox->SetDropDownListStyle(TRUE);
    m_symbolBox->SetDropDownItemCount(BoxRows);
    m_symbolBox->SetCaption(GetString(SymbolCaption));
    m_symbolBox->SetStyle(xtpButtonCaption);
    m_symbolBox->SetWidth(SymbolBoxWidth);
    m_symbolBox->CreateEdit();
    ShowSynchronization();
    return true;
}

void CMiniTradeQuoteWnd::ShowSynchronization()
{
    auto* button = GetBar().GetControls()->FindControl(UINT { Synchronize });
    if (!button || !GetQuoteTab())
        return;
    bool isOn = GetQuoteTab()->GetFile().IsSynchronized();
    button->SetChecked(isOn);
    button->SetTooltip(GetString(isOn ? EndSynchronizationText : SynchronizeText));
}

void CMiniTradeQuoteWnd::OnSynchronize()
{
    if (!GetQuoteTab())
        return;
    auto& file = GetQuoteTab()->GetFile();
    // The state is kept in the file alone, so the button is set from it afterwards.
    file.SetSynchronized(!file.IsSynchronized());
    ShowSynchronization();
}

void CMiniTradeQuoteWnd::OnFontCommand(UINT id)
{
    StepFontSize(m_settings.GetFontSize(), id == LargerFont);
}

// Enter, or a row of its list.
BOOL CMiniTradeQuoteWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto& header = *reinterpret_cast<const NMHDR*>(lParam);
    if (header.code != XTP_NOTIFY_EXECUTE || header.idFrom != SymbolBox)
        return CMiniTradeBaseWnd::OnNotify(wParam, lParam, result);
    auto text = m_symbolBox->GetEditText().Trim();
    m_symbolBox->SetEditText(text);
    // Taking the symbol may end with this window destroyed, and m_symbolBox with it. After that
    // call no member may be touched until the guard has been tested.
    WindowGuard alive(this);
    if (!text.IsEmpty())
        TakeTypedSymbol(m_symbolBox->TakeWantsSearch());
    if (auto* edit = alive ? m_symbolBox->GetEditCtrl() : nullptr; edit && !text.IsEmpty()) {
        edit->SetFocus();
        edit->SetSel(0, -1);
    }
    *result = 1;
    return TRUE;
}

void CMiniTradeQuoteWnd::TakeTypedSymbol(bool searches)
{
    auto text = m_symbolBox->GetEditText().Trim();
    CString symbol, shown;
    WindowGuard alive(this);
    // A search may start from an empty text, while a plain switch needs one. Either may find
    // nothing, and the current symbol then stays.
    bool isFound = searches ? PickSymbolIntoEdit(nullptr, this, text, symbol, shown) != 0
                            : !text.IsEmpty() && OpenSymbolSearch(this, text, symbol);
    if (isFound && alive && !symbol.IsEmpty())
        SetSymbolFromUser(symbol);
}

// The keys of the symbol box are neither the window's nor a page's.
BOOL CMiniTradeQuoteWnd::PreTranslateMessage(MSG* message)
{
    auto* edit = m_symbolBox ? m_symbolBox->GetEditCtrl() : nullptr;
    // Only WM_CHAR is taken out of the usual handling. It needs no TranslateMessage, being itself
    // the result of one; key-down messages still go to the base.
    if (message->message != WM_CHAR || !edit || message->hwnd != edit->m_hWnd)
        return CMiniTradeBaseWnd::PreTranslateMessage(message);
    ::DispatchMessage(message);
    return TRUE;
}
