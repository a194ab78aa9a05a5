/*
 * Builds and shows the pane's three context menus: for the body, for a column header and for a
 * symbol's cell. OnContextMenu() chooses between the first two; ShowCellMenu() is entered on its
 * own and falls back to it where a cell has no usable symbol. All go through TrackMenu(), which
 * gives 0 if the pane ended meanwhile. Choices in the body menu go to the main frame as commands,
 * while those of the other two come back and are carried out here.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/symbols/Title.h"
#include "pages/ActivePaneGuard.h"
#include "pages/PageCommands.h"
#include "pages/pane/SymbolCommands.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/TitleList.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"

// While a menu is open all messages flow on: lists change, and the pane may end.

namespace {

constexpr UINT BodyMenu = 8101, HeaderMenu = 8151;
// Counted from 0. A pop-up has no command id to be found by, so these must match the order in the
// menu resource.
constexpr UINT SortModePosition = 3, ExportPosition = 7; // pop-ups of the body menu
constexpr UINT EditSymbolsMenuText = 40035;
constexpr UINT InsertColumnText = 59290, CodeText = 59291, NameText = 59292;

UINT GreyedUnless(bool isEnabled)
{
    return isEnabled ? MF_ENABLED : MF_GRAYED;
}

void AppendPopup(CMenu& menu, CMenu& popup, const CString& text, bool isEnabled = true)
{
    // Detach() hands the handle to the parent menu, which destroys it along with itself. Otherwise
    // the local CMenu would destroy the pop-up at the end of its scope.
    menu.AppendMenu(MF_POPUP | GreyedUnless(isEnabled), reinterpret_cast<UINT_PTR>(popup.Detach()), text);
}

// The command of each item is its field.
void AppendFields(CMenu& menu, const CString& text, std::span<const UINT> fields, bool isEnabled = true)
{
    CMenu popup;
    popup.CreatePopupMenu();
    for (auto field : fields) {
        // A field for which no name is found gets no item.
        if (char name[CQOTitleMgr::FieldNameSize]; CQOTitleMgr::GetFieldName(static_cast<int>(field), name))
            popup.AppendMenu(MF_STRING, field, EscapeMenuText(name));
    }
    AppendPopup(menu, popup, text, isEnabled);
}

// `frozenField`: that of the clicked column where it is a frozen one.
void AppendInsertMenu(CMenu& menu, const CQOTitleMgr& titles, int frozenField, bool isEnabled)
{
    constexpr UINT NameFields[] = { market::FieldName, market::FieldShortName, market::FieldFullName,
        market::FieldShortEnglishName, market::FieldFullEnglishName };
    CMenu popup;
    popup.CreatePopupMenu();
    // A frozen code column greys the item for the code, and a frozen name column the whole name
    // pop-up. For a column that isn't frozen the caller passes 0.
    popup.AppendMenu(GreyedUnless(frozenField != market::FieldId), market::FieldId, GetString(CodeText));
    AppendFields(popup, GetString(NameText), NameFields, frozenField != market::FieldName);
    CUIntArray groups, fields;
    CStringArray names;
    for (int index = 0, count = titles.GetFieldGroupNames(groups, names); index < count; ++index) {
        // `fields` is filled anew for each group. The span made of it is used only during the
        // call, so sharing the array does no harm.
        titles.GetFieldGroupContent(static_cast<int>(groups[index]), fields);
        AppendFields(popup, names[index], { fields.begin(), fields.end() });
    }
    AppendPopup(menu, popup, GetString(InsertColumnText), isEnabled);
}

void GreyForWarrantAnalysis(CMenu& menu)
{
    constexpr UINT Kept[] = { ID_QUOTE_AUTOWIDTH, CmdFontLarger, CmdFontSmaller, CmdFontDefault,
        CmdRestorePaneOfSystemPage, CmdPaneDefaultFontToPage };
    for (UINT position = 0; position < menu.GetMenuItemCount(); ++position) {
        // Pop-ups report -1 as their id and separators 0. Neither is among those kept, so whole
        // pop-ups are greyed too, and items are addressed by position.
        if (!std::ranges::count(Kept, menu.GetMenuItemID(static_cast<int>(position))))
            menu.EnableMenuItem(position, MF_BYPOSITION | MF_GRAYED);
    }
}

}

void CQuotePaneWnd::OnContextMenu(CWnd* window, CPoint point)
{
    // TrackMenu() uses the main frame without a test, so a pane without one must stop here.
    if (!GetQuoteModeData() || !GetMainFrame() || m_grids.IsResizing() || IsRotating())
        return;
    CActivePaneGuard guard(this);
    if (point == CPoint(-1, -1)) { // by the keyboard
        point = GetGridAreaRect().CenterPoint();
        ClientToScreen(&point);
    }
    auto* grid = DYNAMIC_DOWNCAST(CQuoteGrid, window);
    // A window that isn't a grid, or a point off the headers, gets the body menu. A negative
    // column stands for the place behind the last one: with 12 columns it becomes 12, where a
    // field can be added but nothing deleted.
    if (int column = 0; !grid || !grid->GetMenuHeader(column))
        ShowBodyMenu(point);
    else if (m_columns.GetTitles() && !IsWarrantAnalysis())
        ShowHeaderMenu(column < 0 ? m_columns.GetTitles()->GetCount() : column, point);
}

void CQuotePaneWnd::TrimContextMenu(CMenu* menu)
{
    if (!IsWarrantAnalysis())
        return CPaneWnd::TrimContextMenu(menu);
    // The base class isn't called for warrant analysis; only these two items are taken out.
    menu->DeleteMenu(page_command::Copy, MF_BYCOMMAND);
    menu->DeleteMenu(page_command::Paste, MF_BYCOMMAND);
}

UINT CQuotePaneWnd::TrackMenu(CMenu& menu, UINT flags, CPoint point)
{
    WindowGuard alive(this);
    m_isMenuOpen = true;
    // Without TPM_RETURNCMD the chosen command is sent to the main frame's window, so only callers
    // that pass this flag use the result.
    auto command
        = CXTPCommandBars::TrackPopupMenu(&menu, flags | TPM_RIGHTBUTTON, point.x, point.y, GetMainFrame()->GetWnd());
    if (!alive)
        return 0;
    // Reset only in a living pane, as the flag ends with it.
    m_isMenuOpen = false;
    return command;
}

void CQuotePaneWnd::ShowBodyMenu(CPoint point)
{
    CMenu menus;
    if (!menus.LoadMenu(BodyMenu))
        return;
    auto& menu = *menus.GetSubMenu(0);
    TrimSystemPageMenu(&menu);
    AppendSystemPageMenu(&menu);
    menu.EnableMenuItem(ID_QUOTE_SHOWSUBTITLE, MF_BYCOMMAND | GreyedUnless(m_rows.GetSectionCount() > 0));
    menu.EnableMenuItem(SortModePosition, MF_BYPOSITION | GreyedUnless(m_rows.GetSectionCount() > 0));
    menu.EnableMenuItem(ExportPosition, MF_BYPOSITION | GreyedUnless(m_rows.GetSymbolRowCount() > 0));
    // After the items above have been enabled, so that none of them becomes available again in a
    // warrant analysis.
    if (IsWarrantAnalysis())
        GreyForWarrantAnalysis(menu);
    TrimContextMenu(&menu);
    TrackMenu(menu, 0, point);
}

// The choice is taken here: as commands, the ids of fields would mean other things to other windows.
void CQuotePaneWnd::ShowHeaderMenu(int column, CPoint point)
{
    CMenu menus;
    if (!menus.LoadMenu(HeaderMenu))
        return;
    auto& menu = *menus.GetSubMenu(0);
    auto& titles = *m_columns.GetTitles();
    auto count = titles.GetCount();
    // The first column can't be deleted, and a column equal to the count is the free place behind
    // the last.
    menu.EnableMenuItem(ID_QUOTE_DELETECOLUMN, MF_BYCOMMAND | GreyedUnless(column > 0 && column < count));
    AppendInsertMenu(menu, *titles.GetTitleMgr(),
        column < m_columns.GetFrozenCount() ? titles.GetFieldID(0, column) : 0, count + 1 < GridColumns::MaximumCount);
    // The result is 0 for no choice, the delete command, or else the id of the field to insert.
    auto command = TrackMenu(menu, TPM_RETURNCMD, point);
    if (command == ID_QUOTE_DELETECOLUMN)
        DeleteColumn(column);
    else if (command)
        WarnUnlessSaved(m_columns.InsertField(column, static_cast<int>(command)));
}

void CQuotePaneWnd::ShowCellMenu(int row, int field, CPoint screen)
{
    // Headings have no symbol row and so get no cell menu.
    auto* entry = m_rows.GetSymbolRow(row);
    if (!entry || !GetQuoteModeData() || !GetMainFrame())
        return;
    // Copied because the entry may be gone once the menu has been open. In the column of the
    // underlying, the menu is for that symbol and not for the row's own.
    auto symbol = entry->code;
    if (field == market::FieldUnderlying)
        GetUnderlyingId(m_feed.FindKey(entry->code), symbol);
    CStockKey key; // those of the feed end when their rows leave the screen
    // Without a valid key there is nothing to offer for the symbol, so the pane's general menu
    // opens instead.
    if (!key.Setup(symbol))
        return OnContextMenu(this, screen);

    WindowGuard alive(this);
    // The commands of the menu edit at the cursor, and the panes that follow go to this symbol.
    m_rows.MoveCursor(row);
    // The grids must show the moved cursor before the other panes are told, since telling them may
    // end this one.
    SyncGrids();
    OnCursorRowChanged(m_rows.HasCursorMoved(), m_rows.HasCursorMoved());
    if (alive)
        SyncSymbolToPage(&key, m_list);
    if (!alive)
        return;
    CActivePaneGuard guard(this);
    // The menu is a temporary that lives to the end of this statement, thus for as long as it is
    // open.
    auto command = TrackMenu(*BuildCellMenu(key), TPM_RETURNCMD, screen);
    if (!command)
        return;
    // Set only while the command runs, and emptied afterwards unless the command ended the pane.
    m_menuSymbol = symbol;
    // Looked up only now, as rows may have come and gone under the open menu. Without a key in the
    // feed the local one serves.
    auto* live = m_feed.FindKey(symbol);
    OnMenuCommand(command, live ? live : &key);
    if (alive)
        m_menuSymbol.Empty();
}

std::unique_ptr<CMenu> CQuotePaneWnd::BuildCellMenu(CStockKey& key) const
{
    // May be null; an empty pop-up then takes its place, so callers get a menu in either case.
    auto menu = GetSymbolMenu(&key);
    if (!menu) {
        menu = std::make_unique<CMenu>();
        menu->CreatePopupMenu();
    }
    AppendSymbolCommands(*menu, key);
    // Only a user's list can be edited. The item goes in front of the alert command, so it has to
    // wait until the others are in the menu.
    if (IsUserListShown())
        menu->InsertMenu(CmdSymbolAlert, MF_STRING, ID_QUOTE_EDITSYMBOLS, GetString(EditSymbolsMenuText));
    return menu;
}
