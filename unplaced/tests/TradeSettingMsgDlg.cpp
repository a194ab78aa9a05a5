/*
 * Opens the settings summary for one set of order options and checks the text it shows.
 */
#include "unplaced/TradeSettingMsgDlg.h"
#include "libs/orders/tests/Desk.h"

namespace {

struct SettingsNotice : Desk { };

}

TEST_F(SettingsNotice, NamesWhatHappensAfterAnOrder)
{
    // Only the price is to be cleared, so the text expected below keeps side and quantity.
    setting.OrderOptions[WordFutures] = OptionNoConfirm | OptionClearPrice;
    CTradeSettingMsgDlg summary(BuildSettingsSummary(setting, GX_SUPPORT_STOCK | GX_SUPPORT_FUTURES), &window);
    // Registered before DoModal, since the checks run while the dialog is up.
    modal.OnNext([](CWnd& dialog) {
        KeepPicture(dialog, "settings-summary");
        CString right;
        dialog.GetDlgItemText(652, right);
        EXPECT_GE(right.Find("不清除買賣別\n   *下單後不清除張(口)數\n   *下單後清除價格\n   *下單時不顯示"), 0)
            << right;
    });
    summary.DoModal();
}
