/*
 * Tests quote cells and what is built on them: single fields, rows updated as the market moves,
 * CSV files, column widths and the order of symbols. The QuoteRows fixture holds a demonstration
 * market, a pool of keys and a row buffer. Cell formats a field afresh, while Build fills the
 * buffer that the update tests then compare or change. Expected figures depend on the market's
 * clock, so a call of Advance alters what the lines after it read.
 */
#include "services/tests/World.h"

#include "libs/market/Calendar.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKeyPool.h"
#include "libs/symbols/Title.h"
#include "services/StockList.h"
#include "services/TitleList.h"
#include "ui/grid/FieldRoles.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteFormatter.h"
#include "ui/quote/QuoteSheet.h"
#include "ui/quote/QuoteSortState.h"
#include "ui/SymbolSearch.h"

namespace {

constexpr const char *Stock = "2330.TW", *Call = "030000.TW", *Put = "030002P.TW", *Bull = "030004.TW";

// The demonstration market at ten in the morning.
class QuoteRows : public testing::Test {
protected:
    QuoteRows() { EXPECT_TRUE(world.Start()); }

    CStockKey* Key(const CString& id)
    {
        pool.AddPoolStockKey(id);
        return pool.GetPoolStockKey(id);
    }
    CQuoteDataItem Cell(const char* id, int field)
    {
        // Symbols without an underlying leave this id empty; the formatter accepts a null related
        // key.
        CString underlying;
        GetUnderlyingId(Key(id), underlying);
        CQuoteDataItem cell;
        FormatQuoteField(Key(id), Key(underlying), field, cell);
        return cell;
    }
    void Build(const std::vector<CString>& ids, const std::vector<int>& fields)
    {
        CUIntArray rowKeys;
        for (auto& id : ids) {
            // The key has to be in the pool before SetSymbols looks there. Row keys are simply 0,
            // 1, 2 and so on, equal to the position in the list.
            Key(id);
            rowKeys.Add(rowKeys.GetSize());
        }
        buffer.SetSymbols(&pool, ids, fields.data(), static_cast<int>(fields.size()), rowKeys);
    }
    void Advance(int seconds)
    {
        TestMarket().Advance(seconds * 1000LL);
        alignas(8) char payload[RwMaxPayload];
        // Takes all waiting notifications and drops them, as the tests update their rows
        // themselves.
        for (int kind = 0; RwGetNotify(&kind, payload, sizeof payload) > 0;) { }
    }
    CQuoteDataItem& At(int field) { return *buffer.FindCell(0, field); }

    // Declared first, so the market exists before the pool and the buffer and outlives them.
    World world;
    CStockkeyPoolMgr pool;
    CQuoteDataBuf buffer;
};

}

TEST_F(QuoteRows, FieldsReadAsTradersKnowThem)
{
    // Text and number are checked separately because they often differ: a fall shown as "2.00" has
    // -200, and a calculated "-11.38" has its length, 6.
    struct {
        const char* id;
        int field;
        const char* text;
        int value;
    } cases[] = {
        { Stock, 2, "晶圓代工", INT_MIN },
        { Stock, 48, "966", 96600 },
        { Stock, 52, "7021", 7021 }, // lots
        { Stock, 78, "2.00", -200 },
        { Stock, 79, "-0.21", -21 },
        { Stock, 161, "-0.21%", -21 },
        { Stock, 158, "67.4億", INT_MIN },
        { Stock, 137, "--", INT_MIN },
        { Stock, 4711, "--", INT_MIN },
        { "1819.TW", 52, "--", INT_MIN },
        { "1819.TW", 80, "", INT_MIN }, // without a trade
        { "TSE.TW", 52, "434.69億", Key("TSE.TW")->GetField(52) },
        { "0700.HK", 51, "800", 4 }, // money; shares
        { "6700.TE", 101, "1.900", 1900 },
        { "6700.TE", 102, "1.500", 1 }, // fractions of a lot
        { "FITX*1.TF", 66, "23.27", 5 },
        { "FITX*1.TF", 254, "23", 23 },
        { "FITX10-11.TF", 79, "-4.35", -435 },
        { Call, 207, "認購", INT_MIN },
        { Call, 208, "晶圓代工", INT_MIN },
        { Call, 137, "0.0080", 80 },
        { Call, 142, "33.71", 3371 },
        { Call, 268, "966", 96600 },
        { Call, 269, "2.00", -200 },
        { Call, 270, "-0.21", -21 },
        { Call, 213, "-11.38", 6 },
        { Put, 213, "12.97", 5 },
        { Bull, 213, "24.81", 5 },
        { "TXO22300J4.TF", 213, "-0.77", 5 },
        { "NOSUCH.TW", 48, "--", -1 },
    };
    for (auto& c : cases) {
        auto cell = Cell(c.id, c.field);
        EXPECT_EQ(cell.text, c.text) << c.id << " " << c.field;
        EXPECT_EQ(cell.value, c.value) << c.id << " " << c.field;
    }
}

