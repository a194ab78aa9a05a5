/*
 * Builds the popup windows for notices and warnings, and the one-line indicator beside a frame. A
 * notice or warning takes its popup from AddPopup, gets its items, and is opened by Show, which
 * adds the text as a read-only edit box. m_popups owns these popups; a closed one stays in the
 * list until AddPopup sweeps it out or its warning kind is removed. A click comes back through
 * OnClick, which closes the popup before it runs the callback of the item. The indicator lives
 * apart in m_indicator, one at a time.
 */
#include "app/frame/notices/TextPopups.h"

#include "app/frame/NoticePopup.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/text/time.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "ui/PopupEdit.h"
#include "ui/PopupStack.h"
#include "util/DialogParts.h"

namespace {

enum : int { MoreItem = 6541, CloseItem, TextPopupTitleItem, CloseAllItem = 6919 };
enum : UINT {
    NoticeCaption = 37029,
    MoreText = 37066,
    QuotesLateText = 64916,
    NetworkLateText,
    ProcessorBusyText,
    NetworkSlowText,
    NoProcessorWatchText,
    FirstWarningHeading,
};

constexpr UINT CloseIcon = 6545, WarningIcon = 7050;
constexpr COLORREF Black = 0, FrameColor = 0xFFE1C0, PanelBorder = 0x404040, NoticePanel = 0xFFE8E1,
                   WarningPanel = 0xD3FFFF, TextPopupLinkColor = 0xB23D00;
constexpr CSize NoticeSize { 320, 240 }, WarningSize { 320, 160 }, SmallIcon { 16, 16 }, LargeIcon { 32, 32 };
constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;
constexpr int NoticeOpacity = 238, IndicatorOpacity = 200;
constexpr UINT FadeMs = 256;

CString GetWarningHeading(int kind)
{
    // The headings are consecutive texts in the order of WarningKind: kind 1 gives 64921 and kind
    // 3 gives 64923. Kind 0 would give NoProcessorWatchText.
    return GetString(FirstWarningHeading + static_cast<UINT>(kind - WarningQuotesLate));
}

CString WithTime(const CString& text)
{
    return CTime::GetCurrentTime().Format("%H:%M:%S ") + text;
}

LOGFONT GetLargerFont(CXTPPopupControl& popup, int pixels)
{
    LOGFONT font;
    popup.GetPaintManager()->GetTextFont()->GetLogFont(&font);
    // lfHeight is negative for a character height and positive for a cell height, so growth goes
    // away from zero: with 2 pixels, -12 becomes -14 and 12 becomes 14.
    font.lfHeight += font.lfHeight < 0 ? -pixels : pixels;
    return font;
}

CXTPPopupItem* AddLine(CXTPPopupControl& popup, const CRect& place, const CString& text, COLORREF color, int id = 0)
{
    auto* item = popup.AddItem(new CXTPPopupItem(place, text, color, id));
    item->SetTextAlignment(OneLine);
    return item;
}

}

// A slow network has two texts: a value above 0 is put into the first, while 0 or less gets the
// second, which has no number. A kind without a branch of its own ends up with ProcessorBusyText.
CString DescribeWarning(int kind, int value)
{
    CString text;
    if (kind == WarningQuotesLate)
        text.Format(QuotesLateText, value);
    else if (kind == WarningNetworkSlow && value > 0)
        text.Format(NetworkLateText, value);
    else if (kind == WarningNoProcessorWatch)
        text.Format(
            NoProcessorWatchText, value, GetString(ProgramTitleText), GetProgramFolder(), GetString(ProgramTitleText));
    else
        text = GetString(kind == WarningNetworkSlow ? NetworkSlowText : ProcessorBusyText);
    return text;
}

class CTextPopup : public CXTPPopupControl {
public:
    DECLARE_DYNAMIC(CTextPopup)

    using CXTPPopupControl::HasPointer;

    CPopupEdit text;
    CString message; // title and text
    // Stays 0 for a notice. The warning kinds start at 1, so removing a warning leaves the notices
    // alone.
    int warningKind = 0;
    bool isOnBoard = false;
    std::function<void()> onMore;
    std::function<void()> onCloseAll;

protected:
    void Notify(int, LPARAM) override { }
    void OnClick(CXTPPopupItem* item) override
    {
        auto action = item->GetID() == MoreItem ? onMore : item->GetID() == CloseAllItem ? onCloseAll : nullptr;
        if (item->GetID() == TextPopupTitleItem)
            action = OpenHomePage;
        Close();
        if (action)
            action();
    }
};

