/*
 * Answers three menu commands with a dialog each: a log viewer, an environment check and a list of
 * network adapter addresses. The environment check belongs to a frame and runs modally there. The
 * other two belong to the frame manager and are enabled only while a user is logged in. The log
 * viewer is modeless and kept between uses, whereas the address dialog lives for one call.
 */
#include "app/frame/diagnosis/LogWatcherDlg.h"
#include "libs/program/SingleDBChecker.h"
#include "platform/sys/shell.h"
#include "services/LoginControl.h"
#include "shell/FrameFeature.h"
#include "shell/FrameMgrFeature.h"
#include "ui/EnvironmentalTesting.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/TextLists.h"

// The windows that the help desk asks a user to open.

namespace {

enum : UINT { ShowLogViewer = 1923, CheckEnvironment = 9763, ShowMacAddresses = 25178 };

class CMacInfoDlg : public CDialog {
public:
    explicit CMacInfoDlg(CWnd* parent)
        : CDialog(ShowMacAddresses, parent)
    {
    }

private:
    enum Control : int { RefreshButton = 1101, AddressEdit = 1121 };

    BOOL OnInitDialog() override;
    void Fill();

    DECLARE_MESSAGE_MAP()
};

class CEnvironmentCheck : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

private:
    void OnCheckEnvironment()
    {
        CEnvironmentalTesting dialog(FrameWnd());
        Frame().RunModal(dialog);
    }

    DECLARE_MESSAGE_MAP()
};

// From the menus of the frames and of the tray icon.
class CMachineWindows : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    // Resetting the pointer runs the viewer's destructor, which destroys its window too. A later
    // command builds a new one.
    void DestroyWindows() override { m_dialog.reset(); }

private:
    void OnShowLogViewer();
    void OnShowMacAddresses();
    void OnUpdateShow(CCmdUI* command) { command->Enable(IsLoggedIn()); }

    std::unique_ptr<CLogWatcherDlg> m_dialog;

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CEnvironmentCheck)
REGISTER_FEATURE(CMachineWindows)

BEGIN_MESSAGE_MAP(CMacInfoDlg, CDialog)
ON_BN_CLICKED(RefreshButton, Fill)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CEnvironmentCheck, CFrameFeature)
ON_COMMAND(CheckEnvironment, OnCheckEnvironment)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CMachineWindows, CFrameMgrFeature)
ON_COMMAND(ShowLogViewer, OnShowLogViewer)
ON_UPDATE_COMMAND_UI(ShowLogViewer, OnUpdateShow)
ON_COMMAND(ShowMacAddresses, OnShowMacAddresses)
ON_UPDATE_COMMAND_UI(ShowMacAddresses, OnUpdateShow)
END_MESSAGE_MAP()

BOOL CMacInfoDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    Fill();
    // The focus is set by hand, so FALSE must be returned to keep the dialog manager from moving
    // it.
    GotoDlgCtrl(GetDlgItem(IDOK));
    return FALSE;
}

void CMacInfoDlg::Fill()
{
    CString lines;
    for (auto& adapter : GetNetworkAdapters()) {
        CString address;
        // Rewrites the hexadecimal bytes as three decimal digits each: 00-1A-2B becomes
        // 000-026-043.
        for (auto& byte : SplitText(adapter.macAddress, '-'))
            address += CString(FormatText(address.IsEmpty() ? "%03d" : "-%03d", int(std::strtol(byte, nullptr, 16))));
        // An address without a digit above zero is empty or all zeros and gets no line.
        if (address.FindOneOf("123456789") >= 0)
            lines += address + "\r\n";
    }
    SetDlgItemText(AddressEdit, lines);
}

void CMachineWindows::OnShowMacAddresses()
{
    CMacInfoDlg dialog(ActiveFrameWnd());
    if (CSingleDBChecker checker; checker.Check(ActiveFrameWnd()))
        Manager().RunModal(&dialog);
}

void CMachineWindows::OnShowLogViewer()
{
    // The configured folder is read when the viewer is built; until DestroyWindows, later calls
    // show the same object with the folder and filters it had.
    if (!m_dialog)
        m_dialog = std::make_unique<CLogWatcherDlg>(Services().GetConfig()->GetLogFolder());
    Manager().ShowModelessDialog(m_dialog.get(), m_dialog->GetTemplateId());
}
