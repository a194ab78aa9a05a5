#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/SpinBox.h"
#include "platform/ctl/listbox.h"
#include "platform/dlg/dialog.h"

// What a delivered page prescribes for one pane. The caller fills the flags in and reads them after IDOK; those that
// the kind of pane doesn't have stay as they were.
class CPageSetDlg : public CDialog {
public:
    CPageSetDlg(CWnd* parent, int mode);

    bool UseUserFont = false;
    bool UseUserSymbol = false;
    bool UseUserList = false;
    bool UserSubMode = false; // tick pane
    bool UserDualSymbol = false; // K chart
    bool SyncTradeBar = false; // both

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    struct Box {
        int id;
        bool CPageSetDlg::* flag;
        bool isOffered;
    };
    std::vector<Box> m_boxes;
};

// Orders and renames tabs or columns. After IDOK `titles` stand in their new order and `order` tells where each one
// was.
class CChangeColOrderDlg : public CDialog {
public:
    CChangeColOrderDlg(CStringArray& titles, CUIntArray& order, CWnd* parent);
    void SetCurrent(int item) { m_current = item; } // selected at first

    BOOL OnInitDialog() override;
    void OnOK() override;

protected:
    virtual bool CanRename() const { return true; }
    void OnUp() { Move(-1); }
    void OnDown() { Move(1); }
    void OnRename();
    void OnSelected();
    DECLARE_MESSAGE_MAP()

private:
    struct Item {
        CString title;
        UINT place;
    };
    void Show(int selected);
    void Move(int by);

    CStringArray& m_titles;
    CUIntArray& m_order;
    int m_current = 0;
    std::vector<Item> m_items;
    CListBox m_list;
    CQOIconButton m_up, m_down;
};

// Whether tabs or pages take turns, and how long each one stays.
class CSetMultiPageRotateDlg : public CDialog {
public:
    CSetMultiPageRotateDlg(CWnd* parent, bool rotates, int seconds);
    bool IsRotating() const { return m_rotates; }
    int GetSeconds() const { return m_seconds; }

    static constexpr int ShortestSeconds = 3;
    static constexpr int LongestSeconds = 180;

    BOOL OnInitDialog() override;

protected:
    void DoDataExchange(CDataExchange* exchange) override;
    void OnRotate();
    DECLARE_MESSAGE_MAP()

private:
    BOOL m_rotates;
    int m_seconds;
    CQOSpinBox m_box;
};