TEST_F(QuoteRows, FilesGetWholeFigures)
{
    // The expected figures are scaled from the raw numbers. Those of the index count in ten
    // thousands: 434.69億 is about 4,346,900 times 10,000. The Hong Kong volume is in lots and gets
    // multiplied by the volume unit.
    struct {
        const char* id;
        int field;
        double value;
    } cases[] = {
        { Stock, 158, Key(Stock)->GetStockValue() },
        { Stock, 52, 7021 },
        { "TSE.TW", 52, Key("TSE.TW")->GetField(52) * 1e4 },
        { "TSE.TW", 158, Key("TSE.TW")->GetStockValue() * 1e4 },
        { "0700.HK", 52, 1.0 * Key("0700.HK")->GetField(52) * Key("0700.HK")->GetField(market::FieldVolumeUnit) },
    };
    for (auto& c : cases) {
        QuoteFormatter formatter(Key(c.id), nullptr);
        formatter.WritePlain();
        EXPECT_EQ(formatter.Format(c.field).text, FormatText("%.0f", c.value)) << c.id << " " << c.field;
    }
}

TEST_F(QuoteRows, ASheetHasWhatAWarrantTakesFromItsUnderlying)
{
    CString change;
    // Read from the quote directly, since Cell would give the change without its sign and a file
    // must have it.
    Key(Stock)->GetFieldString(market::FieldChange, change);
    auto moneyness = Cell(Call, market::FieldMoneyness).text;
    // Otherwise two missing values would match below and the test would prove nothing.
    EXPECT_NE(moneyness, "--");
    auto sheet
        = MakeQuoteSheet(Call, CString(FormatText("%d,%d", market::FieldUnderlyingChange, market::FieldMoneyness)));
    // The leading line break makes sure that the two cells are the entire last line.
    EXPECT_TRUE(sheet.ends_with(FormatText("\n%s,%s\r\n", change, moneyness))) << sheet;
}

TEST_F(QuoteRows, EveryFieldOnOfferHasAValueForSomeSymbol)
{
    CQOTitleMgr titles;
    CUIntArray groups, fields;
    CStringArray names;
    titles.GetFieldGroupNames(groups, names);
    for (int group : groups) {
        titles.GetFieldGroupContent(group, fields);
        for (int field : fields) {
            // These two stay empty without a login, so they are exempt.
            auto needsLogin = field == 81 || field == 130;
            if (field == FieldKBar) // a picture
                continue;
            // One symbol of each sort is enough: a field passes if any of them has a text other
            // than dashes.
            auto ids = { Stock, Call, "FITX*1.TF", "TXO22300J4.TF", "AAPL.US", "TSE23.TW" };
            auto hasText = [&](auto id) { return !Cell(id, field).text.Trim("-").IsEmpty(); };
            EXPECT_TRUE(needsLogin || std::ranges::any_of(ids, hasText)) << field;
        }
    }
}

