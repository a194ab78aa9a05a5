/*
 * Opens, titles and leaves what a tab holds: a set of pages, a web address or a module, after the
 * kind of the link. OnOpenDocument strips the marks from an address, parses it and passes it to
 * OpenPage, OpenWeb or OpenModule. These finish their checks and reading before they call
 * DeleteContents, so a refused address leaves the old content in place. DeleteContents clears the
 * link and the saving state, which is why new values are set after it. ReturnTo takes the same
 * path for a history record and then puts the recorded state back on top.
 */
#include "pages/Doc.h"

#include "libs/files/AttrSet.h"
#include "libs/files/RcFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/ChildViewWnd.h"
#include "pages/Layout.h"
#include "pages/NavMgr.h"
#include "pages/PageCommands.h"
#include "pages/PageData.h"
#include "pages/PageFiles.h"
#include "pages/PageParameters.h"
#include "pages/SystemPages.h"
#include "pages/View.h"
#include "pages/XmlConfig.h"
#include "platform/doc/mdi.h"
#include "platform/file/file.h"
#include "platform/win/waitcursor.h"
#include "shell/AppValues.h"
#include "shell/DocumentCommands.h"
#include "shell/HelpPanes.h"
#include "shell/IMainFrame.h"

using namespace document_command;
using namespace page_error;

IMPLEMENT_DYNCREATE(CqoDoc, CDocument)

namespace {

constexpr UINT UntitledText = 61443;

constexpr const char* HelpMark = ";WVHELP";
constexpr int SpecialMode = 4; // of a main frame
constexpr int LastWebMode = 8;

bool IsSystemPath(const CString& path)
{
    return std::string_view(path).starts_with("[ZOLT.RCFILE]");
}
bool IsPartnerHelp(const CLinkUrl& link)
{
    return link.GetAddress().Find("OmbrelWeb") >= 0;
}
// Takes out each occurrence, and tells whether there was one.
bool RemoveMark(CString& address, const char* mark)
{
    return address.Replace(mark, "") > 0;
}

// Shared by the documents of the whole program; only TakeUntitledName moves it on.
int untitledNumber = 1;

CString GetUntitledName()
{
    CString name;
    name.Format(UntitledText, untitledNumber);
    return name;
}

CString TakeUntitledName()
{
    // After 9999 the count starts again at 1, so a name can come back within one run.
    constexpr int Last = 9999;
    auto name = GetUntitledName();
    untitledNumber = untitledNumber >= Last ? 1 : untitledNumber + 1;
    return name;
}

bool ReadPages(const CString& path, CMultiPageData& pages)
{
    XmlDocument document;
    bool isCutOff = false;
    if (!LoadDocumentFile(path, document, isCutOff) || !ReadPagesOf(document, pages, false))
        return false;
    // OpenPage looks at the omissions to decide whether the file must be protected from being
    // overwritten.
    pages.Omissions.isCutOff = isCutOff;
    return true;
}

// ---- Modules ------------------------------------------------------------------------------------------------------

struct Module {
    int kind;
    const char* className; // made by name: the windows stand in higher folders
    UINT title;
};

// The rows share this one pointer, because ShowsTradePages compares pointers and not text. A row
// with a literal of its own might not match.
constexpr const char* TradePages = "CTradeViewWnd";

// A kind that isn't listed, such as 17, is refused by OpenModule. A null class name, as for 14,
// passes that check, but GetContentClass then gives null. Title 0 leaves the title empty unless
// the menu has one for the address.
constexpr Module Modules[] = {
    { 0, "CNullViewWnd", 47291 },
    { 2, "CFixViewWnd", 0 },
    { 3, "CTeleViewWnd", 0 },
    { 4, "CLinkViewWnd", 0 },
    { 5, "CNavigationViewWnd", 0 },
    { 6, "CFXTableViewWnd", 0 },
    { 7, "CBaseAttrViewWnd", 42067 },
    { 8, TradePages, 0 },
    { 9, TradePages, 0 },
    { 10, TradePages, 0 },
    { 11, TradePages, 0 },
    { 12, TradePages, 0 },
    { 13, TradePages, 0 },
    { 14, nullptr, 0 },
    { 15, "CNavigationWnd", 0 },
    { 16, "CHKModuleViewWnd", 37001 },
    { 18, "CTickChartChequeRateBaseModuleWnd", 42180 },
    { 19, "CTickTSBaseModuleWnd", 42190 },
    { 20, "CTickChartChequeSymbolRateBaseModuleWnd", 42181 },
    { 21, "CTickChartChequeAccRateBaseModuleWnd", 42182 },
    { 22, "CFixViewExWnd", 0 },
    { 23, TradePages, 0 },
};

const Module* FindModule(int kind)
{
    auto found = std::ranges::find(Modules, kind, &Module::kind);
    return found == std::end(Modules) ? nullptr : found;
}

}

