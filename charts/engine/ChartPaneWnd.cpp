/*
 * Keeps a chart pane, its stock list and its page in step on one symbol. Changes come in as window
 * messages, through OnModeDataChanged or from StepSymbol; each is made on a copy of the settings
 * and handed to TakeSettings, which compares old and new and redoes only what differs. The callers
 * differ in what they tell the page afterwards. The list is made on first use and dropped once it
 * may be out of date, so that the next use makes it again.
 */
#include "charts/engine/ChartPaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "pages/Doc.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/ToolPaneBase.h"
#include "pages/pane/UserAtWork.h"
#include "pages/settings/ListHelpers.h"
#include "pages/settings/ModeData.h"
#include "services/Rankings.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "util/Values.h"

IMPLEMENT_DYNAMIC(CChartPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CChartPaneWnd, CPaneWnd)
ON_WM_DESTROY()
ON_WM_TIMER()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_FORCESYMBOL, OnForceSymbol)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_AFTERLOGIN, OnReload)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR RotationTimer = 3;

CString GetSymbolOf(CModeData& settings)
{
    CString symbol;
    settings.GetActiveSymbol(symbol);
    return symbol;
}

bool HaveSameSymbol(CModeData& one, CModeData& other)
{
    return GetSymbolOf(one).CompareNoCase(GetSymbolOf(other)) == 0;
}

// GetListID gives pointers, so the IDs they point to are compared, not the addresses.
bool HaveSameList(CModeData& one, CModeData& other)
{
    return *one.GetListID(FALSE) == *other.GetListID(FALSE);
}

}

BOOL CChartPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    return CPaneWnd::PreCreateWindow(create);
}

void CChartPaneWnd::OnDestroy()
{
    ReleaseList();
    CPaneWnd::OnDestroy();
}

// Serves both the reload and the after-login message. A pane that isn't initialized yet is left
// alone, as there is nothing to redo.
LRESULT CChartPaneWnd::OnReload(WPARAM, LPARAM)
{
    if (IsInitialized())
        Initialize();
    return 1;
}

// ---- Symbol and list ----------------------------------------------------------------------------------------------

CStockList* CChartPaneWnd::GetListHolder()
{
    // Without settings or a symbol hub this stays null, and a later call tries again.
    if (!m_list && GetSettings() && GetSymbolHub())
        m_list = GetSymbolHub()->CreateStockList(GetSettings()->GetListID(TRUE));
    return m_list.get();
}

void CChartPaneWnd::ReleaseChangedList(const DataNotify& notify)
{
    // A notice about one symbol counts only if it brings new members; one without a symbol goes
    // through the list's own filter.
    if (m_list && (notify.GetSymbolID() ? HasNewMembers(*m_list, notify) : m_list->FilterNotify(notify) != 0))
        ReleaseList();
}

LRESULT CChartPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (m_list && ChangesLists(m_list->GetListID().GetType(), kind, payload) && !m_list->IsCurrent())
        ReleaseList();
    return 0;
}

bool CChartPaneWnd::GetSymbolID(CString& symbol)
{
    return GetSettings() && GetSettings()->GetActiveSymbol(symbol);
}

CString CChartPaneWnd::GetDefaultTitle(bool withSymbol)
{
    auto title = CPaneWnd::GetDefaultTitle(withSymbol);
    CString symbol;
    return withSymbol && GetSymbolID(symbol) ? FormatSymbolTitle(symbol) + " " + title : title;
}

// From a symbol that isn't in the list to its first.
void CChartPaneWnd::StepSymbol(bool isForward, bool follows)
{
    auto* settings = GetSettings();
    auto* list = settings && !settings->GetLockSymbol() ? GetListHolder() : nullptr;
    int count = list ? list->GetCount() : 0, index = -1;
    if (count == 0)
        return;
    list->FindSymbol(GetSymbolOf(*settings), index);
    // Adding count - 1 steps back without going below zero: among 5 symbols, back from 0 gives 4
    // and forward from 4 gives 0.
    index = index < 0 ? 0 : (index + (isForward ? 1 : count - 1)) % count;
    CString next;
    list->GetSymbolCodeText(index, next);
    auto copy = CopySettings();
    copy->SetActiveSymbol(next, TRUE, FALSE);
    // In a list of one symbol the step ends where it began, and nothing needs refreshing.
    if (HaveSameSymbol(*copy, *settings))
        return;
    TakeSettings(*copy);
    // The refresh may destroy this window, so the guard is asked before the pane is used again.
    WindowGuard alive(this);
    if (follows)
        RefreshActiveCell();
    if (alive)
        SetPageRuleSymbol();
}

