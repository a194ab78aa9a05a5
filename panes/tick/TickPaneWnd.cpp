/*
 * Runs a pane that shows one symbol through several child windows, with an info bar, a group row
 * and tabs around them. The settings hold what is chosen: symbol, list, layout and child type.
 * Changes are written there first, and the window is then derived from them: ShowSymbol renews the
 * stock key, benchmarks and group row, ShowChildren picks children and tabs, and LayoutChildren
 * measures and places them, each ending in the next. These steps do nothing while the pane is
 * hidden, so Activate runs them again on return. Data notifications pass through the stock key
 * before they reach the title and the children.
 */
#include "panes/tick/TickPaneWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockSource.h"
#include "pages/Doc.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PrintChild.h"
#include "pages/pane/UserAtWork.h"
#include "pages/settings/ListHelpers.h"
#include "panes/tick/chart/ChartChoices.h"
#include "panes/tick/split/SplitPageView.h"
#include "panes/tick/TickModeData.h"
#include "services/Rankings.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ProgramLog.h"
#include "util/Services.h"
#include "util/SysParam.h"

// Dynamic creation builds the pane through its runtime class, so the constructor must stay free of
// arguments. The command ranges in the map below take in each id between their two ends, so the
// order of those ids decides which handler gets them.
IMPLEMENT_DYNCREATE(CTickPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CTickPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_FORCESYMBOL, OnForceSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorSetChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnPaneReload)
ON_MESSAGE(WM_PANE_SHOWTOOL, OnShowTool)
ON_CONTROL(QOTCN_SELCHANGE, TickTabsId, OnTabSelected)
ON_CONTROL(QOTCN_ROTATE, TickTabsId, OnTabRotation)
ON_COMMAND(CmdPaneSettings, OnSettingsCommand)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontSizeCommand)
ON_COMMAND(CmdAddToList, OnAddToList)
ON_COMMAND(CmdAddMenuSymbolToList, OnAddToList)
ON_COMMAND(CmdShowTitle, ToggleShowTitle)
ON_COMMAND(CmdTickChooseSymbol, OnChooseSymbol)
ON_COMMAND_RANGE(CmdReferenceSymbols, CmdTickIndicator, OnChartDialogCommand)
ON_COMMAND_RANGE(CmdTickFirstChild, CmdTickLastChild, OnChildCommand)
ON_COMMAND_RANGE(CmdTickFirstScale, CmdTickLastScale, OnScaleCommand)
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnStepCommand)
ON_UPDATE_COMMAND_UI(CmdShowTitle, OnUpdateCommand)
ON_UPDATE_COMMAND_UI(CmdTickChooseSymbol, OnUpdateCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdReferenceSymbols, CmdTickIndicator, OnUpdateCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdTickFirstChild, CmdTickLastChild, OnUpdateCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdTickFirstScale, CmdTickLastScale, OnUpdateCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnUpdateCommand)
ON_WM_CONTEXTMENU()
ON_WM_KEYDOWN()
ON_WM_KEYUP()
ON_WM_CHAR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

namespace {

// Serves twice: as the font size when there are no system parameters, and as the floor for the
// height of the tab row.
constexpr int LowestTabs = 18;
// The limit itself still passes: 16 ms is not logged, 17 ms is.
constexpr int SlowNotifyMs = 16;

int GetTabFontSize()
{
    auto* parameters = Services().GetSysParam();
    return parameters ? parameters->TabCtrlFontSize : LowestTabs;
}

// The larger of font size and floor, plus the extra the font manager reports. With an extra of 2,
// a font size of 12 gives 18 + 2 = 20 and a size of 22 gives 24. Without a font manager the extra
// stays zero.
int GetTabsHeight()
{
    SIZE extra {};
    if (auto* fonts = Services().GetFontMgr())
        fonts->GetScreenExtra(extra, 1);
    return std::max(GetTabFontSize(), LowestTabs) + extra.cy;
}

}

