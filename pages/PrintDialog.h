#pragma once

#include "pages/View.h"
#include "platform/doc/print.h"

// The print dialog with a choice of how the paper lies.
class CQOPrintDialog : public CPrintDialog {
public:
    DECLARE_DYNAMIC(CQOPrintDialog)

    explicit CQOPrintDialog(CWnd* parent);

    void EnableAllRange(bool enable) { m_allowsAll = enable; }
    void AllowOrientationWithSelection(bool allow) { m_allowsOrientationWithSelection = allow; }
    PrintMode GetPrintMode() const; // the chosen range

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    void OnRange(UINT id);

    bool m_allowsAll = true;
    bool m_allowsOrientationWithSelection = true;

    DECLARE_MESSAGE_MAP()
};
