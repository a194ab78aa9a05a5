/*
 * Declares the window class CWnd, the structures that window messages and calls carry, and
 * functions that work on a bare handle. A CWnd holds its window's handle in m_hWnd, and its inline
 * calls pass that handle on. Messages reach virtual methods and On... handlers; a handler that
 * leaves the rest to its base ends in Default, which repeats the message now being handled. Object
 * and window end separately, so DeleteSelf waits for running handlers, and WindowGuard tells a
 * caller by handle whether the window survived a call.
 */
#pragma once

#include "platform/gdi/dc.h"
#include "platform/sync/queue.h"
#include "platform/win/cmdtarget.h"

#include <memory>
#include <vector>

// PreCreateWindow gets this by plain reference and may change it before the window is made;
// OnCreate gets it as const, when it is too late for that.
struct CREATESTRUCT {
    void* lpCreateParams = nullptr;
    HINSTANCE hInstance = nullptr;
    HMENU hMenu = nullptr; // a child's control id
    HWND hwndParent = nullptr;
    int cy = 0;
    int cx = 0;
    int y = 0;
    int x = 0;
    DWORD style = 0;
    const char* lpszName = nullptr;
    const char* lpszClass = nullptr;
    DWORD dwExStyle = 0;
};

struct NMHDR {
    HWND hwndFrom = nullptr;
    UINT_PTR idFrom = 0;
    UINT code = 0;
};

struct WINDOWPOS {
    HWND hwnd = nullptr;
    HWND hwndInsertAfter = nullptr;
    int x = 0;
    int y = 0;
    int cx = 0;
    int cy = 0;
    UINT flags = 0;
};

struct MINMAXINFO {
    POINT ptReserved;
    POINT ptMaxSize;
    POINT ptMaxPosition;
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};

struct WINDOWPLACEMENT {
    UINT length = sizeof(WINDOWPLACEMENT);
    UINT flags = 0;
    UINT showCmd = 0;
    POINT ptMinPosition;
    POINT ptMaxPosition;
    RECT rcNormalPosition;
};

struct COPYDATASTRUCT {
    DWORD_PTR dwData = 0;
    // The number of bytes at lpData and the one sign of where they end; a receiver that wants a
    // string must build it from pointer and length.
    DWORD cbData = 0;
    const void* lpData = nullptr; // no closing zero
};

struct SCROLLINFO {
    UINT cbSize = sizeof(SCROLLINFO);
    UINT fMask = 0;
    int nMin = 0;
    int nMax = 0;
    UINT nPage = 0;
    int nPos = 0;
    int nTrackPos = 0;
};

struct DRAWITEMSTRUCT {
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    UINT itemAction = 0;
    UINT itemState = 0;
    HWND hwndItem = nullptr;
    HDC hDC = nullptr;
    RECT rcItem;
    DWORD_PTR itemData = 0;
};

struct MEASUREITEMSTRUCT {
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    UINT itemWidth = 0;
    UINT itemHeight = 0;
    DWORD_PTR itemData = 0;
};

struct TRACKMOUSEEVENT {
    DWORD cbSize = sizeof(TRACKMOUSEEVENT);
    DWORD dwFlags = 0;
    HWND hwndTrack = nullptr;
    DWORD dwHoverTime = 0;
};

struct TOOLINFO {
    UINT cbSize = sizeof(TOOLINFO);
    UINT uFlags = 0;
    HWND hwnd = nullptr;
    UINT_PTR uId = 0;
    RECT rect;
    HINSTANCE hinst = nullptr;
    LPTSTR lpszText = nullptr; // LPSTR_TEXTCALLBACK: asked for with TTN_NEEDTEXT; else allocated with new char[]
    LPARAM lParam = 0;
};
// -1 goes through INT_PTR first so that it has a pointer's width: with 64 bits, sixty-four ones.
// The result is a mark to compare with, not an address, so test for it before reading or deleting
// lpszText. A reinterpret_cast can't be a constant expression, hence const and not constexpr, and
// inline gives the whole program one definition.
inline const LPTSTR LPSTR_TEXTCALLBACK = reinterpret_cast<LPTSTR>(static_cast<INT_PTR>(-1));

struct WNDCLASS {
    UINT style = 0;
    HCURSOR hCursor = nullptr;
    HICON hIcon = nullptr;
    HBRUSH hbrBackground = nullptr; // null: nothing is erased
    int cbWndExtra = 0;
    CString lpszClassName;
    // Other processes of this user may find the window by its class name.
    bool isPublic = false;
};

