/*
 * Checks what a DataNotify says about its payload and which handler of a DataReceiver it reaches.
 * The payloads are local structs passed by address, and the kind beside them decides how they are
 * read, so each pair has to fit together.
 */
#include "libs/quotes/DataNotify.h"

#include "libs/market/DataSets.h"
#include "platform/afx.h"

#include <gtest/gtest.h>

TEST(DataNotify, TellsWhichSetsHaveToBeReadAgain)
{
    const RwTick trade { "2330.TW", 2, { market::SetTrades, market::SetMinutes } };
    // `everything` names no sets, and its case below expects that to count as a change of any set.
    const RwTick oddLot { "2330.TW", 1, { market::SetOddLotTrades } }, everything { "2330.TW" };
    const RwTickListChange minutes { "2330.TW", market::SetMinutes }, depth { "2330.TW", market::SetDepth };
    const RwSunrise sunrise { "2330.TW" };
    // Carries the same number as a set, yet its case expects false: under RWS_DatabaseChange the
    // number is an item.
    const RwItemChange item { "2330.TW", market::SetMinutes };
    const std::pair<DataNotify, bool> cases[] = {
        { { RWS_SymbolTick, &trade }, true },
        { { RWS_SymbolTick, &oddLot }, false },
        { { RWS_SymbolChange, &everything }, true },
        { { RWS_SymbolTickListChange, &minutes }, true },
        { { RWS_SymbolTickListChange, &depth }, false },
        { { RWS_Sunrise, &sunrise }, true },
        { { RWS_DatabaseChange, &item }, false },
    };
    // Rows count from 0, so a failure at "row 4" is the case of `depth`.
    for (int row = 0; auto& [notify, changes] : cases) {
        EXPECT_EQ(notify.ChangesAnySet({ market::SetMakers, market::SetMinutes }), changes) << "row " << row++;
        EXPECT_STREQ(notify.GetSymbolID(), "2330.TW");
    }
}

TEST(DataReceiver, GetsOnlyWhatAKindCarries)
{
    // Overrides just some handlers; the others keep what DataReceiver does by default.
    struct Receiver final : DataReceiver {
        void OnTick(const RwTick& tick) override { heard += FormatText("tick %s;", tick.id); }
        void OnQuoteChanged(const RwTick& change) override { heard += "quote;"; }
        void OnInfoTableChanged(int table) override { heard += FormatText("table %d;", table); }
        void OnDirectoryChanged() override { heard += "directory;"; }
        std::string heard;
    } receiver;
    const RwTick tick { "2330.TW" };
    const std::int16_t number = 14;
    const DataNotify notifications[] = { { RWS_SymbolTick, &tick }, { RWS_SymbolTick, nullptr },
        { RWS_SymbolChange, &tick }, { RWS_ExchChange, &number }, { RWS_InfoDataChange, &number },
        { RWS_DirectoryChange, nullptr }, { 99, &number } };
    for (auto& notify : notifications)
        receiver.Dispatch(notify);
    // Four of the seven are heard: the tick without a payload, the exchange change and the unknown
    // kind 99 leave no trace.
    EXPECT_EQ(receiver.heard, "tick 2330.TW;quote;table 14;directory;");
    EXPECT_EQ(DataNotify(RWS_ExchChange, &number).GetSymbolID(), nullptr);
}
