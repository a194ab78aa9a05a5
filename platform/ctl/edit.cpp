/*
 * Turns the messages of "EDIT" and rich edit windows into calls on a native text field, and the
 * field's callbacks into notifications for the parent. Make creates the field during WM_CREATE;
 * before that, or where there is no display window, what Handle does not answer itself goes to
 * StandardControl. After that, Handle serves window messages and passes the edit messages on to
 * HandleEditMessage. Text travels back through onChanged, which m_isQuiet silences while the
 * program itself sets the text. Notifications, focus changes and the menu run foreign handlers
 * that may close the window, so IsAlive or IsWindow is asked before work goes on.
 */
#include "platform/ctl/edit.h"

#include "platform/backend/control.h"
#include "platform/ctl/behaviour.h"
#include "platform/ctl/numberinput.h"
#include "platform/ctl/popup.h"
#include "platform/ctl/richedit.h"
#include "platform/gdi/readable.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"
#include "platform/text/number.h"
#include "platform/win/adapt.h"
#include "platform/win/clipboard.h"
#include "platform/win/record.h"

IMPLEMENT_DYNCREATE(CEdit, CWnd)
IMPLEMENT_DYNCREATE(CRichEditCtrl, CEdit)

BOOL CEdit::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("EDIT", "", style, rect, parent, id);
}

BOOL CRichEditCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("RichEdit20A", "", style, rect, parent, id);
}

namespace {

enum EditCommand : UINT {
    ClearCommand = 0xE120,
    CopyCommand = 0xE122,
    CutCommand = 0xE123,
    PasteCommand = 0xE125,
    SelectAllCommand = 0xE12A,
    UndoCommand = 0xE12B
};

// Translates a GDI font into the native field's terms. A weight of 0 means "no preference" in GDI
// and becomes FW_NORMAL.
FontDescription Describe(CFont& font)
{
    LOGFONT log;
    font.GetLogFont(&log);
    CClientDC dc(nullptr);
    CContextObjHandler selected(&dc, &font);
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    // A negative lfHeight is the character height itself, so -12 gives 12. Otherwise the height is
    // measured without the internal leading: a cell of 16 with a leading of 3 gives 13.
    int characters = log.lfHeight < 0 ? -log.lfHeight : static_cast<int>(metrics.tmHeight - metrics.tmInternalLeading);
    return { log.lfFaceName, characters, log.lfWeight ? log.lfWeight : FW_NORMAL, log.lfItalic != 0,
        log.lfUnderline != 0, log.lfStrikeOut != 0 };
}

// SpanIncluding returns the leading run of digits, which equals the text only if nothing else
// follows: "12a" gives "12" and fails. An empty text passes.
bool HasOnlyDigits(const CString& text)
{
    return text.SpanIncluding("0123456789") == text;
}

// The text, its selection and its undo steps are those of the native field; this side speaks messages.
class EditBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    // Being rich also makes the field multi-line, whatever its ES_MULTILINE style says.
    virtual bool IsRich() const { return false; }

private:
    void Paint(CDC& dc, const CRect& clip) override;
    void Make(const CREATESTRUCT& create);
    TextEditOptions GetOptions() const;
    void UpdateColors(CDC& dc);
    void OnChanged();
    void OnHotChanged() override { }
    void NotifyChange();
    // Runs what changes the text for the program; the field's own report is left out.
    template <class Change> void ChangeQuietly(Change change);
    bool WantsKey(const MSG* message) const;
    bool FilterCharacter(WPARAM& character) const;
    LRESULT HandleEditMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void ShowMenu(CPoint screen);
    MSG MessageNow(UINT message, WPARAM wParam, LPARAM lParam) const
    {
        return { .hwnd = m_window, .message = message, .wParam = wParam, .lParam = lParam };
    }
    bool IsMultiLine() const { return Style() & ES_MULTILINE || IsRich(); }
    // A hand that trembles during a click selects no single character.
    bool IsDrawing(CPoint point)
    {
        constexpr int Tremor = 4;
        // The |= keeps the answer true until the next press. Pressed at x = 100, a move to 104 is
        // ignored and one to 105 starts the selection; going back to 101 then still counts, so a
        // selection can shrink again. Height matters only where there are several lines.
        return m_isDrawing |= std::abs(point.x - m_pressedAt.x) > Tremor
            || (IsMultiLine() && std::abs(point.y - m_pressedAt.y) > Tremor);
    }

