#include "platform/backend/display.h"
#include "platform/gdi/context.h"
#include "platform/gdi/stock.h"

IMPLEMENT_DYNAMIC(CDC, CObject)

namespace {

constexpr int DotsPerInch = 96;

// Sets one value of the state and returns the old one.
template <class Value, class Type = Value>
Value Exchange(HDC dc, Type DeviceContext::State::* member, std::type_identity_t<Value> value)
{
    return dc ? static_cast<Value>(std::exchange(dc->state.*member, static_cast<Type>(value))) : Value {};
}

template <class Data> HGDIOBJ Select(DeviceContext& context, Held<Data>& place, Data* data)
{
    HGDIOBJ old = place.Get();
    if (place.Get() == data)
        return old;
    Held<GdiObjectData> held(old);
    place = Held(data);
    context.KeepForAWhile(std::move(held));
    return old;
}

CSize ScreenSize()
{
    auto monitors = GetDisplay().GetMonitors();
    auto primary = std::ranges::find_if(monitors, &Display::Monitor::isPrimary);
    if (primary == monitors.end())
        primary = monitors.begin();
    return primary == monitors.end() ? CSize() : primary->bounds.Size();
}

int KindOfClip(const DeviceContext& context)
{
    auto count = context.Clip().size();
    return count == 0 ? NULLREGION : count == 1 ? SIMPLEREGION : COMPLEXREGION;
}

}

// ---- Life --------------------------------------------------------------------------------------------------------

CDC::CDC() = default;

CDC::~CDC()
{
    if (m_ownsContext)
        DeleteDC();
    else
        Detach();
}

CDC* CDC::FromHandle(HDC dc)
{
    if (!dc || dc->owner)
        return dc ? dc->owner : nullptr;
    if (!dc->alias) {
        dc->alias = std::make_unique<CDC>();
        dc->alias->m_hDC = dc;
        dc->alias->m_ownsContext = false;
    }
    return dc->alias.get();
}

BOOL CDC::Attach(HDC dc)
{
    m_hDC = dc;
    m_ownsContext = true;
    if (dc && !dc->owner)
        dc->owner = this;
    return dc != nullptr;
}

HDC CDC::Detach()
{
    if (m_hDC && m_hDC->owner == this)
        m_hDC->owner = nullptr;
    return std::exchange(m_hDC, nullptr);
}

BOOL CDC::DeleteDC()
{
    HDC dc = Detach();
    delete dc;
    return dc != nullptr;
}

BOOL CDC::CreateCompatibleDC(CDC*)
{
    return !m_hDC && Attach(new DeviceContext({}));
}

BOOL CDC::IsPrinting() const
{
    return m_hDC && m_hDC->IsPrinter();
}

// ---- State -------------------------------------------------------------------------------------------------------

HGDIOBJ CDC::SelectObject(HGDIOBJ object)
{
    if (!m_hDC || !object)
        return nullptr;
    auto& state = m_hDC->state;
    switch (object->kind) {
    case GdiObjectData::Kind::Pen:
        return Select(*m_hDC, state.pen, PenOf(object));
    case GdiObjectData::Kind::Brush:
        return Select(*m_hDC, state.brush, BrushOf(object));
    case GdiObjectData::Kind::Font:
        return Select(*m_hDC, state.font, FontOf(object));
    case GdiObjectData::Kind::Bitmap: {
        if (!m_hDC->isMemory)
            return nullptr;
        HGDIOBJ old = state.bitmap.Get();
        Held<GdiObjectData> held(old);
        m_hDC->SelectBitmap(BitmapOf(object));
        m_hDC->KeepForAWhile(std::move(held));
        return old;
    }
    case GdiObjectData::Kind::Region:
        break;
    }
    return nullptr;
}

CPen* CDC::SelectObject(CPen* pen)
{
    return pen ? CPen::FromHandle(SelectObject(pen->GetSafeHandle())) : nullptr;
}

