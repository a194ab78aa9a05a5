#include "trade/holdings/StatementView.h"

#include "libs/qoTrade/DealMgr.h"
#include "trade/records/LinkedRec.h"

namespace {

constexpr UINT TemplateId = 660;

// The totals stay at the end, whichever way the rows are sorted.
template <class Cell> class StatementCell : public Cell {
public:
    using Cell::Cell;

    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override
    {
        int order = this->IsBold() - other->IsBold();
        if (order == 0)
            return Cell::Compare(column, other);
        auto* header = dynamic_cast<CCustomReportHeader*>(this->GetRecord()->GetControl()->GetReportHeader());
        return header && header->GetSortStatus() < 0 ? -order : order;
    }
};

class StatementRec : public CLinkedTradeRec {
public:
    StatementRec(const Statement& statement, const Statement::Row& row, bool isTotal)
    {
        for (std::size_t i = 0; i < row.size(); ++i) {
            auto* cell = AddCell(row[i], statement.columns[i].IsNumber());
            cell->SetBold(isTotal);
            if (row[i].tone != GX_BS_NONE)
                cell->SetTextColor(GetSideColor(row[i].tone));
        }
    }

private:
    CXTPReportRecordItem* AddCell(const Statement::Cell& cell, bool isNumber)
    {
        if (!isNumber)
            return AddItem(new StatementCell<CQotBaseRecItemText>(cell.text));
        auto* number = new StatementCell<CReportRecordItemNumber>(cell.value);
        number->SetInvalidValueShowSpace(TRUE);
        return AddItem(number);
    }
};

CString FormatDay(CalendarDay day)
{
    return FormatText("%04d%02d%02d", day.year, day.month, day.day);
}

}

CStatementView::CStatementView(Statement statement)
    : CAccountGridView(TemplateId)
    , m_statement(std::move(statement))
{
}

std::vector<int> CStatementView::GetTools() const
{
    if (m_statement.takesDates)
        return { AccountBox, FirstDay, LastDay, QueryButton };
    return CAccountGridView::GetTools();
}

CWnd& CStatementView::CreateContent()
{
    for (UINT id = FirstDay; auto* day : { &m_firstDay, &m_lastDay }) {
        day->SubclassDlgItem(id++, this);
        day->ShowWindow(m_statement.takesDates ? SW_SHOWNA : SW_HIDE);
    }
    CAccountGridView::CreateContent();
    for (int item = 0; auto& described : m_statement.columns) {
        auto* column = new CQotReportCol;
        int alignment = described.IsNumber()            ? AlignRight
            : described.kind == Statement::Kind::Symbol ? AlignLeft
                                                        : AlignCenter;
        column->Init(item++, described.caption, 60, FALSE, -1, TRUE, alignment, FALSE, TRUE, TRUE);
        m_grid.AddColumn(column);
    }
    return m_grid;
}

// Its dates end on the broker's trading day.
void CStatementView::OnAccountChanged()
{
    CAccountGridView::OnAccountChanged();
    if (!GetAccount() || std::exchange(m_hasDates, true))
        return;
    int kind = GetAccount()->kind;
    auto trading = DealMgr()->GetTSObject()->GetTDate(kind == GX_ACCOUNT_FUTOPT ? GXP_DATE_FUTOPT
            : kind == GX_ACCOUNT_OVERSEAS                                       ? GXP_DATE_OVERSEAS
                                                                                : GXP_DATE_STOCK);
    auto last = trading ? CalendarDay { trading->date / 10000, trading->date / 100 % 100, trading->date % 100 }
                        : CalendarDay::Today();
    m_firstDay.SetDate(last.AddMonths(-m_statement.months));
    m_lastDay.SetDate(last);
}

CComPtr<ITSRequest> CStatementView::MakeRequest(ITSObject& service, bool)
{
    CComPtr<ITSParam> parameters;
    GxPCreateTSParam(&parameters);
    if (m_statement.takesDates) {
        auto [first, last] = std::minmax({ m_firstDay.GetDate(), m_lastDay.GetDate() });
        parameters->values = { FormatDay(first), FormatDay(last), "" };
    }
    CComPtr<ITSRequest> request;
    GxPRequest_Command(&service, &request, m_statement.market, m_statement.command, parameters);
    return request;
}

void CStatementView::ShowAnswer(ITSResult& result)
{
    m_rows = m_statement.ReadRows(result.GetXML(), MakeOrder().TSID);
    ShowRows();
}

void CStatementView::AddRows()
{
    for (auto& row : m_rows)
        m_grid.AddRecord(new StatementRec(m_statement, row, false));
    if (auto totals = m_statement.GetTotals(m_rows))
        m_grid.AddRecord(new StatementRec(m_statement, *totals, true));
}