class CDelayMsgPopupControl : public CXTPPopupControl {
public:
    DECLARE_DYNAMIC(CDelayMsgPopupControl)

protected:
    void Notify(int, LPARAM) override { }
    void OnClick(CXTPPopupItem*) override { HideNow(); }
};

IMPLEMENT_DYNAMIC(CTextPopup, CXTPPopupControl)
IMPLEMENT_DYNAMIC(CDelayMsgPopupControl, CXTPPopupControl)

CTextPopups::CTextPopups(CWnd& owner)
    : m_owner(owner)
{
}

// Defined here because the unique_ptr members can delete the two popup classes only where these
// are complete types; the header merely declares them.
CTextPopups::~CTextPopups() = default;

CTextPopup& CTextPopups::AddPopup(CSize size, COLORREF panel)
{
    // A popup without a window was closed or failed to open. The list holds pointers, so the
    // reference returned below stays valid when the vector grows.
    std::erase_if(m_popups, [](auto& popup) { return !popup->GetSafeHwnd(); });
    auto& popup = *m_popups.emplace_back(std::make_unique<CTextPopup>());
    popup.AddItem(new CXTPPopupItem({ CPoint(), size }, FrameColor, Black));
    popup.AddItem(new CXTPPopupItem({ 5, 25, size.cx - 5, size.cy - 5 }, panel, PanelBorder));
    popup.AddItem(new CXTPPopupItem({ 300, 5, 317, 21 }, LoadIcon(CloseIcon), SmallIcon, CloseItem, TRUE));
    popup.text.SetBkColor(panel);
    popup.SetPopupSize(size);
    popup.SetShowDelay(0);
    popup.SetAllowMove(TRUE);
    return popup;
}

void CTextPopups::Show(CTextPopup& popup, const CRect& textPlace, const CString& text)
{
    popup.SetPopupArea(GetNoticeArea());
    // The edit box is a child of the popup, so the popup needs its window first. If it gets none,
    // the next AddPopup drops the entry.
    if (!popup.Show(&m_owner) || !popup.text.CreateReadOnly(&popup, textPlace, text))
        return;
    auto font = GetLargerFont(popup, 2);
    popup.text.SetEditFont(&font);
}

// The oldest one goes, but not while it is read.
void CTextPopups::MakeRoomForMessage()
{
    constexpr int MostMessages = 3;
    auto isOpen = [](auto& popup) { return popup->isOnBoard && popup->GetSafeHwnd(); };
    if (std::ranges::count_if(m_popups, isOpen) < MostMessages)
        return;
    // New popups are appended, so the first match is the oldest. With three open and the pointer
    // on the first, the second goes, and the new message makes three again.
    auto oldest = std::ranges::find_if(m_popups, [&](auto& popup) { return isOpen(popup) && !popup->HasPointer(); });
    if (oldest != m_popups.end())
        m_popups.erase(oldest);
}

void CTextPopups::ShowNotice(const Notice& notice)
{
    // Title and text identify a notice; the origin doesn't, so the same words from another origin
    // count as a repeat. A warning can't match, as its message stays empty and this one has at
    // least the line break.
    auto message = notice.title + "\n" + notice.text;
    auto says = [&](auto& popup) {
        return popup->message == message && popup->GetPopupState() != xtpPopupClosed
            && popup->GetPopupState() != xtpPopupCollapsing;
    };
    if (std::ranges::any_of(m_popups, says))
        return; // else what fails each night would cover the screen after a week
    // Comes after the check for a repeat, so that a notice that isn't shown pushes no other out.
    if (notice.isOnBoard)
        MakeRoomForMessage();
    auto& popup = AddPopup(NoticeSize, NoticePanel);
    popup.message = message;
    popup.isOnBoard = notice.isOnBoard;
    popup.onMore = notice.onMore;
    auto caption = GetString(NoticeCaption);
    if (!notice.origin.IsEmpty())
        caption += " [" + notice.origin + "]";
    AddLine(popup, { 5, 1, 296, 25 }, caption, RGB(255, 0, 0))->SetBold(TRUE);
    popup.AddItem(
        new CXTPPopupItem({ 12, 30, 44, 62 }, LoadIcon(ProgramIconId, LargeIcon.cx, LargeIcon.cy), LargeIcon));
    AddLine(popup, { 50, 28, 236, 46 }, GetString(ProgramTitleText), TextPopupLinkColor, TextPopupTitleItem)
        ->SetBold(TRUE);
    AddLine(popup, { 50, 47, 312, 68 }, notice.title, Black)->SetTextFont(GetLargerFont(popup, 2));
    if (notice.onMore)
        AddLine(popup, { 240, 28, 310, 46 }, GetString(MoreText), TextPopupLinkColor, MoreItem)
            ->SetTextAlignment(OneLine | DT_RIGHT);
    popup.SetTransparency(NoticeOpacity);
    popup.SetAnimateDelay(FadeMs);
    Show(popup, { 8, 70, 312, 232 }, notice.text);
}

