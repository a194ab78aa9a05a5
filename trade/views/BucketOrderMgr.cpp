/*
 * Keeps the user's order buckets, stores them as XML and takes their orders through a send. Stored
 * orders first land in a bucket's m_absent as text and become live ones once account and symbol
 * are found; when a client leaves they go back. A send gives each order a new CID, which links the
 * caller's copy, the stored one and the answer. While a CID is in m_sending, its order is locked.
 * Listeners run inside Tell and may call back into the store, so much of the code passes copies
 * and looks buckets up again by key.
 */
#include "trade/views/BucketOrderMgr.h"

#include "libs/broker/gxorders.h"
#include "libs/files/UserFile.h"
#include "libs/orders/ActReportConfig.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Common.h"
#include "libs/quotes/TradedSymbol.h"
#include "platform/base/log.h"
#include "platform/com/guid.h"

namespace {

constexpr std::size_t BucketOrderMostTabs = 10; // of a group
constexpr auto SentName = "CID"; // also of a refused order, which may turn up after the next login
constexpr UINT NotSavedText = 45158;
constexpr UINT NotInBucketText = 45159;
constexpr UINT ChangesLostText = 45180;

// One without an account, as it comes with imported settings, is nobody's until the user sends it.
bool FindAccount(COrder& order)
{
    if (order.account.IsEmpty())
        return true;
    auto* account = DealMgr()->FindAccountOf(order);
    if (!account)
        return false;
    order.SetAccount(*account);
    // An order that already names a TSID keeps it; only an empty one gets the active one.
    if (order.TSID.IsEmpty())
        order.TSID = DealMgr()->GetActServiceTSID();
    return true;
}

bool IsClientAway(const COrder& order)
{
    return !order.account.IsEmpty() && !DealMgr()->FindAccountOf(order);
}

// None: its symbol is no longer there. A stock that has gone to another board has its name there.
std::optional<COrder> ReadListed(const CString& xml)
{
    COrder order;
    if (!order.ReadXML(xml))
        return {};
    // The id is brought up to date before IsListed is asked, or a stock that changed boards would
    // count as gone.
    order.symbol = GetPresentId(order.symbol);
    return order.IsListed() ? std::optional(order) : std::nullopt;
}

bool IsListed(const CString& xml)
{
    return ReadListed(xml).has_value();
}

void AddXml(XmlNode& parent, const CString& xml)
{
    if (XmlDocument document; document.LoadText(xml))
        parent.AddCopy(document.GetRoot());
}

CString ToStored(const COrder& order)
{
    XmlDocument document;
    document.LoadText(order.GetXML());
    auto root = document.GetRoot();
    // The number is added as an attribute beside what GetXML writes, and FromStored reads it back.
    // Without it an answer after a restart couldn't be matched to its order.
    if (!order.CID.IsEmpty())
        root.SetAttribute(SentName, order.CID);
    return root.GetXml();
}

// What stays after it was accepted is another order when it is sent again, and the legs that stay are another strategy.
void BeginAnew(COrder& kept)
{
    // Without the old CID, FindSent no longer takes this order for the one that was accepted.
    kept.CID.Empty();
    kept.result = {};
    if (!(kept.state & ORDER_STRATEGYLEG) || kept.ClosesStrategy()) // that has the key of what it ends
        return;
    // The new tag is computed from the old one, so legs that are concluded one by one still end up
    // with equal tags and need not know of each other.
    kept.tag = CUrlReplace::EncryptMD5(kept.tag); // the same one for all of them
    kept.state &= ~ORDER_ENDSSTRATEGY;
}

// None while its account or symbol isn't there.
std::optional<COrder> FromStored(const CString& xml)
{
    XmlDocument document;
    auto order = ReadListed(xml);
    // FindAccount comes last, as it writes the account into the order and is only of use for one
    // that can be read and is listed.
    if (!order || !document.LoadText(xml) || !FindAccount(*order))
        return {};
    FillForeignMarket(*order);
    order->CID = document.GetRoot().GetAttribute(SentName);
    order->tradeDate = std::max(order->tradeDate, CTime(1)); // an unknown day is an earlier one
    return order;
}

}

// ---- A bucket -----------------------------------------------------------------------------------------------------

