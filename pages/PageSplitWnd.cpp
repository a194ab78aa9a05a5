/*
 * Keeps three things in step by cell index: the rectangles of the area, the records of the page
 * and the windows of the cells. Changes by the user alter the area first and reach the page
 * through StoreLayoutInPage; opening and undoing go the other way, through TakeLayoutFromPage. An
 * undo step has to begin while the page still has its old layout, because it copies that. It also
 * owns the records of cells that have gone.
 */
#include "pages/PageSplitWnd.h"

#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNAMIC(CPageSplitWnd, CQOSplitWnd)

namespace {

constexpr int BarColor = 20;
constexpr int LeastCellSize = 16;
constexpr std::size_t MostUndoSteps = 20;

enum Side { NoSide = -1, Left, Above, Right, Below };

bool HaveSameRects(const CArea& one, const CArea& other)
{
    for (int i = 0; i < one.GetPaneCount(); ++i) {
        if (one.GetPaneRect(i) != other.GetPaneRect(i))
            return false;
    }
    return one.GetPaneCount() == other.GetPaneCount();
}

}

BEGIN_MESSAGE_MAP(CPageSplitWnd, CQOSplitWnd)
ON_WM_SIZE()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

CPageSplitWnd::CPageSplitWnd(CPageViewWnd& view, CPageData& page)
    : m_view(view)
    , m_page(page)
{
    // CanMergeAway casts its panes to this class.
    SetPaneClass(RUNTIME_CLASS(CPaneFrame));
}

void CPageSplitWnd::ApplyColors()
{
    if (auto* colors = GetColorSetOf(this))
        SetBarColor(colors->GetColor(BarColor));
}

// ---- Cells --------------------------------------------------------------------------------------------------------

void CPageSplitWnd::TakeLayoutFromPage()
{
    CLayout layout;
    layout.CopyFromPage(m_page);
    SetArea(layout);
    SaveLastArea();
    CRect client;
    GetClientRect(client);
    // Calls the base class directly, since the own OnSize would just move a zoomed cell and leave
    // the area at its old size.
    CQOSplitWnd::OnSize(SIZE_RESTORED, client.Width(), client.Height());
    PlacePanes();
}

void CPageSplitWnd::StoreLayoutInPage()
{
    SaveLastArea();
    // The rectangles hold for this size, so both are stored together. The page must already have
    // one record for each pane of the area, in the same order.
    m_page.SetSize(m_area.GetAreaSize());
    for (int i = 0; i < m_page.GetCellCount(); ++i)
        m_page.GetCell(i)->SetRect(m_area.GetPaneRect(i));
    m_view.OnLayoutChanged(*this);
}

// The area must have the rectangle and the page the record of this index before the window is
// made.
CPaneFrame* CPageSplitWnd::CreateCell(int index)
{
    if (!CreatePaneWindow(index, m_area.GetPaneRect(index), GetNextPaneID(), m_page.GetCell(index)))
        return nullptr;
    auto* cell = GetCell(index);
    cell->SetActiveTab(cell->GetActiveIndex(), true);
    // Shown without being activated, so that the focus stays where it is.
    cell->ShowWindow(SW_SHOWNA);
    return cell;
}

void CPageSplitWnd::DropCell(int index)
{
    auto* cell = GetCell(index);
    if (!cell)
        return;
    // The order counts: first the handle leaves the list, then the window goes, and last the
    // record that the window was created with.
    std::erase(m_paneWindows, cell->GetSafeHwnd());
    cell->DestroyWindow();
    m_page.DeleteCell(index);
}

bool CPageSplitWnd::CreateCellWindows()
{
    TakeLayoutFromPage();
    for (int i = 0; i < m_page.GetCellCount(); ++i) {
        // All or nothing: one cell that fails takes down those already made.
        if (!CreateCell(i)) {
            DestroyCellWindows();
            return false;
        }
    }
    return true;
}

void CPageSplitWnd::DestroyCellWindows()
{
    // Every cell is marked before the first one goes, so none is destroyed while its neighbours
    // still count as open.
    ForEachCell([](CPaneFrame& cell) { cell.MarkAllClosing(); });
    ForEachCell([](CPaneFrame& cell) { cell.DestroyWindow(); });
    m_paneWindows.clear();
    // The handle would otherwise name a window that no longer exists.
    m_zoomedCell = nullptr;
}

