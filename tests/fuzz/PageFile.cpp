#include "libs/qoUtil/AttrSet.h"
#include "pages/Doc.h"
#include "pages/PageData.h"
#include "pages/PageFiles.h"

#include "pages/pane/PaneData.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/pane/ToolData.h"
#include <iostream>

// A page file, which may come from anybody. What was read of it comes back the same from the file that is written.

namespace {

bool Read(const std::string& bytes, CMultiPageData& pages)
{
    XmlDocument document;
    return document.LoadBytes(bytes)
        && ReadPageSetXml(AttrSetPtr(CXmlAttrSet::Create(document, FALSE)).get(), pages, false);
}

std::string Write(const CMultiPageData& pages)
{
    XmlDocument document;
    AttrSetPtr root(CXmlAttrSet::Create(document.CreateRoot("Page"), TRUE));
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
    if (!Read({ reinterpret_cast<const char*>(data), size }, pages))
        return -1;
    auto written = Write(pages);
    if (!Read(written, again) || Write(again) != written) {
        std::cerr << "Written first:\n" << written << "Then:\n" << Write(again);
        abort();
    }
    return 0;
}
