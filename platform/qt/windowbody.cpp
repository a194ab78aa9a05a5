/*
 * Ties HWND handles to Qt widgets and keeps the program's idea of a window and Qt's in step.
 * Requests of the program, such as bounds, visibility, stacking and options, go straight to the
 * widget. What the window manager makes of a top-level window comes back later: its handle waits
 * in a shared set until ReportPlaces compares the real geometry with the last known one and sends
 * DisplayEvents::Moved. Scale changes come from the native window and its screen and meet in
 * CheckScale. Painting copies or draws the body's surface into the widget, which can outlive its
 * body.
 */
#include "platform/qt/windowbody.h"

#include "platform/base/constants.h"
#include "platform/qt/activation.h"
#include "platform/qt/atom.h"
#include "platform/qt/composition.h"
#include "platform/qt/eventpump.h"
#include "platform/qt/frame.h"
#include "platform/qt/leavingqt.h"
#include "platform/qt/reduce.h"

#include <qpa/qplatformwindow.h>
#include <qpa/qwindowsysteminterface.h>
#include <QPaintEngine>
#include <QPainter>
#include <QPaintEvent>
#include <QScreen>

#include <set>
#include <unordered_map>

namespace {

// Of a native window. Shown again it may have another id, by which Qt doesn't find its widget.
constexpr auto WidgetProperty = "widget";

// Never deleted: windows of static objects may outlive main.
struct BodyTable {
    // Pointers without ownership: the constructor enters a body and its destructor takes it out.
    std::unordered_map<HWND, WindowBody*> all;
    // Handles rather than pointers, so a body that goes before its report does no harm, and
    // several moves before one report count once.
    std::set<HWND> placed; // not reported yet
};

BodyTable& GetBodies()
{
    static auto* bodies = new BodyTable;
    return *bodies;
}

// Popup and Splash return early, so their caption and staysOnTop options have no effect here.
// Frame and Dialog go on to the part below the switch.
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
        flags = Qt::Dialog; // never Qt::Tool: some hide it while another window has the keyboard
        break;
    }
    if (options.hasCaption) {
        // With CustomizeWindowHint Qt adds no buttons by itself, so minimise and maximise appear
        // just as the two options say.
        flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
        flags.setFlag(Qt::WindowMinimizeButtonHint, options.hasMinimize);
        flags.setFlag(Qt::WindowMaximizeButtonHint, options.hasMaximize);
    } else
        flags |= Qt::FramelessWindowHint;
    flags.setFlag(Qt::WindowStaysOnTopHint, options.staysOnTop);
    return flags;
}

// Qt doesn't say so of a window that was minimised when it was hidden, and it would come back to its full size.
void TellInitialState(const QWindow& window, bool isMinimised)
{
    // Layout of the WM_HINTS property: nine 32-bit numbers, with the flags first and the initial
    // state third. The flag bit 2 says that the initial state is filled in.
    constexpr std::size_t HintCount = 9, Flags = 0, InitialState = 2;
    constexpr int HasInitialState = 2, Normal = 1, Iconic = 3;
    auto* connection = FindXConnection();
    if (!connection)
        return;
    auto id = static_cast<xcb_window_t>(window.winId());
    // Read first, as the property is replaced as a whole below and the other hints must survive.
    // The resize fills up a missing or short property.
    auto hints = ReadNumbers(connection, id, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS);
    hints.resize(HintCount);
    hints[Flags] |= HasInitialState;
    hints[InitialState] = isMinimised ? Iconic : Normal;
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, 32,
        static_cast<std::uint32_t>(hints.size()), hints.data());
}

// States can be combined, so the order counts: minimised and maximised together give
// SIZE_MINIMIZED. Full screen counts as maximised.
int ToSizeType(Qt::WindowStates states)
{
    if (states & Qt::WindowMinimized)
        return SIZE_MINIMIZED;
    return states & (Qt::WindowMaximized | Qt::WindowFullScreen) ? SIZE_MAXIMIZED : SIZE_RESTORED;
}

}

WindowBody* FindWindowBody(HWND window)
{
    auto& all = GetBodies().all;
    auto found = all.find(window);
    return found == all.end() ? nullptr : found->second;
}

