/*
 * Adds or changes a chart comment in a modal dialog, with a preview on the chart. Both entry
 * points work on a copy of the record: the dialog writes each change into the copy and calls back,
 * and the callback puts the formatted copy into the pane's tool list and repaints. When the dialog
 * closes, the tool data is loaded again in place of the preview, and an accepted copy then
 * replaces its record or is added.
 */
#include "charts/tools/CommentToolDlg.h"

#include "charts/tools/FigurePainter.h"
#include "charts/tools/ToolRecords.h"
#include "libs/program/Common.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/ToolPaneBase.h"

namespace {

constexpr UINT DialogId = 25004, StyleBarId = 25005, AlignmentBarId = 25009;
constexpr UINT CmdBold = 25006, CmdUnderline = 25008, CmdAlignLeft = 25010, CmdAlignRight = 25012;
constexpr UINT TextId = 25016, SizeListId = 1275, ColorButtonId = 5824;
constexpr UINT PlaceholderText = 60325, EmptyCommentText = 35088;
constexpr int Sizes[] = { 10, 11, 12, 13, 14, 15, 16, 18, 20, 22, 24, 26, 28, 30, 32 };

// An index behind the last adds the comment.
void RunEditor(CToolPaneBase& host, ToolData comment, int index)
{
    auto* pane = host.GetPaneData();
    if (!pane)
        return;
    host.SetToolMode(false);
    ReleaseCapture();
    // The dialog runs its own message loop, in which the host can be destroyed; the callback and
    // the code after the dialog ask this guard before they touch the host or the pane.
    WindowGuard alive(&host);
    auto symbol = pane->GetToolSymbol();
    CCommentToolDlg dialog(&host, comment, [&] {
        if (!alive || pane->GetToolSymbol() != symbol)
            return;
        auto& records = pane->GetToolList();
        // A new comment has the index behind the last: with 4 records it is 4, the list grows to
        // 5, and later changes overwrite that slot. The maximum keeps the records behind an edited
        // one.
        records.resize(std::max(records.size(), static_cast<size_t>(index) + 1));
        records[index] = FormatToolRecord(comment);
        host.Invalidate(FALSE);
    });
    bool isAccepted = RunToolDialog(host, dialog);
    if (!alive)
        return;
    // Meanwhile an alert or another window may have brought up another symbol.
    auto shownSymbol = pane->GetToolSymbol();
    pane->LoadToolData(symbol);
    // An index within the reloaded list is an edit; a new comment lies behind its end and is
    // added.
    if (isAccepted && index < pane->GetToolCount())
        ReplaceRecord(host, index, comment);
    else if (isAccepted)
        CommitRecord(host, comment);
    pane->LoadToolData(shownSymbol);
    host.Invalidate(FALSE);
}

}

void AddComment(CToolPaneBase& host, const ToolData& comment)
{
    RunEditor(host, comment, static_cast<int>(host.GetTools().size()));
}

void EditComment(CToolPaneBase& host, int index)
{
    RunEditor(host, host.GetTools()[index], index);
}

BEGIN_MESSAGE_MAP(CCommentToolDlg, CDialog)
ON_COMMAND_RANGE(CmdBold, CmdUnderline, OnStyle)
ON_COMMAND_RANGE(CmdAlignLeft, CmdAlignRight, OnAlignment)
ON_UPDATE_COMMAND_UI_RANGE(CmdBold, CmdUnderline, OnUpdateStyle)
ON_UPDATE_COMMAND_UI_RANGE(CmdAlignLeft, CmdAlignRight, OnUpdateAlignment)
ON_CONTROL(CBN_SELCHANGE, SizeListId, OnSizeChosen)
ON_CONTROL(XTN_COLORCHOSEN, ColorButtonId, OnColorChosen)
ON_CONTROL(EN_CHANGE, TextId, OnTextChanged)
ON_MESSAGE(WM_KICKIDLE, OnKickIdle)
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

CCommentToolDlg::CCommentToolDlg(CWnd* parent, ToolData& comment, std::function<void()> onChanged)
    : CDialog(DialogId, parent)
    , m_comment(comment)
    , m_onChanged(std::move(onChanged))
{
    // A negative value such as -1 has its high bits set and would show the style buttons as
    // pressed.
    m_comment.TextFlags = std::max(m_comment.TextFlags, 0);
    m_comment.TextAlign = std::max<int>(m_comment.TextAlign, TextLeft);
}

void CCommentToolDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, TextId, m_text);
    DDX_Control(exchange, SizeListId, m_size);
}

