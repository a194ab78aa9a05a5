#include "app/frame/StatusBar.h"

#include "libs/quotes/RwObj.h"
#include "libs/text/StrUtil.h"
#include "libs/text/Texts.h"
#include "platform/doc/frame.h"
#include "platform/text/time.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/menu.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/MgrMsg.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"

IMPLEMENT_DYNCREATE(CZoltFlatTabCtrl, CXTPTabControl)
IMPLEMENT_DYNCREATE(CQOStatusBar, CXTPStatusBar)

namespace {

constexpr UINT TabsTip = 43770;
constexpr UINT NotOfferedText = 61678;
constexpr UINT QuoteTabText = 37373;
constexpr UINT FirstWealthText = 47601;
constexpr int FirstWealthTab = 6, LastWealthTab = 8;
constexpr int TradeTab = 5;

constexpr UINT LoginCaption = 38248;
constexpr UINT ConnectionCaption = 38249;
constexpr UINT ReportCaption = 38250;
constexpr UINT LoggedInTip = 43781;
constexpr UINT LoggedOutTip = 43782;
constexpr UINT ConnectedTip = 43778;
constexpr UINT DisconnectedTip = 43779;
constexpr UINT ConnectingTip = 43780;
constexpr UINT NotConnectedText = 37377;
constexpr UINT IdleText = 57345;

constexpr int IconSize = 16;
constexpr UINT ConnectedIcon = 7025;
constexpr UINT PartlyConnectedIcon = 7026;
constexpr UINT DisconnectedIcon = 7027;
constexpr UINT FirstAnimationIcon = 159;
constexpr int AnimationFrames = 4;
constexpr UINT ContextMenu = 7015;

constexpr UINT_PTR SecondTimer = 1;
constexpr UINT_PTR AnimationTimer = 2;
constexpr UINT AnimationMs = 200;
constexpr UINT_PTR NoticeTimer = 1;
constexpr UINT NoticeShownMs = 10'000;
constexpr int LongestCaptionBytes = 16;

long long Now()
{
    return CTime::GetCurrentTime().GetTime();
}

}

// ---- Tabs ---------------------------------------------------------------------------------------------------------

CZoltFlatTabCtrl::CZoltFlatTabCtrl()
{
    GetPaintManager()->SetAppearance(3);
    SetNavigateButtons(0);
}

void CZoltFlatTabCtrl::InsertTab(int index, const char* caption, Item_Property property)
{
    index = std::clamp(index, 0, GetItemCount());
    m_properties.insert(m_properties.begin() + index, property);
    InsertItem(index, caption);
    GetItem(index)->SetTooltip(GetString(TabsTip));
}

void CZoltFlatTabCtrl::DeleteItem(int index)
{
    if (!GetProperty(index))
        return;
    m_properties.erase(m_properties.begin() + index);
    CXTPTabControl::DeleteItem(index);
}

const CZoltFlatTabCtrl::Item_Property* CZoltFlatTabCtrl::GetProperty(int index) const
{
    return index >= 0 && index < std::ssize(m_properties) ? &m_properties[index] : nullptr;
}

int CZoltFlatTabCtrl::FindTab(int id) const
{
    auto found = std::ranges::find(m_properties, id, &Item_Property::id);
    return found == m_properties.end() ? -1 : static_cast<int>(found - m_properties.begin());
}

BOOL CZoltFlatTabCtrl::OnBeforeItemClick(CXTPTabManagerItem* item)
{
    auto* property = GetProperty(item->GetIndex());
    if (!property || property->kind != WorkNone)
        return FALSE;
    ShowMessageBox(this, GetString(NotOfferedText));
    return TRUE;
}

