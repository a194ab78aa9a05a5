/*
 * Declares a property sheet for the user's order limits, with a page mask fixed at construction.
 */
#pragma once

#include "libs/controls/IconButton.h"
#include "trade/settings/TradeSheet.h"

// The limits that the user puts on his own orders.
class CTradeSafeSettingDlg : public CTradeSheet {
public:
    DECLARE_DYNAMIC(CTradeSafeSettingDlg)

    enum Pages { All = 0, Stock = 0x1, FutOpt = 0x2, Overseas = 0x4, Shared = 0x8, Warnings = 0x10 };

    CTradeSafeSettingDlg(CWnd* parent, int pages, UINT firstPage, CTradePriceSetting& setting);
    BOOL OnInitDialog() override;

private:
    // A mask of 0 stands for every page; with 0x3, Stock and FutOpt are shown and Overseas is not.
    bool Shows(int page) const { return m_pages == All || (m_pages & page); }
    void Reset() override;

    const int m_pages;
    CQOIconButton m_reset;
};
