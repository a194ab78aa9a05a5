#pragma once

#include "alerts/monitor/RIRModeData.h"
#include "pages/settings/ChosenListGroup.h"
#include "pages/settings/ControlGroups.h"

// The settings of a monitor pane in groups: the sheet and the wizard arrange the same ones.

// The list of symbols stands twice, among the controls for trades and among those for alerts.
class CMonitorListGroup : public CSymbolListGroup {
public:
    CMonitorListGroup(CModePropertyPage& page, Ids ids, CMonitorListGroup& twin)
        : CSymbolListGroup(page, ids)
        , m_twin(twin)
    {
    }

private:
    void OnListChosen() override;

    CMonitorListGroup& m_twin;
};

// What it shows and of which symbols. The controls for trades and those for alerts take turns.
class CMonitorContentGroup : public CControlGroup {
public:
    struct Ids {
        int lockSymbol, header, upDownSigns;
    };
    CMonitorContentGroup(CModePropertyPage& page, Ids ids);

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void ShowContent(int content);
    void EnableForm();

    Ids m_ids;
    CMonitorListGroup m_tradeList, m_alertList;
    CComboBox m_contents, m_tableCounts, m_speeds;
};

// The columns of that content: code and name, and the others in the user's order.
class CMonitorColumnsGroup : public CChosenListGroup {
public:
    explicit CMonitorColumnsGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    CComboBox m_names;
    std::vector<int> m_codes; // of what is offered
    bool m_areOfAlerts = false;
};

// Its page. The content may have changed on the page before.
template <class Page> class CMonitorColumnsPage : public Page {
public:
    using Page::Page;

    BOOL OnSetActive() override
    {
        m_columns.Show(*this->GetSettings());
        return Page::OnSetActive();
    }
    BOOL OnKillActive() override
    {
        m_columns.Write(*this->GetSettings());
        return Page::OnKillActive();
    }

private:
    CMonitorColumnsGroup m_columns { *this };
};
