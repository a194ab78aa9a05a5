#include "pages/settings/SymbolGroup.h"

#include "pages/settings/ControlGroups.h"
#include "platform/ctl/edit.h"
#include "util/SymbolSearch.h"
#include "util/Values.h"

namespace {

// Posted, so that no dialog opens while the focus is on its way.
constexpr int EditWasLeft = 0x7f00;

}

void CSymbolGroup::Exchange(CDataExchange* exchange)
{
    if (!m_search.GetSafeHwnd()) {
        DDX_Control(exchange, m_ids.search, m_search);
        SetButtonImage(m_search, SettingsImage::Search, xtpButtonThemed);
    }
    if (exchange->m_bSaveAndValidate)
        TakeTypedText();
}

void CSymbolGroup::SetSymbol(const CString& symbol)
{
    m_shownText = m_symbol = symbol;
    GetSymbolDisplayName(m_symbol, m_shownText);
    m_page.SetDlgItemText(m_ids.edit, m_shownText);
}

CString CSymbolGroup::GetTypedText() const
{
    CString text;
    m_page.GetDlgItemText(m_ids.edit, text);
    return text.Trim();
}

void CSymbolGroup::OnControl(int id, int notification)
{
    if (m_isSearching)
        return;
    auto* focus = CWnd::GetFocus();
    if (id == m_ids.search && notification == BN_CLICKED) {
        auto text = GetTypedText();
        Search(text.CompareNoCase(m_shownText) == 0 ? CString() : text);
    } else if (id == m_ids.edit && notification == EN_KILLFOCUS)
        m_page.PostMessage(WM_COMMAND, MAKEWPARAM(id, EditWasLeft));
    else if (id == m_ids.edit && notification == EditWasLeft && focus != &m_search
        && m_page.GetParentSheet()->IsChild(focus) && focus->GetDlgCtrlID() != IDCANCEL)
        TakeTypedText();
}

bool CSymbolGroup::TakesKey(const MSG& message)
{
    if (message.message == WM_SYSKEYDOWN && message.wParam == 'X' && m_search.IsWindowEnabled())
        OnControl(m_ids.search, BN_CLICKED);
    else if (message.message == WM_KEYDOWN && message.wParam == VK_RETURN
        && message.hwnd == m_page.GetDlgItem(m_ids.edit)->GetSafeHwnd())
        TakeTypedText();
    else
        return false;
    return true;
}

void CSymbolGroup::TakeTypedText()
{
    auto text = GetTypedText();
    if (text.IsEmpty())
        SetSymbol({});
    else if (text.CompareNoCase(m_shownText) != 0)
        Search(text);
}

// When nothing is chosen the old symbol shows again.
void CSymbolGroup::Search(const CString& text)
{
    if (std::exchange(m_isSearching, true))
        return;
    auto symbol = m_symbol;
    OpenSymbolSearch(&m_page, text, symbol);
    m_isSearching = false;
    if (m_page.IsInitialized())
        SetSymbol(symbol);
}