class CFrameWnd;
class CMenu;
class CScrollBar;
struct WindowRecord; // win/record.h

// A window. The object is made first, its window by Create; the object outlives its window, or deletes itself in
// PostNcDestroy with DeleteSelf.
class CWnd : public CCmdTarget {
public:
    DECLARE_DYNCREATE(CWnd)

    CWnd();
    ~CWnd() override;

    // Life
    virtual BOOL Create(const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
        void* param = nullptr);
    BOOL CreateEx(DWORD exStyle, const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent,
        UINT id, void* param = nullptr);
    BOOL CreateEx(DWORD exStyle, const char* className, const char* text, DWORD style, int x, int y, int width,
        int height, HWND parent, HMENU menuOrId, void* param = nullptr);
    // Ends the window, not by itself the object. Where PostNcDestroy calls DeleteSelf the object
    // may be gone on return, so the caller must not touch its members then.
    virtual BOOL DestroyWindow();
    BOOL Attach(HWND window);
    HWND Detach();
    // Takes over a control that a dialog template made.
    BOOL SubclassWindow(HWND window);
    BOOL SubclassDlgItem(UINT id, CWnd* parent);
    static CWnd* FromHandle(HWND window);
    static CWnd* FromHandlePermanent(HWND window); // null for the layer's own controls
    // Reads the member without a test of the object pointer, so it takes an existing object. The
    // result is null for an object that has no window.
    HWND GetSafeHwnd() const { return m_hWnd; }
    operator HWND() const { return m_hWnd; }

    // Null while there is no window. In wndTop and its kin it holds a place in the z-order
    // instead, which is no use for messages or geometry.
    HWND m_hWnd = nullptr;

