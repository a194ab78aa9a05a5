#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/dlg/dialog.h"
#include "trade/notices/ReportContent.h"
#include "ui/DropDownButton.h"

struct ActReportData {
    COrder report;
    ReportContent content;
    ReportLook look;
    bool isAskedAbout = false; // whether it shall be deleted
};

// The message centre: the reports of this login as cards, newest first. Closing only hides it.
class CWinActReportDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CWinActReportDlg)

    enum Control : int { AllButton = 1101, OrdersButton, FillsButton, SettingsButton, DeleteAllButton };

    explicit CWinActReportDlg(std::function<void(const COrder&)> openDetails);
    ~CWinActReportDlg() override { DestroyWindow(); }

    using CDialog::Create;
    BOOL Create(CWnd* owner);
    // Where it was left, at first in the corner of the frame's screen. It leaves the keyboard where it is, and waits
    // while it could only lie over a dialog or an order form.
    void Show();
    void Hide();

    void AddReport(const COrder& report, const ReportContent& content);
    void ClearAllReports();
    void RemoveReports(const std::function<bool(const COrder&)>& areMeant);
    const ActReportData* GetShowData(int row) const; // null outside

    BOOL OnInitDialog() override;
    void OnOK() override { Hide(); }
    void OnCancel() override { Hide(); }

private:
    bool Passes(const ActReportData& message, int filterButton) const;
    void SetUpButtons();
    void SetUpList();
    void RefreshList();

    void OnFilter(UINT button);
    void OnBtnSetting();
    void OnBtnDeteteAll();
    void OnReportItemClick(NMHDR* header, LRESULT* result);
    void OnSize(UINT type, int width, int height);
    void OnGetMinMaxInfo(MINMAXINFO* limits);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

    std::function<void(const COrder&)> m_openDetails;
    std::array<CXTButton, 3> m_filterButtons;
    CDropDownButton2 m_settingsButton;
    CXTButton m_deleteAllButton;
    CQotReportCtrl m_list;
    std::vector<std::unique_ptr<ActReportData>> m_all; // oldest first
    std::vector<const ActReportData*> m_shown; // as the rows were last drawn
    int m_filter = AllButton;
    int m_fixedWidth = 0;
    bool m_isDirty = false;
    bool m_isPositioned = false;
};
