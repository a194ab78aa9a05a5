/*
 * Shows one headline below the list of a news pane: a strip with the title and three buttons, and
 * the text under it. ShowItem sets the content; UpdateLook and OnSize lay it out, with font,
 * colors and active state asked of the pane. Input flows back to the pane, which learns that the
 * news was chosen, gets the focus or hides the text. OnCreate has to store the pane first, as
 * nearly everything else relies on it.
 */
#include "news/pane/NewsDetailWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/program/SingleDBChecker.h"
#include "news/pane/NewsModeData.h"
#include "news/pane/NewsPaneWnd.h"
#include "news/text/NewsMapi.h"
#include "news/text/StockMenu.h"
#include "platform/gdi/guards.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT PinTip = 43691, MailTip = 47351, CloseTip = 47355;
constexpr int ClosePicture = 6;
constexpr UINT CloseStrip = 9600, PinStrip = 95, MailStrip = 9425;
constexpr UINT TextMenu = 9560, TitleTip = 1;
constexpr CSize ButtonSize { 16, 16 };
constexpr int StripPadding = 8, ButtonCount = 3;
constexpr int ColorStrip = 203, ColorFocusedStrip = 204, ColorStripOfOtherCell = 205;

}

IMPLEMENT_DYNCREATE(CNewsDetailWnd, CChildPaneSplitWnd)

BEGIN_MESSAGE_MAP(CNewsDetailWnd, CChildPaneSplitWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SETFOCUS()
ON_WM_CONTEXTMENU()
ON_COMMAND(CloseButton, OnClose)
ON_COMMAND(PinButton, OnPin)
ON_COMMAND(MailButton, OnMail)
ON_COMMAND(Copy, OnCopy)
ON_COMMAND(SelectAll, OnSelectAll)
END_MESSAGE_MAP()

CNewsDetailWnd::CNewsDetailWnd()
    : m_text({ .onActivated =
                   [this] {
                       // First the pane, then the strip: GetStripColor asks whether the pane is
                       // active.
                       m_pane->ActivatePaneFrame();
                       UpdateStrip();
                   },
          .onStock = [this](auto& symbol) { m_pane->ShowStock(symbol); },
          .onStockMenu = [this](auto& symbol) { ShowStockMenu(this, symbol); } })
{
}

int CNewsDetailWnd::OnCreate(const CREATESTRUCT* create)
{
    // The cast is unchecked: whoever creates this window must pass its CNewsPaneWnd as the
    // creation parameter.
    m_pane = static_cast<CNewsPaneWnd*>(create->lpCreateParams);
    // The buttons start with an empty rectangle; OnSize gives them their places.
    auto createButton = [this](CQOTwoStateBtn& button, Control id, UINT strip, int picture, UINT tip) {
        return button.Create("", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | BS_OWNERDRAW, CRect(), this, id)
            && button.InitBitmap(strip, ButtonSize, picture) && m_toolTip.AddWindowTool(&button, GetString(tip));
    };
    // The text comes last. OnSize leaves the children alone until it has a window, and by then the
    // buttons exist too. Returning -1 makes the creation of the window fail.
    if (CChildPaneSplitWnd::OnCreate(create) == -1 || !m_toolTip.Create(this, 0)
        || !createButton(m_close, CloseButton, CloseStrip, ClosePicture, CloseTip)
        || !createButton(m_pin, PinButton, PinStrip, 0, PinTip)
        || !createButton(m_mail, MailButton, MailStrip, 0, MailTip) || !m_text.Create(this, Text))
        return -1;
    UpdateLook();
    return 0;
}

void CNewsDetailWnd::ShowItem(const CNewsItem* item)
{
    // A copy, so the headline stays readable here after the list or the store has dropped it.
    m_item = item ? std::optional(*item) : std::nullopt;
    m_text.Show(m_item ? NewsArticle::Of(*m_item) : NewsArticle());
    PlaceTip();
    Invalidate(FALSE);
}

// ---- Looks --------------------------------------------------------------------------------------------------------

int CNewsDetailWnd::GetStripHeight() const
{
    auto* font = m_pane->GetNewsFont();
    // A font 14 high gives 22. Without a font, or with a very small one, the strip is still as
    // high as a button.
    return std::max<int>(font ? font->GetHeight() + StripPadding : 0, ButtonSize.cy);
}

int CNewsDetailWnd::GetStripColor() const
{
    // This comes before the focus: in a pane that isn't active the strip has the one color,
    // wherever the focus is.
    if (!m_pane->IsActivePane())
        return ColorStripOfOtherCell;
    return IsChild(GetFocus()) ? ColorFocusedStrip : ColorStrip;
}

void CNewsDetailWnd::UpdateStrip()
{
    auto* colors = GetColorSetOf(this);
    for (auto* button : { &m_close, &m_pin, &m_mail }) {
        if (colors)
            button->SetBackColor(colors->GetColor(GetStripColor()));
    }
    Invalidate(FALSE);
}

void CNewsDetailWnd::UpdateLook()
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    UpdateStrip();
    m_text.SetLook(*colors, m_pane->GetNewsFont());
    CRect client;
    GetClientRect(client);
    // Called directly because a new font changes the height of the strip, and so the place of
    // buttons and text, while the window keeps its size.
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    Invalidate(FALSE);
}

