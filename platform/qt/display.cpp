#include "platform/qt/display.h"

#include "platform/base/constants.h"
#include "platform/qt/composition.h"
#include "platform/qt/keys.h"
#include "platform/qt/reduce.h"
#include "platform/sync/queue.h"

#include <private/qevent_p.h>
#include <QAbstractEventDispatcher>
#include <QAbstractNativeEventFilter>
#include <QBitmap>
#include <QClipboard>
#include <QCursor>
#include <QGuiApplication>
#include <QInputMethod>
#include <QMimeData>
#include <QPaintEngine>
#include <QPainter>
#include <QPaintEvent>
#include <QScreen>
#include <QThread>
#include <QTimer>
#include <QWindow>
#include <xcb/xcb.h>

#include <atomic>
#include <mutex>
#include <set>

namespace {

// A window manager answers a request after a while; places it reports before that are old ones.
constexpr int SettlingMs = 200;

Qt::WindowFlags ToFlags(const DisplayWindowOptions& options)
{
    Qt::WindowFlags flags;
    switch (options.kind) {
    case TopLevelKind::None:
        return Qt::Widget;
    // Never Qt::Popup: it would take the keys and end a running composition.
    case TopLevelKind::Popup:
        return Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint;
    case TopLevelKind::Splash:
        return Qt::Window | Qt::FramelessWindowHint;
    case TopLevelKind::Frame:
        flags = Qt::Window;
        break;
    case TopLevelKind::Dialog:
        flags = Qt::Dialog;
        break;
    case TopLevelKind::Tool:
        flags = Qt::Tool;
        break;
    }
    if (options.hasCaption) {
        flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
        flags.setFlag(Qt::WindowMinimizeButtonHint, options.hasMinimize);
        flags.setFlag(Qt::WindowMaximizeButtonHint, options.hasMaximize);
    } else
        flags |= Qt::FramelessWindowHint;
    flags.setFlag(Qt::WindowStaysOnTopHint, options.staysOnTop);
    return flags;
}

Qt::CursorShape ToShape(int systemCursor)
{
    switch (systemCursor) {
    case IDC_IBEAM:
        return Qt::IBeamCursor;
    case IDC_WAIT:
        return Qt::WaitCursor;
    case IDC_CROSS:
        return Qt::CrossCursor;
    case IDC_UPARROW:
        return Qt::UpArrowCursor;
    case IDC_SIZENWSE:
        return Qt::SizeFDiagCursor;
    case IDC_SIZENESW:
        return Qt::SizeBDiagCursor;
    case IDC_SIZEWE:
        return Qt::SizeHorCursor;
    case IDC_SIZENS:
        return Qt::SizeVerCursor;
    case IDC_SIZEALL:
        return Qt::SizeAllCursor;
    case IDC_NO:
        return Qt::ForbiddenCursor;
    case IDC_HAND:
        return Qt::PointingHandCursor;
    case IDC_APPSTARTING:
        return Qt::BusyCursor;
    }
    return Qt::ArrowCursor;
}

int ToButton(Qt::MouseButton button)
{
    switch (button) {
    case Qt::LeftButton:
        return VK_LBUTTON;
    case Qt::RightButton:
        return VK_RBUTTON;
    case Qt::MiddleButton:
        return VK_MBUTTON;
    default:
        return 0;
    }
}

int ToSizeType(Qt::WindowStates states)
{
    if (states & Qt::WindowMinimized)
        return SIZE_MINIMIZED;
    return states & (Qt::WindowMaximized | Qt::WindowFullScreen) ? SIZE_MAXIMIZED : SIZE_RESTORED;
}

// Of a native window. Shown again it may have another id, by which Qt doesn't find its widget.
constexpr auto WidgetProperty = "widget";

WindowBody* FindBody(QObject* target)
{
    auto* widget = dynamic_cast<WindowWidget*>(target->property(WidgetProperty).value<QWidget*>());
    return widget ? widget->FindBody() : nullptr;
}

class QtDisplay;

// Catches input at the top-level windows, before Qt hit-tests, moves the focus or grabs the mouse.
class InputFilter : public QObject {
public:
    explicit InputFilter(QtDisplay& display)
        : m_display(display)
    {
    }
    bool eventFilter(QObject* target, QEvent* event) override;

private:
    bool TakeMouse(WindowBody& body, QMouseEvent& event);
    bool TakeWheel(WindowBody& body, QWheelEvent& event);
    bool TakeKey(WindowBody& body, QKeyEvent& event);
    bool TakeReturnedKey(QObject& target, QEvent& event);

    QtDisplay& m_display;
    bool m_isForeignDrag = false; // pressed over a widget that keeps its events
    std::pair<int, quint64> m_lastRelease; // of a key, and the display's time
};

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

class QtWindow : public DisplayWindow {
public:
    QtWindow(QtDisplay& display, HWND handle, DisplayWindow* parent, const DisplayWindowOptions& options);
    ~QtWindow() override;

