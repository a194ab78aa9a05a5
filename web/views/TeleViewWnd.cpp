/*
 * Shows a numbered page as a grid of characters, or as the body of a fixed page where it has no
 * such text. A page named by the address, the field or a caller of GoToPage ends up in m_page.
 * Subscribe, in the base class, then gets its key from MakeKey and its content through ReadBody,
 * which chooses between grid and body and notes the choice in m_isText. Layout, new content and
 * scrolling all end in PlaceContent, which keeps m_scroll in range and moves the child windows.
 */
#include "web/views/TeleViewWnd.h"

#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "platform/win/adapt.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CTeleViewWnd, CFixViewWnd)

BEGIN_MESSAGE_MAP(CTeleViewWnd, CFixViewWnd)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_SETFOCUS()
ON_WM_CTLCOLOR()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_MESSAGE(WM_RW_NOTIFY, OnDataMessage)
END_MESSAGE_MAP()

namespace {

constexpr UINT LabelId = 6502, EditId = 6503, GridId = 6504;
constexpr UINT TitleTextId = 37001, NoPageTextId = 37005;
constexpr const char* GridFace = "細明體"; // whose letters are half as wide as its ideographs
constexpr int TextPage = 3, TextPageKind = 3;
// The size of the blank grid until a page with text brings its own.
constexpr int Lines = 23, Columns = 80;
constexpr int ColorBytes = 2; // behind the text of each line
constexpr int TeleMargin = 4, LabelGap = 6, EditCharacters = 10, ScrollStep = 6;
constexpr int ColorFrame = 70;

}

int CTeleViewWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr int LongestPage = 8;
    // The ids have to be there before FindAddressedPage asks for them below.
    m_pages.Load();
    // The grid starts hidden; ReadBody shows it. SetFont comes before SetGridSize, which
    // multiplies by the cell that SetFont measures.
    if (!m_grid.Create("", WS_CHILD, CRect(), this, GridId) || !m_grid.SetFont(GridFace)
        || !m_grid.SetGridSize(Lines, Columns)
        || !m_label.Create(GetString(TitleTextId), WS_CHILD | WS_VISIBLE | SS_RIGHT, CRect(), this, LabelId)
        || !m_pageEdit.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_BORDER | ES_DECIMAL, CRect(), this, EditId))
        return -1;
    m_pageEdit.SetLimitText(LongestPage);
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    CClientDC dc(this);
    m_labelSize = dc.GetTextExtent(GetString(TitleTextId)) + CSize(2, 4);
    // The base class comes last because its OnCreate subscribes, which reads m_page and writes
    // into the grid. An address that names no page leaves the start page.
    m_page = FindAddressedPage().value_or(m_page);
    return CFixViewWnd::OnCreate(create);
}

void CTeleViewWnd::OnInitialView()
{
    if (auto* document = GetDocument())
        document->SetTitleAndNav(GetString(TitleTextId));
}

// ---- Pages --------------------------------------------------------------------------------------------------------

std::optional<CString> CTeleViewWnd::FindAddressedPage() const
{
    // The call is qualified because the override in this class returns m_page, not the symbol that
    // the view was opened for.
    auto page = ParseTelePage(CFixViewWnd::GetSymbol());
    return page && m_pages.Has(*page) ? page : std::nullopt;
}

bool CTeleViewWnd::GoToPage(const CString& text)
{
    auto page = ParseTelePage(text);
    if (!page || !m_pages.Has(*page)) {
        ShowMessageBoxById(this, NoPageTextId);
        return false;
    }
    // The page that is already shown counts as found, and keeps its key and its scroll position.
    if (*page == m_page)
        return true;
    // Both are set before Subscribe, which makes the key for m_page and places the content by
    // m_scroll.
    m_page = *page;
    m_scroll = {};
    Subscribe();
    return true;
}

std::unique_ptr<CStockKey> CTeleViewWnd::MakeKey() const
{
    // The start page has no data. Without a key, ReadText leaves the grid blank and the base class
    // passes no notifications on.
    if (m_page == TelePages::StartPage)
        return nullptr;
    auto key = CFixViewWnd::MakeKey();
    if (key)
        key->UpdateQuote(); // the page changes with it
    return key;
}

CString CTeleViewWnd::ReadBody()
{
    // ReadText also sets the size of the grid, so it has to run before PlaceContent. The body gets
    // an empty text while the grid covers its place.
    m_isText = ReadText();
    m_grid.ShowWindow(m_isText ? SW_SHOWNA : SW_HIDE);
    m_body.ShowWindow(m_isText ? SW_HIDE : SW_SHOWNA);
    PlaceContent();
    return m_isText ? CString() : CFixViewWnd::ReadBody();
}