void CPageSplitWnd::OnSize(UINT type, int width, int height)
{
    // While a cell is zoomed the area is not resized; ZoomCell catches up on that when the zoom
    // ends.
    if (auto* zoomed = GetZoomedCell())
        zoomed->MoveWindow(0, 0, width, height);
    else
        CQOSplitWnd::OnSize(type, width, height);
}

void CPageSplitWnd::ZoomCell(CPaneFrame* zoomed)
{
    // Set before OnSize is called, which chooses by it between the one cell and the whole area.
    m_zoomedCell = zoomed ? zoomed->GetSafeHwnd() : nullptr;
    CRect client;
    GetClientRect(client);
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    // The cell that was zoomed still fills the window and has to return to its rectangle.
    if (!zoomed)
        PlacePanes();
    ForEachCell([&](CPaneFrame& cell) {
        cell.SetZoomButtonState(&cell == zoomed);
        cell.ShowWindow(!zoomed || &cell == zoomed ? SW_SHOWNA : SW_HIDE);
        cell.Invalidate(FALSE);
    });
}

// ---- Splitting and merging ----------------------------------------------------------------------------------------

bool CPageSplitWnd::CanSplit(const CPaneFrame* cell, CAreaSplit way) const
{
    auto area = m_area;
    // The smaller least size is set on a copy, so the limit of the real area does not change.
    area.SetMinSize(LeastCellSize);
    return area.CanSplit(GetPaneIndex(cell), way);
}

CPaneFrame* CPageSplitWnd::Split(CPaneFrame* cell, CAreaSplit way)
{
    if (!CanSplit(cell, way))
        return nullptr;
    auto before = m_area;
    // The new cell is put behind the last one: with three cells it gets index 3, in the area, the
    // page and the windows alike.
    int index = m_page.GetCellCount();
    // Begun before the area and the page change, otherwise the step would hold the new layout.
    auto& step = BeginUndoStep();
    step.madeCell = index;
    m_area.Split(GetPaneIndex(cell), way);
    m_page.AddCell(m_area.GetPaneRect(index));
    auto* added = CreateCell(index);
    if (!added) {
        // Without a window everything is taken back: the record, the undo step and the area.
        m_page.DeleteCell(index);
        m_undoSteps.pop_back();
        m_area = before;
        return nullptr;
    }
    PlacePanes();
    StoreLayoutInPage();
    return added;
}

int CPageSplitWnd::FindSideToMerge(const CPaneFrame* cell) const
{
    for (int side : { Right, Below, Left, Above }) {
        // Absorb changes the area, so each side is tried on a fresh copy. The first side that
        // works is taken, the right one before the one below.
        if (!CArea(m_area).Absorb(GetPaneIndex(cell), side).empty())
            return side;
    }
    return NoSide;
}

std::vector<int> CPageSplitWnd::FindCellsToMerge(const CPaneFrame* cell) const
{
    return CArea(m_area).Absorb(GetPaneIndex(cell), FindSideToMerge(cell));
}

void CPageSplitWnd::MergeInto(CPaneFrame* cell)
{
    Merge(cell, FindSideToMerge(cell));
}
bool CPageSplitWnd::CanDelete(const CPaneFrame* cell) const
{
    // Tried on a copy; the real area is left alone.
    return CArea(m_area).Remove(GetPaneIndex(cell));
}
void CPageSplitWnd::Delete(CPaneFrame* cell)
{
    DeletePane(cell);
}

void CPageSplitWnd::MoveCellEdge(const CRect& now, const CRect& old)
{
    // Looks for the bar in the middle of the old right edge: for a cell from 0,0 to 100,50 that is
    // 100,25. At the outer edge of the page there is no bar, and nothing happens.
    auto bar = m_area.FindBar({ old.right, old.CenterPoint().y });
    if (!bar)
        return;
    m_area.MoveBar(*bar, now.right, m_area.GetMinSize());
    PlacePanes();
    StoreLayoutInPage();
}

