/*
 * Implements the drawing objects: pens, brushes, fonts, bitmaps and regions. Each Create method
 * builds a data object and passes it to Attach, which deletes what the wrapper held before and
 * records the wrapper as the owner. ObjectOf goes the other way, from a handle to its wrapper, and
 * makes an alias where there is no owner. Getters look at the data behind the handle and report 0,
 * FALSE or an empty value when there is none of their kind.
 */
#include "platform/gdi/context.h"
#include "platform/gdi/data.h"
#include "platform/gdi/dc.h"
#include "platform/gdi/outline.h"
#include "platform/gdi/picture.h"
#include "platform/gdi/recorder.h"

#include <cstring>
#include <fstream>

IMPLEMENT_DYNAMIC(CGdiObject, CObject)
IMPLEMENT_DYNAMIC(CPen, CGdiObject)
IMPLEMENT_DYNAMIC(CBrush, CGdiObject)
IMPLEMENT_DYNAMIC(CFont, CGdiObject)
IMPLEMENT_DYNAMIC(CBitmap, CGdiObject)
IMPLEMENT_DYNAMIC(CRgn, CGdiObject)

namespace {

std::unique_ptr<CGdiObject> MakeObject(GdiObjectData::Kind kind)
{
    switch (kind) {
    case GdiObjectData::Kind::Pen:
        return std::make_unique<CPen>();
    case GdiObjectData::Kind::Brush:
        return std::make_unique<CBrush>();
    case GdiObjectData::Kind::Font:
        return std::make_unique<CFont>();
    case GdiObjectData::Kind::Bitmap:
        return std::make_unique<CBitmap>();
    case GdiObjectData::Kind::Region:
        return std::make_unique<CRgn>();
    }
    return nullptr;
}

int KindOfRegion(const Region& region)
{
    // The kinds that CombineRgn returns: nothing, one rectangle, or several.
    if (region.IsEmpty())
        return NULLREGION;
    return region.Rects().size() == 1 ? SIMPLEREGION : COMPLEXREGION;
}

}

CGdiObject* ObjectOf(HGDIOBJ object)
{
    // A handle without an owner, such as a stock object, gets one alias, which is kept in its
    // data, so repeated calls give the same wrapper.
    if (!object || object->owner)
        return object ? object->owner : nullptr;
    if (!object->alias) {
        object->alias = MakeObject(object->kind);
        object->alias->AttachAlias(object);
    }
    return object->alias.get();
}

// ---- CGdiObject --------------------------------------------------------------------------------------------------

CGdiObject* CGdiObject::ObjectOfKind(HGDIOBJ object, UINT kind)
{
    // A handle of another kind gives null, so the caller can cast the result to the wanted class.
    return object && static_cast<UINT>(object->kind) == kind ? ObjectOf(object) : nullptr;
}

void CGdiObject::AttachAlias(HGDIOBJ object)
{
    m_hObject = object;
    // Makes DeleteObject let go of the handle without releasing it. The owner is not set either,
    // so a real wrapper can still take that place.
    m_ownsObject = false;
}

BOOL CGdiObject::Attach(HGDIOBJ object)
{
    // Attaching the same handle again must not reach DeleteObject below, which would release the
    // object about to be kept.
    if (object == m_hObject)
        return object != nullptr;
    DeleteObject();
    m_hObject = object;
    m_ownsObject = true;
    // Stock objects get no owner, as no single wrapper may claim them. An owner that is already
    // there stays.
    if (object && !object->isStock && !object->owner)
        object->owner = this;
    return object != nullptr;
}

HGDIOBJ CGdiObject::Detach()
{
    // Only the owner clears the link; an alias or a second wrapper leaves it alone.
    if (m_hObject && m_hObject->owner == this)
        m_hObject->owner = nullptr;
    return std::exchange(m_hObject, nullptr);
}

BOOL CGdiObject::DeleteObject()
{
    // Back to the default for the next object, while the old value decides about this one. Detach
    // comes before the release, because it still writes to the data.
    bool owns = std::exchange(m_ownsObject, true);
    auto object = Detach();
    return object && owns && ::DeleteObject(object);
}

BOOL DeleteObject(HGDIOBJ object)
{
    if (!object)
        return FALSE;
    // Stock objects are left in place, yet the call reports success.
    if (!object->isStock)
        Release(object);
    return TRUE;
}

// ---- Pens and brushes --------------------------------------------------------------------------------------------

BOOL CPen::CreatePen(int style, int width, COLORREF color)
{
    return Attach(new PenData(style, width, color));
}

BOOL CPen::GetLogPen(LOGPEN* pen) const
{
    auto* data = PenOf(m_hObject);
    // Without a pen, *pen is left untouched.
    if (data)
        *pen = { static_cast<UINT>(data->style), { data->width, 0 }, data->color };
    return data != nullptr;
}

BOOL CBrush::CreateSolidBrush(COLORREF color)
{
    return Attach(new BrushData(BrushData::Fill::Solid, color));
}

// ---- Fonts -------------------------------------------------------------------------------------------------------

