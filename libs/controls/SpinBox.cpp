#include "libs/controls/SpinBox.h"

#include "platform/ctl/numberinput.h"
#include "platform/res/texts.h"
#include "platform/text/number.h"

#include <charconv>
#include <cmath>

namespace {

constexpr int LongestText = 40; // longer numbers are no numbers

CString ShortestNumber(double value)
{
    char text[40];
    auto end = std::to_chars(text, std::end(text), value).ptr;
    return CString(std::string_view(text, static_cast<std::size_t>(end - text)));
}

// -, digits, one point.
bool LooksLikeNumber(std::string_view text, bool mayBeNegative, int decimals)
{
    if (text.size() > LongestText)
        return false;
    if (mayBeNegative && text.starts_with('-'))
        text.remove_prefix(1);
    auto point = text.find('.');
    if (point != text.npos && (decimals == 0 || text.size() - point - 1 > static_cast<std::size_t>(decimals)))
        return false;
    return std::ranges::count(text, '.') <= 1
        && std::ranges::all_of(text, [](char each) { return each == '.' || (each >= '0' && each <= '9'); });
}

std::int64_t PowerOfTen(int exponent)
{
    std::int64_t power = 1;
    while (exponent-- > 0)
        power *= 10;
    return power;
}

}

// ---- Numbers only -----------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CNumEdit, CEdit)

BEGIN_MESSAGE_MAP(CNumEdit, CEdit)
ON_MESSAGE(EM_TAKEINPUT, OnTakeInput)
END_MESSAGE_MAP()

bool CNumEdit::Accepts(const CString& text) const
{
    constexpr int AnyDecimals = 20;
    return LooksLikeNumber(text, true, AnyDecimals);
}

double CNumEdit::GetNumber() const
{
    CString text;
    GetWindowText(text);
    return ReadNumber(text).value_or(0);
}

void CNumEdit::SetNumber(double value)
{
    SetWindowText(ShortestNumber(value));
}

LRESULT CNumEdit::OnTakeInput(WPARAM, LPARAM lParam)
{
    TakeNumber(
        *this, *reinterpret_cast<CString*>(lParam), [this](auto& text) { return Accepts(text); }, GetComplaint());
    return 0;
}

CString CNumEdit::GetComplaint() const
{
    return dialog_text::Number;
}

// ---- Arrows for any number --------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CNumSpinCtrl, CSpinButtonCtrl)

BEGIN_MESSAGE_MAP(CNumSpinCtrl, CSpinButtonCtrl)
ON_NOTIFY_REFLECT(UDN_DELTAPOS, OnDeltaPos)
END_MESSAGE_MAP()

void CNumSpinCtrl::SetRange(double low, double high)
{
    m_low = low;
    m_high = high;
}

void CNumSpinCtrl::SetValue(double value)
{
    if (auto* field = GetBuddy())
        field->SetWindowText(ShortestNumber(std::clamp(value, m_low, std::max(m_low, m_high))));
}

double CNumSpinCtrl::GetValue() const
{
    auto* field = GetBuddy();
    CString text;
    if (field)
        field->GetWindowText(text);
    return ReadNumber(text).value_or(m_low);
}

void CNumSpinCtrl::OnDeltaPos(NMHDR* header, LRESULT* result)
{
    // Whole steps from 0, so that 0.1 added ten times is 1.
    double steps = std::round(GetValue() / m_step) + reinterpret_cast<NMUPDOWN*>(header)->iDelta;
    double value = std::round(steps * m_step * 1e9) / 1e9;
    SetValue(value);
    *result = 1;
}

// ---- Fixed decimals ---------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CQOSpinBox, CNumEdit)
IMPLEMENT_DYNCREATE(CDeltaSpinBox, CQOSpinBox)

BEGIN_MESSAGE_MAP(CQOSpinBox, CNumEdit)
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CQOSpinBox::TakeArrows()
{
    auto* parent = GetParent();
    for (auto* control = parent && !m_arrows ? parent->GetTopWindow() : nullptr; control;
        control = control->GetNextWindow()) {
        auto* spin = dynamic_cast<CSpinButtonCtrl*>(control);
        if (!spin || spin->GetBuddy() != this)
            continue;
        m_arrows = *spin;
        m_dialog = *parent;
        AddMessageObserver(m_dialog, this);
        return;
    }
}

void CQOSpinBox::LeaveArrows()
{
    if (m_dialog)
        RemoveMessageObserver(m_dialog, this);
    m_arrows = m_dialog = nullptr;
}