BEGIN_MESSAGE_MAP(CQOStatusBar, CXTPStatusBar)
ON_WM_TIMER()
ON_WM_SIZE()
ON_MESSAGE(WM_SETTEXT, OnSetText)
ON_MESSAGE(CTextMarquee2::WM_NOTICEOVER, OnNoticeOver)
ON_WM_DESTROY()
ON_WM_RBUTTONDOWN()
ON_NOTIFY(TCN_SELCHANGE, TabsPane, OnTabSelected)
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
END_MESSAGE_MAP()

BOOL CQOStatusBar::CreateBar(CWnd* parent, int quoteTabs, DWORD style, UINT id)
{
    constexpr UINT Panes[] = { TabsPane, 0, LoginPane, ConnectionPane, ClockPane };
    if (!Create(parent, style | WS_CLIPCHILDREN, id) || !SetIndicators(Panes, static_cast<int>(std::size(Panes))))
        return FALSE;
    ModifyStyleEx(0, WS_EX_KEEPSCLEAR);
    if (!m_tabs.Create(WS_CHILD | WS_VISIBLE, CRect(), this, TabsPane))
        return FALSE;
    m_tabs.EnableToolTips();
    auto quotes = GetString(QuoteTabText);
    if (quoteTabs < 2)
        m_tabs.InsertTab(0, quotes, { 0, WorkQuotes });
    for (int i = 0; quoteTabs >= 2 && i < quoteTabs; ++i)
        m_tabs.InsertTab(i, CString(FormatText(" %s %d ", quotes, i + 1)), { i, WorkQuotes });
    m_tabs.InsertTab(m_tabs.GetItemCount(), GetString(texts::TradeReports), { TradeTab, WorkTrade });
    m_tabs.SetCurSel(0);
    auto* tabs = FindPane(TabsPane);
    tabs->SetText("");
    tabs->SetStyle(SBPS_NOBORDERS);
    tabs->SetMargins({});
    AddControl(&m_tabs, TabsPane);
    FitTabs();

    FindPane(0)->SetStyle(SBPS_STRETCH | SBPS_NOBORDERS);
    AddIndicatorPane(FindPane(LoginPane), LoginCaption);
    AddIndicatorPane(FindPane(ConnectionPane), ConnectionCaption);
    FindPane(LoginPane)->SetTooltip(GetString(LoggedOutTip));
    FindPane(ConnectionPane)->SetTooltip(GetString(DisconnectedTip));
    if (IsTradeLoginMode())
        AddReportConnectionPane();
    auto* clock = FindPane(ClockPane);
    clock->SetText("");
    clock->SetWidth(GetTextWidth(" 88:88:88 "));
    if (!m_notice.Create(nullptr, "", WS_CHILD, CRect(), this, 0))
        return FALSE;
    SetTimer(SecondTimer, 1000);
    return TRUE;
}

int CQOStatusBar::GetTextWidth(const char* text) const
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetPaintManager()->GetRegularFont());
    return dc.GetTextExtent(text).cx;
}

void CQOStatusBar::FitTabs()
{
    auto* pane = FindPane(TabsPane);
    if (!pane)
        return;
    CClientDC dc(nullptr);
    int width = m_tabs.GetPaintManager()->GetHeaderMargin().left + m_tabs.GetPaintManager()->GetHeaderMargin().right;
    for (int i = 0; i < m_tabs.GetItemCount(); ++i) {
        if (m_tabs.GetItem(i)->IsVisible())
            width += m_tabs.GetPaintManager()->GetTabLength(&dc, &m_tabs, m_tabs.GetItem(i)) + 1;
    }
    pane->SetWidth(width);
}

int CQOStatusBar::GetItemState(int tabId) const
{
    auto* property = m_tabs.GetProperty(m_tabs.FindTab(tabId));
    return property ? property->kind : WorkNone;
}

int CQOStatusBar::GetTabId(int index) const
{
    auto* property = m_tabs.GetProperty(index);
    return property ? property->id : -1;
}

void CQOStatusBar::SelectTabIndex(int index)
{
    if (m_tabs.GetProperty(index))
        m_tabs.SetCurSel(index);
}