CTickPaneWnd::CTickPaneWnd()
    : m_children(*this, [this](int type) { return GetChildClass(type); })
    , m_symbolEntry(*this, [this] {
        // Read afresh at each call, so the entry gets the symbol, name rectangle and font of that
        // moment and not those of construction.
        return CTitleSymbolEntry::Title { Settings().GetSymbolID(), m_infoBar.GetNameRect(),
            Settings().GetFontRef(FontText) };
    })
{
}

CTickPaneWnd::~CTickPaneWnd() = default;

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CTickPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the pane's own painting off the areas of its children and tabs, which would otherwise
    // be overdrawn and flicker.
    create.style |= WS_CLIPCHILDREN;
    return CPaneWnd::PreCreateWindow(create);
}

int CTickPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    // The chain stops at the first failure, and -1 makes the framework give up the window. The
    // mode data is tested before the info bar and tabs are made, because the methods of the pane
    // work from its settings.
    bool isCreated = CPaneWnd::OnCreate(create) != -1 && GetTickModeData() && m_infoBar.Create(*this)
        && m_tabCtrl.Create(WS_CHILD | WS_CLIPCHILDREN, CRect(), this, TickTabsId);
    return isCreated ? 0 : -1;
}

void CTickPaneWnd::OnDestroy()
{
    // The pane is marked as closing before anything is taken down. The children go while the stock
    // key is still set, and the base class comes last.
    MarkClosing();
    m_symbolEntry.Hide();
    m_infoBar.OnDestroy();
    m_children.DestroyWindows();
    m_stockKey.Clear();
    CPaneWnd::OnDestroy();
}

void CTickPaneWnd::Initialize()
{
    CPaneWnd::Initialize();
    // Must be set before ShowSymbol, which returns at once for a hidden pane. The list is loaded
    // first as well, since an empty symbol is filled from its first member.
    m_isShown = true;
    ReloadList();
    ApplyLooks();
    ShowSymbol(false);
    UpdateTimers();
    SetPageRuleSymbol();
}

void CTickPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    m_symbolEntry.Hide();
    if (m_stockList)
        m_stockList->SetShown(isShown);
    // The exchange stores the new state and compares it with the old one, so a repeated call ends
    // here. Before initialization the left side decides alone and m_isShown stays as it was.
    if (!IsInitialized() || std::exchange(m_isShown, isShown) == isShown)
        return;
    // Catches up with symbol changes made while hidden, which reached only the settings. The key
    // is thus renewed before the children are activated; on hiding, the children are told first
    // and the key is cleared after them.
    if (isShown)
        ShowSymbol(true);
    m_children.ForEachShown([&](CTickChildWnd& child) { child.ActivateChild(isShown); });
    if (!isShown)
        m_stockKey.Clear();
}

CTickModeData* CTickPaneWnd::GetTickModeData()
{
    // The cast is unchecked and relies on the ModeTick slot holding this type. OnCreate refuses
    // the window when the result is null.
    return static_cast<CTickModeData*>(GetModeData(ModeTick));
}

void CTickPaneWnd::NotifyPageChanged(int level)
{
    MarkDocModified(level, true);
}

void CTickPaneWnd::OnOptionChanged(int option)
{
    m_children.ForEachShown([&](CTickChildWnd& child) { child.OnOptionChanged(option); });
}

void CTickPaneWnd::UpdateTimers()
{
    // Setting a timer whose id is already running replaces it, so this may be called after any
    // change of the settings. Seconds become milliseconds: 5 gives 5000.
    auto runWhile = [this](bool isOn, Timer timer, int seconds) {
        if (isOn)
            SetTimer(timer, static_cast<UINT>(seconds) * 1000, nullptr);
        else
            KillTimer(timer);
    };
    runWhile(Settings().GetRotate(), TabTimer, Settings().GetCycleTime());
    runWhile(Settings().GetSymbolRotate(), SymbolTimer, Settings().GetSymbolCycleTime());
    m_tabCtrl.SetTabRotate(Settings().GetRotate());
}

