/*
 * Exercises strings, formatting, the Big5 and GBK conversions, simplification and the reading of
 * numbers with GoogleTest. Many cases stand in small tables of input and expected output that a
 * loop runs through. Expected texts are UTF-8 literals, and Big5 bytes are written as escapes. The
 * tests share no state, and the one that ends its process does so in a child.
 */
#include "platform/text/mbcs.h"
#include "platform/text/number.h"
#include "platform/text/simplified.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>
#include <unistd.h>

TEST(String, SortsByTextWhateverTheComparison)
{
    std::vector<CString> texts;
    // 7 and 50 have no common factor, so i * 7 % 50 yields each number from 0 to 49 once, out of
    // order. Two digits make the order of the texts that of the numbers.
    for (int i = 0; i < 50; ++i)
        texts.insert(texts.begin(), FormatText("%02d", i * 7 % 50));
    std::ranges::sort(texts);
    EXPECT_EQ(texts.front(), "00");
    EXPECT_EQ(texts.back(), "49");
    EXPECT_TRUE(std::ranges::binary_search(texts, CString("23")));
    EXPECT_TRUE(std::less<> {}(texts[0], texts[1]));
    std::ranges::sort(texts, std::greater());
    EXPECT_EQ(texts.front(), "49");
}

TEST(Format, FitsEveryArgumentToItsSpecifier)
{
    // Nine bytes but six units: "%8s" adds two blanks, and "%.3s" keeps one character because the
    // second would end at unit four.
    CString name("台甲電");
    // Exact halves go to the even neighbour (2.25 gives 2.2, 2.5 gives 2). A value that rounds to
    // zero loses its minus, as -0.04 does, while -0.006 still prints as -0.01.
    struct {
        std::string text;
        const char* expected;
    } cases[] = {
        { FormatText("%s %d張", name, 5), "台甲電 5張" },
        { FormatText("%.4d %0.2d %05d %-4d|%+d", 7, 7, -42, 3, 9), "0007 07 -0042 3   |+9" },
        { FormatText("%I64d %ld %u", 9000000000LL, 5L, 7U), "9000000000 5 7" },
        { FormatText("%8.2f %g %.0f", 3.14159, 0.5, 2.0), "    3.14 0.5 2" },
        { FormatText("%08.2f|%-6.1f|%.0f|%.1f", -3.14159, 2.25, 2.5, 1e70).substr(0, 20), "-0003.14|2.2   |2|10" },
        { FormatText("%.4f %6.1f %+.0f %.2f", -0.00004, -0.04, -0.4, -0.006), "0.0000    0.0 +0 -0.01" },
        { FormatText("%x %02X %X", -1, 10, static_cast<BYTE>(200)), "ffffffff 0A C8" },
        { FormatText("%c%c", 'A', 0x570B), "A國" },
        { FormatText("%8s|%-8s|%.3s", name, name, name), "  台甲電|台甲電  |台" },
        { FormatText("%*d", 4, 7), "   7" },
        // What does not fit is printed as it is.
        { FormatText("%d %s %s %d", "x", 12, 1.5, 2.25), "x 12 1.5 2.25" },
        { FormatText("%d", 3000000000U), "3000000000" },
        { FormatText("%s", static_cast<const char*>(nullptr)), "" },
        // What has no argument, or is no specifier, stays.
        { FormatText("100%的 50%% %s %d", "a"), "100%的 50% a %d" },
        { FormatText("%n %"), "%n %" },
    };
    for (auto& c : cases)
        EXPECT_EQ(c.text, c.expected);
}

TEST(String, FindsCutsAndReplaces)
{
    CString text("  page://quote?id=2330&name=a  ");
    text.Trim();
    EXPECT_EQ(text.Mid(text.Find("id=") + 3, 4), "2330");
    EXPECT_EQ(text.Right(6), "name=a");
    EXPECT_EQ(text.Right(99), text);
    EXPECT_EQ(text.Mid(99), "");
    // After trimming, "quote" starts at 7, so a search from 8 misses it.
    EXPECT_EQ(text.Find("quote", 8), -1);
    EXPECT_EQ(text.Replace("e", "ee"), 3);
    EXPECT_EQ(text.Replace('/', '\\'), 2);
    EXPECT_EQ(text, "pagee:\\\\quotee?id=2330&namee=a");
    EXPECT_EQ(CString("abc").CompareNoCase("ABD"), -1);

    CString filled;
    // The text is 64 bytes long after this call, and snprintf's limit of 64 includes its zero.
    // ReleaseBuffer then cuts it to the four bytes of "12.5".
    std::snprintf(filled.GetBuffer(64), 64, "%s", "12.5");
    filled.ReleaseBuffer();
    EXPECT_EQ(filled, "12.5");
}

