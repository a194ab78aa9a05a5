/*
 * Keeps a split window for each page shown so far and lets only the current page's window be seen.
 * OnInitialView leads through ShowPages to ShowCurrentPage, which creates the window on first
 * showing and reuses it later; TurnToPage hides one page, moves the active index and shows the
 * next. Tabs, rotation and searches for a pane's window all turn pages that way. The methods share
 * the document's active index, m_splitWnds and m_activeCell, and the current window is looked up
 * through the index at each call. Whatever is meant for the old page must therefore run before the
 * index changes.
 */
#include "pages/PageViewWnd.h"

#include "libs/program/SingleDBChecker.h"
#include "libs/program/Unasked.h"
#include "pages/PageCommands.h"
#include "pages/PageParameters.h"
#include "pages/PageSplitWnd.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/UserAtWork.h"
#include "pages/View.h"
#include "platform/win/keyboardstays.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"

IMPLEMENT_DYNCREATE(CPageViewWnd, CChildViewWnd)

namespace {

constexpr UINT PageTabsId = 9301;
constexpr UINT SplitWndId = 9302;
constexpr UINT WM_TELLOMISSIONS = WM_USER + 0x270;
constexpr UINT OmissionsText = 35100;
constexpr int Live = 1, Paused = 0;

}

// The single commands NewCell, SplitCell, Paste and PasteTabs are entered as ranges of one because
// a range handler receives the command id, by which OnSplit and OnPaste can tell their commands
// apart.
BEGIN_MESSAGE_MAP(CPageViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_TIMER()
ON_WM_SETCURSOR()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_SETSYMBOLALL, OnSetSymbolInAllCells)
ON_MESSAGE(WM_FRAME_NEWPANE, OnNewPane)
ON_MESSAGE(WM_TELLOMISSIONS, OnTellOmissions)
ON_MESSAGE(WM_DOCTAB_SELECTED, OnPageTabSelected)
ON_MESSAGE(WM_DOCTAB_MENU, OnPageTabMenu)
ON_COMMAND(page_command::SyncIndicator, OnSyncPages)
ON_COMMAND(page_command::ZoomIndicator, ToggleZoom)
ON_COMMAND(page_command::LockIndicator, OnLock)
ON_COMMAND_RANGE(page_command::NewCell, page_command::NewCell, OnSplit)
ON_COMMAND_RANGE(page_command::SplitCell, page_command::SplitCell, OnSplit)
ON_COMMAND_RANGE(page_command::SplitBeside, page_command::SplitBelow, OnSplit)
ON_COMMAND(page_command::MergeCells, OnMerge)
ON_COMMAND(page_command::DeleteCell, OnDeleteCell)
ON_COMMAND(page_command::Cut, OnCut)
ON_COMMAND(page_command::Undo, OnUndo)
ON_COMMAND(page_command::Copy, OnCopy)
ON_COMMAND_RANGE(page_command::Paste, page_command::Paste, OnPaste)
ON_COMMAND_RANGE(page_command::PasteTabs, page_command::PasteTabs, OnPaste)
ON_COMMAND(page_command::Lock, OnLock)
ON_COMMAND(page_command::AskRestoreSystemPage, OnAskRestoreSystemPage)
ON_COMMAND(page_command::RestoreSystemPage, OnCmdRestoreSystemPage)
ON_COMMAND(page_command::PickSyncGroup, OnPickSyncGroup)
ON_COMMAND(page_command::SetRotation, OnSetRotation)
ON_COMMAND(page_command::InitPage, OnInitPage)
ON_COMMAND(page_command::AddPage, OnAddPage)
ON_COMMAND(page_command::RenamePage, OnRenamePage)
ON_COMMAND(page_command::OrderPages, OnOrderPages)
ON_COMMAND(page_command::DeletePage, OnDeletePage)
ON_COMMAND(page_command::SyncPages, OnSyncPages)
ON_COMMAND(page_command::ChooseContent, OnChooseContent)
ON_COMMAND(page_command::ApplyDefaultFont, OnCmdApplyDefaultFont)
ON_COMMAND(page_command::Zoom, ToggleZoom)
ON_COMMAND(page_command::ShowSyncMarks, OnShowSyncMarks)
END_MESSAGE_MAP()

