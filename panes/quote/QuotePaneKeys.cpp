/*
 * Turns key presses, the commands for the previous and next symbol, and clicks on the caption band
 * into cursor moves, list edits and opened pages. A key moves the cursor in m_rows, the grids
 * scroll after it, and the other panes are told last. The step commands are sent on as arrow keys,
 * so they take that same path. Much of what is called here can end the pane, so a WindowGuard is
 * asked before members are used again.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/settings/ColumnSetGroup.h"
#include "pages/settings/ListHelpers.h"
#include "panes/quote/QuoteCursorKeys.h"
#include "panes/quote/QuoteModeData.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/ProgramLog.h"

namespace {

constexpr int SymbolChartItem = 52;

}

// ---- Keys

void CQuotePaneWnd::OnKeyDown(UINT key, UINT, UINT)
{
    // Without a symbol row the key is dropped altogether; it isn't even handed to Default().
    if (!GetQuoteModeData() || m_rows.GetSymbolRowCount() == 0)
        return;
    auto isControlHeld = GetKeyState(VK_CONTROL) < 0;
    WindowGuard alive(this);
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        // With Ctrl the arrows move the columns and leave the cursor and the announcement below
        // alone. Without it they fall through to the cursor keys.
        if (isControlHeld) {
            SendMessage(WM_COMMAND, key == VK_LEFT ? ID_COLUMNS_LEFT : ID_COLUMNS_RIGHT);
            return;
        }
        [[fallthrough]];
    case VK_UP:
    case VK_DOWN:
    case VK_PRIOR:
    case VK_NEXT:
        MoveCursorByKey(key);
        OnCursorRowChanged(m_rows.HasCursorMoved(), m_rows.HasCursorMoved());
        break;
    case VK_DELETE:
        // The guard is asked after the deletion, since that call may end the pane.
        if (DoDeleteSymbolInList() && alive)
            SaveAndAnnounceList("OnKeyDown");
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
    // Delete and Return come here too, so the guard must be asked before the settings and rows are
    // read.
    if (alive && GetQuoteModeData()->IsActiveSymbolValid(m_rows.GetCursorSymbol()) && !IsMainFrameDispMode2(this))
        AnnounceSymbol(m_rows.GetCursorSymbol());
}

void CQuotePaneWnd::OnSysKeyDown(UINT key, UINT, UINT)
{
    if (key == VK_RETURN && GetPaneFrame() && !IsRotating())
        GetPaneFrame()->SendMessage(WM_COMMAND, CmdPaneSettings);
    else
        Default();
}

void CQuotePaneWnd::MoveCursorByKey(UINT key)
{
    // Read before the cursor moves, because afterwards it would tell of the new row.
    auto wasOnScreen = GetActiveGridForCursor() >= 0;
    auto target = QuoteCursorKeys(GetPaging(), GetGeometry(), GetScreenStart()).GetRowAfter(key, m_rows.GetCursorRow());
    // Headings have no symbol and are stepped over: upwards for VK_UP, downwards for the other
    // keys. With a heading in row 5, Down from row 4 has target 5 and ends on row 6. The search
    // may run off either end, so the row is read back once MoveCursor() has had its say.
    auto row = target;
    for (auto step = key == VK_UP ? -1 : 1; row >= 0 && row < m_rows.GetCount() && !m_rows.GetSymbolRow(row);)
        row += step;
    m_rows.MoveCursor(row);
    row = m_rows.GetCursorRow();
    // The other keys scroll as little as they can. With the screen starting at row 10, five rows
    // on it and the cursor going to 15, the start becomes 15 - 5 + 1 = 11. Page Up scrolls even
    // with an unmoved cursor, which brings a heading in row 0 back into view.
    if (key == VK_PRIOR || (key == VK_NEXT && m_rows.HasCursorMoved()))
        ScrollTo(std::min(row, target)); // with a heading that stands above it
    else if (wasOnScreen)
        ScrollTo(std::max(std::min({ GetScreenStart(), row, target }), row - GetRowsPerScreen() + 1));
    else
        KeepCursorVisible();
}

void CQuotePaneWnd::OpenCursorSymbol(bool asChart)
{
    CStockKey key;
    if (!key.Setup(m_rows.GetCursorSymbol()))
        return;
    if (asChart)
        OpenUrlItem(SymbolChartItem, BuildSymbolSyncText(&key, m_list, true));
    else
        OpenSymbolPage(&key, m_list);
}

void CQuotePaneWnd::OnStepSymbol(UINT command)
{
    WindowGuard alive(this);
    // SendMessage returns only after OnKeyDown() has finished, so the cursor already stands on its
    // new row when the cell is refreshed.
    SendMessage(WM_KEYDOWN, command == CmdPreviousSymbol ? VK_UP : VK_DOWN);
    if (alive)
        RefreshActiveCell();
}

void CQuotePaneWnd::OnUpdateStepSymbol(CCmdUI* command)
{
    command->Enable(m_rows.GetSymbolRowCount() > 0);
}

// ---- The buttons of the caption band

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
    if (!checker.Check(this))
        return;
    if (button == CQuoteCaptionBand::Button::Columns)
        EditColumnSet(settings->GetTitleListID(), this);
    else
        EditWholeList();
}

CQOSymbolList* CQuotePaneWnd::FindEditableList() const
{
    auto* lists = GetStockMgr() ? GetStockMgr()->GetSymbolListMgr() : nullptr;
    // A pane without a list counts as ListDefault and so gets null, like the other types that
    // can't be edited here.
    auto type = m_list ? m_list->GetListID().GetType() : ListDefault;
    if (!lists || (type != ListUser && type != ListCloud))
        return nullptr;
    CQOSymbolList* list = nullptr;
    auto& id = m_list->GetListID().GetID();
    lists->GetSymbolList(type == ListCloud ? GetCloudListName(id) : id, list, type);
    return list;
}

void CQuotePaneWnd::EditWholeList()
{
    auto* list = FindEditableList();
    if (!list)
        return;
    // FindEditableList() gives a list only where the stock manager, its list manager and m_list
    // exist, so none of them is tested again.
    auto* lists = GetStockMgr()->GetSymbolListMgr();
    // Kept from before the dialog, as m_list may be replaced while that is open.
    auto isCloud = m_list->GetListID().GetType() == ListCloud;
    auto edit = isCloud ? CQOSymbolListMgr::DoCloudGroupListUI : CQOSymbolListMgr::DoGroupListUI;
    if (!edit(lists, lists->GetSymbolTableMgr(), list, 0, this, 1))
        return;
    WriteProgramLog(LogInformation, "OnLButtonDown 更動 %s!!", isCloud ? "雲端自選股" : "SymbolList");
    QOSCall("", -1, isCloud ? QOSC_CloudLists : QOSC_UserLists);
}

BOOL CQuotePaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // A tool cursor of the page goes before the one for the caption's buttons.
    if (window != this || !m_colors || GetPageToolCursor()
        || m_caption.HitTest(point) == CQuoteCaptionBand::Button::None)
        return CPaneWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(static_cast<UINT>(m_colors->GetStyleBitmapId())));
    return TRUE;
}
