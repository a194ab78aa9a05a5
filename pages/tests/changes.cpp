/*
 * Exercises JoinPages, which merges three versions of one page: the one stored now, the one a
 * frame started from, and the one the frame holds. With() builds such versions by setting
 * attributes in a delivered page file. The first test runs a table of edits on the home page,
 * including pairs that can't be merged; the second looks at symbols on another page.
 */
#include "pages/PageChanges.h"
#include "pages/PageFiles.h"
#include "pages/pane/tests/PageWorld.h"

namespace {

// One attribute to set or expect: the XPath of its element, its name and its text.
struct Value {
    const char* element;
    const char* name;
    const char* text;
};
using Values = std::vector<Value>;

// Of the home page
constexpr auto Quotes = "/Page/PageData[1]/Cell[1]/Modes/Mode", Chart = "/Page/PageData[1]/Cell[2]/Modes/Mode",
               ChartTab = "/Page/PageData[1]/Cell[2]/Modes/Param", Prices = "/Page/PageData[1]/Cell[4]/Modes/Mode",
               PricesTab = "/Page/PageData[1]/Cell[4]/Modes/Param", Indexes = "/Page/PageData[2]/Cell[2]/Modes[1]/Mode",
               Futures = "/Page/PageData[2]/Cell[2]/Modes[2]/Mode";
constexpr auto Area = "/Page/PageData[1]/Cell[2]/Modes/Mode/Main7"; // of the chart, once it is another than usual
constexpr auto Tools = "ToolDataCommand";

// Takes the system page files from PageWorld and adds the helper that makes edited versions of
// them.
class PageChanges : public testing::Test, protected PageWorld {
protected:
    // Returns the file's text after setting first the attributes in before, then those in changes.
    // Where both name the same attribute, changes wins: in the case of removed drawings the stored
    // version goes from "[2330]a|b[2317]c" to "[2330]a|b".
    static std::string With(const char* file, const Values& before, const Values& changes = {})
    {
        XmlDocument page;
        EXPECT_TRUE(LoadSystemFile(file, page));
        for (auto* values : { &before, &changes }) {
            for (auto& [element, name, text] : *values) {
                // Main7 isn't in the page until something is set on it, so the first such entry
                // creates it under the chart's mode, and a later one finds it there.
                if (element == Area && !page.SelectNode(Area))
                    page.SelectNode(Chart).AddChild("Main7");
                page.SelectNode(element).SetAttribute(name, text);
            }
        }
        return ToFileText(page);
    }
};

}

TEST_F(PageChanges, EachFrameKeepsWhatItAloneHasChangedOnTheHomePage)
{
    // In each case stored and now both start from before. For removed drawings, stored lost c and
    // now lost a, so b alone remains. Where both sides set the same attribute, as with SymbolID,
    // the value from now is expected.
    struct {
        const char* what;
        Values before, stored, now;
        Values joined; // none: the user must choose
    } cases[] = {
        { "drawings on other stocks, after a look at other lists, tabs and charts", {},
            { { ChartTab, Tools, "[2330]a" }, { Chart, "SymbolID", "2330" }, { Quotes, "ListID", "1,A" },
                { Quotes, "SortColumn", "48" }, { Chart, "Freq", "5" }, { Prices, "Subchart", "4" } },
            { { ChartTab, Tools, "[2317]b" }, { Chart, "SymbolID", "2317" }, { Quotes, "ListID", "1,B" },
                { Quotes, "SortColumn", "50" }, { Chart, "Freq", "6" }, { Prices, "Subchart", "5" } },
            { { ChartTab, Tools, "[2330]a[2317]b" }, { Chart, "SymbolID", "2317" }, { Quotes, "ListID", "1,B" },
                { Quotes, "SortColumn", "50" }, { Chart, "Freq", "6" }, { Prices, "Subchart", "5" } } },
        { "removed drawings", { { ChartTab, Tools, "[2330]a|b[2317]c" } }, { { ChartTab, Tools, "[2330]a|b" } },
            { { ChartTab, Tools, "[2330]b[2317]c" } }, { { ChartTab, Tools, "[2330]b" } } },
        { "settings there, a drawing here", {},
            { { Quotes, "ListID", "1,A" }, { Quotes, "Column", "2" }, { Area, "Type", "3" },
                { ChartTab, "Rect", "501,1,999,459" } },
            { { ChartTab, Tools, "[2330]a" } },
            { { Quotes, "ListID", "1,A" }, { Quotes, "Column", "2" }, { Area, "Type", "3" },
                { ChartTab, "Rect", "501,1,999,459" }, { ChartTab, Tools, "[2330]a" } } },
        { "a drawing there, settings here", {}, { { ChartTab, Tools, "[2330]a" } },
            { { Quotes, "Column", "2" }, { Area, "Type", "3" } },
            { { ChartTab, Tools, "[2330]a" }, { Quotes, "Column", "2" }, { Area, "Type", "3" } } },
        { "the areas of one chart", {}, { { Area, "Type", "3" } }, { { Area, "Color", "1" } }, {} },
        { "two dividers", {}, { { ChartTab, "Rect", "501,1,999,459" } }, { { PricesTab, "Rect", "501,461,999,999" } },
            {} },
        { "tabs in another order", {},
            { { Indexes, "ListID", "2,G03010,G13010020" }, { Futures, "ListID", "2,G03010,G13010010" } },
            { { Indexes, "Column", "2" } }, {} },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        // The version without changes is the common starting point that JoinPages compares the
        // other two with.
        auto version = [&](const Values& changes) { return With("Watch.qop", c.before, changes); };
        XmlDocument joined;
        // The result must load as XML exactly when the case lists joined values. For the last
        // three cases a result that doesn't load stands for a conflict.
        EXPECT_EQ(joined.LoadBytes(JoinPages(version(c.stored), version({}), version(c.now))), !c.joined.empty());
        for (auto& [element, name, text] : c.joined)
            EXPECT_EQ(joined.SelectNode(element).GetAttribute(name), text) << name;
    }
}

// The frame has changed nothing here, as its starting version and its current one are the same
// text. Even so, just one of the two stored symbols comes through the merge.
TEST_F(PageChanges, AProductChosenThereStaysAndEachFrameHasItsOwnStock)
{
    constexpr auto Options = "//Mode[@Index='6']", Trend = "//Mode[@Index='1']";
    auto stored = With("Option.qop", { { Options, "SymbolID", "TEO00.TF" }, { Trend, "SymbolID", "2317.TW" } });
    auto own = With("Option.qop", {});
    XmlDocument joined;
    ASSERT_TRUE(joined.LoadBytes(JoinPages(stored, own, own)));
    EXPECT_EQ(joined.SelectNode(Options).GetAttribute("SymbolID"), "TEO00.TF");
    // The stored 2317.TW is dropped in favour of the symbol that the frame itself shows, unlike
    // the one of the options mode above.
    EXPECT_EQ(joined.SelectNode(Trend).GetAttribute("SymbolID"), "FITX*1.TF");
}
