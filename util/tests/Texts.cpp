#include "util/FieldParamRecord.h"
#include "util/NumberTexts.h"
#include "util/TextLists.h"
#include "util/Values.h"

#include <gtest/gtest.h>

TEST(NumberTexts, ShortenByTheUnitsThatUsersRead)
{
    struct {
        double value;
        const char* withUnit;
        const char* abbreviated;
    } cases[] = {
        { 9999, "9999", "9999" },
        { 12345, "1.23萬", "12.3K" },
        { 234567, "23.5萬", "235K" },
        { 3456789, "346萬", "3.46M" },
        { 123456789, "1.23億", "123M" },
        { 12345678901.0, "123億", "12.3B" },
    };
    for (auto& c : cases) {
        CString text;
        FormatNumberWithUnit(c.value, text);
        EXPECT_EQ(text, c.withUnit) << c.value;
        FormatAbbrevNumber(c.value, text);
        EXPECT_EQ(text, c.abbreviated) << c.value;
    }
    EXPECT_EQ(ParseAbbrevNumber("1.5K"), 1500);
    EXPECT_EQ(ParseAbbrevNumber("2M"), 2e6);
}

TEST(FormatVolumeTextEx, GivesBackTheNumberThatItShows)
{
    struct {
        int type, subType;
        double value;
        int unit;
        const char* text;
        double shown;
    } cases[] = {
        { 1, 0, 1234, 1, "1234", 1234 },
        { 2, 0, 5000, 1, "5000萬", 5000 },
        { 2, 0, 1234567, 1, "123.46億", 1234600 },
        { 15, 1, 1234567, 1, "123.46億", 1234600 },
        { 16, 0, 1234567, 1, "123.46萬", 1234600 },
        { 1, 0, 12, 1000, "12000", 12 },
        { 1, 0, NoNumber, 1, "--", NoNumber },
    };
    for (auto& c : cases) {
        CString text;
        double shown = 0;
        EXPECT_DOUBLE_EQ(FormatVolumeTextEx("", c.type, c.subType, text, c.value, 52, 0, c.unit, &shown), c.shown)
            << c.type << " " << c.value;
        EXPECT_EQ(text, c.text);
        EXPECT_EQ(shown, c.shown);
    }
}

TEST(TextLists, SplitsAndEscapes)
{
    CStringArray pieces;
    SplitToArray("a,,b,", &pieces, ',', FALSE);
    EXPECT_EQ(pieces.GetSize(), 3);
    SplitToArray("a,,b,", &pieces, ',', TRUE);
    EXPECT_EQ(pieces.GetSize(), 2);
    EXPECT_EQ(EscapeAmpersands("S&P"), "S&&P");
    EXPECT_TRUE(IsValidUrl("https://host/path?a=1"));
    EXPECT_FALSE(IsValidUrl("ftp://host/"));
    EXPECT_FALSE(IsValidUrl("javascript:alert(1)"));
}

TEST(ConvertTradeSections, CountsOnPastMidnight)
{
    std::vector<TradeSection> night { { 54000, 86400 }, { 0, 18000 }, { 31500, 49500 } }, day, back;
    ConvertTradeSections(nullptr, night, day, false);
    EXPECT_EQ(day[1].start, 86400);
    EXPECT_EQ(day[1].end, 104400);
    EXPECT_EQ(day[2].start, 117900);
    ConvertTradeSections(nullptr, day, back, true);
    EXPECT_EQ(back[2].start, 31500);
}

TEST(FieldParamRecords, SurviveTheirTextWithoutEmptyOnes)
{
    std::vector<CFieldParamRecord> records { { 1, 0, 1, { 500 } }, { 7, 1, 0, {} }, { 8, 1, 0, { 5, -2 } } }, read;
    auto text = attr_text::Write(records);
    EXPECT_EQ(text, "1,0,1,500;8,1,0,5,-2");
    ASSERT_TRUE(attr_text::Read(text, read));
    records.erase(records.begin() + 1);
    EXPECT_EQ(read, records);
    EXPECT_FALSE(attr_text::Read("1,x", read));
    EXPECT_EQ(read, records);
    EXPECT_TRUE(attr_text::Read("", read));
    EXPECT_TRUE(read.empty());
}

TEST(ChartTexts, LabelsOfOneAxisShareTheirScale)
{
    struct {
        double value, step, maximum;
        const char* text;
    } cases[] = { { 0, 1e6, 8e6, "0" }, { 500000, 500000, 8e6, "500K" }, { 1e6, 1e6, 8e6, "1M" },
        { 900, 100, 8e6, "900" }, { 0.25, 0.25, 1, "0.25" }, { 0.5, 0.25, 1, "0.50" } };
    for (auto& c : cases) {
        CString text;
        FormatDividedValue(c.value, 1, c.step, c.maximum, 0, text);
        EXPECT_EQ(text, c.text) << c.value;
    }
}
