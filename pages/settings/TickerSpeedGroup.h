/*
 * Declares a choice of ticker speed. The speed is the combo box index plus Fast, so index 0 reads
 * as 1, and no selection, index -1, reads as 0, outside the enum.
 */
#pragma once

#include "pages/settings/ModePropertyPage.h"
#include "platform/ctl/combobox.h"

// How fast a ticker runs.
class CTickerSpeedGroup : public CControlGroup {
public:
    enum Speed { Fast = 1, Medium, Slow };
    CTickerSpeedGroup(CModePropertyPage& page, int id)
        : CControlGroup(page)
        , m_id(id)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void SetSpeed(int speed); // any other value shows as medium
    int GetSpeed() const { return m_box.GetCurSel() + Fast; }
    void EnableSpeed(bool isEnabled) { Enable(m_id, isEnabled); }

private:
    int m_id;
    CComboBox m_box;
};
