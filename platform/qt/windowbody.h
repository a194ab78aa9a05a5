#pragma once

#include "platform/backend/display.h"
#include "platform/qt/application.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QWidget>
#include <QWindow>

// A window manager answers a request after a while; what it reports before that is old.
constexpr int SettlingMs = 200;

class WindowWidget;

// A window as Qt holds it. Lives on the UI thread; `DisplayWindow` objects of other threads reach it through calls that
// the pump carries out.
class WindowBody {
public:
    WindowBody(HWND handle, WindowBody* parent, const DisplayWindowOptions& options);
    ~WindowBody();

    void SetBounds(const CRect& bounds);
    CRect GetBounds() const { return m_bounds; }
    void SetSizeLimits(CSize minimum, CSize maximum);
    void SetVisible(bool visible, bool activate);
    void SetEnabled(bool enabled);
    void Activate(bool isByClick = false);
    void SetParent(WindowBody* parent);
    void StackAbove(WindowBody* sibling);
    void SetState(int showCommand);
    void SetOptions(const DisplayWindowOptions& options);
    void SetOwner(WindowBody* owner);
    void SetIcon(const QImage& picture);
    bool BeginSystemDrag(int hitTest);
    QMargins GetFrameMargins(); // also of a window that was not shown yet
    bool IsTopLevel() const { return m_options.kind != TopLevelKind::None; }

    void SetSurface(Surface* surface);
    void MarkChanged(const CRect& clientRect);
    std::unique_ptr<Surface> TakePicture();

    // What the user or the window manager did.
    void OnPlaced();
    void OnScaleChanged();
    void OnStateChanged(Qt::WindowStates states);

    const HWND handle;
    WindowWidget* const widget;
    bool takesInput = true;
    bool isEnabled = true;
    QElapsedTimer sinceUnasked; // since it was shown without taking the keyboard
    bool hadKeysSincePress = false; // the last one of a mouse button here
    QPointer<QWidget> focusTarget; // the native control inside, which gets the keyboard
    QMargins controlMargins;
    Surface* surface = nullptr;
    QImage copiedSurface; // of a window that another thread paints

private:
    friend void ReportPlaces();

    bool HasFixedSize() const { return !m_options.isResizable && m_options.hasCaption; }
    void NoteEnd();
    bool ReportPlace(); // false: the window manager has not settled
    void ApplyTransientParent();
    void WatchScale(); // tells when the window comes to a screen with another one, or that of its screen changes
    void WatchScreen(QScreen* screen);
    void CheckScale();

    DisplayWindowOptions m_options;
    QPointer<QWidget> m_owner;
    QPointer<QWindow> m_watchedWindow;
    double m_scale = 1;
    QMetaObject::Connection m_screenScale;
    CRect m_bounds; // as last requested or reported
    QElapsedTimer m_sinceRequest;
    int m_sizeType = 0; // SIZE_* as last reported
};

class WindowWidget : public QWidget {
public:
    WindowWidget(WindowBody& body, QWidget* parent)
        : QWidget(parent)
        , m_body(&body)
    {
    }
    // Null for a moment at the end, when Qt still holds the widget and sends it events.
    WindowBody* FindBody() { return m_body; }
    WindowBody& GetBody() { return *m_body; }
    void Leave() { m_body = nullptr; }

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    bool focusNextPrevChild(bool) override { return false; }

private:
    WindowBody* m_body;
};

// Null when the display does not know it.
WindowBody* FindWindowBody(HWND window);
WindowBody* FindWindowBody(const QObject& nativeWindow);

// Of windows that were moved or resized from outside, once the window manager has settled.
bool ArePlacesDue();
void ReportPlaces();