    void SetBounds(const CRect& bounds) override
    {
        Do([bounds](WindowBody& body) { body.SetBounds(bounds); });
    }
    void SetSizeLimits(CSize minimum, CSize maximum) override
    {
        Do([=](WindowBody& body) { body.SetSizeLimits(minimum, maximum); });
    }
    void SetVisible(bool visible, bool activate) override
    {
        Do([=](WindowBody& body) { body.SetVisible(visible, activate); });
    }
    void SetEnabled(bool) override { } // win/ addresses the input; a disabled window just gets none
    void SetParent(DisplayWindow* parent) override
    {
        Do([parent = Later(parent)](WindowBody& body) { body.SetParent(parent()); });
    }
    void StackAbove(DisplayWindow* sibling) override
    {
        Do([sibling = Later(sibling)](WindowBody& body) { body.StackAbove(sibling()); });
    }
    void Raise() override
    {
        Do([](WindowBody& body) { body.widget->raise(); });
    }
    void Activate() override
    {
        Do([](WindowBody& body) { body.Activate(); });
    }
    void SetState(int showCommand) override
    {
        Do([=](WindowBody& body) { body.SetState(showCommand); });
    }
    void SetOptions(const DisplayWindowOptions& options) override
    {
        Do([=](WindowBody& body) { body.SetOptions(options); });
    }
    void SetOwner(DisplayWindow* owner) override
    {
        Do([owner = Later(owner)](WindowBody& body) { body.SetOwner(owner()); });
    }
    void SetTitle(const CString& title) override
    {
        Do([text = ToQt(title)](WindowBody& body) { body.widget->setWindowTitle(text); });
    }
    void SetIcon(const Surface* icon) override
    {
        auto picture = icon ? ViewSurface(*icon).copy() : QImage();
        Do([picture](WindowBody& body) {
            QIcon icon(QPixmap::fromImage(picture));
            body.widget->setWindowIcon(icon);
            // Dialogs have that of the first frame.
            if (QApplication::windowIcon().isNull())
                QApplication::setWindowIcon(icon);
        });
    }
    void SetOpacity(int alpha) override
    {
        Do([alpha](WindowBody& body) { body.widget->setWindowOpacity(alpha / 255.0); });
    }
    void AskAttention() override
    {
        Do([](WindowBody& body) { QApplication::alert(body.widget); });
    }
    void SetShape(const std::vector<CRect>& rects) override
    {
        QRegion region;
        for (auto& rect : rects)
            region += ToQt(rect);
        Do([region](WindowBody& body) { region.isEmpty() ? body.widget->clearMask() : body.widget->setMask(region); });
    }
    CRect GetFrameMargins() const override
    {
        if (m_isForeign)
            return {};
        auto margins = m_body->GetFrameMargins();
        return { margins.left(), margins.top(), margins.right(), margins.bottom() };
    }
    bool BeginSystemDrag(int hitTest) override;
    void SetSurface(Surface* surface) override;
    void MarkChanged(const CRect& clientRect) override;
    std::unique_ptr<Surface> TakePicture() override;

    WindowBody& GetBodyHere() { return *m_body; }

private:
    // The body of a foreign thread's window exists only when the pump has come to it.
    static std::function<WindowBody*()> Later(DisplayWindow* window)
    {
        auto* other = static_cast<QtWindow*>(window);
        return [own = other ? other->m_body : nullptr, foreign = other ? other->m_foreignBody : nullptr] {
            return foreign ? foreign->get() : own.get();
        };
    }

    template <class Action> void Do(Action action);

    QtDisplay& m_display;
    bool m_isForeign;
    Surface* m_surface = nullptr;
    std::shared_ptr<WindowBody> m_body; // null in a foreign thread until the pump made it; never read there
    std::shared_ptr<std::shared_ptr<WindowBody>> m_foreignBody;
};

class QtDisplay : public Display {
public:
    QtDisplay();

    std::unique_ptr<DisplayWindow> CreateWindow(
        HWND handle, DisplayWindow* parent, const DisplayWindowOptions& options) override
    {
        return std::make_unique<QtWindow>(*this, handle, parent, options);
    }
    void SetCursor(const Surface* image, CPoint hotSpot, int systemCursor) override;
    CPoint GetCursorPosition() override { return FromQt(QCursor::pos()); }
    void SetCursorPosition(CPoint screen) override { QCursor::setPos(screen.x, screen.y); }
    bool IsKeyDown(int virtualKey) override;
    void SetFocus(HWND window) override;
    int GetScale(DisplayWindow* window) override;
    void Beep() override { QApplication::beep(); }
    CString GetClipboardText() override { return FromQt(QGuiApplication::clipboard()->text()); }
    void SetClipboard(const std::vector<std::pair<CString, std::string>>& mimeData) override;
    std::string GetClipboardData(const CString& mimeType) override;
    std::vector<Monitor> GetMonitors() override;

    // Carries the call out with the next pump.
    void CallLater(std::function<void()> action);
    // Something was queued from inside the wait: it must end.
    void NoteEvent();
    void PutCursorOn(QWindow* window);
    void ExpectActivation(QWindow* window);

    std::unordered_map<HWND, WindowBody*> bodies;
    std::set<int> keysDown;
    std::vector<QPointer<QWidget>> graves; // some go with their parent
    int foreignWidgets = 0;

private:
    void Pump();
    void Wait(int timeoutMs);
    void Wake();
    void ReportActivation();
    bool HasUnsettled() const;
    void ServeFromQtLoop();
    void WatchScreen(QScreen* screen);

