/*
 * Puts the shared setting groups on the two pages of a property sheet. The first page has market
 * and view, the second tabs and looks; the sheet owns both pages and the settings they edit.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/bidask/settings/BidAskGroups.h"

class CModePP_BidAsk_1 : public CModePropertyPage {
public:
    CModePP_BidAsk_1()
        : CModePropertyPage(313, ModeBidAsk)
    {
    }

private:
    // Each number starts a run: 1183 and 1184 are the limits pair, 1185 and 1186 the market pair,
    // and the categories count up from 1215.
    CBidAskMarketGroup m_market { *this, { .withLimits = 1183, .wholeMarket = 1185, .firstCategory = 1215 } };
    CBidAskViewGroup m_view { *this, { .rotation = 1202, .lineWidth = 1278, .firstColumn = 1203 } };
};

class CModePP_BidAsk_2 : public CModePropertyPage {
public:
    CModePP_BidAsk_2()
        : CModePropertyPage(314, ModeBidAsk)
    {
    }

private:
    CBidAskTabsGroup m_tabs { *this };
    CBidAskLooksGroup m_looks { *this, { .size = 1275, .textFace = 1276, .digitFace = 1277 } };
};

// The settings sheet of a bid/ask pane.
class CModePS_BidAsk : public CModePropertySheet {
public:
    explicit CModePS_BidAsk(CWnd* parent)
        : CModePropertySheet("C7ACBC65-0FE9-4031-889D-62EA06D65AC0", parent, ModeBidAsk)
    {
        // The sheet keeps pointers to its pages, so they are members and live as long as it does.
        AddPage(&m_general);
        AddPage(&m_advanced);
    }

    CBidAskModeData& GetWorkingCopy() override { return m_settings; }

private:
    CBidAskModeData m_settings;
    CModePP_BidAsk_1 m_general;
    CModePP_BidAsk_2 m_advanced;
};