BOOL CBucketTabItem::GetOrders(COrderArray* orders) const
{
    if (!orders)
        return FALSE;
    for (auto& order : m_orders)
        orders->Add(order.get());
    return TRUE;
}

int CBucketTabItem::CountAway() const
{
    // Absent orders whose symbol is gone are kept in the file but not counted here, since no
    // sign-in would bring them back.
    return static_cast<int>(std::ranges::count_if(m_absent, IsListed));
}

COrder& CBucketTabItem::Append(const COrder& order)
{
    static int lastNumber = 0; // over all buckets and logins: no key comes twice
    // The vector holds pointers, so the returned reference stays valid when later orders make it
    // grow.
    auto& stored = *m_orders.emplace_back(std::make_unique<COrder>(order));
    // For Inst "A", Type 1 and the third order appended since the program started, the key is
    // A_1_3.
    stored.bucketKey = FormatText("%s_%d_%d", Inst, Type, ++lastNumber);
    return stored;
}

COrder* CBucketTabItem::FindOrder(const CString& orderKey) const
{
    auto found = std::ranges::find(m_orders, orderKey, [](auto& order) { return order->bucketKey; });
    return orderKey.IsEmpty() || found == m_orders.end() ? nullptr : found->get();
}

COrder* CBucketTabItem::FindSent(const CString& cid) const
{
    auto found = std::ranges::find(m_orders, cid, [](auto& order) { return order->CID; });
    // Orders that were never sent all have an empty CID, so without this check an empty one would
    // find the first of them.
    return cid.IsEmpty() || found == m_orders.end() ? nullptr : found->get();
}

void CBucketTabItem::Remove(const COrder* order)
{
    // The tick goes first: erasing destroys the order, and its key can't be read afterwards.
    m_ticked.erase(order->bucketKey);
    std::erase_if(m_orders, [=](auto& stored) { return stored.get() == order; });
}

void CBucketTabItem::Read(const XmlNode& node)
{
    Inst = node.GetAttribute("Inst");
    Type = node.GetAttributeInt("Type");
    Name = node.GetAttribute("Name");
    Key = node.GetAttribute("Key");
    ActiveTab = node.GetAttributeInt("ActiveTab");
    KeepOrder = node.GetAttributeInt("KeepOrder");
    // Every child starts as absent, and RecallOrders then takes out what can be used. Loading and
    // a later sign-in thus share one path, and an order that can't be used yet keeps its text.
    for (auto& child : node.GetChildren())
        m_absent.push_back(child.GetXml());
    RecallOrders();
}

std::vector<COrder*> CBucketTabItem::RecallOrders()
{
    std::vector<COrder*> recalled;
    std::erase_if(m_absent, [&](auto& xml) {
        auto order = FromStored(xml);
        // Append adds to m_orders, not to the list being erased from, so it may run inside the
        // predicate. A recalled order goes to the end of the bucket, whatever its place was
        // before.
        if (order)
            recalled.push_back(&Append(*order));
        return order.has_value();
    });
    return recalled;
}

std::vector<COrder> CBucketTabItem::PutAwayOrders(const std::set<CString>& sending)
{
    std::vector<COrder> away;
    std::erase_if(m_orders, [&](auto& order) {
        // An order that is being sent stays even if its client has left, because the answer has to
        // find it. SendOrders calls FollowAccounts once more when it is through.
        bool isAway = IsClientAway(*order) && !sending.contains(order->CID);
        if (isAway) {
            m_absent.push_back(ToStored(*order));
            away.push_back(*order);
        }
        return isAway;
    });
    return away;
}

void CBucketTabItem::Write(XmlNode node) const
{
    node.SetAttribute("Inst", Inst);
    node.SetAttribute("Type", Type);
    node.SetAttribute("Name", Name);
    node.SetAttribute("Key", Key);
    node.SetAttribute("ActiveTab", ActiveTab);
    node.SetAttribute("KeepOrder", KeepOrder);
    // Live orders are written first, then the absent ones with the text they were kept as. Saving
    // while a client is away therefore loses none of his orders.
    for (auto& order : m_orders)
        AddXml(node, ToStored(*order));
    for (auto& xml : m_absent)
        AddXml(node, xml);
}

