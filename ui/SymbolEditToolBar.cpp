#include "ui/SymbolEditToolBar.h"

#include "libs/controls/DrawFunc.h"
#include "libs/program/SingleDBChecker.h"
#include "platform/gdi/guards.h"
#include "shell/IMainFrame.h"
#include "ui/SymbolSearchBox.h"
#include "util/SymbolSearch.h"

IMPLEMENT_DYNCREATE(CQOSymbolEditToolBar, CXTPToolBar)

BEGIN_MESSAGE_MAP(CQOSymbolEditToolBar, CXTPToolBar)
ON_WM_TIMER()
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR ShowTimer = 1;
constexpr UINT ShowDelayMs = 2000;
constexpr int DropDownRows = 20;
constexpr int FieldMargins = 6;
constexpr char WidestRow[] = "XXXXXXXXXXX.XX 國國國國國國國國國國";

}

CToolBarPaintManager::CToolBarPaintManager()
    : m_crBarBack(GetSysColor(COLOR_WINDOW))
    , m_crBarText(GetSysColor(COLOR_WINDOWTEXT))
{
}

CSize CToolBarPaintManager::DrawControlComboBox(CDC* dc, CXTPControlComboBox* combo, BOOL draw)
{
    CContextObjHandler font(dc, GetRegularFont());
    CSize size(combo->GetWidth(), dc->GetTextExtent(" ").cy + FieldMargins);
    if (!draw)
        return size;
    CRect field = combo->GetFieldRect();
    CRect thumb(field.right - combo->GetThumbWidth(), field.top, field.right, field.bottom);
    dc->FillSolidRect(field, m_crBarBack);
    if (combo->GetSelected() || combo->IsFocused() || combo->IsDropped()) {
        CDrawFunc::DrawChartBorder(dc, field, m_crBarText);
        CDrawFunc::DrawChartBorder(dc, thumb, m_crBarText);
    }
    DrawDropDownGlyph(dc, thumb, m_crBarText);
    return size;
}

void CToolBarPaintManager::FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar)
{
    CRect client;
    bar->GetClientRect(client);
    dc->FillSolidRect(client, m_crBarBack);
}

// The list of suggestions keeps the look of all lists: its texts are not in the bar's colors.
void CToolBarPaintManager::DrawRectangle(CDC* dc, CRect rect, int selected, int pressed, BOOL isEnabled, int checked,
    BOOL isPoppedUp, XTPBarType type, XTPBarPosition position)
{
    if (type == xtpBarTypePopup || position == xtpBarPopup)
        return CXTPPaintManager::DrawRectangle(
            dc, rect, selected, pressed, isEnabled, checked, isPoppedUp, type, position);
    if (!selected && !pressed && !checked && !isPoppedUp)
        return;
    dc->FillSolidRect(rect, isPoppedUp ? m_crBarText : m_crBarBack);
    if (selected || pressed)
        CDrawFunc::DrawChartBorder(dc, rect, m_crBarText);
}

bool CQOSymbolEditToolBar::CreateSymbolBar(CWnd* parent, UINT id, int width)
{
    if (!CreateToolBar(WS_CHILD | WS_VISIBLE | WS_TABSTOP, parent, id))
        return false;
    SetPaintManager(new CToolBarPaintManager);
    SetContextMenuPresent(FALSE);
    CreateSymbolCombo(width);
    return m_pSymbolCombo != nullptr;
}

void CQOSymbolEditToolBar::CreateSymbolCombo(int width)
{
    GetControls()->RemoveAll();
    m_pSymbolCombo = static_cast<CQOSymbolEditComboBox*>(GetControls()->Add(new CQOSymbolEditComboBox, SymbolComboId));
    if (!m_pSymbolCombo)
        return;
    m_pSymbolCombo->SetDropDownListStyle(TRUE);
    m_pSymbolCombo->SetDropDownItemCount(DropDownRows);
    m_pSymbolCombo->SetDropDownWidth(MeasureText(WidestRow));
    m_pSymbolCombo->SetWidth(width);
    m_pSymbolCombo->CreateEdit();
}

bool CQOSymbolEditToolBar::IsComboWindow(const CWnd* window) const
{
    return window && m_pSymbolCombo && (window == m_pSymbolCombo->GetEditCtrl() || window == m_pSymbolCombo->GetList());
}

