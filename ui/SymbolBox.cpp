#include "ui/SymbolBox.h"

#include "libs/qoSymbol/SymbolListMgr.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "services/StockMgr.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CQOSymbolEditComboBoxEditCtrl, CXTPControlComboBoxEditCtrl)
IMPLEMENT_DYNCREATE(CQOSymbolEditComboBoxList, CXTPControlComboBoxList)
IMPLEMENT_DYNCREATE(CQOSymbolEditComboBox, CXTPControlComboBox)

namespace {

constexpr UINT_PTR SearchTimer = 1001;
constexpr UINT SearchPeriodMs = 500;
constexpr UINT MoreText = 60560;
constexpr int MostRows = SymbolSearchRequest::MostResults - 1;
constexpr int FewestRows = 5;
constexpr int UsualRows = 10;
constexpr int StripHeight = 6;
constexpr int Margin = 3;
constexpr const char* WidestId = "XXXXXXXXXXX.XX";
constexpr COLORREF NameColour = RGB(0, 0, 255);

std::vector<int> GetExchangeOrder()
{
    CUIntArray order;
    auto* hub = GetStockMgr();
    if (auto* lists = hub ? hub->GetSymbolListMgr() : nullptr)
        lists->LoadDefExchOrder(order);
    std::vector<int> exchanges;
    for (int i = 0; i < order.GetSize(); ++i)
        exchanges.push_back(static_cast<int>(order.GetAt(i)));
    return exchanges;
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
    int at = part.IsEmpty() ? -1 : text.Find(part);
    if (at < 0) {
        DrawPart(dc, rect, text, regular);
        return false;
    }
    rect.left = DrawPart(dc, rect, text.Left(at), regular);
    rect.left = DrawPart(dc, rect, part, bold);
    DrawPart(dc, rect, text.Mid(at + part.GetLength()), regular);
    return true;
}

}

// ---- The field ----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CQOSymbolEditComboBoxEditCtrl, CXTPControlComboBoxEditCtrl)
    ON_WM_SETFOCUS()
    ON_WM_KILLFOCUS()
    ON_WM_TIMER()
    ON_WM_LBUTTONUP()
    ON_MESSAGE(WM_SYMBOLSEARCH_RESULT, OnSearchResult)
END_MESSAGE_MAP()

CQOSymbolEditComboBox* CQOSymbolEditComboBoxEditCtrl::GetBox() const { return DYNAMIC_DOWNCAST(CQOSymbolEditComboBox, GetControl()); }

void CQOSymbolEditComboBoxEditCtrl::OnSetFocus(CWnd* old)
{
    CXTPControlComboBoxEditCtrl::OnSetFocus(old);
    SetSel(0, -1);
    GetWindowText(m_searched);
    SetTimer(SearchTimer, SearchPeriodMs);
}

void CQOSymbolEditComboBoxEditCtrl::OnKillFocus(CWnd* next)
{
    auto* box = GetBox();
    if (box && box->GetList() && box->GetList()->IsSizing())
        return; // the button is still down on the list's edge
    KillTimer(SearchTimer);
    m_searched.Empty();
    CXTPControlComboBoxEditCtrl::OnKillFocus(next);
}

void CQOSymbolEditComboBoxEditCtrl::OnLButtonUp(UINT flags, CPoint point)
{
    CXTPControlComboBoxEditCtrl::OnLButtonUp(flags, point);
    SetSel(0, -1);
}

// One search each half second at most, and only for what has changed.
void CQOSymbolEditComboBoxEditCtrl::OnTimer(UINT_PTR id)
{
    auto* box = GetBox();
    if (id != SearchTimer || !box) {
        CXTPControlComboBoxEditCtrl::OnTimer(id);
        return;
    }
    auto text = box->GetEditText();
    if (!IsComposing() && text.CompareNoCase(m_searched) != 0)
        StartSearch(text);
}

void CQOSymbolEditComboBoxEditCtrl::StartSearch(const CString& text)
{
    auto* box = GetBox();
    auto exchange = CSymbolTableMgr::GetSymbolAndExchID(text).second;
    if (!box || !IsExchangeAllowed(exchange, m_allowedExchanges))
        return;
    m_searched = text;
    box->ShowRecentMatches(text, m_allowedExchanges);
    if (!text.IsEmpty())
        StartSymbolSearch(m_hWnd, { .text = text, .exchanges = GetExchangeOrder(), .allowedExchanges = m_allowedExchanges });
}

LRESULT CQOSymbolEditComboBoxEditCtrl::OnSearchResult(WPARAM, LPARAM parameter)
{
    std::unique_ptr<CSearchResultParam> result(reinterpret_cast<CSearchResultParam*>(parameter));
    auto* box = GetBox();
    if (!result)
        return 0;
    if (!box || result->symbols.empty() || result->text.CompareNoCase(m_searched) != 0)
        return 1;
    box->ShowSearchResults(*result, m_allowedExchanges);
    if (!box->IsDropped() && GetFocus() == this)
        box->OpenPopup(FALSE);
    return 1;
}