BOOL CCommentToolDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (int size : Sizes)
        m_size.AddString(FormatText("%d", size).c_str());
    // A size that is not in the list gives -1 here, which leaves the list without a selection and
    // the comment's size as it is.
    m_size.SetCurSel(m_size.FindStringExact(-1, FormatText("%d", m_comment.FontSize).c_str()));
    CreateStyleButtons();
    m_text.SetCueBanner(GetString(PlaceholderText));
    auto text = m_comment.Text;
    // The edit control breaks lines at CR LF, the record at LF; OnTextChanged takes the CR out
    // again.
    text.Replace("\n", "\r\n");
    m_text.SetWindowText(text);
    m_text.SetLimitText(ToolData::LongestText);
    RefreshEditor();
    m_text.SetFocus();
    m_text.SetSel(text.GetLength(), -1);
    return FALSE;
}

void CCommentToolDlg::CreateStyleButtons()
{
    CRect row;
    m_size.GetWindowRect(row);
    ScreenToClient(row);
    auto place = [&](int from, int to) { return CRect(row.right + from, row.top, row.right + to, row.bottom); };
    auto create = [&](CXTPToolBar& bar, UINT id, CRect rect) {
        if (!bar.CreateToolBar(WS_CHILD | WS_VISIBLE, this, id) || !bar.LoadToolBar(id))
            return;
        // Grows the rectangle up and down alike to the bar's own height: 26 in a row of 21 gives
        // (26 - 21 + 1) / 2 = 3 pixels on each side.
        rect.InflateRect(0, (bar.CalcSize(rect.Width(), FALSE).cy - rect.Height() + 1) / 2);
        bar.MoveWindow(rect);
    };
    create(m_styles, StyleBarId, place(5, 98));
    create(m_alignments, AlignmentBarId, place(103, 201));
    m_color.Create("", WS_CHILD | WS_VISIBLE | WS_TABSTOP, place(201, 251), this, ColorButtonId);
    m_color.Init(m_comment.TextColor, ToolData().TextColor);
}

void CCommentToolDlg::RefreshEditor()
{
    auto font = std::make_unique<CFont>();
    font->CreateFontIndirect(GetCommentFont(CClientDC(this), m_comment));
    m_text.SetFont(font.get());
    // The control does not own its font, so the old one is freed here, after the new one is set.
    m_font = std::move(font);
    m_text.Invalidate();
    m_onChanged();
}

LRESULT CCommentToolDlg::OnKickIdle(WPARAM, LPARAM)
{
    // The modal loop sends this message when idle; passing it on makes the toolbars ask the update
    // handlers for their check marks.
    SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE);
    return 0;
}

// Enter is OK, so a new line takes Ctrl+Enter.
BOOL CCommentToolDlg::PreTranslateMessage(MSG* message)
{
    if (message->message != WM_KEYDOWN || message->wParam != VK_RETURN || message->hwnd != m_text.GetSafeHwnd())
        return CDialog::PreTranslateMessage(message);
    if (GetKeyState(VK_CONTROL) < 0)
        m_text.ReplaceSel("\r\n", TRUE);
    else
        OnOK();
    return TRUE;
}

void CCommentToolDlg::OnOK()
{
    if (!m_comment.Text.IsEmpty())
        return CDialog::OnOK();
    qoShowMessage(this, EmptyCommentText, MB_OK);
    m_text.SetFocus();
}

void CCommentToolDlg::OnStyle(UINT id)
{
    // The command ids run in the order of the flag bits: CmdBold flips bit 0 and CmdUnderline, two
    // ids on, bit 2.
    m_comment.TextFlags ^= 1 << (id - CmdBold);
    RefreshEditor();
}

void CCommentToolDlg::OnAlignment(UINT id)
{
    int alignment = static_cast<int>(id - CmdAlignLeft);
    m_comment.TextAlign = alignment == m_comment.TextAlign ? TextLeft : alignment;
    RefreshEditor();
}

void CCommentToolDlg::OnUpdateStyle(CCmdUI* command)
{
    command->SetCheck(m_comment.TextFlags >> (command->m_nID - CmdBold) & 1);
}

void CCommentToolDlg::OnUpdateAlignment(CCmdUI* command)
{
    command->SetCheck(m_comment.TextAlign == static_cast<int>(command->m_nID - CmdAlignLeft));
}

void CCommentToolDlg::OnSizeChosen()
{
    // The position in the list is also the index in Sizes, so both must keep one order.
    if (m_size.GetCurSel() >= 0)
        m_comment.FontSize = Sizes[m_size.GetCurSel()];
    RefreshEditor();
}

void CCommentToolDlg::OnColorChosen()
{
    m_comment.TextColor = m_color.GetColor();
    RefreshEditor();
}

void CCommentToolDlg::OnTextChanged()
{
    m_text.GetWindowText(m_comment.Text);
    m_comment.Text.Remove('\r');
    m_onChanged();
}

HBRUSH CCommentToolDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    auto brush = CDialog::OnCtlColor(dc, control, kind);
    if (control == &m_text)
        dc->SetTextColor(m_comment.TextColor);
    return brush;
}
