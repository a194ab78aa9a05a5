/*
 * Turns a list of handler lines into a static table whose entries hold a message number, a code,
 * an id range and a pointer to a function generated for that handler. When that function is
 * called, an unpacker splits wParam and lParam into a tuple, CallMethod passes as many leading
 * values as the handler declares, and the answer becomes an LRESULT. Handler and unpacker are
 * template arguments, so an entry carries no state, and unsuitable parameters fail to compile.
 * DECLARE_MESSAGE_MAP goes into the class, BEGIN and END around the entries in a source file; each
 * map also leads to its base's map.
 */
#pragma once

#include "platform/win/wnd.h"

#include <tuple>
#include <utility>

// Message maps:
//     BEGIN_MESSAGE_MAP(CClockWnd, CWnd)
//         ON_WM_PAINT()
//         ON_COMMAND(IDC_RESET, OnReset)
//     END_MESSAGE_MAP()
// A handler may leave out trailing parameters that it does not use.

struct NotifyCall {
    // In a notification call, lParam points to this pair and not to the NMHDR itself, so whoever
    // dispatches WM_NOTIFY through a map must wrap the header first.
    NMHDR* header;
    // The handler gets this pointer as a parameter and writes its answer through it. That is
    // separate from the LRESULT of Call, which is 0 for a void handler.
    LRESULT* result;
};

