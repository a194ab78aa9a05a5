/*
 * Switches the program between its main frames, the mini window and being hidden. Hot keys, menu
 * commands and requests to change the state end in SetDisplayState, which checks whether the
 * change is allowed, puts the old state away and then brings up the next. The mini window is
 * created on entering its state and released on leaving it, while the floating chart stays alive,
 * hidden, for the next time. m_before keeps the state that was left, so that the hiding key can
 * lead back to it.
 */
#include "host/mini/MiniMode.h"

#include "libs/alerts/AlertMgr.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeMessages.h"
#include "libs/program/Common.h"
#include "libs/program/FqHook.h"
#include "libs/program/Unasked.h"
#include "platform/backend/wayland.h"
#include "platform/file/path.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "services/LoginState.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/FrameCommands.h"
#include "shell/FrameFeature.h"
#include "shell/IFeatureFrame.h"
#include "shell/Messages.h"
#include "shell/ReportTray.h"
#include "util/Config.h"
#include "util/Services.h"

REGISTER_FEATURE(CMiniMode)

BEGIN_MESSAGE_MAP(CMiniMode, CFrameMgrFeature)
ON_MESSAGE(WM_FQHOOK_KEY, OnHotkey)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_COMMAND_RANGE(MiniMode, HiddenMode, OnCommand)
ON_UPDATE_COMMAND_UI_RANGE(MiniMode, HiddenMode, OnUpdateCommand)
END_MESSAGE_MAP()

namespace {

constexpr UINT TitleText = 0xE000;
constexpr const char* SettingsName = "\\minimode.xml";

CString GetSettingsFile()
{
    return Services().GetConfig()->GetUserDataFolder() + SettingsName;
}

// As the mini window's module wants it.
CString GetPathBelowProgram()
{
    // The cut goes by length alone, so the user data folder has to lie below the program folder.
    return GetSettingsFile().Mid(GetProgramFolder().GetLength());
}

mInitParameter MakeParameter(CWnd* owner, IMainFrame* frame, CHotkeySetting* hotkeys)
{
    return { .owner = owner->GetSafeHwnd(),
        .mainWindow = frame->GetWnd()->GetSafeHwnd(),
        .title = GetString(TitleText),
        .settingsFile = GetSettingsFile(),
        .symbolLists = GetSymbolLists(),
        .hotkeys = hotkeys };
}

// What the mini window asks of the main frame that it belongs to.
class CMiniRequests : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

private:
    LRESULT OnFrameRequest(WPARAM request, LPARAM parameter);
    DECLARE_MESSAGE_MAP()
};

}

// ---- Hot keys -----------------------------------------------------------------------------------------------------

CMiniMode::CMiniMode(IFeatureFrameMgr& manager)
    : CFrameMgrFeature(manager)
    , m_keys { { { VK_F1 }, { VK_F2 } } }
{
}

bool CMiniMode::Init()
{
    FqSetWindow(*ManagerWnd());
    FqStart();
    ReloadHotkeys();
    return true;
}

void CMiniMode::ReloadHotkeys()
{
    // The copy takes in the new settings, while m_keys still tells which keys are grabbed now.
    auto keys = m_keys;
    for (int kind : { MiniModeKey, HiddenModeKey })
        ::GetHotkey(keys[kind].virtualKey, kind, GetPathBelowProgram());
    // One that stays is never let go: another program could take it while this one is hidden.
    for (auto& key : m_keys) {
        // With F1 and F2 grabbed and F2 and F3 wanted, only F1 is let go.
        if (key.isGrabbed && std::ranges::find(keys, key.virtualKey, &Hotkey::virtualKey) == keys.end())
            FqRemoveKey(key.virtualKey);
    }
    // The flags in the copy belong to the old keys, so the loop below sets each of them anew, also
    // for a key that stays.
    m_keys = keys;
    for (auto& key : m_keys)
        key.isGrabbed = FqAddKey(key.virtualKey);
}

int CMiniMode::GetHotkey(int kind) const
{
    // None arrives there once all windows are hidden.
    if (kind < 0 || kind >= std::ssize(m_keys) || (kind == HiddenModeKey && IsWaylandDesktop()))
        return 0;
    auto& key = m_keys[kind];
    // 0 means that no key works for this kind, and the checks before hiding rely on it.
    return key.isGrabbed ? key.virtualKey : 0;
}

bool CMiniMode::SetHotkey(int kind, int virtualKey)
{
    bool isKnown = kind == MiniModeKey || kind == HiddenModeKey;
    bool isTaken = std::ranges::any_of(m_keys, [&](auto& key) { return key.virtualKey == virtualKey; });
    // The new key is grabbed before the old one is let go, so a refusal leaves the old one
    // working. A key that is in m_keys already is not grabbed again: asking for F1 is true for the
    // kind that holds it and false for the other.
    if (isKnown && (isTaken || !FqAddKey(virtualKey)))
        return GetHotkey(kind) == virtualKey;
    if (isKnown) {
        auto& key = m_keys[kind];
        if (key.isGrabbed)
            FqRemoveKey(key.virtualKey);
        key = { virtualKey, true };
    }
    ::SetHotkey(kind, virtualKey, GetPathBelowProgram());
    // Another kind has its key written to the settings, but nothing is grabbed for it, so the
    // answer is false.
    return isKnown;
}

