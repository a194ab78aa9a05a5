#include "ui/PaneSelector.h"

#include "libs/controls/FontRef.h"
#include "libs/controls/Pictures.h"
#include "util/ColorSet.h"

namespace {

constexpr int DroppedRows = 12;
constexpr int EdgesAndScrollBar = 2 * 2 + 17;

}

BOOL CPaneSelector::Create(CWnd* pane, UINT id)
{
    constexpr DWORD Style = WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS;
    return CQOCustomizeComboBox::Create(Style, CRect(), pane, id);
}

void CPaneSelector::ApplyFont(CFontRef& font)
{
    SetFont(font.GetFont());
    for (auto item : { -1, 0 })
        SetItemHeight(item, static_cast<UINT>(font.GetHeight() + 2));
    FitDroppedWidth();
}

void CPaneSelector::ApplyColors(const CColorSet& colors)
{
    SetComboBackClr(colors.GetColor(ColorPaneBack));
    SetComboForeClr(colors.GetColor(ColorPlain));
    SetComboBorderClr(GetControlColors(colors.GetStyleColumn()).border);
}

void CPaneSelector::SetItems(std::vector<CString> items, int selected)
{
    if (items != m_items) {
        m_items = std::move(items);
        ResetContent();
        for (auto& item : m_items)
            AddString(item);
        FitDroppedWidth();
    } else if (GetDroppedState())
        return;
    Select(selected);
}

void CPaneSelector::Select(int index)
{
    SetCurSel(index);
    SetCurSelString(index);
}

int CPaneSelector::GetWidthOfItems() const
{
    CClientDC dc(const_cast<CPaneSelector*>(this));
    CContextObjHandler font(&dc, GetFont());
    int widest = 0;
    for (auto& item : m_items)
        widest = std::max<int>(widest, dc.GetTextExtent(item).cx);
    return widest + EdgesAndScrollBar;
}

void CPaneSelector::FitDroppedWidth()
{
    SetDroppedWidth(static_cast<UINT>(GetWidthOfItems()));
}

CRect CPaneSelector::GetPlace() const
{
    CRect place;
    if (GetStyle() & WS_VISIBLE) {
        GetWindowRect(place);
        GetParent()->ScreenToClient(place);
    }
    return place;
}

void CPaneSelector::Place(const CRect& rect)
{
    if (!rect.IsRectEmpty())
        MoveWindow(rect.left, rect.top, rect.Width(), (DroppedRows + 1) * GetItemHeight(0));
    ShowWindow(rect.IsRectEmpty() ? SW_HIDE : SW_SHOWNA);
}

int CPaneSelector::GetClosedHeight() const
{
    CRect place;
    GetWindowRect(place);
    return std::max<int>(place.Height(), GetItemHeight(-1));
}
