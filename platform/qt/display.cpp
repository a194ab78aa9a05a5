/*
 * Implements the display on Qt: windows, cursor, keyboard focus, clipboard and monitors. The
 * constructor sets up the pump and the input filter, then gives the program's queue three
 * functions with which it takes Qt's events in, sleeps and is woken. Pump also reports activation
 * and window places and clears away dead widgets, while changes of the screens go out through
 * DisplayEvents.
 */
#include "platform/backend/display.h"

#include "platform/qt/accessible.h"
#include "platform/qt/activation.h"
#include "platform/qt/atom.h"
#include "platform/qt/eventpump.h"
#include "platform/qt/inputfilter.h"
#include "platform/qt/leavingqt.h"
#include "platform/qt/qtwindow.h"
#include "platform/qt/windowbody.h"
#include "platform/sync/queue.h"

#include <QClipboard>
#include <QMimeData>
#include <qpa/qplatformscreen.h>
#include <QScreen>

namespace {

// Belongs to the thread that makes it, which has to be the UI thread: the filter and the pump's
// timers work there.
class QtDisplay : public Display {
public:
    QtDisplay();

    std::unique_ptr<DisplayWindow> CreateWindow(
        HWND handle, DisplayWindow* parent, const DisplayWindowOptions& options) override
    {
        return std::make_unique<QtWindow>(handle, parent, options);
    }
    void SetCursor(const Surface* image, CPoint hotSpot, int systemCursor) override
    {
        m_input.pointer.SetCursor(image, hotSpot, systemCursor);
    }
    CPoint GetCursorPosition() override { return FromQt(QCursor::pos()); }
    void SetCursorPosition(CPoint screen) override { QCursor::setPos(screen.x, screen.y); }
    bool IsKeyDown(int virtualKey) override { return m_input.keyboard.IsDown(virtualKey); }
    void SetFocus(HWND window) override { m_input.keyboard.SetFocus(window); }
    int GetScale(DisplayWindow* window) override;
    void Beep() override { QApplication::beep(); }
    CString GetClipboardText() override { return FromQt(QGuiApplication::clipboard()->text()); }
    void SetClipboard(const std::vector<std::pair<CString, std::string>>& mimeData) override;
    std::string GetClipboardData(const CString& mimeType) override;
    std::vector<Monitor> GetMonitors() override;

private:
    void Pump();
    void Wait(int timeoutMs);
    void WatchScreen(QScreen* screen);

    QApplication& m_application = EnsureApplication(); // before all that Qt makes below
    InputFilter m_input;
};

QtDisplay::QtDisplay()
{
    GetEventPump(); // its timers run on the thread that made it, and the first window may be another's
    m_application.installEventFilter(&m_input);
    GetActivation(); // watches from now on
    InstallAccessibility();

    // A key released while another application has the keyboard is not reported here, and would go
    // on counting as held.
    QObject::connect(&m_application, &QGuiApplication::applicationStateChanged, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive)
            m_input.keyboard.ForgetHeldKeys();
    });
    // A later screen needs its own connections; the loop below reaches only those present now.
    QObject::connect(&m_application, &QGuiApplication::screenAdded, [this](QScreen* screen) {
        WatchScreen(screen);
        DisplayEvents::ScreensChanged();
    });
    QObject::connect(&m_application, &QGuiApplication::screenRemoved, [] { DisplayEvents::ScreensChanged(); });
    for (auto* screen : QGuiApplication::screens())
        WatchScreen(screen);

    // The first two functions keep a pointer to this object, which GetDisplay never deletes. The
    // third uses the pump alone, as it may be called on any thread.
    SetQueueHost({ [this] { Pump(); }, [this](int timeoutMs) { Wait(timeoutMs); }, [] { GetEventPump().Wake(); } });
    DisplayEvents::ScreensChanged(); // those of the start
}

void QtDisplay::WatchScreen(QScreen* screen)
{
    // The connections end with the screen, so a removed one needs no clearing up.
    QObject::connect(screen, &QScreen::availableGeometryChanged, [] { DisplayEvents::ScreensChanged(); });
    QObject::connect(screen, &QScreen::geometryChanged, [] { DisplayEvents::ScreensChanged(); });
}

