/*
 * Leads the trade workspace of a main frame: it builds the bar of groups from the layout of the
 * active service and brings the view to a group and page. Menu commands, messages, quotes and text
 * commands come together in SelectGroupView, which changes the group, enters the workspace and
 * selects the page, in that order. HasGroup decides from the layout and the service what can be
 * shown. The group last chosen is saved in the configuration of the frame, and the next start
 * begins there.
 */
#include "trade/frame/TradeWorkspace.h"

#include "libs/files/AttrSet.h"
#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeUtility.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "shell/FrameCommands.h"
#include "shell/FrameMgrFeature.h"
#include "trade/frame/GroupBarThemes.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeDock.h"
#include "trade/views/QotView.h"
#include "trade/views/ViewTrade.h"

#include <numeric>

using namespace trade_command;

REGISTER_FEATURE(CTradeWorkspace)

BEGIN_MESSAGE_MAP(CTradeWorkspace, CFrameFeature)
ON_COMMAND_RANGE(FirstGroupId, LastGroupId, OnGroup)
ON_UPDATE_COMMAND_UI_RANGE(FirstGroupId, LastGroupId, OnUpdateGroup)
ON_COMMAND_RANGE(ShowTradeWorkspace, ShowReportWorkspace, OnShowWorkspace)
ON_COMMAND_RANGE(MenuStrategies, MenuOverseasOrders, OnMenuPage)
ON_UPDATE_COMMAND_UI_RANGE(MenuStrategies, MenuOverseasOrders, OnUpdateMenuPage)
ON_MESSAGE(WM_TRADEVIEW_OPEN, OnOpenView)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

namespace {

constexpr UINT GroupBarId = 1013;
constexpr UINT GroupPictures = 1014;
constexpr auto InitialGroupSection = "Setting";
constexpr auto InitialGroupValue = "TradeViewInit";
// The values are those of the layout's BmpBar attribute: 0, 1 and 2. Another number is treated
// like Captions.
enum GroupBarLook { Captions, Pictures, Tabs };

// From MenuStrategies on.
constexpr int MenuGroups[]
    = { GroupStrategy, GroupStockAccount, GroupFutOptAccount, GroupOverseasAccount, GroupOverseas };

CSize ReadSize(const XmlNode& node, const char* name)
{
    // Starts from zero; BuildGroupViewToolBar takes a width of 0 to mean that the layout sets no
    // size.
    POINT size {};
    attr_text::Read(node.GetAttribute(name), size);
    return { size.x, size.y };
}

void LoadGroupPictures(CXTPImageManager& images)
{
    // Picture n of the strip belongs to group n, as the IDs run on from FirstGroupId without a
    // gap.
    std::array<UINT, LastGroupId - FirstGroupId + 1> ids;
    std::iota(ids.begin(), ids.end(), FirstGroupId);
    if (CBitmap strip; strip.LoadBitmap(GroupPictures))
        images.SetIconsByBitmap(strip, ids);
}

}

CTradeDock& CTradeWorkspace::Dock() const
{
    // Dereferenced without a test, so a frame with this feature must have a CTradeDock as well.
    return *FindFrameFeature<CTradeDock>(&Frame());
}

CQotView* CTradeWorkspace::GetView() const
{
    // Gives null until the workspace has a document with a view. Just the first view is looked at.
    auto* document = Frame().GetWorkspaceDoc(TradeWorkspace);
    auto position = document ? document->GetFirstViewPosition() : POSITION();
    return position ? dynamic_cast<CQotView*>(document->GetNextView(position)) : nullptr;
}

// ---- The groups ---------------------------------------------------------------------------------------------------

XmlNode CTradeWorkspace::FindGroupNode(int group) const
{
    // Groups are counted from 0 in the code, while the IDs in the layout start at FirstGroupId.
    // Without a layout the node is empty and counts as false.
    auto* layout = Dock().GetAppProp();
    return layout ? layout->GetNode().SelectNode(FormatText("GroupDoc[@ID='%d']", FirstGroupId + group).c_str())
                  : XmlNode();
}

