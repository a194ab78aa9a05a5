/*
 * Edits a copy of a strategy record in a grid of legs and two boxes for the alert points.
 * OnInitDialog fills a row for each leg that doesn't close others, and OnOK walks the legs in the
 * same order to write the rows back. The caller's record is untouched; it has to fetch the result
 * after IDOK.
 */
#include "trade/strategy/StrategyRecordEditSetting.h"

#include "libs/orders/OrderUtil.h"
#include "libs/tradegrid/EditCells.h"
#include "trade/strategy/StrategyColumns.h"

namespace {

enum : int { ProfitField = 1121, LossField = 1122, Placeholder = 1151 };
enum { Product, Cost, Volume };

constexpr int MostMoney = 100'000'000, MoneyStep = 100;
constexpr double MostContracts = 1000;

}

// The boxes hold whole numbers, so a stored point of 1500.75 is shown as 1500.
CStrategyRecordEditSetting::CStrategyRecordEditSetting(const CStrategyRecord& record, CWnd* parent)
    : CDialog(26014, parent)
    , m_record(record)
    , m_profit(static_cast<int>(record.Profit))
    , m_loss(static_cast<int>(record.Loss))
{
}

BOOL CStrategyRecordEditSetting::OnInitDialog()
{
    m_grid.ReplacePlaceholder(this, Placeholder);
    CCustomReportHeader::InitHeader(&m_grid, StrategyRecordEditColumns);
    m_grid.AllowEdit(TRUE);
    for (auto& unit : m_record.Units) {
        // OnOK has to skip the same units, or the rows would be written to the wrong legs.
        if (unit.Closes) // an order that ends what the others hold
            continue;
        COrder order;
        COrderUtil::SetSymbol(order, unit.ProdID);
        auto* row = m_grid.AddRecord(new CXTPReportRecord);
        // The items are added in the order of Product, Cost and Volume, by which OnOK finds them.
        row->AddItem(new CReportRecordItemProdID(order.FormatSymbolString(0), unit.ProdID))->SetEditable(FALSE);
        row->AddItem((new CQotRecItemEdit(unit.Price))->SetDP(2)->SetCanMinus(false));
        row->AddItem((new CQotRecItemEdit(unit.Vol))->SetMost(MostContracts));
    }
    m_grid.Populate();
    m_grid.AdjustColWidth();
    CDialog::OnInitDialog();
    for (auto* box : { &m_profitBox, &m_lossBox })
        box->SetDelta(MoneyStep);
    return TRUE;
}

void CStrategyRecordEditSetting::DoDataExchange(CDataExchange* exchange)
{
    CDialog::DoDataExchange(exchange);
    DDX_SpinBox(exchange, ProfitField, m_profitBox, 0, MostMoney, 0, m_profit);
    DDV_MinMaxSpinBox(exchange, ProfitField, m_profitBox, 0, MostMoney, 0);
    DDX_SpinBox(exchange, LossField, m_lossBox, 0, MostMoney, 0, m_loss);
    DDV_MinMaxSpinBox(exchange, LossField, m_lossBox, 0, MostMoney, 0);
}

void CStrategyRecordEditSetting::OnOK()
{
    // Commit comes first, so that a cell still being edited counts. If it or the check of the
    // boxes fails, the dialog stays open and m_record is unchanged.
    if (!m_grid.GetEditor()->Commit() || !UpdateData())
        return;
    m_record.Profit = m_profit;
    m_record.Loss = m_loss;
    // `index` counts rows, not units: with a closing unit between two others, rows 0 and 1 belong
    // to units 0 and 2.
    for (int index = 0; auto& unit : m_record.Units) {
        if (unit.Closes)
            continue;
        auto* row = m_grid.GetRecords()->GetAt(index++);
        unit.Price = static_cast<CQotRecItemEdit*>(row->GetItem(Cost))->GetValue();
        unit.Vol = static_cast<int>(static_cast<CQotRecItemEdit*>(row->GetItem(Volume))->GetValue());
    }
    EndDialog(IDOK);
}
