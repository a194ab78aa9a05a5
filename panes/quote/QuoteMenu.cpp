#include "panes/quote/QuoteMenu.h"

#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "pages/PageCommands.h"
#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/SymbolCommands.h"
#include "panes/quote/QuoteFieldList.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePaneWnd.h"
#include "platform/win/menu.h"
#include "services/TitleList.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColumns.h"
#include "ui/quote/QuoteSheet.h"

BEGIN_MESSAGE_MAP(CQuoteMenu, CCmdTarget)
ON_COMMAND_RANGE(CmdShowTitle, ID_QUOTE_SHOWHEADER, OnSwitch)
ON_UPDATE_COMMAND_UI_RANGE(CmdShowTitle, ID_QUOTE_SHOWHEADER, OnUpdateSwitch)
ON_COMMAND_RANGE(ID_QUOTE_SHOWUPDOWN, ID_QUOTE_SHOWMARKER, OnSwitch)
ON_UPDATE_COMMAND_UI_RANGE(ID_QUOTE_SHOWUPDOWN, ID_QUOTE_SHOWMARKER, OnUpdateSwitch)
ON_COMMAND_RANGE(ID_QUOTE_SHOWSUBTITLE, ID_QUOTE_SHOWSUBTITLE, OnSwitch)
ON_UPDATE_COMMAND_UI_RANGE(ID_QUOTE_SHOWSUBTITLE, ID_QUOTE_SHOWSUBTITLE, OnUpdateSwitch)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSize)
ON_COMMAND_RANGE(ID_QUOTE_SORTWHOLE, ID_QUOTE_SORTSECTIONS, OnSortMode)
ON_UPDATE_COMMAND_UI_RANGE(ID_QUOTE_SORTWHOLE, ID_QUOTE_SORTSECTIONS, OnUpdateSortMode)
ON_COMMAND(CmdAddToList, AddToLists)
ON_COMMAND_RANGE(ID_QUOTE_EXPORTALL, ID_QUOTE_EXPORTCURSOR, OnExport)
ON_UPDATE_COMMAND_UI(page_command::Copy, OnUpdateCopy)
ON_UPDATE_COMMAND_UI(page_command::CopyAsNewPage, OnUpdateCopy)
END_MESSAGE_MAP()

