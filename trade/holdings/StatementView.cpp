/*
 * Shows one of the broker's tables for an account in a grid, and sends what the buttons of its
 * rows ask for. An answer goes through Statement::ReadRows into m_rows; RenewNumbers then tries to
 * write it into the records that stand, and where it can't, ShowRows has the list made anew with
 * the records from AddRows. A click goes from OnAction, which checks the entered amount, to Send,
 * which asks the user and hands the action to DealMgr. The position of a column in the statement
 * is also that of its cell in a row and of its item in a record, and all these steps rely on it.
 */
#include "trade/holdings/StatementView.h"

#include "libs/orders/BrokerActions.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/program/Script.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/ActionCells.h"
#include "platform/text/number.h"
#include "trade/rows/LinkedRec.h"

#include <cmath>

BEGIN_MESSAGE_MAP(CStatementView, CAccountGridView)
ON_NOTIFY(QOT_NM_REPORT_BUTTON, CQotReportCtrl::UsualId, OnAction)
END_MESSAGE_MAP()

namespace {

constexpr UINT StatementTemplateId = 660;

enum : UINT { MissingAmountText = 45705, ExcessiveAmountText = 45710 };

// The totals stay at the end, whichever way the rows are sorted.
template <class Cell> class StatementCell : public Cell {
public:
    using Cell::Cell;

    // Totals are the bold records. Against a plain row a total gives 1 and so comes after it, the
    // other way round it is -1, and two of the same sort are left to the cell's own comparison.
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override
    {
        int order = this->IsBold() - other->IsBold();
        if (order == 0)
            return Cell::Compare(column, other);
        // A descending sort turns the result round, so the sign is turned here beforehand: the 1
        // of a total becomes -1, and the total still ends up last.
        auto* header = dynamic_cast<CCustomReportHeader*>(this->GetRecord()->GetControl()->GetReportHeader());
        return header && header->GetSortStatus() < 0 ? -order : order;
    }
};

// Starts as NAN, which is shown as a blank, so that OnAction can tell an entry without an amount
// from a number.
class EntryCell : public CReportRecordItemNumber {
public:
    EntryCell()
        : CReportRecordItemNumber(NAN)
    {
        SetInvalidValueShowSpace(TRUE);
        SetEditable(TRUE);
    }

    BOOL OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text) override
    {
        // Text that can't be read counts as 0 and is refused together with 0 and negative amounts.
        // The upper limit isn't known to the cell; OnAction checks it at the click.
        return CReportRecordItemNumber::OnValidateEdit(args, text) && ReadNumber(text).value_or(0) > 0;
    }
};

class StatementRec : public CLinkedTradeRec {
public:
    // The row must not have more cells than the statement has columns. One item is added for each
    // cell, in order, as Renew and OnAction find items by the position of their column.
    StatementRec(const Statement& statement, const Statement::Row& row, bool isTotal)
        : m_row(row)
    {
        for (std::size_t i = 0; i < row.size(); ++i) {
            auto* cell = AddCell(row[i], statement.columns[i]);
            cell->SetBold(isTotal);
            if (row[i].tone != GX_BS_NONE)
                cell->SetTextColor(GetSideColor(row[i].tone));
        }
    }

    const Statement::Row& GetRow() const { return m_row; }
    // Compares texts and the number of actions, cell by cell, but not the values. Buttons are made
    // once with the record, so a row that gains or loses an action needs a new record.
    bool IsSameBut(const Statement::Row& numbers) const
    {
        auto countActions = [](auto& cell) { return cell.actions.size(); };
        return std::ranges::equal(m_row, numbers, {}, &Statement::Cell::text, &Statement::Cell::text)
            && std::ranges::equal(m_row, numbers, {}, countActions, countActions);
    }
    void Renew(const Statement& statement, const Statement::Row& row)
    {
        // The whole row is replaced, not just what is shown: the next click takes its limit and
        // its parameters from here.
        m_row = row;
        for (int i = 0; auto& column : statement.columns) {
            // An entry is left out because its item holds what the user typed, while the value in
            // the row is its limit. The other number columns were made by AddNumber, which is what
            // the cast relies on.
            if (column.IsNumber() && column.kind != Statement::Kind::Entry)
                static_cast<CReportRecordItemNumber*>(GetItem(i))->SetValue(row[static_cast<std::size_t>(i)].value);
            ++i;
        }
    }
    void ClearEntries()
    {
        for (int i = 0; i < GetItemCount(); ++i) {
            if (auto* entry = dynamic_cast<EntryCell*>(GetItem(i)))
                entry->SetValue(NAN);
        }
    }

private:
    CXTPReportRecordItem* AddCell(const Statement::Cell& cell, const Statement::Column& column)
    {
        if (column.kind == Statement::Kind::Actions)
            return AddItem(new CQotRecItemButton(MakeButtons(cell.actions)));
        if (column.kind == Statement::Kind::Entry)
            return AddItem(new EntryCell);
        auto* item = column.IsNumber() ? AddNumber(cell) : AddItem(new StatementCell<CQotBaseRecItemText>(cell.text));
        // The grid as a whole allows editing as soon as one column is an entry, so the other cells
        // have to refuse it themselves.
        item->SetEditable(FALSE);
        return item;
    }