    std::unique_ptr<NativeTextEdit> m_native;
    // In the units of EM_LIMITTEXT; 0 means that no limit is set.
    int m_limit = 0;
    // While true, OnChanged tells the parent nothing.
    bool m_isQuiet = false;
    CPoint m_pressedAt;
    bool m_isDrawing = false; // a selection, since then
    COLORREF m_back = CLR_DEFAULT; // set by EM_SETBKGNDCOLOR
};

class RichEditBehaviour : public EditBehaviour {
public:
    using EditBehaviour::EditBehaviour;

private:
    bool IsRich() const override { return true; }
};

WNDCLASS FieldClass(const char* name)
{
    return { .style = CS_DBLCLKS, .hCursor = LoadCursor(IDC_IBEAM), .lpszClassName = name };
}

// Runs while static objects are initialised, so the class names that the Create methods pass are
// known without a call from the program. The three rich names share one behaviour.
const bool areEditRegistered = [] {
    RegisterControlClass({ FieldClass("EDIT"), MakeBehaviour<EditBehaviour>, MakeControlObject<CEdit> });
    for (auto* name : { "RichEdit20A", "RichEdit20W", "RICHEDIT" })
        RegisterControlClass({ FieldClass(name), MakeBehaviour<RichEditBehaviour>, MakeControlObject<CRichEditCtrl> });
    return true;
}();