CString CQOSymbolEditToolBar::GetSymbolText() const
{
    return m_pSymbolCombo ? m_pSymbolCombo->GetEditText() : CString();
}

void CQOSymbolEditToolBar::SetSymbolText(const CString& text)
{
    if (m_pSymbolCombo)
        m_pSymbolCombo->SetEditText(text);
}

bool CQOSymbolEditToolBar::ResolveSymbol(CString& symbol)
{
    auto* frame = GetMainFrameOf(this);
    if (!frame || !m_pSymbolCombo)
        return false;
    if (!m_pSymbolCombo->TakeWantsSearch())
        return frame->ParseSymbolInput(GetSymbolText(), symbol);
    CSingleDBChecker checker;
    CString shown;
    return checker.Check(this) && PickSymbolIntoEdit(nullptr, frame->GetWnd(), GetSymbolText(), symbol, shown);
}

void CQOSymbolEditToolBar::SetBackColor(COLORREF color)
{
    if (auto* look = GetFlatLook())
        look->m_crBarBack = color;
    DelayRedraw();
}

void CQOSymbolEditToolBar::SetTextColor(COLORREF color)
{
    if (auto* look = GetFlatLook())
        look->m_crBarText = color;
    if (m_pSymbolCombo)
        m_pSymbolCombo->SetTextColor(color);
}

CFont* CQOSymbolEditToolBar::SetBarFont(CFont* font)
{
    LOGFONT description;
    if (!font || !GetFlatLook() || !font->GetLogFont(&description))
        return nullptr;
    GetFlatLook()->SetFont(description);
    if (m_pSymbolCombo) {
        m_pSymbolCombo->SetDropDownWidth(MeasureText(WidestRow));
        if (auto* edit = m_pSymbolCombo->GetEditCtrl())
            edit->SetFont(GetFlatLook()->GetRegularFont());
    }
    DelayLayout();
    return font;
}

void CQOSymbolEditToolBar::ApplyToCombo(int width)
{
    if (m_pSymbolCombo)
        m_pSymbolCombo->SetWidth(width);
}

int CQOSymbolEditToolBar::MeasureText(const CString& text)
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetPaintManager()->GetRegularFont());
    return dc.GetTextExtent(text).cx;
}

int CQOSymbolEditToolBar::MeasureComboWidth(const CString& text)
{
    return m_pSymbolCombo ? MeasureText(text) + m_pSymbolCombo->GetThumbWidth() + FieldMargins : 0;
}

void CQOSymbolEditToolBar::ShowBar(bool isDelayed, bool takesFocus)
{
    if (isDelayed) {
        if (!std::exchange(m_bShowPending, true))
            SetTimer(ShowTimer, ShowDelayMs);
        return;
    }
    SetVisible(TRUE);
    if (auto* edit = takesFocus && m_pSymbolCombo ? m_pSymbolCombo->GetEditCtrl() : nullptr) {
        edit->SetFocus();
        edit->SetSel(0, -1);
    }
}

void CQOSymbolEditToolBar::HideBar(bool cancelsPending)
{
    if (cancelsPending && std::exchange(m_bShowPending, false))
        KillTimer(ShowTimer);
    SetVisible(FALSE);
}

int CQOSymbolEditToolBar::ProcessSpecialKey(XTPSpecialKey key)
{
    bool isFocused = m_pSymbolCombo && m_pSymbolCombo->IsFocused();
    return isFocused ? xtpKeyIgnored : CXTPToolBar::ProcessSpecialKey(key);
}

// The page around it would hand what is typed to the frame's symbol box.
BOOL CQOSymbolEditToolBar::PreTranslateMessage(MSG* message)
{
    if (message->message != WM_CHAR || !IsComboWindow(FromHandle(message->hwnd)))
        return CXTPToolBar::PreTranslateMessage(message);
    ::DispatchMessage(message);
    return TRUE;
}

void CQOSymbolEditToolBar::OnTimer(UINT_PTR id)
{
    if (id != ShowTimer)
        return CXTPToolBar::OnTimer(id);
    KillTimer(ShowTimer);
    if (auto* owner = GetOwnerSite())
        owner->SendMessage(WM_SYMBOLBAR_DUE);
}