    QApplication& m_application = EnsureApplication(); // before all that Qt makes below
    QAbstractEventDispatcher* m_dispatcher = QAbstractEventDispatcher::instance();
    InputFilter m_filter { *this };
    GrabFilter m_grabFilter;
    std::atomic<bool> m_isWoken = false;
    bool m_isWaiting = false;
    int m_pumpDepth = 0;
    QTimer m_wakeTimer;
    QTimer m_loopTimer;
    QCursor m_cursor;
    QPointer<QWindow> m_cursorWindow;
    QPointer<QWindow> m_activeWindow; // as last reported
    QPointer<QWindow> m_expectedWindow; // asked for by the program
    QElapsedTimer m_sinceExpected;
    bool m_isActivationDue = false;
    const bool m_hasWindowManager = QGuiApplication::platformName() != "offscreen";
    std::mutex m_callsMutex;
    std::vector<std::function<void()>> m_calls;
};

QtDisplay* theDisplay = nullptr;

}

// ---- The widget -------------------------------------------------------------------------------------------------

WindowBody::WindowBody(HWND handle, WindowBody* parent, const DisplayWindowOptions& options)
    : handle(handle)
    , options(options)
    , widget(new WindowWidget(*this, parent ? parent->widget : nullptr))
{
    widget->setAttribute(Qt::WA_NoSystemBackground);
    widget->setAutoFillBackground(false);
    widget->setFocusPolicy(Qt::NoFocus);
    if (IsTopLevel()) {
        widget->setWindowFlags(ToFlags(options));
        widget->setAttribute(Qt::WA_OpaquePaintEvent);
    } else
        widget->hide(); // said aloud, else it appears with its parent
    theDisplay->bodies[handle] = this;
}

WindowBody::~WindowBody()
{
    if (auto found = theDisplay->bodies.find(handle); found != theDisplay->bodies.end() && found->second == this)
        theDisplay->bodies.erase(found);
    // Children follow on their own; Qt must not delete them with their parent.
    for (auto* child : widget->findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly))
        if (dynamic_cast<WindowWidget*>(child)) {
            child->hide();
            child->setParent(nullptr);
        }
    surface = nullptr;
    widget->hide();
    widget->Leave();
    BuryWidget(widget);
}

void WindowBody::SetBounds(const CRect& bounds)
{
    auto geometry = ToQt(bounds);
    if (!IsTopLevel()) {
        widget->setGeometry(geometry);
        return;
    }
    geometry.setSize(geometry.size().expandedTo({ 1, 1 }));
    // The program only takes over what it was told, and the user may have dragged the edge further by now.
    if (FromQt(geometry) == reportedBounds && reportedBounds == requestedBounds)
        return;
    requestedBounds = reportedBounds = FromQt(geometry);
    sinceRequest.start();
    if (!options.isResizable && options.hasCaption) {
        widget->setMinimumSize(0, 0);
        widget->setMaximumSize(geometry.size());
        widget->setMinimumSize(geometry.size());
    }
    widget->setGeometry(geometry);
}

void WindowBody::SetSizeLimits(CSize minimum, CSize maximum)
{
    widget->setMinimumSize(std::max(0, minimum.cx), std::max(0, minimum.cy));
    widget->setMaximumSize(
        maximum.cx > 0 ? maximum.cx : QWIDGETSIZE_MAX, maximum.cy > 0 ? maximum.cy : QWIDGETSIZE_MAX);
}

void WindowBody::SetVisible(bool visible, bool activate)
{
    if (IsTopLevel())
        widget->setAttribute(Qt::WA_ShowWithoutActivating, !activate || options.kind == TopLevelKind::Popup);
    if (visible && IsTopLevel()) {
        widget->winId(); // the window manager must know the owner before it places the window
        // Qt tells the window manager what was true when the native window was made.
        widget->windowHandle()->setProperty(
            "_q_showWithoutActivating", widget->testAttribute(Qt::WA_ShowWithoutActivating));
        ApplyTransientParent();
        WatchScale();
    }
    widget->setVisible(visible);
    if (visible && IsTopLevel()) {
        sinceRequest.start();
        if (options.kind == TopLevelKind::Popup)
            widget->raise();
        else if (activate)
            Activate();
    }
}

void WindowBody::Activate()
{
    auto* window = widget->windowHandle();
    if (options.kind == TopLevelKind::Popup || !window || !widget->isVisible())
        return;
    theDisplay->ExpectActivation(window);
    if (QGuiApplication::focusWindow() != window)
        widget->activateWindow();
}

void WindowBody::SetParent(WindowBody* parent)
{
    auto isHidden = widget->isHidden();
    if (parent) {
        options.kind = TopLevelKind::None;
        widget->setParent(parent->widget);
    } else
        widget->setParent(nullptr, ToFlags(options));
    if (!isHidden)
        widget->show();
}

void WindowBody::StackAbove(WindowBody* sibling)
{
    if (IsTopLevel()) {
        sibling ? widget->raise() : widget->lower();
        return;
    }
    if (!sibling) {
        widget->lower();
        return;
    }
    // stackUnder is all that Qt offers: go under what lies on the sibling now.
    auto* parent = widget->parentWidget();
    if (!parent || sibling->widget->parentWidget() != parent)
        return;
    bool isBehindSibling = false;
    for (auto* child : parent->children()) {
        if (isBehindSibling && child != widget && child->isWidgetType()) {
            widget->stackUnder(static_cast<QWidget*>(child));
            return;
        }
        isBehindSibling |= child == sibling->widget;
    }
    widget->raise();
}