void CTickPaneWnd::OnTimer(UINT_PTR id)
{
    // A tick that comes at a bad moment is dropped, not saved up; the timer runs on and the next
    // tick tries again. The tests for active page and view apply only if the pane has a page view.
    if (!IsInitialized() || !m_isShown || IsBusy() || (GetPageView() && !(IsInActivePage() && IsInActiveView())))
        return;
    if (id == TabTimer)
        SelectChildType(m_tabCtrl.GetNeighbourType(1));
    else if (id == SymbolTimer && MayRotateSymbol(*this))
        StepSymbol(1, false);
}

// ---- The symbol and its list --------------------------------------------------------------------------------------

bool CTickPaneWnd::SetSymbol(const CString& symbol, bool force)
{
    // A locked pane refuses even its own symbol here unless forced. Unlocked or forced, the symbol
    // already set counts as success, but nothing is reloaded and the page is not marked as
    // changed.
    if (Settings().GetLockSymbol() && !force)
        return false;
    if (symbol.CompareNoCase(Settings().GetSymbolID()) == 0)
        return true;
    Settings().SetActiveSymbol(symbol, TRUE);
    ShowSymbol(true);
    HideFrameInspector();
    NotifyPageChanged(ViewChange);
    return true;
}

// Brings everything in line with the symbol of the settings.
void CTickPaneWnd::ShowSymbol(bool isNew)
{
    if (!IsInitialized() || !m_isShown)
        return;
    auto& settings = Settings();
    // An empty symbol takes the first member of the list, unless the list is fixed; then the pane
    // stays empty.
    if (CString first; settings.GetSymbolID().IsEmpty() && m_stockList && !m_stockList->IsFixed()
        && m_stockList->GetSymbolCodeText(0, first))
        settings.SetActiveSymbol(first, TRUE);
    m_symbolEntry.Hide();
    EndToolModeOfTarget();

    auto& symbol = settings.GetSymbolID();
    // The return value is kept to the end of the method, so it outlives the switch of the children
    // to the new key.
    auto previous = m_stockKey.Change(symbol);
    LoadBenchmarks(isNew);
    // The selection runs for each valid key, but the page counts as changed only if the indicator
    // is on show.
    if (m_stockKey && SelectIndicatorForSymbolType(settings, *m_stockKey) && settings.GetShowInd())
        NotifyPageChanged(ViewChange);
    m_groupRow.BuildGroupInfo(settings.GetShowGroupInfo() ? m_stockKey : nullptr);
    ShowChildren(true);
}

void CTickPaneWnd::LoadBenchmarks(bool takesStoredMarks)
{
    ReadBenchmarks(Settings(), m_stockKey, takesStoredMarks);
}

void CTickPaneWnd::ReloadList()
{
    // A copy, because the list is created from its address and the settings are written again
    // below. The id of the resulting list is stored back and may differ from the one asked for;
    // OnServiceCommand compares the two to see whether the page changed.
    auto id = *Settings().GetListID(TRUE);
    m_stockList = GetSymbolHub() ? GetSymbolHub()->CreateStockList(&id) : nullptr;
    if (!m_stockList)
        return;
    m_stockList->BuildIndex();
    Settings().SetListID(m_stockList->GetListID());
    Settings().ResolveWatchList();
}

void CTickPaneWnd::StepSymbol(int step, bool tellsPage)
{
    int count = m_stockList ? m_stockList->GetCount() : 0;
    if (Settings().GetLockSymbol() || count == 0)
        return;
    int index = -1;
    m_stockList->FindSymbol(Settings().GetSymbolID(), index);
    CString symbol;
    // Wraps at both ends: with 5 members, a step of -1 from index 0 gives (0 - 1 + 5) % 5 = 4, and
    // a step of 1 from index 4 gives 0. A symbol outside the list starts at member 0, whatever the
    // step.
    m_stockList->GetSymbolCodeText(index < 0 ? 0 : (index + step + count) % count, symbol);
    if (symbol.CompareNoCase(Settings().GetSymbolID()) == 0)
        return;
    // Redirecting the page may destroy this pane. The guard is asked after the call, and no member
    // may be touched once it reports the window gone.
    WindowGuard alive(this);
    if (auto* view = GetPageView();
        (view && view->RedirectSymbolPage(symbol, m_stockList->GetListID().ToString())) || !alive)
        return;
    SetSymbol(symbol);
    AnnounceSymbol(tellsPage);
}