WindowBody* FindWindowBody(const QObject& nativeWindow)
{
    // WatchScale sets the property, so a native window that hasn't been through it yields null.
    auto* widget = dynamic_cast<WindowWidget*>(nativeWindow.property(WidgetProperty).value<QWidget*>());
    return widget ? widget->FindBody() : nullptr;
}

// Stays true while a window is still settling, because ReportPlace then returns false and its
// handle is kept.
bool ArePlacesDue()
{
    return !GetBodies().placed.empty();
}

void ReportPlaces()
{
    // A handle leaves the set when its body has gone or ReportPlace is done with it; otherwise it
    // is tried again at the next call.
    std::erase_if(GetBodies().placed, [](HWND window) {
        auto* body = FindWindowBody(window);
        return !body || body->ReportPlace();
    });
}

WindowBody::WindowBody(HWND handle, WindowBody* parent, const DisplayWindowOptions& options)
    : handle(handle)
    , widget(new WindowWidget(*this, parent ? parent->widget : nullptr))
    , m_options(options)
{
    // paintEvent fills what has to be filled, so Qt needn't clear the background first.
    widget->setAttribute(Qt::WA_NoSystemBackground);
    widget->setAutoFillBackground(false);
    widget->setFocusPolicy(Qt::NoFocus);
    if (IsTopLevel()) {
        widget->setWindowFlags(ToFlags(m_options));
        // A top-level window paints its whole region even without a surface. For children
        // SetSurface decides this.
        widget->setAttribute(Qt::WA_OpaquePaintEvent);
    } else
        widget->hide(); // said aloud, else it appears with its parent
    // Replaces an earlier body with the same handle, which is why the destructor compares before
    // it erases.
    GetBodies().all[handle] = this;
}

WindowBody::~WindowBody()
{
    if (FindWindowBody(handle) == this)
        GetBodies().all.erase(handle);
    // Has to come before the widget is hidden, since NoteEnd looks at whether it is visible.
    NoteEnd();
    // Children follow on their own; Qt must not delete them with their parent.
    for (auto* child : widget->findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly))
        if (dynamic_cast<WindowWidget*>(child)) {
            // These widgets belong to bodies of their own, which still point to them. Other child
            // widgets stay and share the fate of this one.
            child->hide();
            child->setParent(nullptr);
        }
    surface = nullptr;
    widget->hide();
    // The widget may get calls from Qt after this, so the scale handlers ask FindBody before they
    // touch a body.
    widget->Leave();
    BuryWidget(widget);
}

// For a child this is a plain setGeometry. For a top-level window it is a request that the window
// manager may change, so it is remembered and checked later by ReportPlace.
void WindowBody::SetBounds(const CRect& bounds)
{
    auto geometry = ToQt(bounds);
    if (!IsTopLevel()) {
        widget->setGeometry(geometry);
        return;
    }
    // A native window can't be empty: 0 by 20 becomes 1 by 20.
    geometry.setSize(geometry.size().expandedTo({ 1, 1 }));
    // The program only takes over what it was told, and the user may have dragged the edge further by now.
    if (FromQt(geometry) == m_bounds)
        return;
    // m_bounds is what the program believes. Set here, it keeps a request that was met exactly
    // from being reported back as a move.
    m_bounds = FromQt(geometry);
    m_sinceRequest.start();
    if (HasFixedSize()) {
        // The old minimum goes first, else the limits would contradict each other on shrinking:
        // from 400 to 300 wide, the maximum of 300 would meet a minimum of 400.
        widget->setMinimumSize(0, 0);
        widget->setMaximumSize(geometry.size());
        widget->setMinimumSize(geometry.size());
    }
    widget->setGeometry(geometry);
    GetBodies().placed.insert(handle); // a window manager that leaves it where it was doesn't say so
}

void WindowBody::SetSizeLimits(CSize minimum, CSize maximum)
{
    // Negative minimums count as 0, and a maximum of 0 or less means no limit. Minimum (-1, 200)
    // with maximum (0, 600) leaves the width free and keeps the height from 200 to 600.
    widget->setMinimumSize(std::max(0, minimum.cx), std::max(0, minimum.cy));
    widget->setMaximumSize(
        maximum.cx > 0 ? maximum.cx : QWIDGETSIZE_MAX, maximum.cy > 0 ? maximum.cy : QWIDGETSIZE_MAX);
}

