#include "app/frame/NoticePopup.h"

#include "libs/program/DefaultBrowser.h"
#include "shell/AppValues.h"
#include "ui/PopupStack.h"
#include "util/DialogParts.h"

namespace {

enum : int { LinkItem = 6540, NoticeCloseItem = 6542, TitleItem = 6543 };

constexpr UINT NoticeCloseIcon = 6545;
constexpr UINT HomePageText = 37094;
constexpr COLORREF LinkColor = RGB(0x00, 0x3D, 0xB2);
constexpr COLORREF CaptionColor = RGB(0xB2, 0x3D, 0x00);
constexpr COLORREF TextBack = RGB(0xFA, 0xFA, 0xBE);
constexpr int Opacity = 238;
constexpr CSize PopupSize { 300, 170 };
constexpr CSize NoticeSmallIcon { 16, 16 }, NoticeLargeIcon { 32, 32 };

}

void CNoticePopup::ShowNotice(Notice notice, CWnd* owner)
{
    if (GetSafeHwnd())
        HideNow();
    m_notice = std::move(notice);
    AddItems();
    SetPopupArea(GetNoticeArea());
    SetPopupSize(PopupSize);
    SetTransparency(Opacity);
    SetPopupAnimation(xtpPopupNoAnimation);
    SetShowDelay(0);
    if (!Show(owner))
        return;
    CRect place(12, 61, 290, m_notice.link.IsEmpty() ? 158 : 134);
    m_text.SetBkColor(TextBack);
    m_text.CreateReadOnly(this, place, m_notice.text);
    m_text.SetFont(GetPaintManager()->GetTextFont());
}

void CNoticePopup::AddItems()
{
    RemoveAllItems();
    AddItem(new CXTPPopupItem(
        { 12, 14, 44, 46 }, LoadIcon(ProgramIconId, NoticeLargeIcon.cx, NoticeLargeIcon.cy), NoticeLargeIcon));
    AddItem(new CXTPPopupItem({ 52, 14, 270, 32 }, GetString(ProgramTitleText), LinkColor, TitleItem))->SetBold(TRUE);
    AddItem(new CXTPPopupItem({ 52, 34, 290, 52 }, m_notice.caption, CaptionColor));
    AddItem(new CXTPPopupItem({ 276, 10, 292, 26 }, LoadIcon(NoticeCloseIcon), NoticeSmallIcon, NoticeCloseItem, TRUE));
    if (m_notice.link.IsEmpty())
        return;
    AddItem(new CXTPPopupItem({ 88, 143, 104, 159 }, LoadIcon(m_notice.linkIcon), NoticeSmallIcon));
    AddItem(new CXTPPopupItem({ 112, 143, 296, 161 }, m_notice.link, LinkColor, LinkItem))->SetBold(TRUE);
}

void CNoticePopup::OnClick(CXTPPopupItem* item)
{
    int id = item->GetID();
    auto onLink = m_notice.onLink;
    Close();
    if (id == TitleItem)
        OpenHomePage();
    else if (id == LinkItem && onLink)
        onLink();
}

void OpenHomePage()
{
    CDefaultBrowserUtil::OpenOrTell(nullptr, AppValues().ReplaceUrlMacros(GetString(HomePageText)));
}