TEST(String, TokenizeSkipsEmptyPiecesAndEndsWithMinusOne)
{
    CString text(",2330,,1101;");
    CString pieces;
    int at = 0;
    // at runs 0, 6, 12, -1: the second piece skips the empty place between the commas, and the
    // closing semicolon leaves nothing for a third.
    for (auto piece = text.Tokenize(",;", at); at != -1; piece = text.Tokenize(",;", at))
        pieces += "[" + piece + "]";
    EXPECT_EQ(pieces, "[2330][1101]");
}

TEST(Big5, EveryPairOfBytesComesBackUnchanged)
{
    // Characters that stand twice in the code page: read from both places, written to one.
    const std::set<int> twins { 0xA2CC, 0xA2CE, 0xF9E9, 0xF9EA, 0xF9EB, 0xF9F9, 0xF9FA, 0xF9FB, 0xF9FC, 0xF9FD };
    int known = 0;
    for (int lead = 0x81; lead <= 0xFE; ++lead) {
        // Trail bytes are 0x40 to 0x7E and 0xA1 to 0xFE, 63 + 94 = 157 for each lead byte; the
        // jump leaves out the gap between them.
        for (int trail = 0x40; trail <= 0xFE; trail = trail == 0x7E ? 0xA1 : trail + 1) {
            // The closing zero lets the array pass as a C string.
            const char bytes[] = { static_cast<char>(lead), static_cast<char>(trail), 0 };
            auto text = FromBig5(bytes);
            // A pair that stands for no character comes back as the replacement character and is
            // not counted.
            if (text == "\uFFFD")
                continue;
            ++known;
            EXPECT_TRUE(ToBig5Exact(text) == bytes || twins.contains(lead << 8 | trail)) << std::hex << lead << trail;
        }
    }
    // 126 lead bytes times 157 trail bytes are 19782 pairs; without the 62 unused ones 19720 must
    // be known.
    EXPECT_EQ(known, 126 * 157 - 62); // row A3 ends early, but for the euro sign
}

TEST(Big5, IsReadUntilTheLastObjectIsGone)
{
    struct Cache {
        // Runs while std::exit destroys static objects, in reverse order of their making, so what
        // the first FromBig5 call made after the cache would already be gone. _exit reports the
        // outcome as the status of the process.
        ~Cache() { _exit(FromBig5("\xA4\xA4") == "中" ? 0 : 1); }
    };
    // The statement runs in a child process, so its exit doesn't end the other tests.
    EXPECT_EXIT(
        {
            static Cache cache; // made before the first text was read
            std::exit(FromBig5("\xA4\xA4").IsEmpty());
        },
        testing::ExitedWithCode(0), "");
}

TEST(Big5, KnowsTheCharactersOfTheTradingDay)
{
    struct {
        const char* utf8;
        const char* big5;
    } cases[] = {
        { "台甲電", "\xA5\x78\xA5\xD2\xB9\x71" },
        { "碁銹裏墻恒粧嫺", "\xF9\xD6\xF9\xD7\xF9\xD8\xF9\xD9\xF9\xDA\xF9\xDB\xF9\xDC" }, // missing in plain Big5
        { "許功蓋", "\xB3\x5C\xA5\x5C\xBB\x5C" }, // with backslashes inside
        { "€の①", "\xA3\xE1\xC7\x55\xC6\xA1" },
        { "漲📈", "\xBA\xA6&#128200;" },
        { "a\xFFz", "a&#65533;z" },
    };
    // A reference holds the code point in decimal: U+1F4C8 is 128200. The broken byte 0xFF is
    // first read as U+FFFD, hence 65533.
    for (auto& c : cases)
        EXPECT_EQ(ToBig5(c.utf8), c.big5);
    // The exact form gives no text at all where ToBig5 would write a reference.
    EXPECT_EQ(ToBig5Exact("漲📈"), std::nullopt);
    // A broken pair loses itself, not its neighbour.
    EXPECT_EQ(FromBig5("\xA5\x78\xBF<b>\xA5"), "台\uFFFD<b>\uFFFD");
    EXPECT_EQ(FromGbk(ToGbk("国债 1.5%")), "国债 1.5%");
    EXPECT_EQ(ToGbk("📈"), "&#128200;");
}

