/*
 * Decides for which client and account a part of a trade window works, and remembers it by window
 * name in the PlaceMemory of the login. FindWindow picks the name under which a part reads and
 * writes; Get then goes through FindClientMark and FindAccount, which store a first proposal where
 * nothing stands yet, so even these const calls write. Choose and ChooseClient store first and
 * then tell the other windows through the trade hub. Entries under the "unasked in" prefix are a
 * second record, of the account that orders may use without a question: AsksFor reads it, Confirm
 * and a choice write it.
 */
#include "libs/orders/AccountChoice.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/StockMgr2.h"

#include <ranges>

namespace {

// Parts of the keys in the place memory: Shown goes before what is remembered, Unasked before the
// name of the window. AllClients is a value that stands in the place of a client's mark.
constexpr auto Client = "client", AllClients = "*", Shown = "shown ", Unasked = "unasked in ";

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
    // Receivers run before this returns, which is why the address of the parameter is good enough,
    // and why callers store their change before they tell of it.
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
    // A list is tied to its window by one setting and a filter by the other; a form never stands
    // alone. A part that does takes its window as model and keeps its client for this run.
    bool standsAlone = m_place.part == TradePlace::List ? !setting.GetViewSyncAccView()
                                                        : m_place.part == TradePlace::Filter && !areWindowsOne;
    if (standsAlone)
        return { m_place.name, m_place.window, PlaceMemory::ThisRun };
    // With the windows joined, one opened from "frame 1/order bar" reads and writes under that
    // very name, so both turn together. A one-click form keeps its own name even then.
    if (areWindowsOne && !m_place.opener.IsEmpty() && m_place.part != TradePlace::OneClickForm)
        return { m_place.opener, {}, PlaceMemory::EveryRun };
    return { m_place.window, m_place.opener, PlaceMemory::EveryRun };
}

bool AccountChoice::IsIn(const TradeAccountChange& change) const
{
    // No name, as TellAll sends it, concerns every window.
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
    FindUnasked(window); // before anything else stands there
    if (m_place.part == TradePlace::Filter) {
        auto own = GetPlaces().Get(m_place.name, Client);
        // A filter is for all when the user said so, or when it stands alone and nothing was
        // chosen in it. If it belongs to its window, an empty entry means the client of that
        // window.
        if (own == AllClients || (own.IsEmpty() && window.name == m_place.name))
            return { Chosen::All };
    }
    auto* account = FindAccount(window, FindClientMark(window));
    return { account ? Chosen::One : Chosen::None, account };
}

bool AccountChoice::Shows(const CString& account) const
{
    auto* shown = Get().account;
    return shown && account == shown->id;
}

const AccInfo* AccountChoice::FindAccount(const Window& window, const CString& client) const
{
    auto accounts = ListAccounts(client);
    auto what = NameOfAccount(client);
    auto last = Recall(window.name, what);
    auto* account = FindMarked(accounts, last.mark);
    // A chosen account that has gone gives null, not a substitute, so no order slips to another
    // account. Without a client nothing is proposed either.
    if (account || last.isChosen || accounts.empty() || client.IsEmpty())
        return account;
    // The proposal is the account of the main window if he has it in this market, then the one
    // ticked as default, then his first.
    auto *ofModel = FindMarked(accounts, Recall(window.model, what).mark), *ticked = FindTicked(accounts);
    account = ofModel ? ofModel : ticked ? ticked : accounts.front();
    KeepFirst(window, what, GetMarkOf(account->id));
    return account;
}

PlaceMemory& AccountChoice::GetPlaces() const
{
    return DealMgr()->GetLogins(m_tsid).GetPlaces();
}

AccountChoice::Standing AccountChoice::Recall(const CString& window, const CString& what) const
{
    auto chosen = GetPlaces().Get(window, what);
    bool isChosen = !chosen.IsEmpty(); // earlier programs kept what a window of its own had only shown
    // A main window tells a choice from a proposal by the key: "client" is chosen, "shown client"
    // was only proposed. In a window of its own just the plain key counts.
    return { isChosen, isChosen || IsOwn(window) ? chosen : GetPlaces().Get(window, Shown + what) };
}

void AccountChoice::KeepFirst(const Window& window, const CString& what, const CString& mark) const
{
    // A window of its own keeps its proposal under the plain key, so Recall then reports it as
    // chosen and it no longer follows the main window. Open drops it.
    bool isOwn = IsOwn(window.name); // until it opens anew
    GetPlaces().Set(window.name, isOwn ? what : Shown + what, mark, isOwn ? PlaceMemory::ThisLogin : window.life);
}

