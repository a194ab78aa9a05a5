/*
 * Reads delivered pages, of which the user may have a changed copy that takes precedence. When an
 * update arrives or the copy is damaged, what the user had is first kept under a name of its own,
 * and only then is the copy dropped in favour of the delivered page. The same order holds for
 * copies of pages that are no longer delivered.
 */
#include "pages/SystemPages.h"

#include "libs/files/CheckFileName.h"
#include "libs/files/RcFile.h"
#include "pages/PageData.h"
#include "pages/PageFiles.h"
#include "pages/UserFiles.h"
#include "pages/XmlConfig.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "services/ServiceHost.h"
#include "shell/LinkUrl.h"
#include "util/Config.h"
#include "util/Services.h"

using namespace page_error;

namespace {

constexpr UINT ReplacedTitle = 46511;
constexpr UINT ReplacedText = 46512;
constexpr UINT FormerPageName = 46513;
constexpr UINT WithdrawnText = 46514;

CString FindTitle(const CString& name, const CString& pageName)
{
    CString title;
    // The menu's title wins; the name in the page itself is the fallback.
    return LookupMenuTitle(CLinkUrl::BuildUrl(LinkPage, "[ZOLT.RCFILE]\\" + name), title) ? title : pageName;
}

bool KeepAsOwnPage(const CString& name, const CMultiPageData& pages, UINT text = ReplacedText)
{
    auto title = FindTitle(name, pages.GetPageName(0));
    auto folder = Services().GetConfig()->GetUserPageFolder();
    auto file = CCheckFileName::MakeFileName(CString(FormatText(GetString(FormerPageName), title))) + PageExtension;
    // An empty path stands for a folder that couldn't be created, and is reported below like a
    // failed write.
    auto path = CreateFolder(folder) ? MakeUniqueFileName(folder + "\\" + file) : CString();
    auto content = WriteAsOwnPage(pages);
    if (path.IsEmpty() || content.empty() || !WriteWholeFile(path, content))
        return Fail(PageNotWritten);
    if (auto* notices = GetHost<INoticeHost>())
        notices->ShowSystemNotice({ .text = CString(FormatText(GetString(text), title, GetFileTitle(path))),
            .title = GetString(ReplacedTitle) });
    return true;
}

bool KeepDamagedCopy(const CString& name, const std::string& text)
{
    auto path = MakeUniqueFileName(Services().GetConfig()->GetUserDataFolder() + "\\" + name);
    if (path.IsEmpty() || !WriteWholeFile(path, text))
        return Fail(PageNotWritten);
    PutFileAside(path, "the user's copy of a delivered page cannot be read");
    return true;
}

bool HasUpdate(const CString& name)
{
    auto dates = ReadSystemPageDates(name);
    // A copy dated 20 has an update when the delivered page is dated 30. A copy without a date, or
    // with the same one, has none.
    return dates.own > 0 && dates.delivered > dates.own;
}

// What was part of another page until an update begins as the user's copy of that.
bool BeginAsFormerPage(const CString& name, const XmlNode& delivered, CMultiPageData& pages)
{
    auto former = delivered.GetAttribute("Former");
    // Applies only if the user has a copy of the former page; otherwise the caller reads the
    // delivered content. Reading the former page may in turn bring that one up to date.
    if (former.IsEmpty() || !ReadOwnSystemFile(former) || !ReadSystemPages(former, pages))
        return false;
    pages.FileDate = delivered.GetAttributeInt("FileDate");
    CString error, text = WritePages(pages);
    return qoRcSaveSysFile(name, text, text.GetLength(), error);
}

}

bool ReadSystemPages(const CString& name, CMultiPageData& pages)
{
    if (auto own = ReadOwnSystemFile(name)) {
        XmlDocument document;
        bool isCutOff = false;
        bool isReadable = ParseDocument(*own, document, isCutOff) && ReadPagesOf(document, pages, true);
        bool isWhole = isReadable && !isCutOff;
        if (isWhole && !HasUpdate(name))
            return true;
        // A whole copy with an update is kept as an own page. A copy that is cut off but readable
        // is kept both as raw text and as an own page, an unreadable one as raw text only.
        bool isKept = (isWhole || KeepDamagedCopy(name, *own)) && (!isReadable || KeepAsOwnPage(name, pages));
        // If something couldn't be kept or the reset failed, the delivered page isn't loaded. A
        // whole copy then stays in use despite the update, while a damaged one counts as a
        // failure.
        if (!isKept || !qoRcDoResetSysFileByName(name))
            return isWhole;
    }
    XmlDocument document;
    return LoadSystemFile(name, document)
        && (BeginAsFormerPage(name, document.GetRoot(), pages) || ReadPagesOf(document, pages, true));
}

CString GetSystemPageTitle(const CString& name)
{
    XmlDocument document;
    bool isCutOff = false;
    ParseDocument(qoRcLoadFile(name).value_or(""), document, isCutOff);
    return FindTitle(name, document.SelectNode("/Page/PageData").GetAttribute("Name"));
}

bool RestoreDeliveredPage(const CString& name)
{
    auto delivered = qoRcLoadRWFile(name);
    XmlDocument document;
    if (!delivered || !document.LoadBytes(*delivered))
        return false;
    CString error;
    // Just dropping the copy of a page with a "Former" would let the next ReadSystemPages build it
    // from the user's former page again. So the delivered content is saved as the user's copy
    // instead.
    return document.GetRoot().GetAttribute("Former").IsEmpty()
        ? qoRcDoResetSysFileByName(name)
        : qoRcSaveSysFile(name, delivered->data(), static_cast<int>(delivered->size()), error);
}

void KeepWithdrawnPages()
{
    for (auto& name : qoRcListOwnFiles()) {
        auto own = qoRcIsDelivered(name) ? std::nullopt : ReadOwnSystemFile(name);
        CMultiPageData pages;
        XmlDocument document;
        bool isCutOff = false;
        // The copy is removed only at the end of this chain, after everything readable has been
        // kept. One that cannot be read stays where it is.
        if (own && ParseDocument(*own, document, isCutOff) && ReadPagesOf(document, pages, true)
            && (!isCutOff || KeepDamagedCopy(name, *own)) && KeepAsOwnPage(name, pages, WithdrawnText))
            qoRcDoResetSysFileByName(name);
    }
}