TEST_F(QuoteRows, UpdatedRowsEqualFreshOnesThroughTheClose)
{
    std::vector<CString> ids { Stock, Call, "TSE.TW", "6700.TE", "0700.HK", "FITX*1.TF" };
    std::vector fields { 1, 2, 6, 8, 47, 48, 49, 51, 52, 78, 79, 80, 101, 142, 158, 161, 225, 228, 272, 861 };
    Build(ids, fields);
    auto sawTrial = false;
    // The steps add up: 10:00:05, 10:01:05, 13:26:05, 13:26:35 and 13:36:35, which leads through
    // the closing trial and past the close.
    for (auto seconds : { 5, 60, 3 * 3600 + 25 * 60, 30, 600 }) {
        Advance(seconds);
        for (int row = 0; row < std::ssize(ids); ++row) {
            auto* key = Key(ids[row]);
            buffer.UpdateRowForTick(key, key->next.get(), nullptr, row, nullptr, false, false);
            for (auto field : fields) {
                // A cell made from nothing is the measure, so a text wrongly carried over from the
                // earlier cell would show up here.
                CQuoteDataItem fresh;
                FormatQuoteField(key, key->next.get(), field, fresh);
                EXPECT_TRUE(buffer.FindCell(row, field)->IsSameCell(fresh)) << ids[row] << " " << field;
            }
        }
        // Row 0 is the stock. In state '6' its price must come from field 468, the trial price.
        sawTrial |= At(48).statusCode == '6' && At(48).value == Key(Stock)->GetField(468);
    }
    // The trial may be seen only if the parameter allows it, so the test holds for either setting.
    EXPECT_EQ(sawTrial, world.parameters.ShowSimQuote != 0);
}

TEST_F(QuoteRows, OnlyWhatChangedIsMarked)
{
    Build({ Stock }, { 2, 6, 47, 48, 52 });
    auto* key = Key(Stock);
    CQuoteSortState texts;
    // Nothing has moved since Build, so the update reports no change and leaves no stamp.
    EXPECT_FALSE(buffer.UpdateRow(key, nullptr, nullptr, 0, &texts, 0));
    EXPECT_EQ(At(48).changeStamp, 0);

    // Trades come at times of the market's choosing, hence steps of ten seconds until the price
    // differs.
    for (auto price = At(48).value; key->GetField(48) == price;)
        Advance(10);
    std::vector<int> changed;
    buffer.UpdateRowForTick(key, nullptr, nullptr, 0, &texts, true, false, &changed);
    // The name, field 2, is the one column that must not be reported.
    EXPECT_EQ(changed, (std::vector { 6, 47, 48, 52 }));
    EXPECT_TRUE(At(48).highlight && At(52).highlight && At(52).changeStamp > 0);
    // Changed isn't the same as marked: fields 6 and 47 are reported but get no highlight.
    EXPECT_FALSE(At(6).highlight || At(47).highlight);
    EXPECT_TRUE(texts.IsChanged());

    // A trade at the same price.
    buffer.SetRowChanged(0, 0);
    // The row itself is unchanged here, and the last argument names a field to mark all the same.
    // Naming 52 has no effect, while naming 48 marks the price.
    EXPECT_FALSE(buffer.UpdateRow(key, nullptr, nullptr, 0, &texts, 1, 52));
    EXPECT_TRUE(buffer.UpdateRow(key, nullptr, nullptr, 0, &texts, 1, 48));
    EXPECT_EQ(buffer.GetCellAttr(0, 48), 1);
    EXPECT_EQ(buffer.GetCellAttr(0, 52), 0);
    // No text grew in these updates, so the flag from the earlier one is down again.
    EXPECT_FALSE(texts.IsChanged());
}

TEST_F(QuoteRows, ASuspensionShowsInNameAndPrice)
{
    Build({ "2509.TW" }, { 2, 13, 48 });
    // That makes it 10:31. The change of state must reach the name and the price, but not field
    // 13.
    Advance(31 * 60);
    std::vector<int> changed;
    buffer.UpdateRowForTick(Key("2509.TW"), nullptr, nullptr, 0, nullptr, false, false, &changed);
    EXPECT_EQ(changed, (std::vector { 2, 48 }));
}

