/*
 * Lets Qt's text widgets serve as the edit controls of the program: a line editor for single
 * lines, a page editor for multi-line or rich text, with a shared template around both. Keys and
 * mouse messages come from the program's own queue and are turned into edits or Qt events, while
 * input method events come from Qt and pass through the same control. Text from the user is
 * filtered and cut to the limit before it is inserted; text set by the program is not. Callbacks
 * may destroy the control, so code that goes on after one first asks its own guarded pointer
 * whether the widget is alive and still owned.
 */
#include "platform/backend/control.h"

#include "platform/backend/painter.h"
#include "platform/base/constants.h"
#include "platform/gdi/context.h"
#include "platform/qt/keys.h"
#include "platform/qt/leavingqt.h"
#include "platform/qt/pointer.h"
#include "platform/qt/qtwindow.h"
#include "platform/qt/windowbody.h"
#include "platform/text/mbcs.h"
#include "platform/win/painted.h"
#include "platform/win/scrollpart.h"
#include "platform/win/theme.h"
#include "platform/win/wnd.h"

#include <QAbstractTextDocumentLayout>
#include <QClipboard>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QPainter>
#include <QRegularExpression>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextEdit>
#include <QTextLayout>

namespace {

// What a control character of the keyboard does in a text field.
enum ControlCharacter {
    // Ctrl with a letter gives the letter's place in the alphabet: A is 1, C is 3, V is 22, X is
    // 24, Y is 25 and Z is 26.
    SelectAllKey = 1,
    CopyKey = 3,
    BackspaceKey = 8,
    TabKey = 9,
    EnterKey = 13,
    PasteKey = 22,
    CutKey = 24,
    RedoKey = 25,
    UndoKey = 26,
    DeleteWordKey = 127
};

// A negative key state means that the key is held. Only Shift and Ctrl are looked at.
Qt::KeyboardModifiers GetModifiers()
{
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ShiftModifier, ::GetKeyState(VK_SHIFT) < 0);
    modifiers.setFlag(Qt::ControlModifier, ::GetKeyState(VK_CONTROL) < 0);
    return modifiers;
}

QString ToLines(std::string_view text)
{
    // The pairs must go first: "a\r\nb" becomes "a\nb", whereas replacing single returns first
    // would leave two line ends.
    return ToQt(text).replace("\r\n", "\n").replace('\r', '\n');
}
CString FromLines(QString text)
{
    // Expects text without returns, as ToLines gives it; a return already there would be doubled.
    return FromQt(text.replace('\n', "\r\n"));
}

// Between Qt's positions and bytes of the text as the program sees it.
int ToBytes(const QString& lines, int position)
{
    // Counts the UTF-8 bytes before the position and one more for each line end, which is two
    // characters outside. In "台\na", position 2 gives 3 + 1 + 1 = 5.
    auto before = lines.left(position);
    return static_cast<int>(before.toUtf8().size() + before.count('\n'));
}

// The way back from ToBytes. A count that falls inside a character gives the position before it:
// in "台a", 2 bytes give 0 and 3 bytes give 1. A negative count gives 0, one beyond the end gives
// the length.
int FromBytes(const QString& lines, int bytes)
{
    int position = 0;
    for (int count = 0; position < lines.size(); ++position) {
        auto character = lines[position];
        // The first half of a surrogate pair has already counted all 4 bytes, so a position never
        // falls between the halves.
        if (character.isLowSurrogate())
            continue;
        count += character == '\n'        ? 2
            : character.isHighSurrogate() ? 4
            : character.unicode() < 0x80  ? 1
            : character.unicode() < 0x800 ? 2
                                          : 3;
        if (count > bytes)
            break;
    }
    return position;
}

