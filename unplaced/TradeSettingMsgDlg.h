#pragma once

#include "libs/orders/TradeSetting.h"
#include "platform/dlg/dialog.h"

#include <array>

using SettingsSummary = std::array<std::vector<CString>, 2>; // the lines of the left and the right column

SettingsSummary BuildSettingsSummary(const CTradePriceSetting& setting, DWORD support);
// Whether the word clears everything or nothing; else, with `mends`, it comes to clear everything. Market 0 securities,
// 1 futures.
bool NormalizeOrderOptionWord(int market, int& word, bool mends);

class CTradeSettingMsgDlg : public CDialog {
public:
    CTradeSettingMsgDlg(SettingsSummary lines, CWnd* parent);
    BOOL OnInitDialog() override;

private:
    SettingsSummary m_lines;
};
