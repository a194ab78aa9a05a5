/*
 * Builds message boxes from a text, a caption and MB_* bits, either modal, with the pressed button
 * returned, or loose, with the answer handed to a callback. OnInitDialog wraps and measures the
 * text, sizes the window and creates the buttons, and leaves behind the lines and positions that
 * Paint draws from. A press comes in through OnCommand, which turns a cancel into the closing
 * answer and passes a button of this box to the virtual Answer. That ends the modal loop, or
 * destroys the loose box before its callback runs.
 */
#include "platform/dlg/msgbox.h"

#include "platform/backend/display.h"
#include "platform/dlg/dialog.h"
#include "platform/gdi/context.h"
#include "platform/gdi/guards.h"
#include "platform/gdi/layout.h"
#include "platform/res/texts.h"
#include "platform/win/adapt.h"
#include "platform/win/control.h"

namespace {

constexpr UINT IconMask = 0xF0;
constexpr UINT ButtonMask = 0xF;
constexpr int MessageBoxMargin = 14;
constexpr int MessageBoxIconSize = 32;
constexpr int MessageBoxButtonWidth = 78;
constexpr int ButtonHeight = 24;
constexpr int MessageBoxButtonGap = 7;
constexpr int WidestText = 420;
constexpr int LineGap = 5;
constexpr int CaptionRoom = 100; // for the icon and buttons beside the caption

struct Button {
    UINT id;
    DialogText text;
};

std::vector<Button> ButtonsOf(UINT style)
{
    constexpr Button ok { IDOK, dialog_text::Ok }, cancel { IDCANCEL, dialog_text::Cancel };
    constexpr Button retry { IDRETRY, dialog_text::Retry };
    constexpr Button yes { IDYES, dialog_text::Yes }, no { IDNO, dialog_text::No };
    switch (style & ButtonMask) {
    case MB_OKCANCEL:
        return { ok, cancel };
    case MB_ABORTRETRYIGNORE:
        return { { IDABORT, dialog_text::Abort }, retry, { IDIGNORE, dialog_text::Ignore } };
    case MB_YESNOCANCEL:
        return { yes, no, cancel };
    case MB_YESNO:
        return { yes, no };
    case MB_RETRYCANCEL:
        return { retry, cancel };
    default:
        return { ok };
    }
}

class CMessageBox : public CDialog {
public:
    // The buttons are worked out before the body runs, since FindClosingAnswer reads the last of
    // them. Abort, Retry and Ignore give no closing answer, so that box gets no WS_SYSMENU.
    CMessageBox(CWnd* owner, const char* text, const char* caption, UINT style)
        : m_text(text)
        , m_caption(caption)
        , m_style(style)
        , m_buttons(ButtonsOf(style))
    {
        m_dialog.fontSize = 9;
        m_dialog.title = m_caption;
        m_dialog.style = WS_POPUP | WS_CAPTION | DS_MODALFRAME | (FindClosingAnswer() ? WS_SYSMENU : 0);
        m_dialog.exStyle = style & (MB_TOPMOST | MB_SYSTEMMODAL) ? WS_EX_TOPMOST : 0;
        InitModalIndirect(&m_dialog, owner);
    }

protected:
    virtual void Answer(UINT id) { EndDialog(static_cast<int>(id)); }

    DialogTemplate m_dialog;

private:
    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint();
    // A style with all four icon bits set gets no icon and no room for one, though MessageBox
    // still beeps for it.
    bool HasIcon() const { return (m_style & IconMask) && (m_style & IconMask) != IconMask; }
    UINT FindClosingAnswer() const; // what Escape and the close box mean; 0: nothing

