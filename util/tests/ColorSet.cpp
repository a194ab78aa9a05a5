#include "util/ColorSet.h"

#include "demo/testing/TestMarket.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "platform/res/module.h"
#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/SysParam.h"

#include <gtest/gtest.h>

TEST(CColorSet, HoldsSixStylesAndTheUsersRules)
{
    auto* library = LoadLibrary("qoVersion");
    ASSERT_NE(library, nullptr);
    AfxSetResourceHandle(library);
    HoldTestMarket({ .time = 110000 });

    CColorSet set;
    ASSERT_TRUE(set.LoadColorSets());
    EXPECT_EQ(set.GetStyleColumn(), -1);
    set.ApplyStyle(0);
    EXPECT_EQ(set.GetColor(20), RGB(0, 0, 0));
    EXPECT_EQ(set.GetColor(9999), 0u);
    EXPECT_EQ(set.GetStyleBitmapId(), 992);
    set.ApplyStyle(17);
    EXPECT_EQ(set.GetStyleColumn(), 0);
    EXPECT_FALSE(set.GetStyleName().IsEmpty());

    CStockKey key;
    DataService::Get().Market();
    ASSERT_TRUE(key.Setup("2330.TW"));
    key.UpdateQuote();
    auto change = key.GetField(78);
    ASSERT_NE(change, 0);
    auto natural = GetChangeColor(&key, &set);
    EXPECT_EQ(natural, set.GetColor(change > 0 ? ColorUp : ColorDown));

    constexpr int Settlement = 39;
    EXPECT_EQ(GetFieldValueColor(&set, &key, Settlement, key.GetField(6) + 100), set.GetColor(ColorUp));

    // Field 79 swaps, in the columns of all styles.
    CString rules;
    for (int field = 0; field <= 79; ++field) {
        for (int style = 0; style < ColorStyleCount; ++style)
            rules += field == 79 ? "-3," : "-1,";
    }
    set.ReloadList2(rules.Left(rules.GetLength() - 1));
    EXPECT_EQ(GetChangeColor(&key, &set), set.GetColor(change > 0 ? ColorDown : ColorUp));
    set.ReloadList2("1,2,3");
    EXPECT_EQ(GetFieldColorRule(79, &set), ColorRuleCompareSwapped);

    CSysParam parameters;
    parameters.FieldColor = "1,2,3,4,5,6";
    Services().Set(&parameters);
    CColorSet shown;
    shown.ApplyStyle(2);
    Services().Set(static_cast<CSysParam*>(nullptr));
    EXPECT_EQ(GetFieldColorRule(0, &shown), 3) << "the user's colors come with the style";
}

TEST(CColorSet, FadesWhileNoQuotesArrive)
{
    CColorSet live, dimmed;
    live.ApplyStyle(0);
    SetQuotesLive(false);
    dimmed.ApplyStyle(0);
    SetQuotesLive(true);
    EXPECT_EQ(dimmed.GetColor(ColorPaneBack), live.GetColor(ColorPaneBack));
    for (int id : { ColorPlain, ColorUp, ColorDown, ColorValue, ColorVolume })
        EXPECT_NE(dimmed.GetColor(id), live.GetColor(id)) << id;
    dimmed.ApplyStyle(0);
    EXPECT_EQ(dimmed.GetColor(ColorUp), live.GetColor(ColorUp));
}

TEST(CFontMgr2, StepsThroughItsSizes)
{
    CFontMgr2 fonts;
    fonts.Load();
    EXPECT_EQ(fonts.OffsetSize(16, 1), 18);
    EXPECT_EQ(fonts.OffsetSize(16, -100), 10);
    EXPECT_EQ(fonts.OffsetSize(17, 1), 0);
    EXPECT_EQ(fonts.StepSize(96, true), 0);
    auto* font = fonts.GetFontOfSize(16);
    EXPECT_EQ(font, fonts.GetFontOfSize(16));
    EXPECT_GT(font->CalcTextSize(nullptr, "國").cx, font->CalcTextSize(nullptr, "0").cx);
    EXPECT_EQ(font->CalcValueSizeCached(nullptr, "1234"), font->CalcValueSizeCached(nullptr, "9876"));
}
