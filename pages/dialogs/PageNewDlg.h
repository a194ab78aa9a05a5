#pragma once

#include "platform/ctl/listbox.h"
#include "platform/ctl/listctrl.h"
#include "platform/dlg/dialog.h"
#include "platform/gdi/imagelist.h"

// What a new page begins with: empty cells in a delivered layout or one of the user's, or one pane.
class CPageNewDlg : public CDialog {
public:
    struct Choice {
        CString layout; // its file
        bool isSystemLayout = false;
        int mode = 0; // not 0: a pane of this kind, and no layout
    };

    explicit CPageNewDlg(CWnd* parent);
    const Choice& GetChoice() const { return m_choice; }

    BOOL OnInitDialog() override;

private:
    void AddLayout(const Choice& choice, const CString& title);
    void OnLayoutSelected(NMHDR* header, LRESULT* result);
    void OnLayoutChosen(NMHDR*, LRESULT*);
    void OnKindSelected();
    void OnKindChosen() { OnOK(); }

    std::vector<Choice> m_layouts;
    Choice m_choice;
    CImageList m_previews;
    CListCtrl m_layoutList;
    CListBox m_kindList;

    DECLARE_MESSAGE_MAP()
};