    // Messages
    LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
    {
        // Without the :: the name would find this member, which takes three arguments, and the
        // call wouldn't compile.
        return ::SendMessage(m_hWnd, message, wParam, lParam);
    }
    // Returns whether the message was queued, not the handler's answer. The handler runs later, so
    // whatever lParam points to must live until then; a local variable of the caller won't do.
    BOOL PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return ::PostMessage(m_hWnd, message, wParam, lParam);
    }
    void SendMessageToDescendants(
        UINT message, WPARAM wParam = 0, LPARAM lParam = 0, BOOL deep = TRUE, BOOL onlyPermanent = FALSE);
    UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, void (*callback)(HWND, UINT, UINT_PTR, DWORD) = nullptr);
    BOOL KillTimer(UINT_PTR id);

    // Painting
    void Invalidate(BOOL erase = TRUE);
    void InvalidateRect(const RECT* rect, BOOL erase = TRUE);
    void InvalidateRgn(CRgn* region, BOOL erase = TRUE);
    void ValidateRect(const RECT* rect);
    void UpdateWindow();
    BOOL RedrawWindow(
        const RECT* rect = nullptr, CRgn* region = nullptr, UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE);
    BOOL GetUpdateRect(RECT* rect, BOOL erase = FALSE);
    void SetRedraw(BOOL on = TRUE);
    void ScrollWindow(int dx, int dy, const RECT* rect = nullptr, const RECT* clip = nullptr);
    CDC* GetDC(); // give it back with ReleaseDC
    int ReleaseDC(CDC* dc);
    void Print(CDC* dc, DWORD flags);

    // Geometry
    void GetClientRect(RECT* rect) const;
    void GetWindowRect(RECT* rect) const;
    void MoveWindow(int x, int y, int width, int height, BOOL repaint = TRUE);
    void MoveWindow(const RECT* rect, BOOL repaint = TRUE);
    BOOL SetWindowPos(const CWnd* after, int x, int y, int width, int height, UINT flags);
    void ClientToScreen(POINT* point) const;
    void ClientToScreen(RECT* rect) const;
    void ScreenToClient(POINT* point) const;
    void ScreenToClient(RECT* rect) const;
    void MapWindowPoints(CWnd* to, POINT* points, UINT count) const;
    void MapWindowPoints(CWnd* to, RECT* rect) const;
    void CenterWindow(CWnd* over = nullptr);
    BOOL GetWindowPlacement(WINDOWPLACEMENT* placement) const;
    BOOL SetWindowPlacement(const WINDOWPLACEMENT* placement);
    int SetWindowRgn(HRGN region, BOOL redraw);
    BOOL SetLayeredWindowAttributes(COLORREF key, BYTE alpha, DWORD flags);
    // Not windows but places, made with the private constructor so that SetWindowPos can take a
    // place and a real window through one parameter. Their class is still incomplete here, so they
    // are only declared and need a definition in a source file.
    static const CWnd wndTop, wndBottom, wndTopMost, wndNoTopMost;

    // State
    BOOL ShowWindow(int command);
    BOOL IsWindowVisible() const;
    BOOL EnableWindow(BOOL enable = TRUE);
    BOOL IsWindowEnabled() const;
    BOOL IsIconic() const;
    CWnd* SetFocus();
    static CWnd* GetFocus();
    CWnd* SetCapture();
    static CWnd* GetCapture();
    CWnd* SetActiveWindow();
    static CWnd* GetActiveWindow();
    BOOL SetForegroundWindow();
    void BringWindowToTop();
    DWORD GetStyle() const;
    DWORD GetExStyle() const;
    BOOL ModifyStyle(DWORD remove, DWORD add, UINT flags = 0);
    BOOL ModifyStyleEx(DWORD remove, DWORD add, UINT flags = 0);
    int GetDlgCtrlID() const;
    int SetDlgCtrlID(int id);

    // Tree
    CWnd* GetParent() const;
    CWnd* SetParent(CWnd* parent);
    CWnd* GetOwner() const;
    void SetOwner(CWnd* owner);
    CWnd* GetDlgItem(int id) const;
    CWnd* GetDescendantWindow(int id, BOOL onlyPermanent = FALSE) const;
    CWnd* GetWindow(UINT relation) const;
    // The first child in z-order, not a top-level window. Repeating GetNextWindow from there until
    // it gives null walks the children from the top down; take the next one before destroying the
    // current.
    CWnd* GetTopWindow() const { return GetWindow(GW_CHILD); }
    CWnd* GetNextWindow(UINT relation = GW_HWNDNEXT) const { return GetWindow(relation); }
    CWnd* GetTopLevelParent() const;
    CWnd* GetTopLevelOwner() const;
    CFrameWnd* GetParentFrame() const;
    CFrameWnd* GetTopLevelFrame() const;
    CWnd* ChildWindowFromPoint(POINT point) const;
    static CWnd* WindowFromPoint(POINT screen);
    // By class name or caption (either may be null); also windows of public classes of this user's other processes.
    static CWnd* FindWindow(const char* className, const char* text);
    BOOL IsChild(const CWnd* window) const;

    // Text, font, icons, menu
    void SetWindowText(const char* text);
    void GetWindowText(CString& text) const;
    int GetWindowText(char* buffer, int size) const;
    int GetWindowTextLength() const;
    void SetFont(CFont* font, BOOL redraw = TRUE);
    CFont* GetFont() const;
    HICON SetIcon(HICON icon, BOOL big);
    HICON GetIcon(BOOL big) const;
    CMenu* GetSystemMenu(BOOL revert) const;

    // Dialog items by id
    void SetDlgItemText(int id, const char* text);
    int GetDlgItemText(int id, CString& text) const;
    void SetDlgItemInt(int id, UINT value, BOOL isSigned = TRUE);
    // 0 can be a typed number or a failure; only `translated` tells them apart. A negative number
    // comes back in a UINT, -5 as 4294967291, so cast the result to int when isSigned is set.
    UINT GetDlgItemInt(int id, BOOL* translated = nullptr, BOOL isSigned = TRUE) const;
    void CheckDlgButton(int id, UINT check);
    UINT IsDlgButtonChecked(int id) const;
    void CheckRadioButton(int first, int last, int checked);
    int GetCheckedRadioButton(int first, int last) const;
    LRESULT SendDlgItemMessage(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    BOOL UpdateData(BOOL saveAndValidate = TRUE);
    void UpdateDialogControls(CCmdTarget* target, BOOL disableIfNoHandler);
    virtual bool IsDialog() const { return false; }

    // Scroll bars
    BOOL SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw = TRUE);
    BOOL GetScrollInfo(int bar, SCROLLINFO* info, UINT mask = SIF_ALL);
    int SetScrollPos(int bar, int position, BOOL redraw = TRUE);
    int GetScrollPos(int bar) const;
    void SetScrollRange(int bar, int low, int high, BOOL redraw = TRUE);
    void GetScrollRange(int bar, int* low, int* high) const;
    int GetScrollLimit(int bar);
    void ShowScrollBar(UINT bar, BOOL show = TRUE);
    BOOL EnableScrollBar(int bar, UINT arrows = ESB_ENABLE_BOTH);

    // Tool tips
    BOOL EnableToolTips(BOOL enable = TRUE);
    static void CancelToolTips(BOOL keys = FALSE);
    // Text put into info->lpszText follows the rule noted at TOOLINFO: from new char[], or
    // LPSTR_TEXTCALLBACK. A pointer to a literal or a local buffer would break whoever frees it.
    virtual INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const;

    // Overridable
    virtual BOOL PreCreateWindow(CREATESTRUCT& create);
    virtual void PreSubclassWindow() { }
    virtual BOOL PreTranslateMessage(MSG* message);
    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    // Does nothing here, so by default the object stays after its window is gone, which is what
    // objects on the stack or inside others need. Call DeleteSelf from an override only for
    // objects made with new.
    virtual void PostNcDestroy() { }
    virtual void DoDataExchange(class CDataExchange*) { }
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

    static const MessageMap* GetThisMessageMap();
    const MessageMap* GetMessageMap() const override { return GetThisMessageMap(); }

    WindowRecord* GetRecord() const;

