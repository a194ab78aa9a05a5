/*
 * Runs a pane that shows the same reports in two controls, a table and a ticker. Both exist from
 * OnCreate on and both get each accepted message; Layout gives the area to one and an empty
 * rectangle to the other, so a change of view needs no new request. LoadData calls Follow, which
 * subscribes when the wanted accounts differ from m_followed, and the reports then arrive in
 * OnTradeMessage. On system pages the accounts are also read from and written to a store that the
 * pages share.
 */
#include "trade/customers/MatchReportPaneWnd.h"

#include "libs/broker/GxObj.h"
#include "libs/controls/FontRef.h"
#include "libs/files/AttrSet.h"
#include "libs/login/QOSProxy.h"
#include "libs/text/Texts.h"
#include "pages/PageData.h"
#include "pages/pane/PaneCommands.h"
#include "platform/win/adapt.h"
#include "services/LoginState.h"
#include "services/MgrMsg.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "trade/customers/CustomerPage.h"
#include "trade/customers/settings/ModePS_MatchReport.h"
#include "ui/grid/GridLook.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/Values.h"

namespace {

// The message map takes CmdFast to CmdSlow and CmdTable to CmdTicker as ranges, and the handlers
// subtract the first id, so the ids within each range must stay consecutive and in order.
enum FillCommand : UINT {
    CmdFast = 9221,
    CmdSlow = 9223,
    CmdShowReportTitle = 9224,
    CmdTable = 9225,
    CmdTicker = 9226,
    MatchReportTableId = 9191,
    TickerId = 9194,
};

constexpr UINT PaneMenu = 9220;

}

IMPLEMENT_DYNCREATE(CMatchReportPaneWnd, CDrawnPaneWnd)

BEGIN_MESSAGE_MAP(CMatchReportPaneWnd, CDrawnPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_WM_MOUSEWHEEL()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_TRADEMSG, OnTradeMessage)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_COMMAND(CmdShowReportTitle, OnToggleTitle)
ON_UPDATE_COMMAND_UI(CmdShowReportTitle, OnUpdateToggleTitle)
ON_COMMAND_RANGE(CmdTable, CmdTicker, OnShowType)
ON_UPDATE_COMMAND_UI_RANGE(CmdTable, CmdTicker, OnUpdateShowType)
ON_COMMAND_RANGE(CmdFast, CmdSlow, OnSpeed)
ON_UPDATE_COMMAND_UI_RANGE(CmdFast, CmdSlow, OnUpdateSpeed)
END_MESSAGE_MAP()

CMatchReportModeData* CMatchReportPaneWnd::GetSettings() const
{
    // Null when the mode data is absent or of another class, so callers have to allow for it.
    return dynamic_cast<CMatchReportModeData*>(GetModeData(ModeMatchReport));
}

bool CMatchReportPaneWnd::IsTicker() const
{
    return GetSettings() && GetSettings()->ShowType == CMatchReportModeData::Ticker;
}

// ---- Life ---------------------------------------------------------------------------------------------------------

int CMatchReportPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CDrawnPaneWnd::OnCreate(create) == -1 || !m_grid.CreateGrid(this, MatchReportTableId)
        || !m_ticker.Create(this, TickerId))
        return -1;
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    // Starts suspended; Layout lets it run once the ticker is the chosen view and the pane is
    // shown.
    m_ticker.Suspend(true);
    m_ticker.SetScrollState(true);
    return 0;
}

void CMatchReportPaneWnd::OnDestroy()
{
    // Ended while the window still exists, before the base class takes the pane down.
    m_subscription.End();
    CDrawnPaneWnd::OnDestroy();
}

void CMatchReportPaneWnd::Initialize()
{
    // Read before the base class initializes, so that whatever it loads already finds the shared
    // accounts.
    ReadSharedAccounts();
    CDrawnPaneWnd::Initialize();
}

