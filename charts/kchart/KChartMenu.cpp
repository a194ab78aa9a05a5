/*
 * Builds the pop-up menus of a chart pane and carries out their commands. Show chooses between the
 * menu of a symbol under the pointer and the chart menu, and the message map then takes each
 * command id to its handler, with a matching update handler for many of them that sets the enabled
 * and checked state. Settings are changed inside a lambda given to the pane's Edit. Ids carry
 * data: a handler subtracts the first id of its range to get a chart type, an indicator or a place
 * among the stored style sets, so building a menu and handling it must agree.
 */
#include "charts/kchart/KChartMenu.h"

#include "charts/kchart/GraSetDialogs.h"
#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "charts/kchart/TAChartWnd.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/settings/ModeSettingsCommand.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/SymbolSearch.h"

// Both ends of a range belong to it, so the ids in between must stay consecutive and in step with
// the tables they index. A range of a single id is used where the handler wants the id as an
// argument, which ON_COMMAND does not pass.
BEGIN_MESSAGE_MAP(CKChartMenu, CCmdTarget)
ON_COMMAND_RANGE(CmdFirstFrequency, CmdLastFrequency, OnFrequency)
ON_UPDATE_COMMAND_UI_RANGE(CmdFirstFrequency, CmdLastFrequency, OnUpdateFrequency)
ON_COMMAND_RANGE(CmdFirstChartType, CmdHideMainChart, OnChartType)
ON_UPDATE_COMMAND_UI_RANGE(CmdFirstChartType, CmdHideMainChart, OnUpdateChartType)
ON_COMMAND(CmdShowExDates, OnExDates)
ON_UPDATE_COMMAND_UI(CmdShowExDates, OnUpdateExDates)
ON_COMMAND_RANGE(CmdShowTitle, CmdShowTitle, OnSwitch)
ON_UPDATE_COMMAND_UI(CmdShowTitle, OnUpdateSwitch)
ON_COMMAND_RANGE(CmdShowGrid, CmdShowNews, OnSwitch)
ON_UPDATE_COMMAND_UI_RANGE(CmdShowGrid, CmdShowNews, OnUpdateSwitch)
ON_COMMAND_RANGE(CmdFirstOverlay, CmdLastOverlay, OnSwitch)
ON_UPDATE_COMMAND_UI_RANGE(CmdFirstOverlay, CmdLastOverlay, OnUpdateSwitch)
ON_COMMAND(CmdLogScale, OnLogScale)
ON_UPDATE_COMMAND_UI(CmdLogScale, OnUpdateLogScale)
ON_COMMAND_RANGE(CmdAddIndicator, CmdLastSetIndicator, OnIndicator)
ON_UPDATE_COMMAND_UI_RANGE(CmdAddIndicator, CmdLastSetIndicator, OnUpdateIndicator)
ON_COMMAND_RANGE(CmdRemoveArea, CmdMagnifyArea, OnAreaCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdRemoveArea, CmdMagnifyArea, OnUpdateAreaCommand)
ON_COMMAND_RANGE(CmdZoomOut, CmdZoomDefault, OnZoom)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSize)
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnStepSymbol)
ON_UPDATE_COMMAND_UI_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnUpdateStepSymbol)
ON_COMMAND_RANGE(CmdCompareSymbol, CmdCompareSymbol, OnPickSymbol)
ON_COMMAND_RANGE(CmdSwitchSymbol, CmdSwitchSymbol, OnPickSymbol)
ON_COMMAND(CmdAddToList, OnAddToList)
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_UPDATE_COMMAND_UI(CmdPaneSettings, OnUpdateSettings)
ON_COMMAND_RANGE(CmdFirstStyleSet, CmdLastStyleSet, OnMarkedStyleSet)
ON_COMMAND(CmdApplyStyleSet, OnChooseStyleSet)
ON_COMMAND(CmdSaveStyleSet, OnSaveStyleSet)
ON_COMMAND(CmdManageStyleSets, OnManageStyleSets)
END_MESSAGE_MAP()