// The symbol is the pane's own choice: its tabs, its sync group and the frame follow.
void CTickPaneWnd::AnnounceSymbol(bool tellsPage)
{
    // Each step below can lead to the pane being closed, so the guard is asked again before every
    // further use of it.
    WindowGuard alive(this);
    SetPageRuleSymbol();
    if (auto* cell = alive ? GetPaneFrame() : nullptr; cell && cell->IsMultiSync())
        cell->GetRelay().ApplyActiveSymbolToTabs();
    if (alive)
        RefreshCellTabNames();
    if (alive && tellsPage)
        LinkSymbolToPage(Settings().GetSymbolID(), false, true);
}

void CTickPaneWnd::LinkSymbolToPage(const CString& symbol, bool opens, bool follows)
{
    BroadcastSymbol(CString(symbol), opens, follows); // a copy: it may be a child's, or that of the settings
}

bool CTickPaneWnd::FillOrderFromQuote(CStockKey& quote, int field, bool onlyAsks)
{
    constexpr int UsualForm = -1, FormOfPage = 3;
    auto* frame = GetMainFrame();
    // The cast gives null for a missing view as well as for another kind of page, and both take
    // the usual form.
    auto* page = dynamic_cast<CSplitPageView*>(GetPageView());
    int target = page && page->IsNineGridPage() ? FormOfPage : UsualForm;
    return frame && frame->FillTradePaneFromQuote(&quote, field, onlyAsks, target);
}

LRESULT CTickPaneWnd::OnSetSymbol(WPARAM text, LPARAM)
{
    auto symbol = text ? WithoutList(reinterpret_cast<const char*>(text)) : CString();
    // With an explicit list the symbol is forced past the lock and may be empty. With other lists
    // an empty text is refused and the lock holds. A null pointer counts as empty text.
    bool isDriven = Settings().GetStoredListID().GetType() == ListExplicit; // by a page rule, which may empty it
    return (isDriven || !symbol.IsEmpty()) && SetSymbol(symbol, isDriven);
}

LRESULT CTickPaneWnd::OnForceSymbol(WPARAM text, LPARAM)
{
    // Ignores the lock, but unlike OnSetSymbol it refuses an empty symbol for every kind of list.
    auto symbol = text ? WithoutList(reinterpret_cast<const char*>(text)) : CString();
    return !symbol.IsEmpty() && SetSymbol(symbol, true);
}

LRESULT CTickPaneWnd::OnListChanged(WPARAM address, LPARAM)
{
    HideFrameInspector();
    auto* list = reinterpret_cast<const CListID*>(address);
    if (!list || *list == Settings().GetStoredListID())
        return FALSE;
    // Stored before the reload, because ReloadList takes the id from the settings. The symbol on
    // show is left as it is.
    Settings().SetListID(*list);
    ReloadList();
    NotifyPageChanged(ViewChange);
    return TRUE;
}

// Answers from the stock key and not from the settings, so a hidden pane, whose key has been
// cleared, reports no symbol.
bool CTickPaneWnd::GetSymbolID(CString& symbol)
{
    symbol.Empty();
    if (m_stockKey)
        m_stockKey->GetID(symbol);
    return !symbol.IsEmpty();
}

// An unlocked pane can take on any symbol and so matches each one; a locked pane matches only its
// own, regardless of case.
bool CTickPaneWnd::MatchesSymbol(const CString& symbol)
{
    return !Settings().GetLockSymbol() || symbol.CompareNoCase(Settings().GetSymbolID()) == 0;
}