bool CqoDoc::IsAllowedModule(int moduleKind)
{
    return FindModule(moduleKind) != nullptr;
}

bool CqoDoc::ShowsTradePages() const
{
    auto* module = GetKind() == LinkModule ? FindModule(m_moduleKind) : nullptr;
    return module && module->className == TradePages;
}

CRuntimeClass* CqoDoc::GetContentClass(int moduleKind)
{
    auto* module = FindModule(moduleKind);
    auto* found = module && module->className ? CRuntimeClass::FromName(module->className) : nullptr;
    // The class is found by a name in a table, so its base is checked before anyone creates it as
    // a content window.
    return found && found->IsDerivedFrom(RUNTIME_CLASS(CChildViewWnd)) ? found : nullptr;
}

BEGIN_MESSAGE_MAP(CqoDoc, CDocument)
ON_COMMAND(SavePage, OnSavePage)
ON_COMMAND(SavePageAs, OnSavePageAs)
ON_COMMAND(SaveLayout, OnSaveLayout)
ON_COMMAND(GoBack, OnNavigateBack)
ON_COMMAND(GoForward, OnNavigateForward)
ON_COMMAND_RANGE(FirstBack, LastForward, OnNavigateTo)
ON_COMMAND(GoToHome, OnGoHome)
ON_UPDATE_COMMAND_UI_RANGE(SavePage, SavePageAs, OnUpdateSavePage)
ON_UPDATE_COMMAND_UI(SaveLayout, OnUpdateSaveLayout)
ON_UPDATE_COMMAND_UI_RANGE(GoBack, GoForward, OnUpdateNavigate)
ON_UPDATE_COMMAND_UI(GoToHome, OnUpdateHome)
END_MESSAGE_MAP()

CqoDoc::CqoDoc()
    : m_history(std::make_unique<CNavMgr>())
{
    constexpr int Entries = 100;
    m_history->Init(this, Entries);
}

// Defined here because the unique_ptr members need the complete types of the pages and the history
// to delete them.
CqoDoc::~CqoDoc() = default;

// ---- What it is ---------------------------------------------------------------------------------------------------

CPageData* CqoDoc::GetActivePage() const
{
    return m_pages ? m_pages->GetActivePage() : nullptr;
}
bool CqoDoc::IsSystemPage() const
{
    return m_pages && m_pages->System;
}

IMainFrame* CqoDoc::GetMainFrame() const
{
    // Null without a template, or when its frame doesn't offer the interface; callers have to
    // check.
    return m_pDocTemplate ? dynamic_cast<IMainFrame*>(m_pDocTemplate->GetMainFrame()) : nullptr;
}

CChildViewWnd* CqoDoc::GetContentWnd() const
{
    // Only the first view is asked. There is none until the document has been joined to a frame.
    auto position = GetFirstViewPosition();
    auto* view = position ? DYNAMIC_DOWNCAST(CqoView, GetNextView(position)) : nullptr;
    return view ? view->GetContentWnd() : nullptr;
}

CFrameWnd* CqoDoc::GetChildFrame() const
{
    auto position = GetFirstViewPosition();
    auto* view = position ? GetNextView(position) : nullptr;
    return view ? view->GetParentFrame() : nullptr;
}

bool CqoDoc::CanSavePage() const
{
    auto* page = GetActivePage();
    // A page that has a page type can be saved only by those who may edit system pages.
    return GetKind() == LinkPage && page && !IsSystemPage()
        && (AppValues().CanEditSystemPage() || page->GetPageType().IsEmpty());
}