// What both kinds of text fields share. `Editor` is the widget, whose small differences the two classes below hide.
template <class Editor> class QtTextEdit : public NativeTextEdit {
public:
    // The body is initialized before the editor, which needs its widget as parent; the order of
    // the member declarations must stay so. The editor gets this object while it is half built and
    // may only store the pointer.
    explicit QtTextEdit(DisplayWindow& window)
        : m_body(GetBody(window))
        , m_editor(new Editor(*this, m_body.widget))
    {
        m_editor->setFocusPolicy(Qt::NoFocus); // win/ decides
        m_editor->setContextMenuPolicy(Qt::NoContextMenu);
        m_editor->setAcceptDrops(false);
        m_body.focusTarget = m_editor;
        m_editor->setGeometry(m_body.widget->rect());
        m_editor->show();
    }

    ~QtTextEdit() override
    {
        // Empty when Qt has already deleted the widget, as it does along with a parent.
        if (!m_editor)
            return;
        // Signals and the way back to this object are cut first, because hiding and reparenting
        // can still set off events in the widget. It is handed over rather than deleted here,
        // since the control may die in a callback that one of the widget's own event handlers has
        // made.
        m_editor->blockSignals(true);
        m_editor->Forget();
        m_editor->hide();
        m_editor->setParent(nullptr);
        BuryWidget(m_editor);
    }

    void SetMargins(const CRect& margins) override
    {
        // Kept in the body as well as applied, and measured from the widget's full area, so
        // repeated calls do not add up.
        m_body.controlMargins = { margins.left, margins.top, margins.right, margins.bottom };
        m_editor->setGeometry(m_body.widget->rect().marginsRemoved(m_body.controlMargins));
    }

    void SetFont(const FontDescription& font) override { m_editor->setFont(MakeFont(font)); }

    void SetColors(COLORREF text, COLORREF background) override
    {
        auto palette = m_editor->palette();
        QColor front(GetRValue(text), GetGValue(text), GetBValue(text));
        QColor back(GetRValue(background), GetGValue(background), GetBValue(background));
        // Taken from the theme at each call, so a changed selection color is noticed although text
        // and background are the same.
        QColor highlight(ToPixel(theme::Selection));
        if (palette.color(QPalette::Text) == front && palette.color(QPalette::Base) == back
            && palette.color(QPalette::Highlight) == highlight)
            return;
        // The same colors in all three groups, so that the field does not change its look when it
        // is inactive or disabled.
        for (auto group : { QPalette::Active, QPalette::Inactive, QPalette::Disabled }) {
            palette.setColor(group, QPalette::Text, front);
            palette.setColor(group, QPalette::Base, back);
            palette.setColor(group, QPalette::Highlight, highlight);
            palette.setColor(group, QPalette::HighlightedText, Qt::white);
        }
        // Halfway between text and background: black on white gives a middle gray.
        palette.setColor(QPalette::PlaceholderText,
            QColor::fromRgbF((front.redF() + back.redF()) / 2, (front.greenF() + back.greenF()) / 2,
                (front.blueF() + back.blueF()) / 2));
        m_editor->setPalette(palette);
    }

    void SetEnabled(bool enabled) override { m_editor->setEnabled(enabled); }

    void PaintTo(Surface& target, CPoint at) override
    {
        // The painter is declared after the image it draws on, and so ends before the image goes.
        auto image = ViewSurface(target);
        QPainter painter(&image);
        m_editor->render(&painter, { at.x, at.y });
    }

    CString GetText() const override { return FromLines(m_editor->GetLines()); }

    // Positions are handed out in bytes: with the second character of "台甲" selected, start is 3
    // and end is 6.
    void GetSelection(int& start, int& end) const override
    {
        auto lines = m_editor->GetLines();
        auto [first, last] = m_editor->GetRange();
        start = ToBytes(lines, first);
        end = ToBytes(lines, last);
    }

    void SetSelection(int start, int end) override
    {
        auto lines = m_editor->GetLines();
        m_editor->SetRange(FromBytes(lines, start), FromBytes(lines, end));
    }

    // The program's own text skips the read-only check, the input callback and the limit that
    // InsertTyped applies.
    void ReplaceSelection(const CString& text, bool) override { m_editor->Insert(ToLines(text)); }
    // Zero or less means no limit. Text that is already longer stays; the limit counts at the next
    // input.
    void SetLimit(int units) override { m_limit = units; }
    void SetPlaceholder(const CString& text) override { m_editor->setPlaceholderText(ToQt(text)); }
    bool CanUndo() const override { return !m_options.isReadOnly && m_editor->HasUndo(); }
    void Undo() override
    {
        if (CanUndo())
            m_editor->undo();
    }

    void Cut() override
    {
        // A password must not reach the clipboard, so cutting does nothing at all rather than only
        // deleting.
        if (m_options.isReadOnly || m_options.isPassword)
            return;
        m_editor->copy();
        // Inserting nothing replaces the selection with nothing; without a selection the text
        // stays as it is.
        m_editor->Insert({});
    }

    void Copy() override
    {
        if (!m_options.isPassword)
            m_editor->copy();
    }

    // Treated like typing, so read-only fields refuse it and the limit cuts it.
    void Paste() override { InsertTyped(ToLines(FromQt(QGuiApplication::clipboard()->text()))); }
    bool IsComposing() const override { return !m_composition.isEmpty(); }

    void HandleKey(const MSG& message) override
    {
        // Text and control characters act on WM_CHAR, editing and cursor keys on WM_KEYDOWN. The
        // two sets must not overlap, or one key would act twice.
        if (message.message == WM_CHAR)
            HandleCharacter(static_cast<char32_t>(message.wParam));
        else if (message.message == WM_KEYDOWN)
            HandleNamedKey(static_cast<int>(message.wParam));
    }

    void HandleMouse(const MSG& message) override
    {
        QPoint position(GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam));
        auto type = message.message == WM_MOUSEMOVE ? QEvent::MouseMove
            : message.message == WM_LBUTTONUP       ? QEvent::MouseButtonRelease
            : message.message == WM_LBUTTONDBLCLK   ? QEvent::MouseButtonDblClick
                                                    : QEvent::MouseButtonPress;
        // A scroll bar keeps the mouse until it is released.
        if (type != QEvent::MouseMove && type != QEvent::MouseButtonRelease)
            m_mouseTarget = m_editor->childAt(position) ? m_editor->childAt(position) : m_editor.data();
        // Empty until a press has chosen a target, so moves before any press and stray releases go
        // nowhere.
        if (!m_mouseTarget)
            return;
        // Qt wants the buttons as they are after the event: none for a release, and for a move
        // only what the message says is held.
        auto isDown = type != QEvent::MouseButtonRelease && (type != QEvent::MouseMove || message.wParam & MK_LBUTTON);
        // The position is converted to the target's own coordinates, because the target may be a
        // scroll bar or the viewport inside the editor.
        QMouseEvent event(type, m_mouseTarget->mapFrom(m_editor, position), m_editor->mapToGlobal(position),
            type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, isDown ? Qt::LeftButton : Qt::NoButton,
            GetModifiers(), &GetRelayPointer());
        QCoreApplication::sendEvent(m_mouseTarget, &event);
        if (type == QEvent::MouseButtonRelease)
            m_mouseTarget = nullptr;
    }

    // ---- Called by the editor

    void NoteChange()
    {
        // SetText makes it quiet while it works, as Qt reports the program's changes just like the
        // user's.
        if (m_isQuiet || !onChanged)
            return;
        LeavingQt leaving;
        auto call = onChanged; // the control may die in it
        call();
    }

    void NoteLink(const QString& link)
    {
        if (!onLink)
            return;
        LeavingQt leaving;
        // Copied for the same reason as in NoteChange: the function must outlive the control.
        auto call = onLink;
        call(FromQt(link));
    }

    // Input methods do not wait in our queue: the text must be whole before the next key.
    void HandleComposition(QInputMethodEvent& event, const std::function<void(QInputMethodEvent&)>& apply)
    {
        // For a commit "晶" after a preedit "ㄐ", the stored preedit becomes empty, the end is told,
        // the text is cut to fit, and only then does the widget insert it. A commit without any
        // preedit before it also tells an end.
        auto wasComposing = IsComposing();
        m_composition = event.preeditString();
        // A local guard, because this object's own members are gone if a callback destroys the
        // control.
        QPointer<Editor> alive(m_editor);
        // The end is told ahead of the text, so that those who wait for it see the change.
        if (wasComposing != IsComposing() || (!IsComposing() && !event.commitString().isEmpty()))
            TellComposition(IsComposing());
        // Empty if the widget has been deleted, not owned if the control has died but the widget
        // still exists. In both cases no member may be touched any more.
        if (!alive || !alive->IsOwned())
            return;
        QInputMethodEvent fitting(event.preeditString(), event.attributes());
        // Text that is still being composed is not filtered, so the input callback is asked only
        // about what is committed.
        auto text = event.commitString().isEmpty() ? QString() : CutToFit(event.commitString());
        if (!alive || !alive->IsOwned())
            return;
        // Set even when the cut has left nothing, so that the range to be replaced is still passed
        // on.
        if (!event.commitString().isEmpty())
            fitting.setCommitString(text, event.replacementStart(), event.replacementLength());
        apply(fitting);
    }

