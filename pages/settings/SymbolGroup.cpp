#include "pages/settings/SymbolGroup.h"

#include "libs/text/Texts.h"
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
    Bind(exchange);
    if (exchange->m_bSaveAndValidate)
        TakeTypedText();
}

void CSymbolField::Bind(CDataExchange* exchange)
{
    if (m_search.GetSafeHwnd())
        return;
    DDX_Control(exchange, m_ids.search, m_search);
    SetButtonImage(m_search, SettingsImage::Search, xtpButtonThemed);
    if (m_tip.GetSafeHwnd() || m_tip.Create(&m_dialog, 0))
        m_tip.AddWindowTool(&m_search, GetString(texts::SearchSymbol));
}

void CSymbolField::SetSymbol(const CString& symbol)
{
    m_shownText = m_symbol = symbol;
    GetSymbolDisplayName(m_symbol, m_shownText);
    m_dialog.SetDlgItemText(m_ids.edit, m_shownText);
}

CString CSymbolField::GetTypedText() const
{
    CString text;
    m_dialog.GetDlgItemText(m_ids.edit, text);
    return text.Trim();
}

void CSymbolField::OnControl(int id, int notification)
{
    if (m_isSearching)
        return;
    if (id == m_ids.search && notification == BN_CLICKED) {
        auto text = GetTypedText();
        Search(text.CompareNoCase(m_shownText) == 0 ? CString() : text);
    } else if (id == m_ids.edit && notification == EN_KILLFOCUS)
        m_dialog.PostMessage(WM_COMMAND, MAKEWPARAM(id, EditWasLeft));
    else if (id == m_ids.edit && notification == EditWasLeft && IsFocusOnOtherField())
        TakeTypedText();
}

bool CSymbolField::TakesKey(const MSG& message)
{
    if (message.message == WM_SYSKEYDOWN && message.wParam == 'X' && m_search.IsWindowEnabled()
        && m_search.IsWindowVisible())
        OnControl(m_ids.search, BN_CLICKED);
    else if (message.message == WM_KEYDOWN && message.wParam == VK_RETURN
        && message.hwnd == m_dialog.GetDlgItem(m_ids.edit)->GetSafeHwnd())
        TakeTypedText();
    else
        return false;
    return true;
}

bool CSymbolField::IsFocusOnOtherField() const
{
    auto* focus = CWnd::GetFocus();
    auto* window = m_dialog.GetStyle() & WS_CHILD ? m_dialog.GetParent() : &m_dialog;
    bool willSearch = focus == &m_search && GetKeyState(VK_LBUTTON) < 0; // a click looks the text up itself
    return !willSearch && window->IsChild(focus) && focus->GetDlgCtrlID() != IDCANCEL;
}

bool CSymbolField::TakeTypedText()
{
    auto text = GetTypedText();
    if (text.IsEmpty())
        SetSymbol({});
    return text.CompareNoCase(m_shownText) == 0 || Search(text);
}

void CSymbolField::Require(CDataExchange* exchange)
{
    if (TakeTypedText() && (!m_symbol.IsEmpty() || Search({})))
        return;
    exchange->PrepareEditCtrl(m_ids.edit);
    exchange->Fail();
}

bool CSymbolField::Search(const CString& text)
{
    if (std::exchange(m_isSearching, true))
        return false;
    auto symbol = m_symbol;
    bool isFound = OpenSymbolSearch(&m_dialog, text, symbol);
    m_isSearching = false;
    if (m_dialog.GetSafeHwnd())
        SetSymbol(symbol);
    return isFound;
}