// Must run while the widget is still shown. A second call after hiding does nothing, so
// SetVisible(false) followed by the destructor reports one end.
void WindowBody::NoteEnd()
{
    if (IsTopLevel() && m_options.kind != TopLevelKind::Popup && widget->isVisible())
        GetActivation().OnClosed();
}

void WindowBody::SetVisible(bool visible, bool activate)
{
    if (!visible)
        NoteEnd();
    if (IsTopLevel())
        widget->setAttribute(Qt::WA_ShowWithoutActivating, !activate || m_options.kind == TopLevelKind::Popup);
    // All this must be done before setVisible: winId makes the native window that the other steps
    // work on, and a window manager reads the owner and the initial state when the window is
    // mapped.
    if (visible && IsTopLevel()) {
        widget->winId(); // the window manager must know the owner before it places the window
        // Qt tells the window manager what was true when the native window was made.
        widget->windowHandle()->setProperty(
            "_q_showWithoutActivating", widget->testAttribute(Qt::WA_ShowWithoutActivating));
        ApplyTransientParent();
        WatchScale();
        TellInitialState(*widget->windowHandle(), !activate && widget->isMinimized());
    }
    widget->setVisible(visible);
    if (visible && IsTopLevel()) {
        // The window manager may still place and frame the new window, so ReportPlace waits from
        // here too.
        m_sinceRequest.start();
        if (m_options.kind == TopLevelKind::Popup)
            widget->raise();
        else if (activate)
            Activate();
        else
            sinceUnasked.start();
    }
}

void WindowBody::SetEnabled(bool enabled)
{
    // Just noted here; the Qt widget itself isn't disabled.
    isEnabled = enabled;
    if (enabled && IsTopLevel())
        GetActivation().OnEnabled();
}

void WindowBody::Activate(bool isByClick)
{
    auto* window = widget->windowHandle();
    if (m_options.kind == TopLevelKind::Popup || !window || !widget->isVisible())
        return;
    // Ends the time that SetVisible started for a window shown without activation.
    sinceUnasked.invalidate();
    // Pass needs all three conditions: a click, hadKeysSincePress and the focus in another window.
    // Calls that don't come from a click go to Activate.
    if (isByClick && hadKeysSincePress && QGuiApplication::focusWindow() != window)
        GetActivation().Pass(window);
    else
        GetActivation().Activate(window);
}

void WindowBody::SetParent(WindowBody* parent)
{
    // Qt hides a widget when its parent changes. isHidden is asked rather than isVisible, as a
    // child that was shown inside a hidden parent isn't visible but must be shown again.
    auto isHidden = widget->isHidden();
    if (parent) {
        m_options.kind = TopLevelKind::None;
        widget->setParent(parent->widget);
    } else
        widget->setParent(nullptr, ToFlags(m_options));
    if (!isHidden)
        widget->show();
}

// Null means the bottom. For a top-level window the sibling itself isn't looked at: with one the
// window is raised above all.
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
    // Widgets of different parents have no common order, so nothing is changed.
    if (!parent || sibling->widget->parentWidget() != parent)
        return;
    bool isBehindSibling = false;
    // Qt keeps child widgets in this list from bottom to top. With A, B, C, putting C above A
    // finds B as the next one after A and goes under it: A, C, B. If nothing follows the sibling,
    // the widget is raised.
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
    // The maximised bit is kept, so that SW_RESTORE can bring the window back maximised.
    case SW_SHOWMINIMIZED:
    case SW_MINIMIZE:
    case SW_SHOWMINNOACTIVE:
        states |= Qt::WindowMinimized;
        break;
    case SW_SHOWMAXIMIZED:
        states = (states & ~Qt::WindowMinimized) | Qt::WindowMaximized;
        break;
    case SW_RESTORE:
        // Undoes one step at a time: minimised and maximised becomes maximised, and a second
        // restore gives the normal size.
        states = states & Qt::WindowMinimized ? states & ~Qt::WindowMinimized : states & ~Qt::WindowMaximized;
        break;
    default:
        states &= ~(Qt::WindowMinimized | Qt::WindowMaximized);
        break;
    }
    widget->setWindowState(states);
}

