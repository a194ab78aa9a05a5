/*
 * Shows one group of trade pages at a time beneath an order bar and keeps the two on the same
 * market. A change of group loads its layout, which may create the bar, then turns the bar to a
 * kind that suits the group, and last selects a tab. Control also runs the other way: when the bar
 * reports another trade, the group of that market is looked up and loaded.
 */
#include "trade/views/QotView.h"

#include "libs/orders/forms/TradeBar.h"
#include "libs/orders/TradeLayouts.h"
#include "libs/orders/TradeMessages.h"

IMPLEMENT_DYNCREATE(CQotView, CqoView)

BEGIN_MESSAGE_MAP(CQotView, CqoView)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

CQotView::CQotView()
    : TradeHost(static_cast<CWnd&>(*this))
{
}

int CQotView::OnCreate(CREATESTRUCT* create)
{
    return CqoView::OnCreate(create) == -1 || !CreateTabs() ? -1 : 0;
}

void CQotView::OnDestroy()
{
    // Windows sends WM_DESTROY to a parent before its children, so pages and bar still exist here
    // and can be taken down in order.
    DestroyChildren();
    CqoView::OnDestroy();
}

void CQotView::OnSize(UINT type, int width, int height)
{
    CqoView::OnSize(type, width, height);
    // A minimized window reports a size of zero; skipping it leaves the children where they were.
    if (width && height)
        LayOut();
}

void CQotView::OnSetFocus(CWnd*)
{
    if (auto* bar = GetTradeBar(); bar && bar->IsWindowVisible())
        bar->SetFocus();
}

BOOL CQotView::PreTranslateMessage(MSG* message)
{
    return TranslateTabKey(*message) || CqoView::PreTranslateMessage(message);
}

void CQotView::Reset()
{
    ShowGroup(nullptr);
    DestroyOrderBar();
}

bool CQotView::ChangeGroup(int group)
{
    // Has to be read before LoadGroup puts another group in place.
    bool isFirst = GetGroupIndex() == GroupNone;
    if (!LoadGroup(group))
        return false;
    ShowBarOfGroup(group, isFirst);
    GetTabs().SelectOrFirst(GetRememberedTab());
    return true;
}

// The bar goes on collecting orders, or sending them.
void CQotView::TurnBarTo(int group)
{
    auto collects = [this] { return GetTradeBar() && GetTradeBar()->m_isMultiOrder; };
    bool wasShown = GetGroupIndex() != GroupNone, hasCollected = collects();
    if (!ChangeGroup(group) || !wasShown)
        return;
    // The new group may have turned collecting on or off. The page that belongs to the earlier
    // state is then selected: the bucket page if the bar was collecting, else the query page. A
    // negative index means that the group has no such page.
    if (collects() != hasCollected) {
        auto kind = hasCollected ? LocationOrderBucket : LocationQuery;
        if (GetViewLocation(kind).viewIndex < 0) // as among the pages of an account
            ChangeGroup(GroupOfBar(GetTradeBar()->GetTrade()));
        SelectPage(GetViewLocation(kind).viewIndex);
    }
}

bool CQotView::FollowBar(int barType)
{
    int group = GroupOfBar(barType);
    // Bar kinds are compared, not groups, so a group that shares its kind with the one shown
    // leaves the pages alone.
    if (BarKindForGroup(GetGroupIndex(), -1) == BarKindForGroup(group, -1))
        return false;
    TurnBarTo(group);
    return true;
}

bool CQotView::LoadGroup(int group)
{
    auto* layout = GetFrameTradeNode(this);
    int id = FirstGroupId + group;
    if (group < 0 || group >= GroupNone || !layout || !GetTradeLayoutMgr().ReloadGroup(layout->GetNode(), id))
        return false;
    // Only the first group with a bar creates one; later groups reuse it and merely change its
    // trade.
    if (auto node = layout->GetNode(); !GetTradeBar() && node.GetFirstChild("TradeBar"))
        CreateOrderBar(node.GetAttribute("ClassBarLayoutHandler", "CTradeBarLayout"), 0);
    ShowGroup(GetTradeLayoutMgr().FindGroup(id), true);
    return true;
}

void CQotView::ShowBarOfGroup(int group, bool isFirst)
{
    auto* bar = GetTradeBar();
    if (!bar)
        return;
    // Noted before the bar is turned away, so that a return to this group can bring back the same
    // kind.
    if (GroupOfBar(bar->GetTrade()) == GroupFutOpt)
        m_futOptBar = bar->GetTrade();
    auto* form = bar->GetActiveTradeDlgInterface();
    int stockBar = form ? form->GetStockPage() : BarStock;
    auto kind = BarKindForGroup(group, m_futOptBar, stockBar);
    if (isFirst && kind == BarStock) // not yet the user's choice
        kind = stockBar;
    bar->EnableWindow(kind.has_value());
    bar->ShowWindow(kind ? SW_SHOWNA : SW_HIDE);
    bar->m_placement = group == GroupPlain ? CTradeBar::InPlainView : CTradeBar::InView;
    if (kind && *kind != bar->GetTrade())
        bar->ChangeTrade(*kind, TRUE);
    LayOut();
}

void CQotView::TurnTo(int tradeKind)
{
    // Kinds that are neither futures and options nor emerging lead to the stock group.
    bool isFutOpt = tradeKind == GroupFutOpt || tradeKind == GroupFutOptAccount;
    if (int group = isFutOpt             ? GroupFutOpt
            : tradeKind == GroupEmerging ? GroupEmerging
                                         : GroupStock;
        group != GetGroupIndex())
        ChangeGroup(group);
}

// The pages follow the market that the user chooses in the bar.
LRESULT CQotView::OnTradeAction(WPARAM action, LPARAM payload)
{
    if (static_cast<int>(action) != ActionTradeChanged || !GetTradeBar())
        return RouteAction(action, payload);
    FollowBar(GetTradeBar()->GetTrade());
    return 1;
}
