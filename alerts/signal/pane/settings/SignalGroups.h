#pragma once

#include "alerts/signal/pane/settings/SignalLimits.h"
#include "alerts/signal/pane/SignalModeData.h"
#include "pages/settings/AlertChoiceGroup.h"
#include "pages/settings/ThresholdGroup.h"
#include "pages/settings/TickerSpeedGroup.h"

// The settings of a signal pane in groups, which its sheet and the wizard arrange.

// The alerts that the user has chosen; the ticked ones are shown.
class CSignalAlertGroup : public CAlertChoiceGroup {
public:
    CSignalAlertGroup(CModePropertyPage& page, Ids ids)
        : CAlertChoiceGroup(page, ids, SignalAlerts)
    {
    }

    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
};

// Large trades: above a number, or a share of the volume of the day before.
class CSignalTradeGroup : public CThresholdGroup {
public:
    // The check boxes of Taiwan, Hong Kong and China, for numbers and for shares.
    struct Ids {
        int numbers[3], shares[3];
    };
    CSignalTradeGroup(CModePropertyPage& page, Ids ids);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
};

class CSignalExchangeGroup : public CControlGroup {
public:
    struct Ids {
        int filter, exchanges;
    };
    CSignalExchangeGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    struct Entry {
        int exchange;
        int SignalSettings::* flag; // null: the exchange alone
    };
    void AddEntry(const CString& name, Entry entry, const SignalSettings& settings);
    bool IsAnyTicked() const;

    Ids m_ids;
    CCheckListBox m_exchanges;
    std::vector<Entry> m_entries;
};

// Only signals of the stocks of one list.
class CSignalListGroup : public CSymbolListGroup {
public:
    CSignalListGroup(CModePropertyPage& page, int filter, Ids ids)
        : CSymbolListGroup(page, ids)
        , m_filter(filter)
    {
    }

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    void OnListChosen() override { Check(m_filter, true); }

    int m_filter;
};

// The limits of all markets on the page itself.
class CSignalLimitGroup : public CControlGroup {
public:
    explicit CSignalLimitGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    CSignalLimits m_prices, m_volumes;
};

// The same behind two buttons, each with a box that shows whether there are any.
class CSignalLimitButtons : public CControlGroup {
public:
    using CControlGroup::CControlGroup;

    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void OnControl(int id, int notification) override;
};

// Table or ticker, tabs, columns and font.
class CSignalLookGroup : public CControlGroup {
public:
    explicit CSignalLookGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    std::vector<int> GetFields(bool onlyTicked) const;
    void AddField(int row, int field, bool isTicked);
    void MoveField(int by);
    void EnableControls();

    CTickerSpeedGroup m_speed;
    CSecondsGroup m_rotation;
    CFontGroup m_font;
    CCheckListBox m_fields;
    CQOIconButton m_up, m_down;
    CQOToolTip m_tips;
};
