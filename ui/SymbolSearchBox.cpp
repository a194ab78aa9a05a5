#include "ui/SymbolSearchBox.h"

#include "libs/qoSymbol/SymbolTable.h"
#include "platform/gdi/guards.h"

IMPLEMENT_DYNCREATE(CFAPSymbolComboBoxEditCtrl, CXTPControlComboBoxEditCtrl)
IMPLEMENT_DYNCREATE(CFAPSymbolComboBox, CSymbolComboBox)
IMPLEMENT_DYNCREATE(CQOSymbolEditComboBox, CFAPSymbolComboBox)

namespace {

constexpr UINT_PTR SearchTimer = 1001;
constexpr UINT SearchPeriodMs = 500;
constexpr int MostRows = SymbolSearchRequest::MostResults - 1;

bool IsAllowed(const CString& symbol, const CString& exchanges)
{
    return IsExchangeAllowed(CSymbolTableMgr::GetSymbolAndExchID(symbol).second, exchanges);
}

}

BEGIN_MESSAGE_MAP(CFAPSymbolComboBoxEditCtrl, CXTPControlComboBoxEditCtrl)
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_TIMER()
ON_WM_LBUTTONUP()
ON_MESSAGE(WM_SYMBOLSEARCH_RESULT, OnSearchResult)
END_MESSAGE_MAP()

CFAPSymbolComboBox* CFAPSymbolComboBoxEditCtrl::GetBox() const
{
    return DYNAMIC_DOWNCAST(CFAPSymbolComboBox, GetControl());
}

void CFAPSymbolComboBoxEditCtrl::OnSetFocus(CWnd* old)
{
    CXTPControlComboBoxEditCtrl::OnSetFocus(old);
    SetSel(0, -1);
    GetWindowText(m_searched);
    SetTimer(SearchTimer, SearchPeriodMs);
}

void CFAPSymbolComboBoxEditCtrl::OnKillFocus(CWnd* next)
{
    auto* box = GetBox();
    if (box && box->GetList() && box->GetList()->IsSizing())
        return; // the button is still down on the list's edge
    KillTimer(SearchTimer);
    m_searched.Empty();
    CXTPControlComboBoxEditCtrl::OnKillFocus(next);
}

void CFAPSymbolComboBoxEditCtrl::OnLButtonUp(UINT flags, CPoint point)
{
    CXTPControlComboBoxEditCtrl::OnLButtonUp(flags, point);
    SetSel(0, -1);
}

// One search each half second at most, and only for what has changed.
void CFAPSymbolComboBoxEditCtrl::OnTimer(UINT_PTR id)
{
    auto* box = GetBox();
    if (id != SearchTimer || !box) {
        CXTPControlComboBoxEditCtrl::OnTimer(id);
        return;
    }
    auto text = box->GetEditText().Trim();
    if (!IsComposing() && text.CompareNoCase(m_searched) != 0)
        StartSearch(text);
}

void CFAPSymbolComboBoxEditCtrl::StartSearch(const CString& text)
{
    auto* box = GetBox();
    if (!box)
        return;
    auto request = box->MakeRequest(text);
    if (!IsAllowed(text, request.allowedExchanges))
        return;
    m_searched = text;
    box->FillRecentMatches(text);
    if (!text.IsEmpty())
        StartSymbolSearch(m_hWnd, std::move(request));
}

LRESULT CFAPSymbolComboBoxEditCtrl::OnSearchResult(WPARAM, LPARAM parameter)
{
    std::unique_ptr<CSearchResultParam> result(reinterpret_cast<CSearchResultParam*>(parameter));
    auto* box = GetBox();
    if (!result)
        return 0;
    if (!box || result->symbols.empty() || result->text.CompareNoCase(m_searched) != 0)
        return 1;
    box->FillSearchResults(*result);
    if (!box->IsDropped() && GetFocus() == this)
        box->OpenPopup(FALSE);
    return 1;
}

SymbolSearchRequest CFAPSymbolComboBox::MakeRequest(const CString& text) const
{
    return {
        .text = text,
        .exchanges = m_searchExchanges.empty() ? GetUserExchangeOrder() : m_searchExchanges,
        .allowedExchanges = m_allowedExchanges,
    };
}

void CFAPSymbolComboBox::FillSearchResults(const CSearchResultParam& result)
{
    FillRecentMatches(result.text);
    if (GetCount() > 0)
        AddString(SeparatorRow);
    int added = 0;
    for (auto& symbol : result.symbols) {
        if (!IsAllowed(symbol, m_allowedExchanges))
            continue;
        if (added++ == MostRows) {
            AddString(MoreRow);
            break;
        }
        AddString(symbol);
    }
}

// An open list keeps its rows until the next search, so that it doesn't flicker at every key.
void CFAPSymbolComboBox::OnEditChanged()
{
    if (IsDropped())
        CXTPControlComboBox::OnEditChanged();
    else
        CSymbolComboBox::OnEditChanged();
}

void CQOSymbolEditComboBox::SetTextColor(COLORREF colour)
{
    m_textColour = colour;
    if (auto* edit = GetEditCtrl())
        edit->Invalidate();
}

void CQOSymbolEditComboBox::GetDefaultCharFormat(XTPEDITFORMAT* format) const
{
    format->text = m_textColour.value_or(format->text);
}

void CQOSymbolEditComboBox::DrawEditText(CDC* dc, CRect rect)
{
    CColorText colour(dc, m_textColour.value_or(dc->GetTextColor()));
    CFAPSymbolComboBox::DrawEditText(dc, rect);
}

void CQOSymbolEditComboBox::OnExecute()
{
    m_executedText = GetEditText();
    CFAPSymbolComboBox::OnExecute();
}

void CQOSymbolEditComboBox::OnSetFocus()
{
    m_executedText = GetEditText();
    CFAPSymbolComboBox::OnSetFocus();
}

void CQOSymbolEditComboBox::OnKillFocus()
{
    CFAPSymbolComboBox::OnKillFocus();
    if (m_executesOnLeaving && GetEditText() != m_executedText)
        OnExecute();
}
