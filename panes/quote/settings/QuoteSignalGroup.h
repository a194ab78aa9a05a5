#pragma once

#include "pages/settings/AlertChoiceGroup.h"
#include "pages/settings/ThresholdGroup.h"

// The signals of a quote pane: their column, the alerts that it shows, and the least volumes of large trades.
class CQuoteSignalGroup : public CAlertChoiceGroup {
public:
    explicit CQuoteSignalGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    CThresholdGroup m_thresholds;
};
