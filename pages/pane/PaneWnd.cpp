/*
 * Base of the panes in a cell, with defaults that other kinds can replace. A pane keeps no
 * pointers to its surroundings: it finds its cell by walking up the parents, and from there the
 * page view, page set, main frame and tool manager, each of which may be null. Data notifications
 * are passed on once the pane is initialized. Symbols and lists go out through the page view's
 * relay; since that may destroy the pane, the methods that go on afterwards use a guard or
 * variables fetched before.
 */
#include "pages/pane/PaneWnd.h"

#include "libs/controls/DrawFunc.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/StockAttr.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/ToolMgr.h"
#include "pages/settings/ModeData.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CPaneWnd, CWnd)

BEGIN_MESSAGE_MAP(CPaneWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_CANCELMODE()
ON_WM_CONTEXTMENU()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
ON_MESSAGE(WM_RW_NOTIFY, OnDataMessage)
ON_COMMAND_RANGE(CmdSymbolTrendPage, CmdSymbolChartPage, OnCmdOpenChartPage)
ON_COMMAND(CmdSystemPageOptions, OnCmdPaneOptions)
ON_COMMAND(CmdPaneDefaultFontToPage, OnCmdApplyDefaultFont)
ON_COMMAND(CmdRestorePaneOfSystemPage, OnCmdRestoreSystemPage)
ON_COMMAND_RANGE(CmdCompanionTrend, CmdCompanionChart, OnCompanionChart)
ON_UPDATE_COMMAND_UI_RANGE(CmdCompanionTrend, CmdCompanionChart, OnUpdateCompanionChart)
ON_UPDATE_COMMAND_UI(CmdAddToList, OnUpdateAddToList)
ON_UPDATE_COMMAND_UI_RANGE(CmdNewPane + 1, CmdLastNewPane, OnUpdateNewPane)
END_MESSAGE_MAP()

namespace {

constexpr UINT NoContentTitle = 58450;

// Login counts as over whether or not the refresh succeeded. A failed query counts as not over.
bool IsLoginOver()
{
    constexpr int Refreshed = 2, NotRefreshed = 3;
    int state = 0;
    return QOSGetAppInitState(&state) && (state == Refreshed || state == NotRefreshed);
}

CString GetListText(const CStockList* list)
{
    return list ? list->GetListID().ToString() : CString();
}

}

int CPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    // The hub knows the pane by its window handle, so OnDestroy has to take it out while the
    // handle is still valid.
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    return 0;
}

void CPaneWnd::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CWnd::OnDestroy();
}

LRESULT CPaneWnd::OnDataMessage(WPARAM kind, LPARAM payload)
{
    return OnRwDataNotify(DataNotify::FromMessage(kind, payload));
}

int CPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    // What arrives before initialization is dropped, not kept for later.
    if (IsInitialized())
        Dispatch(notify);
    return 0;
}

// ---- Its record ---------------------------------------------------------------------------------------------------

int CPaneWnd::GetCurrentModeNo() const
{
    // A pane without a record counts as unassigned, so callers can compare modes without a test of
    // their own.
    auto* record = GetPaneData();
    return record ? record->GetModeNo() : ModeUnassigned;
}

CModeData* CPaneWnd::GetModeData(int mode) const
{
    auto* record = GetPaneData();
    return record ? record->GetModeData(mode) : nullptr;
}

CModeData* CPaneWnd::GetCurrentModeData() const
{
    return GetModeData(GetCurrentModeNo());
}

CString CPaneWnd::GetModeName() const
{
    return GetPaneData() ? ::GetModeName(GetCurrentModeNo()) : CString();
}

CString CPaneWnd::GetPaneName() const
{
    return GetPaneData() ? GetPaneData()->PaneName : CString();
}

CString CPaneWnd::GetTitle(bool withSymbol)
{
    // A name given to the pane wins over the default title, and `withSymbol` then has no effect.
    auto name = GetPaneName();
    return name.IsEmpty() ? GetDefaultTitle(withSymbol) : name;
}

