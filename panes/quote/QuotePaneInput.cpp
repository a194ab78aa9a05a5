/*
 * Turns keys, mouse, menus and commands into cursor moves, scrolling and edits of the pane. Input
 * that moves the cursor first changes m_rows or m_grids and then calls OnCursorRowChanged, which
 * stores the active symbol and, if asked, marks the page changed and tells the page rule. List
 * edits go through m_editor, which is asked whether it can edit and then saves, and come back
 * through ShowEditedList. Many of these calls can end the pane, so a WindowGuard is tested before
 * members are used after them.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/PageCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/settings/ColumnSetGroup.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/SymbolEditDlg.h"
#include "platform/ctl/seenplaces.h"
#include "platform/win/hand.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT StopCycleQuestion = 40042;
constexpr int SymbolChartItem = 52;

int GridsAcrossOf(UINT command)
{
    // Needs consecutive command ids, as the distance from ID_QUOTE_ONEACROSS plus 1 is the number
    // of grids.
    return static_cast<int>(command - ID_QUOTE_ONEACROSS) + 1;
}

// It may be one of another frame, and would write the list over what changes here.
bool IsDialogRunning()
{
    return CSingleDBChecker::RefCount() > 0;
}

}

// ---- The cursor --------------------------------------------------------------------------------------------------

void CQuotePaneWnd::OnCursorRowChanged(bool announces, bool tellsPageRule)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    // Section rows are skipped downwards unless the cursor has moved up, so it goes on in the
    // direction it was moving. The symbol is read after this.
    m_rows.SkipSectionRows(m_rows.GetCursorRow() >= m_rows.GetPreviousCursorRow());
    auto symbol = m_rows.GetCursorSymbol();
    // An empty symbol is stored only for an explicit list; elsewhere the last active symbol is
    // kept.
    if (!symbol.IsEmpty() || settings->GetStoredListID().GetType() == ListExplicit)
        settings->SetActiveSymbol(symbol, TRUE, FALSE);
    if (announces)
        MarkPageChanged(ViewChange);
    if (tellsPageRule && !settings->ShowCursor)
        SetPageRuleSymbol();
}

LRESULT CQuotePaneWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    auto* settings = GetQuoteModeData();
    // PlaceCursorOn stands last, so the cursor stays put when the pane is locked or shows an
    // explicit list. The text is cut at the first bar: "ABC|X" looks for ABC.
    if (!symbol || !settings || settings->GetLockSymbol() || settings->GetStoredListID().GetType() == ListExplicit
        || !m_rows.PlaceCursorOn(CString(reinterpret_cast<const char*>(symbol)).SpanExcluding("|")))
        return 0;
    if (m_grids.GetActiveGridForCursor() < 0)
        m_grids.ShowPageOfCursor();
    m_grids.Sync();
    // The page is marked changed, but its rule isn't told about a symbol that came from outside.
    OnCursorRowChanged(true, false);
    return 0;
}

// ---- Keys --------------------------------------------------------------------------------------------------------

void CQuotePaneWnd::OnKeyDown(UINT key, UINT, UINT flags)
{
    // Without symbols every key is swallowed here, those for the default handler too.
    if (!GetQuoteModeData() || m_rows.GetSymbolRowCount() == 0)
        return;
    auto isControlHeld = GetKeyState(VK_CONTROL) < 0;
    WindowGuard alive(this);
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        // With Ctrl the arrows shift columns and end here; without it they fall through and move
        // the cursor.
        if (isControlHeld) {
            SendMessage(WM_COMMAND, key == VK_LEFT ? ID_COLUMNS_LEFT : ID_COLUMNS_RIGHT);
            return;
        }
        [[fallthrough]];
    case VK_UP:
    case VK_DOWN:
    case VK_PRIOR:
    case VK_NEXT:
        m_grids.MoveCursor(key);
        // Asked after the move, so a key that leaves the cursor in place marks nothing and tells
        // no rule.
        OnCursorRowChanged(m_rows.HasCursorMoved(), m_rows.HasCursorMoved());
        break;
    case VK_DELETE:
        if (flags & KF_REPEAT) // a held key removes one
            return;
        // Both tests come before the deletion: if either fails, TellGone is called and the list
        // stays as it is.
        if (HasJustCome(*this) || !m_grids.GoToSeenCursor())
            return TellGone(*this, GetGridAreaRect().CenterPoint());
        // Saved only if the deletion succeeded and the pane outlived it.
        if (!IsDialogRunning() && m_editor.DoDeleteSymbolInList() && alive)
            m_editor.Save("OnKeyDown");
        break;
    case VK_RETURN:
        OpenCursorSymbol(isControlHeld);
        break;
    case VK_SCROLL:
        if (GetPaneFrame() && GetPaneFrame()->IsActiveCell())
            SendMessage(WM_COMMAND, ID_QUOTE_ROTATE);
        return;
    default:
        Default();
        return;
    }
    // Reached by cursor moves, delete and return, as the other keys have returned. The guard comes
    // first, since settings and rows belong to the pane.
    if (alive && GetQuoteModeData()->IsActiveSymbolValid(m_rows.GetCursorSymbol()) && !IsMainFrameDispMode2(this))
        AnnounceSymbol(m_rows.GetCursorSymbol());
}

void CQuotePaneWnd::OnSysKeyDown(UINT key, UINT, UINT)
{
    // Left to the default handler while the pane rotates or has no frame.
    if (key == VK_RETURN && GetPaneFrame() && !IsRotating())
        GetPaneFrame()->SendMessage(WM_COMMAND, CmdPaneSettings);
    else
        Default();
}

void CQuotePaneWnd::OpenCursorSymbol(bool asChart)
{
    CStockKey key;
    if (!key.Setup(m_rows.GetCursorSymbol()))
        return;
    if (asChart)
        OpenUrlItem(SymbolChartItem, BuildSymbolSyncText(&key, m_list.get(), true));
    else
        OpenSymbolPage(&key, m_list.get());
}

void CQuotePaneWnd::OnStepSymbol(UINT command)
{
    WindowGuard alive(this);
    // Sent as an arrow key, so stepping follows the same path as the keyboard, announcement
    // included.
    SendMessage(WM_KEYDOWN, command == CmdPreviousSymbol ? VK_UP : VK_DOWN);
    if (alive)
        RefreshActiveCell();
}

void CQuotePaneWnd::OnUpdateStepSymbol(CCmdUI* command)
{
    command->Enable(m_rows.GetSymbolRowCount() > 0);
}

// ---- The mouse ---------------------------------------------------------------------------------------------------

void CQuotePaneWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    m_grids.Scroll(code, static_cast<int>(position));
}

BOOL CQuotePaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // Turns pages only for whole notches; a smaller delta returns FALSE, as does a pane whose rows
    // all fit.
    if (!m_grids.GetPaging().NeedsVScroll() || delta == 0 || delta % WHEEL_DELTA != 0)
        return FALSE;
    SendMessage(WM_VSCROLL, delta < 0 ? SB_PAGEDOWN : SB_PAGEUP,
        reinterpret_cast<LPARAM>(m_grids.GetControls().GetScrollBar().GetSafeHwnd()));
    return TRUE;
}

void CQuotePaneWnd::OnMouseMove(UINT, CPoint point)
{
    // Windows ends this tracking once the leave message is sent, so it is asked for again on each
    // move.
    TRACKMOUSEEVENT tracking { .cbSize = sizeof tracking, .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&tracking);
    m_caption.SetHovered(*this, m_caption.HitTest(point));
    Default();
}

void CQuotePaneWnd::OnMouseLeave()
{
    m_caption.SetHovered(*this, CQuoteCaptionBand::Button::None);
}

void CQuotePaneWnd::OnLButtonDown(UINT, CPoint point)
{
    auto* settings = GetQuoteModeData();
    if (IsWarrantAnalysis())
        SetFocus();
    auto button = m_caption.HitTest(point);
    if (!settings || button == CQuoteCaptionBand::Button::None) {
        Default();
        return;
    }
    CSingleDBChecker checker;
    // The checker lives until the method ends, so the count that IsDialogRunning reads covers the
    // editing below.
    if (!checker.Check(this))
        return;
    if (button == CQuoteCaptionBand::Button::Columns)
        EditColumnSet(settings->GetTitleListID(), this);
    else
        m_editor.EditStoredList();
}

BOOL CQuotePaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // The hand appears just over a caption button of this window; a page tool with its own cursor
    // goes first.
    if (window != this || !m_colors || GetPageToolCursor()
        || m_caption.HitTest(point) == CQuoteCaptionBand::Button::None)
        return CPaneWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(static_cast<UINT>(m_colors->GetStyleBitmapId())));
    return TRUE;
}

// ---- Menus -------------------------------------------------------------------------------------------------------

void CQuotePaneWnd::OnContextMenu(CWnd* window, CPoint point)
{
    if (!GetQuoteModeData() || !GetMainFrame() || m_grids.IsResizing() || IsRotating())
        return;
    if (point == CPoint(-1, -1)) { // by the keyboard
        point = GetGridAreaRect().CenterPoint();
        ClientToScreen(&point);
    }
    auto* grid = DYNAMIC_DOWNCAST(CQuoteGrid, window);
    // Only a grid that reports a header leads to the menu of a column; any other spot gets the
    // menu of the pane. Column is used only after GetMenuHeader has returned true.
    if (int column = 0; !grid || !grid->GetMenuHeader(column))
        m_menu.ShowForPane(point);
    else if (!IsWarrantAnalysis())
        m_menu.ShowForColumn(column, point);
}

void CQuotePaneWnd::TrimContextMenu(CMenu* menu)
{
    if (!IsWarrantAnalysis())
        return CPaneWnd::TrimContextMenu(menu);
    menu->DeleteMenu(page_command::Copy, MF_BYCOMMAND);
    menu->DeleteMenu(page_command::Paste, MF_BYCOMMAND);
}

void CQuotePaneWnd::ShowCellMenu(int row, int field, CPoint screen)
{
    auto* entry = m_rows.GetSymbolRow(row);
    if (!entry || !GetQuoteModeData() || !GetMainFrame())
        return;
    // A copy, starting with the row's own code; for the underlying's field GetUnderlyingId may put
    // another symbol in its place.
    auto symbol = entry->code;
    if (field == market::FieldUnderlying)
        GetUnderlyingId(m_feed.FindKey(entry->code), symbol);
    CStockKey key; // those of the feed end when their rows leave the screen
    if (!key.Setup(symbol))
        return OnContextMenu(this, screen);

    WindowGuard alive(this);
    // The commands of the menu edit at the cursor, and the panes that follow go to this symbol.
    m_rows.MoveCursor(row);
    // The cursor is moved and the grids brought in step before the announcement, so those who are
    // told find the new row. The menu comes last, and only if the pane is still there.
    m_grids.Sync();
    OnCursorRowChanged(m_rows.HasCursorMoved(), m_rows.HasCursorMoved());
    if (alive)
        SyncSymbolToPage(&key, m_list.get());
    if (alive)
        m_menu.ShowForSymbol(key, symbol, screen);
}

BOOL CQuotePaneWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler)
{
    // The menu gets the command first, and the base class sees just what it leaves.
    return m_menu.OnCmdMsg(id, code, extra, handler) || CPaneWnd::OnCmdMsg(id, code, extra, handler);
}

// ---- Commands ----------------------------------------------------------------------------------------------------

void CQuotePaneWnd::OnGridsAcross(UINT command)
{
    auto* settings = GetQuoteModeData();
    if (!settings || settings->GetColumn() == GridsAcrossOf(command))
        return;
    // Comes before the copy below, so the edited settings hold the -1 too.
    settings->SetFirstCol(-1);
    m_columns.Freeze();
    auto edited = *settings;
    edited.SetColumn(GridsAcrossOf(command));
    WindowGuard alive(this);
    // The new layout has another number of rows per screen, so the cursor's row is scrolled to
    // again, provided the pane survived.
    if (ApplySettingsChange(edited) && alive)
        m_grids.ScrollTo(m_rows.GetCursorRow());
}

void CQuotePaneWnd::OnUpdateGridsAcross(CCmdUI* command)
{
    auto* settings = GetQuoteModeData();
    command->Enable(settings != nullptr);
    command->SetCheck(settings && settings->GetColumn() == GridsAcrossOf(command->m_nID));
}

void CQuotePaneWnd::OnAutoColumnWidth()
{
    m_widths.FitAll(true);
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::OnRotate()
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    settings->SetCycleMode(!settings->GetCycleMode());
    // The timer and the controls follow the flipped mode, so the flip must come first.
    StartCycleTimer();
    m_grids.GetControls().ShowSettings(*settings);
    MarkPageChanged(ContentChange);
    GetParent()->SetFocus();
}

void CQuotePaneWnd::OnShiftColumns(UINT command)
{
    // The page is marked only if the grids report a shift.
    if (m_grids.ShiftColumns(command == ID_COLUMNS_RIGHT))
        MarkPageChanged(ViewChange);
}

void CQuotePaneWnd::OnSortModeButton()
{
    if (auto* settings = GetQuoteModeData())
        m_sorter.SetPartialSort(!settings->GetPartialSort());
    GetParent()->SetFocus();
}

// ---- Editing the list --------------------------------------------------------------------------------------------

void CQuotePaneWnd::OnEditSymbol()
{
    CSingleDBChecker checker;
    // The checks run before the question, so nobody is asked to stop the rotation for an edit that
    // can't start.
    if (!m_editor.CanEdit() || !checker.Check(this) || !AgreesToStopCycling())
        return;
    m_grids.ShowCursor();
    CSymbolEditDlg dialog(*this);
    m_editor.Run(dialog);
}

void CQuotePaneWnd::OnUpdateEditSymbol(CCmdUI* command)
{
    command->Enable(m_editor.CanEdit());
}

bool CQuotePaneWnd::AgreesToStopCycling()
{
    if (!GetQuoteModeData()->GetCycleMode())
        return true;
    WindowGuard alive(this);
    // Rows mustn't turn while the question is open. Yes flips the mode off through the rotate
    // command, no starts the timer again.
    KillTimer(CycleTimer);
    auto agrees = ShowMessageBoxById(this, StopCycleQuestion, MB_YESNO) == IDYES;
    if (!alive)
        return false;
    if (agrees)
        SendMessage(WM_COMMAND, ID_QUOTE_ROTATE);
    else
        StartCycleTimer();
    // Looks at the list once more, since messages handled during the question may have changed it.
    return agrees && m_editor.CanEdit();
}

void CQuotePaneWnd::OnInsertTypedSymbol()
{
    auto text = GetSymbolEditText();
    if (text.IsEmpty() || !m_editor.CanEdit())
        return m_menu.AddToLists();
    WindowGuard alive(this);
    CString symbol;
    // The pane is tested after parsing and again after inserting, as either may end it. Nothing is
    // inserted while an editing dialog is open, and nothing saved unless the insertion succeeded.
    if (GetMainFrame()->ParseSymbolInput(text, symbol) && alive && !IsDialogRunning()
        && m_editor.DoInsertSymbol(symbol, true) && alive)
        m_editor.Save("DoAddSymbolInList");
}

void CQuotePaneWnd::ShowEditedList(const std::vector<UINT>& order, int cursorRow)
{
    // Rows are built from the edited list, then put in order, and then the cursor is placed, since
    // cursorRow is an index into the ordered rows. The grids show the rows before the layout, and
    // the cursor is announced last.
    m_rows.Build(*m_list);
    m_sorter.TakeEditedOrder(order);
    m_rows.PlaceCursor(cursorRow);
    GetQuoteModeData()->LoadListSymbols();
    m_grids.ShowRows();
    Layout(true);
    ShowCursorSymbol();
}

void CQuotePaneWnd::ShowCursorSymbol()
{
    // Scrolls first, so the row is on screen when the page and its rule are told.
    m_grids.ShowCursor();
    OnCursorRowChanged(true, true);
}
