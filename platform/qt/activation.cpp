#include "platform/qt/activation.h"

#include "platform/backend/inputtime.h"
#include "platform/qt/atom.h"
#include "platform/qt/eventpump.h"
#include "platform/qt/windowbody.h"

#include <QAbstractNativeEventFilter>
#include <qpa/qplatformnativeinterface.h>

namespace {

// The other program that the user works in may keep the keyboard. Until that is sure, a slow window manager has time.
constexpr int GivingUpMs = 1000;

// What isn't a change of focus, but would count as one. The window manager has the keyboard for itself while the user
// drags a window by its caption or goes through the windows with Alt+Tab.
class FocusFilter : public QAbstractNativeEventFilter {
public:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override
    {
        if (type != "xcb_generic_event_t")
            return false;
        auto kind = static_cast<xcb_generic_event_t*>(message)->response_type & 0x7F;
        if (kind == XCB_CLIENT_MESSAGE)
            return static_cast<xcb_client_message_event_t*>(message)->type == m_request;
        if (kind != XCB_FOCUS_IN && kind != XCB_FOCUS_OUT)
            return false;
        auto mode = static_cast<xcb_focus_in_event_t*>(message)->mode;
        if (kind == XCB_FOCUS_OUT && mode == XCB_NOTIFY_MODE_GRAB) {
            GetActivation().OnGrabbed();
            NoteKeyboardTaken();
        }
        if (kind == XCB_FOCUS_IN && mode == XCB_NOTIFY_MODE_UNGRAB)
            GetActivation().OnUngrabbed();
        return mode == XCB_NOTIFY_MODE_GRAB || mode == XCB_NOTIFY_MODE_UNGRAB;
    }

private:
    // Our own requests to the window manager come back to us. Qt would take each for granted, also that of a window
    // which was hidden meanwhile and gets no other event that would put it right.
    xcb_atom_t m_request = [] {
        auto* connection = FindXConnection();
        return connection ? FindAtom(connection, "_NET_ACTIVE_WINDOW") : static_cast<xcb_atom_t>(XCB_ATOM_NONE);
    }();
};

// The display knows of it before Qt does. While nobody has the keyboard, a window of the window manager has it.
bool IsUserElsewhere()
{
    auto* connection = FindXConnection();
    if (!connection)
        return false;
    auto* setup = xcb_get_setup(connection);
    XcbReply<xcb_get_input_focus_reply_t> focus(
        xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr), &std::free);
    auto check = xcb_get_property(connection, 0, xcb_setup_roots_iterator(setup).data->root,
        FindAtom(connection, "_NET_SUPPORTING_WM_CHECK"), XCB_ATOM_WINDOW, 0, 1);
    XcbReply<xcb_get_property_reply_t> manager(xcb_get_property_reply(connection, check, nullptr), &std::free);
    auto hasFocus = [&](std::uint32_t window) { return !((focus->focus ^ window) & ~setup->resource_id_mask); };
    if (!focus || focus->focus <= XCB_INPUT_FOCUS_POINTER_ROOT || hasFocus(setup->resource_id_base))
        return false;
    bool isManagerKnown = manager && xcb_get_property_value_length(manager.get()) == sizeof(xcb_window_t);
    return !isManagerKnown || !hasFocus(*static_cast<xcb_window_t*>(xcb_get_property_value(manager.get())));
}

// Now; Qt's own time is that of the last event. 0: the display has none.
xcb_timestamp_t AskDisplayTime(QScreen* screen)
{
    auto* connection = FindXConnection();
    if (!connection || xcb_connection_has_error(connection))
        return 0;
    auto* native = QGuiApplication::platformNativeInterface();
    return static_cast<xcb_timestamp_t>(
        reinterpret_cast<std::uintptr_t>(native->nativeResourceForScreen("gettimestamp", screen)));
}

// The display ignores a request that is older than the last change of focus, and that may have been the window
// manager's own.
void TakeDisplayTime(QScreen* screen)
{
    using SetTime = void (*)(QScreen*, xcb_timestamp_t);
    auto* native = QGuiApplication::platformNativeInterface();
    auto* set = native ? native->nativeResourceFunctionForScreen("setapptime") : nullptr;
    if (auto now = AskDisplayTime(screen); now && set)
        reinterpret_cast<SetTime>(reinterpret_cast<void*>(set))(screen, now);
}

// From another window of the program. Here the window manager has no say; asked, it would also raise the window over
// those that belong to no frame.
bool HandOverTo(const QWindow& window)
{
    auto* connection = FindXConnection();
    if (!connection)
        return false;
    xcb_set_input_focus(
        connection, XCB_INPUT_FOCUS_PARENT, static_cast<xcb_window_t>(window.winId()), AskDisplayTime(window.screen()));
    xcb_flush(connection);
    return true;
}

bool HasWindowManager()
{
    static const bool hasOne = QGuiApplication::platformName() != "offscreen";
    return hasOne;
}

bool CanHaveKeys(const QWindow* window)
{
    return window && window->isVisible() && !(window->windowStates() & Qt::WindowMinimized);
}

void ReportActivated(QWindow* window, bool isActive)
{
    if (auto* body = window ? FindWindowBody(*window) : nullptr)
        DisplayEvents::Activated(body->handle, isActive);
}

}

Activation& GetActivation()
{
    static auto* activation = new Activation; // windows of static objects may outlive main
    return *activation;
}

