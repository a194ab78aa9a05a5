/*
 * Shows the pane's context menus and carries out their commands. Handlers read the settings
 * through Settings(), but change them by passing a function to the pane's Edit or, after the
 * dialog, by handing over the sheet's working copy. Frequencies and periods are coded as the
 * distance of a command id from the first of its range, and the update handlers repeat that
 * arithmetic to set the check marks, so both sides have to change together.
 */
#include "charts/special/performance/EffectMenu.h"

#include "charts/special/performance/EffectPaneWnd.h"
#include "charts/special/performance/settings/ModePS_Performance.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/SymbolCommands.h"
#include "platform/win/menu.h"
#include "services/StockList.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"

// A range entry takes in both its ends and each id between them, so a new command numbered inside
// one would land in that range's handler.
BEGIN_MESSAGE_MAP(CEffectMenu, CCmdTarget)
ON_COMMAND_RANGE(CmdFirstFrequency, CmdLastFrequency, OnFrequency)
ON_UPDATE_COMMAND_UI_RANGE(CmdFirstFrequency, CmdLastFrequency, OnUpdateFrequency)
ON_COMMAND_RANGE(CPFTimeWnd::FirstPeriodCommand, CPFTimeWnd::LastPeriodCommand, OnPeriod)
ON_UPDATE_COMMAND_UI_RANGE(CPFTimeWnd::FirstPeriodCommand, CPFTimeWnd::LastPeriodCommand, OnUpdatePeriod)
ON_COMMAND_RANGE(CmdHidePrices, CmdShowHeader, OnSwitch)
ON_UPDATE_COMMAND_UI_RANGE(CmdHidePrices, CmdShowHeader, OnUpdateSwitch)
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnStepSymbol)
ON_UPDATE_COMMAND_UI_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnUpdateStepSymbol)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSize)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontSize)
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_COMMAND(CmdAddToList, OnAddToList)
ON_COMMAND(CmdAddCompared, OnAddCompared)
ON_COMMAND(CmdRemoveCompared, OnRemoveCompared)
END_MESSAGE_MAP()

namespace {

constexpr UINT PaneMenu = 9653;
constexpr UINT IsComparedText = 60060, IsFullText = 60061, NothingToRemoveText = 60062, IsNotComparedText = 60063,
               IsMainSymbolText = 60064;

auto FindOther(CEffectModeData::Others& others, const CString& symbol)
{
    // Case is ignored. An empty symbol finds the first free slot, which is how OnAddCompared looks
    // for room.
    return std::ranges::find_if(others, [&](auto& other) { return other.CompareNoCase(symbol) == 0; });
}

}

CEffectModeData& CEffectMenu::Settings() const
{
    // The pane must already have its settings when a command or menu gets here.
    return *m_pane.GetEffectModeData();
}

void CEffectMenu::Show(CPoint screen, bool isForSymbol)
{
    CMenu menus;
    // If no symbol menu can be built, the general one is shown instead. TPM_RETURNCMD makes
    // tracking return the chosen id, so that it can be passed on with the stock key; 0 means that
    // nothing was chosen.
    if (auto symbolMenu = isForSymbol ? BuildSymbolMenu() : nullptr) {
        if (auto command = m_pane.TrackMenu(*symbolMenu, screen, TPM_RETURNCMD))
            m_pane.OnMenuCommand(command, m_pane.GetStockKey());
    } else if (menus.LoadMenu(PaneMenu)) {
        m_pane.TrackContextMenu(*menus.GetSubMenu(0), screen);
    }
}

std::unique_ptr<CMenu> CEffectMenu::BuildSymbolMenu() const
{
    m_pane.GetMainFrame()->SetMenuSymbol(m_pane.GetSyncText());
    auto menu = m_pane.GetSymbolMenu(m_pane.GetStockKey());
    if (menu)
        AppendSymbolCommands(*menu, *m_pane.GetStockKey());
    return menu;
}

// ---- What the chart shows -----------------------------------------------------------------------------------------

void CEffectMenu::OnFrequency(UINT id)
{
    // Command 8598 gives 8598 - 8596 = 2. Choosing the present frequency again makes no edit.
    int type = static_cast<int>(id - CmdFirstFrequency);
    if (Settings().FreqType != type)
        m_pane.Edit([type](CEffectModeData& settings) { settings.FreqType = type; });
}

void CEffectMenu::OnUpdateFrequency(CCmdUI* command)
{
    command->Enable(TRUE);
    command->SetCheck(Settings().FreqType == static_cast<int>(command->m_nID - CmdFirstFrequency));
}

void CEffectMenu::OnPeriod(UINT id)
{
    m_pane.Edit([id](CEffectModeData& settings) {
        // The mode has to change too, because GetRange looks at RangeType only when neither of the
        // modes with fixed dates is set.
        settings.RangeMode = RangeRecent;
        settings.RangeType = static_cast<int>(id - CPFTimeWnd::FirstPeriodCommand);
    });
}

