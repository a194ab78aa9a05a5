/*
 * Builds the strip above a rate chart and keeps its five radio buttons, colors and layout in step.
 * Layout measures the texts, lets the derived class arrange them in Arrange, and moves the
 * controls. Clicks and the Tab key both end in SetTerm, and OnCommand passes the choice on to the
 * parent. The Kind given by each derived class supplies the texts, the control ids and the
 * behavior at Tab.
 */
#include "unplaced/TermStrips.h"

#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CbtnWnd, CWnd)
IMPLEMENT_DYNCREATE(CCtrlWnd, CWnd)

BEGIN_MESSAGE_MAP(CTermStrip, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

namespace {

constexpr UINT LabelText = 60203, FirstTermText = 60204;

// Items from left to right, in as many rows as they need.
struct Flow {
    // Starts a new row when the item and its gap would pass the width, unless the row is still
    // empty; an item that is too wide thus gets a row of its own. The new row lies lower by the
    // height of the item being placed, so the items of one flow should be equally high.
    CRect Take(CSize size, int gap = 0)
    {
        if (at.x + size.cx + gap > width && at.x > left)
            at = { left, at.y + size.cy };
        CRect place(at, size);
        at.x += size.cx + gap;
        return place;
    }

    CPoint at;
    int left, width;
};

}

int CTermStrip::OnCreate(const CREATESTRUCT*)
{
    constexpr DWORD Shown = WS_CHILD | WS_VISIBLE, Text = Shown | SS_CENTERIMAGE | SS_ENDELLIPSIS;
    bool isCreated = m_title.Create(GetString(m_kind.titleText), Text, CRect(), this, m_kind.titleId)
        && m_date.Create("", Text, CRect(), this, m_kind.dateId)
        && m_label.Create(GetString(LabelText), Text, CRect(), this, m_kind.labelId);
    for (UINT term = 0; isCreated && term < TermCount; ++term) {
        // WS_GROUP on the first button starts the radio group. The texts have consecutive ids, one
        // per term.
        isCreated = m_buttons[term].Create(GetString(FirstTermText + term),
            Shown | BS_AUTORADIOBUTTON | (term == 0 ? WS_GROUP : 0), CRect(), this, m_kind.firstButton + term);
    }
    // -1 makes the creation of the strip fail.
    if (!isCreated)
        return -1;
    SetDataDate("--/--/--");
    // Applies a term that may have been chosen before there were buttons to check.
    SetTerm(m_term);
    // Also creates the brush that OnCtlColor returns.
    SetColors(m_back, m_text);
    return 0;
}

// Works before creation too, when it only remembers the term. A number outside 0 to 4 leaves all
// buttons unchecked. The parent isn't told.
void CTermStrip::SetTerm(int term)
{
    m_term = term;
    for (int each = 0; GetSafeHwnd() && each < TermCount; ++each)
        CheckDlgButton(static_cast<int>(m_kind.firstButton) + each, each == term);
}

void CTermStrip::SetDataDate(const CString& date)
{
    CString shown;
    m_date.GetWindowText(shown);
    // Setting the same text again would only repaint it.
    if (auto text = GetString(m_kind.dateText) + date; text != shown)
        m_date.SetWindowText(text);
}

void CTermStrip::SetFonts(CFont* text, CFont* title)
{
    m_textFont = text;
    m_titleFont = title ? title : text;
    // The fonts are kept as pointers and selected again at every layout, so the owner must keep
    // them alive as long as the strip.
    for (auto* child = GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT))
        child->SetFont(child == &m_title ? m_titleFont : m_textFont);
    Layout();
}

void CTermStrip::SetColors(COLORREF back, COLORREF text)
{
    m_back = back;
    m_text = text;
    // The old brush has to go first, because a CBrush holds one handle at a time.
    m_backBrush.DeleteObject();
    m_backBrush.CreateSolidBrush(back);
    // The children must repaint as well: their backgrounds come from the brush through OnCtlColor.
    if (GetSafeHwnd())
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

BOOL CTermStrip::OnEraseBkgnd(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, m_back);
    return TRUE;
}

HBRUSH CTermStrip::OnCtlColor(CDC* dc, CWnd*, UINT)
{
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(m_text);
    return m_backBrush;
}

// Has the strip draw itself into another device context: its background through OnEraseBkgnd, then
// its child controls.
void CTermStrip::PrintTo(CDC* dc)
{
    if (dc)
        Print(dc, PRF_CLIENT | PRF_ERASEBKGND | PRF_CHILDREN);
}

void CTermStrip::Layout()
{
    CClientDC dc(this);
    auto measure = [&](CFont* font, const CString& text) {
        CContextObjHandler<CFont> selected(&dc, font);
        return dc.GetTextExtent(text);
    };
    Sizes sizes { .title = measure(m_titleFont, GetString(m_kind.titleText)),
        .date = measure(m_textFont, GetString(m_kind.dateText) + "9999/99/99"),
        .label = measure(m_textFont, GetString(LabelText)),
        .gap = measure(m_textFont, "22"),
        .titleGap = measure(m_titleFont, "22") };
    for (UINT term = 0; term < TermCount; ++term)
        sizes.terms[term] = measure(m_textFont, GetString(FirstTermText + term));
    CRect client;
    GetClientRect(client);
    auto places = Arrange(sizes, client.Width());
    m_title.MoveWindow(places.title);
    m_date.MoveWindow(places.date);
    m_label.MoveWindow(places.label);
    for (std::size_t term = 0; term < TermCount; ++term)
        m_buttons[term].MoveWindow(places.buttons[term]);
    // Known only after a layout, so an owner should read GetNeededHeight after setting width and
    // fonts.
    m_neededHeight = places.height;
}

