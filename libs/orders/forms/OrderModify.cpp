/*
 * Lets the user change the price of an open order or reduce its quantity, one of the two per
 * dialog as m_nModifyType says. Typing and stepping redraw the facts, and so do quote notices and
 * fills that arrive meanwhile. Apply turns the entry into a changed order or a reason against it;
 * the preview and OK both go through it, so they can't disagree. The outcome is left in m_order,
 * and IDOK says that it holds the change.
 */
#include "libs/orders/forms/OrderModify.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"

#include <cmath>

namespace text = trade_text;
using Format = CTradeFormatUtil;
using text::Text;

namespace {

// The last share can still be reduced by a part of it.
double GetReductionStep(const COrder& order)
{
    // Without the test for an open quantity above 0 the loop would never end on a filled order.
    // With a step of 1 and 0.05 open it goes 1, 0.1, 0.01.
    double step = GetQuantityStep(order), open = order.GetOpenQty();
    while (order.CheckHKUSStatus() && open > 0 && step >= open)
        step /= 10;
    return step;
}

}

// `order` is dereferenced at once, so it can't be null. m_nModifyType has to be right before the
// dialog opens, as OnInitDialog builds the fields by it.
COrderModify::COrderModify(COrder* order, CWnd* parent)
    : CTradeDialog("", parent)
    , m_order(*order)
    , m_key(COrderUtil::GetQuoteSymbol(*order))
{
}

BOOL COrderModify::OnInitDialog()
{
    constexpr int EntryWidth = 170;
    auto action = Text(m_nModifyType == Price ? text::ChangePrice : text::ChangeQty);
    SetHeadline(action + "  " + m_order.FormatSymbolString(m_order.HasTwoLegs() ? 0 : 1), Tone::Accent);
    CTradeDialog::OnInitDialog();
    SetWindowText(action);
    m_facts.Create(*this, 100, false);
    m_entry.onStep = [this](int steps) { Step(steps); };
    m_entry.onEdit = [this] { SetNotes({}), ShowFacts(); };
    m_entry.Create(*this, EntryId, true);
    if (m_nModifyType == Price) {
        // Stays empty where the order has no limit and no price is found, rather than offering 0.
        if (auto price = FindPrice(); price != 0 || m_order.HasLimitPrice())
            m_entry.SetText(PriceSteps(m_order, nullptr).Format(price));
    } else {
        m_entry.SetText(COrderUtil::FormatPrice(GetReductionStep(m_order)));
        m_entry.SetNote(Format::GetUnitName(m_order));
    }
    // The rows and the notes come before the measuring, since the layout is made from their size.
    ShowFacts();
    SetNotes("\n"); // room for a complaint
    auto size = m_facts.GetNaturalSize();
    auto body = LayOut({ size.cx, size.cy + CFormControl::Height + 8 });
    m_facts.MoveWindow(body.left, body.top, body.Width(), body.Height() - CFormControl::Height - 8);
    m_entry.MoveWindow(body.right - EntryWidth, body.bottom - CFormControl::Height, EntryWidth, CFormControl::Height);
    SetCaption(Text(m_nModifyType == Price ? text::NewPrice : text::ReduceBy),
        { body.left + 8, body.bottom - CFormControl::Height, body.right - EntryWidth, body.bottom });
    m_entry.Focus();
    if (auto* center = DealMgr()->GetTradeCenter())
        center->AddNotifyWnd(m_hWnd);
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    // The focus was set here; TRUE would let Windows move it to the first control.
    return FALSE;
}

LRESULT COrderModify::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_TRADE_ORDERS_CHANGED)
        TakeFills();
    else if (message == WM_RW_NOTIFY && IsAboutPrice(DataNotify::FromMessage(wParam, lParam)))
        ShowFacts();
    return CTradeDialog::WindowProc(message, wParam, lParam);
}

bool COrderModify::IsAboutPrice(const DataNotify& notice) const
{
    auto* key = m_key.Get();
    return key && (notice.GetConnCode() || key->IsNotifyForMe(notice)); // an old price is marked
}

// What is filled while the dialog is open counts.
void COrderModify::TakeFills()
{
    // Brings m_order itself up to date, so that later checks count against what is still open.
    if (!DealMgr()->GetTradeCenter()->TakeFills(m_order))
        return;
    ShowFacts();
    if (m_order.GetOpenQty() <= 0)
        SetNotes(Text(text::NothingOpen));
}

