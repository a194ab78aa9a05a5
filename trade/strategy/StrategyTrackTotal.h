#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/rows/ReportFontSet.h"

class DataNotify;
struct TrackedPosition;

// An account's open positions beside those of the tracked strategies. The page that owns it does the asking: clicks on
// its controls go there.
class CStrategyTrackTotal : public CXTResizeDialog {
public:
    enum Control : UINT { Placeholder = 665, AccountBox = 670, RefreshButton = 1101, Heading = 1151 };

    BOOL CreatePanel(CWnd& page);
    void Show(const std::vector<TrackedPosition>& positions);
    void ShowQuote(const DataNotify& notice);
    CQotReportCtrl& GetGrid() { return m_grid; }

private:
    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnOK() override { }
    void OnCancel() override { }

    LRESULT OnColorsChanged(WPARAM, LPARAM);

    CWnd* m_page = nullptr;
    ReportFontSet m_fonts { 12, 15 };
    CQotReportCtrl m_grid;

    DECLARE_MESSAGE_MAP()
};