void CqoDoc::SetChangeLevel(int level, bool refreshTitles, bool replace)
{
    // One counter for all documents, so that changes in different workspaces can be put in order:
    // the higher number is the later change.
    static std::int64_t changeCount = 0;
    if (!GetActivePage())
        return;
    if (level != Unchanged)
        m_lastChange = ++changeCount;
    if (level >= ContentChange) {
        m_lastContentChange = m_lastChange;
        // What KeepChanges stored no longer holds all of the content.
        m_isKept = false;
    }
    // The higher level wins unless it is replaced: ViewChange (1) on top of ContentChange (2)
    // stays 2, with `replace` it becomes 1. A system page stays Unchanged unless qoRcIsLoadFromRC
    // says otherwise, though its change numbers above have moved on.
    if (level == Unchanged || (IsSystemPage() && !qoRcIsLoadFromRC()))
        m_changeLevel = Unchanged;
    else
        m_changeLevel = replace ? level : std::max(level, m_changeLevel);
    if (refreshTitles)
        UpdateFrameCounts();
}

// ---- Opening ------------------------------------------------------------------------------------------------------

BOOL CqoDoc::OnNewDocument()
{
    // The waiting layout is taken and reset in one step, so it serves a single new page.
    auto layout = std::exchange(GetNextLayout(), CLayout());
    if (layout.IsEmpty())
        layout.SetSize(CLayout::DefaultSide, CLayout::DefaultSide);
    auto pages = std::make_unique<CMultiPageData>();
    pages->AddPage(-1, std::make_unique<CPageData>(layout));
    pages->InitPages();
    TakeUntitledPages(std::move(pages));
    return TRUE;
}

bool CqoDoc::ReplacePageSet(const CMultiPageData& pages)
{
    // The document gets a copy; the caller keeps its own set.
    TakeUntitledPages(std::make_unique<CMultiPageData>(pages));
    return true;
}

void CqoDoc::TakeUntitledPages(std::unique_ptr<CMultiPageData> pages)
{
    // A workspace's first page only holds the place of its start page, so it uses up no number.
    bool holdsPlace = GetKind() == LinkNone;
    // The kind had to be read before this call, which clears the link.
    DeleteContents();
    m_pages = std::move(pages);
    m_link.Set(LinkPage, "");
    m_isHelp = false;
    SetTitle(holdsPlace ? GetUntitledName() : TakeUntitledName());
    // Comes last, since the history takes its entry from the link and title of this document.
    AddNavRecord();
}

BOOL CqoDoc::OnOpenDocument(const char* text)
{
    CWaitCursor wait;
    CString address = text;
    // Both marks must go before parsing, or they would end up inside the path or the query.
    bool isHelp = RemoveMark(address, HelpMark);
    bool replacesEntry = RemoveMark(address, ReplaceMark);
    CLinkUrl link;
    if (!link.Parse(address))
        return Fail(BadLink);
    // Remembered before the module kind changes, so that the frame hears only of a real switch
    // between trade pages and others.
    bool showedTradePages = ShowsTradePages();
    switch (link.GetKind()) {
    case LinkPage:
        if (!OpenPage(link))
            return FALSE;
        break;
    case LinkModule:
        if (!OpenModule(link))
            return FALSE;
        break;
    case LinkHttp:
    case LinkHttp2:
    case LinkProfile:
        if (!OpenWeb(link))
            return FALSE;
        break;
    default:
        return Fail(BadLink);
    }
    // The open methods have cleared the link through DeleteContents, so it is set only now.
    m_link = link;
    if (link.GetKind() == LinkPage) // its panes keep their own symbols from now on
        m_link.Parse(WithoutPageReference(link.GetAddress()));
    m_isHelp = isHelp;
    if (auto* frame = GetMainFrame(); frame && ShowsTradePages() != showedTradePages)
        frame->OnTradeViewShown(ShowsTradePages());
    if (!IsModuleStartPage() && !replacesEntry)
        AddNavRecord();
    return TRUE;
}

// Screens of older widths have pages of their own.
CString CqoDoc::GetSystemFileName(const CLinkUrl& link) const
{
    auto name = CAppValues::GetRcFileName(link.GetPath());
    if (name.IsEmpty() || link.GetQuery().Find("FitMonitor") < 0 || !GetMainFrame())
        return name;
    CRect frame;
    GetMainFrame()->GetWnd()->GetWindowRect(&frame);
    int dot = name.ReverseFind('.');
    // The suffix goes before the extension and follows the width of the frame, not of the screen:
    // "a.xml" becomes "a_800.xml" at 800, "a_1024.xml" at 1000, and stays "a.xml" at 1280. A name
    // without a dot gets it at the end.
    name.Insert(dot < 0 ? name.GetLength() : dot, frame.Width() <= 800 ? "_800" : frame.Width() <= 1024 ? "_1024" : "");
    return name;
}