namespace {

constexpr UINT ChartMenu = 8580;
constexpr UINT TooManySetsText = 62972;

// Gives a reference, so that one mapping serves both the check mark, which reads it, and the
// command, which flips it.
bool& GetSwitch(CKChartModeData& settings, UINT id)
{
    switch (id) {
    case CmdShowTitle:
        return settings.ShowTitle;
    case CmdShowGrid:
        return settings.ShowGrid;
    case CmdShowIndicatorTitles:
        return settings.ShowAllTAIndexTitle;
    case CmdShowHighLow:
        return settings.ShowHighLowPrice;
    case CmdShowInspector:
        return settings.FixedShowInspectWnd;
    case CmdShowNews:
        return settings.GetAreas().subs[NewsSlot].SubChart;
    default:
        // Every other id counts as an overlay, and the two numberings run in parallel:
        // CmdFirstOverlay + 2 stands for IndicatorAlligator + 2. An id may join the overlay range
        // only if FindOverlaySwitch has a switch for it, as the result is dereferenced.
        return *settings.GetAreas().main.FindOverlaySwitch(IndicatorAlligator + static_cast<int>(id - CmdFirstOverlay));
    }
}

// The pop-up, at any depth, that holds the command itself.
CMenu* FindPopupWith(CMenu& menu, UINT command)
{
    for (int position = 0; position < static_cast<int>(menu.GetMenuItemCount()); ++position) {
        auto* popup = menu.GetSubMenu(position);
        // An item that opens a pop-up has no command id of its own, so it is searched instead of
        // compared. The search goes depth first and ends at the first match; null means that no
        // level has the command.
        if (auto* found = popup                           ? FindPopupWith(*popup, command)
                : menu.GetMenuItemID(position) == command ? &menu
                                                          : nullptr)
            return found;
    }
    return nullptr;
}

// In place of the item with the first command.
void FillWithIndicators(CMenu& menus, UINT firstCommand)
{
    // The placeholder item is what marks the pop-up to fill, so it has to be found before it is
    // deleted. The menu resource must contain it.
    auto* menu = FindPopupWith(menus, firstCommand);
    menu->DeleteMenu(firstCommand, MF_BYCOMMAND);
    for (int group : TAIndexGroups) {
        CMenu popup;
        popup.CreatePopupMenu();
        CString title;
        // The call fills in the title and returns the number of indicators. It runs once, before
        // the first item, so the title is there for the pop-up even when the count is zero.
        for (int index = 0, count = GetTAIndexGroupTitle(group, title); index < count; ++index) {
            auto [id, name] = GetTAIndexGroup(group, index);
            // The id is the first command plus the indicator's own number, not its position in the
            // group. OnIndicator subtracts the same base to get the indicator back.
            popup.AppendMenu(MF_STRING, firstCommand + static_cast<UINT>(id), EscapeMenuText(name));
        }
        // Detach hands the pop-up over to the menu. Otherwise the CMenu would destroy it at the
        // end of this round and leave the parent with a dead handle.
        menu->AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(popup.Detach()), title);
    }
}

void InsertMarkedSets(CMenu& menu)
{
    CKChartGraSetMgr store;
    store.Load();
    UINT position = 0;
    for (int place : store.GetChecked()) {
        // The id holds the set's place in the store, not in the menu: a marked set at place 3
        // becomes CmdFirstStyleSet + 3 even if it is listed first. Places beyond the id range get
        // no item, and `position` does not advance for them.
        if (UINT command = CmdFirstStyleSet + static_cast<UINT>(place); command <= CmdLastStyleSet)
            menu.InsertMenu(position++, MF_BYPOSITION | MF_STRING, command, EscapeMenuText(store.sets[place].name));
    }
    if (position > 0)
        menu.InsertMenu(position, MF_BYPOSITION | MF_SEPARATOR);
}

// False also when another dialog is open, or the pane has ended meanwhile.
bool Confirm(CDialog& dialog, CWnd& pane)
{
    CSingleDBChecker checker;
    // The guard has to exist before the dialog runs, as the modal loop handles messages that can
    // destroy the pane. It stands last in the condition, so it is asked only after the dialog has
    // closed.
    WindowGuard alive(&pane);
    return checker.Check(&pane) && qoDoModal(&dialog) == IDOK && alive;
}

}

