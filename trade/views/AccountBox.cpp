#include "trade/views/AccountBox.h"

#include "libs/files/LayoutUtil.h"
#include "libs/orders/Order.h"

namespace {

constexpr UINT AllAccountsText = 47265;

}

void CAccountBox::Show(const AccountChoice& choice, bool offersAll)
{
    Clear();
    m_choice = choice;
    for (auto* account : choice.ListAccounts())
        m_accounts.emplace_back(*account);
    if (offersAll && m_accounts.size() > 1)
        m_accounts.emplace(m_accounts.begin());
    for (auto& account : m_accounts)
        AddString(account ? CString(account->dispId) : GetString(AllAccountsText));
    LayoutUIUtil::CalcFitComboBoxWidth(this);
    ShowChoice();
}

void CAccountBox::Clear()
{
    ResetContent();
    m_accounts.clear();
}

void CAccountBox::ShowChoice()
{
    auto shown = m_choice->Get();
    auto isShown = [&](auto& one) { return one && shown.account && CString(one->id) == shown.account->id; };
    auto found = std::ranges::find_if(m_accounts, isShown);
    int index = found == m_accounts.end() ? -1 : static_cast<int>(found - m_accounts.begin());
    SetCurSel(shown.what == AccountChoice::Chosen::All && !IsEmpty() ? 0 : index);
}

bool CAccountBox::ShowsAll() const
{
    auto index = static_cast<std::size_t>(GetCurSel());
    return index < m_accounts.size() && !m_accounts[index];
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

void CAccountBox::OnChosen(const CWnd& page)
{
    if (auto* account = GetAccount())
        m_choice->Choose(CString(account->id), page);
    else if (ShowsAll())
        m_choice->ChooseAll();
}

void CAccountBox::TurnTo(const COrder& order)
{
    if (!m_choice)
        return;
    if (!m_accounts.empty() && !m_accounts.front())
        m_choice->ChooseAll();
    else
        m_choice->TakeFrom(order);
    ShowChoice();
}

bool CAccountBox::Follow(const TradeAccountChange& change, const CWnd& page)
{
    int before = GetCurSel();
    if (!m_choice || !m_choice->Follow(change, page))
        return false;
    ShowChoice();
    return GetCurSel() != before;
}
