/*
 * Cells whose values the user changes in place: a list of choices, a buy and sell pair, a spinner
 * for prices or volumes, and a plain number. On a click the cell stores its new value first and
 * then calls Notify, so whoever is told can already read it. The spinner asks its row's order
 * afresh for steps, choices and limits, so they follow changes to that order.
 */
#include "libs/tradegrid/EditCells.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "platform/text/number.h"
#include "platform/win/theme.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CQotRecItemCombo, CQotBaseRecItem)
IMPLEMENT_DYNCREATE(CQotRecItemRadio, CQotRecItemCombo)
IMPLEMENT_DYNCREATE(CQotRecItemComboSpin, CQotBaseRecItem)
IMPLEMENT_DYNCREATE(CQotRecItemEdit, CXTPReportRecordItemNumber)

namespace {

constexpr int PartWidth = 16;
// How many steps are asked for on each side of the middle price in the spinner's list.
constexpr int TicksEachSide = 8;

// None, too, when the row has gone meanwhile.
std::optional<int> PickUnder(const XTP_REPORTRECORDITEM_ARGS& cell, const std::vector<FormChoice>& choices, int current)
{
    auto value = PickChoice(*cell.control, choices, current, cell.rect);
    return value && cell.item->GetRecord()->GetRow() ? value : std::nullopt;
}

void Notify(const XTP_REPORTRECORDITEM_ARGS& cell, UINT code)
{
    cell.control->RedrawControl();
    // The row is looked up from the record here, not taken from the click, which may have been
    // some time ago if a list was open.
    cell.control->NotifyItem(code, cell.item->GetRecord()->GetRow(), cell.item, cell.column);
}

// Both halves meet at the center, the same line that CQotRecItemRadio::OnClick tests against.
CRect HalfOf(CRect cell, bool isSecond)
{
    (isSecond ? cell.left : cell.right) = cell.CenterPoint().x;
    return cell;
}

}

CQotRecItemCombo::CQotRecItemCombo(int value, std::vector<FormChoice> choices)
    : m_value(value)
    , m_choices(std::move(choices))
{
}

CString CQotRecItemCombo::GetCaption(CXTPReportColumn*)
{
    auto chosen = std::ranges::find(m_choices, m_value, &FormChoice::value);
    // A value that isn't among the choices shows the caption set on the cell.
    return chosen == m_choices.end() ? m_caption : chosen->text;
}

int CQotRecItemCombo::GetItemWidth(CDC& dc, CXTPReportColumn*)
{
    return dc.GetTextExtent(GetCaption()).cx + PartWidth;
}

void CQotRecItemCombo::OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    // A copy, so that narrowing the text's place leaves the caller's rectangle whole for the
    // arrow.
    auto text = *args;
    if (IsEditable()) {
        text.rect.right -= PartWidth;
        CRect arrow(text.rect.right, args->rect.top, args->rect.right, args->rect.bottom);
        theme::DrawArrow(*args->dc, arrow, theme::Arrow::Down, metrics->foreground);
    }
    CQotBaseRecItem::OnDrawCaption(&text, metrics);
}

BOOL CQotRecItemCombo::OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args)
{
    if (auto value = IsEditable() ? PickUnder(*args, m_choices, m_value) : std::nullopt)
        Choose(*args, *value);
    // The click counts as handled even when the list was closed without a choice.
    return IsEditable();
}

void CQotRecItemCombo::Choose(const XTP_REPORTRECORDITEM_CLICKARGS& args, int value)
{
    // Choosing the present value again tells nobody. The new value is in place before Notify runs.
    if (std::exchange(m_value, value) != value)
        Notify(args, QOT_NM_REPORT_CHOICE);
}

CQotRecItemRadio::CQotRecItemRadio(GX_BS side)
    : CQotRecItemCombo(side,
          { { GX_BS_BUY, CTradeFormatUtil::FormatBSString(GX_BS_BUY), Tone::Buy },
              { GX_BS_SELL, CTradeFormatUtil::FormatBSString(GX_BS_SELL), Tone::Sell } })
{
}

int CQotRecItemRadio::GetItemWidth(CDC& dc, CXTPReportColumn*)
{
    // Both halves are equally wide, and the first text stands for the two.
    return 2 * dc.GetTextExtent(m_choices[0].text).cx + PartWidth;
}

void CQotRecItemRadio::OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    // A cell that can't be edited shows just the chosen side as text, like its base.
    if (!IsEditable())
        return CQotRecItemCombo::OnDrawCaption(args, metrics);
    auto& dc = *args->dc;
    CContextObjHandler font(&dc, metrics->font);
    dc.SetBkMode(TRANSPARENT);
    for (auto& side : m_choices) {
        auto rect = HalfOf(args->rect, side.value == GX_BS_SELL);
        rect.DeflateRect(0, 1);
        auto fill = TradeLook::FillOf(side.tone);
        if (side.value == m_value)
            theme::FillRoundRect(dc, rect, 3, fill, fill, fill);
        // The chosen side is white on its filled half; the other is grey without a fill.
        CColorText color(&dc, side.value == m_value ? RGB(255, 255, 255) : theme::DisabledText);
        dc.DrawText(side.text, rect, AlignCenter | DT_SINGLELINE);
    }
}

