#include "pages/settings/ThresholdGroup.h"

#include "libs/market/Exchanges.h"
#include "libs/orders/DealMgr.h"
#include "libs/quotes/RwProxy.h"
#include "platform/ctl/button.h"
#include "services/LoginItems.h"

namespace {

bool HasOverseasAccount()
{
    return DealMgr()->GetAccountSupportTrade(DealMgr()->GetActServiceTSID()) & GX_SUPPORT_OVERSEAS;
}

}

CThresholdGroup::CThresholdGroup(CModePropertyPage& page, std::vector<Row> rows, Options options)
    : CControlGroup(page)
    , m_rows(std::move(rows))
    , m_options(options)
    , m_boxes(m_rows.size())
{
    for (auto& row : m_rows)
        m_values.push_back(row.lowest);
}

void CThresholdGroup::Exchange(CDataExchange* exchange)
{
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        auto& [market, kind, check, box, upDown, unit, lowest, highest, step] = m_rows[i];
        if (exchange->m_bSaveAndValidate && !IsChecked(check))
            continue;
        auto value = m_values[i];
        DDX_DeltaSpinBox(exchange, box, m_boxes[i], lowest, highest, 0, value);
        DDV_MinMaxDeltaSpinBox(exchange, box, m_boxes[i], lowest, highest, 0);
        m_boxes[i].SetDelta(step);
        m_values[i] = value;
    }
}

void CThresholdGroup::OnControl(int id, int notification)
{
    auto row = std::ranges::find(m_rows, id, &Row::check);
    if (row != m_rows.end() && notification == BN_CLICKED)
        EnableValue(static_cast<std::size_t>(row - m_rows.begin()));
}

void CThresholdGroup::EnableValue(std::size_t row)
{
    if (m_options.locksUnticked)
        m_boxes[row].EnableWindow(IsChecked(m_rows[row].check));
}

void CThresholdGroup::ShowPermittedRows()
{
    auto exchanges = RwGetExch();
    if (exchanges.empty()) // not known yet
        return;
    auto entitlements = GetEntitlements(EntitlementKind::Exchange);
    auto isPermitted = [&](int market) {
        return std::ranges::find(exchanges, market, &RwExch::id) != exchanges.end()
            && std::ranges::any_of(entitlements, [&](auto& entitlement) { return std::atoi(entitlement.id) == market; })
            && (market == market::ExchangeTaiwan || !m_options.needsOverseasAccount || HasOverseasAccount());
    };
    for (auto& row : m_rows) {
        auto isShown = isPermitted(row.market);
        for (auto id : { row.check, row.value, row.upDown, row.unit }) {
            if (auto* control = id ? m_page.GetDlgItem(id) : nullptr) {
                control->ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
                control->EnableWindow(isShown);
            }
        }
    }
}

void CThresholdGroup::SetConditions(const std::vector<CFieldParamRecord>& conditions)
{
    m_former = conditions;
    ShowPermittedRows();
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        auto& row = m_rows[i];
        auto found = std::ranges::find_if(
            conditions, [&](auto& record) { return record.market == row.market && record.kind == row.kind; });
        auto isKnown = found != conditions.end();
        Check(row.check, isKnown && found->enabled);
        m_values[i] = isKnown && !found->params.empty() ? found->params[0] : row.lowest;
        m_boxes[i].SetValue(m_values[i]);
        EnableValue(i);
    }
}

std::vector<CFieldParamRecord> CThresholdGroup::GetConditions() const
{
    std::vector<CFieldParamRecord> conditions;
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        auto& row = m_rows[i];
        auto isOn = IsChecked(row.check);
        auto& condition = conditions.emplace_back(CFieldParamRecord { row.market, row.kind, isOn });
        auto former = std::ranges::find_if(
            m_former, [&](auto& record) { return record.market == row.market && record.kind == row.kind; });
        if (isOn)
            condition.params = { m_values[i] };
        else if (former != m_former.end())
            condition.params = former->params;
    }
    return conditions;
}
