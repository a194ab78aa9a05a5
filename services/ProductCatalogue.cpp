/*
 * Turns the catalogue's XML into products with nested add-ons and finds in them the names for a
 * user's entitlements. Load replaces the whole list, so a pointer from FindProduct is good only
 * until the next Load. FindExpiring collects names and times left, from which DescribeExpiring
 * makes the text for the user. FindExpired needs no catalogue and gives bare ids.
 */
#include "services/ProductCatalogue.h"

#include "platform/xml/dom.h"
#include "services/LoginItems.h"
#include "util/TextLists.h"

namespace {

constexpr UINT HoursAndMinutesLeft = 63754;
constexpr UINT MinutesLeft = 63757;
constexpr UINT HoursLeft = 63758;
constexpr int ReminderHours = 5;

// The first cost and sub-name are the product's own, the others and all sub-ids those of its add-ons.
CECOrder ReadProduct(const XmlNode& node)
{
    auto costs = SplitText(node.GetAttribute("Cost"), ';');
    auto names = SplitText(node.GetAttribute("SubDisplay"), ';');
    auto subIds = SplitText(node.GetAttribute("SubIDList"), ';');
    auto at = [](auto& texts, std::size_t index) { return index < texts.size() ? texts[index] : CString(); };
    auto make = [&](std::size_t index, const CString& subIdList) {
        return CECOrder { node.GetAttribute("ID"), node.GetAttribute("IDList"), node.GetAttribute("Display"), subIdList,
            at(costs, index), at(names, index), node.GetAttribute("StartDate"), node.GetAttribute("EndDate") };
    };
    auto product = make(0, {});
    // The costs set the number of add-ons. With Cost "10;5;7" and SubIDList "a,b;c" the add-on for
    // 5 gets "a,b" and the one for 7 gets "c". A name or sub-id list that is missing stays empty.
    for (std::size_t i = 1; i < costs.size(); ++i)
        product.addOns.push_back(make(i, at(subIds, i - 1)));
    return product;
}

bool Lists(const CString& list, const CString& id)
{
    // Whole entries are compared, so "12" isn't found in "123,4".
    return std::ranges::count(SplitText(list, ','), id) > 0;
}

const CECOrder* FindIn(const std::vector<CECOrder>& products, const CString& entitlementId, const CString& subId)
{
    for (auto& product : products) {
        // A product's own SubIDList is empty, so a search with a sub-id can only end at an add-on.
        // Without a sub-id the first product that covers the entitlement is taken.
        if (Lists(product.IDList, entitlementId) && (subId.IsEmpty() || Lists(product.SubIDList, subId)))
            return &product;
        if (auto* addOn = FindIn(product.addOns, entitlementId, subId))
            return addOn;
    }
    return nullptr;
}

// Nothing for one that is off or has no end.
std::optional<CTimeSpan> GetTimeLeft(const QosAuth& entitlement, CTime now)
{
    auto end = ReadEntitlementTime(entitlement.end);
    // Negative once the end has passed, which FindExpired relies on.
    return entitlement.on && end ? std::optional(*end - now) : std::nullopt;
}

}

void CProductCatalogue::Load(const CString& xml)
{
    m_products.clear();
    XmlDocument document;
    if (!document.LoadText(xml))
        return;
    for (auto& node : document.SelectNodes("/ECCenter/*[self::Exch or self::News]/*"))
        m_products.push_back(ReadProduct(node));
}

const CECOrder* CProductCatalogue::FindProduct(const CString& entitlementId, const CString& subId) const
{
    return FindIn(m_products, entitlementId, subId);
}

CString CProductCatalogue::GetProductDisplayName(const CString& entitlementId, const CString& subId) const
{
    auto* product = FindProduct(entitlementId, subId);
    if (!product)
        return {};
    return product->SubDisplay.IsEmpty() ? product->Display : product->Display + "(" + product->SubDisplay + ")";
}

std::map<CString, CTimeSpan> CProductCatalogue::FindExpiring(std::span<const QosAuth> entitlements, CTime now) const
{
    std::map<CString, CTimeSpan> expiring;
    for (auto& entitlement : entitlements) {
        auto left = GetTimeLeft(entitlement, now);
        // Exactly five hours still counts. Zero and less belong to FindExpired, so no entitlement
        // is in both results.
        if (!left || *left <= CTimeSpan(0) || *left > CTimeSpan(0, ReminderHours, 0, 0))
            continue;
        // Entitlements without a name are left out. When several share one name, the last of them
        // sets the time.
        if (auto name = GetProductDisplayName(entitlement.id, entitlement.subId); !name.IsEmpty())
            expiring[name] = *left;
    }
    return expiring;
}

CString DescribeExpiring(const std::map<CString, CTimeSpan>& products)
{
    CString lines;
    for (auto& [name, left] : products) {
        // Seconds are cut off: 2:00:40 gives 2 and 0 and so the text for hours alone, while
        // 0:00:40 gives no line. Where just one of the two is zero, their sum is the other.
        int hours = static_cast<int>(left.GetTotalHours()), minutes = left.GetMinutes();
        CString text;
        if (hours && minutes)
            text.Format(HoursAndMinutesLeft, hours, minutes);
        else if (hours || minutes)
            text.Format(hours ? HoursLeft : MinutesLeft, hours + minutes);
        else
            continue;
        lines += name + text + "\r\n";
    }
    return lines;
}

std::vector<CString> FindExpired(std::span<const QosAuth> entitlements, CTime now)
{
    std::vector<CString> ids;
    for (auto& entitlement : entitlements) {
        if (auto left = GetTimeLeft(entitlement, now); left && *left <= CTimeSpan(0))
            ids.emplace_back(entitlement.id);
    }
    return ids;
}