// ---- What is shown ------------------------------------------------------------------------------------------------

CMultiPageData* CPageViewWnd::GetPageSet() const
{
    return GetDocument() ? GetDocument()->GetPageSet() : nullptr;
}
CPageData* CPageViewWnd::GetPageData() const
{
    return GetDocument() ? GetDocument()->GetActivePage() : nullptr;
}
CNavMgr* CPageViewWnd::GetNavMgr() const
{
    return GetDocument() ? GetDocument()->GetNavMgr() : nullptr;
}
// Nothing is cached here: as soon as the document's active index changes, this answers for the
// other page, or null if that one has no window yet.
CPageSplitWnd* CPageViewWnd::GetActiveSplitWnd() const
{
    return FindSplitWnd(GetPageData());
}
CPaneWnd* CPageViewWnd::GetActivePane() const
{
    return m_activeCell ? m_activeCell->GetActivePane() : nullptr;
}
bool CPageViewWnd::IsSynchronised() const
{
    return GetPageSet() && GetPageSet()->SyncSymbol;
}
bool CPageViewWnd::IsLocked() const
{
    return GetPageSet() && GetPageSet()->Lock;
}

// Pages are compared by address. A null page matches nothing, since a window refers to a real
// page, so callers may pass GetPageData() untested.
CPageSplitWnd* CPageViewWnd::FindSplitWnd(const CPageData* page) const
{
    auto found = std::ranges::find(m_splitWnds, page, [](auto* window) { return &window->GetPage(); });
    return found == m_splitWnds.end() ? nullptr : *found;
}

int CPageViewWnd::GetPaneFrameCount() const
{
    auto* window = GetActiveSplitWnd();
    return window ? window->GetPaneWndCount() : 0;
}

CPaneFrame* CPageViewWnd::GetPaneFrameAt(int index) const
{
    auto* window = GetActiveSplitWnd();
    return window ? window->GetCell(index) : nullptr;
}

int CPageViewWnd::GetPaneFrameIndex(const CPaneFrame* cell) const
{
    auto* window = GetActiveSplitWnd();
    return window ? window->GetPaneIndex(cell) : 0;
}

CPageData* CPageViewWnd::GetPageOf(const CPaneFrame* cell) const
{
    auto* window = cell && GetPageSet() ? DYNAMIC_DOWNCAST(CPageSplitWnd, cell->GetParent()) : nullptr;
    return window ? &window->GetPage() : nullptr;
}

CPageSplitWnd* CPageViewWnd::IsSplitterTracking() const
{
    auto found = std::ranges::find_if(m_splitWnds, &CPageSplitWnd::IsTracking);
    return found == m_splitWnds.end() ? nullptr : *found;
}

bool CPageViewWnd::IsPageState(PageState state) const
{
    // Any state other than the two tested here is answered as the lock.
    return state == Synchronised ? IsSynchronised() : state == FullScreen ? IsCellZoomed() : IsLocked();
}

void CPageViewWnd::MarkChanged(int level)
{
    if (auto* document = GetDocument())
        document->SetChangeLevel(level, true);
}

// ---- Life ---------------------------------------------------------------------------------------------------------

int CPageViewWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CChildViewWnd::OnCreate(create) == -1 || !m_pageTabs.Create(WS_CLIPCHILDREN, CRect(), this, PageTabsId, TRUE))
        return -1;
    m_pageTabs.SetOwner(this);
    ApplyTabStripColors(m_pageTabs);
    return 0;
}

void CPageViewWnd::OnInitialView()
{
    auto* pages = GetPageSet();
    if (!pages)
        return;
    // The query is taken from the document even if it is not applied. Applying it before
    // ShowPages() lets the first window be built from the changed page set.
    if (auto query = GetDocument()->TakePageQuery(); m_appliesParameters)
        PageParameters::Parse(query).ApplyTo(*pages);
    // Posted rather than sent, so that the message box waits until this method has returned and
    // the page has been put up.
    if (!pages->Omissions.IsEmpty())
        PostMessage(WM_TELLOMISSIONS);
    FollowDefaultFont();
    ShowPages();
}