bool CqoDoc::OpenPage(const CLinkUrl& link)
{
    // Read into a set of its own, so that a file that can't be read leaves the shown pages alone.
    // With an empty path nothing is read, which is how a new page opens.
    auto pages = std::make_unique<CMultiPageData>();
    if (!link.GetPath().IsEmpty()) {
        bool isSystem = IsSystemPath(link.GetPath());
        if (isSystem ? !ReadSystemPages(GetSystemFileName(link), *pages) : !ReadPages(link.GetPath(), *pages))
            return false;
    }
    // Must come before the fields below, because it resets all of them.
    DeleteContents();
    m_isFileProtected = !pages->Omissions.IsEmpty();
    m_fileVersion = VersionOf(link.GetPath());
    m_pageQuery = link.GetQuery();
    m_pages = std::move(pages);
    // Written from the pages just taken over, not copied from the file, so later comparisons are
    // between texts of the same writer.
    m_savedContent = WritePageXml();
    return true;
}

bool CqoDoc::CheckWebPath(const CString& path)
{
    // SetWebLink puts the path into the address without escaping, so blanks, line breaks, quotes
    // and angle brackets are refused.
    return !path.IsEmpty() && path.FindOneOf(" \t\r\n<>\"") < 0;
}

bool CqoDoc::OpenWeb(const CLinkUrl& link)
{
    auto& path = link.GetPath();
    if (!CheckWebPath(path))
        return Fail(BadWebPath);
    auto* frame = GetMainFrame();
    int mode = frame ? frame->GetMode() : 0;
    // Modes 6 to 8 need no login. A document without a frame counts as mode 0 and does need one.
    if ((mode < 6 || mode > LastWebMode) && !QOSIsLogin())
        return Fail(LoginNeeded);
    DeleteContents();
    SetWebLink(link);
    return true;
}

void CqoDoc::SetWebLink(const CLinkUrl& link)
{
    m_link = link;
    m_webAddress = (link.IsSecure() ? CString("https") : CLinkUrl::GetSchemeName(link.GetKind())) + "://"
        + link.GetPath() + (link.GetQuery().IsEmpty() ? CString() : "?" + link.GetQuery());
}

bool CqoDoc::OpenModule(const CLinkUrl& link)
{
    auto& path = link.GetPath();
    constexpr int MostDigits = 4;
    // Digits only, four at most, so atoi can't overflow: "0007" is module 7, while "-1" and "7a"
    // are refused.
    bool isNumber = !path.IsEmpty() && path.GetLength() <= MostDigits && path.SpanIncluding("0123456789") == path;
    if (!isNumber || !IsAllowedModule(atoi(path)))
        return Fail(ModuleNotAllowed);
    // `path` still refers into the caller's link. That must not be m_link, which this call clears.
    DeleteContents();
    m_moduleKind = atoi(path);
    return true;
}

// Gives up the content without asking, so changes must have been saved or dismissed before. The
// history, the title and the help mark stay as they are.
void CqoDoc::DeleteContents()
{
    m_link.Clear();
    // Frees the set that was retired last time and holds on to the present one. The windows
    // refreshed below already find no page set in the document, but pointers they took earlier
    // stay valid.
    m_retiredPages = std::move(m_pages);
    for (auto position = GetFirstViewPosition(); position;) {
        auto* view = DYNAMIC_DOWNCAST(CqoView, GetNextView(position));
        if (view && view->GetContentWnd())
            view->GetContentWnd()->RefreshAll();
    }
    m_webAddress.Empty();
    m_moduleKind = 0;
    m_changeLevel = Unchanged;
    m_isFileProtected = false;
    m_fileVersion = 0;
    m_savedContent.clear();
    m_hasToldLoss = false;
    m_isKept = false;
    m_unsavedCopy.Delete();
    m_pageQuery.Empty();
}