BOOL CQotRecItemRadio::OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args)
{
    auto sells = [&](CPoint point) { return point.x >= args->rect.CenterPoint().x; };
    // Press and release must fall on the same half, or the side stays as it is.
    if (IsEditable() && sells(args->pt) == sells(args->pressed))
        Choose(*args, sells(args->pt) ? GX_BS_SELL : GX_BS_BUY);
    return IsEditable();
}

CQotRecItemComboSpin::CQotRecItemComboSpin(double value, Kind kind)
    : m_value(value)
    , m_kind(kind)
{
}

// Returns a copy, and a default order for a row that has none, so callers needn't check.
COrder CQotRecItemComboSpin::GetOrder() const
{
    auto* order = CStockTradeRec::OrderOf(GetRecord());
    return order ? *order : COrder();
}

double CQotRecItemComboSpin::GetMost() const
{
    // A limit set on the cell goes before the one worked out from the order and the trade
    // settings.
    return m_most.value_or(GetMostUnits(GetOrder(), *DealMgr()->GetTradeSetting()));
}

CRect CQotRecItemComboSpin::GetPartRect(const CRect& cell, int part)
{
    // Down sits at the left edge; the other parts are counted back from the right, so part
    // PartCount - 1 ends at the cell's right edge. The value has the room between, as
    // OnDrawCaption leaves it.
    int left = part == Down ? cell.left : cell.right - (PartCount - part) * PartWidth;
    return { left, cell.top, left + PartWidth, cell.bottom };
}

CString CQotRecItemComboSpin::GetEditText(CXTPReportColumn*)
{
    // Editing starts empty when the cell holds a price type other than a limit, or no number yet.
    return m_priceType == GX_PT_LIMIT && m_value != market::NoNumber ? COrderUtil::FormatPrice(m_value) : CString();
}

CString CQotRecItemComboSpin::GetCaption(CXTPReportColumn* column)
{
    return m_priceType == GX_PT_LIMIT ? GetEditText(column) : CTradeFormatUtil::GetPriceTypeString(m_priceType);
}

int CQotRecItemComboSpin::GetItemWidth(CDC& dc, CXTPReportColumn*)
{
    auto text = GetCaption();
    auto* spare = text.GetLength() == 1 ? "000" : "00"; // or + would move from under the mouse when 9 turns into 10
    // The spare zeros are only measured, never shown: "9" gets the room of "9000", and "10" that
    // of "1000".
    return dc.GetTextExtent(text + spare).cx + PartCount * PartWidth;
}

int CQotRecItemComboSpin::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    auto* spin = dynamic_cast<CQotRecItemComboSpin*>(other);
    // Sorts by the number alone, whatever the price type.
    return spin ? (m_value > spin->m_value) - (m_value < spin->m_value) : CQotBaseRecItem::Compare(column, other);
}

void CQotRecItemComboSpin::OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    auto text = *args;
    if (IsEditable()) {
        text.rect.DeflateRect(PartWidth, 0, 2 * PartWidth, 0);
        DrawStepMark(*args->dc, GetPartRect(args->rect, Down), false, metrics->foreground);
        DrawStepMark(*args->dc, GetPartRect(args->rect, Up), true, metrics->foreground);
        theme::DrawArrow(*args->dc, GetPartRect(args->rect, Picker), theme::Arrow::Down, metrics->foreground);
    }
    CQotBaseRecItem::OnDrawCaption(&text, metrics);
}

double CQotRecItemComboSpin::Step(int steps) const
{
    auto order = GetOrder();
    // The cap is never below the present value, so a volume already over the limit isn't cut by a
    // step up. With 10 in the cell and a most of 5, stepping up ends at 10 at the highest, and
    // stepping down works as usual.
    if (m_kind == Volume)
        return std::min(StepQuantity(order, m_value, steps), std::max(m_value, GetMost()));
    PooledKey key(COrderUtil::GetQuoteSymbol(order));
    // A price of 0 means that none is set, except for an order with two legs, where 0 can be a
    // real price.
    bool hasNumber = m_priceType == GX_PT_LIMIT && (m_value != 0 || order.HasTwoLegs());
    if (hasNumber || order.market == GX_DEAL_OPTION2)
        return PriceSteps(order, key.Get()).Step(m_value == market::NoNumber ? 0 : m_value, steps);
    // With no price to step from, the first step brings in a fitting one, whichever way it goes.
    return COrderUtil::GetFitPrice(key.Get(), order.side, order.tradeType);
}

