#include "trade/views/QotBucketWnd.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/TradeBar.h"
#include "libs/orders/OrderUtil.h"
#include "libs/program/Common.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/adapt.h"
#include "shell/TradePlaces.h"
#include "trade/views/BucketDialogs.h"
#include "trade/views/BucketPage.h"
#include "trade/views/ViewTrade.h"

IMPLEMENT_DYNCREATE(CQotBucketWnd, CTradeHostWnd)

namespace {

enum Command : UINT {
    CmdAdd = 25156,
    CmdDelete = 25157,
    CmdRename = 25158,
    CmdReorder = 25159,
    CmdSwitchEmerging = 25163,
};

constexpr UINT BucketMenu = 25155, BarPicture = 25144;
constexpr UINT TooManyTabsText = 38861, NameUsedText = 38862, LastTabText = 38863;
constexpr UINT DeleteText = 38864, DeleteOrdersText = 38865, HiddenOrdersText = 38866, AwayOrdersText = 38877;
constexpr UINT AddTitle = 38867, AddPrompt = 38868, RenameTitle = 38869, RenamePrompt = 38870;
constexpr int MostTabs = 10, FirstTabs = 3;
constexpr int RowHeight = 24, MarketWidth = 60, BarButtonWidth = 24;

struct MarketButton {
    UINT caption;
    int group;
    int bar;
};
// By BucketType
constexpr std::array<MarketButton, 5> Markets { {
    { 38851, GroupStock, BarStock },
    { 38852, GroupFutOpt, BarFutures },
    { 38853, GroupEmerging, BarEmerging },
    { 38854, GroupOverseas, BarOverseas },
    { 38855, GroupOddLot, BarOddLot },
} };

const MarketButton& MarketOf(int set)
{
    return Markets[set - CQotBucketWnd::StockSet];
}

bool IsSetSupported(int set)
{
    auto tsid = DealMgr()->GetActServiceTSID();
    return IsGroupSupported(MarketOf(set).group, DealMgr()->GetAccountSupportTrade(tsid));
}

}

BEGIN_MESSAGE_MAP(CQotBucketWnd, CTradeHostWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_ERASEBKGND()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_BUCKET_CHANGED, OnBucketChanged)
ON_COMMAND_RANGE(FirstMarketButton, FirstMarketButton + 4, OnMarket)
ON_COMMAND(BarButton, OnToggleBar)
ON_COMMAND(CmdAdd, OnAdd)
ON_COMMAND(CmdDelete, OnDelete)
ON_COMMAND(CmdRename, OnRename)
ON_COMMAND(CmdReorder, OnReorder)
ON_UPDATE_COMMAND_UI(CmdReorder, OnUpdateReorder)
ON_COMMAND(CmdSwitchEmerging, OnSwitchEmerging)
ON_UPDATE_COMMAND_UI(CmdSwitchEmerging, OnUpdateSwitchEmerging)
END_MESSAGE_MAP()

CQotBucketWnd::CQotBucketWnd()
    : CTradeHostWnd(std::make_unique<CBuketTabControl>())
{
}

int CQotBucketWnd::GetSetOfGroup(int group)
{
    auto found = std::ranges::find(Markets, group, &MarketButton::group);
    return found == Markets.end() ? NoSet : StockSet + static_cast<int>(found - Markets.begin());
}

int CQotBucketWnd::GetSetOfOrder(const COrder& order, int current)
{
    bool staysOdd = current == OddLotSet && order.market == GX_DEAL_STOCK && order.IsOddLot();
    return staysOdd ? OddLotSet : GetSetOfGroup(DealKindToViewPage(order.market));
}

// ---- The window ---------------------------------------------------------------------------------------------------

int CQotBucketWnd::OnCreate(CREATESTRUCT* create)
{
    if (CTradeHostWnd::OnCreate(create) == -1 || !m_menus.LoadMenu(BucketMenu))
        return -1;
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    for (UINT i = 0; i < m_markets.size(); ++i) {
        auto& button = m_markets[i];
        button.Create(GetString(Markets[i].caption), WS_CHILD, CRect(), this, FirstMarketButton + i);
        button.SetXButtonStyle(xtpButtonUseTheme | xtpButtonThemed | xtpButtonKeepsPushed);
        button.SetFont(XTPPaintManager()->GetRegularFont());
    }
    m_barButton.Create("", WS_CHILD, CRect(), this, BarButton);
    m_barButton.SetXButtonStyle(xtpButtonFlat);
    m_barButton.SetBorderGap(0);
    m_barButton.SetBitmap({ 16, 16 }, BarPicture);
    GetBuckets().SetMenu(m_menus.GetSubMenu(0));
    GetBuckets().SetCommandTarget(this);
    if (auto* store = GetBucketOrderMgr())
        store->AddListener(m_hWnd);
    return 0;
}