    CString m_text;
    CString m_caption;
    UINT m_style;
    std::vector<Button> m_buttons;
    // The lines and the positions below are set once in OnInitDialog and drawn as they are, so a
    // later change of text or font would need a new layout.
    std::vector<CString> m_lines;
    CPoint m_textAt;
    int m_lineHeight = 0;
    int m_bandTop = 0;
};

BOOL CMessageBox::OnInitDialog()
{
    CSize text;
    int caption = 0;
    {
        CClientDC dc(this);
        // The font has to be selected before its face is read from the context, and it is the one
        // Paint selects, so the measured widths fit what is drawn.
        CContextObjHandler font(&dc, GetFont());
        auto& face = dc.GetSafeHdc()->state.font->Face();
        TextLayout layout(face, m_text, DT_WORDBREAK | DT_NOPREFIX | DT_EXPANDTABS, WidestText);
        for (auto& line : layout.Lines())
            m_lines.emplace_back(line.text);
        m_lineHeight = face.LineHeight() + LineGap;
        // The last line has no gap below it: three lines of 20 pixels each take 3 * 20 - 5 = 55.
        text = { layout.Width(), static_cast<int>(m_lines.size()) * m_lineHeight - LineGap };
        // A caption wider than 420 counts as 420, so it asks for at most 420 * 5 / 4 + 100 = 625
        // pixels of width.
        caption = std::min(TextLayout(face, m_caption, DT_SINGLELINE | DT_NOPREFIX, WidestText).Width(), WidestText);
    }
    int count = static_cast<int>(m_buttons.size());
    // Two buttons take 2 * 78 + 7 = 163 pixels and so ask for a width of 163 + 28 + 20 = 211. The
    // largest of the four demands below wins.
    int buttons = count * MessageBoxButtonWidth + (count - 1) * MessageBoxButtonGap;
    int left = MessageBoxMargin + (HasIcon() ? MessageBoxIconSize + 12 : 4);
    int content = HasIcon() ? std::max<int>(MessageBoxIconSize, text.cy) : static_cast<int>(text.cy);
    // Window managers draw the caption in heavier letters.
    int width = std::max({ left + static_cast<int>(text.cx) + 2 * MessageBoxMargin, buttons + 2 * MessageBoxMargin + 20,
        caption * 5 / 4 + CaptionRoom, 200 });
    // The text is centred on the icon: with an icon and a text 16 pixels high, content is 32 and
    // the text starts at 14 + 4 + 8 = 26. The band then begins at 68 and the client area is 110
    // high, which leaves 9 pixels above and below the buttons.
    m_textAt = { left, MessageBoxMargin + 4 + (content - text.cy) / 2 };
    m_bandTop = MessageBoxMargin + 4 + content + MessageBoxMargin + 4;
    int height = m_bandTop + ButtonHeight + 18;

    // A new window is smaller than its frame, which can't be measured then: the second round corrects the first.
    for (int round = 0; round < 2; ++round) {
        CRect client, window;
        GetClientRect(&client);
        GetWindowRect(&window);
        SetWindowPos(nullptr, 0, 0, window.Width() - client.Width() + width, window.Height() - client.Height() + height,
            SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    // The row ends at the right margin. With a width of 211 and two buttons it starts at 34, and
    // the second one runs from 119 to 197, 14 short of the edge.
    int x = width - MessageBoxMargin - buttons;
    // Bits 8 and 9 hold the index of the default button. It is held to the last one, so
    // MB_DEFBUTTON4 on a box with two buttons gives index 1 and not a read past the vector.
    auto standard = std::min((m_style >> 8) & 3, static_cast<UINT>(count - 1));
    for (auto& button : m_buttons) {
        auto* made = CreateTemplateControl(0, "BUTTON", CString(button.text), WS_CHILD | WS_VISIBLE | WS_TABSTOP,
            CRect(CPoint(x, m_bandTop + 9), CSize(MessageBoxButtonWidth, ButtonHeight)), this, button.id);
        made->SetFont(GetFont(), FALSE);
        x += MessageBoxButtonWidth + MessageBoxButtonGap;
    }
    SetDefID(m_buttons[standard].id);
    // By the convention of WM_INITDIALOG, FALSE leaves the focus to the dialog; WindowProc hands
    // it to the default button.
    return FALSE;
}

UINT CMessageBox::FindClosingAnswer() const
{
    // A lone button is the answer whatever it is; otherwise the last one counts if it declines.
    // Yes and No give IDNO, while Abort, Retry and Ignore give 0, so such a box must be answered
    // by a button.
    auto last = m_buttons.back().id;
    return m_buttons.size() == 1 || last == IDCANCEL || last == IDNO ? last : 0;
}

BOOL CMessageBox::OnCommand(WPARAM wParam, LPARAM)
{
    // Escape arrives as IDCANCEL even where there is no such button, so it is translated first. If
    // the result is 0, no button matches and the box stays open.
    UINT id = LOWORD(wParam);
    if (id == IDCANCEL)
        id = FindClosingAnswer();
    if (std::any_of(m_buttons.begin(), m_buttons.end(), [id](auto& button) { return button.id == id; }))
        Answer(id);
    return TRUE;
}

void CMessageBox::Paint()
{
    CPaintDC dc(this);
    CContextObjHandler font(&dc, GetFont());
    CRect client;
    GetClientRect(&client);
    // The two bands together cover the client area, and the border goes over the top row of the
    // lower one, so it must be drawn after it.
    dc.FillSolidRect(client.left, client.top, client.Width(), m_bandTop, theme::Adapt(theme::Field));
    dc.FillSolidRect(client.left, m_bandTop, client.Width(), client.bottom - m_bandTop, theme::Adapt(theme::Face));
    dc.FillSolidRect(client.left, m_bandTop, client.Width(), 1, theme::Adapt(theme::LightBorder));
    if (HasIcon())
        theme::DrawMessageIcon(dc, { MessageBoxMargin, MessageBoxMargin + 4 }, m_style & IconMask);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::Adapt(theme::Text));
    int y = m_textAt.y;
    for (auto& line : m_lines) {
        dc.TextOut(m_textAt.x, y, line);
        y += m_lineHeight;
    }
}

LRESULT CMessageBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Paint fills the whole area itself; erasing before that would only add flicker.
    if (message == WM_ERASEBKGND)
        return TRUE;
    if (message == WM_PAINT) {
        Paint();
        return 0;
    }
    // The box has no use for the focus itself and passes it to the default button, whose id is the
    // low word of the answer.
    if (message == WM_SETFOCUS) {
        GotoDlgCtrl(GetDlgItem(LOWORD(SendMessage(DM_GETDEFID))));
        return 0;
    }
    return CDialog::WindowProc(message, wParam, lParam);
}

// Nobody waits for its answer.
class CLooseMessageBox : public CMessageBox {
public:
    CLooseMessageBox(
        CWnd* owner, const char* text, const char* caption, UINT style, std::function<void(int button)> onAnswer)
        : CMessageBox(owner, text, caption, style)
        , m_onAnswer(std::move(onAnswer))
    {
        // The base constructor has filled the template but made no window yet, so the style can
        // still be changed before CreateIndirect reads it.
        m_dialog.style |= DS_CENTER;
        CreateIndirect(m_dialog, owner);
    }

private:
    void Answer(UINT id) override
    {
        // The callback is moved out first, because DestroyWindow leads to PostNcDestroy, which
        // would otherwise report 0 and then delete the object that holds it. After DestroyWindow
        // no member may be touched.
        auto onAnswer = std::exchange(m_onAnswer, {});
        DestroyWindow();
        if (onAnswer)
            onAnswer(static_cast<int>(id));
    }
    void PostNcDestroy() override
    {
        // A callback still here means that the window went without an answer. It is kept in a
        // local, as the member goes with the object.
        auto onAnswer = std::exchange(m_onAnswer, {});
        DeleteSelf();
        if (onAnswer)
            onAnswer(0);
    }

