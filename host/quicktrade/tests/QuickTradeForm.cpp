#include "host/quicktrade/QuickTradeForm.h"

#include "libs/orders/tests/Desk.h"
#include "trade/ladder/QTModeData4.h"

namespace {

struct QuickForm : Desk { };

}

TEST_F(QuickForm, AQuantityBeyondAllNumbersIsKeptAsTheHighest)
{
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, settings) && form.SetSymbol("2330.TW"));
    form.FocusQuantity();
    user.Type("99999999999");
    form.KeepTerms();
    EXPECT_EQ(settings.lastQuantity, INT_MAX);
}
