#pragma once

#include "alerts/signal/SignalSettings.h"
#include "libs/controls/SpinBox.h"
#include "platform/dlg/dialog.h"

// The lowest price or average volume that a stock must have, a row for each market. Rows of markets without signals
// can't be changed.
class CSignalLimits {
public:
    enum Kind { Price, AverageVolume };

    // Its rows begin with the seventh check box where another kind stands before it.
    CSignalLimits(CWnd& dialog, Kind kind, bool isSecond = false)
        : m_dialog(dialog)
        , m_kind(kind)
        , m_firstRow(isSecond ? SignalSettings::CategoryCount : 0)
    {
    }

    void Exchange(CDataExchange* exchange); // checks the ticked ones only
    void Show(const SignalSettings& settings, bool hidesOthers);
    void Write(SignalSettings& settings) const;
    void OnControl(int id, int notification);

private:
    struct Range {
        int highest, decimals;
    };
    Range GetRange() const;
    int GetCheck(std::size_t row) const;
    bool IsOn(std::size_t row) const { return m_dialog.IsDlgButtonChecked(GetCheck(row)) != 0; }

    CWnd& m_dialog;
    Kind m_kind;
    int m_firstRow;
    std::array<CQOSpinBox, SignalSettings::CategoryCount> m_boxes;
    std::array<int, SignalSettings::CategoryCount> m_values {};
};

// The same in a dialog of its own.
class CSignalLimitDlg : public CDialog {
public:
    BOOL OnInitDialog() override;

protected:
    CSignalLimitDlg(UINT dialog, CSignalLimits::Kind kind, SignalSettings& settings)
        : CDialog(dialog)
        , m_settings(settings)
        , m_limits(*this, kind)
    {
    }

    void DoDataExchange(CDataExchange* exchange) override { m_limits.Exchange(exchange); }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnOK() override;

private:
    SignalSettings& m_settings; // changed by OK
    CSignalLimits m_limits;
};

class CDlg_Price_Condition : public CSignalLimitDlg {
public:
    explicit CDlg_Price_Condition(SignalSettings& settings)
        : CSignalLimitDlg(332, CSignalLimits::Price, settings)
    {
    }
};

class CDlg_AvgVol_Condition : public CSignalLimitDlg {
public:
    explicit CDlg_AvgVol_Condition(SignalSettings& settings)
        : CSignalLimitDlg(333, CSignalLimits::AverageVolume, settings)
    {
    }
};
