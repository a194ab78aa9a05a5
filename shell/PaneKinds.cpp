/*
 * Answers questions about a kind of pane from one constant table with a row for each mode number.
 * Classes stand there as names and are looked up at each call, so one that the program lacks comes
 * out as null or, for wizard pages, is left out of the list. A number that is no mode may be
 * passed to any of the functions.
 */
#include "shell/PaneKinds.h"

#include "util/Values.h"

namespace {

// The names follow one another in the order of PaneMode: mode 3 has string 36004.
constexpr UINT FirstModeNameId = 36001;
constexpr UINT PerformanceFrequencyMenu = 9654, BidAskFrequencyMenu = 9670, ChartFrequencyMenu = 9675;

struct PaneKind {
    std::string_view settingsClass;
    std::string_view windowClass;
    std::string_view wizardName; // its pages are "CWizardPP_<name>_<digit>"
    // One digit for each page, in the order of the wizard: "1243" puts page 4 before page 3.
    std::string_view wizardPages;
    PaneTraits traits;
};

// The position is the mode number, so rows and PaneMode must keep the same order. A row too few
// still compiles and leaves an empty one at the end. Traits that a row doesn't name keep the
// defaults of PaneTraits.
constexpr PaneKind Kinds[PaneModeCount] = {
    { {}, "CUnassignedPaneWnd" },
    { "CTickModeData", "CTickPaneWnd", "Tick", "12345",
        { .hasReferenceSettings = true, .hasSubModes = true, .addsSymbolToLists = true, .takesRankings = false } },
    { "CBarModeData", "CBarPaneWnd", "Bar", "12" },
    { "CAdvModeData", "CAdvPaneWnd", "Adv", "12" },
    { "CQuoteModeData", "CQuotePaneWnd", "Quote", "12345",
        { .hasArrangements = true, .hasColumnSets = true, .addsSymbolToLists = true, .isSymbolList = true } },
    { "RIRModeData", "RIRPaneWnd", "TS", "12", { .hasArrangements = true } },
    { "COptionModeData", "COptionPaneWnd", "Option", "123",
        { .settingsSheet = "CModePS_Option", .isContractTable = true } },
    { "CBidAskModeData", "CBidAskPaneWnd", "BidAsk", "1234", { .frequencyMenu = BidAskFrequencyMenu } },
    { "CSignalModeData", "CSignalPaneWnd", "Signal", "1243", { .settingsSheet = "CModePS_Signal" } },
    { "CSectorModeData", "CSectorPaneWnd", "Sector", "123" },
    { "CKChartModeData", "CKChartPaneWnd", "K", "123456",
        { .frequencyMenu = ChartFrequencyMenu, .settingsSheet = "CModePS_K", .addsSymbolToLists = true } },
    { "CNewsModeData", "CNewsPaneWnd", "News", "12", { .printsAsText = true } },
    { "CMultiChartModeData", "CMultiChartPaneWnd", "MultiChart", "12", { .addsSymbolToLists = true } },
    { "CUserPaneModeData", "CUserPaneWnd", "User", "1", { .hasFontSize = false, .keepsOwnFocus = true } },
    { "CMatchReportModeData", "CMatchReportPaneWnd", "MatchReport", "12", { .addsSymbolToLists = true } },
    { "CQuickReportModeData", "CQuickReportPaneWnd", "TradeReport", "1", { .hasFontSize = false } },
    { "CEffectModeData", "CEffectPaneWnd", "Performance", "123",
        { .frequencyMenu = PerformanceFrequencyMenu, .addsSymbolToLists = true, .takesDeleteKey = true } },
    { "CWVTradePaneModeData", {}, "WVTrade", "1" },
};

bool IsMode(int mode)
{
    return mode >= 0 && mode < PaneModeCount;
}

}

const PaneTraits& GetPaneTraits(int mode)
{
    // The reference points into the constant table, so it stays valid.
    return Kinds[IsMode(mode) ? mode : ModeUnassigned].traits;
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
    // For a number that is no mode there are no digits, so the body never indexes Kinds with it.
    for (auto digit : IsMode(mode) ? Kinds[mode].wizardPages : "") {
        // "K" with "123456" asks for CWizardPP_K_1 to CWizardPP_K_6.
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
    // IsPaneModeHidden is false for a number that is no mode; the null window class is what rules
    // it out.
    return GetPaneWndClass(mode) && !IsPaneModeHidden(mode);
}
