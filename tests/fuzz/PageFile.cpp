#include "libs/files/AttrSet.h"
#include "pages/Doc.h"
#include "pages/PageData.h"
#include "pages/PageFiles.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/text/mbcs.h"

// A page file, which may come from anybody. What was read of it can be read again from the file that is written.

namespace {

bool Read(const std::string& bytes, CMultiPageData& pages)
{
    XmlDocument document;
    return document.LoadBytes(bytes) && ReadPageSetXml(CXmlAttrSet::Create(document, FALSE).get(), pages, false);
}

std::string Write(const CMultiPageData& pages)
{
    XmlDocument document;
    auto root = CXmlAttrSet::Create(document.CreateRoot("Page"), TRUE);
    if (!pages.Write(root.get()))
        abort();
    return ToFileText(document);
}

}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    new PageWorld;
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    CMultiPageData pages, again;
    std::string bytes(reinterpret_cast<const char*>(data), size);
    if (!IsValidUtf8(bytes) || !Read(bytes, pages)) // else its encoding would be a guess
        return -1;
    if (!Read(Write(pages), again) || again.CountPanes() != pages.CountPanes())
        abort();
    return 0;
}
