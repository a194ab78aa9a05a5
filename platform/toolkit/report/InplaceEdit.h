#pragma once

#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/toolkit/report/Items.h"

// The editor over a cell: a text field, or a combo box where there are choices. Enter and a click elsewhere take the
// value over, Escape leaves the old one.
class CXTPReportInplaceEditor {
public:
    explicit CXTPReportInplaceEditor(CXTPReportControl* control)
        : m_control(control)
    {
    }
    ~CXTPReportInplaceEditor() { Close(); }

    bool Open(const XTP_REPORTRECORDITEM_ARGS& cell);
    // False: the value was refused, and the editor is still open.
    bool Commit();
    void Cancel();
    bool IsOpen() const { return m_window != nullptr; }
    CWnd* GetWindow() const { return m_window.get(); }
    const XTP_REPORTRECORDITEM_ARGS& GetCell() const { return m_cell; }
    void ShowList();

    // For the grid.
    void OnNotification(UINT code);
    bool OnKey(const MSG& message); // true: taken
    void OnRowsChanged(); // finds its row again, or gives up
    void OnRecordRemoved(const CXTPReportRecord* record);
    void Place(); // over the cell, wherever it is now

private:
    void Close();
    void EditNeighbour(bool isBackwards);

    CXTPReportControl* m_control;
    XTP_REPORTRECORDITEM_ARGS m_cell;
    CXTPReportRecord* m_record = nullptr;
    int m_rowIndex = -1;
    std::unique_ptr<CWnd> m_window;
    bool m_isCombo = false;
    CString m_oldText;
    bool m_isBusy = false; // inside a handler of the item
};
