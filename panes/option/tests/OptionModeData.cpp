/*
 * Checks how the settings of an option chain travel through XML attributes, how values out of
 * range are replaced, and how a product is found from a symbol, a page address or a stored place
 * in the catalog. Load and Save wrap a single Mode element in an attribute set, so a test can
 * write attributes as text and compare what is saved. Lookups of contracts go through the shared
 * DataService, with the fixture's OptionWorld alive around each test.
 */
#include "panes/option/OptionModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/market/Exchanges.h"
#include "panes/option/OptionCatalog.h"
#include "panes/option/tests/OptionWorld.h"

namespace {

class OptionSettings : public testing::Test {
protected:
    // The result is nonzero when the settings accept the attributes and zero when they refuse
    // them, as they do without a product.
    static int Load(COptionModeData& settings, const CString& attributes)
    {
        XmlDocument document;
        document.LoadText("<Mode " + attributes + "/>");
        auto set = CXmlAttrSet::Create(document, FALSE);
        return settings.Load(set.get(), 116);
    }
    static CString Save(COptionModeData& settings)
    {
        XmlDocument document;
        document.LoadText("<Mode/>");
        auto set = CXmlAttrSet::Create(document, TRUE);
        EXPECT_TRUE(settings.Save(set.get(), 116));
        return set->GetXml();
    }

    OptionWorld world;
};

}

TEST_F(OptionSettings, KeepsWhatDiffersFromTheDefaults)
{
    COptionModeData settings;
    auto fresh = Save(settings);
    // The columns are written even when they are the default ones, while the default layout is
    // left out.
    EXPECT_GE(fresh.Find("TitleID=\"49,50,48,78,51,52\""), 0);
    EXPECT_LT(fresh.Find("ShowType"), 0);

    settings.ShowType = COptionModeData::LayoutSpreads;
    settings.ShowArbitrage = true;
    settings.SetType(COptionModeData::ByStrike);
    settings.SetSeparator({ 0, 200, 500, 204 });
    settings.SetActiveItem("2,23000");
    auto saved = Save(settings);
    COptionModeData read;
    // Cuts the attributes out of the element: "<Mode " takes 6 characters and "/>" takes 2. From
    // the 13 characters of <Mode A="1"/>, Mid(6, 5) leaves A="1".
    ASSERT_TRUE(Load(read, saved.Mid(6, saved.GetLength() - 8)));
    EXPECT_EQ(Save(read), saved);
    EXPECT_EQ(read.GetSeparator(), CRect(0, 200, 500, 204));
}

TEST_F(OptionSettings, BringsAnyStoredValueIntoRange)
{
    COptionModeData settings;
    EXPECT_FALSE(Load(settings, "Type=\"2\"")) << "without a product";
    ASSERT_TRUE(Load(settings,
        "SymbolID=\"TXO00.TF\" Type=\"9\" ShowType=\"-3\" CycleSec=\"181\" TitleID=\"0,99999999\" "
        "CallGridColWidth=\"4000000000\""));
    settings.Normalize();
    EXPECT_EQ(settings.GetType(), COptionModeData::ByMonth);
    EXPECT_EQ(settings.ShowType, COptionModeData::LayoutBoth);
    EXPECT_EQ(settings.GetCycleSec(), 3);
    // Neither 0 nor 99999999 survives as a column, and the list falls back to six, as many as
    // fresh settings have.
    EXPECT_EQ(settings.GetTitleIDs().size(), 6u);
    // 4000000000 doesn't fit a signed 32-bit integer; the width is dropped, not cut down.
    EXPECT_TRUE(settings.GetCallGridColWidths().empty());
}

TEST_F(OptionSettings, AcceptsWholeProductKeys)
{
    // XO00.TF is the tail of a real key and the pair holds two real keys, so finding a part of the
    // text is not enough.
    struct {
        const char* symbol;
        bool isProduct;
    } cases[] = { { "TXO00.TF", true }, { "TEO00.TF", true }, { "XO00.TF", false }, { "TXO00.TF,TEO00.TF", false },
        { "TXO00", false }, { "", false } };
    for (auto& c : cases)
        EXPECT_EQ(COptionModeData().SetActiveSymbol(c.symbol, FALSE), c.isProduct) << c.symbol;
}

TEST_F(OptionSettings, FindsTheOptionsOnWhatASymbolIsAbout)
{
    // Looks up a listed contract by the start of its code, as the full names depend on the months
    // being traded. Names with a star are passed over. If nothing matches, the empty result fails
    // the cases that expect a product.
    auto contract = [](const char* code) {
        for (auto number : DataService::Get().Market().Symbols()->OfExchange(market::ExchangeTaiwanFutures)) {
            auto& symbol = DataService::Get().Market().Symbols()->At(number);
            if (symbol.id.starts_with(code) && symbol.id.find('*') == std::string::npos)
                return CString(symbol.id);
        }
        return CString();
    };
    struct {
        CString symbol, product;
    } cases[] = { { "TEO00.TF", "TEO00.TF" }, { contract("TEO01"), "TEO00.TF" }, { "FITE*1.TF", "TEO00.TF" },
        { contract("FITEN"), "TEO00.TF" }, { contract("FITF"), "TFO00.TF" }, { "FICD*1.TF", "" }, { "2330.TW", "" },
        { "", "" } };
    for (auto& c : cases)
        EXPECT_EQ(COptionModeData::FindProductOf(c.symbol), c.product) << c.symbol;
}

TEST_F(OptionSettings, TakesTheProductOfAPageAddress)
{
    struct {
        const char *text, *symbol;
    } cases[] = { { "TEO00.TF|1,x;y", "TEO00.TF" }, { "TEO00.TF;y", "TEO00.TF" }, { "5,nothing", "" },
        { "5,nothing,nowhere", "" }, { "", "" } };
    for (auto& c : cases) {
        COptionModeData settings;
        CString first, symbol;
        settings.GetActiveSymbol(first);
        settings.ApplyParam(c.text, FALSE);
        settings.GetActiveSymbol(symbol);
        // An empty symbol in the table means that the address names no product, and then the
        // settings must keep the one they began with.
        EXPECT_EQ(symbol, *c.symbol ? CString(c.symbol) : first) << c.text;
    }
}

TEST_F(OptionSettings, FindsAPlaceForAProductThatIsGone)
{
    auto first = GetDefaultGroupInfo();
    EXPECT_EQ(first, "TF,指數選擇權,TXO00.TF");
    // The item decides: tfo00.tf under the wrong market is found under TF, whatever its case. An
    // unknown item leads to the first product, but an empty text stays empty.
    struct {
        const char *stored, *found;
    } cases[] = { { "", "" }, { "TF,指數選擇權,TFO00.TF", "TF,指數選擇權,TFO00.TF" },
        { "US,指數選擇權,tfo00.tf", "TF,指數選擇權,TFO00.TF" }, { "TF,指數選擇權,GONE.TF", first },
        { "TF,gone,TFO00.TF", "TF,指數選擇權,TFO00.TF" }, { "one,comma", first }, { ",,", first } };
    for (auto& c : cases)
        EXPECT_EQ(NormalizeGroupInfo(c.stored), c.found) << c.stored;
}