BOOL CTermStrip::OnCommand(WPARAM wParam, LPARAM)
{
    // Unsigned on purpose: an id below the first button wraps to a huge number, so one comparison
    // rejects both sides.
    UINT term = LOWORD(wParam) - m_kind.firstButton;
    if (term >= TermCount || HIWORD(wParam) != BN_CLICKED)
        return FALSE;
    SetTerm(static_cast<int>(term));
    // The high word is left 0, which is BN_CLICKED, so the parent sees an ordinary click.
    GetParent()->SendMessage(WM_COMMAND, LOWORD(wParam));
    return TRUE;
}

// Tab steps through the terms and returns from the last to the first, instead of leaving the
// strip.
BOOL CTermStrip::PreTranslateMessage(MSG* message)
{
    if (message->message != WM_KEYDOWN || message->wParam != VK_TAB)
        return message->message == WM_CHAR && message->wParam == ' '; // the button's; it begins no symbol
    SetTerm((m_term + 1) % TermCount);
    m_buttons[m_term].SetFocus();
    if (m_kind.tellsAtTab)
        OnCommand(m_kind.firstButton + static_cast<UINT>(m_term), 0);
    return TRUE;
}

// Tab only moves the mark here; the parent hears of the term when the button is pressed.
CbtnWnd::CbtnWnd()
    : CTermStrip({ .titleText = 60324,
          .dateText = 60323,
          .firstButton = FirstButton,
          .titleId = 11095,
          .dateId = 11096,
          .labelId = 11097,
          .tellsAtTab = false })
{
}

void CbtnWnd::OnColorChanged()
{
    if (auto* colors = GetColorSetOf(this))
        SetColors(colors->GetColor(ColorPaneBack), colors->GetColor(ColorPlain));
}

CTermStrip::Places CbtnWnd::Arrange(const Sizes& sizes, int width) const
{
    constexpr int CircleWidth = 20;
    int gap = sizes.gap.cx;
    // A negative left means that the text doesn't fit. It then gets the full width from 0, where
    // the control's style ends it with an ellipsis.
    auto line = [&](int left, int top, CSize text, int extra) {
        bool fits = left >= 0;
        return CRect(CPoint(fits ? left : 0, top), CSize(fits ? text.cx + extra : width, text.cy * 3 / 2));
    };
    Places places;
    int titleRoom = width - sizes.titleGap.cx - sizes.title.cx;
    // Centers the title. The test comes before halving, since -1 / 2 is 0 and would pass for a
    // fit. A width of 400, a gap of 16 and a title of 200 leave 184, so the title starts at 92.
    places.title = line(titleRoom < 0 ? -1 : titleRoom / 2, sizes.titleGap.cy / 2, sizes.title, 0);
    places.date = line(width - sizes.date.cx - gap, places.title.bottom, sizes.date, gap / 2);
    // The last term's text sets the size of all five buttons, with room for the radio circle.
    CSize button(sizes.terms.back().cx + CircleWidth, sizes.terms.back().cy * 3 / 2);
    places.label = { CPoint(gap, places.date.bottom), CSize(sizes.label.cx + gap / 2, button.cy) };
    // The first row starts right of the label, later ones below it at the left gap. A label of 60
    // and a gap of 16 put the first button at 92.
    Flow flow { { sizes.label.cx + 2 * gap, places.date.bottom }, gap, width };
    for (auto& place : places.buttons)
        place = flow.Take(button, gap / 2);
    places.height = places.buttons.back().bottom;
    return places;
}

// Here each Tab tells the parent at once.
CCtrlWnd::CCtrlWnd()
    : CTermStrip({ .titleText = 60201,
          .dateText = 60202,
          .firstButton = FirstButton,
          .titleId = 3200,
          .dateId = 3201,
          .labelId = 3202,
          .tellsAtTab = true })
{
}

CTermStrip::Places CCtrlWnd::Arrange(const Sizes& sizes, int width) const
{
    constexpr int Margin = 20, LineGap = 10;
    constexpr CSize Padding { 25, 2 };
    Places places;
    places.title = { CPoint((width - sizes.title.cx) / 2, Margin), sizes.title };
    places.date = { CPoint(width - sizes.date.cx - Margin, places.title.bottom + LineGap), sizes.date };
    // The label is the first item of the flow, and each button is as wide as its own text. At a
    // width of 300, a label of 60 and terms of 50 put buttons at 105 and 180; the third would
    // reach 330 and starts a new row at 20.
    Flow flow { { Margin, places.date.bottom + LineGap }, Margin, width };
    places.label = flow.Take(sizes.label + Padding);
    for (std::size_t term = 0; term < TermCount; ++term)
        places.buttons[term] = flow.Take(sizes.terms[term] + Padding);
    places.height = places.buttons.back().bottom + LineGap;
    return places;
}