// The page is still as it was before: the records of cells that have gone are those without a window.
void CPageSplitWnd::OnAction(int action)
{
    // A mere change of the window size is nothing to undo, nor is a bar that was put back where it
    // was.
    if (action == SplitActionResized || (action == SplitActionBarMoved && HaveSameRects(m_area, m_areaBeforeDrag)))
        return;
    auto& step = BeginUndoStep();
    // Runs backwards so that a deletion does not shift the indexes still to come. If cells 1 and 3
    // are gone, 3 is taken out before 1, and both are kept under their old index, where Undo puts
    // them back.
    for (int i = m_page.GetCellCount() - 1; i >= 0; --i) {
        if (!m_page.GetCell(i)->Window)
            step.goneCells[i] = m_page.DeleteCell(i);
    }
    StoreLayoutInPage();
}

// ---- Undoing ------------------------------------------------------------------------------------------------------

CPageSplitWnd::UndoStep& CPageSplitWnd::BeginUndoStep()
{
    // With 20 steps held, the oldest gives way, and the records it kept go with it.
    if (m_undoSteps.size() == MostUndoSteps)
        m_undoSteps.pop_front();
    auto& step = m_undoSteps.emplace_back();
    step.layout.CopyFromPage(m_page);
    step.activeCell = m_page.GetActiveCell();
    return step;
}

void CPageSplitWnd::ReplaceContent(CPaneFrame& cell, const std::function<void()>& replace)
{
    auto& step = BeginUndoStep();
    // The same index is noted as made and as gone: Undo drops the cell with the new content and
    // puts the copy of the old record in its place. The copy has to be taken before replace runs.
    step.madeCell = GetPaneIndex(&cell);
    step.goneCells[step.madeCell] = std::make_unique<CMultiPaneDataSet>(cell.GetCellData());
    replace();
    cell.MarkDocModified(ContentChange, true);
    // Taken last, so that UndoLosesContent finds a difference only when the cell was changed after
    // the replacement.
    if (!cell.GetCellData().IsEmpty())
        step.lastChange = cell.GetCellData().LastChange;
}

int CPageSplitWnd::CountPanesAddedByUndo() const
{
    if (!CanUndo())
        return 0;
    auto* made = m_page.GetCell(m_undoSteps.back().madeCell);
    // The tabs of the made cell would go, those of the gone cells come back. With 2 made and 3 and
    // 1 gone the result is 2; it is negative when more go than come.
    int count = made ? -made->GetTabCount() : 0;
    for (auto& [index, cell] : m_undoSteps.back().goneCells)
        count += cell->GetTabCount();
    return count;
}

bool CPageSplitWnd::UndoLosesContent() const
{
    auto* made = CanUndo() ? m_page.GetCell(m_undoSteps.back().madeCell) : nullptr;
    // An empty cell loses nothing, nor does one that is unchanged since ReplaceContent filled it.
    return made && !made->IsEmpty() && made->LastChange != m_undoSteps.back().lastChange;
}

void CPageSplitWnd::Undo()
{
    if (!CanUndo())
        return;
    auto step = std::move(m_undoSteps.back());
    m_undoSteps.pop_back();
    // The made cell goes first, so that the old indexes fit again when the gone records are put
    // back. The layout is applied after that, when the number of cells matches it.
    DropCell(step.madeCell);
    for (auto& [index, cell] : step.goneCells)
        m_page.InsertCell(index, std::move(cell));
    m_page.ApplyLayout(step.layout);
    TakeLayoutFromPage();
    // If a window cannot be made, all windows are closed and the remaining steps dropped.
    if (!std::ranges::all_of(step.goneCells, [&](auto& gone) { return CreateCell(gone.first) != nullptr; })) {
        DestroyCellWindows();
        m_undoSteps.clear();
    }
    PlacePanes();
    // After a mere move of a bar the active cell stays the one the user is in now.
    if (step.madeCell >= 0 || !step.goneCells.empty()) {
        m_page.SetActiveCell(step.activeCell);
        m_view.SetActiveCell(GetCell(step.activeCell));
    }
    m_view.OnLayoutChanged(*this);
}

