/*
 * Shows one Hong Kong symbol in a header with a title and two strips, above ten cells, two of
 * which are tab containers. ShowSymbol is the hub: it changes the stock key, lays out the children
 * and shows or hides them, and it does nothing until the page is initialized and active. Timers
 * and data notifications are then handed down to the children. Requests from the children go up to
 * the tick page around it if there is one, else to the module view or the main frame.
 */
#include "panes/tick/hk/HKPageWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/text/Texts.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PrintChild.h"
#include "pages/pane/ToolMgr.h"
#include "panes/tick/chart/ChartChoices.h"
#include "panes/tick/chart/ToolChild.h"
#include "panes/tick/hk/HKModuleViewWnd.h"
#include "panes/tick/hk/TickIndexWnd.h"
#include "panes/tick/TabContainerWnd.h"
#include "services/HongKongPage.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/KeyBoardMap.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

IMPLEMENT_DYNCREATE(CHKPageWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CHKPageWnd, CPaneWnd)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_MOUSEWHEEL()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_SHOWTOOL, OnShowTool)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorSetChanged)
END_MESSAGE_MAP()

namespace {

// Stands in the settings until SetSymbol brings another one.
constexpr const char* FirstSymbol = "0005.HK";
constexpr UINT CycleMs = 5000, RepaintMs = 500;
constexpr int TitleLeft = 3;

// In the order of HKCell, since MakeChildren uses the same number for both. The classes are looked
// up by name at run time, so a renamed class has to be renamed here too.
constexpr std::array<const char*, HKCellCount> CellClasses { "CTickQuoteHKModule_1Wnd", "CTickSymbolInfoWnd",
    "CTickTSHKModuleWnd", "CTickQuoteHKModuleWnd", "CTickBidAskWnd", "CTabContainerWnd", "CTickCreditRateWnd",
    "CTickHKBrokerWnd", "CTabContainerWnd", "CTickNewsHKModuleWnd" };

// A title belongs to the class at the same position; places that are not filled hold null and 0.
struct Tabs {
    HKCell cell;
    std::array<const char*, CTabContainerWnd::MostChildren> classes;
    std::array<UINT, CTabContainerWnd::MostChildren> titles;
};
constexpr Tabs TabsOfCells[] = {
    { CellVolumeTabs, { "CTickRSInfoHKModuleWnd", "CTickHKModulePVHTableWnd1" }, { 39056, 39071 } },
    { CellChartTabs,
        { "CTickHKModuleDerivedWnd", "CTickHKModuleCompareWnd", "CTickChartHKModuleWnd", "CTickKHKModuleWnd" },
        { 39068, 39069, 39051, 39058 } },
};
// Taken for a tab cell that has no entry in m_subPages.
constexpr int FirstSubPage = 1;

// An unknown name gives null, so a cell can stay empty. The cast presumes that each name found
// belongs to a CTickChildWnd.
std::unique_ptr<CTickChildWnd> MakeChild(const char* className)
{
    auto* kind = CRuntimeClass::FromName(className);
    return std::unique_ptr<CTickChildWnd>(kind ? static_cast<CTickChildWnd*>(kind->CreateObject()) : nullptr);
}

// Null for an empty cell as well as for one of another kind, so callers can use it as a test.
CTabContainerWnd* AsTabs(const std::unique_ptr<CTickChildWnd>& cell)
{
    return dynamic_cast<CTabContainerWnd*>(cell.get());
}

}

// The page has settings of its own, with a valid symbol and font before any window exists;
// TakeHostSettings later copies a part of the tick page's.
CHKPageWnd::CHKPageWnd()
{
    m_settings.SetActiveSymbol(FirstSymbol, TRUE);
    m_settings.SetLayout(LayoutHongKong);
    m_settings.SetShowTab(FALSE);
    m_settings.SetShowTitle(FALSE);
    m_settings.m_font.ResetToDefault();
}

CHKPageWnd::~CHKPageWnd() = default;

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CHKPageWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the page's own ground from being painted over the children.
    create.style |= WS_CLIPCHILDREN;
    return CPaneWnd::PreCreateWindow(create);
}

