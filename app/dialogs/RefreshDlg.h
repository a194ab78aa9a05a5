#pragma once

#include "app/dialogs/TabPages.h"
#include "platform/toolkit/dialogs/FlatControls.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

// A page of things that can be refreshed, all checked at first.
class CRefreshSymbolDlg : public CXTResizeDialog {
public:
    explicit CRefreshSymbolDlg(std::vector<int> items); // RefreshItem

    std::vector<int> CollectSelection() const;

    BOOL OnInitDialog() override;
    void OnOK() override { }
    void OnCancel() override { }

private:
    void OnSelectAll();

    std::vector<int> m_items;
    CXTCheckListBox m_list;

    DECLARE_MESSAGE_MAP()
};

// Lets the user refresh system data by hand, one page at a time.
class CRefreshDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CRefreshDlg)

    explicit CRefreshDlg(CWnd* parent);

    BOOL OnInitDialog() override;

private:
    void OnRefresh();

    CTabPages m_tabs;
    CRefreshSymbolDlg m_pages[3];

    DECLARE_MESSAGE_MAP()
};
