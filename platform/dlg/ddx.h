#pragma once

#include "platform/win/wnd.h"

// One run of a dialog's DoDataExchange: from the controls to the members, or back.
class CDataExchange {
public:
    CDataExchange(CWnd* dialog, BOOL saveAndValidate)
        : m_bSaveAndValidate(saveAndValidate)
        , m_pDlgWnd(dialog)
    {
    }

    BOOL m_bSaveAndValidate;
    CWnd* m_pDlgWnd;

    // The control; remembered as the one that Fail brings the focus to. Throws when there is none.
    CWnd* PrepareCtrl(int id);
    CWnd* PrepareEditCtrl(int id);
    // After the user has been told: sets the focus and ends the exchange (UpdateData answers FALSE).
    [[noreturn]] void Fail();

private:
    CWnd* m_last = nullptr;
    bool m_isEdit = false;
};

// While members go into the controls, their notifications are not the user's.
bool IsFillingControls(const CWnd* dialog);

void DDX_Control(CDataExchange* exchange, int id, CWnd& control);
void DDX_Text(CDataExchange* exchange, int id, CString& value);
void DDX_Check(CDataExchange* exchange, int id, int& value);
// The group's first button; the value is the checked one's position, -1 for none.
void DDX_Radio(CDataExchange* exchange, int firstId, int& value);

void DDV_MinMaxDouble(CDataExchange* exchange, double value, double low, double high);