CString CPaneWnd::GetDefaultTitle(bool)
{
    return GetCurrentModeNo() == ModeUnassigned ? GetString(NoContentTitle) : GetModeName();
}

// ---- What is around it --------------------------------------------------------------------------------------------

CPaneFrame* CPaneWnd::GetPaneFrame() const
{
    // The cell need not be the direct parent, so the search goes up until it meets one. Without a
    // window, or outside a cell, the result is null, and the getters built on this one pass that
    // on.
    for (auto* window = m_hWnd ? GetParent() : nullptr; window; window = window->GetParent()) {
        if (auto* cell = DYNAMIC_DOWNCAST(CPaneFrame, window))
            return cell;
    }
    return nullptr;
}

CPageViewWnd* CPaneWnd::GetPageView() const
{
    auto* cell = GetPaneFrame();
    return cell ? cell->GetPageView() : nullptr;
}

CMultiPageData* CPaneWnd::GetPageSet() const
{
    auto* view = GetPageView();
    return view ? view->GetPageSet() : nullptr;
}

IMainFrame* CPaneWnd::GetMainFrame() const
{
    const CWnd* view = GetPageView();
    // Without a page view the search for the frame starts from the pane itself.
    return GetMainFrameOf(view ? view : this);
}

CToolMgr* CPaneWnd::GetToolMgr() const
{
    auto* frame = GetMainFrame();
    return frame ? frame->GetToolMgr() : nullptr;
}

CPaneWnd* CPaneWnd::GetActivePaneOfPage() const
{
    auto* view = GetPageView();
    return view ? view->GetActivePane() : nullptr;
}

bool CPaneWnd::IsSplitterTracking() const
{
    auto* view = GetPageView();
    return view && view->IsSplitterTracking();
}

bool CPaneWnd::PutOffRepaint()
{
    // True tells the caller to skip its repaint now. The request is noted with |=, so a later call
    // made when no bar is being dragged does not erase it.
    bool isTracking = IsSplitterTracking();
    m_isRepaintPutOff |= isTracking;
    return isTracking;
}

void CPaneWnd::OnSplitterTracking(bool isTracking)
{
    // However many repaints were put off during the drag, ShowPutOff runs once at its end, and not
    // at all if there were none.
    if (!isTracking && std::exchange(m_isRepaintPutOff, false))
        ShowPutOff();
}

CColorSet* CPaneWnd::DrawGround(CDC& dc)
{
    auto* colors = GetColorSetOf(this);
    CRect client;
    GetClientRect(client);
    // Without a color set nothing is filled, and the null result tells the caller so.
    if (colors)
        dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    return colors;
}

bool CPaneWnd::HasMultipleCells() const
{
    auto* cell = GetPaneFrame();
    auto* page = cell ? cell->GetPageData() : nullptr;
    return page && page->GetCellCount() > 1;
}

bool CPaneWnd::IsInActivePage() const
{
    auto* cell = GetPaneFrame();
    return cell && cell->IsOnCurrentPage();
}

bool CPaneWnd::IsActivePane() const
{
    // A pane outside a page view has no rivals and counts as active.
    return !GetPageView() || (IsInActivePage() && GetPaneFrame()->GetActivePane() == this);
}

bool CPaneWnd::IsInActiveView() const
{
    auto* frame = GetMainFrame();
    return frame && frame->IsInCurrentWorkspace(const_cast<CPaneWnd*>(this));
}

bool CPaneWnd::IsPageLocked() const
{
    auto* pages = GetPageSet();
    return pages && pages->Lock;
}

bool CPaneWnd::IsCellRotating() const
{
    auto* cell = GetPaneFrame();
    return cell && cell->IsRotating();
}

bool CPaneWnd::IsRotating() const
{
    auto* pages = GetPageSet();
    // Covers both kinds of turn-taking: the tabs within the cell and the pages of the set.
    return IsCellRotating() || (pages && pages->Rotate);
}