// ---- Dragging -----------------------------------------------------------------------------------------------------

// A bar is too thin to be hit: the borders of the cells beside it count as well.
std::optional<CPoint> CPageSplitWnd::FindGrip(CPoint point) const
{
    auto* pages = m_view.GetPageSet();
    // No bar can be taken while the pages are locked or rotate, a cell is zoomed or a group is
    // being picked.
    if (!pages || pages->Lock || pages->Rotate || GetZoomedCell() || m_view.GetGroupPicker().IsPicking())
        return {};
    // Tries the point itself, then one and two pixels to each side. With a bar at 100 and the
    // mouse at 102 the last distance hits and 100 is returned, so the caller goes on with a point
    // on the bar and not with that of the mouse.
    for (int distance : { 0, 1, -1, 2, -2 }) {
        for (auto near : { point + CSize(distance, 0), point + CSize(0, distance) }) {
            if (m_area.FindBar(near))
                return near;
        }
    }
    return {};
}

BOOL CPageSplitWnd::PreTranslateMessage(MSG* message)
{
    auto* cell = message->message == WM_LBUTTONDOWN ? FromHandle(message->hwnd) : nullptr;
    // Just clicks on the cell windows themselves are looked at, not those on windows inside them.
    if (GetPaneIndex(cell) < 0)
        return CQOSplitWnd::PreTranslateMessage(message);
    CPoint point(message->lParam);
    // The point counts from the corner of the cell, while the area counts from that of this
    // window.
    cell->MapWindowPoints(this, &point, 1);
    OnLButtonDown(static_cast<UINT>(message->wParam), point);
    // True keeps the click from the cell once a drag has begun; otherwise the cell gets it as
    // usual.
    return IsTracking();
}

BOOL CPageSplitWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    ::GetCursorPos(&point);
    ScreenToClient(&point);
    // Over a cell the cursor is also decided here, as its border belongs to the grip.
    auto grip = window == this || GetPaneIndex(window) >= 0 ? FindGrip(point) : std::nullopt;
    if (!grip)
        return CWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(m_area.FindBar(*grip)->isVertical ? IDC_SIZEWE : IDC_SIZENS));
    return TRUE;
}

void CPageSplitWnd::OnLButtonDown(UINT flags, CPoint point)
{
    auto grip = FindGrip(point);
    if (!grip)
        return;
    // OnAction compares with this to see whether the bar was really moved.
    m_areaBeforeDrag = m_area;
    CQOSplitWnd::OnLButtonDown(flags, *grip);
    TellTracking(true);
}

void CPageSplitWnd::OnLButtonUp(UINT flags, CPoint point)
{
    if (!IsTracking())
        return;
    // The end of a drag can merge cells and ask the user, so this window may be gone when the base
    // class returns.
    WindowGuard alive(this);
    CQOSplitWnd::OnLButtonUp(flags, point);
    if (alive)
        TellTracking(false);
}

void CPageSplitWnd::OnCaptureChanged(CWnd* window)
{
    // Ends a drag whose mouse capture was taken away, so that the panes do not wait for a button
    // that never comes up.
    if (!IsTracking())
        return;
    CQOSplitWnd::OnCaptureChanged(window);
    TellTracking(false);
}

void CPageSplitWnd::TellTracking(bool isTracking)
{
    ForEachShownPane([&](CPaneWnd& pane) { pane.OnSplitterTracking(isTracking); });
}

int CPageSplitWnd::GetLeastPaneSize() const
{
    return LeastCellSize;
}
int CPageSplitWnd::GetDragLimit() const
{
    // When the layout may change there is no limit to dragging; otherwise each cell keeps 16
    // pixels.
    return m_view.CanChangeLayout() ? 0 : LeastCellSize;
}

BOOL CPageSplitWnd::CanMergeAway(CWnd* pane)
{
    // The order spares questions: a fixed layout refuses at once, an empty cell goes without
    // asking, and the user is asked just about content.
    return m_view.CanChangeLayout()
        && (static_cast<CPaneFrame*>(pane)->GetCellData().IsEmpty() || m_view.Confirm(texts::AskDeleteContent));
}