    std::function<void(int button)> m_onAnswer;
};

}

int MessageBox(CWnd* owner, const char* text, const char* caption, UINT style)
{
    if (!owner)
        owner = GetDefaultDialogOwner();
    if (style & IconMask)
        GetDisplay().Beep();
    auto answer = CMessageBox(owner, text, caption, style).DoModal();
    // A question that was taken off the screen has not been agreed to.
    bool isRefused = (style & ButtonMask) == MB_YESNO && answer != IDYES;
    return static_cast<int>(isRefused ? IDNO : answer);
}

// The box owns itself and is deleted in PostNcDestroy, so the caller must not delete it or use the
// pointer once it is answered. Unlike MessageBox, this neither beeps nor replaces a null owner.
CWnd* CreateMessageBox(
    CWnd* owner, const char* text, const char* caption, UINT style, std::function<void(int button)> onAnswer)
{
    return new CLooseMessageBox(owner, text, caption, style, std::move(onAnswer));
}

int MessageBox(HWND owner, const char* text, const char* caption, UINT style)
{
    return MessageBox(CWnd::FromHandle(owner), text, caption, style);
}

int AfxMessageBox(const char* text, UINT style, UINT)
{
    CString title;
    title.LoadString(AFX_IDS_APP_TITLE);
    // The cast picks the CWnd overload directly; a bare nullptr would go round by the HWND one.
    return MessageBox(static_cast<CWnd*>(nullptr), text, title, style);
}

int AfxMessageBox(UINT textId, UINT style, UINT helpId)
{
    CString text;
    text.LoadString(textId);
    return AfxMessageBox(text, style, helpId);
}