CFont::CFont(const char* face, int height, int weight)
{
    CreateFont(height, 0, 0, 0, weight, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, face);
}

BOOL CFont::CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic, BYTE underline,
    BYTE strikeOut, BYTE charSet, BYTE outPrecision, BYTE clipPrecision, BYTE quality, BYTE pitchAndFamily,
    const char* face)
{
    // The values stand in the order of LOGFONT's fields; the face name is an array and is copied
    // separately.
    LOGFONT font { height, width, escapement, orientation, weight, italic, underline, strikeOut, charSet, outPrecision,
        clipPrecision, quality, pitchAndFamily };
    CopyFixed(font.lfFaceName, face ? face : "");
    return CreateFontIndirect(font);
}

BOOL CFont::CreateFontIndirect(const LOGFONT& font)
{
    return Attach(new FontData(font));
}

BOOL CFont::CreatePointFont(int pointSize, const char* face)
{
    LOGFONT font;
    // The size is in tenths of a point, at 96 pixels to the inch: 90 gives 90 * 96 / 720 = 12. The
    // minus sign asks for the height of the characters instead of that of the line.
    font.lfHeight = -MulDiv(pointSize, 96, 720);
    CopyFixed(font.lfFaceName, face ? face : "");
    return CreateFontIndirect(font);
}

int CFont::GetLogFont(LOGFONT* font) const
{
    auto* data = FontOf(m_hObject);
    if (data)
        *font = data->font;
    return data ? static_cast<int>(sizeof(LOGFONT)) : 0;
}

// ---- Bitmaps -----------------------------------------------------------------------------------------------------

BitmapData::~BitmapData()
{
    // The surface member is released only after this body, so its address still belongs to this
    // bitmap here.
    ForgetTexts(surface.get());
}

BOOL CBitmap::LoadBitmap(UINT id)
{
    auto picture = LoadPicture(ResourceKind::Bitmap, id).picture;
    if (!picture)
        return FALSE;
    auto data = std::make_unique<BitmapData>(picture.plain);
    // The sharp variant travels along for image lists to cut from, while sizes and GetSurface
    // refer to the plain one.
    data->sharp = picture.sharp;
    return Attach(data.release());
}

BOOL CBitmap::CreateCompatibleBitmap(CDC* dc, int width, int height)
{
    if (width <= 0 || height <= 0)
        return FALSE;
    auto* context = dc ? dc->GetSafeHdc() : nullptr;
    // Takes the context's scale, so that what is drawn here has as many pixels to a point as
    // there. Without a context the scale is 1.
    return Attach(new BitmapData(std::make_shared<Surface>(width, height, context ? context->Scale() : 1)));
}

BOOL CBitmap::CreateBitmap(int width, int height, UINT, UINT bitsPerPixel, const void* bits)
{
    if (width <= 0 || height <= 0 || (bitsPerPixel != 24 && bitsPerPixel != 32))
        return FALSE;
    auto surface = std::make_shared<Surface>(width, height);
    std::size_t bytes = bitsPerPixel / 8;
    // Rows of the source start at multiples of 4 bytes: 5 pixels of 3 bytes take 15, rounded up to
    // 16.
    std::size_t stride = (static_cast<std::size_t>(width) * bytes + 3) / 4 * 4;
    // Without bits the surface stays as it was made.
    for (int y = 0; bits && y < height; ++y) {
        auto* from = static_cast<const std::uint8_t*>(bits) + static_cast<std::size_t>(y) * stride;
        // The source holds blue, green, red. Every pixel becomes opaque; a fourth byte is skipped,
        // not taken as alpha.
        for (auto *to = surface->Row(y), *end = to + width; to < end; ++to, from += bytes)
            *to = 0xFF000000u | from[0] | (from[1] << 8) | (from[2] << 16);
    }
    return Attach(new BitmapData(std::move(surface)));
}

BOOL CBitmap::CreateFromSurface(std::shared_ptr<Surface> surface)
{
    // A null surface fails before Attach, so the bitmap held so far survives.
    return surface && Attach(new BitmapData(std::move(surface)));
}

int CBitmap::GetBitmap(BITMAP* bitmap) const
{
    auto* data = BitmapOf(m_hObject);
    if (!data)
        return 0;
    // Width and height are in points, so the pixels are given out only at scale 1, where the two
    // agree. The stride is turned from pixels into bytes.
    auto& surface = *data->surface;
    *bitmap = { surface.Width(), surface.Height(), surface.Stride() * 4, 32,
        surface.Scale() == 1 ? surface.Row(0) : nullptr };
    return static_cast<int>(sizeof(BITMAP));
}

CSize CBitmap::GetSize() const
{
    auto* data = BitmapOf(m_hObject);
    return data ? CSize(data->surface->Width(), data->surface->Height()) : CSize();
}

Surface* CBitmap::GetSurface() const
{
    auto* data = BitmapOf(m_hObject);
    return data ? data->surface.get() : nullptr;
}