// ---- The file -----------------------------------------------------------------------------------------------------

CBucketOrderMgr::CBucketOrderMgr(std::function<void()> saveLater)
    : m_changes(std::move(saveLater))
{
}

BOOL CBucketOrderMgr::Load(const char* folder)
{
    // Must come first, while m_path and m_tabs still belong together; later the old buckets would
    // be gone or go to the new folder.
    SaveChanges();
    m_tabs.clear();
    m_changes.Forget();
    m_path = CString(folder) + "\\" + FileName;
    bool isRead = Read();
    // Sent also when reading failed, because the earlier buckets are gone in either case and the
    // listeners' pointers to them with them.
    BucketChangeNotice notice { .kind = BucketChange::Reloaded };
    m_listeners.Send(WM_BUCKET_CHANGED, reinterpret_cast<WPARAM>(&notice), 0);
    return isRead;
}

bool CBucketOrderMgr::Read()
{
    XmlDocument document;
    if (!LoadUserFile(document, m_path, "BucketTabs"))
        return false;
    for (auto& node : document.GetRoot().GetChildren()) {
        auto tab = std::make_unique<CBucketTabItem>();
        tab->Read(node);
        // The bucket isn't in m_tabs yet, so FindTab can't find the bucket itself, only an earlier
        // one with the same key. Of two equal keys the first one read keeps it.
        if (tab->Key.IsEmpty() || FindTab(tab->Key))
            tab->Key = FormatGuidText(CreateGuid());
        m_tabs.push_back(std::move(tab));
    }
    // Waits until all buckets are in m_tabs, since Conclude searches there for the order an answer
    // belongs to.
    for (auto& tab : m_tabs) {
        for (auto& order : tab->m_orders)
            SettleIfUnclear(*order);
    }
    return true;
}

void CBucketOrderMgr::SettleIfUnclear(const COrder& order) const
{
    // Orders in m_sending are left out, as SendOrders is still waiting for their answer.
    if (order.GetOutcome() == OrderOutcome::Unclear && !m_sending.contains(order.CID))
        DealMgr()->SettleUnclearOrder(order);
}

void CBucketOrderMgr::FollowAccounts()
{
    if (!DealMgr()->IsConnected()) // after a logout they stay as they were
        return;
    struct Change {
        BucketChange kind;
        CString tabKey;
        COrder order;
    };
    // Changes are collected as copies and told only after the loop. A listener may add or remove
    // buckets, which would upset an iteration over m_tabs, and so each bucket is also looked up
    // again by its key.
    std::vector<Change> changes;
    for (auto& tab : m_tabs) {
        for (auto& order : tab->PutAwayOrders(m_sending))
            changes.push_back({ BucketChange::OrderRemoved, tab->Key, order });
        for (auto* order : tab->RecallOrders())
            changes.push_back({ BucketChange::OrderAdded, tab->Key, *order });
    }
    for (auto& change : changes) {
        if (change.kind == BucketChange::OrderAdded)
            SettleIfUnclear(change.order);
        if (auto* tab = FindTab(change.tabKey))
            Tell(change.kind, nullptr, *tab, &change.order);
    }
}

BOOL CBucketOrderMgr::Save(const char* path)
{
    // A null or empty path means the file of the last Load. Before any Load that is empty too, and
    // nothing is written.
    CString target = path && *path ? CString(path) : m_path;
    if (target.IsEmpty())
        return FALSE;
    XmlDocument document;
    auto root = document.CreateRoot("BucketTabs");
    for (auto& tab : m_tabs)
        tab->Write(root.AddChild("Tab"));
    bool isSaved = document.SaveFile(target, GetXmlEncoding());
    // A copy written elsewhere doesn't count as saving, so changes stay pending for the user's own
    // file.
    if (target == m_path)
        m_changes.OnSaved(isSaved);
    return isSaved;
}