void CQotBucketWnd::OnDestroy()
{
    SaveGroup();
    if (auto* store = GetBucketOrderMgr())
        store->RemoveListener(m_hWnd);
    GetBuckets().ClearBuckets();
    m_menus.DestroyMenu(); // else the next login finds no folder
    CTradeHostWnd::OnDestroy();
}

BOOL CQotBucketWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(CXTPClientRect(this), XTPPaintManager()->GetColor(xtpColorSite));
    return TRUE;
}

CRect CQotBucketWnd::PlaceOwnRow(CRect area)
{
    CRect place(area.left, area.top, area.left + MarketWidth, area.top + RowHeight);
    for (int set = StockSet; auto& button : m_markets) {
        bool isShown = !m_host && IsSetSupported(set);
        button.ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
        button.SetChecked(set++ == m_setId);
        if (!isShown)
            continue;
        button.MoveWindow(place);
        place.OffsetRect(MarketWidth, 0);
    }
    bool hasRoom = !m_host && GetTradeBar() && place.left + BarButtonWidth <= area.right;
    m_barButton.ShowWindow(hasRoom ? SW_SHOWNA : SW_HIDE);
    m_barButton.MoveWindow(area.right - BarButtonWidth, area.top, BarButtonWidth, RowHeight);
    if (!m_host)
        area.top = std::min(area.bottom, area.top + RowHeight);
    return area;
}

void CQotBucketWnd::OnContextMenu(CWnd*, CPoint screen)
{
    CXTPCommandBars::TrackPopupMenu(m_menus.GetSubMenu(0), TPM_RIGHTBUTTON, screen.x, screen.y, this);
}

// The floating folder has a bar of its own.
TradePlace CQotBucketWnd::GetFormPlace()
{
    return m_host ? CTradeHostWnd::GetFormPlace() : GetWindowPlace(GetMainFrame(this), "order folder");
}

bool CQotBucketWnd::FitsAccounts() const
{
    return m_host || m_setId == NoSet || IsSetSupported(m_setId);
}

// ---- The markets --------------------------------------------------------------------------------------------------

void CQotBucketWnd::SelectTradeViewSet(int setId)
{
    if (!m_host && DealMgr()->IsConnected()) {
        for (int set = StockSet; !IsSetSupported(setId) && set <= OddLotSet; ++set)
            setId = set;
    }
    auto* set = FindSet(setId);
    int before = std::exchange(m_setId, setId);
    GetBuckets().ClearBuckets();
    SetGroup(set && set->Group ? &*set->Group : nullptr);
    if (!set)
        return;
    ShowBarOfSet(*set, before);
    FillBuckets(*set);
    LayOut();
}

// The page that the user has chosen in the bar stays when its orders go to this market.
void CQotBucketWnd::ShowBarOfSet(const CTradeViewSetItem& set, int before)
{
    if (m_host || !set.TradeBar)
        return DestroyOrderBar();
    if (!GetTradeBar() && !CreateOrderBar(set.TradeBarLayout, set.TradeBarType, CTradeBar::InBucket))
        return;
    auto& bar = *GetTradeBar();
    auto* form = bar.GetActiveTradeDlgInterface();
    if (form && GetSetOfOrder(*form->GetOrder(), before) != m_setId)
        bar.ChangeTrade(MarketOf(m_setId).bar);
    bar.EnableWindow(m_showsBar);
    bar.ShowWindow(m_showsBar ? SW_SHOWNA : SW_HIDE);
}

void CQotBucketWnd::FillBuckets(const CTradeViewSetItem& set)
{
    auto* store = GetBucketOrderMgr();
    if (!store || !set.Group)
        return;
    auto buckets = store->GetGroupTabs(m_inst, GetBucketType());
    for (int i = 0; buckets.empty() && DealMgr()->IsConnected() && i < FirstTabs; ++i)
        store->AddTab(
            m_hWnd, m_inst, GetBucketType(), i, CString(FormatText("%s%d", set.Group->GetViewDescription(0), i + 1)));
    int active = 0;
    for (auto* bucket : store->GetGroupTabs(m_inst, GetBucketType())) {
        if (bucket->ActiveTab)
            active = GetTabs().GetItemCount();
        InsertBucket(GetTabs().GetItemCount(), *bucket);
    }
    GetTabs().SelectOrFirst(active);
}