CKChartModeData& CKChartMenu::Settings() const
{
    return *m_pane.GetKChartModeData();
}

// ---- The menus ----------------------------------------------------------------------------------------------------

void CKChartMenu::Show(CPoint screen)
{
    auto& pane = m_pane;
    CPoint point = pane.GetMenuPlace(screen);
    pane.GetChartWnd()->ScreenToClient(&point);
    pane.GetChartWnd()->HideTips();

    CMenu menus;
    // The menu loop handles messages, so the pane can go while a menu is open. The guard is a
    // local and can still be asked when the members of this object no longer can.
    WindowGuard alive(&pane);
    auto* named = pane.GetChartWnd()->FindNamedSymbol(point);
    if (auto symbolMenu = named ? BuildSymbolMenu(*named) : nullptr) {
        // With TPM_RETURNCMD the choice comes back as the result, and zero means that nothing was
        // chosen. The symbol is then looked up again at the same point, since the chart may have
        // changed while the menu was open.
        if (auto command = pane.TrackMenu(*symbolMenu, screen, TPM_RETURNCMD))
            pane.OnMenuCommand(command, pane.GetChartWnd()->FindNamedSymbol(point));
    } else if (menus.LoadMenu(ChartMenu)) {
        FillChartMenu(*menus.GetSubMenu(0));
        pane.TrackContextMenu(*menus.GetSubMenu(0), screen);
    }
    // Emptied once the menu has closed, so that a later OnAddToList falls back to the pane's own
    // symbol.
    if (alive)
        m_menuSymbol.Empty();
}

std::unique_ptr<CMenu> CKChartMenu::BuildSymbolMenu(CStockKey& symbol)
{
    // Remembered before the menu exists, because OnAddToList can run while it is open. If the pane
    // has no menu for the symbol, the result is null and Show goes on to the chart menu, with the
    // symbol still remembered.
    symbol.GetID(m_menuSymbol);
    m_pane.GetMainFrame()->SetMenuSymbol(CPaneWnd::BuildSymbolSyncText(&symbol, m_pane.GetListHolder(), false));
    auto menu = m_pane.GetSymbolMenu(&symbol);
    if (menu)
        AppendSymbolCommands(*menu, symbol);
    return menu;
}

void CKChartMenu::FillChartMenu(CMenu& menu) const
{
    // The same indicators are listed twice, once for adding an area and once for changing the
    // selected one; only the base of the ids differs.
    FillWithIndicators(menu, CmdAddIndicator);
    FillWithIndicators(menu, CmdSetIndicator);
    InsertMarkedSets(*FindPopupWith(menu, CmdApplyStyleSet));
    if (Settings().GetMainChartType() != ChartTwoSymbols)
        FindPopupWith(menu, CmdCompareSymbol)->DeleteMenu(CmdCompareSymbol, MF_BYCOMMAND);
}

// ---- What the chart shows -----------------------------------------------------------------------------------------

void CKChartMenu::OnFrequency(UINT id)
{
    m_pane.SetFrequency(CFrequencyUtility::SwitchFrequencyType(id));
}

void CKChartMenu::OnUpdateFrequency(CCmdUI* command)
{
    int frequency = CFrequencyUtility::SwitchFrequencyType(command->m_nID);
    command->Enable(m_pane.OffersFrequency(frequency));
    command->SetCheck(frequency == m_pane.GetShownFrequency());
}

void CKChartMenu::OnChartType(UINT id)
{
    m_pane.Edit([id](CKChartModeData& settings) {
        // The type is set for all frequencies, while the layout is put back for the areas in view.
        // Index 0 is no sub chart for GetSlotOfArea, so none stays selected.
        settings.SetMainChartTypeAll(OfferedChartTypes[id - CmdFirstChartType]);
        settings.GetAreas().ResetLayoutChanged();
        settings.SelChartIndex = 0;
    });
}

