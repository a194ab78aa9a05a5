#pragma once

#include "platform/ctl/listctrl.h"
#include "platform/dlg/dialog.h"

#include <array>

// The stocks that the user never orders, and those that he only orders.
class CTradeSafeProdDlg : public CDialog {
public:
    DECLARE_DYNCREATE(CTradeSafeProdDlg)

    using Lists = std::array<std::vector<CString>, 2>; // in that order

    explicit CTradeSafeProdDlg(CWnd* parent = nullptr);

    Lists lists;

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    CString Resolve(std::size_t list); // what its field names; empty when the user finds nothing
    bool Add(std::size_t list); // tells the user why not
    void Remove(std::size_t list);
    void ShowLists();

    std::array<CListCtrl, 2> m_views;
    std::array<CString, 2> m_resolved;
};