std::optional<std::string> CBucketOrderMgr::RemoveAccounts(std::string_view file)
{
    XmlDocument document;
    if (!document.LoadBytes(file))
        return {};
    for (auto& tab : document.GetRoot().GetChildren()) {
        std::vector<COrder> orders;
        for (auto& node : tab.GetChildren()) {
            // The order is read in place at the end of the list and taken off again if that fails,
            // so unreadable nodes don't reach the new content.
            if (!orders.emplace_back().ReadXML(node.GetXml()))
                orders.pop_back();
        }
        tab.RemoveChildren();
        for (auto& order : orders) {
            if (order.GetOutcome() == OrderOutcome::Unclear) // the broker may have it already
                continue;
            for (auto* text : { &order.account, &order.accountText, &order.TSID, &order.brokerId })
                text->Empty();
            // Written from GetXML and not through ToStored, so the sent number isn't added for the
            // other user.
            AddXml(tab, order.GetXML());
        }
    }
    return document.ToBytes(GetXmlEncoding());
}

int CBucketOrderMgr::CountOrders(std::string_view file)
{
    XmlDocument document;
    document.LoadBytes(file);
    std::ptrdiff_t count = 0;
    // Only the symbol decides here. Accounts aren't looked up, so orders of clients who aren't
    // signed in count as well.
    for (auto& tab : document.GetRoot().GetChildren())
        count += std::ranges::count_if(tab.GetChildren(), [](auto& node) { return IsListed(node.GetXml()); });
    return static_cast<int>(count);
}

void CBucketOrderMgr::SaveChanges()
{
    m_changes.SaveNow([this] { return Save(); }, ChangesLostText, m_path);
}

// ---- Buckets ------------------------------------------------------------------------------------------------------

CBucketTabItem* CBucketOrderMgr::AddTab(HWND sender, const CString& inst, int type, int position, const CString& name)
{
    auto group = GetGroupTabs(inst, type);
    if (group.size() >= BucketOrderMostTabs) {
        LogProblem("CBucketOrderMgr::AddTab() exceeded max count ");
        return nullptr;
    }
    auto index = std::clamp(position, 0, static_cast<int>(group.size()));
    auto place = m_tabs.end();
    // The position counts within the group, but m_tabs mixes all groups, so the place is found
    // through a neighbour. In a group of two, position 5 is clamped to 2 and the bucket goes right
    // after the second; position 0 puts it right before the first. The first bucket of a group
    // goes to the end.
    if (!group.empty()) {
        auto* neighbour = group[std::max(index - 1, 0)];
        place = std::ranges::find(m_tabs, neighbour, [](auto& tab) { return tab.get(); }) + (index > 0 ? 1 : 0);
    }
    auto& tab = **m_tabs.insert(place, std::make_unique<CBucketTabItem>());
    tab.Inst = inst;
    tab.Type = type;
    tab.Name = name;
    tab.Key = FormatGuidText(CreateGuid());
    OnChanged();
    Tell(BucketChange::TabAdded, sender, tab, nullptr, index);
    return &tab;
}

BOOL CBucketOrderMgr::RemoveTab(HWND sender, const CString& tabKey)
{
    auto* tab = FindTab(tabKey);
    if (tab && std::ranges::any_of(tab->m_orders, [this](auto& order) { return m_sending.contains(order->CID); }))
        return FALSE;
    // Told before erasing, so that listeners can still use the bucket. As they may change the list
    // meanwhile, the erasing goes by key and not by the pointer found above. An unknown key gives
    // TRUE without recording a change.
    if (tab)
        Tell(BucketChange::TabRemoved, sender, *tab);
    if (std::erase_if(m_tabs, [&](auto& each) { return each->Key == tabKey; }))
        OnChanged();
    return TRUE;
}

BOOL CBucketOrderMgr::RenameTab(HWND sender, const CString& tabKey, const CString& name)
{
    auto* tab = FindTab(tabKey);
    if (!tab)
        return FALSE;
    tab->Name = name;
    OnChanged();
    Tell(BucketChange::TabRenamed, sender, *tab);
    return TRUE;
}

