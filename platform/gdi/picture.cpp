/*
 * Loads pictures from the resources and cuts parts out of them, treating the normal and the double
 * resolution alike. Coordinates of a part are in unscaled units, so that one rectangle fits both
 * surfaces.
 */
#include "platform/gdi/picture.h"

#include "platform/backend/painter.h"
#include "platform/res/module.h"
#include "platform/res/template.h"

namespace {

std::shared_ptr<Surface> CutSurface(const Surface& from, const CRect& part, COLORREF mask)
{
    int scale = from.Scale();
    // Masked pixels become clear, so the result can be opaque only without a mask.
    auto result = std::make_shared<Surface>(part.Width(), part.Height(), scale, from.IsOpaque() && mask == CLR_NONE);
    // At scale 2 a part from 10 to 20 covers device pixels 20 to 40.
    CRect source { part.left * scale, part.top * scale, part.right * scale, part.bottom * scale };
    CRect visible = source & CRect { 0, 0, from.DeviceWidth(), from.DeviceHeight() };
    // Zero means that nothing is masked. Otherwise the whole pixel must match, alpha included.
    std::uint32_t clear = mask == CLR_NONE ? 0 : ToPixel(mask);
    for (int y = visible.top; y < visible.bottom; ++y) {
        auto* to = result->Row(y - source.top) + visible.left - source.left;
        for (int x = visible.left; x < visible.right; ++x, ++to) {
            auto pixel = from.Row(y)[x];
            *to = clear && pixel == clear ? 0 : pixel;
        }
    }
    return result;
}

std::shared_ptr<Surface> Decode(std::string_view png, int scale)
{
    // A resource without a double resolution image thus leaves `sharp` null, and ForScale falls
    // back to `plain`.
    if (png.empty())
        return nullptr;
    return GetPainterBackend().DecodeImage({ reinterpret_cast<const std::uint8_t*>(png.data()), png.size() }, scale);
}

}

Picture Picture::Cut(const CRect& part, COLORREF mask) const
{
    if (!plain || part.IsRectEmpty())
        return {};
    return { CutSurface(*plain, part, mask), sharp ? CutSurface(*sharp, part, mask) : nullptr };
}

LoadedPicture LoadPicture(ResourceKind kind, UINT id, int size)
{
    auto* table = AfxFindResourceHandle(kind, id);
    auto found = table ? FindPicture(*table, kind, id, size) : std::nullopt;
    if (!found)
        return {};
    return { { Decode(found->png, 1), Decode(found->png2x, 2) }, { found->imageWidth, found->imageHeight },
        { found->hotX, found->hotY } };
}