void CQOStatusBar::SelectTabById(int tabId)
{
    if (tabId != GetCurrentTabId())
        SelectTabIndex(m_tabs.FindTab(tabId));
}

// Several may show the same page.
CString CQOStatusBar::MakeUniqueCaption(int index, const CString& name) const
{
    auto isTaken = [&](const CString& text) {
        for (int other = 0; other < m_tabs.GetItemCount(); ++other) {
            if (other != index && m_tabs.GetItem(other)->GetCaption() == text)
                return true;
        }
        return false;
    };
    auto caption = name;
    for (int number = 2; isTaken(caption); ++number)
        caption.Format("%s (%d)", name, number);
    return caption;
}

BOOL CQOStatusBar::SetQuoteTabCaption(int index, const CString& caption)
{
    auto* item = m_tabs.GetItem(index);
    if (!item)
        return FALSE;
    auto name = CStrUtil::GetShortText(caption, LongestCaptionBytes);
    item->SetCaption(MakeUniqueCaption(index, name));
    item->SetTooltip(name == caption ? GetString(TabsTip) : caption);
    FitTabs();
    return TRUE;
}

void CQOStatusBar::SelectQuoteTab()
{
    if (GetItemState(GetCurrentTabId()) != WorkQuotes)
        m_tabs.SetCurSel(0);
}

BOOL CQOStatusBar::AddReportTab(int salesMode)
{
    bool isThere = GetItemState(ReportTab) == WorkReports;
    if (!salesMode) {
        if (isThere)
            RemoveTab(ReportTab);
        return FALSE;
    }
    if (isThere)
        return FALSE;
    m_tabs.InsertTab(ReportTab, GetString(texts::ReportTab), { ReportTab, WorkReports });
    SelectQuoteTab();
    FitTabs();
    return TRUE;
}

BOOL CQOStatusBar::AddWealthTab(int tabId)
{
    if (tabId < FirstWealthTab || tabId > LastWealthTab || GetItemState(tabId) >= WorkWealth)
        return FALSE;
    int offset = tabId - FirstWealthTab;
    m_tabs.InsertTab(
        m_tabs.GetItemCount(), GetString(FirstWealthText + static_cast<UINT>(offset)), { tabId, WorkWealth + offset });
    SelectQuoteTab();
    FitTabs();
    return TRUE;
}

BOOL CQOStatusBar::RemoveTab(int tabId)
{
    int index = m_tabs.FindTab(tabId);
    if (index < 0)
        return FALSE;
    m_tabs.DeleteItem(index);
    SelectQuoteTab();
    FitTabs();
    return TRUE;
}

void CQOStatusBar::OnTabSelected(NMHDR*, LRESULT* result)
{
    if (auto* frame = GetParent())
        frame->SendMessage(WM_COMMAND, TabCommand + static_cast<UINT>(GetCurrentTabId()));
    *result = 1;
}

// ---- Connections --------------------------------------------------------------------------------------------------

void CQOStatusBar::AddIndicatorPane(CXTPStatusBarPane* pane, UINT captionId)
{
    auto* images = GetImageManager();
    images->SetIcon(LoadIcon(ConnectedIcon, IconSize, IconSize), pane->GetID());
    images->SetIcon(LoadIcon(DisconnectedIcon, IconSize, IconSize), pane->GetID(), xtpImageDisabled);
    pane->SetText(GetString(captionId));
    pane->SetIconIndex(pane->GetID());
    pane->BestFit();
    pane->SetEnabled(FALSE);
}

void CQOStatusBar::SetLoginState(int state)
{
    auto* pane = FindPane(LoginPane);
    if (!pane || state == LightLoggingIn)
        return;
    pane->SetTooltip(GetString(state == LightLoggedIn ? LoggedInTip : LoggedOutTip));
    pane->SetEnabled(state == LightLoggedIn);
}

