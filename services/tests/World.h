/*
 * Sets up what the service tests run in: a temporary program folder and registry, a market whose
 * clock stands still, and a host that records what the services ask for. World registers its
 * members in the global Services and builds the login owner; Start then brings up the services and
 * the hub, and Stop takes them down in reverse. Tests read the results from the public fields of
 * RecordingHost and Receiver, and set other fields there to choose the answers.
 */
#pragma once

#include "demo/testing/TestMarket.h"
#include "libs/files/RegConfig.h"
#include "platform/file/path.h"
#include "platform/file/registry.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <functional>
#include <gtest/gtest.h>
#include <unistd.h>

// Keeps a reference and not a copy, so the answer follows the flag at each call. The flag has to
// outlive the cage.
class FakeNewsCage : public INewsCage {
public:
    explicit FakeNewsCage(const bool& accepts)
        : m_accepts(accepts)
    {
    }
    int OnNotify(const DataNotify&) override { return m_accepts; }

private:
    const bool& m_accepts;
};

// For tests of news: makes the hub's cage in place of the fake one. Set it before the world begins.
inline std::unique_ptr<INewsCage> (*makeNewsCage)() = nullptr;

// Writes down what the services ask of the program.
class RecordingHost : public IServiceHost,
                      public IConnectionHost,
                      public ISessionHost,
                      public IUpdateHost,
                      public INewsHost,
                      public IMessageBoardHost,
                      public INoticeHost,
                      public ICloudHost {
public:
    // Created without WS_VISIBLE: the services need a real window as parent, but nothing should
    // appear on the screen.
    RecordingHost() { m_wnd.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0); }
    ~RecordingHost() override { m_wnd.DestroyWindow(); }

    CWnd* GetWnd() override { return &m_wnd; }
    void SetLoginState(int state, const CString&) override { states.push_back(state); }
    void SetConnStatus(int code) override { connStatus = code; }
    // Runs the test's callback, if there is one, at the moment of the refresh, and answers false
    // in either case.
    bool RunFirstRefresh(CWnd*) override { return duringRefresh && (duringRefresh(), false); }
    int GetConnStatus() const override { return connStatus; }
    void UpdateCommStatusState(int state) override { statusTexts.push_back(state); }
    void ShowLogoutNotice(const CString& text) override { notices.push_back(text); }
    void AddSystemMessage(const SystemMessage& message) override { notices.push_back(message.content); }
    bool SyncCloudFile(int type, int) override { return syncedFiles.push_back(type), true; }
    // Counts the question and gives the prepared answer at once, so no test waits for a user. The
    // text is not kept.
    int ShowAppMessage(const CString&, CWnd*, UINT) override { return ++questions, answer; }
    // Goes into both records: as one more question and, with its text, as a notice.
    void ShowWarning(const CString& text) override { ++questions, notices.push_back(text); }
    void ShowForceVersionPrompt(const CString& reason) override { ++questions, notices.push_back(reason); }
    void CheckAddOnVersionsXml(const CString& versions) override { notices.push_back(versions); }
    bool EndLoginExtras() override { return logsInAgain; }
    void CloseSplash() override { isSplashClosed = true; }
    std::unique_ptr<INewsCage> CreateNewsCage() override
    {
        return makeNewsCage ? makeNewsCage() : std::make_unique<FakeNewsCage>(acceptsNews);
    }
    void OnTradeLogin() override { ++tradeLogins; }

    // No test looks at these.
    std::vector<CObject*> ListSubjectHosts() const override { return {}; }
    BOOL SendToAllMainFrames(UINT, WPARAM, LPARAM, bool) override { return FALSE; }
    void ShowInMainFrames(const CString&) override { }
    void SetExiting(bool) override { }
    void QueueNotice(int, const CString&, int) override { }
    void SetReloginAfterLogout() override { }
    void CheckAddOnUpdates() override { }
    void UpgradeContinue(int) override { }
    void SetHistoryUrl(const CString&) override { }
    std::unique_ptr<ICloudListService> CreateCloudListService() override { return nullptr; }
    void OnCloudLogout() override { }
    CString GetCloudListUpdate() override { return {}; }
    void OnUserListsChanged(const CString&) override { }
    void RunRefreshDialog(CWnd*) override { }
    void LoadProductCatalogue() override { }
    bool HasExpiredProducts() const override { return false; }
    void UpdateAppInitState() override { }
    void LoadServerSettings() override { }
    bool ShowSystemNotice(const SystemNotice&) override { return false; }
    bool ShowCloudNotice(const CString&) override { return false; }
    void ShowFileNotice(const CString&) override { }

    std::vector<int> states, statusTexts, syncedFiles;
    // One list for several sources, among them logout texts, system messages and warnings, in the
    // order in which they came.
    std::vector<CString> notices;
    std::function<void()> duringRefresh;
    int connStatus = 0;
    int tradeLogins = 0; // that the cloud has heard of
    int questions = 0;
    int answer = IDYES;
    bool isSplashClosed = false;
    bool acceptsNews = true;
    bool logsInAgain = false;

