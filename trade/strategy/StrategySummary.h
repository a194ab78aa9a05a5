#pragma once

#include "libs/controls/SpinBox.h"
#include "platform/toolkit/dialogs/ListCtrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

class CAnaList;

// The figures of an analysis, and how far the index may go in it.
class CStrategySummary : public CXTResizeDialog {
public:
    std::function<void()> onRecalculate;

    BOOL CreatePanel(CWnd* parent);
    void ShowFigures(const CAnaList& data);
    double GetRangeCount() const; // the last good one while the user types another

private:
    BOOL OnInitDialog() override;
    void OnOK() override { } // Enter and Escape leave the panel where it is
    void OnCancel() override { }
    void SizeColumns();
    void FollowColors();

    void OnSize(UINT type, int width, int height);
    void OnRangeChanged();
    void OnRecalculate();
    LRESULT OnColorsChanged(WPARAM, LPARAM) { return FollowColors(), 0; }
    void OnRowChanging(NMHDR*, LRESULT* result) { *result = 1; } // nothing can be selected

    CXTListCtrl m_list;
    CNumEdit m_ranges;
    CNumSpinCtrl m_rangesArrows;
    CString m_acceptedText;

    DECLARE_MESSAGE_MAP()
};
