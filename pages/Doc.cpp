#include "pages/Doc.h"

#include "libs/QOSProxy/QOSProxy.h"
#include "libs/qoCommon/Common.h"
#include "libs/qoRcFile/RcFile.h"
#include "libs/qoUtil/AttrSet.h"
#include "pages/ChildViewWnd.h"
#include "pages/Layout.h"
#include "pages/NavMgr.h"
#include "pages/PageData.h"
#include "pages/TempFileStore.h"
#include "pages/View.h"
#include "pages/XmlConfig.h"
#include "platform/doc/mdi.h"
#include "platform/file/file.h"
#include "platform/win/waitcursor.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CqoDoc, CDocument)

namespace {

enum ErrorText : UINT {
    ReadFailed = 20003,
    BadLink = 35051,
    BadStructure = 35052,
    BadLinkFile = 35053,
    BadPage = 35054,
    BadLayout = 35055,
    BadDocument = 35056,
    ModuleNotAllowed = 35057,
    BadWebPath = 35058,
    BadSystemFile = 35059,
    LoginNeeded = 35060,
    PageNotWritten = 35061,
    LinkNotWritten = 35062,
    LayoutNotWritten = 35063,
};
constexpr UINT SaveFailedText = 35043;
constexpr UINT SaveLayoutFailedText = 35045;
constexpr UINT LoadingText = 40000;
constexpr UINT UntitledText = 61443;
constexpr UINT FirstStatusText = 43771;

enum Command : UINT {
    SavePage = 6003,
    SavePageAs = 6004,
    SaveLayout = 6005,
    GoBack = 6201,
    GoForward = 6202,
    FirstBack = 6301,
    LastBack = 6350,
    FirstForward = 6351,
    LastForward = 6399,
    GoToHome = 6484,
};

constexpr const char* HelpMark = ";WVHELP";
constexpr const char* ReplaceMark = ";ReplaceCurNav";
constexpr std::string_view RcFileMark = "[ZOLT.RCFILE]";
constexpr int TradeModule = 23;
constexpr int SpecialMode = 4; // of a main frame
constexpr int LastWebMode = 8;

bool Fail(UINT errorText)
{
    _qoSetErrCode(errorText);
    return false;
}

CString GetLastErrorText()
{
    char text[1024] = {};
    qoGetErrString(text, sizeof text);
    return text;
}

bool RemoveMark(CString& address, const char* mark) { return address.Replace(mark, "") > 0; }

int untitledNumber = 1;

CString TakeUntitledName()
{
    constexpr int Last = 9999;
    CString name;
    name.Format(UntitledText, untitledNumber);
    untitledNumber = untitledNumber >= Last ? 1 : untitledNumber + 1;
    return name;
}

// Screens of older widths have pages of their own.
CString GetFittingSuffix(const CLinkUrl& link, IMainFrame* frame)
{
    if (link.GetQuery().Find("FitMonitor") < 0 || !frame)
        return {};
    CRect rect;
    frame->GetWnd()->GetWindowRect(&rect);
    return rect.Width() <= 800 ? "_800" : rect.Width() <= 1024 ? "_1024" : "";
}

bool LoadSystemFile(const CString& name, XmlDocument& document)
{
    char* bytes = nullptr;
    int length = 0;
    if (name.IsEmpty() || !qoRcLoadFile(name, &bytes, &length))
        return Fail(BadSystemFile);
    std::unique_ptr<char[]> owner(bytes);
    return document.LoadBytes({ bytes, static_cast<std::size_t>(length) }) || Fail(BadStructure);
}

// The store of this run comes before the disk.
bool LoadPageFile(const CString& path, XmlDocument& document)
{
    CMemFile stored;
    CString error;
    if (CTempFileStore::Instance().LoadFile(path, stored, error) && stored.GetLength() > 0) {
        std::string text(static_cast<std::size_t>(stored.GetLength()), '\0');
        stored.Read(text.data(), static_cast<UINT>(text.size()));
        if (document.LoadBytes(text))
            return true;
        WriteProgramLog(LogError, "CqoDoc::OnOpenDocument xmlDoc parser fail : %s", path);
        return Fail(BadStructure);
    }
    auto text = ReadWholeFile(path);
    if (!text) {
        WriteProgramLog(LogError, "file open error: %s", path);
        return Fail(ReadFailed);
    }
    return document.LoadBytes(*text) || Fail(BadStructure);
}

std::string ToFileText(const XmlDocument& document) { return document.ToBytes(AppValues().GetXmlEncoding().GetString()) + "\n"; }

// ---- Modules ------------------------------------------------------------------------------------------------------

struct Module {
    int kind;
    const char* className; // made by name: the windows stand in higher folders
    UINT title;
};

constexpr Module Modules[] = {
    { 0, "CNullViewWnd", 47291 },
    { 2, "CFixViewWnd", 0 },
    { 3, "CTeleViewWnd", 0 },
    { 4, "CLinkViewWnd", 0 },
    { 5, "CNavigationViewWnd", 0 },
    { 6, "CFXTableViewWnd", 0 },
    { 7, "CBaseAttrViewWnd", 42067 },
    { 8, nullptr, 0 },
    { 9, nullptr, 0 },
    { 10, nullptr, 0 },
    { 11, nullptr, 0 },
    { 12, nullptr, 0 },
    { 13, nullptr, 0 },
    { 14, nullptr, 0 },
    { 15, "CNavigationWnd", 0 },
    { 16, "CHKModuleViewWnd", 37001 },
    { 18, "CTickChartChequeRateBaseModuleWnd", 42180 },
    { 19, "CTickTSBaseModuleWnd", 42190 },
    { 20, "CTickChartChequeSymbolRateBaseModuleWnd", 42181 },
    { 21, "CTickChartChequeAccRateBaseModuleWnd", 42182 },
    { 22, "CFixViewExWnd", 0 },
    { 23, "CTradeViewWnd", 0 },
};

const Module* FindModule(int kind)
{
    auto found = std::ranges::find(Modules, kind, &Module::kind);
    return found == std::end(Modules) ? nullptr : found;
}

}

