#include "libs/orders/AccountChoice.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/StockMgr2.h"

#include <ranges>

namespace {

constexpr auto Client = "client", AllClients = "*", Shown = "shown ", Unconfirmed = "unconfirmed ";

CString NameAccountOf(const CString& client, int market)
{
    return "account of " + client + FormatText(" in %d", market);
}

const AccInfo* FindMarked(const std::vector<const AccInfo*>& accounts, const CString& mark)
{
    auto found = std::ranges::find_if(accounts, [&](auto* one) { return mark == GetMarkOf(one->id); });
    return found == accounts.end() ? nullptr : *found;
}

const AccInfo* FindTicked(const std::vector<const AccInfo*>& accounts)
{
    auto ticked = std::ranges::find_if(accounts, [](auto* one) { return DealMgr()->IsDefaultAccount(*one); });
    return ticked == accounts.end() ? nullptr : *ticked;
}

void Tell(TradeAccountChange change)
{
    GetTradeHub()->SendMessage(
        WM_TRADE_ACTION, static_cast<WPARAM>(ActionAccountChanged), reinterpret_cast<LPARAM>(&change));
}

}

AccountChoice::AccountChoice(const CString& tsid, const TradePlace& place, std::vector<int> kinds)
    : m_tsid(tsid)
    , m_place(place)
    , m_kinds(std::move(kinds))
{
}

// To which window the part belongs, by the two ticks of the user.
AccountChoice::Window AccountChoice::FindWindow() const
{
    auto& setting = *DealMgr()->GetTradeSetting();
    bool areWindowsOne = setting.GetViewSyncAccTrade() != 0;
    bool standsAlone = m_place.part == TradePlace::List ? !setting.GetViewSyncAccView()
                                                        : m_place.part == TradePlace::Filter && !areWindowsOne;
    if (standsAlone)
        return { m_place.name, m_place.window, PlaceMemory::ThisRun };
    if (areWindowsOne && !m_place.opener.IsEmpty() && m_place.part != TradePlace::OneClickForm)
        return { m_place.opener, {}, PlaceMemory::EveryRun };
    return { m_place.window, m_place.opener, PlaceMemory::EveryRun };
}

bool AccountChoice::IsIn(const TradeAccountChange& change) const
{
    return change.window.IsEmpty() || change.window == FindWindow().name;
}

void AccountChoice::TellAll()
{
    Tell({});
}

AccountChoice::Chosen AccountChoice::Get() const
{
    if (!DealMgr()->GetTradeService(m_tsid))
        return {};
    auto window = FindWindow();
    if (m_place.part == TradePlace::Filter) {
        auto own = GetPlaces().Get(m_place.name, Client);
        if (own == AllClients || (own.IsEmpty() && window.name == m_place.name))
            return { Chosen::All };
    }
    auto client = FindClientMark(window);
    if (client.IsEmpty())
        return {};
    auto accounts = ListAccountsOf(client);
    auto what = NameOfAccount(client);
    auto last = Recall(window.name, what);
    auto* account = FindMarked(accounts, last.mark);
    if (!account && !last.isChosen && !accounts.empty()) {
        auto *ofModel = FindMarked(accounts, Recall(window.model, what).mark), *ticked = FindTicked(accounts);
        account = ofModel ? ofModel : ticked ? ticked : accounts.front();
        KeepFirst(window, what, GetMarkOf(account->id));
    }
    return { account ? Chosen::One : Chosen::None, account };
}

PlaceMemory& AccountChoice::GetPlaces() const
{
    return DealMgr()->GetLogins(m_tsid).GetPlaces();
}

AccountChoice::Standing AccountChoice::Recall(const CString& window, const CString& what) const
{
    auto chosen = GetPlaces().Get(window, what);
    if (!chosen.IsEmpty() || IsOwn(window)) // earlier programs kept what such a window had only shown
        return { !chosen.IsEmpty(), chosen };
    return { false, GetPlaces().Get(window, Shown + what) };
}

void AccountChoice::KeepFirst(const Window& window, const CString& what, const CString& mark) const
{
    if (IsOwn(window.name)) // until it opens anew
        GetPlaces().Set(window.name, what, mark, PlaceMemory::ThisLogin);
    else
        GetPlaces().Set(window.name, Shown + what, mark, window.life);
}

CString AccountChoice::FindClientMark(const Window& window) const
{
    auto client = Recall(window.name, Client).mark;
    if (!client.IsEmpty())
        return client;
    client = FindFirstClient(window);
    if (!client.IsEmpty())
        KeepFirst(window, Client, client);
    return client;
}

CString AccountChoice::FindFirstClient(const Window& window) const
{
    auto accounts = DealMgr()->GetLogins(m_tsid).GetAccountsFor(GX_DEAL_NONE);
    if (accounts.empty())
        return {};
    auto *ofMarket = FindTicked(ListAccounts()), *ticked = ofMarket ? ofMarket : FindTicked(accounts);
    auto first = Recall(window.model, Client);
    if (first.mark.IsEmpty())
        first.mark = GetMarkOf(ticked ? CString(ticked->uid) : GetPlaces().GetUser());
    bool isNamed = (first.isChosen || ticked) && GetPlaces().Get(window.model, Unconfirmed + first.mark) != "yes";
    bool isMeant = m_place.part != TradePlace::OneClickForm || isNamed
        || std::ranges::all_of(accounts, [&](auto* one) { return first.mark == GetMarkOf(one->uid); });
    return isMeant ? first.mark : CString();
}

