/*
 * Lays out a small HTML page, draws it at two scroll offsets and asks which link lies under a
 * point.
 */
#include "platform/gdi/document.h"
#include "platform/gdi/tests/Canvas.h"

#include <gtest/gtest.h>

TEST(HtmlDocument, IsDrawnInItsOwnStylesAndScrolls)
{
    CHtmlDocument document(
        "<html><head><style>.up { color: #000000 } body { font-size: 20px }</style></head>"
        "<body><p class=up>黑</p><p style='color:#ff0000'>紅</p><a href='http://a/'>link</a></body>");
    // SetWidth returns the height the page needs at that width, so `wide` serves as a height; a
    // width of 30 wraps the text and raises it.
    int wide = document.SetWidth(400);
    Canvas top(400, wide), below(400, wide);
    document.Draw(top.dc, { 0, 0, 400, wide }, 0);
    document.Draw(below.dc, { 0, 0, 400, wide }, wide - 10);
    EXPECT_GT(top.CountBlack(), 10);
    EXPECT_EQ(below.CountBlack(), 0);
    EXPECT_GT(document.SetWidth(30), wide);

    int found = 0;
    document.SetWidth(400);
    for (int y = 0; y < wide; ++y)
        found += document.GetLinkAt({ 12, y }) == "http://a/";
    EXPECT_GT(found, 5);
    EXPECT_EQ(document.GetLinkAt({ 12, 12 }), "");
}