LRESULT CPageViewWnd::OnTellOmissions(WPARAM, LPARAM)
{
    // The exchange empties the stored omissions before the box opens, so a second message, even
    // one handled while the box is up, finds nothing to tell.
    auto omissions = GetPageSet() ? std::exchange(GetPageSet()->Omissions, {}) : PageOmissions();
    if (omissions.IsEmpty())
        return 0;
    CString text;
    text.Format(OmissionsText, GetDocument()->GetTitle(), omissions.Describe());
    ShowUnasked(this, text, MB_ICONEXCLAMATION);
    return 0;
}

void CPageViewWnd::ShowPages()
{
    FillPageTabs();
    ShowCurrentPage();
    UpdateRotationTimer();
}

// The cells are marked as closing before the first window goes. The loop ends because
// DestroySplitWnd() removes the window it is given from m_splitWnds.
void CPageViewWnd::ClosePages()
{
    m_groupPicker.End();
    CancelDialog();
    PrepareClose();
    while (!m_splitWnds.empty())
        DestroySplitWnd(&m_splitWnds.back()->GetPage());
}

// Only the current page gets its window back at once; the others are created again when they are
// next shown.
int CPageViewWnd::RefreshAll()
{
    ClosePages();
    ShowPages();
    return 1;
}

void CPageViewWnd::PrepareClose()
{
    for (auto* window : m_splitWnds)
        window->ForEachCell([](CPaneFrame& cell) { cell.MarkAllClosing(); });
}

// The split windows are only forgotten here, not destroyed: as child windows they are destroyed by
// the system along with this one. Clearing both members first keeps later calls from reaching
// cells that are going away.
void CPageViewWnd::OnDestroy()
{
    m_groupPicker.End();
    PrepareClose();
    m_activeCell = nullptr;
    m_splitWnds.clear();
    CChildViewWnd::OnDestroy();
}

// ---- Pages --------------------------------------------------------------------------------------------------------

CPageSplitWnd* CPageViewWnd::CreateSplitWnd(CPageData& page)
{
    auto created = std::make_unique<CPageSplitWnd>(*this, page);
    if (!created->Create(nullptr, "", WS_CHILD, GetPageRect(), this, SplitWndId))
        return nullptr;
    // The window must be listed before its cells are made, because DestroySplitWnd() finds it
    // through the list if that fails.
    auto* window = m_splitWnds.emplace_back(created.release());
    window->ApplyColors();
    if (!window->CreateCellWindows()) {
        DestroySplitWnd(&page);
        return nullptr;
    }
    // CanZoomCell() judges the current page, which is the one that ShowCurrentPage() passes in.
    if (page.Zoom && CanZoomCell())
        window->ZoomCell(window->GetCell(page.GetActiveCell()));
    // The flag is set to what really happened: a page stored as zoomed that now has a single cell
    // is not zoomed, and its flag becomes false.
    page.Zoom = window->GetZoomedCell() != nullptr;
    return window;
}

void CPageViewWnd::DestroySplitWnd(const CPageData* page)
{
    auto* window = FindSplitWnd(page);
    if (!window)
        return;
    // The relay drops the page while its window still exists. The entry is erased before
    // DestroyWindow() because the window deletes itself there and the list would keep a dangling
    // pointer.
    m_relay.Forget(page);
    window->DestroyCellWindows();
    std::erase(m_splitWnds, window);
    window->DestroyWindow();
}

void CPageViewWnd::ShowCurrentPage()
{
    auto* page = GetPageData();
    auto* window = FindSplitWnd(page);
    // Remembered before the window may be created: only panes that HideCurrentPage() has made
    // invisible need SetPageVisible(true), while BroadcastOption(Live) goes to new and old ones
    // alike.
    bool wasShownBefore = window != nullptr;
    if (!page || (!window && !(window = CreateSplitWnd(*page))))
        return;
    // A hidden window missed any resizing, so it is placed before it is shown. SW_SHOWNA then
    // shows it without activating it.
    PlaceChildren();
    window->ShowWindow(SW_SHOWNA);
    m_pageTabs.SelectTab(GetPageSet()->GetActiveIndex());
    if (wasShownBefore)
        SetPageVisible(true);
    BroadcastOption(Live);
    ActivateStoredCell();
}

