/*
 * Shows the notices that surround a login: an old password, a certificate, an announcement and a
 * birthday greeting. Callers set the content first, and OnInitDialog puts it on screen once the
 * controls exist. The web pages are created in code at the place of a template control, and the
 * greeting counts itself down by a timer until it destroys its window.
 */
#include "trade/login/NoticeDialogs.h"

#include "services/accounts/LoginNotices.h"
#include "util/DialogParts.h"
#include "util/TextLists.h"

namespace {

enum : UINT {
    AnnouncementTemplate = 234,
    CertificateTemplate = 388,
    BirthdayTemplate = 25730,
    OldPasswordTemplate = 29449,
};

enum : int {
    AnnouncementPage = 235,
    Greeting = 651,
    Countdown = 652,
    GreetingFormat = 653,
    CountdownFormat = 654,
    FirstWording = 1151, // two lines for a change here, two for one on the site
    CertificatePlace = 6538,
};

// The page takes the place and the id of the template's control, so later calls such as SetResize
// reach it by the same number. False means there is no page to fill.
bool CreatePage(CHtmlMessageWnd& page, CDialog& dialog, int id)
{
    return page.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, TakeControlPlace(dialog, id), &dialog,
        static_cast<UINT>(id));
}

CString GetControlText(CWnd& dialog, int id)
{
    CString text;
    dialog.GetDlgItemText(id, text);
    return text;
}

}

// ---- An old password ----

IMPLEMENT_DYNAMIC(CChangePswForGoodDlg, CDialog)

BEGIN_MESSAGE_MAP(CChangePswForGoodDlg, CDialog)
ON_BN_CLICKED(KeepsOldPassword, OnKeep)
END_MESSAGE_MAP()

CChangePswForGoodDlg::CChangePswForGoodDlg(CWnd* parent, int kind)
    : CLoginForm(OldPasswordTemplate, parent)
    , m_kind(kind)
{
}

BOOL CChangePswForGoodDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetProgramIcon(*this);
    for (int line = 0; line < 4; ++line)
        Show(FirstWording + line, (line >= 2) == (m_kind >= MustChangeOnSite));
    // The two kinds that force a change offer no button to keep the password.
    Show(KeepsOldPassword, m_kind != MustChangeHere && m_kind != MustChangeOnSite);
    return TRUE;
}

void CChangePswForGoodDlg::OnKeep()
{
    EndDialog(KeepsOldPassword);
}

// ---- A certificate ----

IMPLEMENT_DYNAMIC(CMsgCADlg, CDialog)

CMsgCADlg::CMsgCADlg()
    : CDialog(CertificateTemplate)
{
}

void CMsgCADlg::SetHtml(const CString& html)
{
    constexpr std::string_view BodyEnd = "</BODY>";
    // "<HTML><BODY>x</BODY></HTML>" is cut to "<BODY>x</BODY>". Without a body tag Find yields -1,
    // which becomes 0, and the text is kept from its start.
    m_html = html.Mid(std::max(html.Find("<BODY"), 0));
    if (int end = m_html.Find(BodyEnd); end >= 0)
        m_html = m_html.Left(end) + CString(BodyEnd);
    // May be called before the window exists; the text then waits in m_html for OnInitDialog.
    if (m_page.GetSafeHwnd())
        m_page.SetHtmlText(m_html);
}

BOOL CMsgCADlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (CreatePage(m_page, *this, CertificatePlace))
        m_page.SetHtmlText(m_html);
    return TRUE;
}

// ---- An announcement ----

IMPLEMENT_DYNAMIC(CUnLoginAnnounceDlg, CXTResizeDialog)

CUnLoginAnnounceDlg::CUnLoginAnnounceDlg(CWnd* parent)
    : CXTResizeDialog(AnnouncementTemplate, parent)
{
}

// Caption, content and size are read here alone, so setting them later does not change an open
// window.
BOOL CUnLoginAnnounceDlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    if (!m_caption.IsEmpty())
        SetWindowText(m_caption);
    if (!CreatePage(m_page, *this, AnnouncementPage))
        return FALSE;
    // The page stretches with the window, while the button keeps its distance from the lower right
    // corner.
    SetResize(AnnouncementPage, { 0, 0 }, { 1, 1 });
    SetResize(IDCANCEL, { 1, 1 }, { 1, 1 });
    SetMinSize({ 160, 120 });
    // The size is applied when both measures are nonzero; otherwise the template's size remains.
    SetWindowPos(&wndTopMost, 0, 0, m_size.cx, m_size.cy, m_size.cx && m_size.cy ? 0u : UINT(SWP_NOSIZE));
    if (!m_html.IsEmpty())
        m_page.SetHtmlText(m_html);
    else if (!m_address.IsEmpty())
        m_page.SetHtmlUrl(m_address);
    return TRUE;
}

// ---- A birthday ----

BEGIN_MESSAGE_MAP(CGreetingText, CStatic)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CGreetingText::OnPaint()
{
    constexpr COLORREF PictureGround = RGB(0xa8, 0x32, 0x4f);
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, PictureGround);
    CContextObjHandler font(&dc, GetFont());
    dc.SetTextColor(RGB(255, 255, 255));
    dc.SetBkMode(TRANSPARENT);
    CString text;
    GetWindowText(text);
    CStringArray lines;
    SplitText(text, &lines, '\n', FALSE);
    for (int i = 0, count = static_cast<int>(lines.GetSize()); i < count; ++i) {
        // Both edges use the same formula, so neighbouring lines meet without a gap despite
        // rounding: three lines in a height of 100 get 0 to 33, 33 to 66 and 66 to 100.
        CRect place(client.left, client.Height() * i / count, client.right, client.Height() * (i + 1) / count);
        dc.DrawText(lines[i], place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
}

IMPLEMENT_DYNAMIC(CPictureDlg, CDialog)

BEGIN_MESSAGE_MAP(CPictureDlg, CDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

CPictureDlg::CPictureDlg()
    : CDialog(BirthdayTemplate)
{
}

void CPictureDlg::SetGreeting(const CString& name, int seconds)
{
    m_name = name;
    // Zero or less selects the standard duration.
    m_seconds = seconds > 0 ? seconds : GreetingSeconds;
}

BOOL CPictureDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    // Subclassed before the text is set, so that CGreetingText does the painting. The wording
    // comes from controls of the template, which serve as format texts.
    m_greeting.SubclassDlgItem(Greeting, this);
    m_greeting.BringWindowToTop();
    m_greeting.SetWindowText(FormatText(GetControlText(*this, GreetingFormat), m_name).c_str());
    ShowCountdown();
    SetWindowPos(&wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    SetTimer(1, 1000);
    return TRUE;
}

void CPictureDlg::ShowCountdown()
{
    SetDlgItemText(Countdown, CString(FormatText(GetControlText(*this, CountdownFormat), m_seconds)));
}

void CPictureDlg::OnTimer(UINT_PTR)
{
    // Starting from 3, the display goes 3, 2, 1, and the third tick closes the window.
    if (--m_seconds > 0)
        ShowCountdown();
    else
        DestroyWindow();
}
