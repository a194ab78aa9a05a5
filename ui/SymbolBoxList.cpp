#include "ui/SymbolBoxList.h"

#include "libs/text/Search.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "ui/SymbolBox.h"
#include "ui/SymbolSearch.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"

IMPLEMENT_DYNCREATE(CSymbolComboBoxList, CXTPControlComboBoxList)

namespace {

constexpr UINT MoreText = 60560;
constexpr int FewestRows = 5;
constexpr int UsualRows = 10;
constexpr int TallestList = 0xFFFF;
constexpr int StripHeight = 6;
constexpr int Margin = 3;

// All recent symbols show, as far as the box allows.
int GetUsualRowCount(const CXTPControlComboBox& box)
{
    auto recent = static_cast<int>(FindRecentSymbols({}, {}).size());
    return box.GetDropDownItemCount() < recent ? box.GetDropDownItemCount() : std::max(recent, UsualRows);
}

void MakeBold(CFont& bold, const CFont& regular, bool isUnderlined)
{
    LOGFONT description;
    regular.GetLogFont(&description);
    description.lfWeight = FW_BOLD;
    description.lfUnderline = isUnderlined;
    bold.CreateFontIndirect(description);
}

// Draws the text and returns where it ends.
int DrawPart(CDC& dc, CRect rect, const CString& text, CFont* font)
{
    if (text.IsEmpty() || rect.IsRectEmpty())
        return rect.left;
    CContextObjHandler selected(&dc, font);
    dc.DrawText(text, &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    return rect.left + dc.GetTextExtent(text).cx;
}

// True: the part was in the text.
bool DrawHighlighted(CDC& dc, CRect rect, const CString& text, const CString& part, CFont* regular, CFont* bold)
{
    int at = part.IsEmpty() ? -1 : ToSearched(text).Find(ToSearched(part));
    if (at < 0) {
        DrawPart(dc, rect, text, regular);
        return false;
    }
    rect.left = DrawPart(dc, rect, text.Left(at), regular);
    rect.left = DrawPart(dc, rect, text.Mid(at, part.GetLength()), bold);
    DrawPart(dc, rect, text.Mid(at + part.GetLength()), regular);
    return true;
}

}

BEGIN_MESSAGE_MAP(CSymbolComboBoxList, CXTPControlComboBoxList)
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_NCCALCSIZE()
ON_WM_NCHITTEST()
ON_WM_NCPAINT()
ON_WM_NCLBUTTONUP()
ON_WM_SIZING()
END_MESSAGE_MAP()

BOOL CSymbolComboBoxList::CreateListBox()
{
    constexpr DWORD Style
        = WS_POPUP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_HASSTRINGS | LBS_OWNERDRAWFIXED | LBS_NOINTEGRALHEIGHT;
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, "LISTBOX", "", Style, 0, 0, 0, 0,
        HandleOf(GetOwnerWindow()), nullptr);
}

CString CSymbolComboBoxList::GetRow(int index) const
{
    auto* box = GetComboBox();
    return box && index >= 0 ? box->GetText(index) : CString();
}

SeenPlaces::Places CSymbolComboBoxList::ListRows() const
{
    SeenPlaces::Places rows;
    for (int row = 0; row < ::SendMessage(m_hWnd, LB_GETCOUNT, 0, 0); ++row)
        rows.push_back({ GetRow(row), row, row + 1 });
    return rows;
}

int CSymbolComboBoxList::GetMinimumHeight() const
{
    return FewestRows * static_cast<int>(::SendMessage(m_hWnd, LB_GETITEMHEIGHT, 0, 0)) + StripHeight;
}

BOOL CSymbolComboBoxList::Popup(CXTPControlPopup* control, BOOL selectFirst)
{
    if (!EnsureListBox())
        return FALSE;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetListFont());
    int rowHeight = dc.GetTextExtent("國").cy + 4;
    SendMessage(LB_SETITEMHEIGHT, 0, rowHeight);
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, control);
    if (!CXTPControlComboBoxList::Popup(control, selectFirst) || !box)
        return FALSE;
    NoteRows();
    auto* recent = Services().GetRecentSymbolMgr();
    int height = recent ? recent->GetSymbolWindowHeight() : -1;
    if (height <= 0 || height > TallestList)
        height = GetUsualRowCount(*box) * rowHeight + StripHeight + 2;
    ShowAtComboBox(box,
        { std::max<int>(box->GetDropDownWidth(), box->GetFieldRect().Width()), std::max(height, GetMinimumHeight()) });
    return TRUE;
}

int CSymbolComboBoxList::OnHookKeyDown(UINT key, LPARAM lParam)
{
    auto* box = DYNAMIC_DOWNCAST(CSymbolComboBox, GetComboBox());
    bool isComposing = box && box->GetEditCtrl() && box->GetEditCtrl()->IsComposing();
    if (!box || isComposing)
        return CXTPControlComboBoxList::OnHookKeyDown(key, lParam);
    if (key == VK_ESCAPE && box->IsFocused())
        return xtpKeyIgnored; // the box takes its text back, too
    if (std::exchange(m_isCrossed, false) && box->GetEditCtrl())
        SendMessage(LB_SETCURSEL, static_cast<WPARAM>(-1)); // the keys mean the text, and the mouse chooses by a click
    int row = box->GetCurSel();
    if (key == VK_RETURN && row >= 0) {
        box->ChooseRow(row);
        return xtpKeyTaken;
    }
    bool isStep = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT;
    if (isStep)
        box->UpdateMatches();
    int result = CXTPControlComboBoxList::OnHookKeyDown(key, lParam);
    if (isStep && GetRow(box->GetCurSel()) == CSymbolComboBox::SeparatorRow)
        SendMessage(LB_SETCURSEL, static_cast<WPARAM>(box->GetCurSel() + (key == VK_DOWN || key == VK_NEXT ? 1 : -1)));
    return result;
}