// Has to run while the active index still names the page to be hidden, since each step finds its
// panes or window through it.
void CPageViewWnd::HideCurrentPage()
{
    m_groupPicker.End();
    // WM_CANCELMODE makes the pane give up modes such as a mouse capture before it disappears.
    if (auto* pane = GetActivePane())
        pane->SendMessage(WM_CANCELMODE);
    // The member is null before the cell is told, so whatever the cell calls back finds no active
    // cell.
    if (auto* cell = std::exchange(m_activeCell, nullptr))
        cell->OnActivateCell(false);
    SetPageVisible(false);
    BroadcastOption(Paused);
    if (auto* window = GetActiveSplitWnd())
        window->ShowWindow(SW_HIDE);
}

// The keyboard comes along only when it was here: pages turn while the user types elsewhere.
bool CPageViewWnd::TurnToPage(int index)
{
    auto* pages = GetPageSet();
    if (!pages || !pages->GetPage(index) || index == pages->GetActiveIndex())
        return false;
    KeyboardStays elsewhere(*this);
    // Asked before the page is hidden, because hiding a window can take the focus from it.
    // SetFocus() below then ends in OnSetFocus(), which passes it to the new active cell.
    bool hadFocus = IsChild(GetFocus());
    HideCurrentPage();
    pages->SetActiveIndex(index);
    ShowCurrentPage();
    if (hadFocus)
        SetFocus();
    return true;
}

// Marks the document as changed, which the rotation avoids by calling TurnToPage() itself.
// Choosing the page that is already current changes nothing but still returns true.
bool CPageViewWnd::SelectPage(int index)
{
    if (TurnToPage(index))
        MarkChanged(ViewChange);
    return GetPageSet() && GetPageSet()->GetActiveIndex() == index;
}

bool CPageViewWnd::ShowPaneOfWnd(const CWnd* pane)
{
    auto* pages = GetPageSet();
    for (int i = 0; pages && i < pages->GetPageCount(); ++i) {
        // Pages that were never shown have no window and so cannot hold the pane; they are passed
        // over without being created.
        if (auto* window = FindSplitWnd(pages->GetPage(i)); window && window->IsChild(pane))
            return SelectPage(i);
    }
    return false;
}

LRESULT CPageViewWnd::OnPageTabSelected(WPARAM index, LPARAM)
{
    if (!SelectPage(static_cast<int>(index)))
        return DocTabImpossible;
    UpdateRotationTimer(); // the chosen page gets its whole time
    SetFocus();
    return DocTabDone;
}

void CPageViewWnd::FillPageTabs()
{
    m_pageTabs.DeleteAllTabs();
    auto* pages = GetPageSet();
    if (!pages)
        return;
    for (int i = 0; i < pages->GetPageCount(); ++i)
        m_pageTabs.InsertTab(i, pages->GetPageName(i));
    m_pageTabs.SelectTab(pages->GetActiveIndex());
    // The number of pages decides whether the tabs show at all, so going from one page to two may
    // narrow the page area.
    PlaceChildren();
}

bool CPageViewWnd::HasPageTabs() const
{
    auto* pages = GetPageSet();
    return pages && (pages->ShowTab || pages->GetPageCount() > 1) && !IsMainFrameDispMode2(this);
}

CRect CPageViewWnd::GetPageRect() const
{
    CRect rect;
    GetClientRect(rect);
    // A client width of 300 leaves 275 for the page beside the tabs. At a width of 10 the tabs
    // take all 10 and the page gets 0, never a negative width.
    rect.left = HasPageTabs() ? std::min<int>(PageTabsWidth, rect.right) : 0;
    return rect;
}

// Hidden pages get their size when they are shown.
void CPageViewWnd::PlaceChildren()
{
    // WM_SIZE can arrive before OnCreate() has made the tabs.
    if (!m_pageTabs.GetSafeHwnd())
        return;
    auto rect = GetPageRect();
    m_pageTabs.MoveWindow(0, 0, rect.left, rect.Height());
    m_pageTabs.ShowWindow(HasPageTabs() ? SW_SHOWNA : SW_HIDE);
    if (auto* window = GetActiveSplitWnd())
        window->MoveWindow(rect);
}