bool CTeleViewWnd::ReadText()
{
    FixPageAttr attributes;
    if (!m_key) {
        // The message appears only if the view was opened for a symbol that is no page here, such
        // as "2317.TW". Otherwise the grid stays blank.
        bool isForOther = !CFixViewWnd::GetSymbol().IsEmpty() && !FindAddressedPage();
        return m_grid.ResetRows() && (!isForOther || m_grid.SetText(0, 0, GetString(texts::NoHongKongPage)));
    }
    m_key->RemoveFixPage(TextPage);
    // SetGridSize takes no empty grid, so a field must have room for text besides its color and
    // there must be at least one line.
    if (!m_key->GetFixPageAttr(TextPage, attributes) || attributes.kind != TextPageKind
        || attributes.fieldWidth <= ColorBytes || attributes.fieldCount <= 0)
        return false;
    const char* data = nullptr;
    int length = m_key->ReadFixPageField(TextPage, 0, attributes.fieldCount, data);
    int columns = attributes.fieldWidth - ColorBytes;
    // This also blanks the rows, so lines that the data doesn't reach show nothing of the page
    // before.
    m_grid.SetGridSize(attributes.fieldCount, columns);
    // Stops at the last whole line: 200 bytes in fields of 82 fill two lines, as a third would
    // need 246. A length of zero or less fills none.
    for (int line = 0; (line + 1) * attributes.fieldWidth <= length; ++line)
        m_grid.SetText(line, 0, CString(data + line * attributes.fieldWidth, columns), false);
    return true;
}

void CTeleViewWnd::OnDataNotify(const DataNotify& notify)
{
    // The base class calls this only while there is a key, so m_key needs no test below.
    if (!m_isText)
        CFixViewWnd::OnDataNotify(notify);
    else if (m_key->OnRwSDataNotify(notify) && (notify.AsPageChange() || notify.AsTick() || notify.AsSunrise()))
        Refresh();
}

LRESULT CTeleViewWnd::OnDataMessage(WPARAM kind, LPARAM payload)
{
    // The groups are read again first, so that the base class already works with the new ids.
    if (kind == RWS_GroupChange)
        m_pages.Load();
    return CFixViewWnd::OnDataMessage(kind, payload);
}

// The digits of a page can be typed wherever the focus is.
BOOL CTeleViewWnd::PreTranslateMessage(MSG* message)
{
    // Control characters such as Backspace lie below the blank and stay with the window that has
    // the focus.
    if (message->message == WM_CHAR && message->wParam >= ' ' && GetFocus() != &m_pageEdit) {
        m_pageEdit.SetFocus();
        // The message was meant for the window that had the focus; with the new handle this first
        // character reaches the field too.
        message->hwnd = m_pageEdit;
    }
    // Return is used up here even if the field is empty or names no page.
    if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN && GetFocus() == &m_pageEdit) {
        CString text;
        m_pageEdit.GetWindowText(text);
        if (!text.Trim().IsEmpty())
            GoToPage(text);
        return TRUE;
    }
    return CFixViewWnd::PreTranslateMessage(message);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CTeleViewWnd::Layout(int width, int height)
{
    m_client = { width, height };
    PlaceContent();
}

// Each bar takes room from the other direction, so both are decided by the window with neither.
void CTeleViewWnd::ShowScrollBars()
{
    CRect window;
    GetWindowRect(&window);
    constexpr int barWidth = 16, barHeight = 16;
    bool isTooNarrow = window.Width() < m_content.cx, isTooLow = window.Height() < m_content.cy;
    // In a window of 400 by 300, a content of 390 by 310 is too high. The vertical bar leaves a
    // width of 384, so the horizontal bar is needed too.
    isTooNarrow = isTooNarrow || (isTooLow && window.Width() - barWidth < m_content.cx);
    isTooLow = isTooLow || (isTooNarrow && window.Height() - barHeight < m_content.cy);
    // The range includes its last value, hence size - 1. Windows hides a bar whose page covers the
    // whole range. The page is at least 1, as a negative one would turn into a huge unsigned
    // number.
    auto show = [this](int bar, int size, int page, int position) {
        SCROLLINFO info { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
            .nMax = size - 1,
            .nPage = static_cast<UINT>(std::max(page, 1)),
            .nPos = position };
        SetScrollInfo(bar, &info);
    };
    show(SB_HORZ, m_content.cx, window.Width() - (isTooLow ? barWidth : 0), m_scroll.x);
    show(SB_VERT, m_content.cy, window.Height() - (isTooNarrow ? barHeight : 0), m_scroll.y);
}