CString AccountChoice::FindClientMark(const Window& window) const
{
    auto accounts = DealMgr()->GetLogins(m_tsid).GetAccountsFor(GX_DEAL_NONE);
    // What stands there is returned even while nobody is signed in, so the window waits for its
    // client and doesn't turn to another.
    if (auto kept = Recall(window.name, Client).mark; !kept.IsEmpty() || accounts.empty())
        return kept;
    // A ticked account of this market goes before one of any other market.
    auto *ofMarket = FindTicked(ListAccounts()), *ticked = ofMarket ? ofMarket : FindTicked(accounts);
    auto first = Recall(window.model, Client);
    if (first.mark.IsEmpty())
        first.mark = GetMarkOf(ticked ? CString(ticked->uid) : GetPlaces().GetUser());
    auto named = GetPlaces().Get(Unasked + window.model, Client);
    if (named.IsEmpty()) // who was only looked at isn't stored
        named = GetPlaces().Get(window.model, Client, PlaceMemory::EveryRun);
    // Named means that the main window's choice is the one meant for orders or stored for later
    // runs, and not just a look; where nothing was chosen, a ticked account will do.
    bool isNamed = first.isChosen ? first.mark == named : ticked != nullptr;
    // The form stays empty, and nothing is stored, so the next call tries again. A lone client
    // needs no naming.
    if (m_place.part == TradePlace::OneClickForm && !isNamed && first.mark != FindLoneClient())
        return {};
    KeepFirst(window, Client, first.mark);
    return first.mark;
}

CString AccountChoice::FindLoneClient() const
{
    auto accounts = DealMgr()->GetLogins(m_tsid).GetAccountsFor(GX_DEAL_NONE);
    auto isHis = [&](auto* one) { return CString(one->uid) == accounts.front()->uid; };
    // The check for empty is needed because all_of holds for an empty list, and there would be no
    // front to take the mark from.
    return !accounts.empty() && std::ranges::all_of(accounts, isHis) ? GetMarkOf(accounts.front()->uid) : CString();
}

CString AccountChoice::FindClient() const
{
    auto& accounts = DealMgr()->GetLogins(m_tsid).GetAccounts();
    auto isHis = [client = FindClientMark(FindWindow())](auto& account) { return client == GetMarkOf(account.uid); };
    auto found = std::ranges::find_if(accounts, isHis);
    // Empty when the client who stands there has no account in the login now, though his mark is
    // still kept.
    return found == accounts.end() ? CString() : CString(found->uid);
}

std::vector<const AccInfo*> AccountChoice::ListAccounts(const CString& client) const
{
    auto accounts = DealMgr()->GetLogins(m_tsid).GetAccountsFor(GX_DEAL_NONE);
    std::erase_if(accounts, [&](auto* account) {
        // Both have to fit: a kind of this place and, if a client is given, his mark.
        return !std::ranges::count(m_kinds, account->kind) || (!client.IsEmpty() && client != GetMarkOf(account->uid));
    });
    return accounts;
}

CString AccountChoice::NameOfAccount(const CString& client) const
{
    auto market = std::ranges::find_if(m_kinds, [](int kind) { return kind > 0; }); // the others come with any
    // Kinds 0 and 2 with the mark A give "account of A in 2". Places that share the first positive
    // kind share the entry, whatever other kinds they have.
    return "account of " + client + FormatText(" in %d", market == m_kinds.end() ? 0 : *market);
}

bool AccountChoice::Choose(const CString& id, Turn turn)
{
    auto* account = FindMarked(ListAccounts(), GetMarkOf(id));
    // Nothing has been written or told up to this point, so a failed choice leaves no trace.
    if (!account)
        return false;
    bool isInForm = m_place.part == TradePlace::Form || m_place.part == TradePlace::OneClickForm;
    bool isLook = turn == Look || !isInForm;
    auto window = FindWindow();
    CDealMgr::nAccLastType = account->kind;
    CDealMgr::LastTradeAccount(account->kind) = id;
    // A look at the account that already stands there writes nothing; a choice is always stored,
    // even of the same account, since it may have been only a proposal.
    if (!isLook || Get().account != account) {
        auto client = GetMarkOf(account->uid);
        auto life = isLook ? PlaceMemory::ThisRun : window.life;
        if (m_place.part == TradePlace::Filter)
            GetPlaces().Set(m_place.name, Client, client); // no longer all
        // Kept under the client's own key, so turning to another client and back finds this
        // account again.
        GetPlaces().Set(window.name, NameOfAccount(client), GetMarkOf(id), life);
        GetPlaces().Set(window.name, Client, client, life);
    }
    if (!isLook)
        NoteUnasked(account->uid, id);
    Tell({ .window = window.name, .market = isInForm ? account->kind : GX_ACCOUNT_NONE });
    return true;
}

