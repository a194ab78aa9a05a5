/*
 * Binds the signals page of a quote pane: a box for the message column, the chosen and ticked
 * alerts handled by the base class, and a threshold row for large trades on each of three
 * exchanges. Show loads them from the settings and Write stores them back.
 */
#include "panes/quote/settings/QuoteSignalGroup.h"

#include "libs/market/Exchanges.h"
#include "panes/quote/QuoteModeData.h"

namespace {

// The same in the sheet and in the wizard.
constexpr int ColumnBox = 1201;
constexpr CAlertChoiceGroup::Ids AlertIds { .market = 1275,
    .strategy = 1276,
    .lists = { .offered = 1227, .chosen = 1228, .add = 1107, .remove = 1108, .up = 1105, .down = 1106 } };

constexpr int LargeTrade = 0; // kind of condition
// Shared by the three threshold rows, whose other numbers differ per exchange.
constexpr int Most = 999999;

}

CQuoteSignalGroup::CQuoteSignalGroup(CModePropertyPage& page)
    : CAlertChoiceGroup(page, AlertIds, QuoteAlerts)
    , m_thresholds(page,
          {
              { market::ExchangeTaiwan, LargeTrade, 1198, 1121, 1245, 1159, 100, Most, 50 },
              { market::ExchangeHongKong, LargeTrade, 1199, 1122, 1246, 1157, 15, Most, 5 },
              { market::ExchangeShanghai, LargeTrade, 1200, 1123, 1247, 1158, 1000, Most, 500 },
          },
          { .needsOverseasAccount = true, .locksUnticked = false })
{
}

void CQuoteSignalGroup::Show(CModeData& settings)
{
    auto& quote = dynamic_cast<CQuoteModeData&>(settings);
    Check(ColumnBox, quote.GetShowMessageField());
    SetAlerts(quote.GetSelectAlertIDs(), quote.GetCheckedAlertIDs());
    m_thresholds.SetConditions(quote.GetAlertConditions());
}

void CQuoteSignalGroup::Write(CModeData& settings)
{
    auto& quote = dynamic_cast<CQuoteModeData&>(settings);
    quote.SetShowMessageField(IsChecked(ColumnBox));
    quote.SetSelectAlertIDs(GetChosenIDs());
    quote.SetCheckedAlertIDs(GetTickedIDs());
    quote.SetAlertConditions(m_thresholds.GetConditions());
    // Comes last, so that it works on the alerts and conditions just stored rather than on the
    // previous ones.
    quote.RebuildCheckedAlertIDs();
}
