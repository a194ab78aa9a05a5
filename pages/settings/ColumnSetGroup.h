#pragma once

#include "libs/controls/IconButton.h"
#include "pages/settings/ModePropertyPage.h"
#include "platform/ctl/combobox.h"

// Lets the user edit that column set, or the default one when there is none such, and tells all panes. True: changed.
bool EditColumnSet(const CString& id, CWnd* parent);

// Chooses one of the column sets, shows its fields, and makes or edits one.
class CColumnSetGroup : public CControlGroup {
public:
    struct Ids {
        int sets, create, edit, preview;
    };
    CColumnSetGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void OnControl(int id, int notification) override;
    // An unknown id shows as the default set, but stays until the user chooses.
    const CString& GetSetID() const { return m_setId; }

private:
    void FillSets();
    void TakeSet(int index);
    void ShowSelectedSet();

    Ids m_ids;
    CString m_setId;
    CComboBox m_sets;
    CQOIconButton m_create, m_edit;
};
