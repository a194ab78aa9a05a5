#pragma once

#include "platform/dlg/sheet.h"
#include "util/SysParam.h"

// The page that the user looks at, as a start page: "title@address", or why it can't be one.
struct HomePageCandidate {
    CString text;
    UINT refusalId = 0;
};

// Without what parts the stored texts from one another, and the title from the address.
CString MakeHomePageText(CString title, const CString& address);

// Edits a copy of the system parameters.
class CSysparamDlg : public CPropertySheet {
public:
    CSysparamDlg(CWnd* parent, const CSysParam& parameters, const HomePageCandidate& current);
    const CSysParam& GetParameters() const { return m_parameters; }

private:
    CSysParam m_parameters;
    std::vector<std::unique_ptr<CPropertyPage>> m_ownPages;
};