void CTextPopups::ShowDelayWarning(int kind, int value)
{
    // A repeated warning replaces its predecessor instead of standing beside it, so the time and
    // value shown are the latest.
    RemoveDelayWarning(kind);
    auto& popup = AddPopup(WarningSize, WarningPanel);
    popup.warningKind = kind;
    popup.onCloseAll = [this] { CloseAll(); };
    AddLine(popup, { 12, 1, 216, 25 }, GetString(ProgramTitleText), 0xC77113)->SetTextFont(GetLargerFont(popup, 2));
    AddLine(popup, { 220, 1, 296, 25 }, GetString(texts::CloseAll), Black, CloseAllItem);
    popup.AddItem(new CXTPPopupItem({ 13, 33, 48, 68 }, LoadIcon(WarningIcon, LargeIcon.cx, LargeIcon.cy), LargeIcon));
    auto* heading = AddLine(popup, { 56, 38, 310, 62 }, GetWarningHeading(kind), Black);
    heading->SetTextFont(GetLargerFont(popup, 2));
    heading->SetBold(TRUE);
    popup.SetPopupAnimation(xtpPopupNoAnimation);
    Show(popup, { 6, 78, 312, 154 }, WithTime(DescribeWarning(kind, value)));
}

// The kind must not be 0, since every notice carries 0 and would go with it.
void CTextPopups::RemoveDelayWarning(int kind)
{
    std::erase_if(m_popups, [kind](auto& popup) { return popup->warningKind == kind; });
}

// The entries stay in the list: this also runs from a popup's own click, and erasing would destroy
// the popup whose OnClick is still at work.
void CTextPopups::CloseAll()
{
    for (auto& popup : m_popups)
        popup->Close();
}

void CTextPopups::ShowDelayIndicator(int kind, CWnd& frame)
{
    constexpr int Height = 48, Margin = (Height - LargeIcon.cy) / 2;
    m_indicatedKind = kind;
    m_indicator = std::make_unique<CDelayMsgPopupControl>();
    auto text = WithTime(GetWarningHeading(kind));
    auto description = GetLargerFont(*m_indicator, 4);
    description.lfWeight = FW_BOLD;
    CFont font;
    font.CreateFontIndirect(description);
    CClientDC dc(nullptr);
    CContextObjHandler selected(&dc, &font);
    // The width is the text with one wide character of slack, plus a 48-pixel square at each end
    // for the icon and the close button: 200 measured pixels, slack included, give 296.
    CSize size(dc.GetTextExtent(text + "國").cx + 2 * Height, Height);

    auto& popup = *m_indicator;
    popup.AddItem(new CXTPPopupItem({ CPoint(), size }, WarningPanel, PanelBorder));
    popup.AddItem(new CXTPPopupItem(
        { CPoint(Margin, Margin), LargeIcon }, LoadIcon(ProgramIconId, LargeIcon.cx, LargeIcon.cy), LargeIcon));
    AddLine(popup, { Height, 0, size.cx - Height, Height }, text, 0x545556)->SetTextFont(description);
    popup.AddItem(new CXTPPopupItem({ CPoint(size.cx - Margin - SmallIcon.cx, Margin), SmallIcon }, LoadIcon(CloseIcon),
        SmallIcon, CloseItem, TRUE));
    CXTPWindowRect place(&frame);
    popup.SetPopupSize(size);
    popup.SetPopupPos(CPoint(place.right, place.top + 2 * Height));
    popup.SetPopupArea(CXTPDrawHelpers::GetWorkArea(&frame));
    popup.SetPopupAnimation(xtpPopupNoAnimation);
    popup.SetShowDelay(0);
    popup.SetTransparency(IndicatorOpacity);
    popup.Show(&m_owner);
}

void CTextPopups::RemoveDelayIndicator(int kind)
{
    // If another kind has taken the indicator over in the meantime, it stays.
    if (kind == m_indicatedKind)
        m_indicator.reset();
}