void COrderModify::ShowFacts()
{
    std::vector<CFormTable::Row> rows;
    auto add = [&](text::Id label, const CString& value, Tone tone = Tone::Plain) {
        rows.push_back({ { Text(label), Tone::Dim }, { value, tone } });
    };
    add(text::OrderNo, m_order.orderNo);
    add(text::Side, Format::FormatBSString(m_order.side) + " " + DescribeOrderKind(m_order), ToneOfSide(m_order.side));
    add(text::Price, Format::FormatPrice(m_order));
    add(text::FilledQty, Format::FormatQty(m_order, m_order.GetFilledQty()));
    auto open = Format::FormatQty(m_order, m_order.GetOpenQty());
    // Tried on a copy, as Apply writes into its argument. An entry that isn't valid just leaves
    // out the arrow.
    if (auto changed = m_order; m_nModifyType == Quantity && Apply(changed).IsValid())
        open += " → " + Format::FormatQty(m_order, changed.newQty - m_order.GetFilledQty());
    add(text::OpenQty, open);
    if (m_nModifyType == Price && m_order.market != GX_DEAL_OPTION2 && CStockMgr2::GetPriceNow(m_key.Get()))
        add(text::CurrentPrice, CStockMgr2::FormatPriceNow(m_key.Get()));
    m_facts.Set({ {}, { {}, DT_RIGHT } }, rows);
}

double COrderModify::FindPrice() const
{
    // The fallback: the order's own limit, or else a price fitting its side. One from the trade
    // center goes first.
    auto listed = m_order.HasLimitPrice() ? m_order.price : COrderUtil::GetFitPrice(m_key.Get(), m_order.side);
    return DealMgr()->GetTradeCenter()->FindNewPrice(m_order).value_or(listed);
}

void COrderModify::Step(int steps)
{
    auto value = m_entry.GetNumber();
    if (m_nModifyType == Price) {
        PriceSteps prices(m_order, m_key.Get());
        m_entry.SetText(prices.Format(prices.Step(value.value_or(FindPrice()), steps)));
    } else {
        constexpr double Rounding = 1e-6;
        double step = GetReductionStep(m_order), open = m_order.GetOpenQty() / m_order.GetVolUnit();
        // The highest multiple of the step that still leaves something open: 10 open by 1 gives 9,
        // 10.5 gives 10. Rounding keeps a quotient such as 3.0000000001 from counting as 4, which
        // would offer all that is open. The outer max keeps the bounds of clamp in order when only
        // one step is open.
        auto most = std::max(step, (std::ceil(open / step - Rounding) - 1) * step);
        m_entry.SetText(COrderUtil::FormatPrice(std::clamp(value.value_or(0) + steps * step, step, most)));
    }
    m_entry.onEdit();
}

// May leave `order` half changed when it refuses, so callers hand in a copy and keep it only if
// the verdict is valid.
Verdict COrderModify::Apply(COrder& order) const
{
    auto value = m_entry.GetNumber();
    if (order.GetOpenQty() <= 0)
        return Text(text::NothingOpen);
    if (m_nModifyType == Quantity) {
        auto less = value.value_or(0) * order.GetVolUnit();
        // Something must stay open: reducing by all of it is refused as well.
        if (less <= 0 || less >= order.GetOpenQty())
            return Text(text::WrongReduction);
        // newQty is the whole order, filled part included: 3 filled, 7 open and 2 less make 8,
        // which ShowFacts displays as 7 → 5 open.
        order.newQty = order.GetFilledQty() + order.GetOpenQty() - less;
        if (!IsInWholeUnits(order, order.newQty))
            return COrderUtil::OrderCheckErrorString(ORDER_BROKEN_UNIT, order);
        return Verdict::Valid();
    }
    if (!value)
        return Text(text::NoPrice);
    if (order.HasLimitPrice() && *value == order.price && !DealMgr()->GetTradeCenter()->MayHaveNewPrice(order))
        return Text(text::SamePrice);
    OrderTicket::EnterPrice(order, GX_PT_LIMIT, *value);
    auto fault = order.IsValid(m_key.Get());
    // Only faults in this range, the ones about price, stop the change; others that IsValid finds
    // are let through here.
    bool isOfPrice = fault <= ORDER_NO_PRICE && fault >= ORDER_OFF_TICK;
    return isOfPrice ? COrderUtil::OrderCheckErrorString(fault) : Verdict::Valid();
}

void COrderModify::OnOK()
{
    auto changed = m_order;
    // On a refusal m_order stays as it was and the dialog stays open with the reason.
    if (auto verdict = Apply(changed); !verdict.IsValid()) {
        SetNotes(verdict.GetReason());
        return m_entry.Focus();
    }
    m_order = changed;
    EndDialog(IDOK);
}
