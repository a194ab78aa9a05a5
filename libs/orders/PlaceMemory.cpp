/*
 * Keeps small settings of windows in three maps, one for each lifetime, and stores the
 * longest-lived one as XML in the settings under the mark of each signed-in client. Reads go from
 * the shortest life to the longest, so a shorter-lived value hides a longer-lived one. BeginFor
 * must come first, since it sets the store that Load and Save use; NoteClient then adds to those
 * whose copies Save writes.
 */
#include "libs/orders/PlaceMemory.h"

#include "libs/files/RegConfig.h"
#include "libs/orders/TradeUtility.h"
#include "platform/xml/dom.h"

#include <ranges>

namespace {

// The frames had these windows in common once: the first one goes on with them.
CString NameNow(const CString& place)
{
    bool wasCommon = place == "keyboard bar" || place == "order folder" || place.Find("ladder ") == 0;
    return wasCommon ? "frame 1/" + place : place;
}

}

CString GetMarkOf(const CString& id)
{
    return CUrlReplace::EncryptMD5(id);
}

CString PlaceMemory::Get(const CString& place, const CString& what, Life shortest) const
{
    for (auto& values : m_values | std::views::drop(shortest)) {
        if (auto found = values.find({ place, what }); found != values.end())
            return found->second;
    }
    return {};
}

void PlaceMemory::Set(const CString& place, const CString& what, const CString& value, Life life)
{
    // Get looks in the shorter lives first, so a value left there would hide the new one.
    for (int shorter = ThisLogin; shorter < life; ++shorter)
        m_values[shorter].erase({ place, what });
    auto before = std::exchange(m_values[life][{ place, what }], value);
    if (before != value && life == EveryRun) // at once: the program may be killed
        Save();
}

void PlaceMemory::Forget(const std::function<bool(const CString& what)>& isMeant)
{
    for (auto& values : m_values)
        std::erase_if(values, [&](auto& entry) { return isMeant(entry.first.second); });
    Save();
}

void PlaceMemory::ForgetAfterLogout(const CString& client)
{
    auto mark = GetMarkOf(client);
    for (auto life : { ThisRun, EveryRun }) {
        // A match moves to ThisLogin, a map that this loop does not erase from, and lasts there
        // until the next BeginFor clears it. A value that a shorter life hides with a different
        // one is dropped instead.
        std::erase_if(m_values[life], [&](auto& entry) {
            bool isHis = entry.second == mark || entry.first.second.Find(mark) >= 0;
            if (isHis && Get(entry.first.first, entry.first.second) == entry.second) // else the user has turned away
                m_values[ThisLogin].insert(entry);
            return isHis;
        });
    }
    Save();
}

void PlaceMemory::Forget(const CString& place, Life life)
{
    for (int shorter = ThisLogin; shorter <= life; ++shorter)
        std::erase_if(m_values[shorter], [&](auto& entry) { return entry.first.first == place; });
}

void PlaceMemory::BeginFor(const CString& user, const Store& store)
{
    m_store = store;
    m_user = user;
    m_values[ThisLogin].clear();
    // A client of the last session keeps what is in memory; for anybody else Load empties all
    // lives first. The set is emptied either way, and NoteClient fills it anew.
    if (!std::exchange(m_clients, {}).contains(user))
        Load();
}

void PlaceMemory::NoteClient(const CString& client)
{
    if (m_clients.insert(client).second)
        Save();
}

void PlaceMemory::Load()
{
    for (auto& values : m_values)
        values.clear();
    XmlDocument document;
    if (!m_store.settings || !document.LoadText(m_store.settings->Load(m_store.section, GetMarkOf(m_user), "")))
        return;
    // try_emplace keeps the first of two entries: "frame 1/order folder" sorts before "order
    // folder", so the value under the new name wins.
    for (auto& node : document.GetRoot().GetChildren()) { // sorted: what was chosen since comes before its old name
        auto what = (node.GetAttributeInt("Proposed") ? "shown " : "") + node.GetAttribute("What"); // as it was stored
        m_values[EveryRun].try_emplace({ NameNow(node.GetAttribute("Name")), what }, node.GetAttribute("Value"));
    }
}

void PlaceMemory::Save() const
{
    if (!m_store.settings)
        return;
    XmlDocument document;
    auto root = document.CreateRoot("Places");
    for (auto& [name, value] : m_values[EveryRun]) {
        auto node = root.AddChild("Place");
        node.SetAttribute("Name", name.first);
        node.SetAttribute("What", name.second);
        node.SetAttribute("Value", value);
    }
    CRegBatch batch;
    for (auto& client : m_clients) // any of them may be the first one tomorrow
        m_store.settings->Save(m_store.section, GetMarkOf(client), document.GetXml().GetString());
}
