/*
 * Turns the text of pages, links and layouts into parsed documents, page sets and layouts, and
 * page sets back into text. Loading goes in stages: the bytes come from the run's store, the disk
 * or the system files, then they are parsed as XML, then read through an attribute set. Most
 * stages that fail go through Fail, which leaves its own code for the message and returns false.
 * ParseDocument and ReadLinkAddress set no code themselves, so their callers choose one.
 */
#include "pages/PageFiles.h"

#include "libs/files/AttrSet.h"
#include "libs/files/ImportJudge.h"
#include "libs/files/RcFile.h"
#include "libs/program/Common.h"
#include "pages/Doc.h"
#include "pages/Layout.h"
#include "pages/PageData.h"
#include "pages/TempFileStore.h"
#include "platform/file/file.h"
#include "shell/AppValues.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

using namespace page_error;

namespace {

// An empty stored file counts as none, so LoadDocumentFile goes on to the disk. The error text of
// the store is dropped for the same reason: a miss here is no failure yet.
std::optional<std::string> ReadStoredText(const CString& key)
{
    CMemFile stored;
    CString error;
    if (!CTempFileStore::Instance().LoadFile(key, stored, error) || stored.GetLength() == 0)
        return {};
    std::string text(static_cast<std::size_t>(stored.GetLength()), '\0');
    stored.Read(text.data(), static_cast<UINT>(text.size()));
    return text;
}

// Missing text and text that does not parse both give 0, the same as a page without a date.
int ReadFileDate(const std::optional<std::string>& text)
{
    XmlDocument document;
    return text && document.LoadBytes(*text) ? document.SelectNode("/Page").GetAttributeInt("FileDate") : 0;
}

// Cuts the text before its last cell end, closes the three open elements by hand and parses again.
// From "<Page><PageData><Cell>a</Cell><Cell>b" the first try makes a page with the one cell "a".
// When the damage lies further up, the next try searches the shortened text and so gives up one
// more cell.
bool LoadWholeCells(std::string_view text, XmlDocument& document)
{
    constexpr std::string_view CellEnd = "</Cell>";
    constexpr int MostTries = 2 * CLayout::MaximumPanes;
    constexpr std::size_t MostBytes = 16 << 20; // of all tries
    std::size_t bytes = 0;
    // Each try parses the whole remaining text again, so both the number of tries and the sum of
    // their bytes are bounded. The sum is checked before a try, so the last one may go beyond it.
    for (int tries = 0; tries < MostTries && bytes < MostBytes; ++tries) {
        auto end = text.rfind(CellEnd);
        if (end == text.npos)
            break;
        // The end tag itself is cut off too, otherwise rfind would find the same one again; the
        // text added for parsing puts it back.
        text = text.substr(0, end);
        bytes += text.size();
        if (document.LoadBytes(std::string(text) + "</Cell></PageData></Page>"))
            return true;
    }
    return false;
}

}

bool page_error::Fail(UINT error)
{
    _qoSetErrCode(error);
    return false;
}

bool LoadSystemFile(const CString& name, XmlDocument& document)
{
    auto text = qoRcLoadFile(name);
    // A file that is not there and a file that does not parse get different codes.
    return text ? document.LoadBytes(*text) || Fail(BadStructure) : Fail(BadSystemFile);
}

std::optional<std::string> ReadOwnSystemFile(const CString& name)
{
    return qoRcLoadOwnFile(name);
}

SystemPageDates ReadSystemPageDates(const CString& name)
{
    // The order of the two values is that of the fields: delivered first, then own. For a user
    // without a copy both are equal.
    return { ReadFileDate(qoRcLoadRWFile(name)), ReadFileDate(qoRcLoadFile(name)) };
}

bool LoadDocumentFile(const CString& path, XmlDocument& document, bool& isCutOff)
{
    auto text = ReadStoredText(path);
    if (!text)
        text = ReadWholeFile(path);
    if (!text) {
        WriteProgramLog(LogError, "file open error: %s", path);
        return Fail(ReadFailed);
    }
    // isCutOff and isRead can both be true: the damage is logged, yet the page opens with the
    // cells that were saved.
    bool isRead = ParseDocument(*text, document, isCutOff);
    if (isCutOff)
        WriteProgramLog(LogError, "CqoDoc::OnOpenDocument xmlDoc parser fail : %s", path);
    return isRead || Fail(BadStructure);
}