// ---- The list -----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CQOSymbolEditComboBoxList, CXTPControlComboBoxList)
    ON_WM_LBUTTONUP()
    ON_WM_NCCALCSIZE()
    ON_WM_NCHITTEST()
    ON_WM_NCPAINT()
    ON_WM_NCLBUTTONUP()
    ON_WM_SIZING()
END_MESSAGE_MAP()

BOOL CQOSymbolEditComboBoxList::CreateListBox()
{
    constexpr DWORD Style = WS_POPUP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_HASSTRINGS | LBS_OWNERDRAWFIXED | LBS_NOINTEGRALHEIGHT;
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, "LISTBOX", "", Style, 0, 0, 0, 0, HandleOf(GetOwnerWindow()), nullptr);
}

CString CQOSymbolEditComboBoxList::GetRow(int index) const
{
    auto* box = GetComboBox();
    return box && index >= 0 ? box->GetText(index) : CString();
}

int CQOSymbolEditComboBoxList::GetMinimumHeight() const
{
    return FewestRows * static_cast<int>(::SendMessage(m_hWnd, LB_GETITEMHEIGHT, 0, 0)) + StripHeight;
}

BOOL CQOSymbolEditComboBoxList::Popup(CXTPControlPopup* control, BOOL selectFirst)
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
    auto* recent = Services().GetRecentSymbolMgr();
    int height = recent ? recent->GetSymbolWindowHeight() : -1;
    if (height <= 0 || height > 0xFFFF)
        height = std::min(UsualRows, std::max(1, box->GetDropDownItemCount())) * rowHeight + StripHeight + 2;
    ShowAtComboBox(box, { std::max<int>(box->GetDropDownWidth(), box->GetFieldRect().Width()), std::max(height, GetMinimumHeight()) });
    return TRUE;
}

int CQOSymbolEditComboBoxList::OnHookKeyDown(UINT key, LPARAM lParam)
{
    auto* box = DYNAMIC_DOWNCAST(CQOSymbolEditComboBox, GetComboBox());
    bool isComposing = box && box->GetEditCtrl() && box->GetEditCtrl()->IsComposing();
    if (!box || isComposing)
        return CXTPControlComboBoxList::OnHookKeyDown(key, lParam);
    int row = box->GetCurSel();
    if (key == VK_RETURN && row >= 0) {
        box->ChooseRow(row);
        return xtpKeyTaken;
    }
    int result = CXTPControlComboBoxList::OnHookKeyDown(key, lParam);
    bool isStep = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT;
    if (isStep && GetRow(box->GetCurSel()) == CQOSymbolEditComboBox::SeparatorRow)
        SendMessage(LB_SETCURSEL, static_cast<WPARAM>(box->GetCurSel() + (key == VK_DOWN || key == VK_NEXT ? 1 : -1)));
    return result;
}

void CQOSymbolEditComboBoxList::OnLButtonUp(UINT flags, CPoint point)
{
    auto* box = DYNAMIC_DOWNCAST(CQOSymbolEditComboBox, GetComboBox());
    if (IsSizing() || !box) {
        CXTPControlComboBoxList::OnLButtonUp(flags, point);
        return;
    }
    CRect client;
    GetClientRect(&client);
    auto found = static_cast<std::uintptr_t>(SendMessage(LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y)));
    if (client.PtInRect(point) && !HIWORD(found))
        box->ChooseRow(LOWORD(found));
}

// ---- Its frame: the strip below makes it taller

void CQOSymbolEditComboBoxList::OnNcCalcSize(BOOL, RECT* rect)
{
    Default();
    rect->bottom -= StripHeight;
}

UINT CQOSymbolEditComboBoxList::OnNcHitTest(CPoint screen)
{
    CRect rect;
    GetWindowRect(&rect);
    return screen.y >= rect.bottom - StripHeight - 1 ? HTBOTTOM : static_cast<UINT>(Default());
}

void CQOSymbolEditComboBoxList::OnNcPaint()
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
        dc.FillSolidRect(CRect(dot + CPoint(1, 1), CSize(2, 2)), look->GetColor(xtpColorLightEdge));
        dc.FillSolidRect(CRect(dot, CSize(2, 2)), look->GetColor(xtpColorGripDot));
    }
}

void CQOSymbolEditComboBoxList::OnNcLButtonUp(UINT, CPoint)
{
    Default();
    CRect rect;
    GetWindowRect(&rect);
    if (auto* recent = Services().GetRecentSymbolMgr())
        recent->SetSymbolWindowHeight(rect.Height());
}

void CQOSymbolEditComboBoxList::OnSizing(UINT, RECT* rect)
{
    rect->bottom = std::max<int>(rect->bottom, rect->top + GetMinimumHeight());
}

// ---- Its rows