LRESULT EditBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE:
        Make(*reinterpret_cast<const CREATESTRUCT*>(lParam));
        return 0;
    case WM_DESTROY:
        // Whatever the field still reports while it is torn down must not reach the parent.
        m_isQuiet = true;
        break;
    case WM_NCCALCSIZE: {
        // A text that scrolls has the bars inside.
        auto& style = FindRecord(m_window)->style;
        // The scroll bits are hidden from the default calculation alone. They must come back,
        // since GetOptions reads them to give the native field its bars.
        auto whole = std::exchange(style, style & ~(WS_VSCROLL | WS_HSCROLL));
        auto result = DefaultProcedure(m_window, message, wParam, lParam);
        style = whole;
        return result;
    }
    case WM_GETDLGCODE:
        return DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS
            | (WantsKey(reinterpret_cast<const MSG*>(lParam)) ? DLGC_WANTMESSAGE : 0);
    }
    if (!m_native)
        return StandardControl::Handle(message, wParam, lParam);

    switch (message) {
    case WM_STYLECHANGED:
        m_native->SetOptions(GetOptions());
        break;
    case WM_SETTEXT:
        ChangeQuietly([&] { m_native->SetText(reinterpret_cast<const char*>(lParam)); });
        // The field's own report was suppressed, so a single-line field sends one here, even if
        // the new text equals the old. A multi-line field stays silent.
        if (IsAlive() && !IsMultiLine())
            NotifyChange();
        return TRUE;
    case WM_GETTEXT: {
        auto text = m_native->GetText();
        CopyToBuffer(text, reinterpret_cast<char*>(lParam), static_cast<int>(wParam));
        // The count leaves room for the terminating null: 10 bytes of text and a buffer of 5 give
        // 4.
        return std::min<LRESULT>(text.GetLength(), static_cast<LRESULT>(wParam) - 1);
    }
    case WM_GETTEXTLENGTH:
        return m_native->GetText().GetLength();
    case WM_SETFONT: {
        // The base class goes first, because Font() is read right after it to describe the new
        // font.
        auto result = StandardControl::Handle(message, wParam, lParam);
        m_native->SetFont(Describe(*Font()));
        return result;
    }
    case WM_SIZE: {
        // The field lies in the whole window; the border stays ours.
        auto* record = FindRecord(m_window);
        CRect whole({}, record->rect.Size());
        // Each margin is the strip between window and client area: a window 100 wide whose client
        // runs from 2 to 98 gives 2 on the left and 2 on the right.
        m_native->SetMargins({ record->client.left, record->client.top, whole.right - record->client.right,
            whole.bottom - record->client.bottom });
        break;
    }
    case WM_ENABLE:
        m_native->SetEnabled(wParam != 0);
        break;
    case WM_SETFOCUS: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        // Comes last, with the result already kept, because the parent's handler may close the
        // window.
        NotifyCommand(m_window, EN_SETFOCUS);
        return result;
    }
    case WM_KILLFOCUS: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        NotifyCommand(m_window, EN_KILLFOCUS);
        return result;
    }
    case WM_CHAR:
        // The filter may also replace the character, so MessageNow has to be built after it.
        if (!FilterCharacter(wParam))
            return 0;
        m_native->HandleKey(MessageNow(message, wParam, lParam));
        return 0;
    case WM_KEYDOWN:
        // Left to the base class, so the native field does not see the menu key.
        if (wParam == VK_APPS)
            break;
        m_native->HandleKey(MessageNow(message, wParam, lParam));
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        ::SetFocus(m_window);
        // Moving the focus runs handlers of both windows, and one of them may have closed this
        // one.
        if (!IsAlive())
            return 0;
        m_pressedAt = CPoint(lParam);
        m_isDrawing = false;
        // Moves count only while the mouse is captured. After a double click in a single-line
        // field there is no capture, so a small move cannot spoil the selection just made.
        if (message == WM_LBUTTONDOWN || IsMultiLine())
            CWnd::FromHandle(m_window)->SetCapture();
        // The native field must have the click first; the selection of a whole number below then
        // replaces the one it made.
        m_native->HandleMouse(MessageNow(message, wParam, lParam));
        // A point does not part a number.
        if (message == WM_LBUTTONDBLCLK && !IsMultiLine() && IsPlainNumber(ToPlainNumber(m_native->GetText())))
            m_native->SetSelection(0, m_native->GetText().GetLength());
        return 0;
    case WM_LBUTTONUP:
        m_native->HandleMouse(MessageNow(message, wParam, lParam));
        if (::GetCapture() == m_window)
            ::ReleaseCapture();
        return 0;
    case WM_MOUSEMOVE:
        if (::GetCapture() == m_window && IsDrawing(CPoint(lParam)))
            m_native->HandleMouse(MessageNow(message, wParam, lParam));
        break;
    case WM_MOUSEWHEEL:
        if (!IsMultiLine())
            break;
        // The cast to short keeps the sign of the wheel, and turning it up scrolls back: 120 gives
        // -3 lines. Multiplying before dividing lets a fine wheel's step of 40 still move one
        // line.
        m_native->ScrollLines(-static_cast<short>(HIWORD(wParam)) * 3 / WHEEL_DELTA);
        return 0;
    case WM_CONTEXTMENU: {
        CRect window;
        ::GetWindowRect(m_window, &window);
        // Both coordinates are -1 when the menu was asked for by keyboard; it then opens at the
        // middle of the window.
        ShowMenu(lParam == MAKELPARAM(-1, -1) ? window.CenterPoint() : CPoint(lParam));
        return 0;
    }
    case WM_CUT:
        m_native->Cut();
        return 0;
    case WM_COPY:
        m_native->Copy();
        return 0;
    case WM_PASTE:
        m_native->Paste();
        return 0;
    case WM_CLEAR:
        // The style has to be tested here, as ReplaceSelection also serves EM_REPLACESEL, which
        // may change a read-only field. The true makes the deletion undoable.
        if (!(Style() & ES_READONLY))
            m_native->ReplaceSelection("", true);
        return 0;
    }
    // The second range takes in messages such as EM_SETCUEBANNER (0x1501). Messages in these
    // ranges that HandleEditMessage does not know answer 0 and never reach the base class.
    if ((message >= EM_GETSEL && message <= EM_GETLIMITTEXT) || message > WM_USER || message == WM_UNDO)
        return HandleEditMessage(message, wParam, lParam);
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT EditBehaviour::HandleEditMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case EM_GETSEL: {
        int start = 0, end = 0;
        m_native->GetSelection(start, end);
        if (wParam)
            *reinterpret_cast<int*>(wParam) = start;
        if (lParam)
            *reinterpret_cast<int*>(lParam) = end;
        // The packed answer has 16 bits for each position: 3 and 7 give 0x00070003. Longer texts
        // need the pointers.
        return MAKELONG(start, end);
    }
    case EM_SETSEL: {
        int start = static_cast<int>(wParam), end = static_cast<int>(lParam);
        int length = m_native->GetText().GetLength();
        // A negative start drops the selection and leaves the caret at its end: 2 to 4 becomes 4
        // to 4. A negative end means the end of the text. With 5 bytes of text, (0, -1) selects 0
        // to 5 and (2, 99) selects 2 to 5.
        if (start < 0)
            m_native->GetSelection(start, end), start = end;
        else if (end < 0)
            end = length;
        m_native->SetSelection(std::min(start, length), std::min(end, length));
        return 0;
    }
    case EM_REPLACESEL:
        // Not wrapped in ChangeQuietly: unlike WM_SETTEXT, a change the field reports here goes on
        // to the parent.
        m_native->ReplaceSelection(reinterpret_cast<const char*>(lParam), wParam != 0);
        return 0;
    case EM_LIMITTEXT:
        m_limit = static_cast<int>(wParam);
        m_native->SetLimit(m_limit);
        return 0;
    case EM_GETLIMITTEXT:
        return m_limit ? m_limit : 0x7FFFFFFE;
    case EM_SETREADONLY:
        SetStyle(wParam ? Style() | ES_READONLY : Style() & ~ES_READONLY);
        // UpdateColors picks other colours for a read-only field.
        Redraw();
        return TRUE;
    case EM_GETPASSWORDCHAR:
        return Style() & ES_PASSWORD ? '*' : 0;
    case EM_GETLINECOUNT:
        return m_native->GetLineCount();
    case EM_GETFIRSTVISIBLELINE:
        return m_native->GetFirstVisibleLine();
    case EM_SCROLLCARET: {
        int start = 0, end = 0;
        m_native->GetSelection(start, end);
        // Relies on the native field to bring the caret into view whenever a selection is set,
        // even an unchanged one.
        m_native->SetSelection(start, end);
        return 0;
    }
    case EM_CANUNDO:
        return m_native->CanUndo();
    case EM_UNDO:
    case WM_UNDO:
        m_native->Undo();
        return TRUE;
    case EM_TAKEINPUT:
        // lParam points to the input that onInput received by reference, so what is changed here
        // is what the field goes on with. ES_DECIMAL fields are left to their owner.
        if (Style() & ES_NUMBER)
            TakeNumber(*CWnd::FromHandle(m_window), *reinterpret_cast<CString*>(lParam), HasOnlyDigits,
                dialog_text::WholeNumber);
        return 0;
    case EM_SETCUEBANNER:
        m_native->SetPlaceholder(reinterpret_cast<const char*>(lParam));
        return TRUE;
    case EM_SETBKGNDCOLOR: {
        // A nonzero wParam returns to the default ground and ignores lParam. The answer is the
        // former colour, CLR_DEFAULT if none was set.
        auto old = std::exchange(m_back, wParam ? CLR_DEFAULT : static_cast<COLORREF>(lParam));
        Redraw();
        return static_cast<LRESULT>(old);
    }
    default:
        return 0;
    }
}

