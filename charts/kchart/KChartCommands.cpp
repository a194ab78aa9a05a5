/*
 * Carries out what keys, typed codes and menus ask of a chart pane. A key or code is looked up in
 * a table of functions that take just the pane. Settings change through pane.Edit, or on a copy
 * that goes back through OnModeDataChanged; other commands pass a WM_COMMAND on or ask the pane
 * for another frequency. Area 0 is the main chart, and the commands for a single area go by
 * SelChartIndex.
 */
#include "charts/kchart/KChartCommands.h"

#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "charts/kchart/settings/KChartDialogs.h"
#include "charts/kchart/TABaseWnd.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/pane/InspectorCommand.h"
#include "pages/pane/PaneCommands.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/IMainFrame.h"
#include "util/KeyBoardMap.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace kb_command {
namespace {

using Settings = CKChartModeData;

constexpr UINT LastAreaText = 43525, NoFreeSlotText = 43526;
constexpr int MostSlices = 9;

// With the id as template argument, each message gets a function of the Command type, as the
// tables need. The pane has handled the message on return.
template <UINT Id> void Send(CKChartPaneWnd& pane)
{
    pane.SendMessage(WM_COMMAND, Id);
}

template <bool Settings::* Option> void Toggle(CKChartPaneWnd& pane)
{
    pane.Edit([](Settings& settings) { settings.*Option = !(settings.*Option); });
}

// Point-and-figure and line-break charts have no such marks.
void ToggleHighLowPrice(CKChartPaneWnd& pane)
{
    auto* settings = pane.GetKChartModeData();
    // Without settings the type is taken as one without marks, so nothing is toggled.
    int type = settings ? settings->GetMainChartType() : ChartPointAndFigure;
    if (type != ChartPointAndFigure && type != ChartLineBreak)
        Toggle<&Settings::ShowHighLowPrice>(pane);
}

void ToggleYCoord(CKChartPaneWnd& pane)
{
    Toggle<&Settings::ShowYCoord>(pane);
    // Posted, so the zoom is reset after the current handling has returned, with the changed
    // setting in place.
    pane.PostMessage(WM_COMMAND, CmdZoomDefault);
}

// Applies what the dialog has made of a copy of the settings.
void RunDialog(CKChartPaneWnd& pane, const std::function<bool(Settings&)>& run)
{
    CSingleDBChecker checker;
    if (!pane.GetKChartModeData() || !checker.Check(&pane))
        return;
    // The dialog works on a copy, so cancelling it leaves the pane as it was.
    auto copy = *pane.GetKChartModeData();
    WindowGuard alive(&pane);
    // A dialog runs its own message loop, in which the pane's window can be destroyed. So alive is
    // asked after run and before the pane is used again.
    if (run(copy) && alive)
        pane.OnModeDataChanged(&copy);
}

// True also means that the settings exist; AddIndicator relies on it when it dereferences them.
bool HasSubCharts(const CKChartPaneWnd& pane)
{
    auto* settings = pane.GetKChartModeData();
    return settings && !IsSpecialChart(settings->GetMainChartType());
}

// The news area counts as no indicator, so there is nothing in it to edit or replace.
std::optional<int> GetSelectedIndicatorSlot(const Settings& settings)
{
    auto slot = settings.GetAreas().GetSlotOfArea(settings.SelChartIndex);
    return slot == NewsSlot ? std::nullopt : slot;
}

void EditSelectedArea(CKChartPaneWnd& pane, bool (*editSlot)(CWnd*, Settings&, int))
{
    if (!HasSubCharts(pane))
        return;
    RunDialog(pane, [&](Settings& settings) {
        // On the main chart the overlay dialog opens, whichever editor was passed.
        if (settings.SelChartIndex == 0)
            return CKChartDialogs::EditOverlays(&pane, settings);
        auto slot = GetSelectedIndicatorSlot(settings);
        return slot && editSlot(&pane, settings, *slot);
    });
}

// Selects the new area. Tells the user when there is no room for it.
bool InsertSubChart(CKChartPaneWnd& pane, Settings& settings, int id)
{
    settings.GetAreas().ResetLayoutChanged();
    auto area = settings.GetAreas().InsertSubChart(settings.SelChartIndex, MakeSubSetting(settings.Freq, id));
    // The selection moves only when the insertion succeeded.
    if (area)
        settings.SelChartIndex = *area;
    else
        ShowMessageBoxById(&pane, NoFreeSlotText);
    return area.has_value();
}

struct KeyCommand {
    UINT key;
    bool hasControl;
    Command command;
    bool worksDuringTools = false;
};

// The first matching row wins, so a Ctrl row must stand before a plain row of the same key.
// Ctrl+F3 toggles the grid and F3 alone the titles; in the other order Ctrl+F3 would toggle the
// titles too.
constexpr KeyCommand KeyCommands[] = {
    { VK_HOME, true, Send<CmdZoomDefault>, true },
    { 'D', true, Toggle<&Settings::ShowMABackMark> },
    { 'M', true, Toggle<&Settings::ShowMATitle> },
    { VK_F3, true, Toggle<&Settings::ShowGrid> },
    { VK_F4, true, ToggleHighLowPrice },
    { VK_F10, true, ToggleYCoord },
    { VK_PRIOR, false, Send<CmdPreviousSymbol>, true },
    { VK_NEXT, false, Send<CmdNextSymbol>, true },
    { VK_MULTIPLY, false, FrequencySetting },
    { VK_ADD, false, Send<CmdZoomIn>, true },
    { VK_SUBTRACT, false, Send<CmdZoomOut>, true },
    { VK_F2, false, ToggleInspectorTool, true },
    { VK_F3, false, Toggle<&Settings::ShowAllTAIndexTitle> },
    { VK_F6, false, Send<CmdSwitchSymbol> },
    { VK_F7, false, AddTASubChart },
    { VK_F8, false, TAIndexSetting },
    { VK_F9, false, Send<CmdMagnifyArea> },
    { VK_F12, false, TAIndexParamSetting },
};

// A row without hasControl also matches while Ctrl is held: Ctrl+F7 adds a sub chart just as F7
// does. A row with it needs Ctrl, so Home alone finds nothing.
const KeyCommand* FindKeyCommand(UINT key, bool hasControl)
{
    auto* found = std::ranges::find_if(
        KeyCommands, [=](auto& each) { return each.key == key && (hasControl || !each.hasControl); });
    return found == std::end(KeyCommands) ? nullptr : found;
}

template <int Tool> void SwitchTool(CKChartPaneWnd& pane)
{
    if (auto* frame = pane.GetMainFrame())
        frame->GetWnd()->PostMessage(WM_COMMAND, CmdSelectTool + Tool);
}

// By the index of the key map.
constexpr Command TypedCommands[] = { FrequencySetting, MainChartTypeSetting, TAIndexSetting, TAIndexParamSetting,
    AddTASubChart, RemoveTAChart, Toggle<&Settings::ShowGrid>, ToggleHighLowPrice, ToggleInspectorTool, SwitchTool<0>,
    SwitchTool<1>, SwitchTool<12>, SwitchTool<2>, SwitchTool<3>, SwitchTool<4>, SwitchTool<5>, SwitchTool<6>,
    SwitchTool<7>, SwitchTool<8>, SwitchTool<9>, SwitchTool<10>, SwitchTool<11>, SwitchTool<13>, SwitchTool<14>,
    SwitchTool<15>, SwitchTool<16>, SwitchTool<17>, SwitchTool<18>, SwitchTool<19>,
    Toggle<&Settings::ShowAllTAIndexTitle>, Send<CmdSwitchSymbol>, SwitchTool<20> };

}