protected:
    void TellComposition(bool started)
    {
        if (!onComposition)
            return;
        LeavingQt leaving;
        auto call = onComposition;
        call(started);
    }

    // The part of a text that a user may put in place of the selection. The control may die in it.
    QString CutToFit(QString text)
    {
        // A single line takes only what stands before the first line end: "a\nb" becomes "a".
        if (!m_options.isMultiLine)
            text = text.section('\n', 0, 0);
        if (onInput) {
            QPointer<Editor> alive(m_editor);
            LeavingQt leaving;
            auto call = onInput;
            // The callback gets the text with the program's line ends, and what it leaves in there
            // is read back and used.
            auto input = FromLines(text);
            call(input);
            if (!alive || !alive->IsOwned())
                return {};
            text = ToLines(input);
        }
        if (m_limit <= 0)
            return text;
        auto lines = m_editor->GetLines();
        auto [first, last] = m_editor->GetRange();
        // The selection will be replaced, so it does not count. With a limit of 10 and 8 units of
        // which 3 are selected, 5 remain and 5 more may come.
        lines.remove(first, last - first);
        // Both sides are measured with "\r\n" for a line end. The program may have set more than
        // the limit, hence no less than 0.
        return ToLines(MbLeft(FromLines(text), std::max(0, m_limit - MbLen(FromLines(lines)))));
    }

    void InsertTyped(const QString& text)
    {
        if (m_options.isReadOnly || text.isEmpty())
            return;
        // CutToFit may destroy the control, so the insertion goes through this pointer and not
        // through the member.
        QPointer<Editor> alive(m_editor);
        auto fitting = CutToFit(text);
        // Nothing was left by the limit or the callback, and the user hears it.
        if (fitting.isEmpty())
            QApplication::beep();
        else if (alive && alive->IsOwned())
            alive->Insert(fitting);
    }

    void SendKey(int key, Qt::KeyboardModifiers modifiers)
    {
        // Sent straight to the widget and handled before the call returns, whatever widget Qt
        // holds to have the focus. Qt itself heeds read-only here.
        QKeyEvent event(QEvent::KeyPress, key, modifiers);
        QCoreApplication::sendEvent(m_editor, &event);
    }

    void HandleCharacter(char32_t character)
    {
        switch (character) {
        case SelectAllKey:
            m_editor->selectAll();
            return;
        case CopyKey:
            Copy();
            return;
        case PasteKey:
            Paste();
            return;
        case CutKey:
            Cut();
            return;
        case UndoKey:
            Undo();
            return;
        case RedoKey:
            m_editor->redo();
            return;
        case BackspaceKey:
            SendKey(Qt::Key_Backspace, {});
            return;
        // Ctrl+Backspace arrives as the character 127; Qt deletes the word before the cursor when
        // it gets the key with Ctrl.
        case DeleteWordKey:
            SendKey(Qt::Key_Backspace, Qt::ControlModifier);
            return;
        // A single line has no use for Enter or Tab, and they are dropped here.
        case EnterKey:
            if (m_options.isMultiLine)
                InsertTyped("\n");
            return;
        case TabKey:
            if (m_options.isMultiLine)
                InsertTyped("\t");
            return;
        }
        // The remaining control characters do nothing. A character beyond 16 bits becomes a
        // surrogate pair in the string.
        if (character >= ' ')
            InsertTyped(QString::fromUcs4(&character, 1));
    }

    void HandleNamedKey(int virtualKey)
    {
        auto modifiers = GetModifiers();
        switch (virtualKey) {
        // Shift+Insert pastes and Ctrl+Insert copies; Insert alone does nothing, as there is no
        // overtyping.
        case VK_INSERT:
            if (modifiers == Qt::ShiftModifier)
                Paste();
            else if (modifiers == Qt::ControlModifier)
                Copy();
            return;
        // Only Shift alone cuts. Other modifiers go along, so that Ctrl+Delete removes a word.
        case VK_DELETE:
            if (modifiers == Qt::ShiftModifier)
                Cut();
            else
                SendKey(Qt::Key_Delete, modifiers);
            return;
        case VK_UP:
        case VK_DOWN:
            // On a single line, up and down move by one character, as left and right do.
            if (!m_options.isMultiLine)
                return SendKey(virtualKey == VK_UP ? Qt::Key_Left : Qt::Key_Right, modifiers);
            [[fallthrough]];
        case VK_LEFT:
        case VK_RIGHT:
        case VK_HOME:
        case VK_END:
        case VK_PRIOR:
        case VK_NEXT:
            // With the modifiers, so that Shift extends the selection and Ctrl moves in larger
            // steps.
            SendKey(ToQtKey(virtualKey), modifiers);
        }
    }

    // Not owned: the body must outlive the control.
    WindowBody& m_body;
    QPointer<Editor> m_editor;
    // Filled by SetOptions of the two classes below, which their constructors call.
    TextEditOptions m_options;
    bool m_isQuiet = false;