LRESULT CMiniMode::OnHotkey(WPARAM virtualKey, LPARAM)
{
    for (auto kind : { MiniModeKey, HiddenModeKey }) {
        // GetHotkey is asked instead of m_keys, so a kind that can't work on this desktop doesn't
        // react.
        if (GetHotkey(kind) != static_cast<int>(virtualKey))
            continue;
        // Without a value the key does nothing in this state, as the mini window's key does while
        // the program is hidden.
        auto next = GetStateAfterKey(kind, m_state, m_before);
        // Only this key takes the way that also fetches a minimised frame; the hiding key just
        // goes back to the state before.
        if (kind == MiniModeKey && next == DisplayState::Normal)
            ReturnToNormal();
        else if (next)
            SetDisplayState(*next);
        break;
    }
    return 0;
}

void CMiniMode::OnCommand(UINT id)
{
    SetDisplayState(id == HiddenMode ? DisplayState::Hidden : DisplayState::Mini);
}

void CMiniMode::OnUpdateCommand(CCmdUI* command)
{
    command->Enable(CanLeaveNormal(command->m_nID == HiddenMode ? DisplayState::Hidden : DisplayState::Mini));
}

// ---- States -------------------------------------------------------------------------------------------------------

bool CMiniMode::CanLeaveNormal(DisplayState next) const
{
    auto* quotes = GetMgrRw();
    // Without a quote manager the program counts as logged out and stays in the normal state.
    int state = quotes ? quotes->GetConnState() : StateLoggedOut;
    return (state == StateLoggedIn || state == StateConnected) && Manager().GetMainFrameCount() > 0
        && (next != DisplayState::Hidden || GetHotkey(HiddenModeKey));
}

// The way back is always open, also while there is no connection.
void CMiniMode::SetDisplayState(DisplayState next, const CWnd* front)
{
    // The key is checked here as well, because CanLeaveNormal is asked only on leaving Normal, and
    // Mini can go to Hidden too.
    if (next == m_state || (next == DisplayState::Hidden && !GetHotkey(HiddenModeKey))
        || (m_state == DisplayState::Normal && !CanLeaveNormal(next)))
        return;
    // From Mini to Hidden, m_before becomes Mini, and the hiding key leads back there. The state
    // changes before the steps below, so whatever they call sees the new one.
    m_before = std::exchange(m_state, next);
    HideNotices(next == DisplayState::Hidden);
    // Between Mini and Hidden the main frames are out of sight already.
    if (m_before == DisplayState::Normal)
        HideProgram();
    if (auto* tray = FindFrameMgrFeature<ITrayIcons>())
        tray->ShowTrayIcons(next != DisplayState::Hidden);
    ShowMiniWindow(next == DisplayState::Mini);
    if (next == DisplayState::Hidden)
        qoShowTopWindow(FALSE); // what was opened beside the mini window
    else if (next == DisplayState::Normal)
        ShowProgram(front);
    // What has waited goes on waiting until a state in which it can be seen.
    if (next == DisplayState::Hidden)
        return;
    RevealWaiting();
    if (auto* notices = Manager().GetFeatures().Find<IReportNoticesFeature>())
        notices->ShowMissedReports();
}

// Whoever asks for the program sees it, though he had minimised it before.
void CMiniMode::ReturnToNormal(CWnd* front)
{
    auto* frame = Manager().GetActiveMainFrame();
    auto isMinimised = [](auto* one) { return one->GetWnd()->IsIconic(); };
    // A front window named by the caller wins. The check for a frame is needed too, since all_of
    // is also true for an empty list.
    if (!front && frame && std::ranges::all_of(GetFeatureFrames(), isMinimised))
        front = frame->GetWnd();
    SetDisplayState(DisplayState::Normal, front);
}

void CMiniMode::HideProgram()
{
    if (auto* notices = Manager().GetFeatures().Find<IReportNoticesFeature>())
        notices->HideReportNotices();
    if (auto* alerts = GetMgrAlert())
        alerts->SetShowAletMsg(FALSE);
    for (auto* frame : GetFeatureFrames()) {
        frame->CloseActivePageDialog();
        frame->SetFrameActive(false);
    }
    qoShowTopWindow(FALSE);
}

// Takes back what HideProgram did to alerts, frames and top windows. The reports are left to
// SetDisplayState, which shows them in Mini too.
void CMiniMode::ShowProgram(const CWnd* front)
{
    if (auto* alerts = GetMgrAlert())
        alerts->SetShowAletMsg(TRUE);
    for (auto* frame : GetFeatureFrames())
        frame->SetFrameActive(true);
    qoShowTopWindow(TRUE, front);
    GetTradeHub()->SendMessage(WM_TRADE_REQUERY);
}

