/*
 * Hosts one chart grid in a pane and turns window messages, data notices and new settings into
 * calls on it. The settings belong to the pane's mode data. While the pane is hidden the grid is
 * empty and most notices are dropped, because showing it reads the list anew. Edited settings go
 * through TakeSettings, which chooses between reading the list again and only showing the charts
 * anew; OnModeDataChanged also tells the page.
 */
#include "panes/multichart/MultiChartPaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/settings/ListHelpers.h"
#include "panes/multichart/MultiChartModeData.h"
#include "panes/multichart/settings/ModePS_MultiChart.h"
#include "platform/win/menu.h"
#include "services/Rankings.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/intraday/TickList.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CMultiChartPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CMultiChartPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_WM_MOUSEWHEEL()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_FORCESYMBOL, OnForceSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_AFTERLOGIN, OnReload)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSize)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontSize)
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_COMMAND(CmdAddToList, OnAddToList)
END_MESSAGE_MAP()

namespace {

constexpr UINT GridId = 7850, PaneMenu = 7800;

}

// The cast isn't checked at run time, so it relies on the mode to imply the class. Null passes
// through, which is why callers test the result.
CMultiChartModeData* CMultiChartPaneWnd::GetMultiChartModeData() const
{
    return static_cast<CMultiChartModeData*>(GetModeData(ModeMultiChart));
}

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CMultiChartPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the pane from painting its background over the grid, which would flicker.
    create.style |= WS_CLIPCHILDREN;
    return CPaneWnd::PreCreateWindow(create);
}

int CMultiChartPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    // The grid is made only if the base class succeeded, and with an empty rectangle; Initialize
    // and OnSize give it its size. Returning -1 makes the creation of the window fail.
    bool isMade = CPaneWnd::OnCreate(create) != -1
        && m_grid.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, GridId);
    return isMade ? 0 : -1;
}

void CMultiChartPaneWnd::Initialize()
{
    if (!GetMultiChartModeData())
        return;
    m_isShown = true;
    CPaneWnd::Initialize();
    CRect client;
    GetClientRect(client);
    m_grid.MoveWindow(client);
    m_grid.ShowList(CMultiChartBase::From::SameSymbol);
}

void CMultiChartPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    // The new state is stored even before the pane is initialized, but only a real change of it
    // goes on to fill or empty the grid.
    if (std::exchange(m_isShown, isShown) == isShown || !IsInitialized())
        return;
    if (isShown)
        m_grid.ShowList(CMultiChartBase::From::SameSymbol);
    else
        m_grid.Clear();
}

void CMultiChartPaneWnd::OnSize(UINT, int width, int height)
{
    // A pane without any extent, as when minimized, leaves the grid at its last size.
    if (width > 0 && height > 0)
        m_grid.MoveWindow(0, 0, width, height);
}

// ---- Data ---------------------------------------------------------------------------------------------------------

int CMultiChartPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !GetMultiChartModeData())
        return 0;
    // Stands before the test for a hidden pane, so that group changes are relayed even when the
    // charts aren't in sight.
    if (auto* change = notify.AsGroupChange(); change && GetPaneFrame())
        GetPaneFrame()->GetRelay().OnListGroupChanged(change->kind, change->groupId);
    if (!m_isShown) // everything is read anew when it is shown
        return 0;
    auto* list = m_grid.GetList();
    if (list && HasNewMembers(*list, notify))
        m_grid.ShowList(CMultiChartBase::From::SameSymbol);
    // Quotes end here: they change what charts show, not which symbols the list has.
    if (notify.IsQuote())
        return m_grid.OnDataNotify(notify);
    bool isMeant = list && list->FilterNotify(notify);
    // The two exchange notices read the list again whatever it holds. Others must concern the
    // list, and must either be a group change or find it no longer current.
    if (notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage
        || (isMeant && (notify.AsGroupChange() || !list->IsCurrent()))) // a ranking has read itself anew by now
        m_grid.ShowList(CMultiChartBase::From::SameSymbol);
    return isMeant;
}

LRESULT CMultiChartPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto* settings = GetMultiChartModeData();
    // A list that is already current isn't read a second time, and a hidden pane catches up when
    // it is shown.
    if (!settings || !ChangesLists(settings->ListID.GetType(), kind, payload) || !IsInitialized() || !m_isShown
        || (m_grid.GetList() && m_grid.GetList()->IsCurrent()))
        return 0;
    // A copy, because ShowList can put another list id into the settings; a reference would
    // compare equal to itself below and the change would go unnoticed.
    auto shownList = settings->ListID;
    m_grid.ShowList(CMultiChartBase::From::SameSymbol);
    RefreshCellTabNames();
    // Another list stands for one that is gone: cells of the same group follow to it.
    if (CListID list(settings->ListID); list != shownList)
        PassListOn(ModeMultiChart, list);
    return 0;
}

