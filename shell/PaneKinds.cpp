#include "shell/PaneKinds.h"

#include "util/Values.h"

namespace {

constexpr UINT FirstModeNameId = 36001;

struct PaneKind {
    std::string_view settingsClass;
    std::string_view windowClass;
    std::string_view wizardName; // its pages are "CWizardPP_<name>_<digit>"
    std::string_view wizardPages;
};

constexpr PaneKind Kinds[PaneModeCount] = {
    { {}, "CUnassignedPaneWnd" },
    { "CTickModeData", "CTickPaneWnd", "Tick", "12345" },
    { "CBarModeData", "CBarPaneWnd", "Bar", "12" },
    { "CAdvModeData", "CAdvPaneWnd", "Adv", "12" },
    { "CQuoteModeData", "CQuotePaneWnd", "Quote", "12345" },
    { "RIRModeData", "RIRPaneWnd", "TS", "12" },
    { "COptionModeData", "COptionPaneWnd", "Option", "123" },
    { "CBidAskModeData", "CBidAskPaneWnd", "BidAsk", "1234" },
    { "CSignalModeData", "CSignalPaneWnd", "Signal", "1243" },
    { "CSectorModeData", "CSectorPaneWnd", "Sector", "123" },
    { "CKChartModeData", "CKChartPaneWnd", "K", "123456" },
    { "CNewsModeData", "CNewsPaneWnd", "News", "12" },
    { "CMultiChartModeData", "CMultiChartPaneWnd", "MultiChart", "12" },
    { "CUserPaneModeData", "CUserPaneWnd", "User", "1" },
    { "CMatchReportModeData", "CMatchReportPaneWnd", "MatchReport", "12" },
    { "CQuickReportModeData", "CQuickReportPaneWnd", "TradeReport", "1" },
    { "CEffectModeData", "CEffectPaneWnd", "Performance", "123" },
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

std::vector<CRuntimeClass*> GetWizardPageClasses(int mode)
{
    std::vector<CRuntimeClass*> classes;
    for (auto digit : IsMode(mode) ? Kinds[mode].wizardPages : "") {
        if (auto* page = CRuntimeClass::FromName(FormatText("CWizardPP_%s_%c", Kinds[mode].wizardName, digit)))
            classes.push_back(page);
    }
    return classes;
}

CString GetModeName(int mode)
{
    return IsMode(mode) ? GetString(FirstModeNameId + static_cast<UINT>(mode)) : CString();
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
