#include "libs/orders/PlaceMemory.h"

#include "libs/files/RegConfig.h"
#include "libs/orders/TradeUtility.h"
#include "platform/xml/dom.h"

namespace {

// The frames had these windows in common once: the first one goes on with them.
CString NameNow(const CString& place)
{
    return place == "keyboard bar" || place == "order folder" ? "frame 1/" + place : place;
}

}

CString GetMarkOf(const CString& id)
{
    return CUrlReplace::EncryptMD5(id);
}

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

PlaceMemory::Life PlaceMemory::GetLife(const CString& place, const CString& what) const
{
    auto* value = Find(place, what);
    return value ? value->life : ThisRun;
}

void PlaceMemory::Put(const CString& place, const CString& what, const Value& value)
{
    auto before = std::exchange(m_values[{ place, what }], value);
    if (before != value && std::max(before.life, value.life) == EveryRun) // at once: the program may be killed
        Save();
}

void PlaceMemory::Set(const CString& place, const CString& what, const CString& value, Life life)
{
    Put(place, what, { value, false, life });
}

void PlaceMemory::Propose(const CString& place, const CString& what, const CString& value, Life life)
{
    Put(place, what, { value, true, life });
}

void PlaceMemory::ForgetAfterLogout(const CString& client)
{
    auto mark = GetMarkOf(client);
    for (auto& [name, value] : m_values) {
        if (value.text == mark || name.second.Find(mark) >= 0)
            value.life = ThisLogin;
    }
    Save();
}

void PlaceMemory::BeginFor(const CString& user, const CString& defaultAccounts, const Store& store)
{
    m_store = store;
    m_user = user;
    if (!std::exchange(m_clients, {}).contains(user))
        Load();
    auto defaults = GetMarkOf(defaultAccounts);
    // Without any, a client couldn't sign in: nobody takes his place.
    bool hasOthers = !defaultAccounts.IsEmpty() && std::exchange(m_defaultAccounts, defaults) != defaults;
    std::erase_if(m_values,
        [=](auto& entry) { return entry.second.life == ThisLogin || (hasOthers && entry.second.isProposed); });
}

void PlaceMemory::NoteClient(const CString& client)
{
    if (m_clients.insert(client).second)
        Save();
}

void PlaceMemory::Load()
{
    m_values.clear();
    m_defaultAccounts.Empty();
    XmlDocument document;
    if (!m_store.settings || !document.LoadText(m_store.settings->Load(m_store.section, GetMarkOf(m_user), "")))
        return;
    m_defaultAccounts = document.GetRoot().GetAttribute("Defaults");
    for (auto& node : document.GetRoot().GetChildren()) { // sorted: what was chosen since comes before its old name
        Value value { node.GetAttribute("Value"), node.GetAttributeInt("Proposed") != 0, EveryRun };
        m_values.try_emplace({ NameNow(node.GetAttribute("Name")), node.GetAttribute("What") }, value);
    }
}

void PlaceMemory::Save() const
{
    if (!m_store.settings)
        return;
    XmlDocument document;
    auto root = document.CreateRoot("Places");
    root.SetAttribute("Defaults", m_defaultAccounts);
    for (auto& [name, value] : m_values) {
        if (value.life != EveryRun)
            continue;
        auto node = root.AddChild("Place");
        node.SetAttribute("Name", name.first);
        node.SetAttribute("What", name.second);
        node.SetAttribute("Value", value.text);
        node.SetAttribute("Proposed", value.isProposed);
    }
    CRegBatch batch;
    for (auto& client : m_clients) // any of them may be the first one tomorrow
        m_store.settings->Save(m_store.section, GetMarkOf(client), document.GetXml().GetString());
}