// The page in the middle, with the label and the field for its number above its right end.
void CTeleViewWnd::PlaceContent()
{
    if (!m_body.GetSafeHwnd() || !m_grid.GetSafeHwnd())
        return;
    auto grid = m_grid.GetPixelSize();
    // Three margins lie one below another: above the label, between label and grid, and below the
    // grid.
    m_content = grid + CSize(2 * TeleMargin, m_labelSize.cy + 3 * TeleMargin);
    ShowScrollBars();
    CRect client;
    GetClientRect(&client);
    // Clamped after the bars are set, as they take room from the client area. A content of 500 in
    // a client area of 400 scrolls from 0 to 100; one that fits stays at 0.
    m_scroll.x = std::clamp<int>(m_scroll.x, 0, std::max<int>(m_content.cx - client.Width(), 0));
    m_scroll.y = std::clamp<int>(m_scroll.y, 0, std::max<int>(m_content.cy - client.Height(), 0));

    // Content that fits is centered. For larger content the first term is 0 and the scroll
    // position moves it to the left.
    int left = std::max<int>((client.Width() - m_content.cx) / 2, 0) + TeleMargin - m_scroll.x;
    int top = std::max<int>((client.Height() - m_content.cy) / 2, 0) + TeleMargin - m_scroll.y;
    // The field is two and a half times as wide as the label: 60 pixels give 10 * 60 / 4 = 150.
    int right = left + grid.cx, editLeft = right - EditCharacters * m_labelSize.cx / 4;
    m_pageEdit.MoveWindow(CRect(editLeft, top, right, top + m_labelSize.cy));
    m_label.MoveWindow(CRect(editLeft - LabelGap - m_labelSize.cx, top, editLeft - LabelGap, top + m_labelSize.cy));
    CRect content(CPoint(left, top + m_labelSize.cy + TeleMargin), grid);
    m_grid.MoveWindow(content);
    m_body.MoveWindow(content);
    Invalidate(FALSE);
}

void CTeleViewWnd::Scroll(int bar, UINT code, UINT position)
{
    auto& place = bar == SB_HORZ ? m_scroll.x : m_scroll.y;
    int page = bar == SB_HORZ ? m_client.cx : m_client.cy;
    // The codes for left and right have the same values as those for up and down, so one switch
    // serves both bars.
    switch (code) {
    case SB_LINEUP:
        place -= ScrollStep;
        break;
    case SB_LINEDOWN:
        place += ScrollStep;
        break;
    case SB_PAGEUP:
        place -= page;
        break;
    case SB_PAGEDOWN:
        place += page;
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        place = static_cast<int>(position);
        break;
    default:
        return;
    }
    // Brings a place beyond either end back into range.
    PlaceContent();
}

// ---- Look ---------------------------------------------------------------------------------------------------------

void CTeleViewWnd::OnPaint()
{
    // Made before the colors are tested, because it validates the window; without it the paint
    // message would come again and again.
    CPaintDC dc(this);
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    CRect client, frame;
    GetClientRect(&client);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    (m_isText ? static_cast<CWnd&>(m_grid) : m_body).GetWindowRect(&frame);
    ScreenToClient(&frame);
    // One pixel outside the child window, which would otherwise cover the frame.
    frame.InflateRect(1, 1);
    dc.Draw3dRect(frame, colors->GetColor(ColorFrame), colors->GetColor(ColorFrame));
}

HBRUSH CTeleViewWnd::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    auto* colors = GetColorSetOf(this);
    if (!colors || control == &m_pageEdit)
        return CFixViewWnd::OnCtlColor(dc, control, kind);
    dc->SetTextColor(colors->GetColor(ColorPlain));
    dc->SetBkColor(colors->GetColor(ColorPaneBack));
    // The brush is used after this method has returned, so it is a member, and the last one is
    // deleted before a new one is made.
    m_background.DeleteObject();
    m_background.CreateSolidBrush(colors->GetColor(ColorPaneBack));
    return m_background;
}

void CTeleViewWnd::PrintTo(CDC& dc)
{
    if (m_isText)
        m_grid.Draw(&dc);
    else
        CFixViewWnd::PrintTo(dc);
}