// Takes the mildest way that will do: nothing if the flags stay the same, new flags on the
// existing native window if the kind is the same, else a change through setWindowFlags.
void WindowBody::SetOptions(const DisplayWindowOptions& options)
{
    if (options == m_options)
        return;
    auto oldKind = std::exchange(m_options, options).kind;
    auto flags = ToFlags(m_options);
    if (!IsTopLevel() || flags == widget->windowFlags())
        return;
    if (auto* window = widget->windowHandle(); window && m_options.kind == oldKind) {
        // Without a new native window, which would flash.
        bool isReframed = (flags ^ widget->windowFlags()) & Qt::FramelessWindowHint;
        // Changes only the widget's own record, and the next line changes the native window. Both
        // are needed, as the comparison above and GetFrameMargins read the widget's flags.
        widget->overrideWindowFlags(flags);
        window->setFlags(flags);
        if (isReframed)
            GetActivation().OnReframed(window);
        return;
    }
    // setWindowFlags hides the widget, so visibility and geometry are read before and put back
    // after.
    auto isVisible = widget->isVisible();
    auto geometry = widget->geometry();
    widget->setWindowFlags(flags);
    widget->setGeometry(geometry);
    if (isVisible)
        widget->show();
}

void WindowBody::SetOwner(WindowBody* owner)
{
    // Either side may have no native window yet; SetVisible applies the owner again once this one
    // has been made.
    m_owner = owner ? owner->widget : nullptr;
    ApplyTransientParent();
}

void WindowBody::WatchScale()
{
    auto* window = widget->windowHandle();
    // Runs at each showing, but the same native window is connected once. A new one gets the
    // property and the connection afresh.
    if (window == m_watchedWindow)
        return;
    m_watchedWindow = window;
    window->setProperty(WidgetProperty, QVariant::fromValue<QWidget*>(widget));
    // The starting value for CheckScale, taken without an event.
    m_scale = widget->devicePixelRatio();
    WatchScreen(window->screen());
    // Qt holds the widget, and tells it of its screen, for a while after this object has gone.
    QObject::connect(window, &QWindow::screenChanged, widget, [widget = widget](QScreen* screen) {
        if (auto* body = widget->FindBody()) {
            body->WatchScreen(screen);
            body->CheckScale();
        }
    });
}

void WindowBody::WatchScreen(QScreen* screen)
{
    // Changes of the screen that the window has left must no longer count. With no screen there is
    // no connection at all.
    QObject::disconnect(m_screenScale);
    if (!screen)
        return;
    // As Qt 6.4 tells it, before its windows have the new scale.
    auto takeScale = [widget = widget] {
        if (auto* body = widget->FindBody())
            body->OnScaleChanged();
    };
    // Queued, so that takeScale runs from the event loop, after the signal has been dealt with.
    m_screenScale
        = QObject::connect(screen, &QScreen::logicalDotsPerInchChanged, widget, takeScale, Qt::QueuedConnection);
}

// Windows keep their old size after a change of their screen's scale until somebody moves them.
void WindowBody::OnScaleChanged()
{
    // Telling Qt the unchanged native geometry makes it work out the logical size anew: 800 native
    // pixels are 800 units at scale 1 and 400 at scale 2.
    auto* window = widget->windowHandle();
    if (auto* native = window ? window->handle() : nullptr)
        QWindowSystemInterface::handleGeometryChange(window, native->geometry());
    CheckScale();
}

void WindowBody::CheckScale()
{
    // Several signals can tell of one change. The first stores the new scale, and the later ones
    // find it equal and send nothing.
    auto old = std::exchange(m_scale, widget->devicePixelRatio());
    if (old == m_scale)
        return;
    GetEventPump().NoteEvent();
    DisplayEvents::ScaleChanged(handle);
}

void WindowBody::ApplyTransientParent()
{
    // An owner may be a child, so its top-level window is taken. Without an owner the transient
    // parent is cleared.
    if (auto* window = widget->windowHandle())
        if (auto* parent = m_owner ? m_owner->window()->windowHandle() : nullptr; parent != window->transientParent())
            window->setTransientParent(parent);
}