// Offers only what the state of the field allows, then sends the chosen command as an ordinary
// message, so menu and program take the same path through Handle.
void EditBehaviour::ShowMenu(CPoint screen)
{
    ::SetFocus(m_window);
    if (!IsAlive())
        return;
    int start = 0, end = 0;
    m_native->GetSelection(start, end);
    int length = m_native->GetText().GetLength();
    // A password can be neither copied nor cut, as either would put it on the clipboard in the
    // clear.
    bool isSelected = start != end, canWrite = !(Style() & ES_READONLY),
         canCopy = isSelected && !(Style() & ES_PASSWORD);
    struct {
        UINT command;
        UINT message;
        DialogText text;
        bool isPossible;
        bool endsGroup = false;
    } entries[] = {
        { UndoCommand, WM_UNDO, dialog_text::Undo, m_native->CanUndo(), true },
        { CutCommand, WM_CUT, dialog_text::Cut, canCopy && canWrite },
        { CopyCommand, WM_COPY, dialog_text::Copy, canCopy },
        { PasteCommand, WM_PASTE, dialog_text::Paste, canWrite && IsClipboardFormatAvailable(CF_TEXT) },
        { ClearCommand, WM_CLEAR, dialog_text::Delete, isSelected && canWrite, true },
        { SelectAllCommand, EM_SETSEL, dialog_text::SelectAll, end - start < length },
    };
    CMenu menu;
    menu.CreatePopupMenu();
    for (auto& entry : entries) {
        menu.AppendMenu(entry.isPossible ? 0 : MF_GRAYED, entry.command, CString(entry.text));
        if (entry.endsGroup)
            menu.AppendMenu(MF_SEPARATOR);
    }
    auto window = m_window; // it may close under its menu, and takes this object with it
    auto chosen = ShowPopupMenu(menu, screen, *CWnd::FromHandle(window));
    if (!::IsWindow(window))
        return;
    for (auto& entry : entries) {
        // Only EM_SETSEL needs parameters: 0 and -1 select the whole text. A menu closed without a
        // choice matches no entry.
        if (entry.command == chosen)
            ::SendMessage(m_window, entry.message, 0, entry.message == EM_SETSEL ? -1 : 0);
    }
}

