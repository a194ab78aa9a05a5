#pragma once

#include "platform/coll/arrays.h"

class CAttrSetHelper;

// The customers whose reports a salesperson follows. Stored accounts begin with the four characters of the branch, and
// are shown to nobody of another branch.
class FollowedAccounts {
public:
    enum Type { Securities = 1, FuturesAndOptions = 2 };
    using Texts = std::vector<CString>;

    Texts GetAccounts() const;
    void SetAccounts(Texts accounts); // of the salesperson who has signed in
    std::vector<int> GetDisTypes() const; // never empty
    void SetDisTypes(std::vector<int> types); // empty: all

    // The stored forms. What is without a branch is taken only where `keepsBare` says so.
    Texts GetStoredAccounts() const;
    void SetStoredAccounts(const CString& branch, const Texts& accounts, bool keepsBare = false);
    const CString& GetBranch() const { return m_branch; }
    void LoadAccounts(const CAttrSetHelper& attributes); // throws CAttrSetException
    void SaveAccounts(CAttrSetHelper& attributes) const;

    bool operator==(const FollowedAccounts&) const = default;

protected:
    static constexpr std::size_t MostAccounts = 1000;
    static constexpr int BranchLength = 4;

    Texts m_accounts; // seven characters each
    std::vector<int> m_types; // in their order
    CString m_branch;
};

// "%.7d" of a number; any other text stays.
CString NormalizeAccount(const CString& text);
CString GetSalesBranch(); // of the salesperson who has signed in; empty for anybody else
