/*
 * Wraps the Hong Kong page in a view that fills itself with it and forwards sizes, colors, fonts,
 * keys and commands. As a document of its own it reads symbol and list from the link's query, and
 * a change of symbol goes through the address, the history and the title before it reaches the
 * page. Inside a tick page m_hostSymbol is set, which also serves as the mark for being hosted.
 * The tabs chosen on the page are kept as text in the document's view state and handed back before
 * the page is initialized.
 */
#include "panes/tick/hk/HKModuleViewWnd.h"

#include "libs/market/Fields.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/NavMgr.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/pane/ToolCommands.h"
#include "panes/tick/TickCommands.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/HongKongPage.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"

IMPLEMENT_DYNCREATE(CHKModuleViewWnd, CChildViewWnd)

BEGIN_MESSAGE_MAP(CHKModuleViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorSetChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_COMMAND(CmdAddToList, OnAddToList)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontCommand)
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnStepCommand)
ON_COMMAND_RANGE(CmdSymbolTrendPage, CmdSymbolChartPage, OnSymbolPage)
ON_COMMAND_RANGE(CmdSelectTool, CmdLastTool, OnSelectTool)
ON_UPDATE_COMMAND_UI_RANGE(CmdSelectTool, CmdLastTool, OnUpdateSelectTool)
END_MESSAGE_MAP()

namespace {

constexpr UINT PageId = 9676, TitleText = 37001;

}

// ---- Life ---------------------------------------------------------------------------------------------------------

int CHKModuleViewWnd::OnCreate(const CREATESTRUCT* create)
{
    // The page is created only if the base class succeeded, and -1 makes Windows give up the
    // window. The rectangle may be empty because OnInitialView and OnSize place the page.
    bool isCreated = CChildViewWnd::OnCreate(create) != -1
        && m_page.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), this, PageId);
    return isCreated ? 0 : -1;
}

// Initialize comes last: it builds the tab cells from the kept choices and shows the symbol, so
// both have to be known by then. An empty symbol in the address is ignored by the page, which then
// keeps its first symbol.
void CHKModuleViewWnd::OnInitialView()
{
    CRect client;
    GetClientRect(&client);
    m_page.MoveWindow(client);
    m_page.AttachModuleView(this);
    auto* document = GetDocument();
    // A hosted page takes the symbol of the tick page and leaves the document's title alone.
    if (m_hostSymbol.IsEmpty()) {
        m_page.SetSymbol(GetAddress().symbol);
        NameDocument();
    } else
        m_page.SetSymbol(m_hostSymbol);
    if (auto* history = document ? document->GetNavMgr() : nullptr)
        m_page.SetSubPages(ParseHKSubPages(history->GetViewState(document)));
    m_page.Initialize();
}

void CHKModuleViewWnd::OnDestroy()
{
    m_page.DestroyWindow();
    CChildViewWnd::OnDestroy();
}

void CHKModuleViewWnd::OnSize(UINT type, int width, int height)
{
    // A size may arrive before the page has a window, and a minimized or empty one would only
    // squeeze the cells.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0 && m_page.GetSafeHwnd())
        m_page.MoveWindow(0, 0, width, height);
}

void CHKModuleViewWnd::KeepPageState()
{
    auto* document = GetDocument();
    // Called by the page when a tab changes and after a change of address. Without a document or
    // its history nothing is kept.
    if (auto* history = document ? document->GetNavMgr() : nullptr)
        history->SetViewState(document, FormatHKSubPages(m_page.GetSubPages()));
}

// ---- The symbol ---------------------------------------------------------------------------------------------------

HKAddress CHKModuleViewWnd::GetAddress() const
{
    // Without a document the query is empty, and so are symbol and list.
    return HKAddress::Parse(GetDocument() ? GetDocument()->GetLinkUrl().GetQuery() : CString());
}