// A group needs a node in the layout, the support of the service and something to show: a place
// for orders, or at least one child that CTradePageTabs can show. The node is tested first, so no
// group item is made from an empty one.
bool CTradeWorkspace::HasGroup(int group) const
{
    auto node = FindGroupNode(group);
    bool isForOrders = node && CTradeGroupItem(node).GetViewLocation(LocationOrder).view >= 0;
    return node && IsGroupSupported(group, Dock().GetUsableTrade())
        && (isForOrders || std::ranges::any_of(node.GetChildren(), CTradePageTabs::CanShow));
}

bool CTradeWorkspace::HasPage(int group, int page) const
{
    return HasGroup(group)
        && CTradePageTabs::CanShow(FindGroupNode(group).GetFirstChild(FormatText("View-%d", page).c_str()));
}

CXTPToolBar* CTradeWorkspace::GetGroupBar() const
{
    return Frame().GetBars().GetToolBar(GroupBarId);
}

// It exists only while the workspace is shown, so that no saved layout of the bars knows of it.
void CTradeWorkspace::BuildGroupViewToolBar()
{
    auto& bars = Frame().GetBars();
    // The old bar goes first. In another workspace, or without a layout, the method then ends with
    // no bar at all.
    if (auto* old = GetGroupBar())
        bars.Remove(old);
    auto* layout = Frame().GetCurrentWorkspace() == TradeWorkspace ? Dock().GetAppProp() : nullptr;
    auto* bar = layout ? bars.Add("GroupView", xtpBarTop, RUNTIME_CLASS(CXTPToolBar), GroupBarId) : nullptr;
    if (!bar)
        return;
    auto groups = layout->GetNode();
    int look = groups.GetAttributeInt("BmpBar", Pictures);
    if (look == Pictures)
        LoadGroupPictures(*bars.GetImageManager());
    if (auto size = ReadSize(groups, "IconSize"); size.cx > 0)
        bar->SetIconSize(size);
    if (auto size = ReadSize(groups, "ButtonSize"); size.cx > 0)
        bar->SetButtonSize(size);
    for (auto& group : groups.GetChildren("GroupDoc")) {
        int id = group.GetAttributeInt("ID");
        if (!HasGroup(id - FirstGroupId))
            continue;
        // The ID of the group is also the command ID, which brings a click to OnGroup and the
        // updates to OnUpdateGroup.
        auto* button
            = bar->GetControls()->Add(xtpControlButton, static_cast<UINT>(id), -1, group.GetAttribute("Description"));
        button->SetTooltip(group.GetAttribute("Tips"));
        button->SetDescription(group.GetAttribute("Tips"));
        // Home has a caption even where the other groups have pictures.
        button->SetStyle(look != Pictures || id == FirstGroupId + GroupHome ? xtpButtonCaption : xtpButtonIcon);
    }
    bar->SetDockingFlags(xtpDockHideWrap | xtpDockStretched);
    bar->SetCloseable(FALSE);
    bar->SetCustomizable(FALSE);
    bar->SetContextMenuPresent(FALSE);
    // The cast gives both branches one pointer type, which the conditional operator needs.
    bar->SetPaintManager(
        look == Tabs ? static_cast<CXTPPaintManager*>(new CGroupDocBarTabTheme) : new CGroupDocBarTheme);
    bars.DockCommandBar(bar, xtpBarTop);
}

void CTradeWorkspace::ApplyTradeServiceToGroupBar()
{
    BuildGroupViewToolBar();
    auto* view = GetView();
    // A group that the service also has stays open; one that it lacks gives way to the initial
    // group.
    if (view && Frame().GetCurrentWorkspace() == TradeWorkspace && !HasGroup(view->GetGroupIndex()))
        ShowInitialGroup();
}

void CTradeWorkspace::ShowInitialGroup()
{
    auto* layout = Dock().GetAppProp();
    // The layout holds an ID, the saved value a group number. With InitDoc at FirstGroupId + 3 and
    // a saved 5, group 5 is tried first, and if it is lacking the loop goes on with 0, 1, 2. The 3
    // counts when nothing has been saved. The caller has to make sure that there is a view.
    int usual = layout ? layout->GetNode().GetAttributeInt("InitDoc", FirstGroupId + GroupHome) - FirstGroupId : 0;
    int group = Frame().GetRegConfig()->Load(InitialGroupSection, InitialGroupValue, usual);
    for (int next = 0; !HasGroup(group) && next < GroupNone; ++next)
        group = next;
    GetView()->TurnBarTo(group);
}

