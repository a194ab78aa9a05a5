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
    auto moved = GetMovedPath(link.GetPath(), m_from, m_to);
    if (moved.IsEmpty())
        return false;
    address = MakePageAddress(moved) + address.Mid(page.GetLength());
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
