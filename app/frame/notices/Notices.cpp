/*
 * Shows notices from the services, delay warnings and reports of damaged or unwritable files.
 * CNotices serves the whole program and owns the pop-ups, while each main frame has its own
 * CWarningMark, which CNotices reaches through the list of frames. Most notices pass through Show,
 * which holds them back while a frame is in the mode that IsSuppressed asks about; file notices go
 * past it. File troubles arrive as a posted message, so they are handled in the message loop of
 * the manager's window.
 */
#include "app/frame/notices/TextPopups.h"
#include "app/frame/notices/WarningMsgStatic.h"
#include "libs/program/Unasked.h"
#include "platform/base/clock.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/ServiceHost.h"
#include "shell/FrameCommands.h"
#include "shell/FrameFeature.h"
#include "shell/FrameMgrFeature.h"
#include "shell/ServicePage.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr UINT WM_FILETROUBLES = WM_USER + 0x4d1;
// Names without a number count on from the one before: DamagedTitle is 46501, KeptAsText 46503 and
// UnwrittenText 46510.
enum : UINT {
    FilesText = 46500,
    DamagedTitle,
    DamagedText,
    KeptAsText,
    UnwrittenTitle = 46509,
    UnwrittenText,
    CloudSyncText = 64151,
    CloudListsText = 64159,
};

// The warning mark of a main frame.
class CWarningMark : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool CreateToolBars() override;
    void OnLogout() override { m_mark.Hide(); }
    void DestroyWindows() override { m_mark.DestroyWindow(); }
    void SetWarning(int kind, bool isOn) { m_mark.SetWarning(kind, isOn); }

private:
    CWarningMsgStatic m_mark;
};

// Tells the user what the services push and warn of, and which of his files were damaged or can't be written.
class CNotices : public CFrameMgrFeature, public INoticeHost, public IDelayHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;
    void OnLoginState(int state) override;
    void DestroyWindows() override { m_popups.reset(); }
    // The watcher holds the handle of the manager's window, so it is taken back at the end.
    void Term() override { WatchFileTroubles(nullptr); }

    void ShowWarning(const CString& text) override;
    bool ShowSystemNotice(const SystemNotice& notice) override;
    bool ShowCloudNotice(const CString& text) override;
    void ShowFileNotice(const CString& text) override;
    void SetWarning(int kind, bool isOn) override;
    void ShowDelayWarning(int kind, int value, bool isOn) override;

private:
    bool Show(const CTextPopups::Notice& notice);
    bool IsSuppressed() const;
    LRESULT OnFileTroubles(WPARAM, LPARAM);
    void TellUnwritten(const std::vector<CString>& files);

    // Null before Init and after DestroyWindows. Notices can come at either time, so it is tested
    // before use.
    std::unique_ptr<CTextPopups> m_popups;
    // One time for both folders that TellUnwritten looks at.
    std::int64_t m_nextUnwrittenAt = 0; // a steady time

    DECLARE_MESSAGE_MAP()
};

CWnd* FindFrameInUse()
{
    // A window is disabled while a modal dialog of its own is open, and such a frame is passed
    // over, as are hidden and minimised ones. Null means that no frame qualifies.
    for (auto* frame : GetFeatureFrames()) {
        if (auto* window = frame->GetWnd();
            window->IsWindowVisible() && window->IsWindowEnabled() && !window->IsIconic())
            return window;
    }
    return nullptr;
}

}

REGISTER_FEATURE(CWarningMark)
REGISTER_FEATURE(CNotices)

bool CWarningMark::CreateToolBars()
{
    auto* bar = Frame().GetFrameBar(SimpleBar);
    // The click is posted to the manager's window, so the log opens after the mark has finished
    // handling it.
    if (!m_mark.Create(bar, [] { GetFrameMgr()->GetWnd()->PostMessage(WM_COMMAND, manager_command::ShowQuoteLog); }))
        return false;
    // The bar's controls own the button once it is added, so it is not deleted here. It is created
    // only after the mark exists, and an early return leaves nothing behind.
    auto* control = new CXTPControlCustomMsgDelayButton(&m_mark);
    control->SetBorders(2, 0, 2, 0);
    control->SetFlags(xtpControlManualUpdate);
    bar->GetControls()->Add(control, CWarningMsgStatic::Id);
    m_mark.SetControl(control);
    m_mark.Hide();
    return true;
}

BEGIN_MESSAGE_MAP(CNotices, CFrameMgrFeature)
ON_MESSAGE(WM_FILETROUBLES, OnFileTroubles)
END_MESSAGE_MAP()

bool CNotices::Init()
{
    m_popups = std::make_unique<CTextPopups>(*ManagerWnd());
    // The callback only posts, so whichever thread reports a trouble, the pop-ups are touched by
    // the window's own thread. It captures the handle and not the object.
    WatchFileTroubles([window = ManagerWnd()->GetSafeHwnd()] { PostMessage(window, WM_FILETROUBLES); });
    return true;
}