BOOL CQOSymbolEditComboBoxList::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_DRAWITEM)
        return CXTPControlComboBoxList::OnChildNotify(message, wParam, lParam, result);
    auto* draw = reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
    DrawRow(*CDC::FromHandle(draw->hDC), draw->rcItem, GetRow(static_cast<int>(draw->itemID)), draw->itemState & ODS_SELECTED);
    return TRUE;
}

void CQOSymbolEditComboBoxList::DrawRow(CDC& dc, CRect rect, const CString& row, bool isSelected)
{
    auto* look = GetPaintManager();
    dc.FillSolidRect(rect, look->GetColor(xtpColorWindow));
    if (row == CQOSymbolEditComboBox::SeparatorRow) {
        dc.FillSolidRect(CRect(rect.left + Margin, rect.CenterPoint().y, rect.right, rect.CenterPoint().y + 1), look->GetColor(xtpColorSeparator));
        return;
    }
    if (isSelected)
        look->DrawRectangle(&dc, rect, 1, 0, TRUE, 0, FALSE, xtpBarTypePopup, xtpBarPopup);
    dc.SetBkMode(TRANSPARENT);
    if (row == CQOSymbolEditComboBox::MoreRow) {
        CString text;
        text.LoadString(MoreText);
        dc.SetTextColor(NameColour);
        CContextObjHandler bold(&dc, look->GetRegularBoldFont());
        dc.DrawText(text, &rect, DT_SINGLELINE | DT_VCENTER | DT_CENTER);
        return;
    }
    dc.SetTextColor(look->GetColor(isSelected ? xtpColorHotText : xtpColorPopupText));
    rect.left += Margin;
    bool isInId = DrawHighlighted(dc, rect, row, m_highlight, GetListFont(), look->GetRegularBoldFont());
    {
        CContextObjHandler font(&dc, GetListFont());
        rect.left += dc.GetTextExtent(WidestId).cx;
    }
    dc.SetTextColor(NameColour);
    DrawHighlighted(dc, rect, GetSymbolDisplayName(row), isInId ? CString() : m_highlight, GetListFont(), look->GetRegularBoldFont());
}

// ---- The box ------------------------------------------------------------------------------------------------------

CQOSymbolEditComboBox::CQOSymbolEditComboBox()
{
    SetList(new CQOSymbolEditComboBoxList);
}

void CQOSymbolEditComboBox::ShowRecentMatches(const CString& text, const CString& allowedExchanges)
{
    GetSymbolList()->SetHighlight(text);
    ResetContent();
    if (!m_showsRecent)
        return;
    for (auto& symbol : FindRecentSymbols(text, allowedExchanges))
        AddString(symbol);
}

void CQOSymbolEditComboBox::ShowSearchResults(const CSearchResultParam& result, const CString& allowedExchanges)
{
    ShowRecentMatches(result.text, allowedExchanges);
    if (GetCount() > 0)
        AddString(SeparatorRow);
    int added = 0;
    for (auto& symbol : result.symbols) {
        auto exchange = CSymbolTableMgr::GetSymbolAndExchID(symbol).second;
        if (!IsExchangeAllowed(exchange, allowedExchanges) || !MatchesSymbol(symbol, result.text))
            continue;
        if (added++ == MostRows) {
            AddString(MoreRow);
            break;
        }
        AddString(symbol);
    }
}

void CQOSymbolEditComboBox::ChooseRow(int index)
{
    auto row = GetText(index);
    if (row == SeparatorRow)
        return;
    if (row != MoreRow) {
        Choose(index);
        return;
    }
    m_wantsSearch = true;
    CXTPControlCall call(this);
    ClosePopup();
    if (call)
        OnExecute();
}

void CQOSymbolEditComboBox::OnEditChanged()
{
    CXTPControlComboBox::OnEditChanged();
    auto* parameters = Services().GetSysParam();
    if (!IsDropped() && parameters && parameters->RemRecentSymbol && !GetEditText().IsEmpty())
        OnClick();
}

void CQOSymbolEditComboBox::OnClick(BOOL isKeyboard, CPoint point)
{
    auto* edit = GetSymbolEdit();
    if (edit && !edit->IsComposing() && !isKeyboard && !IsDropped())
        edit->StartSearch(GetEditText());
    CXTPControlComboBox::OnClick(isKeyboard, point);
}

int CQOSymbolEditComboBox::OnHookKeyDown(UINT key, LPARAM lParam)
{
    bool isFree = IsFocused() && !GetEditCtrl()->IsComposing();
    if (isFree && (key == VK_UP || key == VK_DOWN)) {
        OnClick();
        return xtpKeyTaken;
    }
    if (isFree && (key == VK_INSERT || (key >= VK_F7 && key <= VK_F9))) {
        ClosePopup();
        LeaveField();
        return xtpKeyForWindow;
    }
    return CXTPControlComboBox::OnHookKeyDown(key, lParam);
}
