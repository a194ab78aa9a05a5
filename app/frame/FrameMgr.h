#pragma once

#include "platform/toolkit/bars/FrameWnd.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"

#include <memory>

class CMainFrame;
class CStockMgr;

// Who asks for a new main frame.
enum class FrameRequest { Start = 0, Quotes = 1, Trade = 2, Reports = 3 };

// What is kept of the places of frames has the number of monitors in its name: each desk has its own.
CString NameOnThisDesk(const char* value);

// The hidden window that owns the main frames and ends the program. Whatever else the program has one of is a
// CFrameMgrFeature.
class CFrameMgr : public CXTPFrameWnd, public IFeatureFrameMgr, public IServiceHost {
public:
    DECLARE_DYNCREATE(CFrameMgr)

    CFrameMgr();
    ~CFrameMgr() override;

    // Window, symbol hub, features. FALSE at the first step that fails.
    BOOL Init(int extraFrames);
    BOOL CreateMainFrames(FrameRequest request, CMainFrame* asking = nullptr);
    void SetLastOpenedFrameCount(int count) { m_lastOpenedCap = count; } // 0: no cap

    // ---- Main frames, in the order of their creation
    int GetMainFrameCount() const override { return static_cast<int>(m_frames.size()); }
    IMainFrame* GetMainFrame(int index) override;
    IMainFrame* GetActiveMainFrame() override;
    CMainFrame* GetFrame(int index) const; // null outside
    CMainFrame* GetActiveFrameOfUser() const; // in front, else the first
    const std::vector<CMainFrame*>& GetFrames() const { return m_frames; }
    int NextFrameNumber() const;
    void KeepOpenFrames() const; // for the next start on as many monitors
    BOOL RemoveMainFrame(CMainFrame* frame); // by a frame that dies; the last one ends the program
    BOOL SendToAllMainFrames(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, bool onlyWhenReady = false) override;
    BOOL SendToFirstRestoredMainFrame(UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    int GetRestrictedUIMode() const { return 0; } // the standard user interface
    void SetVersionType(int type); // the frames load their bars and settings anew
    void AnnounceSystemParameters() override;
    void LeaveMiniMode(CWnd* front = nullptr); // or the hidden one

    // ---- The end of the program
    void ExitApplication() override;
    void QuitIfLastApplication();
    bool IsExiting() const override { return m_isExiting || m_isEndUnasked; }
    void SetExiting(bool isExiting) override { m_isExiting = isExiting; }
    void SetEndUnasked() { m_isEndUnasked = true; }

    // ---- Dialogs and notices
    CWnd* GetWnd() override { return this; }
    int ShowAppMessage(const CString& text, CWnd* owner = nullptr, UINT style = MB_OK) override;
    int RunModal(CDialog* dialog) override;
    CWnd* GetModalDialog() const { return m_modal && m_modal->GetSafeHwnd() ? m_modal : nullptr; } // that RunModal runs
    BOOL ShowModelessDialog(CDialog* dialog, UINT templateId) override;
    void CloseSplash() override;
    void ShowInMainFrames(const CString& text) override;

    // ---- Features
    const CFeatureList& GetFeatures() const override { return m_features; }
    std::vector<CObject*> ListSubjectHosts() const override { return m_features.List(); }
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    DECLARE_MESSAGE_MAP()

private:
    enum Timer : UINT_PTR { ExitTimer = 7, CloseTimer };

    void InitQocData();
    bool InitStockMgr();
    bool IsFrameNumberTaken(int number) const;
    int NextFrameNumberAtStart() const;
    void CloseMainFrames();
    void RefreshFrameTitles();
    void DestroyOwnedWindows();
    void AskToExit();
    void CallOffUpgrade();
    void OnUpdateExit(CCmdUI* command) { command->Enable(); }

    void OnClose();
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    void OnSysCommand(UINT, LPARAM) { } // a hidden window has none
    BOOL OnCopyData(CWnd* sender, COPYDATASTRUCT* data);
    LRESULT OnNewFrameRequest(WPARAM, LPARAM);
    LRESULT OnShellCommand(WPARAM text, LPARAM);
    LRESULT OnFrameClosed(WPARAM, LPARAM);
    LRESULT OnFrameGone(WPARAM, LPARAM frame);

    std::vector<CMainFrame*> m_frames;
    int m_extraFrames = 0;
    int m_lastOpenedCap = 0;
    int m_versionType = 0;
    bool m_isClosing = false; // no frame is made any more
    bool m_isExiting = false; // the user asked for the end
    bool m_isEndUnasked = false; // the system did, and nobody is there to read
    int m_pendingCloses = 0;
    std::unique_ptr<CStockMgr> m_stockMgr;
    CWnd* m_modal = nullptr; // the dialog that RunModal runs
    CFrameMgrFeature::Features m_features; // last, so that they find the rest when they are deleted
};

// For a second start of the program. FALSE: no other one has its window.
BOOL NotifyRunningInstance(); // it opens one more main frame
BOOL SendShellCommandToRunningInstance(const CString& arguments);

// The one frame manager as the application's own code sees it; null before and after.
CFrameMgr* GetAppFrameMgr();
