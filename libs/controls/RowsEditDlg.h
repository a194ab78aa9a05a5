#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ListTools.h"
#include "libs/controls/ToolTip.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

// Edits the rows of a list: what there is to add stands at the left, the list at the right, and beside it the buttons
// that move and delete its rows.
class CRowsEditDlg : public CXTResizeDialog {
public:
    using CXTResizeDialog::CXTResizeDialog;

    BOOL OnInitDialog() override;

protected:
    static constexpr int SourceList = 1225, RowList = 1226;
    enum : int { AddButton = 1101, SecondAddButton, UpButton, DownButton, DeleteButton };

    virtual int GetRowCount() const = 0;
    virtual void ShowRows(int selected) = 0;
    virtual void SwapRows(int one, int other) = 0;
    virtual void RemoveRow(int row) = 0;

    void OnUp() { MoveSelected(-1); }
    void OnDown() { MoveSelected(1); }
    void OnDelete();
    void OnRowKey(NMHDR* header, LRESULT* result);
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

    CListCtrl m_list;

private:
    void MoveSelected(int by);

    CQOIconButton m_up, m_down, m_delete;
    CQOToolTip m_tips;
};