Command FindForKey(UINT key, bool hasControl)
{
    auto* found = FindKeyCommand(key, hasControl);
    return found ? found->command : nullptr;
}

bool WorksDuringTools(UINT key, bool hasControl)
{
    auto* found = FindKeyCommand(key, hasControl);
    return found && found->worksDuringTools;
}

bool RunTypedCode(CKChartPaneWnd& pane, const CString& code)
{
    int index = 0;
    if (!CKeyBoardMap(CKeyBoardMap::KChartPane, Services().GetSysParam()->KeyBoardType).Lookup(code, index))
        return false;
    // A code that the map knows but the table has no place for runs nothing, yet still counts as
    // the chart's.
    if (index >= 0 && index < std::ssize(TypedCommands))
        TypedCommands[index](pane);
    return true;
}

bool RunNumberKey(CKChartPaneWnd& pane, UINT command)
{
    if (command < FirstNumberKey || command > LastNumberKey)
        return false;
    int number = static_cast<int>(command - FirstNumberKey) + 1;
    // FirstNumberKey + 3 is number 4 and shows four areas. Number 10 switches the scale, and
    // higher ones go to AdjustK.
    if (number <= MostSlices)
        SliceNWindow(pane, number);
    else
        (number == MostSlices + 1 ? TALogChart : AdjustK)(pane);
    return true;
}