void QtDisplay::Pump()
{
    // Events come first, so that activation and places are reported as these events have left
    // them.
    GetEventPump().TakeEvents();
    GetActivation().Report();
    ReportPlaces();
    // Inside a handler or a nested loop Qt may still hold a widget that the program has destroyed,
    // so the deleting waits for a later Pump.
    if (GetEventPump().IsAtRest()) {
        DeleteBuriedWidgets();
        // Qt does this at the end of its own loops only.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

void QtDisplay::Wait(int timeoutMs)
{
    // What the window manager has yet to settle is looked at again soon.
    constexpr int NextLookMs = SettlingMs / 4;
    // A negative timeout means no limit, and std::min would keep it as the smaller number. So -1
    // becomes NextLookMs, a longer timeout is cut to it, and 0 stays 0.
    if (GetActivation().IsDue() || ArePlacesDue())
        timeoutMs = timeoutMs < 0 ? NextLookMs : std::min(timeoutMs, NextLookMs);
    GetEventPump().Wait(timeoutMs);
}

int QtDisplay::GetScale(DisplayWindow* window)
{
    // Widgets may be touched on the UI thread only. Other threads get the application's ratio, the
    // highest among the screens, which can be more than the window's own.
    if (!window || !IsUiThread())
        return ToSurfaceScale(m_application.devicePixelRatio());
    // Rounded up to a whole scale: a ratio of 1.5 gives 2.
    return ToSurfaceScale(GetBody(*window).widget->devicePixelRatio());
}

void QtDisplay::SetClipboard(const std::vector<std::pair<CString, std::string>>& mimeData)
{
    auto* data = new QMimeData;
    for (auto& [type, bytes] : mimeData) {
        // Text is decoded from UTF-8 into a QString; other types go out byte for byte.
        if (type == "text/plain")
            data->setText(ToQt(bytes));
        else
            data->setData(ToQt(type), QByteArray(bytes.data(), static_cast<qsizetype>(bytes.size())));
    }
    // The clipboard takes ownership of the data here.
    QGuiApplication::clipboard()->setMimeData(data);
}

// A type that the clipboard doesn't have gives an empty string, just as empty data does.
std::string QtDisplay::GetClipboardData(const CString& mimeType)
{
    auto* data = QGuiApplication::clipboard()->mimeData();
    return data ? data->data(ToQt(mimeType)).toStdString() : std::string();
}

// Without the desktop's panels. Only GNOME tells it of each monitor; elsewhere Qt cuts it out of that of them all.
QRect GetFreePart(const QScreen& screen)
{
    auto* connection = FindXConnection();
    if (!connection)
        return screen.availableGeometry();
    // Asked for once, as an atom keeps its number while the server runs.
    static const auto property = FindAtom(connection, "_GTK_WORKAREAS_D0");
    auto numbers = ReadNumbers(connection, GetRootWindow(connection), property);
    auto whole = screen.handle()->geometry();
    // Each area is x, y, width and height; a rest of fewer than four numbers is ignored.
    for (auto* area = numbers.data(); area + 4 <= numbers.data() + numbers.size(); area += 4) {
        QRect free(area[0], area[1], area[2], area[3]); // in pixels, as `whole`
        auto scale = screen.devicePixelRatio();
        // The first area inside this screen is taken. Say the screen starts at 1920, 0 in pixels
        // with 3840 by 2160 and ratio 2, and the area at 1920, 64 with 3840 by 2096: the free part
        // then begins 32 below the screen's top and measures 1920 by 1048.
        if (whole.contains(free))
            return { screen.geometry().topLeft() + (free.topLeft() - whole.topLeft()) / scale, free.size() / scale };
    }
    return screen.availableGeometry();
}

std::vector<Display::Monitor> QtDisplay::GetMonitors()
{
    std::vector<Monitor> monitors;
    for (auto* screen : QGuiApplication::screens()) {
        auto bounds = screen->geometry();
        auto free = GetFreePart(*screen); // none while a change of the screens is under way
        monitors.push_back({ FromQt(bounds), FromQt(free.isEmpty() ? bounds : free), FromQt(screen->name()),
            ToSurfaceScale(screen->devicePixelRatio()), screen == QGuiApplication::primaryScreen() });
    }
    return monitors;
}

}

Display& GetDisplay()
{
    // Never deleted: windows of static objects may outlive main.
    static auto* display = new QtDisplay;
    return *display;
}
