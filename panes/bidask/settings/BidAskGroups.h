#pragma once

#include "pages/settings/ChosenListGroup.h"
#include "pages/settings/ControlGroups.h"
#include "panes/bidask/BidAskModeData.h"

// The controls of a bid/ask pane's settings, the same in its sheet and in the wizard.

// The market, and which of its orders count.
class CBidAskMarketGroup : public CControlGroup {
public:
    struct Ids {
        int withLimits, wholeMarket, firstCategory; // each followed by its alternatives
    };
    CBidAskMarketGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    CString GetMarket() const;
    int GetCheckedCategories() const;
    void OfferCategories();

    Ids m_ids;
    CComboBox m_box;
    std::vector<BidAskMarket> m_markets; // by item
};

// What chart and table show.
class CBidAskViewGroup : public CControlGroup {
public:
    struct Ids {
        int rotation, lineWidth, firstColumn;
    };
    CBidAskViewGroup(CModePropertyPage& page, Ids ids);

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void EnableParts();
    bool HasColumn() const;

    Ids m_ids;
    CComboBox m_statistic;
    CLineWidthGroup m_lineWidth;
    CSecondsGroup m_rotation;
};

// The statistics that have tabs.
class CBidAskTabsGroup : public CChosenListGroup {
public:
    explicit CBidAskTabsGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
};

class CBidAskLooksGroup : public CFontGroup {
public:
    CBidAskLooksGroup(CModePropertyPage& page, Ids ids)
        : CFontGroup(page, ids)
    {
    }

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
};
