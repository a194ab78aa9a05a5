/*
 * Passes the program's calls on to a WindowBody. A window made on the UI thread runs them at once;
 * one made elsewhere queues them at the event pump, and its body is made by the first call in that
 * queue. Both threads share only a holder for that body, which the queued calls fill, use and
 * empty. What would need an answer from such a body returns an empty value instead.
 */
#include "platform/qt/qtwindow.h"

#include "platform/qt/eventpump.h"
#include "platform/qt/windowbody.h"

WindowBody& GetBody(DisplayWindow& window)
{
    return static_cast<QtWindow&>(window).GetBodyHere();
}

QtWindow::QtWindow(HWND handle, DisplayWindow* parent, const DisplayWindowOptions& options)
    : m_isForeign(!IsUiThread())
{
    if (!m_isForeign) {
        // The parent must be a window of the UI thread too, as GetBody reads its body directly.
        m_body = std::make_shared<WindowBody>(handle, parent ? &GetBody(*parent) : nullptr, options);
        return;
    }
    // Two levels, because the body doesn't exist yet: queued calls share the outer pointer now and
    // look into it only when they run.
    m_foreignBody = std::make_shared<std::shared_ptr<WindowBody>>();
    GetEventPump().CallLater([body = m_foreignBody, handle, options] {
        *body = std::make_shared<WindowBody>(handle, nullptr, options);
        (*body)->takesInput = false;
    });
}

QtWindow::~QtWindow()
{
    // Queued behind the earlier calls, so those still find the body, and it is destroyed on the UI
    // thread as Qt demands of widgets.
    if (m_isForeign)
        GetEventPump().CallLater([body = m_foreignBody] { body->reset(); });
}

// The action may run after the caller has returned, so it must capture values, not references.
template <class Action> void QtWindow::Do(Action action)
{
    if (m_isForeign)
        GetEventPump().CallLater([body = m_foreignBody, action] { action(**body); });
    else
        action(*m_body);
}

// The body of a foreign thread's window exists only when the pump has come to it.
std::function<WindowBody*()> QtWindow::Later(DisplayWindow* window)
{
    auto* other = static_cast<QtWindow*>(window);
    // The captured pointers keep the other window's body or holder alive until the call has run.
    // For a null window both are null and the result is null.
    return [own = other ? other->m_body : nullptr, foreign = other ? other->m_foreignBody : nullptr] {
        return foreign ? foreign->get() : own.get();
    };
}

void QtWindow::SetBounds(const CRect& bounds)
{
    Do([bounds](WindowBody& body) { body.SetBounds(bounds); });
}

CRect QtWindow::GetBounds() const
{
    // The body belongs to the UI thread, so a foreign window gets an empty rectangle instead of
    // reading it.
    return m_isForeign ? CRect() : m_body->GetBounds();
}

void QtWindow::SetSizeLimits(CSize minimum, CSize maximum)
{
    Do([=](WindowBody& body) { body.SetSizeLimits(minimum, maximum); });
}

void QtWindow::SetVisible(bool visible, bool activate)
{
    Do([=](WindowBody& body) { body.SetVisible(visible, activate); });
}

void QtWindow::SetEnabled(bool enabled)
{
    Do([=](WindowBody& body) { body.SetEnabled(enabled); });
}

void QtWindow::SetParent(DisplayWindow* parent)
{
    Do([parent = Later(parent)](WindowBody& body) { body.SetParent(parent()); });
}

void QtWindow::StackAbove(DisplayWindow* sibling)
{
    Do([sibling = Later(sibling)](WindowBody& body) { body.StackAbove(sibling()); });
}

void QtWindow::Raise()
{
    Do([](WindowBody& body) { body.widget->raise(); });
}

void QtWindow::Activate(bool isByClick)
{
    Do([=](WindowBody& body) { body.Activate(isByClick); });
}

void QtWindow::SetState(int showCommand)
{
    Do([=](WindowBody& body) { body.SetState(showCommand); });
}

void QtWindow::SetMaximised(bool isMaximised)
{
    Do([=](WindowBody& body) {
        // Changes one flag only, so that the window's other states stay as they are.
        body.widget->setWindowState(body.widget->windowState().setFlag(Qt::WindowMaximized, isMaximised));
    });
}

void QtWindow::SetOptions(const DisplayWindowOptions& options)
{
    Do([=](WindowBody& body) { body.SetOptions(options); });
}

void QtWindow::SetOwner(DisplayWindow* owner)
{
    Do([owner = Later(owner)](WindowBody& body) { body.SetOwner(owner()); });
}

void QtWindow::SetTitle(const CString& title)
{
    Do([text = ToQt(title)](WindowBody& body) { body.widget->setWindowTitle(text); });
}

void QtWindow::SetIcon(const Surface* icon)
{
    // Copied before the call is queued, so the icon's surface needs to live no longer than this
    // function.
    auto picture = icon ? ViewSurface(*icon).copy() : QImage();
    Do([picture](WindowBody& body) { body.SetIcon(picture); });
}

void QtWindow::SetOpacity(int alpha)
{
    // From 0 to 255 into 0.0 to 1.0: 51 becomes 0.2.
    Do([alpha](WindowBody& body) { body.widget->setWindowOpacity(alpha / 255.0); });
}

void QtWindow::SetShape(const std::vector<CRect>& rects)
{
    QRegion region;
    for (auto& rect : rects)
        region += ToQt(rect);
    // No rectangles means no mask, hence the whole window, not an invisible one.
    Do([region](WindowBody& body) { region.isEmpty() ? body.widget->clearMask() : body.widget->setMask(region); });
}

CRect QtWindow::GetFrameMargins() const
{
    if (m_isForeign)
        return {};
    auto margins = m_body->GetFrameMargins();
    return { margins.left(), margins.top(), margins.right(), margins.bottom() };
}

bool QtWindow::BeginSystemDrag(int hitTest)
{
    return !m_isForeign && m_body->BeginSystemDrag(hitTest);
}

void QtWindow::SetSurface(Surface* surface)
{
    // Not owned: for a foreign window MarkChanged reads it later, so it must stay valid until
    // another is set.
    m_surface = surface;
    if (!m_isForeign)
        m_body->SetSurface(surface);
}

void QtWindow::MarkChanged(const CRect& clientRect)
{
    // A foreign window's surface is copied whole on the calling thread, which may then draw on
    // while the UI thread paints the copy. Only the changed part is repainted.
    if (!m_isForeign)
        m_body->MarkChanged(clientRect);
    else if (m_surface)
        Do([picture = ViewSurface(*m_surface).copy(), clientRect](WindowBody& body) {
            body.copiedSurface = picture;
            body.widget->update(ToQt(clientRect));
        });
}

std::unique_ptr<Surface> QtWindow::TakePicture()
{
    return m_isForeign ? nullptr : m_body->TakePicture();
}
