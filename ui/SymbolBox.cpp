#include "ui/SymbolBox.h"

#include "platform/toolkit/bars/ToolBar.h"
#include "shell/IMainFrame.h"
#include "ui/SymbolSearch.h"
#include "util/Services.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CSymbolComboBox, CXTPControlComboBox)
IMPLEMENT_DYNCREATE(CSymbolEditBox, CXTPControlEdit)

namespace {

constexpr UINT CommandWindowBar = 7000;

// Keys that mean something to the panes and nothing to a field.
bool IsKeyOfPanes(UINT key)
{
    return key == VK_INSERT || (key >= VK_F7 && key <= VK_F9);
}

// That bar comes for one entry.
void HideCommandWindow(CXTPControl& control)
{
    auto* bar = DYNAMIC_DOWNCAST(CXTPToolBar, control.GetParent());
    if (bar && bar->GetBarID() == CommandWindowBar)
        bar->SetVisible(FALSE);
}

}

CSymbolComboBox::CSymbolComboBox()
{
    SetList(new CSymbolComboBoxList);
}

void CSymbolComboBox::FillRecentMatches(const CString& text)
{
    GetSymbolList().SetHighlight(text);
    ResetContent();
    for (auto& symbol : m_offersRecent ? FindRecentSymbols(text, m_allowedExchanges) : std::vector<CString>())
        AddString(symbol);
    GetSymbolList().NoteRows();
}

void CSymbolComboBox::ChooseRow(int index)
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

void CSymbolComboBox::OnEditChanged()
{
    CXTPControlComboBox::OnEditChanged();
    auto text = GetEditText().Trim();
    auto* parameters = Services().GetSysParam();
    if (IsDropped())
        FillRecentMatches(text);
    else if (parameters && parameters->RemRecentSymbol && !text.IsEmpty())
        OnClick();
}

void CSymbolComboBox::OnClick(BOOL isKeyboard, CPoint point)
{
    auto* edit = GetEditCtrl();
    if (edit && !edit->IsComposing() && !isKeyboard && !IsDropped())
        OfferMatches(GetEditText().Trim());
    CXTPControlComboBox::OnClick(isKeyboard, point);
}

int CSymbolComboBox::OnHookKeyDown(UINT key, LPARAM lParam)
{
    if (!IsFocused() || GetEditCtrl()->IsComposing())
        return CXTPControlComboBox::OnHookKeyDown(key, lParam);
    if (key == VK_UP || key == VK_DOWN) {
        OnClick();
        return xtpKeyTaken;
    }
    auto* frame = GetMainFrameOf(GetParent()->GetOwnerSite());
    bool isDeleteOfPane = key == VK_DELETE && frame && frame->DoesActivePaneTakeDelete();
    if (!IsKeyOfPanes(key) && !isDeleteOfPane)
        return CXTPControlComboBox::OnHookKeyDown(key, lParam);
    HWND site = GetParent()->GetOwnerSite()->GetSafeHwnd();
    CXTPControlCall call(this);
    ClosePopup();
    LeaveField();
    ::PostMessage(isDeleteOfPane ? ::GetFocus() : site, WM_KEYDOWN, key, lParam); // the site has the accelerators
    return xtpKeyTaken;
}

void CSymbolComboBox::OnKillFocus()
{
    CXTPControlComboBox::OnKillFocus();
    HideCommandWindow(*this);
}

int CSymbolEditBox::OnHookKeyDown(UINT key, LPARAM lParam)
{
    if (!IsFocused() || GetEditCtrl()->IsComposing() || !IsKeyOfPanes(key))
        return CXTPControlEdit::OnHookKeyDown(key, lParam);
    ::SetFocus(HandleOf(GetParent()->GetOwnerSite()));
    return xtpKeyForWindow;
}

void CSymbolEditBox::OnKillFocus()
{
    CXTPControlEdit::OnKillFocus();
    HideCommandWindow(*this);
}