bool ParseDocument(std::string_view text, XmlDocument& document, bool& isCutOff)
{
    // Any parse error counts as cut off, not just a missing end. Intact text gives false and a
    // result of true; damaged text with a whole cell gives true and true; without one, true and
    // false. IsBounded has the last word on both ways.
    isCutOff = !document.LoadBytes(text);
    return (!isCutOff || LoadWholeCells(text, document)) && IsBounded(document);
}

std::string ToFileText(const XmlDocument& document)
{
    return document.ToBytes(AppValues().GetXmlEncoding().GetString()) + "\n";
}

bool ReadPagesOf(const XmlDocument& document, CMultiPageData& pages, bool isSystem)
{
    return ReadPageSetXml(CXmlAttrSet::Create(document, FALSE).get(), pages, isSystem) || Fail(BadPage);
}

std::string WritePages(const CMultiPageData& pages)
{
    XmlDocument document;
    document.CreateRoot("Page");
    auto root = CXmlAttrSet::Create(document, TRUE);
    // A failed write gives an empty text, which a caller must check before it replaces a file with
    // it.
    return pages.Write(root.get()) ? ToFileText(document) : std::string();
}

void MakeOwnPage(CMultiPageData& pages)
{
    // SystemForm has to go along with System, since it decides what the next Write makes. Lock
    // would still keep the user from dragging the bars of his own copy.
    pages.System = pages.SystemForm = pages.Lock = 0;
}

// Takes the pages by value, so the flags of the caller's set stay as they are.
std::string WriteAsOwnPage(CMultiPageData pages)
{
    MakeOwnPage(pages);
    return WritePages(pages);
}

// ---- Links --------------------------------------------------------------------------------------------------------

bool ReadLinkAddress(IAttrSet* root, CString& address)
{
    // On failure the address keeps its former value.
    CLinkUrl link;
    if (!link.Load(root))
        return false;
    address = link.GetAddress();
    return true;
}

// The name of the root element decides: a page is addressed by its own path, a link by the address
// inside it, and other roots are refused. A page that was cut off still gets its address, as just
// the root is needed here.
bool GetDocOriUrlFromFile(const CString& path, CString& address)
{
    XmlDocument document;
    bool isCutOff = false;
    if (!LoadDocumentFile(path, document, isCutOff))
        return false;
    auto root = CXmlAttrSet::Create(document, FALSE);
    auto name = document.GetRoot().GetName();
    if (name == "Page") {
        address = CLinkUrl::BuildUrl(LinkPage, path);
        auto* folders = Services().GetConfig();
        // An address of a page under the configuration folder keeps its macros. Without a
        // configuration there is no folder to compare, and they are replaced.
        if (!folders || path.Find(folders->GetConfigFolder()) < 0)
            address = AppValues().ReplaceUrlMacros(address);
        return true;
    }
    if (name != "Link")
        return Fail(BadDocument);
    if (!ReadLinkAddress(root.get(), address))
        return Fail(BadLinkFile);
    address = AppValues().ReplaceUrlMacros(address);
    return true;
}

// ---- Layouts ------------------------------------------------------------------------------------------------------

namespace {

bool ReadLayout(const XmlDocument& document, CLayout& layout)
{
    auto root = CXmlAttrSet::Create(document, FALSE);
    // IsValid is asked after Load, so a layout that was read but does not hold together fails with
    // the same code as one that could not be read.
    return (root && layout.Load(root.get()) && layout.IsValid()) || Fail(BadLayout);
}

}

bool LoadLayoutFile(const CString& path, CLayout& layout)
{
    auto text = ReadWholeFile(path);
    XmlDocument document;
    // An unreadable file and broken XML share one code here, unlike in LoadDocumentFile.
    return text && document.LoadBytes(*text) ? ReadLayout(document, layout) : Fail(BadStructure);
}

bool LoadLayoutSysFile(const CString& name, CLayout& layout)
{
    XmlDocument document;
    return LoadSystemFile(name, document) && ReadLayout(document, layout);
}

bool DrawLayoutFile(const CString& path, CDC* dc, const CRect& rect)
{
    CLayout layout;
    // The comma drops what DrawPreview returns: once the layout is loaded the result is true. If
    // loading fails, nothing is drawn.
    return LoadLayoutFile(path, layout) && (layout.DrawPreview(dc, rect), true);
}

bool DrawLayoutSysFile(const CString& name, CDC* dc, const CRect& rect)
{
    CLayout layout;
    return LoadLayoutSysFile(name, layout) && (layout.DrawPreview(dc, rect), true);
}