CListID CHKModuleViewWnd::GetAddressListID() const
{
    CListID list;
    list.FromString(GetAddress().list);
    return list;
}

void CHKModuleViewWnd::ReplaceAddressSymbol(const CString& symbol)
{
    auto* document = GetDocument();
    if (!document)
        return;
    // Works on a copy of the link and sets it back whole, so path, list and further wishes stay.
    // The title has to come after that, because NameDocument reads the symbol from the address
    // again.
    auto link = document->GetLinkUrl();
    link.Set(LinkModule, CString(link.GetPath()), GetAddress().WithSymbol(symbol));
    document->SetWebLink(link);
    document->UpdateNavRecord();
    KeepPageState();
    NameDocument();
}

// Several of these pages may be open.
void CHKModuleViewWnd::NameDocument()
{
    // If the hub is missing or knows no name, the old title stays.
    CString name;
    if (GetSymbolHub())
        GetSymbolHub()->LookUpSymbolGetString(market::FieldName, GetAddress().symbol, name);
    if (auto* document = GetDocument(); document && !name.IsEmpty())
        document->SetTitleAndNav(GetString(TitleText) + "-" + name);
}

void CHKModuleViewWnd::SetSymbol(const CString& symbol)
{
    if (symbol.IsEmpty())
        return;
    // Case does not count: "0005.hk" in place of "0005.HK" makes no new address. The page is told
    // in either case and itself ignores a symbol it already shows.
    if (symbol.CompareNoCase(GetAddress().symbol) != 0)
        ReplaceAddressSymbol(symbol);
    m_page.SetSymbol(symbol);
}

void CHKModuleViewWnd::SetHostSymbol(const CString& symbol)
{
    // Kept as well as passed on, since OnInitialView needs it if the page is not initialized yet.
    m_hostSymbol = symbol;
    m_page.SetSymbol(symbol);
}

LRESULT CHKModuleViewWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    // The message carries a pointer to characters, which has to be valid during the call; null is
    // ignored.
    if (symbol)
        SetSymbol(WithoutList(reinterpret_cast<const char*>(symbol)));
    return 0;
}

int CHKModuleViewWnd::AcceptsSymbol(const CString& symbol, bool)
{
    return HasHongKongPage(CStockAttr(symbol));
}

// Steps through the list named in the address and wraps at both ends. With 5 entries, next from
// index 4 gives (4 + 1 + 5) % 5 = 0, and previous from 0 gives 4; adding count keeps the sum from
// going below zero. A symbol that is not in the list leads to the first entry in either direction,
// and an empty list leaves the symbol empty, which SetSymbol ignores.
void CHKModuleViewWnd::OnStepCommand(UINT id)
{
    auto listId = GetAddressListID();
    auto list = listId.GetID().IsEmpty() || !GetSymbolHub() ? nullptr : GetSymbolHub()->CreateStockList(&listId);
    if (!list)
        return;
    int index = -1, count = list->GetCount();
    list->FindSymbol(m_page.GetTickModeData()->GetSymbolID(), index);
    int step = id == CmdNextSymbol ? 1 : -1;
    CString symbol;
    if (count > 0)
        list->GetSymbolCodeText(index < 0 ? 0 : (index + step + count) % count, symbol);
    SetSymbol(symbol);
}

// ---- Looks --------------------------------------------------------------------------------------------------------

LRESULT CHKModuleViewWnd::OnColorSetChanged(WPARAM wParam, LPARAM lParam)
{
    return m_page.SendMessage(WM_PANE_COLORSCHANGED, wParam, lParam);
}

LRESULT CHKModuleViewWnd::OnReload(WPARAM, LPARAM)
{
    m_page.Reload();
    return 1;
}

void CHKModuleViewWnd::OnFontCommand(UINT id)
{
    auto& settings = *m_page.GetTickModeData();
    // The layout is redone only if the size really changed.
    if (settings.ChangeFontSize(id))
        m_page.OnFontsChanged();
}