void CQotBucketWnd::InsertBucket(int index, const CBucketTabItem& bucket)
{
    if (auto* set = FindSet(m_setId); set && set->Group)
        GetBuckets().InsertBucket(index, bucket, set->Group->GetViewXml(0));
}

void CQotBucketWnd::SaveGroup()
{
    if (auto* store = GetBucketOrderMgr(); store && GetTabs().GetItemCount() > 0)
        store->SetActiveTab(m_inst, GetBucketType(), GetTabs().GetCurSel());
}

void CQotBucketWnd::SwitchTo(int setId)
{
    if (setId == m_setId)
        return;
    SaveGroup();
    SelectTradeViewSet(setId);
}

// The buckets keep their height: the window grows and shrinks above them.
void CQotBucketWnd::OnToggleBar()
{
    auto* bar = GetTradeBar();
    if (!bar)
        return;
    m_showsBar = !m_showsBar;
    bar->EnableWindow(m_showsBar);
    bar->ShowWindow(m_showsBar ? SW_SHOWNA : SW_HIDE);
    LayOut();
    auto* frame = GetParent();
    auto place = CXTPWindowRect(frame);
    int height = bar->GetMinMaxSize(CXTPClientRect(this).Width()).cy;
    place.top = std::max(CXTPDrawHelpers::GetWorkArea(frame).top, place.top + (m_showsBar ? -height : height));
    frame->SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(), SWP_NOACTIVATE | SWP_NOZORDER);
}

void CQotBucketWnd::OnUpdateSwitchEmerging(CCmdUI* command)
{
    command->Enable((m_setId == StockSet && IsSetSupported(EmergingSet)) || m_setId == EmergingSet);
}

// ---- The buckets --------------------------------------------------------------------------------------------------

CString CQotBucketWnd::AskForName(UINT titleId, UINT promptId, const CString& initial)
{
    CCaptionDlg dialog(this, GetString(titleId), GetString(promptId));
    dialog.SetInitialText(initial);
    dialog.m_isFileName = true;
    WindowGuard alive(this);
    if (qoDoModal(&dialog) != IDOK || !alive || !GetBucketOrderMgr())
        return {};
    if (!GetBucketOrderMgr()->IsNameUsed(dialog.GetText(), GetBucketType(), m_inst))
        return dialog.GetText();
    qoShowMessage(this, NameUsedText, MB_OK);
    return {};
}

void CQotBucketWnd::OnAdd()
{
    if (GetTabs().GetItemCount() >= MostTabs) {
        qoShowMessage(this, TooManyTabsText, MB_OK, MostTabs);
        return;
    }
    auto name = AskForName(AddTitle, AddPrompt);
    int index = name.IsEmpty() ? 0 : GetTabs().GetItemCount();
    auto* bucket = name.IsEmpty() ? nullptr : GetBucketOrderMgr()->AddTab(m_hWnd, m_inst, GetBucketType(), index, name);
    if (!bucket)
        return;
    InsertBucket(index, *bucket);
    GetTabs().Select(index);
}

void CQotBucketWnd::OnDelete()
{
    if (GetTabs().GetItemCount() <= 1) {
        qoShowMessage(this, LastTabText, MB_OK);
        return;
    }
    auto key = GetShownKey();
    auto* bucket = GetBucketOrderMgr() ? GetBucketOrderMgr()->FindTab(key) : nullptr;
    WindowGuard alive(this);
    if (!bucket || !AskToDelete(*bucket) || !alive || !GetBucketOrderMgr())
        return;
    if (GetBucketOrderMgr()->RemoveTab(m_hWnd, key))
        GetBuckets().RemoveBucket(GetBuckets().FindBucket(key));
    else
        qoShowMessage(this, BeingSentText, MB_OK | MB_ICONWARNING);
}

void CQotBucketWnd::OnRename()
{
    auto key = GetShownKey();
    auto name = key.IsEmpty() ? CString() : AskForName(RenameTitle, RenamePrompt, GetTabCaption(GetTabs().GetCurSel()));
    if (name.IsEmpty() || !GetBucketOrderMgr()->RenameTab(m_hWnd, key, name))
        return;
    if (auto* tab = GetTabs().GetItem(GetBuckets().FindBucket(key)))
        tab->SetCaption(name);
}