private:
    // The latest preedit text; that it is not empty is what counts as composing.
    QString m_composition;
    // Chosen at a press and kept until the release. It empties itself if the widget is deleted in
    // between.
    QPointer<QWidget> m_mouseTarget;
    int m_limit = 0;
};

class LineEditor : public QLineEdit {
public:
    LineEditor(QtTextEdit<LineEditor>& owner, QWidget* parent)
        : QLineEdit(parent)
        , m_owner(&owner)
    {
        setFrame(false);
        // The owner is asked for at each signal, since the widget may outlive it.
        connect(this, &QLineEdit::textChanged, [this] {
            if (m_owner)
                m_owner->NoteChange();
        });
    }

    void Forget() { m_owner = nullptr; }
    bool IsOwned() const { return m_owner; }
    QString GetLines() const { return text(); }
    void Insert(const QString& text) { insert(text); }
    bool HasUndo() const { return isUndoAvailable(); }
    // Qt gives -1 as the start when nothing is selected, so the cursor then stands for both ends.
    std::pair<int, int> GetRange() const
    {
        if (hasSelectedText())
            return { selectionStart(), selectionEnd() };
        return { cursorPosition(), cursorPosition() };
    }
    // Qt wants a length: 2 to 5 becomes start 2, length 3.
    void SetRange(int start, int end) { start == end ? setCursorPosition(start) : setSelection(start, end - start); }

    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override
    {
        // Answers from the attribute that SetOptions sets, so that read-only and number fields
        // turn input methods away.
        return query == Qt::ImEnabled ? testAttribute(Qt::WA_InputMethodEnabled) : QLineEdit::inputMethodQuery(query);
    }

protected:
    void inputMethodEvent(QInputMethodEvent* event) override
    {
        // The owner hands back a fitting event, which goes to the base class by its full name; a
        // plain call would come back here. Without an owner the event is swallowed.
        if (m_owner)
            m_owner->HandleComposition(
                *event, [this](QInputMethodEvent& fitting) { QLineEdit::inputMethodEvent(&fitting); });
        event->accept();
    }
    // Tab must not move the focus within Qt, which does not decide about it here.
    bool focusNextPrevChild(bool) override { return false; }
    void focusOutEvent(QFocusEvent* event) override
    {
        // Taken beforehand, because Qt's own handler may drop the selection.
        auto [start, end] = GetRange();
        QLineEdit::focusOutEvent(event);
        if (!QApplication::focusWidget()) // his window changes, and what he types when he is back replaces it still
            SetRange(start, end);
    }

private:
    QtTextEdit<LineEditor>* m_owner;
};