bool CqoDoc::IsAllowedModule(int moduleKind) { return FindModule(moduleKind) != nullptr; }

CRuntimeClass* CqoDoc::GetContentClass(int moduleKind)
{
    auto* module = FindModule(moduleKind);
    auto* found = module && module->className ? CRuntimeClass::FromName(module->className) : nullptr;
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
    constexpr int Entries = 100, ListLength = 10;
    m_history->Init(this, Entries, ListLength);
}

CqoDoc::~CqoDoc() = default;

// ---- What it is ---------------------------------------------------------------------------------------------------

CPageData* CqoDoc::GetActivePage() const { return m_pages ? m_pages->GetActivePage() : nullptr; }
bool CqoDoc::IsSystemPage() const { return m_pages && m_pages->System; }

IMainFrame* CqoDoc::GetMainFrame() const { return m_pDocTemplate ? dynamic_cast<IMainFrame*>(m_pDocTemplate->GetMainFrame()) : nullptr; }

CChildViewWnd* CqoDoc::GetContentWnd() const
{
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
    return GetKind() == LinkPage && page && !IsSystemPage() && (AppValues().CanEditSystemPage() || page->GetPageType().IsEmpty());
}

void CqoDoc::SetChangeLevel(int level, bool refreshTitles, bool replace)
{
    if (!GetActivePage())
        return;
    if (level == 0 || (IsSystemPage() && !qoRcIsLoadFromRC()))
        m_changeLevel = 0;
    else
        m_changeLevel = replace ? level : std::max(level, m_changeLevel);
    if (refreshTitles)
        UpdateFrameCounts();
}

// ---- Opening ------------------------------------------------------------------------------------------------------

BOOL CqoDoc::OnNewDocument()
{
    constexpr int DefaultSize = 1000;
    auto layout = std::exchange(GetNextLayout(), CLayout());
    if (layout.IsEmpty())
        layout.SetSize(DefaultSize, DefaultSize);
    auto pages = std::make_unique<CMultiPageData>();
    pages->AddPage(-1, new CPageData(layout));
    pages->InitPages();
    DeleteContents();
    SetTitle(TakeUntitledName());
    m_pages = std::move(pages);
    m_link.Set(LinkPage, "");
    m_isHelp = false;
    AddNavRecord();
    return TRUE;
}