void CMatchReportPaneWnd::LoadData()
{
    auto* settings = GetSettings();
    if (!settings)
        return;
    // Does nothing for unchanged accounts, so a pane that is shown again keeps its rows.
    Follow();
    m_ticker.SetStoredSpeed(settings->Speed);
    m_ticker.RemeasureAndRedraw();
    m_grid.UpdateLook();
    Layout();
}

void CMatchReportPaneWnd::ReleaseData()
{
    // Only the ticker stops. The subscription and the rows stay, so LoadData needn't ask again for
    // the same accounts.
    m_ticker.Suspend(true);
}

// ---- The reports --------------------------------------------------------------------------------------------------

void CMatchReportPaneWnd::Follow()
{
    // Dereferenced without a test: each caller has checked the settings first.
    const FollowedAccounts& wanted = *GetSettings();
    // An empty m_followed equals no list of accounts, not even an empty one, so the first call and
    // a call after a reset always go on to subscribe.
    if (m_followed == wanted)
        return;
    m_followed = wanted;
    m_subscription.Follow(wanted);
    ReloadData();
}

void CMatchReportPaneWnd::ReloadData()
{
    // Both views are emptied before the request, so that old reports don't mix with the new
    // answer.
    m_grid.Clear();
    m_ticker.ClearReports();
    m_subscription.Refresh();
}

void CMatchReportPaneWnd::Forget()
{
    // Without this reset, a Follow with the same accounts would return early and the pane would
    // stay empty.
    m_followed.reset();
    m_subscription.End();
    m_grid.Clear();
    m_ticker.ClearReports();
}

LRESULT CMatchReportPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto state = GetToldLoginState(kind, payload);
    if (!state || !IsInitialized() || !GetSettings())
        return 0;
    if (state == StateLoggedOut)
        Forget();
    else if (state == StateLoggedIn || state == StateConnected) {
        // After a login or a new connection the subscription has to be made again even for the
        // same accounts, so m_followed is dropped to get past the comparison in Follow.
        m_followed.reset();
        Follow();
    }
    return 0;
}

LRESULT CMatchReportPaneWnd::OnTradeMessage(WPARAM kind, LPARAM payload)
{
    auto* message = m_subscription.GetMessage(kind, payload);
    if (!message)
        return 0;
    // A reset names a channel and an account. The table loses just their rows, while the ticker is
    // emptied whole.
    if (FillSubscription::IsReset(kind)) {
        m_grid.RemoveItems(message->id, message->key);
        m_ticker.ClearReports();
    } else {
        m_grid.AddMessageLines(*message);
        m_ticker.AddTradeMessages(*message);
    }
    return 1;
}

void CMatchReportPaneWnd::QueryAccount(const CMatchReportShowItem& item)
{
    OpenCustomerPage(*this, item);
}

// ---- The accounts that all delivered pages share ------------------------------------------------------------------

bool CMatchReportPaneWnd::IsOnSystemPage() const
{
    return GetPageSet() && GetPageSet()->System;
}

void CMatchReportPaneWnd::ReadSharedAccounts()
{
    auto* config = Services().GetConfig();
    XmlDocument document;
    // On any page that isn't a system page the pane keeps the accounts of its own settings.
    if (!config || !GetSettings() || !IsOnSystemPage())
        return;
    config->LoadMatchReportXml(document);
    auto set = CXmlAttrSet::Create(document, FALSE);
    GetSettings()->LoadAccounts(CAttrSetHelper(set.get()));
}

void CMatchReportPaneWnd::SaveSharedAccounts() const
{
    auto* config = Services().GetConfig();
    if (!config || !IsOnSystemPage())
        return;
    XmlDocument document;
    document.CreateRoot("Page");
    auto set = CXmlAttrSet::Create(document, TRUE);
    CAttrSetHelper attributes(set.get());
    // Needs settings, which OnModeDataChanged checks before it calls.
    GetSettings()->SaveAccounts(attributes);
    config->SaveMatchReportXml(document);
}