class QtLineEdit : public QtTextEdit<LineEditor> {
public:
    QtLineEdit(DisplayWindow& window, const TextEditOptions& options)
        : QtTextEdit(window)
    {
        // Called here and not in the base class, whose constructor could not reach this override
        // yet.
        SetOptions(options);
    }

    void SetText(const CString& text) override
    {
        m_isQuiet = true;
        // A line end becomes a space: "a\r\nb" shows as "a b".
        m_editor->setText(ToLines(text).replace('\n', ' '));
        // Back to the front, so that a long text shows its beginning.
        m_editor->setCursorPosition(0);
        m_isQuiet = false;
        // Told once and even if the text is the same, whereas the page editor tells nothing of a
        // text that the program sets.
        NoteChange();
    }

    // On one line with painted text, whose fonts may have other heights than the installed ones.
    void SetFont(const FontDescription& font) override
    {
        QtTextEdit::SetFont(font);
        auto painted = GetPainterBackend().CreateFont(font)->GetMetrics();
        QFontMetrics own(m_editor->font());
        // Centered text has its baseline (ascent - descent) / 2 below the middle. With 15 and 5
        // here and 12 and 4 painted, that is 5 against 4, and the difference is 10 - 8 = 2. A top
        // margin of -2 raises the middle by 1, just what is needed. Text that already lies higher
        // is left alone.
        int lower = own.ascent() - own.descent() - (painted.ascent - painted.descent);
        m_editor->setTextMargins(0, -std::max(lower, 0), 0, 0);
    }

