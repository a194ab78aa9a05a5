/*
 * Keeps command pictures by id, width and state, and draws them to suit the ground beneath.
 * Pictures come in singly or cut from a toolbar strip, and all pass through SetPicture. Missing
 * variants, lightened for dark ground or faded for disabled commands, are made at the first
 * drawing and cached in the icon until one of its pictures changes. Lookups that fail in one
 * manager go on to the shared one.
 */
#include "platform/toolkit/core/ImageManager.h"

#include "platform/backend/painter.h"
#include "platform/gdi/context.h"
#include "platform/gdi/icon.h"
#include "platform/gdi/readable.h"
#include "platform/gdi/shade.h"
#include "platform/res/module.h"
#include "platform/res/template.h"

IMPLEMENT_DYNCREATE(CXTPImageManager, CObject)

namespace {

constexpr COLORREF Mask = RGB(0xC0, 0xC0, 0xC0); // of bitmaps without transparency

unsigned BrightnessOf(std::uint32_t pixel)
{
    // The weights add up to 256, so the shift brings the sum back to 0 to 255 and white stays 255.
    return (((pixel >> 16) & 0xFF) * 77 + ((pixel >> 8) & 0xFF) * 151 + (pixel & 0xFF) * 28) >> 8;
}

// Grey of the same brightness, mostly transparent.
std::shared_ptr<Surface> Fade(const std::shared_ptr<Surface>& picture)
{
    // Passes a missing surface through, so a picture with just one of its two surfaces can be
    // faded too.
    if (!picture)
        return nullptr;
    auto result = std::make_shared<Surface>(picture->Width(), picture->Height(), picture->Scale(), false);
    for (int y = 0; y < picture->DeviceHeight(); ++y) {
        for (int x = 0; x < picture->DeviceWidth(); ++x) {
            auto pixel = picture->Row(y)[x];
            auto alpha = pixel >> 24;
            // Color and alpha shrink by the same 3/8, so opaque white turns into grey 95 with
            // alpha 95, and grey can't exceed alpha if no channel did before.
            auto grey = BrightnessOf(pixel) * 3 / 8;
            result->Row(y)[x] = (alpha * 3 / 8) << 24 | grey << 16 | grey << 8 | grey;
        }
    }
    return result;
}

std::vector<UINT> CommandsOf(UINT barId)
{
    auto* table = AfxFindResourceHandle(ResourceKind::ToolBar, barId);
    auto bar = table ? FindToolBar(*table, barId) : std::nullopt;
    if (!bar)
        return {};
    std::vector<UINT> commands(bar->commands.begin(), bar->commands.end());
    // The strip has no picture for a zero entry. Dropping them keeps ids and pictures in step: 10,
    // 0, 20 becomes 10, 20, and 20 takes the second picture.
    std::erase(commands, 0u);
    return commands;
}

}

// ---- One icon ---------------------------------------------------------------------------------------------------

const Picture& CXTPImageManagerIcon::Find(XTPImageState state, CDC& dc, CPoint at)
{
    // The ground is looked up at the icon's corner, so the background has to be painted before the
    // icon.
    bool isOnDark = IsDark(GetGroundAt(dc, at));
    // The reference returned points into this cache and is good only until SetPicture clears it.
    auto& picture = m_derived[{ state, isOnDark }];
    if (picture)
        return picture;
    // A state without a picture of its own borrows the normal one. The result can still be empty,
    // which both Draw methods check.
    picture = m_pictures[state] ? m_pictures[state] : m_pictures[xtpImageNormal];
    if (isOnDark)
        picture = Lighten(picture);
    // Fading comes after lightening, so a borrowed disabled picture on dark ground gets both. A
    // supplied disabled picture is never faded.
    if (state == xtpImageDisabled && !m_pictures[state])
        picture = { Fade(picture.plain), Fade(picture.sharp) };
    return picture;
}

void CXTPImageManagerIcon::Draw(CDC* dc, CPoint at, XTPImageState state)
{
    auto& picture = Find(state, *dc, at);
    if (picture && dc->GetSafeHdc())
        dc->DrawSurface(at.x, at.y, picture.ForScale(dc->GetSafeHdc()->Scale()));
}

