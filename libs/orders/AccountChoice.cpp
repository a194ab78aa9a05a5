#include "libs/orders/AccountChoice.h"

#include "libs/orders/DealMgr.h"
#include "platform/toolkit/docking/MiniWnd.h"

namespace {

constexpr auto Client = "client", AllClients = "*", Nobody = "?";

CString NameOfAccount(const CString& client, const std::vector<int>& kinds)
{
    CString name = "account of " + client + " in";
    for (int kind : kinds)
        name += kind ? CString(FormatText(" %d", kind)) : CString(); // accounts without a kind come with any
    return name;
}

// Of all whom the user signs in, also while somebody can't be.
bool IsOnlyClient(const CString& id, const CTradeServiceQot& service)
{
    CStringArray known;
    if (auto* store = DealMgr()->GetAccMgrIF())
        store->GetUIDList(&known);
    return std::ranges::all_of(service.GetAccounts(), [&](auto& account) { return id == account.uid; })
        && std::ranges::all_of(known, [&](auto& other) { return id.CompareNoCase(other) == 0; });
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
    auto& places = service->GetPlaces();
    auto client = places.Get(m_place.name, Client);
    if (client == AllClients || (client.IsEmpty() && m_use == Use::Prepared))
        return { Chosen::All };
    if (client.IsEmpty()) {
        auto first = FindFirstClient(*service);
        client = first.client;
        if (client.IsEmpty())
            return {};
        places.Propose(m_place.name, Client, client, first.life);
    }
    auto accounts = ListAccountsOf(client);
    auto name = NameOfAccount(client, m_kinds);
    auto id = places.Get(m_place.name, name);
    auto found = std::ranges::find_if(accounts, [&](auto* one) { return id == GetMarkOf(one->id); });
    if (found != accounts.end())
        return { Chosen::One, *found };
    // One that nobody chose may have been hidden or renumbered since. Another stands in for it, of the same client.
    auto* first = places.IsChosen(m_place.name, name) ? nullptr : FindFirstAccount(*service, client);
    if (!first)
        return {};
    places.Propose(m_place.name, name, GetMarkOf(first->id), id.IsEmpty() ? m_place.life : PlaceMemory::ThisLogin);
    return { Chosen::One, first };
}

CString AccountChoice::FindClient() const
{
    auto* service = DealMgr()->GetTradeService(m_tsid);
    if (!service)
        return {};
    auto client = service->GetPlaces().Get(m_place.name, Client);
    auto& accounts = service->GetAccounts();
    auto found = std::ranges::find_if(accounts, [&](auto& account) { return client == GetMarkOf(account.uid); });
    return found == accounts.end() ? CString() : CString(found->uid);
}

bool AccountChoice::IsForAnother() const
{
    auto* service = DealMgr()->GetTradeService(m_tsid);
    auto client = service ? service->GetPlaces().Get(m_place.name, Client) : CString();
    return !client.IsEmpty() && client != FindFirstClient(*service).client;
}

std::vector<const AccInfo*> AccountChoice::ListAccountsOf(const CString& client) const
{
    auto* service = DealMgr()->GetTradeService(m_tsid);
    auto accounts = service ? service->GetAccountsFor(GX_DEAL_NONE) : std::vector<const AccInfo*>();
    std::erase_if(accounts, [&](auto* account) {
        return !std::ranges::count(m_kinds, account->kind) || (!client.IsEmpty() && client != GetMarkOf(account->uid));
    });
    return accounts;
}

// Where nobody has chosen yet. Empty: none has such an account.
AccountChoice::First AccountChoice::FindFirstClient(CTradeServiceQot& service) const
{
    auto accounts = ListAccounts();
    if (accounts.empty())
        return {};
    auto& places = service.GetPlaces();
    auto model = places.Get(m_place.beginsAs, Client);
    if (!model.IsEmpty() && (m_use != Use::OneClickForm || places.IsChosen(m_place.beginsAs, Client)))
        return { model, std::min(m_place.life, places.GetLife(m_place.beginsAs, Client)) };
    auto usual = std::ranges::find_if(accounts, [](auto* one) { return DealMgr()->IsDefaultAccount(*one); });
    if (usual != accounts.end())
        return { GetMarkOf((*usual)->uid), m_place.life };
    auto* first = accounts.front();
    if (m_use == Use::OneClickForm && !IsOnlyClient(first->uid, service))
        return { Nobody }; // also when the others leave
    bool standsIn = places.HasDefaults(); // for the one who has been ticked
    return { GetMarkOf(first->uid), standsIn ? PlaceMemory::ThisLogin : m_place.life };
}

// That of the place as which this one begins, else the one that he has ticked. Null: he has none, or has chosen there
// one that is gone.
const AccInfo* AccountChoice::FindFirstAccount(CTradeServiceQot& service, const CString& client) const
{
    auto accounts = ListAccountsOf(client);
    auto name = NameOfAccount(client, m_kinds);
    auto model = service.GetPlaces().Get(m_place.beginsAs, name);
    auto found = std::ranges::find_if(accounts, [&](auto* one) { return model == GetMarkOf(one->id); });
    if (found == accounts.end() && service.GetPlaces().IsChosen(m_place.beginsAs, name))
        return nullptr;
    if (found == accounts.end())
        found = std::ranges::find_if(accounts, [](auto* one) { return DealMgr()->IsDefaultAccount(*one); });
    return found != accounts.end() ? *found : accounts.empty() ? nullptr : accounts.front();
}

void AccountChoice::KeepClient(const CString& id) const
{
    if (auto* service = DealMgr()->GetTradeService(m_tsid))
        service->GetPlaces().Set(m_place.name, Client, GetMarkOf(id), m_place.life);
}

void AccountChoice::Keep(const CString& clientId, const CString& accountId, const std::vector<int>& kinds) const
{
    KeepClient(clientId);
    if (auto* service = DealMgr()->GetTradeService(m_tsid))
        service->GetPlaces().Set(
            m_place.name, NameOfAccount(GetMarkOf(clientId), kinds), GetMarkOf(accountId), m_place.life);
}

bool AccountChoice::Choose(const CString& id, const CWnd& window)
{
    auto accounts = ListAccounts();
    auto found = std::ranges::find_if(accounts, [&](auto* one) { return id == one->id; });
    if (found == accounts.end())
        return false;
    auto chosen = **found; // the service may have others while the neighbours follow
    Keep(chosen.uid, chosen.id, m_kinds);
    bool isList = m_use == Use::List;
    if (!isList || DealMgr()->GetTradeSetting()->GetViewSyncAccView())
        DealMgr()->ChooseAccount(chosen, isList, &window, m_place.name);
    return true;
}

void AccountChoice::ChooseAll()
{
    if (auto* service = DealMgr()->GetTradeService(m_tsid))
        service->GetPlaces().Set(m_place.name, Client, AllClients);
}

void AccountChoice::TakeFrom(const COrder& order)
{
    auto* service = DealMgr()->GetTradeService(m_tsid);
    auto* account = service ? service->FindAccount(order.account, order.market) : nullptr;
    auto client = account ? CString(account->uid) : order.userId;
    Keep(client.IsEmpty() ? order.account : client, order.account, m_kinds); // a client whom nobody knows is away
    DealMgr()->TellFormsIn(m_place.name);
}

void AccountChoice::Take(const AccInfo& account)
{
    Keep(account.uid, account.id, m_kinds);
}

bool AccountChoice::Follow(const TradeAccountChange& change, const CWnd& window)
{
    if (change.place == m_place.name)
        return true;
    auto* service = DealMgr()->GetTradeService(m_tsid);
    bool isList = m_use == Use::List, isKnown = service && service->FindAccount(change.account);
    if (!isKnown || change.frame != GetTradeFrame(window) // else another broker's
        || (isList ? !DealMgr()->GetTradeSetting()->GetViewSyncAccView() : change.isForViews))
        return false;
    auto* shown = Get().account;
    bool isOtherMarket
        = !std::ranges::count(m_kinds, change.kind) || (change.staysInMarket && shown && shown->kind != change.kind);
    bool turnsToClient = change.isOfClient && m_use == Use::Form;
    if (!isOtherMarket)
        Keep(change.client, change.account, m_kinds);
    else if (turnsToClient) // he has his own accounts there, or none
        KeepClient(change.client);
    else if (shown && change.client == shown->uid) // once the window turns to that market
        Keep(change.client, change.account, { change.kind });
    return !isOtherMarket || turnsToClient;
}