TEST_F(QuoteRows, BlankedCellsComeBack)
{
    Build({ "0700.HK" }, { 2, 48, 51 });
    auto* key = Key("0700.HK");
    // Blanks what belongs to the trading day; the name has to survive.
    buffer.ResetVolatileItems();
    EXPECT_EQ(At(48).text, "--");
    EXPECT_NE(At(2).text, "--");

    // Takes away the real-time right for one update only. The price stays visible, while field 51
    // loses its text but keeps its number, 4.
    SetExchAuthTable({ .realTime { { 7, false } } });
    buffer.UpdateRow(key, nullptr, nullptr, 0, nullptr, 0);
    SetExchAuthTable({});
    EXPECT_EQ(At(48).text, "411.6");
    EXPECT_EQ(At(51).text, "--");
    EXPECT_EQ(At(51).value, 4);
    EXPECT_FALSE(At(51).highlight);

    // The number is 4 as before, so this fails if the hidden cell's "--" is reused on the strength
    // of an equal number.
    buffer.UpdateRow(key, nullptr, nullptr, 0, nullptr, 0);
    EXPECT_EQ(At(51).text, "800");
}

TEST_F(QuoteRows, AbsentRowsAndFieldsHaveTheirMarks)
{
    // Field 48 is there twice on purpose, and NOSUCH.TW is a row without a quote.
    Build({ Stock, "TSE.TW", "NOSUCH.TW" }, { 48, 51, 48, 161 });
    CString text = "kept";
    // An absent row leaves the caller's text alone, whereas an absent field in a present row
    // empties it and returns 0.
    EXPECT_EQ(buffer.GetCellText(9, 48, text), INT_MIN);
    EXPECT_EQ(buffer.GetCellNumber(9, 48, 1, text), CQuoteDataBuf::NoRow);
    EXPECT_EQ(text, "kept");
    EXPECT_EQ(buffer.GetCellText(0, 52, text), 0);
    EXPECT_EQ(text, "");
    // The factor applies to volumes: 7 lots become 7000, but the price remains 96600.
    EXPECT_EQ(buffer.GetCellNumber(0, 51, 1000, text), 7000);
    EXPECT_EQ(buffer.GetCellNumber(0, 48, 1000, text), 96600);
    // The repeated column keeps its place as an item with field id 0, so the columns after it
    // don't shift.
    EXPECT_EQ(buffer.FindRow(0)->GetItem(2)->GetFieldId(), 0);

    buffer.RecalcRange161();
    // The stock's ratio of -21 is the lower end, and 124 comes from the index.
    EXPECT_EQ(std::pair(buffer.range161Min, buffer.range161Max), std::pair(-21, 124));
    // The result tells whether the range had to grow: the stock lies within it already, 1218.TW
    // doesn't.
    EXPECT_FALSE(buffer.TrackField79(Key(Stock)));
    EXPECT_TRUE(buffer.TrackField79(Key("1218.TW")));

    buffer.RemoveAll();
    EXPECT_EQ(buffer.FindRow(0), nullptr);
    EXPECT_THROW(buffer.GetRowKeyAt(0), CInvalidArgException);
}

TEST_F(QuoteRows, BarsBeforeTheOpeningAreScaledByWhatTheyShow)
{
    auto& demo = TestMarket();
    // Goes to 08:55 on the next trading day, and Advance then makes it 08:56, still before the
    // opening.
    demo.Seek(market::TradingDate(market::TradingDayNumber(market::DateOf(demo.Now())) + 1), 85500);
    Advance(60);
    std::vector<CString> ids { Stock, "2317.TW", "2454.TW", "1218.TW" };
    Build(ids, { 48, 161 });
    // Starts from an empty range, so that only TrackField79 can widen it to what the cells show.
    buffer.range161Min = buffer.range161Max = 0;
    bool hasChanges = false;
    for (int row = 0; row < std::ssize(ids); ++row) {
        buffer.TrackField79(Key(ids[row]));
        int shown = buffer.FindCell(row, 161)->value;
        hasChanges |= shown != 0 && shown != INT_MIN;
        EXPECT_TRUE(shown == INT_MIN || (shown >= buffer.range161Min && shown <= buffer.range161Max)) << ids[row];
    }
    // Guards against an idle market: if no row had a change, the checks in the loop would pass by
    // themselves.
    EXPECT_TRUE(hasChanges);
}