// Volumes get the order's usual quantities up to the limit; prices get the price types first and
// then limit prices around the present one.
std::vector<CQotRecItemComboSpin::Pick> CQotRecItemComboSpin::GetPicks() const
{
    auto order = GetOrder();
    std::vector<Pick> picks;
    if (m_kind == Volume) {
        for (double units : QuantityChoices(order)) {
            if (units <= GetMost())
                picks.push_back({ units, GX_PT_LIMIT, COrderUtil::FormatPrice(units) });
        }
        // The cell's own limit is offered even when it is no usual quantity: choices of 1, 5 and
        // 10 with a most of 7 give 1, 5 and 7.
        if (m_most && !std::ranges::count(picks, *m_most, &Pick::value))
            picks.push_back({ *m_most, GX_PT_LIMIT, COrderUtil::FormatPrice(*m_most) });
        return picks;
    }
    for (auto type : m_priceTypes)
        picks.push_back({ 0, type, CTradeFormatUtil::GetPriceTypeString(type) });
    PooledKey key(COrderUtil::GetQuoteSymbol(order));
    PriceSteps steps(order, key.Get());
    // Zero steps gives the price in the cell, or the fitting one if there is none, so the list and
    // the buttons start from the same place.
    double middle = Step(0);
    if (middle == 0 && !order.HasTwoLegs()) // there is no price yet
        return picks;
    for (double price : steps.Around(middle, TicksEachSide))
        picks.push_back({ price, GX_PT_LIMIT, steps.Format(price) });
    return picks;
}

// A part reacts only if the press and the release are both on it. Clicks beside the parts return
// FALSE, and so does every click while the cell can't be edited.
BOOL CQotRecItemComboSpin::OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args)
{
    auto isOn = [&](int part) {
        CRect place = GetPartRect(args->rect, part);
        return IsEditable() && place.PtInRect(args->pt) && place.PtInRect(args->pressed);
    };
    // A limit price unless the list says otherwise, so stepping from another price type turns it
    // into a limit price.
    Pick chosen { 0, GX_PT_LIMIT };
    if (isOn(Down) || isOn(Up)) {
        chosen.value = Step(isOn(Up) ? 1 : -1);
    } else if (isOn(Picker)) {
        auto picks = GetPicks();
        std::vector<FormChoice> choices;
        int current = -1;
        for (int index = 0; auto& pick : picks) {
            // Type and value must both match, as all the price types carry the value 0. With no
            // match, current stays -1.
            current = pick.priceType == m_priceType && pick.value == m_value ? index : current;
            // The choice carries the index into picks, since one int can't hold both a price and
            // its type.
            choices.push_back({ index++, pick.text });
        }
        auto index = PickUnder(*args, choices, current);
        // Closing the list without a choice changes nothing, but the click is still handled.
        if (!index)
            return TRUE;
        chosen = picks[*index];
    } else {
        return FALSE;
    }
    // Value and type change together before Notify, so nobody sees a new price with the old type.
    m_value = chosen.value;
    m_priceType = chosen.priceType;
    Notify(*args, XTP_NM_REPORT_VALUECHANGED);
    return TRUE;
}

BOOL CQotRecItemComboSpin::OnValidateEdit(XTP_REPORTRECORDITEM_ARGS*, CString& text)
{
    auto order = GetOrder();
    auto number = ParseEntry(text);
    if (!number)
        return FALSE;
    // Zero and negative prices are allowed only where the order's price is a difference.
    if (m_kind == Price)
        return *number > 0 || order.IsDifference();
    // Volumes must be above 0, within the limit and whole, so 1.5 passes only where the order
    // takes fractions.
    return *number > 0 && *number <= GetMost() && (std::floor(*number) == *number || TakesFractions(order));
}

void CQotRecItemComboSpin::OnEditChanged(XTP_REPORTRECORDITEM_ARGS*, const CString& text)
{
    // A text that can't be read leaves the number as it was.
    m_value = ParseEntry(text).value_or(m_value);
    // A typed number is a limit price, even if another price type was chosen before.
    m_priceType = GX_PT_LIMIT;
}

CQotRecItemEdit::CQotRecItemEdit(double value)
    : CXTPReportRecordItemNumber(value, "%.0f")
{
}

CQotRecItemEdit* CQotRecItemEdit::SetDP(int decimals)
{
    m_decimals = decimals;
    // Builds the format from the decimals: 2 gives "%.2f". It is set together with m_decimals so
    // that the display and the check in OnValidateEdit agree.
    m_format.Format("%%.%df", decimals);
    // Returns the cell itself, so that the setters can be chained.
    return this;
}

CQotRecItemEdit* CQotRecItemEdit::SetCanMinus(bool isAllowed)
{
    m_canBeNegative = isAllowed;
    return this;
}

CQotRecItemEdit* CQotRecItemEdit::SetMost(double most)
{
    // Limits the size of the number whatever its sign: with 5, both 6 and -6 are refused.
    m_most = most;
    return this;
}

BOOL CQotRecItemEdit::OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text)
{
    // The base class checks the text first, and its refusal stands.
    if (!CXTPReportRecordItemNumber::OnValidateEdit(args, text))
        return FALSE;
    double value = ReadNumber(text).value_or(0), scaled = value * std::pow(10, m_decimals);
    // Refuses more decimals than the cell shows: with 2, 1.25 scales to 125 and passes, while
    // 1.255 scales to 125.5 and fails. The tolerance is there because a product such as 1.1 * 100
    // isn't exactly 110 in binary.
    return (m_canBeNegative || value >= 0) && (!m_most || std::abs(value) <= *m_most)
        && std::abs(scaled - std::round(scaled)) < 1e-6;
}