LRESULT CMultiChartPaneWnd::OnReload(WPARAM, LPARAM)
{
    // Serves both the reload message and the one after login. A hidden pane has nothing to reload.
    if (IsInitialized() && m_isShown)
        m_grid.ReloadData();
    return 1;
}

// ---- Symbols and settings -----------------------------------------------------------------------------------------

CString CMultiChartPaneWnd::GetDefaultTitle(bool withSymbol)
{
    auto title = CPaneWnd::GetDefaultTitle(withSymbol);
    auto* settings = GetMultiChartModeData();
    // Refreshes the list id before its name is looked up. With a list named "Favorites" and a
    // title "Charts" the result is "Favorites Charts"; without a name the plain title remains.
    auto* list = settings ? settings->GetListID(TRUE) : nullptr;
    CString name;
    return list && GetListDisplayName(list->GetType(), list->GetID(), name) && !name.IsEmpty() ? name + " " + title
                                                                                               : title;
}

// Without a word to the page.
void CMultiChartPaneWnd::TakeSettings(const CMultiChartModeData& edited)
{
    // Callers must have made sure that the settings exist.
    auto& settings = *GetMultiChartModeData();
    // The old settings are kept for the comparisons below, so callers must pass an edited copy and
    // leave the pane's own settings untouched until here.
    auto old = std::exchange(settings, edited);
    bool hasOtherList = old.ListID != settings.ListID;
    // The start is a place in the list and fits only the list and grid it was made for: 9 begins
    // the second page of a 3 by 3 grid, but lies inside the first page of a 4 by 4 one.
    if (hasOtherList || old.Col != settings.Col || old.Row != settings.Row)
        settings.ScreenStart = 0;
    if (hasOtherList)
        RefreshCellTabNames();
    // A hidden pane has taken the settings by now; Activate fills the grid from them later.
    if (!IsInitialized() || !m_isShown)
        return;
    if (hasOtherList)
        m_grid.ShowList(CMultiChartBase::From::Start);
    else
        m_grid.ShowCharts();
}

void CMultiChartPaneWnd::OnModeDataChanged(CModeData* edited)
{
    auto* settings = GetMultiChartModeData();
    // Gives null for settings of another class, which are then ignored.
    auto* wanted = dynamic_cast<CMultiChartModeData*>(edited);
    if (!settings || !wanted)
        return;
    // Must be compared before TakeSettings, which overwrites the present list id.
    bool hasOtherList = settings->ListID != wanted->ListID;
    TakeSettings(*wanted);
    MarkDocModified(ContentChange);
    if (hasOtherList) {
        ApplyListToPageID(ModeMultiChart, CListID(settings->ListID));
        ApplyListToPage();
    }
}

LRESULT CMultiChartPaneWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    // The message carries a pointer to the symbol's text in its first parameter.
    if (symbol && IsInitialized() && m_isShown)
        m_grid.ShowSymbol(WithoutList(reinterpret_cast<const char*>(symbol)));
    return 0;
}

LRESULT CMultiChartPaneWnd::OnForceSymbol(WPARAM parameter, LPARAM)
{
    if (!parameter || !GetMultiChartModeData())
        return 0;
    // Works on a copy, so that TakeSettings can still see whether the parameter changed the list
    // or the grid.
    auto copy = *GetMultiChartModeData();
    copy.ApplyParam(reinterpret_cast<const char*>(parameter), FALSE);
    TakeSettings(copy);
    return 1;
}

LRESULT CMultiChartPaneWnd::OnListChanged(WPARAM list, LPARAM sortText)
{
    auto* settings = GetMultiChartModeData();
    auto* offered = reinterpret_cast<const CListID*>(list);
    // A locked pane keeps its list, and an offer with a sort text or of the list already shown is
    // declined. The result tells the sender: 0 for declined, 1 for taken.
    if (!offered || sortText || !settings || settings->LockSymbol || settings->ListID == *offered)
        return 0;
    auto copy = *settings;
    copy.SetListID(*offered);
    TakeSettings(copy);
    if (auto* frame = GetMainFrame())
        frame->HideAlertInspector();
    return 1;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CMultiChartPaneWnd::Refresh()
{
    if (IsInitialized() && m_isShown)
        m_grid.ShowCharts();
}

LRESULT CMultiChartPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    m_grid.OnColorsChanged();
    Invalidate(FALSE);
    return 0;
}

void CMultiChartPaneWnd::Draw(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    if (auto* colors = GetColorSetOf(this))
        dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));
}