void WindowBody::SetState(int showCommand)
{
    auto states = widget->windowState();
    switch (showCommand) {
    case SW_SHOWMINIMIZED:
    case SW_MINIMIZE:
    case SW_SHOWMINNOACTIVE:
        states |= Qt::WindowMinimized;
        break;
    case SW_SHOWMAXIMIZED:
        states = (states & ~Qt::WindowMinimized) | Qt::WindowMaximized;
        break;
    case SW_RESTORE:
        states = states & Qt::WindowMinimized ? states & ~Qt::WindowMinimized : states & ~Qt::WindowMaximized;
        break;
    default:
        states &= ~(Qt::WindowMinimized | Qt::WindowMaximized);
        break;
    }
    widget->setWindowState(states);
}

void WindowBody::SetOptions(const DisplayWindowOptions& newOptions)
{
    if (newOptions == options)
        return;
    auto oldKind = options.kind;
    options = newOptions;
    auto flags = ToFlags(options);
    if (!IsTopLevel() || flags == widget->windowFlags())
        return;
    if (auto* window = widget->windowHandle(); window && options.kind == oldKind) {
        // Without a new native window, which would flash.
        widget->overrideWindowFlags(flags);
        window->setFlags(flags);
        return;
    }
    auto isVisible = widget->isVisible();
    auto geometry = widget->geometry();
    widget->setWindowFlags(flags);
    widget->setGeometry(geometry);
    if (isVisible)
        widget->show();
}

void WindowBody::SetOwner(WindowBody* newOwner)
{
    owner = newOwner ? newOwner->widget : nullptr;
    ApplyTransientParent();
}

void WindowBody::WatchScale()
{
    auto* window = widget->windowHandle();
    if (window == watchedWindow)
        return;
    watchedWindow = window;
    window->setProperty(WidgetProperty, QVariant::fromValue<QWidget*>(widget));
    scale = widget->devicePixelRatio();
    QObject::connect(window, &QWindow::screenChanged, widget, [this] {
        auto old = std::exchange(scale, widget->devicePixelRatio());
        if (old == scale)
            return;
        theDisplay->NoteEvent();
        DisplayEvents::ScaleChanged(handle);
    });
}

void WindowBody::ApplyTransientParent()
{
    if (auto* window = widget->windowHandle())
        if (auto* parent = owner ? owner->window()->windowHandle() : nullptr; parent != window->transientParent())
            window->setTransientParent(parent);
}

void WindowBody::ReportGeometry()
{
    auto* window = widget->windowHandle();
    if (!window || !widget->isVisible() || widget->isMinimized())
        return void(isGeometryDue = false);
    auto actual = FromQt(window->geometry());
    if (actual != requestedBounds && sinceRequest.isValid() && sinceRequest.elapsed() < SettlingMs)
        return;
    isGeometryDue = false;
    if (actual == reportedBounds)
        return;
    reportedBounds = requestedBounds = actual;
    theDisplay->NoteEvent();
    DisplayEvents::Moved(handle, actual);
}

// The painter would cut each row of pixels against all rectangles of the region. False: it has to, or to convert them.
static bool CopyStraight(QPainter& painter, const Surface& surface, const QRegion& region)
{
    auto* device = painter.paintEngine()->paintDevice();
    auto* target = device->devType() == QInternal::Image ? static_cast<QImage*>(device) : nullptr;
    auto transform = painter.deviceTransform();
    auto scale = surface.Scale();
    QPoint shift(qRound(transform.dx()), qRound(transform.dy()));
    if (!target || (target->format() != QImage::Format_RGB32 && target->format() != QImage::Format_ARGB32_Premultiplied)
        || transform != QTransform(scale, 0, 0, scale, shift.x(), shift.y()))
        return false;
    auto both = QRect(0, 0, surface.DeviceWidth(), surface.DeviceHeight()) & target->rect().translated(-shift);
    auto* bits = target->bits();
    for (auto& rect : region) {
        auto part = QRect(rect.topLeft() * scale, rect.size() * scale) & both;
        for (int y = part.top(); y <= part.bottom(); ++y) {
            auto* row = reinterpret_cast<std::uint32_t*>(bits + (y + shift.y()) * target->bytesPerLine());
            std::copy_n(surface.Row(y) + part.left(), part.width(), row + part.left() + shift.x());
        }
    }
    return true;
}

void WindowWidget::paintEvent(QPaintEvent* event)
{
    auto image = m_body->surface ? ViewSurface(*m_body->surface) : m_body->copiedSurface;
    QPainter painter(this);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    if (image.isNull()) {
        if (m_body->IsTopLevel())
            for (auto& rect : event->region())
                painter.fillRect(rect, palette().window());
        return;
    }
    if (m_body->surface && m_body->surface->IsOpaque() && CopyStraight(painter, *m_body->surface, event->region()))
        return;
    if (DrawReduced(painter, image))
        return;
    auto scale = image.devicePixelRatio();
    for (auto& rect : event->region())
        painter.drawImage(QRectF(rect), image,
            QRectF(rect.x() * scale, rect.y() * scale, rect.width() * scale, rect.height() * scale));
}

void WindowWidget::resizeEvent(QResizeEvent*)
{
    if (m_body && m_body->focusTarget)
        m_body->focusTarget->setGeometry(rect().marginsRemoved(m_body->controlMargins));
}