protected:
    // The return value says whether the message was handled, and the answer goes through result,
    // because 0 is also a proper answer.
    virtual BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    virtual BOOL OnCommand(WPARAM wParam, LPARAM lParam);
    virtual BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result);
    // A notification of this control that its parent left alone; TRUE: handled.
    virtual BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    // The current message once more, unchanged, to the default procedure.
    LRESULT Default();
    // Deletes the object now, or when the outermost of its running handlers has returned.
    void DeleteSelf();

    // What handlers call in their base class when they leave the rest to it.
    int OnCreate(const CREATESTRUCT*) { return static_cast<int>(Default()); }
    void OnDestroy() { Default(); }
    // The arguments are unnamed because they are dropped: Default repeats the message as it came.
    // A handler for a size of 640 by 480 that calls OnSize(0, 320, 240) still passes on 640 by
    // 480.
    void OnSize(UINT, int, int) { Default(); }
    void OnMove(int, int) { Default(); }
    // Works only inside the handler for the same message. Called from a timer handler, this would
    // repeat the timer message instead of painting.
    void OnPaint() { Default(); }
    BOOL OnEraseBkgnd(CDC*) { return static_cast<BOOL>(Default()); }
    void OnShowWindow(BOOL, UINT) { Default(); }
    void OnEnable(BOOL) { Default(); }
    void OnClose() { Default(); }
    void OnActivate(UINT, CWnd*, BOOL) { Default(); }
    int OnMouseActivate(CWnd*, UINT, UINT) { return static_cast<int>(Default()); }
    void OnSetFocus(CWnd*) { Default(); }
    void OnKillFocus(CWnd*) { Default(); }
    void OnKeyDown(UINT, UINT, UINT) { Default(); }
    void OnKeyUp(UINT, UINT, UINT) { Default(); }
    void OnChar(UINT, UINT, UINT) { Default(); }
    void OnSysKeyDown(UINT, UINT, UINT) { Default(); }
    void OnSysCommand(UINT, LPARAM) { Default(); }
    void OnMouseMove(UINT, CPoint) { Default(); }
    void OnMouseLeave() { Default(); }
    BOOL OnMouseWheel(UINT, short, CPoint) { return static_cast<BOOL>(Default()); }
    void OnLButtonDown(UINT, CPoint) { Default(); }
    void OnLButtonUp(UINT, CPoint) { Default(); }
    void OnLButtonDblClk(UINT, CPoint) { Default(); }
    void OnRButtonDown(UINT, CPoint) { Default(); }
    void OnRButtonUp(UINT, CPoint) { Default(); }
    void OnRButtonDblClk(UINT, CPoint) { Default(); }
    void OnCancelMode() { Default(); }
    void OnCaptureChanged(CWnd*) { Default(); }
    void OnContextMenu(CWnd*, CPoint) { Default(); }
    BOOL OnSetCursor(CWnd*, UINT, UINT) { return static_cast<BOOL>(Default()); }
    void OnHScroll(UINT, UINT, CScrollBar*) { Default(); }
    void OnVScroll(UINT, UINT, CScrollBar*) { Default(); }
    void OnTimer(UINT_PTR) { Default(); }
    HBRUSH OnCtlColor(CDC*, CWnd*, UINT) { return reinterpret_cast<HBRUSH>(Default()); }
    UINT OnGetDlgCode() { return static_cast<UINT>(Default()); }
    void OnGetMinMaxInfo(MINMAXINFO*) { Default(); }
    BOOL OnCopyData(CWnd*, COPYDATASTRUCT*) { return static_cast<BOOL>(Default()); }
    void OnNcCalcSize(BOOL, RECT*) { Default(); }
    UINT OnNcHitTest(CPoint) { return static_cast<UINT>(Default()); }
    void OnNcPaint() { Default(); }
    void OnNcLButtonDown(UINT, CPoint) { Default(); }
    void OnNcMouseMove(UINT, CPoint) { Default(); }
    void OnSysColorChange() { Default(); }
    void OnInitMenuPopup(CMenu*, UINT, BOOL) { Default(); }

