#include "trade/views/multi/OrderEdits.h"

#include "libs/orders/tests/Desk.h"
#include "libs/symbols/SymbolListMgr.h"

TEST_F(Desk, APreparedOrderTellsWhenItCannotTakeTheChosenProduct)
{
    CQOSymbolListMgr lists;
    StockMgr()->Init("test", &lists);
    auto search = [&](const char* code) {
        modal.OnNext([&, code](CWnd& dialog) {
            user.Type(code);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
    };
    search("2317");
    EXPECT_TRUE(ChooseProduct(window, Make("2330.TW")));
    search("0700.HK");
    modal.AnswerNext(IDOK);
    EXPECT_FALSE(ChooseProduct(window, Make("2330.TW")));
}