// ---- Settings -----------------------------------------------------------------------------------------------------

std::unique_ptr<CModePropertySheet> CMatchReportPaneWnd::CreateSettingsSheet()
{
    return std::make_unique<CModePS_MatchReport>(this);
}

void CMatchReportPaneWnd::OnSettings()
{
    // Both a login and the feature are needed. The login is looked at first for the message, so a
    // user without either is told to log in.
    if (!QOSIsLogin() || !IsFeatureAvailable(AlertReportFeature)) {
        ShowMessageBoxById(this, QOSIsLogin() ? texts::NotOffered : texts::NeedsLogin);
        return;
    }
    if (GetSettings()) { // another pane may have changed them
        ReadSharedAccounts();
        // Brings the reports in line with the accounts just read, even if the user then cancels
        // the sheet.
        Follow();
    }
    auto sheet = CreateSettingsSheet();
    if (GetSettings() && RunModeSheet(this, *sheet, *GetSettings()))
        OnModeDataChanged(&sheet->GetWorkingCopy());
}

void CMatchReportPaneWnd::OnModeDataChanged(CModeData* edited)
{
    // The base class has to take over the edit first, because SaveSharedAccounts writes the pane's
    // settings and not the edited copy.
    CDrawnPaneWnd::OnModeDataChanged(edited);
    if (GetSettings())
        SaveSharedAccounts();
}

void CMatchReportPaneWnd::Refresh()
{
    if (IsInitialized() && m_isShown)
        LoadData();
    CDrawnPaneWnd::Refresh();
}

int CMatchReportPaneWnd::GetShowTitle() const
{
    return GetSettings() && GetSettings()->ShowTitle;
}

void CMatchReportPaneWnd::SetShowTitle(int isShown)
{
    if (GetSettings())
        GetSettings()->ShowTitle = isShown;
}

void CMatchReportPaneWnd::OnToggleTitle()
{
    SetShowTitle(!GetShowTitle());
    ChangeSettings();
}

void CMatchReportPaneWnd::OnUpdateToggleTitle(CCmdUI* command)
{
    // The title is drawn only above the table, so the command is disabled for the ticker, though
    // the check mark still shows the stored choice.
    command->Enable(GetSettings() && !IsTicker());
    command->SetCheck(GetShowTitle());
}

void CMatchReportPaneWnd::ChangeLook(int CMatchReportModeData::* setting, int value)
{
    auto* settings = GetSettings();
    // std::exchange stores the new value and returns the old one, so choosing the current entry
    // again doesn't reach ChangeSettings.
    if (settings && std::exchange(settings->*setting, value) != value)
        ChangeSettings();
}

void CMatchReportPaneWnd::OnShowType(UINT command)
{
    // CmdTable gives 0 and CmdTicker gives 1, the values of the Type enum.
    ChangeLook(&CMatchReportModeData::ShowType, static_cast<int>(command - CmdTable));
}

void CMatchReportPaneWnd::OnUpdateShowType(CCmdUI* command)
{
    command->Enable(GetSettings() != nullptr);
    // Compares two yes-or-no answers, so exactly one of the two entries is checked. Without
    // settings that is the table.
    command->SetCheck((command->m_nID == CmdTicker) == IsTicker());
}

void CMatchReportPaneWnd::OnSpeed(UINT command)
{
    // Stored speeds count from 1: command 9222 gives 9222 - 9221 + 1 = 2, the medium speed.
    ChangeLook(&CMatchReportModeData::Speed, static_cast<int>(command - CmdFast) + 1);
}

void CMatchReportPaneWnd::OnUpdateSpeed(CCmdUI* command)
{
    command->Enable(IsTicker());
    // IsTicker has to come first: it is false without settings and so guards the dereference.
    command->SetCheck(IsTicker() && GetSettings()->Speed == static_cast<int>(command->m_nID - CmdFast) + 1);
}

// ---- Looks --------------------------------------------------------------------------------------------------------