void CMiniMode::OnLoginState(int state)
{
    if (state == StateLoggedOut)
        ReturnToNormal(); // where the user logs in again
}

// ---- The mini window ----------------------------------------------------------------------------------------------

void CMiniMode::ShowMiniWindow(bool isShown)
{
    if (isShown) {
        auto* frame = Manager().GetMainFrame(0);
        // A second call keeps the window that exists, so the hub gets it only once.
        if (!m_miniWindow && frame) {
            auto parameter = MakeParameter(ManagerWnd(), frame, this);
            m_miniWindow = mCreateMiniWV(&parameter);
            if (m_miniWindow)
                GetSymbolHub()->AddNotifyWnd(m_miniWindow->GetWindow());
        }
        if (m_miniWindow)
            m_miniWindow->Show(TRUE);
        return;
    }
    if (m_chart.GetSafeHwnd())
        m_chart.ShowWindow(SW_HIDE);
    // The chart outlives the mini window, so it must drop its pointer before the release below.
    m_chart.SetMiniWindow(nullptr);
    if (!m_miniWindow)
        return;
    // The hub needs the window's handle, so this comes before the release.
    GetSymbolHub()->RemoveNotifyWnd(m_miniWindow->GetWindow());
    // The member is null before Release runs, so nothing called from there finds the old pointer.
    std::exchange(m_miniWindow, nullptr)->Release();
}

void CMiniMode::OnMainFrameGone(IMainFrame&)
{
    auto* frame = Manager().GetMainFrame(0);
    // The mini window is attached anew only if its own main window has gone and another frame is
    // left. Any other frame may close without a change.
    if (!m_miniWindow || !frame || ::IsWindow(m_miniWindow->GetMainWindow()))
        return;
    auto parameter = MakeParameter(ManagerWnd(), frame, this);
    m_miniWindow->Attach(&parameter);
}

void CMiniMode::DestroyWindows()
{
    // The keys stop first, so that none can change the state while the windows go.
    FqStop();
    ShowMiniWindow(false);
    if (m_chart.GetSafeHwnd())
        m_chart.DestroyWindow();
}

LRESULT CMiniMode::OnColorsChanged(WPARAM, LPARAM)
{
    if (m_chart.GetSafeHwnd()) {
        m_chart.SendMessageToDescendants(WM_PANE_COLORSCHANGED);
        m_chart.Invalidate(FALSE);
    }
    return 0;
}

bool CMiniMode::OnMiniChartRequest(const MiniChartRequest& request)
{
    using enum MiniChartRequest::Kind;
    if (!m_miniWindow)
        return false;
    // The first Show creates the chart. Until then the other kinds have nothing to act on and
    // count as done; only a Show whose window can't be created is refused.
    if (!m_chart.GetSafeHwnd() && (request.kind != Show || !m_chart.Create(ManagerWnd())))
        return request.kind != Show;
    // Leaving the mini state has cleared this pointer, and the chart may now meet a new mini
    // window.
    m_chart.SetMiniWindow(m_miniWindow);
    if (request.kind == Show) {
        // The symbol comes before the showing, so the chart doesn't appear with the one it had
        // last.
        m_chart.SetSymbol(request.symbol);
        m_chart.ShowBeside(request.anchor, static_cast<MiniChartSide>(request.side));
    } else if (request.kind == Hide) {
        m_chart.ShowWindow(SW_HIDE);
    }
    // The limit is taken from each kind of request, so one that neither shows nor hides can still
    // change it.
    m_chart.SetFadeLimit(request.fadeLimit);
    return true;
}

// ---- Requests -----------------------------------------------------------------------------------------------------

REGISTER_FEATURE(CMiniRequests)

BEGIN_MESSAGE_MAP(CMiniRequests, CFrameFeature)
ON_MESSAGE(WM_FRAME_REQUEST, OnFrameRequest)
END_MESSAGE_MAP()

LRESULT CMiniRequests::OnFrameRequest(WPARAM request, LPARAM parameter)
{
    auto* mode = FindFrameMgrFeature<CMiniMode>();
    switch (mode ? request : 0) {
    case MiniHideAll:
        mode->SetDisplayState(DisplayState::Hidden);
        return 1;
    case MiniToNormal:
        mode->ReturnToNormal();
        return 1;
    case MiniChart:
        // The request stays the caller's and is read only during this message; null is answered
        // with 0.
        return parameter && mode->OnMiniChartRequest(*reinterpret_cast<const MiniChartRequest*>(parameter));
    case MiniChartReload:
        // A chart that has not been created has nothing to reload, which still counts as done.
        if (auto& chart = mode->GetMiniChartWindow(); chart.GetSafeHwnd())
            chart.SendMessage(WM_PANE_RELOAD);
        return 1;
    default:
        return 0;
    }
}
