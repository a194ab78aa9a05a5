/*
 * Keeps the page lists and each frame's choice among them in one XML file. Load replaces all that
 * is in memory and sets the path that Save writes to, so it must come first: without a path Save
 * answers false.
 */
#include "pages/AutoPlay.h"

#include "libs/files/UserFile.h"
#include "platform/xml/dom.h"
#include "shell/AppValues.h"

void CAutoPlayStore::Load(const CString& dataFolder)
{
    *this = {};
    m_path = dataFolder + "\\AutoPlayList.xml";
    XmlDocument document;
    LoadUserFile(document, m_path);
    for (auto& list : document.SelectNodes("/AutoPlayList/List")) {
        int index = list.GetAttributeInt("Index", -1);
        // A list without an index gets -1 and is dropped here, as GetList would throw for it.
        if (index < 0 || index >= ListCount)
            continue;
        for (auto& item : list.GetChildren("Item")) {
            // Times are forced into the range: 0 becomes 1 and 5000 becomes 3600.
            int seconds
                = std::clamp(item.GetAttributeInt("Time"), PageEntry::ShortestSeconds, PageEntry::LongestSeconds);
            if (auto address = item.GetAttribute("Url"); !address.IsEmpty())
                GetList(index).push_back({ address, item.GetAttribute("Title"), seconds });
        }
    }
    for (auto& frame : document.SelectNodes("/AutoPlayList/Frame"))
        SetListIndex(frame.GetAttributeInt("Index"), frame.GetAttributeInt("List"));
}

bool CAutoPlayStore::Save() const
{
    XmlDocument document;
    auto root = document.CreateRoot("AutoPlayList");
    for (int index = 0; auto& pages : m_lists) {
        auto list = root.AddChild("List");
        list.SetAttribute("Index", index++);
        for (auto& page : pages) {
            auto item = list.AddChild("Item");
            item.SetAttribute("Url", page.address);
            item.SetAttribute("Title", page.name);
            item.SetAttribute("Time", page.seconds);
        }
    }
    for (auto& [frameIndex, list] : m_listOfFrame) {
        auto frame = root.AddChild("Frame");
        frame.SetAttribute("Index", frameIndex);
        frame.SetAttribute("List", list);
    }
    return !m_path.IsEmpty() && document.SaveFile(m_path, AppValues().GetXmlEncoding().GetString(), true);
}

int CAutoPlayStore::GetListIndex(int frameIndex) const
{
    // A frame that was never given a list plays the first one. Looking it up with [] would add an
    // entry, which Save would then write.
    auto found = m_listOfFrame.find(frameIndex);
    return found == m_listOfFrame.end() ? 0 : found->second;
}