void CQOSpinBox::OnDestroy()
{
    LeaveArrows();
    CNumEdit::OnDestroy();
}

bool CQOSpinBox::OnObserved(HWND, UINT message, WPARAM, LPARAM lParam, LRESULT& result)
{
    auto* header = reinterpret_cast<NMHDR*>(lParam);
    if (message != WM_NOTIFY || header->hwndFrom != m_arrows || header->code != UDN_DELTAPOS)
        return false;
    Step(reinterpret_cast<NMUPDOWN*>(header)->iDelta);
    result = 1; // they keep no position of their own
    return true;
}

void CQOSpinBox::SetRange(int low, int high)
{
    m_low = low;
    m_high = std::max(low, high);
}

void CQOSpinBox::SetDP(int decimals)
{
    auto value = m_hWnd ? ReadValue() : std::nullopt;
    bool isChanged = std::exchange(m_decimals, std::clamp(decimals, 0, 9)) != m_decimals;
    if (value && isChanged)
        SetValue(*value);
}

CString CQOSpinBox::Format(int value) const
{
    auto unit = PowerOfTen(m_decimals);
    auto size = std::abs(static_cast<std::int64_t>(value));
    CString text;
    text.Format("%s%lld", value < 0 ? "-" : "", static_cast<long long>(size / unit));
    if (m_decimals == 0)
        return text;
    CString decimals;
    decimals.Format("%0*lld", m_decimals, static_cast<long long>(size % unit));
    return text + "." + decimals;
}

void CQOSpinBox::SetValue(int value)
{
    CString old, text = Format(value);
    if (!m_hWnd)
        return;
    GetWindowText(old);
    if (!(old == text))
        SetWindowText(text);
}

std::optional<int> CQOSpinBox::ReadValue() const
{
    CString text;
    GetWindowText(text);
    auto number = ReadNumber(text);
    auto value = number.value_or(0) * static_cast<double>(PowerOfTen(m_decimals)), whole = std::round(value);
    bool isExact = std::abs(value - whole) < 1e-4;
    return number && isExact && std::abs(whole) <= std::numeric_limits<int>::max()
        ? std::optional(static_cast<int>(whole))
        : std::nullopt;
}

int CQOSpinBox::GetValue() const
{
    return ReadValue().value_or(m_low);
}

void CQOSpinBox::Step(int direction)
{
    auto value = static_cast<std::int64_t>(GetValue()) + static_cast<std::int64_t>(direction) * m_step;
    SetValue(static_cast<int>(std::clamp<std::int64_t>(value, m_low, std::max(m_low, m_high))));
    SetSel(0, -1);
}

bool CQOSpinBox::Accepts(const CString& text) const
{
    if (!LooksLikeNumber(text, m_low < 0, m_decimals))
        return false;
    return !m_usesOwnRange
        || ReadNumber(text).value_or(0) * static_cast<double>(PowerOfTen(m_decimals)) <= m_high + 0.5;
}

CString CQOSpinBox::GetComplaint() const
{
    if (!m_usesOwnRange)
        return m_decimals == 0 ? dialog_text::WholeNumber : dialog_text::Number;
    CString text = dialog_text::Range;
    text.Replace("%1", Format(m_low));
    text.Replace("%2", Format(m_high));
    return text;
}

void DDX_SpinBox(CDataExchange* exchange, int editId, CQOSpinBox& box, int low, int high, int decimals, int& value)
{
    DDX_Control(exchange, editId, box);
    box.TakeArrows();
    box.SetRange(low, high);
    box.SetDP(decimals);
    exchange->PrepareEditCtrl(editId);
    if (exchange->m_bSaveAndValidate)
        value = box.GetValue();
    else
        box.SetValue(value);
}

void CheckSpinBox(CDataExchange* exchange, int editId, CQOSpinBox& box, int low, int high, int decimals)
{
    if (box.m_usesOwnRange) {
        low = box.m_low;
        high = box.m_high;
    }
    exchange->PrepareEditCtrl(editId);
    auto unit = static_cast<double>(PowerOfTen(decimals));
    auto value = box.ReadValue();
    // A text without a number lies outside any range.
    DDV_MinMaxDouble(
        exchange, value ? *value / unit : std::numeric_limits<double>::infinity(), low / unit, high / unit);
}

void DDV_MinMaxSpinBox(CDataExchange* exchange, int editId, CQOSpinBox& box, int low, int high, int decimals)
{
    // What the program fills in is its own affair.
    if (exchange->m_bSaveAndValidate)
        CheckSpinBox(exchange, editId, box, low, high, decimals);
}
