#pragma once

#include "platform/win/wnd.h"

#include <memory>

// A window class of the layer's own: button, edit, list ... What the control does and remembers belongs to its window
// and stays with it, whatever object stands in front: CButton and its kin are thin and only send messages.
class ControlBehaviour {
public:
    explicit ControlBehaviour(HWND window)
        : m_window(window)
    {
    }
    virtual ~ControlBehaviour() = default;

    // Receives what no message map took, from WM_NCCREATE to WM_NCDESTROY. What it leaves alone it passes on to
    // DefaultProcedure(m_window, ...).
    virtual LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) = 0;

protected:
    HWND m_window;
};

struct ControlClass {
    WNDCLASS windowClass; // its name is compared without case
    std::unique_ptr<ControlBehaviour> (*makeBehaviour)(HWND window) = nullptr;
    // For controls that a template makes; null: a plain CWnd.
    CWnd* (*makeObject)() = nullptr;
};
// Once for each class, before its first window: static const bool registered = RegisterControlClass({ ... });
bool RegisterControlClass(const ControlClass& controlClass);

template <class Behaviour> std::unique_ptr<ControlBehaviour> MakeBehaviour(HWND window)
{
    return std::make_unique<Behaviour>(window);
}
template <class Object> CWnd* MakeControlObject()
{
    return new Object;
}

// A control of a template, with an object that the layer owns until somebody subclasses the window. Null when it fails.
CWnd* CreateTemplateControl(
    DWORD exStyle, const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id);

// The state behind this window; null for other classes.
template <class Behaviour> Behaviour* GetBehaviour(HWND window);

// What every window does with a message that nobody took.
LRESULT DefaultProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// To the parent, as it expects them: WM_COMMAND and WM_NOTIFY. The control may be gone afterwards.
LRESULT NotifyCommand(HWND control, UINT code);
LRESULT NotifyParent(HWND control, NMHDR& header, UINT code); // fills the header

// A sibling covers this child wholly, or does no longer: it stays visible for the program but is not painted meanwhile.
void SetBehind(HWND child, bool isBehind);

// For transparent controls: what the parent painted beneath. From then on the control is painted anew after its parent.
void DrawParentBackground(HWND control, CDC& dc);

// Sees a window's messages before its procedure; the last added is asked first.
class MessageObserver {
public:
    virtual ~MessageObserver() = default;
    // True: swallowed, `result` is the answer.
    virtual bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) = 0;
};
void AddMessageObserver(HWND window, MessageObserver* observer);
void RemoveMessageObserver(HWND window, MessageObserver* observer);

ControlBehaviour* GetBehaviourOf(HWND window);
template <class Behaviour> Behaviour* GetBehaviour(HWND window)
{
    return dynamic_cast<Behaviour*>(GetBehaviourOf(window));
}
