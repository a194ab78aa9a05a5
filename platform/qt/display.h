#pragma once

#include "platform/backend/display.h"
#include "platform/qt/application.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QWidget>
#include <QWindow>

#include <functional>

class WindowWidget;

// A window as Qt holds it. Lives on the UI thread; `DisplayWindow` objects of other threads reach it through calls that
// the pump carries out.
class WindowBody {
public:
    WindowBody(HWND handle, WindowBody* parent, const DisplayWindowOptions& options);
    ~WindowBody();

    void SetBounds(const CRect& bounds);
    void SetSizeLimits(CSize minimum, CSize maximum);
    void SetVisible(bool visible, bool activate);
    void Activate();
    void SetParent(WindowBody* parent);
    void StackAbove(WindowBody* sibling);
    void SetState(int showCommand);
    void SetOptions(const DisplayWindowOptions& options);
    void SetOwner(WindowBody* owner);
    QMargins GetFrameMargins(); // also of a window that was not shown yet
    void ReportGeometry(); // once the window manager has settled
    bool IsTopLevel() const { return options.kind != TopLevelKind::None; }
    void ApplyTransientParent();
    void WatchScale(); // tells when the window comes to a screen with another one

    HWND handle;
    DisplayWindowOptions options;
    bool takesInput = true;
    WindowWidget* widget;
    QPointer<QWidget> owner;
    QPointer<QWidget> focusTarget; // the native control inside, which gets the keyboard
    QMargins controlMargins;
    Surface* surface = nullptr;
    QImage copiedSurface; // of a window that another thread paints

    QPointer<QWindow> watchedWindow;
    double scale = 1;
    CRect requestedBounds;
    CRect reportedBounds;
    QElapsedTimer sinceRequest;
    bool isGeometryDue = false;
    int sizeType = 0; // SIZE_* as last reported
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
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    bool focusNextPrevChild(bool) override { return false; }

private:
    WindowBody* m_body;
};

WindowBody& GetBody(DisplayWindow& window);
WindowBody* FindWindowBody(HWND window); // null when the display does not know it

// Around everything that a Qt handler tells the program: what dies meanwhile goes when Qt is done with it.
class LeavingQt {
public:
    LeavingQt() { ++s_depth; }
    ~LeavingQt() { --s_depth; }
    LeavingQt(const LeavingQt&) = delete;
    LeavingQt& operator=(const LeavingQt&) = delete;
    static bool IsInside() { return s_depth > 0; }

private:
    static inline int s_depth = 0;
};
void BuryWidget(QWidget* widget);
void BuryWidgetAtRest(QWidget* widget); // once no handler and no loop of Qt runs

void InstallAccessibility();

// Input over these widgets (web pages) is theirs.
void LeaveEventsTo(QWidget& widget);
