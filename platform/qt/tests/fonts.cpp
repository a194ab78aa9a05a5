/*
 * Tests the painter backend: text measures and rendering at two scales, the metrics of a Chinese
 * font, and pictures sent through PNG and back.
 */
#include "platform/backend/painter.h"

#include <gtest/gtest.h>

TEST(Fonts, PlaceCharactersOnWholePixelsAtEveryScale)
{
    // The unknown name checks that a substitute font keeps the same widths.
    for (auto* face : { "新細明體", "細明體", "微軟正黑體", "Arial", "Verdana", "no such face" }) {
        auto font = GetPainterBackend().CreateFont({ .face = face, .pixelHeight = 13 });
        EXPECT_EQ(font->MeasureText("國"), 13) << face;
        // Holds only if widths add up without fractions lost to rounding.
        EXPECT_EQ(font->MeasureText("台甲電 10.5"), font->MeasureText("台甲電") + font->MeasureText(" 10.5")) << face;

        auto single = font->RenderText("國", 1);
        auto twice = font->RenderText("國", 2);
        // Leaves a few pixels for edges that are rounded separately at each scale.
        EXPECT_NEAR(single.width * 2, twice.width, 3) << face;
        EXPECT_NEAR(single.height * 2, twice.height, 3) << face;
        EXPECT_GE(single.origin.y, 0) << face;
    }
    EXPECT_TRUE(GetPainterBackend().CreateFont({})->RenderText(" ", 1).coverage.empty());
}

TEST(Fonts, KeepTheCellsThatChineseLayoutsCountOn)
{
    auto metrics = GetPainterBackend().CreateFont({ .face = "新細明體", .pixelHeight = 12 })->GetMetrics();
    EXPECT_EQ(metrics.ascent + metrics.descent, 12);
    EXPECT_EQ(metrics.averageWidth, 6);
}

TEST(Pictures, KeepTheirPixelsAndAlpha)
{
    Surface picture(3, 2, 1, false);
    picture.Row(0)[1] = 0xFF102030;
    // Half transparent, with red no greater than alpha.
    picture.Row(1)[2] = 0x80400000;
    auto bytes = GetPainterBackend().EncodeImage(picture, "PNG");
    auto copy = GetPainterBackend().DecodeImage(bytes, 1);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Row(0)[1], 0xFF102030u);
    EXPECT_EQ(copy->Row(1)[2], 0x80400000u);
    // Twenty bytes end within the PNG's header chunk.
    EXPECT_FALSE(GetPainterBackend().DecodeImage(std::span(bytes).first(20), 1));
}