void CQotBucketWnd::OnReorder()
{
    auto* store = GetBucketOrderMgr();
    std::vector<CString> keys;
    CStringArray names;
    CUIntArray places;
    for (auto* bucket : store ? store->GetGroupTabs(m_inst, GetBucketType()) : std::vector<CBucketTabItem*>()) {
        keys.push_back(bucket->Key);
        names.Add(bucket->Name);
    }
    CChangeTabOrderDlg dialog(names, places, this);
    WindowGuard alive(this);
    if (keys.empty() || qoDoModal(&dialog) != IDOK || !alive || !GetBucketOrderMgr())
        return;
    std::vector<CBucketTabItem*> order;
    for (auto place : places)
        order.push_back(GetBucketOrderMgr()->FindTab(keys[place]));
    if (GetBucketOrderMgr()->ReorderTabs(m_hWnd, m_inst, GetBucketType(), order))
        GetBuckets().FollowOrder(order);
}

// Names the number of orders that go along. A bucket with orders that the choice of accounts hides stays.
bool CQotBucketWnd::AskToDelete(const CBucketTabItem& bucket)
{
    auto* page = dynamic_cast<IBucketPage*>(GetTabs().GetShownPage());
    int present = bucket.CountOrders(), away = bucket.CountAway();
    if (int hidden = page ? present - page->CountShown() : 0; hidden > 0) {
        qoShowMessage(this, HiddenOrdersText, MB_OK | MB_ICONWARNING, hidden);
        return false;
    }
    CString question
        = present + away ? CString(FormatText(GetString(DeleteOrdersText), present + away)) : GetString(DeleteText);
    if (away)
        question += "\n\n" + CString(FormatText(GetString(AwayOrdersText), away));
    return qoShowMessageStr(this, question, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

// Buckets that are the same stay as they are shown.
void CQotBucketWnd::FollowReload()
{
    auto buckets = GetBucketOrderMgr()->GetGroupTabs(m_inst, GetBucketType());
    auto isShown = [&](auto* bucket) { return GetBuckets().FindBucket(bucket->Key) >= 0; };
    if (std::ssize(buckets) != GetTabs().GetItemCount() || !std::ranges::all_of(buckets, isShown))
        SelectTradeViewSet(m_setId);
}

LRESULT CQotBucketWnd::OnBucketChanged(WPARAM wParam, LPARAM)
{
    auto& notice = *reinterpret_cast<BucketChangeNotice*>(wParam);
    if (notice.kind == BucketChange::Reloaded)
        return FollowReload(), 1;
    if (notice.sender == m_hWnd || notice.inst != m_inst || notice.type != GetBucketType())
        return 1;
    int index = notice.tab ? GetBuckets().FindBucket(notice.tab->Key) : -1;
    switch (notice.kind) {
    case BucketChange::TabAdded:
        InsertBucket(notice.index, *notice.tab);
        break;
    case BucketChange::TabRenamed:
        if (index >= 0)
            GetTabs().GetItem(index)->SetCaption(notice.tab->Name);
        break;
    case BucketChange::TabRemoved:
        GetBuckets().RemoveBucket(index);
        break;
    case BucketChange::TabsReordered:
        GetBuckets().FollowOrder(GetBucketOrderMgr()->GetGroupTabs(m_inst, GetBucketType()));
        break;
    default: // the pages follow their orders themselves
        break;
    }
    return 1;
}

// ---- Orders -------------------------------------------------------------------------------------------------------

LRESULT CQotBucketWnd::OnTradeAction(WPARAM action, LPARAM payload)
{
    switch (static_cast<int>(action)) {
    case ActionAddToBucket: {
        COrderArray orders;
        if (payload)
            orders.Add(reinterpret_cast<COrder*>(payload));
        return AddOrders(orders);
    }
    case ActionAddListToBucket:
        return payload && AddOrders(*reinterpret_cast<COrderArray*>(payload));
    case ActionTakeSymbol:
        delete reinterpret_cast<COrder*>(payload);
        return 1;
    default:
        return CTradeHostWnd::OnTradeAction(action, payload);
    }
}

// All or none.
bool CQotBucketWnd::AddOrders(const COrderArray& orders)
{
    WindowGuard alive(this);
    std::map<int, COrderArray> bySet;
    auto bar = GetFormPlace();
    for (auto* order : orders) {
        int set = GetSetOfOrder(*order, m_setId);
        if (set == NoSet || !CViewTrade::CheckOrder(*order, this, bar) || !alive)
            return false;
        bySet[set].Add(order);
    }
    return !bySet.empty()
        && std::ranges::all_of(bySet, [&](auto& each) { return alive && HandToPage(each.first, each.second); });
}

bool CQotBucketWnd::HandToPage(int set, COrderArray& orders)
{
    if (set != m_setId)
        SwitchTo(set);
    auto* page = m_setId == set ? GetTabs().GetShownPage() : nullptr;
    return page
        && page->SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionAddListToBucket), reinterpret_cast<LPARAM>(&orders));
}