bool CTradeWorkspace::ChangeGroup(int group)
{
    auto* view = GetView();
    if (!view || !HasGroup(group))
        return false;
    // Saved even if the view already shows the group, because ShowGroupOfBar calls this after the
    // view has followed the bar.
    Frame().GetRegConfig()->Save(InitialGroupSection, InitialGroupValue, group);
    return view->GetGroupIndex() == group || view->ChangeGroup(group);
}

void CTradeWorkspace::ShowGroupOfBar(int barType)
{
    int group = GroupOfBar(barType);
    if (HasGroup(group) && GetView() && GetView()->FollowBar(barType))
        ChangeGroup(group); // the next start begins there
}

// ---- Coming and going ---------------------------------------------------------------------------------------------

bool CTradeWorkspace::Enter()
{
    Frame().SwitchWorkspace(TradeWorkspace);
    // Success is read from the view and the current workspace, not taken for granted after the
    // switch.
    return GetView() && Frame().GetCurrentWorkspace() == TradeWorkspace;
}

void CTradeWorkspace::OnWorkspaceChanged(int before, int now)
{
    auto* view = GetView();
    if (!view || (before != TradeWorkspace && now != TradeWorkspace))
        return;
    // Read before the bar is rebuilt, since that may open the initial group. A view that was
    // filled before gets its shown page activated; one that was filled just now is left as it is.
    bool wasFilled = view->GetGroupIndex() != GroupNone;
    ApplyTradeServiceToGroupBar();
    if (now == TradeWorkspace && wasFilled)
        view->GetTabs().ActivateShownPage();
    else if (now != TradeWorkspace && view->GetTradeBar())
        view->GetTradeBar()->ZoltTabChanged();
}

void CTradeWorkspace::OnLogin()
{
    if (Frame().GetCurrentWorkspace() == TradeWorkspace)
        Frame().ActivateWorkspace(0, true, true);
}

void CTradeWorkspace::OnLogout()
{
    // As at a login, the trade workspace is activated anew if it is shown; the view is reset after
    // that.
    OnLogin();
    if (auto* view = GetView())
        view->Reset();
}

void CTradeWorkspace::OnServiceChanged()
{
    // The reset comes first, because ApplyTradeServiceToGroupBar goes by the group that the view
    // then has.
    if (auto* view = GetView())
        view->Reset();
    ApplyTradeServiceToGroupBar();
}

LRESULT CTradeWorkspace::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto* state = reinterpret_cast<const QosTSState*>(payload);
    // Notices about a service other than the active one are dropped. The state is read only after
    // kind has said what the payload is.
    if (kind != QOS_TradeService || !state || !GetView() || Dock().GetActiveServiceId() != state->tsid)
        return 0;
    GetView()->SetActiveService(state->tsid, state->on);
    ApplyTradeServiceToGroupBar();
    return 0;
}

// ---- Ways to a page -----------------------------------------------------------------------------------------------

bool CTradeWorkspace::SelectGroupView(int group, int page, const CString& subPage)
{
    // The chain stops at the first failure, so a group that the service lacks does not switch the
    // workspace. The group is set before Enter(), so OnWorkspaceChanged already finds the wanted
    // one. Page 1 with subPage "3" selects subpage 3, an empty subPage passes -1, and a negative
    // page leaves the page alone.
    return ChangeGroup(group) && Enter()
        && (page < 0 || GetView()->SelectPage(page, subPage.IsEmpty() ? -1 : atoi(subPage)));
}

bool CTradeWorkspace::OpenGroupPage(int group, ViewLocationKind kind)
{
    auto node = FindGroupNode(group);
    // The location carries its own group, as an ID, so the group that opens is the one named there
    // and may differ from the one asked for.
    auto location = node ? CTradeGroupItem(node).GetViewLocation(kind) : CTradeGroupItem::ViewLocation();
    return SelectGroupView(location.group - FirstGroupId, location.view);
}

