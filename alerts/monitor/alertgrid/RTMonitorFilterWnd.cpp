/*
 * A bar with two buttons for the kind of filter, an edit box and a button that empties it. Changes
 * of the text meet in OnEditChange, which either reports at once or leaves it to the timer; Report
 * then reads the controls and tells the sink. The kind is stored nowhere but in the check of the
 * symbol button. The colors come from the parent, without whose color set the bar can't be
 * created.
 */
#include "alerts/monitor/alertgrid/RTMonitorFilterWnd.h"

#include "libs/controls/ToolTip.h"
#include "platform/win/adapt.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT BarId = 338, SymbolButton = 1101, AlertButton = 1102, ClearButton = 26083, FilterEdit = 8470;
constexpr UINT FilterSymbolText = 64135, AlertText = 64136, SymbolTip = 64127, AlertTip = 64128;
constexpr UINT ClearPicture = 26082;
constexpr int PictureSize = 16, EditWidth = 108, Gap = 1;
constexpr int MostBytes = 50;
constexpr UINT_PTR ReportTimer = 1;
constexpr UINT ReportMs = 700;

// Colors of the two buttons, off and on; the first is also the border's
constexpr int ColorFace = 480, ColorFaceOn = 481, ColorText = 482, ColorTextOn = 483, ColorBand = 484;

}

BEGIN_MESSAGE_MAP(CRTMonitorFilterWnd, CWnd)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_TIMER()
ON_COMMAND_RANGE(SymbolButton, AlertButton, OnKindButton)
ON_COMMAND(ClearButton, OnClear)
ON_CONTROL(EN_CHANGE, FilterEdit, OnEditChange)
END_MESSAGE_MAP()

bool CRTMonitorFilterWnd::Create(CWnd& parent, IRTMonitorFilterEvent& sink, CQOToolTip& toolTip)
{
    if (!CWnd::Create(AfxRegisterWndClass(0), "", WS_CHILD | WS_CLIPCHILDREN, CRect(), &parent, BarId))
        return false;
    // OnCreate has already run inside CWnd::Create, with m_sink still null; this is why Report
    // tests it.
    m_sink = &sink;
    toolTip.AddWindowTool(&m_symbolButton, GetString(SymbolTip));
    toolTip.AddWindowTool(&m_alertButton, GetString(AlertTip));
    return true;
}

int CRTMonitorFilterWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr DWORD Child = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS;
    // Any failure ends in -1, which makes Windows destroy the half-built window and Create return
    // false.
    if (!GetColorSetOf(GetParent()) || CWnd::OnCreate(create) == -1
        || !m_symbolButton.Create(GetString(FilterSymbolText), Child | BS_CENTER, CRect(), this, SymbolButton)
        || !m_alertButton.Create(GetString(AlertText), Child | BS_CENTER, CRect(), this, AlertButton)
        || !m_clearButton.Create("", Child, CRect(), this, ClearButton)
        || !m_edit.Create(WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, CRect(), this, FilterEdit))
        return -1;
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    m_clearButton.InitBitmap(ClearPicture, { PictureSize, PictureSize }, 0);
    m_edit.LimitText(MostBytes);
    Select(FilterBySymbol);
    OnColorChanged();
    // The timer is never stopped. It ticks on without effect until m_isChangePending is set.
    SetTimer(ReportTimer, ReportMs);
    return 0;
}

// ---- Look

void CRTMonitorFilterWnd::OnColorChanged()
{
    auto* colors = GetColorSetOf(GetParent());
    if (!colors)
        return;
    for (auto* button : { &m_symbolButton, &m_alertButton }) {
        button->SetTowStateFaceColor(colors->GetColor(ColorFace), colors->GetColor(ColorFaceOn));
        button->SetTwoStateTextColor(colors->GetColor(ColorText), colors->GetColor(ColorTextOn));
        button->SetTowStateBorderColor(colors->GetColor(ColorFace), colors->GetColor(ColorFace));
    }
    m_clearButton.SetBackColor(colors->GetColor(ColorBand));
    Invalidate();
}

void CRTMonitorFilterWnd::SetFonts(CFont* font)
{
    m_symbolButton.SetFont(font);
    m_alertButton.SetFont(font);
}

int CRTMonitorFilterWnd::GetButtonWidth() const
{
    CClientDC dc(nullptr);
    CContextObjHandler<CFont> usesFont(&dc, m_symbolButton.GetFont());
    // Measured with the font of the buttons, so SetFonts changes this width and with it
    // GetMinWidth. The buttons get their new places only at the next OnSize.
    return static_cast<int>(dc.GetTextExtent("國國 ").cx) + 3;
}

int CRTMonitorFilterWnd::GetMinWidth() const
{
    return 2 * GetButtonWidth() + PictureSize + EditWidth + Gap;
}