// Nobody would take the warnings of a connection back that has ended.
void CNotices::OnLoginState(int state)
{
    // The state is part of the loop's condition: for anything but a logout the body never runs.
    for (int kind = WarningQuotesLate; state == StateLoggedOut && kind <= WarningNoProcessorWatch; ++kind)
        ShowDelayWarning(kind, 0, false);
}

bool CNotices::IsSuppressed() const
{
    // One frame in this mode is enough to hold notices back for all of them.
    return !m_popups || std::ranges::any_of(GetFeatureFrames(), [](auto* frame) { return frame->IsDispMode2(); });
}

bool CNotices::Show(const CTextPopups::Notice& notice)
{
    if (IsSuppressed())
        return false;
    m_popups->ShowNotice(notice);
    return true;
}

void CNotices::ShowWarning(const CString& text)
{
    ShowUnasked(FindFrameInUse(), text, MB_ICONWARNING);
}

bool CNotices::ShowSystemNotice(const SystemNotice& notice)
{
    // The address is copied into the function, because the notice may be gone by the time the user
    // asks for more. Without an address an empty function is passed instead.
    std::function<void()> onMore = [address = notice.address] { OpenServicePage(address); };
    bool isOnBoard = !notice.date.IsEmpty(); // the service's messages have one, ours don't
    return Show({ notice.date, notice.title, notice.text, notice.address.IsEmpty() ? nullptr : onMore, isOnBoard });
}

bool CNotices::ShowCloudNotice(const CString& text)
{
    return Show({ GetString(CloudSyncText), GetString(CloudListsText), text });
}

// Also on a bare screen: nothing else would tell of it.
void CNotices::ShowFileNotice(const CString& text)
{
    if (m_popups)
        m_popups->ShowNotice({ GetString(FilesText), GetString(DamagedTitle), text });
}

LRESULT CNotices::OnFileTroubles(WPARAM, LPARAM)
{
    // Damaged files are gathered into one notice, a line for each and a second line where a copy
    // was kept. With no damaged file the text stays empty and no notice appears.
    auto troubles = TakeFileTroubles();
    CString text;
    for (auto& file : troubles.damaged) {
        text += CString(FormatText(GetString(DamagedText), GetFileName(file.path))) + "\r\n";
        if (!file.keptAs.IsEmpty())
            text += CString(FormatText(GetString(KeptAsText), file.keptAs)) + "\r\n";
    }
    if (!text.IsEmpty())
        ShowFileNotice(text);
    TellUnwritten(troubles.unwritten);
    return 0;
}

// Once in a while: what fails soon after has the same cause. Whoever chose a place of his own is told by the dialog
// that he chose it in.
void CNotices::TellUnwritten(const std::vector<CString>& files)
{
    constexpr std::int64_t Hour = 3'600'000'000; // microseconds
    for (auto& folder : { GetProgramFolder(), GetConfigFolder() }) {
        // The slash ends the folder's name, so that files in "/a/prog2" don't count as lying in
        // "/a/prog".
        auto ours = ToNativePath(folder) + "/";
        auto isOurs = [&](auto& file) { return file.Std().starts_with(ours); };
        // The time is read again for each folder: a notice about the first one moves it an hour
        // ahead and so silences the second in the same pass.
        if (GetSteadyTime() < m_nextUnwrittenAt || !m_popups || std::ranges::none_of(files, isOurs))
            continue;
        m_nextUnwrittenAt = GetSteadyTime() + Hour;
        m_popups->ShowNotice(
            { GetString(FilesText), GetString(UnwrittenTitle), CString(FormatText(GetString(UnwrittenText), folder)) });
    }
}

void CNotices::SetWarning(int kind, bool isOn)
{
    for (auto* frame : GetFeatureFrames()) {
        // A frame may lack the mark, so the result is tested.
        if (auto* mark = FindFrameFeature<CWarningMark>(frame))
            mark->SetWarning(kind, isOn);
    }
}

void CNotices::ShowDelayWarning(int kind, int value, bool isOn)
{
    if (!m_popups || kind < WarningQuotesLate || kind > WarningNoProcessorWatch)
        return;
    // Both forms are removed first, whichever was shown. A repeated warning thus replaces the old
    // one, and switching it off needs nothing more.
    m_popups->RemoveDelayWarning(kind);
    m_popups->RemoveDelayIndicator(kind);
    if (!isOn)
        return;
    // Queued before the check for suppression, so the log has the warning even when nothing
    // appears on the screen.
    TellHost(&IConnectionHost::QueueNotice, 0, DescribeWarning(kind, value), value); // the mark leads to that log
    if (IsSuppressed())
        return;
    // Any mode but 0 gives a pop-up. Mode 0 gives an indicator at the frame in use, and nothing
    // when there is no such frame.
    if (Services().GetSysParam()->DelayMsgMode != 0)
        m_popups->ShowDelayWarning(kind, value);
    else if (auto* frame = FindFrameInUse())
        m_popups->ShowDelayIndicator(kind, *frame);
}
