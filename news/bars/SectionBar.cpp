#include "news/bars/SectionBar.h"

#include "libs/text/Texts.h"
#include "shell/AppValues.h"
#include "shell/IFeatureFrame.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNAMIC(CQoSectionBar, CWnd)

BEGIN_MESSAGE_MAP(CQoSectionBar, CFloatingPage)
ON_MESSAGE(WM_HTML_TITLE, OnTitle)
END_MESSAGE_MAP()

void CQoSectionBar::ShowSection(const CString& symbol, const CString& start, const CString& end)
{
    constexpr UINT TitleText = 44301, AddressText = 63527;
    constexpr int WithoutHistory = 2;
    if (!m_hWnd) {
        if (!Create(TitleText, 4. / 5, 2. / 3, m_frame.GetColorSet()->GetStyleColumn()))
            return;
        m_page.SetHtmlExternal(this);
    }
    m_isAwaited = true;
    SetWindowText(GetString(texts::Loading));
    auto address = AppValues().ReplaceUrlMacros(GetString(AddressText), symbol);
    address.Replace("[ZOLT.DATE1]", start);
    address.Replace("[ZOLT.DATE2]", end);
    CString headers;
    AppValues().BuildWebRequestHeaders(address, headers);
    m_page.Navigate(address, WithoutHistory, nullptr, headers);
}

void CQoSectionBar::Hide()
{
    m_isAwaited = false;
    ShowWindow(SW_HIDE);
}

void CQoSectionBar::FollowColors()
{
    if (!m_hWnd)
        return;
    m_page.PostEvent("OnSetCSS");
    m_page.SetScrollBarColor(m_frame.GetColorSet()->GetStyleColumn());
}

CWnd* CQoSectionBar::GetBridgeWnd()
{
    return m_frame.GetWnd();
}

void CQoSectionBar::FireEvent(const CString& name, const std::vector<CString>& arguments)
{
    m_page.PostEvent(name, arguments);
}

void CQoSectionBar::SetPageTitle(const CString&, const CString& title)
{
    SetWindowText(title);
    if (!std::exchange(m_isAwaited, false))
        return;
    CRect frame;
    m_frame.GetWnd()->GetWindowRect(frame);
    ShowAt({ frame.left + frame.Width() / 10, frame.top + frame.Height() / 4 });
}

// A site that can't be reached has a title, too.
LRESULT CQoSectionBar::OnTitle(WPARAM title, LPARAM)
{
    SetPageTitle({}, reinterpret_cast<const char*>(title));
    return 0;
}

void CQoSectionBar::GetAppValue(const CString& name, const CString& argument, const CString&, CString& value)
{
    if (name == "CSSTYPE")
        AppValues().GetStyleSheet(value, nullptr);
    else
        CTerminalBridge::GetAppValue(name, argument, {}, value);
}