void AccountChoice::ChooseClient(const CString& id, Turn turn)
{
    auto window = FindWindow();
    // Backwards, so that the first account of a kind is written last and stays: with A1 and A2 of
    // one kind, A2 is set and then A1.
    for (auto& account : DealMgr()->GetLogins(m_tsid).GetAccounts() | std::views::reverse) {
        if (id == account.uid)
            CDealMgr::LastTradeAccount(account.kind) = account.id;
    }
    GetPlaces().Set(window.name, Client, GetMarkOf(id), turn == Look ? PlaceMemory::ThisRun : window.life);
    if (turn == Choice) {
        // The old accounts are dropped before the client is noted; FindUnasked fills them in again
        // from what the window shows.
        GetPlaces().Forget(Unasked + window.name, PlaceMemory::ThisRun); // his accounts are those that stand there now
        GetPlaces().Set(Unasked + window.name, Client, GetMarkOf(id));
    }
    Tell({ .window = window.name, .takesOrders = turn == Choice });
}

CString AccountChoice::FindUnasked(const Window& window) const
{
    auto place = Unasked + window.name, client = GetPlaces().Get(place, Client);
    // Only a main window falls back on the lone client. With several signed in the client stays
    // empty, FindAccount proposes nothing, and the empty result matches no account, so the order
    // asks.
    if (client.IsEmpty() && window.model.IsEmpty())
        client = FindLoneClient();
    auto market = client + NameOfAccount({}), account = GetPlaces().Get(place, market);
    // Stored at once, so that a later look at another account doesn't make that one pass without a
    // question.
    if (auto* first = account.IsEmpty() ? FindAccount(window, client) : nullptr)
        GetPlaces().Set(place, market, account = GetMarkOf(first->id));
    return account;
}

void AccountChoice::NoteUnasked(const CString& client, const CString& account)
{
    auto place = Unasked + FindWindow().name, mark = GetMarkOf(client), last = GetPlaces().Get(place, Client);
    // Another client clears the accounts of the last one, so going back to him asks again. For the
    // same client the other markets stay.
    if (!last.IsEmpty() && last != mark)
        GetPlaces().Forget(place, PlaceMemory::ThisRun);
    GetPlaces().Set(place, Client, mark);
    GetPlaces().Set(place, mark + NameOfAccount({}), GetMarkOf(account));
}

bool AccountChoice::AsksFor(const CString& account) const
{
    auto accounts = DealMgr()->GetLogins(m_tsid).GetAccountsFor(GX_DEAL_NONE);
    auto isOnly = [&](auto* one) { return std::ranges::count(accounts, one->kind, &AccInfo::kind) == 1; };
    // With at most one account of each kind there is nothing to mix up.
    if (std::ranges::all_of(accounts, isOnly))
        return false;
    auto window = FindWindow();
    if (window.model.IsEmpty() || !GetPlaces().Get(Unasked + window.name, Client).IsEmpty())
        return FindUnasked(window) != GetMarkOf(account);
    // Nobody has been named in this window yet, so its main window answers: no question if it
    // shows the same account and wouldn't ask itself. A place made from a name alone has no
    // opener, so this goes just one step deep.
    AccountChoice main(m_tsid, window.model, m_kinds);
    return !main.Shows(account) || main.AsksFor(account);
}

void AccountChoice::Confirm(const CString& client, const CString& account)
{
    auto model = FindWindow().model;
    AccountChoice main(m_tsid, model, m_kinds);
    bool isFirst = !model.IsEmpty() && GetPlaces().Get(Unasked + model, Client).IsEmpty();
    // Asked before either note is written, because a note changes the answer of AsksFor. The main
    // window gets its note only if it has none and shows this account.
    if (isFirst && AsksFor(account) && main.Shows(account)) // one answer is enough for both
        main.NoteUnasked(client, account);
    NoteUnasked(client, account);
}

void AccountChoice::ChooseAll()
{
    // Under the filter's own name, so the other parts of the window keep their client.
    GetPlaces().Set(m_place.name, Client, AllClients);
}

void AccountChoice::Open()
{
    // Clears the proposal that KeepFirst left and the accounts that needed no question; the next
    // Get starts from the main window again.
    GetPlaces().Forget(m_place.window, PlaceMemory::ThisLogin);
    GetPlaces().Forget(Unasked + m_place.window, PlaceMemory::ThisRun);
    Tell({ .window = FindWindow().name });
}

void AccountChoice::TakeDefault(const CString& tsid, const CString& client, int kind)
{
    // Made only to build the key, which needs nothing but the kind.
    auto his = AccountChoice(tsid, {}, { kind }).NameOfAccount(GetMarkOf(client));
    // In whichever window, his account of that kind is forgotten, chosen or proposed, and so is a
    // client who was only proposed; the next reading can then find the new tick. A chosen client
    // stays.
    auto isMeant = [&](auto& what) { return what == his || what == Shown + his || what == Shown + CString(Client); };
    DealMgr()->GetLogins(tsid).GetPlaces().Forget(isMeant);
}