BOOL CBucketOrderMgr::ReorderTabs(HWND sender, const CString& inst, int type, const std::vector<CBucketTabItem*>& order)
{
    // Refuses a list that lacks a bucket of the group, names one twice or has one from elsewhere.
    // The lookups in the loop below rely on this to find each bucket.
    if (order.empty() || !std::ranges::is_permutation(order, GetGroupTabs(inst, type)))
        return FALSE;
    auto place = m_tabs.begin();
    for (std::size_t i = 0; i < order.size(); ++i, ++place) {
        // Only places held by this group are filled, so other groups don't move. With A1, X, A2,
        // A3 and the wanted order A3, A1, A2, the first swap gives A3, X, A2, A1, the second A3,
        // X, A1, A2, and the third swaps A2 with itself.
        place = std::find_if(place, m_tabs.end(), [&](auto& tab) { return tab->IsInGroup(inst, type); });
        auto next = std::ranges::find(m_tabs, order[i], [](auto& tab) { return tab.get(); });
        std::iter_swap(place, next);
    }
    OnChanged();
    BucketChangeNotice notice { .kind = BucketChange::TabsReordered, .sender = sender, .inst = inst, .type = type };
    m_listeners.Send(WM_BUCKET_CHANGED, reinterpret_cast<WPARAM>(&notice), 0);
    return TRUE;
}

BOOL CBucketOrderMgr::IsNameUsed(const CString& name, int type, const CString& inst) const
{
    return std::ranges::any_of(m_tabs, [&](auto& tab) { return tab->IsInGroup(inst, type) && tab->Name == name; });
}

BOOL CBucketOrderMgr::SetActiveTab(const CString& inst, int type, int index)
{
    auto group = GetGroupTabs(inst, type);
    // An index outside the group, such as -1, unmarks all its buckets. That is recorded as a
    // change too, though the result is FALSE.
    for (int i = 0; i < std::ssize(group); ++i)
        group[i]->ActiveTab = i == index;
    OnChanged();
    return index >= 0 && index < std::ssize(group);
}

BOOL CBucketOrderMgr::SetKeepOrder(const CString& tabKey, int keeps)
{
    auto* tab = FindTab(tabKey);
    if (!tab)
        return FALSE;
    // Setting the same value again neither records a change nor sends a notice.
    if (std::exchange(tab->KeepOrder, keeps) != keeps) {
        OnChanged();
        Tell(BucketChange::KeepingChanged, nullptr, *tab);
    }
    return TRUE;
}

std::vector<CBucketTabItem*> CBucketOrderMgr::GetGroupTabs(const CString& inst, int type) const
{
    std::vector<CBucketTabItem*> group;
    for (auto& tab : m_tabs) {
        if (tab->IsInGroup(inst, type))
            group.push_back(tab.get());
    }
    return group;
}

CBucketTabItem* CBucketOrderMgr::FindTab(const CString& tabKey) const
{
    auto found = std::ranges::find(m_tabs, tabKey, [](auto& tab) { return tab->Key; });
    return found == m_tabs.end() ? nullptr : found->get();
}

void CBucketOrderMgr::Tell(BucketChange kind, HWND sender, CBucketTabItem& tab, const COrder* order, int index) const
{
    BucketChangeNotice notice { kind, sender, tab.Inst, tab.Type, index, &tab, order };
    m_listeners.Send(WM_BUCKET_CHANGED, reinterpret_cast<WPARAM>(&notice), 0);
}

// ---- Orders -------------------------------------------------------------------------------------------------------

BOOL CBucketOrderMgr::AddOrder(HWND sender, const CString& tabKey, const COrder& order, CString* orderKey)
{
    auto* tab = FindTab(tabKey);
    // In a notice a null sender means the store itself, so whoever adds an order has to name a
    // window.
    if (!tab || !sender)
        return FALSE;
    // This is a copy, so the notice stays valid even if a listener removes the stored order while
    // it is being told.
    auto stored = tab->Append(order);
    tab->m_ticked.insert(stored.bucketKey);
    if (orderKey)
        *orderKey = stored.bucketKey;
    OnChanged();
    Tell(BucketChange::OrderAdded, sender, *tab, &stored);
    return TRUE;
}

bool CBucketOrderMgr::IsBeingSent(const COrder& stored) const
{
    return stored.GetOutcome() == OrderOutcome::Unclear || m_sending.contains(stored.CID);
}