void WindowWidget::inputMethodEvent(QInputMethodEvent* event)
{
    event->accept();
    theDisplay->NoteEvent();
    GetCompositionRelay().OnEvent(*event);
}

QVariant WindowWidget::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return GetCompositionRelay().Query(*this, query);
}

WindowBody& GetBody(DisplayWindow& window)
{
    return static_cast<QtWindow&>(window).GetBodyHere();
}

WindowBody* FindWindowBody(HWND window)
{
    auto found = theDisplay->bodies.find(window);
    return found == theDisplay->bodies.end() ? nullptr : found->second;
}

void BuryWidget(QWidget* widget)
{
    if (LeavingQt::IsInside())
        BuryWidgetAtRest(widget);
    else
        delete widget;
}

void BuryWidgetAtRest(QWidget* widget)
{
    theDisplay->graves.push_back(widget);
}

void LeaveEventsTo(QWidget& widget)
{
    widget.setProperty("keepsEvents", true);
    ++theDisplay->foreignWidgets;
    QObject::connect(&widget, &QObject::destroyed, [] { --theDisplay->foreignWidgets; });
}

// ---- DisplayWindow ----------------------------------------------------------------------------------------------

QtWindow::QtWindow(QtDisplay& display, HWND handle, DisplayWindow* parent, const DisplayWindowOptions& options)
    : m_display(display)
    , m_isForeign(!IsUiThread())
{
    if (!m_isForeign) {
        m_body = std::make_shared<WindowBody>(handle, parent ? &GetBody(*parent) : nullptr, options);
        return;
    }
    m_foreignBody = std::make_shared<std::shared_ptr<WindowBody>>();
    display.CallLater([body = m_foreignBody, handle, options] {
        *body = std::make_shared<WindowBody>(handle, nullptr, options);
        (*body)->takesInput = false;
    });
}

QtWindow::~QtWindow()
{
    if (m_isForeign)
        m_display.CallLater([body = m_foreignBody] { body->reset(); });
}

template <class Action> void QtWindow::Do(Action action)
{
    if (m_isForeign)
        m_display.CallLater([body = m_foreignBody, action] { action(**body); });
    else
        action(*m_body);
}

bool QtWindow::BeginSystemDrag(int hitTest)
{
    auto* window = m_isForeign ? nullptr : m_body->widget->windowHandle();
    if (!window)
        return false;
    switch (hitTest) {
    case HTCAPTION:
        return window->startSystemMove();
    case HTLEFT:
        return window->startSystemResize(Qt::LeftEdge);
    case HTRIGHT:
        return window->startSystemResize(Qt::RightEdge);
    case HTTOP:
        return window->startSystemResize(Qt::TopEdge);
    case HTBOTTOM:
        return window->startSystemResize(Qt::BottomEdge);
    case HTTOPLEFT:
        return window->startSystemResize(Qt::TopEdge | Qt::LeftEdge);
    case HTTOPRIGHT:
        return window->startSystemResize(Qt::TopEdge | Qt::RightEdge);
    case HTBOTTOMLEFT:
        return window->startSystemResize(Qt::BottomEdge | Qt::LeftEdge);
    case HTBOTTOMRIGHT:
        return window->startSystemResize(Qt::BottomEdge | Qt::RightEdge);
    }
    return false;
}

void QtWindow::SetSurface(Surface* surface)
{
    m_surface = surface;
    if (m_isForeign)
        return;
    // Without pixels of its own a window shows what lies below it.
    m_body->widget->setAttribute(Qt::WA_OpaquePaintEvent, surface || m_body->IsTopLevel());
    m_body->surface = surface;
    m_body->widget->update();
}

void QtWindow::MarkChanged(const CRect& clientRect)
{
    if (!m_isForeign) {
        // A reduced pixel has a share of its neighbours.
        auto scale = m_body->widget->devicePixelRatio();
        int reach = scale == ToSurfaceScale(scale) ? 0 : 1;
        m_body->widget->update(ToQt(clientRect).adjusted(-reach, -reach, reach, reach));
        return;
    }
    if (!m_surface)
        return;
    Do([picture = ViewSurface(*m_surface).copy(), clientRect](WindowBody& body) {
        body.copiedSurface = picture;
        body.widget->update(ToQt(clientRect));
    });
}

std::unique_ptr<Surface> QtWindow::TakePicture()
{
    if (m_isForeign)
        return nullptr;
    auto* widget = m_body->widget;
    auto scale = ToSurfaceScale(widget->devicePixelRatio());
    QImage image(widget->size() * scale, QImage::Format_RGB32);
    image.setDevicePixelRatio(scale);
    image.fill(Qt::black);
    widget->render(&image, {}, {}, QWidget::DrawChildren);
    return CopyToSurface(image, scale);
}

// ---- Input ------------------------------------------------------------------------------------------------------