void CMultiChartPaneWnd::Paint(CDC* dc, int)
{
    // The grid is a window of its own, so Draw covers only the background and the charts have to
    // be drawn into the same context after it.
    Draw(dc);
    if (IsInitialized())
        m_grid.DrawTo(*dc);
}

// ---- Input --------------------------------------------------------------------------------------------------------

void CMultiChartPaneWnd::OnKeyDown(UINT key, UINT, UINT)
{
    // Scroll Lock switches cycling only in the active pane; elsewhere it is offered to the grid
    // like other keys. What the grid doesn't use goes on to the default handling.
    if (key == VK_SCROLL && IsActivePane())
        m_grid.ToggleCycling();
    else if (!m_grid.ScrollByKey(key))
        Default();
}

BOOL CMultiChartPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // Only whole notches count: a delta of 60 is left unhandled. The size beyond that doesn't
    // matter, so 240 scrolls once, just as 120 does.
    if (delta == 0 || delta % WHEEL_DELTA != 0)
        return FALSE;
    m_grid.ScrollByKey(delta < 0 ? VK_NEXT : VK_PRIOR);
    return TRUE;
}

std::unique_ptr<CMenu> CMultiChartPaneWnd::BuildSymbolMenu(CStockKey& symbol)
{
    // Kept as text for the time after the menu closes, when OnContextMenu and OnAddToList need it.
    symbol.GetID(m_menuSymbol);
    // The frame isn't tested here, since OnContextMenu has done so before it calls this.
    GetMainFrame()->SetMenuSymbol(BuildSymbolSyncText(&symbol, GetListHolder(), false));
    auto menu = GetSymbolMenu(&symbol);
    if (!menu)
        return nullptr;
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, CmdAddToList, GetString(texts::AddToList));
    AppendAlertMenu(menu.get());
    return menu;
}

void CMultiChartPaneWnd::OnContextMenu(CWnd*, CPoint screen)
{
    if (!GetMultiChartModeData() || !GetMainFrame() || IsRotating())
        return;
    CPoint symbolPlace;
    // Windows sends -1, -1 when the menu is opened from the keyboard. The mouse then says nothing
    // about a symbol, so the pane's own menu opens.
    auto* symbol = screen == CPoint(-1, -1) ? nullptr : m_grid.GetHoveredSymbol(symbolPlace);
    // Forgets the symbol of an earlier menu, so that adding to a list from the pane's menu doesn't
    // use it.
    m_menuSymbol.Empty();
    if (auto menu = symbol ? BuildSymbolMenu(*symbol) : nullptr) {
        // With TPM_RETURNCMD the choice comes back as the result, 0 if the menu was dismissed. The
        // hovered key mustn't be used after this call.
        auto command = TrackMenu(*menu, symbolPlace, TPM_RETURNCMD);
        auto key = command ? OpenStockKey(m_menuSymbol) : nullptr; // the charts may show another page by now
        if (key)
            OnMenuCommand(command, key.get());
        return;
    }
    CMenu menus;
    // Also reached when a symbol is hovered but no menu could be built for it. The popup belongs
    // to the loaded menu, which must outlive the tracking.
    if (menus.LoadMenu(PaneMenu))
        TrackContextMenu(*menus.GetSubMenu(0), screen);
}

void CMultiChartPaneWnd::OnFontSize(UINT id)
{
    auto* settings = GetMultiChartModeData();
    if (!settings)
        return;
    // Changes the pane's settings directly instead of going through TakeSettings, so the redrawing
    // and the marking of the document have to follow here, and only if the call succeeds.
    if (!settings->ChangeFontSize(id))
        return;
    Refresh();
    MarkDocModified(ContentChange);
}

void CMultiChartPaneWnd::OnUpdateFontSize(CCmdUI* command)
{
    if (auto* settings = GetMultiChartModeData())
        settings->OnUpdateFontSizeCmd(command);
}

void CMultiChartPaneWnd::OnSettings()
{
    auto* settings = GetMultiChartModeData();
    CModePS_MultiChart sheet(this);
    // The sheet edits a copy of its own, so the pane's settings stay as they were until
    // OnModeDataChanged compares and replaces them.
    if (settings && RunModeSheet(this, sheet, *settings))
        OnModeDataChanged(&sheet.GetWorkingCopy());
}

// Without a chosen symbol, the first of the list.
void CMultiChartPaneWnd::OnAddToList()
{
    auto* settings = GetMultiChartModeData();
    // A copy, so that falling back to the first symbol doesn't alter the remembered one.
    auto symbol = m_menuSymbol;
    if (symbol.IsEmpty() && m_grid.GetList())
        m_grid.GetList()->GetSymbolCodeText(0, symbol);
    if (settings)
        AddToUserLists(*this, symbol, settings->ListID.ToString());
}
