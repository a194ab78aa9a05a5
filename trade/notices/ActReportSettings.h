#pragma once

#include "libs/controls/SpinBox.h"
#include "platform/dlg/dialog.h"

// How the user wants to hear of orders and fills. Kept in the login settings.
struct ActReportSettings {
    bool showsOrders = true;
    bool showsFills = true;
    bool usesCentre = false; // the list of messages in place of pop-ups
    int closeSeconds = 0; // 0: a pop-up stays
    bool pulsesTray = true;
    bool rings = true;
    bool jumpsToAccount = false;
    bool keepsListOrder = false;

    static ActReportSettings Load();
    void Save() const;
};

class CActReportSettingDlg : public CDialog {
public:
    enum Control : int {
        SecondsEdit = 1121,
        PopupsRadio = 1178,
        CentreRadio = 1179,
        JumpBox = 1198,
        AlertBox = 1199,
        OrdersBox = 1200,
        FillsBox = 1201,
        TrayBox = 1202,
        KeepOrderBox = 1203,
        SoundBox = 6686,
    };

    explicit CActReportSettingDlg(CWnd* parent = nullptr);

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    bool IsTicked(Control id) { return IsDlgButtonChecked(id) != 0; }
    void OnStyleChosen(UINT);
    void OnAlertBox();
    void OnKindBox(UINT);
    DECLARE_MESSAGE_MAP()

    CNumEdit m_seconds;
};
