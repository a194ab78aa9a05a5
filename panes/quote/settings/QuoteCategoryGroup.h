#pragma once

#include "libs/symbols/ListID.h"
#include "pages/settings/ChosenListGroup.h"

// The categories of lists that a quote pane's selector offers.
class CQuoteCategoryGroup : public CChosenListGroup {
public:
    explicit CQuoteCategoryGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override; // without those that are no longer offered
    void Write(CModeData& settings) override;

private:
    std::vector<CListID> m_offered;
};