bool CPaneWnd::HasComRule() const
{
    auto* view = GetPageView();
    return view && IsComRule(view->GetPageData());
}

bool CPaneWnd::GetPageCursor(HCURSOR* cursor) const
{
    auto* view = GetPageView();
    return view && view->GetPageCursor(cursor);
}

CString CPaneWnd::GetSymbolEditText() const
{
    auto* frame = GetMainFrame();
    auto text = frame ? frame->GetSymbolEditText() : CString();
    text.Trim();
    return text;
}

void CPaneWnd::ActivatePaneFrame()
{
    if (auto* cell = GetPaneFrame())
        cell->MakeActiveCell();
}

void CPaneWnd::RefreshActiveCell()
{
    if (auto* view = GetPageView())
        view->GetRelay().ApplyActiveCellToTabs();
}

void CPaneWnd::RefreshCellTabNames()
{
    if (auto* cell = GetPaneFrame())
        cell->UpdateCaption();
}

void CPaneWnd::MarkDocModified(int level, bool updatesFrame, bool isExact)
{
    if (auto* cell = GetPaneFrame())
        cell->MarkDocModified(level, updatesFrame, isExact);
}

void CPaneWnd::OpenUrlItem(int item, const CString& symbol)
{
    if (auto* frame = GetMainFrame())
        frame->OpenUrlItem(item, symbol);
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

CDC* CPaneWnd::GetMemDC(int width, int height)
{
    // One memory DC is shared by all panes, so its content must be used before the next call and
    // not kept.
    static CWVMemDC shared;
    return shared.GetDC(width, height);
}

void CPaneWnd::OnPaint()
{
    CPaintDC dc(this);
    // The order decides what covers what: the overlay comes last and lies on top.
    DrawBackground(&dc);
    Draw(&dc);
    DrawOverlay(&dc);
}

void CPaneWnd::PaintAt(CDC* dc, int scale, int, const CRect&, int dx, int dy)
{
    // Moves the origin for Paint and then back by the same amount, so the caller's DC keeps its
    // own.
    dc->OffsetViewportOrg(dx, dy);
    Paint(dc, scale);
    dc->OffsetViewportOrg(-dx, -dy);
}

bool CPaneWnd::GetPrintScale(int& scale)
{
    scale = 1;
    return false;
}

// ---- Input --------------------------------------------------------------------------------------------------------

// What would open a menu or another page is held back while tabs or pages take turns.
BOOL CPaneWnd::PreTranslateMessage(MSG* message)
{
    auto kind = message->message;
    if (kind != WM_LBUTTONDBLCLK && kind != WM_RBUTTONDOWN && kind != WM_RBUTTONUP && kind != WM_CONTEXTMENU)
        return CWnd::PreTranslateMessage(message);
    auto* view = GetPageView();
    // TRUE swallows the message. This comes before the split view is asked, so a rotating cell
    // opens no menu there either.
    if (!view || IsCellRotating())
        return TRUE;
    auto* splitViewClass = CRuntimeClass::FromName("CSplitPageView");
    if (kind == WM_RBUTTONUP && splitViewClass && view->IsKindOf(splitViewClass)) {
        // The split view gets the menu request directly, with this pane as the window clicked. The
        // position in MSG is in screen coordinates, as WM_CONTEXTMENU expects.
        view->SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_hWnd), MAKELPARAM(message->pt.x, message->pt.y));
        return TRUE;
    }
    // Without a page set, or while pages rotate, the message ends here as well.
    return !GetPageSet() || IsRotating() || CWnd::PreTranslateMessage(message);
}

void CPaneWnd::OnLButtonDblClk(UINT, CPoint)
{
    OpenContentWizardOnEmpty();
}

