#pragma once

#include "platform/afx.h"

#include <functional>
#include <list>
#include <span>

// What a chart shows beneath its titles. They change with every move of the cross-hair, and nothing beneath them does,
// so it is kept as a picture: many figures may run through.
class TitleGround {
public:
    // Draws what lies in the clip, without titles, by `draw` or from the picture of one of the strips.
    void Draw(CDC& dc, const CRect& clip, std::span<const CRect> strips, const std::function<void()>& draw);

private:
    struct Picture {
        CRect strip;
        CBitmap pixels;
    };

    std::list<Picture> m_pictures;
};