    CXTPReportRecordItem* AddNumber(const Statement::Cell& cell)
    {
        auto* number = new StatementCell<CReportRecordItemNumber>(cell.value, cell.decimals);
        number->SetInvalidValueShowSpace(TRUE);
        return AddItem(number);
    }

    static CActionArgs MakeButtons(const std::vector<Statement::Action>& actions)
    {
        CActionArgs buttons;
        // The number of a button is the index of its action in the cell; OnAction uses it to find
        // the action again.
        for (UINT number = 0; auto& action : actions)
            buttons.push_back(CTextArgs(number++, action.name));
        return buttons;
    }

    Statement::Row m_row;
};

std::vector<StatementRec*> ListRecords(CXTPReportControl& grid)
{
    std::vector<StatementRec*> records;
    for (int i = 0; i < grid.GetRecords()->GetCount(); ++i)
        records.push_back(static_cast<StatementRec*>(grid.GetRecords()->GetAt(i)));
    return records;
}

// With what is shown of the row, and whose it is: the list may have followed an order to another client.
bool ConfirmAction(
    const CString& name, const CString& account, const Statement& statement, CXTPReportRecord& record, CWnd* parent)
{
    CTableDialog dialog(trade_text::Text(trade_text::ConfirmTitle), parent);
    dialog.SetHeadline(FormatText(GetString(texts::AreYouSure), name));
    dialog.SetButtons(trade_text::Text(trade_text::Confirm, name), Tone::Accent);
    dialog.AddFact(trade_text::Text(trade_text::Account), account);
    // The item is counted for the column of buttons as well, although it isn't shown; otherwise
    // the captions after it would stand beside the wrong columns. An entry appears with the amount
    // that was typed.
    for (int item = 0; auto& column : statement.columns) {
        auto caption = record.GetItem(item++)->GetCaption();
        if (column.kind != Statement::Kind::Actions)
            dialog.AddFact(column.caption, caption);
    }
    return qoDoModal(&dialog) == IDOK;
}

CString FormatDay(CalendarDay day)
{
    return FormatText("%04d%02d%02d", day.year, day.month, day.day);
}

}

CStatementView::CStatementView(Statement statement)
    : CAccountGridView(StatementTemplateId)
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
    // The ids of the two boxes follow each other. Both are attached even when they stay hidden,
    // since FollowTradingDay reads and sets them before each request.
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
        bool isEditable = described.kind == Statement::Kind::Entry;
        column->Init(item++, described.caption, 60, FALSE, -1, TRUE, alignment, isEditable, TRUE, TRUE);
        m_grid.AddColumn(column);
    }
    m_grid.AllowEdit(HasEntries());
    return m_grid;
}

// Those that the statement spans end on the broker's trading day.
CStatementView::Days CStatementView::GetUsualDays() const
{
    auto trading = DealMgr()->GetTSObject()->GetTDate(DateTypeOfAccount(GetAccount()->kind));
    // The broker's day is one number: 20250314 gives 2025, then 202503 % 100 = 3, then 14. Without
    // a trading day the calendar's today takes its place.
    auto last = trading ? CalendarDay { trading->date / 10000, trading->date / 100 % 100, trading->date % 100 }
                        : CalendarDay::Today();
    return { last.AddMonths(-m_statement.months), last };
}

// What the user has chosen stays. A first day that he chose has today as its end, tomorrow as well.
void CStatementView::FollowTradingDay()
{
    // Before the first request m_usualDays is still empty, and both boxes count as untouched and
    // get filled. Both comparisons must come before m_usualDays is overwritten, as they need the
    // days that were set last time.
    bool isLastUsual = m_usualDays == Days() || m_lastDay.GetDate() == m_usualDays.second;
    bool isFirstUsual = m_usualDays == Days() || m_firstDay.GetDate() == m_usualDays.first;
    m_usualDays = GetUsualDays();
    if (!isLastUsual)
        return;
    m_lastDay.SetDate(m_usualDays.second);
    if (isFirstUsual)
        m_firstDay.SetDate(m_usualDays.first);
}

CComPtr<ITSRequest> CStatementView::MakeRequest(ITSObject& service, bool)
{
    // Comes before the boxes are read, so that a request after a change of the trading day already
    // asks for the new one.
    FollowTradingDay();
    CComPtr<ITSParam> parameters;
    GxPCreateTSParam(&parameters);
    if (m_statement.takesDates) {
        // Days entered the wrong way round are put in order. With a list, minmax returns copies,
        // so the two dates outlive the temporaries they came from.
        auto [first, last] = std::minmax({ m_firstDay.GetDate(), m_lastDay.GetDate() });
        parameters->values = { FormatDay(first), FormatDay(last), "" };
    }
    CComPtr<ITSRequest> request;
    GxPRequest_Command(&service, &request, m_statement.market, m_statement.command, parameters);
    return request;
}

