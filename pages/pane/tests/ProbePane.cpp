/*
 * Supplies the pane and settings classes that the table of kinds creates by name, all built on one
 * probe. Symbol and list messages update the probe's settings, are logged in events and are
 * announced to the page again, but only if the value changed. Nearly every message still goes on
 * to CPaneWnd, so the real pane logic runs underneath.
 */
#include "pages/pane/tests/ProbePane.h"

#include "libs/files/AttrSet.h"
#include "pages/pane/PaneCommands.h"
#include "shell/Messages.h"

// The table of kinds finds them by these names.
struct CTickModeData : ProbeModeData {
    DECLARE_DYNCREATE(CTickModeData)
    CTickModeData() { m_mode = ModeTick; }
};
struct CKChartModeData : ProbeModeData {
    DECLARE_DYNCREATE(CKChartModeData)
    CKChartModeData() { m_mode = ModeKChart; }
};
struct CTickPaneWnd : ProbePane {
    DECLARE_DYNCREATE(CTickPaneWnd)
};
struct CKChartPaneWnd : ProbePane {
    DECLARE_DYNCREATE(CKChartPaneWnd)
};
// The base named here is CModeData, since ProbeModeData declares no runtime class of its own; the
// same holds for ProbePane below. Runtime class checks therefore cannot find the probes, but
// dynamic_cast can.
IMPLEMENT_DYNCREATE(CTickModeData, CModeData)
IMPLEMENT_DYNCREATE(CKChartModeData, CModeData)
IMPLEMENT_DYNCREATE(CTickPaneWnd, CPaneWnd)
IMPLEMENT_DYNCREATE(CKChartPaneWnd, CPaneWnd)

int ProbeModeData::Load(IAttrSet* set, int)
{
    auto element = set->GetNode();
    symbol = element.GetAttribute("SymbolID");
    isLocked = element.GetAttributeInt("Lock");
    // A missing List counts as success and leaves the list as it was; only a List that cannot be
    // read makes this 0.
    return !element.HasAttribute("List") || list.FromString(element.GetAttribute("List"));
}

int ProbeModeData::Save(IAttrSet* set, int)
{
    auto element = set->GetNode();
    element.SetAttribute("SymbolID", symbol);
    // The default list and an unlocked state are not written, and attributes already on the
    // element are not removed.
    if (list.GetType() != ListDefault)
        element.SetAttribute("List", list.ToString());
    if (isLocked)
        element.SetAttribute("Lock", 1);
    return 1;
}

void ProbePane::Initialize()
{
    CPaneWnd::Initialize();
    events += "init ";
}

CString ProbePane::GetDefaultTitle(bool withSymbol)
{
    return withSymbol && !Settings().symbol.IsEmpty() ? Settings().symbol : CPaneWnd::GetDefaultTitle(withSymbol);
}

LRESULT ProbePane::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Returning -1 from WM_CREATE makes Windows give up creating the window. The flag is static,
    // so it affects every probe until it is reset.
    if (message == WM_CREATE && failsToCreate)
        return -1;
    if (message == WM_PANE_SETSYMBOL) {
        // Drops the list part: "2330.TW|1,mine" becomes "2330.TW".
        auto symbol = CString(reinterpret_cast<const char*>(wParam)).SpanExcluding("|");
        // The lock is tested first, so a locked pane keeps its symbol. The exchange stores the new
        // symbol and compares the old one, which ends the round when an announced symbol comes
        // back.
        if (!Settings().isLocked && std::exchange(Settings().symbol, symbol) != symbol) {
            events += symbol + " ";
            SetPageRuleSymbol();
            RefreshActiveCell();
        }
    } else if (message == WM_PANE_LISTCHANGED) {
        auto list = *reinterpret_cast<const CListID*>(wParam);
        if (std::exchange(Settings().list, list) != list) {
            events += list.ToString() + " ";
            ApplyListToPage();
            RefreshActiveCell();
        }
    }
    if (message == WM_PANE_SETSYMBOLALL)
        events += CString("all:") + reinterpret_cast<const char*>(wParam) + " ";
    return CPaneWnd::WindowProc(message, wParam, lParam);
}

BOOL ProbePane::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    if (code != CN_COMMAND || (id != CmdPaneSettings && id != CmdFontLarger && id != CmdReferenceSymbols))
        return CPaneWnd::OnCmdMsg(id, code, extra, handlerInfo);
    // With handlerInfo set, the caller only asks whether a handler exists, as DoUpdate does. The
    // answer is TRUE, but nothing ran, so nothing is logged.
    if (!handlerInfo)
        events.AppendFormat("command:%d ", id);
    return TRUE;
}