CBrush* CDC::SelectObject(CBrush* brush)
{
    return brush ? CBrush::FromHandle(SelectObject(brush->GetSafeHandle())) : nullptr;
}

CFont* CDC::SelectObject(CFont* font)
{
    return font ? CFont::FromHandle(SelectObject(font->GetSafeHandle())) : nullptr;
}

CBitmap* CDC::SelectObject(CBitmap* bitmap)
{
    return bitmap ? CBitmap::FromHandle(SelectObject(bitmap->GetSafeHandle())) : nullptr;
}

CGdiObject* CDC::SelectStockObject(int index)
{
    return ObjectOf(SelectObject(GetStockObject(index)));
}

CFont* CDC::GetCurrentFont() const
{
    return m_hDC ? CFont::FromHandle(m_hDC->state.font.Get()) : nullptr;
}

int CDC::SaveDC()
{
    if (!m_hDC)
        return 0;
    m_hDC->saved.push_back(m_hDC->state);
    return static_cast<int>(m_hDC->saved.size());
}

BOOL CDC::RestoreDC(int level)
{
    if (!m_hDC)
        return FALSE;
    auto& saved = m_hDC->saved;
    int depth = static_cast<int>(saved.size());
    int index = level < 0 ? depth + level : level - 1;
    if (index < 0 || index >= depth)
        return FALSE;
    auto state = std::move(saved[index]);
    saved.resize(static_cast<std::size_t>(index));
    bool hasOtherBitmap = state.bitmap.Get() != m_hDC->state.bitmap.Get();
    m_hDC->state = std::move(state);
    if (hasOtherBitmap)
        m_hDC->SelectBitmap(m_hDC->state.bitmap.Get());
    else
        m_hDC->UpdateMapping();
    return TRUE;
}

COLORREF CDC::SetTextColor(COLORREF color)
{
    return Exchange<COLORREF>(m_hDC, &DeviceContext::State::textColor, color);
}
COLORREF CDC::GetTextColor() const
{
    return m_hDC ? m_hDC->state.textColor : 0;
}
COLORREF CDC::SetBkColor(COLORREF color)
{
    return Exchange<COLORREF>(m_hDC, &DeviceContext::State::backColor, color);
}
COLORREF CDC::GetBkColor() const
{
    return m_hDC ? m_hDC->state.backColor : 0;
}
int CDC::SetBkMode(int mode)
{
    return Exchange<int>(m_hDC, &DeviceContext::State::backMode, mode);
}
int CDC::GetBkMode() const
{
    return m_hDC ? m_hDC->state.backMode : 0;
}
int CDC::SetROP2(int mode)
{
    return Exchange<int>(m_hDC, &DeviceContext::State::drawMode, std::clamp(mode, R2_BLACK, R2_WHITE));
}
int CDC::SetStretchBltMode(int mode)
{
    return Exchange<int>(m_hDC, &DeviceContext::State::stretchMode, mode);
}

int CDC::GetDeviceCaps(int index) const
{
    if (!m_hDC)
        return 0;
    bool isPrinter = m_hDC->IsPrinter();
    auto& page = m_hDC->options.printer;
    int dotsPerInch = isPrinter ? page.dotsPerInch : DotsPerInch;
    auto size = [&] { return isPrinter ? page.printable : ScreenSize(); };
    auto paper = [&] { return isPrinter ? page.paper : ScreenSize(); };
    switch (index) {
    case HORZRES:
        return size().cx;
    case VERTRES:
        return size().cy;
    case HORZSIZE: // millimetres
        return MulDiv(size().cx, 254, dotsPerInch * 10);
    case VERTSIZE:
        return MulDiv(size().cy, 254, dotsPerInch * 10);
    case LOGPIXELSX:
    case LOGPIXELSY:
        return dotsPerInch;
    case BITSPIXEL:
        return 32;
    case PHYSICALWIDTH:
        return paper().cx;
    case PHYSICALHEIGHT:
        return paper().cy;
    case PHYSICALOFFSETX:
        return page.margin.cx;
    case PHYSICALOFFSETY:
        return page.margin.cy;
    default:
        return 0;
    }
}