CString CTickPaneWnd::GetDefaultTitle(bool withSymbol)
{
    auto title = Settings().GetCurLayout() == LayoutSingle ? GetCurrentTabTitle() : GetModeName();
    auto name = Settings().GetSymbolID();
    if (!withSymbol || name.IsEmpty())
        return title;
    // The name found for the symbol replaces its code in the title; if the lookup fails, the code
    // itself is used.
    if (CString known; GetSymbolHub() && GetSymbolHub()->LookUpSymbolGetString(market::FieldName, name, known))
        name = known;
    return name + " " + title;
}

// ---- The children -------------------------------------------------------------------------------------------------

CRuntimeClass* CTickPaneWnd::GetChildClass(int type) const
{
    return FindTickChildClass(type);
}

// Brings tabs, children and their places in line with the settings.
void CTickPaneWnd::ShowChildren(bool isNewSymbol)
{
    if (!IsInitialized() || !m_isShown)
        return;
    auto& settings = Settings();
    // Must be renewed before the type is resolved and the tabs are rebuilt, since both work from
    // it. A type that has no child yet counts as unsupported in this callback.
    m_offered = BuildTypeList(settings, m_stockKey, [this](int type) {
        auto* child = m_children.Get(type);
        return child && child->IsSymbolSupported();
    });
    int layout = settings.GetCurLayout();
    int switched = m_offered.ResolveChildType(settings.GetSubchart(), layout, m_stockKey);
    CTickChildren::Types types {};
    // Places before the switch position have fixed types, numbered from 1. With a switch position
    // of 2 the types become 1, 2 and the switched one, and later places stay zero. Without a stock
    // key the loop does not start and all stay zero.
    for (int position = 0; m_stockKey && position <= GetSwitchPosition(layout); ++position)
        types[position] = position == GetSwitchPosition(layout) ? switched : position + 1;
    m_children.Show(types, isNewSymbol);

    m_tabCtrl.RebuildTabs(m_offered.types);
    // If the chosen type is not available, another may be shown in its place, and then no tab is
    // marked. The layout comes after this, as it asks the tab control whether tabs are needed.
    m_tabCtrl.SelectType(IsChildTypeAvailable() ? switched : ChildNone);
    m_infoBar.SetSymbol(settings, m_stockKey);
    LayoutChildren();
    if (layout == LayoutSingle && m_children.At(0))
        m_children.At(0)->Repaint(); // the same child may have shown, or now show, its notice
}

bool CTickPaneWnd::SelectChildType(int type)
{
    // Ends rotation quietly when there is no other type to go to, and keeps the page from being
    // marked as changed for nothing.
    if (type == ChildNone || type == Settings().GetSubchart())
        return false;
    HideFrameInspector();
    Settings().SetSubchart(type);
    ShowChildren(false);
    NotifyPageChanged(ViewChange);
    RefreshCellTabNames();
    return true;
}

bool CTickPaneWnd::IsChildTypeAvailable()
{
    int chosen = Settings().GetSubchart();
    // Only the single layout without an override can lack the chosen type; there it is available
    // if it resolves to itself.
    return Settings().GetCurLayout() != LayoutSingle || Settings().GetLayoutOverride()
        || m_offered.ResolveChildType(chosen, LayoutSingle, m_stockKey) == chosen;
}

CString CTickPaneWnd::GetCurrentTabTitle()
{
    int type = m_tabCtrl.GetCurType();
    // With no tab marked, the title falls back on the type stored in the settings.
    return GetTickChildTitle(type == ChildNone ? Settings().GetSubchart() : type);
}

void CTickPaneWnd::ScrollChildren(int tickIndex)
{
    m_children.ForEachShown([&](CTickChildWnd& child) {
        if (child.GetChildType() != ChildChart)
            child.OnScroll(tickIndex);
    });
}

