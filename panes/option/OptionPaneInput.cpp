/*
 * Turns mouse, wheel, keys and menus into actions of the pane. A press on the splitter or the
 * strike column captures the mouse, the release completes the action, and OnCancelMode ends either
 * of them. Hits give lines on the screen, which become rows of the page by adding m_top. Selecting
 * a row shows its contracts below the table and may pass one symbol on to the page. Wheel and keys
 * are translated into scroll codes, so that OnVScroll handles them like the scroll bar.
 */
#include "panes/option/OptionPaneWnd.h"

#include "pages/pane/PaneFrame.h"
#include "panes/option/OptionContracts.h"
#include "panes/option/OptionModeData.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"

namespace {

constexpr int SymbolPageItem = 51;

}

// ---- Rows and names ---------------------------------------------------------------------------------------------

const OptionRow* COptionPaneWnd::GetRowAt(COptionStrikeColumn::Hit hit)
{
    auto row = m_top + hit.line;
    // While transposed, the lines are fields and not contracts, so no row belongs to them.
    if (!GetPage() || IsTransposed() || hit.line < 0 || row >= m_page.GetRowCount())
        return nullptr;
    // A mark names its own side. A strike cell counts as a call unless only puts are shown.
    bool isCall = hit.part == COptionStrikeColumn::CallMark
        || (hit.part == COptionStrikeColumn::Cell && GetOptionData()->ShowType != COptionModeData::LayoutPuts);
    return m_page.GetSide(isCall)[row];
}

// The contracts of that row go to the panes below, and one of them to the rest of the page.
void COptionPaneWnd::SelectRow(int row, bool isCall, bool isPassedOn)
{
    if (!GetPage() || row < 0 || row >= m_page.GetRowCount())
        return;
    int layout = GetOptionData()->ShowType;
    auto &call = *m_page.calls[row], &put = *m_page.puts[row];
    // Showing contracts and moving the focus can run other windows' code, so the pane is checked
    // before it passes the symbol on.
    WindowGuard alive(this);
    if (layout != COptionModeData::LayoutPuts)
        ShowContract(call);
    if (layout != COptionModeData::LayoutCalls)
        ShowContract(put);
    SetFocus();
    // isCall decides only which symbol is passed on; the panes below get both contracts of the
    // strike as far as the layout shows them.
    auto& chosen = isCall ? call : put;
    if (alive && isPassedOn && chosen.HasContract())
        PassSymbol(CString(chosen.symbol));
}

void COptionPaneWnd::ShowContract(const OptionRow& row)
{
    if (!m_contracts || !row.HasContract())
        return;
    m_contracts->ShowContract(row.symbol, row.isCall);
    // Remembered so that ShowFirstContracts can find the same contract again.
    row.isCall ? GetOptionData()->SetCallProdID(row.symbol) : GetOptionData()->SetPutProdID(row.symbol);
    MarkDocModified(ViewChange);
}

// Those kept from the last time, where the series still has them; else the first of the rows on the screen.
void COptionPaneWnd::ShowFirstContracts()
{
    if (!m_contracts || !GetPage())
        return;
    auto& settings = *GetOptionData();
    for (bool isCall : { true, false }) {
        auto& side = m_page.GetSide(isCall);
        auto& stored = isCall ? settings.GetCallProdID() : settings.GetPutProdID();
        auto contract = std::ranges::find_if(
            side, [&](auto* row) { return row->HasContract() && row->symbol.CompareNoCase(stored) == 0; });
        // The start is limited to the size of the side, since m_top may lie beyond the end of a
        // shorter series.
        if (contract == side.end())
            contract = std::find_if(side.begin() + std::min<std::ptrdiff_t>(m_top, std::ssize(side)), side.end(),
                [](auto* row) { return row->HasContract(); });
        if (contract != side.end())
            m_contracts->ShowContract((*contract)->symbol, isCall);
    }
}

// ---- The mouse --------------------------------------------------------------------------------------------------

void COptionPaneWnd::OnLButtonDown(UINT, CPoint point)
{
    WindowGuard alive(this);
    SetFocus();
    if (!alive || !GetOptionData())
        return;
    if (m_geometry.splitterBar.PtInRect(point)) {
        m_isSplitterDragged = true;
        // With the capture, moves and the release arrive even when the pointer has left the pane.
        SetCapture();
        return;
    }
    if (auto symbol = GetTitleSymbol(m_title.HitTest(point)); !symbol.IsEmpty())
        return PassSymbol(symbol);
    // The press only marks the place; selecting waits for the release.
    if (auto hit = m_strikes.HitTest(point); hit.part != COptionStrikeColumn::None && !IsTransposed()) {
        m_strikes.SetPressed(*this, hit);
        SetCapture();
    }
}

