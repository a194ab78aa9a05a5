#include "alerts/signal/pane/settings/SignalLimits.h"

#include "libs/market/Exchanges.h"
#include "pages/settings/AlertChoiceGroup.h"

namespace {

constexpr int FirstCheck = 1198, FirstBox = 1121, FirstUpDown = 1245, FirstUnit = 1151;
constexpr int Lowest = 1;

int GetMarketOf(std::size_t category)
{
    return category == SignalSettings::Taiwan  ? market::ExchangeTaiwan
        : category == SignalSettings::HongKong ? market::ExchangeHongKong
                                               : market::ExchangeShanghai;
}

template <class Settings> auto& LimitsOf(Settings& settings, CSignalLimits::Kind kind)
{
    return kind == CSignalLimits::Price ? settings.price : settings.averageVolume;
}

}

CSignalLimits::Range CSignalLimits::GetRange() const
{
    return m_kind == Price ? Range { 999999, 2 } : Range { 100000, 0 };
}

int CSignalLimits::GetCheck(std::size_t row) const
{
    return FirstCheck + m_firstRow + static_cast<int>(row);
}

void CSignalLimits::Exchange(CDataExchange* exchange)
{
    auto [highest, decimals] = GetRange();
    for (std::size_t row = 0; row < m_boxes.size(); ++row) {
        if (exchange->m_bSaveAndValidate && !IsOn(row))
            continue;
        auto id = FirstBox + m_firstRow + static_cast<int>(row);
        auto value = m_values[row];
        DDX_SpinBox(exchange, id, m_boxes[row], Lowest, highest, decimals, value);
        DDV_MinMaxSpinBox(exchange, id, m_boxes[row], Lowest, highest, decimals);
        m_values[row] = value;
    }
}

void CSignalLimits::Show(const SignalSettings& settings, bool hidesOthers)
{
    auto markets = CAlertChoiceGroup::GetMarkets(CAlertChoiceGroup::SignalAlerts);
    for (std::size_t row = 0; row < m_boxes.size(); ++row) {
        auto& limit = LimitsOf(settings, m_kind)[row];
        auto isOffered = markets.contains(GetMarketOf(row));
        auto offset = m_firstRow + static_cast<int>(row);
        for (auto id : { FirstCheck, FirstBox, FirstUpDown, FirstUnit }) {
            auto* control = m_dialog.GetDlgItem(id + offset);
            if (!control)
                continue;
            control->EnableWindow(isOffered);
            if (hidesOthers)
                control->ShowWindow(isOffered ? SW_SHOWNA : SW_HIDE);
        }
        m_dialog.CheckDlgButton(GetCheck(row), limit.isOn);
        m_values[row] = std::max(limit.lowest, Lowest);
        m_boxes[row].SetValue(m_values[row]);
        m_boxes[row].EnableWindow(isOffered && limit.isOn);
    }
}

// A row that is off keeps its number for the next time.
void CSignalLimits::Write(SignalSettings& settings) const
{
    for (std::size_t row = 0; row < m_boxes.size(); ++row) {
        auto& limit = LimitsOf(settings, m_kind)[row];
        limit.isOn = IsOn(row);
        if (limit.isOn)
            limit.lowest = m_values[row];
    }
}

void CSignalLimits::OnControl(int id, int notification)
{
    auto row = id - GetCheck(0);
    if (notification == BN_CLICKED && row >= 0 && row < std::ssize(m_boxes))
        m_boxes[row].EnableWindow(IsOn(static_cast<std::size_t>(row)));
}

BOOL CSignalLimitDlg::OnInitDialog()
{
    auto result = CDialog::OnInitDialog();
    m_limits.Show(m_settings, true);
    return result;
}

BOOL CSignalLimitDlg::OnCommand(WPARAM wParam, LPARAM lParam)
{
    m_limits.OnControl(LOWORD(wParam), HIWORD(wParam));
    return CDialog::OnCommand(wParam, lParam);
}

void CSignalLimitDlg::OnOK()
{
    if (!UpdateData(TRUE))
        return;
    m_limits.Write(m_settings);
    EndDialog(IDOK);
}
