#pragma once

#include "platform/gdi/dc.h"
#include "platform/win/wnd.h"

#include <functional>

// The state, layout, look and mouse tracking of one scroll bar, for the control and for the bars of windows alike.
class ScrollBarPart {
public:
    enum class Part { None, LineUp, PageUp, Thumb, PageDown, LineDown };

    static constexpr int Thickness = 17;
    static constexpr UINT FirstRepeatMs = 300;
    static constexpr UINT RepeatMs = 50;

    explicit ScrollBarPart(bool isVertical)
        : m_isVertical(isVertical)
    {
    }

    // As SetScrollInfo takes it; the position is kept inside the range. Returns the new position.
    int SetInfo(const SCROLLINFO& info);
    void GetInfo(SCROLLINFO& info) const; // what its fMask asks for
    int GetPosition() const { return m_position; }
    int GetMaximumPosition() const; // max - page + 1
    bool IsNeeded() const { return GetMaximumPosition() > m_minimum; }
    void Enable(bool enable) { m_isEnabled = enable; }
    bool IsEnabled() const { return m_isEnabled && IsNeeded(); }

    Part HitTest(const CRect& bar, CPoint point) const;
    CRect GetThumb(const CRect& bar) const; // empty when there is no room or nothing to scroll
    void Draw(CDC& dc, const CRect& bar) const;

    // Mouse tracking; the owner has the capture, redraws after each call and calls Repeat from a timer while
    // IsRepeating. `send` gets the scroll code and the position (for the two thumb codes), and may end the window.
    using Send = std::function<void(int code, int position)>;
    void Press(const CRect& bar, CPoint point, const Send& send);
    void Move(const CRect& bar, CPoint point, const Send& send);
    void Repeat(const CRect& bar, CPoint point, const Send& send);
    void Release(const Send& send);
    bool IsTracking() const { return m_pressed != Part::None; }
    bool IsRepeating() const { return IsTracking() && m_pressed != Part::Thumb; }
    // The part under the mouse; true when the look changed.
    bool SetHot(Part part);

private:
    int GetRoom(const CRect& bar) const; // between the arrows
    int GetArrow(const CRect& bar) const;

    bool m_isVertical;
    bool m_isEnabled = true;
    int m_minimum = 0;
    int m_maximum = 0; // nothing to scroll until its owner says so
    int m_page = 0;
    int m_position = 0;
    int m_trackPosition = 0;
    int m_grip = 0; // where the thumb was taken
    Part m_pressed = Part::None;
    Part m_hot = Part::None;
};
