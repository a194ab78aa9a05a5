/*
 * Runs the window of one cell: a header with the tab strip, a pane window per tab with one of them
 * shown, and a notice that can cover them all. The stored cell comes in as the create parameter
 * and outlives the window. Inserting, removing and rebuilding tabs go through SpliceTabs, and a
 * newly shown tab goes through ShowTab, which puts the old pane to rest, lays out and starts the
 * new one. Commands go from the window to its command parts and then to the shown pane. The page,
 * the document and the main frame are looked up through the parent windows at each use.
 */
#include "pages/pane/PaneFrame.h"

#include "libs/market/Quote.h"
#include "pages/Doc.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/PrintChild.h"
#include "pages/pane/ToolMgr.h"
#include "pages/pane/UserAtWork.h"
#include "pages/settings/ModeData.h"
#include "pages/View.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "platform/win/keyboardstays.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CPaneFrame, CWnd)

namespace {

constexpr UINT CmdLayOut = 6291;
constexpr UINT NoticeId = 25218;
constexpr UINT_PTR RotationTimer = 6136;

constexpr int BorderWidth = 2;
constexpr int SyncColorCount = 9;

void Place(CWnd& window, const CRect& rect, bool isShown)
{
    // A cell can be smaller than its borders and header, which would give negative sizes; these
    // become 0.
    window.SetWindowPos(nullptr, rect.left, rect.top, std::max(0, rect.Width()), std::max(0, rect.Height()),
        SWP_NOZORDER | SWP_NOACTIVATE | (isShown ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

bool HasChosenSymbol(CWizardPropertySheet& wizard)
{
    CString symbol;
    auto* settings = wizard.GetModeData(wizard.GetMode());
    return settings && settings->GetActiveSymbol(symbol) && !symbol.IsEmpty();
}

}

BEGIN_MESSAGE_MAP(CPaneFrame, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SETFOCUS()
ON_WM_TIMER()
ON_WM_INITMENUPOPUP()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_DOCTAB_SELECTED, OnTabSelected)
ON_MESSAGE(WM_DOCTAB_CLOSE, OnTabClose)
ON_MESSAGE(WM_DOCTAB_MENU, OnTabMenu)
ON_COMMAND(CmdLayOut, RecalcLayout)
ON_COMMAND(CmdRotateTabs, RotateTabs)
END_MESSAGE_MAP()

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CPaneFrame::PreCreateWindow(CREATESTRUCT& create)
{
    // DrawBorder fills the whole client area, so without this style each repaint would wipe over
    // the panes.
    create.style |= WS_CLIPCHILDREN;
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(0, LoadCursor(IDC_ARROW));
    return CWnd::PreCreateWindow(create);
}

int CPaneFrame::OnCreate(const CREATESTRUCT* create)
{
    // The creator must pass the cell's record, which this window uses but doesn't own. Without it
    // the creation fails.
    m_cell = static_cast<CMultiPaneDataSet*>(create->lpCreateParams);
    if (CWnd::OnCreate(create) == -1 || !m_cell)
        return -1;
    m_cell->Window = this;
    if (!m_header.Create(*this) || !m_notice.Create(nullptr, "", WS_CHILD, CRect(), this, NoticeId))
        return -1;
    GetTabStrip().SetCloseCondition([this] { return m_tabCommands.CanDelete(); });
    if (!m_tabs.Open())
        return -1;
    // The strip takes its names from the pane windows, so these have to be open first.
    RefillStrip();
    UpdateRotationTimer(true);
    return 0;
}

void CPaneFrame::OnDestroy()
{
    // The view is told first, while the parents can still be reached and m_cell is still set.
    if (auto* view = GetPageView())
        view->ForgetCell(this);
    m_tabs.MarkClosing();
    m_tabs.Close();
    m_header.Destroy();
    // The record outlives this window and may already point to another one, so only the window's
    // own mark is removed.
    if (m_cell && m_cell->Window == this)
        m_cell->Window = nullptr;
    m_cell = nullptr;
    CWnd::OnDestroy();
}

// ---- What is around it --------------------------------------------------------------------------------------------

CPageViewWnd* CPaneFrame::GetPageView() const
{
    // The parent is the split window, and its parent the page view. The result is null before the
    // window exists or when it stands elsewhere, so callers must test it.
    auto* splitWindow = m_hWnd ? GetParent() : nullptr;
    return splitWindow ? DYNAMIC_DOWNCAST(CPageViewWnd, splitWindow->GetParent()) : nullptr;
}

CqoDoc* CPaneFrame::GetDocument() const
{
    auto* view = GetPageView();
    return view ? view->GetDocument() : nullptr;
}

CMultiPageData* CPaneFrame::GetPageSet() const
{
    auto* view = GetPageView();
    return view ? view->GetPageSet() : nullptr;
}

CPageData* CPaneFrame::GetPageData() const
{
    auto* view = GetPageView();
    return view ? view->GetPageOf(this) : nullptr;
}

IMainFrame* CPaneFrame::GetMainFrame() const
{
    return GetMainFrameOf(this);
}

CToolMgr* CPaneFrame::GetToolMgr() const
{
    auto* frame = GetMainFrame();
    return frame ? frame->GetToolMgr() : nullptr;
}

bool CPaneFrame::IsOnCurrentPage() const
{
    auto* view = GetPageView();
    return view && view->GetActiveSplitWnd() == GetParent();
}

bool CPaneFrame::IsActiveCell() const
{
    auto* view = GetPageView();
    return view && view->GetActiveCell() == this;
}

void CPaneFrame::MakeActiveCell()
{
    if (auto* view = GetPageView())
        view->SetActiveCell(this);
}

void CPaneFrame::ChooseShownSymbol()
{
    auto* frame = GetMainFrame();
    // A cell sets the program's symbol only while it is the active one and its workspace is
    // current; otherwise background cells could change it.
    if (!frame || !frame->IsInCurrentWorkspace(this) || !IsActiveCell() || !GetActivePane())
        return;
    if (auto symbol = GetActivePane()->GetSyncText(); !symbol.IsEmpty())
        frame->SetCurrentSymbolText(symbol);
}

bool CPaneFrame::IsPageEditable() const
{
    auto* pages = GetPageSet();
    return pages && !pages->System && !pages->Lock;
}

void CPaneFrame::MarkDocModified(int level, bool updatesFrame, bool isExact)
{
    // One count serves all cells, so the cell with the highest LastChange had the latest content
    // change. Levels below ContentChange don't touch it.
    static std::int64_t changes = 0;
    if (level >= ContentChange)
        m_cell->LastChange = ++changes;
    if (auto* document = GetDocument())
        document->SetChangeLevel(level, updatesFrame, isExact);
}

CModeData* CPaneFrame::GetShownSettings() const
{
    auto* record = GetActivePaneData();
    return record ? record->GetCurrentModeData() : nullptr;
}

CString CPaneFrame::GetShownSymbol() const
{
    CString symbol;
    auto* settings = GetShownSettings();
    return settings && settings->GetActiveSymbol(symbol) ? symbol : CString();
}

// ---- Input and routing --------------------------------------------------------------------------------------------

BOOL CPaneFrame::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    // A handler may destroy this window. The guard is asked before each further step, since the
    // command parts and the pane go away with it.
    WindowGuard alive(this);
    if (CWnd::OnCmdMsg(id, code, extra, handlerInfo))
        return TRUE;
    for (CCmdTarget* part : { static_cast<CCmdTarget*>(&m_tabCommands), static_cast<CCmdTarget*>(&m_contentCommands),
             static_cast<CCmdTarget*>(&m_toolCommands) }) {
        if (alive && part->OnCmdMsg(id, code, extra, handlerInfo))
            return TRUE;
    }
    return alive && GetActivePane() && GetActivePane()->OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL CPaneFrame::PreTranslateMessage(MSG* message)
{
    auto kind = message->message;
    // An empty pane answers the left button itself: it wants to know whether its cell was active before.
    bool isForEmptyPane = GetActivePane() && message->hwnd == GetActivePane()->m_hWnd
        && GetActivePaneData()->GetModeNo() == ModeUnassigned;
    if (kind == WM_RBUTTONDOWN || kind == WM_RBUTTONDBLCLK
        || ((kind == WM_LBUTTONDOWN || kind == WM_LBUTTONDBLCLK) && !isForEmptyPane)) {
        // This runs before the message reaches the child that was clicked, so that child already
        // finds its cell active.
        MakeActiveCell();
        ChooseShownSymbol();
    }
    return CWnd::PreTranslateMessage(message);
}

void CPaneFrame::OnSetFocus(CWnd*)
{
    // The frame doesn't keep the focus for itself but passes it to the shown pane, unless a notice
    // covers that.
    if (auto* pane = GetActivePane(); pane && !IsNoticeShown())
        pane->SetFocus();
}

void CPaneFrame::OnInitMenuPopup(CMenu* menu, UINT, BOOL isSystemMenu)
{
    if (menu && !isSystemMenu)
        UpdateMenuItems(*menu, *this);
}

void CPaneFrame::OnActivateCell(bool isActive)
{
    // ShowTab calls this, too, when the active cell gets another tab, so the page view's list and
    // the inspector follow the new pane.
    if (isActive)
        m_relay.ApplyListToPageView();
    if (auto* pane = GetActivePane())
        pane->ShowInspector(isActive);
    // The colour of the border depends on whether the cell is active.
    Invalidate(FALSE);
}

// ---- Taking turns -------------------------------------------------------------------------------------------------

void CPaneFrame::UpdateRotationTimer(bool on)
{
    // Setting a timer that already runs restarts it, so a changed RotateTime counts at once and
    // the shown tab gets its full time. A RotateTime of 3 gives 3000 milliseconds.
    if (on && IsRotating())
        SetTimer(RotationTimer, static_cast<UINT>(m_cell->RotateTime) * 1000);
    else
        KillTimer(RotationTimer);
}

void CPaneFrame::OnTimer(UINT_PTR id)
{
    if (id == RotationTimer)
        RotateTabs();
}

void CPaneFrame::RotateTabs()
{
    auto* frame = GetMainFrame();
    auto* view = frame ? frame->GetActiveDocView() : nullptr;
    // A turn that doesn't suit is dropped and not made up for; the timer runs on and its next tick
    // tries again.
    if (GetTabCount() < 2 || !view || !frame->IsInCurrentWorkspace(this) || view->IsPrintPreview() || !IsOnCurrentPage()
        || IsUserAtWork(*this) || (GetActivePane() && GetActivePane()->IsBusy()))
        return;
    KeyboardStays elsewhere(*this);
    // The first tab follows the last: with 3 tabs, (2 + 1) % 3 is 0. The new pane takes the focus
    // only if it was inside this cell before.
    ShowTab((GetActiveIndex() + 1) % GetTabCount(), GetActivePane(), IsChild(GetFocus()));
}

// ---- The shown tab ------------------------------------------------------------------------------------------------

void CPaneFrame::SetActiveTab(int index, bool force)
{
    // An index without a pane is ignored. The tab already shown is shown again only with `force`.
    if (GetPaneWnd(index) && (force || index != GetActiveIndex()))
        ShowTab(index, GetActivePane(), IsActiveCell());
}

void CPaneFrame::ShowTab(int index, CPaneWnd* previous, bool takesFocus)
{
    // The index must belong to an existing pane. `previous` is the pane to put to rest, or null
    // when that one is already gone.
    auto* pane = GetPaneWnd(index);
    // Set before the rest, because the layout, the captions and GetActivePane go by it.
    m_cell->Active = index;
    if (previous && previous != pane && previous->IsInitialized()) {
        previous->Activate(false);
        previous->ShowInspector(false);
    }
    GetTabStrip().SelectTab(index);
    RecalcLayout();
    // A pane is initialized when it is first shown, not when it is made. By then RecalcLayout has
    // given it its size.
    if (pane->IsInitialized())
        pane->Activate(true);
    else if (!pane->IsClosing())
        pane->Initialize();
    UpdateCaption();
    if (takesFocus && !IsNoticeShown())
        pane->SetFocus();
    if (IsActiveCell())
        OnActivateCell(true);
}

// ---- Other tabs ---------------------------------------------------------------------------------------------------

// Puts the records in place of `count` tabs from `first` on. The cell's place and sync group become theirs.
bool CPaneFrame::SpliceTabs(int first, int count, TabRecords records, int shownIndex)
{
    // The shown record is looked up before the splice, which may remove it; its sync group is
    // still needed for the new ones.
    auto* shown = GetActivePaneData();
    for (auto& record : records) {
        record->Rect = m_cell->GetRect();
        record->SyncID = shown ? shown->SyncID : CPaneData::NoSyncGroup;
    }
    int activeIndex = GetActiveIndex();
    // A pane within the replaced range goes away, so ShowTab mustn't get it. When tabs 1 and 2 are
    // replaced while 2 is shown, this is null; while 0 is shown, it is that pane.
    auto* previous = activeIndex >= first && activeIndex < first + count ? nullptr : GetActivePane();
    if (!m_tabs.Splice(first, count, std::move(records), shownIndex))
        return false;
    if (GetTabCount() < 2)
        m_cell->Rotate = false; // nothing could switch it off again
    UpdateRotationTimer(true);
    RefillStrip();
    // The index comes from the cell and not from shownIndex, which is -1 when RemoveTab takes tab
    // 0 away.
    ShowTab(m_cell->Active, previous, IsActiveCell());
    return true;
}

bool CPaneFrame::RebuildTabs(int activeIndex, TabRecords records)
{
    // Too many records are refused as a whole here, whereas InsertTabs takes as many as fit.
    return !records.empty() && std::ssize(records) <= CMultiPaneDataSet::MaximumTabs
        && SpliceTabs(0, GetTabCount(), std::move(records), activeIndex);
}

bool CPaneFrame::InsertTabs(int afterIndex, TabRecords records)
{
    auto room = static_cast<std::size_t>(std::max(0, CMultiPaneDataSet::MaximumTabs - GetTabCount()));
    // With 14 tabs and 5 records, the first 2 are inserted and the others dropped.
    records.resize(std::min(records.size(), room));
    // An afterIndex of -1 puts the records at the front.
    int first = std::clamp(afterIndex + 1, 0, GetTabCount());
    return !records.empty() && SpliceTabs(first, 0, std::move(records), first);
}

bool CPaneFrame::RemoveTab(int index)
{
    // The last tab can't be removed; ClearActiveTab can empty it instead.
    return GetTabCount() > 1 && GetPaneWnd(index) && SpliceTabs(index, 1, {}, index - 1);
}

void CPaneFrame::OrderTabs(const CUIntArray& order)
{
    m_tabs.Order(order);
    RefillStrip();
}

// ---- Another kind of pane -----------------------------------------------------------------------------------------

bool CPaneFrame::SwitchModeCommand(int mode, bool force)
{
    auto* pages = GetPageSet();
    // The lock is tested here and not in SwitchMode, so a direct call of that works on a locked
    // page, too. Asking for the kind already shown succeeds and marks the content as changed as
    // well.
    if (mode == ModeUnassigned || !pages || pages->Lock || !SwitchMode(mode, force))
        return false;
    MarkDocModified(ContentChange, true);
    return true;
}

void CPaneFrame::ClearActiveTab()
{
    if (GetActivePane())
        ReplaceShownPane(ModeUnassigned, true);
}

bool CPaneFrame::SwitchMode(int mode, bool force)
{
    auto* record = GetActivePaneData();
    if (!record || !GetPaneWndClass(mode))
        return false;
    return record->GetModeNo() == mode || ReplaceShownPane(mode, force);
}

bool CPaneFrame::ReplaceShownPane(int mode, bool force)
{
    if (!m_tabs.ReplacePane(GetActiveIndex(), mode))
        return false;
    auto* record = GetActivePaneData();
    // SetModeNo has to stay behind this: until then GetCurrentModeData still gives the settings of
    // the old kind, from which symbol and list are carried over.
    if (auto* settings = record->GetModeData(mode))
        CarryOver(record->GetCurrentModeData(), *settings, force);
    record->SetModeNo(mode);
    m_cell->ShowModeTB = mode != ModeUnassigned;
    // The tool manager is reached through the main frame, so when there is one, the frame needs no
    // test.
    if (auto* tools = GetToolMgr()) {
        GetMainFrame()->HideInspector();
        tools->SelectToolType(ToolPointer);
        GetMainFrame()->GetWnd()->SendMessage(WM_PANE_SHOWTOOL, ToolPointer, TRUE);
    }
    // The old pane has been replaced already, so there is none to put to rest.
    ShowTab(GetActiveIndex(), nullptr, true);
    return true;
}

void CPaneFrame::CarryOver(CModeData* from, CModeData& to, bool force) const
{
    CString symbol;
    auto* pages = GetPageSet();
    // The symbol of the kind before comes first, even with `force`. Only when there were no
    // settings before does the page's common symbol count, and after it the cell's own; `force`
    // shuts out both of these.
    if (from)
        from->GetSyncSymbol(symbol);
    else if (!force && pages && pages->SyncSymbol && !pages->Symbol.IsEmpty())
        symbol = pages->Symbol;
    else if (!force && IsMultiSync())
        symbol = m_cell->SyncSymbol;
    if (!symbol.IsEmpty())
        to.SetActiveSymbol(symbol, FALSE, FALSE);
    // A list is carried over only without `force`, and only if the new kind has a list and accepts
    // this type.
    auto* list = !force && from && from->HasListID() ? from->GetListID(TRUE) : nullptr;
    if (list && to.HasListID() && to.AcceptsListType(list->GetType()))
        to.SetListID(*list);
}

void CPaneFrame::TakeWizardResult(CWizardPropertySheet& wizard, bool force)
{
    auto* record = GetActivePaneData();
    if (!record)
        return;
    // A pane reads its settings when it is made, and would take over the symbol of the one before it.
    if (record->GetModeNo() == wizard.GetMode() || (force && HasChosenSymbol(wizard)))
        ClearActiveTab();
    wizard.ApplyTo(*record);
    // A cleared tab has ModeUnassigned, so SwitchMode can't stop early because the kind is already
    // shown, and makes a new pane.
    SwitchModeCommand(wizard.GetMode(), force);
}

// ---- The strip ----------------------------------------------------------------------------------------------------

LRESULT CPaneFrame::OnTabSelected(WPARAM tab, LPARAM)
{
    MakeActiveCell();
    int before = GetActiveIndex();
    SetActiveTab(static_cast<int>(tab));
    // A click on the tab already shown isn't marked as a change.
    if (GetActiveIndex() != before)
        MarkDocModified(ViewChange);
    if (auto* frame = GetMainFrame())
        frame->RefreshCommandUI();
    return DocTabDone;
}

LRESULT CPaneFrame::OnTabClose(WPARAM, LPARAM)
{
    // Sent as a command, so that closing takes the route through OnCmdMsg that other commands
    // take.
    SendMessage(WM_COMMAND, CmdDeleteTab);
    return DocTabDone;
}

LRESULT CPaneFrame::OnTabMenu(WPARAM place, LPARAM)
{
    // The message carries the address of a POINT, which must stay valid until this returns.
    // Without one no menu is shown.
    return place ? m_tabCommands.ShowMenu(*reinterpret_cast<const POINT*>(place)) : DocTabImpossible;
}

// ---- Titles -------------------------------------------------------------------------------------------------------

void CPaneFrame::RefillStrip()
{
    GetTabStrip().DeleteAllTabs();
    // The tabs go in without text; UpdateCaption below names them all.
    for (int index = 0; index < GetTabCount(); ++index)
        GetTabStrip().InsertTab(index, "");
    GetTabStrip().SelectTab(GetActiveIndex());
    UpdateCaption();
}

void CPaneFrame::UpdateTabName(int index, bool withSymbol)
{
    if (auto* pane = GetPaneWnd(index))
        GetTabStrip().SetTabText(index, pane->GetTitle(withSymbol));
}

// Tabs that follow one symbol leave it to the shown one and to the end of the strip to name it.
void CPaneFrame::RefreshTabNames()
{
    for (int index = 0; index < GetTabCount(); ++index)
        UpdateTabName(index, !IsMultiSync() || index == GetActiveIndex());
}

void CPaneFrame::UpdateCaption()
{
    RefreshTabNames();
    // Only tabs that follow one symbol get text at the end of the strip. Otherwise the symbol and
    // the name stay empty, which clears it.
    auto* settings = IsMultiSync() ? GetShownSettings() : nullptr;
    auto symbol = settings && !settings->GetTraits().isContractTable ? GetShownSymbol() : CString();
    CString name;
    if (!symbol.IsEmpty() && GetSymbolHub())
        GetSymbolHub()->LookUpSymbolGetString(market::FieldName, symbol, name);
    GetTabStrip().SetCaptionText(name.IsEmpty() ? symbol : name);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CPaneFrame::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // Posted rather than called, so the layout runs after the size message has been dealt with. A
    // minimized or empty window needs none.
    if (type != SIZE_MINIMIZED && width && height && GetTabCount())
        PostMessage(WM_COMMAND, CmdLayOut);
}

bool CPaneFrame::HasZoomButton() const
{
    auto* page = GetPageData();
    // A single cell has nothing to be zoomed out of. A page under just one of the two rules keeps
    // the button; one that meets both has none.
    return page && page->GetCellCount() > 1 && !(IsWarrantRule(page) && IsPreferredRule(page));
}

void CPaneFrame::RecalcLayout()
{
    CRect area;
    GetClientRect(area);
    bool isBare = IsMainFrameDispMode2(this);
    if (!isBare)
        area.DeflateRect(BorderWidth, BorderWidth);
    // The notice gets the area before the header is taken off, so it covers the place of the
    // strip, too.
    Place(m_notice, area, IsNoticeShown());

    CRect header;
    if (IsTabStripShown() && !isBare) {
        header = CRect(area.left, area.top, area.right, area.top + m_header.GetHeight());
        // One row of pixels stays free below the header. In a client area 200 high with a header
        // of 20, the header runs from 2 to 22 and the panes start at 23.
        area.top = header.bottom + 1;
    }
    m_header.Place(IsNoticeShown() ? CRect() : header, HasZoomButton());
    // Hidden panes are given the same rectangle, and under a notice all panes are hidden.
    for (int index = 0; index < GetTabCount(); ++index)
        Place(*GetPaneWnd(index), area, index == GetActiveIndex() && !IsNoticeShown());
    Invalidate(FALSE);
}

void CPaneFrame::ShowNotice(const CString& text)
{
    m_notice.SetText(text);
    // The layout shows the notice or the panes, whichever IsNoticeShown asks for.
    RecalcLayout();
}

// ---- Looks --------------------------------------------------------------------------------------------------------

LRESULT CPaneFrame::OnColorsChanged(WPARAM, LPARAM)
{
    m_header.ApplyColors();
    m_notice.Invalidate(FALSE);
    Invalidate(FALSE);
    return 0;
}

void CPaneFrame::OnTabFontChanged()
{
    m_header.ApplyFont();
    RecalcLayout();
}

void CPaneFrame::OnPaint()
{
    CPaintDC dc(this);
    DrawBorder(dc);
}

void CPaneFrame::DrawBorder(CDC& dc) const
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    auto* frame = GetMainFrame();
    auto* page = GetPageData();
    bool isRulePage = IsWarrantRule(page) || IsPreferredRule(page);
    int group = GetActivePaneData() ? GetActivePaneData()->SyncID : CPaneData::NoSyncGroup;
    bool showsGroup = group >= 0 && frame && frame->IsShowSync() && page && !page->Zoom && !isRulePage;
    // The colours repeat after nine groups, so group 9 looks like group 0.
    int inner = showsGroup ? ColorFirstSyncBorder + group % SyncColorCount : ColorBackground;
    // The active cell marks just the outer ring, so the colour of its sync group still shows in
    // the inner one.
    int outer = IsActiveCell() && !isRulePage ? ColorActiveBorder : showsGroup ? inner : ColorInactiveBorder;

    CRect rect;
    GetClientRect(rect);
    dc.FillSolidRect(rect, colors->GetColor(ColorPaneBack));
    // Two rings of one pixel each fill the BorderWidth that RecalcLayout keeps clear of the panes.
    for (int color : { outer, inner }) {
        dc.Draw3dRect(rect, colors->GetColor(color), colors->GetColor(color));
        rect.DeflateRect(1, 1);
    }
}

void CPaneFrame::PrintCell(CDC* dc, int scale, int dx, int dy)
{
    // The shift lets the border and the child windows draw as if the cell began at the origin. It
    // must be taken back at the end, because the caller goes on using the device context. The
    // panes are not drawn here.
    dc->OffsetViewportOrg(dx, dy);
    DrawBorder(*dc);
    PrintChild(*dc, m_notice, scale, [&] { m_notice.PaintTo(dc); });
    m_header.Print(*dc, scale);
    dc->OffsetViewportOrg(-dx, -dy);
}
