#pragma once

#include "platform/win/record.h"

// How messages reach windows, and what the sources of win/ share. Programs need none of it.

// One handler that runs: the stack of them tells which message is in hand and which objects must not go yet.
struct DispatchFrame {
    DispatchFrame* previous;
    CWnd* target; // null once it was deleted
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
};

class WindowDispatcher {
public:
    static LRESULT Call(void* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    // The innermost running message of this object.
    static DispatchFrame* FindFrame(const CWnd* target);
    static int GetDepth();
    // At once, or when the last of its handlers has returned.
    static void DeleteWhenIdle(CWnd* object);
    static void ForgetObject(CWnd* object);
    static void SetHandle(CWnd* object, HWND window) { object->m_hWnd = window; }
    static BOOL Reflect(CWnd* control, UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
    {
        return control->OnChildNotify(message, wParam, lParam, result);
    }
};

// What a class does with a window message; cached for each class and message.
const MessageEntry* FindMessageEntry(const MessageMap* map, UINT message);

// Null in a program without a display. Its first caller's thread becomes the one that has input.
Display* FindDisplay();
bool HasInput();

// ---- life.cpp
WindowRecord* CreateWindowRecord(CWnd* object, CREATESTRUCT& create);
const WindowClass* FindWindowClass(const char* name);
void BuryRecord(std::unique_ptr<WindowRecord> record);
// Frees what died in handlers that have returned since.
void EmptyGraveyard();

// ---- place.cpp
void Restack(WindowRecord& record, HWND after);
// `rect` is the whole window; sends what belongs to it. The window may be gone afterwards.
void PlaceWindow(WindowRecord& record, HWND after, const CRect& rect, UINT flags);
// The same without the window manager's frame, which changes when a window is maximised.
CRect BoundsOf(const WindowRecord& record);
void PlaceBounds(WindowRecord& record, CRect bounds, UINT flags = 0);
// After `sizeType` and rectangle changed by the user or the window manager.
void TakeDisplayBounds(WindowRecord& record);
void ApplyWindowState(WindowRecord& record, int sizeType);
void UpdateClientRect(WindowRecord& record);
// Brings the window and its visible children to the screen when all its parents are there.
void ShowOnDisplay(WindowRecord& record);
void ShowRecord(WindowRecord& record, bool activate);
void HideWindow(WindowRecord& record);
void DropSurfaces(WindowRecord& record);
CRect GetWorkArea(const WindowRecord& record); // of the monitor that shows most of it
WindowRecord* GetTopLevel(WindowRecord& record);
bool IsInside(const WindowRecord* record, const WindowRecord& ancestor);

// ---- focus.cpp
void LeaveWindow(WindowRecord& record); // before it is hidden, disabled or dies: no focus, capture or tracking in it
// A disabled window was chosen: the dialog for which it waits comes forward. False: there is none.
bool ActivateDialogOver(const WindowRecord& disabled);
// WA_ACTIVE, WA_CLICKACTIVE; null: the application lost it. What the display reported it is not asked for again: two
// reports on their way would answer each other for ever.
void ActivateWindow(WindowRecord* topLevel, int how, bool isReported = false);
void LeaveInactive(const WindowRecord& pressed); // the press that activated it was meant for what lay above it
void NoteMinimized(bool isMinimized); // or restored
void NoteKeyWindow(const WindowRecord* topLevel); // to which the display sent the key in hand, if there is one
// An open menu ends with the active window, but learns of that only with the next message.
void WakeMessageFilter();
bool HasMessageFilter();
LRESULT DefaultActivate(WindowRecord& record, WPARAM wParam);

// ---- input.cpp
bool AddressInput(MSG& message);
bool AsksForMenu(UINT message, WPARAM key); // F10, or Alt pressed and released alone
// The press did something else than it was meant for: the next one isn't the second of a double click, and a key that
// is held or released does no more.
void ForgetPress();
void ShowCursorNow(); // once for many changes
void StopMouseTracking(const WindowRecord& record);
void NoteComing(WindowRecord& window); // it was hidden until now, or behind another one
void NoteGoing(const WindowRecord& topLevel); // it was hidden: the release of the key that did it may reach no window
LRESULT DefaultSetCursor(WindowRecord& record, WPARAM wParam, LPARAM lParam);

// ---- paint.cpp
void InvalidateWindow(WindowRecord& record, const CRect* rect, bool erase, bool withChildren);
bool IsCoveredByChildren(const WindowRecord& record); // no pixel of the client area shows
LRESULT DefaultPaint(WindowRecord& record);
LRESULT DefaultEraseBackground(WindowRecord& record, HDC dc);
LRESULT DefaultPrint(WindowRecord& record, HDC dc, LPARAM flags);
std::int64_t ShowPainted(std::int64_t now);

// ---- frame.cpp: borders and scroll bars
void DefaultCalcSize(const WindowRecord& record, RECT& rect);
LRESULT DefaultHitTest(WindowRecord& record, CPoint screen);
void DrawWindowFrame(WindowRecord& record);
void PressScrollBar(WindowRecord& record, int bar, CPoint screen);