// The containers get classes, titles and the active tab before their windows are created. All
// children start hidden, and ShowChildren then brings up those that are needed.
void CHKPageWnd::MakeChildren()
{
    m_strips[IndexStrip] = std::make_unique<CTickStockIndexWnd>();
    m_strips[IndustryStrip] = std::make_unique<CTickIndustryWnd>();
    for (std::size_t cell = 0; cell < HKCellCount; ++cell)
        m_cells[cell] = MakeChild(CellClasses[cell]);
    for (auto& tabs : TabsOfCells) {
        // Used without a test, so the cells in TabsOfCells have to be tab containers in
        // CellClasses.
        auto* container = AsTabs(m_cells[tabs.cell]);
        std::array<CRuntimeClass*, CTabContainerWnd::MostChildren> classes {};
        // Places without a name become null instead of being looked up.
        std::ranges::transform(tabs.classes, classes.begin(),
            [](const char* name) { return name ? CRuntimeClass::FromName(name) : nullptr; });
        container->SetChildClasses(classes);
        container->SetTabTitles(tabs.titles);
        auto kept = m_subPages.find(static_cast<int>(tabs.cell));
        container->SetActiveChild(kept == m_subPages.end() ? FirstSubPage : kept->second);
    }
    int id = 0;
    ForEachChild([&](CTickChildWnd& child) {
        child.SetParentPane(this);
        child.CreateChild(this, id++);
        child.ShowWindow(SW_HIDE);
    });
}

void CHKPageWnd::Initialize()
{
    // ShowSymbol needs the base class initialized, m_isShown set and the children made, as
    // LayoutChildren moves the strips without testing them. The timers start when there is
    // something to update.
    CPaneWnd::Initialize();
    m_isShown = true;
    MakeChildren();
    ShowSymbol();
    SetTimer(CycleTimer, CycleMs, nullptr);
    SetTimer(RepaintTimer, RepaintMs, nullptr);
}

void CHKPageWnd::OnDestroy()
{
    MarkClosing();
    // The children go while the stock key still holds its symbol; it is cleared only after them.
    ForEachChild([](CTickChildWnd& child) { child.DestroyWindow(); });
    m_stockKey.Clear();
    CPaneWnd::OnDestroy();
}

void CHKPageWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    // Before Initialize the state is left as it is. Afterwards the exchange stores the new one and
    // ends the call if nothing changed.
    if (!IsInitialized() || std::exchange(m_isShown, isShown) == isShown)
        return;
    if (isShown)
        return ShowSymbol();
    ShowChildren(false);
    // A hidden page holds no symbol; ShowSymbol sets the key again when the page comes back.
    m_stockKey.Clear();
}

void CHKPageWnd::OnTimer(UINT_PTR id)
{
    if (!m_isShown || !IsInitialized())
        return;
    // Only cells on show that derive from CTickNoToolChildWnd are driven from here; the strips are
    // not among the cells.
    for (auto& cell : m_cells) {
        auto* child = dynamic_cast<CTickNoToolChildWnd*>(cell.get());
        if (child && child->IsChildShown())
            id == CycleTimer ? child->OnCycleTimer() : child->OnRepaintTimer();
    }
}

// ---- The symbol ---------------------------------------------------------------------------------------------------

void CHKPageWnd::SetSymbol(const CString& symbol)
{
    // The same symbol in other case counts as no change. Before Initialize the new symbol is only
    // stored, and ShowSymbol returns at once.
    if (symbol.IsEmpty() || symbol.CompareNoCase(m_settings.GetSymbolID()) == 0)
        return;
    m_settings.SetActiveSymbol(symbol, TRUE);
    ShowSymbol();
}

void CHKPageWnd::ShowSymbol()
{
    if (!IsInitialized() || !m_isShown)
        return;
    auto& symbol = m_settings.GetSymbolID();
    // What Change returns lives until the end of the function, so it outlasts the children's move
    // to the new symbol.
    auto previous = m_stockKey.Change(symbol);
    ReadBenchmarks(m_settings, m_stockKey, true);
    // Needed for each symbol because the width of the title depends on it.
    LayoutChildren();
    // For a symbol without a Hong Kong page the children are hidden, and Draw writes a notice in
    // their place.
    ShowChildren(IsPageShown());
    Invalidate(FALSE);
}

void CHKPageWnd::ShowChildren(bool isShown)
{
    // Has to come before the hiding, since GetToolTarget finds the chart only while its container
    // is shown.
    if (!isShown)
        EndToolModeOfTarget();
    ForEachChild([&](CTickChildWnd& child) {
        // A child that changes its state gets ShowChild; one that is already on show only has to
        // take the new symbol.
        if (child.IsChildShown() != isShown)
            child.ShowChild(isShown);
        else if (isShown)
            child.ChangeSymbol();
    });
}

