#include "platform/dlg/ddx.h"

#include "platform/ctl/button.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/listbox.h"
#include "platform/dlg/msgbox.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"
#include "platform/text/number.h"

#include <cerrno>
#include <cmath>
#include <cstdlib>

namespace {

CString ShortNumber(double value)
{
    CString text;
    text.Format("%.15g", value);
    return text;
}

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

template <class Number> void ExchangeWholeNumber(CDataExchange* exchange, int id, Number& value)
{
    auto* control = exchange->PrepareEditCtrl(id);
    if (!exchange->m_bSaveAndValidate) {
        CString text;
        text.Format("%lld", static_cast<long long>(value));
        return SetText(control, text);
    }
    auto text = ToPlainNumber(GetText(control)).Trim();
    char* end = nullptr;
    errno = 0;
    auto number = std::strtoll(text, &end, 10);
    bool isWhole = end != text.GetString() && *end == '\0';
    if (!isWhole || errno || number != static_cast<long long>(static_cast<Number>(number)))
        Refuse(exchange, dialog_text::WholeNumber);
    value = static_cast<Number>(number);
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
    return theFilledDialog && theFilledDialog == dialog->GetSafeHwnd();
}

BOOL CWnd::UpdateData(BOOL saveAndValidate)
{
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
    m_isEdit = true;
    return control;
}

void CDataExchange::LimitText(int units)
{
    if (m_last && m_isEdit)
        m_last->SendMessage(m_last->SendMessage(WM_GETDLGCODE) & DLGC_HASSETSEL ? EM_LIMITTEXT : CB_LIMITTEXT,
            static_cast<WPARAM>(units));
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

void DDX_Text(CDataExchange* exchange, int id, int& value)
{
    ExchangeWholeNumber(exchange, id, value);
}
void DDX_Text(CDataExchange* exchange, int id, UINT& value)
{
    ExchangeWholeNumber(exchange, id, value);
}

void DDX_Text(CDataExchange* exchange, int id, double& value)
{
    auto* control = exchange->PrepareEditCtrl(id);
    if (!exchange->m_bSaveAndValidate)
        return SetText(control, ShortNumber(value));
    auto text = ToPlainNumber(GetText(control)).Trim();
    char* end = nullptr;
    double number = std::strtod(text, &end);
    if (end == text.GetString() || *end || !std::isfinite(number))
        Refuse(exchange, dialog_text::Number);
    value = number;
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

void DDX_CBIndex(CDataExchange* exchange, int id, int& index)
{
    ExchangeIndex(exchange, exchange->PrepareCtrl(id), CB_GETCURSEL, CB_SETCURSEL, index);
}

void DDX_LBIndex(CDataExchange* exchange, int id, int& index)
{
    ExchangeIndex(exchange, exchange->PrepareCtrl(id), LB_GETCURSEL, LB_SETCURSEL, index);
}

void DDX_CBString(CDataExchange* exchange, int id, CString& value)
{
    auto* control = exchange->PrepareCtrl(id);
    if (exchange->m_bSaveAndValidate)
        value = GetText(control);
    else if (auto found = control->SendMessage(
                 CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(value.GetString()));
        found >= 0)
        control->SendMessage(CB_SETCURSEL, static_cast<WPARAM>(found));
    else
        control->SetWindowText(value);
}

void DDV_MinMaxInt(CDataExchange* exchange, int value, int low, int high)
{
    DDV_MinMaxDouble(exchange, value, low, high);
}

void DDV_MinMaxDouble(CDataExchange* exchange, double value, double low, double high)
{
    if (!exchange->m_bSaveAndValidate || (value >= low && value <= high))
        return;
    CString text = dialog_text::Range;
    text.Replace("%1", ShortNumber(low));
    text.Replace("%2", ShortNumber(high));
    Refuse(exchange, text);
}

void DDV_MaxChars(CDataExchange* exchange, const CString& value, int units)
{
    // The field itself refuses what would be too long.
    if (!exchange->m_bSaveAndValidate)
        return exchange->LimitText(units);
    if (MbLen(value) <= units)
        return;
    CString text;
    text.Format(CString(dialog_text::Length), units);
    Refuse(exchange, text);
}
