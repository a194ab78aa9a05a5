#pragma once

#include "trade/settings/TradeSheet.h"

// How quotes feed the order forms, and how these behave.
class CTradeSettingDlg : public CTradeSheet {
public:
    DECLARE_DYNAMIC(CTradeSettingDlg)

    enum Pages {
        Sides = 0x1,
        OrderBar = 0x2,
        Target = 0x4,
        Personal = 0x8,
        Defaults = 0x10,
        Sync = 0x20,
        HoldingQuotes = 0x40,
        OddLotTarget = 0x80,
        Certificate = 0x100,
        ForPlugIns = Sides | Target | Personal | Defaults | Sync,
        ForMainFrame = ForPlugIns | OddLotTarget,
    };

    // Pages 0: the first seven.
    CTradeSettingDlg(CWnd* parent, int pages, UINT firstPage, CTradePriceSetting& setting);

private:
    void Reset() override { GetSetting().RestoreDefaults(); }
};

enum : UINT { TradeSettingsCommand = 6423, TradeSafetyCommand = 6424 }; // of the main frame

// Modal, on the user's settings, which it saves. That no confirmation is wanted is set for that client alone. False:
// nothing has changed.
bool OpenTradeSettings(
    CWnd* parent, const CString& client, UINT firstPage = 0, int pages = CTradeSettingDlg::ForPlugIns);
bool OpenTradeSafetySettings(CWnd* parent, const CString& client);