int CMatchReportPaneWnd::GetTitleHeight() const
{
    auto* font = GetShowTitle() && !IsTicker() ? GetSettings()->GetLargerFontRef(FontText) : nullptr;
    // One and a half times the font height, rounded down: 20 gives 30 and 15 gives 22.
    return font ? font->GetHeight() * 3 / 2 : 0;
}

void CMatchReportPaneWnd::Layout()
{
    CRect client;
    GetClientRect(client);
    if (!GetSettings() || client.IsRectEmpty())
        return;
    // The fonts are fitted before anything is placed, because the title height below is measured
    // from them.
    if (GetSettings()->FitFontToTable(client.Size()))
        m_grid.UpdateLook();
    m_ticker.Suspend(!IsTicker() || !m_isShown);
    PlaceControl(m_ticker, IsTicker() ? client : CRect());
    // A client area 300 high with a title of 30 leaves the grid 270, starting at 30. For the
    // ticker the title height is 0.
    client.top += GetTitleHeight();
    PlaceControl(m_grid, IsTicker() ? CRect() : client);
    Invalidate();
}

void CMatchReportPaneWnd::OnSize(UINT type, int width, int height)
{
    // Sizes that arrive before the pane is initialized are passed over; LoadData lays it out
    // later.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0 && IsInitialized())
        Layout();
}

void CMatchReportPaneWnd::Draw(CDC* dc)
{
    constexpr int TitleMargin = 2;
    auto* colors = DrawGround(*dc);
    if (!colors)
        return;
    CRect client;
    GetClientRect(client);
    // A height of 0 stands for the ticker, a hidden title, and absent settings or font alike, so
    // the settings are dereferenced only when they exist.
    if (int height = GetTitleHeight())
        DrawGridLabel(dc, GetSettings()->GetLargerFontRef(FontText)->GetFont(), colors->GetColor(ColorPlain),
            GetString(texts::AlertReports), { TitleMargin, 0, client.right, height });
}

void CMatchReportPaneWnd::Paint(CDC* dc, int)
{
    // The grid and the ticker are child windows, so without PRF_CHILDREN they would be left out of
    // the picture.
    Print(dc, PRF_CLIENT | PRF_CHILDREN);
}

LRESULT CMatchReportPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    m_grid.UpdateLook();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

void CMatchReportPaneWnd::OnOptionChanged(int isLive)
{
    // Going live again resumes the ticker only if it is the chosen view and the pane is shown.
    m_ticker.Suspend(!isLive || !IsTicker() || !m_isShown);
}

void CMatchReportPaneWnd::OnSplitterTracking(bool isTracking)
{
    m_ticker.SetHold(isTracking);
    CDrawnPaneWnd::OnSplitterTracking(isTracking);
}

// ---- The user -----------------------------------------------------------------------------------------------------

UINT CMatchReportPaneWnd::GetMenuId() const
{
    return PaneMenu;
}

void CMatchReportPaneWnd::OnKeyDown(UINT key, UINT, UINT)
{
    // For the ticker, or a key that the grid doesn't use, Default hands the original message to
    // the standard window procedure.
    if (IsTicker() || !m_grid.HandleKey(key))
        Default();
}

BOOL CMatchReportPaneWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // One page for each message, whatever the size of delta; only its sign counts.
    m_grid.Scroll(delta > 0 ? SB_PAGEUP : SB_PAGEDOWN);
    return TRUE;
}

void CMatchReportPaneWnd::OnContextMenu(CWnd* window, CPoint point)
{
    WindowGuard alive(this);
    // SetHold returns the former state. Putting that back, instead of false, keeps a hold that was
    // already on before the menu opened.
    auto wasHeld = m_ticker.SetHold(true);
    CDrawnPaneWnd::OnContextMenu(window, point);
    // A menu command can destroy the pane, so the ticker is touched only if the window still
    // exists.
    if (alive)
        m_ticker.SetHold(wasHeld);
}