void CRTMonitorFilterWnd::OnSize(UINT, int width, int height)
{
    // Too small a bar hides the kind buttons and the edit box but leaves their text and checks
    // alone, so the filter stays in force.
    auto hasRoom = width >= GetMinWidth() && height > 6;
    auto place = [height](CWnd& window, int left, int right, int top, int below) {
        window.MoveWindow(left, top, right - left, std::max(height - top - below, 0));
    };
    for (auto* window :
        { static_cast<CWnd*>(&m_symbolButton), static_cast<CWnd*>(&m_alertButton), static_cast<CWnd*>(&m_edit) })
        window->ShowWindow(hasRoom ? SW_SHOW : SW_HIDE);
    // Laid out from the right edge. At a width of 300 the clear button takes 284 to 300, the edit
    // box 176 to 284, and the alert button ends at 175, one pixel of gap before the box.
    auto editLeft = width - PictureSize - EditWidth, button = GetButtonWidth();
    place(m_clearButton, width - PictureSize, width, 3, 3);
    place(m_edit, editLeft, width - PictureSize, 3, 3);
    if (hasRoom) {
        // The old font has to be let go first, because a CFont can hold only one handle. The
        // height follows the edit box, which loses 3 pixels above and 3 below: a bar 20 high gives
        // a font of 14, and from 22 on it stays at 16.
        m_editFont.DeleteObject();
        m_editFont.CreateFont(
            std::min(PictureSize, height - 6), 0, 0, 0, FW_NORMAL, FALSE, FALSE, 0, 0, 0, 0, 0, 0, "");
        m_edit.SetFont(&m_editFont);
    }
    place(m_alertButton, editLeft - Gap - button, editLeft - Gap, 2, 1);
    place(m_symbolButton, editLeft - Gap - 2 * button, editLeft - Gap - button, 2, 1);
    Invalidate();
}

void CRTMonitorFilterWnd::OnPaint()
{
    CPaintDC dc(this);
    auto* colors = GetColorSetOf(GetParent());
    if (!colors)
        return;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    client.DeflateRect(0, 2);
    dc.FillSolidRect(client, colors->GetColor(ColorBand));
    if (!m_edit.IsWindowVisible())
        return;
    // One pixel left of the edit box, so that the frame is drawn beside it and not under it: at a
    // width of 300 it starts at 175, the box at 176.
    client.left = client.right - PictureSize - EditWidth - Gap; // the box stands out from a ground of its own color
    dc.Draw3dRect(client, colors->GetColor(ColorFaceOn), colors->GetColor(ColorFaceOn));
}

// ---- What is filtered

void CRTMonitorFilterWnd::Select(int kind)
{
    m_symbolButton.SetCheck(kind == FilterBySymbol);
    m_alertButton.SetCheck(kind == FilterByAlertName);
}

void CRTMonitorFilterWnd::SetFilter(int kind, const CString& text)
{
    if (kind == FilterBySymbol || kind == FilterByAlertName)
        Select(kind);
    // Must be set before the text, since the edit box sends EN_CHANGE from within SetWindowText
    // and OnEditChange looks at the flag there. Report clears it, so later typing waits again.
    m_reportsAtOnce = true;
    m_edit.SetWindowText(text);
}

void CRTMonitorFilterWnd::Report()
{
    // Cleared before the sink is called, so that a SetFilter made from within that call keeps the
    // flags it sets.
    m_isChangePending = m_reportsAtOnce = false;
    CString text;
    m_edit.GetWindowText(text);
    if (m_sink)
        m_sink->OnFilterChanged(m_symbolButton.GetCheck() ? FilterBySymbol : FilterByAlertName, text);
}

void CRTMonitorFilterWnd::OnEditChange()
{
    auto isEmpty = m_edit.GetWindowTextLength() == 0;
    m_clearButton.SetCheck(!isEmpty);
    // An emptied box doesn't wait: the full list comes back at once.
    if (m_reportsAtOnce || isEmpty)
        return Report();
    m_isChangePending = true;
    // Setting a timer with the same id starts it anew. Keys at 0 and 300 ms give a single report,
    // about 1000 ms after the first.
    SetTimer(ReportTimer, ReportMs); // counts from the last key
}

void CRTMonitorFilterWnd::OnTimer(UINT_PTR id)
{
    if (id == ReportTimer && m_isChangePending)
        Report();
}

void CRTMonitorFilterWnd::OnKindButton(UINT id)
{
    Select(id == SymbolButton ? FilterBySymbol : FilterByAlertName);
    // Without a text both kinds let everything through, so there is nothing to tell.
    if (m_edit.GetWindowTextLength() > 0)
        Report();
}

void CRTMonitorFilterWnd::OnClear()
{
    // No report is needed here: the change of text reaches OnEditChange, which reports an empty
    // box at once.
    if (m_edit.GetWindowTextLength() > 0)
        m_edit.SetWindowText("");
}

// The page around it would hand what is typed to the frame's symbol box.
BOOL CRTMonitorFilterWnd::PreTranslateMessage(MSG* message)
{
    bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
    if (message->hwnd != m_edit.GetSafeHwnd() || !isKey)
        return CWnd::PreTranslateMessage(message);
    ::TranslateMessage(message);
    ::DispatchMessage(message);
    // Says that the message is dealt with. It ends the walk through the parent windows and keeps
    // the message loop from dispatching the key a second time.
    return TRUE;
}
