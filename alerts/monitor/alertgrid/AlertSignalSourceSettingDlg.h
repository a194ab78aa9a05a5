#pragma once

#include "platform/ctl/listbox.h"
#include "platform/dlg/dialog.h"

#include <functional>
#include <vector>

// Lets the user tick the sources of alerts. At least one stays ticked.
class CAlertSignalSourceSettingDlg : public CDialog {
public:
    enum State : int { Disabled = -1, Unchecked = 0, Checked = 1 };
    struct Item {
        CString name;
        int state = Unchecked;
    };

    explicit CAlertSignalSourceSettingDlg(CWnd* parent);

    void SetItems(std::vector<Item> items) { m_items = std::move(items); }
    void SetNoSelectionHandler(std::function<void()> handler) { m_onNoSelection = std::move(handler); }
    std::vector<Item> GetResult() const; // without the disabled ones

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    std::vector<Item> m_items;
    std::function<void()> m_onNoSelection;
    CCheckListBox m_list;
};