namespace message_map {

// Declared but not defined, so that anything other than a pointer to a member function stops the
// compilation here.
template <class Method> struct MethodTraits;
template <class R, class C, class... A> struct MethodTraits<R (C::*)(A...)> {
    using Result = R;
    using Class = C;
    // The number of parameters that the handler declares; CallMethod passes just that many values.
    static constexpr std::size_t Arity = sizeof...(A);
};
// A const handler is described by its non-const counterpart, so the rest of the code needs no
// second case.
template <class R, class C, class... A> struct MethodTraits<R (C::*)(A...) const> : MethodTraits<R (C::*)(A...)> { };

// Handlers may return handles, such as a brush, as well as numbers and BOOLs. A pointer needs
// reinterpret_cast and a number static_cast; if constexpr keeps the unfitting cast from being
// compiled.
template <class T> LRESULT ToResult(T value)
{
    if constexpr (std::is_pointer_v<T>)
        return reinterpret_cast<LRESULT>(value);
    else
        return static_cast<LRESULT>(value);
}

// Index runs from 0 to one less than the handler's parameter count, so the handler gets the front
// of the tuple. With Size and OnSize(UINT type, int cx), Index is 0, 1 and the height is dropped.
template <auto Method, class Arguments, std::size_t... Index>
decltype(auto) CallWithFirst(CCmdTarget& target, const Arguments& arguments, std::index_sequence<Index...>)
{
    // The class comes from the method pointer, so for an inherited handler it is the base that
    // declares it. The cast is not checked at run time: a map may be used only with targets of its
    // own class or derived ones.
    auto& self = static_cast<typename MethodTraits<decltype(Method)>::Class&>(target);
    // The tuple is const, so a handler can take values, pointers or const references, but no
    // reference through which it would change an argument.
    return (self.*Method)(std::get<Index>(arguments)...);
}

// The common path of all entries: it checks the parameter count, calls the handler and makes an
// LRESULT of what it returns.
template <auto Method, class Arguments> LRESULT CallMethod(CCmdTarget& target, const Arguments& arguments)
{
    using Traits = MethodTraits<decltype(Method)>;
    // Size gives three values, so OnSize may declare none to three parameters; a fourth is
    // reported here rather than deep inside std::get.
    static_assert(Traits::Arity <= std::tuple_size_v<Arguments>, "this message has fewer parameters");
    // A void result cannot be passed to ToResult, hence a branch of its own that is chosen at
    // compile time.
    if constexpr (std::is_void_v<typename Traits::Result>) {
        CallWithFirst<Method>(target, arguments, std::make_index_sequence<Traits::Arity> {});
        // A void handler answers 0. Where 0 has a meaning of its own, as for WM_ERASEBKGND, the
        // handler must return a value.
        return 0;
    } else
        return ToResult(CallWithFirst<Method>(target, arguments, std::make_index_sequence<Traits::Arity> {}));
}

// How the parameters of a family of messages are unpacked.
inline CWnd* WindowOf(std::uintptr_t handle)
{
    return CWnd::FromHandle(reinterpret_cast<HWND>(handle));
}
// Both raw words, for messages that the program defines itself; the handler casts them.
inline auto Plain(const MessageCall& call)
{
    return std::tuple(call.wParam, call.lParam);
}
// With an empty tuple the handler must not declare any parameter.
inline auto Nothing(const MessageCall&)
{
    return std::tuple<>();
}
// The record belongs to the sender, and the handler gets its address, not a copy. That lets
// OnGetMinMaxInfo change the limits in place.
template <class Record> auto RecordIn(const MessageCall& call)
{
    return std::tuple(reinterpret_cast<Record*>(call.lParam));
}
// The low word is the width and the high word the height: lParam 0x00C80140 gives 320 and 200.
inline auto Size(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(call.wParam), GET_X_LPARAM(call.lParam), GET_Y_LPARAM(call.lParam));
}
// The halves are read as signed, because a window can lie left of or above the origin: a low word
// of 0xFFF6 is -10, not 65526.
inline auto Position(const MessageCall& call)
{
    return std::tuple(GET_X_LPARAM(call.lParam), GET_Y_LPARAM(call.lParam));
}
// For client messages the first value holds the key and button flags; the WM_NC messages that use
// this too put the hit-test code there.
inline auto Mouse(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(call.wParam), CPoint(call.lParam));
}
// The turn must go through short to keep its sign: a high word of 0xFF88 is -120, one notch
// towards the user, and would otherwise arrive as 65416.
inline auto Wheel(const MessageCall& call)
{
    return std::tuple(
        static_cast<UINT>(LOWORD(call.wParam)), static_cast<short>(HIWORD(call.wParam)), CPoint(call.lParam));
}
// Key or character, repeat count, flags. lParam 0x001E0001 gives a count of 1 and flags of 0x001E.
// The cast to an unsigned type comes first because bit 31 is set when a key is released.
inline auto Key(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(call.wParam),
        static_cast<UINT>(LOWORD(static_cast<std::uintptr_t>(call.lParam))),
        static_cast<UINT>(HIWORD(static_cast<std::uintptr_t>(call.lParam))));
}
// For the focus messages this is the other window, which lost or gets the focus; there may be
// none.
inline auto Window(const MessageCall& call)
{
    return std::tuple(WindowOf(call.wParam));
}
// WM_CAPTURECHANGED names the window that gains the capture in lParam, not in wParam.
inline auto WindowInL(const MessageCall& call)
{
    return std::tuple(WindowOf(static_cast<std::uintptr_t>(call.lParam)));
}
inline auto Flag(const MessageCall& call)
{
    return std::tuple(static_cast<BOOL>(call.wParam), static_cast<UINT>(call.lParam));
}
// The code is passed on unmasked. For WM_SYSCOMMAND the system uses the low four bits itself, so
// OnSysCommand must compare code & 0xFFF0: 0xF012 stands for SC_MOVE, 0xF010.
inline auto Code(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(call.wParam), call.lParam);
}
inline auto Timer(const MessageCall& call)
{
    return std::tuple(static_cast<UINT_PTR>(call.wParam));
}
inline auto Context(const MessageCall& call)
{
    return std::tuple(CDC::FromHandle(reinterpret_cast<HDC>(call.wParam)));
}
// Window, hit-test code, mouse message. WM_SETCURSOR and WM_MOUSEACTIVATE are packed alike and
// share this, though for the latter the window is the top-level one.
inline auto Cursor(const MessageCall& call)
{
    return std::tuple(WindowOf(call.wParam), static_cast<UINT>(LOWORD(static_cast<std::uintptr_t>(call.lParam))),
        static_cast<UINT>(HIWORD(static_cast<std::uintptr_t>(call.lParam))));
}
// The point is in screen coordinates, so a handler converts it before it compares it with client
// rectangles.
inline auto Menu(const MessageCall& call)
{
    return std::tuple(WindowOf(call.wParam), CPoint(call.lParam));
}
// The order is that of the handler, not of the words: state from the low half of wParam, then the
// other window from lParam, then the minimized flag from the high half of wParam.
inline auto Activation(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(LOWORD(call.wParam)), WindowOf(static_cast<std::uintptr_t>(call.lParam)),
        static_cast<BOOL>(HIWORD(call.wParam)));
}
// The position has only 16 bits: 70000 arrives as 4464, so longer ranges must be asked of the
// scroll bar. The window's own scroll bars send a null lParam. The cast to CScrollBar is
// unchecked, and sliders send these messages too.
inline auto Scroll(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(LOWORD(call.wParam)), static_cast<UINT>(HIWORD(call.wParam)),
        reinterpret_cast<CScrollBar*>(WindowOf(static_cast<std::uintptr_t>(call.lParam))));
}
// The data is the sender's and valid only during the call; a handler that needs it later must copy
// it.
inline auto CopyData(const MessageCall& call)
{
    return std::tuple(WindowOf(call.wParam), reinterpret_cast<COPYDATASTRUCT*>(call.lParam));
}
// One type serves both forms of the message: when the flag is TRUE, lParam points to
// NCCALCSIZE_PARAMS, which begins with its rectangles. The handler changes the rectangle in place.
inline auto NcCalcSize(const MessageCall& call)
{
    return std::tuple(static_cast<BOOL>(call.wParam), reinterpret_cast<RECT*>(call.lParam));
}
// The dragged edge, and the rectangle that the window is about to take; the handler limits the
// size by changing it through the pointer.
inline auto Sizing(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(call.wParam), reinterpret_cast<RECT*>(call.lParam));
}
inline auto PointOnly(const MessageCall& call)
{
    return std::tuple(CPoint(call.lParam));
}
// Unlike windows and contexts, the menu is not looked up by FromHandle: wParam itself is taken as
// the CMenu pointer. After it come the index in the parent menu and whether it is the window menu.
inline auto PopupMenu(const MessageCall& call)
{
    return std::tuple(reinterpret_cast<CMenu*>(call.wParam),
        static_cast<UINT>(LOWORD(static_cast<std::uintptr_t>(call.lParam))),
        static_cast<BOOL>(HIWORD(static_cast<std::uintptr_t>(call.lParam))));
}
// WM_CTLCOLOR*: context, control, kind (message - WM_CTLCOLORMSGBOX).
inline auto ControlColor(const MessageCall& call)
{
    // The messages are numbered in a row, so the difference is the CTLCOLOR_ kind:
    // WM_CTLCOLORSTATIC, 0x138, less 0x132 gives 6, CTLCOLOR_STATIC.
    return std::tuple(CDC::FromHandle(reinterpret_cast<HDC>(call.wParam)),
        WindowOf(static_cast<std::uintptr_t>(call.lParam)), call.message - WM_CTLCOLORMSGBOX);
}
// The control handles its own color here, so it is not passed. WM_REFLECT must be taken off as
// well, or the kind would be too large by that amount.
inline auto ReflectedColor(const MessageCall& call)
{
    return std::tuple(
        CDC::FromHandle(reinterpret_cast<HDC>(call.wParam)), call.message - WM_REFLECT - WM_CTLCOLORMSGBOX);
}
// The whole of wParam is the id, while a raw WM_COMMAND has the notification code in its high
// word; the code must have been split off before an entry is called.
inline auto CommandId(const MessageCall& call)
{
    return std::tuple(static_cast<UINT>(call.wParam));
}
// The handler answers by changing the CCmdUI, for instance by enabling or checking the item;
// nothing is returned.
inline auto CommandUI(const MessageCall& call)
{
    return std::tuple(reinterpret_cast<CCmdUI*>(call.lParam));
}
inline auto Notification(const MessageCall& call)
{
    auto* notify = reinterpret_cast<NotifyCall*>(call.lParam);
    return std::tuple(notify->header, notify->result);
}
// Puts the id in front, as one handler serves several controls: id, header, result.
inline auto RangeNotification(const MessageCall& call)
{
    return std::tuple_cat(CommandId(call), Notification(call));
}