TEST_F(QuoteRows, RowsOfAListGetTheInputsOfTheirUnderlying)
{
    CListID id(ListExplicit, CString(Stock) + "," + Call);
    auto list = world.hub->CreateStockList(&id);
    ASSERT_TRUE(list);
    CTitleList columns(world.hub.get(), world.hub->GetTitleMgr());
    columns.LoadByID("SYS06");
    Key(Stock), Key(Call);
    CUIntArray rowKeys;
    rowKeys.Add(1), rowKeys.Add(0);
    // The volatility is filed under the stock, yet has to arrive in the warrant's row, where 0.5
    // reads "50.00".
    CQuoteCell::Inputs volatilities { { Stock, 0.5 } };
    std::map<int, CString> texts;
    buffer.BuildRows(&pool, &pool, list.get(), &columns, rowKeys, &texts,
        { .visibleRows { { 0, 0 } }, .firstInputs = &volatilities, .useInputs = true });
    EXPECT_EQ(buffer.FindCell(1, 141)->text, "50.00");
    // The same text as in the table of single fields, so this column doesn't depend on the
    // volatility given.
    EXPECT_EQ(buffer.FindCell(1, 213)->text, "-11.38");
    EXPECT_EQ(texts[1], Stock);
}

TEST_F(QuoteRows, OptionRowsAreAddedOnce)
{
    auto add = [&](const char* symbol, UINT rowKey) {
        CStringArray ids;
        CUIntArray fields, rowKeys;
        ids.Add(symbol), fields.Add(1), rowKeys.Add(rowKey);
        Key(symbol);
        buffer.BuildRowsFromIds(&pool, &pool, ids, fields, rowKeys, nullptr, false);
    };
    // The warrant comes a second time under another row key, which must add nothing: two rows
    // remain.
    add(Call, 5), add(Put, 7), add(Call, 9);
    EXPECT_EQ(buffer.GetRowCount(), 2);
    EXPECT_EQ(buffer.FindCell(7, 1)->text, Put);
    buffer.RemoveAll();
    // The same two in the opposite order; each must still be found by its own row key.
    add(Put, 7), add(Call, 5);
    EXPECT_EQ(buffer.FindCell(5, 1)->text, Call);
    EXPECT_EQ(buffer.FindCell(7, 1)->text, Put);
}

TEST(CQuoteSortState, CountsAChineseCharacterAsTwo)
{
    CQuoteSortState state;
    CString longest;
    // "1.5億" has a length of 3 + 2 = 5, so "123456" with 6 replaces it. "654321" is no longer than
    // that and changes nothing.
    for (auto* text : { "1.5億", "123456", "654321" })
        state.OfferText(52, text);
    EXPECT_TRUE(state.Lookup(52, longest));
    EXPECT_EQ(longest, "123456");
}

TEST(SortSymbolIDs, GoesByTheCodeAlone)
{
    CStringArray ids, sorted;
    // An empty list is answered with false.
    EXPECT_FALSE(SortSymbolIDs(ids, sorted));
    for (auto* id : { "ABD.HK", "FITX*1.TF", "abc.HK", "FITX.TF", "2317" })
        ids.Add(id);
    EXPECT_TRUE(SortSymbolIDs(ids, sorted));
    // Case is ignored, or "ABD" would come before "abc". The part after the dot is left out as
    // well: since '*' sorts before '.', comparing whole ids would put FITX*1.TF ahead of FITX.TF.
    EXPECT_EQ(std::vector(sorted.begin(), sorted.end()),
        (std::vector<CString> { "2317", "abc.HK", "ABD.HK", "FITX.TF", "FITX*1.TF" }));
}
