#pragma once

#include "ui/ZuvaroTabCtrl.h"

class CSignalUIDataManager;

// The tabs of a signal pane: all alerts together, then each by its number. Menu and tips name them.
class CSignalTab : public CZuvaroTabCtrl {
public:
    DECLARE_DYNAMIC(CSignalTab)

    explicit CSignalTab(const CSignalUIDataManager& data)
        : m_data(data)
    {
    }

    void FillTabs(std::size_t count); // keeps the selected one where it can
    void SelectNext(int step, int first = 0); // round the ends, and tells the pane

private:
    void GetToolTipText(int index, CString& text) override;
    void GetMenuText(int index, CString& text) override;

    const CSignalUIDataManager& m_data;
};