void CqoDoc::ShowAnew()
{
    // The views go through their initial update again, to build the content for the new address.
    if (auto* frame = GetChildFrame())
        m_pDocTemplate->InitialUpdateFrame(frame, this);
}

bool ReadPageSetXml(IAttrSet* root, CMultiPageData& pages, bool isSystem)
{
    return pages.ReadRoot(root) && pages.Read(root, isSystem);
}

// ---- Title and history --------------------------------------------------------------------------------------------

void CqoDoc::UpdateTitle()
{
    CString title;
    if (GetKind() == LinkHttp || GetKind() == LinkHttp2 || GetKind() == LinkProfile)
        title = GetString(texts::Loading);
    else if (!LookupMenuTitle(CString(m_link.GetAddress()).TrimRight('?'), title)) {
        // The menu's title for the full address comes first, then the module's own. An untitled
        // page keeps the name it has, so a repeated call uses up no number. Other pages are looked
        // up once more by their path alone, before the page name or file name serves.
        auto* module = GetKind() == LinkModule ? FindModule(m_moduleKind) : nullptr;
        if (module)
            title = module->title ? GetString(module->title) : CString();
        else if (IsUntitledPage())
            title = GetTitle().IsEmpty() ? TakeUntitledName() : GetTitle();
        else if (!LookupMenuTitle(CLinkUrl::BuildUrl(LinkPage, GetUrl()), title))
            title = IsSystemPath(GetUrl()) && m_pages ? m_pages->GetPageName(0) : GetFileTitle(GetUrl());
    }
    SetTitleAndNav(title);
}

void CqoDoc::SetTitleAndNav(const CString& title)
{
    SetTitle(title);
    // The start module gets no history entry when it opens, so the current entry may belong to
    // another address and must keep its title.
    if (!IsModuleStartPage())
        m_history->UpdateCurrent(this);
}

// The path of a page's file, when that has been moved; else the address or path that is shown already.
void CqoDoc::SetPathName(const char* path, BOOL addToRecent)
{
    // An address with a scheme is in m_link already; stored as a path it would spoil the link.
    if (GetKind() == LinkPage && !HasUrlScheme(path) && GetUrl() != path)
        m_link.Set(LinkPage, path);
    if (!addToRecent)
        return;
    // The title has to be right before the frame takes the document into its recent files.
    UpdateTitle();
    AddToRecentFiles();
}

void CqoDoc::AddToRecentFiles()
{
    if (auto* frame = GetMainFrame())
        frame->AddRecentFile(this);
}

bool CqoDoc::AddNavRecord()
{
    // Not yet a recent file: the title is still that of the page before.
    return !IsPartnerHelp(m_link) && m_history->Add(this);
}

bool CqoDoc::UpdateNavRecord()
{
    if (!AddNavRecord())
        return false;
    AddToRecentFiles();
    return true;
}

bool CqoDoc::RefreshNavRecord()
{
    // Changes the current entry and adds none. The recent files follow only if that worked.
    if (IsPartnerHelp(m_link) || !m_history->UpdateCurrent(this))
        return false;
    AddToRecentFiles();
    return true;
}

void CqoDoc::EnsureNavRecord()
{
    if (IsUntitledPage() && !m_history->IsCurrent(this))
        AddNavRecord();
}

void CqoDoc::RestoreCurrentNav()
{
    if (!m_history->IsCurrent(this))
        return;
    // Saved first, so that the snapshot records the change level and file version as they are
    // after saving.
    AutoSave();
    m_history->Snapshot(this);
}

bool CqoDoc::PrepareToLeave()
{
    // False means that the user stays: no snapshot is taken, and the content is untouched.
    if (!SaveModified())
        return false;
    if (m_history->IsCurrent(this))
        m_history->Snapshot(this);
    return true;
}

bool CqoDoc::ReturnTo(const CNavRecord& record)
{
    // A store key means that the page itself was kept, with its changes. That copy is opened in
    // place of the address.
    bool isStored = !record.storeKey.IsEmpty();
    if (!OnOpenDocument(isStored ? CLinkUrl::BuildUrl(LinkPage, record.storeKey) : record.link.GetAddress()))
        return false;
    if (isStored) {
        // Opening the copy has left its key in the link and a fresh state in the fields. The
        // recorded values replace them, so the document again stands for its original address.
        m_link = record.link;
        m_changeLevel = record.changeLevel;
        m_isFileProtected = record.isFileProtected;
        m_fileVersion = record.fileVersion;
        m_savedContent.clear(); // the record holds changes since
        m_pages->Omissions = {}; // told when it was opened
    }
    SetTitle(record.title);
    if (auto* panes = GetHelpPanes(GetMainFrame()))
        panes->UpdateHelpPane(record.link.GetAddress());
    // Only now, when link, state and title are restored, may the views read the document.
    ShowAnew();
    if (auto* frame = GetMainFrame())
        frame->FollowActivePane();
    return true;
}