namespace {

// A web page or another widget that handles its own input lies at that place.
bool IsForeignAt(WindowBody& body, QPoint position)
{
    if (theDisplay->foreignWidgets == 0)
        return false;
    for (auto* widget = body.widget->childAt(position); widget; widget = widget->parentWidget())
        if (widget->property("keepsEvents").toBool())
            return true;
    return false;
}

bool HasForeignFocus()
{
    if (theDisplay->foreignWidgets == 0)
        return false;
    for (auto* widget = QApplication::focusWidget(); widget; widget = widget->parentWidget())
        if (widget->property("keepsEvents").toBool())
            return true;
    return false;
}

bool InputFilter::eventFilter(QObject* target, QEvent* event)
{
    if (!target->isWindowType())
        return TakeReturnedKey(*target, *event);
    auto* body = FindBody(target);
    if (!body)
        return false;

    switch (event->type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
        return TakeMouse(*body, *static_cast<QMouseEvent*>(event));
    case QEvent::Wheel:
        return TakeWheel(*body, *static_cast<QWheelEvent*>(event));
    case QEvent::ShortcutOverride:
        event->accept();
        return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        return TakeKey(*body, *static_cast<QKeyEvent*>(event));
    case QEvent::Enter:
        m_display.PutCursorOn(static_cast<QWindow*>(target));
        return theDisplay->foreignWidgets == 0;
    case QEvent::Leave:
        if (body->takesInput) {
            m_display.NoteEvent();
            DisplayEvents::Mouse(body->handle, DisplayEvents::MouseKind::Leave, 0, 0, FromQt(QCursor::pos()));
        }
        return theDisplay->foreignWidgets == 0;
    case QEvent::Close:
        event->ignore();
        m_display.NoteEvent();
        DisplayEvents::CloseRequested(body->handle);
        return true;
    case QEvent::Move:
    case QEvent::Resize:
        body->isGeometryDue = true;
        m_display.NoteEvent();
        return false;
    case QEvent::WindowStateChange: {
        auto sizeType = ToSizeType(static_cast<QWindow*>(target)->windowStates());
        m_display.NoteEvent();
        if (std::exchange(body->sizeType, sizeType) != sizeType)
            DisplayEvents::StateChanged(body->handle, sizeType);
        body->isGeometryDue = true;
        return false;
    }
    case QEvent::ContextMenu:
    case QEvent::ToolTip:
        return true;
    default:
        return false;
    }
}

bool InputFilter::TakeMouse(WindowBody& body, QMouseEvent& event)
{
    auto isPress = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    if (isPress)
        m_isForeignDrag = IsForeignAt(body, event.position().toPoint());
    if (m_isForeignDrag
        || (event.buttons() == Qt::NoButton && !isPress && IsForeignAt(body, event.position().toPoint()))) {
        if (event.type() == QEvent::MouseButtonRelease && event.buttons() == Qt::NoButton)
            m_isForeignDrag = false;
        return false;
    }
    event.accept();
    // Qt announces a double click twice.
    if (!body.takesInput
        || (event.type() == QEvent::MouseButtonPress && QMutableSinglePointEvent::from(event).isDoubleClick()))
        return true;
    auto kind = event.type() == QEvent::MouseMove    ? DisplayEvents::MouseKind::Move
        : event.type() == QEvent::MouseButtonPress   ? DisplayEvents::MouseKind::Press
        : event.type() == QEvent::MouseButtonRelease ? DisplayEvents::MouseKind::Release
                                                     : DisplayEvents::MouseKind::DoubleClick;
    auto button = ToButton(event.button());
    if (kind != DisplayEvents::MouseKind::Move && button == 0)
        return true;
    m_display.NoteEvent();
    DisplayEvents::Mouse(body.handle, kind, button, 0, FromQt(event.globalPosition().toPoint()));
    return true;
}

bool InputFilter::TakeWheel(WindowBody& body, QWheelEvent& event)
{
    if (IsForeignAt(body, event.position().toPoint()))
        return false;
    event.accept();
    if (!body.takesInput)
        return true;
    m_display.NoteEvent();
    auto screen = FromQt(event.globalPosition().toPoint());
    if (auto delta = event.angleDelta().y())
        DisplayEvents::Mouse(body.handle, DisplayEvents::MouseKind::Wheel, 0, delta, screen);
    if (auto delta = event.angleDelta().x())
        DisplayEvents::Mouse(body.handle, DisplayEvents::MouseKind::HorizontalWheel, 0, -delta, screen);
    return true;
}

bool InputFilter::TakeKey(WindowBody& body, QKeyEvent& event)
{
    auto isDown = event.type() == QEvent::KeyPress;
    auto virtualKey = ToVirtualKey(event);
    // A held key comes as pairs of a release and a press of one moment. Qt sees that only if both have arrived by then.
    std::pair moment(virtualKey, event.timestamp());
    bool isRepeat = event.isAutoRepeat() || (isDown && event.timestamp() && moment == m_lastRelease);
    if (!isDown)
        m_lastRelease = moment;
    if (isDown)
        m_display.keysDown.insert(virtualKey);
    else if (!event.isAutoRepeat())
        m_display.keysDown.erase(virtualKey);
    if (HasForeignFocus())
        return false;
    event.accept();
    if (!body.takesInput || (!isDown && event.isAutoRepeat()))
        return true;
    m_display.NoteEvent();
    // Another program had the keys when this one was released, as after Alt+F4.
    constexpr std::pair<int, Qt::KeyboardModifier> Modifiers[]
        = { { VK_MENU, Qt::AltModifier }, { VK_CONTROL, Qt::ControlModifier }, { VK_SHIFT, Qt::ShiftModifier } };
    for (auto [modifier, flag] : Modifiers) {
        if (isDown && modifier != virtualKey && !(event.modifiers() & flag) && m_display.keysDown.erase(modifier))
            DisplayEvents::Key(body.handle, false, modifier, 0, false, {});
    }
    auto scanCode = static_cast<int>(event.nativeScanCode());
    // Delete comes with the character that stands for Ctrl+Backspace here.
    DisplayEvents::Key(body.handle, isDown, virtualKey, scanCode > 8 ? scanCode - 8 : scanCode, isRepeat,
        virtualKey == VK_DELETE ? CString() : FromQt(event.text()));
    return true;
}

// An input method sends a key that it has no use for, such as Tab, straight to the focused widget. Unlike the keys that
// we send there it has a scan code.
bool InputFilter::TakeReturnedKey(QObject& target, QEvent& event)
{
    if ((event.type() != QEvent::KeyPress && event.type() != QEvent::KeyRelease) || event.spontaneous()
        || !target.isWidgetType())
        return false;
    auto& key = static_cast<QKeyEvent&>(event);
    auto* window = static_cast<QWidget&>(target).window()->windowHandle();
    auto* body = window && key.nativeScanCode() != 0 ? FindBody(window) : nullptr;
    return body && TakeKey(*body, key);
}

// ---- Display ----------------------------------------------------------------------------------------------------

QtDisplay::QtDisplay()
{
    theDisplay = this;
    m_application.installEventFilter(&m_filter);
    m_application.installNativeEventFilter(&m_grabFilter);
    InstallAccessibility();
    m_wakeTimer.setSingleShot(true);
    m_wakeTimer.setTimerType(Qt::PreciseTimer);

    QObject::connect(&m_application, &QGuiApplication::focusWindowChanged, [this](QWindow*) {
        NoteEvent();
        m_isActivationDue = true;
    });
    QObject::connect(&m_application, &QGuiApplication::applicationStateChanged, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive)
            keysDown.clear();
        NoteEvent();
        DisplayEvents::ApplicationActivated(state == Qt::ApplicationActive);
    });
    QObject::connect(&m_application, &QGuiApplication::screenAdded, [this](QScreen* screen) {
        WatchScreen(screen);
        DisplayEvents::ScreensChanged();
    });
    QObject::connect(&m_application, &QGuiApplication::screenRemoved, [] { DisplayEvents::ScreensChanged(); });
    for (auto* screen : QGuiApplication::screens())
        WatchScreen(screen);

    // A file dialog or a drag of Qt's own keeps our queue waiting; it is served from there now and then.
    QObject::connect(&m_loopTimer, &QTimer::timeout, [this] { ServeFromQtLoop(); });
    QObject::connect(m_dispatcher, &QAbstractEventDispatcher::aboutToBlock, [this] {
        auto isQtLoop = QThread::currentThread()->loopLevel() > 0;
        if (isQtLoop != m_loopTimer.isActive())
            isQtLoop ? m_loopTimer.start(10) : m_loopTimer.stop();
    });

    SetQueueHost({ [this] { Pump(); }, [this](int timeoutMs) { Wait(timeoutMs); }, [this] { Wake(); } });
}