void EditBehaviour::Make(const CREATESTRUCT& create)
{
    auto* record = FindRecord(m_window);
    auto* display = record ? GetDisplayWindow(*record) : nullptr;
    if (!display)
        return;
    // Without a display window this point is not reached and m_native stays empty, which Handle
    // tests for.
    m_native = CreateTextEdit(*display, GetOptions());
    m_native->SetFont(Describe(*Font()));
    m_native->SetEnabled(IsEnabled());
    if (create.lpszName && *create.lpszName)
        m_native->SetText(create.lpszName);
    // Connected only after the initial text is set, so that creation sends the parent no
    // EN_CHANGE.
    m_native->onChanged = [this] { OnChanged(); };
    // Sent as a message and not posted, because the input is a reference that must still be valid,
    // and changed, when the call returns.
    m_native->onInput
        = [this](CString& input) { ::SendMessage(m_window, EM_TAKEINPUT, 0, reinterpret_cast<LPARAM>(&input)); };
    m_native->onComposition
        = [this](bool started) { ::SendMessage(m_window, started ? WM_IME_STARTCOMPOSITION : WM_IME_ENDCOMPOSITION); };
    m_native->onLink = [this](const CString& link) {
        ENLINK notification { .msg = WM_LBUTTONUP, .link = link };
        NotifyParent(m_window, notification.nmhdr, EN_LINK);
    };
}

// Derives the native field's options from the window style. It is read again on WM_STYLECHANGED,
// so a style bit that the field must follow belongs here.
TextEditOptions EditBehaviour::GetOptions() const
{
    auto style = Style();
    return {
        .isMultiLine = IsMultiLine(),
        .isReadOnly = (style & ES_READONLY) != 0,
        .isPassword = (style & ES_PASSWORD) != 0,
        .isNumber = (style & (ES_NUMBER | ES_DECIMAL)) != 0,
        .isRich = IsRich(),
        .wrapsLines = !(style & (ES_AUTOHSCROLL | WS_HSCROLL)),
        .hasVerticalScroll = (style & WS_VSCROLL) != 0,
        .hasHorizontalScroll = (style & WS_HSCROLL) != 0,
        .alignment = static_cast<int>(style & (ES_CENTER | ES_RIGHT)),
    };
}

template <class Change> void EditBehaviour::ChangeQuietly(Change change)
{
    // The former value comes back instead of false, so a nested change, or one after WM_DESTROY,
    // stays quiet.
    bool wasQuiet = std::exchange(m_isQuiet, true);
    change();
    m_isQuiet = wasQuiet;
}

