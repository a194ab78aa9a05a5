/*
 * Decides whose account a list shows, and of which kind. The choice itself lies with
 * AccountChoice, by service, place and kind. TakeUser comes first, since choices and remembered
 * values are looked up by the service it stores.
 */
#include "trade/reports/ListAccount.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeTexts.h"
#include "libs/text/Texts.h"

UINT GetAbsenceText(bool offersAccounts)
{
    if (!DealMgr()->IsConnected())
        return texts::PleaseLogIn;
    return offersAccounts ? UINT { trade_text::NoAccount } : texts::NoAccount;
}

bool ListAccount::TakeUser(const CString& tsid)
{
    auto user = DealMgr()->GetLogins(tsid).GetPlaces().GetUser();
    bool isOther = tsid != m_tsid || user != m_user;
    m_tsid = tsid;
    m_user = user;
    return isOther;
}

int ListAccount::Find(const std::vector<AccInfo>& offered) const
{
    auto* shown = GetChoice(m_kind).Get().account;
    // With nothing chosen for this kind, the first offered account of the same client names
    // another kind, and the choice for that one is tried.
    if (!shown) {
        auto client = GetChoice(m_kind).FindClient();
        auto his = std::ranges::find_if(offered, [&](auto& account) { return client == account.uid; });
        shown = his == offered.end() ? nullptr : GetChoice(his->kind).Get().account;
    }
    auto found = std::ranges::find_if(offered,
        [=](auto& account) { return shown && shown->kind == account.kind && CString(shown->id) == account.id; });
    return found == offered.end() ? -1 : static_cast<int>(found - offered.begin());
}

void ListAccount::Choose(const AccInfo& account)
{
    m_kind = account.kind;
    GetChoice(m_kind).Choose(account.id);
}

bool ListAccount::OnWindowTurned(const TradeAccountChange& change, const std::vector<AccInfo>& offered)
{
    bool isIn = GetChoice(m_kind).IsIn(change);
    // The kind moves only to a market of which the list offers an account. Otherwise it stays, yet
    // the caller still gets true and finds the account anew.
    if (isIn && std::ranges::count(offered, change.market, &AccInfo::kind) > 0)
        m_kind = change.market;
    return isIn;
}

CString ListAccount::Recall(const CString& what) const
{
    return DealMgr()->GetLogins(m_tsid).GetPlaces().Get(m_place.name, what);
}

void ListAccount::Remember(const CString& what, const CString& value) const
{
    DealMgr()->GetLogins(m_tsid).GetPlaces().Set(m_place.name, what, value);
}
