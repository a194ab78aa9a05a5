#include "libs/orders/AccountChoice.h"

#include "libs/orders/DealMgr.h"
#include "platform/toolkit/docking/MiniWnd.h"

namespace {

constexpr auto Client = "client", AllClients = "*", Shown = "shown ";

CString NameOfAccount(const CString& client, const std::vector<int>& kinds)
{
    CString name = "account of " + client + " in";
    for (int kind : kinds)
        name += kind ? CString(FormatText(" %d", kind)) : CString(); // accounts without a kind come with any
    return name;
}

const AccInfo* FindMarked(const std::vector<const AccInfo*>& accounts, const CString& mark)
{
    auto found = std::ranges::find_if(accounts, [&](auto* one) { return mark == GetMarkOf(one->id); });
    return found == accounts.end() ? nullptr : *found;
}

const AccInfo* FindUsual(const std::vector<const AccInfo*>& accounts)
{
    auto ticked = std::ranges::find_if(accounts, [](auto* one) { return DealMgr()->IsDefaultAccount(*one); });
    return ticked == accounts.end() ? accounts.front() : *ticked;
}

}

HWND GetTradeFrame(const CWnd& window)
{
    auto* top = window.GetTopLevelParent();
    while (auto* owner = dynamic_cast<CXTPDockingPaneMiniWnd*>(top) ? top->GetOwner() : nullptr)
        top = owner->GetTopLevelParent();
    return top->m_hWnd;
}

AccountChoice::AccountChoice(const CString& tsid, const TradePlace& place, std::vector<int> kinds, Use use)
    : m_tsid(tsid)
    , m_place(place)
    , m_kinds(std::move(kinds))
    , m_use(use)
{
}

AccountChoice::Chosen AccountChoice::Get() const
{
    auto* service = DealMgr()->GetTradeService(m_tsid);
    if (!service)
        return {};
    auto client = Recall(m_place.name, Client);
    if (client.mark == AllClients || (client.mark.IsEmpty() && m_use == Use::Prepared))
        return { Chosen::All };
    if (client.mark.IsEmpty()) {
        client = FindFirstClient();
        if (client.mark.IsEmpty())
            return {};
        KeepFirst(Client, client);
    }
    auto accounts = ListAccountsOf(client.mark);
    auto name = NameOfAccount(client.mark, m_kinds);
    auto last = Recall(m_place.name, name);
    auto* account = FindMarked(accounts, last.mark);
    if (!account && !last.isChosen && !accounts.empty()) {
        auto* ofModel = FindMarked(accounts, Recall(m_place.beginsAs, name).mark);
        account = ofModel ? ofModel : FindUsual(accounts);
        KeepFirst(name, { false, GetMarkOf(account->id) });
    }
    return { account ? Chosen::One : Chosen::None, account };
}

AccountChoice::Standing AccountChoice::Recall(const CString& place, const CString& what) const
{
    auto& places = DealMgr()->GetLogins(m_tsid).GetPlaces();
    auto chosen = places.Get(place, what);
    if (!chosen.IsEmpty())
        return { true, chosen };
    bool countsShown = m_use != Use::OneClickForm || place != m_place.name; // earlier programs kept that there, too
    return { false, countsShown ? places.Get(place, Shown + what) : CString() };
}

void AccountChoice::Keep(const CString& what, const Standing& value, PlaceMemory::Life life) const
{
    auto& places = DealMgr()->GetLogins(m_tsid).GetPlaces();
    places.Set(m_place.name, value.isChosen ? what : Shown + what, value.mark, life);
}

void AccountChoice::KeepFirst(const CString& what, const Standing& value) const
{
    if (m_use == Use::OneClickForm)
        Keep(what, { true, value.mark }, PlaceMemory::ThisLogin);
    else
        Keep(what, value, m_place.life);
}

AccountChoice::Standing AccountChoice::FindFirstClient() const
{
    auto accounts = ListAccounts();
    if (accounts.empty())
        return {};
    auto* usual = FindUsual(accounts);
    auto first = Recall(m_place.beginsAs, Client);
    if (first.mark.IsEmpty())
        first.mark = GetMarkOf(usual->uid);
    bool isMeant = first.isChosen || DealMgr()->IsDefaultAccount(*usual)
        || std::ranges::all_of(accounts, [&](auto* one) { return first.mark == GetMarkOf(one->uid); });
    return isMeant || m_use != Use::OneClickForm ? first : Standing {};
}

CString AccountChoice::FindClient() const
{
    auto& accounts = DealMgr()->GetLogins(m_tsid).GetAccounts();
    auto isHis
        = [client = Recall(m_place.name, Client).mark](auto& account) { return client == GetMarkOf(account.uid); };
    auto found = std::ranges::find_if(accounts, isHis);
    return found == accounts.end() ? CString() : CString(found->uid);
}

