#pragma once

#include "libs/controls/ComboBoxes.h"
#include "panes/option/OptionPane.h"
#include "platform/ctl/button.h"
#include "platform/ctl/static.h"

#include <array>

// Chooses the strategy of the spread table: calls or puts, bull or bear, and how far its strikes are apart.
class CSpreadBar : public CWnd {
public:
    explicit CSpreadBar(IOptionPane& pane)
        : m_pane(pane)
    {
    }

    BOOL Create(); // a child of the pane
    void ApplyLooks();
    void ShowSettings();
    int GetGap() const; // in strikes, at least 1
    int GetWidth() const { return m_width; }

private:
    void OnSize(UINT type, int width, int height);
    BOOL OnEraseBkgnd(CDC* dc);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    void OnKind(UINT id);
    void OnGap();

    IOptionPane& m_pane;
    std::array<CButton, 4> m_buttons;
    CStatic m_gapLabel;
    CQOCustomizeComboBox m_gapBox;
    std::array<int, 4> m_buttonWidths {};
    int m_labelWidth = 0;
    int m_width = 0;
    CBrush m_backBrush;

    DECLARE_MESSAGE_MAP()
};
