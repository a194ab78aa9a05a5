#include "trade/reports/ListAccount.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeTexts.h"
#include "libs/text/Texts.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"

UINT GetAbsenceText(bool offersAccounts)
{
    if (!DealMgr()->IsConnected())
        return texts::PleaseLogIn;
    return offersAccounts ? UINT { trade_text::NoAccount } : texts::NoAccount;
}

AccountChoice ListAccount::ChooseAmong(std::vector<int> kinds) const
{
    return { m_tsid, m_place, std::move(kinds), AccountChoice::Use::List };
}

bool ListAccount::TakeUser(const CString& tsid)
{
    auto user = DealMgr()->GetLogins(tsid).GetPlaces().GetUser();
    bool isOther = tsid != m_tsid || user != m_user;
    m_tsid = tsid;
    m_user = user;
    return isOther;
}

int ListAccount::Find(const std::vector<AccInfo>& offered)
{
    if (std::ranges::count(offered, m_kind, &AccInfo::kind) == 0) {
        std::vector<int> kinds;
        std::ranges::transform(offered, std::back_inserter(kinds), &AccInfo::kind);
        std::ranges::sort(kinds);
        kinds.erase(std::ranges::unique(kinds).begin(), kinds.end());
        if (auto* any = ChooseAmong(kinds).Get().account)
            m_kind = any->kind;
    }
    auto* shown = ChooseAmong({ m_kind }).Get().account;
    auto found = std::ranges::find_if(offered,
        [=](auto& account) { return shown && shown->kind == account.kind && CString(shown->id) == account.id; });
    return found == offered.end() ? -1 : static_cast<int>(found - offered.begin());
}

// A list that floats belongs to its main frame, unless its window has an order form of its own.
const CWnd& ListAccount::GetNeighbour(const CWnd& list) const
{
    auto* frame = GetMainFrameOf(&list);
    return frame && m_place.beginsAs == GetOrderBarPlace(frame).name ? *frame->GetWnd() : list;
}

void ListAccount::Choose(const AccInfo& account, const CWnd& list)
{
    m_kind = account.kind;
    ChooseAmong({ m_kind }).Choose(account.id, GetNeighbour(list));
}

void ListAccount::Take(const AccInfo& account)
{
    m_kind = account.kind;
    ChooseAmong({ m_kind }).Take(account);
}

bool ListAccount::Follow(const TradeAccountChange& change, const std::vector<AccInfo>& offered, const CWnd& list)
{
    bool mayTurn = !change.staysInMarket && std::ranges::count(offered, change.kind, &AccInfo::kind) > 0;
    int kind = mayTurn ? change.kind : m_kind;
    if (!ChooseAmong({ kind }).Follow(change, GetNeighbour(list)))
        return false;
    m_kind = kind;
    return true;
}

CString ListAccount::Recall(const CString& what) const
{
    return DealMgr()->GetLogins(m_tsid).GetPlaces().Get(m_place.name, what);
}

void ListAccount::Remember(const CString& what, const CString& value) const
{
    DealMgr()->GetLogins(m_tsid).GetPlaces().Set(m_place.name, what, value);
}