bool CHKPageWnd::IsPageShown() const
{
    // False both when the key found no symbol and when the symbol has no such page.
    return m_stockKey && HasHongKongPage(*m_stockKey);
}

bool CHKPageWnd::GetSymbolID(CString& symbol)
{
    symbol = m_settings.GetSymbolID();
    return !symbol.IsEmpty();
}

void CHKPageWnd::Reload()
{
    if (!m_stockKey)
        return;
    // The key is reloaded first, so that the children ask a key that has already been renewed.
    m_stockKey.Reload();
    ForEachChild([](CTickChildWnd& child) {
        if (child.IsChildShown())
            child.OnReload();
    });
    Invalidate(FALSE);
}

int CHKPageWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !m_isShown)
        return 0;
    // The symbols of an exchange have changed. The key is looked up anew if it belongs to that
    // exchange, or if there is none yet, as the symbol may be known now. The children are then
    // served by ShowSymbol and do not get this notification.
    if (auto* change = notify.AsExchSymbolChange();
        change && (!m_stockKey || change->exch == m_stockKey->GetExchID())) {
        ShowSymbol();
        return 1;
    }
    // The children on show get the notification even if it does not concern the page's symbol; the
    // flag tells them which case it is.
    bool concerns = m_stockKey && m_stockKey->OnRwSDataNotify(notify);
    ForEachChild([&](CTickChildWnd& child) {
        if (child.IsChildShown())
            child.OnRwDataNotify(notify, concerns);
    });
    return concerns;
}