    void SetOptions(const TextEditOptions& options) override
    {
        m_options = options;
        m_editor->setReadOnly(options.isReadOnly);
        m_editor->setEchoMode(options.isPassword ? QLineEdit::Password : QLineEdit::Normal);
        // Without an input method the keys still come in through HandleKey. Nothing here checks
        // that a number field gets digits only.
        m_editor->setAttribute(Qt::WA_InputMethodEnabled, !options.isReadOnly && !options.isNumber);
        m_editor->setAlignment((options.alignment == 1          ? Qt::AlignHCenter
                                       : options.alignment == 2 ? Qt::AlignRight
                                                                : Qt::AlignLeft)
            | Qt::AlignVCenter);
    }

    void ScrollLines(int) override { }
    int GetLineCount() const override { return 1; }
    int GetFirstVisibleLine() const override { return 0; }
};

// Looks like the bars of all other windows.
class PageScrollBar : public QScrollBar {
public:
    PageScrollBar(Qt::Orientation orientation, WindowBody& body)
        : QScrollBar(orientation)
        , m_window(body.handle)
    {
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        // At least one pixel each way, as a bar may be painted while it has no size, and in the
        // scale of the screen it is on.
        Surface picture(std::max(width(), 1), std::max(height(), 1), ToSurfaceScale(devicePixelRatio()));
        CRect bar(0, 0, picture.Width(), picture.Height());
        DeviceContextOptions options;
        options.surface = &picture;
        options.clip = { bar };
        auto context = CreateDeviceContext(options);
        ScrollBarPart part(orientation() == Qt::Vertical);
        SCROLLINFO info;
        info.fMask = SIF_ALL;
        info.nMin = minimum();
        // Qt's maximum is the last position, while nMax is the last unit of the range, page
        // included. From 0 to 80 with a page of 20, nMax is 99, and the last position is again 99
        // - 20 + 1 = 80.
        info.nMax = maximum() + pageStep() - 1;
        info.nPage = static_cast<UINT>(pageStep());
        info.nPos = value();
        part.SetInfo(info);
        part.SetHot(isSliderDown() || underMouse() ? ScrollBarPart::Part::Thumb : ScrollBarPart::Part::None);
        // Must stay alive while the part draws.
        PaintingFor window(m_window);
        part.Draw(*CDC::FromHandle(context), bar);
        // Released before the picture is read and drawn into the widget.
        ReleaseDeviceContext(context);
        QPainter painter(this);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(rect(), ViewSurface(picture));
    }

private:
    HWND m_window;
};

