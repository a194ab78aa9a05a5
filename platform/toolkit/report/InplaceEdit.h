#pragma once

#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/toolkit/report/Items.h"

// The editor over a cell: a text field, or a combo box where there are choices. Enter and a click elsewhere take the value
// over, Escape leaves the old one.
class CXTPReportInplaceEditor {
public:
    explicit CXTPReportInplaceEditor(CXTPReportControl* control) : m_control(control) { }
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
    void OnControlNotification(UINT code);
    bool OnKey(const MSG& message); // true: taken

private:
    void Close();
    bool IsCellAlive() const;

    CXTPReportControl* m_control;
    XTP_REPORTRECORDITEM_ARGS m_cell;
    std::unique_ptr<CWnd> m_window;
    bool m_isClosing = false;
};