CString AccountChoice::FindClient() const
{
    auto& accounts = DealMgr()->GetLogins(m_tsid).GetAccounts();
    auto isHis = [client = FindClientMark(FindWindow())](auto& account) { return client == GetMarkOf(account.uid); };
    auto found = std::ranges::find_if(accounts, isHis);
    return found == accounts.end() ? CString() : CString(found->uid);
}

bool AccountChoice::IsFor(const CString& client) const
{
    return FindClientMark(FindWindow()) == GetMarkOf(client);
}

std::vector<const AccInfo*> AccountChoice::ListAccountsOf(const CString& client) const
{
    auto accounts = DealMgr()->GetLogins(m_tsid).GetAccountsFor(GX_DEAL_NONE);
    std::erase_if(accounts, [&](auto* account) {
        return !std::ranges::count(m_kinds, account->kind) || (!client.IsEmpty() && client != GetMarkOf(account->uid));
    });
    return accounts;
}

CString AccountChoice::NameOfAccount(const CString& client) const
{
    auto market
        = std::ranges::find_if(m_kinds, [](int kind) { return kind > 0; }); // those without a kind come with any
    return NameAccountOf(client, market == m_kinds.end() ? 0 : *market);
}

bool AccountChoice::Choose(const CString& id, Turn turn) const
{
    auto accounts = ListAccounts();
    auto found = std::ranges::find_if(accounts, [&](auto* one) { return id == one->id; });
    if (found == accounts.end())
        return false;
    bool isInForm = m_place.part == TradePlace::Form || m_place.part == TradePlace::OneClickForm;
    bool isLook = turn == Look || !isInForm;
    auto window = FindWindow();
    int kind = (*found)->kind;
    CDealMgr::nAccLastType = kind;
    CDealMgr::LastTradeAccount(kind) = id;
    if (!isLook || Get().account != *found) {
        auto client = GetMarkOf((*found)->uid);
        auto life = isLook ? PlaceMemory::ThisRun : window.life;
        if (m_place.part == TradePlace::Filter)
            GetPlaces().Set(m_place.name, Client, client); // no longer all
        GetPlaces().Set(window.name, NameOfAccount(client), GetMarkOf(id), life);
        TurnTo(window, client, life);
    }
    Tell({ .window = window.name, .market = isInForm ? kind : GX_ACCOUNT_NONE });
    return true;
}

void AccountChoice::ChooseClient(const CString& id, Turn turn) const
{
    auto window = FindWindow();
    for (auto& account : DealMgr()->GetLogins(m_tsid).GetAccounts() | std::views::reverse) {
        if (id == account.uid)
            CDealMgr::LastTradeAccount(account.kind) = account.id;
    }
    TurnTo(window, GetMarkOf(id), turn == Look ? PlaceMemory::ThisRun : window.life);
    Tell({ .window = window.name, .takesOrders = turn == Choice });
}

void AccountChoice::TurnTo(const Window& window, const CString& client, PlaceMemory::Life life) const
{
    auto note = [&](const CString& whom, const char* isUnconfirmed) {
        if (GetPlaces().Get(window.name, Unconfirmed + whom).IsEmpty())
            GetPlaces().Set(window.name, Unconfirmed + whom, isUnconfirmed);
    };
    auto before = FindClientMark(window); // who was there without a look, unless its model had him by one
    note(before, GetPlaces().Get(window.model, Unconfirmed + before) == "yes" ? "yes" : "no");
    if (life == PlaceMemory::ThisRun)
        note(client, "yes");
    else
        GetPlaces().Set(window.name, Unconfirmed + client, "no");
    GetPlaces().Set(window.name, Client, client, life);
}

bool AccountChoice::IsUnconfirmed(const CString& client) const
{
    auto window = FindWindow();
    auto what = Unconfirmed + GetMarkOf(client), here = GetPlaces().Get(window.name, what);
    return (here.IsEmpty() ? GetPlaces().Get(window.model, what) : here) == "yes";
}

void AccountChoice::Confirm(const CString& client) const
{
    GetPlaces().Set(FindWindow().name, Unconfirmed + GetMarkOf(client), "no");
}

void AccountChoice::ChooseAll() const
{
    GetPlaces().Set(m_place.name, Client, AllClients);
}

void AccountChoice::Open() const
{
    GetPlaces().ForgetLogin(m_place.window);
    Tell({ .window = FindWindow().name });
}

void AccountChoice::TakeDefault(const CString& tsid, const CString& client, int kind)
{
    auto his = NameAccountOf(GetMarkOf(client), kind);
    auto isMeant = [&](auto& what) { return what == his || what == Shown + his || what == Shown + CString(Client); };
    DealMgr()->GetLogins(tsid).GetPlaces().Forget(isMeant);
}
