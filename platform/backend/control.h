#pragma once

#include "platform/backend/display.h"

#include <functional>

// The text fields and lists that Qt edits for us. win/ and ctl/ hold the record and speak messages; the widget behind
// `NativeControl` follows. Notifications call back synchronously on the UI thread.

class NativeControl {
public:
    virtual ~NativeControl() = default;
    // The border that the window draws around it; kept when the window's size changes.
    virtual void SetMargins(const CRect& margins) = 0;
    virtual void SetFont(const struct FontDescription& font) = 0;
    virtual void SetColors(COLORREF text, COLORREF background) = 0;
    virtual void SetEnabled(bool enabled) = 0;
    // The control as it looks now, for printing and pictures.
    virtual void PaintTo(Surface& target, CPoint at) = 0;
};

struct TextEditOptions {
    bool isMultiLine = false;
    bool isReadOnly = false;
    bool isPassword = false;
    bool isNumber = false; // its keys pass no input method
    bool isRich = false;
    bool wrapsLines = true;
    bool hasVerticalScroll = false;
    bool hasHorizontalScroll = false;
    int alignment = 0; // ES_LEFT, ES_CENTER, ES_RIGHT
};

class NativeTextEdit : public NativeControl {
public:
    // Lines end with CR LF.
    virtual CString GetText() const = 0;
    virtual void SetText(const CString& text) = 0;
    virtual void SetOptions(const TextEditOptions& options) = 0;
    // Positions are UTF-8 byte offsets.
    virtual void SetSelection(int start, int end) = 0;
    virtual void GetSelection(int& start, int& end) const = 0;
    virtual void ReplaceSelection(const CString& text, bool canUndo) = 0;
    // Big5 units (ASCII 1, else 2); 0: no limit.
    virtual void SetLimit(int units) = 0;
    virtual bool CanUndo() const = 0;
    virtual void Undo() = 0;
    virtual void Cut() = 0;
    virtual void Copy() = 0;
    virtual void Paste() = 0;
    virtual void ScrollLines(int lines) = 0;
    virtual int GetLineCount() const = 0;
    virtual int GetFirstVisibleLine() const = 0;
    virtual bool IsComposing() const = 0;
    virtual void SetPlaceholder(const CString& text) = 0;
    // The key or click that the program did not take: the widget's own handling. Characters come as WM_CHAR, the other
    // keys as WM_KEYDOWN.
    virtual void HandleKey(const struct MSG& message) = 0;
    virtual void HandleMouse(const struct MSG& message) = 0;

    std::function<void()> onChanged;
    // What the user types, pastes or composes, before it takes the place of the selection. Emptied, it is refused.
    std::function<void(CString& input)> onInput;
    std::function<void(bool started)> onComposition;
    std::function<void(const CString& link)> onLink;
};

// Makes the widget inside the window's own widget, filling its client area.
std::unique_ptr<NativeTextEdit> CreateTextEdit(DisplayWindow& window, const TextEditOptions& options);