void COptionPaneWnd::OnLButtonUp(UINT, CPoint point)
{
    // Both states have to be read before OnCancelMode clears them.
    auto pressed = m_strikes.GetPressed();
    bool wasDragged = m_isSplitterDragged;
    OnCancelMode();
    if (wasDragged) {
        // Stored at the end of the drag only, so the moves in between don't mark the page as
        // changed.
        GetOptionData()->SetSeparator(m_geometry.splitterBar);
        return MarkChanged();
    }
    // Letting go somewhere else than on the pressed place calls the selection off.
    if (pressed.part == COptionStrikeColumn::None || m_strikes.HitTest(point) != pressed)
        return;
    int row = m_top + pressed.line, layout = GetOptionData()->ShowType;
    // A mark selects its contract and passes it on. A strike cell does so only in a layout with
    // one side; with both sides it just fills the panes below.
    if (pressed.part != COptionStrikeColumn::Cell)
        SelectRow(row, pressed.part == COptionStrikeColumn::CallMark);
    else if (m_contracts) // a strike alone tells neither call nor put
        SelectRow(row, layout != COptionModeData::LayoutPuts, layout != COptionModeData::LayoutBoth);
}

void COptionPaneWnd::OnCancelMode()
{
    // Also called on every release of the left button. The states are cleared before the capture
    // is given up, so messages sent by ReleaseCapture find no drag under way.
    m_isSplitterDragged = false;
    m_strikes.SetPressed(*this, {});
    if (GetCapture() == this)
        ReleaseCapture();
}

void COptionPaneWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (auto symbol = GetTitleSymbol(m_title.HitTest(point)); !symbol.IsEmpty())
        return OpenUrlItem(SymbolPageItem, symbol);
    auto hit = m_strikes.HitTest(point);
    // A strike cell stands for a call and a put, so only a double click on a mark opens a
    // contract.
    auto* row = hit.part != COptionStrikeColumn::Cell ? GetRowAt(hit) : nullptr;
    if (row && row->HasContract())
        return OpenUrlItem(SymbolPageItem, CString(row->symbol));
    CPaneWnd::OnLButtonDblClk(flags, point);
}

void COptionPaneWnd::OnMouseMove(UINT, CPoint point)
{
    if (m_isSplitterDragged) {
        int top = m_geometry.LimitSplitter(point.y);
        // At either limit the pointer may go on while the bar stays; there is nothing to lay out
        // then.
        if (top == m_geometry.splitterBar.top)
            return;
        m_geometry.splitter = top;
        Layout();
        // The new layout changes how many rows fit, so the scroll position is applied again.
        return ScrollTo(m_top, false);
    }
    // Windows reports the leaving of the pointer once per request, so the request is renewed with
    // each move.
    TRACKMOUSEEVENT tracking { .cbSize = sizeof tracking, .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&tracking);
    m_title.SetHot(*this, m_title.HitTest(point));
    // While transposed, presses in the strike column do nothing, so it isn't highlighted either.
    m_strikes.SetHot(*this, IsTransposed() ? COptionStrikeColumn::Hit() : m_strikes.HitTest(point));
}

void COptionPaneWnd::OnMouseLeave()
{
    m_title.SetHot(*this, COptionTitleLine::Nowhere);
    m_strikes.SetHot(*this, {});
}

BOOL COptionPaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    if (window != this || !(m_isSplitterDragged || m_geometry.splitterBar.PtInRect(point)))
        return CPaneWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(IDC_SIZENS));
    // TRUE ends the handling; otherwise the default cursor would be put back.
    return TRUE;
}

// ---- Scrolling and keys -----------------------------------------------------------------------------------------

BOOL COptionPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // Takes whole notches only: a delta of 120 or -240 scrolls, one of 60 is left to others.
    if (delta == 0 || delta % WHEEL_DELTA != 0)
        return FALSE;
    // Sent as a scroll message so that the limits of OnVScroll apply. The size of delta doesn't
    // count: two notches in one message still move one page.
    SendMessage(WM_VSCROLL, delta < 0 ? SB_PAGEDOWN : SB_PAGEUP,
        reinterpret_cast<LPARAM>(m_sideControls.GetScrollBar().GetSafeHwnd()));
    return TRUE;
}

void COptionPaneWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (!GetPage() || GetRowCount() <= m_visibleRows)
        return;
    int top = m_top;
    switch (code) {
    case SB_LINEUP:
        --top;
        break;
    case SB_LINEDOWN:
        ++top;
        break;
    case SB_PAGEUP:
        top -= m_visibleRows;
        break;
    case SB_PAGEDOWN:
        top += m_visibleRows;
        break;
    case SB_TOP:
        top = 0;
        break;
    case SB_BOTTOM:
        // Beyond the last possible top on purpose; the comparison below limits it.
        top = GetRowCount();
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        top = static_cast<int>(position);
        break;
    }
    // With 30 rows and 12 visible, the last top is 18. A page down from 18 gives 30, limited to 18
    // again, so nothing happens; from 15 it gives 27, limited to 18, and the pane scrolls.
    // ScrollTo is handed the 27.
    if (std::max(std::min(top, GetRowCount() - m_visibleRows), 0) != m_top)
        ScrollTo(top);
}

