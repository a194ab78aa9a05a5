/*
 * Checks which links name a symbol, and how the bytes of a fixed page fill its template.
 */
#include "web/views/FixViewWnd.h"

#include <gtest/gtest.h>

using namespace std::string_view_literals;

TEST(FixedPage, LinksNameASymbolWithoutAScript)
{
    EXPECT_EQ(FindLinkedSymbol("javascript:window.external.OpenSymbolPage('P01.ZF', '0')"), "P01.ZF");
    EXPECT_EQ(FindLinkedSymbol("http://site/OpenSymbolPage('P01.ZF')"), "");
}

TEST(FixedPage, FieldsGoIntoTheirCellsAsText)
{
    // Field 2 has no element and is dropped, field 3 ends at its null byte, and "cut" is shorter
    // than six bytes, so "sp004" keeps its text.
    auto fields = "<b>x\1\0"
                  "lost\0\0"
                  "ab\0z\0\0"
                  "cut"sv;
    EXPECT_EQ(FillFixedPage(R"(<i id="sp003">old</i><i id="sp001"></i><i id="sp004">-</i>)", fields, 6),
        R"(<i id="sp003">ab</i><i id="sp001"><span class="tr">&lt;b>x</span></i><i id="sp004">-</i>)");
}