// The rights may be others now.
LRESULT CHKPageWnd::OnLoginNotify(WPARAM kind, LPARAM record)
{
    // An answer to the login may make a symbol available that could not be found before; an
    // existing key is left alone.
    if (kind == QOS_LoginAnswer && !m_stockKey)
        ShowSymbol();
    for (auto& cell : m_cells) {
        auto* tabs = AsTabs(cell);
        // For a container the message goes straight to the tab on show.
        auto* child = tabs ? tabs->GetShownChild() : cell.get();
        if (child && child->GetSafeHwnd() && child->IsChildShown())
            child->SendMessage(WM_QOS_NOTIFY, kind, record);
    }
    return 0;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CHKPageWnd::TakeHostSettings(CTickModeData& host)
{
    // Copies only font and benchmarks, not the symbol. The lists are assigned through their
    // pointers, so host and page keep separate lists, and nothing is laid out or painted here.
    m_settings.m_font = host.m_font;
    m_settings.SetShowBenchmark(host.GetShowBenchmark());
    m_settings.SetBenchmarkListIndex(host.GetBenchmarkListIndex());
    for (int kind : { CBenchList::Relative, CBenchList::Absolute })
        *m_settings.GetBenchmarkList(kind) = *host.GetBenchmarkList(kind);
}

void CHKPageWnd::OnFontsChanged()
{
    // The height of a line decides the places of the cells, so the layout comes before the
    // children hear of the new font.
    LayoutChildren();
    ForEachChild([](CTickChildWnd& child) { child.OnFontChange(); });
}

LRESULT CHKPageWnd::OnColorSetChanged(WPARAM, LPARAM)
{
    ForEachChild([](CTickChildWnd& child) { child.OnColorChange(); });
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

void CHKPageWnd::OnSize(UINT, int width, int height)
{
    if (width > 0 && height > 0)
        LayoutChildren();
}

// Places header, title, strips and cells. It runs for a new size, symbol or font and leaves
// everything as it is while there is no font or the page is not initialized.
void CHKPageWnd::LayoutChildren()
{
    auto* font = m_settings.GetLargerFontRef(FontText);
    if (!font || !IsInitialized())
        return;
    CClientDC dc(this);
    CRect client;
    GetClientRect(client);
    // The header is two lines of the larger font high, but never higher than the client area.
    int quarter = client.Width() / 4, headerHeight = 2 * font->CalcTextSizeCached(&dc, "國").cy;
    m_header = { client.left, client.top, client.right, std::min<int>(client.bottom, client.top + headerHeight) };
    int titleWidth = font->CalcTextSize(&dc, FormatSymbolTitle(m_settings.GetSymbolID(), {}, TRUE)).cx;
    m_titleRect = m_header;
    m_titleRect.left += TitleLeft;
    // The title is as wide as its text, yet stays within the first quarter. At a width of 800, a
    // text of 150 ends at 153 and one of 260 at 200. The mouse handlers use the same rectangle.
    m_titleRect.right = m_titleRect.left + std::min(titleWidth, quarter - TitleLeft);

    m_strips[IndexStrip]->MoveWindow(quarter, m_header.top, quarter, m_header.Height());
    // Takes all that is left, including the remainder of the division: a width of 803 gives it 403
    // from 400 on.
    m_strips[IndustryStrip]->MoveWindow(2 * quarter, m_header.top, client.Width() - 2 * quarter, m_header.Height());
    // A child without a window, used only to ask for the font heights that children of this pane
    // get.
    CTickChildWnd ruler;
    ruler.SetParentPane(this);
    // The taller of text and digits, so that lines of either kind fit.
    int line
        = std::max(ruler.GetFontHeight(&dc, FontText, false, true), ruler.GetFontHeight(&dc, FontDigit, false, true));
    // The cells share only what lies below the header.
    client.top = m_header.bottom;
    auto places = ArrangeHKPage(client, line);
    for (std::size_t cell = 0; cell < HKCellCount; ++cell) {
        if (m_cells[cell])
            m_cells[cell]->MoveWindow(places[cell]);
    }
    Invalidate(FALSE);
}

// Before Initialize only the ground is drawn. The notice appears when the page is active but its
// symbol has no Hong Kong page; in other cases the children fill the area.
void CHKPageWnd::Draw(CDC* dc)
{
    auto* colors = DrawGround(*dc);
    if (!colors)
        return;
    if (!IsInitialized())
        return;
    DrawTitle(*dc);
    auto* font = m_settings.GetFontRef(FontText);
    if (IsPageShown() || !m_isShown || !font)
        return;
    CRect client;
    GetClientRect(client);
    client.top = m_header.bottom;
    // Saved so that font, mode and color are put back for whoever uses the context next.
    int state = dc->SaveDC();
    dc->SelectObject(font->GetFont());
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(colors->GetColor(ColorPlain));
    dc->DrawText(GetString(texts::NoHongKongPage), client, DT_CENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc->RestoreDC(state);
}

void CHKPageWnd::DrawTitle(CDC& dc)
{
    auto* font = m_settings.GetLargerFontRef(FontText);
    auto& symbol = m_settings.GetSymbolID();
    if (!font || m_titleRect.IsRectEmpty())
        return;
    auto color = GetSymbolColor(symbol, GetColorSetOf(this));
    int state = dc.SaveDC();
    dc.SelectObject(font->GetFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(color);
    dc.DrawText(FormatSymbolTitle(symbol, {}, TRUE), m_titleRect,
        DT_LEFT | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (m_isTitleHot) {
        // Underlines the title just below its text. With a text height of 20 in a title of 40 this
        // is 20 + 10 + 1 = 31; the limit, here 39, matters when a low window has cut the header.
        int textBottom = m_titleRect.CenterPoint().y + font->CalcTextSizeCached(&dc, "國").cy / 2 + 1;
        dc.FillSolidRect(
            m_titleRect.left, std::min<int>(textBottom, m_titleRect.bottom - 1), m_titleRect.Width(), 1, color);
    }
    dc.RestoreDC(state);
}

void CHKPageWnd::Paint(CDC* dc, int scale)
{
    // The page's ground goes first, since the children are printed on top of it.
    Draw(dc);
    ForEachChild([&](CTickChildWnd& child) { PrintChild(*dc, child, scale, [&] { child.Print(dc, scale); }); });
}

// ---- The tick page around it --------------------------------------------------------------------------------------

CTickChildWnd* CHKPageWnd::GetHostTab() const
{
    // Null for a document of its own, whose view does not sit inside a CTickChildWnd. The
    // functions below take this as the sign that nobody is around the page.
    return m_moduleView ? dynamic_cast<CTickChildWnd*>(m_moduleView->GetParentWnd()) : nullptr;
}

ITickHost* CHKPageWnd::GetOuterHost() const
{
    return GetHostTab() ? GetHostTab()->GetTickHost() : nullptr;
}

CPaneWnd* CHKPageWnd::GetHostPane()
{
    // Alone, the page is its own host pane; OnContextMenu relies on this to tell the two cases
    // apart.
    return GetOuterHost() ? GetOuterHost()->GetHostPane() : this;
}

bool CHKPageWnd::PutOffRepaint()
{
    return GetOuterHost() && GetOuterHost()->PutOffRepaint();
}

HKSubPages CHKPageWnd::GetSubPages() const
{
    HKSubPages subPages;
    for (std::size_t cell = 0; cell < HKCellCount; ++cell) {
        // Only containers have an entry, under their cell number. Before MakeChildren the result
        // is empty.
        if (auto* tabs = AsTabs(m_cells[cell]))
            subPages[cell] = tabs->GetActiveChild();
    }
    return subPages;
}

void CHKPageWnd::NotifyPageChanged(int)
{
    // The number of the tab is not used, because KeepPageState collects the choices of all
    // containers again.
    if (m_moduleView)
        m_moduleView->KeepPageState();
}

void CHKPageWnd::ScrollChildren(int tickIndex)
{
    for (auto& cell : m_cells) {
        // Containers are left out of the common scrolling.
        if (cell && cell->IsChildShown() && !AsTabs(cell))
            cell->OnScroll(tickIndex);
    }
}

void CHKPageWnd::LinkSymbolToPage(const CString& symbol, bool opens, bool follows)
{
    // The caller may pass a reference to the symbol in the settings, as OnLButtonDown does, and
    // that can change while the link is followed.
    auto copy = symbol;
    if (auto* outer = GetOuterHost())
        outer->LinkSymbolToPage(copy, opens, follows);
    else if (auto* frame = GetMainFrame()) {
        // Without a tick page around it the symbol goes into the frame's symbol box, and is opened
        // only on request; the last parameter has no effect then.
        frame->SetSymbolBoxText(copy, false);
        if (opens)
            frame->OpenSymbol(copy);
    }
}

void CHKPageWnd::OpenSymbolPage(const CString& symbol)
{
    LinkSymbolToPage(symbol, true, true);
}

void CHKPageWnd::TrackSymbolMenu(const CString& symbol, CPoint onScreen)
{
    // The tick page comes first; the module view opens its own menu only when there is none.
    if (auto* outer = GetOuterHost())
        outer->TrackSymbolMenu(symbol, onScreen);
    else if (m_moduleView)
        m_moduleView->TrackSymbolMenu(symbol, onScreen);
}

// ---- Input --------------------------------------------------------------------------------------------------------

void CHKPageWnd::SetTitleHot(bool isHot)
{
    // Repaints only on a change, as this is called for every move of the mouse.
    if (std::exchange(m_isTitleHot, isHot) != isHot)
        InvalidateRect(m_titleRect, FALSE);
}

void CHKPageWnd::OnMouseMove(UINT, CPoint point)
{
    // Windows sends WM_MOUSELEAVE once for each request, so it is asked for again with every move.
    // Without it the title would stay underlined after the mouse has left.
    TRACKMOUSEEVENT tracking { .cbSize = sizeof tracking, .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&tracking);
    SetTitleHot(m_stockKey && m_titleRect.PtInRect(point));
    Default();
}

void CHKPageWnd::OnMouseLeave()
{
    SetTitleHot(false);
}

void CHKPageWnd::OnLButtonDown(UINT, CPoint point)
{
    // Ending the tool or the default handling may close this window, so the members are read only
    // after a look at the guard.
    WindowGuard alive(this);
    EndToolModeOfTarget();
    Default();
    if (alive && m_stockKey && m_titleRect.PtInRect(point))
        LinkSymbolToPage(m_settings.GetSymbolID(), false, true);
}

BOOL CHKPageWnd::OnMouseWheel(UINT, short delta, CPoint point)
{
    // The wheel message gives the point in screen coordinates, while the search for the child
    // needs client ones.
    ScreenToClient(&point);
    auto* child = dynamic_cast<CTickChildWnd*>(ChildWindowFromPoint(point));
    if (!child || delta == 0)
        return FALSE;
    // The container itself is passed over for its shown tab. If it has none, the wheel still
    // counts as handled.
    if (auto* tabs = dynamic_cast<CTabContainerWnd*>(child))
        child = tabs->GetShownChild();
    // One page for each message, whatever the size of the turn.
    if (child)
        child->SendMessage(WM_VSCROLL, delta > 0 ? SB_PAGEUP : SB_PAGEDOWN, 0);
    return TRUE;
}

void CHKPageWnd::OnContextMenu(CWnd*, CPoint point)
{
    auto title = m_titleRect;
    ClientToScreen(title);
    // The menu of the title opens at its lower left corner rather than at the mouse. Elsewhere the
    // message goes to the host pane, but never to the page itself, which would call this function
    // again without end.
    if (m_stockKey && title.PtInRect(point))
        TrackSymbolMenu(m_settings.GetSymbolID(), { title.left, title.bottom });
    else if (auto* pane = GetHostPane(); pane && pane != this)
        pane->SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(pane->m_hWnd), MAKELPARAM(point.x, point.y));
}

void CHKPageWnd::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    // The chart with the tools is asked first; the key gets its default handling only if that
    // chart does not want it.
    auto* target = dynamic_cast<CTickChildWnd*>(GetToolTarget());
    if (!target || !target->DispatchToolKey(WM_KEYDOWN, key, repeats, flags))
        Default();
}

bool CHKPageWnd::OnChildKey(UINT key)
{
    return GetOuterHost() && GetOuterHost()->OnChildKey(key);
}

bool CHKPageWnd::HandleKeyText(const CString& code)
{
    enum { Pointer = 71, Inspector = 79 };
    int index = 0;
    auto* parameters = Services().GetSysParam();
    // Without system parameters the asterisk codes are assumed.
    int style = parameters ? parameters->KeyBoardType : CKeyBoardMap::AsteriskCodes;
    // The frame is tested first because it receives the command below. Codes that are found but
    // mean something other than these two are refused, so that the caller can go on with them.
    if (!GetMainFrame() || !CKeyBoardMap(CKeyBoardMap::TickPane, style).Lookup(code, index)
        || (index != Pointer && index != Inspector))
        return false;
    // Sent as the frame's tool command, whose number is CmdSelectTool plus the tool;
    // CHKModuleViewWnd::OnSelectTool undoes that sum.
    GetMainFrame()->GetWnd()->SendMessage(
        WM_COMMAND, CmdSelectTool + static_cast<UINT>(index == Pointer ? ToolPointer : ToolInspector));
    return true;
}

// ---- Drawing tools ------------------------------------------------------------------------------------------------

CWnd* CHKPageWnd::GetToolTarget()
{
    // Only the container with the charts can offer a target, and only while it is shown, so
    // callers have to expect null.
    auto* tabs = AsTabs(m_cells[CellChartTabs]);
    return tabs && tabs->IsChildShown() ? tabs->GetChartChild() : nullptr;
}

void CHKPageWnd::SetActiveToolChild(CTickChildWnd* child)
{
    // The tick page knows only its own tabs, so it is given the tab around this page instead of
    // the child.
    if (auto* outer = GetOuterHost())
        return outer->SetActiveToolChild(GetHostTab());
    // A child is told once when it becomes the active one; null leaves the former one in place.
    if (child && std::exchange(m_toolChild, child) != child)
        child->OnToolStateChanged(true);
}

void CHKPageWnd::OnChildShowWindow(CTickChildWnd* child, bool isShown)
{
    // A hidden child must not remain the active one, or it would not be told when it is chosen
    // again.
    if (!isShown && m_toolChild == child)
        m_toolChild = nullptr;
    auto* tools = GetToolMgr();
    if (!tools || !IsInitialized())
        return;
    // A child that appears takes over the frame's tools; one that goes away is taken off the tool
    // manager, and the inspector is closed with it.
    if (isShown)
        return TakeFrameTools(*child, *tools);
    tools->SetToolHost(child, false);
    GetMainFrame()->HideInspector();
}

void CHKPageWnd::EndToolModeOfTarget()
{
    auto* target = GetToolMgr() ? dynamic_cast<CTickChildWnd*>(GetToolTarget()) : nullptr;
    if (!target)
        return;
    // Cancelling comes first, so that the repaint no longer shows the unfinished operation.
    target->CancelToolOperation();
    target->Invalidate(FALSE);
}

LRESULT CHKPageWnd::OnShowTool(WPARAM, LPARAM shows)
{
    if (auto* target = dynamic_cast<CTickChildWnd*>(GetToolTarget()))
        target->OnToolStateChanged(shows != 0);
    return 0;
}