BOOL CqoDoc::OnOpenDocument(const char* text)
{
    CWaitCursor wait;
    CString address = text;
    bool isHelp = RemoveMark(address, HelpMark);
    bool replacesEntry = RemoveMark(address, ReplaceMark);
    CLinkUrl link;
    if (!link.Parse(address))
        return Fail(BadLink);
    int previousModule = GetKind() == LinkModule ? m_moduleKind : -1;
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
    m_link = link;
    m_isHelp = isHelp;
    m_changeLevel = 0;
    int module = GetKind() == LinkModule ? m_moduleKind : -1;
    if (auto* frame = GetMainFrame(); frame && (module == TradeModule) != (previousModule == TradeModule))
        frame->OnTradeViewShown(module == TradeModule);
    if (!IsModuleStartPage() && !replacesEntry)
        AddNavRecord();
    return TRUE;
}

bool CqoDoc::OpenPage(const CLinkUrl& link)
{
    auto pages = std::make_unique<CMultiPageData>();
    auto& path = link.GetPath();
    if (!path.IsEmpty()) {
        bool isSystem = std::string_view(path).starts_with(RcFileMark);
        XmlDocument document;
        if (isSystem) {
            auto name = CAppValues::GetRcFileName(path);
            int dot = name.ReverseFind('.');
            auto suffix = GetFittingSuffix(link, GetMainFrame());
            auto fitting = suffix.IsEmpty() || dot < 0 ? name + suffix : name.Left(dot) + suffix + name.Mid(dot);
            if (!LoadSystemFile(fitting, document)) {
                qoRcDoResetSysFileByName(fitting);
                return false;
            }
        } else if (!LoadPageFile(path, document))
            return false;
        AttrSetPtr root(CXmlAttrSet::Create(document, FALSE));
        if (!ReadPageSetXml(root.get(), *pages, isSystem))
            return Fail(BadPage);
    }
    TakePages(std::move(pages));
    return true;
}

void CqoDoc::TakePages(std::unique_ptr<CMultiPageData> pages)
{
    DeleteContents();
    m_pages = std::move(pages);
}

bool CqoDoc::OpenWeb(const CLinkUrl& link)
{
    auto& path = link.GetPath();
    if (path.IsEmpty() || path.FindOneOf(" \t\r\n<>\"") >= 0)
        return Fail(BadWebPath);
    auto* frame = GetMainFrame();
    int mode = frame ? frame->GetMode() : 0;
    if ((mode < 6 || mode > LastWebMode) && !QOSIsLogin())
        return Fail(LoginNeeded);
    DeleteContents();
    m_webAddress = CLinkUrl::GetSchemeName(link.GetKind()) + "://" + path + (link.GetQuery().IsEmpty() ? CString() : "?" + link.GetQuery());
    return true;
}

bool CqoDoc::OpenModule(const CLinkUrl& link)
{
    auto& path = link.GetPath();
    constexpr int MostDigits = 4;
    bool isNumber = !path.IsEmpty() && path.GetLength() <= MostDigits && path.SpanIncluding("0123456789") == path;
    if (!isNumber || !IsAllowedModule(atoi(path)))
        return Fail(ModuleNotAllowed);
    DeleteContents();
    m_moduleKind = atoi(path);
    return true;
}

void CqoDoc::DeleteContents()
{
    m_link.Clear();
    m_retiredPages = std::move(m_pages);
    for (auto position = GetFirstViewPosition(); position;) {
        auto* view = DYNAMIC_DOWNCAST(CqoView, GetNextView(position));
        if (view && view->GetContentWnd())
            view->GetContentWnd()->RefreshAll();
    }
    m_webAddress.Empty();
    m_moduleKind = 0;
}

bool CqoDoc::ReplacePageSet(const CMultiPageData& pages)
{
    TakePages(std::make_unique<CMultiPageData>(pages));
    m_link.Set(LinkPage, "");
    AddNavRecord();
    return true;
}

bool ReadPageSetXml(IAttrSet* root, CMultiPageData& pages, bool isSystem)
{
    return pages.ReadRoot(root) && pages.Read(root, isSystem);
}

// ---- Saving -------------------------------------------------------------------------------------------------------