CString CQOStatusBar::SetConnectState(int state)
{
    auto* pane = FindPane(ConnectionPane);
    if (!pane)
        return {};
    auto tip = GetString(DisconnectedTip);
    if (state == LightConnecting) {
        tip = GetString(ConnectingTip);
        if (m_animationFrame < 0) {
            m_animationFrame = 0;
            StepAnimation();
            SetTimer(AnimationTimer, AnimationMs);
        }
    } else {
        StopAnimation();
        GetImageManager()->SetIcon(
            LoadIcon(state == LightConnected ? ConnectedIcon : DisconnectedIcon, IconSize, IconSize), ConnectionPane);
    }
    if (state == LightConnected) {
        auto server = GetLoginItem(LoginItem::ServerGroupId), name = GetLoginItem(LoginItem::ServerGroupName);
        tip = GetString(ConnectedTip);
        if (!server.IsEmpty())
            tip = "[" + (name.IsEmpty() ? server : name) + "] " + tip;
        if (RwRTGetPullState())
            tip += "(HTTP)";
    }
    pane->SetEnabled(state == LightConnected || state == LightConnecting);
    pane->SetTooltip(tip);
    Invalidate(FALSE);
    return tip;
}

void CQOStatusBar::StopAnimation()
{
    if (std::exchange(m_animationFrame, -1) >= 0)
        KillTimer(AnimationTimer);
}

BOOL CQOStatusBar::AddReportConnectionPane()
{
    if (FindPane(ReportPane))
        return TRUE;
    auto* pane = AddIndicator(ReportPane, CommandToIndex(ConnectionPane) + 1);
    if (!pane)
        return FALSE;
    AddIndicatorPane(pane, ReportCaption);
    UpdateReportConnectionPane();
    return TRUE;
}

CString CQOStatusBar::UpdateReportConnectionPane(int* state)
{
    auto* pane = FindPane(ReportPane);
    if (!pane)
        return {};
    auto tip = GetString(texts::Reports) + ":";
    auto& channels = GetMgrMsg()->GetChannels();
    for (auto& [id, channel] : channels) {
        bool usesSecondAddress = channel.mode == 1 || channel.mode == 2;
        CString key(FormatText(
            "%s[%s:%d]", channel.name, usesSecondAddress ? channel.address2 : channel.address, channel.port));
        if (tip.Find(key) < 0)
            tip += key + "-" + GetString(channel.connected ? texts::Connected : texts::Connecting) + " ";
    }
    auto connected = std::ranges::count_if(channels, [](auto& entry) { return entry.second.connected != 0; });
    bool isWhole = connected > 0 && connected == std::ssize(channels);
    if (channels.empty())
        tip += " " + GetString(NotConnectedText);
    if (connected > 0)
        GetImageManager()->SetIcon(
            LoadIcon(isWhole ? ConnectedIcon : PartlyConnectedIcon, IconSize, IconSize), ReportPane);
    if (state)
        *state = channels.empty() ? 0 : isWhole ? 1 : 2;
    pane->SetEnabled(connected > 0);
    pane->SetTooltip(tip);
    return tip;
}

// The lights stand behind their captions.
void CQOStatusBar::DrawPane(CDC* dc, CXTPStatusBarPane* pane, CRect rect)
{
    auto* icon = pane->GetIconIndex() ? GetImageManager()->GetImage(pane->GetIconIndex(), IconSize) : nullptr;
    if (!icon)
        return CXTPStatusBar::DrawPane(dc, pane, rect);
    DrawPaneBackground(dc, pane, rect);
    rect.DeflateRect(pane->GetMargins());
    CPoint corner(rect.right - IconSize - 1, rect.CenterPoint().y - IconSize / 2);
    icon->Draw(dc, CRect(corner, CSize(IconSize, IconSize)), pane->IsEnabled() ? xtpImageNormal : xtpImageDisabled);
    DrawPaneText(dc, pane, rect);
}

