#include "pages/settings/PaneKinds.h"

#include "libs/qoUtil/StrUtil.h"
#include "pages/settings/ModeData.h"
#include "util/Values.h"

namespace {

constexpr UINT FirstModeNameId = 36001;

struct PaneKind {
    std::string_view settingsClass;
    std::string_view windowClass;
};

constexpr PaneKind Kinds[PaneModeCount] = {
    { {}, "CUnassignedPaneWnd" },
    { "CTickModeData", "CTickPaneWnd" },
    { "CBarModeData", "CBarPaneWnd" },
    { "CAdvModeData", "CAdvPaneWnd" },
    { "CQuoteModeData", "CQuotePaneWnd" },
    { "RIRModeData", "RIRPaneWnd" },
    { "COptionModeData", "COptionPaneWnd" },
    { "CBidAskModeData", "CBidAskPaneWnd" },
    { "CSignalModeData", "CSignalPaneWnd" },
    { "CSectorModeData", "CSectorPaneWnd" },
    { "CKChartModeData", "CKChartPaneWnd" },
    { "CNewsModeData", "CNewsPaneWnd" },
    { "CMultiChartModeData", "CMultiChartPaneWnd" },
    { "CUserPaneModeData", "CUserPaneWnd" },
    { "CMatchReportModeData", "CMatchReportPaneWnd" },
    { "CQuickReportModeData", "CQuickReportPaneWnd" },
    { "CEffectModeData", "CEffectPaneWnd" },
    { "CWVTradePaneModeData", {} },
};

bool IsMode(int mode)
{
    return mode >= 0 && mode < PaneModeCount;
}

}

CRuntimeClass* GetModeDataClass(int mode)
{
    return IsMode(mode) ? CRuntimeClass::FromName(Kinds[mode].settingsClass) : nullptr;
}

CRuntimeClass* GetPaneWndClass(int mode)
{
    return IsMode(mode) ? CRuntimeClass::FromName(Kinds[mode].windowClass) : nullptr;
}

std::unique_ptr<CModeData> CreateModeData(int mode)
{
    auto* settingsClass = GetModeDataClass(mode);
    return std::unique_ptr<CModeData>(settingsClass ? static_cast<CModeData*>(settingsClass->CreateObject()) : nullptr);
}

CString GetModeName(int mode)
{
    return IsMode(mode) ? CStrUtil::LoadResourceString(FirstModeNameId + static_cast<UINT>(mode)) : CString();
}

bool IsPaneModeHidden(int mode)
{
    if (mode == ModeMatchReport)
        return GetVersionType() != 1 && GetVersionType() != 2;
    return mode == ModeWVTrade;
}

bool IsPaneModeOffered(int mode)
{
    return GetPaneWndClass(mode) && !IsPaneModeHidden(mode);
}
