#pragma once

#include "pages/UnsavedCopy.h"
#include "platform/doc/document.h"
#include "shell/LinkUrl.h"

#include <memory>

class CChildViewWnd;
class CLayout;
class CMultiPageData;
class CNavMgr;
class CPageData;
class IAttrSet;
class IMainFrame;
struct CNavRecord;

// How much of a page differs from its file.
enum ChangeLevel : int {
    Unchanged = 0,
    ViewChange = 1, // the active cell, a symbol, the zoom: saved without a word
    ContentChange = 2,
};

// The document of every tab of a main frame: pages, a web page or a module, after the kind of its address.
class CqoDoc : public CDocument {
public:
    DECLARE_DYNCREATE(CqoDoc)

    static constexpr const char* ReplaceMark = ";ReplaceCurNav"; // in an address: the history gets no new entry

    CqoDoc();
    ~CqoDoc() override;

    int GetKind() const { return m_link.GetKind(); } // a LinkKind
    const CLinkUrl& GetLinkUrl() const { return m_link; }
    CString GetUrl() const { return m_link.GetPath(); }
    void SetWebLink(const CLinkUrl& link); // its browser has gone on to that address
    const CString& GetWebAddress() const { return m_webAddress; }
    int GetModuleKind() const { return m_moduleKind; }
    bool ShowsTradePages() const; // in a module
    bool IsHelp() const { return m_isHelp; }
    void SetHelp(bool isHelp) { m_isHelp = isHelp; }

    CMultiPageData* GetPageSet() const { return m_pages.get(); }
    CPageData* GetActivePage() const; // null without pages
    CString TakePageQuery() { return std::exchange(m_pageQuery, {}); } // of the address, until the pages are shown
    CChildViewWnd* GetContentWnd() const;
    IMainFrame* GetMainFrame() const;
    CNavMgr* GetNavMgr() const { return m_history.get(); }

    bool IsUntitledPage() const { return GetKind() == LinkPage && m_link.GetPath().IsEmpty(); }
    bool IsModuleStartPage() const { return GetKind() == LinkModule && m_moduleKind == 0; }
    bool IsWebDocument() const { return GetKind() == LinkHttp || GetKind() == LinkHttp2; }
    bool IsSystemPage() const;
    bool CanSavePage() const;
    // Its file holds more than this document has: what couldn't be read, or what another workspace saved since, unless
    // the two can be joined. It is not written again: saving asks for another name.
    bool IsFileProtected() const;
    std::int64_t GetFileVersion() const { return m_fileVersion; }

    // A ChangeLevel. Without `replace` the higher level stays.
    void SetChangeLevel(int level, bool refreshTitles = false, bool replace = false);
    int GetChangeLevel() const { return m_changeLevel; }
    std::int64_t GetLastContentChange() const { return m_lastContentChange; }

    // The history of this document
    bool UpdateNavRecord(); // a new entry for the address that is shown
    bool RefreshNavRecord(); // address and title of the current entry
    void EnsureNavRecord(); // for a new page that has none yet
    void UpdateTitle();
    void SetTitleAndNav(const CString& title);
    bool ReturnTo(const CNavRecord& record); // as it was left

    // Before another address takes its place: saves or asks, and keeps the way back. False: the user stays.
    bool PrepareToLeave();
    void RestoreSystemPage(); // as it was delivered
    bool ReplacePageSet(const CMultiPageData& pages);
    bool AutoSave();
    // When nobody can be asked: a page without a file that it may overwrite gets a new one among the user's pages.
    void SaveUnasked();
    // For the next start after a crash: into its file if that is saved by itself, else into a copy.
    void KeepChanges();
    bool SaveLinkFile(const CString& path);
    bool SaveLayoutFile(const CString& path);
    bool SaveSystemPage();
    bool SavePageDocumentToSQLite(const CString& key);
    virtual void RestoreCurrentNav();

    // CDocument
    BOOL OnNewDocument() override;
    BOOL OnOpenDocument(const char* address) override;
    BOOL OnSaveDocument(const char* path) override;
    void DeleteContents() override;
    BOOL SaveModified() override;
    BOOL DoSave(const char* path, BOOL replace = TRUE) override;
    BOOL DoFileSave() override;
    void SetPathName(const char* path, BOOL addToRecent = TRUE) override;
    void SetModifiedFlag(BOOL) override { } // the change level stands in its place

