/*
 * Reads two kinds of things from resource libraries: bitmaps, which are scaled to a wanted size,
 * and version text, which is split into the fields of a record.
 */
#include "libs/program/ResourceUtil.h"

#include "platform/backend/painter.h"
#include "platform/gdi/data.h"
#include "platform/res/module.h"

std::unique_ptr<CBitmap> CBitmapUtil::GetResizedBitmap(
    UINT id, int sourceHeight, int sourceWidth, int width, int height)
{
    CBitmap source;
    if (width <= 0 || height <= 0 || !source.LoadBitmap(id))
        return nullptr;
    auto* data = BitmapOf(source.GetSafeHandle());
    auto size = source.GetSize();
    // A source size of zero or less means the whole bitmap, and a larger one is cut to it: 50 of a
    // width of 40 gives 40.
    CRect part { 0, 0, sourceWidth > 0 ? std::min<int>(sourceWidth, size.cx) : size.cx,
        sourceHeight > 0 ? std::min<int>(sourceHeight, size.cy) : size.cy };
    auto scaledFor = [&](int scale) {
        auto surface = std::make_shared<Surface>(width, height, scale, data->surface->IsOpaque());
        CRect whole { 0, 0, width, height };
        // Both results are drawn from the source's data for scale 2, whatever their own scale is.
        GetPainterBackend().DrawScaled(*surface, { &whole, 1 }, whole, data->ForScale(2), part, true);
        return surface;
    };
    auto result = std::make_unique<CBitmap>();
    result->CreateFromSurface(scaledFor(1));
    // The same width and height again at scale 2, kept beside the ordinary surface.
    BitmapOf(result->GetSafeHandle())->sharp = scaledFor(2);
    return result;
}

BOOL CFileVersion::VersionInfo(const CString& file, VersionRecord& record)
{
    constexpr UINT VersionId = 1;
    auto* table = file.IsEmpty() ? AfxFindResourceHandle(ResourceKind::Version, VersionId) : nullptr;
    auto library = file.IsEmpty() ? nullptr : LoadLibrary(file);
    if (library)
        table = GetModuleResources(library);
    std::string_view text = table ? table->FindText(ResourceKind::Version, VersionId) : std::string_view();

    struct {
        std::string_view name;
        CString& value;
    } members[] = {
        { "Company", record.company },
        { "Product", record.product },
        { "AppName", record.applicationName },
        { "AppId", record.applicationId },
        { "Version", record.version },
        { "ShortVersion", record.shortVersion },
        { "Language", record.language },
        { "Build", record.build },
        { "Legal", record.legal },
        { "FileName", record.fileName },
        { "CfgFile", record.configFile },
        { "Edition", record.edition },
    };
    // Noted before the loop, which uses up the text.
    bool hasData = !text.empty();
    while (!text.empty()) {
        auto line = text.substr(0, text.find('\n'));
        // The last line may have no line break; then its length plus one would go past the end.
        text.remove_prefix(std::min(text.size(), line.size() + 1));
        auto equals = line.find('=');
        for (auto& member : members) {
            // Only the first equals sign divides a line, so a value may contain others. Unknown
            // names are skipped, a repeated one overwrites, and fields without a line keep what
            // the caller had in them.
            if (equals != line.npos && line.substr(0, equals) == member.name)
                member.value = line.substr(equals + 1);
        }
    }
    // Freed only after the loop, as the text is read from this library's table.
    if (library)
        FreeLibrary(library);
    return hasData;
}