TEST(Big5, CountsCutsAndSortsByUnits)
{
    // One unit for A and two for each of the other three. The emoji counts as two although ToBig5
    // writes nine bytes for it.
    EXPECT_EQ(MbLen("A台甲📈"), 7);
    // A and 台 take three units; 甲 would end at the fifth, so the fourth stays unused.
    EXPECT_EQ(MbLeft("A台甲電", 4), "A台");
    EXPECT_EQ(MbLeft("台", 1), "");
    // By strokes, as Big5 is laid out; by code point 中 (4E2D) would precede 大 (5927) and 一 (4E00) all.
    EXPECT_LT(MbCompareNoCase("大", "中"), 0);
    EXPECT_EQ(MbCompareNoCase("Case大小", "cASE大小"), 0);
    // Lead bytes in Big5 lie above ASCII, so Latin names come first.
    EXPECT_LT(MbCompareNoCase("Z", "台"), 0);
    EXPECT_GT(MbCompareNoCase("台甲電", "台甲"), 0);

    // Seven bytes are free beside the zero. Two characters take six in UTF-8, and the third would
    // need nine.
    char field[8];
    CopyFixed(field, "台甲電");
    EXPECT_STREQ(field, "台甲");
}

TEST(Simplified, KeepsWhatBothScriptsShare)
{
    EXPECT_EQ(ToSimplified("臺灣證券 2330 台甲電 📈 (漲停)"), "台湾证券 2330 台甲电 📈 (涨停)");
}

TEST(PlainNumber, ReadsWhatPeopleTypeAndPaste)
{
    struct {
        const char *typed, *plain;
    } cases[] = {
        { "1,000", "1000" },
        { "1000 ", "1000" },
        { "１８３．５", "183.5" },
        { "－１，２３４，５６７。２５　", "-1234567.25" },
        { "+0.5", "0.5" },
        { "．", "." },
        // Of these one can't be sure.
        { "2,5", "2,5" },
        { "2330,2317", "2330,2317" },
        { "12張", "12張" },
    };
    // The doubtful ones must come back exactly as typed. "2330,2317" is refused since its comma
    // stands five places before the end, not four.
    for (auto& c : cases)
        EXPECT_EQ(ToPlainNumber(c.typed), c.plain);
    const std::pair<const char*, const char*> codes[] = { { "２３３０　", "2330" }, { "\u00A00050.tw", "0050.tw" },
        { "ＦＩＴＸ＊１，2317", "FITX*1,2317" }, { "２３３０　台甲電", "2330 台甲電" }, { "深發展Ａ", "深發展Ａ" } };
    for (auto [typed, plain] : codes)
        EXPECT_EQ(ToPlainCodes(typed), plain);
    EXPECT_TRUE(IsPlainNumber("-183.5"));
    // At least one digit is required, at most one point, and a minus only in front.
    for (auto* text : { "", "-", ".", "1.2.3", "1-2", "台甲電" })
        EXPECT_FALSE(IsPlainNumber(text)) << text;
}

TEST(ReadNumber, ReadsTheWholeTextOrNothing)
{
    // " -0580.50 " fails the direct reading because of its blank and succeeds once trimmed.
    // "1.234,567" has a comma behind the point, and "1e999" is too large for a double.
    struct {
        const char* text;
        std::optional<double> number;
    } cases[] = {
        { "15,345.00", 15345 },
        { "1,234,567", 1234567 },
        { " -0580.50 ", -580.5 },
        { "+3", 3 },
        { "", {} },
        { "12張", {} },
        { "1,23", {} },
        { ",345", {} },
        { "1.234,567", {} },
        { "+-3", {} },
        { "nan", {} },
        { "inf", {} },
        { "1e999", {} },
    };
    for (auto& c : cases)
        EXPECT_EQ(ReadNumber(c.text), c.number) << c.text;
}
