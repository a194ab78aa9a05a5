#pragma once

#include "pages/settings/ControlGroups.h"
#include "panes/sector/SectorCatalog.h"

class CSectorModeData;

// The controls of a sector pane's settings. The sheet shows all of them on one page, the wizard on three.

// Market and group. The settings take a choice at once, since what else can be set depends on it.
class CSectorChoiceGroup : public CControlGroup {
public:
    struct Ids {
        int market, group;
    };
    CSectorChoiceGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override; // what the chosen market can't show
    void OnControl(int id, int notification) override;

private:
    void ShowGroups(CSectorModeData& settings);

    Ids m_ids;
    SectorCatalog m_catalog;
    CComboBox m_markets, m_groups;
};

// Table, bars and the parts beside them.
class CSectorViewGroup : public CControlGroup {
public:
    struct Ids {
        std::array<int, 8> columns;
        int upDownSigns, scatter, indexInfo;
    };
    CSectorViewGroup(CModePropertyPage& page, const Ids& ids);

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;
    void FitToMarket(); // another page may have changed it

private:
    bool HasGroups() const;

    Ids m_ids;
    CSecondsGroup m_tableRotation, m_chartRotation;
};

class CSectorLookGroup : public CControlGroup {
public:
    CSectorLookGroup(CModePropertyPage& page, CFontGroup::Ids fontIds)
        : CControlGroup(page)
        , m_font(page, fontIds)
    {
    }

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    CFontGroup m_font;
};
