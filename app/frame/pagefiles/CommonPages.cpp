/*
 * Keeps a fixed row of page slots and moves them to and from an XML file, with the slot number
 * stored in each element so that gaps survive saving and loading. GetPages closes the gaps and
 * SetPages fills from the front, so a trip through both renumbers the pages.
 */
#include "app/frame/pagefiles/CommonPages.h"

#include "libs/files/UserFile.h"
#include "platform/file/file.h"
#include "platform/text/mbcs.h"
#include "platform/xml/dom.h"
#include "shell/AppValues.h"
#include "shell/LinkUrl.h"

namespace {

CString EscapeAttribute(CString text)
{
    // The ampersand must go first: after the others, the "&lt;" made from "<" would become
    // "&amp;lt;".
    text.Replace("&", "&amp;");
    text.Replace("<", "&lt;");
    // Save puts attributes in single quotes, so this is the quote that would end a value early.
    text.Replace("'", "&apos;");
    return text;
}

}

void CCommonPages::Load(const CString& path)
{
    XmlDocument document;
    if (!LoadUserFile(document, path))
        return;
    for (auto& page : document.GetRoot().GetChildren()) {
        int index = page.GetAttributeInt("Index", -1);
        // An element without an index gets -1 and is skipped here.
        if (index < 0 || index >= Count)
            continue;
        if (!page.HasAttribute("Url") || !page.HasAttribute("Name"))
            break;
        auto address = page.GetAttribute("Url"), name = page.GetAttribute("Name");
        if (!address.IsEmpty() && !name.IsEmpty())
            At(index) = { address, name };
    }
}

bool CCommonPages::Save(const CString& path)
{
    auto text = AppValues().GetXmlHeader() + "<COMMONUSEPAGE>\n";
    for (int i = 0; i < Count; ++i) {
        auto& page = At(i);
        if (page.address.IsEmpty() || page.name.IsEmpty()) {
            // Cleared in memory as well, so that GetPages afterwards agrees with the file.
            page = {};
            continue;
        }
        // An address without a scheme is taken for a page's path and stored as a page link.
        auto address = HasUrlScheme(page.address) ? page.address : CLinkUrl::BuildUrl(LinkPage, page.address);
        text.AppendFormat("\t<PAGE Index='%d' Url='%s' Name='%s'/>\n", i,
            EscapeAttribute(AppValues().MakeUrlPortable(address)), EscapeAttribute(page.name));
    }
    text += "</COMMONUSEPAGE>\n";
    return WriteWholeFile(path, AppValues().GetLangCode() == "CN" ? ToGbk(text) : ToBig5(text));
}

std::vector<PageEntry> CCommonPages::GetPages() const
{
    std::vector<PageEntry> pages;
    std::ranges::copy_if(m_pages, std::back_inserter(pages), [](auto& page) { return !page.address.IsEmpty(); });
    return pages;
}

void CCommonPages::SetPages(const std::vector<PageEntry>& pages)
{
    m_pages.fill({});
    // Surplus pages are cut off: of 25, the first 20 stay.
    std::copy_n(pages.begin(), std::min(pages.size(), m_pages.size()), m_pages.begin());
}

void CCommonPages::DropMissingFiles()
{
    for (auto& page : m_pages) {
        CLinkUrl link;
        // Macros are replaced only for this test; the slot keeps the address as it was stored.
        if (!link.Parse(AppValues().ReplaceUrlMacros(page.address)) || !PathFileExists(link.GetPath()))
            page = {};
    }
}