void CXTPImageManagerIcon::Draw(CDC* dc, const CRect& rect, XTPImageState state)
{
    // At the natural size the picture is drawn without resampling.
    if (rect.Size() == GetSize()) {
        Draw(dc, rect.TopLeft(), state);
        return;
    }
    auto& picture = Find(state, *dc, rect.TopLeft());
    if (!picture || !dc->GetSafeHdc() || rect.IsRectEmpty())
        return;
    int scale = dc->GetSafeHdc()->Scale();
    auto& source = picture.ForScale(2);
    // The scaled copy has its own origin at 0, 0 and the DC's scale, and is placed at the
    // rectangle's corner only at the end.
    Surface scaled(rect.Width(), rect.Height(), scale, false);
    CRect whole { 0, 0, rect.Width(), rect.Height() };
    GetPainterBackend().DrawScaled(
        scaled, { &whole, 1 }, whole, source, { 0, 0, source.Width(), source.Height() }, true);
    dc->DrawSurface(rect.left, rect.top, scaled);
}

// ---- The manager ------------------------------------------------------------------------------------------------

CXTPImageManager* XTPImageManager()
{
    // Created on first use in static storage, so its references must never run out: Release would
    // delete it.
    static CXTPImageManager manager;
    return &manager;
}

void CXTPImageManager::Release()
{
    if (--m_references == 0)
        delete this;
}

BOOL CXTPImageManager::SetPicture(const Picture& picture, UINT id, XTPImageState state)
{
    if (!picture || !id)
        return FALSE;
    auto& icon = m_icons[id][picture.Size().cx];
    icon.m_pictures[state] = picture;
    // Variants of other states may have been borrowed from this picture, as a faded one is from
    // the normal one, so all of them go.
    icon.m_derived.clear();
    return TRUE;
}

BOOL CXTPImageManager::SetIconsByBitmap(CBitmap& strip, std::span<const UINT> ids, CSize size, XTPImageState state)
{
    auto* data = BitmapOf(strip.GetSafeHandle());
    if (!data || ids.empty())
        return FALSE;
    Picture whole { data->surface, data->sharp };
    // Without a usable size the pictures are taken as squares of the strip's height.
    if (size.cx <= 0 || size.cy <= 0)
        size = { whole.Size().cy, whole.Size().cy };
    // Pictures with clear parts of their own need no mask color.
    COLORREF mask = data->surface->IsOpaque() ? Mask : CLR_NONE;
    int columns = std::max(1, whole.Size().cx / size.cx);
    int count = columns * std::max(1, whole.Size().cy / size.cy);
    // Surplus pictures or ids are ignored: a 64 x 16 strip cut at 16 x 16 holds four, and three
    // ids use the first three. An id of zero uses up its picture, but SetPicture refuses to store
    // it.
    for (int index = 0; index < std::min<int>(count, static_cast<int>(ids.size())); ++index) {
        CPoint at { index % columns * size.cx, index / columns * size.cy };
        SetPicture(whole.Cut(CRect(at, size), mask), ids[index], state);
    }
    return TRUE;
}

BOOL CXTPImageManager::SetIconsByBitmap(CBitmap& strip, UINT barId, CSize size, XTPImageState state)
{
    return SetIconsByBitmap(strip, CommandsOf(barId), size, state);
}

BOOL CXTPImageManager::SetIcons(UINT barId, XTPImageState state)
{
    auto* table = AfxFindResourceHandle(ResourceKind::ToolBar, barId);
    auto bar = table ? FindToolBar(*table, barId) : std::nullopt;
    CBitmap strip;
    // The bitmap shares the toolbar's id. The order matters, as bar may be read only after it is
    // known to exist.
    return bar && strip.LoadBitmap(barId)
        && SetIconsByBitmap(strip, barId, { bar->imageWidth, bar->imageHeight }, state);
}

BOOL CXTPImageManager::SetIcon(HICON icon, UINT id, XTPImageState state)
{
    return icon && SetPicture(icon->picture, id, state);
}

CXTPImageManagerIcon* CXTPImageManager::GetImage(UINT id, int width)
{
    auto found = m_icons.find(id);
    // The shared manager has to stop here, or it would call itself without end.
    if (found == m_icons.end())
        return this == XTPImageManager() ? nullptr : XTPImageManager()->GetImage(id, width);
    auto& sizes = found->second;
    // Picks the narrowest picture at least as wide as asked, else the widest: of 16, 24 and 32, a
    // width of 20 gives 24, 40 gives 32 and 0 gives 16. Stepping back from the end needs a
    // nonempty map, which holds because SetPicture adds an id together with its first width.
    auto fitting = width > 0 ? sizes.lower_bound(width) : sizes.begin();
    return fitting != sizes.end() ? &fitting->second : &std::prev(sizes.end())->second;
}
