/*
 * Shows the two menus of an option chain and carries out their commands. The menu of the pane
 * arranges, lays out and exports, while the menu of a symbol returns the chosen command, which
 * then runs with the symbol kept in m_symbol. Choices change a copy of the settings that goes
 * through ApplySettings of the window, except for the font size, which is changed in place.
 */
#include "panes/option/OptionMenu.h"

#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/SymbolCommands.h"
#include "panes/option/OptionModeData.h"
#include "panes/option/OptionPaneWnd.h"
#include "panes/option/settings/ModePS_Option.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"
#include "ui/quote/QuoteSheet.h"

namespace {

constexpr UINT BodyMenu = 9150;
constexpr UINT ArrangementPosition = 0, FitPosition = 2, ExportPosition = 4;

int ArrangementOf(UINT command)
{
    // Types count from 1 in the order of the commands: 9152 - 9151 + 1 gives 2.
    return static_cast<int>(command - CmdArrangeByMonth) + 1;
}

int LayoutOf(UINT command)
{
    // Layouts count from 1 likewise: 9153 gives 1 and 9156 gives 4.
    return static_cast<int>(command - CmdLayoutBoth) + 1;
}

}

BEGIN_MESSAGE_MAP(COptionMenu, CCmdTarget)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSize)
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_COMMAND(CmdAddMenuSymbol, OnAddToList)
ON_COMMAND(CmdExportAll, OnExport)
ON_COMMAND_RANGE(CmdArrangeByMonth, CmdArrangeByStrike, OnArrange)
ON_UPDATE_COMMAND_UI_RANGE(CmdArrangeByMonth, CmdArrangeByStrike, OnUpdateArrange)
ON_COMMAND_RANGE(CmdLayoutBoth, CmdLayoutSpreads, OnLayout)
ON_UPDATE_COMMAND_UI_RANGE(CmdLayoutBoth, CmdLayoutSpreads, OnUpdateLayout)
END_MESSAGE_MAP()

// ---- Menus

void COptionMenu::ShowForPane(CPoint screen)
{
    CMenu menus;
    if (!menus.LoadMenu(BodyMenu))
        return;
    // The submenu belongs to menus, which therefore has to live until TrackMenu returns.
    auto& menu = *menus.GetSubMenu(0);
    // The positions are those of the menu as loaded, so this comes before the calls that may trim
    // or append entries.
    for (auto position : { ArrangementPosition, FitPosition, ExportPosition })
        menu.EnableMenuItem(position, MF_BYPOSITION | (m_window.ShowsSpreads() ? MF_GRAYED : MF_ENABLED));
    m_window.TrimSystemPageMenu(&menu);
    CPaneWnd::AppendSystemPageMenu(&menu);
    m_window.TrimContextMenu(&menu);
    m_window.TrackMenu(menu, screen);
}

void COptionMenu::ShowForSymbol(const CString& symbol, CPoint screen)
{
    CStockKey key;
    if (!key.Setup(symbol))
        return;
    // Syncing the page can end the pane and this object with it; after that no member may be
    // touched.
    WindowGuard alive(&m_window);
    m_window.SyncSymbolToPage(&key, nullptr);
    if (!alive)
        return;
    auto menu = m_window.GetSymbolMenu(&key);
    if (!menu) {
        menu = std::make_unique<CMenu>();
        menu->CreatePopupMenu();
    }
    AppendSymbolCommands(*menu, key, CmdAddMenuSymbol);
    // TPM_RETURNCMD hands back the command instead of sending it, so the symbol can be set before
    // it runs. Zero means that nothing was chosen.
    auto command = m_window.TrackMenu(*menu, screen, TPM_RETURNCMD);
    if (!command)
        return;
    m_symbol = symbol;
    m_window.OnMenuCommand(command, &key);
    // The command may have ended the pane too, and m_symbol would be gone with it.
    if (alive)
        m_symbol.Empty();
}

// ---- What the chain shows

void COptionMenu::ApplyChoice(const std::function<void(COptionModeData&)>& change)
{
    // Callers check first that there are settings. The current m_init is put back after the
    // change, so a choice never alters it.
    auto edited = *m_chain.GetOptionData();
    change(edited);
    edited.m_init = m_chain.GetOptionData()->m_init;
    m_window.ApplySettings(edited);
}

void COptionMenu::OnSettings()
{
    if (!m_chain.GetOptionData())
        return;
    CModePS_Option sheet(&m_window);
    if (RunModeSheet(&m_window, sheet, *m_chain.GetOptionData()))
        m_window.ApplySettings(static_cast<const COptionModeData&>(sheet.GetWorkingCopy()));
}

void COptionMenu::OnFontSize(UINT command)
{
    auto* settings = m_chain.GetOptionData();
    // ChangeFontSize comes last because it changes the settings themselves; before the window is
    // initialized it must not run.
    if (settings && m_window.IsInitialized() && settings->ChangeFontSize(command))
        m_window.Refresh();
}

void COptionMenu::OnArrange(UINT command)
{
    auto* settings = m_chain.GetOptionData();
    // Choosing the type already in force does nothing, which spares the window a new setup.
    if (auto type = ArrangementOf(command); settings && settings->GetType() != type)
        ApplyChoice([type](auto& edited) { edited.SetType(type); });
}

void COptionMenu::OnUpdateArrange(CCmdUI* command)
{
    auto* settings = m_chain.GetOptionData();
    command->Enable(settings && !m_window.ShowsSpreads());
    command->SetCheck(settings && settings->GetType() == ArrangementOf(command->m_nID));
}

void COptionMenu::ChooseLayout(int layout)
{
    auto* settings = m_chain.GetOptionData();
    if (settings && settings->ShowType != layout)
        ApplyChoice([layout](auto& edited) { edited.ShowType = layout; });
}

void COptionMenu::OnLayout(UINT command)
{
    ChooseLayout(LayoutOf(command));
}

void COptionMenu::OnUpdateLayout(CCmdUI* command)
{
    auto* settings = m_chain.GetOptionData();
    command->Enable(settings != nullptr);
    command->SetCheck(settings && settings->ShowType == LayoutOf(command->m_nID));
}

// ---- Taking it elsewhere

void COptionMenu::OnAddToList()
{
    // The symbol is taken out before the call, so it cannot be added a second time by a later
    // command.
    AddToUserLists(m_window, std::exchange(m_symbol, {}));
}

void COptionMenu::OnExport()
{
    CSingleDBChecker checker;
    auto* page = m_chain.GetPage();
    if (!page || !checker.Check(&m_window))
        return;
    CString symbols, fields = FormatText("%d,%d", int(market::FieldId), int(market::FieldName));
    for (bool isCall : { true, false }) {
        // A layout with one side exports only that side.
        if (m_chain.GetOptionData()->ShowType == (isCall ? COptionModeData::LayoutPuts : COptionModeData::LayoutCalls))
            continue;
        for (auto* row : page->GetSide(isCall))
            if (row->HasContract())
                symbols += (symbols.IsEmpty() ? "" : ",") + row->symbol;
    }
    // Computed columns have no market field to export, so they are left out; ID and name lead the
    // list in any case.
    for (auto column : m_chain.GetColumnIDs())
        if (!IsComputedColumn(column))
            fields += CString(FormatText(",%d", column));
    ExportQuotes(&m_window, m_window.GetDefaultTitle(true), symbols, fields);
}
