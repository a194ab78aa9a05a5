/*
 * Puts a row of trade buttons into the status bar of a main frame. The control ID of a button is
 * the ID of a frame command: OnCommand posts it to the frame, and at idle time UpdateButtons asks
 * the frame through ButtonState whether the button is enabled and checked. CreateTradeSection
 * comes first; it adds the buttons, sums their widths and reserves an indicator of that width.
 */
#include "trade/frame/TradeStatusPane.h"

#include "libs/text/Texts.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "trade/frame/GroupBarThemes.h"
#include "trade/frame/TradeCommands.h"

IMPLEMENT_DYNAMIC(CQOTradePane, CXTPStatusBarPaneWnd)

BEGIN_MESSAGE_MAP(CQOTradePane, CXTPStatusBarPaneWnd)
ON_WM_SIZE()
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
END_MESSAGE_MAP()

namespace {

constexpr UINT SectionPane = 5068, LoginPane = 5075;
constexpr UINT ReportBarText = 57880;

class CStatusButton : public CXTButton {
public:
    void DrawItem(DRAWITEMSTRUCT* draw) override
    {
        auto* dc = CDC::FromHandle(draw->hDC);
        auto* look = XTPPaintManager();
        CRect face = draw->rcItem;
        look->FillStatusBar(dc, face);
        // ODS_SELECTED is the press of the moment, GetChecked() the state that the frame has set
        // through ButtonState.
        DrawFlatButton(*dc, face, draw->itemState & ODS_SELECTED, GetChecked());
        CString caption;
        GetWindowText(caption);
        CContextObjHandler font(dc, GetFont());
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(look->GetColor(IsWindowEnabled() ? xtpColorBarText : xtpColorDimText));
        dc->DrawText(caption, &face, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
};

// Lets the update handlers of the frame work on a button. Both overrides compare before they
// change the button, because they run again at each idle update and would otherwise set the same
// state over and over.
class ButtonState : public CCmdUI {
public:
    explicit ButtonState(CXTButton& button)
        : m_button(button)
    {
        m_nID = static_cast<UINT>(button.GetDlgCtrlID());
    }

    void Enable(BOOL on) override
    {
        // Tells CCmdUI::DoUpdate that the state is decided; otherwise it would set it by whether
        // the command has a handler.
        m_bEnableChanged = TRUE;
        if (!m_button.IsWindowEnabled() != !on)
            m_button.EnableWindow(on);
        if (!on) // before a login nobody says whether its window is shown
            SetCheck(FALSE);
    }
    void SetCheck(int check) override
    {
        // Compared as truth values, so a check of 2 is the same as one of 1.
        if (!m_button.GetChecked() != !check)
            m_button.SetChecked(check);
    }

private:
    CXTButton& m_button;
};

}

bool CQOTradePane::CreateTradeSection(CXTPStatusBar& bar, bool hasChooser)
{
    if (!Create(AfxRegisterWndClass(0), "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), &bar, SectionPane))
        return false;
    // The widths come from the samples, not from the captions: the chooser starts without a
    // caption and gets the name of a service later.
    AddButton(trade_command::TradeBook, GetString(trade_command::TradeBook), "國國國 ");
    if (hasChooser)
        AddButton(trade_command::ChooseBroker, {}, "國國國國國 ▼國");
    AddButton(trade_command::OrderBar, GetString(texts::OrderBar), "國國國國 ");
    AddButton(trade_command::ReportBar, GetString(ReportBarText), "國國國國 ");
    AddButton(trade_command::TradeMessages, GetString(trade_command::TradeMessages), "國國國國國");
    int width = 0;
    for (auto& button : m_buttons)
        width += button.width;
    // Inserted at the index of the login pane. Without border and margins the summed width is just
    // what the row of buttons takes.
    auto* pane = bar.AddIndicator(SectionPane, bar.CommandToIndex(LoginPane));
    pane->SetText("");
    pane->SetStyle(SBPS_NOBORDERS);
    pane->SetMargins({});
    pane->SetWidth(width);
    return bar.AddControl(this, SectionPane);
}

void CQOTradePane::AddButton(UINT command, const CString& caption, const char* widthSample)
{
    auto* font = XTPPaintManager()->GetRegularFont();
    CClientDC dc(this);
    // The sample is measured in the font that the button gets below, or the width would not fit
    // the caption.
    CContextObjHandler selected(&dc, font);
    auto& button = *m_buttons.emplace_back(std::make_unique<CStatusButton>(), dc.GetTextExtent(widthSample).cx).window;
    button.Create(caption, WS_CHILD | WS_VISIBLE, CRect(), this, command);
    button.SetXButtonStyle(button.GetXButtonStyle() | xtpButtonKeepsPushed);
    button.SetFont(font);
}

void CQOTradePane::OnSize(UINT, int, int height)
{
    // The widths are fixed and the height follows the bar. A size message that comes before the
    // buttons exist finds an empty list.
    int x = 0;
    for (auto& button : m_buttons) {
        button.window->MoveWindow(x, 0, button.width, height);
        x += button.width;
    }
}

// The second press of a double click would close what the first has opened, or raise the frame over it.
int CQOTradePane::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    return message == WM_LBUTTONDBLCLK ? MA_NOACTIVATEANDEAT
                                       : CXTPStatusBarPaneWnd::OnMouseActivate(topLevel, hitTest, message);
}

void CQOTradePane::UpdateChooserCaption(const CString& service)
{
    // The section may have no window yet, or may have been made without a chooser; then there is
    // nothing to name.
    if (auto* chooser = m_hWnd ? GetDlgItem(trade_command::ChooseBroker) : nullptr)
        chooser->SetWindowText(" " + service + " ▼ ");
}

CPoint CQOTradePane::GetChooserCorner() const
{
    auto* chooser = GetDlgItem(trade_command::ChooseBroker);
    // Without a chooser the corner of the whole section serves instead.
    return CXTPWindowRect(chooser ? chooser : this).TopLeft();
}

void CQOTradePane::UpdateButtons()
{
    for (auto& button : m_buttons) {
        // The parent is the status bar and its parent the frame. TRUE disables a button whose
        // command has no handler there.
        if (button.window->m_hWnd)
            ButtonState(*button.window).DoUpdate(GetParent()->GetParent(), TRUE);
    }
}

LRESULT CQOTradePane::OnIdleUpdate(WPARAM, LPARAM)
{
    UpdateButtons();
    return 0;
}

BOOL CQOTradePane::OnCommand(WPARAM wParam, LPARAM)
{
    if (HIWORD(wParam) != BN_CLICKED)
        return FALSE;
    auto* frame = GetParent()->GetParent();
    frame->SetFocus(); // or the next space would press the button again
    // Posted, so the click is finished before the command runs.
    return frame->PostMessage(WM_COMMAND, LOWORD(wParam));
}