std::vector<const AccInfo*> AccountChoice::ListAccountsOf(const CString& client) const
{
    auto accounts = DealMgr()->GetLogins(m_tsid).GetAccountsFor(GX_DEAL_NONE);
    std::erase_if(accounts, [&](auto* account) {
        return !std::ranges::count(m_kinds, account->kind) || (!client.IsEmpty() && client != GetMarkOf(account->uid));
    });
    return accounts;
}

void AccountChoice::KeepClient(const CString& id) const
{
    Keep(Client, { true, GetMarkOf(id) }, m_place.life);
}

void AccountChoice::Keep(
    const CString& clientId, const CString& accountId, const std::vector<int>& kinds, PlaceMemory::Life life) const
{
    auto client = GetMarkOf(clientId);
    Keep(Client, { true, client }, life);
    Keep(NameOfAccount(client, kinds), { true, GetMarkOf(accountId) }, life);
}

bool AccountChoice::Choose(const CString& id, const CWnd& window)
{
    auto accounts = ListAccounts();
    auto found = std::ranges::find_if(accounts, [&](auto* one) { return id == one->id; });
    if (found == accounts.end())
        return false;
    auto chosen = **found; // the service may have others while the neighbours follow
    Keep(chosen.uid, chosen.id, m_kinds, m_place.life);
    bool isList = m_use == Use::List;
    if (!isList || DealMgr()->GetTradeSetting()->GetViewSyncAccView())
        DealMgr()->ChooseAccount(chosen, isList, &window, m_place.name);
    return true;
}

void AccountChoice::ChooseAll()
{
    Keep(Client, { true, AllClients }, PlaceMemory::ThisRun);
}

void AccountChoice::TakeFrom(const COrder& order)
{
    auto* account = DealMgr()->GetLogins(m_tsid).FindAccount(order.account, order.market);
    auto client = account ? CString(account->uid) : order.userId;
    // A client whom nobody knows is away.
    Keep(client.IsEmpty() ? order.account : client, order.account, m_kinds, PlaceMemory::ThisRun);
    DealMgr()->TellFormsIn(m_place.name);
}

void AccountChoice::Take(const AccInfo& account)
{
    Keep(account.uid, account.id, m_kinds, PlaceMemory::ThisRun);
}

bool AccountChoice::IsInStepWith(const TradeAccountChange& change) const
{
    auto frameOf = [](const CString& place) { return place.Left(place.Find("/")); };
    bool isByForm = !change.place.IsEmpty() && !change.staysInMarket;
    return isByForm && !change.isForViews && frameOf(change.place) == frameOf(m_place.name);
}

bool AccountChoice::Follow(const TradeAccountChange& change, const CWnd& window)
{
    if (change.place == m_place.name)
        return true;
    bool isList = m_use == Use::List, isKnown = DealMgr()->GetLogins(m_tsid).FindAccount(change.account);
    if (isKnown && m_use == Use::Form && IsInStepWith(change)) {
        Keep(change.client, change.account, { change.kind }, m_place.life);
        return true;
    }
    if (!isKnown || change.frame != GetTradeFrame(window) // else another broker's
        || (isList ? !DealMgr()->GetTradeSetting()->GetViewSyncAccView() : change.isForViews))
        return false;
    auto* shown = Get().account;
    bool isOtherMarket
        = !std::ranges::count(m_kinds, change.kind) || (change.staysInMarket && shown && shown->kind != change.kind);
    bool turnsToClient = change.isOfClient && m_use == Use::Form;
    bool isLook = change.staysInMarket && !change.isOfClient;
    auto life = isLook ? PlaceMemory::ThisRun : m_place.life;
    if (!isOtherMarket)
        Keep(change.client, change.account, m_kinds, life);
    else if (turnsToClient) // he has his own accounts there, or none
        KeepClient(change.client);
    else if (shown && change.client == shown->uid) // once the window turns to that market
        Keep(change.client, change.account, { change.kind }, life);
    return !isOtherMarket || turnsToClient;
}

void AccountChoice::TakeDefault(const CString& tsid, const CString& client, int kind)
{
    auto his = NameOfAccount(GetMarkOf(client), {}), ofKind = CString(FormatText(" %d", kind));
    auto isMeant = [&](auto& what) {
        int at = what.Find(his);
        return what == Shown + CString(Client) || (at >= 0 && what.Find(ofKind, at + his.GetLength()) > 0);
    };
    DealMgr()->GetLogins(tsid).GetPlaces().Forget(isMeant);
}
