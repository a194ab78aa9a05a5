/*
 * Holds the chosen provider ids in one shared instance and reads or writes them as a single XML
 * attribute, for which InitFolderPath must first have set the path.
 */
#include "modules/qoRSS/RSSNewsDataMgr.h"

#include "modules/NewsDepot/Records.h"
#include "platform/file/file.h"
#include "platform/xml/dom.h"

CRSSNewsDataMgr& CRSSNewsDataMgr::Instance()
{
    static CRSSNewsDataMgr instance;
    return instance;
}

bool CRSSNewsDataMgr::InitFolderPath(const CString& folder)
{
    if (folder.IsEmpty())
        return false;
    m_path = folder + "\\RSSNewsSetting.xml";
    return true;
}

bool CRSSNewsDataMgr::FindSettingXML() const
{
    return m_isAuthorized && PathFileExists(m_path);
}

bool CRSSNewsDataMgr::Load()
{
    constexpr std::size_t MostProviders = 1000; // the file may come from anybody, and each is asked for each symbol
    m_ids.clear();
    if (!PathFileExists(m_path))
        return false;
    XmlDocument document;
    auto element = document.LoadFile(m_path) ? document.SelectNode("/RSSNews") : XmlNode();
    if (!element) {
        PutFileAside(m_path, document.GetError());
        return false;
    }
    m_ids = SplitIds(element.GetAttribute("RSSNewsItems"));
    // A list of 1200 ids is cut to its first 1000.
    m_ids.resize(std::min(m_ids.size(), MostProviders));
    // An empty attribute is a choice of no providers and gives true; a missing one gives false,
    // upon which LoadSelection falls back on the default choice.
    return element.HasAttribute("RSSNewsItems");
}

bool CRSSNewsDataMgr::Save() const
{
    XmlDocument document;
    document.CreateRoot("RSSNews").SetAttribute("RSSNewsItems", JoinIds(m_ids));
    return !m_path.IsEmpty() && document.SaveFile(m_path, "big5");
}
