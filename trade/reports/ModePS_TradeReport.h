#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "trade/reports/QuickReportModeData.h"

// What a trade query pane shows, for which market, and how order entry follows the page.
class CReportChoiceGroup : public CControlGroup {
public:
    struct Options {
        int holdingsMarketBox;
        bool offersSecondOrderStyle; // outside the securities market
    };
    CReportChoiceGroup(CModePropertyPage& page, Options options);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    struct Choice {
        int button;
        int marketBox; // 0: none
        std::vector<ReportLayout> layouts; // by market; a market without it has the first again
    };

    CComboBox& GetBox(int id) const;
    void FillMarkets(const Choice& choice, DWORD support, int market);
    const Choice* FindChecked() const;
    void EnableBoxes();

    std::vector<Choice> m_choices;
    ReportLayout m_layout = LayoutStockOrders;
};

class CModePP_TradeReport_1 : public CModePropertyPage {
public:
    CModePP_TradeReport_1();

private:
    CReportChoiceGroup m_choice;
};

class CModePS_TradeReport : public CModePropertySheet {
public:
    explicit CModePS_TradeReport(CWnd* parent);

    CQuickReportModeData& GetWorkingCopy() override { return m_settings; }

private:
    CQuickReportModeData m_settings;
    CModePP_TradeReport_1 m_page;
};
