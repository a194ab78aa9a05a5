/*
 * Turns SVG drawings into PNGs and PNG frames into GIFs with external programs, keeping each
 * result in a cache folder. File names there are hashes of the input, so a changed drawing gets a
 * new file and an old one is never overwritten with other content. RenderDrawings packs the
 * drawings that have no file yet into sheets, has each sheet rendered in one run, cuts it up and
 * stores the pieces. It then reads all results from the cache, whether new or old, in the order of
 * the input. MakeAnimation follows the same pattern with one GIF for a list of frames.
 */
#include "tools/rescomp/render.h"

#include <algorithm>
#include <cstdio>
#include <png.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// Measured before scaling: at scale 2 the rendered sheet is 8192 pixels wide. No single drawing
// may be larger than a sheet.
constexpr int SheetWidth = 4096;
constexpr int SheetHeight = 4096;
constexpr int PixelSize = 4;

// The index refers to the caller's full list of drawings, and the position is unscaled.
struct Place {
    size_t drawing;
    int x;
    int y;
};

struct Sheet {
    std::vector<Place> places;
    int height = 0;
};

struct Pixels {
    int width = 0;
    int height = 0;
    std::vector<uint8_t> bytes;
};

// Two differently mixed 64-bit values give 32 hex digits, which makes an accidental match very
// unlikely. It is no cryptographic hash.
std::string Hash(std::string_view text)
{
    uint64_t first = 0xcbf29ce484222325;
    uint64_t second = 0x84222325cbf29ce4;
    for (const char c : text) {
        first = (first ^ static_cast<uint8_t>(c)) * 0x100000001b3;
        second = (second + static_cast<uint8_t>(c)) * 0x9e3779b97f4a7c15;
        second ^= second >> 29;
    }
    char name[33];
    std::snprintf(name, sizeof name, "%016lx%016lx", first, second);
    return name;
}

// Size and scale are hashed with the markup, because the same markup gives another picture at
// 16x16@1 than at 16x16@2.
fs::path CachePath(const Drawing& drawing, int scale, const PictureTools& tools)
{
    const auto size
        = std::to_string(drawing.width) + "x" + std::to_string(drawing.height) + "@" + std::to_string(scale);
    return tools.cache / (Hash(size + drawing.svg) + ".png");
}

// Rows of similar height, one below the other.
std::vector<Sheet> PackSheets(const std::vector<Drawing>& drawings, std::vector<size_t> wanted)
{
    // With the tallest first, the drawing that opens a row sets its height and all later ones fit
    // into it.
    std::ranges::stable_sort(wanted, {}, [&](size_t i) { return -drawings[i].height; });
    std::vector<Sheet> sheets;
    // Starting with a full row and a full sheet makes the first drawing open both.
    int x = SheetWidth;
    int y = SheetHeight;
    int rowHeight = 0;
    for (const size_t i : wanted) {
        const Drawing& drawing = drawings[i];
        if (x + drawing.width > SheetWidth) {
            x = 0;
            y += rowHeight;
            rowHeight = drawing.height;
        }
        // Drawings within a row are no taller than its first one, so a new sheet can only begin
        // together with a new row, where x is 0.
        if (sheets.empty() || y + drawing.height > SheetHeight) {
            sheets.emplace_back();
            y = 0;
        }
        sheets.back().places.push_back({ i, x, y });
        sheets.back().height = y + rowHeight;
        x += drawing.width;
    }
    return sheets;
}

// The viewBox keeps unscaled units while width and height are multiplied, so shapes are enlarged
// as vectors and stay sharp. Each inner svg element also clips its drawing, which keeps it out of
// its neighbors.
std::string ComposeSheet(const Sheet& sheet, const std::vector<Drawing>& drawings, int scale)
{
    const auto quote = [](int number) { return "\"" + std::to_string(number) + "\""; };
    std::string svg = "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\" width="
        + quote(SheetWidth * scale) + " height=" + quote(sheet.height * scale) + " viewBox=\"0 0 "
        + std::to_string(SheetWidth) + " " + std::to_string(sheet.height) + "\">";
    for (const auto& place : sheet.places) {
        const Drawing& drawing = drawings[place.drawing];
        svg += "<svg x=" + quote(place.x) + " y=" + quote(place.y) + " width=" + quote(drawing.width)
            + " height=" + quote(drawing.height) + ">" + drawing.svg + "</svg>";
    }
    return svg + "</svg>";
}

