/*
 * Fills a combo box from an AccountChoice and hands the user's selection back to it. Each list
 * entry has its counterpart at the same index of m_accounts, where an empty optional at the front
 * stands for all accounts. The stored choice is only dereferenced when there are entries, and only
 * Show adds those.
 */
#include "trade/views/AccountBox.h"

#include "libs/files/LayoutUtil.h"

namespace {

constexpr UINT AllAccountsText = 47265;

}

void CAccountBox::Show(const AccountChoice& choice, bool offersAll)
{
    Clear();
    m_choice = choice;
    for (auto* account : choice.ListAccounts())
        m_accounts.emplace_back(*account);
    // With a single account the extra entry would mean the same, so it is left out.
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

bool CAccountBox::ShowsAll() const
{
    // No selection is -1, which becomes a huge unsigned index and fails the range check.
    auto index = static_cast<std::size_t>(GetCurSel());
    return index < m_accounts.size() && !m_accounts[index];
}

const AccInfo* CAccountBox::GetAccount() const
{
    // Before the window exists there is no selection to ask for, so -1 stands in.
    auto index = static_cast<std::size_t>(m_hWnd ? GetCurSel() : -1);
    return index < m_accounts.size() && m_accounts[index] ? &*m_accounts[index] : nullptr;
}

const AccInfo* CAccountBox::Find(const CString& id) const
{
    auto found = std::ranges::find_if(m_accounts, [&](auto& one) { return one && id.CompareNoCase(one->id) == 0; });
    return found == m_accounts.end() ? nullptr : &**found;
}

void CAccountBox::OnChosen(AccountChoice::Turn turn)
{
    if (auto* account = GetAccount())
        m_choice->Choose(CString(account->id), turn);
    else if (ShowsAll())
        m_choice->ChooseAll();
}

void CAccountBox::Select(const CString& id)
{
    auto isMeant = [&](auto& one) { return one && id.CompareNoCase(one->id) == 0; };
    auto found = std::ranges::find_if(m_accounts, isMeant);
    SetCurSel(found == m_accounts.end() ? -1 : static_cast<int>(found - m_accounts.begin()));
}

void CAccountBox::TurnTo(const CString& id)
{
    bool offersAll = !m_accounts.empty() && !m_accounts.front();
    if (offersAll)
        m_choice->ChooseAll();
    offersAll ? void(SetCurSel(0)) : Select(id);
}

bool CAccountBox::ShowChoice()
{
    int before = GetCurSel();
    auto shown = m_choice ? m_choice->Get() : AccountChoice::Chosen();
    Select(shown.account ? CString(shown.account->id) : CString());
    // Without an entry for all accounts, index 0 is the first account, such as the only one there
    // is.
    if (shown.what == AccountChoice::Chosen::All && !IsEmpty())
        SetCurSel(0);
    return GetCurSel() != before;
}
