#pragma once

#include "pages/pane/PaneCommands.h"
#include "platform/afx.h"

class CKChartPaneWnd;

enum KChartCommand : UINT {
    CmdZoomOut = 8552,
    CmdZoomIn = 8553,
    CmdZoomDefault = 8554,
    CmdApplyStyleSet = 8560,
    CmdSaveStyleSet = 8561,
    CmdManageStyleSets = 8562,
    CmdFirstFrequency = 8582,
    CmdLastFrequency = 8604,
    CmdFirstChartType = 8605,
    CmdHideMainChart = 8611, // the last of them
    CmdShowGrid = 8612,
    CmdShowIndicatorTitles = 8613,
    CmdShowHighLow = 8614,
    CmdShowInspector = 8615,
    CmdShowExDates = 8616,
    CmdShowNews = 8617,
    CmdLogScale = 8618,
    CmdRemoveArea = 8619,
    CmdIndicatorParameters = 8620,
    CmdMagnifyArea = 8621,
    CmdFirstOverlay = 8622, // in the order of their ids, behind the averages
    CmdLastOverlay = 8630,
    CmdCompareSymbol = 8641,
    CmdSwitchSymbol = 8995,
    CmdFirstStyleSet = 25600, // + its place among all sets
    CmdLastStyleSet = 25699,
    CmdAddIndicator = 28000, // + its id
    CmdSetIndicator = 30100, // + its id
    CmdLastSetIndicator = 32199,
};

// What keys, typed codes and menus do to a chart pane. Any of them may replace the pane's chart window, and the pane
// may have ended while a dialog was open.
namespace kb_command {

using Command = void (*)(CKChartPaneWnd&);

Command FindForKey(UINT key, bool hasControl); // of the scheme with function keys; null: none
bool WorksDuringTools(UINT key, bool hasControl);
bool RunTypedCode(CKChartPaneWnd& pane, const CString& code); // false: it is none of the chart's
bool RunNumberKey(CKChartPaneWnd& pane, UINT command);

void FrequencySetting(CKChartPaneWnd& pane);
void MainChartTypeSetting(CKChartPaneWnd& pane);
void TAIndexSetting(CKChartPaneWnd& pane);
void TAIndexParamSetting(CKChartPaneWnd& pane);
void AddTASubChart(CKChartPaneWnd& pane);
void RemoveTAChart(CKChartPaneWnd& pane);
void AddIndicator(CKChartPaneWnd& pane, int id); // behind the selected area
void SetIndicator(CKChartPaneWnd& pane, int id); // in the selected area
void SliceNWindow(CKChartPaneWnd& pane, int areas);
void TALogChart(CKChartPaneWnd& pane);
void AdjustK(CKChartPaneWnd& pane);
void ToggleInspectorTool(CKChartPaneWnd& pane);

}
