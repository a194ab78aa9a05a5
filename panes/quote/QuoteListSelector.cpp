#include "panes/quote/QuoteListSelector.h"

#include "libs/qoUI/FontRef.h"
#include "libs/qoUI/Pictures.h"
#include "util/ColorSet.h"

namespace {

constexpr int Width = 150;
constexpr int DroppedRows = 12;
constexpr int EdgesAndScrollBar = 2 * 2 + 17;

}

BOOL CQuoteListSelector::Create(CWnd* pane, UINT id)
{
    constexpr DWORD Style = WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS;
    return CQOCustomizeComboBox::Create(Style, CRect(), pane, id);
}

void CQuoteListSelector::ApplyFont(CFontRef& font)
{
    SetFont(font.GetFont());
    for (auto item : { -1, 0 })
        SetItemHeight(item, static_cast<UINT>(font.GetHeight() + 2));
    FitDroppedWidth();
}

void CQuoteListSelector::ApplyColors(const CColorSet& colors)
{
    SetComboBackClr(colors.GetColor(ColorPaneBack));
    SetComboForeClr(colors.GetColor(ColorPlain));
    SetComboBorderClr(GetControlColours(colors.GetStyleColumn()).border);
}

void CQuoteListSelector::Fill(std::vector<QuoteListChoice> choices, int selected)
{
    if (choices != m_choices) {
        m_choices = std::move(choices);
        ResetContent();
        for (auto& choice : m_choices)
            AddString(choice.name);
        FitDroppedWidth();
    } else if (GetDroppedState())
        return;
    SetCurSel(selected);
    SetCurSelString(selected);
}

void CQuoteListSelector::FitDroppedWidth()
{
    CClientDC dc(this);
    CContextObjHandler font(&dc, GetFont());
    int widest = Width;
    for (auto& choice : m_choices)
        widest = std::max<int>(widest, dc.GetTextExtent(choice.name).cx);
    SetDroppedWidth(static_cast<UINT>(widest + EdgesAndScrollBar));
}

std::optional<CListID> CQuoteListSelector::GetChoice() const
{
    auto item = GetCurSel();
    if (item < 0 || item >= std::ssize(m_choices))
        return {};
    return m_choices[static_cast<std::size_t>(item)].id;
}

CRect CQuoteListSelector::GetPlace() const
{
    CRect place;
    if (GetStyle() & WS_VISIBLE) {
        GetWindowRect(place);
        GetParent()->ScreenToClient(place);
    }
    return place;
}

void CQuoteListSelector::Place(int left, bool isShown)
{
    MoveWindow(left, 0, Width, (DroppedRows + 1) * GetItemHeight(0));
    ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
}

int CQuoteListSelector::GetClosedHeight() const
{
    CRect place;
    GetWindowRect(place);
    return std::max<int>(place.Height(), GetItemHeight(-1));
}