Activation::Activation()
{
    auto& application = EnsureApplication();
    application.installNativeEventFilter(new FocusFilter);
    QObject::connect(&application, &QGuiApplication::focusWindowChanged, [this](QWindow* window) {
        GetEventPump().NoteEvent();
        m_isDue = true;
        if (m_sinceUngrabbed.isValid() && m_sinceUngrabbed.elapsed() >= GivingUpMs)
            m_isByUser = false; // he had come back to the same window, or only moved it
        m_sinceChange.start();
        if (window && window == m_expected && !std::exchange(m_isMet, true))
            m_sinceExpected.start();
        if (!window)
            return;
        if (auto* body = FindWindowBody(*window))
            body->hadKeysSincePress = true;
        m_focusTime = AskDisplayTime(window->screen());
        ReportApplication(true); // before the first key that comes with it
    });
}

void Activation::Activate(QWindow* window)
{
    m_active = m_expected = window;
    m_isMet = QGuiApplication::focusWindow() == window;
    m_isAskedAgain = false;
    m_isByUser = false;
    m_isDue = true;
    if (m_isMet)
        m_sinceExpected.start();
    else
        Ask();
}

void Activation::OnEnabled()
{
    if (QGuiApplication::focusWindow() != m_active)
        m_isDue = true;
}

void Activation::OnReframed(QWindow* window)
{
    if (QGuiApplication::focusWindow() != window)
        return;
    m_expected = window;
    m_isMet = m_isAskedAgain = false;
    m_sinceExpected.start();
}

void Activation::Ask()
{
    m_sinceExpected.start();
    if (!IsUserElsewhere()) // else the window manager decides
        TakeDisplayTime(m_expected->screen());
    m_isMet = false;
    m_expected->requestActivate();
}

// The window manager answers late, and when a window closes, some choose the next one themselves just after they gave
// the keyboard to the one that the program had asked for. Neither is what the user wants.
bool Activation::IsOld(const QWindow* window) const
{
    if (!CanHaveKeys(m_expected) || window == m_expected || m_isByUser)
        return false;
    if (m_isMet && (!m_sinceClosed.isValid() || m_sinceClosed.elapsed() >= GivingUpMs))
        return false; // the user has gone on
    return m_sinceExpected.elapsed() < (window || m_isMet ? SettlingMs : GivingUpMs);
}

// The keyboard comes before the click that brings it.
void Activation::OnPressed(WindowBody& body)
{
    auto* window = body.widget->windowHandle();
    if (!window || QGuiApplication::focusWindow() != window)
        return;
    body.sinceUnasked.invalidate();
    if (m_isMet && window != m_expected)
        m_expected = nullptr;
}

bool Activation::MayBeByClick() const
{
    constexpr int ClickMs = 50;
    return HasWindowManager() && m_sinceChange.isValid() && m_sinceChange.elapsed() < ClickMs;
}

// Some give the keyboard to every new window, also to a notice that comes while the user types.
bool Activation::IsUnasked(const QWindow* window) const
{
    if (!window || window == m_active || m_isByUser || !CanHaveKeys(m_active))
        return false;
    auto* body = FindWindowBody(*window);
    return body && body->sinceUnasked.isValid() && body->sinceUnasked.elapsed() < GivingUpMs;
}

// The dialog over a disabled window may be refused the keyboard. Its keys come through that window then.
bool Activation::StandsForDialog(const QWindow* window) const
{
    auto* body = window && m_expected && m_expected->isVisible() && !m_isMet ? FindWindowBody(*window) : nullptr;
    return body && !body->isEnabled;
}

void Activation::Report()
{
    if (!m_isDue)
        return;
    auto* window = QGuiApplication::focusWindow();
    if (window && !window->isVisible()) // its end is on the way
        window = nullptr;
    bool isUnasked = IsUnasked(window), isOld = IsOld(window);
    if ((isUnasked || (isOld && m_isMet)) && MayBeByClick())
        return;
    if (isUnasked) {
        FindWindowBody(*window)->sinceUnasked.invalidate(); // from now on it is the user's choice
        return Activate(m_active);
    }
    bool hasLeft = HasWindowManager() && m_isMet && !window; // for the desktop or another program
    if (isOld && !hasLeft) {
        if (!window || m_isMet)
            AskAgain();
        return;
    }
    m_isDue = m_isByUser = false;
    if (StandsForDialog(window))
        return;
    if (window != m_expected)
        m_expected = nullptr;
    if (window != m_active)
        ReportActivated(m_active, false);
    m_active = window;
    ReportActivated(m_active, true);
    if (!window)
        ReportApplication(false);
}

// Once, for the one that has just lost it or never got it.
void Activation::AskAgain()
{
    if (HasWindowManager() && (m_isAskedAgain || (!m_isMet && m_sinceExpected.elapsed() < SettlingMs)))
        return;
    m_isAskedAgain = true;
    if (IsUserElsewhere())
        return;
    auto* focus = QGuiApplication::focusWindow();
    auto* body = focus ? FindWindowBody(*focus) : nullptr;
    bool mayLieBehind = body && body->isEnabled; // not a dialog for which that one waits
    if (mayLieBehind && HandOverTo(*m_expected)) {
        m_sinceExpected.start();
        m_isMet = false;
        return;
    }
    Ask();
}

void Activation::ReportApplication(bool isActive)
{
    if (std::exchange(m_isApplicationActive, isActive) != isActive)
        DisplayEvents::ApplicationActivated(isActive);
}