void QtDisplay::WatchScreen(QScreen* screen)
{
    QObject::connect(screen, &QScreen::availableGeometryChanged, [] { DisplayEvents::ScreensChanged(); });
    QObject::connect(screen, &QScreen::geometryChanged, [] { DisplayEvents::ScreensChanged(); });
}

void QtDisplay::ExpectActivation(QWindow* window)
{
    m_expectedWindow = window;
    m_sinceExpected.start();
}

// The window manager answers late: until it has come to the window that the program asked for last, what it says is
// old.
void QtDisplay::ReportActivation()
{
    auto* window = QGuiApplication::focusWindow();
    if (m_expectedWindow && window != m_expectedWindow && m_sinceExpected.elapsed() < SettlingMs) {
        // Without a window manager a closing dialog can take the focus from the window that just got it.
        if (!window && !m_hasWindowManager)
            m_expectedWindow->requestActivate();
        return;
    }
    m_expectedWindow = nullptr;
    m_isActivationDue = false;
    if (window == m_activeWindow)
        return;
    if (auto* body = m_activeWindow ? FindBody(m_activeWindow) : nullptr)
        DisplayEvents::Activated(body->handle, false);
    m_activeWindow = window;
    if (auto* body = window ? FindBody(window) : nullptr)
        DisplayEvents::Activated(body->handle, true);
}

bool QtDisplay::HasUnsettled() const
{
    return m_isActivationDue
        || std::any_of(bodies.begin(), bodies.end(), [](auto& each) { return each.second->isGeometryDue; });
}