void EditBehaviour::OnChanged()
{
    if (m_isQuiet)
        return;
    NotifyChange();
}

void EditBehaviour::NotifyChange()
{
    NotifyCommand(m_window, EN_UPDATE);
    // The handler of EN_UPDATE may already have closed the window.
    if (IsAlive())
        NotifyCommand(m_window, EN_CHANGE);
}

// What edits or types a text is for the field, also where the frame has a command with that key.
bool EditBehaviour::WantsKey(const MSG* message) const
{
    if (!message || message->message != WM_KEYDOWN)
        return false;
    constexpr std::string_view EditingKeys = "ACVXYZ";
    auto key = message->wParam;
    // With Ctrl held only the six editing letters are wanted; other combinations, Ctrl+Return
    // among them, stay with the frame. Codes from 0x80 up are turned down before the cast narrows
    // them.
    if (::GetKeyState(VK_CONTROL) < 0)
        return key < 0x80 && EditingKeys.find(static_cast<char>(key)) != EditingKeys.npos;
    constexpr int KeypadZero = 82; // its scan code: without NumLock it comes as Insert
    bool isKeypadZero = key == VK_INSERT && (message->lParam >> 16 & 0xFF) == KeypadZero;
    // These keys type text, so a read-only field leaves them to the frame's commands.
    if (key == VK_ADD || key == VK_SUBTRACT || isKeypadZero)
        return !(Style() & ES_READONLY);
    // In other fields Return stays free for the dialog.
    return key == VK_RETURN && Style() & ES_WANTRETURN && IsMultiLine();
}

// Returns false for a character to be swallowed, and may change the one it lets through.
bool EditBehaviour::FilterCharacter(WPARAM& character) const
{
    // Control characters lie below the space and still pass, so Ctrl+C, which arrives as 3, works
    // in a read-only field.
    if (Style() & ES_READONLY && character >= ' ')
        return false;
    // Only ASCII letters change case: 'a' (97) less 32 is 'A' (65). Other letters pass as typed.
    if (Style() & ES_UPPERCASE && character >= 'a' && character <= 'z')
        character -= 'a' - 'A';
    else if (Style() & ES_LOWERCASE && character >= 'A' && character <= 'Z')
        character += 'a' - 'A';
    else if (Style() & (ES_NUMBER | ES_DECIMAL) && character == ',' && ::GetKeyState(VK_DECIMAL) < 0)
        character = '.'; // whatever the layout of the keyboard calls that key
    return true;
}

// Asks the parent for colours on each paint, so its answer may change with its state. A disabled
// or read-only field asks as a static control does.
void EditBehaviour::UpdateColors(CDC& dc)
{
    bool isPlain = IsEnabled() && !(Style() & ES_READONLY);
    auto colors
        = AskColors(dc, isPlain ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC, isPlain ? theme::Field : theme::DisabledField);
    auto back = m_back != CLR_DEFAULT ? theme::AdaptGround(m_back) : colors.back;
    dc.FillSolidRect(ClientRect(), back);
    // The parent chose its text colour for its own ground. On a ground set by EM_SETBKGNDCOLOR the
    // text is adjusted to stay readable.
    if (m_native)
        m_native->SetColors(IsEnabled() ? (back == colors.back ? colors.text : MakeReadable(colors.text, back))
                                        : theme::Adapt(theme::DisabledText),
            back);
}

void EditBehaviour::Paint(CDC& dc, const CRect&)
{
    UpdateColors(dc);
    // On the screen the field shows itself.
    auto* record = FindRecord(m_window);
    if (!m_native || !record || !record->printSurface)
        return;
    auto rect = ClientRect();
    // An empty client area still gets a picture of 1 by 1. The printer's scale is used, so the
    // text is drawn at the resolution of the page.
    Surface picture(std::max(rect.Width(), 1), std::max(rect.Height(), 1), record->printSurface->Scale());
    m_native->PaintTo(picture, {});
    dc.DrawSurface(0, 0, picture);
}

}