Pixels ReadPng(const fs::path& path)
{
    png_image image {};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, path.c_str()))
        throw SourceError(path.string() + ": " + image.message);
    // Asking for RGBA makes libpng convert whatever the file holds, so CutPng can rely on four
    // bytes for each pixel.
    image.format = PNG_FORMAT_RGBA;
    Pixels pixels { static_cast<int>(image.width), static_cast<int>(image.height),
        std::vector<uint8_t>(PNG_IMAGE_SIZE(image)) };
    if (!png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr))
        throw SourceError(path.string() + ": " + image.message);
    return pixels;
}

std::string CutPng(const Pixels& sheet, int x, int y, int width, int height)
{
    png_image image {};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = PNG_FORMAT_RGBA;
    // Nothing is copied: libpng starts at the piece's first pixel and uses the sheet's row length
    // to reach the next row. At 32, 16 in a sheet 4096 wide, the start is (16 * 4096 + 32) * 4 =
    // 262272.
    const uint8_t* first = sheet.bytes.data() + (static_cast<size_t>(y) * sheet.width + x) * PixelSize;
    // An upper bound for the encoded size; the call replaces it with the real one, to which the
    // string is then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string png(size, '\0');
    if (!png_image_write_to_memory(&image, png.data(), &size, 0, first, sheet.width * PixelSize, nullptr))
        throw SourceError(std::string("PNG: ") + image.message);
    png.resize(size);
    return png;
}

}

std::vector<std::string> RenderDrawings(const std::vector<Drawing>& drawings, int scale, const PictureTools& tools)
{
    std::vector<fs::path> paths;
    std::vector<size_t> missing;
    for (size_t i = 0; i < drawings.size(); ++i) {
        paths.push_back(CachePath(drawings[i], scale, tools));
        if (!fs::exists(paths[i]))
            missing.push_back(i);
    }
    for (const auto& sheet : PackSheets(drawings, missing)) {
        // The process id keeps compilers that share a cache from overwriting each other's sheets.
        // Within a process the sheets are made one after another, so one name will do.
        const fs::path base = tools.cache / ("sheet-" + std::to_string(getpid()));
        const std::string svg = base.string() + ".svg";
        const std::string png = base.string() + ".png";
        WriteFile(svg, ComposeSheet(sheet, drawings, scale));
        RunProgram({ "rsvg-convert", "--unlimited", "-o", png, svg });
        const Pixels pixels = ReadPng(png);
        for (const auto& place : sheet.places) {
            const Drawing& drawing = drawings[place.drawing];
            WriteFile(paths[place.drawing],
                CutPng(pixels, place.x * scale, place.y * scale, drawing.width * scale, drawing.height * scale));
        }
        fs::remove(svg);
        fs::remove(png);
    }
    std::vector<std::string> result;
    for (const auto& path : paths)
        result.push_back(ReadFile(path));
    return result;
}

std::string MakeAnimation(const std::vector<std::string>& frames, int hundredthsPerFrame, const PictureTools& tools)
{
    // The delay belongs to the key, since the same frames at another speed are another GIF.
    std::string all = std::to_string(hundredthsPerFrame);
    for (const auto& frame : frames)
        all += frame;
    const fs::path gif = tools.cache / (Hash(all) + ".gif");
    if (fs::exists(gif))
        return ReadFile(gif);

    const fs::path folder = tools.cache / ("frames-" + std::to_string(getpid()));
    std::vector<std::string> command { "convert", "-delay", std::to_string(hundredthsPerFrame), "-loop", "0" };
    for (size_t i = 0; i < frames.size(); ++i) {
        command.push_back(folder / (std::to_string(i) + ".png"));
        WriteFile(command.back(), frames[i]);
    }
    const std::string made = folder / "made.gif";
    command.insert(command.end(), { "-layers", "optimize", made });
    RunProgram(command);
    // The GIF is built in a folder inside the cache and renamed when complete, so an interrupted
    // run leaves no partial file under the final name.
    fs::rename(made, gif);
    fs::remove_all(folder);
    return ReadFile(gif);
}
