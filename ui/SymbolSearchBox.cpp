/*
 * Adds a search through all symbols to the symbol combo box. While the edit control has the focus,
 * its timer compares the text with m_searched; a change goes through StartSearch to the box, which
 * queues a task and shows recent matches meanwhile. The answer returns to the edit control as a
 * message and reaches the list through ShowSearchResults, unless the text has moved on or
 * EndSearch was called. CQOSymbolEditComboBox adds a text color and executes a changed text when
 * the focus leaves.
 */
#include "ui/SymbolSearchBox.h"

#include "libs/symbols/SymbolTable.h"
#include "platform/gdi/guards.h"

IMPLEMENT_DYNCREATE(CFAPSymbolComboBoxEditCtrl, CXTPControlComboBoxEditCtrl)
IMPLEMENT_DYNCREATE(CFAPSymbolComboBox, CSymbolComboBox)
IMPLEMENT_DYNCREATE(CQOSymbolEditComboBox, CFAPSymbolComboBox)

namespace {

constexpr UINT_PTR SearchTimer = 1001;
constexpr UINT SearchPeriodMs = 500;
// The task looks for one result more than this, and that extra one shows that there are more.
constexpr int MostRows = CSymbolSearchTask::MostResults - 1;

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
    // Null when the control is no CFAPSymbolComboBox, so callers test it.
    return DYNAMIC_DOWNCAST(CFAPSymbolComboBox, GetControl());
}

void CFAPSymbolComboBoxEditCtrl::OnSetFocus(CWnd* old)
{
    CXTPControlComboBoxEditCtrl::OnSetFocus(old);
    // The text that is already there counts as searched, so that getting the focus alone starts
    // nothing.
    EndSearch();
    SetTimer(SearchTimer, SearchPeriodMs);
}

void CFAPSymbolComboBoxEditCtrl::OnKillFocus(CWnd* next)
{
    auto* box = GetBox();
    // Returning before the base class keeps the timer and the search alive while the list is being
    // resized.
    if (box && box->GetList() && box->GetList()->IsSizing())
        return; // the button is still down on the list's edge
    KillTimer(SearchTimer);
    EndSearch();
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
    if (id == SearchTimer)
        SearchChangedText();
    else
        CXTPControlComboBoxEditCtrl::OnTimer(id);
}

void CFAPSymbolComboBoxEditCtrl::SearchChangedText()
{
    auto* box = GetBox();
    // Without a box the text equals m_searched, and no search starts. While an input method is
    // composing, the change waits for a later tick.
    auto text = box ? box->GetEditText().Trim() : m_searched;
    if (!IsComposing() && text.CompareNoCase(m_searched) != 0)
        StartSearch(text);
}

void CFAPSymbolComboBoxEditCtrl::StartSearch(const CString& text)
{
    auto* box = GetBox();
    // A refused text isn't noted in m_searched, so the next tick tries it again.
    if (!box || !box->QueueSearch(text))
        return;
    m_searched = text;
    m_isSearching = true;
    // Refilling would take away the row that the user is on, so a hot row puts it off until the
    // results come.
    if (text.IsEmpty() || !box->HasHotRow())
        box->FillRecentMatches(text);
}

void CFAPSymbolComboBoxEditCtrl::EndSearch()
{
    GetWindowText(m_searched);
    m_searched.Trim();
    m_isSearching = false;
}

LRESULT CFAPSymbolComboBoxEditCtrl::OnSearchResult(WPARAM, LPARAM parameter)
{
    // Takes ownership before any return, so that results that are not shown are freed too.
    std::unique_ptr<CSearchResultParam> result(reinterpret_cast<CSearchResultParam*>(parameter));
    auto* box = GetBox();
    if (!result)
        return 0;
    // After "23" and then "2330" were searched, the answer for "23" no longer equals m_searched
    // and is dropped.
    if (box && m_isSearching && result->text.CompareNoCase(m_searched) == 0)
        box->ShowSearchResults(*result);
    return 1;
}

bool CFAPSymbolComboBox::QueueSearch(const CString& text)
{
    if (!IsAllowed(text, m_allowedExchanges))
        return false;
    // An empty text needs no task; true still lets StartSearch list the recent symbols.
    if (text.IsEmpty())
        return true;
    CSymbolSearchTask task(GetEditCtrl()->GetSafeHwnd(), text);
    task.SetExchangeOrder(m_searchExchanges.empty() ? GetUserExchangeOrder() : m_searchExchanges);
    task.SetExchangeFilter(m_allowedExchanges);
    task.Queue();
    return true;
}

