/*
 * Checks copying between and within surfaces, image lists cut from a strip, and bitmaps written to
 * files. Small bitmaps are filled with known colors, sent through one operation and read back
 * pixel by pixel.
 */
#include "platform/gdi/imagelist.h"
#include "platform/gdi/tests/Canvas.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

constexpr COLORREF Grey = RGB(192, 192, 192);

TEST(Copies, MoveWithinOneSurfaceWithoutSmearing)
{
    for (CPoint by : { CPoint(1, 0), CPoint(-1, 0), CPoint(0, 1), CPoint(0, -1), CPoint(2, 1) }) {
        Canvas canvas(8, 8);
        // The pixels differ in their red part, so one that was overwritten before it was copied
        // shows as a wrong number. Source and target overlap in all five directions.
        for (int i = 2; i < 6; ++i)
            canvas.dc.SetPixel(i, i, RGB(i, 0, 0));
        canvas.dc.BitBlt(2 + by.x, 2 + by.y, 4, 4, &canvas.dc, 2, 2, SRCCOPY);
        for (int i = 2; i < 6; ++i)
            EXPECT_EQ(canvas.dc.GetPixel(i + by.x, i + by.y), RGB(i, 0, 0)) << by.x << ',' << by.y;
    }
}

TEST(Copies, ObeyTheirRasterOperation)
{
    CDC memory;
    memory.CreateCompatibleDC(nullptr);
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(nullptr, 2, 1);
    memory.SelectObject(&bitmap);
    memory.SetPixel(0, 0, RGB(0x0F, 0xF0, 0x55));
    memory.SetPixel(1, 0, Grey);
    constexpr COLORREF Below = RGB(0x33, 0x33, 0x33);
    struct {
        DWORD operation;
        COLORREF expected;
    } cases[] = {
        { SRCCOPY, RGB(0x0F, 0xF0, 0x55) },
        { SRCPAINT, RGB(0x3F, 0xF3, 0x77) },
        { SRCAND, RGB(0x03, 0x30, 0x11) },
        { SRCINVERT, RGB(0x3C, 0xC3, 0x66) },
        { DSTINVERT, RGB(0xCC, 0xCC, 0xCC) },
    };
    for (auto& c : cases) {
        Canvas canvas(2, 1);
        canvas.dc.FillSolidRect(0, 0, 2, 1, Below);
        canvas.dc.BitBlt(0, 0, 1, 1, &memory, 0, 0, c.operation);
        EXPECT_EQ(canvas.dc.GetPixel(0, 0), c.expected) << c.operation;
    }
}

TEST(ImageLists, CutStripsAndClearTheirMaskColor)
{
    CBitmap strip;
    strip.CreateCompatibleBitmap(nullptr, 7, 2);
    {
        CDC memory;
        memory.CreateCompatibleDC(nullptr);
        memory.SelectObject(&strip);
        memory.FillSolidRect(0, 0, 7, 2, Grey);
        memory.SetPixel(0, 0, 0);
        // With images 3 wide, column 4 is column 1 of the second image; drawn at x = 1 it lands in
        // column 2. The seventh column is too narrow for a third image and is dropped.
        memory.SetPixel(4, 1, 0);
    }
    CImageList list;
    list.Create(3, 2);
    EXPECT_EQ(list.Add(&strip, Grey), 0);
    ASSERT_EQ(list.GetImageCount(), 2);
    Canvas canvas(4, 3);
    list.Draw(&canvas.dc, 1, { 1, 0 }, ILD_TRANSPARENT);
    EXPECT_EQ(canvas.Picture(), "....\n..#.\n....\n");
    EXPECT_FALSE(list.Draw(&canvas.dc, 2, { 0, 0 }, ILD_NORMAL));

    CImageList missing;
    // Create reports success here even though the list stays empty; only the count tells.
    EXPECT_TRUE(missing.Create(64999, 16, 0, Grey));
    EXPECT_EQ(missing.GetImageCount(), 0);
}

TEST(Bitmaps, AreSavedAsFilesThatOthersRead)
{
    auto path = std::filesystem::temp_directory_path() / ("gdi-bitmap" + std::to_string(getpid()) + ".bmp");
    CBitmap bitmap;
    // Two pixels take 6 bytes, and two more pad a row to 8.
    const std::uint8_t bits[] = { 1, 2, 3, 4, 5, 6, 0, 0, 7, 8, 9, 10, 11, 12, 0, 0 };
    ASSERT_TRUE(bitmap.CreateBitmap(2, 2, 1, 24, bits));
    ASSERT_TRUE(bitmap.SaveAsBmp(path.c_str()));
    std::ifstream stream(path, std::ios::binary);
    std::vector<std::uint8_t> file { std::istreambuf_iterator<char>(stream), {} };
    // Decoding with the painter backend and comparing with the bitmap's own surface would reveal
    // swapped rows or color channels.
    auto read = GetPainterBackend().DecodeImage(file, 1);
    ASSERT_TRUE(read);
    for (int y = 0; y < 2; ++y) {
        for (int x = 0; x < 2; ++x)
            EXPECT_EQ(read->Row(y)[x], bitmap.GetSurface()->Row(y)[x]);
    }
    std::filesystem::remove(path);
    EXPECT_FALSE(bitmap.SaveAsBmp("/no/such/folder/picture.bmp"));
}

}