BOOL CBitmap::SaveAsBmp(const char* path) const
{
    auto* surface = GetSurface();
    if (!surface || !path)
        return FALSE;
    // Device pixels, so a bitmap at scale 2 is saved at twice its size in points.
    auto width = static_cast<std::uint32_t>(surface->DeviceWidth());
    auto height = static_cast<std::uint32_t>(surface->DeviceHeight());
    // Rows are padded to 4 bytes: a width of 5 takes 16 instead of 15. The padding is already zero
    // from the string's fill.
    std::uint32_t stride = (width * 3 + 3) / 4 * 4;
    constexpr std::uint32_t HeaderSize = 54;

    std::string file(HeaderSize + std::size_t { stride } * height, '\0');
    // Writes the low bytes of `value`, lowest first, as the format wants on any machine.
    auto put = [&](std::size_t at, std::uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i)
            file[at + i] = static_cast<char>(value >> (8 * i));
    };
    file[0] = 'B', file[1] = 'M';
    put(2, static_cast<std::uint32_t>(file.size()), 4);
    put(10, HeaderSize, 4);
    // The second header, 40 bytes long, starts behind the first 14, which makes the 54 of
    // HeaderSize.
    put(14, 40, 4);
    put(18, width, 4);
    put(22, height, 4);
    put(26, 1, 2);
    put(28, 24, 2);
    put(34, stride * height, 4);
    for (std::uint32_t y = 0; y < height; ++y) {
        // The file holds the bottom row first.
        auto* pixels = surface->Row(static_cast<int>(height - 1 - y));
        // Three bytes give blue, green and red; the alpha in the fourth is left out.
        for (std::uint32_t x = 0; x < width; ++x)
            put(HeaderSize + std::size_t { y } * stride + 3 * x, pixels[x], 3);
    }

    // Beside the old file first, so that a full disk leaves that whole.
    std::string temporary = std::string(path) + ".new";
    std::ofstream stream(temporary, std::ios::binary | std::ios::trunc);
    stream.write(file.data(), static_cast<std::streamsize>(file.size()));
    // Closed before the test, so that an error in writing out the last buffer counts too.
    stream.close();
    if (stream && std::rename(temporary.c_str(), path) == 0)
        return TRUE;
    std::remove(temporary.c_str());
    return FALSE;
}

// ---- Regions -----------------------------------------------------------------------------------------------------

BOOL CRgn::SetRegion(Region region)
{
    // An existing region is changed in place, so its handle stays the same and other holders of it
    // see the new shape.
    if (auto* data = RegionOf(m_hObject)) {
        data->region = std::move(region);
        return TRUE;
    }
    return Attach(new RegionData(std::move(region)));
}

BOOL CRgn::CreateRectRgn(int left, int top, int right, int bottom)
{
    CRect rect { left, top, right, bottom };
    // Corners may be given in any order.
    rect.NormalizeRect();
    return SetRegion(Region(rect));
}

BOOL CRgn::CreateRoundRectRgn(int left, int top, int right, int bottom, int cornerWidth, int cornerHeight)
{
    return SetRegion(
        Region::FromPolygon(Flatten(RoundRectPath(CRect(left, top, right, bottom), { cornerWidth, cornerHeight }), 1),
            { .corners = Corners::BetweenPixels }));
}

BOOL CRgn::CreatePolygonRgn(const POINT* points, int count, int mode)
{
    if (!points || count < 2)
        return FALSE;
    // Any mode other than WINDING leaves `winding` false.
    return SetRegion(Region::FromPolygon({ points, static_cast<std::size_t>(count) }, { .winding = mode == WINDING }));
}

int CRgn::CombineRgn(const CRgn* a, const CRgn* b, int mode)
{
    auto* first = a ? RegionOf(a->m_hObject) : nullptr;
    auto* second = b ? RegionOf(b->m_hObject) : nullptr;
    // A copy needs only the first region. On an error this region keeps its shape.
    if (!first || (!second && mode != RGN_COPY))
        return ERRORREGION;
    // Built apart from both sources, so this region may itself be one of them, as in
    // r.CombineRgn(&r, &other, RGN_OR).
    Region result;
    switch (mode) {
    case RGN_AND:
        result = first->region & second->region;
        break;
    case RGN_OR:
        result = first->region | second->region;
        break;
    case RGN_XOR:
        result = first->region ^ second->region;
        break;
    case RGN_DIFF:
        result = first->region - second->region;
        break;
    case RGN_COPY:
        result = first->region;
        break;
    default:
        return ERRORREGION;
    }
    // Must be asked before the move below empties `result`.
    int kind = KindOfRegion(result);
    SetRegion(std::move(result));
    return kind;
}

BOOL CRgn::PtInRegion(int x, int y) const
{
    auto* data = RegionOf(m_hObject);
    return data && data->region.Contains({ x, y });
}

const std::vector<CRect>& CRgn::GetRects() const
{
    // Static, so that a reference can be returned even when there is no region.
    static const std::vector<CRect> none;
    auto* data = RegionOf(m_hObject);
    return data ? data->region.Rects() : none;
}