void CPaneWnd::OpenContentWizardOnEmpty()
{
    auto* cell = GetPaneFrame();
    auto* shown = cell ? cell->GetActivePaneData() : nullptr;
    // Opens the wizard just for an empty tab in the active cell, with nothing rotating and login
    // over. The command is posted, so the double click has been dealt with before the wizard can
    // replace this pane.
    if (shown && shown->GetModeNo() == ModeUnassigned && cell->IsActiveCell() && GetPageSet() && !IsRotating()
        && IsLoginOver())
        cell->PostMessage(WM_COMMAND, CmdContentWizard);
}

BOOL CPaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    // Child windows choose their own cursor; over the pane itself the page's cursor comes first
    // and the arrow is the fallback.
    if (window != this)
        return CWnd::OnSetCursor(window, hitTest, message);
    HCURSOR cursor = nullptr;
    ::SetCursor(GetPageCursor(&cursor) ? cursor : LoadCursor(IDC_ARROW));
    return TRUE;
}

int CPaneWnd::OnFunctionKey(int, bool& isHandled)
{
    // By default the key is reported as handled although nothing is done with it.
    isHandled = true;
    return 0;
}

// ---- Drawing tools ------------------------------------------------------------------------------------------------

bool CPaneWnd::IsPaneHotKey(const MSG* message)
{
    // While a tool other than the pointer is in use, the pane claims all key messages. A pane
    // without a tool window claims none.
    auto* tools = GetToolTarget() ? GetToolMgr() : nullptr;
    return tools && tools->GetCurrentToolId() != ToolPointer
        && (message->message == WM_KEYDOWN || message->message == WM_KEYUP || message->message == WM_CHAR);
}

void CPaneWnd::OnCancelMode()
{
    // The test against `this` matters: a pane that is its own tool window would otherwise send
    // itself the same message without end.
    if (auto* target = GetToolTarget(); target && target != this && target->GetSafeHwnd())
        target->SendMessage(WM_CANCELMODE);
}

void CPaneWnd::ShowInspector(bool isActive)
{
    auto* window = GetToolTarget();
    auto* target = dynamic_cast<IToolTarget*>(window);
    auto* tools = GetToolMgr();
    if (!target || !window->GetSafeHwnd() || !tools)
        return;
    // The tool window learns its new owner first, and only if the pane is in the workspace in
    // front.
    if (isActive && IsInActiveView())
        window->SendMessage(WM_PANE_TOOLOWNERCHANGED, 0, reinterpret_cast<LPARAM>(this));
    int tool = tools->GetCurrentToolId();
    if (target->AcceptsTool(tool))
        tools->SetToolHost(window, isActive);
    // On leaving, the inspector is hidden, while any other tool is just released by its target.
    // The main frame is there, since the tool manager was obtained from it.
    if (!isActive)
        return tool == ToolInspector ? GetMainFrame()->HideInspector() : target->ReleaseTool();
    if (tool != ToolInspector || !target->AcceptsTool(tool))
        return;
    // The inspector is ended and selected again, so that it starts afresh on this window instead
    // of staying with the former one.
    tools->CancelTool(window);
    tools->SelectToolType(ToolInspector);
    GetMainFrame()->GetWnd()->SendMessage(WM_PANE_SHOWTOOL, ToolInspector, TRUE);
    window->RedrawWindow();
}

// ---- Following ----------------------------------------------------------------------------------------------------

bool CPaneWnd::MatchesSymbol(const CString& symbol)
{
    return FindChild(symbol) || (GetPaneData() && GetPaneData()->MatchesActiveSymbol(symbol));
}

bool CPaneWnd::GetSymbolListText(CString& text)
{
    text = GetListText(GetListHolder());
    return !text.IsEmpty();
}

CString CPaneWnd::JoinSyncText(const CString& symbol, const CString& listText)
{
    return CListID::Join(symbol, listText);
}

CString CPaneWnd::BuildSymbolSyncText(const CStockAttr* symbol, const CStockList* list, bool skipsExplicitList)
{
    CString id;
    if (symbol)
        symbol->GetID(id);
    // With `skipsExplicitList` a fixed list is left out and the text carries the symbol alone.
    // Without a symbol the list may still appear.
    return JoinSyncText(id, list && skipsExplicitList && list->IsFixed() ? CString() : GetListText(list));
}