void CSymbolComboBoxList::OnMouseMove(UINT flags, CPoint point)
{
    auto before = SendMessage(LB_GETCURSEL);
    CXTPControlComboBoxList::OnMouseMove(flags, point);
    m_isCrossed |= SendMessage(LB_GETCURSEL) != before;
}

void CSymbolComboBoxList::OnLButtonUp(UINT flags, CPoint point)
{
    auto* box = DYNAMIC_DOWNCAST(CSymbolComboBox, GetComboBox());
    if (IsSizing() || !box) {
        CXTPControlComboBoxList::OnLButtonUp(flags, point);
        return;
    }
    int row = FindRow(point);
    if (row < 0)
        return;
    if (auto meant = m_rows.Follow(row, ListRows()))
        box->ChooseRow(*meant);
    else
        TellGone(*this);
}

// ---- Its frame: the strip below makes it taller

void CSymbolComboBoxList::OnNcCalcSize(BOOL, RECT* rect)
{
    Default();
    rect->bottom -= StripHeight;
}

UINT CSymbolComboBoxList::OnNcHitTest(CPoint screen)
{
    CRect rect;
    GetWindowRect(&rect);
    return screen.y >= rect.bottom - StripHeight - 1 ? HTBOTTOM : static_cast<UINT>(Default());
}

void CSymbolComboBoxList::OnNcPaint()
{
    Default();
    CRect rect;
    GetWindowRect(&rect);
    rect.OffsetRect(-rect.left, -rect.top);
    CWindowDC dc(this);
    auto* look = GetPaintManager();
    CRect strip(rect.left + 1, rect.bottom - StripHeight - 1, rect.right - 1, rect.bottom - 1);
    dc.FillSolidRect(strip, look->GetColor(xtpColorListStrip));
    constexpr int Reach = 32, Step = 4;
    for (int x = -Reach; x <= Reach; x += Step) {
        CPoint dot(rect.Width() / 2 + x, strip.top + 2);
        dc.FillSolidRect(CRect(dot, CSize(2, 2)), look->GetColor(xtpColorGripDot));
    }
}

void CSymbolComboBoxList::OnNcLButtonUp(UINT, CPoint)
{
    Default();
    CRect rect;
    GetWindowRect(&rect);
    if (auto* recent = Services().GetRecentSymbolMgr())
        recent->SetSymbolWindowHeight(rect.Height());
}

void CSymbolComboBoxList::OnSizing(UINT, RECT* rect)
{
    rect->bottom = std::max<int>(rect->bottom, rect->top + GetMinimumHeight());
}

// ---- Its rows

BOOL CSymbolComboBoxList::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_DRAWITEM)
        return CXTPControlComboBoxList::OnChildNotify(message, wParam, lParam, result);
    auto* draw = reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
    DrawRow(*CDC::FromHandle(draw->hDC), draw->rcItem, GetRow(static_cast<int>(draw->itemID)),
        draw->itemState & ODS_SELECTED);
    return TRUE;
}

void CSymbolComboBoxList::DrawRow(CDC& dc, CRect rect, const CString& row, bool isSelected)
{
    auto* look = GetPaintManager();
    dc.FillSolidRect(rect, look->GetColor(xtpColorWindow));
    if (row == CSymbolComboBox::SeparatorRow) {
        dc.FillSolidRect(CRect(rect.left + Margin, rect.CenterPoint().y, rect.right, rect.CenterPoint().y + 1),
            look->GetColor(xtpColorSeparator));
        return;
    }
    if (isSelected)
        look->DrawRectangle(&dc, rect, 1, 0, TRUE, 0, FALSE, xtpBarTypePopup, xtpBarPopup);
    dc.SetBkMode(TRANSPARENT);
    CFont bold;
    MakeBold(bold, *GetListFont(), row == CSymbolComboBox::MoreRow);
    if (row == CSymbolComboBox::MoreRow) {
        dc.SetTextColor(look->GetColor(xtpColorAccent));
        CContextObjHandler font(&dc, &bold);
        rect.right -= Margin;
        dc.DrawText(GetString(MoreText), &rect, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_END_ELLIPSIS);
        return;
    }
    dc.SetTextColor(look->GetColor(isSelected ? xtpColorHotText : xtpColorPopupText));
    rect.left += Margin;
    bool isInId = DrawHighlighted(dc, rect, row, m_highlight, GetListFont(), &bold);
    {
        CContextObjHandler font(&dc, GetListFont());
        rect.left += std::max(dc.GetTextExtent(WidestId).cx, dc.GetTextExtent(row + "  ").cx);
    }
    dc.SetTextColor(look->GetColor(xtpColorAccent));
    DrawHighlighted(dc, rect, GetSymbolDisplayName(row), isInId ? CString() : m_highlight, GetListFont(), &bold);
}