// The function whose address stands in the table. Each pair of handler and unpacker gets an
// instance of its own, all with the same signature. It reports the message as handled whatever the
// handler returned.
template <auto Method, auto Unpack> bool Call(CCmdTarget& target, const MessageCall& call, LRESULT& result)
{
    result = CallMethod<Method>(target, Unpack(call));
    return true;
}

// The handler's own answer says whether it handled the call.
template <auto Method, auto Unpack> bool CallOptional(CCmdTarget& target, const MessageCall& call, LRESULT&)
{
    // The result is left as it was, since the return value is used up as the answer. A void
    // handler would count as never having handled the call, because CallMethod gives 0 for it.
    return CallMethod<Method>(target, Unpack(call)) != 0;
}

// Both windows get WM_MDIACTIVATE with the old one in wParam and the new one in lParam.
template <auto Method> bool CallActivation(CCmdTarget& target, const MessageCall& call, LRESULT& result)
{
    auto* activated = WindowOf(static_cast<std::uintptr_t>(call.lParam));
    auto* deactivated = WindowOf(call.wParam);
    // When A gives way to B, B's handler gets TRUE, B, A and A's handler gets FALSE, B, A. The
    // flag compares object addresses, which is why this needs the target and cannot be a plain
    // unpacker.
    result = CallMethod<Method>(target, std::tuple(static_cast<BOOL>(activated == &target), activated, deactivated));
    return true;
}

