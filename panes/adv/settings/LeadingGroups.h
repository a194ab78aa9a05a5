/*
 * Declares the controls for choosing and drawing an indicator as one group, which a page holds as
 * a member and builds with itself as the argument.
 */
#pragma once

#include "pages/settings/ControlGroups.h"
#include "panes/adv/AdvModeData.h"

// The indicator and how it is drawn.
class CLeadingChartGroup : public CControlGroup {
public:
    explicit CLeadingChartGroup(CModePropertyPage& page)
        : CControlGroup(page)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    // Needs a selected item in the list, which Show provides.
    int GetIndicator() const;
    void FitToIndicator();

    CComboBox m_indicators;
    CLineWidthGroup m_lineWidth { m_page, 1276 };
};

using CLeadingLookGroup = CFontAndTitleGroup<CAdvModeData>;