void COptionPaneWnd::OnKeyDown(UINT key, UINT, UINT)
{
    // The position passed on with these codes is 0, as only the thumb codes read it.
    constexpr std::pair<UINT, UINT> Scrolls[] = { { VK_UP, SB_LINEUP }, { VK_DOWN, SB_LINEDOWN },
        { VK_PRIOR, SB_PAGEUP }, { VK_NEXT, SB_PAGEDOWN }, { VK_HOME, SB_TOP }, { VK_END, SB_BOTTOM } };
    for (auto [scrollKey, code] : Scrolls)
        if (key == scrollKey)
            return OnVScroll(code, 0, nullptr);
    // The arrow keys use the call commands, so where the puts have columns of their own, the keys
    // move the calls. Scroll Lock switches the rotation in the active cell only.
    if (key == VK_LEFT || key == VK_RIGHT)
        OnShiftColumns(key == VK_LEFT ? CmdCallLeft : CmdCallRight);
    else if (key == VK_SCROLL && GetPaneFrame() && GetPaneFrame()->IsActiveCell())
        OnRotate();
    else
        Default();
}

// ---- Menus and commands --------------------------------------------------------------------------------------------

BOOL COptionPaneWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler)
{
    // The menu gets its commands first, and what it doesn't handle goes the usual way.
    return m_menu.OnCmdMsg(id, code, extra, handler) || CPaneWnd::OnCmdMsg(id, code, extra, handler);
}

void COptionPaneWnd::OnContextMenu(CWnd*, CPoint screen)
{
    // No menu while rows rotate or a column is being resized.
    if (!GetOptionData() || !GetMainFrame() || m_isResizingColumn || IsRotating())
        return;
    // Both forms are needed: the title and strikes are tested in client coordinates, the grids in
    // screen coordinates.
    auto point = screen;
    ScreenToClient(&point);
    // Gives the lower left corner, so the menu opens beneath the name and doesn't cover it.
    auto toScreen = [this](CRect rect) {
        ClientToScreen(&rect);
        return CPoint(rect.left, rect.bottom);
    };
    auto name = m_title.HitTest(point);
    if (auto symbol = GetTitleSymbol(name); !symbol.IsEmpty())
        return m_menu.ShowForSymbol(symbol, toScreen(m_title.GetNameRect(name)));
    auto hit = m_strikes.HitTest(point);
    bool isOneSided = GetOptionData()->ShowType != COptionModeData::LayoutBoth;
    // A strike cell names one contract only when a single side is shown; a mark does in any
    // layout.
    if (auto* row = hit.part != COptionStrikeColumn::Cell || isOneSided ? GetRowAt(hit) : nullptr;
        row && row->HasContract())
        return m_menu.ShowForSymbol(CString(row->symbol), toScreen(m_strikes.GetRect(hit)));
    for (bool isCall : { true, false }) {
        auto& grid = m_table.GetGrid(isCall);
        // While transposed, each grid column is a contract, so the column found serves as the row
        // of the page. A hidden grid isn't tested, as it may still cover the point.
        auto column = IsTransposed() && (grid.GetStyle() & WS_VISIBLE) ? grid.HitTestColumn(screen) : std::nullopt;
        if (!column || *column >= m_page.GetRowCount())
            continue;
        auto& row = *m_page.GetSide(isCall)[*column];
        if (row.HasContract())
            return m_menu.ShowForSymbol(CString(row.symbol), screen);
    }
    // Windows sends -1, -1 when the menu is called by a key, so it opens in the middle of the
    // table.
    if (screen == CPoint(-1, -1)) { // by the keyboard
        screen = m_geometry.table.CenterPoint();
        ClientToScreen(&screen);
    }
    m_menu.ShowForPane(screen);
}

void COptionPaneWnd::OnSelectRow(UINT command)
{
    // Commands from CmdSelectPut on belong to the puts. With m_top at 5, CmdSelectPut + 2 selects
    // the put of row 7.
    bool isCall = command < CmdSelectPut;
    SelectRow(m_top + static_cast<int>(command - (isCall ? CmdSelectCall : CmdSelectPut)), isCall);
}

void COptionPaneWnd::OnRotate()
{
    auto* settings = GetOptionData();
    if (!settings || GetRowCount() <= m_visibleRows)
        return;
    settings->SetCycleMode(!settings->GetCycleMode());
    // The new mode is stored before this call, so that it starts from the changed setting.
    StartRotation();
    UpdateScrollBar();
    MarkChanged();
    GetParent()->SetFocus();
}

void COptionPaneWnd::OnShiftColumns(UINT command)
{
    if (!GetOptionData() || !GetPage())
        return;
    bool isRight = command == CmdCallRight || command == CmdPutRight;
    // Spreads replace calls and puts, so the side in the command has no meaning for them.
    if (m_spreads) {
        m_spreads->GetGrid().ShiftColumns(isRight);
        return PlaceShiftButtons();
    }
    // The second argument tells which side the command came from: true for the calls.
    m_table.ShiftColumns(isRight, command == CmdCallRight || command == CmdCallLeft);
    PlaceShiftButtons();
    MarkChanged();
}