// What a child leaves may come back here, and must not go round.
void CTickPaneWnd::ForwardToChildren(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The hidden case is tested first, so it leaves the flag untouched. A nested call finds the
    // flag set and returns, and the outer call alone clears it.
    if (!m_isShown || std::exchange(m_isForwarding, true))
        return;
    WindowGuard alive(this);
    for (int position = 0; alive && position < TickPositionCount; ++position) {
        if (auto* child = m_children.At(position); child && child->GetChildType() != ChildHongKong)
            child->SendMessage(message, wParam, lParam);
    }
    // If a child's handler closed the pane, the object may be gone, so the flag is written only
    // while the window lives.
    if (alive)
        m_isForwarding = false;
}

// ---- Notifications ------------------------------------------------------------------------------------------------

int CTickPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized())
        return 0;
    // Groups and lists are handled before the test for a shown pane, so a hidden pane has a
    // current list when it comes back.
    if (auto* change = notify.AsGroupChange(); change && GetPaneFrame())
        GetPaneFrame()->GetRelay().OnListGroupChanged(change->kind, change->groupId);
    bool isOfGroups = notify.GetGroupKind() || notify.AsGroupChange();
    if (m_stockList
        && (isOfGroups ? !m_stockList->IsFixed() && !m_stockList->IsCurrent() : HasNewMembers(*m_stockList, notify)))
        ReloadList();
    if (!m_isShown)
        return 0;
    auto* change = notify.AsExchSymbolChange();
    bool isRenewed = change && m_stockKey && change->exch == m_stockKey->GetExchID();
    // An exchange change also gives another try to a pane without a key, or to one whose contract
    // has moved.
    bool mayBeFound = (change || notify.GetKind() == RWS_ExchChange)
        && (!m_stockKey || stock_source::HasMoved(m_stockKey->GetSymbolNo()));
    if (isRenewed || mayBeFound) {
        ShowSymbol(false); // its id may name another contract now, or none
        return 1;
    }
    if (!m_stockKey)
        return 0;

    // The key takes in the notification first, because the title and the children read from it
    // afterwards. The benchmark test is reached only if the key itself is not concerned.
    bool concerns
        = m_stockKey->OnRwSDataNotify(notify) || (notify.AsTickListChange() && IsShownBenchmark(notify.GetSymbolID()));
    if (concerns && notify.IsQuote())
        UpdateTitle();
    if (notify.GetInfoTable() == market::InfoGroupQualifiers && Settings().GetShowGroupInfo()) {
        m_groupRow.BuildGroupInfo(m_stockKey);
        LayoutChildren();
    }
    // The children hear of notifications that do not concern the symbol too; the flag tells them
    // which case it is.
    NotifyChildren(notify, concerns);
    return concerns;
}

void CTickPaneWnd::NotifyChildren(const DataNotify& notify, bool concerns)
{
    bool isTimed = AppValues().IsLogPerformance();
    for (int position = 0; position < TickPositionCount; ++position) {
        auto start = isTimed ? GetSteadyTime() : 0;
        if (auto* child = m_children.At(position))
            child->OnRwDataNotify(notify, concerns);
        // The clock counts microseconds, and the division drops the rest: 16999 gives 16 and stays
        // silent, 17000 gives 17 and is logged. With logging off, the clock is not read at all.
        if (int elapsedMs = isTimed ? static_cast<int>((GetSteadyTime() - start) / 1000) : 0;
            elapsedMs > SlowNotifyMs) {
            WriteProgramLog(LogInformation,
                "TickPaneWnd Child(%d) OnRwDataNotify over elapse([%d]millisecs, message=[%d])!", position, elapsedMs,
                static_cast<int>(notify.GetKind()));
        }
    }
}

bool CTickPaneWnd::IsShownBenchmark(const char* symbol)
{
    auto* list
        = Settings().GetShowBenchmark() ? Settings().GetBenchmarkList(Settings().GetBenchmarkListIndex()) : nullptr;
    return list
        && std::ranges::any_of(list->GetCheckedSymbols(), [&](auto& each) { return !each.CompareNoCase(symbol); });
}