void CChartPaneWnd::StartRotation()
{
    // Setting a timer whose ID is already running replaces it, so a changed interval needs no
    // KillTimer first.
    if (auto rotation = GetRotation(); rotation.isOn)
        SetTimer(RotationTimer, static_cast<UINT>(rotation.seconds) * 1000);
    else
        KillTimer(RotationTimer);
}

void CChartPaneWnd::OnTimer(UINT_PTR id)
{
    // A tick that comes while the user draws or the pane is out of sight is skipped; the timer
    // runs on and the next tick tries again.
    bool isDrawing = GetChart() && GetChart()->IsToolMode();
    if (id == RotationTimer && m_isShown && !isDrawing && IsInActivePage() && IsInActiveView()
        && MayRotateSymbol(*this))
        RotateSymbol();
}

// ---- Changes of the settings --------------------------------------------------------------------------------------

std::unique_ptr<CModeData> CChartPaneWnd::CopySettings() const
{
    // Made through the runtime class, so the copy has the same derived type as the settings. They
    // must not be null here.
    std::unique_ptr<CModeData> copy(static_cast<CModeData*>(GetSettings()->GetRuntimeClass()->CreateObject()));
    copy->CopyFrom(*GetSettings());
    return copy;
}

// Without a word to the page.
void CChartPaneWnd::TakeSettings(const CModeData& edited)
{
    // CopyFrom overwrites the settings in place, so the old state and rotation have to be taken
    // before it.
    auto old = CopySettings();
    auto oldRotation = GetRotation();
    GetSettings()->CopyFrom(edited);
    if (!IsInitialized())
        return;
    // Dropped before ShowSettings, so that a list fetched from there on is already the new one.
    if (!HaveSameList(*old, *GetSettings()))
        ReleaseList();
    if (oldRotation != GetRotation())
        StartRotation();
    bool hasOtherSymbol = !HaveSameSymbol(*old, *GetSettings());
    ShowSettings(*old, hasOtherSymbol);
    if (hasOtherSymbol)
        RefreshCellTabNames();
}

void CChartPaneWnd::OnModeDataChanged(CModeData* edited)
{
    auto* settings = GetSettings();
    if (!settings || !edited || edited->GetRuntimeClass() != settings->GetRuntimeClass())
        return;
    // Compared before TakeSettings, after which both sides would be equal.
    bool hasOtherSymbol = !HaveSameSymbol(*settings, *edited), hasOtherList = !HaveSameList(*settings, *edited);
    TakeSettings(*edited);
    MarkDocModified(ContentChange);
    WindowGuard alive(this);
    if (hasOtherList) {
        ApplyListToPageID(settings->m_mode, CListID(*settings->GetListID(FALSE)));
        ApplyListToPage();
    }
    if (hasOtherSymbol && alive)
        SetPageRuleSymbol();
}

LRESULT CChartPaneWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    auto* settings = GetSettings();
    if (!symbol || !settings || settings->GetLockSymbol())
        return 0;
    auto copy = CopySettings();
    // Only the part before the first semicolon counts: "ABC;1" is applied as "ABC".
    copy->ApplyParam(CString(reinterpret_cast<const char*>(symbol)).SpanExcluding(";"), TRUE);
    if (!HaveSameSymbol(*copy, *settings) || !HaveSameList(*copy, *settings))
        TakeSettings(*copy);
    return 1;
}

// Unlike OnSetSymbol this ignores the symbol lock, applies the whole parameter, takes the settings
// even if nothing differs and passes the symbol on to the page rule.
LRESULT CChartPaneWnd::OnForceSymbol(WPARAM parameter, LPARAM)
{
    if (!parameter || !GetSettings())
        return 0;
    auto copy = CopySettings();
    copy->ApplyParam(reinterpret_cast<const char*>(parameter), FALSE);
    TakeSettings(*copy);
    SetPageRuleSymbol();
    return 1;
}

// ---- Tools --------------------------------------------------------------------------------------------------------

// Ends the operation in progress, else puts the tool away.
int CChartPaneWnd::CancelTool(int)
{
    auto* chart = GetChart();
    if (!chart || (!chart->IsToolMode() && chart->GetCurrentToolId() == ToolPointer))
        return 0;
    // Read before WM_CANCELMODE, which may end the tool mode and so hide that an operation was
    // running.
    bool isInProgress = chart->IsToolMode();
    chart->SendMessage(WM_CANCELMODE);
    if (!isInProgress) {
        GetMainFrame()->HideInspector(1);
        GetToolMgr()->SelectToolType(ToolPointer);
    }
    chart->Invalidate(FALSE);
    return 1;
}
