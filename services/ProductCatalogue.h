#pragma once

#include "libs/market/rwtypes.h"
#include "platform/text/time.h"

#include <map>
#include <span>
#include <vector>

// A quote product that the user can buy, or an add-on of one.
struct CECOrder {
    CString ID;
    CString IDList; // of the entitlements that it covers
    CString Display;
    CString SubIDList;
    CString Cost;
    CString SubDisplay;
    CString StartDate;
    CString EndDate;
    std::vector<CECOrder> addOns;
};

// Gives the user's entitlements the names under which he bought them.
class CProductCatalogue {
public:
    void Load(const CString& xml); // empty afterwards when that is no catalogue

    const CECOrder* FindProduct(const CString& entitlementId, const CString& subId) const;
    CString GetProductDisplayName(const CString& entitlementId, const CString& subId) const;

    // What ends within five hours, by name.
    std::map<CString, CTimeSpan> FindExpiring(std::span<const QosAuth> entitlements, CTime now) const;

private:
    std::vector<CECOrder> m_products;
};

// A line for each, but for those in their last minute.
CString DescribeExpiring(const std::map<CString, CTimeSpan>& products);
// Ids of those that are still on although their time is over.
std::vector<CString> FindExpired(std::span<const QosAuth> entitlements, CTime now);