CString CPaneWnd::GetSyncText()
{
    CString symbol, list;
    // Without a symbol the whole text is empty, even if the pane has a list.
    if (!GetSymbolID(symbol))
        return {};
    GetSymbolListText(list);
    return JoinSyncText(symbol, list);
}

void CPaneWnd::BroadcastSymbol(const CString& symbol, bool opens, bool follows, const CString& extra)
{
    if (auto* view = GetPageView())
        view->GetRelay().FollowSymbol(symbol, this, opens, follows, follows, extra);
}

void CPaneWnd::SyncSymbolToPage(const CStockAttr* symbol, const CStockList* list, const CString& text)
{
    // A given text replaces the symbol's id here and keeps the list even if it is fixed. For the
    // broadcast below it is the other way round: the symbol's id comes first, and the text stands
    // in when there is no symbol.
    auto syncText = text.IsEmpty() ? BuildSymbolSyncText(symbol, list, true) : JoinSyncText(text, GetListText(list));
    if (syncText.IsEmpty())
        return;
    auto id = text;
    if (symbol)
        symbol->GetID(id);
    // Fetched before the broadcast, which may destroy this pane; after it just local variables are
    // used.
    auto* frame = GetMainFrame();
    BroadcastSymbol(id, false, true, text);
    if (frame)
        frame->SetCurrentSymbolText(syncText);
}

void CPaneWnd::SetPageRuleSymbol(const CString& symbol)
{
    auto* cell = GetPaneFrame();
    auto* view = GetPageView();
    // Only the pane shown in its cell may set the symbol for the page; a hidden tab stops here.
    if (!GetPaneData() || !cell || cell->GetActivePane() != this || !view || !view->GetActiveSplitWnd())
        return;
    auto* settings = GetCurrentModeData();
    // An empty argument means the symbol that the pane's own settings would pass on; if that is
    // empty too, nothing is sent.
    auto followed = symbol;
    if (followed.IsEmpty() && settings)
        settings->GetSyncSymbol(followed);
    if (followed.IsEmpty())
        return;
    cell->ChooseShownSymbol();
    // A pane of a hidden page has only been told the symbol of the shown one.
    WindowGuard alive(this);
    if (IsInActivePage())
        view->GetRelay().SyncPageSetSymbol(nullptr, followed);
    // The sync group is read from the record of this pane, so the pane must have survived the step
    // before.
    if (alive)
        view->GetRelay().PropagateSyncGroup(this, GetPaneData()->SyncID, followed);
}

void CPaneWnd::ApplyListToPage()
{
    auto* settings = GetCurrentModeData();
    // A copy is passed on, because panes that react may change the list in these settings.
    if (auto* list = settings ? settings->GetListID(TRUE) : nullptr)
        NotifySyncGroup(GetPaneData()->SyncID, CListID(*list));
}

void CPaneWnd::ApplyListToPageID(int mode, const CListID& list)
{
    if (auto* frame = GetPageView() ? GetMainFrame() : nullptr)
        frame->SyncGroupBars(mode, list);
}

void CPaneWnd::NotifySyncGroup(int syncID, const CListID& list)
{
    // NoSyncGroup means that the pane follows nobody, so its list is sent to nobody.
    if (auto* view = GetPageView(); view && syncID != CPaneData::NoSyncGroup)
        view->GetRelay().SendListToSyncGroup(this, syncID, list);
}

void CPaneWnd::PassListOn(int mode, const CListID& list)
{
    // Telling the sync group may close this pane, so the main frame's group bars are updated only
    // if it is still there.
    WindowGuard alive(this);
    if (GetPaneData())
        NotifySyncGroup(GetPaneData()->SyncID, list);
    if (alive)
        ApplyListToPageID(mode, list);
}
