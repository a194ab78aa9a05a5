#pragma once

#include "platform/ctl/edit.h"
#include "platform/ctl/spin.h"
#include "platform/dlg/ddx.h"
#include "platform/win/control.h"

// Takes digits, one sign and one point, typed, pasted or composed.
class CNumEdit : public CEdit {
public:
    DECLARE_DYNCREATE(CNumEdit)

    double GetNumber() const; // 0 for a text without one
    void SetNumber(double value);

protected:
    void PreSubclassWindow() override { ModifyStyle(0, ES_DECIMAL); }
    // Whether the text may stand there.
    virtual bool Accepts(const CString& text) const;
    virtual CString GetComplaint() const; // about a text that it doesn't accept

    LRESULT OnTakeInput(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()
};

// Arrows with steps of any size. The number stands in the field beside them.
class CNumSpinCtrl : public CSpinButtonCtrl {
public:
    DECLARE_DYNCREATE(CNumSpinCtrl)

    void SetRange(double low, double high);
    void SetStep(double step) { m_step = step; }
    void SetValue(double value);
    double GetValue() const;

protected:
    void OnDeltaPos(NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

private:
    double m_low = 0;
    double m_high = 100;
    double m_step = 1;
};

// A field for a number with a fixed count of decimals, which the program sees as an integer without its point.
class CQOSpinBox : public CNumEdit, private MessageObserver {
public:
    DECLARE_DYNCREATE(CQOSpinBox)

    ~CQOSpinBox() override { LeaveArrows(); }

    void SetRange(int low, int high);
    void SetDP(int decimals);
    // Nothing above the range can be typed, and the range check is for this one.
    void SetUseInnerMinMax(BOOL use) { m_usesOwnRange = use; }
    void SetValue(int value);
    int GetValue() const;
    std::optional<int> ReadValue() const; // none: no number
    void SetDelta(int step) { m_step = step; } // of the arrows

    // The arrows beside the field work for it from now on.
    void TakeArrows();

protected:
    bool Accepts(const CString& text) const override;
    CString GetComplaint() const override;
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    friend void CheckSpinBox(CDataExchange* exchange, int editId, CQOSpinBox& box, int low, int high, int decimals);
    void Step(int direction);
    CString Format(int value) const;

    // What the arrows tell the dialog.
    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;
    void LeaveArrows();

    HWND m_arrows = nullptr;
    HWND m_dialog = nullptr;
    int m_low = 0;
    int m_high = 100;
    int m_decimals = 0;
    int m_step = 1;
    BOOL m_usesOwnRange = FALSE;
};

class CDeltaSpinBox : public CQOSpinBox {
public:
    DECLARE_DYNCREATE(CDeltaSpinBox)
};

void DDX_SpinBox(CDataExchange* exchange, int editId, CQOSpinBox& box, int low, int high, int decimals, int& value);
// Tells the user the range, and ends the exchange, when the field's value lies outside.
void DDV_MinMaxSpinBox(CDataExchange* exchange, int editId, CQOSpinBox& box, int low, int high, int decimals);
inline void DDX_DeltaSpinBox(
    CDataExchange* exchange, int editId, CDeltaSpinBox& box, int low, int high, int decimals, int& value)
{
    DDX_SpinBox(exchange, editId, box, low, high, decimals, value);
}
inline void DDV_MinMaxDeltaSpinBox(
    CDataExchange* exchange, int editId, CDeltaSpinBox& box, int low, int high, int decimals)
{
    DDV_MinMaxSpinBox(exchange, editId, box, low, high, decimals);
}
