/*
 * Holds a list of accounts with the branch they belong to; GetAccounts gives them out only while
 * the signed-in branch, asked anew from the hub, is the same. In memory the accounts are without
 * the branch; the stored forms put it in front and take it off again. Types are kept sorted and
 * without duplicates, so that equal choices compare equal.
 */
#include "trade/customers/FollowedAccounts.h"

#include "libs/files/AttrSet.h"
#include "services/StockMgr.h"

#include <algorithm>

namespace {

constexpr int AccountLength = 7;

bool IsDisType(int type)
{
    return type == FollowedAccounts::Securities || type == FollowedAccounts::FuturesAndOptions;
}

}

CString NormalizeAccount(const CString& text)
{
    bool isNumber
        = !text.IsEmpty() && std::ranges::all_of(std::string_view(text), [](char c) { return c >= '0' && c <= '9'; });
    int number = isNumber ? std::atoi(text) : 0;
    // "123" becomes "0000123", while "12A", "0" and an empty text come back unchanged.
    return number ? CString(FormatText("%.7d", number)) : text;
}

CString GetSalesBranch()
{
    constexpr int OwnBranch = 0;
    CString branch, second;
    if (auto* hub = GetSymbolHub())
        hub->GetVelInfoText(branch, second, OwnBranch, TRUE);
    return branch;
}

FollowedAccounts::Texts FollowedAccounts::GetAccounts() const
{
    return GetSalesBranch() == m_branch ? m_accounts : Texts();
}

void FollowedAccounts::SetAccounts(Texts accounts)
{
    std::erase(accounts, "");
    // For a user of another branch GetAccounts is empty, so setting an empty list ends here.
    if (accounts == GetAccounts())
        return; // those of another branch stay
    m_accounts = std::move(accounts);
    if (auto branch = GetSalesBranch(); !branch.IsEmpty()) // else he has logged out meanwhile
        m_branch = branch;
}

std::vector<int> FollowedAccounts::GetDisTypes() const
{
    return m_types.empty() ? std::vector<int> { Securities, FuturesAndOptions } : m_types;
}

void FollowedAccounts::SetDisTypes(std::vector<int> types)
{
    std::erase_if(types, [](int type) { return !IsDisType(type); });
    std::ranges::sort(types);
    types.erase(std::unique(types.begin(), types.end()), types.end());
    m_types = std::move(types);
}

FollowedAccounts::Texts FollowedAccounts::GetStoredAccounts() const
{
    Texts stored;
    for (auto& account : m_accounts)
        stored.push_back(m_branch + account);
    return stored;
}

void FollowedAccounts::SetStoredAccounts(const CString& branch, const Texts& accounts, bool keepsBare)
{
    m_branch = branch;
    m_accounts.clear();
    for (auto& account : accounts) {
        // With branch "1234", "12340000123" is kept as "0000123". A longer text with another
        // beginning is dropped.
        bool isBare = account.GetLength() == AccountLength;
        if (isBare && keepsBare)
            m_accounts.push_back(account);
        else if (!isBare && branch.GetLength() == BranchLength && account.Find(branch) == 0)
            m_accounts.push_back(account.Mid(BranchLength));
    }
    if (m_accounts.size() > MostAccounts)
        m_accounts.resize(MostAccounts);
}

void FollowedAccounts::LoadAccounts(const CAttrSetHelper& attributes)
{
    CString branch;
    Texts accounts;
    attributes.GetOptionalAttr("BID", branch, GetSalesBranch());
    attributes.GetOptionalAttr("Accounts", accounts, Texts());
    // Accounts saved while m_branch was empty carry no prefix, so bare ones must be let in here.
    SetStoredAccounts(branch, accounts, true);
}

void FollowedAccounts::SaveAccounts(CAttrSetHelper& attributes) const
{
    attributes.SetAttr("BID", m_branch);
    attributes.SetAttr("Accounts", GetStoredAccounts());
}
