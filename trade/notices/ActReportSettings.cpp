/*
 * Turns the packed numbers of the login settings into plain switches and back, and lets the user
 * edit them in a dialog. The dialog fills its controls from Load, keeps AlertBox in step with the
 * two kinds while the user clicks, and on OK checks the input before it calls Save. Load reads the
 * login settings alone, while Save also writes to the RegConfig store.
 */
#include "trade/notices/ActReportSettings.h"

#include "libs/files/RegConfig.h"
#include "platform/res/texts.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "util/Services.h"

// Both ranges need their control ids to be consecutive.
BEGIN_MESSAGE_MAP(CActReportSettingDlg, CDialog)
ON_COMMAND_RANGE(PopupsRadio, CentreRadio, OnStyleChosen)
ON_COMMAND(AlertBox, OnAlertBox)
ON_COMMAND_RANGE(OrdersBox, FillsBox, OnKindBox)
END_MESSAGE_MAP()

namespace {

enum AutoBits { AUTO_REPORT_WARNNING = 2, JumpsToAccount = 8 };
enum WarnBits { AUOT_REPORT_WARNNING_QueryOrder = 1, AUOT_REPORT_WARNNING_QueryMatch = 2 };
enum Style { PopupStyle = 1, CentreStyle = 2 };

constexpr UINT ActReportSettingsTemplateId = 386;
constexpr UINT NoKindText = 43530;

}

ActReportSettings ActReportSettings::Load()
{
    auto* login = GetLoginSetting();
    if (!login)
        return {};
    // The kinds count only under the main bit: with 8 and kinds 3 neither is shown, though the
    // jump is on.
    int kinds = login->GetActReportAuto() & AUTO_REPORT_WARNNING ? login->GetActReportWarn() : 0;
    // A stored time is ignored unless V2 is on. The tray needs exactly 1, while the sound takes
    // any value but 0.
    return { .showsOrders = (kinds & AUOT_REPORT_WARNNING_QueryOrder) != 0,
        .showsFills = (kinds & AUOT_REPORT_WARNNING_QueryMatch) != 0,
        .usesCentre = (login->GetActReportStyle() & CentreStyle) != 0,
        .closeSeconds = login->GetActReportAutoCloseV2() ? login->GetActReportAutoCloseTime() : 0,
        .pulsesTray = login->GetActReportLight() == 1,
        .rings = login->GetActReportSound() != 0,
        .jumpsToAccount = (login->GetActReportAuto() & JumpsToAccount) != 0,
        .keepsListOrder = login->GetActReportViewScroll() != 0 };
}

void ActReportSettings::Save() const
{
    // Either target may be absent; the other is still written.
    auto put = [](void (CLoginSetting::*set)(int), const char* name, int value) {
        if (auto* login = GetLoginSetting())
            (login->*set)(value);
        if (auto* store = Services().GetRegConfig())
            store->Save("Settings", name, value);
    };
    // The main bit follows from the kinds. Fills alone with the jump give 2 | 8 = 10 here and 2 in
    // ActReportWarn, which Load turns back into the same switches.
    put(&CLoginSetting::SetActReportAuto, "ActReportAuto",
        (showsOrders || showsFills ? AUTO_REPORT_WARNNING : 0) | (jumpsToAccount ? JumpsToAccount : 0));
    put(&CLoginSetting::SetActReportSound, "ActReportSound", rings);
    put(&CLoginSetting::SetActReportLight, "ActReportLight", pulsesTray);
    put(&CLoginSetting::SetActReportWarn, "ActReportWarn",
        (showsOrders ? AUOT_REPORT_WARNNING_QueryOrder : 0) | (showsFills ? AUOT_REPORT_WARNNING_QueryMatch : 0));
    put(&CLoginSetting::SetActReportStyle, "ActReportStyle", usesCentre ? CentreStyle : PopupStyle);
    put(&CLoginSetting::SetActReportAutoCloseTime, "ActReportAutoCloseTime", closeSeconds);
    // 0 seconds switches V2 off, which Load reads as 0 again.
    put(&CLoginSetting::SetActReportAutoCloseV2, "ActReportAutoCloseV2", closeSeconds > 0);
    put(&CLoginSetting::SetActReportViewScroll, "ActReportViewScroll", keepsListOrder);
}

CActReportSettingDlg::CActReportSettingDlg(CWnd* parent)
    : CDialog(ActReportSettingsTemplateId, parent)
{
}

BOOL CActReportSettingDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    auto settings = ActReportSettings::Load();
    CheckRadioButton(PopupsRadio, CentreRadio, settings.usesCentre ? CentreRadio : PopupsRadio);
    CheckDlgButton(OrdersBox, settings.showsOrders);
    CheckDlgButton(FillsBox, settings.showsFills);
    CheckDlgButton(SoundBox, settings.rings);
    CheckDlgButton(TrayBox, settings.pulsesTray);
    CheckDlgButton(JumpBox, settings.jumpsToAccount);
    CheckDlgButton(KeepOrderBox, settings.keepsListOrder);
    m_seconds.SubclassDlgItem(SecondsEdit, this);
    // Limits typing to two digits; a longer stored number is still shown, as the limit doesn't
    // apply to SetWindowText.
    m_seconds.SetLimitText(2);
    m_seconds.SetWindowText(std::to_string(settings.closeSeconds).c_str());
    // Setting a check mark by code sends no command, so both handlers are called by hand.
    OnKindBox(0);
    OnStyleChosen(0);
    return TRUE;
}

void CActReportSettingDlg::OnStyleChosen(UINT)
{
    m_seconds.EnableWindow(IsTicked(PopupsRadio));
}

void CActReportSettingDlg::OnAlertBox()
{
    if (IsTicked(AlertBox))
        return;
    CheckDlgButton(OrdersBox, FALSE);
    CheckDlgButton(FillsBox, FALSE);
}

void CActReportSettingDlg::OnKindBox(UINT)
{
    CheckDlgButton(AlertBox, IsTicked(OrdersBox) || IsTicked(FillsBox));
}

void CActReportSettingDlg::OnOK()
{
    // Ticking AlertBox by itself ticks no kind, so this can happen; the dialog then stays open.
    if (IsTicked(AlertBox) && !IsTicked(OrdersBox) && !IsTicked(FillsBox)) {
        ShowMessageBoxById(this, NoKindText);
        return;
    }
    BOOL isWhole = FALSE;
    auto seconds = static_cast<int>(GetDlgItemInt(SecondsEdit, &isWhole));
    // An empty field fails the conversion as well, but passes as 0: the pop-up stays.
    if (!isWhole && m_seconds.GetWindowTextLength()) {
        ShowMessageBox(this, CString(dialog_text::WholeNumber));
        return;
    }
    ActReportSettings settings { .showsOrders = IsTicked(OrdersBox),
        .showsFills = IsTicked(FillsBox),
        .usesCentre = IsTicked(CentreRadio),
        .closeSeconds = std::max(seconds, 0),
        .pulsesTray = IsTicked(TrayBox),
        .rings = IsTicked(SoundBox),
        .jumpsToAccount = IsTicked(JumpBox),
        .keepsListOrder = IsTicked(KeepOrderBox) };
    settings.Save();
    CDialog::OnOK();
}