void WindowBody::OnPlaced()
{
    // Only noted here; the comparison and the event are left to ReportPlaces.
    GetBodies().placed.insert(handle);
    GetEventPump().NoteEvent();
}

void WindowBody::OnStateChanged(Qt::WindowStates states)
{
    auto sizeType = ToSizeType(states);
    // From maximised to full screen the size type stays SIZE_MAXIMIZED, so no state event is sent,
    // but the place is still noted.
    if (std::exchange(m_sizeType, sizeType) != sizeType)
        DisplayEvents::StateChanged(handle, sizeType);
    OnPlaced();
}

// True means that the handle can leave the set, false that it has to be asked again.
bool WindowBody::ReportPlace()
{
    auto* window = widget->windowHandle();
    if (!window || !widget->isVisible() || widget->isMinimized())
        return true;
    // Soon after a request or a showing the geometry may be a passing one, so it isn't compared
    // yet.
    if (m_sinceRequest.isValid() && m_sinceRequest.elapsed() < SettlingMs)
        return false;
    auto actual = FromQt(window->geometry());
    // Must be read before the exchange below overwrites m_bounds.
    auto size = m_bounds.Size();
    if (std::exchange(m_bounds, actual) == actual)
        return true;
    // The new position is accepted but the old size is asked for again: 300 by 200 that became 600
    // by 400 goes back to 300 by 200 at the new corner. m_bounds holds that size before Moved is
    // sent.
    if (HasFixedSize() && size != actual.Size()) // window managers go by the scale alone when it changes
        SetBounds({ actual.TopLeft(), size });
    DisplayEvents::Moved(handle);
    return true;
}

void WindowBody::SetIcon(const QImage& picture)
{
    QIcon icon(QPixmap::fromImage(picture));
    widget->setWindowIcon(icon);
    // Dialogs have that of the first frame.
    if (QApplication::windowIcon().isNull())
        QApplication::setWindowIcon(icon);
}

