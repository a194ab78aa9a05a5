#include "platform/testing/drawn.h"

#include "platform/backend/display.h"
#include "platform/backend/painter.h"
#include "platform/win/record.h"

#include <fstream>

namespace {

void PaintNow(HWND window)
{
    CWnd::FromHandle(window)->RedrawWindow(nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
}

}

std::vector<DrawnText> DrawnTexts(HWND window)
{
    PaintNow(window);
    return GetRecordedTexts(window);
}

std::optional<DrawnText> FindText(HWND window, std::string_view text)
{
    for (auto& drawn : DrawnTexts(window))
        if (drawn.text == text)
            return drawn;
    return {};
}

std::unique_ptr<Surface> TakePicture(HWND window)
{
    PaintNow(window);
    auto* record = FindRecord(window);
    auto* display = record ? GetDisplayWindow(*record) : nullptr;
    return display ? display->TakePicture() : nullptr;
}

bool SavePicture(HWND window, const char* path)
{
    auto picture = TakePicture(window);
    if (!picture)
        return false;
    auto bytes = GetPainterBackend().EncodeImage(*picture, "PNG");
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return !bytes.empty() && file.good();
}

void PrintTo(const DrawnText& text, std::ostream* out)
{
    *out << '"' << text.text.Std() << "\" at " << text.rect.left << ", " << text.rect.top << ", " << text.rect.Width()
         << " x " << text.rect.Height() << ", color " << std::hex << text.color << std::dec;
}
