/*
 * Keeps the user's strategies in memory and turns them into XML and back. Load first saves what is
 * pending, then reads the records of the given folder; AddStrategy and RemoveStrategy change the
 * list and report it to m_changes. The actual writing goes through Save, which SaveChanges runs as
 * a callback. Each record is a separate heap object, so a pointer from FindStrategy or GetStrategy
 * survives when the vector grows or closes a gap.
 */
#include "trade/strategy/StrategyMgr.h"

#include "libs/files/UserFile.h"
#include "libs/program/Common.h"
#include "platform/base/log.h"
#include "platform/com/guid.h"
#include "trade/views/BucketOrderMgr.h"

bool CStrategyRecord::ReadXml(const XmlNode& node)
{
    Key = node.GetAttribute("Key");
    Account = node.GetAttribute("Account");
    CreateDate = node.GetAttributeInt("CreateDate");
    Profit = atof(node.GetAttribute("Profit"));
    Loss = atof(node.GetAttribute("Loss"));
    Gained = atof(node.GetAttribute("Gained"));
    Tag = node.GetAttribute("Tag");
    Unread = { node.GetAttribute("Unread"), node.GetAttribute("UnreadClosing") };
    // Units are replaced, not added to, so a record can be read into twice.
    Units.clear();
    for (auto& leg : node.GetChildren()) {
        // A leg without product, volume or price fails the whole record. What was read until then
        // stays in the object, so the caller has to drop it, as Load does.
        if (!leg.HasAttribute("ProdID") || !leg.HasAttribute("Vol") || !leg.HasAttribute("Price"))
            return false;
        auto& unit = Units.emplace_back(CStrategyUnit { leg.GetAttribute("ProdID"), leg.GetAttributeInt("Vol"),
            atof(leg.GetAttribute("Price")), leg.GetAttribute("Order"), leg.GetAttributeInt("Ordered"),
            leg.GetAttributeInt("Filled"), leg.GetAttributeInt("Closes") != 0, leg.GetAttributeInt("Refused"),
            leg.GetAttributeInt("OwnPrice") != 0, leg.GetAttributeInt("LastDay"), leg.GetAttributeInt("PointValue"),
            atof(leg.GetAttribute("LastPrice")) });
        // Ordered is rebuilt with the sign of Vol and Filled without one: Vol -3 with Cancelled 2
        // gives Ordered -5 and Filled 3.
        if (unit.Ordered == 0 && !unit.Order.IsEmpty()) { // stored when an accepted order counted as filled
            int cancelled = leg.GetAttributeInt("Cancelled");
            unit.Ordered = unit.Vol + (unit.Vol < 0 ? -cancelled : cancelled);
            unit.Filled = std::abs(unit.Vol);
        }
    }
    return !Key.IsEmpty();
}

void CStrategyRecord::WriteXml(XmlNode node) const
{
    node.SetAttribute("Key", Key);
    auto setText = [&](const char* name, const CString& text) {
        if (!text.IsEmpty())
            node.SetAttribute(name, text);
    };
    setText("Account", Account);
    setText("Tag", Tag);
    node.SetAttribute("CreateDate", CreateDate);
    node.SetAttribute("Profit", FormatText("%.3f", Profit));
    node.SetAttribute("Loss", FormatText("%.3f", Loss));
    // NaN is unequal to 0 too, so a gain that isn't known is also written.
    if (Gained != 0)
        node.SetAttribute("Gained", FormatText("%.3f", Gained));
    setText("Unread", Unread[0]);
    setText("UnreadClosing", Unread[1]);
    for (auto& unit : Units) {
        auto leg = node.AddChild("Unit");
        leg.SetAttribute("ProdID", unit.ProdID);
        leg.SetAttribute("Vol", unit.Vol);
        leg.SetAttribute("Price", FormatText("%.3f", unit.Price));
        if (unit.LastDay)
            leg.SetAttribute("LastDay", unit.LastDay);
        if (unit.PointValue)
            leg.SetAttribute("PointValue", unit.PointValue);
        if (unit.LastPrice != 0)
            leg.SetAttribute("LastPrice", FormatText("%.3f", unit.LastPrice));
        if (unit.Ordered) {
            leg.SetAttribute("Ordered", unit.Ordered);
            leg.SetAttribute("Filled", unit.Filled);
        }
        if (unit.Refused) // what is left of it may still be sent
            leg.SetAttribute("Refused", unit.Refused);
        // Closes and OwnPrice are stored only together with an order's name; without it both are
        // read back as false.
        if (unit.Order.IsEmpty())
            continue;
        leg.SetAttribute("Order", unit.Order);
        if (unit.Closes)
            leg.SetAttribute("Closes", 1);
        if (unit.HasOwnPrice)
            leg.SetAttribute("OwnPrice", 1);
    }
}