void CNewsDetailWnd::OnSize(UINT type, int width, int height)
{
    CChildPaneSplitWnd::OnSize(type, width, height);
    if (type == SIZE_MINIMIZED || !m_text.GetSafeHwnd())
        return;
    // The buttons go from right to left, each 16 wide with a gap of 1. In a width of 300, close is
    // at 283, pin at 266 and mail at 249; in a strip 22 high they start at 3.
    int strip = GetStripHeight(), x = width;
    for (auto* button : { &m_close, &m_pin, &m_mail })
        button->MoveWindow(x -= ButtonSize.cx + 1, (strip - ButtonSize.cy) / 2, ButtonSize.cx, ButtonSize.cy);
    // A window lower than its strip would otherwise give a negative height.
    m_text.MoveWindow(0, strip, width, std::max(height - strip, 0));
    PlaceTip();
}

CRect CNewsDetailWnd::GetTitleRect() const
{
    CRect strip;
    GetClientRect(strip);
    // Ends where the mail button begins: 300 - 3 * 17 = 249. ButtonCount must therefore match the
    // buttons that OnSize places.
    return { 2, 0, strip.right - ButtonCount * (ButtonSize.cx + 1), GetStripHeight() };
}

// The title may be cut.
void CNewsDetailWnd::PlaceTip()
{
    // The tip depends on title, width and font, so it is made anew whenever one of them changes.
    m_toolTip.ClearAllToolTip(this);
    auto title = GetTitleRect();
    if (m_item)
        m_toolTip.AddRectTool(this, m_item->GetTitle(), &title, TitleTip);
}

void CNewsDetailWnd::DrawStrip(CDC& dc) const
{
    auto* colors = GetColorSetOf(this);
    auto* font = m_pane->GetNewsFont();
    if (!colors || !font)
        return;
    CRect strip;
    GetClientRect(strip);
    strip.bottom = GetStripHeight();
    dc.FillSolidRect(strip, colors->GetColor(GetStripColor()));
    if (!m_item)
        return;
    CContextObjHandler<CFont> selected(&dc, font->GetFont());
    CColorText text(&dc, colors->GetColor(ColorPlain));
    dc.SetBkMode(TRANSPARENT);
    // DT_NOPREFIX shows an "&" in a title as it is, instead of underlining the next letter.
    dc.DrawText(m_item->GetTitle(), GetTitleRect(), DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void CNewsDetailWnd::OnPaint()
{
    CPaintDC dc(this);
    DrawStrip(dc);
}

void CNewsDetailWnd::Draw(CDC& dc)
{
    DrawStrip(dc);
    // The text draws from its own origin, so the context is moved below the strip, and then back
    // for the caller.
    dc.OffsetViewportOrg(0, GetStripHeight());
    m_text.Draw(dc);
    dc.OffsetViewportOrg(0, -GetStripHeight());
}

// ---- Input --------------------------------------------------------------------------------------------------------

// Who clicks or scrolls there has chosen the news. Escape and the space bar lead back to the headlines.
BOOL CNewsDetailWnd::PreTranslateMessage(MSG* message)
{
    // The virtual keys from VK_PRIOR to VK_DOWN are page up, page down, end, home and the four
    // arrows.
    bool isScrollKey = message->message == WM_KEYDOWN && message->wParam >= VK_PRIOR && message->wParam <= VK_DOWN;
    if (message->message == WM_LBUTTONDOWN || message->message == WM_RBUTTONDOWN || message->message == WM_MOUSEWHEEL
        || isScrollKey)
        m_pane->ChooseShown();
    // Scroll keys and clicks still go on to the text after the pane has been told. Escape and
    // space end here, as TRUE stops their dispatch.
    if (message->message != WM_KEYDOWN || (message->wParam != VK_ESCAPE && message->wParam != VK_SPACE))
        return CChildPaneSplitWnd::PreTranslateMessage(message);
    m_pane->SetFocus();
    return TRUE;
}

void CNewsDetailWnd::OnContextMenu(CWnd* window, CPoint point)
{
    CMenu menus;
    // A click on the strip gets the menu of the pane, and so does one in the text if its menu
    // can't be loaded.
    if (!m_text.IsChild(window) || !menus.LoadMenu(TextMenu))
        return m_pane->ShowContextMenu(point);
    if (point == CPoint(-1, -1)) { // by the keyboard
        CRect place;
        m_text.GetWindowRect(place);
        point = place.CenterPoint();
    }
    // The commands come to this window, whose message map leads Copy and SelectAll to the text
    // view.
    CXTPCommandBars::TrackPopupMenu(menus.GetSubMenu(0), TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CNewsDetailWnd::OnClose()
{
    m_pane->HideText();
}

void CNewsDetailWnd::OnPin()
{
    m_isPinned = !m_isPinned;
    // The flag picks the picture: 0 loose, 1 pinned. ShowItem itself doesn't look at the flag; it
    // is for the caller to ask IsPinned.
    m_pin.InitBitmap(PinStrip, ButtonSize, m_isPinned);
    m_pane->SetFocus();
}

void CNewsDetailWnd::OnMail()
{
    CSingleDBChecker checker;
    // Without a headline the checker isn't even asked.
    if (m_item && checker.Check(this))
        SendNewsByMail(this, m_text.GetNews());
}