namespace {

constexpr UINT BodyMenu = 8101, HeaderMenu = 8151;
constexpr UINT SortModePosition = 3, ExportPosition = 7; // pop-ups of the body menu
constexpr UINT EditSymbolsMenuText = 40035;
constexpr UINT DeleteColumnQuestion = 59305;
constexpr UINT InsertColumnText = 59290, CodeText = 59291, NameText = 59292;

UINT GreyedUnless(bool isEnabled)
{
    return isEnabled ? MF_ENABLED : MF_GRAYED;
}

void AppendPopup(CMenu& menu, CMenu& popup, const CString& text, bool isEnabled = true)
{
    menu.AppendMenu(MF_POPUP | GreyedUnless(isEnabled), reinterpret_cast<UINT_PTR>(popup.Detach()), text);
}

// The command of each item is its field.
void AppendFields(CMenu& menu, const CString& text, std::span<const UINT> fields, bool isEnabled = true)
{
    CMenu popup;
    popup.CreatePopupMenu();
    for (auto field : fields) {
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
    popup.AppendMenu(GreyedUnless(frozenField != market::FieldId), market::FieldId, GetString(CodeText));
    AppendFields(popup, GetString(NameText), NameFields, frozenField != market::FieldName);
    CUIntArray groups, fields;
    CStringArray names;
    for (int index = 0, count = titles.GetFieldGroupNames(groups, names); index < count; ++index) {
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
        if (!std::ranges::count(Kept, menu.GetMenuItemID(static_cast<int>(position))))
            menu.EnableMenuItem(position, MF_BYPOSITION | MF_GRAYED);
    }
}

struct Switch {
    UINT command;
    int (CQuoteModeData::*get)() const;
    void (CQuoteModeData::*set)(int);
};

constexpr Switch Switches[] = {
    { CmdShowTitle, &CQuoteModeData::GetShowTitle, &CQuoteModeData::SetShowTitle },
    { ID_QUOTE_SHOWHEADER, &CQuoteModeData::GetShowHeader, &CQuoteModeData::SetShowHeader },
    { ID_QUOTE_SHOWUPDOWN, &CQuoteModeData::GetShowUpDownSymbol, &CQuoteModeData::SetShowUpDownSymbol },
    { ID_QUOTE_SHOWMARKER, &CQuoteModeData::GetShowSuttle, &CQuoteModeData::SetShowSuttle },
    { ID_QUOTE_SHOWSUBTITLE, &CQuoteModeData::GetShowSubTitle, &CQuoteModeData::SetShowSubTitle },
};

const Switch& SwitchOf(UINT command)
{
    return *std::ranges::find(Switches, command, &Switch::command);
}

}

CQuoteMenu::CQuoteMenu(CQuotePaneWnd& pane, CQuoteColumns& columns, const CQuoteFeed& feed,
    const CQuoteListEditor& editor, CQuoteSorter& sorter)
    : m_pane(pane)
    , m_columns(columns)
    , m_feed(feed)
    , m_editor(editor)
    , m_sorter(sorter)
{
}

// ---- Menus

void CQuoteMenu::ShowForPane(CPoint screen)
{
    CMenu menus;
    if (!menus.LoadMenu(BodyMenu))
        return;
    auto& menu = *menus.GetSubMenu(0);
    auto& rows = m_pane.GetRows();
    m_pane.TrimSystemPageMenu(&menu);
    CPaneWnd::AppendSystemPageMenu(&menu);
    menu.EnableMenuItem(ID_QUOTE_SHOWSUBTITLE, MF_BYCOMMAND | GreyedUnless(rows.GetSectionCount() > 0));
    menu.EnableMenuItem(SortModePosition, MF_BYPOSITION | GreyedUnless(rows.GetSectionCount() > 0));
    menu.EnableMenuItem(ExportPosition, MF_BYPOSITION | GreyedUnless(rows.GetSymbolRowCount() > 0));
    if (m_pane.IsWarrantAnalysis())
        GreyForWarrantAnalysis(menu);
    m_pane.TrimContextMenu(&menu);
    m_pane.TrackMenu(menu, screen);
}

// The choice is taken here: as commands, the ids of fields would mean other things to other windows.
void CQuoteMenu::ShowForColumn(int column, CPoint screen)
{
    CMenu menus;
    auto* titles = m_columns.GetTitles();
    if (!titles || !menus.LoadMenu(HeaderMenu))
        return;
    auto& menu = *menus.GetSubMenu(0);
    auto count = titles->GetCount();
    if (column < 0)
        column = count;
    menu.EnableMenuItem(ID_QUOTE_DELETECOLUMN, MF_BYCOMMAND | GreyedUnless(column > 0 && column < count));
    AppendInsertMenu(menu, *titles->GetTitleMgr(),
        column < m_columns.GetFrozenCount() ? titles->GetFieldID(0, column) : 0, count + 1 < GridColumns::MaximumCount);
    auto command = m_pane.TrackMenu(menu, screen, TPM_RETURNCMD);
    if (command == ID_QUOTE_DELETECOLUMN)
        DeleteColumn(column);
    else if (command)
        WarnUnlessSaved(m_columns.InsertField(column, static_cast<int>(command)));
}

// Another frame may change the set while the user is asked.
void CQuoteMenu::DeleteColumn(int column)
{
    WindowGuard alive(&m_pane);
    auto seen = m_columns.CopySet();
    if (ShowMessageBoxById(&m_pane, DeleteColumnQuestion, MB_YESNO | MB_ICONQUESTION) == IDYES && alive && seen)
        WarnUnlessSaved(m_columns.DeleteColumn(*seen, column));
}

void CQuoteMenu::WarnUnlessSaved(bool areColumnsSaved)
{
    if (!areColumnsSaved)
        ShowMessageBoxById(&m_pane, texts::ColumnsNotSaved, MB_ICONERROR);
}

void CQuoteMenu::ShowForSymbol(CStockKey& key, const CString& symbol, CPoint screen)
{
    auto menu = m_pane.GetSymbolMenu(&key);
    if (!menu) {
        menu = std::make_unique<CMenu>();
        menu->CreatePopupMenu();
    }
    AppendSymbolCommands(*menu, key);
    if (m_editor.CanEdit())
        menu->InsertMenu(CmdSymbolAlert, MF_STRING, ID_QUOTE_EDITSYMBOLS, GetString(EditSymbolsMenuText));

    WindowGuard alive(&m_pane);
    auto command = m_pane.TrackMenu(*menu, screen, TPM_RETURNCMD);
    if (!command)
        return;
    m_symbol = symbol;
    auto* live = m_feed.FindKey(symbol);
    m_pane.OnMenuCommand(command, live ? live : &key);
    if (alive)
        m_symbol.Empty();
}

// ---- Looks

void CQuoteMenu::OnSwitch(UINT command)
{
    auto* settings = m_pane.GetQuoteModeData();
    if (!settings)
        return;
    auto edited = *settings;
    auto& toggled = SwitchOf(command);
    (edited.*toggled.set)(!(edited.*toggled.get)());
    m_pane.ApplySettingsChange(edited);
}

void CQuoteMenu::OnUpdateSwitch(CCmdUI* command)
{
    auto* settings = m_pane.GetQuoteModeData();
    auto isNameless = settings && settings->GetStoredListID().GetType() == ListExplicit;
    command->Enable(settings && !(command->m_nID == CmdShowTitle && isNameless));
    command->SetCheck(settings && (settings->*SwitchOf(command->m_nID).get)());
}

void CQuoteMenu::OnFontSize(UINT command)
{
    auto* settings = m_pane.GetQuoteModeData();
    if (settings && m_pane.IsInitialized() && settings->ChangeFontSize(command))
        m_pane.Refresh();
}

void CQuoteMenu::OnSortMode(UINT command)
{
    m_sorter.SetPartialSort(command == ID_QUOTE_SORTSECTIONS);
}

void CQuoteMenu::OnUpdateSortMode(CCmdUI* command)
{
    auto* settings = m_pane.GetQuoteModeData();
    command->Enable(settings != nullptr);
    command->SetCheck(settings && settings->GetPartialSort() == (command->m_nID == ID_QUOTE_SORTSECTIONS));
}

// ---- Taking it elsewhere

void CQuoteMenu::AddToLists()
{
    auto symbol = m_symbol.IsEmpty() ? m_pane.GetRows().GetCursorSymbol() : std::exchange(m_symbol, {});
    auto* key = m_feed.FindKey(symbol);
    if (!key || key->IsQuoteValid())
        AddToUserLists(m_pane, symbol);
}

void CQuoteMenu::OnExport(UINT command)
{
    CSingleDBChecker checker;
    auto set = m_columns.CopySet();
    auto& rows = m_pane.GetRows();
    auto symbols = command == ID_QUOTE_EXPORTALL ? JoinCodes(rows.GetEntries()) : rows.GetCursorSymbol();
    if (!set || set->GetCount() == 0 || symbols.IsEmpty() || !checker.Check(&m_pane))
        return;
    ExportQuotes(&m_pane, m_pane.GetDefaultTitle(true), symbols, GetExportedFields(set->GetFieldList()));
}

// A warrant analysis makes no sense away from its page.
void CQuoteMenu::OnUpdateCopy(CCmdUI* command)
{
    auto* page = m_pane.GetPageView() ? m_pane.GetPageView()->GetPageData() : nullptr;
    if (m_pane.IsWarrantAnalysis() || IsWarrantRule(page) || IsPreferredRule(page))
        command->Enable(FALSE);
    else
        command->ContinueRouting();
}