// False means that no drag has begun: there is no native window, the hit test is another one, or
// the platform refuses.
bool WindowBody::BeginSystemDrag(int hitTest)
{
    auto* window = widget->windowHandle();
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

QMargins WindowBody::GetFrameMargins()
{
    if (!IsTopLevel() || widget->windowFlags() & Qt::FramelessWindowHint)
        return {};
    // The true margins are known once the window manager has framed the visible window. Until then
    // they are estimated.
    if (widget->isVisible() && !widget->windowHandle()->frameMargins().isNull())
        return widget->windowHandle()->frameMargins();
    return ExpectFrameMargins(*widget);
}

// ---- Pixels -----------------------------------------------------------------------------------------------------

void WindowBody::SetSurface(Surface* newSurface)
{
    // Without pixels of its own a window shows what lies below it.
    widget->setAttribute(Qt::WA_OpaquePaintEvent, newSurface || IsTopLevel());
    // paintEvent reads through this pointer later, so the surface has to live until another one or
    // null is set.
    surface = newSurface;
    widget->update();
}

void WindowBody::MarkChanged(const CRect& clientRect)
{
    // A reduced pixel has a share of its neighbours.
    auto scale = widget->devicePixelRatio();
    // If the scales differ, the picture is reduced when painted, and the area grows by one on each
    // side: 20 by 20 at (10, 10) becomes 22 by 22 at (9, 9).
    int reach = scale == ToSurfaceScale(scale) ? 0 : 1;
    widget->update(ToQt(clientRect).adjusted(-reach, -reach, reach, reach));
}

std::unique_ptr<Surface> WindowBody::TakePicture()
{
    auto scale = ToSurfaceScale(widget->devicePixelRatio());
    // In device pixels: a widget of 100 by 50 at a surface scale of 2 needs 200 by 100.
    QImage image(widget->size() * scale, QImage::Format_RGB32);
    image.setDevicePixelRatio(scale);
    image.fill(Qt::black);
    // DrawChildren alone leaves out the window background, so places that nobody paints stay
    // black.
    widget->render(&image, {}, {}, QWidget::DrawChildren);
    return CopyToSurface(image, scale);
}

// The painter would cut each row of pixels against all rectangles of the region. False: it has to, or to convert them.
static bool CopyStraight(QPainter& painter, const Surface& surface, const QRegion& region)
{
    // Painting on a widget can go to a backing image; this is the device that really gets the
    // pixels.
    auto* device = painter.paintEngine()->paintDevice();
    auto* target = device->devType() == QInternal::Image ? static_cast<QImage*>(device) : nullptr;
    auto transform = painter.deviceTransform();
    auto scale = surface.Scale();
    // Where the widget's origin lies in the target, in device pixels.
    QPoint shift(qRound(transform.dx()), qRound(transform.dy()));
    // Rows can be copied as they are only if both sides have 32-bit pixels of the same layout and
    // the transform is nothing but the surface's scale and a whole shift.
    if (!target || (target->format() != QImage::Format_RGB32 && target->format() != QImage::Format_ARGB32_Premultiplied)
        || transform != QTransform(scale, 0, 0, scale, shift.x(), shift.y()))
        return false;
    // In the surface's pixels: the part that exists both there and in the target, so that the copy
    // stays inside both.
    auto both = QRect(0, 0, surface.DeviceWidth(), surface.DeviceHeight()) & target->rect().translated(-shift);
    auto* bits = target->bits();
    for (auto& rect : region) {
        // At scale 2 a rectangle of 30 by 20 at (10, 5) covers 60 by 40 pixels at (20, 10). If
        // nothing is left after the cut, the loop doesn't run.
        auto part = QRect(rect.topLeft() * scale, rect.size() * scale) & both;
        for (int y = part.top(); y <= part.bottom(); ++y) {
            // With a shift of (100, 40), row 10 of the surface goes to row 50 of the target,
            // starting 100 pixels further right.
            auto* row = reinterpret_cast<std::uint32_t*>(bits + (y + shift.y()) * target->bytesPerLine());
            std::copy_n(surface.Row(y) + part.left(), part.width(), row + part.left() + shift.x());
        }
    }
    return true;
}

bool WindowWidget::event(QEvent* event)
{
    constexpr int ScaleChange = 222; // QEvent::DevicePixelRatioChange, since Qt 6.6
    // With an older Qt this event doesn't come, and the queued connection of WatchScreen does the
    // work.
    if (event->type() == ScaleChange && m_body && m_body->IsTopLevel())
        m_body->OnScaleChanged();
    return QWidget::event(event);
}

void WindowWidget::paintEvent(QPaintEvent* event)
{
    auto image = m_body->surface ? ViewSurface(*m_body->surface) : m_body->copiedSurface;
    QPainter painter(this);
    // Pixels replace what is there, with their alpha, instead of being blended with it.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    if (image.isNull()) {
        // A child without a picture paints nothing and lets its parent show through.
        if (m_body->IsTopLevel())
            for (auto& rect : event->region())
                painter.fillRect(rect, palette().window());
        return;
    }
    // The quickest way comes first. It ignores alpha, so it is kept for opaque surfaces;
    // DrawReduced and then drawImage take the rest.
    if (m_body->surface && m_body->surface->IsOpaque() && CopyStraight(painter, *m_body->surface, event->region()))
        return;
    if (DrawReduced(painter, image))
        return;
    auto scale = image.devicePixelRatio();
    // The source rectangle is in image pixels, the target in widget units, so the first is the
    // second times the scale.
    for (auto& rect : event->region())
        painter.drawImage(QRectF(rect), image,
            QRectF(rect.x() * scale, rect.y() * scale, rect.width() * scale, rect.height() * scale));
}

void WindowWidget::resizeEvent(QResizeEvent*)
{
    // Keeps the focus target filling the widget except for controlMargins.
    if (m_body && m_body->focusTarget)
        m_body->focusTarget->setGeometry(rect().marginsRemoved(m_body->controlMargins));
}

void WindowWidget::inputMethodEvent(QInputMethodEvent* event)
{
    event->accept();
    GetEventPump().NoteEvent();
    GetCompositionRelay().OnEvent(*event);
}

QVariant WindowWidget::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return GetCompositionRelay().Query(*this, query);
}
