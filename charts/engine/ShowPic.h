#pragma once

#include "platform/afx.h"

// A small marker that stands above a point of a chart.
class CShowPic {
public:
    // Set: a marker that would leave the clip is moved inside. Clear: it isn't drawn.
    void SetClamp(bool clamps) { m_clamps = clamps; }
    bool Draw(CDC* dc, const CRect& clip, int x, int y, int frame); // a frame for each color style
    const CRect& GetRect() const { return m_rect; } // where it was last placed

private:
    CRect m_rect;
    bool m_clamps = false;
};