void CStatementView::ShowAnswer(ITSResult& result)
{
    m_rows = m_statement.ReadRows(InUsersScript(result.GetXML()), MakeOrder().TSID);
    if (!RenewNumbers())
        ShowRows();
}

// What the user is entering stays.
bool CStatementView::RenewNumbers()
{
    auto records = ListRecords(m_grid);
    // Only a list with entries is worth keeping. It must have the same rows in the same order; a
    // total is a record too, but not in m_rows, so a list with totals is made anew.
    if (!HasEntries() || records.empty() || !std::ranges::equal(records, m_rows, &StatementRec::IsSameBut))
        return false;
    for (std::size_t i = 0; i < records.size(); ++i)
        records[i]->Renew(m_statement, m_rows[i]);
    m_grid.RedrawControl();
    return true;
}

bool CStatementView::HasEntries() const
{
    return std::ranges::count(m_statement.columns, Statement::Kind::Entry, &Statement::Column::kind) > 0;
}

// An amount that was accepted doesn't stand ready for the next click.
void CStatementView::ClearEntries(const Statement::Row& sent)
{
    // The row is looked for by its content, since the list may have been made anew between the
    // click and the broker's answer. Where several rows agree, the entries of all of them are
    // cleared.
    for (auto* record : ListRecords(m_grid)) {
        if (record->IsSameBut(sent))
            record->ClearEntries();
    }
    m_grid.RedrawControl();
}

void CStatementView::AddRows()
{
    for (auto& row : m_rows)
        m_grid.AddRecord(new StatementRec(m_statement, row, false));
    for (auto& total : m_statement.GetTotals(m_rows))
        m_grid.AddRecord(new StatementRec(m_statement, total, true));
}

// ---- What a row can have done --------------------------------------------------------------------------------------

void CStatementView::Tell(const CString& text, UINT icon)
{
    qoShowMessageStr(this, text, MB_OK | icon);
}

void CStatementView::OnAction(NMHDR* header, LRESULT*)
{
    auto& click = *reinterpret_cast<QOT_NM_REPORTBUTTON*>(header);
    auto* record = click.row ? dynamic_cast<StatementRec*>(click.row->GetRecord()) : nullptr;
    // The question runs its own message loop, so a click on the grid can still arrive behind it;
    // m_isAsking drops it.
    if (!record || m_isAsking)
        return;
    auto& cell = record->GetRow()[click.column->GetItemIndex()];
    // A copy, because the amount is put into its parameters below. The row keeps the placeholder
    // for the next click.
    auto action = cell.actions.at(click.action);
    for (std::size_t i = 0; i < m_statement.columns.size(); ++i) {
        if (m_statement.columns[i].kind != Statement::Kind::Entry)
            continue;
        double amount = static_cast<EntryCell*>(record->GetItem(static_cast<int>(i)))->GetValue();
        if (std::isnan(amount))
            return Tell(FormatText(GetString(MissingAmountText), m_statement.columns[i].caption), MB_ICONWARNING);
        // The value of an entry's cell is the most that can be asked for; exactly that much is
        // still accepted.
        if (double most = record->GetRow()[i].value; amount > most) {
            auto limit = COrderUtil::ConvertNumber(FormatText("%.15g", most));
            return Tell(
                FormatText(GetString(ExcessiveAmountText), m_statement.columns[i].caption, limit), MB_ICONWARNING);
        }
        // %.15g writes the plain number, 25000 for an entry of 25,000. Parameters other than the
        // placeholder stay as the row gave them.
        std::ranges::replace(
            action.parameters, CString(Statement::EnteredAmount), CString(FormatText("%.15g", amount)));
    }
    Send(action, *record);
}

// Account and values are those of the question, whatever happens behind it.
void CStatementView::Send(const Statement::Action& action, CXTPReportRecord& record)
{
    // The view may be destroyed while the question is open or the action is sent; the guard tells
    // whether m_isAsking still exists to be reset.
    WindowGuard alive(this);
    m_isAsking = true;
    auto account = *GetAccount();
    // A copy, as the record may be gone by the time the broker accepts. The callback that clears
    // the entry takes it by value for the same reason.
    auto row = static_cast<StatementRec&>(record).GetRow();
    DealMgr()->SendAction(
        { MakeOrder().TSID, account, action.name, action.market, action.command, action.parameters,
            [this, row] { ClearEntries(row); } },
        [&] { return ConfirmAction(action.name, account.dispId, m_statement, record, this); }, this);
    if (alive)
        m_isAsking = false;
}
