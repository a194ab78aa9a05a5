/*
 * Hosts trade pages in a plain child window and has them remade when the user they belong to
 * changes. Login notices and a change of broker in the frame both end in FollowLogin, which
 * decides whether the derived class must build its pages again through OnTradeLogin. The class for
 * view sets does so by looking up its set by number, making or dropping the order bar and showing
 * the group of the set.
 */
#include "trade/views/QotViewWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeLayouts.h"
#include "services/StockMgr.h"

IMPLEMENT_DYNAMIC(CTradeHostWnd, CWnd)
IMPLEMENT_DYNCREATE(CQotViewWnd, CTradeHostWnd)

BEGIN_MESSAGE_MAP(CTradeHostWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

CTradeHostWnd::CTradeHostWnd(std::unique_ptr<CTradePageTabs> tabs)
    : TradeHost(static_cast<CWnd&>(*this), std::move(tabs))
{
}

BOOL CTradeHostWnd::Create(CWnd& parent, UINT id)
{
    CRect client;
    parent.GetClientRect(&client);
    // WS_EX_CONTROLPARENT lets dialog navigation by Tab descend into the pages. The window class
    // has no background brush, so nothing is erased beneath them.
    return CreateEx(WS_EX_CONTROLPARENT, AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), "",
        WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, client, &parent, id);
}

int CTradeHostWnd::OnCreate(CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1 || !CreateTabs())
        return -1;
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    m_service = GetFrameTradeServiceId(this);
    // If the user is signed in already, the next login notice for this service does not count as a
    // first one.
    if (DealMgr()->IsConnected(m_service))
        m_signedInTo = m_service;
    return 0;
}

void CTradeHostWnd::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    // Both registrations end before the children go, so that no notice is passed to pages being
    // taken down.
    DealMgr()->GetForms().Remove(m_hWnd);
    DestroyChildren();
    CWnd::OnDestroy();
}

void CTradeHostWnd::OnSize(UINT, int width, int height)
{
    if (width && height)
        LayOut();
}

BOOL CTradeHostWnd::PreTranslateMessage(MSG* message)
{
    return TranslateTabKey(*message) || CWnd::PreTranslateMessage(message);
}

LRESULT CTradeHostWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto* state = reinterpret_cast<const QosTSState*>(payload);
    if (kind != QOS_TradeService || !state || GetFrameTradeServiceId(this) != state->tsid)
        return 0;
    FollowLogin(state->tsid, state->on);
    return 1;
}

void CTradeHostWnd::FollowLogin(const CString& tsid, bool isOn)
{
    // The exchange stores the new state and compares the old one. With A stored, another login
    // notice for A is not the first, and the pages stay if they fit the accounts. A logout stores
    // an empty string, so A's next login remakes them.
    bool isFirst = std::exchange(m_signedInTo, isOn ? tsid : CString()) != tsid;
    if (isOn && (isFirst || !FitsAccounts()))
        OnTradeLogin();
    SetActiveService(tsid, isOn);
    LayOut();
}

// Follows the user to another broker with whom he is signed in.
LRESULT CTradeHostWnd::OnTradeAction(WPARAM action, LPARAM payload)
{
    if (static_cast<int>(action) != ActionConnectionChanged)
        return RouteAction(action, payload);
    auto last = std::exchange(m_service, GetFrameTradeServiceId(this));
    // An empty last service means that none had been chosen before, so the choice is only noted.
    if (!last.IsEmpty() && last != m_service)
        FollowLogin(m_service, DealMgr()->IsConnected(m_service));
    return 0;
}

const CTradeViewSetItem* CTradeHostWnd::FindSet(int id)
{
    auto& sets = GetTradeLayoutMgr().GetViewSets();
    if (!sets.IsLoaded())
        sets.LoadFromXml(CLayoutBuilder::GetTradeViewSetXML(DealMgr()->GetActServiceTSID()));
    return sets.FindSet(id);
}

// ---- A set --------------------------------------------------------------------------------------------------------

void CQotViewWnd::LoadSet(int setId, int tab)
{
    // The number is stored even if no set is found, and OnTradeLogin asks for it again. Loading
    // the same set once more keeps its bar.
    bool isOther = std::exchange(m_setId, setId) != setId;
    auto* set = FindSet(setId);
    if (!set)
        return;
    if (!set->TradeBar)
        DestroyOrderBar();
    else if (isOther || !GetTradeBar())
        CreateOrderBar(set->TradeBarLayout, set->TradeBarType);
    ShowGroup(set->Group ? &*set->Group : nullptr, true);
    GetTabs().SelectOrFirst(tab >= 0 ? tab : GetRememberedTab());
}

void CQotViewWnd::TurnTo(int tradeKind)
{
    constexpr std::pair<int, int> Sets[]
        = { { GroupStock, 1 }, { GroupFutOpt, 2 }, { GroupStockAccount, 4 }, { GroupEmerging, 7 } };
    // GroupFutOpt leads to set 2, for example. A kind outside the table, or one whose set is
    // shown, changes nothing.
    auto* found = std::ranges::find(Sets, tradeKind, &std::pair<int, int>::first);
    if (found != std::end(Sets) && found->second != m_setId)
        LoadSet(found->second);
}