void CKChartMenu::OnUpdateChartType(CCmdUI* command)
{
    int type = OfferedChartTypes[command->m_nID - CmdFirstChartType];
    // A copy on purpose: the type is tried out on it below, and the pane's settings stay as they
    // are.
    auto areas = Settings().GetAreas();
    areas.ResetLayoutChanged();
    command->SetCheck(areas.GetMainChartType() == type);
    areas.main.Type = type;
    // GetMainChartType turns a hidden main chart into candles when no indicator chart is shown.
    // Hiding then does not give back the type that was tried, and the item is disabled, so the
    // pane cannot end up empty.
    command->Enable(CKChartPaneWnd::HasChartType(type) && areas.GetMainChartType() == type);
}

void CKChartMenu::OnSwitch(UINT id)
{
    m_pane.Edit([id](CKChartModeData& settings) { GetSwitch(settings, id) ^= true; });
}

void CKChartMenu::OnUpdateSwitch(CCmdUI* command)
{
    // Overlays need a plain chart, while the ids below CmdFirstOverlay work on special charts too.
    // News is the exception: it needs a plain chart, and either news support or being on already,
    // so that it can still be switched off.
    bool isOn = GetSwitch(Settings(), command->m_nID), isPlain = !IsSpecialChart(Settings().GetMainChartType());
    command->SetCheck(isOn);
    if (command->m_nID == CmdShowNews)
        command->Enable(isPlain && (isOn || IChartNews::FindClass()));
    else
        command->Enable(isPlain || command->m_nID < CmdFirstOverlay);
}

void CKChartMenu::OnLogScale()
{
    kb_command::TALogChart(m_pane);
}

void CKChartMenu::OnUpdateLogScale(CCmdUI* command)
{
    command->Enable(TRUE);
    command->SetCheck(Settings().GetAreas().main.Coord == CoordLogarithmic);
}

void CKChartMenu::OnExDates()
{
    m_pane.Edit([](CKChartModeData& settings) { settings.ShowDR = !settings.ShowDR; });
}

void CKChartMenu::OnUpdateExDates(CCmdUI* command)
{
    // Relies on the frequency constants from day to year being consecutive numbers.
    command->Enable(Settings().Freq >= FreqDay && Settings().Freq <= FreqYear);
    command->SetCheck(Settings().GetShowDR());
}

void CKChartMenu::OnIndicator(UINT id)
{
    // The ids for adding lie below those for setting, so one comparison tells the two apart.
    if (id < CmdSetIndicator)
        kb_command::AddIndicator(m_pane, static_cast<int>(id - CmdAddIndicator));
    else
        kb_command::SetIndicator(m_pane, static_cast<int>(id - CmdSetIndicator));
}

void CKChartMenu::OnUpdateIndicator(CCmdUI* command)
{
    auto& areas = Settings().GetAreas();
    // No selected sub chart and a selected news area are treated alike, since neither has an
    // indicator to replace. Adding stays possible in both cases; setting does not.
    int slot = areas.GetSlotOfArea(Settings().SelChartIndex).value_or(NewsSlot);
    command->Enable(
        !IsSpecialChart(areas.GetMainChartType()) && (command->m_nID < CmdSetIndicator || slot != NewsSlot));
    command->SetCheck(
        slot != NewsSlot && command->m_nID == CmdSetIndicator + static_cast<UINT>(areas.subs[slot].GetIndicator()));
}

void CKChartMenu::OnAreaCommand(UINT id)
{
    if (id == CmdRemoveArea)
        kb_command::RemoveTAChart(m_pane);
    else if (id == CmdIndicatorParameters)
        kb_command::TAIndexParamSetting(m_pane);
    else
        m_pane.GetChartWnd()->ToggleMagnify();
}

void CKChartMenu::OnUpdateAreaCommand(CCmdUI* command)
{
    command->Enable(!IsSpecialChart(Settings().GetMainChartType()));
    command->SetCheck(command->m_nID == CmdMagnifyArea && Settings().GetAreas().IsLayoutChanged());
}

void CKChartMenu::OnZoom(UINT id)
{
    m_pane.GetChartWnd()->OnZoomCommand(id);
}

void CKChartMenu::OnFontSize(UINT id)
{
    m_pane.Edit([id](CKChartModeData& settings) { settings.ChangeFontSize(id); });
}

void CKChartMenu::OnSettings()
{
    CModeSettingsCommand::Run(CmdMainChartSettings, &m_pane);
}

