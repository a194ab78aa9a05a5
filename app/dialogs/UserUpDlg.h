#pragma once

#include "app/dialogs/AppMenuListBox.h"
#include "app/dialogs/UserForm.h"

class CAppMenuMap;

// The firm's programs on this machine, and the versions that they had.
class CUserUpDlg : public CUserForm {
public:
    explicit CUserUpDlg(CAppMenuMap& programs);

    BOOL OnInitDialog() override;

private:
    CAppMenuMap& m_programs;
    CAppMenuListBox m_list;
};
