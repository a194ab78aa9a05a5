#pragma once

#include "pages/settings/ChosenListGroup.h"
#include "pages/settings/ControlGroups.h"
#include "panes/option/OptionCatalog.h"

// The settings of an option chain in three groups, the same in the sheet and in the wizard.

// The product, by market and group.
class COptionProductGroup : public CControlGroup {
public:
    struct Ids {
        int market, group, item;
    };
    COptionProductGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override; // a product that isn't offered stays until another is chosen
    void OnControl(int id, int notification) override;

private:
    // Each fills its own list and those that depend on it.
    void FillMarkets(const CatalogPlace& shown);
    void FillGroups(const CatalogPlace& shown);
    void FillItems(const CatalogPlace& shown);

    Ids m_ids;
    CComboBox m_market, m_group, m_item;
    std::vector<CatalogEntry> m_markets, m_items;
    CatalogPlace m_stored;
    bool m_isChosen = false; // the item shown may be the first only, in the place of one that isn't offered
};

// Layout, order, rotation and font.
class COptionLookGroup : public CControlGroup {
public:
    COptionLookGroup(CModePropertyPage& page, CFontGroup::Ids fontIds);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void EnableChoices(); // spreads have an order of their own

    CFontGroup m_font;
    CSecondsGroup m_rotation;
};

// The columns.
class COptionFieldsGroup : public CChosenListGroup {
public:
    explicit COptionFieldsGroup(CModePropertyPage& page);

    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    std::vector<UINT> m_fields; // as offered
};
