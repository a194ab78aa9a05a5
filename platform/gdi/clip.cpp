#include "platform/gdi/clip.h"

#include "platform/gdi/context.h"

std::vector<CRect> GetClipRects(const CDC& dc)
{
    std::vector<CRect> rects;
    if (HDC context = dc.GetSafeHdc()) {
        for (auto& pixels : context->Clip())
            rects.push_back(context->ToLogical(context->PixelsToClient(pixels)));
    }
    return rects;
}