private:
    // Private, so outside code can't make a CWnd from a number, and explicit, so none turns into
    // one unnoticed. The type has a pointer's width, which keeps a negative place intact in the
    // cast.
    explicit CWnd(std::intptr_t place)
        : m_hWnd(reinterpret_cast<HWND>(place))
    {
    } // wndTop and its kin

    friend class WindowDispatcher; // win/dispatch.h
    // Marks a deletion put off by DeleteSelf because handlers still run; deleting at once would
    // leave them returning into a destroyed object.
    bool m_isDeletionDue = false;
    // A handle rather than a CWnd pointer: it doesn't dangle when the owner's object goes, and
    // ::IsWindow can test it.
    HWND m_hWndOwner = nullptr;
};

// Tells after a send, a menu or a dialog whether the window is still the same and alive.
class WindowGuard {
public:
    // Copies the handle and forgets the object, which may be deleted during the guarded call. Make
    // the guard before that call, with a pointer that isn't null.
    explicit WindowGuard(const CWnd* window)
        : m_window(window->GetSafeHwnd())
    {
    }
    // Test it straight after the call; on false, return without touching a member.
    explicit operator bool() const { return ::IsWindow(m_window); }

private:
    HWND m_window;
};

// The name of a class with these properties; registered when it is new.
const char* AfxRegisterWndClass(
    UINT classStyle, HCURSOR cursor = nullptr, HBRUSH background = nullptr, HICON icon = nullptr);
BOOL AfxRegisterClass(const WNDCLASS& windowClass);
BOOL GetClassInfo(const char* className, WNDCLASS* windowClass);
int GetClassName(HWND window, char* buffer, int size);

// By handle, for registries that keep bare handles.
HWND GetParent(HWND window);
// Inside a CWnd method the member of the same name hides these, so such calls need ::.
HWND GetDlgItem(HWND parent, int id);
int GetDlgCtrlID(HWND window);
BOOL IsWindowVisible(HWND window);
BOOL IsWindowEnabled(HWND window);
BOOL EnableWindow(HWND window, BOOL enable);
BOOL ShowWindow(HWND window, int command);
BOOL DestroyWindow(HWND window);
BOOL GetWindowRect(HWND window, RECT* rect);
BOOL GetClientRect(HWND window, RECT* rect);
HWND SetFocus(HWND window);
HWND GetFocus();
HWND GetCapture();
HWND SetCapture(HWND window);
BOOL ReleaseCapture();
HWND GetActiveWindow();
HWND WindowFromPoint(POINT screen);
HWND FindWindow(const char* className, const char* text); // as CWnd::FindWindow
// Pointer-wide in spite of the name, so a pointer stored with SetWindowLong comes back whole in a
// 64-bit program.
INT_PTR GetWindowLong(HWND window, int index);
INT_PTR SetWindowLong(HWND window, int index, INT_PTR value);
BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase);
BOOL UpdateWindow(HWND window);
BOOL TrackMouseEvent(TRACKMOUSEEVENT* track);
BOOL GetCursorPos(POINT* point);
BOOL SetCursorPos(int x, int y);
BOOL ClipCursor(const RECT* screen);
HCURSOR SetCursor(HCURSOR cursor);
// As of the message in hand; the high bit of the 16 says "down".
short GetKeyState(int virtualKey);
short GetAsyncKeyState(int virtualKey);
// In z-order, this thread's top-level windows; FALSE from the callback ends it.
BOOL EnumThreadWindows(DWORD threadId, BOOL (*callback)(HWND, LPARAM), LPARAM param);
BOOL EnumChildWindows(HWND parent, BOOL (*callback)(HWND, LPARAM), LPARAM param);
