#include "libs/orders/PlaceMemory.h"

const PlaceMemory::Value* PlaceMemory::Find(const CString& place, const CString& what) const
{
    auto found = m_values.find({ place, what });
    return found == m_values.end() ? nullptr : &found->second;
}

CString PlaceMemory::Get(const CString& place, const CString& what) const
{
    auto* value = Find(place, what);
    return value ? value->text : CString();
}

bool PlaceMemory::IsChosen(const CString& place, const CString& what) const
{
    auto* value = Find(place, what);
    return value && !value->isProposed;
}

void PlaceMemory::Set(const CString& place, const CString& what, const CString& value)
{
    m_values[{ place, what }] = { value };
}

void PlaceMemory::Propose(const CString& place, const CString& what, const CString& value)
{
    m_values[{ place, what }] = { value, true };
}

void PlaceMemory::BeginFor(const CString& user, const CString& defaultAccounts)
{
    bool isOther = std::exchange(m_user, user) != user;
    bool hasOtherDefaults = std::exchange(m_defaultAccounts, defaultAccounts) != defaultAccounts;
    std::erase_if(m_values, [&](auto& entry) { return isOther || (hasOtherDefaults && entry.second.isProposed); });
}
