/*
 * Puts the settings sheet together from four pages, each of which only ties control groups to the
 * ids of its dialog. The sheet owns the working copy of the settings. What a control shows or
 * stores is decided in the groups, so a change of ids belongs here and a change of behavior there.
 */
#pragma once

#include "alerts/signal/pane/settings/SignalGroups.h"
#include "alerts/signal/pane/SignalModeData.h"
#include "pages/settings/ModePropertySheet.h"

class CModePP_Signal_1 : public CModePropertyPage {
public:
    CModePP_Signal_1()
        : CModePropertyPage(315, ModeSignal)
    {
    }

private:
    CSignalLookGroup m_look { *this };
};

class CModePP_Signal_2 : public CModePropertyPage {
public:
    CModePP_Signal_2()
        : CModePropertyPage(316, ModeSignal)
    {
    }

private:
    // Ids count within one dialog only: 1225 is the list of offered alerts here and the list of
    // exchanges on another page.
    CSignalAlertGroup m_alerts { *this,
        { .market = 1275,
            .strategy = 1276,
            .lists = { .offered = 1225, .chosen = 1226, .add = 1103, .remove = 1104, .up = 1101, .down = 1102 } } };
};

class CModePP_Signal_3 : public CModePropertyPage {
public:
    CModePP_Signal_3()
        : CModePropertyPage(317, ModeSignal)
    {
    }

private:
    CSignalLimitButtons m_limits { *this };
    CSignalExchangeGroup m_exchanges { *this, { .filter = 1200, .exchanges = 1225 } };
    CSignalListGroup m_list { *this, 1201, { .name = 1121, .choose = 1103 } };
};

class CModePP_Signal_4 : public CModePropertyPage {
public:
    CModePP_Signal_4()
        : CModePropertyPage(340, ModeSignal)
    {
    }

private:
    // Both lists follow the order of markets in CSignalTradeGroup: Taiwan, Hong Kong, Shanghai.
    CSignalTradeGroup m_trades { *this, { .numbers = { 1198, 1200, 1202 }, .shares = { 1199, 1201, 1203 } } };
};

// The settings sheet of a signal pane.
class CModePS_Signal : public CModePropertySheet {
public:
    DECLARE_DYNCREATE(CModePS_Signal)

    explicit CModePS_Signal(CWnd* parent = nullptr)
        : CModePropertySheet("A02525CC-0C58-487b-B3C6-62344183FE66", parent, ModeSignal)
    {
        // This order sets the order of the pages, whatever their class numbers say: the fourth
        // comes third.
        AddPage(&m_look);
        AddPage(&m_alerts);
        AddPage(&m_trades);
        AddPage(&m_filters);
    }

    CSignalModeData& GetWorkingCopy() override { return m_settings; }

protected:
    void TidyTemplate(CModeData& defaults) override
    {
        auto& signal = dynamic_cast<CSignalModeData&>(defaults);
        signal.ResetColumns(signal.GetTabCount());
    }

private:
    CSignalModeData m_settings;
    CModePP_Signal_1 m_look;
    CModePP_Signal_2 m_alerts;
    CModePP_Signal_4 m_trades;
    CModePP_Signal_3 m_filters;
};
