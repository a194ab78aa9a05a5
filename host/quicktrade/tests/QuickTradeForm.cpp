#include "host/quicktrade/QuickTradeForm.h"

#include "libs/orders/tests/Desk.h"
#include "trade/ladder/QTModeData4.h"

namespace {

struct QuickForm : Desk { };

}

// Here one click is enough for an order.
TEST_F(QuickForm, ItsAccountsChangeOnlyByAChoiceInItsWindow)
{
    auto accounts = DealMgr()->GetTradeService()->GetAccountsFor(GX_DEAL_STOCK);
    ASSERT_GE(accounts.size(), 2u);
    CQTModeData4 settings;
    CQuickTradeForm form;
    ASSERT_TRUE(form.Create(window, settings) && form.SetSymbol("2330.TW"));
    form.SetAccount(accounts[1]->id);
    ASSERT_TRUE(form.SetSymbol("FITX*1.TF"));
    DealMgr()->ChooseAccount(*accounts[0], true, &window);
    ASSERT_TRUE(form.SetSymbol("2317.TW"));
    EXPECT_STREQ(form.GetAccount()->id, accounts[1]->id);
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
