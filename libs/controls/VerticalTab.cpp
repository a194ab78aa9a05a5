/*
 * Paints a column of numbered steps, each with a title and a description, and marks the active,
 * the fixed and the hot one. Painting and hit testing both use GetStepRect, so a click meets what
 * is seen. A click changes nothing here: the parent gets the index and decides whether to call
 * SetActiveTab. The setters store their index unchecked, and one that fits no step marks none.
 */
#include "libs/controls/VerticalTab.h"

#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CVerticalTab, CWnd)

BEGIN_MESSAGE_MAP(CVerticalTab, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

namespace {

constexpr int TallestStep = 58;
constexpr int BadgeSize = 20;
constexpr UINT Paragraph = DT_WORDBREAK | DT_NOPREFIX;

// So narrow that all lines are about as long: no character is left alone on the last one.
CRect BalanceLines(CDC& dc, const CString& text, CRect room)
{
    auto heightAt = [&](int width) {
        CRect measured(room.TopLeft(), CSize(width, 0));
        return dc.DrawText(text, measured, Paragraph | DT_CALCRECT);
    };
    // Half the width of a full character is the step. The text is measured in the font selected in
    // the device context, so the caller must select the right one first.
    int step = std::max<int>(dc.GetTextExtent("國").cx / 2, 1), height = heightAt(room.Width());
    // The room shrinks while the text keeps its height. A text of two lines in 200 pixels is tried
    // at 194, 188 and so on with a step of 6, until the next cut would need a third line. The left
    // edge stays where it is.
    while (room.Width() > 2 * step && heightAt(room.Width() - step) == height)
        room.right -= step;
    return room;
}

}

BOOL CVerticalTab::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", style | WS_CHILD, rect, parent, id);
}

void CVerticalTab::AddHeader(const char* title, const char* description)
{
    m_steps.push_back({ title, description });
    if (m_hWnd)
        Invalidate(FALSE);
}

// The three marks go with the steps, or they would show up on whatever steps are added next.
void CVerticalTab::RemoveAll()
{
    m_steps.clear();
    m_active = m_fixed = m_hot = -1;
    if (m_hWnd)
        Invalidate(FALSE);
}

void CVerticalTab::SetActiveTab(int index)
{
    m_active = index;
    if (m_hWnd)
        Invalidate(FALSE);
}

void CVerticalTab::SetFixedTab(int index)
{
    m_fixed = index;
    if (m_hWnd)
        Invalidate(FALSE);
}

CRect CVerticalTab::GetStepRect(int index) const
{
    CRect client;
    GetClientRect(client);
    // Steps share the height but grow no taller than 58: in 400 pixels, 5 steps get 58 each
    // instead of 80, and 10 steps get 40. The maximum of 1 avoids a division by zero when there
    // are no steps.
    int height = std::min(TallestStep, client.Height() / std::max(1, GetTabCount()));
    return { client.left, index * height, client.right, (index + 1) * height };
}

int CVerticalTab::HitTest(CPoint point) const
{
    for (int index = 0; index < GetTabCount(); ++index) {
        if (GetStepRect(index).PtInRect(point))
            return index;
    }
    return -1;
}

void CVerticalTab::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, theme::Adapt(theme::Grid));
    dc.FillSolidRect(client.right - 1, client.top, 1, client.Height(), theme::Adapt(theme::LightBorder));
    auto* font = GetFont() ? GetFont() : &theme::GetDefaultFont();
    LOGFONT description;
    font->GetLogFont(&description);
    description.lfWeight = FW_BOLD;
    CFont bold;
    bold.CreateFontIndirect(description);
    dc.SetBkMode(TRANSPARENT);

    for (int index = 0; index < GetTabCount(); ++index) {
        auto& step = m_steps[index];
        CRect rect = GetStepRect(index);
        bool isActive = index == m_active;
        auto ground = theme::Adapt(isActive ? theme::Field : index == m_hot ? theme::HotRow : theme::Grid);
        // The other steps leave out the last pixel column, where the border line runs. The active
        // one covers it and so opens towards what lies to the right.
        dc.FillSolidRect(rect.left, rect.top, rect.Width() - !isActive, rect.Height(), ground);
        if (isActive)
            dc.FillSolidRect(rect.left, rect.top, 3, rect.Height(), theme::Adapt(theme::Accent));

        CRect badge { CPoint(rect.left + 9, rect.top + 7), CSize(BadgeSize, BadgeSize) };
        // The fixed step shares only the badge color with the active one; its ground and title
        // stay plain.
        COLORREF face = isActive || index == m_fixed ? theme::Adapt(theme::Accent) : theme::Adapt(theme::StrongBorder);
        theme::FillRoundRect(dc, badge, BadgeSize / 2, face, face, face);
        CContextObjHandler strong(&dc, &bold);
        dc.SetTextColor(RGB(255, 255, 255));
        CString number;
        number.Format("%d", index + 1);
        dc.DrawText(number, badge, DT_CENTER | DT_VCENTER | DT_SINGLELINE);

        CRect text { badge.right + 6, rect.top + 6, rect.right - 6, rect.bottom - 2 };
        dc.SetTextColor(isActive ? theme::Adapt(theme::Accent) : theme::Adapt(theme::Text));
        // DrawText returns the height of the title, so the description begins one pixel below it,
        // whatever the font.
        text.top += dc.DrawText(step.title, text, DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS) + 1;
        // Selected before BalanceLines is called, which would otherwise measure in bold. At the
        // end of each round both handlers go in reverse order, and the font selected before comes
        // back.
        CContextObjHandler plain(&dc, font);
        dc.SetTextColor(theme::Adapt(theme::DimText));
        dc.DrawText(step.description, BalanceLines(dc, step.description, text), Paragraph | DT_END_ELLIPSIS);
    }
}

void CVerticalTab::OnLButtonDown(UINT, CPoint point)
{
    int index = HitTest(point);
    // The parent gets a WM_LBUTTONDOWN whose lParam is the index of the step, not a point, and
    // must read it that way. Clicks below the last step aren't passed on.
    if (auto* parent = GetParent(); parent && index >= 0)
        parent->SendMessage(WM_LBUTTONDOWN, 0, index);
}

void CVerticalTab::OnMouseMove(UINT, CPoint point)
{
    if (std::exchange(m_hot, HitTest(point)) == m_hot)
        return;
    // Windows sends WM_MOUSELEAVE only on request. Without it, the last step would stay hot after
    // the mouse has left.
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
    Invalidate(FALSE);
}

void CVerticalTab::OnMouseLeave()
{
    m_hot = -1;
    Invalidate(FALSE);
}