std::string CqoDoc::WritePageXml() const
{
    XmlDocument document;
    document.CreateRoot("Page");
    AttrSetPtr root(CXmlAttrSet::Create(document, TRUE));
    return m_pages && m_pages->Write(root.get()) ? ToFileText(document) : std::string();
}

BOOL CqoDoc::SaveModified()
{
    if (GetKind() != LinkPage)
        return TRUE;
    if (!GetActivePage())
        return TRUE;
    if (IsSystemPage())
        return AutoSave(), TRUE;
    if (IsUntitledPage() ? m_pages->IsEmpty() : m_changeLevel == 0)
        return TRUE;
    if (auto* frame = GetChildFrame())
        frame->ActivateFrame();
    if (!IsUntitledPage()) {
        if (m_changeLevel == 1)
            return DoFileSave();
        if (auto* parameters = Services().GetSysParam(); parameters && parameters->AutoSavePage)
            return AutoSave(), TRUE;
    }
    return AskToSave();
}

BOOL CqoDoc::AskToSave()
{
    auto name = !GetUrl().IsEmpty() ? GetUrl() : !GetTitle().IsEmpty() ? GetTitle() : TakeUntitledName();
    auto* frame = GetMainFrame();
    int answer = qoShowMessageStr(frame ? frame->GetWnd() : nullptr, CString("是否儲存對 ") + name + " 的變更？", MB_YESNOCANCEL | MB_ICONQUESTION);
    return answer == IDNO || (answer == IDYES && DoFileSave());
}

bool CqoDoc::AutoSave()
{
    auto* parameters = Services().GetSysParam();
    if (!parameters || !parameters->AutoSavePage || IsUntitledPage() || GetKind() != LinkPage)
        return false;
    return IsSystemPage() ? SaveSystemPage() : m_changeLevel == 0 || DoFileSave();
}

BOOL CqoDoc::DoFileSave() { return GetKind() == LinkPage && DoSave(GetUrl(), TRUE); }

BOOL CqoDoc::DoSave(const char* text, BOOL replace)
{
    auto* frame = GetMainFrame();
    if (GetKind() != LinkPage || !m_pages)
        return FALSE;
    CString path = text;
    int previousSystem = m_pages->System;
    if (path.IsEmpty()) {
        bool isSystem = false;
        if (!frame || !frame->AskPageFileName(path, isSystem))
            return FALSE;
        m_pages->System = m_pages->SystemForm = isSystem;
        if (!isSystem)
            m_pages->Lock = 0;
    }
    CWaitCursor wait;
    qoResetErrCode();
    if (OnSaveDocument(path)) {
        if (replace)
            SetPathName(path);
        return TRUE;
    }
    CString message;
    message.Format(SaveFailedText, path, GetLastErrorText());
    ShowMessageBox(frame ? frame->GetWnd() : nullptr, message);
    m_pages->System = previousSystem;
    return FALSE;
}

BOOL CqoDoc::OnSaveDocument(const char* path)
{
    auto text = GetKind() == LinkPage ? WritePageXml() : std::string();
    if (text.empty() || !WriteWholeFile(path, text))
        return Fail(PageNotWritten);
    // What was kept for the way back is older than the file now.
    CString error;
    CTempFileStore::Instance().DeleteFile(path, error);
    m_changeLevel = 0;
    m_link.Set(LinkPage, path);
    return TRUE;
}

bool CqoDoc::SavePageDocumentToSQLite(const CString& key)
{
    auto text = GetKind() == LinkPage ? WritePageXml() : std::string();
    if (text.empty())
        return Fail(PageNotWritten);
    auto& store = CTempFileStore::Instance();
    CMemFile file, old;
    CString error;
    file.Write(text.data(), static_cast<UINT>(text.size()));
    bool exists = store.LoadFile(key, old, error) && old.GetLength() > 0;
    if (exists ? store.UpdateFile(key, file, error) : store.InsertFile(key, file, error))
        return true;
    WriteProgramLog(LogError, "CqoDoc::SavePageDocumentToSQLite() --> %s Fail!!, ErrMsg = %s", exists ? "UpdateFile" : "InsertFile", error);
    return false;
}

BOOL CqoDoc::SaveToPageStore(const CString& key)
{
    CWaitCursor wait;
    if (!SavePageDocumentToSQLite(key))
        return FALSE;
    m_changeLevel = 0;
    m_link.Set(LinkPage, key);
    return TRUE;
}

