#include "app/frame/PageMove.h"

#include "pages/UserFiles.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"
#include "shell/AppValues.h"
#include "shell/LinkUrl.h"

bool PageMove::Follow(CString& address) const
{
    auto page = address.SpanExcluding("?"); // what follows has macros of its own
    CLinkUrl link;
    if (!link.Parse(AppValues().ReplaceUrlMacros(page)) || link.GetKind() != LinkPage)
        return false;
    auto below = GetPathBelow(m_from, link.GetPath());
    if (below.IsEmpty() && ToNativePath(link.GetPath()) != ToNativePath(m_from))
        return false;
    below.Replace("/", "\\");
    address = MakePageAddress(below.IsEmpty() ? m_to : m_to + "\\" + below) + address.Mid(page.GetLength());
    return true;
}

bool PageMove::Follow(CString& address, CString& name) const
{
    if (!Follow(address))
        return false;
    if (name == GetFileTitle(m_from))
        name = GetFileTitle(m_to);
    return true;
}

void PageMove::FollowInLinkFiles(const CString& folder) const
{
    for (auto& path : CollectUserFiles(folder, LinkExtension)) {
        XmlDocument document;
        if (!document.LoadFile(path))
            continue;
        auto link = document.SelectNode("/Link/Param");
        auto address = link.GetAttribute("Url");
        if (!Follow(address))
            continue;
        link.SetAttribute("Url", address);
        document.SaveFile(path, AppValues().GetXmlEncoding().GetString(), true);
    }
}