void CqoDoc::Navigate(int offset)
{
    // An older error must not show up as the reason why this step failed.
    qoResetErrCode();
    // CanGo is asked first, so nobody has to decide about saving for a step that doesn't exist. If
    // the user cancels, no message follows; only a failed GoTo shows one.
    if (m_history->CanGo(offset) && SaveModified() && !m_history->GoTo(offset))
        qoShowErrMessage(GetChildFrame());
}

void CqoDoc::OnNavigateTo(UINT id)
{
    // FirstBack is one step back (-1), FirstBack + 2 gives -3, FirstForward + 1 gives 2. The cast
    // comes before the minus, as an unsigned id would wrap around.
    Navigate(id <= LastBack ? -static_cast<int>(id - FirstBack + 1) : static_cast<int>(id - FirstForward + 1));
}

void CqoDoc::OnUpdateNavigate(CCmdUI* command)
{
    auto* frame = GetMainFrame();
    auto* view = frame ? frame->GetActiveDocView() : nullptr;
    bool isHeld = (frame && frame->GetMode() == SpecialMode) || (view && view->IsPrintPreview());
    command->Enable(!isHeld && m_history->CanGo(command->m_nID == GoBack ? -1 : 1));
}

void CqoDoc::OnGoHome()
{
    auto* frame = GetMainFrame();
    AutoSave();
    // Modes 5 to 8 don't go home, but the page has been saved by then all the same.
    if (!frame || (frame->GetMode() > SpecialMode && frame->GetMode() <= LastWebMode))
        return;
    auto address = frame->GetHomeAddress(frame->GetMode());
    // Without a home address a new page opens.
    frame->OpenUrl(address.IsEmpty() ? MakeNewPageAddress() : address);
}

// ---- Addresses ----------------------------------------------------------------------------------------------------

CString MakeNewPageAddress()
{
    return CLinkUrl::BuildUrl(LinkPage, "");
}
CString MakeStartModuleAddress()
{
    return CLinkUrl::BuildUrl(LinkModule, "0");
}

bool IsAddressAvailable(CString address)
{
    RemoveMark(address, HelpMark);
    RemoveMark(address, CqoDoc::ReplaceMark);
    CLinkUrl link;
    // Counts as available, because only missing parts are reported here; opening the address gives
    // the error for a bad link.
    if (!link.Parse(address))
        return true;
    if (link.GetKind() == LinkHttp || link.GetKind() == LinkHttp2)
        return CRuntimeClass::FromName("CHtmlViewWnd") != nullptr;
    if (link.GetKind() == LinkProfile)
        return CRuntimeClass::FromName("CF10ProfileView") != nullptr;
    if (link.GetKind() == LinkModule)
        return CqoDoc::GetContentClass(atoi(link.GetPath())) != nullptr;
    // Only delivered pages are looked up. A page of the user counts as available even if its file
    // is gone.
    return link.GetKind() != LinkPage || !IsSystemPath(link.GetPath())
        || qoRcIsDelivered(CAppValues::GetRcFileName(link.GetPath()));
}

bool GetQueryValue(CString& value, const char* name, const CString& query)
{
    // With "=" in the key, "Sym" doesn't match "Symbol=1".
    auto key = CString(name) + "=";
    int at = 0;
    // Tokenize sets the position to -1 when nothing is left. The first match wins: "a=1;b=2" asked
    // for "b" gives "2", and "b=" gives an empty value and true. Without a match `value` isn't
    // touched.
    for (auto part = query.Tokenize("&;", at); at != -1; part = query.Tokenize("&;", at)) {
        if (!std::string_view(part).starts_with(std::string_view(key)))
            continue;
        value = part.Mid(key.GetLength());
        return true;
    }
    return false;
}