BOOL CqoDoc::SaveToPageStoreWait(const CString& key) { return m_pages && SaveToPageStore(key); }

bool CqoDoc::SaveSystemPage()
{
    auto* folders = Services().GetConfig();
    auto name = CAppValues::GetRcFileName(GetUrl());
    if (m_changeLevel == 0 || name.IsEmpty() || !folders)
        return false;
    auto text = CString(WritePageXml());
    text.Replace(" Zoom=\"1\"", "");
    qoRCSetPath(folders->GetUserDataFolder());
    CString error;
    if (text.IsEmpty() || !qoRcSaveSysFile(name, text, text.GetLength(), error)) {
        WriteProgramLog(LogError, "CqoDoc::SaveSystemPage() --> %s", error);
        return false;
    }
    m_changeLevel = 0;
    return true;
}

bool CqoDoc::SaveLinkFile(const CString& path)
{
    if (GetKind() == LinkNone || IsUntitledPage())
        return false;
    XmlDocument document;
    document.CreateRoot("Link");
    AttrSetPtr root(CXmlAttrSet::Create(document, TRUE));
    return (m_link.Save(root.get()) && WriteWholeFile(path, ToFileText(document))) || Fail(LinkNotWritten);
}

bool CqoDoc::SaveLayoutFile(const CString& path)
{
    auto* page = GetActivePage();
    if (!page)
        return false;
    CLayout layout;
    layout.CopyFromPage(*page);
    XmlDocument document;
    document.CreateRoot("Layout");
    AttrSetPtr root(CXmlAttrSet::Create(document, TRUE));
    return (layout.Save(root.get()) && WriteWholeFile(path, ToFileText(document))) || Fail(LayoutNotWritten);
}

// ---- Title and history --------------------------------------------------------------------------------------------

void CqoDoc::UpdateTitle()
{
    CString title;
    if (GetKind() == LinkHttp || GetKind() == LinkHttp2 || GetKind() == LinkProfile)
        title = GetString(LoadingText);
    else if (!LookupMenuTitle(CString(m_link.GetAddress()).TrimRight('?'), title)) {
        auto* module = GetKind() == LinkModule ? FindModule(m_moduleKind) : nullptr;
        if (module)
            title = module->title ? GetString(module->title) : CString();
        else if (IsUntitledPage())
            title = GetTitle().IsEmpty() ? TakeUntitledName() : GetTitle();
        else if (!LookupMenuTitle(GetUrl(), title))
            title = GetFileTitle(GetUrl());
    }
    SetTitleAndNav(title);
}

void CqoDoc::SetTitleAndNav(const CString& title)
{
    SetTitle(title);
    if (!IsModuleStartPage())
        m_history->UpdateCurrent(this);
}

void CqoDoc::SetPathName(const char*, BOOL addToRecent)
{
    if (!addToRecent)
        return;
    UpdateTitle();
    if (auto* frame = GetMainFrame())
        frame->AddRecentFile(this);
}

bool CqoDoc::AddNavRecord()
{
    if (!m_history->Add(this))
        return false;
    if (auto* frame = GetMainFrame())
        frame->AddRecentFile(this);
    return true;
}

bool CqoDoc::UpdateNavRecord()
{
    if (!m_history->UpdateCurrent(this))
        return false;
    if (auto* frame = GetMainFrame())
        frame->AddRecentFile(this);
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
    AutoSave();
    m_history->Snapshot(this);
}

bool CqoDoc::ReturnTo(const CNavRecord& record)
{
    bool isStored = !record.storeKey.IsEmpty();
    if (!OnOpenDocument(isStored ? CLinkUrl::BuildUrl(LinkPage, record.storeKey) : record.link.GetAddress()))
        return false;
    if (isStored) {
        m_link = record.link;
        m_pages->System = std::string_view(m_link.GetPath()).starts_with(RcFileMark);
    }
    SetTitle(record.title);
    if (auto* frame = GetChildFrame())
        m_pDocTemplate->InitialUpdateFrame(frame, this);
    return true;
}

void CqoDoc::OnNavigateBack() { m_history->Back(); }
void CqoDoc::OnNavigateForward() { m_history->Forward(); }

