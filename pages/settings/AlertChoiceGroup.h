#pragma once

#include "pages/settings/ChosenListGroup.h"
#include "platform/ctl/combobox.h"

#include <set>

// Alert conditions of the service: the user picks a market and one of its strategies, and chooses among the conditions
// of that strategy. A pane's own group derives from it and hands over the ids from its settings.
class CAlertChoiceGroup : public CChosenListGroup {
public:
    struct Ids {
        int market, strategy;
        CChosenListGroup::Ids lists;
    };
    enum Catalogue { QuoteAlerts = 21, SignalAlerts = 12 }; // kinds of groups
    CAlertChoiceGroup(CModePropertyPage& page, Ids ids, Catalogue catalogue)
        : CChosenListGroup(page, ids.lists)
        , m_ids(ids)
        , m_catalogue(catalogue)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void OnControl(int id, int notification) override;

    static std::set<int> GetMarkets(Catalogue catalogue); // exchanges

    // Reads the catalogue anew. Ids that it no longer has are dropped.
    void SetAlerts(const std::vector<CString>& chosen, const std::vector<CString>& ticked);
    std::vector<CString> GetChosenIDs() const;
    std::vector<CString> GetTickedIDs() const;

private:
    struct Alert {
        CString id;
        int market; // exchange
        int direction; // 0 up, 1 down, 2 neither
    };
    struct Strategy {
        CString name;
        std::set<CString> alerts;
    };
    struct Market {
        CString name;
        std::vector<Strategy> strategies;
    };

    bool IsOffered(std::size_t item) const override;
    CString GetChosenText(std::size_t item) const override;
    std::optional<COLORREF> GetColor(std::size_t item) const override;

    std::vector<CString> ReadCatalogue(); // the names of the alerts
    void ReadMarkets(int groupKind);
    void FillStrategies();
    std::vector<CString> GetIDs(bool onlyTicked) const;

    Ids m_ids;
    Catalogue m_catalogue;
    CComboBox m_market, m_strategy;
    std::vector<Market> m_markets;
    std::vector<Alert> m_alerts; // by item
};
