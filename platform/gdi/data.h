#pragma once

#include "platform/gdi/objects.h"
#include "platform/gdi/region.h"

#include <atomic>
#include <utility>

class FontFace;

// What a handle points to. The handle's holder and every context that selected it count as users; the last one deletes.
struct GdiObjectData {
    enum class Kind : UINT { Pen = 1, Brush = 2, Font = 6, Bitmap = 7, Region = 8 };

    explicit GdiObjectData(Kind objectKind)
        : kind(objectKind)
    {
    }
    GdiObjectData(const GdiObjectData&) = delete;
    GdiObjectData& operator=(const GdiObjectData&) = delete;
    virtual ~GdiObjectData() = default;

    const Kind kind;
    bool isStock = false;
    std::atomic<int> users { 1 };
    CGdiObject* owner = nullptr; // the object that made it, while that lives
    std::unique_ptr<CGdiObject> alias; // for callers that want an object where no owner exists
};

struct PenData : GdiObjectData {
    PenData(int penStyle, int penWidth, COLORREF penColor)
        : GdiObjectData(Kind::Pen)
        , style(penStyle)
        , width(penWidth)
        , color(penColor)
    {
    }

    int Line() const { return style & 0xF; }
    bool IsVisible() const { return Line() != PS_NULL; }
    bool IsDotted() const { return Line() > PS_SOLID && Line() < PS_NULL; }

    const int style;
    const int width;
    const COLORREF color;
};

struct BrushData : GdiObjectData {
    enum class Fill { Solid, Hollow };

    BrushData(Fill brushFill, COLORREF brushColor = 0)
        : GdiObjectData(Kind::Brush)
        , fill(brushFill)
        , color(brushColor)
    {
    }

    const Fill fill;
    const COLORREF color;
};

struct FontData : GdiObjectData {
    explicit FontData(const LOGFONT& description)
        : GdiObjectData(Kind::Font)
        , font(description)
    {
    }

    const FontFace& Face() const; // found at the first use

    const LOGFONT font;

private:
    mutable std::atomic<const FontFace*> m_face = nullptr;
};

struct BitmapData : GdiObjectData {
    explicit BitmapData(std::shared_ptr<Surface> pixels)
        : GdiObjectData(Kind::Bitmap)
        , surface(std::move(pixels))
    {
    }
    ~BitmapData() override;

    // The picture that suits a target best.
    const Surface& ForScale(int scale) const { return sharp && scale > surface->Scale() ? *sharp : *surface; }

    std::shared_ptr<Surface> surface;
    std::shared_ptr<Surface> sharp; // the same in double resolution, until somebody draws on the bitmap
};

struct RegionData : GdiObjectData {
    explicit RegionData(Region value)
        : GdiObjectData(Kind::Region)
        , region(std::move(value))
    {
    }

    Region region;
};

inline void Retain(GdiObjectData* data)
{
    if (data)
        data->users.fetch_add(1, std::memory_order_relaxed);
}
inline void Release(GdiObjectData* data)
{
    if (data && data->users.fetch_sub(1, std::memory_order_acq_rel) == 1)
        delete data;
}

// Null when the handle is of another kind.
template <class Data> Data* DataOf(HGDIOBJ object, GdiObjectData::Kind kind)
{
    return object && object->kind == kind ? static_cast<Data*>(object) : nullptr;
}
inline PenData* PenOf(HGDIOBJ object)
{
    return DataOf<PenData>(object, GdiObjectData::Kind::Pen);
}
inline BrushData* BrushOf(HGDIOBJ object)
{
    return DataOf<BrushData>(object, GdiObjectData::Kind::Brush);
}
inline FontData* FontOf(HGDIOBJ object)
{
    return DataOf<FontData>(object, GdiObjectData::Kind::Font);
}
inline BitmapData* BitmapOf(HGDIOBJ object)
{
    return DataOf<BitmapData>(object, GdiObjectData::Kind::Bitmap);
}
inline RegionData* RegionOf(HGDIOBJ object)
{
    return DataOf<RegionData>(object, GdiObjectData::Kind::Region);
}

// The object that stands for a handle: its owner, else an alias that lives as long as the data.
CGdiObject* ObjectOf(HGDIOBJ object);

// A counted reference to the data behind a handle.
template <class Data> class Held {
public:
    Held() = default;
    explicit Held(Data* data)
        : m_data(data)
    {
        Retain(data);
    }
    Held(const Held& other)
        : Held(other.m_data)
    {
    }
    Held(Held&& other) noexcept
        : m_data(std::exchange(other.m_data, nullptr))
    {
    }
    Held& operator=(Held other) noexcept
    {
        std::swap(m_data, other.m_data);
        return *this;
    }
    ~Held() { Release(m_data); }

    Data* Get() const { return m_data; }
    Data* operator->() const { return m_data; }
    Data& operator*() const { return *m_data; }
    explicit operator bool() const { return m_data; }

private:
    Data* m_data = nullptr;
};