void CEffectMenu::OnUpdatePeriod(CCmdUI* command)
{
    int type = static_cast<int>(command->m_nID - CPFTimeWnd::FirstPeriodCommand);
    command->Enable(TRUE);
    // RangeType keeps its value while fixed dates are in use, so the mode is tested as well;
    // otherwise a period that has no effect would be checked.
    command->SetCheck(Settings().RangeMode == RangeRecent && Settings().RangeType == type);
}

void CEffectMenu::OnSwitch(UINT id)
{
    auto option = id == CmdHidePrices ? &CEffectModeData::HidePrice : &CEffectModeData::DrawTitle;
    m_pane.Edit([option](CEffectModeData& settings) { settings.*option ^= true; });
}

void CEffectMenu::OnUpdateSwitch(CCmdUI* command)
{
    command->Enable(TRUE);
    command->SetCheck(command->m_nID == CmdHidePrices ? Settings().HidePrice : Settings().DrawTitle);
}

void CEffectMenu::OnFontSize(UINT id)
{
    m_pane.Edit([id](CEffectModeData& settings) { settings.ChangeFontSize(id); });
}

void CEffectMenu::OnUpdateFontSize(CCmdUI* command)
{
    Settings().OnUpdateFontSizeCmd(command);
}

void CEffectMenu::OnSettings()
{
    CModePS_Performance sheet(&m_pane);
    // The sheet edits a copy, and the pane gets it only if RunModeSheet returns true.
    if (RunModeSheet(&m_pane, sheet, Settings()))
        m_pane.OnModeDataChanged(&sheet.GetWorkingCopy());
}

// ---- Its symbols --------------------------------------------------------------------------------------------------

void CEffectMenu::OnStepSymbol(UINT id)
{
    m_pane.StepSymbol(id == CmdNextSymbol, true);
}

void CEffectMenu::OnUpdateStepSymbol(CCmdUI* command)
{
    auto* list = m_pane.GetListHolder();
    command->Enable(!Settings().LockSymbol && list && list->GetCount() > 0);
}

void CEffectMenu::OnAddToList()
{
    if (m_pane.GetStockKey())
        AddToUserLists(m_pane, Settings().SymbolID, Settings().WatchListID.ToString());
}

CString CEffectMenu::ReadTypedSymbol() const
{
    auto* frame = m_pane.GetMainFrame();
    auto typed = frame->GetSymbolEditText();
    CString symbol;
    CSingleDBChecker checker;
    if (typed.IsEmpty() && !checker.Check(&m_pane)) // the user would be asked for one
        return {};
    // The pane may be gone by the time a prompt closes, so the guard is read after the parse.
    // Callers then get an empty symbol and return before they touch m_pane.
    WindowGuard alive(&m_pane);
    return frame->ParseSymbolInput(typed, symbol) && alive ? symbol : CString();
}

void CEffectMenu::OnAddCompared()
{
    auto symbol = ReadTypedSymbol();
    if (symbol.IsEmpty())
        return;
    // A copy, so that free points into it and the settings change only inside Edit. The refusals
    // are tested in order: when no slot is free, the full message comes even for a symbol that is
    // already compared.
    auto others = Settings().OthersID;
    auto free = FindOther(others, {});
    UINT refusal = symbol.CompareNoCase(Settings().SymbolID) == 0 ? IsMainSymbolText
        : free == others.end()                                    ? IsFullText
        : FindOther(others, symbol) != others.end()               ? IsComparedText
                                                                  : 0;
    if (refusal != 0) {
        ShowMessageBoxById(&m_pane, refusal);
        return;
    }
    *free = symbol;
    m_pane.Edit([&](CEffectModeData& settings) { settings.OthersID = others; });
}

void CEffectMenu::OnRemoveCompared()
{
    // Tested before reading a symbol, so that nobody is asked for one when there is nothing to
    // remove.
    auto hasAny = std::ranges::any_of(Settings().OthersID, [](auto& other) { return !other.IsEmpty(); });
    if (!hasAny) {
        ShowMessageBoxById(&m_pane, NothingToRemoveText);
        return;
    }
    auto symbol = ReadTypedSymbol();
    if (symbol.IsEmpty())
        return;
    auto others = Settings().OthersID;
    auto found = FindOther(others, symbol);
    if (found == others.end()) {
        ShowMessageBoxById(&m_pane, IsNotComparedText);
        return;
    }
    // The slot is emptied and not erased, so the other symbols keep their places and the slot can
    // be filled again.
    found->Empty();
    m_pane.Edit([&](CEffectModeData& settings) { settings.OthersID = others; });
}
