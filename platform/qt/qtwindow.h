#pragma once

#include "platform/backend/display.h"

#include <functional>

class WindowBody;

// What the program holds of a window. On another thread than the UI's it has its calls carried out there, in order.
class QtWindow : public DisplayWindow {
public:
    QtWindow(HWND handle, DisplayWindow* parent, const DisplayWindowOptions& options);
    ~QtWindow() override;

    void SetBounds(const CRect& bounds) override;
    CRect GetBounds() const override;
    void SetSizeLimits(CSize minimum, CSize maximum) override;
    void SetVisible(bool visible, bool activate) override;
    void SetEnabled(bool enabled) override;
    void SetParent(DisplayWindow* parent) override;
    void StackAbove(DisplayWindow* sibling) override;
    void Raise() override;
    void Activate(bool isByClick) override;
    void SetState(int showCommand) override;
    void SetMaximised(bool isMaximised) override;
    void SetOptions(const DisplayWindowOptions& options) override;
    void SetOwner(DisplayWindow* owner) override;
    void SetTitle(const CString& title) override;
    void SetIcon(const Surface* icon) override;
    void SetOpacity(int alpha) override;
    void SetShape(const std::vector<CRect>& rects) override;
    CRect GetFrameMargins() const override;
    bool BeginSystemDrag(int hitTest) override;
    void SetSurface(Surface* surface) override;
    void MarkChanged(const CRect& clientRect) override;
    std::unique_ptr<Surface> TakePicture() override;

    WindowBody& GetBodyHere() { return *m_body; }

private:
    template <class Action> void Do(Action action);
    static std::function<WindowBody*()> Later(DisplayWindow* window);

    bool m_isForeign;
    Surface* m_surface = nullptr;
    std::shared_ptr<WindowBody> m_body; // null in a foreign thread until the pump made it; never read there
    std::shared_ptr<std::shared_ptr<WindowBody>> m_foreignBody;
};

// Of a window of the UI thread.
WindowBody& GetBody(DisplayWindow& window);