// Leaves out the closing entry that END_MESSAGE_MAP adds: three handlers make an array of four and
// a count of 3. That entry also keeps the array of an empty map from having no elements.
template <std::size_t Count> constexpr std::size_t CountOf(const MessageEntry (&)[Count])
{
    return Count - 1;
}

}

// The virtual function finds the map of the object's real class; the static one lets a derived map
// name its base's map without an object. Members declared after this macro are protected until
// another access label follows.
#define DECLARE_MESSAGE_MAP()                                                                                          \
protected:                                                                                                             \
    static const MessageMap* GetThisMessageMap();                                                                      \
    const MessageMap* GetMessageMap() const override;

// Base must have a static GetThisMessageMap of its own. BaseMap derives from Base to reach that
// protected function and is never constructed. ThisClass is what the entry macros refer to, so
// they work only between BEGIN and END.
#define BEGIN_MESSAGE_MAP(Class, Base)                                                                                 \
    const MessageMap* Class::GetMessageMap() const                                                                     \
    {                                                                                                                  \
        return GetThisMessageMap();                                                                                    \
    }                                                                                                                  \
    const MessageMap* Class::GetThisMessageMap()                                                                       \
    {                                                                                                                  \
        using ThisClass = Class;                                                                                       \
        struct BaseMap : Base {                                                                                        \
            static const MessageMap* Get()                                                                             \
            {                                                                                                          \
                return Base::GetThisMessageMap();                                                                      \
            }                                                                                                          \
        };                                                                                                             \
        static const MessageEntry entries[] = {

// Adds the closing entry, which CountOf leaves out. Table and map are static, so the returned
// address stays valid; the base's map is stored as a function and fetched on request, not while
// this one is set up.
#define END_MESSAGE_MAP()                                                                                              \
    {                                                                                                                  \
        0, 0, 0, 0, nullptr                                                                                            \
    }                                                                                                                  \
    }                                                                                                                  \
    ;                                                                                                                  \
    static const MessageMap map { &BaseMap::Get, entries, message_map::CountOf(entries) };                             \
    return &map;                                                                                                       \
    }

// The comma is part of the macro, so entries follow one another without separators. An unpacker
// such as RecordIn<CREATESTRUCT> can be given, but a comma within its angle brackets would split
// the macro's argument.
#define MESSAGE_ENTRY(message, Method, unpack)                                                                         \
    { message, 0, 0, 0, &message_map::Call<&ThisClass::Method, &message_map::unpack> },

#define ON_MESSAGE(message, Method) MESSAGE_ENTRY(message, Method, Plain)

// Ids are cut to 16 bits, so an id of -1 is stored as 65535. A single id is a range with equal
// ends, and the call argument chooses between Call and CallOptional.
#define COMMAND_ENTRY(code, first, last, Method, call, unpack)                                                         \
    { WM_COMMAND, static_cast<UINT>(code), static_cast<WORD>(first), static_cast<WORD>(last),                          \
        &message_map::call<&ThisClass::Method, &message_map::unpack> },
