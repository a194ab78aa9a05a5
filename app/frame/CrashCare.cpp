#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "pages/SystemPages.h"
#include "pages/UnsavedCopy.h"
#include "platform/file/path.h"
#include "platform/win/modal.h"
#include "services/LoginControl.h"
#include "services/ServiceHost.h"
#include "util/Config.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"

#include <set>

namespace {

// What a crash would take is on the disk as soon as the user's hands have rested.
class CCrashCare : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool PreTranslateMessage(MSG& message) override;
    void DestroyWindows() override;

private:
    void OnTimer(UINT_PTR id);
    void RecoverPages();

    const UINT_PTR m_timer = MakeTimerId();
    std::set<CString> m_knownFolders; // whose copies are those of pages that are open

    DECLARE_MESSAGE_MAP()
};

constexpr UINT RestMs = 3000;
constexpr UINT RecoveredTitle = 46507;
constexpr UINT RecoveredText = 46508;

}

REGISTER_FEATURE(CCrashCare)

BEGIN_MESSAGE_MAP(CCrashCare, CFrameMgrFeature)
ON_WM_TIMER()
END_MESSAGE_MAP()

bool CCrashCare::PreTranslateMessage(MSG& message)
{
    if (message.message == WM_KEYDOWN || message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONUP)
        ManagerWnd()->SetTimer(m_timer, RestMs); // counts anew
    return false;
}

void CCrashCare::DestroyWindows()
{
    ManagerWnd()->KillTimer(m_timer);
}

void CCrashCare::OnTimer(UINT_PTR id)
{
    if (id != m_timer)
        return;
    if (GetModalWindows().empty()) // the key that ends a dialog doesn't come by here
        ManagerWnd()->KillTimer(m_timer);
    if (Manager().IsExiting() || !IsLoggedIn())
        return;
    RecoverPages();
    for (auto* frame : GetAppFrameMgr()->GetFrames())
        frame->KeepChanges();
    GetAppFrameMgr()->KeepOpenFrames();
    if (auto* recent = Services().GetRecentSymbolMgr())
        recent->Write();
}

void CCrashCare::RecoverPages()
{
    auto folder = Services().GetConfig()->GetUserFolder();
    if (!m_knownFolders.insert(folder).second)
        return;
    KeepWithdrawnPages();
    CString names;
    for (auto& path : RecoverUnsavedCopies(folder))
        names += (names.IsEmpty() ? "" : ", ") + GetFileTitle(path);
    if (auto* notices = GetHost<INoticeHost>(); notices && !names.IsEmpty())
        notices->ShowSystemNotice(
            { .text = CString(FormatText(GetString(RecoveredText), names)), .title = GetString(RecoveredTitle) });
}