void CFAPSymbolComboBox::ShowSearchResults(const CSearchResultParam& result)
{
    FillSearchResults(result);
    if (m_waitsForRows && GetCount() > 0)
        OpenPopup(FALSE);
    if (IsDropped() && GetCount() == 0) {
        ClosePopup();
        // Set after ClosePopup, because OnSetPopup clears the flag when the list closes.
        m_waitsForRows = true; // for what the user types next
    }
}

void CFAPSymbolComboBox::FillSearchResults(const CSearchResultParam& result)
{
    auto hot = HasHotRow() ? GetText(GetCurSel()) : CString();
    FillRecentMatches(result.text);
    int added = 0;
    for (auto& symbol : result.symbols) {
        if (!IsAllowed(symbol, m_allowedExchanges))
            continue;
        if (added == 0 && GetCount() > 0)
            AddString(SeparatorRow);
        // With 51 allowed results, 50 become rows and the last one, met when added is 50, becomes
        // MoreRow instead.
        if (added++ == MostRows) {
            AddString(MoreRow);
            break;
        }
        AddString(symbol);
    }
    GetSymbolList().NoteRows();
    // The row is found again by its text, since its index may have changed. If it is gone, -1
    // leaves no row selected.
    if (!hot.IsEmpty())
        GetList()->SendMessage(LB_SETCURSEL, static_cast<WPARAM>(FindStringExact(-1, hot)));
}

// An open list keeps its rows until the next search, so that it doesn't flicker at every key.
void CFAPSymbolComboBox::OnEditChanged()
{
    if (IsDropped())
        CXTPControlComboBox::OnEditChanged();
    else
        CSymbolComboBox::OnEditChanged();
}

BOOL CFAPSymbolComboBox::OnSetPopup(BOOL open)
{
    BOOL isDone = CSymbolComboBox::OnSetPopup(open);
    m_waitsForRows = open && !isDone;
    return isDone;
}

void CFAPSymbolComboBox::OnExecute()
{
    m_waitsForRows = false;
    // The owner's handler may do away with the box, so call is tested before the box is used
    // again.
    CXTPControlCall call(this);
    if (auto* edit = GetSymbolEdit())
        edit->EndSearch();
    CSymbolComboBox::OnExecute();
    // The owner may have written the id that the text stands for.
    if (auto* edit = call ? GetSymbolEdit() : nullptr)
        edit->EndSearch();
}

void CFAPSymbolComboBox::OnSetFocus()
{
    CSymbolComboBox::OnSetFocus();
    int end = GetEditText().GetLength();
    GetEditCtrl()->SetSel(end, end);
}

void CFAPSymbolComboBox::OnKillFocus()
{
    m_waitsForRows = false;
    CSymbolComboBox::OnKillFocus();
}

void CQOSymbolEditComboBox::SetTextColor(COLORREF color)
{
    m_textColor = color;
    if (auto* edit = GetEditCtrl())
        edit->Invalidate();
}

void CQOSymbolEditComboBox::GetDefaultCharFormat(XTPEDITFORMAT* format) const
{
    format->text = m_textColor.value_or(format->text);
}

void CQOSymbolEditComboBox::DrawEditText(CDC* dc, CRect rect)
{
    CColorText color(dc, m_textColor.value_or(dc->GetTextColor()));
    CFAPSymbolComboBox::DrawEditText(dc, rect);
}

void CQOSymbolEditComboBox::OnExecute()
{
    // Noted before the call: if the handler takes the focus away, OnKillFocus finds the text
    // unchanged and doesn't execute it again.
    m_executedText = GetEditText();
    CFAPSymbolComboBox::OnExecute();
}

void CQOSymbolEditComboBox::OnSetFocus()
{
    m_executedText = GetEditText();
    CFAPSymbolComboBox::OnSetFocus();
    // The base class puts the caret at the end, so selecting everything has to come after it.
    GetEditCtrl()->SetSel(0, -1);
}

void CQOSymbolEditComboBox::OnKillFocus()
{
    CFAPSymbolComboBox::OnKillFocus();
    if (m_executesOnLeaving && GetEditText() != m_executedText)
        OnExecute();
}