#define ON_COMMAND(id, Method) COMMAND_ENTRY(CN_COMMAND, id, id, Method, Call, Nothing)
#define ON_COMMAND_RANGE(first, last, Method) COMMAND_ENTRY(CN_COMMAND, first, last, Method, Call, CommandId)
// The handler takes the id and must return a BOOL: FALSE leaves the command unhandled.
#define ON_COMMAND_EX(id, Method) COMMAND_ENTRY(CN_COMMAND, id, id, Method, CallOptional, CommandId)
#define ON_COMMAND_EX_RANGE(first, last, Method) COMMAND_ENTRY(CN_COMMAND, first, last, Method, CallOptional, CommandId)
#define ON_UPDATE_COMMAND_UI(id, Method) COMMAND_ENTRY(CN_UPDATE_COMMAND_UI, id, id, Method, Call, CommandUI)
#define ON_UPDATE_COMMAND_UI_RANGE(first, last, Method)                                                                \
    COMMAND_ENTRY(CN_UPDATE_COMMAND_UI, first, last, Method, Call, CommandUI)
// The code is narrowed to 16 bits before the entry widens it to UINT; a negative code thus becomes
// its low word, not a huge number.
#define ON_CONTROL(code, id, Method) COMMAND_ENTRY(static_cast<WORD>(code), id, id, Method, Call, Nothing)
#define ON_CONTROL_RANGE(code, first, last, Method)                                                                    \
    COMMAND_ENTRY(static_cast<WORD>(code), first, last, Method, Call, CommandId)
// 0 is the value of BN_CLICKED.
#define ON_BN_CLICKED(id, Method) ON_CONTROL(0, id, Method)

// Notification codes are compared by their low 16 bits.
#define NOTIFY_ENTRY(code, first, last, Method, call, unpack)                                                          \
    { WM_NOTIFY, static_cast<WORD>(code), static_cast<WORD>(first), static_cast<WORD>(last),                           \
        &message_map::call<&ThisClass::Method, &message_map::unpack> },
// Common control codes are negative: LVN_ITEMCHANGED, -101, is stored as 0xFF9B. The cast keeps
// such codes from being a narrowing error in the braces.
#define ON_NOTIFY(code, id, Method) NOTIFY_ENTRY(code, id, id, Method, Call, Notification)
#define ON_NOTIFY_RANGE(code, first, last, Method) NOTIFY_ENTRY(code, first, last, Method, Call, RangeNotification)
#define ON_NOTIFY_EX_RANGE(code, first, last, Method)                                                                  \
    NOTIFY_ENTRY(code, first, last, Method, CallOptional, RangeNotification)

// No id is given, because the control itself is the receiver. Adding WM_REFLECT keeps these
// entries apart from commands that the control gets from its own children.
#define ON_CONTROL_REFLECT(code, Method)                                                                               \
    { WM_REFLECT + WM_COMMAND, static_cast<WORD>(code), 0, 0,                                                          \
        &message_map::Call<&ThisClass::Method, &message_map::Nothing> },
#define ON_CONTROL_REFLECT_EX(code, Method)                                                                            \
    { WM_REFLECT + WM_COMMAND, static_cast<WORD>(code), 0, 0,                                                          \
        &message_map::CallOptional<&ThisClass::Method, &message_map::Nothing> },
#define ON_NOTIFY_REFLECT(code, Method)                                                                                \
    { WM_REFLECT + WM_NOTIFY, static_cast<WORD>(code), 0, 0,                                                           \
        &message_map::Call<&ThisClass::Method, &message_map::Notification> },

#define CONTROL_COLOR_ENTRY(message, Method) MESSAGE_ENTRY(message, Method, ControlColor)
// One handler for seven messages; its third parameter tells them apart. It should return a brush,
// which ToResult turns into the answer.
#define ON_WM_CTLCOLOR()                                                                                               \
    CONTROL_COLOR_ENTRY(WM_CTLCOLORMSGBOX, OnCtlColor)                                                                 \
    CONTROL_COLOR_ENTRY(WM_CTLCOLOREDIT, OnCtlColor)                                                                   \
    CONTROL_COLOR_ENTRY(WM_CTLCOLORLISTBOX, OnCtlColor)                                                                \
    CONTROL_COLOR_ENTRY(WM_CTLCOLORBTN, OnCtlColor)                                                                    \
    CONTROL_COLOR_ENTRY(WM_CTLCOLORDLG, OnCtlColor)                                                                    \
    CONTROL_COLOR_ENTRY(WM_CTLCOLORSCROLLBAR, OnCtlColor)                                                              \
    CONTROL_COLOR_ENTRY(WM_CTLCOLORSTATIC, OnCtlColor)