BOOL CBucketOrderMgr::UpdateOrder(HWND sender, const CString& tabKey, const COrder& order)
{
    auto* tab = FindTab(tabKey);
    auto* stored = tab ? tab->FindOrder(order.bucketKey) : nullptr;
    if (!stored || IsBeingSent(*stored))
        return FALSE;
    auto changed = order;
    if (std::pair(changed.price, changed.priceType) != std::pair(stored->price, stored->priceType))
        DealMgr()->GetOrderTDate(&changed);
    if (changed.symbol != stored->symbol || changed.leg2.symbol != stored->leg2.symbol) { // what became of the last one
        // With the old CID gone, a late answer for the former symbol can't find this order and
        // overwrite its result.
        changed.CID.Empty();
        changed.result = {};
    }
    *stored = changed;
    OnChanged();
    Tell(BucketChange::OrderUpdated, sender, *tab, &changed);
    return TRUE;
}

void CBucketOrderMgr::TickOrder(const CString& tabKey, const CString& orderKey, bool isTicked)
{
    auto* tab = FindTab(tabKey);
    auto* stored = tab ? tab->FindOrder(orderKey) : nullptr;
    if (!stored)
        return;
    // The tick of an order that is being sent doesn't change, but the notice below goes out all
    // the same. A window that has already drawn the other state can then show the stored one
    // again.
    if (!IsBeingSent(*stored)) {
        tab->m_ticked.erase(orderKey);
        if (isTicked)
            tab->m_ticked.insert(orderKey);
    }
    auto shown = *stored;
    Tell(BucketChange::OrderUpdated, nullptr, *tab, &shown);
}

BOOL CBucketOrderMgr::RemoveOrder(HWND sender, const CString& tabKey, const COrder& order)
{
    auto removed = order; // it may be the stored one
    auto* tab = FindTab(tabKey);
    // Only m_sending blocks a removal. An order that is merely unclear, as after a restart, may be
    // removed, though UpdateOrder refuses to change it.
    if (auto* stored = tab ? tab->FindOrder(removed.bucketKey) : nullptr; stored && m_sending.contains(stored->CID))
        return FALSE;
    if (tab)
        Tell(BucketChange::OrderRemoved, sender, *tab, &removed);
    // The listeners have just run and may have removed the bucket or the order, so both are looked
    // up again before anything is erased.
    tab = FindTab(tabKey);
    if (auto* stored = tab ? tab->FindOrder(removed.bucketKey) : nullptr) {
        tab->Remove(stored);
        OnChanged();
    }
    return TRUE;
}

// ---- Sending ------------------------------------------------------------------------------------------------------

UINT CBucketOrderMgr::FindObstacle(const CString& tabKey, const COrderArray& orders) const
{
    auto* tab = FindTab(tabKey);
    std::set<const COrder*> rows;
    for (auto* order : orders) {
        auto* stored = tab ? tab->FindOrder(order->bucketKey) : nullptr;
        // The insertion fails when two entries lead to the same stored order, which would
        // otherwise be sent twice.
        if (!stored || !rows.insert(stored).second)
            return NotInBucketText;
        if (IsBeingSent(*stored))
            return trade_text::StillUnclear;
    }
    return 0;
}

int CBucketOrderMgr::SendOrders(
    const CString& tabKey, const COrderArray& orders, int* openReport, CWnd* owner, CWnd* view)
{
    if (openReport)
        *openReport = 0;
    if (auto obstacle = FindObstacle(tabKey, orders))
        return qoShowMessage(owner, obstacle, MB_OK | MB_ICONWARNING), 0;
    std::vector<CString> cids;
    for (auto* order : orders) {
        order->ResetNewOrderResData();
        // The caller's order and the stored one get the same new number. By it StoreLeaving finds
        // the stored one before it leaves, and Conclude when the answer is there.
        order->CID = cids.emplace_back(GxPNewClientOrderID());
        // FindObstacle has just found each of these orders in the bucket, so neither lookup can
        // give null.
        auto& stored = *FindTab(tabKey)->FindOrder(order->bucketKey);
        auto offset = stored.offsetType;
        stored = *order;
        stored.offsetType = offset; // what the order leaves with isn't kept
    }
    // Locks the orders before SendOrder runs messages. From here on UpdateOrder, RemoveOrder and
    // RemoveTab refuse them, and a second send is stopped by FindObstacle.
    m_sending.insert(cids.begin(), cids.end());
    OnChanged();
    // The store may be destroyed while SendOrder runs messages. Members may only be touched after
    // `life` has been checked, which is why the callback asks it as well.
    std::weak_ptr life = m_life;
    auto onLeaving = [&] { return life.expired() ? GetString(NotSavedText) : StoreLeaving(cids); };
    int result = DealMgr()->SendOrder(orders, AUTH_NEWORDER, openReport, owner, view, ConfirmBySettings, onLeaving);
    if (life.expired())
        return result;
    // Conclude takes each CID out of m_sending, so one that is left hasn't been dealt with. This
    // runs whatever `result` is, or the orders would stay locked.
    if (std::ranges::any_of(cids, [this](auto& cid) { return m_sending.contains(cid); })) // else a notice has told
        OnOrdersAnswered(orders);
    FollowAccounts(); // they stayed while it was open what becomes of them
    return result;
}