void CKChartMenu::OnUpdateSettings(CCmdUI* command)
{
    // FromName gives null when no class of that name is registered, so a pane without a settings
    // sheet has the item disabled.
    command->Enable(!m_pane.IsPageLocked() && CRuntimeClass::FromName(CString(m_pane.GetTraits().settingsSheet)));
}

// ---- Its symbol ---------------------------------------------------------------------------------------------------

void CKChartMenu::OnStepSymbol(UINT id)
{
    m_pane.StepSymbol(id == CmdNextSymbol);
}

void CKChartMenu::OnUpdateStepSymbol(CCmdUI* command)
{
    command->Enable(!Settings().LockSymbol);
}

void CKChartMenu::OnPickSymbol(UINT id)
{
    CSingleDBChecker checker;
    WindowGuard alive(&m_pane);
    CString symbol;
    // The order matters: the pane may be gone once the search has closed, so `alive` is asked
    // before anything uses m_pane again. An empty symbol changes nothing.
    if (!checker.Check(&m_pane) || !OpenSymbolSearch(&m_pane, {}, symbol) || !alive || symbol.IsEmpty())
        return;
    m_pane.Edit([&](CKChartModeData& settings) {
        (id == CmdCompareSymbol ? settings.GetAreas().main.CompareSymbol : settings.SymbolID) = symbol;
    });
}

void CKChartMenu::OnAddToList()
{
    // While a symbol's menu is open the command is about that symbol, otherwise about the pane's
    // own.
    if (m_pane.GetStockKey())
        AddToUserLists(m_pane, m_menuSymbol.IsEmpty() ? Settings().SymbolID : m_menuSymbol);
}

// ---- Style sets ---------------------------------------------------------------------------------------------------

void CKChartMenu::ApplyStyleSet(const CKChartModeData& set)
{
    m_pane.Edit([&](CKChartModeData& settings) {
        // Must be read before Freq changes, since GetCompareSymbol looks at the areas of the
        // present frequency. Going from days, compared with X, to a set made for weeks, the weeks
        // then get X as well.
        auto compared = settings.GetMainChartType() == ChartTwoSymbols ? settings.GetCompareSymbol() : CString();
        settings.Freq = set.Freq;
        settings.CopyChartSettingsFrom(set);
        if (!compared.IsEmpty()) // the set may have another length of bars
            settings.GetAreas().main.CompareSymbol = compared;
    });
}

void CKChartMenu::OnMarkedStyleSet(UINT id)
{
    CKChartGraSetMgr store;
    store.Load();
    // The id holds only a place, and the store has been read afresh since the menu was built. The
    // bound covers a store that has become shorter.
    if (size_t place = id - CmdFirstStyleSet; place < store.sets.size())
        ApplyStyleSet(store.sets[place].settings);
}

void CKChartMenu::OnChooseStyleSet()
{
    CKChartGraSetMgr store;
    store.Load();
    CKChartSelGraDlg dialog(store, &m_pane);
    // The dialog can be confirmed with nothing selected, which a negative index shows.
    if (Confirm(dialog, m_pane) && dialog.GetSelIndex() >= 0)
        ApplyStyleSet(store.sets[dialog.GetSelIndex()].settings);
}

void CKChartMenu::OnSaveStyleSet()
{
    CKChartGraSetMgr store;
    store.Load();
    // Checked before the dialog, so that nobody types a name for a set that cannot be added.
    if (std::ssize(store.sets) >= CKChartGraSetMgr::MostSets) {
        ShowMessageBoxById(&m_pane, TooManySetsText);
        return;
    }
    CAddGraSetDlg dialog(store, &m_pane);
    if (!Confirm(dialog, m_pane))
        return;
    // The settings are taken after the dialog, as they are at that moment; Confirm has made sure
    // that the pane still exists.
    store.AddSet(dialog.GetName(), Settings());
    SaveStyleSets(store, &m_pane);
}

void CKChartMenu::OnManageStyleSets()
{
    CKChartGraSetMgr store;
    store.Load();
    CKChartGraSetDlg dialog(store, &m_pane);
    Confirm(dialog, m_pane);
}