// Needs a valid stock key, which the callers check. Only a bar that needs new room costs a full
// layout; otherwise just its fields are repainted, unless the repaint is put off.
void CTickPaneWnd::UpdateTitle()
{
    if (!m_infoBar.UpdateQuote(*m_stockKey))
        return;
    if (m_infoBar.NeedsLayout())
        LayoutChildren();
    else if (!PutOffRepaint())
        InvalidateRect(m_infoBar.GetFieldsRect(), FALSE);
}

LRESULT CTickPaneWnd::OnLoginNotify(WPARAM kind, LPARAM record)
{
    if (IsInitialized() && kind == QOS_LoginAnswer)
        ForwardToChildren(WM_QOS_NOTIFY, kind, record);
    else if (IsInitialized() && kind == QOS_Command && record)
        OnServiceCommand(*reinterpret_cast<const QosCommand*>(record));
    else if (IsInitialized() && m_stockList && ChangesLists(m_stockList->GetListID().GetType(), kind, record)
        && !m_stockList->IsCurrent())
        ReloadList();
    return 0;
}

void CTickPaneWnd::OnServiceCommand(const QosCommand& command)
{
    constexpr int Refreshed = 2, TabFont = 1, PaneTabs = 2;
    // Passes the address of the caller's command. This holds because the children are reached by
    // SendMessage, which returns only after they have handled it; a posted message would outlive
    // the record.
    auto forward = [&] { ForwardToChildren(WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&command)); };
    switch (command.command) {
    case QOSC_SymbolLists:
    case QOSC_UserLists:
    case QOSC_CloudLists:
        // An explicit list is left alone. For others the reload may store a new id, and only then
        // is the page marked as changed.
        if (auto before = Settings().GetStoredListID(); before.GetType() != ListExplicit) {
            ReloadList();
            if (Settings().GetStoredListID() != before)
                NotifyPageChanged(ViewChange);
        }
        return;
    case QOSC_DrawingTools:
        return ForwardToChildren(WM_PANE_TOOLSCHANGED, reinterpret_cast<WPARAM>(command.text), 0);
    case QOSC_State:
        if (std::atoi(command.text) == Refreshed) // the rights may be others now
            ShowChildren(false);
        return forward();
    case QOSC_TabFont:
        if (int kind = std::atoi(command.text); kind == TabFont || kind == PaneTabs) {
            ApplyLooks();
            LayoutChildren();
        }
        return;
    case QOSC_SignalGrids:
    case QOSC_QuoteRows:
        if (m_stockKey)
            UpdateTitle();
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
        return;
    case QOSC_QuoteGrids:
    case QOSC_QuoteGridLines:
    case QOSC_ServerSortReleased:
    case QOSC_AlertParameters:
        return forward();
    }
}