void CHKModuleViewWnd::OnUpdateFontCommand(CCmdUI* command)
{
    m_page.GetTickModeData()->OnUpdateFontSizeCmd(command);
}

void CHKModuleViewWnd::OnPrint(CDC* dc, int, int, CPrintInfo*)
{
    // The scale is the whole number of device units for one logical unit, at least 1: a window
    // extent of 800 on a viewport of 4800 gives 6.
    int width = dc->GetWindowExt().cx;
    m_page.Paint(dc, width > 0 ? std::max<int>(1, dc->GetViewportExt().cx / width) : 1);
}

// ---- Commands -----------------------------------------------------------------------------------------------------

// What is typed inside a tick page is that page's.
BOOL CHKModuleViewWnd::PreTranslateMessage(MSG* message)
{
    // When hosted, the handling of CChildViewWnd is skipped, so that it cannot take keys meant for
    // the tick page.
    return m_hostSymbol.IsEmpty() ? CChildViewWnd::PreTranslateMessage(message) : CWnd::PreTranslateMessage(message);
}

void CHKModuleViewWnd::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    m_page.SendMessage(WM_KEYDOWN, key, 0);
}

void CHKModuleViewWnd::OnAddToList()
{
    // While a symbol menu is open its symbol wins, which may differ from the one on the page.
    if (m_page.GetStockKey())
        AddToUserLists(*this, m_menuSymbol.IsEmpty() ? m_page.GetTickModeData()->GetSymbolID() : m_menuSymbol,
            GetAddressListID().GetID());
}

void CHKModuleViewWnd::OnSymbolPage(UINT id)
{
    auto& symbol = m_page.GetTickModeData()->GetSymbolID();
    if (auto* frame = GetMainFrameOf(this); frame && !symbol.IsEmpty())
        frame->OpenSymbolChartPage(symbol, id == CmdSymbolTrendPage);
}

void CHKModuleViewWnd::TrackSymbolMenu(const CString& symbol, CPoint onScreen)
{
    auto* frame = GetMainFrameOf(this);
    CStockAttr attributes(symbol);
    auto menu = frame ? frame->GetSymbolMenu(&attributes) : nullptr;
    if (!menu)
        return;
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, CmdAddToList, GetString(texts::AddToList));
    CPaneWnd::AppendAlertMenu(menu.get());
    frame->SetCurrentSymbolText(CPaneWnd::JoinSyncText(symbol, GetAddress().list));

    // The menu runs a message loop of its own, in which this window may be destroyed. Members may
    // be touched afterwards only while the guard says it is alive.
    WindowGuard alive(this);
    m_menuSymbol = symbol;
    auto command = CXTPCommandBars::TrackPopupMenu(
        menu.get(), TPM_RETURNCMD | TPM_RIGHTBUTTON, onScreen.x, onScreen.y, frame->GetWnd());
    CStockKey key;
    // TPM_RETURNCMD delivers the chosen command as the result, 0 if the menu was dismissed.
    // m_menuSymbol is still set here because the command may end in OnAddToList, and it is emptied
    // only after a second look at the guard, as the command may close the window too.
    if (alive && command)
        m_page.OnMenuCommand(command, key.Setup(m_menuSymbol) ? &key : nullptr);
    if (alive)
        m_menuSymbol.Empty();
}

void CHKModuleViewWnd::OnSelectTool(UINT id)
{
    // The commands of the tools are numbered in a row, so the distance from the first is the tool.
    // It is selected only if DropTool did not deal with it.
    int tool = static_cast<int>(id - CmdSelectTool);
    if (!DropTool(GetMainFrameOf(this), tool))
        SelectTool(&m_page, tool);
}

void CHKModuleViewWnd::OnUpdateSelectTool(CCmdUI* command)
{
    UpdateToolCommand(command, GetMainFrameOf(this), &m_page, static_cast<int>(command->m_nID - CmdSelectTool));
}