void CTradeWorkspace::OpenMarketPage(const TradeMarketPage& page)
{
    // The selector of the page is a number: 0 leads to the query location, 1 to the match
    // location, 2 to the trade book. Another value opens page 0 of the group.
    enum Selector { Orders, Fills, Book };
    int group = page.market == GX_DEAL_EMERGING ? GroupStock : DealKindToViewPage(page.market);
    if (page.selector == Book)
        GetFrameMgr()->GetWnd()->PostMessage(WM_FRAMEMGR_TRADEBOOK);
    else if (page.selector == Orders || page.selector == Fills)
        OpenGroupPage(group, page.selector == Orders ? LocationQuery : LocationMatch);
    else
        SelectGroupView(group, 0);
}

void CTradeWorkspace::RunTradeCommand(const CString& text)
{
    auto command = ParseTradeCommand(text);
    // The order of these tests has effects. Text that is not empty enters the workspace even if it
    // cannot be parsed, and the service is activated even for a command of the kind Nothing. The
    // parsed command is tested before it is dereferenced.
    if (text.IsEmpty() || !Enter() || !command || !Dock().ActivateService(command->service)
        || command->kind == TradeCommand::Nothing)
        return;
    // A View command names its group and page itself; the other kinds name a location, which the
    // layout turns into a page.
    if (command->kind == TradeCommand::View) {
        SelectGroupView(command->group, command->page);
        return;
    }
    auto* view = GetView();
    // Stays set until the page is open; a return added between the two calls would leave the view
    // in this state.
    view->SetOpeningFromFrame(true);
    // These two groups fall back on the same location in the stock group when their own cannot be
    // opened.
    bool hasFallback = command->group == GroupOddLot || command->group == GroupAfterHours;
    if (!OpenGroupPage(command->group, command->location) && hasFallback)
        OpenGroupPage(GroupStock, command->location);
    view->SetOpeningFromFrame(false);
    if (auto* page = view->GetShownLeafPage();
        page && command->kind == TradeCommand::Query && !command->account.IsEmpty()) {
        COrder order; // accounts of two markets may bear the same number
        order.account = command->account;
        order.market = static_cast<GX_DEAL>(command->market);
        // The page gets the address of a local order, which is gone after this block.
        page->SetQueryData(&order);
    }
    // For a form in this group the group alone is not enough: the bar is also switched to the
    // trade type of the command.
    if (auto* bar = view->GetTradeBar(); bar && command->kind == TradeCommand::Form && command->group == GroupFutOpt)
        bar->ChangeTrade(CTradeUtility::TransTTToTradeType(command->tradeType));
}

// Only in the trade workspace, and never away from orders that are being prepared.
void CTradeWorkspace::ShowReportOf(const COrder& sent)
{
    auto* bar = GetView() ? GetView()->GetTradeBar() : nullptr;
    // The order is turned into the text of a query command and goes the same way as an address.
    if (Frame().GetCurrentWorkspace() == TradeWorkspace && !(bar && bar->m_isMultiOrder))
        RunTradeCommand(CTradeFormatUtil::FormatQueryCommand(sent));
}

bool CTradeWorkspace::TakesAddress(const CString& address) const
{
    // The text has to begin with Q: and also parse as a command.
    return address.Find("Q:") == 0 && ParseTradeCommand(address);
}

bool CTradeWorkspace::OpenAddress(const CString& address, int)
{
    // The result says that the address was taken, not that its page could be opened.
    RunTradeCommand(address);
    return true;
}

bool CTradeWorkspace::QuoteToTrade(const CString& symbol, char side, double price)
{
    COrder order;
    // The selection stands last, so a symbol of another market does not move the workspace.
    if (!COrderUtil::SetSymbol(order, symbol) || order.market != GX_DEAL_OVERSEAS
        || !SelectGroupView(GroupOverseas, -1))
        return false;
    // A side that is neither buy nor sell becomes GX_BS_NONE, so no unknown character is cast into
    // the order.
    order.SetSide(side == GX_BS_BUY || side == GX_BS_SELL ? static_cast<GX_BS>(side) : GX_BS_NONE);
    order.orderType = GX_OT_NONE;
    order.price = price;
    return GetView()->FillOrderBar(order, CTradeUtility::GetPriceRuleOpt(&order));
}

