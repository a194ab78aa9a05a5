/*
 * Keeps a row of equally large pictures behind a handle and draws them plain, selected, disabled
 * or lightened for dark ground. Strips are cut into cells when they are added, and icons are drawn
 * into a cell of their own. The handle's data knows the CImageList that owns it; for a handle
 * without an owner, FromHandle makes one alias object, which the data itself holds. Create must
 * come before Add, since the cell size is fixed there.
 */
#include "platform/gdi/imagelist.h"

#include "platform/gdi/context.h"
#include "platform/gdi/icon.h"
#include "platform/gdi/raster.h"
#include "platform/gdi/readable.h"
#include "platform/gdi/shade.h"

IMPLEMENT_DYNAMIC(CImageList, CObject)

struct ImageListData {
    bool Has(int index) const { return index >= 0 && index < std::ssize(images); }
    // Does not check the index; callers ask Has first.
    const Picture& At(int index) const { return images[index]; }

    CSize cell;
    std::vector<Picture> images;
    CImageList* owner = nullptr;
    std::unique_ptr<CImageList> alias;
};

namespace {

// Works on a copy, so the list's own picture keeps its colors. Goes through device pixels,
// whatever the scale.
Surface Changed(const Surface& picture, std::uint32_t (*change)(std::uint32_t))
{
    Surface result = picture;
    for (int y = 0; y < result.DeviceHeight(); ++y)
        std::ranges::transform(result.Row(y), result.Row(y) + result.DeviceWidth(), result.Row(y), change);
    return result;
}

// Half the picture's color, half that of a selection.
std::uint32_t Selected(std::uint32_t pixel)
{
    // Colors are stored multiplied by alpha, so the highlight is multiplied too before the two are
    // averaged. With alpha 128, a channel of 100 and a tone of 200: 200 * 128 / 255 = 100, and
    // (100 + 100) / 2 = 100. The alpha itself stays.
    std::uint32_t alpha = pixel >> 24;
    COLORREF highlight = GetSysColor(COLOR_HIGHLIGHT);
    auto mix
        = [&](int shift, std::uint32_t tone) { return (((pixel >> shift) & 0xFF) + tone * alpha / 255) / 2 << shift; };
    return alpha << 24 | mix(16, GetRValue(highlight)) | mix(8, GetGValue(highlight)) | mix(0, GetBValue(highlight));
}

// Pale grey of the same brightness.
std::uint32_t Disabled(std::uint32_t pixel)
{
    std::uint32_t alpha = pixel >> 24;
    // The weights add up to 256, so the shift by 8 brings the sum back to 0..255.
    std::uint32_t grey = (((pixel >> 16) & 0xFF) * 77 + ((pixel >> 8) & 0xFF) * 151 + (pixel & 0xFF) * 28) >> 8;
    // Moves the grey halfway to full brightness, then halves it along with alpha, so it never
    // exceeds the new alpha. Opaque black: (0 + 255) / 2 = 127, halved to 63, with alpha 127.
    grey = std::min(alpha, (grey + alpha) / 2) / 2;
    return (alpha / 2) << 24 | grey << 16 | grey << 8 | grey;
}

}

CImageList::CImageList() = default;

CImageList::~CImageList()
{
    // The data owns its alias, so an alias that deleted the data here would have it deleted twice.
    if (m_hImageList && m_hImageList->alias.get() == this)
        return;
    DeleteImageList();
}

BOOL CImageList::Create(int width, int height, UINT, int, int)
{
    if (m_hImageList || width <= 0 || height <= 0)
        return FALSE;
    auto list = std::make_unique<ImageListData>();
    list->cell = { width, height };
    return Attach(list.release());
}

BOOL CImageList::Create(UINT bitmapId, int width, int, COLORREF mask)
{
    CBitmap strip;
    bool exists = strip.LoadBitmap(bitmapId);
    // The strip's height becomes the cell height. Without a strip the cells are square, and the
    // list is still created.
    int height = exists ? strip.GetSize().cy : width;
    if (!Create(width, height))
        return FALSE;
    if (exists)
        Add(&strip, mask);
    return TRUE;
}

BOOL CImageList::DeleteImageList()
{
    auto* list = Detach();
    delete list;
    return list != nullptr;
}

BOOL CImageList::Attach(HIMAGELIST list)
{
    m_hImageList = list;
    // The first object attached becomes the owner, and a later one does not replace it.
    if (list && !list->owner)
        list->owner = this;
    return list != nullptr;
}

HIMAGELIST CImageList::Detach()
{
    if (m_hImageList && m_hImageList->owner == this)
        m_hImageList->owner = nullptr;
    return std::exchange(m_hImageList, nullptr);
}

CImageList* CImageList::FromHandle(HIMAGELIST list)
{
    if (!list || list->owner)
        return list ? list->owner : nullptr;
    if (!list->alias) {
        list->alias = std::make_unique<CImageList>();
        // Set directly instead of through Attach, so that the alias does not become the owner and
        // a real one can still be attached later.
        list->alias->m_hImageList = list;
    }
    return list->alias.get();
}