void CQOStatusBar::SetClock(long long time)
{
    if (auto* pane = FindPane(ClockPane))
        pane->SetText(CTime(time ? time : Now()).Format(" %H:%M:%S "));
}

// ---- Notice, animation, menu --------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CTextMarquee2, CWnd)
ON_WM_TIMER()
END_MESSAGE_MAP()

void CTextMarquee2::Start()
{
    m_isShown = true;
    SetTimer(NoticeTimer, NoticeShownMs);
}

void CTextMarquee2::Stop()
{
    if (std::exchange(m_isShown, false))
        KillTimer(NoticeTimer);
}

void CTextMarquee2::OnTimer(UINT_PTR)
{
    GetParent()->SendMessage(WM_NOTICEOVER, TRUE);
}

void CQOStatusBar::SetNoticeInterval(int seconds)
{
    m_noticeSeconds = seconds;
    m_nextNotice = Now() + seconds;
}

BOOL CQOStatusBar::ShowNotice(const CString& text)
{
    if (!IsWindowVisible())
        return FALSE;
    FindPane(0)->SetText(text);
    m_notice.Start();
    return TRUE;
}

void CQOStatusBar::HideNotice()
{
    m_notice.Stop();
    FindPane(0)->SetText(GetString(IdleText));
}

void CQOStatusBar::CancelNotice()
{
    if (!m_notice.IsShown())
        return;
    HideNotice();
    m_nextNotice = Now() + std::max(m_noticeSeconds / 5, 10);
}

LRESULT CQOStatusBar::OnNoticeOver(WPARAM, LPARAM)
{
    HideNotice();
    m_nextNotice = Now() + m_noticeSeconds;
    return 0;
}

void CQOStatusBar::RunNotice()
{
    if (m_notice.IsShown() || Now() < m_nextNotice || !m_noticeTextId)
        return;
    m_nextNotice = Now() + m_noticeSeconds;
    if (auto text = GetString(m_noticeTextId); !text.IsEmpty())
        ShowNotice(text);
}

// A notice gives way to every text but the idle one.
LRESULT CQOStatusBar::OnSetText(WPARAM wParam, LPARAM text)
{
    CString wanted = reinterpret_cast<const char*>(text);
    if (m_notice.IsShown() && (wanted.IsEmpty() || wanted == GetString(IdleText)))
        return -1;
    CancelNotice();
    return CXTPStatusBar::OnSetText(wParam, text);
}

void CQOStatusBar::OnSize(UINT type, int width, int height)
{
    CancelNotice();
    CXTPStatusBar::OnSize(type, width, height);
}

void CQOStatusBar::OnTimer(UINT_PTR id)
{
    if (id == SecondTimer)
        RunNotice();
    else if (id == AnimationTimer)
        StepAnimation();
}

void CQOStatusBar::StepAnimation()
{
    GetImageManager()->SetIcon(
        LoadIcon(FirstAnimationIcon + static_cast<UINT>(m_animationFrame), IconSize, IconSize), ConnectionPane);
    m_animationFrame = (m_animationFrame + 1) % AnimationFrames;
    InvalidateRect(&FindPane(ConnectionPane)->GetRect(), FALSE);
}

void CQOStatusBar::OnDestroy()
{
    KillTimer(SecondTimer);
    StopAnimation();
    CXTPStatusBar::OnDestroy();
}

void CQOStatusBar::OnRButtonDown(UINT flags, CPoint point)
{
    auto* pane = HitTest(point);
    CMenu menu;
    if (pane && (pane->GetID() == ReportPane || pane->GetID() == ConnectionPane) && menu.LoadMenu(ContextMenu)) {
        ClientToScreen(&point);
        CXTPCommandBars::TrackPopupMenu(
            menu.GetSubMenu(0) ? menu.GetSubMenu(0) : &menu, 0, point.x, point.y, GetTopLevelFrame());
        return;
    }
    CXTPStatusBar::OnRButtonDown(flags, point);
}
