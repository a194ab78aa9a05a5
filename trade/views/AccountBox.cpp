#include "trade/views/AccountBox.h"

#include "libs/files/LayoutUtil.h"
#include "libs/orders/DealMgr.h"

namespace {

constexpr UINT AllAccountsText = 47265;

}

bool CAccountBox::Fill(const std::vector<AccInfo>& accounts, bool offersAll)
{
    CString chosen = GetAccount() ? GetAccount()->id : "";
    ResetContent();
    m_accounts.assign(accounts.begin(), accounts.end());
    if (m_accounts.empty())
        return false;
    if (offersAll && m_accounts.size() > 1)
        m_accounts.emplace(m_accounts.begin());
    for (auto& account : m_accounts)
        AddString(account ? CString(account->dispId) : GetString(AllAccountsText));
    LayoutUIUtil::CalcFitComboBoxWidth(this);
    SetCurSel(0);
    return Select(chosen);
}

void CAccountBox::FillToOrder(const std::vector<AccInfo>& accounts, GX_DEAL market)
{
    auto* usual = DealMgr()->GetDefaultAccount(market);
    if (!Fill(accounts, false) && usual)
        Select(usual->id);
}

const AccInfo* CAccountBox::GetAccount() const
{
    auto index = static_cast<std::size_t>(m_hWnd ? GetCurSel() : -1);
    return index < m_accounts.size() && m_accounts[index] ? &*m_accounts[index] : nullptr;
}

const AccInfo* CAccountBox::Find(const CString& id) const
{
    auto found = std::ranges::find_if(m_accounts, [&](auto& one) { return one && id.CompareNoCase(one->id) == 0; });
    return found == m_accounts.end() ? nullptr : &**found;
}

bool CAccountBox::Select(const CString& id)
{
    auto isIt = [&](auto& one) { return one && id.CompareNoCase(one->id) == 0; };
    auto found = std::ranges::find_if(m_accounts, isIt);
    if (found == m_accounts.end())
        return false;
    SetCurSel(static_cast<int>(found - m_accounts.begin()));
    return true;
}