Verdict CBucketOrderMgr::StoreLeaving(const std::vector<CString>& cids)
{
    for (auto& tab : m_tabs) {
        for (auto& cid : cids) {
            if (auto* leaving = tab->FindSent(cid)) {
                // Marked before Save, so that the file already calls the orders unclear when they
                // go out. If the program ends before the answer, the next Read asks to have them
                // settled.
                leaving->result.SetLeaving();
                DealMgr()->GetOrderTDate(leaving); // the question may have stood over a night
                auto shown = *leaving;
                Tell(BucketChange::OrderUpdated, nullptr, *tab, &shown);
            }
        }
    }
    // If the file can't be written, the text is returned as the verdict in place of a valid one.
    return Save() ? Verdict::Valid() : GetString(NotSavedText);
}

void CBucketOrderMgr::OnOrdersAnswered(const COrderArray& orders)
{
    bool areSettled = std::ranges::count(orders, OrderOutcome::Unclear, &COrder::GetOutcome) == 0;
    for (auto* order : orders)
        Conclude(*order, areSettled);
    // Writes at once, without waiting for the request that saveLater made, so the file doesn't go
    // on calling settled orders unclear.
    if (m_changes.Exist())
        Save();
}

void CBucketOrderMgr::Conclude(const COrder& answered, bool areSettled)
{
    // The lock goes even when no bucket has the order any more, otherwise its CID would stay in
    // the set for good.
    m_sending.erase(answered.CID);
    auto found = std::ranges::find_if(m_tabs, [&](auto& tab) { return tab->FindSent(answered.CID); });
    if (found == m_tabs.end())
        return;
    auto& tab = **found;
    auto& stored = *tab.FindSent(answered.CID);
    OnChanged();
    stored.result = answered.result;
    if (answered.GetOutcome() == OrderOutcome::Accepted && !tab.KeepOrder) {
        // If 4 of 10 were refused, the order stays with a quantity of 4 and counts as refused,
        // with the broker's text. If nothing was refused it leaves the bucket; the copy is for the
        // notice, as Remove destroys the stored one.
        double rest = GetRefusedQty(answered);
        if (rest <= 0) {
            auto sent = stored;
            tab.Remove(&stored);
            return Tell(BucketChange::OrderRemoved, nullptr, tab, &sent);
        }
        stored.SetQty(rest);
        stored.result.Refuse(answered.result.GetErrorText());
    }
    // Still accepted at this point means that the bucket keeps its orders, since the branch above
    // has either removed the order or marked its rest as refused.
    bool isAccepted = stored.GetOutcome() == OrderOutcome::Accepted;
    if (isAccepted)
        BeginAnew(stored);
    // An accepted order loses its tick, so the next press doesn't send it again. A refused one
    // keeps it only when no order sent with it is unclear.
    if (isAccepted || !areSettled)
        tab.m_ticked.erase(stored.bucketKey);
    auto shown = stored;
    Tell(BucketChange::OrderUpdated, nullptr, tab, &shown);
}

// Gives 36 characters, hexadecimal with leading zeros, four hyphens and no braces: a Data1 of 0x2A
// begins the text with 0000002A.
CString FormatGuidText(const GUID& guid)
{
    auto& last = guid.Data4;
    return FormatText("%08lX-%04X-%04x-%02X%02X-%02X%02X%02X%02X%02X%02X", guid.Data1, guid.Data2, guid.Data3, last[0],
        last[1], last[2], last[3], last[4], last[5], last[6], last[7]);
}