void CqoDoc::OnNavigateTo(UINT id)
{
    m_history->GoTo(id <= LastBack ? -static_cast<int>(id - FirstBack + 1) : static_cast<int>(id - FirstForward + 1));
}

void CqoDoc::OnUpdateNavigate(CCmdUI* command)
{
    auto* frame = GetMainFrame();
    command->Enable((!frame || frame->GetMode() != SpecialMode) && m_history->CanGo(command->m_nID == GoBack ? -1 : 1));
}

void CqoDoc::GoHome(bool clearsHistory)
{
    auto* frame = GetMainFrame();
    AutoSave();
    if (!frame || (frame->GetMode() > SpecialMode && frame->GetMode() <= LastWebMode))
        return;
    if (clearsHistory)
        m_history->Clear();
    auto address = frame->GetHomeAddress(frame->GetMode());
    frame->OpenUrl(address.IsEmpty() ? MakeNewPageAddress() : address);
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CqoDoc::OnSavePage() { DoFileSave(); }
void CqoDoc::OnSavePageAs() { DoSave("", TRUE); }

void CqoDoc::OnSaveLayout()
{
    auto* frame = GetMainFrame();
    CString path;
    if (!frame || !frame->AskLayoutFileName(path))
        return;
    qoResetErrCode();
    if (SaveLayoutFile(path))
        return;
    CString message;
    message.Format(SaveLayoutFailedText, path, GetLastErrorText());
    ShowMessageBox(frame->GetWnd(), message);
}

void CqoDoc::OnUpdateSavePage(CCmdUI* command) { command->Enable(CanSavePage()); }
void CqoDoc::OnUpdateSaveLayout(CCmdUI* command) { command->Enable(GetActivePage() != nullptr); }

CString CqoDoc::GetStatusTip(UINT id, const CChildViewWnd* content)
{
    constexpr UINT SyncItem = 5062, LockItem = 5064, NewsItem = 5073;
    if (id == NewsItem)
        return GetString(NewsItem);
    if (id < SyncItem || id > LockItem)
        return {};
    bool isOn = content && content->IsPageState(static_cast<CChildViewWnd::PageState>(id - SyncItem));
    return GetString(FirstStatusText + (id - SyncItem) * 2 + !isOn);
}

// ---- Addresses ----------------------------------------------------------------------------------------------------

CString MakeNewPageAddress() { return CLinkUrl::BuildUrl(LinkPage, ""); }
CString MakeStartModuleAddress() { return CLinkUrl::BuildUrl(LinkModule, "0"); }

bool GetQueryValue(CString& value, const char* name, const CString& query)
{
    auto key = CString(name) + "=";
    int at = 0;
    for (auto part = query.Tokenize("&;", at); at != -1; part = query.Tokenize("&;", at)) {
        if (!std::string_view(part).starts_with(std::string_view(key)))
            continue;
        value = part.Mid(key.GetLength());
        return true;
    }
    return false;
}

bool ReadLinkAddress(IAttrSet* root, CString& address)
{
    CLinkUrl link;
    if (!link.Load(root))
        return false;
    address = link.GetAddress();
    return true;
}

bool GetDocOriUrlFromFile(const CString& path, CString& address)
{
    XmlDocument document;
    if (!LoadPageFile(path, document))
        return false;
    AttrSetPtr root(CXmlAttrSet::Create(document, FALSE));
    auto name = document.GetRoot().GetName();
    if (name == "Page") {
        address = CLinkUrl::BuildUrl(LinkPage, path);
        auto* folders = Services().GetConfig();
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
    AttrSetPtr root(CXmlAttrSet::Create(document, FALSE));
    return (root && layout.Load(root.get()) && layout.IsValid()) || Fail(BadLayout);
}

}

bool LoadLayoutFile(const CString& path, CLayout& layout)
{
    auto text = ReadWholeFile(path);
    XmlDocument document;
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
    return LoadLayoutFile(path, layout) && (layout.DrawPreview(dc, rect), true);
}

bool DrawLayoutSysFile(const CString& name, CDC* dc, const CRect& rect)
{
    CLayout layout;
    return LoadLayoutSysFile(name, layout) && (layout.DrawPreview(dc, rect), true);
}
