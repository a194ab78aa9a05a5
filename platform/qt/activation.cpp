#include "platform/qt/activation.h"

#include "platform/qt/atom.h"
#include "platform/qt/eventpump.h"
#include "platform/qt/windowbody.h"

#include <QAbstractNativeEventFilter>

namespace {

// The other program that the user works in may keep the keyboard. Until that is sure, a slow window manager has time.
constexpr int GivingUpMs = 1000;

// What isn't a change of focus, but would count as one.
class FocusFilter : public QAbstractNativeEventFilter {
public:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override
    {
        if (type != "xcb_generic_event_t")
            return false;
        auto kind = static_cast<xcb_generic_event_t*>(message)->response_type & 0x7F;
        if (kind == XCB_CLIENT_MESSAGE)
            return static_cast<xcb_client_message_event_t*>(message)->type == m_request;
        return (kind == XCB_FOCUS_IN || kind == XCB_FOCUS_OUT) && IsGrab(*static_cast<xcb_focus_in_event_t*>(message));
    }

private:
    // While the user drags a window by its caption the window manager has the keyboard.
    static bool IsGrab(const xcb_focus_in_event_t& event)
    {
        return event.mode == XCB_NOTIFY_MODE_GRAB || event.mode == XCB_NOTIFY_MODE_UNGRAB;
    }

    // Our own requests to the window manager come back to us. Qt would take each for granted, also that of a window
    // which was hidden meanwhile and gets no other event that would put it right.
    xcb_atom_t m_request = [] {
        auto* connection = FindXConnection();
        return connection ? FindAtom(connection, "_NET_ACTIVE_WINDOW") : static_cast<xcb_atom_t>(XCB_ATOM_NONE);
    }();
};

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
        if (window) // before the first key that comes with it
            ReportApplication(true);
    });
}

void Activation::Expect(QWindow* window)
{
    m_active = m_expected = window;
    m_sinceExpected.start();
    m_isAskedAgain = false;
    m_isDue = true;
}

// The window manager answers late: until it has come to the window that the program asked for last, what it says is
// old.
bool Activation::IsOld(const QWindow* window) const
{
    return m_expected && m_expected->isVisible() && window != m_expected
        && m_sinceExpected.elapsed() < (window ? SettlingMs : GivingUpMs);
}

void Activation::Report()
{
    if (!m_isDue)
        return;
    auto* window = QGuiApplication::focusWindow();
    if (window && !window->isVisible()) // its end is on the way
        window = nullptr;
    if (IsOld(window)) {
        if (!window)
            AskAgain();
        return;
    }
    m_expected = nullptr;
    m_isDue = false;
    if (window != m_active)
        ReportActivated(m_active, false);
    m_active = window;
    ReportActivated(m_active, true);
    if (!window)
        ReportApplication(false);
}

// A window that closes can take the focus along from the one that just got it.
void Activation::AskAgain()
{
    static const bool hasWindowManager = QGuiApplication::platformName() != "offscreen";
    if (hasWindowManager && (m_isAskedAgain || m_sinceExpected.elapsed() < SettlingMs))
        return;
    m_isAskedAgain = true;
    m_expected->requestActivate();
}

void Activation::ReportApplication(bool isActive)
{
    if (std::exchange(m_isApplicationActive, isActive) != isActive)
        DisplayEvents::ApplicationActivated(isActive);
}