LRESULT CTickPaneWnd::OnPaneReload(WPARAM, LPARAM)
{
    if (!IsInitialized() || !m_stockKey)
        return 0;
    // The key is reloaded first, since the info bar and the children take their data from it.
    m_stockKey.Reload();
    m_infoBar.UpdateQuote(*m_stockKey);
    LayoutChildren();
    m_children.ForEachShown([](CTickChildWnd& child) { child.OnReload(); });
    return 0;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CTickPaneWnd::ApplyLooks()
{
    if (auto* font = Settings().GetFontRef(FontText))
        m_tabCtrl.SetTabFont(font->GetFont(), FALSE);
    m_tabCtrl.SetTabFontSize(GetTabFontSize(), TRUE);
    m_tabCtrl.SetTabBitmap(Settings().GetTabAlignType());
    if (auto* colors = GetColorSetOf(this)) {
        m_tabCtrl.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
        m_groupRow.ApplyColors(*colors);
    }
}

LRESULT CTickPaneWnd::OnColorSetChanged(WPARAM, LPARAM)
{
    if (!IsInitialized())
        return 0;
    ApplyLooks();
    m_children.ForEachWindow([](CTickChildWnd& child) { child.OnColorChange(); });
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->OnColorChanged(*this);
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

void CTickPaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    ApplyLooks();
    LayoutChildren();
    m_children.ForEachShown([](CTickChildWnd& child) { child.OnFontChange(); });
    NotifyPageChanged(ContentChange);
}

void CTickPaneWnd::OnSize(UINT, int width, int height)
{
    // A minimized window reports a size of zero; skipping it keeps the last layout.
    if (width > 0 && height > 0 && IsInitialized())
        LayoutChildren();
}

void CTickPaneWnd::LayoutChildren()
{
    auto& settings = Settings();
    if (!m_isShown || !settings.GetFontRef(FontText))
        return;
    CRect client;
    GetClientRect(client);
    // Has to come before any measuring, because a fitted font changes the line height and the
    // widths below. The children learn of the new font only after they have been moved to their
    // new places.
    bool hasOtherFont = settings.FitFontTo(client.Size());
    if (hasOtherFont)
        ApplyLooks();
    CClientDC dc(this);
    int line = CTickInfoBar::GetLineHeight(dc, settings);
    bool showsTabs = settings.GetShowTab() && m_tabCtrl.IsTabNeeded() && !IsMainFrameDispMode2(this);
    CTickChildWnd ruler; // the sizes depend on symbol and fonts alone
    ruler.SetParentPane(this);
    // A height of zero leaves a part out of the page. The gap is two thirds of the font height in
    // whole numbers: a height of 13 gives 26 / 3 = 8.
    TickWishes wishes {
        .titleHeight = settings.GetShowTitle() ? line : 0,
        .groupsHeight = settings.GetShowGroupInfo() && m_stockKey ? CTickGroupRow::GetGroupRowHeight(line) : 0,
        .tabsHeight = showsTabs ? GetTabsHeight() : 0,
        .areTabsAtTop = settings.GetTabAlignType() == CTickModeData::TabsAtTop,
        .panel = { ruler.GetTimeTextWidth(&dc), ruler.GetPreferredHeight(&dc) },
        .list = { ruler.GetTypeTextWidth(&dc), ruler.GetHeaderHeight(&dc) },
        .gap = 2 * ruler.GetFontHeight(&dc, FontText, false, true) / 3,
    };
    auto places = ArrangeTickPage(settings.GetCurLayout(), client, wishes);

    m_infoBar.Layout(dc, settings, places.title);
    m_groupRow.LayoutGroupRow(dc, *settings.GetFontRef(FontText), places.groups);
    m_tabCtrl.MoveWindow(places.tabs);
    m_tabCtrl.ShowWindow(showsTabs ? SW_SHOW : SW_HIDE);
    for (int position = 0; auto& place : places.children) {
        // The position advances even where there is no child, which keeps places and children in
        // step.
        if (auto* child = m_children.At(position++))
            child->MoveWindow(place);
    }
    if (hasOtherFont)
        m_children.ForEachShown([](CTickChildWnd& child) { child.OnFontChange(); });
    Invalidate(FALSE);
}

void CTickPaneWnd::ShowPutOff()
{
    m_children.ForEachShown([](CTickChildWnd& child) { child.OnPaneShow(); });
    CPaneWnd::ShowPutOff();
}

void CTickPaneWnd::Draw(CDC* dc)
{
    auto* colors = DrawGround(*dc);
    if (!colors)
        return;
    // Before initialization, or without a font, only the ground is drawn.
    if (auto* font = IsInitialized() ? Settings().GetFontRef(FontText) : nullptr) {
        m_infoBar.DrawInfoBar(*dc, Settings(), *colors);
        m_groupRow.DrawGroupRow(*dc, *font, *colors);
    }
}

void CTickPaneWnd::Paint(CDC* dc, int scale)
{
    Draw(dc);
    // The children and the tabs are windows of their own, so Draw does not include them and they
    // are printed one by one on top of the ground.
    m_children.ForEachShown(
        [&](CTickChildWnd& child) { PrintChild(*dc, child, scale, [&] { child.Print(dc, scale); }); });
    PrintChild(*dc, m_tabCtrl, scale, [&] { m_tabCtrl.PrintToDC(dc); });
}
