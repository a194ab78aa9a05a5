/*
 * Declares the groups of controls for choosing lights and for their look, which the settings page
 * and the wizard pages hold as members.
 */
#pragma once

#include "pages/settings/ChosenListGroup.h"
#include "pages/settings/ControlGroups.h"
#include "panes/bar/BarModeData.h"

// The chosen lights in their order; those that are ticked are shown.
class CLightsGroup : public CChosenListGroup {
public:
    explicit CLightsGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

protected:
    bool IsOffered(std::size_t item) const override;

private:
    // Its selected index is compared with Light::market to decide which lights are offered.
    CComboBox m_markets;
};

using CLightLookGroup = CFontAndTitleGroup<CBarModeData>;
