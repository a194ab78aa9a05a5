/*
 * Decides what an address means and opens it. OpenUrl offers it in turn to the frame's features,
 * the commands, the companion program, the menu actions and a browser outside; what remains
 * becomes a document through OpenDocumentUrl and OpenPageDocument. CanOpenUrl answers the same
 * question without opening anything, so a new kind of address has to be made known to both. Errors
 * travel in a shared error code, which is reset at the start of an opening and read when the
 * message is shown. NewPageDocument works beside this path and passes its layout to the new
 * document through GetNextLayout.
 */
#include "app/frame/ChildFrame.h"
#include "app/frame/MainFrame.h"
#include "app/frame/menus/MenuAddress.h"
#include "app/frame/pagefiles/FileError.h"
#include "app/frame/pagefiles/PagesAtHand.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "pages/Layout.h"
#include "pages/NavMgr.h"
#include "pages/PageData.h"
#include "pages/PageNoFile.h"
#include "pages/XmlConfigMgr.h"
#include "platform/file/path.h"
#include "platform/sys/shell.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/DesktopBrowser.h"
#include "shell/FrameCommands.h"
#include "shell/IFrameMgr.h"
#include "shell/MenuHandler.h"
#include "util/ProgramLog.h"
#include "util/Services.h"
#include "util/Values.h"

// One address, many meanings: a command of the menus, a web page for a browser outside, or a document of this frame.

namespace {

constexpr const char* CommandMark = "command://";
constexpr const char* StrategyStore = "sz_StrategyStore";
constexpr UINT NotAvailableText = 62132;

// With a window's name it is a browser of ours beside the frames, like the help; else the user's own.
bool OpenInExternalBrowser(CWnd* frame, const CString& address)
{
    CLinkUrl link;
    if (!link.Parse(address) || (link.GetKind() != LinkOutside && link.GetKind() != LinkOutsideSecure))
        return false;
    auto target = CString(link.GetKind() == LinkOutside ? "http://" : "https://") + link.GetPath();
    // The address is put together from its parsed parts, with the '?' added just for a query that
    // isn't empty. The qualifier chooses the browser and is not part of the target.
    if (!link.GetQuery().IsEmpty())
        target += "?" + link.GetQuery();
    if (link.GetQualifier().IsEmpty())
        ShowInDesktopBrowser(frame, target);
    else
        CQocUtil::IEBrowser(target);
    return true;
}

// With live quotes of the US market, the companion program shows the pages that it has.
bool HandleWVUS(const CString& address)
{
    auto* bridge = GetFrameMgr() ? GetFrameMgr()->GetCompanionBridge() : nullptr;
    auto* numbers = Services().GetPageNoFile();
    // Needs both the bridge and the table of pages; otherwise the address goes on along the normal
    // path.
    if (!bridge || !numbers || bridge->CheckEOD(market::ExchangeUnitedStates))
        return false;
    CString page;
    if (!numbers->FindWVUSKey(MakeCompanionKey(address), page) || page.IsEmpty())
        return false;
    WriteProgramLog(LogInformation, "HandleWVUS Page:%s", page);
    bridge->OpenPage(page);
    return true;
}

}

IHelpPanes* CMainFrame::GetHelpPanes()
{
    return m_panes.get();
}

// Tells whether an address is worth offering, so buttons and menus can be disabled beforehand. A
// true result is no promise that OpenUrl succeeds, since the page itself isn't loaded here.
bool CMainFrame::CanOpenUrl(const CString& address) const
{
    if (m_features.Ask(&CFrameFeature::TakesAddress, address))
        return true;
    if (IsMenuAction(address))
        return IsDeliveredAction(address) && CanRunMenuAction(address);
    // A command with a parameter, or one for the strategy store, is not offered. Whether the name
    // exists is not checked here; OpenCommandUrl finds that out.
    if (address.Find(CommandMark) >= 0)
        return address.Find('?') < 0 && address.Find(StrategyStore) < 0;
    return !address.IsEmpty() && IsAddressAvailable(address);
}

// The order of the tests counts, since the first one that takes the address ends the search. The
// result is true for a handled command, but false when a browser outside took the address, because
// no document was opened in this frame.
bool CMainFrame::OpenUrl(const CString& address, int flags)
{
    if (auto* feature = m_features.Ask(&CFrameFeature::TakesAddress, address))
        return feature->OpenAddress(address, flags);
    UINT command = 0;
    // A command that isn't offered comes back as handled with id 0: nothing is posted, and the
    // address isn't tried as a page either.
    if (OpenCommandUrl(address, command)) {
        // Posted rather than run at once, so the command starts after the caller has finished with
        // its own work.
        if (command)
            PostCommandToSelf(command);
        return true;
    }
    if (HandleWVUS(address))
        return true;
    if (IsMenuAction(address))
        return IsDeliveredAction(address) && HandleMenuAction(address);
    bool isOpened = !OpenInExternalBrowser(this, address) && OpenDocumentUrl(address, flags);
    HideAlertInspector();
    return isOpened;
}