int CImageList::Add(CBitmap* bitmap, COLORREF mask)
{
    auto* data = bitmap ? BitmapOf(bitmap->GetSafeHandle()) : nullptr;
    if (!m_hImageList || !data)
        return -1;
    auto& list = *m_hImageList;
    int first = GetImageCount();
    Picture strip { data->surface, data->sharp };
    // A rest narrower than a cell is dropped: a strip 50 wide gives three cells of 16, and 2 are
    // left over.
    for (int x = 0; x + list.cell.cx <= strip.Size().cx; x += list.cell.cx)
        list.images.push_back(strip.Cut({ x, 0, x + list.cell.cx, list.cell.cy }, mask));
    return first < GetImageCount() ? first : -1;
}

int CImageList::Add(CBitmap* bitmap, CBitmap* mask)
{
    auto* shape = mask ? mask->GetSurface() : nullptr;
    int first = Add(bitmap, CLR_NONE);
    if (!shape || first < 0)
        return first;
    // White means clear.
    CSize cell = m_hImageList->cell;
    for (int index = first; index < GetImageCount(); ++index) {
        auto& image = m_hImageList->images[index];
        auto cut = std::make_shared<Surface>(cell.cx, cell.cy, 1, false);
        for (int y = 0; y < std::min<int>(cell.cy, shape->DeviceHeight()); ++y) {
            for (int x = 0; x < cell.cx; ++x) {
                // The mask is one strip as well, so the cell's place in it is added: third new
                // image, cell width 16, x = 5 gives 2 * 16 + 5 = 37. Beyond the mask's right edge
                // everything is clear.
                int across = (index - first) * cell.cx + x;
                bool isClear = across >= shape->DeviceWidth() || (shape->Row(y)[across] & 0xFFFFFF) == 0xFFFFFF;
                cut->Row(y)[x] = isClear ? 0 : image.plain->Row(y * image.plain->Scale())[x * image.plain->Scale()];
            }
        }
        // Only a picture at scale 1 remains, made from the top left device pixel of each point; a
        // sharp one would still lack the mask.
        image = { std::move(cut), nullptr };
    }
    return first;
}

int CImageList::Add(HICON icon)
{
    if (!m_hImageList || !icon || !icon->picture)
        return -1;
    auto& list = *m_hImageList;
    // Draws the icon at cell size once for each scale, so it is stretched to the cell and the list
    // does not depend on the icon afterwards.
    auto fit = [&](int scale) {
        auto surface = std::make_shared<Surface>(list.cell.cx, list.cell.cy, scale, false);
        CDC dc;
        dc.Attach(CreateDeviceContext({ .surface = surface.get(), .clip = { { {}, list.cell } } }));
        dc.DrawIconEx(0, 0, icon, list.cell.cx, list.cell.cy);
        return surface;
    };
    list.images.push_back({ fit(1), fit(2) });
    return GetImageCount() - 1;
}

BOOL CImageList::Remove(int index)
{
    if (!m_hImageList || (index != -1 && !m_hImageList->Has(index)))
        return FALSE;
    if (index == -1)
        m_hImageList->images.clear();
    else
        m_hImageList->images.erase(m_hImageList->images.begin() + index);
    return TRUE;
}

int CImageList::GetImageCount() const
{
    return m_hImageList ? static_cast<int>(m_hImageList->images.size()) : 0;
}

CSize CImageList::GetImageSize() const
{
    return m_hImageList ? m_hImageList->cell : CSize();
}

BOOL CImageList::Draw(CDC* dc, int index, POINT at, UINT style)
{
    HDC context = dc ? dc->GetSafeHdc() : nullptr;
    if (!context || !m_hImageList || !m_hImageList->Has(index))
        return FALSE;
    auto& picture = m_hImageList->At(index).ForScale(context->Unit());
    // The blend is tested first and wins when both flags are set; such a picture is not lightened.
    if (style & ILD_BLEND50)
        dc->DrawSurface(at.x, at.y, Changed(picture, Selected));
    else if (style & ILD_TRANSPARENT && IsDark(GetGroundAt(*dc, at)))
        dc->DrawSurface(at.x, at.y, Lighten(m_hImageList->At(index)).ForScale(context->Unit()));
    else
        dc->DrawSurface(at.x, at.y, picture);
    return TRUE;
}

void CImageList::DrawDisabled(CDC* dc, int index, POINT at)
{
    HDC context = dc ? dc->GetSafeHdc() : nullptr;
    if (context && m_hImageList && m_hImageList->Has(index))
        dc->DrawSurface(at.x, at.y, Changed(m_hImageList->At(index).ForScale(context->Unit()), Disabled));
}

HICON CImageList::ExtractIcon(int index) const
{
    if (!m_hImageList || !m_hImageList->Has(index))
        return nullptr;
    // isShared stays false, so DestroyIcon deletes this one.
    return new IconData { .picture = m_hImageList->At(index) };
}