// The handler is called CtlColor, without On, and takes the context and the kind.
#define ON_WM_CTLCOLOR_REFLECT()                                                                                       \
    MESSAGE_ENTRY(WM_REFLECT + WM_CTLCOLOREDIT, CtlColor, ReflectedColor)                                              \
    MESSAGE_ENTRY(WM_REFLECT + WM_CTLCOLORLISTBOX, CtlColor, ReflectedColor)                                           \
    MESSAGE_ENTRY(WM_REFLECT + WM_CTLCOLORBTN, CtlColor, ReflectedColor)                                               \
    MESSAGE_ENTRY(WM_REFLECT + WM_CTLCOLORSTATIC, CtlColor, ReflectedColor)

// The answer counts: -1 from OnCreate gives up the creation, while a void handler answers 0 and
// lets it go on.
#define ON_WM_CREATE() MESSAGE_ENTRY(WM_CREATE, OnCreate, RecordIn<CREATESTRUCT>)
#define ON_WM_DESTROY() MESSAGE_ENTRY(WM_DESTROY, OnDestroy, Nothing)
#define ON_WM_SIZE() MESSAGE_ENTRY(WM_SIZE, OnSize, Size)
#define ON_WM_MOVE() MESSAGE_ENTRY(WM_MOVE, OnMove, Position)
#define ON_WM_PAINT() MESSAGE_ENTRY(WM_PAINT, OnPaint, Nothing)
// Nonzero says that the background is done; BeginPaint sets fErase when the answer is 0.
#define ON_WM_ERASEBKGND() MESSAGE_ENTRY(WM_ERASEBKGND, OnEraseBkgnd, Context)
#define ON_WM_SHOWWINDOW() MESSAGE_ENTRY(WM_SHOWWINDOW, OnShowWindow, Flag)
#define ON_WM_ENABLE() MESSAGE_ENTRY(WM_ENABLE, OnEnable, Flag)
#define ON_WM_CLOSE() MESSAGE_ENTRY(WM_CLOSE, OnClose, Nothing)
#define ON_WM_ACTIVATE() MESSAGE_ENTRY(WM_ACTIVATE, OnActivate, Activation)
#define ON_WM_ACTIVATEAPP() MESSAGE_ENTRY(WM_ACTIVATEAPP, OnActivateApp, Flag)
#define ON_WM_MOUSEACTIVATE() MESSAGE_ENTRY(WM_MOUSEACTIVATE, OnMouseActivate, Cursor)
#define ON_WM_SETFOCUS() MESSAGE_ENTRY(WM_SETFOCUS, OnSetFocus, Window)
#define ON_WM_KILLFOCUS() MESSAGE_ENTRY(WM_KILLFOCUS, OnKillFocus, Window)
#define ON_WM_KEYDOWN() MESSAGE_ENTRY(WM_KEYDOWN, OnKeyDown, Key)
#define ON_WM_KEYUP() MESSAGE_ENTRY(WM_KEYUP, OnKeyUp, Key)
#define ON_WM_CHAR() MESSAGE_ENTRY(WM_CHAR, OnChar, Key)
#define ON_WM_SYSKEYDOWN() MESSAGE_ENTRY(WM_SYSKEYDOWN, OnSysKeyDown, Key)
#define ON_WM_SYSCOMMAND() MESSAGE_ENTRY(WM_SYSCOMMAND, OnSysCommand, Code)
#define ON_WM_MOUSEMOVE() MESSAGE_ENTRY(WM_MOUSEMOVE, OnMouseMove, Mouse)
#define ON_WM_MOUSELEAVE() MESSAGE_ENTRY(WM_MOUSELEAVE, OnMouseLeave, Nothing)
// The point is in screen coordinates, unlike that of the button and move messages.
#define ON_WM_MOUSEWHEEL() MESSAGE_ENTRY(WM_MOUSEWHEEL, OnMouseWheel, Wheel)
#define ON_WM_LBUTTONDOWN() MESSAGE_ENTRY(WM_LBUTTONDOWN, OnLButtonDown, Mouse)
#define ON_WM_LBUTTONUP() MESSAGE_ENTRY(WM_LBUTTONUP, OnLButtonUp, Mouse)
#define ON_WM_LBUTTONDBLCLK() MESSAGE_ENTRY(WM_LBUTTONDBLCLK, OnLButtonDblClk, Mouse)
#define ON_WM_RBUTTONDOWN() MESSAGE_ENTRY(WM_RBUTTONDOWN, OnRButtonDown, Mouse)
#define ON_WM_RBUTTONUP() MESSAGE_ENTRY(WM_RBUTTONUP, OnRButtonUp, Mouse)
#define ON_WM_RBUTTONDBLCLK() MESSAGE_ENTRY(WM_RBUTTONDBLCLK, OnRButtonDblClk, Mouse)
#define ON_WM_CANCELMODE() MESSAGE_ENTRY(WM_CANCELMODE, OnCancelMode, Nothing)
#define ON_WM_CAPTURECHANGED() MESSAGE_ENTRY(WM_CAPTURECHANGED, OnCaptureChanged, WindowInL)
#define ON_WM_CONTEXTMENU() MESSAGE_ENTRY(WM_CONTEXTMENU, OnContextMenu, Menu)
#define ON_WM_SETCURSOR() MESSAGE_ENTRY(WM_SETCURSOR, OnSetCursor, Cursor)
#define ON_WM_HSCROLL() MESSAGE_ENTRY(WM_HSCROLL, OnHScroll, Scroll)
#define ON_WM_VSCROLL() MESSAGE_ENTRY(WM_VSCROLL, OnVScroll, Scroll)
#define ON_WM_TIMER() MESSAGE_ENTRY(WM_TIMER, OnTimer, Timer)
#define ON_WM_GETDLGCODE() MESSAGE_ENTRY(WM_GETDLGCODE, OnGetDlgCode, Nothing)
#define ON_WM_GETMINMAXINFO() MESSAGE_ENTRY(WM_GETMINMAXINFO, OnGetMinMaxInfo, RecordIn<MINMAXINFO>)
#define ON_WM_COPYDATA() MESSAGE_ENTRY(WM_COPYDATA, OnCopyData, CopyData)
#define ON_WM_NCCALCSIZE() MESSAGE_ENTRY(WM_NCCALCSIZE, OnNcCalcSize, NcCalcSize)
#define ON_WM_NCHITTEST() MESSAGE_ENTRY(WM_NCHITTEST, OnNcHitTest, PointOnly)
#define ON_WM_NCPAINT() MESSAGE_ENTRY(WM_NCPAINT, OnNcPaint, Nothing)
// For the WM_NC mouse messages the first value is the hit-test code and the point is in screen
// coordinates.
#define ON_WM_NCLBUTTONDOWN() MESSAGE_ENTRY(WM_NCLBUTTONDOWN, OnNcLButtonDown, Mouse)
#define ON_WM_NCLBUTTONUP() MESSAGE_ENTRY(WM_NCLBUTTONUP, OnNcLButtonUp, Mouse)
#define ON_WM_NCMOUSEMOVE() MESSAGE_ENTRY(WM_NCMOUSEMOVE, OnNcMouseMove, Mouse)
#define ON_WM_SIZING() MESSAGE_ENTRY(WM_SIZING, OnSizing, Sizing)
#define ON_WM_SYSCOLORCHANGE() MESSAGE_ENTRY(WM_SYSCOLORCHANGE, OnSysColorChange, Nothing)
#define ON_WM_TIMECHANGE() MESSAGE_ENTRY(WM_TIMECHANGE, OnTimeChange, Nothing)
#define ON_WM_INITMENUPOPUP() MESSAGE_ENTRY(WM_INITMENUPOPUP, OnInitMenuPopup, PopupMenu)
// Written out rather than made by MESSAGE_ENTRY, since CallActivation unpacks for itself.
#define ON_WM_MDIACTIVATE() { WM_MDIACTIVATE, 0, 0, 0, &message_map::CallActivation<&ThisClass::OnMDIActivate> },