// ---- Cells --------------------------------------------------------------------------------------------------------

bool CPageViewWnd::SetActiveCell(CPaneFrame* cell)
{
    // GetPaneFrameIndex() answers 0 without a window, which would pass for the first cell; hence
    // the -1.
    int index = GetActiveSplitWnd() ? GetPaneFrameIndex(cell) : -1;
    if (index < 0)
        return false;
    if (cell == m_activeCell)
        return true;
    // The new cell is in place before the focus moves, so a call that comes back here for the same
    // cell ends at the test above. The index must be stored too, as ActivateStoredCell() reads the
    // cell back from it.
    auto* old = std::exchange(m_activeCell, cell);
    GetPageData()->SetActiveCell(index);
    // An embedded browser keeps its own focus.
    if (auto* tab = cell->GetActivePaneData(); !tab || !GetPaneTraits(tab->GetModeNo()).keepsOwnFocus)
        cell->SetFocus();
    MarkChanged(ViewChange);
    if (old)
        old->OnActivateCell(false);
    ActivateStoredCell();
    return true;
}

// Sets m_activeCell from the index kept in the page, so the page must exist. The main frame
// follows only if this workspace is the current one; otherwise a view in the background would
// steer it.
void CPageViewWnd::ActivateStoredCell()
{
    m_activeCell = GetPaneFrameAt(GetPageData()->GetActiveCell());
    if (m_activeCell)
        m_activeCell->OnActivateCell(true);
    if (auto* frame = GetMainFrameOf(this); frame && IsWorkspaceCurrent())
        frame->FollowActivePane();
}

void CPageViewWnd::ForgetCell(const CPaneFrame* cell)
{
    if (cell == m_activeCell)
        m_activeCell = nullptr;
}

void CPageViewWnd::OnLayoutChanged(CPageSplitWnd& window)
{
    // Whether a cell has a zoom button depends on how many there are.
    window.ForEachCell([](CPaneFrame& cell) { cell.RecalcLayout(); });
    // m_activeCell is null here when the active cell has died and called ForgetCell(). The stored
    // index then chooses its successor, which also gets the focus.
    if (!m_activeCell && &window == GetActiveSplitWnd()) {
        ActivateStoredCell();
        SetFocus();
    }
    MarkChanged(ContentChange);
}

void CPageViewWnd::OnSetFocus(CWnd*)
{
    if (m_activeCell)
        m_activeCell->SetFocus();
}

bool CPageViewWnd::IsCellZoomed() const
{
    auto* window = GetActiveSplitWnd();
    return window && window->GetZoomedCell();
}

// False as well when a cell is zoomed already, so this tells whether zooming can begin, not
// whether it can be undone.
bool CPageViewWnd::CanZoomCell() const
{
    auto* page = GetPageData();
    return page && page->GetCellCount() > 1 && !IsCellZoomed() && !IsWarrantRule(page) && !IsPreferredRule(page);
}

void CPageViewWnd::ToggleZoom()
{
    if (!IsEnabled(page_command::Zoom))
        return;
    m_groupPicker.End();
    // Read once before the change, as ZoomCell() alters the answer. A null cell ends the zoom.
    bool zooms = !IsCellZoomed();
    GetActiveSplitWnd()->ZoomCell(zooms ? m_activeCell : nullptr);
    GetPageData()->Zoom = zooms;
    MarkChanged(ViewChange);
}

// ---- To all panes -------------------------------------------------------------------------------------------------

int CPageViewWnd::BroadcastPageEvent(int event)
{
    int handled = 0;
    // The results are joined by |=, so a pane that handles the event does not keep it from the
    // next ones.
    if (auto* window = GetActiveSplitWnd())
        window->ForEachShownPane([&](CPaneWnd& pane) { handled |= pane.OnPageEvent(event); });
    return handled;
}