private:
    CWnd m_wnd;
};

// A window that gets what the hub sends.
class Receiver : public CWnd {
public:
    Receiver() { CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0); }
    ~Receiver() override { DestroyWindow(); }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // Messages below WM_USER belong to the window system and need the normal handling;
        // recording them would spoil the counts.
        if (message < WM_USER)
            return CWnd::WindowProc(message, wParam, lParam);
        // Recorded before the callback, which may itself pump messages or look at received. lParam
        // is passed on but not kept, since it can point to something that lives only during the
        // call.
        received.emplace_back(message, static_cast<int>(wParam));
        if (onNotify)
            onNotify(message, static_cast<int>(wParam), lParam);
        return 0;
    }
    int Count(UINT message, int kind) const
    {
        return static_cast<int>(std::ranges::count(received, std::pair(message, kind)));
    }

    std::vector<std::pair<UINT, int>> received;
    std::function<void(UINT, int, LPARAM)> onNotify;
};

// The services of a program without frames, in a folder of their own. The market stands still until a test moves it.
class World {
public:
    World()
    {
        if (auto* library = LoadLibrary("qoVersion"))
            AfxSetResourceHandle(library);
        // Has to be read before SetProgramFolder below, as the destructor restores it.
        m_oldFolder = GetProgramFolder();
        // Removes what an earlier World in this process or a broken-off run may have left, so that
        // each one begins empty.
        DeleteFolder(m_folder);
        CreateFolder(m_folder);
        SetProgramFolder(m_folder);
        SetRegistryFolder(m_folder);
        // The clock stands at 10:00:00, and tests rely on that time.
        HoldTestMarket({ .time = 100000 });
        // Opened only after SetRegistryFolder, so that the settings are those of the temporary
        // folder.
        registry = OpenProgramSettings();
        config.SetRoot();
        // Services keeps one pointer for each type. These point to members of this object, so the
        // destructor has to take them back.
        Services().Set(&registry);
        Services().Set(&config);
        Services().Set(&parameters);
        owner = std::make_unique<CQocMgr>();
        Services().Set(owner.get());
        owner->SetHost(&host);
    }
    ~World()
    {
        // First of all, because services that are still running could ask for the pointers cleared
        // next.
        Stop();
        // The cast says which type is meant; a bare nullptr would not.
        Services().Set(static_cast<CQocMgr*>(nullptr));
        Services().Set(static_cast<CConfig*>(nullptr));
        Services().Set(static_cast<CSysParam*>(nullptr));
        Services().Set(static_cast<CRegConfig*>(nullptr));
        SetProgramFolder(m_oldFolder);
        DeleteFolder(m_folder);
    }

    bool Start()
    {
        // InitPos is not tried after a failed StartServices. In both cases of failure hub stays
        // null, so tests have to check the result before they use it.
        if (!owner->StartServices() || !owner->InitPos(host.GetWnd()))
            return false;
        hub = std::make_unique<CStockMgr>();
        return hub->Create(host.GetWnd(), 1001) && hub->Init();
    }
    void Stop()
    {
        // The hub is built last, on top of the running services, and so goes first. The destructor
        // calls Stop too, also when Start was not called or a test has already stopped.
        hub.reset();
        owner->StopServices();
    }

    // The order of these members matters: app is there before host creates its window and outlives
    // it, and owner and hub are destroyed before the host, settings and registry they work with.
    TestApp app;
    RecordingHost host;
    CConfig config;
    CSysParam parameters;
    CRegConfig registry;
    std::unique_ptr<CQocMgr> owner;
    std::unique_ptr<CStockMgr> hub;

private:
    // The process id keeps test programs that run at the same time apart. Two worlds alive in one
    // process would share the folder, and the second would delete the files of the first.
    CString m_folder = GetTempFolder() + FormatText("/services-test%d", ::getpid());
    CString m_oldFolder;
};
