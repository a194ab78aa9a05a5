#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/base/clock.h"
#include "platform/dlg/dialog.h"
#include "trade/notices/ReportContent.h"
#include "ui/DropDownButton.h"

struct ActReportData {
    COrder report;
    ReportContent content;
    ReportLook look;
    int number = 0; // ever higher
    std::int64_t addedAt = GetSteadyTime();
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
    // Where it was left, at first in the corner of the frame's screen, and off dialogs and order forms as long as there
    // is room elsewhere. It leaves the keyboard where it is.
    void Show();
    void Hide();

    void AddReport(const COrder& report, const ReportContent& content);
    void RemoveReports(const std::function<bool(const ActReportData&)>& areMeant);
    const ActReportData* GetShowData(int row) const; // null outside
    void OnCardClicked(int row, bool isDeleteMark);

    BOOL OnInitDialog() override;
    void OnOK() override { Hide(); }
    void OnCancel() override { Hide(); }

private:
    class CardList : public CQotReportCtrl {
    public:
        explicit CardList(const CWinActReportDlg& centre)
            : m_centre(centre)
        {
        }
        CString GetRowName(int row) const override;

    private:
        const CWinActReportDlg& m_centre;
    };

    bool Passes(const ActReportData& message, int filterButton) const;
    void SetUpButtons();
    void SetUpList();
    void RefreshList();

    void OnFilter(UINT button);
    void OnBtnSetting();
    void OnBtnDeteteAll();
    void OnSize(UINT type, int width, int height);
    void OnGetMinMaxInfo(MINMAXINFO* limits);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

    std::function<void(const COrder&)> m_openDetails;
    std::array<CXTButton, 3> m_filterButtons;
    CDropDownButton2 m_settingsButton;
    CXTButton m_deleteAllButton;
    CardList m_list { *this };
    std::vector<std::unique_ptr<ActReportData>> m_all; // oldest first
    std::vector<const ActReportData*> m_shown; // as the rows were last drawn
    int m_lastNumber = 0;
    int m_filter = AllButton;
    int m_fixedWidth = 0;
    bool m_isDirty = false;
    bool m_isPositioned = false;
};
