/*
 * Carries values between a dialog's members and its controls. UpdateData builds a CDataExchange
 * and runs the dialog's DoDataExchange, whose DDX calls find their control through PrepareCtrl and
 * copy in the direction that m_bSaveAndValidate gives. A failure travels out as a CUserException,
 * which UpdateData turns into FALSE. While controls are being filled, theFilledDialog names their
 * dialog, so that CDialog::OnCommand can drop the notifications this causes.
 */
#include "platform/dlg/ddx.h"

#include "platform/ctl/button.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/msgbox.h"
#include "platform/res/texts.h"

namespace {

CString ShortNumber(double value)
{
    CString text;
    text.Format("%.15g", value);
    return text;
}

// The message comes first, so that the focus Fail sets is not lost to the box. Fail throws, so a
// caller's later steps do not run.
[[noreturn]] void Refuse(CDataExchange* exchange, const CString& text)
{
    AfxMessageBox(text, MB_OK | MB_ICONEXCLAMATION);
    exchange->Fail();
}

CString GetText(CWnd* control)
{
    CString text;
    control->GetWindowText(text);
    return text;
}

// An unchanged text is left alone: no notification, no lost selection.
void SetText(CWnd* control, const CString& text)
{
    if (!(GetText(control) == text))
        control->SetWindowText(text);
}

void ExchangeIndex(CDataExchange* exchange, CWnd* control, UINT get, UINT set, int& index)
{
    if (exchange->m_bSaveAndValidate)
        index = static_cast<int>(control->SendMessage(get));
    else
        control->SendMessage(set, static_cast<WPARAM>(index));
}

}

namespace {

HWND theFilledDialog = nullptr;

class FillScope {
public:
    // Keeps the former value, so a dialog filled from within another's exchange hands the mark
    // back. The destructor also runs when the exchange throws.
    explicit FillScope(HWND dialog)
        : m_previous(std::exchange(theFilledDialog, dialog))
    {
    }
    ~FillScope() { theFilledDialog = m_previous; }

private:
    HWND m_previous;
};

}

bool IsFillingControls(const CWnd* dialog)
{
    // The first test matters for a dialog without a window: its null handle would equal the idle
    // null mark.
    return theFilledDialog && theFilledDialog == dialog->GetSafeHwnd();
}

BOOL CWnd::UpdateData(BOOL saveAndValidate)
{
    // Reading the controls sets no mark, so notifications then still reach their handlers.
    FillScope scope(saveAndValidate ? nullptr : m_hWnd);
    CDataExchange exchange(this, saveAndValidate);
    try {
        DoDataExchange(&exchange);
        return TRUE;
    } catch (const CUserException&) {
        return FALSE;
    }
}

CWnd* CDataExchange::PrepareCtrl(int id)
{
    auto* control = m_pDlgWnd->GetDlgItem(id);
    // A template without a control that its class needs is a fault of the program; the dialog does not open.
    if (!control)
        throw CUserException();
    m_last = control;
    m_isEdit = false;
    return control;
}

CWnd* CDataExchange::PrepareEditCtrl(int id)
{
    auto* control = PrepareCtrl(id);
    // Set after PrepareCtrl, which clears it.
    m_isEdit = true;
    return control;
}

void CDataExchange::Fail()
{
    if (m_bSaveAndValidate && m_last && m_last->GetSafeHwnd()) {
        m_last->SetFocus();
        if (m_isEdit)
            m_last->SendMessage(EM_SETSEL, 0, -1);
    }
    throw CUserException();
}

void DDX_Control(CDataExchange* exchange, int id, CWnd& control)
{
    // The first exchange attaches the member; later ones, in either direction, find it attached
    // and leave it.
    if (control.GetSafeHwnd())
        return;
    auto* window = exchange->PrepareCtrl(id);
    if (!control.SubclassWindow(window->GetSafeHwnd()))
        throw CUserException();
}

void DDX_Text(CDataExchange* exchange, int id, CString& value)
{
    auto* control = exchange->PrepareEditCtrl(id);
    if (exchange->m_bSaveAndValidate)
        value = GetText(control);
    else
        SetText(control, value);
}

void DDX_Check(CDataExchange* exchange, int id, int& value)
{
    ExchangeIndex(exchange, exchange->PrepareCtrl(id), BM_GETCHECK, BM_SETCHECK, value);
}

void DDX_Radio(CDataExchange* exchange, int firstId, int& value)
{
    auto* first = exchange->PrepareCtrl(firstId);
    if (exchange->m_bSaveAndValidate)
        value = -1;
    // Counts radio buttons alone, up to the next control that starts a group. With a radio, a
    // label and a radio, the value 1 checks the second radio; -1 matches no position and clears
    // them all.
    int position = 0;
    for (auto* button = first; button && (button == first || !(button->GetStyle() & WS_GROUP));
        button = button->GetNextWindow()) {
        if (!(button->SendMessage(WM_GETDLGCODE) & DLGC_RADIOBUTTON))
            continue;
        if (!exchange->m_bSaveAndValidate)
            button->SendMessage(BM_SETCHECK, position == value);
        else if (button->SendMessage(BM_GETCHECK))
            value = position;
        ++position;
    }
}

void DDV_MinMaxDouble(CDataExchange* exchange, double value, double low, double high)
{
    // Both ends are allowed, and a NaN is refused since it fails both comparisons. Call this right
    // after the DDX call of the same control, because Fail returns to the control prepared last.
    if (!exchange->m_bSaveAndValidate || (value >= low && value <= high))
        return;
    CString text = dialog_text::Range;
    text.Replace("%1", ShortNumber(low));
    text.Replace("%2", ShortNumber(high));
    Refuse(exchange, text);
}