void CPageViewWnd::BroadcastOption(int running)
{
    if (auto* window = GetActiveSplitWnd())
        window->ForEachShownPane([&](CPaneWnd& pane) { pane.OnOptionChanged(running); });
}

void CPageViewWnd::SetPageVisible(bool isVisible)
{
    if (auto* window = GetActiveSplitWnd()) {
        window->ForEachShownPane([&](CPaneWnd& pane) {
            // Panes that are not initialised yet are left out.
            if (pane.IsInitialized())
                pane.OnViewVisible(isVisible);
        });
    }
}

void CPageViewWnd::OnActivateView(int active)
{
    if (!active)
        m_groupPicker.End();
    SetPageVisible(active);
    if (active && m_activeCell)
        m_activeCell->GetRelay().ApplyListToPageView();
}

void CPageViewWnd::Refresh()
{
    if (auto* window = GetActiveSplitWnd())
        window->ForEachCell([](CPaneFrame& cell) { cell.RecalcLayout(); });
    UpdateCaptions();
}

// Goes through the windows of hidden pages too, unlike UpdateCaptions(), since those are not
// rebuilt when they are shown again.
void CPageViewWnd::RefreshAfterLogin()
{
    for (auto* window : m_splitWnds)
        window->ForEachCell([](CPaneFrame& cell) { cell.UpdateCaption(); });
    if (m_activeCell && IsWorkspaceCurrent())
        m_activeCell->GetRelay().ApplyListToPageView();
}

void CPageViewWnd::UpdateCaptions()
{
    if (auto* window = GetActiveSplitWnd())
        window->ForEachCell([](CPaneFrame& cell) { cell.UpdateCaption(); });
}

void CPageViewWnd::OnFontsChanged()
{
    FollowDefaultFont();
    for (auto* window : m_splitWnds)
        window->ForEachCell([](CPaneFrame& cell) { cell.OnTabFontChanged(); });
}

LRESULT CPageViewWnd::OnColorsChanged(WPARAM, LPARAM)
{
    ApplyTabStripColors(m_pageTabs);
    for (auto* window : m_splitWnds)
        window->ApplyColors();
    return 0;
}

// ---- Rotation -----------------------------------------------------------------------------------------------------

void CPageViewWnd::SetRotation(bool isOn)
{
    m_isFrameShown = isOn;
    UpdateRotationTimer();
}

// Setting a timer under an id in use replaces it and starts its time afresh; calling this after a
// page was chosen relies on that. RotateTime is in seconds: 30 becomes 30000 ms.
void CPageViewWnd::UpdateRotationTimer()
{
    auto* pages = GetPageSet();
    if (pages && pages->Rotate && m_isFrameShown)
        SetTimer(RotationTimer, static_cast<UINT>(pages->RotateTime) * 1000, nullptr);
    else
        KillTimer(RotationTimer);
}

// A page stays while a pane menu is open, the user is at work or the top-level frame is disabled,
// as it is while a modal dialog runs. The tick is then simply lost and the timer goes on to the
// next.
bool CPageViewWnd::CanRotateNow() const
{
    auto* view = DYNAMIC_DOWNCAST(CqoView, GetParentWnd());
    bool isBusy = CSingleDBChecker::RefCount() > 0 || m_openPaneMenus > 0 || IsUserAtWork(*this)
        || !GetTopLevelFrame()->IsWindowEnabled();
    return GetPageData() && IsWorkspaceCurrent() && !view->IsPrintPreview() && !isBusy;
}

void CPageViewWnd::OnTimer(UINT_PTR id)
{
    if (id != RotationTimer || !CanRotateNow())
        return;
    // Wraps around: with three pages, index 2 gives 3 % 3 = 0. With a single page the result is
    // the current index, which TurnToPage() refuses.
    TurnToPage((GetPageSet()->GetActiveIndex() + 1) % GetPageSet()->GetPageCount());
}

// ---- For the main frame -------------------------------------------------------------------------------------------

LRESULT CPageViewWnd::OnNewPane(WPARAM mode, LPARAM)
{
    auto* frame = GetMainFrameOf(this);
    return frame ? frame->GetWnd()->SendMessage(WM_FRAME_NEWPANE, mode) : 0;
}