class PageEditor : public QTextEdit {
public:
    PageEditor(QtTextEdit<PageEditor>& owner, QWidget* parent)
        : QTextEdit(parent)
        , m_owner(&owner)
    {
        setFrameShape(QFrame::NoFrame);
        // The parent must be a WindowWidget, as the cast does not check it.
        auto& body = static_cast<WindowWidget*>(parent)->GetBody();
        setVerticalScrollBar(new PageScrollBar(Qt::Vertical, body));
        setHorizontalScrollBar(new PageScrollBar(Qt::Horizontal, body));
        // Pasted text comes in plain, without the formats of its source.
        setAcceptRichText(false);
        document()->setDocumentMargin(2);
        viewport()->setCursor(Qt::ArrowCursor);
        connect(this, &QTextEdit::textChanged, [this] {
            // Also told of a composition that has not become text yet.
            if (auto lines = GetLines(); m_owner && lines != m_lastLines) {
                // Stored before the owner is told, as the control may die there. It is also stored
                // while SetText keeps the owner quiet, so the next comparison starts from the text
                // that was set.
                m_lastLines = lines;
                m_owner->NoteChange();
            }
        });
    }

    void Forget() { m_owner = nullptr; }
    bool IsOwned() const { return m_owner; }
    QString GetLines() const { return toPlainText(); }
    // Replaces the selection, if there is one.
    void Insert(const QString& text) { textCursor().insertText(text); }
    bool HasUndo() const { return document()->isUndoAvailable(); }
    std::pair<int, int> GetRange() const { return { textCursor().selectionStart(), textCursor().selectionEnd() }; }
    void SetRange(int start, int end)
    {
        auto cursor = textCursor();
        // The anchor is set at the start and the cursor moves to the end. The cursor is a copy, so
        // it has to be given back to take effect.
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        setTextCursor(cursor);
    }

protected:
    void inputMethodEvent(QInputMethodEvent* event) override
    {
        if (m_owner)
            m_owner->HandleComposition(
                *event, [this](QInputMethodEvent& fitting) { QTextEdit::inputMethodEvent(&fitting); });
        event->accept();
    }
    void mousePressEvent(QMouseEvent* event) override
    {
        // Only remembered here. A link is followed on release, and only if the mouse is still on
        // the same one, so selecting across a link does not open it.
        m_pressedLink = anchorAt(event->position().toPoint());
        m_isMouseDown = true;
        QTextEdit::mousePressEvent(event);
    }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        QTextEdit::mouseReleaseEvent(event);
        m_isMouseDown = false;
        // Cleared before the owner is told, since the control may die there; nothing of the widget
        // is used after that.
        auto link = std::exchange(m_pressedLink, {});
        if (m_owner && !link.isEmpty() && link == anchorAt(event->position().toPoint()))
            m_owner->NoteLink(link);
    }
    // Without data Qt starts no drag, which would run a loop of its own.
    QMimeData* createMimeDataFromSelection() const override
    {
        // Copying with the keyboard still gets its data, as the mouse button is up then.
        return m_isMouseDown ? nullptr : QTextEdit::createMimeDataFromSelection();
    }
    bool focusNextPrevChild(bool) override { return false; }

private:
    QtTextEdit<PageEditor>* m_owner;
    QString m_lastLines;
    QString m_pressedLink;
    bool m_isMouseDown = false;
};

class QtPageEdit : public QtTextEdit<PageEditor> {
public:
    QtPageEdit(DisplayWindow& window, const TextEditOptions& options)
        : QtTextEdit(window)
    {
        SetOptions(options);
    }

    void SetText(const CString& text) override
    {
        m_isQuiet = true;
        // The quiet lasts until the links are marked, so neither the text nor its formats are told
        // as a change.
        m_editor->setCurrentCharFormat({}); // else the text takes over that of a clicked link
        m_editor->setPlainText(ToLines(text));
        if (m_options.isRich)
            MarkAddresses();
        m_isQuiet = false;
    }