    static CRuntimeClass* GetContentClass(int moduleKind); // null: none
    static bool IsAllowedModule(int moduleKind);

private:
    static bool CheckWebPath(const CString& path);
    bool AddNavRecord();
    void AddToRecentFiles();
    bool OpenPage(const CLinkUrl& link);
    bool OpenWeb(const CLinkUrl& link);
    bool OpenModule(const CLinkUrl& link);
    CString GetSystemFileName(const CLinkUrl& link) const;
    void TakeUntitledPages(std::unique_ptr<CMultiPageData> pages);
    void ShowAnew();
    void Navigate(int offset);
    static std::int64_t& VersionOf(const CString& path);
    std::string WritePageXml() const;
    std::string WriteStoredXml() const; // a delivered page without what its address gave
    BOOL AskToSave();
    bool WasSavedElsewhere() const; // by another workspace since, or another page has taken its place
    bool IsOutdated() const; // and the two can't be joined
    std::string JoinNewerPage(const std::string& content) const; // with what was saved elsewhere; empty: it can't be
    void NoteSaved(const std::string& content, bool isNewContent, bool isJoined);
    bool SavesByItself() const;
    CFrameWnd* GetChildFrame() const;

    void OnSavePage();
    void OnSavePageAs();
    void OnSaveLayout();
    void OnNavigateBack() { Navigate(-1); }
    void OnNavigateForward() { Navigate(1); }
    void OnNavigateTo(UINT id);
    void OnGoHome();
    void OnUpdateSavePage(CCmdUI* command);
    void OnUpdateHome(CCmdUI* command) { command->Enable(); }
    void OnUpdateSaveLayout(CCmdUI* command);
    void OnUpdateNavigate(CCmdUI* command);

    CLinkUrl m_link;
    CString m_pageQuery;
    int m_changeLevel = Unchanged;
    std::int64_t m_lastChange = 0; // its number among the changes of all pages
    std::int64_t m_lastContentChange = 0;
    bool m_isFileProtected = false;
    std::int64_t m_fileVersion = 0; // of the content that was read or written last
    std::string m_savedContent; // as this workspace read or wrote it
    bool m_hasToldLoss = false; // of changes to a delivered page
    bool m_isKept = false; // all changes of the content, by KeepChanges
    CUnsavedCopy m_unsavedCopy;
    std::unique_ptr<CMultiPageData> m_pages;
    std::unique_ptr<CMultiPageData> m_retiredPages; // windows may still read them while they go
    CString m_webAddress;
    int m_moduleKind = 0;
    bool m_isHelp = false;
    std::unique_ptr<CNavMgr> m_history;

    DECLARE_MESSAGE_MAP()
};

// Makes documents in the workspaces of one main frame.
class CqoDocTemplate : public CMultiDocTemplate {
public:
    DECLARE_DYNAMIC(CqoDocTemplate)
    using CMultiDocTemplate::CMultiDocTemplate;

    // Opens into a workspace, -1 for the current one; the document that is there takes the address. Without an address:
    // a new page. Null when it fails; the last error says why. When the user would rather keep what is there, the
    // document stays as it is.
    CqoDoc* OpenInSlot(int slot, const char* address, UINT flags = 0, bool activates = true);
    CqoDoc* CopyPageInto(int slot, const CMultiPageData& pages);
    int GetPendingSlot() const { return m_pendingSlot; } // of the frame that is being created; -1: none

    CDocument* OpenDocumentFile(const char* address, BOOL makeVisible = TRUE) override;
    void SetDefaultTitle(CDocument* document) override;

private:
    CqoDoc* OpenNew(int slot, const char* address);
    CqoDoc* OpenExisting(CqoDoc* document, const char* address, UINT flags);

    int m_pendingSlot = -1;
};

constexpr UINT OpenWithoutRecent = 4; // flag of OpenInSlot

CString MakeNewPageAddress();
CString MakeStartModuleAddress();
// False for a delivered page, a module or a kind of web view that this program doesn't have.
bool IsAddressAvailable(CString address);
// The value of "name=value" between "&" or ";".
bool GetQueryValue(CString& value, const char* name, const CString& query);
bool ReadLinkAddress(IAttrSet* root, CString& address);
bool ReadPageSetXml(IAttrSet* root, CMultiPageData& pages, bool isSystem);
// The address that opens a saved page or link file.
bool GetDocOriUrlFromFile(const CString& path, CString& address);

bool LoadLayoutFile(const CString& path, CLayout& layout);
bool LoadLayoutSysFile(const CString& name, CLayout& layout);
bool DrawLayoutFile(const CString& path, CDC* dc, const CRect& rect);
bool DrawLayoutSysFile(const CString& name, CDC* dc, const CRect& rect);
