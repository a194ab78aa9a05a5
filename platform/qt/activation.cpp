#include "platform/qt/activation.h"

#include "platform/qt/eventpump.h"
#include "platform/qt/windowbody.h"

#include <QAbstractNativeEventFilter>
#include <xcb/xcb.h>

namespace {

// While the user drags a window by its caption the window manager has the keyboard. That is no change of focus.
class GrabFilter : public QAbstractNativeEventFilter {
public:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override
    {
        if (type != "xcb_generic_event_t")
            return false;
        auto* event = static_cast<xcb_focus_in_event_t*>(message);
        auto kind = event->response_type & 0x7F;
        return (kind == XCB_FOCUS_IN || kind == XCB_FOCUS_OUT)
            && (event->mode == XCB_NOTIFY_MODE_GRAB || event->mode == XCB_NOTIFY_MODE_UNGRAB);
    }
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
    application.installNativeEventFilter(new GrabFilter);
    QObject::connect(&application, &QGuiApplication::focusWindowChanged, [this] {
        GetEventPump().NoteEvent();
        m_isDue = true;
    });
}

void Activation::Expect(QWindow* window)
{
    m_expected = window;
    m_sinceExpected.start();
}

// The window manager answers late: until it has come to the window that the program asked for last, what it says is
// old.
void Activation::Report()
{
    if (!m_isDue)
        return;
    auto* window = QGuiApplication::focusWindow();
    if (m_expected && window != m_expected && m_sinceExpected.elapsed() < SettlingMs) {
        // Without a window manager a closing dialog can take the focus from the window that just got it.
        static const bool hasWindowManager = QGuiApplication::platformName() != "offscreen";
        if (!window && !hasWindowManager)
            m_expected->requestActivate();
        return;
    }
    m_expected = nullptr;
    m_isDue = false;
    if (window == m_active)
        return;
    ReportActivated(m_active, false);
    m_active = window;
    ReportActivated(m_active, true);
}