void FrequencySetting(CKChartPaneWnd& pane)
{
    RunDialog(pane, [&](Settings& settings) { return CKChartDialogs::ChooseFrequency(&pane, settings); });
}

void MainChartTypeSetting(CKChartPaneWnd& pane)
{
    RunDialog(pane, [&](Settings& settings) {
        settings.SelChartIndex = 0;
        return CKChartDialogs::ChooseMainChartType(&pane, settings);
    });
}

void TAIndexSetting(CKChartPaneWnd& pane)
{
    EditSelectedArea(pane, CKChartDialogs::ChooseIndicator);
}

void TAIndexParamSetting(CKChartPaneWnd& pane)
{
    EditSelectedArea(pane, CKChartDialogs::EditParameters);
}

void AddTASubChart(CKChartPaneWnd& pane)
{
    if (!HasSubCharts(pane))
        return;
    RunDialog(pane, [&](Settings& settings) {
        // RSI only fills the new area until the user has chosen. InsertSubChart must come first,
        // since it selects the area whose slot is dereferenced here. Cancelling drops the area
        // along with the copy.
        return InsertSubChart(pane, settings, IndicatorRSI)
            && CKChartDialogs::ChooseNewIndicator(&pane, settings, *GetSelectedIndicatorSlot(settings));
    });
}

void AddIndicator(CKChartPaneWnd& pane, int id)
{
    if (!HasSubCharts(pane))
        return;
    if (auto copy = *pane.GetKChartModeData(); InsertSubChart(pane, copy, id))
        pane.OnModeDataChanged(&copy);
}

void SetIndicator(CKChartPaneWnd& pane, int id)
{
    pane.Edit([id](Settings& settings) {
        auto slot = GetSelectedIndicatorSlot(settings);
        if (!slot)
            return;
        // Fetched for the new id, so the slot doesn't keep the parameters of the indicator it had.
        auto params = settings.GetTAIndexParam(settings.Freq, *slot, id);
        settings.GetAreas().subs[*slot].SetIndicator(id);
        settings.GetAreas().subs[*slot].SetParams(params);
    });
}

void RemoveTAChart(CKChartPaneWnd& pane)
{
    auto* settings = pane.GetKChartModeData();
    if (!settings)
        return;
    auto& areas = settings->GetAreas();
    auto slot = areas.GetSlotOfArea(settings->SelChartIndex);
    // News doesn't count as a chart: three shown areas with news among them are two charts. The
    // last chart can't be removed, but news beside it can.
    int charts = areas.CountShownAreas() - areas.subs[NewsSlot].IsShown();
    if (!HasSubCharts(pane) || (charts == 1 && slot != NewsSlot))
        ShowMessageBoxById(&pane, LastAreaText);
    else if (slot)
        pane.Edit([&](Settings& copy) { copy.GetAreas().subs[*slot].SubChart = false; });
    else
        Send<CmdHideMainChart>(pane);
}

void SliceNWindow(CKChartPaneWnd& pane, int areas)
{
    pane.Edit([areas](Settings& settings) {
        settings.SetMainChartTypeAll(ChartCandles);
        settings.GetAreas().ResetLayoutChanged();
        // The main chart is the first area, so the sub charts count from 2: four areas show the
        // first three of them and hide the rest.
        for (int area = 2; auto& sub : settings.GetAreas().subs)
            sub.SubChart = area++ <= areas;
        // The area selected before may be hidden now.
        settings.SelChartIndex = 0;
    });
}

void TALogChart(CKChartPaneWnd& pane)
{
    pane.Edit([](Settings& settings) {
        // Any scale but linear goes back to linear.
        settings.SetMainChartCoordAll(settings.GetAreas().main.Coord == CoordLinear ? CoordLogarithmic : CoordLinear);
    });
}

void AdjustK(CKChartPaneWnd& pane)
{
    // One offset serves day, week and month, so the adjusted frequencies must keep the order and
    // distances of the plain ones. Other frequencies stay as they are.
    constexpr int Offset = FreqAdjustedDay - FreqDay;
    int now = pane.GetKChartModeData() ? pane.GetKChartModeData()->Freq : FreqNone;
    if (CFrequencyUtility::IsDWM(now))
        pane.SetFrequency(now + Offset);
    else if (CFrequencyUtility::IsAdjustDWM(now))
        pane.SetFrequency(now - Offset);
}

void ToggleInspectorTool(CKChartPaneWnd& pane)
{
    ::ToggleInspectorTool(pane);
}

}
