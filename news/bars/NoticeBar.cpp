#include "news/bars/NoticeBar.h"

#include "libs/files/RegConfig.h"
#include "libs/text/Texts.h"
#include "platform/dlg/common.h"
#include "shell/IFeatureFrame.h"

namespace {

constexpr UINT NoMoreText = 47362, NoMoreId = 9606;
constexpr int BottomHeight = 24, Margin = 2;

constexpr const char* NoticeSection = "Settings";
constexpr const char* NoMoreValue = "NotNotice";
constexpr const char* AddressValue = "NoticeUrl";
constexpr const char* CookieValue = "NoticeCookie";

bool IsUnwanted(const CString& address, const CString& cookie)
{
    auto settings = OpenProgramSettings();
    return settings.Load(NoticeSection, NoMoreValue, 0) && settings.Load(NoticeSection, AddressValue, "") == address
        && settings.Load(NoticeSection, CookieValue, "") == cookie;
}

}

IMPLEMENT_DYNAMIC(CQoNoticeBar, CWnd)

CQoNoticeBar::CQoNoticeBar(IFeatureFrame& frame)
    : CFloatingPage(frame)
{
}

bool CQoNoticeBar::ShowNotice(const CString& address, const CString& cookie)
{
    constexpr double Share = 1. / 3;
    constexpr int PaperStyle = 2; // whatever the frame's colors are
    if (address.IsEmpty() || cookie.IsEmpty() || IsUnwanted(address, cookie))
        return false;
    if (!m_hWnd
        && (!Create(texts::Notice, Share, Share, PaperStyle)
            || !m_noMore.Create(
                GetString(NoMoreText), WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_AUTOCHECKBOX, {}, this, NoMoreId)))
        return false;
    m_address = address;
    m_cookie = cookie;
    m_noMore.SetCheck(BST_UNCHECKED);
    CRect frame, client;
    m_frame.GetWnd()->GetWindowRect(frame);
    GetClientRect(client);
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    ShowAt({ frame.left + frame.Width() * 2 / 3, frame.top + 20 });
    m_page.Navigate(address);
    return true;
}

CRect CQoNoticeBar::GetPageRect(CSize client) const
{
    return { Margin, 0, client.cx - Margin, client.cy - BottomHeight };
}

void CQoNoticeBar::OnSize(UINT type, int width, int height)
{
    CFloatingPage::OnSize(type, width, height);
    if (m_noMore.GetSafeHwnd())
        m_noMore.MoveWindow(7, height - BottomHeight + Margin, width - 14, BottomHeight - 2 * Margin);
}

void CQoNoticeBar::Hide()
{
    if (!m_hWnd || m_address.IsEmpty())
        return;
    // Another frame shows the same notice, and the user ticks it in one of them.
    if (bool isUnwanted = m_noMore.GetCheck() == BST_CHECKED; isUnwanted || !IsUnwanted(m_address, m_cookie)) {
        auto settings = OpenProgramSettings();
        settings.Save(NoticeSection, NoMoreValue, isUnwanted);
        settings.Save(NoticeSection, AddressValue, m_address);
        settings.Save(NoticeSection, CookieValue, m_cookie);
    }
    m_address.Empty();
    ShowWindow(SW_HIDE);
}