    void SetOptions(const TextEditOptions& options) override
    {
        m_options = options;
        // Also for rich text that was not asked to be multi-line: the shared code then keeps line
        // ends and accepts Enter and Tab.
        m_options.isMultiLine = true;
        // Read-only text can still be selected and its links clicked.
        m_editor->setTextInteractionFlags(options.isReadOnly
                ? Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard | Qt::LinksAccessibleByMouse
                : Qt::TextEditorInteraction);
        m_editor->setLineWrapMode(options.wrapsLines ? QTextEdit::WidgetWidth : QTextEdit::NoWrap);
        // A word that is wider than the field is broken inside rather than cut off.
        m_editor->setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        m_editor->setVerticalScrollBarPolicy(
            options.hasVerticalScroll ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
        m_editor->setHorizontalScrollBarPolicy(
            options.hasHorizontalScroll ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
        // A copy, which has to be set again below.
        auto option = m_editor->document()->defaultTextOption();
        option.setAlignment(options.alignment == 1 ? Qt::AlignHCenter
                : options.alignment == 2           ? Qt::AlignRight
                                                   : Qt::AlignLeft);
        m_editor->document()->setDefaultTextOption(option);
    }

    void ScrollLines(int lines) override
    {
        auto* bar = m_editor->verticalScrollBar();
        // The bar counts in pixels: 3 lines of 16 pixels move it by 48, and a negative number
        // moves it up. Qt keeps the value within the range of the bar.
        bar->setValue(bar->value() + lines * m_editor->fontMetrics().lineSpacing());
    }

    // Lines as they are shown, wrapped ones counted each.
    int GetLineCount() const override { return CountLines(m_editor->document()->characterCount()); }
    int GetFirstVisibleLine() const override
    {
        // Looks half a line below the top edge, so a line that is mostly scrolled out no longer
        // counts as the first. CountLines includes the line itself, and less one gives an index
        // from zero.
        return CountLines(m_editor->cursorForPosition({ 1, m_editor->fontMetrics().lineSpacing() / 2 }).position()) - 1;
    }

private:
    // Nothing else of a text is markup, which could read any file: it may come from anybody.
    void MarkAddresses()
    {
        // An address ends at a space, a quotation mark, an angle bracket or anything outside
        // ASCII, so Chinese text right after it does not become part of the link.
        static const QRegularExpression Address("https?://[!#-;=?-~]+");
        QTextCursor cursor(m_editor->document());
        // One block for all links, so they count as a single change of the document.
        cursor.beginEditBlock();
        for (auto& match : Address.globalMatch(m_editor->GetLines())) {
            // The matches come from the plain text, whose positions are those of the document.
            // Formats do not move them, so later matches stay right.
            cursor.setPosition(static_cast<int>(match.capturedStart()));
            cursor.setPosition(static_cast<int>(match.capturedEnd()), QTextCursor::KeepAnchor);
            QTextCharFormat link;
            link.setAnchor(true);
            link.setAnchorHref(match.captured());
            link.setFontUnderline(true);
            cursor.mergeCharFormat(link);
        }
        cursor.endEditBlock();
    }

    // Up to and with the line of that position.
    int CountLines(int position) const
    {
        m_editor->document()->documentLayout()->documentSize(); // lays out what is due
        int lines = 0;
        for (auto block = m_editor->document()->begin(); block.isValid() && block.position() <= position;
            block = block.next()) {
            // Counted within the paragraph from zero: after 2 earlier lines, a position in the
            // second line here gives 2 + 1 + 1 = 4.
            if (block.contains(position))
                return lines + block.layout()->lineForTextPosition(position - block.position()).lineNumber() + 1;
            // A paragraph without laid out lines still counts as one.
            lines += std::max(1, block.layout()->lineCount());
        }
        // Reached when the position lies behind the last paragraph, as the character count does
        // for GetLineCount; the sum is then the number of all lines.
        return std::max(1, lines);
    }
};

}

std::unique_ptr<NativeTextEdit> CreateTextEdit(DisplayWindow& window, const TextEditOptions& options)
{
    // Only the page editor can mark links, so rich text gets it even on a single line.
    if (options.isMultiLine || options.isRich)
        return std::make_unique<QtPageEdit>(window, options);
    return std::make_unique<QtLineEdit>(window, options);
}
