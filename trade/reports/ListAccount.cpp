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

int ListAccount::Find(const std::vector<AccInfo>& offered)
{
    if (std::ranges::count(offered, m_kind, &AccInfo::kind) == 0) {
        auto hasAccount = [this](auto& account) { return GetChoice(account.kind).Get().account != nullptr; };
        auto any = std::ranges::find_if(offered, hasAccount);
        m_kind = any == offered.end() ? m_kind : any->kind;
    }
    auto* shown = GetChoice(m_kind).Get().account;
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