static const COrder* FindFirstOrder(WPARAM action, LPARAM payload)
{
    // The action tells what the payload points to: one order for ActionAddToBucket, otherwise an
    // array. A null or empty array gives null.
    if (static_cast<int>(action) == ActionAddToBucket)
        return reinterpret_cast<COrder*>(payload);
    auto* orders = reinterpret_cast<COrderArray*>(payload);
    return orders && !orders->IsEmpty() ? orders->GetAt(0) : nullptr;
}

LRESULT CTradeWorkspace::AddToBucket(WPARAM action, LPARAM payload)
{
    auto* view = GetView();
    auto* order = FindFirstOrder(action, payload);
    // The order is tested first, so an empty request does not ask for a login.
    if (!order || Dock().AskForLogin())
        return 0;
    int group = view ? view->GetGroupIndex() : GroupNone, usual = GroupOfOrder(order->market, order->tradeType);
    bool isTwoLegsForOneRow = group == GroupStrategy && order->HasTwoLegs();
    // The shown group is used only if its bar has the same buttons as the usual group of the
    // order. In the strategy group an order with two legs also goes by its usual group.
    if (GetTradeBarButtonMask(group) != GetTradeBarButtonMask(usual) || isTwoLegsForOneRow)
        group = usual;
    // Once the bucket page has been opened the folder is no longer tried, even if there is no leaf
    // page and the result is 0.
    if (view && group != GroupNone && OpenGroupPage(group, LocationOrderBucket))
        return view->GetShownLeafPage() ? view->GetShownLeafPage()->SendMessage(WM_TRADE_ACTION, action, payload) : 0;
    auto* folder = FindFrameMgrFeature<IOrderFolderFeature>();
    return folder ? folder->SendToOrderFolder(action, payload, &Frame()) : 0;
}

LRESULT CTradeWorkspace::OnOpenView(WPARAM address, LPARAM payload)
{
    // Takes over the order that the sender has allocated, so it is deleted even when the page
    // cannot be opened.
    std::unique_ptr<COrder> order(reinterpret_cast<COrder*>(payload));
    // An address of 0x00020003 opens page 2 of group 3. HIWORD is not negative, so a page is
    // selected each time.
    auto* page = SelectGroupView(LOWORD(address), HIWORD(address)) ? GetView()->GetShownLeafPage() : nullptr;
    if (auto* form = dynamic_cast<CViewTrade*>(page); form && order)
        form->SetTradeBarOrder(order.get());
    else if (page && order)
        page->SetQueryData(order.get());
    return 1;
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CTradeWorkspace::OnUpdateGroup(CCmdUI* command)
{
    // Enabled without a test, as BuildGroupViewToolBar adds only groups that have passed HasGroup.
    command->Enable();
    command->SetCheck(GetView() && GetView()->GetGroupIndex() + FirstGroupId == static_cast<int>(command->m_nID));
}

void CTradeWorkspace::OnShowWorkspace(UINT id)
{
    Frame().SwitchWorkspace(id == ShowTradeWorkspace ? TradeWorkspace : ReportWorkspace);
}

void CTradeWorkspace::OnMenuPage(UINT id)
{
    // The distance from MenuStrategies is the index, so the command IDs up to MenuOverseasOrders
    // must follow one another and match the five entries of MenuGroups. The login is asked for
    // once the group is open.
    if (SelectGroupView(MenuGroups[id - MenuStrategies], -1))
        Dock().AskForLogin();
    // Posted whether or not the group could be selected, and handled after this method has
    // returned.
    if (id == MenuOverseasOrders)
        FrameWnd()->PostMessage(WM_COMMAND, MenuSmartOrders);
}

void CTradeWorkspace::OnUpdateMenuPage(CCmdUI* command)
{
    command->Enable(HasGroup(MenuGroups[command->m_nID - MenuStrategies]));
}