// True means that the address is settled, not that a command was found; callers have to look at id
// for that. An unknown name gives false, and the address is tried in other ways.
bool CMainFrame::OpenCommandUrl(const CString& address, UINT& id)
{
    int at = address.Find(CommandMark);
    if (at < 0)
        return false;
    auto name = address.Mid(at + CString(CommandMark).GetLength()).SpanExcluding("?");
    if (!CanOpenUrl(address))
        return true;
    auto* configuration = GetXmlConfigMgr();
    return configuration && configuration->FindCommand(name, id);
}

bool CMainFrame::OpenUrlInWorkspace(const CString& address, int workspace, int flags)
{
    UINT command = 0;
    if (auto* feature = m_features.Ask(&CFrameFeature::TakesAddress, address))
        return feature->OpenAddress(address, flags);
    return OpenCommandUrl(address, command)
        || (!OpenInExternalBrowser(this, address) && OpenPageDocument(address, workspace, flags));
}

// Opens an address in the current workspace and returns null on failure. OpenQuietly suppresses
// the message, but a failed address is dropped from the recent files either way.
CqoDoc* CMainFrame::OpenDocumentUrl(const CString& address, int flags)
{
    // An error left from an earlier opening would otherwise show up in the message for this one.
    qoResetErrCode();
    auto* document = OpenPageDocument(address, -1, flags);
    if (!document) {
        if (!(flags & OpenQuietly))
            ShowFileError(this, texts::OpenFailed, address);
        m_features.Find<CPagesAtHand>()->ForgetRecentFile(address);
    }
    if (auto* active = GetActiveDoc())
        active->EnsureNavRecord();
    HideAlertInspector();
    // Reached after a failure too, so that the surroundings fit whatever document is active then.
    FollowActivePane();
    return document;
}

// A file stands for the address that it holds.
CqoDoc* CMainFrame::OpenPageDocument(const CString& text, int workspace, int flags)
{
    auto address = text;
    // Text without "://", or with nothing in front of it, is taken for a file path. Quotes around
    // it are removed, a shortcut is resolved, and the file then supplies the real address.
    if (address.Find("://") <= 0) {
        address.Trim("\"");
        auto path = ResolveShortcut(address);
        if (!GetDocOriUrlFromFile(path, address))
            return nullptr;
    }
    if (!IsAddressAvailable(address)) {
        // Sets the reason itself, as no document has been tried yet that could have set one.
        _qoSetErrCode(NotAvailableText);
        return nullptr;
    }
    if (workspace < 0 && GetWorkspaceKind(m_workspace) == WorkTrade) // it shows nothing else
        SwitchWorkspace(0);
    m_panes->UpdateHelpPane(address);
    // A negative workspace stands for the current one. OpenQuietly concerns the messages of
    // OpenDocumentUrl and is taken out of the flags before they go on.
    return m_pageTemplate->OpenInSlot(workspace, address, static_cast<UINT>(flags & ~OpenQuietly), workspace < 0);
}

// Returns null when the layout can't be loaded, when no document could be made, and when the old
// pages stayed. An empty name or "Blank" in any case loads nothing and starts from an empty
// layout.
CqoDoc* CMainFrame::NewPageDocument(const CString& name, bool isSystemLayout)
{
    qoResetErrCode();
    CLayout layout;
    bool isBlank = name.IsEmpty() || name.CompareNoCase("Blank") == 0;
    if (!isBlank && !(isSystemLayout ? LoadLayoutSysFile(name, layout) : LoadLayoutFile(name, layout))) {
        ShowFileError(this, texts::OpenFailed, name);
        return nullptr;
    }
    auto* pagesBefore = GetActiveDoc() ? GetActiveDoc()->GetPageSet() : nullptr;
    // The layout is handed over through shared state: it is set just before the opening and
    // emptied right after, on failure too. Otherwise the next document to open would pick it up.
    GetNextLayout() = layout;
    auto* document = m_pageTemplate->OpenInSlot(-1, nullptr);
    GetNextLayout() = CLayout();
    if (!document) {
        qoShowMessage(this, texts::NewPageFailed, MB_ICONEXCLAMATION);
        if (auto* active = GetActiveDoc())
            active->EnsureNavRecord();
        return nullptr;
    }
    // The same page set as before means that the document was not replaced, so there is no new
    // page to report.
    if (document->GetPageSet() == pagesBefore) // the user would rather keep them
        return nullptr;
    m_panes->UpdateHelpPane(document->GetLinkUrl().GetAddress());
    return document;
}