CStrategyMgr::CStrategyMgr(std::function<void()> saveLater)
    : m_changes(std::move(saveLater))
{
}

bool CStrategyMgr::Load(const CString& folder)
{
    // Has to come before m_records and m_path change, since it writes the old records to the old
    // path.
    SaveChanges();
    m_records.clear();
    m_changes.Forget();
    // Set before the file is read, so that after a failed load later saves still go to this
    // folder.
    m_path = folder + "\\" + FileName;
    XmlDocument document;
    if (!LoadUserFile(document, m_path, "V3Strategys"))
        return false;
    for (auto& node : document.GetRoot().GetChildren()) {
        auto record = std::make_unique<CStrategyRecord>();
        if (record->ReadXml(node))
            m_records.push_back(std::move(record));
        else
            LogProblem(FormatText("A strategy in %s is incomplete: %s", m_path, node.GetXml()));
    }
    return true;
}

bool CStrategyMgr::Save(const CString& path)
{
    // A copy saved to some other path leaves the unsaved state alone; only a save to m_path
    // reports its result to m_changes.
    auto target = path.IsEmpty() ? m_path : path;
    // No path was given and nothing has been loaded yet, so there is nowhere to write.
    if (target.IsEmpty())
        return false;
    XmlDocument document;
    auto root = document.CreateRoot("V3Strategys");
    for (auto& record : m_records)
        record->WriteXml(root.AddChild("V3Strategy"));
    bool isSaved = document.SaveFile(target, GetXmlEncoding());
    if (target == m_path)
        m_changes.OnSaved(isSaved);
    return isSaved;
}

void CStrategyMgr::SaveChanges()
{
    constexpr UINT ChangesLostText = 45181;
    m_changes.SaveNow([this] { return Save(); }, ChangesLostText, m_path);
}

CString CStrategyMgr::AddStrategy(CStrategyRecord record)
{
    // Replaces whatever key the caller has put in; the returned one is the only way to find the
    // record again.
    record.Key = NewStrategyKey();
    auto& added = *m_records.emplace_back(std::make_unique<CStrategyRecord>(std::move(record)));
    OnChanged();
    return added.Key;
}

CStrategyRecord* CStrategyMgr::FindStrategy(const CString& key)
{
    auto found = std::ranges::find(m_records, key, [](auto& record) { return record->Key; });
    return found == m_records.end() ? nullptr : found->get();
}

CStrategyRecord* CStrategyMgr::GetStrategy(int index)
{
    // Null for an index outside the list. Indexes shift when an earlier record is removed, so keep
    // the key rather than the index.
    return index >= 0 && index < GetCount() ? m_records[index].get() : nullptr;
}

bool CStrategyMgr::RemoveStrategy(const CString& key)
{
    auto* record = FindStrategy(key);
    if (!record)
        return false;
    // Compares addresses, not keys: `key` may be the Key of the very record that is destroyed
    // here, and it isn't read any more from here on.
    std::erase_if(m_records, [=](auto& stored) { return stored.get() == record; });
    OnChanged();
    return true;
}

CString NewStrategyKey()
{
    return FormatGuidText(CreateGuid());
}
