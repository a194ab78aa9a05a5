#pragma once

#include "platform/backend/surface.h"
#include "platform/base/rect.h"
#include "platform/res/resource.h"

#include <memory>

// An image in normal and, where there is one, in double resolution.
struct Picture {
    explicit operator bool() const { return plain != nullptr; }
    const Surface& ForScale(int scale) const { return sharp && scale > plain->Scale() ? *sharp : *plain; }
    CSize Size() const { return plain ? CSize(plain->Width(), plain->Height()) : CSize(); }
    // The part inside that rectangle, with this color made clear (CLR_NONE: none).
    Picture Cut(const CRect& part, COLORREF mask = CLR_NONE) const;

    std::shared_ptr<Surface> plain;
    std::shared_ptr<Surface> sharp;
};

struct LoadedPicture {
    Picture picture; // empty when there is no such resource
    CSize cell;
    CPoint hotSpot;
};

// From the resources that the running code sees. Several sizes of an icon may exist; the one next to `size` is taken.
LoadedPicture LoadPicture(ResourceKind kind, UINT id, int size = 0);
