#include "libs/controls/SaveBmp.h"

#include "platform/backend/painter.h"
#include "platform/file/file.h"
#include "platform/file/path.h"

BOOL SaveDIB(CBitmap& bitmap, const char* path)
{
    auto extension = GetFileExtension(path);
    bool isPng = extension.CompareNoCase(".png") == 0;
    bool isJpeg = extension.CompareNoCase(".jpg") == 0 || extension.CompareNoCase(".jpeg") == 0;
    if (!isPng && !isJpeg)
        return bitmap.SaveAsBmp(ToNativePath(path).c_str());
    auto* surface = bitmap.GetSurface();
    auto bytes
        = surface ? GetPainterBackend().EncodeImage(*surface, isPng ? "PNG" : "JPG") : std::vector<std::uint8_t>();
    return !bytes.empty() && WriteWholeFile(path, { reinterpret_cast<const char*>(bytes.data()), bytes.size() });
}