// ---- Clip --------------------------------------------------------------------------------------------------------

int CDC::GetClipBox(RECT* box) const
{
    if (!m_hDC)
        return ERRORREGION;
    *box = m_hDC->Clip().empty() ? CRect {} : m_hDC->ToLogical(m_hDC->PixelsToClient(m_hDC->ClipBounds()));
    return KindOfClip(*m_hDC);
}

int CDC::IntersectClipRect(const RECT* rect)
{
    if (!m_hDC)
        return ERRORREGION;
    m_hDC->state.clip = m_hDC->ClientClip() & Region(m_hDC->ToClient(*rect));
    m_hDC->UpdateClip();
    return KindOfClip(*m_hDC);
}

int CDC::IntersectClipRect(int left, int top, int right, int bottom)
{
    return IntersectClipRect(CRect(left, top, right, bottom));
}

int CDC::ExcludeClipRect(const RECT* rect)
{
    if (!m_hDC)
        return ERRORREGION;
    m_hDC->state.clip = m_hDC->ClientClip() - Region(m_hDC->ToClient(*rect));
    m_hDC->UpdateClip();
    return KindOfClip(*m_hDC);
}

BOOL CDC::RectVisible(const RECT* rect) const
{
    if (!m_hDC)
        return FALSE;
    CRect pixels = m_hDC->ToPixels(*rect);
    return std::ranges::any_of(m_hDC->Clip(), [&](auto& part) { return !(part & pixels).IsRectEmpty(); });
}

// ---- Mapping -----------------------------------------------------------------------------------------------------

namespace {

template <class Value> Value ChangeMapping(HDC dc, Value DeviceContext::State::* member, Value value)
{
    if (!dc)
        return {};
    auto old = std::exchange(dc->state.*member, value);
    dc->UpdateMapping();
    return old;
}

}

CPoint CDC::SetViewportOrg(int x, int y)
{
    return ChangeMapping(m_hDC, &DeviceContext::State::viewportOrigin, CPoint(x, y));
}
CPoint CDC::OffsetViewportOrg(int dx, int dy)
{
    return SetViewportOrg(GetViewportOrg() + POINT { dx, dy });
}
CPoint CDC::GetViewportOrg() const
{
    return m_hDC ? m_hDC->state.viewportOrigin : CPoint();
}
CPoint CDC::SetWindowOrg(int x, int y)
{
    return ChangeMapping(m_hDC, &DeviceContext::State::windowOrigin, CPoint(x, y));
}
CPoint CDC::GetWindowOrg() const
{
    return m_hDC ? m_hDC->state.windowOrigin : CPoint();
}
int CDC::SetMapMode(int mode)
{
    return ChangeMapping(m_hDC, &DeviceContext::State::mapMode, mode);
}
int CDC::GetMapMode() const
{
    return m_hDC ? m_hDC->state.mapMode : 0;
}
CSize CDC::GetWindowExt() const
{
    return m_hDC ? m_hDC->state.windowExtent : CSize();
}
CSize CDC::GetViewportExt() const
{
    return m_hDC ? m_hDC->state.viewportExtent : CSize();
}

CSize CDC::SetWindowExt(int width, int height)
{
    if (width == 0 || height == 0 || GetMapMode() == MM_TEXT)
        return GetWindowExt();
    return ChangeMapping(m_hDC, &DeviceContext::State::windowExtent, CSize(width, height));
}

CSize CDC::SetViewportExt(int width, int height)
{
    if (width == 0 || height == 0 || GetMapMode() == MM_TEXT)
        return GetViewportExt();
    return ChangeMapping(m_hDC, &DeviceContext::State::viewportExtent, CSize(width, height));
}

void CDC::LPtoDP(POINT* points, int count) const
{
    for (int i = 0; m_hDC && i < count; ++i)
        points[i] = m_hDC->ToClient(points[i]);
}
