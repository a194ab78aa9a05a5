/*
 * Hands out icons and cursors by resource id. Loads go through one locked map, which calls the
 * maker when it has no entry for the key and then owns the result. Ids in the system range are
 * drawn or kept as a bare number, the others come from resources. DestroyIcon deletes only icons
 * that are not marked as shared.
 */
#include "platform/gdi/icon.h"

#include "platform/gdi/objects.h"
#include "platform/res/module.h"

#include <map>
#include <mutex>

namespace {

constexpr int DefaultIconSize = 32;
constexpr UINT FirstSystemId = IDC_ARROW, LastSystemId = IDC_APPSTARTING;

bool IsSystemId(UINT id)
{
    return id >= FirstSystemId && id <= LastSystemId;
}

// Loaded once and never deleted: programs load the same few again and again.
struct SharedIcons {
    using Key = std::tuple<const void*, ResourceKind, UINT, int>;

    template <class Make> HICON Find(ResourceKind kind, UINT id, int size, Make make)
    {
        std::lock_guard lock(m_mutex);
        // System ids get a null module, so they share one entry; other ids are kept apart by
        // module.
        Key key { IsSystemId(id) ? nullptr : AfxFindResourceHandle(kind, id), kind, id, size };
        auto found = m_icons.find(key);
        if (found != m_icons.end())
            return found->second.get();
        // Runs under the lock, so `make` must not call Find again. A failure is not kept, and the
        // next call tries anew.
        std::unique_ptr<IconData> icon = make();
        if (!icon)
            return nullptr;
        icon->isShared = true;
        return m_icons.emplace(key, std::move(icon)).first->second.get();
    }

private:
    std::mutex m_mutex;
    std::map<Key, std::unique_ptr<IconData>> m_icons;
};

SharedIcons& Shared()
{
    // Not destroyed at exit, so handles stay valid in the destructors of other statics.
    static auto* icons = new SharedIcons;
    return *icons;
}

std::unique_ptr<IconData> MakeIcon(Picture picture, CPoint hotSpot = {})
{
    if (!picture)
        return nullptr;
    return std::make_unique<IconData>(IconData { .picture = std::move(picture), .hotSpot = hotSpot });
}

}

HICON LoadIcon(UINT id)
{
    return LoadIcon(id, 0, 0);
}

HICON LoadIcon(UINT id, int width, int)
{
    // The height is ignored. No width means 32, which shares its entry with an explicit 32.
    int size = width > 0 ? width : DefaultIconSize;
    return Shared().Find(ResourceKind::Icon, id, size, [&] {
        return MakeIcon(IsSystemId(id) ? DrawSystemIcon(id, size) : LoadPicture(ResourceKind::Icon, id, size).picture);
    });
}

HCURSOR LoadCursor(UINT id)
{
    return Shared().Find(ResourceKind::Cursor, id, 0, [&] {
        if (IsSystemId(id))
            return std::make_unique<IconData>(IconData { .systemCursor = static_cast<int>(id) });
        auto loaded = LoadPicture(ResourceKind::Cursor, id);
        return MakeIcon(std::move(loaded.picture), loaded.hotSpot);
    });
}

BOOL DestroyIcon(HICON icon)
{
    if (icon && !icon->isShared)
        delete icon;
    // TRUE for a shared icon too, although it stays.
    return icon != nullptr;
}

const Surface* GetIconSurface(HICON icon)
{
    return icon && icon->picture ? &icon->picture.ForScale(2) : nullptr;
}

CSize GetIconSize(HICON icon)
{
    return icon ? icon->picture.Size() : CSize();
}

CPoint GetCursorHotSpot(HCURSOR cursor)
{
    return cursor ? cursor->hotSpot : CPoint();
}

int GetSystemCursorId(HCURSOR cursor)
{
    return cursor ? cursor->systemCursor : 0;
}