void QtDisplay::ServeFromQtLoop()
{
    LeavingQt leaving;
    QElapsedTimer served;
    served.start();
    MSG message;
    while (served.elapsed() < 5 && PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
}

void QtDisplay::CallLater(std::function<void()> action)
{
    {
        std::lock_guard lock(m_callsMutex);
        m_calls.push_back(std::move(action));
    }
    Wake();
}

void QtDisplay::NoteEvent()
{
    if (m_isWaiting)
        m_dispatcher->wakeUp();
}

void QtDisplay::Pump()
{
    std::vector<std::function<void()>> calls;
    {
        std::lock_guard lock(m_callsMutex);
        calls.swap(m_calls);
    }
    for (auto& call : calls)
        call();

    GetCompositionRelay().UpdateInputMethod();
    ++m_pumpDepth;
    m_dispatcher->processEvents(QEventLoop::AllEvents);
    --m_pumpDepth;

    if (m_isActivationDue)
        ReportActivation();
    std::vector<HWND> moved;
    for (auto& [handle, body] : bodies)
        if (body->isGeometryDue)
            moved.push_back(handle);
    for (auto handle : moved)
        if (auto found = bodies.find(handle); found != bodies.end())
            found->second->ReportGeometry();

    if (!LeavingQt::IsInside() && m_pumpDepth == 0) {
        std::vector<QPointer<QWidget>> dead;
        dead.swap(graves);
        for (auto& widget : dead)
            delete widget;
        // Qt does this at the end of its own loops only.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

void QtDisplay::Wait(int timeoutMs)
{
    if (m_isWoken.exchange(false) || timeoutMs == 0)
        return;
    if (HasUnsettled())
        timeoutMs = timeoutMs < 0 ? SettlingMs / 4 : std::min(timeoutMs, SettlingMs / 4);
    if (timeoutMs > 0)
        m_wakeTimer.start(timeoutMs);
    GetCompositionRelay().UpdateInputMethod();
    m_isWaiting = true;
    m_dispatcher->processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
    m_isWaiting = false;
    m_wakeTimer.stop();
    m_isWoken = false;
}

void QtDisplay::Wake()
{
    m_isWoken = true;
    m_dispatcher->wakeUp();
}

void QtDisplay::PutCursorOn(QWindow* window)
{
    m_cursorWindow = window;
    window->setCursor(m_cursor);
}

void QtDisplay::SetCursor(const Surface* image, CPoint hotSpot, int systemCursor)
{
    if (image) {
        auto pixmap = QPixmap::fromImage(ViewSurface(*image).copy());
        m_cursor = QCursor(pixmap, hotSpot.x, hotSpot.y);
    } else if (systemCursor == 0)
        m_cursor = QCursor(Qt::BlankCursor);
    else {
        auto shape = ToShape(systemCursor);
        if (m_cursorWindow && m_cursor.shape() == shape && m_cursorWindow->cursor().shape() == shape)
            return;
        m_cursor = QCursor(shape);
    }
    if (m_cursorWindow)
        m_cursorWindow->setCursor(m_cursor);
}

bool QtDisplay::IsKeyDown(int virtualKey)
{
    auto modifiers = QGuiApplication::queryKeyboardModifiers();
    auto buttons = QGuiApplication::mouseButtons();
    switch (virtualKey) {
    case VK_LBUTTON:
        return buttons & Qt::LeftButton;
    case VK_RBUTTON:
        return buttons & Qt::RightButton;
    case VK_MBUTTON:
        return buttons & Qt::MiddleButton;
    case VK_SHIFT:
        return modifiers & Qt::ShiftModifier;
    case VK_CONTROL:
        return modifiers & Qt::ControlModifier;
    case VK_MENU:
        return modifiers & Qt::AltModifier;
    }
    return keysDown.contains(virtualKey);
}

void QtDisplay::SetFocus(HWND window)
{
    auto found = bodies.find(window);
    auto* target = found == bodies.end() ? nullptr
        : found->second->focusTarget     ? found->second->focusTarget.data()
                                         : found->second->widget;
    auto* old = QApplication::focusWidget();
    auto& relay = GetCompositionRelay();
    if (target && relay.HandOverTo(found->second->focusTarget))
        return;
    // The text must be whole before anybody hears that the focus went.
    if (old && (target != old || relay.IsRelaying()))
        QGuiApplication::inputMethod()->commit();
    relay.End();
    if (target && target == old)
        return;
    if (target)
        target->setFocus(Qt::OtherFocusReason);
    else if (old)
        old->clearFocus();
}

int QtDisplay::GetScale(DisplayWindow* window)
{
    if (!window || !IsUiThread())
        return ToSurfaceScale(EnsureApplication().devicePixelRatio());
    return ToSurfaceScale(GetBody(*window).widget->devicePixelRatio());
}

void QtDisplay::SetClipboard(const std::vector<std::pair<CString, std::string>>& mimeData)
{
    auto* data = new QMimeData;
    for (auto& [type, bytes] : mimeData) {
        if (type == "text/plain")
            data->setText(ToQt(bytes));
        else
            data->setData(ToQt(type), QByteArray(bytes.data(), static_cast<qsizetype>(bytes.size())));
    }
    QGuiApplication::clipboard()->setMimeData(data);
}

std::string QtDisplay::GetClipboardData(const CString& mimeType)
{
    auto* data = QGuiApplication::clipboard()->mimeData();
    return data ? data->data(ToQt(mimeType)).toStdString() : std::string();
}

std::vector<Display::Monitor> QtDisplay::GetMonitors()
{
    std::vector<Monitor> monitors;
    for (auto* screen : QGuiApplication::screens())
        monitors.push_back({ FromQt(screen->geometry()), FromQt(screen->availableGeometry()), FromQt(screen->name()),
            ToSurfaceScale(screen->devicePixelRatio()), screen == QGuiApplication::primaryScreen() });
    return monitors;
}

}

Display& GetDisplay()
{
    // Never deleted: windows of static objects may outlive main.
    static auto* display = new QtDisplay;
    return *display;
}
